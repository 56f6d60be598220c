// What a process aid consists of, which one it was built on, and which were built on it.
#include "host/part/occurrence.h"
#include "host/part/udobj.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/datum/aids/sets.h"
#include "weld/kinds/datum/faults.h"

using namespace KYR;
using namespace KYR::Weld;
using namespace KYR::Weld::Aids;

namespace {
template <class T> bool is_a(tag_t t) { return OM::find_as<T>(DIEDES_UTILS_OCC_ask_prototype_of_tag(t)); }
template <class T> tag_list only(tag_list tags) {
    std::erase_if(tags, [](tag_t t) { return !is_a<T>(t); });
    return tags;
}

// ---- objects that follow each other -------------------------------------------------------------------------------

tag_t curve_behind(tag_t point) {
    for (const tag_t parent : SO_ask_parents(point))
        for (const tag_t t : is_a<POINT>(parent) ? SO_ask_parents(parent) : tag_list{parent})
            if (is_a<CURVE>(t)) return t;
    return 0;
}
bool is_of_its_type(tag_t object, tag_t other) { // a curve may stand for an edge
    if (is_a<EREF>(object)) return is_a<CURVE>(other);
    return (is_a<POINT>(object) || is_a<CURVE>(object)) && RM_ask_entity_type(object) == RM_ask_entity_type(other);
}
tag_t topmost(tag_t t) {
    for (const tag_t parent : SO_ask_parents(t))
        if (is_of_its_type(t, parent)) return topmost(parent);
    return t;
}
void add_followers(tag_t t, OM::Set& found) {
    for (const auto* user : OM::referencing<ENTITY>(t)) {
        const auto* link = dynamic_cast<const FEATURE_RECORD*>(user);
        const tag_t follower = link ? VEXIL_map_source_to_link_geom(*link, t) : user->ask_tag();
        if (follower != t && is_of_its_type(t, follower) && found.insert(follower)) add_followers(follower, found);
    }
}
tag_list link_objects(tag_t object) {
    OM::Set found;
    if (is_a<ENTITY>(object)) add_followers(topmost(DIEDES_UTILS_OCC_ask_prototype_of_tag(object)), found);
    return {found.begin(), found.end()};
}

// ---- parents ------------------------------------------------------------------------------------------------------

AidKind kinds_of_relatives(AidKind kind) {
    if (kind == QD_CERTIFICATION_POINT) return QD_SURFACE_VECTOR;
    return kind & certifications ? QD_SURFACE_VECTOR | QD_CERTIFICATION_POINT : locations | points_of_locations;
}
tag_t first_axis_beside(tag_t point) {
    int id = 0;
    qd_list_s* objects = nullptr;
    tag_t axis = 0;
    PROCESS_AID__mgr_ask_dcs_id(point, &id);
    PROCESS_AID__mgr_ask_point_dir_info(id, &objects);
    WELD_modl_ask_list_item(objects, 1, &axis);
    return axis;
}
tag_list centres_of_opening(tag_t set) {
    const auto* opening = FirstMember<HOLE_SLOT_UDO_parms>(set);
    const tag_list links = opening ? UDOBJ_ask_udo_data(opening->GetUdo().tag).links : tag_list{};
    tag_list centres;
    for (const std::size_t i : {1, 3})
        if (i < links.size()) centres.push_back(links[i]);
    return centres;
}

// ---- all that a set consists of -----------------------------------------------------------------------------------

std::vector<tag_list> geometry_of(tag_t set, AidKind kind) {
    QD_PROCESS_AID_sel_data_u data{};
    const int code = PROCESS_AID__ask_selected_geometry(set, UseAtWork(), &data);
    std::vector<tag_list> lists;
    if (kind & (following_surfaces | following_openings))
        std::transform(data.location.lists, data.location.lists + data.location.count, std::back_inserter(lists),
                       TagsIn);
    if (kind & points_of_locations) lists = {TagsIn(data.point.geometry)};
    if (kind == QD_CERTIFICATION_POINT) lists = {TagsIn(data.certification.faces), TagsIn(data.certification.curves)};
    PROCESS_AID__free_selected_geometry(kind, &data);
    Check(code);
    return lists;
}
} // namespace

