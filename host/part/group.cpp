// Makes groups, and finds them from their members.
#include "host/part/group.h"
#include "host/system/error.h"

using namespace KYR;

OM_REGISTER(KYR::GROUP, 0, 0, "host", 1)

tag_t GROUP_create(tag_t part, std::span<const tag_t> members) {
    std::vector<OM::Ref<ENTITY>> references;
    for (const tag_t t : members) references.push_back(OM::Ref<ENTITY>::of(t));
    auto* group = OM::create<GROUP>(part);
    group->SetMembers(std::move(references));
    return group->ask_tag();
}
tag_t GROUP_ask_owning_group(tag_t object) {
    const auto groups = OM::referencing(object, GROUP::ThisClass());
    return groups.empty() ? 0 : groups[0]->ask_tag();
}
std::vector<tag_t> GROUP_ask_members(tag_t t) {
    const auto* group = OM::find_as<GROUP>(t);
    if (!group) ERROR_raise(Fault::not_an_assembly_transform, "The object is no group");
    std::vector<tag_t> out;
    for (const auto& m : group->GetMembers())
        if (m) out.push_back(m.tag);
    return out;
}
