// What a fill stores, and what it answers.
#include "weld/kinds/fill/feature.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "weld/base/commit/steps.h"
#include "weld/base/design/joins.h"
#include "weld/base/feature/carrying.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/member_io.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/base/plates/surroundings.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/bead/feature.h"
#include "weld/kinds/fill/body.h"
#include "weld/kinds/fill/faults.h"

// Stores a fill as feature parameters, builds its body and answers questions about it. Tags and
// the seed face option lie in numbered items, while the width, height and strip values are members
// of the object; exchange moves both kinds to and from one Weld_Fill_s record. Read fills such a
// record, from which the panel check, the checksums and the base faces start. appl_create_body
// makes the body and keeps the centre line that WriteAttributes later asks for.
OM_REGISTER(KYR::Weld::Fill, 1000, KYR::OM::parameters, "KYR::Weld::Fill", 1)

namespace KYR::Weld {
static constexpr int inputs_item = 0, centre_line_item = 1, options_item = 2;
// The order must match the tags in the first row of exchange, since Inputs fetches a tag by its
// position: inner_boundary is 5, the sixth tag of that row.
enum Input { placement, orientation, boundary, corner1, corner2, inner_boundary };

const WeldTraits& Fill::Traits() const {
    static constexpr WeldTraits traits{.className = "KYR::Weld::Fill",
                                       .journalName = "QVOpen.Weld.Fill",
                                       .genericName = "WELD_FILL",
                                       .namePrefix = "Fill",
                                       .icon = "qv_weldpt_square_butt",
                                       .kind = Kind::fill,
                                       .flags = no_rollback | shows_parent};
    return traits;
}
bool Fill::IsWeldFill(const FEATURE_RECORD* f) { return parms_of<Fill>(f); }

WeldInputs Fill::Inputs() const {
    const auto at = [this](Input i) { return GetSingleDieDesItems<ItemKind::Tag>(inputs_item, i); };
    // The inner boundary has to stay last, because LinksBroken picks it out with back().
    return {.faces = {OM::find_as<SC_collector>(at(placement))},
            .sections = {OM::find_as<SC_section>(at(boundary)), OM::find_as<SC_section>(at(inner_boundary))}};
}
// The outer boundary is left out on purpose of the question: lost links there do not count as
// broken, those of the faces or the inner boundary do.
bool Fill::LinksBroken() { return AreInputsBroken({.faces = Inputs().faces, .sections = {Inputs().sections.back()}}); }

// ---- the record ---------------------------------------------------------------------------------------------------

template <class IO> void Fill::Rows(IO& io, Weld_Fill_s& d) {
    using enum ItemKind;
    io.template member<Integer>(&Fill::m_widthAlong, d.width_along);
    io.template member<DoubleLen>(&Fill::m_width, d.width);
    io.template member<DoubleLen>(&Fill::m_extrudeHeight, d.extrude_height);
}
// The body of Rows is visible in this source alone, so the form for Carrying is instantiated here
// for others to link to.
template void Fill::Rows(Carrying&, Weld_Fill_s&);

// One function serves both directions, with io.writing telling which, so the layout written and
// the layout read cannot drift apart.
void Fill::exchange(ItemIO& io, Weld_Fill_s& d) {
    io.row<ItemKind::Tag>(inputs_item, 0, d.placement, d.orientation, d.boundary, d.corner1, d.corner2,
                          d.inner_boundary);
    io.row<ItemKind::Integer>(options_item, 0, d.use_seed_face);
    MemberIO members(*this, io.writing);
    Rows(members, d);
    if (io.writing) {
        // Having no strip is stored as length -1, which the reading side below turns back into an
        // empty strip.
        SetCenter(d.strip ? d.strip->center : Point3{});
        SetLength(d.strip ? d.strip->length : -1);
        return;
    }
    if (!d.placement) ERROR_raise(Fault::no_placement_faces, "Placement face collector does not exist.");
    // The limit lies between the stored -1 and the smallest real length, 0, and so avoids
    // comparing doubles for equality.
    if (m_length > -0.5) d.strip = {m_center, m_length};
}
// What it gives up goes, once no other fill of its set, nor anything else, uses it.
int Fill::populate_parms(FEATURE_RECORD* f, ApplData& data, int mode) {
    const auto& inputs = NeedItem<DIEDES_GENERIC_tag>(inputs_item);
    // Taken before the base class stores the new record; afterwards the old tags could no longer
    // be told from the new.
    const tag_list before = inputs.Ask();
    if (const int code = FillBase::populate_parms(f, data, mode)) return code;
    for (const tag_t t : before) {
        // Passes over what is already gone, what belongs to a component, and what the new record
        // still uses. If only the second corner was replaced, the old second corner alone goes on
        // to the next step.
        if (!OM::find(t) || OCC_is_occurrence(t) || std::ranges::count(inputs.Ask(), t)) continue;
        if (OM::find_as<SC_base>(t))
            UPDATE_log_object_to_delete(t);
        else
            ES__geom_set_condemned(t);
    }
    return 0;
}
Weld_Fill_s Fill::Read() const {
    Weld_Fill_s d;
    d.frec = Feature();
    const_cast<Fill&>(*this).read_parms(true, d); // reading changes nothing
    return d;
}
tag_t Fill::GetCentreLine() const { return GetSingleDieDesItems<ItemKind::OutputTag>(centre_line_item, 0); }
// Shifts the stored centre only. A fill without a strip has no centre worth moving, and a move
// within the distance tolerance is ignored.
void Fill::RecreateStrips(const Vector3& move) {
    if (length(move) > ask_distance_tol() && m_length > -0.5) SetCenter(m_center + move);
}

// ---- building -----------------------------------------------------------------------------------------------------

BodyResult Fill::appl_create_body(ApplData& data) {
    const auto& d = static_cast<Weld_Fill_s&>(data);
    // If there is no earlier body to keep, control falls through and the fill is built from what
    // is left.
    if (HasLostItsPicks(d.placement)) // it keeps its body until the finder gives it another plate
        if (const BV_list last = FREC_ask_last_bodies(*d.frec); !last.empty()) return {0, last.front()};
    Layer::Built built = Layer::Build(d);
    if (built.lies_in_plate) FREC_log_diagnostic(*d.frec, Fault::fill_in_plate);
    if (d.strip && !built.centre_line) FREC_log_diagnostic(*d.frec, Fault::strip_without_centre_line);
    // release hands the curve over; otherwise it would be deleted with `built` when this function
    // ends.
    KeepOutputs(*this, centre_line_item, built.centre_line ? tag_list{built.centre_line.release()} : tag_list{});
    return {0, built.body.release()};
}
int Fill::WriteAttributes(FEATURE_RECORD& f) {
    // The feature gets its titles first, because the next line reads them back from it for the
    // body.
    SetConnectedPartTitles(f, Family::weld, 1, true);
    if (const tag_t body = FREC_ask_body_eid(f)) WriteConnectedPartTitles(body, AskConnectedPartTitles(f.ask_tag()));
    WeldBeadParms::AddVolumeSeglenAttributes(f, GetCentreLine());
    return 0;
}
void Fill::AddNotes(Surroundings& surroundings, std::vector<FREC_diagnostic>& notes) {
    if (!LinksBroken()) surroundings.NamePlatesIn(*Feature(), std::abs(m_extrudeHeight), notes);
}
bool Fill::FitsItsPanel() {
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*Feature()));
    const Weld_Fill_s d = Read();
    // Without two bodies to compare there is no misfit to report, so these cases answer true.
    if (Feature()->IsSuppressed() || body == BV_ENTITY_null || HasLostItsPicks(d.placement)) return true;
    const auto volume = [](BV_ENTITY_t solid) { return BV_TOPOL_eval_mass_props(solid).amount; };
    // Allows a difference of one part in ten thousand: for a volume of 2, a rebuilt 2.0001 still
    // fits and 2.0003 does not.
    return std::abs(volume(Layer::Build(d).body) - volume(body)) <= 1e-4 * volume(body);
}
SpecificChecksums Fill::AskSpecificChecksums() {
    const Weld_Fill_s d = Read();
    // Stays empty without a boundary or two corners; then the volume alone shows a change.
    std::vector<double> values;
    const auto add = [&](const Point3& p) { values.insert(values.end(), {p.x, p.y, p.z}); };
    if (d.boundary) {
        for (const SC_loop& loop : d.boundary->AskLoops().all)
            for (const Point3& p : loop.IsPoint() ? std::vector{loop.AskPoint()} : loop.AskCourse().equal_points(9))
                add(p);
    } else if (OM::find(d.corner1) && OM::find(d.corner2))
        for (const tag_t corner : {d.corner1, d.corner2}) add(PlaceOfCorner(corner));
    // A plate that has turned under a fixed outline cuts off what lies beside it.
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*Feature()));
    const double amount = body == BV_ENTITY_null ? 0 : BV_TOPOL_eval_mass_props(body).amount;
    // The kernel measures in metres, so the factor gives cubic millimetres: 0.00002 becomes 20000.
    return {.lists = {{Fault::fill_outline_changed, values}, {Fault::fill_outline_changed, {amount * 1e9}}},
            .shapeAlert = Fault::fill_outline_changed};
}

