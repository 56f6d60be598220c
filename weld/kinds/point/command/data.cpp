// The lists of the weld point command, and the end of what it has made for itself.
#include "weld/kinds/point/command/data.h"
#include "host/feature/fset.h"
#include "weld/base/feature/links.h"
#include "weld/kinds/point/command/attributes.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/sets.h"

using namespace KYR;
using namespace KYR::Weld::PointCommand;

// Finds, adds up and removes the points that a user has chosen, answers which mode the command is
// in, and deletes the helper objects it has made. Points lie in the rows of refsheet_sets or in
// one flat list in mirror_translate, and the point method decides which of the two a running index
// counts through. Lookups give pointers into these vectors, or null for an index out of range, so
// a pointer must not be kept across a change to its list. Helpers are noted through Scaffold as
// they are made, and the two functions at the end delete them from that list.
template <class T> static T* element(std::vector<T>& list, int index) {
    return index >= 0 && index < std::ssize(list) ? &list[index] : nullptr;
}
static tag_list living(tag_list objects) {
    std::erase_if(objects, [](tag_t t) { return !OM::find(t); });
    return objects;
}

// Which titles are the user's goes by the kind that the feature has, not by the one that it is to get.
Weld::Characteristics Spot::AskCharacteristics() const {
    const WeldPtParms* parms = WELDPT_get_weldpt_parms(feature);
    return charx ? *charx : parms ? WELDUI_SPOT_ask_weldpt_feat_charx(feature, parms->Kind()) : Weld::Characteristics{};
}

// Asks for an entity behind the face, where living asks only whether the object can be found.
tag_list Row::LivingFaces() const {
    return those(faces, [](tag_t t) { return PX_ask_ptag_of_ky_eid(t) != BV_ENTITY_null; });
}

WELDPT_face_set_info_s Data::FaceSets() const {
    WELDPT_face_set_info_s info;
    for (const FaceSet& set : face_sets) {
        info.face_sets.push_back({{set.links.begin(), set.links.end()}, living(set.faces), living(set.curves)});
        // Links that yield a null pointer are dropped, but a set that loses all its entries still
        // keeps its place in the result.
        std::erase(info.face_sets.back().features, nullptr);
    }
    return info;
}
Row* Data::CurrentSet() { return element(refsheet_sets, current_ref_sheet); }
Spot* Data::CurrentPoint() {
    if (Spot* spot = PointAt(current_point)) return spot;
    // Reached only when no real point has the index, so the placeholder never hides one.
    return placeholder && current_point == 0 && WELDUI_SPOT_is_multiple_or_single(*this) ? &*placeholder : nullptr;
}
Spot* Data::PointAt(int index) {
    if (!WELDUI_SPOT_is_multiple_or_single(*this)) return element(mirror_translate.points, index);
    const auto [set, point] = WELDUI_SPOT_get_ui_refsheet_index(*this, index);
    return set < 0 ? nullptr : &refsheet_sets[set].points[point];
}
// The order matches the index that PointAt takes.
std::vector<Spot*> Data::Points() {
    std::vector<Spot*> all;
    const auto add = [&](std::vector<Spot>& list) {
        for (Spot& spot : list) all.push_back(&spot);
    };
    if (WELDUI_SPOT_is_multiple_or_single(*this))
        for (Row& row : refsheet_sets) add(row.points);
    else
        add(mirror_translate.points);
    return all;
}
// Hands the tag straight back, so a call can wrap the making of an object. The order of calls
// matters, because drop_features walks the list backwards.
tag_t Data::Scaffold(tag_t made) {
    if (made) scaffolding.push_back(made);
    return made;
}

// ---- modes --------------------------------------------------------------------------------------------------------

bool WELDUI_SPOT_is_edit(const Data& d) { return d.edit_fset.get(); }
// Without an edited set, neither this nor the next test holds, whatever edit_point says; with one,
// exactly one of them does.
bool WELDUI_SPOT_is_edit_one_weldpt(const Data& d) { return d.edit_fset && d.edit_point.tag; }
bool WELDUI_SPOT_is_edit_weldfset(const Data& d) { return d.edit_fset && !d.edit_point.tag; }
bool WELDUI_SPOT_is_edit_one_failure_weldpt(const Data& d) {
    return WELDUI_SPOT_is_edit_one_weldpt(d) && WELDPT_any_update_failure_suppressed(std::array{d.edit_point.get()});
}
bool WELDUI_SPOT_is_fixed_single_none(const Data& d) {
    return d.output_type == Record::Output::Fixed && d.point_method == Record::Method::Single &&
           d.ref_sheet_type == Record::SheetType::None;
}
bool WELDUI_SPOT_is_from_points(const Data& d) { return d.point_method == Record::Method::FromPoints; }
bool WELDUI_SPOT_is_mirror_or_translate(const Data& d) {
    return d.point_method == Record::Method::Mirror || d.point_method == Record::Method::Translate;
}
// True when the points are in refsheet_sets; every other method, FromPoints included, keeps them
// in mirror_translate.
bool WELDUI_SPOT_is_multiple_or_single(const Data& d) {
    return d.point_method == Record::Method::Multiple || d.point_method == Record::Method::Single;
}
bool WELDUI_SPOT_is_logical_equal(bool a, bool b) { return a == b; }

// ---- lists of points ----------------------------------------------------------------------------------------------

