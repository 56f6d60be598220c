// Weld sheets: how their face sets are stored, and the bodies that follow from them.
#include "weld/base/sheet/weld_sheet.h"
#include "host/feature/links.h"
#include "host/feature/populate.h"
#include "host/geometry/faces.h"
#include "host/kernel/modify.h"
#include "host/part/xform.h"
#include "host/system/text.h"
#include "weld/base/feature/links.h"
#include "weld/base/sheet/faults.h"
#include <fmt/format.h>

// Turns sets of panel faces into sheet bodies where the panels overlap, for two feature classes
// that store their faces differently. In each, populate_parms writes a settings record into the
// feature's items and read_parms fills a record from them. To build, appl_create_body gathers one
// PanelFaces per set and hands them to overlap_sheets, which makes, labels and places the bodies.
// A set without faces leads to as_it_was instead, which keeps the last bodies. The class for
// jointmarks also wraps the build, so that a failure can become a stored code.
OM_REGISTER(KYR::WeldSheetParms, 5000, KYR::OM::parameters, "KYR::WELD", 5, "WeldSheetParms")
OM_REGISTER(KYR::Weld::SheetNewParms, 1000, KYR::OM::parameters, "KYR::Weld::SheetNewParms", 1)

namespace KYR {
using namespace Weld;

// ---- the bodies ---------------------------------------------------------------------------------------------------

namespace {
// The two lists run in step: label_faces finds a position in `shapes` and uses it in `faces`, so
// both must be filled in the same order. Neither is owned here; whoever fills `shapes` with copies
// has to keep those alive.
struct PanelFaces {
    tag_list faces;
    BV_list shapes; // one for each, in the space of the sheet's part
};

// A face of the sheet is known again by the face of the first panel that it lies on.
void label_faces(FEATURE_RECORD& f, BV_span sheets, const PanelFaces& first) {
    const FaceFinder panel(BV_span(first.shapes));
    for (const BV_ENTITY_t sheet : sheets)
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(sheet)) {
            // A point inside the sheet's face is matched with the nearest shape of the panel: if
            // that is shape 2, the label comes from faces[2]. Without a point or a match the
            // panel's first face stands in, so `first` must hold at least one face.
            const auto inside = GEN_BVTPAD_GetPointAndNormalOnFace(face);
            const auto below = inside ? panel.nearest(inside->point) : std::nullopt;
            FREF_label_set_label_of_face(face, f, std::array{first.faces[below ? std::size_t(below->index) : 0]});
        }
}

BodyResult overlap_sheets(const WELDSHEET_settings& d, const std::vector<PanelFaces>& panels) {
    constexpr double any_gap = 1e8;
    std::vector<BV_list> sets = each(panels, &PanelFaces::shapes);
    const BV_list sheets = WELDSHEET_create_overlap_sheets(d.ref_sheet_type, any_gap, sets);
    if (sheets.empty())
        ERROR_raise(Fault::no_overlap,
                    ERROR_for_log("WELDSHEET__create_multi_bodies: No intersection found between face sets."));
    // The result is dereferenced unchecked, which relies on some panel having faces; hence this
    // comes after the test that sheets were found.
    const PanelFaces& first = *std::ranges::find_if(panels, [](const PanelFaces& p) { return !p.faces.empty(); });
    label_faces(*d.frec, sheets, first);
    if (const BREF* panel = BREF_ask_bref_of_eidbody(first.faces[0]))
        if (const auto placement = LINK_ask_placement(panel->ask_body()))
            for (const BV_ENTITY_t sheet : sheets) LINK_set_placement(sheet, *placement);
    // The bodies reach the feature as its tool bodies, not through the result, which stays at its
    // default.
    FREC_set_tool_bodies(*d.frec, sheets);
    return {};
}
// Where a panel was deleted the others overlap farther, and the welds would move there with their guide.
BodyResult as_it_was(FEATURE_RECORD& f) {
    FREC_set_tool_bodies(f, FREC_ask_last_bodies(f));
    return {};
}
} // namespace

tag_list Weld::FacesOf(const WELDPT_face_set_s& set) {
    // The set yields a face once even if it is both given directly and part of a linked body. The
    // order is that of the set, not the one in which the faces were given.
    OM::Set faces(set.faces);
    for (const FEATURE_RECORD* link : set.features)
        for (const tag_t body : FREC_ask_body_eids(*link))
            for (const tag_t face : ES_solid_ask_faces(body)) faces.insert(face);
    return {faces.begin(), faces.end()};
}
OwnedList Weld::CopyFacesIntoPlace(const SC_collector& collector) {
    OwnedList sheets;
    for (const SC_entity& e : collector.AskEntities()) {
        const BV_ENTITY_t face = PX_ask_ptag_of_ky_eid(e.entity);
        // The transform is applied to a copy, so the panel's own face stays where it is. The copy
        // joins the owned list first and is therefore not lost if the transform throws. Sheets
        // come in the order of AskEntities, which appl_create_body relies on.
        sheets.add(BV_FACE_make_sheet_body(face));
        if (e.xform) BV_BODY_transform(sheets.get().back(), Owned(XFORM_ask_kernel_transform(e.xform)));
    }
    return sheets;
}

