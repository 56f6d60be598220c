// Groups of attributes that the data management keeps for an element: described once, then made for each element.
#pragma once
#include "host/part/entity.h"

namespace KYR::Attr {
struct GroupDescription {
    std::string name;
    std::vector<Desc> attributes;
};

// The attributes of a group are its user attributes. All those described are there, without a value until one is
// written.
class AttributeGroup : public ENTITY {
    OM_BEGIN(AttributeGroup, ENTITY)
    OM_PUBLIC
    ES_type entity_type() const override { return {320, 0}; }
    bool is_displayable() const override { return false; }
};

class IAttributeGroupOwner {
  public:
    virtual ~IAttributeGroupOwner() = default;
    virtual std::vector<AttributeGroup*> AskGroups() const = 0;
    virtual void AddGroup(AttributeGroup&) = 0;
    virtual tag_t AskPart() const = 0;
};

class AttributeGroupService {
  public:
    std::vector<GroupDescription> AskDescriptions(const IAttributeGroupOwner&) const; // those it has no group of yet
    AttributeGroup& CreateGroup(const GroupDescription&, IAttributeGroupOwner&) const;
};
const AttributeGroupService& GetAttributeGroupService();
} // namespace KYR::Attr

void PDM_register_group(KYR::Attr::GroupDescription); // replaces one of the same name
