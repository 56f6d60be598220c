// Stores face sets as counts and lists, and makes them from picked objects.
#include "weld/base/sheet/face_sets.h"
#include "host/part/entity_form.h"
#include "host/part/entity_type.h"
#include "weld/base/feature/item_io.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/terms/faults.h"
#include "weld/base/terms/work_place.h"

using namespace KYR;
using namespace KYR::Weld;

tag_list WELDPT_face_set_info_s::AllFaces() const {
    tag_list all;
    for (const WELDPT_face_set_s& set : face_sets) all.insert(all.end(), set.faces.begin(), set.faces.end());
    return all;
}
WELDPT_face_set_info_s WELDPT_copy_face_set_info_t(WELDPT_face_set_info_s info) {
    std::erase_if(info.face_sets, [](const WELDPT_face_set_s& s) { return s.faces.empty() && s.curves.empty(); });
    return info;
}

// ---- items --------------------------------------------------------------------------------------------------------

// One member of all sets: the counts in `slot`, the entries in the next one.
template <ItemKind K, class T> static void exchange(ItemIO& io, int slot, std::vector<WELDPT_face_set_s>& sets,
                                                    std::vector<T> WELDPT_face_set_s::*of) {
    std::vector<int> counts;
    std::vector<T> all;
    for (WELDPT_face_set_s& set : sets) {
        std::erase(set.*of, T{});
        counts.push_back(static_cast<int>((set.*of).size()));
        all.insert(all.end(), (set.*of).begin(), (set.*of).end());
    }
    io.list<ItemKind::Integer>(slot, counts);
    io.list<K>(slot + 1, all);
    if (io.writing) return;
    auto next = all.begin();
    for (std::size_t i = 0; i < sets.size(); ++i)
        for (int k = 0; k < counts[i] && next != all.end(); ++k, ++next)
            if (*next) (sets[i].*of).push_back(*next);
}
static void exchange(ItemIO io, std::vector<WELDPT_face_set_s>& sets) {
    exchange<ItemKind::Feature>(io, 0, sets, &WELDPT_face_set_s::features);
    exchange<ItemKind::FaceRef>(io, 2, sets, &WELDPT_face_set_s::faces);
    exchange<ItemKind::Tag>(io, 4, sets, &WELDPT_face_set_s::curves);
}

WELDPT_face_set_info_s WELDPT_read_item_facesets(const DieDesItems& items) {
    const auto sets_in = [&](int slot) {
        const auto* counts = items.Item<DIEDES_GENERIC_int>(slot);
        return counts ? static_cast<std::size_t>(counts->size()) : 0;
    };
    WELDPT_face_set_info_s info;
    if (sets_in(0) != sets_in(2) || sets_in(0) != sets_in(4)) return info;
    info.face_sets.resize(sets_in(0));
    exchange(ItemIO(const_cast<DieDesItems&>(items), false), info.face_sets);
    return info;
}
void WELDPT_write_item_facesets(DieDesItems& items, const WELDPT_face_set_info_s& info) {
    std::vector<WELDPT_face_set_s> sets = info.face_sets;
    exchange(ItemIO(items, true), sets);
}

// ---- picked objects -----------------------------------------------------------------------------------------------

bool WELDPT_is_face_set_curve(tag_t t) {
    const int type = RM_ask_entity_type(t);
    return es0017(t) == EntityForm::curve || type == EntityType::datum_axis.type ||
           type == EntityType::datum_plane.type;
}

WELDPT_face_set_s WELDPT_classify_face_set_objects(tag_span objects, tag_span features) {
    const std::string refusal = "An occurrence is invalid. Use the Linked Face or Linked Curve";
    WELDPT_face_set_s set;
    for (const tag_t t : objects) {
        if (OCC_is_occurrence(t)) ERROR_raise(Fault::unusable_input, refusal);
        if (WELDPT_is_face_set_curve(t)) set.curves.push_back(t);
        if (ES_solid_is_a_face(t)) set.faces.push_back(t);
    }
    for (const tag_t t : features) {
        if (OCC_is_occurrence(t))
            ERROR_raise(Fault::unusable_input, ERROR_for_log("JAX_WELD_POINT_BUILDER_set_faceset: " + refusal));
        auto* f = OM::find_as<FEATURE_RECORD>(t);
        if (f && f->GetParms() && f->GetParms()->is_extraction()) set.features.push_back(f);
    }
    return set;
}

WELDPT_face_set_s WELDPT_link_faces_to_work_part(tag_span faces) {
    WELDPT_face_set_s set;
    for (const tag_t face : faces) {
        const tag_t prototype = DIEDES_UTILS_OCC_ask_prototype_of_tag(face);
        const tag_t component = OCC_ask_part_occurrence(face);
        if (component ? component == UseAtWork() : IsAtHome(face)) {
            set.faces.push_back(prototype);
            continue;
        }
        PART_ensure_this_part_fully_loaded(PART_ask_part_of_object(prototype));
        const tag_t way = WayFrom(component);
        set.features.push_back(&WELDPT_create_linked_face(prototype, way));
        ES__geom_set_condemned(way); // goes with the link
        set.faces.push_back(WELDPT_ask_linked_face(set.features.back()));
    }
    return set;
}

void WELDPT_clear_facesets(KYR::DieDesItems& items) { WELDPT_write_item_facesets(items, {}); }
