// Features and curves are made in the work part, and measured in its units: while this lives, that is the object's
// part.
#pragma once
#include "host/om/object.h"
#include "host/part/context.h"

namespace KYR::Weld {
class InPartOf {
  public:
    explicit InPartOf(const OM::Object& o) {
        if (o.ask_part() != CONTEXT_ask_work_part()) CONTEXT_set_work_part_quiet(o.ask_part());
    }

  private:
    Part::Context::CoreContextStateSaver m_before;
};
} // namespace KYR::Weld
