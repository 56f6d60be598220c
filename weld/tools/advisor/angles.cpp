// Whether the sheets are flat and parallel where the electrodes press, and the weld stands square on them. All angles
// are between lines, so it does not matter which side of a sheet the weld names.
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/face_sets.h"
#include "weld/base/plates/weld_queries.h"
#include "weld/tools/advisor/checks.h"
#include "weld/tools/advisor/old_points.h"

namespace KYR::Weld::Advisor {
namespace {
using Normals = std::vector<std::optional<Vector3>>; // sample by sample; none where the sheet has ended

// The rings of samples round a weld, square to one axis. Each face has its own, at the height where the axis meets it:
// a bend beside the weld then has one angle, however thick the sheets are that lie between it and the place of the
// weld.
class CheckZone {
  public:
    CheckZone(Scene& scene, const CheckedWeld& weld, tag_t face, double radius)
        : m_scene(scene), m_weld(weld), m_axis(scene.Normal(face, weld.position)), m_radius(NeedRadius(radius)) {}
    const Vector3& Axis() const { return m_axis; }

    Normals NormalsOf(tag_t face) const {
        const int rings = m_weld.limits.rings - 1;
        const auto foot = m_scene.Nearest(face, m_weld.centre);
        const Point3& place = m_weld.position;
        const Point3 middle = foot ? place + m_axis * dot(foot->point - place, m_axis) : place;
        const bool ends_near = foot && m_scene.HasEdgeWithin(face, foot->point, m_radius);
        const NearFaces sheet = m_scene.Around(face, middle, m_axis, ends_near ? m_radius : 0);
        const double thickness = ends_near ? thickness_of(sheet.Along(middle, m_axis)) : 0;
        Normals normals;
        if (rings > 0) normals.emplace_back(m_scene.Normal(face, place)); // the sheets may end all round the weld
        for (int r = 1; r <= rings; ++r) {
            const double radius = m_radius * r / rings;
            const bool leaves_face = ends_near && m_scene.HasEdgeWithin(face, foot->point, radius);
            const auto ring = Ring(middle, m_axis, radius, m_weld.limits.samples_at_rim * r / rings);
            for (const Point3& sample : ring) {
                const tag_t below = leaves_face ? FaceAt(sheet, sample, thickness) : face;
                normals.push_back(below ? std::optional(m_scene.Normal(below, sample)) : std::nullopt);
            }
        }
        return normals;
    }

  private:
    static double thickness_of(const std::vector<Hit>& hits) {
        return hits.size() == 2 ? distance(hits[0].point, hits[1].point) : 0;
    }
    tag_t FaceAt(const NearFaces& sheet, const Point3& sample, double thickness) const {
        const auto hits = sheet.Along(sample, m_axis);
        if (hits.size() == 1 && thickness == 0) return hits[0].face;
        if (hits.size() != 2) return 0;
        if (std::abs(thickness_of(hits) - thickness) <= 0.1 * thickness) return hits[0].face;
        // The line goes through at a slant, as in a bend: one square to the sheet there tells better.
        const auto square = sheet.Along(sample, m_scene.Normal(hits[0].face, sample));
        return square.size() == 2 ? square[0].face : 0;
    }

    Scene& m_scene;
    const CheckedWeld& m_weld;
    Vector3 m_axis;
    double m_radius;
};
} // namespace

// Exact, unless only its rounded value is within the tolerance. None without samples.
static std::optional<double> largest_angle(const Normals& a, const Normals& b, double tolerance) {
    std::optional<double> largest;
    for (std::size_t k = 0; k < a.size(); ++k)
        if (a[k] && b[k]) largest = std::max(largest.value_or(0), DFM_abs_angle_between_vecs(*a[k], *b[k]));
    return largest && Rounded(*largest) < tolerance - epsilon ? Rounded(*largest) : largest;
}

std::optional<Verdict> WELD_ADV_check_sw_face_planarity(Checking& run, CheckedWeld& weld) {
    const bool sealed = !run.SealersOf(weld).empty();
    const double tolerance = weld.limits.facePlanarityTolerance;
    std::vector<Finding> angles;
    for (std::size_t i = 0; i < weld.face_sets.size(); ++i) {
        const tag_t face = weld.Face(i);
        angles.push_back({.value = std::nullopt, .objects = {face}});
        if (!face) continue;
        const CheckZone zone(run.scene, weld, face, sealed ? weld.limits.faceRadiusWithSealer : weld.limits.faceRadius);
        const Normals normals = zone.NormalsOf(face);
        angles.back().value = largest_angle(normals, Normals(normals.size(), zone.Axis()), tolerance);
    }
    Verdict verdict = VerdictOfLargest(angles, tolerance);
    verdict.with_sealer = sealed;
    return verdict;
}

std::optional<Verdict> WELD_ADV_check_sw_face_parallelism(Checking& run, CheckedWeld& weld) {
    const double tolerance = weld.limits.faceParallelismTolerance;
    std::vector<Finding> angles;
    for (std::size_t i = 0; i < weld.face_sets.size(); ++i)
        for (std::size_t j = i + 1; j < weld.face_sets.size(); ++j) {
            const tag_t first = weld.Face(i), second = weld.Face(j);
            angles.push_back({.value = std::nullopt, .objects = {first, second}});
            if (!first || !second) continue;
            const CheckZone zone(run.scene, weld, first, weld.limits.faceRadius); // one for both: samples in pairs
            angles.back().value = largest_angle(zone.NormalsOf(first), zone.NormalsOf(second), tolerance);
        }
    return VerdictOfLargest(angles, tolerance);
}

static std::optional<Vector3> own_axis(const CheckedWeld& weld) { // in its own part
    if (const tag_t csys = CsysOfOldPoint(weld.object.tag, weld.weld_object))
        return ES_ask_matrix_values_of_entity(csys).z;
    const auto frame = GetWeldMatrix(WeldOf(weld.object.tag));
    return frame && frame->reference ? std::optional(frame->axes.z) : std::nullopt;
}
std::optional<Verdict> WELD_ADV_ckeck_sw_csys_face_nml_angle(Checking& run, CheckedWeld& weld) {
    if (weld.face_sets.empty()) return Verdict{};
    const tag_t face = weld.Face(0);
    Finding tilt{.value = std::nullopt, .objects = {face}};
    if (const auto axis = face ? own_axis(weld) : std::nullopt)
        tilt.value = DFM_abs_angle_between_vecs(Math::apply(PlaceOfWeld(weld.object.context), *axis),
                                                run.scene.Normal(face, weld.position));
    return VerdictOfLargest({tilt}, weld.limits.maxCsysFaceNormalAngle);
}
} // namespace KYR::Weld::Advisor
