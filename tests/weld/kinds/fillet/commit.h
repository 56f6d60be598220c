// A fillet weld between kernel faces, made as a user makes it.
#pragma once
#include "host/annotation/preferences.h"
#include "host/feature/bref.h"
#include "host/om/update.h"
#include "host/part/entity_type.h"
#include "tests/weld/kinds/fillet/joint.h"
#include "weld/base/feature/feature_set.h"
#include "weld/kinds/fillet/builder.h"

namespace joint {
using Builder = KYR::WeldJA::FilletBuilder;
using Setting = std::function<void(Builder&)>;

inline void edit(EXP_expression* e, double value) { EXP_edit_exp(*e, EXP_format_value(value)); }
inline Setting legs(double first, double second) {
    return [=](Builder& b) { edit(b.GetFirstLeg(), first), edit(b.GetSecondLeg(), second); };
}
inline Setting legs(double both) { return legs(both, both); }
inline BV_ENTITY_t body_of(const KYR::FEATURE_RECORD* weld) { return PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*weld)); }

// The part holds nothing else then: what earlier cases have left there would stand in the way.
inline Plates alone(Plates plates) {
    std::set<tag_t> own;
    for (const BV_list* faces : {&plates.first, &plates.second})
        for (const BV_ENTITY_t f : *faces) own.insert(pxlook(BV_FACE_ask_body(f)));
    for (const tag_t body : ES_cycle_entities_by_type(CONTEXT_ask_work_part(), EntityType::body))
        if (!own.contains(body)) UPDATE_log_object_to_delete(body);
    UPDATE_do_update();
    return plates;
}

// Its segments. Both legs are 6, unless the setting says otherwise.
inline std::vector<KYR::FEATURE_RECORD*> commit(const Plates& plates, const Setting& set = {}) {
    ANN_GBL_preferences().weldStandard = "ANSI";
    const auto destroy = [](Builder* b) { b->Destroy(); };
    const std::unique_ptr<Builder, decltype(destroy)> b(KYR::WeldJA::FilletBuilderFactory::Create(nullptr, nullptr));
    b->SetThroatThickToggle(false);
    b->SetAssociative(true);
    edit(b->GetFirstLeg(), 6);
    edit(b->GetSecondLeg(), 6);
    b->GetFaceSet1()->ReplaceRules({SC_face_rule(host_faces(plates.first))});
    b->GetFaceSet2()->ReplaceRules({SC_face_rule(host_faces(plates.second))});
    if (set) set(*b);
    b->Commit();
    return KYR::Weld::SetMembers<KYR::Weld::FilletWeldParms>(*b->get_frec());
}
} // namespace joint
