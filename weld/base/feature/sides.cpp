// Reads the sides of welds from the members of their sets.
#include "weld/base/feature/sides.h"
#include "host/feature/modelling.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/measures.h"
#include "weld/base/feature/sources.h"

using namespace KYR;
using namespace KYR::Weld;
using Features = std::vector<FEATURE_RECORD*>;

// Recovers the two sides of a weld by picking members of its set by name and reading their
// parameters. Index 0 and 1 stand for the same side throughout, and object sets gather the tags
// before they become lists. Grooves and edge welds are read from trimmed curves if there are any,
// else from their first intersection. Fillets start from an intersection and tapes from a distance
// measurement, and both then follow the linked or extracted faces back to their sources.
static tag_list list_of(const OM::Set& set) { return {set.begin(), set.end()}; }

// ---- grooves and edge welds ---------------------------------------------------------------------------------------

static std::array<tag_t, 3> guides_of(const Features& joined, const Features& others) {
    std::array<tag_t, 3> guides{};
    // Two or more joined curves supply the guides alone. Otherwise the other members fill the
    // places from the front and a single joined curve takes the last: with one joined J and trims
    // T1 and T2 the guides are the first curves of T1, T2 and J.
    const bool all_joined = joined.size() >= 2;
    const Features& members = all_joined ? joined : others;
    for (std::size_t i = 0; i < std::min(members.size(), guides.size()); ++i) {
        const tag_list curves = FREC_ask_rm_children(*members[i]);
        if (!curves.empty()) guides[i] = curves[0];
        // One intersection may hold both guides: its curves a and b give {a, b, 0}. A second
        // member would then replace b with its own first curve.
        if (curves.size() == 2 && !all_joined) guides[1] = curves[1];
    }
    if (joined.size() == 1)
        if (const tag_list curves = FREC_ask_rm_children(*joined[0]); !curves.empty()) guides[2] = curves[0];
    return guides;
}

static tag_list source_edges(const FEATURE_RECORD& link) {
    const tag_t face = WELD_ask_linked_feat_source(link);
    return face ? weld_modl_ask_face_edges(face) : tag_list{};
}
// Of edges equally near the later one.
static tag_t nearest_source_edge(const tag_list& side, const FEATURE_RECORD& link) {
    tag_t nearest = 0;
    // This start value is never compared, because the first edge is taken while `nearest` is still
    // 0.
    double least = 0;
    for (const tag_t edge : source_edges(link))
        for (const tag_t own : side)
            if (const double d = WELD_modl_ask_minimum_dist(edge, own).distance; !nearest || d < least + 1e-10) {
                nearest = edge;
                least = d;
            }
    return nearest;
}
static void add_same_source_edges(const tag_list& side, const FEATURE_RECORD& link, OM::Set& found) {
    for (const tag_t edge : source_edges(link)) {
        const auto same =
            std::ranges::find_if(side, [&](tag_t own) { return WELD__edges_share_end_points(edge, own); });
        // The matching edge must also lie on the body that this link made. Otherwise the link of
        // the other side could add an edge that merely has the same end points.
        if (same != side.end() && WELD__ask_body_of_edge(*same) == FREC_ask_body_eid(link)) found.insert(edge);
    }
}

// What was trimmed, and for edges of linked faces the edges that these were copied from.
static WELD_sides trimmed_edges(const Features& trims, const Features& links) {
    // Two trims mean one for each side. Of four, the first two belong to side 0 and the last two
    // to side 1. Other counts cannot be divided this way and give no edges.
    if (trims.size() != 2 && trims.size() != 4) return {};
    WELD_sides sides;
    const std::size_t each = trims.size() / 2;
    for (const std::size_t side : {0, 1}) {
        OM::Set own, sources;
        for (const FEATURE_RECORD* trim : std::span(trims).subspan(side * each, each))
            for (const tag_t t : TagsOf(parms_of<TRCRV_parms>(trim)->GetStringToTrim())) own.insert(t);
        sides[side] = list_of(own);
        if (own.empty()) continue;
        // A closed curve has no end points to compare, so its source is found by distance, and
        // only in the link with the index of its side. Open edges are compared with all links. The
        // first edge decides for the whole side.
        const bool has_no_ends = CurveEvaluator(sides[side][0]).closed(scale_of(sides[side][0]).tol());
        if (has_no_ends && side < links.size())
            sources.insert(nearest_source_edge(sides[side], *links[side]));
        else
            for (const FEATURE_RECORD* link : links) add_same_source_edges(sides[side], *link, sources);
        // Without a source the trimmed edges themselves remain the answer.
        if (!sources.empty()) sides[side] = list_of(sources);
    }
    return sides;
}

