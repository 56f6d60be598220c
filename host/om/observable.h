// Objects that tell another one at once when somebody changes them, as a collector tells its builder.
#pragma once
#include "host/om/object.h"

namespace KYR {
struct IGenericObserver {
    virtual void Notify(OM::TaggedObject* /*changed*/) {}

  protected:
    ~IGenericObserver() = default;
};

// Nobody is told while a change is undone or a part is read: the observer's own members come back with it.
class Observable : public OM::TaggedObject {
    OM_BEGIN(Observable, TaggedObject)
    OM_MEMBER(0, OM::Tag, m_observer) // a tag, since the observer may be gone first; not stored
    OM_PUBLIC
    void SetNotify(tag_t observer) { set(m_observer, OM::Tag(observer)); } // 0: nobody

  protected:
    void notify();
};
} // namespace KYR