// ---- the sheet of weld points -------------------------------------------------------------------------------------

constexpr int sheet_type_slot = 6; // behind the six of the face sets

int WeldSheetParms::populate_parms(FEATURE_RECORD*, ApplData& data, int mode) {
    if (mode != Populate::new_feature && mode != Populate::edited_feature) return 0;
    const auto& d = static_cast<WELDSHEET_appl_data_s&>(data);
    WELDPT_face_set_info_s sorted;
    std::size_t index = 0; // a set that was given nothing counts for nothing; one that keeps nothing leaves a gap
    for (const WELDPT_face_set_s& given : d.face_set_info.face_sets) {
        tag_list features = each(given.features, OM_ask_object_tag);
        if (given.faces.empty() && features.empty()) continue;
        // `index` counts the sets that were given something, the size those that kept something.
        // If the first of three keeps its faces and the second keeps none, the third arrives with
        // index 2 and size 1, and this raises. A set that keeps nothing passes when no other given
        // set follows it.
        if (index > sorted.face_sets.size())
            ERROR_raise(Fault::empty_face_set,
                        ERROR_for_log(fmt::format("JAX_WELD_SHEET_set_faceset: Number of face sets = {}. Index = {}",
                                                  sorted.face_sets.size(), index)));
        if (auto set = WELDPT_classify_face_set_objects(given.faces, features); !set.empty())
            sorted.face_sets.push_back(std::move(set));
        ++index;
    }
    // Writing starts only after every set has been sorted, so a raise in the loop leaves the
    // stored items as they were.
    WriteSettings(d);
    WELDPT_write_item_facesets(*this, sorted);
    NeedItem<DIEDES_GENERIC_int>(sheet_type_slot).Set(0, d.ref_sheet_type);
    return 0;
}
int WeldSheetParms::read_parms(bool, ApplData& data) {
    auto& d = static_cast<WELDSHEET_appl_data_s&>(data);
    ReadSettings(d);
    d.face_set_info = WELDPT_read_item_facesets(*this);
    ItemIO(*this, false).row<ItemKind::Integer>(sheet_type_slot, 1, d.ref_sheet_type);
    return 0;
}
BodyResult WeldSheetParms::appl_create_body(ApplData& data) {
    const auto& d = static_cast<WELDSHEET_appl_data_s&>(data);
    if (std::ranges::any_of(d.face_set_info.face_sets, &WELDPT_face_set_s::empty)) return as_it_was(*d.frec);
    std::vector<PanelFaces> panels;
    for (const WELDPT_face_set_s& set : d.face_set_info.face_sets) {
        PanelFaces& panel = panels.emplace_back();
        panel.faces = FacesOf(set);
        // These faces are the part's own or linked into it, so their kernel faces serve directly,
        // with no copies to move or to keep alive.
        for (const tag_t face : panel.faces) panel.shapes.push_back(PX_ask_ptag_of_ky_eid(face));
    }
    return overlap_sheets(d, panels);
}

// ---- the sheet of jointmarks --------------------------------------------------------------------------------------

std::vector<SC_collector*> SheetNewParms::GetFaceCollectors() const {
    std::vector<SC_collector*> out;
    if (const auto* item = Item<DIEDES_GENERIC_tag>(0))
        for (const tag_t t : item->Ask()) out.push_back(OM::find_as<SC_collector>(t));
    return out;
}
void SheetNewParms::ClearFaceSets() { NeedItem<DIEDES_GENERIC_tag>(0).resize(0); }
WELDPT_face_set_info_s SheetNewParms::GetFaceSetInfo() const {
    WELDPT_face_set_info_s info;
    // A collector that is gone still gets an empty set, so that the sets keep the positions of
    // their collectors.
    for (const SC_collector* c : GetFaceCollectors())
        info.face_sets.emplace_back().faces = c ? c->AskKyEids() : tag_list{};
    return info;
}
std::vector<tag_list> SheetNewParms::GetReferenceSheetInfo() const {
    std::vector<tag_list> out;
    if (const FEATURE_RECORD* f = AskFrec())
        for (const tag_t body : FREC_ask_body_eids(*f)) out.push_back(ES_solid_ask_faces(body));
    return out;
}
tag_list SheetNewParms::GetSheetFaces() const { return in_one(GetReferenceSheetInfo()); }
tag_list SheetNewParms::GetSheetEdges() const {
    tag_list out;
    if (const FEATURE_RECORD* f = AskFrec())
        for (const tag_t body : FREC_ask_body_eids(*f))
            for (const BV_list& loop : BV_BODY_find_laminar_edges(PX_ask_ptag_of_ky_eid(body)))
                for (const BV_ENTITY_t e : loop) out.push_back(pxlook(e));
    return out;
}

