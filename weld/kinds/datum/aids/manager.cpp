// The index of the process aids of the loaded assembly: which points and axes belong to which set, in which component.
#include "host/part/occurrence.h"
#include "host/part/udobj.h"
#include "weld/base/feature/faults.h"
#include "weld/base/feature/sources.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/datum/aids/sets.h"

using namespace KYR;
using namespace KYR::Weld;
using namespace KYR::Weld::Aids;

namespace {
struct FreeList {
    void operator()(qd_list_s* list) const { WELD_modl_delete_list(&list); }
};
using List = std::unique_ptr<qd_list_s, FreeList>;

struct Record {
    tag_t set;
    unsigned kind;
    bool is_weld;
    tag_t component; // 0: the set's part is shown by itself
    List objects, relations;
};
constexpr int first_id = 101;

// Callers outside keep it alive from one query to the next, and have nothing to hold it by.
struct {
    bool initialised = false;
    std::vector<Record> records;
} manager;

template <class Test> Record* find_record(const Test& is_it) {
    const auto found = std::ranges::find_if(manager.records, is_it);
    return found == manager.records.end() ? nullptr : &*found;
}
Record* record_of_set(tag_t set) {
    return find_record([set](const Record& r) { return r.set == set; });
}

// A relation is a user-defined object with its type as the only number, linked to both sets: of vectors to their axes,
// else to an axis and a point of each.
List relations_of(tag_t set, AidKind kind, tag_t axis) {
    const std::size_t links_per_set = kind & vectors ? 1 : 2;
    qd_list_s* relations = NewTagList({});
    for (const tag_t udo : UDOBJ_ask_links_of_object(axis)) {
        const UDOBJ_data_t data = UDOBJ_ask_udo_data(udo);
        if (data.integers.size() != 1 || data.links.size() != 2 * links_per_set) continue;
        const auto type = QD_PROCESS_AID_relation_type_e(data.integers[0]);
        if (type < QD_RELATION_1 || type > QD_RELATION_3) continue;
        for (const tag_t link : {data.links[0], data.links[links_per_set]}) {
            const FEATURE_RECORD* f = MOD_UI_ask_frec_of_disp_entity(link);
            const tag_t other = f ? OM_ask_object_tag(FSET_frec_ask_group_of_member(*f)) : 0;
            if (!other || other == set) continue;
            PROCESS_AID__update_relation_info(&relations, type, &other, 1);
            break;
        }
    }
    return List(relations);
}
tag_list weld_points_of(tag_t set) {
    const auto* points = FirstMember<POINT_feature_parms>(set);
    return points ? TagsOf(points->GetPoints()) : tag_list{};
}

void record(tag_t set) {
    int number = 0;
    bool is_weld = false;
    Check(PROCESS_AID__ask_feat_type_num_of_set(set, &number, &is_weld));
    const auto kind = AidKind(number);
    const tag_list objects = is_weld ? weld_points_of(set) : PointsAndAxes(set, kind);
    if (objects.empty())
        ERROR_raise(Fault::no_list, FREC_ask_displayed_name(*OM::find_as<FEATURE_RECORD>(set)) + " has no point");
    const bool related = !is_weld && kind & (locations | vectors) && objects.size() > 1 &&
                         !UDOBJ_ask_links_of_object(objects[1]).empty();

    const tag_t part = PART_ask_part_of_object(objects[0]), root = CONTEXT_ask_root_part();
    tag_list uses = part == root ? tag_list{} : OCC_ask_part_occs_in_part(root, part);
    if (uses.empty()) uses = {0};
    for (const tag_t use : uses) {
        tag_list shown;
        for (const tag_t t : objects) shown.push_back(use ? OCC_find_occurrence(use, t) : t);
        manager.records.push_back({set, kind, is_weld, use, List(NewTagList(shown)),
                                   related ? relations_of(set, kind, objects[1]) : nullptr});
    }
}
} // namespace

// ---- its life -----------------------------------------------------------------------------------------------------

int PROCESS_AID__mgr_initialise(QD_PROCESS_AID_types_e kinds, QD_PROCESS_AID_WELD_types_e weld_kinds) {
    manager.initialised = true;
    if (!manager.records.empty()) return 0;
    return ERROR_as_code([&] {
        OM::Set parts;
        for (const tag_t part : WELD__ask_all_parts_in_assem())
            if (parts.insert(part)) std::ranges::for_each(FindSets(part, kinds, weld_kinds), record);
    });
}
bool PROCESS_AID__mgr_is_initialised() { return manager.initialised; }
int PROCESS_AID__mgr_delete() {
    manager.records.clear();
    manager.initialised = false;
    return 0;
}
int PROCESS_AID__mgr_add_info(tag_t set, QD_PROCESS_AID_types_e kind, qd_list_s* points, qd_list_s* relations) {
    if (!manager.initialised) return 0;
    return ERROR_as_code([&] { manager.records.push_back({set, kind, false, 0, List(points), List(relations)}); });
}

