// The bead that a mirrored or translated copy of one becomes. Its one path is the image of the way that the original
// has found, which is trimmed and offset already.
#include "weld/base/reconnect/carry.h"
#include "host/feature/sketch.h"
#include "host/part/in_part.h"
#include "weld/kinds/bead/data.h"
#include "weld/kinds/bead/faults.h"
#include "weld/kinds/bead/feature.h"

namespace KYR::Weld {
using namespace Bead;

static Path path_along(tag_t curve, tag_t part, bool reverse) {
    const auto zero = [part] { return EXP_create_sys_exp_with_units_all_errors("0", Unit::length, part); };
    Path path{.section = SC_sectionFactory::object(part), .reverse_offset = reverse};
    path.section->AddRule(SC_curve_rule({&curve, 1}));
    for (EXP_expression** e : {&path.start.value, &path.end.value, &path.in_face, &path.along_normal}) *e = zero();
    return path;
}

// The profile lies in the XY plane, as the sweep takes it.
static SC_section* sketch_of(const ScratchCurves& profile, FEATURE_RECORD& weld) {
    SC_section* section = SC_sectionFactory::object(weld.ask_part());
    if (profile.empty()) return section;
    FEATURE_RECORD& sketch = SKET_create(weld.ask_part(), {}, {1, 0, 0}, {0, 1, 0}, false);
    for (const tag_t curve : TagsOf(profile)) SKET_add_new_curve(sketch, MovedCopy(curve, {}));
    FREC_insert_feature_no_checking(weld, std::array{&sketch});
    section->AddRule({SC_rule_type::FeatureCurves, {sketch.ask_tag()}, {}});
    return section;
}

// A path that lies off its faces must not be laid on them anew.
static void keep_off_the_faces(Record& r, const Carry& carry, const std::vector<PathStation>& stations) {
    const BeadData data(r);
    const bool lifted = std::ranges::any_of(
        stations, [&](const PathStation& s) { return data.Ground().foot_of(carry.Place(s.point)).distance > r.tol; });
    if (!lifted && data.IsPathOnPrimary(r.paths.front())) return;
    if (std::exchange(r.location, Location::InSpace) != Location::SecondaryParts) return;
    if (lifted) { // the primary faces might be the nearer ones, and turn the profile over
        std::swap(r.primary, r.secondary);
        return;
    }
    for (const SC_rule& rule : r.secondary->AskRules()) r.primary->AddRule(rule);
    r.secondary->Clear();
}

FEATURE_PARMS& WeldBeadParms::Carried(Carry& carry) {
    if (!GetPreviewPath()) ERROR_raise(Fault::no_bead_path);
    const tag_t part = carry.Copy().ask_part();
    const Record old = Read();
    Record r = old;
    std::vector<tag_list> faces = carry.FindFaces(AskParentFaces().faces);
    faces.resize(2);
    r.primary = carry.Collector(faces[0]);
    r.secondary = faces[1].empty() && r.location != Location::SecondaryParts ? SC_collectorFactory::object(part)
                                                                             : carry.Collector(faces[1]);
    carry.Values<WeldBeadParms>(r);
    r.tol = carry.Length(r.tol);
    r.scale = scale_of(part);
    r.extend_to_boundary = false;
    r.paths = {path_along(carry.Curve(GetPreviewPath()), part, AskReverseNormalCrossTangent() != carry.Mirrors())};
    keep_off_the_faces(r, carry, GetPointsTangentsNormals());

    for (std::size_t i = 0; i < r.sizes.size(); ++i) {
        Size& s = r.sizes[i];
        carry.Values<WeldBeadChildSizeParms>(s);
        s.place.point = carry.Point(s.place.point);
        ScratchCurves profile;
        if (const InPartOf working(*this); r.shape == Shape::Sketch) profile = ProfileOf(old, i);
        s.sketch = sketch_of(profile, carry.Copy());
    }
    r.sketch_in_own_frame = r.sketch_in_own_frame || r.shape == Shape::Sketch;

    auto& parms = *OM::create<WeldBeadParms>(part);
    parms.Write(r);
    return parms;
}
} // namespace KYR::Weld
