// Whatever is done for an object is done in the object's own part: that is where its lengths are measured, and where
// lies what is made for it. The framework sees to it for each call of an object and for all that it asks of a feature.
#pragma once
#include "host/part/context.h"

namespace KYR {
// Makes the object's part the work part, through the occurrence that was worked in last; for an occurrence that of its
// prototype, through just that use; 0: nothing changes. A part that the displayed assembly does not hold is displayed
// itself.
void WorkInPartOf(tag_t object);

class InPartOf { // while this lives
  public:
    explicit InPartOf(tag_t object);
    explicit InPartOf(const OM::Object* o) : InPartOf(OM_ask_object_tag(o)) {}
    explicit InPartOf(const OM::Object& o) : InPartOf(o.ask_tag()) {}
    ~InPartOf();
    InPartOf(const InPartOf&) = delete;

  private:
    Part::Context::CoreContextStateSaver m_before;
};
} // namespace KYR

// What is displayed and worked in, to be put back when a machine fault has left the calls in between without an end.
struct WorkState {
    CONTEXT_shown shown;
    int depth; // of the objects in whose parts something is done
    tag_t users_part;
};
WorkState CONTEXT_ask_state();
void CONTEXT_restore_state(const WorkState&);

tag_t CONTEXT_ask_users_part(); // the work part as the user has set it, whatever is being done elsewhere
