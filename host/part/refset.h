// Reference sets: named selections of a part's objects, of which a component shows one.
#pragma once
#include "host/part/part.h"

namespace KYR {
class ReferenceSet : public ENTITY {
    OM_BEGIN(ReferenceSet, ENTITY)
    OM_JOURNAL_CLASS("QVOpen.ReferenceSet")
    OM_MEMBER(1, std::vector<OM::Ref<ENTITY>>, m_members)
    OM_PUBLIC
    std::vector<tag_t> ask_members() const; // those still alive
    bool contains(tag_t entity) const;      // a face or edge is in it when its body is
    bool add(ENTITY&);                      // false: it was in it
    bool remove(ENTITY&);

    ES_type entity_type() const override { return {64, 0}; }
    bool is_displayable() const override { return false; }
};
} // namespace KYR

inline constexpr tag_t REFSET_empty = ~tag_t{0}; // the set without members that every part has

tag_t OCC_find_ref_set_by_name(tag_t part, const std::string& name); // ignores case; 0: none
tag_t OCC_create_reference_set(tag_t part, const std::string& name, std::span<const tag_t> objects); // 650030: exists
void OCC_add_to_reference_set(tag_t set, tag_t entity);     // 670156 for an object of another part
bool OCC_add_to_reference_set_tol(tag_t set, tag_t entity); // refuses silently
void OCC_delete_from_ref_set(tag_t set, tag_t entity);
bool OCC_ref_set_member(tag_t set, tag_t entity);
tag_t OCC_ask_ref_set_used(tag_t part_occ); // 0: the entire part
bool OCC_is_empty_reference_set(tag_t set);
tag_t REFSET_ask_model(tag_t part); // named by the default "Assemblies_ModelReferenceSet"; 0: none