// Of its points one repeats that of the parent; the others lie on the set's own geometry.
Parent Aids::ParentOf(tag_t set, bool on_faces, tag_t part_occ) {
    if (const Features linked = Members(set, {"LINKED_POINT"}); !linked.empty()) {
        const tag_t point = SourceOf(*linked[0]);
        return {point, first_axis_beside(point)};
    }
    const auto* feature = FirstMember<POINT_feature_parms>(set);
    const tag_list points = feature ? TagsOf(feature->GetPoints()) : tag_list{}, centres = centres_of_opening(set);
    const auto lies_on_its_geometry = [&](tag_t point) {
        if (!centres.empty())
            return std::ranges::all_of(only<POINT>(SO_ask_parents(point)),
                                       [&](tag_t t) { return std::ranges::count(centres, t); });
        if (points.size() == 1 || POINT_is_extracted_point(point)) return false; // whatever its source lies on
        return (on_faces ? FaceBehind(point) : curve_behind(point)) != 0;
    };
    Parent parent;
    for (const tag_t point : points) {
        if (parent.point || lies_on_its_geometry(point)) continue;
        for (const tag_t followed : only<POINT>(SO_ask_parents(point))) {
            parent.point = InComponent(followed, part_occ);
            if (const tag_t axis = first_axis_beside(parent.point)) parent.axis = axis;
        }
    }
    return parent;
}

int PROCESS_AID__ask_parent_datum_info(tag_t set, bool on_faces, tag_t part_occ, tag_t* point, tag_t* axis) {
    if (const int code = Clear(point, axis)) return code;
    return ERROR_as_code([&] {
        const Parent parent = ParentOf(set, on_faces, part_occ);
        *point = parent.point;
        *axis = parent.axis;
    });
}
int PROCESS_AID_ask_parent_feature(tag_t set, tag_t* parent_set) {
    if (!parent_set) return Fault::wrong_argument;
    return ERROR_as_code([&] {
        const AidKind kind = KindOfSet(set);
        const ManagerScope manager(kinds_of_relatives(kind));
        const bool by_point = kind & certifications;
        const Parent parent = ParentOf(set, !by_point, UseAtWork());
        if (const tag_t object = by_point ? parent.point : parent.axis) *parent_set = RecordedSetOf(object);
    });
}
int PROCESS_AID_ask_children_features(tag_t set, int* count, tag_t** children) {
    if (const int code = Clear(count, children)) return code;
    return ERROR_as_code([&] {
        const AidKind kind = KindOfSet(set);
        const tag_list own = PointsAndAxes(set, kind);
        OM::Set found;
        for (const tag_t point : only<POINT>(own.empty() ? own : link_objects(own[0]))) {
            const FEATURE_RECORD* f = MOD_UI_ask_frec_of_disp_entity(point);
            for (const FEATURE_RECORD* group : f ? FSET_frec_ask_groups_of_member(*f) : Features{}) {
                AidKind other{};
                if (PROCESS_AID__ask_feat_type_of_set(group->ask_tag(), &other)) continue;
                if (other != kind) found.insert(group->ask_tag());
                break;
            }
        }
        HandOut(tag_list(found.begin(), found.end()), children, count);
    });
}

