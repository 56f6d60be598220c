// Users and scripts edit the attributes of a weld feature; drawings, filters and the data management read those of the
// objects that it shows.
#include "weld/entry/startup/attribute_changes.h"
#include "host/system/callback.h"
#include "host/system/text.h"
#include "host/ui/display.h"
#include "host/ui/messages.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/split_welds.h"
#include "weld/base/terms/titles.h"

namespace KYR::Weld {
static std::vector<tag_t> shown_objects(const FEATURE_RECORD& f) {
    std::vector<tag_t> shown = parms_of<WeldParms>(&f)->AskShownObjects();
    std::erase(shown, tag_t{0});
    return shown;
}

// Only what has a name is renamed: names are shown beside their objects.
static void rename(tag_t object, const std::string& id, bool as_typed) {
    if (!ES_is_entity_named(object)) return;
    if (id.empty())
        ES_remove_entity_name(object);
    else if (const auto name = NAME_validate_and_uppercase_name(id))
        OM::UserObjectName::Set(object, as_typed ? id : *name);
    DSS_NAME_update_object(object);
}

static bool user_gives_up_title() {
    return mtWarningDialog("Weld Attribute", {"The specified title is a reserved weld attribute name."}, {"&OK"}) ==
           UI::Answer::First;
}

// It hears of each change, for the property that the data management keeps the attribute under, and for groups that
// know its title. Also while no workset is shown: the next one that is loaded would bring the old value back.
static PdmWeldDesignFeatureImplementation* design_of(const FEATURE_RECORD& f, tag_t changed) {
    const PART_part& part = PART_ask(f.ask_part());
    return part.IsDesignFeature() || part.IsDesignControlElement() ? ImplementationOf(GetDesignFeature(changed))
                                                                   : nullptr;
}

static void added(const FEATURE_RECORD& f, const Attr::Desc& desc) {
    const WeldParms& weld = *parms_of<WeldParms>(&f);
    if (weld.IsReservedTitle(desc.title) && user_gives_up_title()) {
        Attr::RemoveUserAttribute(f.ask_tag(), desc.title, desc.type);
        return;
    }
    auto a = Attr::GetUserAttribute(f.ask_tag(), desc.title, desc.type);
    if (!a) return;
    if (auto* design = design_of(f, f.ask_tag())) design->TakeAttribute(f.ask_tag(), *a);
    if (a->desc.type == Attr::Type::real && a->desc.unit) a->SetLockedNow();
    const bool is_id = a->desc.type == Attr::Type::string && STR_compare_i(desc.title, Title::id) == 0;
    if (is_id) OM::UserObjectName::Set(f.ask_tag(), std::get<std::string>(a->value));
    for (const tag_t object : shown_objects(f)) {
        Attr::SetUserAttribute(object, *a);
        if (is_id) rename(object, std::get<std::string>(a->value), weld.Kind() == Kind::joint);
    }
}

// Each segment of a joint has a design feature of its own, which its curve stands for.
static void added_to_curve(int, const CALLBACK_data_t& data) {
    const auto& c = *static_cast<const Attr::Change*>(data.record);
    if (!OM::find_as<CURVE>(c.object) || !IsCollaborativeDesign()) return;
    const FEATURE_RECORD* f = MOD_UI_ask_frec_of_disp_entity(c.object);
    if (!parms_of<SplitWeld>(f)) return;
    if (const auto a = Attr::GetUserAttribute(c.object, c.desc.title, c.desc.type))
        if (auto* design = design_of(*f, c.object)) design->TakeAttribute(c.object, *a);
}

static void removed(const FEATURE_RECORD& f, const Attr::Desc& desc) {
    for (const tag_t object : shown_objects(f)) Attr::RemoveUserAttribute(object, desc.title, desc.type);
    if (auto* design = design_of(f, f.ask_tag())) design->LoseAttribute(desc.title);
}

void FollowAttributeChanges() {
    const auto follow = [](void (*change)(const FEATURE_RECORD&, const Attr::Desc&)) {
        return [change](int, const CALLBACK_data_t& data) {
            const auto& c = *static_cast<const Attr::Change*>(data.record);
            const auto* f = OM::find_as<FEATURE_RECORD>(c.object);
            if (parms_of<WeldParms>(f)) change(*f, c.desc);
        };
    };
    static const CALLBACK_registrant to_features(Attr::ADD_USER_ATTRIBUTE_REASON, follow(added)),
        to_curves(Attr::ADD_USER_ATTRIBUTE_REASON, added_to_curve),
        from_features(Attr::POST_REMOVE_USER_ATTRIBUTE_REASON, follow(removed));
}
} // namespace KYR::Weld