// ---- answers to the finder of connected parts ---------------------------------------------------------------------

int Fill::GetConnectionFinderUseFaces() {
    const SC_collector* placement = Inputs().faces.front();
    // The tests for a collector and a feature must precede the call that dereferences both.
    return HasLostItsPicks(placement) ||
           (placement && Feature() && Utils::HasLeftAPlate(FREC_ask_body_eid(*Feature()), {placement->AskKyEids()}));
}
FaceSets Fill::AskParentFaces() {
    FaceSets sets{Utils::GroupByPartFromCollector(Inputs().faces.front()), {}};
    // Edges are not used, but each group of faces gets an empty entry so that both lists have
    // equal length.
    sets.edges.resize(sets.faces.size());
    return sets;
}
std::vector<std::vector<tag_t>> Fill::AskBaseFaces(tag_t body) {
    const BV_ENTITY_t own = body && Feature() ? PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*Feature())) : BV_ENTITY_null;
    if (own == BV_ENTITY_null) return {};
    // With a negative height the layer grows the other way, so its base lies on the opposite side.
    const Vector3 up = FrameOfFill(Read().orientation, m_widthAlong).up * std::copysign(1., m_extrudeHeight);
    tag_list base;
    // A base face looks against the rise by more than 5 degrees, that is below -0.087. The
    // underside gives -1 and counts; an upright side gives 0, and one leaning 3 degrees gives
    // -0.052, so neither does.
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(own))
        if (dot(BVP_FACE_GetMidFaceNormal(face).normal, up) < -std::sin(5 * degrees)) base.push_back(pxlook(face));
    base = FacesByLabel(body, base);
    return base.empty() ? std::vector<tag_list>{} : std::vector<tag_list>{base};
}

// ---- in a collaborative design ------------------------------------------------------------------------------------

class PdmAdhesiveFillDesignFeatureImplementation : public PdmSurfaceAddDesignFeatureImplementation {
    OM_BEGIN(PdmAdhesiveFillDesignFeatureImplementation, PdmSurfaceAddDesignFeatureImplementation)
    OM_PUBLIC
    Names AskNames() const override { return {"Zrk0AdhesiveFill", "PdmAdhesiveFill"}; }
    AttributeNameMap GetQvPqAttributeNameMap() override {
        return {{Title::segment_length, "zrk0segment_length"},
                {Title::weld_volume, "zrk0volume"},
                {"Weld Thickness", "zrk0thickness"}};
    }
};
} // namespace KYR::Weld
OM_REGISTER(KYR::Weld::PdmAdhesiveFillDesignFeatureImplementation, 100, KYR::OM::parameters,
            "KYR::Weld::PdmAdhesiveFillDesignFeatureImplementation", 1)
