// Which objects a face set takes, and their way into the work part.
#include "host/feature/fset.h"
#include "host/feature/links.h"
#include "host/part/xform.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/feature/sources.h"
#include "weld/base/geometry/selections.h"
#include "weld/base/sheet/weld_sheet.h"
#include "weld/kinds/point/command/sheets.h"

using namespace KYR;
using namespace KYR::Weld::PointCommand;

namespace {
// Edges count as curves here, and datum planes and axes share one kind.
enum class Pick { other, curve, face, datum, point };
Pick kind_of(tag_t object) {
    // An occurrence is judged by its prototype. An object that cannot be found fails the casts and
    // ends as other.
    const OM::Object* o = OM::find(DIEDES_UTILS_OCC_ask_prototype_of_tag(object));
    if (dynamic_cast<const FREF*>(o)) return Pick::face;
    if (dynamic_cast<const CURVE*>(o) || dynamic_cast<const EREF*>(o)) return Pick::curve;
    if (dynamic_cast<const DATUM_PLANE*>(o) || dynamic_cast<const DATUM_AXIS*>(o)) return Pick::datum;
    return dynamic_cast<const POINT*>(o) ? Pick::point : Pick::other;
}
bool holds(tag_span list, tag_t t) { return std::ranges::find(list, t) != list.end(); }

// Without a restriction to surfaces or curves, the first chosen object decides: after a face just
// faces may follow, and after a curve or a datum anything but a face. Points are refused
// throughout.
bool is_selectable(Pick kind, WeldJA::WeldSelectionType type, tag_span chosen) {
    if (type == WeldJA::WeldSelectionType::Surface) return kind == Pick::face;
    if (type == WeldJA::WeldSelectionType::Curve) return kind == Pick::curve;
    return kind != Pick::other && kind != Pick::point &&
           (chosen.empty() || (kind == Pick::face) == (kind_of(chosen[0]) == Pick::face));
}
// Objects that are no occurrences go with everything. Two occurrences have to belong to the same
// part occurrence.
bool lies_with(tag_t object, tag_span others) {
    return !OCC_is_occurrence(object) || std::ranges::all_of(others, [&](tag_t t) {
        return !OCC_is_occurrence(t) || OCC_ask_part_occurrence(t) == OCC_ask_part_occurrence(object);
    });
}
// A linked face counts as lying on the body that it comes from.
tag_t body_behind(tag_t face) {
    const tag_t source = WELD_ask_linked_face_parent(face);
    return DIEDES_UTILS_OCC_ask_occ_of_tag(ES_solid_ask_body(source ? source : face));
}
} // namespace

// Collects the bodies that the sheets already use, against which a new face is judged. The face
// set at the index to be skipped does not add its own faces, so that it can take a second face of
// its body; -1 skips none.
tag_list WELDUI_SPOT_get_selected_face_bodies(const Data& d, int skipped) {
    tag_list bodies;
    const auto add_bodies_of = [&](const FEATURE_RECORD* f) {
        // The bodies of the links and of the reference sheet are left out when just one part is
        // connected.
        if (f && !d.connecting_only_one_part)
            for (const tag_t body : FREC_ask_body_eids(*f)) bodies.push_back(DIEDES_UTILS_OCC_ask_occ_of_tag(body));
    };
    for (const Data::FaceSet& set : d.face_sets) std::ranges::for_each(set.links, add_bodies_of);
    add_bodies_of(d.ref_sheet_feature);
    for (int i = 0; d.validate_face_sets && i < std::ssize(d.face_sets); ++i)
        if (i != skipped) std::ranges::transform(d.face_sets[i].faces, std::back_inserter(bodies), body_behind);
    return bodies;
}

// Tests first what the object is and what the caller rules out, then how it fits the face sets.
// With validation off, the second half is skipped but the first still holds.
bool WELDUI_SPOT_validate_face_set(tag_t object, const Data& d, int index, const WELDUI_SPOT_pick_context& context) {
    const Pick kind = kind_of(object);
    if (!is_selectable(kind, d.selection_type, context.chosen) || !lies_with(object, context.same_part)) return false;
    if (std::ranges::any_of(context.forbidden, [&](const tag_list& list) { return holds(list, object); })) return false;
    // With bodies {A}, a face on A is refused as a rule, but when one part is connected to itself
    // a face on A is the one that is accepted. Objects other than faces pass, and so does a first
    // face with no bodies to compare.
    const auto suits = [&](const tag_list& bodies) {
        const bool in_use = holds(bodies, body_behind(object)) || holds(bodies, ES_solid_ask_body(object));
        return kind != Pick::face || bodies.empty() || in_use == d.connecting_only_one_part;
    };
    if (!suits(context.bodies)) return false;
    const FEATURE_RECORD* maker = MOD_UI_ask_frec_of_disp_entity(object);
    // Refuses a face of a weld sheet that is at home. The maker is used only once it is known to
    // be a weld sheet.
    if (kind == Pick::face && WeldSheetParms::IsWeldSheetFrec(maker) && Weld::IsAtHome(maker->ask_tag())) return false;
    if (!d.validate_face_sets) return true;

    // This includes the set that is being filled, so a face cannot be entered twice there either.
    if (std::ranges::any_of(d.face_sets, [&](const Data::FaceSet& set) { return holds(set.faces, object); }))
        return false;
    // The range test comes before the indexing. For an index with no set yet there is no part to
    // agree with.
    return suits(WELDUI_SPOT_get_selected_face_bodies(d, index)) &&
           (index < 0 || index >= std::ssize(d.face_sets) || lies_with(object, d.face_sets[index].faces));
}

