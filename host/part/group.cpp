// Makes groups, and finds them from their members.
#include "host/part/group.h"
#include "host/om/refs.h"
#include "host/system/error.h"

using namespace KYR;

// Keeps membership in the group alone, as a list of references; which groups hold an object is
// found by asking what refers to it. Changes build a new list and hand it over whole through
// SetMembers.
OM_REGISTER(KYR::GROUP, 0, 0, "host", 1)

tag_t GROUP_create(tag_t part, std::span<const tag_t> members) {
    auto* group = OM::create<GROUP>(part);
    group->SetMembers(OM::refs_to(members));
    return group->ask_tag();
}
tag_t GROUP_ask_owning_group(tag_t object) { return OM_ask_object_tag(first_of(OM::referencing<GROUP>(object))); }
static GROUP& group_of(tag_t t) {
    auto* group = OM::find_as<GROUP>(t);
    if (!group) ERROR_raise(Fault::not_an_assembly_transform, "The object is no group");
    return *group;
}
std::vector<tag_t> GROUP_ask_members(tag_t t) { return OM::living_tags(group_of(t).GetMembers()); }

tag_t ES_create_group(tag_t part, const std::string& name) {
    auto* group = OM::create<GROUP>(part);
    group->SetUserName(name);
    return group->ask_tag();
}
// Groups that have an owner are passed over, even if the name fits.
tag_t GROUP_find(tag_t part, std::string_view name) {
    for (const auto* o : OM::objects_of<GROUP>(part))
        if (!o->ask_owner() && o->GetUserName() == name) return o->ask_tag();
    return 0;
}
void GROUP_set_unique_membership(tag_t group, bool unique) { group_of(group).SetUniqueMembership(unique); }

// Starts from the living members, so references to dead ones drop out of the list here.
void GROUP_add_members(tag_t t, std::span<const tag_t> added) {
    GROUP& group = group_of(t);
    OM::Set members(GROUP_ask_members(t));
    for (const tag_t member : added) {
        // One flag on either side is enough: if B is unique and holds x, adding x to a plain group
        // A takes x out of B.
        for (auto* other : OM::referencing<GROUP>(member))
            if (other != &group && (group.GetUniqueMembership() || other->GetUniqueMembership()))
                GROUP_remove_member(other->ask_tag(), member);
        members.insert(member);
    }
    group.SetMembers(OM::refs_to(members.tags()));
}
void GROUP_remove_member(tag_t group, tag_t member) {
    auto members = group_of(group).GetMembers();
    // Removing an object that is no member writes nothing to the group.
    if (std::erase_if(members, [&](const auto& m) { return m.tag == member; }))
        group_of(group).SetMembers(std::move(members));
}
