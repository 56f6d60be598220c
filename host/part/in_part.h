// Whatever is done for an object is done in the object's own part: that is where its lengths are measured, and where
// lies what is made for it. The framework sees to it for each call of a builder and for all that it asks of a feature.
#pragma once
#include "host/part/context.h"
#include <optional>

namespace KYR {
// While this lives, the object's part is the work part, through the occurrence that was worked in last. A part that the
// displayed assembly does not hold is displayed itself.
class InPartOf {
  public:
    explicit InPartOf(tag_t object); // an occurrence: its prototype's part, through just that use; 0: nothing changes
    explicit InPartOf(const OM::Object* o) : InPartOf(OM_ask_object_tag(o)) {}
    explicit InPartOf(const OM::Object& o) : InPartOf(o.ask_tag()) {}

  private:
    std::optional<Part::Context::CoreContextStateSaver> m_before;
};
} // namespace KYR
