// Bodies and curves into JT files, and back as facet bodies.
#include "host/pdm/jt.h"
#include "host/geometry/curve.h"
#include "host/kernel/facets.h"
#include "host/math/triangle.h"
#include "host/part/body.h"
#include "host/part/entity_type.h"
#include "host/part/occurrence.h"
#include "host/part/refset.h"
#include "host/pdm/jt_file.h"
#include "host/system/error.h"
#include "host/system/files.h"
#include "host/system/lasting.h"

using namespace KYR;

OM_REGISTER(KYR::FacetBody, 0, 0, "host", 1)

namespace {
constexpr double deviation = 0.01; // mm

struct Settings {
    std::optional<Matrix4> external;
    std::filesystem::path templates;
};
Lasting<Settings> settings;

// What an object looks like, in millimetres of the space that it is seen in.
JT::Shape shape_of(tag_t t) {
    const tag_t prototype = DIEDES_UTILS_OCC_ask_prototype_of_tag(t);
    const tag_t owner = PART_ask_part_of_object(prototype), seen_in = PART_ask_part_of_object(t);
    const double per_unit = owner ? PART_millimetres_per_unit(owner) : 1,
                 per_seen = seen_in ? PART_millimetres_per_unit(seen_in) : 1;
    JT::Shape s;
    const auto add = [&](const Point3& in_part) { // of the prototype
        s.points.push_back((t == prototype ? in_part : OCC_transform_point(t, in_part)) * per_seen);
    };
    if (const auto* facets = OM::find_as<FacetBody>(prototype)) {
        for (const Point3& p : facets->GetCorners()) add(p);
    } else if (const ES_type type = RM_ask_entity_type_and_subtype(prototype);
               type == EntityType::body || type == EntityType::face) {
        if (const BV_ENTITY_t e = PX_ask_ptag_of_ky_eid(prototype); e != BV_ENTITY_null)
            for (const auto& [a, b, c, face] : BV_TOPOL_facet(e, deviation / 1000))
                for (const Point3& p : {a, b, c}) add(p * (1000 / per_unit));
    } else if (es0017(prototype) == 1 || type == EntityType::edge) {
        s.is_line = true;
        SampleTolerances fine_enough;
        fine_enough.chord = deviation / per_unit;
        for (const CurveSample& c : CurveEvaluator(prototype).sample(fine_enough)) add(c.point);
    }
    return s;
}

double millimetres_per_unit(tag_t t) { return PART_millimetres_per_unit(PART_ask_part_of_object(t)); }
// In millimetres. Points and the pieces of curves are triangles without area.
std::vector<Triangle> triangles_of(tag_t t) {
    if (es0017(t) == 0) {
        const Point3 p = ES_ask_coordinates_of_point(t) * millimetres_per_unit(t);
        return {{p, p, p, 0}};
    }
    const JT::Shape s = shape_of(t);
    std::vector<Triangle> out;
    for (std::size_t i = 0; i + 1 < s.points.size(); i += s.is_line ? 1 : 3)
        out.push_back({s.points[i], s.points[i + 1], s.points[s.is_line ? i + 1 : i + 2], 0});
    return out;
}
std::optional<MinDist> nearest(const std::vector<Triangle>& first, const std::vector<Triangle>& second, double mm) {
    const auto reach = [](const Triangle& t) { return std::max(distance(t.a, t.b), distance(t.a, t.c)); };
    std::optional<ClosestPair> best;
    for (const Triangle& a : first)
        for (const Triangle& b : second) {
            if (best && distance(a.a, b.a) - reach(a) - reach(b) >= best->distance) continue;
            if (const ClosestPair c = closest_points(a, b); !best || c.distance < best->distance) best = c;
        }
    if (!best) return std::nullopt;
    return MinDist{best->distance / mm, best->on_first * (1 / mm), best->on_second * (1 / mm)};
}
} // namespace

std::optional<MinDist> FACET_measure_distance(tag_t a, tag_t b) {
    return nearest(triangles_of(a), triangles_of(b),
                   millimetres_per_unit(RM_ask_entity_type(a) == EntityType::facets.type ? a : b));
}
std::optional<MinDist> FACET_measure_distance(const Point3& place, tag_t t) {
    const Point3 p = place * millimetres_per_unit(t);
    return nearest({{p, p, p, 0}}, triangles_of(t), millimetres_per_unit(t));
}

int PVTRANS_KY_translate_refset(std::span<const tag_t> objects, tag_t part, const std::string& refset,
                                const std::string& directory, const std::string& name, bool /*final*/) {
    try {
        std::vector<tag_t> shown(objects.begin(), objects.end());
        if (!refset.empty()) {
            const auto* set = OM::find_as<ReferenceSet>(OCC_find_ref_set_by_name(part, refset));
            shown = set ? set->ask_members() : std::vector<tag_t>{};
        }
        const double units_per_mm = 1 / PART_millimetres_per_unit(part);
        const Matrix4 external = settings().external.value_or(Matrix4{});
        JT::Model model{name, PART_ask_units(part) == 1, {}};
        for (const tag_t t : shown) {
            JT::Shape s = shape_of(t);
            if (s.points.size() < 2) continue;
            for (Point3& p : s.points) p = apply(external, p * units_per_mm);
            model.shapes.push_back(std::move(s));
        }
        if (model.shapes.empty()) return Fault::unreadable_geometry;
        JT::write(CFI_merge_filespec(directory, name, CFI_jt), model);
        return 0;
    } catch (...) { return ERROR_acknowledge(); }
}
void PVTRANS_KY_set_external_matrix(const std::optional<Matrix4>& m) { settings().external = m; }

std::string KYMGR_efm_ask_eng_feature_vis_data(tag_t, int /*category*/, const std::string& name) {
    if (settings().templates.empty()) return {};
    const std::string path = CFI_merge_filespec(settings().templates.string(), name, CFI_jt);
    return CFI_ask_file_exist(path) ? path : "";
}
void PDM_set_visualisation_directory(const std::filesystem::path& d) { settings().templates = d; }

tag_t BASE_open_part_quietly(const std::filesystem::path& file) {
    if (file.extension() != ".jt") return PART_load(file);
    const std::filesystem::path name = file.parent_path() / (file.stem().string() + "_jt.prt");
    if (const tag_t open = PART_ask_part_of_file(name)) return open;
    const JT::Model model = JT::read(file);
    const tag_t part = PART_create(name, model.inches);
    for (const JT::Shape& s : model.shapes)
        if (!s.is_line) OM::create<FacetBody>(part)->SetCorners(s.points);
    PART_ask(part).set_modified(false); // it shows a file, and is nothing to be saved
    return part;
}