static WELD_sides inputs_of(const FEATURE_RECORD& intersection) {
    const auto* parms = parms_of<ICURVES_parms>(&intersection);
    if (!parms)
        ERROR_raise(Fault::not_a_feature_set, FREC_ask_displayed_name(intersection) + " is no intersection of faces");
    return {TagsOf(parms->GetFirst()), TagsOf(parms->GetSecond())};
}
static WELD_sides intersected_faces(const FEATURE_RECORD& intersection) {
    WELD_sides sides = inputs_of(intersection);
    for (tag_list& side : sides) {
        // Only a side of exactly one face is traced. A side with several faces, or with a face
        // that is no copy, ends up empty.
        const tag_t source = side.size() == 1 ? WELD_ask_linked_face_parent(side[0]) : 0;
        side = source ? tag_list{source} : tag_list{};
    }
    return sides;
}

WELD_sweep_s WELD__grv_edg_edit_get_data(FEATURE_RECORD& set) {
    const auto members = [&](std::string_view name) { return WELD__ask_feat_tag_from_fset(set, name); };
    const Features trims = members("TRIM_CURVE"), intersections = members("INTERSECT");
    WELD_sweep_s out;
    out.members = WELD__ask_fset_members(set);
    // Trims take precedence over intersections here as they do below, so that guides and sides
    // come from the same members.
    out.guides = guides_of(members("JOIN_CURVE"), trims.empty() ? intersections : trims);
    if (const FEATURE_RECORD* swept = FirstMember(set, "SWEPT")) out.body = FREC_ask_body_eid(*swept);
    if (!trims.empty())
        out.edges = trimmed_edges(trims, members("LINKED_FACE"));
    else if (!intersections.empty())
        out.faces = intersected_faces(*intersections[0]);
    return out;
}

WELD_groove_faces WELD_new_grv_ask_faces(FEATURE_RECORD& set) {
    const Features members = FSET_ask_group_members(set);
    std::array<OM::Set, 2> faces;
    for (const FEATURE_RECORD* m : members) {
        if (!WELD_feat_name_cmp(m, "WELD_GROOVE")) continue;
        const auto collectors = parms_of<WeldParms>(m)->Inputs().faces;
        // The first collector belongs to side 0 and the second to side 1; further ones are
        // ignored, and a null one adds nothing. Several groove members add to the same two sides.
        for (std::size_t i = 0; i < std::min(collectors.size(), faces.size()); ++i)
            for (const tag_t t : collectors[i] ? collectors[i]->AskKyEids() : tag_list{}) faces[i].insert(t);
    }
    // The body is asked of the first member of any name, so it can be found even where no groove
    // member gave faces.
    return {{list_of(faces[0]), list_of(faces[1])},
            members.empty() ? 0 : WELD_modl_ask_feat_top_body(members[0]->ask_tag())};
}

// ---- fillets and tapes --------------------------------------------------------------------------------------------

WELD_sides WELD__ask_sel_faces_from_feature(FEATURE_RECORD& set) {
    const FEATURE_RECORD* intersection = FirstMember(set, "INTERSECTION");
    WELD_sides sides = intersection ? inputs_of(*intersection) : WELD_sides{};
    // It is both sides or none: an intersection that has lost one input gives two empty lists.
    if (sides[0].empty() || sides[1].empty()) return {};
    for (tag_list& side : sides) {
        tag_list links = each(WELD__ask_source_features_of_bodies(side), &FEATURE_RECORD::ask_tag);
        // With false, every link feature is replaced by its source, occurrences or not.
        side = WELD__resolve_source_faces(links, false);
    }
    return sides;
}

std::array<tag_t, 2> WELD__get_sewn_sheets(FEATURE_RECORD& set) {
    std::array<tag_t, 2> sheets{};
    // A distance measured from a datum plane is passed over. Of the others the last one counts,
    // since the loop does not stop at a match.
    for (const FEATURE_RECORD* f : WELD__ask_feat_tag_from_fset(set, "DISTANCE"))
        if (const auto* d = parms_of<GEXP_parms>(f); d && !OM::find_as<DATUM_PLANE>(d->GetFirst().tag))
            sheets = {d->GetFirst().tag, d->GetSecond().tag};
    return sheets;
}
WELD_sides WELD__get_tape_faces(FEATURE_RECORD& set) {
    const auto sheets = WELD__get_sewn_sheets(set);
    // The order of the sheets is kept, so each index means the same side as in
    // WELD__get_sewn_sheets. A missing sheet is passed on as 0.
    return {WELD__ask_source_faces_of_sheet(sheets[0]), WELD__ask_source_faces_of_sheet(sheets[1])};
}
