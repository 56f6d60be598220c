// Smart objects: points, directions, axes, planes, coordinate systems and transforms that follow a definition.
//
// The object owns its definition. Whatever the definition refers to are the parents; when one of them changes, the object is
// evaluated again, after them and before the features that use it.
#pragma once
#include "host/part/entity.h"
#include <span>

namespace KYR {
class SO_parms : public OM::SubObject {
    OM_BEGIN(SO_parms, SubObject)
    OM_END
  public:
    virtual int Evaluate(ENTITY& object) = 0; // 0, or a code: the object stays as it is
    virtual void Transform(const Matrix4&) {} // of the values that it holds itself

    int rebuild() override;
    std::uint64_t time_stamp() const override; // behind the features that it follows
};
} // namespace KYR

bool SO_is_so(tag_t);
KYR::SO_parms* SO_ask_parms(tag_t object); // null: a plain object
std::vector<tag_t> SO_ask_parents(tag_t object); // what the definition refers to
void SO_set_parms(tag_t object, KYR::SO_parms&); // evaluates it; an old definition goes
void SO_delete_parms(tag_t object);               // the object keeps its place and becomes a plain one
void SO_replace_parms(tag_t object, tag_t donor); // takes over the definition of another object
void SO_replace_parents(tag_t object, std::span<const tag_t> old, std::span<const tag_t> now); // in pairs
int SO_evaluate(tag_t object);
void SO_transform(tag_t object, const Matrix4&);
tag_t SO_deep_copy_to_part(tag_t object, tag_t part); // with a definition of its own, whose parents stay the same