ManagerScope::ManagerScope(AidKind kinds) : m_ours(!manager.initialised) {
    const int code = m_ours ? PROCESS_AID__mgr_initialise(kinds, QD_NO_WELD_AIDS) : 0;
    if (code) PROCESS_AID__mgr_delete();
    Check(code);
}
ManagerScope::~ManagerScope() {
    if (m_ours) PROCESS_AID__mgr_delete();
}

// ---- looking up ---------------------------------------------------------------------------------------------------

tag_list Aids::RecordedObjects(tag_t set) {
    const Record* r = record_of_set(set);
    return r ? TagsIn(r->objects.get()) : tag_list{};
}
tag_t Aids::RecordedSetOf(tag_t object) {
    const Record* r =
        find_record([object](const Record& r) { return PROCESS_AID__is_in_list(r.objects.get(), object); });
    return r ? r->set : 0;
}
int PROCESS_AID__mgr_ask_feat_set_from_obj(tag_t object, tag_t* set) {
    if (const int code = Clear(set)) return code;
    *set = RecordedSetOf(object);
    return 0;
}
int PROCESS_AID__mgr_ask_dcs_id(tag_t object, int* id) {
    if (!id) return Fault::wrong_argument;
    const tag_t set = RecordedSetOf(object), component = OCC_ask_part_occurrence(object);
    if (const Record* found = find_record([&](const Record& r) { return r.set == set && r.component == component; }))
        *id = first_id + static_cast<int>(found - manager.records.data());
    return 0;
}
int PROCESS_AID__mgr_ask_point_dir_info(int id, qd_list_s** list) {
    if (!list) return Fault::wrong_argument;
    const bool known = id >= first_id && id - first_id < std::ssize(manager.records);
    if (manager.initialised)
        *list = known ? manager.records[static_cast<std::size_t>(id - first_id)].objects.get() : nullptr;
    return 0;
}
int PROCESS_AID__mgr_link_point_dir_info(tag_t set, bool give, qd_list_s** list) {
    if (give && !list) return Fault::wrong_argument;
    Record* r = record_of_set(set);
    if (r && give) *list = r->objects.get();
    if (r && !give) (void)r->objects.release(); // whoever asked for it before owns it now
    return 0;
}
int PROCESS_AID__mgr_link_relation_info(tag_t set, bool give, qd_list_s** list) {
    if (!list) return Fault::wrong_argument;
    Record* r = record_of_set(set);
    if (r && give && r->relations) *list = r->relations.get();
    if (r && !give) {
        (void)r->relations.release(); // the caller has made the new one of it
        r->relations.reset(*list);
    }
    return 0;
}

int PROCESS_AID__mgr_ask_datum_weld_objs(QD_PROCESS_AID_types_e kinds, QD_PROCESS_AID_WELD_types_e weld_kinds,
                                         bool axes, bool work_only, qd_list_s** list) {
    if (const int code = Clear(list)) return code;
    return ERROR_as_code([&] {
        const auto is_at_hand = [](tag_t t) {
            const tag_t part = PART_ask_part_of_object(t);
            return OCC_is_occurrence(t) || part == PartAtWork() || part == CONTEXT_ask_root_part();
        };
        tag_list found;
        for (const Record& r : manager.records) {
            if (!(r.kind & (r.is_weld ? unsigned{weld_kinds} : unsigned{kinds}))) continue;
            const tag_list objects = TagsIn(r.objects.get());
            const std::size_t step = r.is_weld ? 1 : r.kind & locations ? 3 : 2;
            for (std::size_t i = axes && !r.is_weld; i < objects.size(); i += step)
                if (!work_only || is_at_hand(objects[i])) found.push_back(objects[i]);
        }
        if (!found.empty()) *list = NewTagList(found);
    });
}

// ---- without the manager ------------------------------------------------------------------------------------------

int PROCESS_AID__ask_dlf_daxis(tag_t set, tag_t* axis) {
    return ERROR_as_code([&] {
        if (const tag_list objects = PointsAndAxes(set, KindOfSet(set)); !objects.empty())
            Check(WELD_modl_ask_list_item(List(NewTagList(objects)).get(), 1, axis));
    });
}
int PROCESS_AID__ask_all_parts_in_assem(tag_t** parts, int* count) {
    if (const int code = Clear(parts, count)) return code;
    return ERROR_as_code([&] { HandOut(WELD__ask_all_parts_in_assem(), parts, count); });
}