int SheetNewParms::populate_parms(FEATURE_RECORD* f, ApplData& data, int mode) {
    if (mode != Populate::new_feature && mode != Populate::edited_feature) return 0;
    const auto& d = static_cast<WELDSHEETNEW_appl_data_s&>(data);
    WriteSettings(d);
    // The old collectors are read from item 0, so this has to run before the new list overwrites
    // it.
    for (const SC_collector* c : GetFaceCollectors()) // those that it goes on using stay
        UPDATE_log_object_to_delete(OM_ask_object_tag(c));
    NeedItem<DIEDES_GENERIC_tag>(0).Set(d.collectors);
    // The three places are those of the WELD_ITEM accessors: sheet type, cached error code,
    // minimal body. The 0 in the middle clears the code of an earlier build.
    NeedItem<DIEDES_GENERIC_int>(1).Set({d.ref_sheet_type, 0, d.allow_minimal_body});
    // An edited feature keeps the version it was made with.
    if (f && mode == Populate::new_feature) f->SetVersion(2);
    return 0;
}
int SheetNewParms::read_parms(bool, ApplData& data) {
    auto& d = static_cast<WELDSHEETNEW_appl_data_s&>(data);
    ReadSettings(d);
    ItemIO(*this, false).list<ItemKind::Tag>(0, d.collectors);
    d.ref_sheet_type = GetReferenceSheetType();
    d.allow_minimal_body = GetAllowMinimalBodyOnCreate();
    return 0;
}
BodyResult SheetNewParms::appl_create_body(ApplData& data) {
    auto& d = static_cast<WELDSHEET_settings&>(data);
    // The panels only refer to these copies, so the copies have to live until overlap_sheets has
    // returned.
    std::vector<OwnedList> copies;
    std::vector<PanelFaces> panels;
    for (const SC_collector* c : GetFaceCollectors()) {
        if (!c || c->AskKyEids().empty()) return as_it_was(*d.frec);
        PanelFaces& panel = panels.emplace_back();
        // The faces are taken from AskEntities, as CopyFacesIntoPlace does, so that face and copy
        // share a position.
        for (const SC_entity& e : c->AskEntities()) panel.faces.push_back(e.entity);
        panel.shapes = copies.emplace_back(CopyFacesIntoPlace(*c)).get();
    }
    return overlap_sheets(d, panels);
}
BodyResult SheetNewParms::CreateBody(FEATURE_RECORD& f, BuildMode mode) {
    int code = 0;
    try {
        code = Super::CreateBody(f, mode).code;
    } catch (const Error::Exception& e) {
        // Only a creation without leave for a minimal body fails outright, and then no code is
        // stored. In other cases, such as an update whose panels no longer overlap, the exception
        // ends here: its code is kept, the last bodies return and the caller sees a success.
        if (mode == BuildMode::create && !GetAllowMinimalBodyOnCreate()) throw;
        code = e.askCode();
        as_it_was(f); // guides keep their edges until the panels meet again
    }
    // Written after a good build too, so that the code of an earlier failure does not linger.
    SetCachedUpdateErrorCode(code);
    return {};
}

std::vector<ParentSelect> SheetNewParms::GetUIParents(FEATURE_RECORD&) {
    constexpr int faces = 16;
    std::vector<ParentSelect> out;
    for (const SC_collector* c : GetFaceCollectors())
        if (c) out.push_back({System::L10N::Localize("FaceText", "Face", "Joinara->Weld Sheet"), c->ask_tag(), faces});
    return out;
}
bool SheetNewParms::IsBroken() {
    const WeldInputs inputs{.faces = GetFaceCollectors()};
    const auto lost = [](const SC_collector* c) { return !c || c->AskKyEids().empty() || c->IsAnyParentDeleted(); };
    // AreInputsBroken is reached only when there are collectors and none of them is lost.
    return inputs.faces.empty() || std::ranges::any_of(inputs.faces, lost) || AreInputsBroken(inputs);
}
bool SheetNewParms::IsXformPilo() {
    return std::ranges::any_of(AskLinkXforms({.faces = GetFaceCollectors()}), XFORM_is_pilo_xform);
}
} // namespace KYR
