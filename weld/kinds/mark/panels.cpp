// From the faces of panels to links and a sheet, and back.
#include "weld/kinds/mark/panels.h"
#include "host/feature/links.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/links.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/point/queries.h"
#include <map>

namespace KYR::Weld {
namespace {
// Translates between the faces that the assembly shows and the linked ones that a reference sheet
// is built from. record_of goes towards the sheet and makes links where none can be used again;
// source_of goes back, and gives the face itself if its link leads nowhere. IsMadeOf compares on
// the side of the sources, so a caller can tell whether a sheet still fits a request.
tag_t source_of(tag_t face) {
    const auto* link = parms_of<EXTRACT_surface_parms>(MOD_UI_ask_frec_of_disp_entity(face));
    if (!link || !link->GetXform() || !link->IsLoaded() || link->IsBroken()) return face;
    const tag_t source = link->MapToSource(DIEDES_UTILS_OCC_ask_prototype_of_tag(face));
    // The link knows the source in its own part; it is then looked up as seen through the link's
    // transform.
    const tag_t shown = source ? ShownThrough(link->GetXform().tag, source) : 0;
    return shown ? shown : face;
}

std::vector<FEATURE_RECORD*> links_of(const SheetNewParms& sheet) {
    std::vector<FEATURE_RECORD*> links;
    for (const SC_collector* c : sheet.GetFaceCollectors())
        if (c) std::ranges::copy(AskLinks(*c), std::back_inserter(links));
    return links;
}

WELDSHEETNEW_appl_data_s record_of(const SheetRequest& request, const SheetNewParms* former) {
    std::map<tag_t, tag_t> linked; // by its source
    // Entities that come through a transform of their own are passed over. Of two links to the
    // same source the first is kept.
    for (const SC_collector* c : former ? former->GetFaceCollectors() : std::vector<SC_collector*>{})
        for (const SC_entity& e : c ? c->AskEntities() : std::vector<SC_entity>{})
            if (!e.xform) linked.emplace(source_of(e.entity), e.entity);

    WELDSHEETNEW_appl_data_s d;
    d.ref_sheet_type = request.type;
    d.distance_tol = request.tolerance;
    for (const tag_list& panel : request.panels) {
        tag_list faces;
        for (const tag_t face : panel) {
            // A new link is entered as well, so a face that occurs twice in the request is linked
            // once.
            if (!linked.contains(face)) {
                const WELDPT_face_set_s own = WELDPT_link_faces_to_work_part({&face, 1});
                for (const FEATURE_RECORD* link : own.features)
                    WELD_put_objs_in_const_layer2(FREC_ask_body_eids(*link));
                linked[face] = own.faces.at(0);
            }
            faces.push_back(linked[face]);
        }
        d.collectors.push_back(SC_collectorFactory::from_rules(PartAtWork(), {SC_face_rule(faces)})->ask_tag());
        UPDATE_unlog_object(d.collectors.back()); // the sheet is built from it as it is now
    }
    return d;
}
} // namespace

tag_list SourceFacesOf(const SC_collector& collector) { return each(collector.AskKyEids(), source_of); }
Panels PanelsOf(const SheetNewParms& sheet) {
    return each(sheet.GetFaceCollectors(), [](const SC_collector* c) { return c ? SourceFacesOf(*c) : tag_list{}; });
}
bool IsMadeOf(const SheetNewParms& sheet, const SheetRequest& request) {
    Panels own = PanelsOf(sheet);
    // With three face sets, one of them emptied, the request has two panels and the sheet three
    // collectors; without its empty one the sheet still matches. If the numbers differ, an empty
    // panel stays and makes the two unequal.
    if (own.size() == request.face_sets) std::erase_if(own, &tag_list::empty); // of plates that were deleted
    return sheet.GetReferenceSheetType() == request.type && sheet.ask_distance_tol() == request.tolerance &&
           own == request.panels;
}

FEATURE_RECORD& NewSheet(const SheetRequest& request, const SheetNewParms* former) {
    WELDSHEETNEW_appl_data_s d = record_of(request, former);
    return FREC_create(SheetNewParms::ThisClass(), d);
}
void RebuildSheet(FEATURE_RECORD& f, const SheetRequest& request) {
    const auto& sheet = *parms_of<SheetNewParms>(&f);
    // Noted before the edit, which replaces the collectors that lead to these links.
    const auto before = links_of(sheet);
    WELDSHEETNEW_appl_data_s d = record_of(request, &sheet);
    // Links made just now are younger than the sheet that is to use them, so their order is
    // settled before the edit.
    for (const tag_t collector : d.collectors) OrderLinks(AskLinks(*OM::find_as<SC_collector>(collector)), f);
    FREC_edit(f, d);
    // Links that served the old panels and not the new ones can go now that the sheet has let go
    // of them.
    DropUnusedLinks(before, links_of(sheet), nullptr);
}
} // namespace KYR::Weld
