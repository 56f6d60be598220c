// Each is answered by the host or by the floors below.
#include "weld/entry/exports/advisor.h"
#include "host/kernel/topology.h"
#include "host/part/context.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/faults.h"
#include "weld/tools/advisor/scene.h"

// Answers small questions about topology, occurrences and welds for other applications. Questions
// about neighbours go from the tag to the kernel entity, ask the kernel, and come back as tags
// beside the one that was given. A 0 raises an error that tells the name of the exported function,
// where a function checks for it.
static void need(tag_t t, const std::string& function) {
    if (!t) ERROR_raise(Fault::bad_advisor_input, function + ":  Error input parameters.");
}
// `ask` is the kernel's question, so faces of an edge and edges of a face share one way. A tag
// without a kernel entity gives an empty list, and the kernel isn't asked.
static tag_list neighbours(tag_t t, BV_list (*ask)(BV_ENTITY_t)) {
    const BV_ENTITY_t own = PX_ask_ptag_of_ky_eid(t);
    tag_list shown;
    for (const BV_ENTITY_t e : own == BV_ENTITY_null ? BV_list{} : ask(own))
        shown.push_back(OCC_establish_beside(t, pxlook(e)));
    return shown;
}
tag_list WELD_ADV_ask_edge_faces(tag_t edge) {
    need(edge, "WELD_ADV_ask_edge_faces");
    return neighbours(edge, BV_EDGE_ask_faces);
}
tag_list WELD_ADV_ask_face_edges(tag_t face) {
    need(face, "WELD_ADV_ask_face_edges");
    return neighbours(face, BV_FACE_ask_edges);
}

tag_list WELD_ADV_ask_part_occ_children(tag_t part_occ) {
    need(part_occ, "WELD_ADV_ask_part_occ_children");
    tag_list all = OCC_ask_all_children_of_part_occ(part_occ);
    all.insert(all.begin(), part_occ);
    return all;
}
void WELD_ADV_convert_occ_tag_to_display_part(std::span<tag_t> tags) {
    const tag_t root = CONTEXT_ask_root_part();
    for (tag_t& t : tags) {
        // Zeros and what already belongs to the displayed part stay as they are.
        if (!t || PART_ask_part_of_object(t) == root) continue;
        const tag_t own = DIEDES_UTILS_OCC_ask_prototype_of_tag(t);
        // One occurrence replaces the tag, two or more give the prototype, and with none the tag
        // stays unchanged.
        if (const tag_list shown = OCC_ask_occs_of_entity_in_part(own, root); !shown.empty())
            t = shown.size() == 1 ? shown[0] : own;
    }
}

bool WELD_ADV_is_added_tag(tag_t t, tag_span tags) { return std::ranges::find(tags, t) != tags.end(); }
bool WELD_ADV_is_spot_weld_feature(tag_t t) { return KYR::Weld::IsWeldPoint(KYR::Weld::WeldOf(t)); }
bool WELD_are_same_conn_parts(std::span<const std::string> a, std::span<const std::string> b) {
    return !a.empty() && a.size() == b.size() && std::set(a.begin(), a.end()) == std::set(b.begin(), b.end());
}
void WeldAttrFil_swap_str(std::string& a, std::string& b) { a.swap(b); }
