// Keeps the axes of a ship with its part, and makes marking lines.
#include "host/weld/ship.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/context.h"

namespace KYR::Ship {
// Keeps one matrix of axis directions with a part, and builds marking-line features from two sets
// of faces. Setting the axes creates the object the first time and changes it in place afterwards,
// which is how a part comes to have only one. Marking lines are made in the work part inside an
// undo scope, and are found again by going through the feature records of a part.
class Axes : public OM::Object { // a part has one at most
    OM_BEGIN(Axes, Object)
    OM_ATTRIBUTE(1, Matrix3, Directions, m_directions)
    OM_PUBLIC
};
static Axes* axes_of(tag_t part) { return first_of(OM::objects_of<Axes>(PART_ask(part).ask_tag())); }
Matrix3 CoreUtils::AskShipCoordinateSystemDirection(tag_t part) {
    const Axes* axes = axes_of(part);
    return axes ? axes->GetDirections() : Matrix3{};
}
void CoreUtils::SetShipCoordinateSystemDirection(tag_t part, const Vector3& x, const Vector3& y) {
    // The second direction only fixes the plane: x (1,0,0) with y (1,1,0) gives z (0,0,1), and the
    // y worked out below is then (0,1,0).
    Matrix3 m{x, {}, cross(x, y)};
    // The comparison is negated so that a NaN, which compares false, raises the fault too. This
    // comes before the part is touched.
    if (!(VEC3_unitize(m.x) > 1e-10 && VEC3_unitize(m.z) > 1e-10) || !std::isfinite(length(m.z)))
        ERROR_raise(Fault::wrong_argument, "The axes of a ship need two directions that are not parallel");
    m.y = cross(m.z, m.x);
    Axes* axes = axes_of(part);
    (axes ? axes : OM::create<Axes>(part))->SetDirections(m);
}

static SC_collector* collect(tag_span faces) {
    // This has to be asked on its own, since all_of is true for an empty range.
    if (faces.empty()) ERROR_raise(Fault::wrong_argument, "A marking line needs faces of both plates");
    if (!std::ranges::all_of(faces, ES_solid_is_a_face))
        ERROR_raise(Fault::wrong_argument, "A marking line relates faces only");
    return SC_collectorFactory::from_rules(CONTEXT_ask_work_part(), SC_rule_for_each(SC_rule_type::Faces, faces));
}
FEATURE_RECORD& CreateMarkingLine(tag_span standing, tag_span marked) {
    // An error raised by collect or by the update leaves before undo.keep() is reached.
    UNDO_scope undo("marking line");
    auto* line = OM::create<MarkingLine>(CONTEXT_ask_work_part());
    line->SetStanding(collect(standing));
    line->SetMarked(collect(marked));
    FEATURE_RECORD& f = CM_create_frec(*line);
    FREC_first_build(f);
    UPDATE_do_update();
    undo.keep();
    return f;
}
std::vector<MarkingLine*> AskMarkingLines(tag_t part) {
    std::vector<MarkingLine*> lines;
    for (const FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part))
        if (auto* line = parms_of<MarkingLine>(f); line && !f->IsSuppressed()) lines.push_back(line);
    return lines;
}
} // namespace KYR::Ship

OM_REGISTER(KYR::Ship::Axes, 0, 0, "host", 1)
OM_REGISTER(KYR::Ship::MarkingLine, 0, KYR::OM::parameters, "host", 1)