WELDUI_SPOT_place WELDUI_SPOT_get_ui_refsheet_index(const Data& d, int index) {
    for (int set = 0; index >= 0 && set < std::ssize(d.refsheet_sets); ++set) {
        const int count = static_cast<int>(d.refsheet_sets[set].points.size());
        if (index < count) return {set, index};
        index -= count;
    }
    return {};
}
void WELDUI_SPOT_delete_ui_point_data(Data& d, int set, int point) {
    Row* row = element(d.refsheet_sets, set);
    if (!row || !element(row->points, point)) return;
    row->points.erase(row->points.begin() + point);
    // The row itself stays, without its calculated places, so the numbers of the later rows do not
    // shift.
    if (row->points.empty()) WELDUI_SPOT_free_ui_point_data(*row);
}
void WELDUI_SPOT_delete_ui_mirror_translate_point_data(WELDUI_SPOT_mirror_translate_s& images, int point) {
    if (element(images.points, point)) images.points.erase(images.points.begin() + point);
}
void WELDUI_SPOT_remove_point(Data& d, int index) {
    const Spot* spot = d.PointAt(index);
    if (!spot) return;
    std::erase_if(d.edit_points, [&](const Data::Feature& f) { return f.tag == spot->feature.tag; });
    if (!WELDUI_SPOT_is_multiple_or_single(d))
        return WELDUI_SPOT_delete_ui_mirror_translate_point_data(d.mirror_translate, index);
    const auto [set, point] = WELDUI_SPOT_get_ui_refsheet_index(d, index);
    WELDUI_SPOT_delete_ui_point_data(d, set, point);
}

Weld::Characteristics WELDUI_SPOT_get_weld_charx_by_index(Data& d, int index) {
    const Spot* spot = d.PointAt(index);
    return spot ? spot->AskCharacteristics() : Weld::Characteristics{};
}
void WELDUI_SPOT_set_charx_to_nth_point(Data& d, int index, Weld::Characteristics list) {
    if (Spot* spot = d.PointAt(index)) spot->charx = std::move(list);
}

// Clears the scaffolding list without deleting what it names, so data that has been in use goes
// through WELDUI_SPOT_free_ui_data first.
void WELDUI_SPOT_init_ui_data(Data& d) {
    d = {};
    d.scale = scale_of(KYR::Weld::PartAtWork());
    d.distance_tolerance = d.scale.tol();
}
void WELDUI_SPOT_init_ui_mirror_translate_data(WELDUI_SPOT_mirror_translate_s& images) { images = {}; }
void WELDUI_SPOT_malloc_ui_point_data(Row& row, int count) {
    // A count of zero or less leaves the old points as they are.
    if (count > 0) row.points.assign(count, {});
}
void WELDUI_SPOT_resize_point_charx(Data& d, int count) {
    // An empty list is put in rather than none, since none would fall back to the feature's own.
    // With a count of 2, the first two points keep theirs.
    for (int i = 0; Spot * spot : d.Points())
        if (i++ >= count) spot->charx.emplace();
}
void WELDUI_SPOT_free_ui_mirror_translate_data(WELDUI_SPOT_mirror_translate_s& images) {
    // Without points, the plane, the coordinate system and the distances stay as chosen.
    if (!images.points.empty()) WELDUI_SPOT_init_ui_mirror_translate_data(images);
}
void WELDUI_SPOT_free_ui_refsheet_data(Data& d) {
    d.refsheet_sets.clear();
    d.placeholder.reset();
}
void WELDUI_SPOT_free_ui_point_data(Row& row) {
    row.calculated.clear();
    row.points.clear();
}
void WELDUI_SPOT_free_ui_section_data(Row& row) {
    row.first_section = row.second_section = row.path = 0;
    WELDUI_SPOT_free_ui_point_data(row);
}

// ---- scaffolding --------------------------------------------------------------------------------------------------

// The latest first: a sheet has to go before the links that it lies on can.
static void drop_features(const Data& d, const OM::Set& needed) {
    // Handed to each later test: with a link made before its sheet, the sheet is tested first and
    // is already in here when the link's turn comes.
    OM::Set going;
    for (auto t = d.scaffolding.rbegin(); t != d.scaffolding.rend(); ++t)
        if (auto* f = OM::find_as<FEATURE_RECORD>(*t);
            f && !needed.contains(*t) && !FSET_frec_is_a_member(*f) && Weld::IsLinkUnused(*f, nullptr, going))
            going.insert(*t);
    // This only logs; the caller has to run the deletion.
    for (const tag_t t : going) UPDATE_log_object_to_delete(t);
}
void WELDUI_SPOT_drop_stale_scaffolding(Data& d) {
    OM::Set needed;
    needed.insert(d.ref_sheet_feature.tag);
    for (const Data::FaceSet& set : d.face_sets)
        for (const Data::Feature& link : set.links) needed.insert(link.tag);
    // The list is not shortened, and tags that are gone by the next call are passed over there.
    drop_features(d, needed);
    UPDATE_do_delete_no_update();
}
void WELDUI_SPOT_free_ui_data(Data& d) {
    drop_features(d, {});
    for (const tag_t t : d.scaffolding)
        if (OM::find_as<SC_base>(t)) UPDATE_log_object_to_delete(t);
    // With an empty list nothing was logged above, so there is no deletion to run.
    if (!d.scaffolding.empty()) {
        UPDATE_do_delete_no_update();
        UPDATE_sweep_condemned(); // the curves of guides, and the transforms of links
    }
    // Back to the defaults, not to the work part's scale and tolerance; those need
    // WELDUI_SPOT_init_ui_data again.
    d = {};
}
