// Users and scripts edit the attributes of a weld feature; drawings, filters and the data management read those of the
// objects that it shows.
#include "weld/features/attribute_changes.h"
#include "host/part/attribute.h"
#include "host/system/callback.h"
#include "host/system/text.h"
#include "weld/common/weld_parms.h"

namespace KYR::Weld {
static std::vector<tag_t> shown_objects(const FEATURE_RECORD& f) {
    const auto* weld = parms_of<WeldParms>(&f);
    // The body of an edge preparation is the plate that it cuts.
    if (!weld || weld->Has(not_in_sets) || weld->Kind() == Kind::edge_preparation) return {};
    if (const tag_t body = FREC_ask_body_eid(f)) return {body};
    return FREC_ask_rm_children(f);
}

// Only what has a name is renamed: names are shown beside their objects.
static void rename(tag_t object, const std::string& id) {
    if (!ES_is_entity_named(object)) return;
    if (id.empty())
        ES_remove_entity_name(object);
    else if (const auto name = NAME_validate_and_uppercase_name(id))
        OM::UserObjectName::Set(object, *name);
}

static void added(const FEATURE_RECORD& f, const Attr::Desc& desc) {
    auto a = Attr::GetUserAttribute(f.ask_tag(), desc.title, desc.type);
    if (!a) return;
    if (a->desc.type == Attr::Type::real && a->desc.unit) a->SetLockedNow();
    const bool is_id = a->desc.type == Attr::Type::string && STR_compare_i(desc.title, "ID") == 0;
    if (is_id) OM::UserObjectName::Set(f.ask_tag(), std::get<std::string>(a->value));
    for (const tag_t object : shown_objects(f)) {
        Attr::SetUserAttribute(object, *a);
        if (is_id) rename(object, std::get<std::string>(a->value));
    }
}

void FollowAttributeChanges() {
    const auto follow = [](void (*change)(const FEATURE_RECORD&, const Attr::Desc&)) {
        return [change](int, const CALLBACK_data_t& data) {
            const auto& c = *static_cast<const Attr::Change*>(data.record);
            const auto* f = OM::find_as<FEATURE_RECORD>(c.object);
            if (parms_of<WeldParms>(f)) change(*f, c.desc);
        };
    };
    CALLBACK_add_function(Attr::ADD_USER_ATTRIBUTE_REASON, follow(added));
    CALLBACK_add_function(Attr::POST_REMOVE_USER_ATTRIBUTE_REASON, follow([](const FEATURE_RECORD& f, const auto& d) {
                              for (const tag_t object : shown_objects(f))
                                  Attr::RemoveUserAttribute(object, d.title, d.type);
                          }));
}
} // namespace KYR::Weld