namespace KYR::Weld::PointCommand {
bool EnterFaceSet(Data& d, int index, tag_span objects) {
    // One refused object clears all face sets, including the earlier ones that were fine before.
    const auto refuse = [&] {
        d.face_sets.clear();
        return false;
    };
    constexpr int most_sheets = 4;
    if (index < 0 || index >= most_sheets) return refuse();
    d.sheet_lost = false;
    // Entering a set again drops it and those after it: with three sets, index 1 keeps just set 0.
    // An index past the end fills the gap with empty sets.
    d.face_sets.resize(index);
    Data::FaceSet& set = d.face_sets.emplace_back();
    // The first object decides which list takes them all. With no objects the set stays empty.
    tag_list& list = !objects.empty() && kind_of(objects[0]) == Pick::face ? set.faces : set.curves;
    for (const tag_t object : objects) {
        // The object is tested before it is added, or it would be found as its own duplicate. What
        // has been added so far is passed along, so that the first object sets the kind for the
        // rest.
        if (d.validate_face_sets && !WELDUI_SPOT_validate_face_set(object, d, index, {.chosen = list})) return refuse();
        list.push_back(object);
    }
    return true;
}

// ---- links --------------------------------------------------------------------------------------------------------

// The links that the command has made, and those of the set and the points that it edits.
static std::vector<FEATURE_RECORD*> known_links(const Data& d) {
    // The list may name a link more than once, which does not matter for the searches that use it.
    std::vector<FEATURE_RECORD*> links = d.edit_fset ? FSET_ask_group_members(*d.edit_fset) : decltype(links){};
    for (const tag_t t : d.scaffolding) links.push_back(OM::find_as<FEATURE_RECORD>(t));
    for (const Data::FaceSet& set : d.face_sets) links.insert(links.end(), set.links.begin(), set.links.end());
    // Scaffolding holds sections as well, and a set holds more than links, so what is no linked
    // geometry goes out here.
    std::erase_if(links, [](const FEATURE_RECORD* f) { return !parms_of<LinkedGeometryParms>(f); });
    return links;
}
static tag_t copy_made_by(const FEATURE_RECORD& link) {
    // The first object that the link has made is taken as its copy; when there is none, the linked
    // face is asked for.
    const tag_list objects = FREC_ask_rm_children(link);
    return objects.empty() ? WELDPT_ask_linked_face(&link) : objects[0];
}
static FEATURE_RECORD& new_link(tag_t source, tag_t way) {
    const Pick kind = kind_of(source);
    if (kind == Pick::face) return WELDPT_create_linked_face(source, way);
    // Faces and curves have functions of their own. For datums and points the parameters are
    // created here and become a feature at the end.
    if (kind != Pick::datum && kind != Pick::point) return WELDPT_create_linked_curve(source, way, true);
    const OM::Class& of = kind == Pick::datum ? EXTRACT_datum_parms::ThisClass() : EXTRACT_point_parms::ThisClass();
    auto* link = static_cast<LinkedGeometryParms*>(OM::create(of, PartAtWork()));
    link->SetSources({&source, 1}, way);
    return FREC_create(*link);
}

// Gives the object that stands for the given one in the work part: itself when it is already
// there, else the copy of a known link, else that of a new link.
tag_t Linked(Data& d, tag_t object) {
    const auto [source, component] = FILLWELD_ask_face_proto(object);
    const tag_t work = UseAtWork();
    if (component ? component == work : IsAtHome(source)) return source;
    // A link is used again only for the same source seen through the same component, as two
    // components of one part lie at different places. A source without a component gets a new
    // link.
    for (const FEATURE_RECORD* link : known_links(d))
        if (VEXIL_ask_link_source(*link) == source && component &&
            XFORM_assy_context_ask_part_occ(VEXIL_ask_link_xform(*link), work) == component)
            return copy_made_by(*link);
    PART_ensure_this_part_fully_loaded(PART_ask_part_of_object(source));
    const tag_t way = XFORM_assy_context_parms_create(work, component);
    const FEATURE_RECORD& link = new_link(source, way);
    ES__geom_set_condemned(way); // goes with the link
    // Registers the link as made by the command, so that known_links can find it when the same
    // object is linked again.
    d.Scaffold(link.ask_tag());
    return copy_made_by(link);
}

// Replaces the objects of the sets by their counterparts in the work part. Running it again leaves
// those as they are, since Linked returns an object of the work part unchanged.
void LinkFaceSets(Data& d) {
    for (Data::FaceSet& set : d.face_sets) {
        // The new links are gathered aside because known_links still reads the old ones of this
        // set during the loop.
        std::vector<Data::Feature> links;
        for (tag_t& object : set.faces.empty() ? set.curves : set.faces) {
            object = Linked(d, object);
            // An object that was in the work part from the start may come from an ordinary
            // feature; that one is not recorded as a link.
            if (FEATURE_RECORD* maker = MOD_UI_ask_frec_of_disp_entity(object);
                std::ranges::count(known_links(d), maker))
                links.emplace_back(maker);
        }
        set.links = std::move(links);
    }
    WELDUI_SPOT_drop_stale_scaffolding(d);
}

// The stale scaffolding is dropped last, after the face sets and the sheet have let go of it.
void ClearFaceSets(Data& d) {
    d.sheet_lost = false;
    d.face_sets.clear();
    d.ref_sheet_feature = {};
    WELDUI_SPOT_free_ui_refsheet_data(d);
    WELDUI_SPOT_drop_stale_scaffolding(d);
}
} // namespace KYR::Weld::PointCommand
