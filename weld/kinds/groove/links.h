// A groove weld works on faces of its own part. Those of components come there as linked faces; where the weld cuts its
// plates, as linked or promoted bodies, so that the components' files stay as they are.
#pragma once
#include "host/feature/links.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/links.h"
#include "weld/base/reconnect/link_faces.h"
#include "weld/kinds/groove/record.h"

namespace KYR::Weld::Groove {
Utils::LinkMethod LinkMethodFor(const GWELD_appl_data_s&);
std::vector<FEATURE_RECORD*> LinksOf(const GWELD_appl_data_s&); // behind both face sets, each once
void CopyPicks(GWELD_appl_data_s&);                             // each segment has collectors and sections of its own

// What a face that a link of this class has brought is a copy of, as the assembly shows it; else 0.
template <class Link> tag_t SourceOf(tag_t face) {
    const BREF* body = OCC_is_occurrence(face) ? nullptr : BREF_ask_bref_of_eidbody(face);
    const auto* link = parms_of<Link>(FREC_ask_root_frec_of_body(body));
    const tag_t source = link && link->GetXform() ? link->MapToSource(face) : 0;
    return source ? ShownThrough(link->GetXform().tag, source) : 0;
}
} // namespace KYR::Weld::Groove

// Into the work part; links that it has are used again. Those that edit use none that is later than the latest of the
// weld's own. They raise 1750007 for a promotion below the displayed part, and 3630062 where the site allows none.
using GWELD_links = KYR::Weld::Utils::LinkedFaces;
GWELD_links GWELD_create_face_links(tag_span faces); // of their whole bodies
GWELD_links GWELD_create_extracted_face_links(tag_span faces);
GWELD_links GWELD_create_flared_face_links(tag_span faces);
GWELD_links GWELD_create_body_promotion(tag_span faces);
GWELD_links GWELD_edit_face_links(tag_span faces, std::span<FEATURE_RECORD* const> own);
GWELD_links GWELD_edit_extracted_face_links(tag_span faces, std::span<FEATURE_RECORD* const> own);
GWELD_links GWELD_edit_flared_face_links(tag_span faces, std::span<FEATURE_RECORD* const> own);
GWELD_links GWELD_edit_body_promotion(tag_span faces, std::span<FEATURE_RECORD* const> own);
bool GWELD_is_promotion_needed(int link_method, const GWELD_appl_data_s&);

bool GWELD_is_vexil_link_frec(const FEATURE_RECORD*);
bool GWELD_is_vexil_link_broken(FEATURE_RECORD*); // its source or the file of that is gone
struct GWELD_set_members {
    FEATURE_RECORD* set = nullptr; // null: the feature is no groove weld in a set, and no weld set
    std::vector<FEATURE_RECORD*> grooves{}, links{};
};
GWELD_set_members GWELD_get_WeldFsetParms_children(FEATURE_RECORD*);
// Append the transforms of the links behind them.
void GWELD_ask_xforms_from_collectors(std::vector<tag_t>& xforms, tag_span collectors);
void GWELD_ask_xforms_from_sections(std::vector<tag_t>& xforms, tag_span sections);
// Of the component that the promoted body comes from; 0: it is none of that.
tag_t GWELD_ask_occ_of_promoted_entity(tag_t promoted, tag_t entity);
