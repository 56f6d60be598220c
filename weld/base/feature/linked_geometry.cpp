// Links of welds: making them, and what they show.
#include "weld/base/feature/linked_geometry.h"
#include "host/part/body.h"
#include "host/part/entity_form.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/terms/work_place.h"
#include <array>

// Makes the linked faces and curves of welds, and ties their suppression and deletion to the
// features that use them. The two create functions check the entity, make the parameters in the
// work part and hand them to make_link, which sets the source before the feature is created.
// Afterwards suppress and DeleteLinks look at the sets and dependents of a link to decide what
// goes with it. WELDPT_ask_linked_face leads from the finished feature back to its geometry.
OM_REGISTER(KYR::WeldExtractFaceParms, 3000, KYR::OM::parameters, "KYR::WELD", 5, "WeldExtractFaceParms")
OM_REGISTER(KYR::WeldExtractCurveParms, 4000, KYR::OM::parameters, "KYR::WELD", 5, "WeldExtractCurveParms")

int KYR::WeldExtractFaceParms::suppress(bool on) {
    const int code = EXTRACT_face_parms::suppress(on);
    const FEATURE_RECORD* face = AskFrec();
    if (!face) return code;
    std::vector<FEATURE_RECORD*> sets;
    for (FEATURE_RECORD* later : FREC_ask_features_after_frec(*face))
        if (const auto* set = parms_of<WeldFsetParms>(later); set && set->is_a_member(*face)) sets.push_back(later);
    // A single set is left alone here; only from two sets on is the face shared.
    if (sets.size() < 2) return code;
    std::erase_if(sets, [](const FEATURE_RECORD* set) { return SUP_ask_suppress_frec(*set); });
    SUP_suppress_feature_list(sets, on);
    return code;
}

int KYR::WeldExtractFaceParms::DeleteLinks(FEATURE_RECORD& link, bool unlink, OM::Set& deleting) {
    if (unlink || GetBrowseable() || deleting.contains(link.ask_tag()) || Weld::SetOf(link)) return 0;
    const auto users = MODL_ask_feature_dependents(link, false);
    const auto goes = [&](const FEATURE_RECORD* f) { // a weld of another part has only borrowed it
        // A user in another part never counts as going, so one such user keeps the link alive.
        return deleting.contains(f->ask_tag()) && f->ask_part() == link.ask_part();
    };
    // all_of is true for an empty list, so a link without users needs the first test to stay.
    // Inserting the tag lets later calls with the same set see that this link goes.
    if (!users.empty() && std::ranges::all_of(users, goes)) deleting.insert(link.ask_tag());
    return 0;
}

void KYR::WeldExtractFaceParms::MakeLinkedFaceBrowseable(FEATURE_RECORD* f) {
    if (auto* link = parms_of<WeldExtractFaceParms>(f)) link->SetBrowseable(true);
}

void KYR::WeldExtractCurveParms::set_curve_and_xform(tag_t curve, tag_t xform, bool associative) {
    SetSources({&curve, 1}, xform);
    // The rebuild must run while the link is associative. The caller's choice is put back only
    // afterwards, so a link that is not associative takes the new curve once and then stays as it
    // is.
    SetAssociative(true); // else it would keep the old curve
    FREC_rebuild(*AskFrec());
    SetAssociative(associative);
}

static FEATURE_RECORD& make_link(KYR::LinkedGeometryParms& link, tag_t source, tag_t xform) {
    link.SetSources(std::array{source}, xform);
    return FREC_create(link);
}

FEATURE_RECORD& WELDPT_create_linked_face(tag_t face, tag_t xform) {
    // Checked before the parameters are created, so a wrong entity leaves no object behind.
    if (!ES_solid_is_a_face(face)) ERROR_raise(Fault::wrong_argument, "There is no face to link");
    return make_link(*KYR::OM::create<KYR::WeldExtractFaceParms>(KYR::Weld::PartAtWork()), face, xform);
}
FEATURE_RECORD& WELDPT_create_linked_curve(tag_t curve, tag_t xform, bool associative) {
    if (es0017(curve) != EntityForm::curve && es0017(curve) != EntityForm::edge)
        ERROR_raise(Fault::wrong_argument, "There is no curve to link");
    auto* link = KYR::OM::create<KYR::WeldExtractCurveParms>(KYR::Weld::PartAtWork());
    link->SetAssociative(associative);
    return make_link(*link, curve, xform);
}

tag_t WELDPT_ask_linked_face(const FEATURE_RECORD* f) {
    if (!f) return 0;
    const tag_t body = FREC_ask_body_eid(*f);
    if (!parms_of<KYR::WeldExtractFaceParms>(f)) return body;
    const std::vector<tag_t> faces = ES_solid_ask_faces(body);
    // A link whose body has no faces falls back to the body, as other features do.
    return faces.empty() ? body : faces[0];
}
