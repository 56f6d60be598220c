// Smart objects: points, directions, axes, planes, coordinate systems and transforms that follow a definition.
//
// The definition is an object beside the one that it defines. Whatever it refers to are the parents; when one of them
// changes, the object is evaluated again before the features that use it.
#pragma once
#include "host/part/entity.h"
#include <span>

namespace KYR {
class SO_parms : public OM::TaggedObject {
    OM_BEGIN(SO_parms, TaggedObject)
    OM_MEMBER(1, OM::Ref<ENTITY>, m_object)
    OM_END
  public:
    ENTITY* ask_object() const { return m_object; }
    void set_object(ENTITY* o) { set(m_object, OM::Ref<ENTITY>(o)); }

    virtual int Evaluate(ENTITY& object) = 0;         // 0, or a code: the object stays as it is
    virtual std::vector<tag_t> Parents() const;       // everything that the definition refers to
    virtual int Transform(ENTITY&, const Matrix4&) { return 0; } // of the values that it holds itself

    int rebuild() override;
    bool is_condemned() const override { return !m_object; }
};
} // namespace KYR

bool SO_is_so(tag_t);
KYR::SO_parms* SO_ask_parms(tag_t object); // null: a plain object
std::vector<tag_t> SO_ask_parents(tag_t object);
void SO_set_parms(tag_t object, KYR::SO_parms&); // evaluates it; an old definition goes
void SO_delete_parms(tag_t object);               // the object keeps its place and becomes a plain one
void SO_replace_parms(tag_t object, tag_t donor); // takes over the definition of another object
void SO_replace_parents(tag_t object, std::span<const tag_t> old, std::span<const tag_t> now); // in pairs
int SO_evaluate(tag_t object);
void SO_transform(tag_t object, const Matrix4&);
tag_t SO_deep_copy_to_part(tag_t object, tag_t part); // with a definition of its own, whose parents stay the same
