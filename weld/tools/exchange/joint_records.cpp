// Samples the curves of joints and finds the plates beside them. All is sought where the displayed assembly shows it,
// and brought into the work part last.
#include "weld/tools/exchange/joint_records.h"
#include "host/geometry/plain_curve.h"
#include "host/part/in_part.h"
#include "host/part/occurrence.h"
#include "host/part/unit.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/base/geometry/owned.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/groove/utilities.h"
#include "weld/kinds/joint/joint_split.h"

namespace KYR::Weld::Exchange {
namespace {
// Turns each picked curve into no, one or two records: the joint's own side and the far side of
// its plates. A curve is sampled in the space of the displayed assembly, at the first use of its
// part, and the construction faces are sought at each sample. move_to then carries the new records
// to the use that was picked, and only at the end is everything brought into the work part. This
// order matters, because each step expects the space that the one before it left.
constexpr double corner_angle = 7.5;
constexpr char opposite_suffix[] = "_opposite";
using FaceSets = std::array<tag_list, 4>;

double in_assembly(double length, tag_t part) { return PART_convert_length(length, part, CONTEXT_ask_root_part()); }
double near_enough() { return scale_of(CONTEXT_ask_root_part()).tol(); }

// A curve in the part of the joint, placed where the assembly shows that part first. There its plates are found.
CurveEvaluator placed_like(tag_t joint_curve, tag_t curve) {
    // The place is asked of the joint's curve even when the far side is sampled: that scratch
    // curve is made in the same part and shares its transform.
    const tag_t shown = DIEDES_UTILS_OCC_ask_occ_of_tag(joint_curve);
    const std::array chain{PlacedCurve{
        curve, false,
        OCC_is_occurrence(shown) ? OCC_ask_transform_of_occurrence(OCC_ask_part_occurrence(shown)) : Matrix4{}}};
    return CurveEvaluator(chain, CONTEXT_ask_root_part());
}

struct Samples {
    const char* type;
    std::vector<LengthPoint> points;
};
// A curve that passes for a line or an arc within tolerance keeps the few points of that plain
// form. Any other is sampled by corner and chord and called a spline.
Samples samples_of(const CurveEvaluator& curve, const JointRequest& r) {
    // In the order of the values of `form`, which is the index.
    constexpr std::array types{"Line", "Open Arc", "Closed Arc"};
    const tag_t work = PartAtWork();
    if (auto plain = DFM_replace_with_circ_or_line(curve, near_enough(), corner_angle))
        return {types[plain->form], std::move(plain->points)};
    Samples out{"Spline", {}};
    // The tolerance is in units of the work part, the curve in those of the root part: 0.1 inch
    // becomes 2.54 in a millimetre assembly.
    for (const CurveSample& s : curve.sample({.corner = corner_angle, .chord = in_assembly(r.chordal_tolerance, work)}))
        out.points.push_back({s.point, s.tangent, s.parameter});
    return out;
}

std::string part_number_of(tag_t face) {
    if (!OCC_is_occurrence(face)) return {};
    const Texts numbers = WELD_read_groove_conn_part_attributes(std::array{OCC_ask_part_occurrence(face)});
    return numbers.empty() ? "" : numbers[0];
}
std::vector<FaceAtPoint> faces_at(const Point3& p, const FaceSets& sets) {
    std::vector<FaceAtPoint> faces;
    for (int set = 0; set < std::ssize(sets); ++set) {
        // An empty set gives no entry, while a set whose faces were not hit gives one without a
        // part. So the place in the result is not the number of the set; read `set` for that.
        if (sets[set].empty()) continue;
        const auto hit = FILLWELD_range_array_occurrences(p, sets[set]);
        faces.push_back(hit ? FaceAtPoint{set, hit->normal, part_number_of(hit->entity)} : FaceAtPoint{set, {}, {}});
    }
    return faces;
}
std::vector<JointPoint> points_with_faces(const Samples& samples, FaceSets sets) {
    // `sets` is a copy, so its faces can be exchanged here once for all samples.
    for (tag_list& faces : sets) faces = DIEDES_UTILS_OCC_convert_tags(faces);
    std::vector<JointPoint> points;
    for (const LengthPoint& s : samples.points) points.push_back({s.point, faces_at(s.point, sets)});
    return points;
}

// Along the standing plate, square to the curve, up or down.
std::optional<Point3> ProjectPointToTarget(const Point3& p, Vector3 along_plate, const FaceFinder& target) {
    // The point stays where it is when the normal runs along the curve, which leaves no direction
    // to go, or when it already lies on the target.
    if (VEC3_unitize(along_plate) <= 1e-10 || target.nearest(p, near_enough())) return p;
    // The target may lie on either side, so the ray goes both ways and the nearest hit wins.
    std::vector<FaceHit> hits = target.ray(p, along_plate);
    std::ranges::copy(target.ray(p, -along_plate), std::back_inserter(hits));
    if (hits.empty()) return {};
    return std::ranges::min(hits, {}, &FaceHit::distance).point;
}
// All of them, or none when one misses.
bool project(std::vector<JointPoint>& points, const Samples& samples, tag_span target_faces) {
    // A joint without target faces has nothing to miss and is not reported.
    if (target_faces.empty()) return true;
    const FaceFinder target(DIEDES_UTILS_OCC_convert_tags(target_faces));
    std::vector<JointPoint> moved = points;
    for (std::size_t i = 0; i < moved.size(); ++i) {
        // The direction comes from the normal of set 0. A point whose first entry is of another
        // set is left in place and does not count as a miss.
        if (moved[i].faces.empty() || moved[i].faces[0].set != 0) continue;
        // The product of plate normal and tangent lies in the plate, square to the curve. Index
        // `i` fits both lists because points_with_faces makes one point for each sample.
        const auto foot =
            ProjectPointToTarget(moved[i].at, cross(moved[i].faces[0].normal, samples.points[i].tangent), target);
        if (!foot) return false;
        moved[i].at = *foot;
    }
    points = std::move(moved);
    return true;
}

// STR_compare_i gives 0 for equal texts, hence the negations. An identifier "W12" becomes
// "W12_opposite", the length is replaced by that of the far curve, and the rest is copied. The
// loop runs over the values, so the empty row of a preview reads no title.
Row CopyOppositeAttributes(const Texts& titles, Row values, double length) {
    for (std::size_t i = 0; i < values.size(); ++i)
        if (!STR_compare_i(titles[i], Title::id))
            values[i] = Weld_ExportInternal_FormatAttributeValue(values[i]).text + opposite_suffix;
        else if (!STR_compare_i(titles[i], "Length"))
            values[i] = length;
    return values;
}

struct Sides {
    bool own, own_faces, opposite;
};
Sides wanted_sides(OutputFaceInfoTypes wanted, tag_t curve, const FEATURE_RECORD& f) {
    constexpr int mold_side = 1, far_side = 2;
    const int sides = wanted == OutputFaceInfoTypes::All              ? mold_side | far_side
                      : wanted == OutputFaceInfoTypes::ForFilletsOnly ? Joint::DoesJointContainFillets(curve, f)
                                                                      : 0;
    // The bits give: 0, the own curve without faces; 1, the own curve with faces; 2, only the far
    // side; 3, both with faces.
    return {sides != far_side, (sides & mold_side) != 0, (sides & far_side) != 0};
}
ScratchCurve opposite_curve(tag_t curve, const FEATURE_RECORD& f) {
    const InPartOf working(f);
    return ScratchCurve(Joint::GetOppositeCurve(curve, f));
}

void add_joint(JointRecords& out, tag_t shown, const Texts& titles, const Row& values, const JointRequest& r) {
    const tag_t curve = DIEDES_UTILS_OCC_ask_prototype_of_tag(shown);
    const FEATURE_RECORD* f = WeldOf(curve);
    // Nothing has been added before this test, so a curve that fails it leaves `out` as it was.
    if (!JointSplit::IsWeldJointSplit(f) || !OM::find_as<CURVE>(curve)) return;
    const std::string name = AskText(curve, Title::id);
    const Sides sides = wanted_sides(r.faces, curve, *f);
    if (sides.own) {
        const Samples samples = samples_of(placed_like(curve, curve), r);
        // Four empty sets still give all the points, only without faces.
        const FaceSets faces = sides.own_faces ? Joint::GetConstructionFaces(*f, Joint::own_side) : FaceSets{};
        out.records.push_back({name, samples.type, values, points_with_faces(samples, faces)});
    }

    const ScratchCurve opposite = sides.opposite ? opposite_curve(curve, *f) : ScratchCurve();
    if (!opposite) return;
    const Samples samples = samples_of(placed_like(curve, opposite), r);
    std::vector<JointPoint> points = points_with_faces(samples, Joint::GetConstructionFaces(*f, Joint::opposite_side));
    // A miss only reports the curve, as it was picked; its record follows all the same, with the
    // points where they were sampled.
    if (r.project_to_target && !project(points, samples, Joint::GetTargetFaces(*f))) out.not_projected.push_back(shown);
    out.records.push_back({name + opposite_suffix, samples.type,
                           CopyOppositeAttributes(titles, values, LengthHere(DIE_ADD_ask_arc_length(opposite), curve)),
                           std::move(points)});
}

// From the first use of the joint's part to the one that was picked.
void move_to(tag_t shown, std::span<WeldJointExportData> records) {
    const tag_t first = DIEDES_UTILS_OCC_ask_occ_of_tag(DIEDES_UTILS_OCC_ask_prototype_of_tag(shown));
    // The records already lie at the first use, so a pick of that one, or of no occurrence, needs
    // no move.
    if (!OCC_is_occurrence(shown) || shown == first) return;
    for (WeldJointExportData& record : records)
        for (JointPoint& p : record.points) {
            // Back into the part by the first use, then out by the picked one. With uses shifted
            // by 100 and 300 along x, a point at 110 goes to 10 and then to 310.
            p.at = OCC_transform_point(shown, OCC_untransform_point(first, p.at));
            for (FaceAtPoint& face : p.faces)
                face.normal = OCC_transform_direction(shown, OCC_untransform_direction(first, face.normal));
        }
}
} // namespace

JointRecords ComputeJointRecords(tag_span curves, const Table& table, const JointRequest& r) {
    JointRecords out;
    for (std::size_t i = 0; i < curves.size(); ++i) {
        // Marks where the records of this curve begin. The earlier ones have been moved already
        // and must not be moved again.
        const std::size_t known = out.records.size();
        add_joint(out, curves[i], table.titles, table.rows.empty() ? Row{} : table.rows[i], r);
        move_to(curves[i], std::span(out.records).subspan(known));
    }
    for (WeldJointExportData& record : out.records)
        for (JointPoint& p : record.points) {
            p.at = CONTEXT_adjust_point(CONTEXT_ABSOLUTE, p.at, CONTEXT_WORK_PART);
            for (FaceAtPoint& face : p.faces)
                face.normal = CONTEXT_adjust_direction(CONTEXT_ABSOLUTE, face.normal, CONTEXT_WORK_PART);
        }
    return out;
}
} // namespace KYR::Weld::Exchange
