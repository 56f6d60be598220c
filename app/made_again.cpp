// Finds new welds that mostly lie inside of older ones, or the other way round, and labels that say the same twice.
#include "app/made_again.h"
#include "host/geometry/curve.h"
#include "host/geometry/skin.h"
#include "host/jam/identifier.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "host/math/box_tree.h"
#include "host/part/context.h"
#include "host/part/entity_form.h"
#include "host/part/entity_type.h"
#include "host/part/measure.h"
#include "host/part/occurrence.h"
#include "host/pdm/contents.h"
#include "host/system/ranges.h"
#include "host/weld/weldsym.h"
#include <algorithm>
#include <map>

namespace {
struct Made {
    std::string name, what;
    tag_t object;
    Box3 box{};
    bool is_weld = false; // a datum or a measurement may well lie where one is
};
// Curved welds that nearly coincide, such as two beads in one lap, take the kernel minutes to cut with each other.
// Places within the first tell soon enough whether it mostly lies in the other.
bool is_curved(tag_t solid) {
    return !std::ranges::all_of(BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(solid)), BVP_FACE_is_planar);
}
bool lies_mostly_in(tag_t solid, tag_t other) {
    constexpr int along = 24;
    const BV_ENTITY_t own = PX_ask_ptag_of_ky_eid(solid);
    const Skin skin(own), around(PX_ask_ptag_of_ky_eid(other));
    const Matrix4 across = concat_matrices(inverse(OCC_ask_place(other)), OCC_ask_place(solid));
    const Box3 box = BV_TOPOL_find_box(own);
    const Vector3 size = box.hi - box.lo;
    int within = 0, shared = 0;
    for (int i = 0; i < along * along * along; ++i) {
        const auto place = [](int k) { return (k % along + 0.5) / along; };
        const Point3 p =
            box.lo + Vector3{size.x * place(i), size.y * place(i / along), size.z * place(i / along / along)};
        if (!skin.holds(p)) continue;
        ++within;
        shared += around.holds(apply(across, p));
    }
    return 2 * shared > within;
}
bool are_in_one_place(const Made& a, const Made& b) {
    if (a.is_weld != b.is_weld) return false;
    if (!ES_solid_is_a_solid_body(a.object) || !ES_solid_is_a_solid_body(b.object))
        return a.what == b.what && a.box == b.box; // they share no volume
    double shared = 1;                             // by their boxes
    for (const auto axis : {&Point3::x, &Point3::y, &Point3::z})
        shared *= std::max(std::min(a.box.hi.*axis, b.box.hi.*axis) - std::max(a.box.lo.*axis, b.box.lo.*axis), 0.);
    const double half = shared > 0 ? std::min(ES_ask_volume(a.object), ES_ask_volume(b.object)) / 2 : 0;
    if (shared <= half) return false; // in a corner they share only ends
    if (!is_curved(a.object) || !is_curved(b.object)) return ES_ask_common_volume(a.object, b.object) > half;
    return ES_ask_volume(a.object) <= ES_ask_volume(b.object) ? lies_mostly_in(a.object, b.object)
                                                              : lies_mostly_in(b.object, a.object);
}

void add_weld(std::vector<Made>& out, const KYR::FEATURE_RECORD& f, tag_t component) {
    if (!KYR::Attr::HasUserAttribute(f.ask_tag(), "ID")) return;
    const std::string name = FREC_ask_displayed_name(f), what = f.GetParms()->GetName();
    const auto shown = [component](tag_t t) { return component ? OCC_establish_occurrence(component, t) : t; };
    const bool is_weld = KYR::Attr::HasUserAttribute(f.ask_tag(), "Weld_Type");
    for (const tag_t body : FREC_ask_body_eids(f))
        out.push_back({name, what, shown(body), ES_ask_box(shown(body)), is_weld});
    for (const tag_t t : FREC_ask_rm_children(f))
        if (es0017(t) == EntityForm::curve) { // such as that of a surface weld
            const CurveEvaluator line(shown(t));
            out.push_back({name, what, shown(t), {line.at(line.first()).point, line.at(line.last()).point}});
        }
}
void add_label(std::vector<Made>& out, tag_t t) {
    if (KYR::OM::find_as<KYR::Annot::Weld>(t)) return; // a symbol takes the place of the older one
    const auto& label = *KYR::OM::find_as<KYR::Annot::LabelObject>(t);
    const KYR::Annot::AnnotationData d = label.Ask();
    std::string what = std::to_string(d.weld);
    for (const std::string& line : label.AskDisplayedText()) what += '\n' + line;
    out.push_back({KYR::JAM::ask_identifier(t), what, t, {d.origin, d.origin}});
}
BoxTree boxes_of(const std::vector<Made>& all) {
    std::vector<Box3> boxes;
    for (const Made& one : all) { // of a curve only its ends are known
        boxes.push_back({one.box.lo, one.box.lo});
        grow(boxes.back(), one.box.hi);
    }
    return BoxTree(std::move(boxes));
}
std::vector<tag_t> labels_in(tag_t part) { return ES_cycle_entities_by_type(part, EntityType::label); }
} // namespace

MadeAgain::MadeAgain() {
    for (const tag_t part : PART_ask_all_loaded()) {
        for (const KYR::FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part)) m_before.insert(f->ask_tag());
        for (const tag_t t : labels_in(part)) m_before.insert(t);
    }
}

std::vector<std::string> MadeAgain::lines() const {
    const tag_t root = CONTEXT_ask_root_part();
    if (!root) return {};
    std::vector<tag_t> uses = PDM_ask_components(root); // a workset has each weld in a part of its own
    uses.insert(uses.begin(), 0);
    const auto made = [&](bool before) {
        std::vector<Made> out;
        for (const tag_t component : uses) {
            const tag_t part = component ? OCC_ask_prototype_of_occ(component) : root;
            if (!part) continue;
            for (const KYR::FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part))
                if (m_before.contains(f->ask_tag()) == before) add_weld(out, *f, component);
            for (const tag_t t : labels_in(part))
                if (m_before.contains(t) == before) add_label(out, t);
        }
        return out;
    };
    const std::vector<Made> newer = made(false);
    if (newer.empty()) return {};
    std::vector<Made> all = made(true);
    const int older = static_cast<int>(all.size());
    all.insert(all.end(), newer.begin(), newer.end());
    std::map<int, int> twins; // of each newer one the first that was there when it was made
    BoxTree::each_near_pair(
        boxes_of(newer), boxes_of(all), [] { return 0; },
        [&](int i, int k) {
            const auto known = twins.find(i);
            const bool is_first = known == twins.end() || k < known->second;
            // Of one run only the very same weld counts: others may well overlap.
            const bool is_same = k < older + i && newer[i].what == all[k].what && newer[i].box == all[k].box;
            if (is_first && newer[i].name != all[k].name && (k < older ? are_in_one_place(newer[i], all[k]) : is_same))
                twins[i] = k;
        });
    const bool are_old = std::ranges::all_of(twins, [&](const auto& twin) { return twin.second < older; });
    std::vector<std::string> again, first;
    for (const auto& [i, k] : twins) {
        if (!again.empty() && again.back() == newer[i].name) continue;
        again.push_back(newer[i].name);
        if (!std::ranges::count(first, all[k].name)) first.push_back(all[k].name);
    }
    if (again.empty()) return {};
    return {STR_join_ranges(again) + ": in the same place as " + STR_join_ranges(first) +
            (are_old ? ", which the part had already" : "")};
}
