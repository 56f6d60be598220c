// Reads back from the members of a process aid which faces, edges and curves its user picked.
#include "host/kernel/topology.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/faults.h"
#include "weld/base/feature/services.h"
#include "weld/kinds/datum/aids/sets.h"
#include "weld/kinds/datum/faults.h"

using namespace KYR;
using namespace KYR::Weld;
using namespace KYR::Weld::Aids;
using Lists = std::vector<tag_list>;

namespace {
// ---- edges --------------------------------------------------------------------------------------------------------

enum LoopKind { outer_loop = 1, inner_loop, other_loop };

// Goes by the prototype, so an occurrence of an edge in a component counts as an edge too.
bool is_edge(tag_t t) { return OM::find_as<EREF>(DIEDES_UTILS_OCC_ask_prototype_of_tag(t)); }
BV_ENTITY_t kernel_edge(tag_t edge) {
    const BV_ENTITY_t e = PX_ask_ptag_of_ky_eid(edge);
    if (e == BV_ENTITY_null) ERROR_raise(Fault::face_asleep, "The edge does not exist at present");
    return e;
}
bool is_edge_of_solid(tag_t t) {
    // What is not an edge gives false before the kernel is asked, but an edge that does not exist
    // at present raises an error.
    return is_edge(t) && BV_BODY_ask_type(BV_EDGE_ask_body(kernel_edge(t))) == BV_BODY_TYPE::solid;
}
bool lies_on_loop(tag_t t, int kind) {
    // One fin on a loop of the wanted kind is enough, so an edge with fins on an inner and an
    // outer loop answers true to both. Loop types other than these two count as 3, and a kind
    // outside 1 to 3 gives false.
    return is_edge(t) && std::ranges::any_of(BV_EDGE_ask_fins(kernel_edge(t)), [kind](BV_ENTITY_t fin) {
               const BV_LOOP_TYPE type = BV_LOOP_ask_type(BV_FIN_ask_loop(fin));
               return kind == (type == BV_LOOP_TYPE::outer   ? outer_loop
                               : type == BV_LOOP_TYPE::inner ? inner_loop
                                                             : other_loop);
           });
}
tag_t common_edge(tag_t a, tag_t b) {
    if (!a || !b) return 0;
    // Where the faces share several edges, the first in the order of face a is taken; 0 stands for
    // none.
    const tag_list first = weld_modl_ask_face_edges(a), second = weld_modl_ask_face_edges(b);
    const auto found = std::ranges::find_first_of(first, second);
    return found == first.end() ? 0 : *found;
}
tag_t edge_behind(tag_t curve) { // of a smart curve; any other stays
    const tag_list parents = SO_ask_parents(curve);
    const auto edge = std::ranges::find_if(parents, is_edge);
    return edge == parents.end() ? curve : *edge;
}

// ---- members ------------------------------------------------------------------------------------------------------

Features face_links(tag_t set) { return Members(set, {"LINKED_FACE", "EXTRACT_FACE"}); }
Features curve_links(tag_t set) { return Members(set, {"LINKED_CURVE", "EXTRACTED_CURVE"}); }
tag_list sources_of(const Features& links) {
    return each(links, [](const FEATURE_RECORD* f) { return SourceOf(*f); });
}
void need_root_part() {
    if (!WELD__has_root_part()) ERROR_raise(Fault::no_root_part);
}
tag_list chain_of(const FEATURE_RECORD* join) {
    need_root_part();
    return TagsOf(parms_of<CRV_JOIN_feature_parms>(join)->GetChain());
}
bool is_section_curve(tag_t set, tag_t curve) {
    need_root_part();
    return std::ranges::any_of(
        Members(set, {"SECTION_CURVES", "INTERSECTION_CURVES"}),
        [curve](const FEATURE_RECORD* f) { return std::ranges::count(FREC_ask_rm_children(*f), curve); });
}
tag_list sources_of_chain(tag_t set, tag_list curves) {
    const Features links = curve_links(set);
    for (tag_t& curve : curves) {
        // What is not a CURVE looks for null, finds no link and goes through InWorkOccurrence. A
        // linked curve is replaced by its source. Either way the result keeps its place in the
        // chain.
        const auto link =
            std::ranges::find(links, OM::find_as<CURVE>(curve) ? MOD_UI_ask_frec_of_disp_entity(curve) : nullptr);
        curve = link == links.end() ? InWorkOccurrence(curve) : SourceOf(**link, curve);
    }
    return curves;
}
tag_list edges_of_joins(tag_t set) {
    tag_list edges;
    for (const FEATURE_RECORD* join : Members(set, {"JOIN_CURVE"}))
        std::ranges::transform(chain_of(join), std::back_inserter(edges), edge_behind);
    return edges;
}
tag_t face_under_point(tag_t set) {
    const tag_list objects = RecordedObjects(set);
    return objects.empty() ? 0 : FaceBehind(DIEDES_UTILS_OCC_ask_prototype_of_tag(objects[0]));
}

// ---- locations ----------------------------------------------------------------------------------------------------

Features links_sewn_by(const SEW_parms& sew) {
    Features links;
    for (const tag_t sheet : TagsOf(sew.GetSheets()))
        for (FEATURE_RECORD* f : WELD__ask_body_features(sheet))
            if (parms_of<EXTRACT_surface_parms>(f)) links.push_back(f);
    return links;
}
// One piece for each face that is not sewn, each sewn sheet, and each join that is not made of a section.
Lists pieces_of_surface(tag_t set, bool members_only) {
    // The sewn links are gathered first, because the loop below would otherwise give them twice,
    // alone and in their sheet. Of faces A, B and C with A and B sewn, the pieces are {C} and {A,
    // B}, in the order of the members.
    Features sewn;
    for (const FEATURE_RECORD* f : Members(set, {"SEW"}))
        std::ranges::copy(links_sewn_by(*parms_of<SEW_parms>(f)), std::back_inserter(sewn));
    Lists pieces;
    for (FEATURE_RECORD* f : Members(set)) {
        // With members_only the reader is not called, and the piece is the tag of the one feature.
        const auto add = [&](const auto& read) { pieces.push_back(members_only ? tag_list{f->ask_tag()} : read()); };
        if (parms_of<EXTRACT_surface_parms>(f) && !std::ranges::count(sewn, f))
            add([&] { return sources_of({f}); });
        else if (const auto* sew = parms_of<SEW_parms>(f))
            add([&] { return sources_of(links_sewn_by(*sew)); });
        else if (const tag_list chain = parms_of<CRV_JOIN_feature_parms>(f) ? chain_of(f) : tag_list{};
                 !chain.empty() && !is_section_curve(set, chain[0]))
            add([&] { return sources_of_chain(set, chain); });
    }
    return pieces;
}
// A hole through a solid has its second join on the other side of the sheet: the user did not pick that one.
Lists pieces_of_opening(tag_t set, AidKind kind) {
    Lists pieces;
    for (const FEATURE_RECORD* join : Members(set, {"JOIN_CURVE"}))
        pieces.push_back(sources_of_chain(set, chain_of(join)));
    // Index 1 means the second join only while empty pieces are still in the list, so those go
    // afterwards. Joins beyond the second stay, and so does the second where the first edge
    // belongs to a sheet body or lies on no inner loop.
    if (!(kind & following_pins) && pieces.size() > 1 && !pieces[0].empty() && is_edge_of_solid(pieces[0][0]) &&
        lies_on_loop(pieces[0][0], inner_loop))
        pieces.erase(pieces.begin() + 1);
    std::erase(pieces, tag_list{});
    return pieces;
}
void append(const Lists& pieces, qd_list_s*** lists, int* count) {
    // Without an array the count is not read, so it may hold anything. Otherwise the lists already
    // there come first and the new pieces after them.
    std::vector<qd_list_s*> all(*lists, *lists + (*lists ? *count : 0));
    for (const tag_list& piece : pieces) all.push_back(NewTagList(piece));
    // Frees the old array but not the lists in it, which are carried over into the new one.
    SM_free(*lists);
    HandOut(all, lists, count);
}

// ---- points -------------------------------------------------------------------------------------------------------

tag_list geometry_of_point(tag_t set, AidKind kind, tag_t parent_axis, tag_t part_occ) {
    AidKind parent{};
    // A parent whose kind cannot be found, or that is not a location, gives no geometry. A surface
    // gives one face, another location the curves of the first piece. Both are read from the
    // point's own set; the parent decides which applies.
    if (PROCESS_AID__ask_feat_type_of_set(RecordedSetOf(parent_axis), &parent) || !(parent & locations)) return {};
    if (parent & surfaces) {
        const Features links = face_links(set);
        return {links.empty() ? InComponent(face_under_point(set), part_occ) : SourceOf(*links[0])};
    }
    const Lists pieces = pieces_of_opening(set, kind);
    tag_list curves = pieces.empty() ? tag_list{} : pieces[0];
    for (tag_t& t : curves) t = InComponent(t, part_occ);
    return curves;
}
tag_list faces_of_certification(tag_t set) {
    // With a projection the face links come first and its own face second, and having neither is
    // an error. Without one it goes by the curve links, then by the edges of the joins.
    if (const auto* projection = FirstMember<CPROJ_normal_feature_parms>(set)) {
        const Features links = face_links(set);
        if (links.empty() && !projection->GetFace()) ERROR_raise(Fault::projection_without_parents);
        return links.empty() ? tag_list{projection->GetFace().tag} : sources_of(links);
    }
    const Features links = curve_links(set);
    return links.empty() ? edges_of_joins(set) : sources_of(links);
}
tag_list curves_of_certification(tag_t set) {
    // The order decides: links, then the curve that was offset, then the projected curve, then the
    // joins. A projection without its curve raises an error even where there are joins.
    if (const Features links = curve_links(set); !links.empty()) return sources_of(links);
    if (const auto* offset = FirstMember<OFFCRV_feature_parms>(set))
        return {edge_behind(OM_ask_object_tag(offset->GetCurve()))};
    const auto* projection = FirstMember<CPROJ_normal_feature_parms>(set);
    if (projection && !projection->GetCurve()) ERROR_raise(Fault::projection_without_parents);
    return projection ? tag_list{edge_behind(projection->GetCurve().tag)} : edges_of_joins(set);
}

// ---- vectors ------------------------------------------------------------------------------------------------------

tag_t face_of_surface_vector(tag_t set) {
    // The recorded object goes before the links; the first link counts only when no face comes
    // from it.
    if (const tag_t face = face_under_point(set)) return face;
    const Features links = face_links(set);
    return links.empty() ? 0 : SourceOf(*links[0]);
}
// The direction of a trim rests on its face, and on its edge or on the face beyond that.
std::pair<tag_t, tag_t> face_and_edge_of_trim(tag_t set) {
    // Filled from the parents of the axis's direction, where a parent that is itself a direction
    // is opened by one step. A new face pushes the one before into other_face, so F1 and then F2
    // give face F2 and other_face F1.
    tag_t face = 0, other_face = 0, edge = 0;
    if (const auto* axis = FirstMember<DAXIS_point_dir_parms>(set))
        for (const tag_t parent : SO_ask_parents(axis->GetDirection().tag))
            for (const tag_t t : OM::find_as<DIRECTION>(parent) ? SO_ask_parents(parent) : tag_list{parent}) {
                if (ES_solid_is_a_face(t)) other_face = std::exchange(face, t);
                // An edge counts when it was reached through a direction, not when it is a direct
                // parent.
                if (is_edge(t) && t != parent) edge = t;
            }
    const Features linked = Members(set, {"LINKED_FACE"}), links = face_links(set);
    if (edge)
        return linked.empty() ? std::pair(face, edge) : std::pair(SourceOf(*linked[0]), SourceOf(*linked[0], edge));
    if (links.empty()) return {face, 0};
    const tag_t first = SourceOf(*links[0]);
    // Say the link is to F1 and the parents came as F2, F1: face is then F1 itself and has to give
    // way to F2, or common_edge would compare F1 with F1.
    if (other_face && InWorkOccurrence(face) == first) face = other_face; // the parents come in no fixed order
    return {first, common_edge(first, linked.size() > 1 ? SourceOf(*linked[1]) : InWorkOccurrence(face))};
}
tag_t face_of_hem(tag_t set) {
    for (const FEATURE_RECORD* f : Members(set))
        if (parms_of<EXTRACT_surface_parms>(f)) return SourceOf(*f);
    return 0;
}
tag_t plane_of_hem(tag_t set) {
    const tag_list planes = SectionPlanes(set, QD_HEM_VECTOR);
    // An occurrence of the plane is preferred, and the plane itself serves where there is none.
    const tag_list shown = planes.empty() ? planes : OCC_ask_occurrences_of_entity(planes[0]);
    return !shown.empty() ? shown[0] : first_of(planes);
}

qd_list_s* list_of(tag_list tags) { // null for none
    // Lets the readers use 0 for not found: {0, 57} becomes a list of 57, and {0} becomes null.
    std::erase(tags, tag_t{0});
    return tags.empty() ? nullptr : NewTagList(tags);
}
void read_geometry(tag_t set, AidKind kind, tag_t part_occ, QD_PROCESS_AID_sel_data_u& out) {
    if (kind & following_surfaces) {
        append(pieces_of_surface(set, false), &out.location.lists, &out.location.count);
        out.location.section_plane = SectionPlanes(set, kind)[0];
    } else if (kind & following_openings) {
        append(pieces_of_opening(set, kind), &out.location.lists, &out.location.count);
    } else if (kind & points_of_locations) {
        // The parent axis comes first, as geometry_of_point reads the kind of its set.
        out.point.parent_axis = ParentOf(set, true, part_occ).axis;
        out.point.geometry = list_of(geometry_of_point(set, kind, out.point.parent_axis, part_occ));
    } else if (kind == QD_CERTIFICATION_POINT) {
        out.certification.parent_point = ParentOf(set, false, part_occ).point;
        out.certification.faces = list_of(faces_of_certification(set));
        out.certification.curves = list_of(curves_of_certification(set));
    } else if (kind == QD_SURFACE_VECTOR) {
        out.surface_vector.face = face_of_surface_vector(set);
    } else if (kind & opening_vectors) {
        if (const Lists pieces = pieces_of_opening(set, kind); !pieces.empty())
            out.opening_vector.curves = list_of(pieces[0]);
    } else if (kind == QD_TRIM_VECTOR) {
        std::tie(out.trim_vector.face, out.trim_vector.edge) = face_and_edge_of_trim(set);
    } else if (kind == QD_HEM_VECTOR) {
        out.hem_vector.face = face_of_hem(set);
        out.hem_vector.section_plane = plane_of_hem(set);
    }
}
} // namespace

