// The descriptions of attribute groups, and groups made from them.
#include "host/pdm/attribute_group.h"
#include "host/system/lasting.h"

// Keeps one list of group descriptions for the whole program: registration fills it, and the
// service hands out those an owner lacks and makes groups from them in the owner's part. A group
// is matched to its description by name alone.
OM_REGISTER(KYR::Attr::AttributeGroup, 0, 0, "host", 1)

namespace KYR::Attr {
static Lasting<std::vector<GroupDescription>> descriptions;

const AttributeGroupService& GetAttributeGroupService() {
    static const AttributeGroupService service;
    return service;
}
std::vector<GroupDescription> AttributeGroupService::AskDescriptions(const IAttributeGroupOwner& owner) const {
    // A copy, so that striking out the names the owner has leaves the shared list whole.
    std::vector<GroupDescription> out = descriptions();
    for (const AttributeGroup* g : owner.AskGroups())
        std::erase_if(out, [&](const GroupDescription& d) { return d.name == g->GetUserName(); });
    return out;
}
AttributeGroup& AttributeGroupService::CreateGroup(const GroupDescription& d, IAttributeGroupOwner& owner) const {
    auto* g = OM::create<AttributeGroup>(owner.AskPart());
    g->SetUserName(d.name);
    for (Attr a; const Desc& desc : d.attributes) {
        a.desc = desc;
        a.desc.set = false;
        g->edit_user_attributes().push_back(a);
    }
    owner.AddGroup(*g);
    return *g;
}
} // namespace KYR::Attr

void PDM_register_group(KYR::Attr::GroupDescription d) {
    auto& all = KYR::Attr::descriptions();
    // The old one goes first, so a name stands only once; the replacement moves to the end.
    std::erase_if(all, [&](const auto& old) { return old.name == d.name; });
    all.push_back(std::move(d));
}