int PROCESS_AID_ask_datums_in_part(tag_t part, QD_PROCESS_AID_types_e kinds, qd_list_s** list) {
    if (const int code = Clear(list)) return code;
    return ERROR_as_code([&] {
        if (const tag_list sets = FindSets(part, kinds, QD_NO_WELD_AIDS); !sets.empty()) *list = NewTagList(sets);
    });
}
int PROCESS_AID_ask_datum_objects(tag_t set, int* n_points, tag_t** points, int* n_axes, tag_t** axes, int* n_lists,
                                  int** counts, tag_t** geometry) {
    if (const int code = Clear(n_points, points, n_axes, axes, n_lists, counts, geometry)) return code;
    return ERROR_as_code([&] {
        const AidKind kind = KindOfSet(set);
        const ManagerScope manager(kind & points_of_locations ? kind | locations
                                                              : kind); // its parent says what it lies on
        const tag_list objects = RecordedObjects(set);
        HandOut(only<POINT>(objects), points, n_points);
        HandOut(only<DATUM_AXIS>(objects), axes, n_axes);
        std::vector<int> sizes;
        tag_list all;
        for (const tag_list& list : geometry_of(set, kind)) {
            sizes.push_back(static_cast<int>(list.size()));
            all.insert(all.end(), list.begin(), list.end());
        }
        HandOut(sizes, counts, n_lists);
        HandOut(all, geometry);
    });
}
int PROCESS_AID_populate_attr_list(tag_t set, int* count, char*** titles) {
    if (const int code = Clear(count, titles)) return code;
    return ERROR_as_code([&] {
        const tag_list own = PointsAndAxes(set, KindOfSet(set));
        tag_list objects{set};
        for (const tag_list& some : {only<POINT>(own), only<DATUM_AXIS>(own)})
            objects.insert(objects.end(), some.begin(), some.end());
        std::vector<char*> copies = each(WELD_populate_attr_list(objects), SM_string_copy);
        HandOut(copies, titles, count);
    });
}
int PROCESS_AID_ask_section_of_datum(tag_t set, int* count, tag_t** planes) {
    if (!count || !planes) return Fault::wrong_argument; // other sets leave them as they are
    AidKind kind{};
    if (PROCESS_AID__ask_feat_type_of_set(set, &kind) || !(kind & (following_surfaces | QD_HEM_VECTOR))) return 0;
    return ERROR_as_code([&] { HandOut(SectionPlanes(set, kind), planes, count); });
}

int PROCESS_AID_ask_link_objects(tag_t object, tag_t** objects, int* count) {
    if (const int code = Clear(count, objects)) return code;
    return ERROR_as_code([&] { HandOut(link_objects(object), objects, count); });
}
int PROCESS_AID__ask_cpt_parent_curve(tag_t point, bool* found, tag_t* curve) {
    if (const int code = Clear(found, curve)) return code;
    return ERROR_as_code([&] { *found = (*curve = curve_behind(point)) != 0; });
}
int PROCESS_AID__ask_so_parent_face(tag_t object, bool* found, tag_t* face) {
    if (const int code = Clear(found, face)) return code;
    return ERROR_as_code([&] { *found = (*face = FaceBehind(object)) != 0; });
}

static void load_source(const LinkedGeometryParms& link, char** file_name) {
    const std::filesystem::path file = link.AskSourceFile();
    if (file.empty()) ERROR_raise(Fault::source_not_loaded);
    if (!ERROR_as_code([&] { PART_load(file); })) return;
    *file_name = SM_string_copy(file.string());
    ERROR_raise(Fault::source_not_loaded);
}
int PROCESS_AID_ask_source_object(tag_t object, bool follow, tag_t* source, char** file_name) {
    if (const int code = Clear(source, file_name)) return code;
    return ERROR_as_code([&] {
        OM::Set seen; // parts may link each other in a ring
        for (tag_t t = DIEDES_UTILS_OCC_ask_prototype_of_tag(object); seen.insert(t) && (follow || !*source);) {
            const FEATURE_RECORD* f = MOD_UI_ask_frec_of_disp_entity(t);
            const auto* link = parms_of<LinkedGeometryParms>(f);
            if (!link || link->IsBroken()) return;
            if (!link->IsLoaded()) load_source(*link, file_name);
            const tag_t exact = link->MapToSource(t);
            t = OM_ask_object_tag(OM::find(exact ? exact : VEXIL_ask_link_source(*f)));
            if (t) *source = t;
        }
    });
}