int PROCESS_AID__ask_selected_geometry(tag_t set, tag_t part_occ, QD_PROCESS_AID_sel_data_u* out) {
    if (!out) return Fault::wrong_argument;
    return ERROR_as_code([&] {
        const AidKind kind = KindOfSet(set);
        // Comes after KindOfSet, so a set whose kind raises an error leaves the data untouched.
        // Earlier contents are overwritten and not freed, so the caller frees them before asking
        // again. After a later error the data can be partly filled.
        std::memset(out, 0, sizeof *out);
        read_geometry(set, kind, part_occ, *out);
    });
}
void PROCESS_AID__free_selected_geometry(QD_PROCESS_AID_types_e kind, QD_PROCESS_AID_sel_data_u* data) {
    if (!data) return;
    // The kind has to be the one that the data was read for, since it alone tells which fields
    // hold lists. Surface, trim and hem vectors hold plain tags and need no freeing. The final
    // clearing leaves a count of 0 and no stale pointers.
    if (kind & (following_surfaces | following_openings)) {
        for (int i = 0; i < data->location.count; ++i) WELD_modl_delete_list(&data->location.lists[i]);
        SM_free(data->location.lists);
    }
    if (kind & points_of_locations) WELD_modl_delete_list(&data->point.geometry);
    if (kind & opening_vectors) WELD_modl_delete_list(&data->opening_vector.curves);
    if (kind == QD_CERTIFICATION_POINT)
        for (qd_list_s** list : {&data->certification.faces, &data->certification.curves}) WELD_modl_delete_list(list);
    std::memset(data, 0, sizeof *data);
}
int PROCESS_AID__ask_surfdlf_geom_r_feats(bool members_only, tag_t set, int* count, qd_list_s*** lists) {
    if (!count || !lists) return Fault::wrong_argument;
    // Adds to the caller's array instead of clearing it, so on entry the array has to be null, or
    // valid and with its count.
    return ERROR_as_code([&] { append(pieces_of_surface(set, members_only), lists, count); });
}
int PROCESS_AID__check_if_jcrv_is_frm_scrv(tag_t set, tag_t curve, bool* result) {
    if (const int code = Clear(result)) return code;
    return ERROR_as_code([&] { *result = is_section_curve(set, curve); });
}
int PROCESS_AID__is_solid_body_edge(tag_t edge, bool* result) {
    if (const int code = Clear(result)) return code;
    // An edge that does not exist at present comes back as an error code, not as false.
    return ERROR_as_code([&] { *result = is_edge_of_solid(edge); });
}
int PROCESS_AID__is_edge_hole_r_slot_edge(tag_t edge, int loop_kind, bool* result) {
    if (const int code = Clear(result)) return code;
    return ERROR_as_code([&] { *result = lies_on_loop(edge, loop_kind); });
}
