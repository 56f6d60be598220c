// Inside of host/feature: building one feature, and taking its work back.
#pragma once
#include "host/feature/bref.h"

namespace KYR {
struct Build {
    static void run(FEATURE_RECORD&, BuildMode); // a failed build raises its cause, and leaves everything as it was
    static bool sees_the_same(FEATURE_RECORD&);  // as in its last build, which succeeded; false when it cannot tell
    static void note_other_parts(FEATURE_RECORD&);
    static bool have_other_parts_changed(FEATURE_RECORD&); // since they were noted; false when it cannot tell
    static bool is_running(const FEATURE_RECORD&);
    static BV_list& tools(const FEATURE_RECORD&); // raises when it is not being built
    static int algorithm_version();

    // Puts the body back to what the features before the time stamp left. What is taken out is logged for update.
    static void take_back(BREF&, std::uint64_t from);
    static void forget_changes(BREF&);
    static BV_list last_bodies(const FEATURE_RECORD&); // suppressed ones as new kernel bodies
    static std::vector<BREF*> changed_bodies(const FEATURE_RECORD&);
    // Of those of the bodies that features with the time stamp or a later one have changed: as it was before them.
    static std::vector<std::pair<BV_ENTITY_t, BV_ENTITY_t>> states_before(std::uint64_t from,
                                                                          const std::vector<BREF*>& bodies);
    static void withdraw(FEATURE_RECORD&); // before it is deleted: its changes and its bodies go

  private:
    struct Change {
        BREF* body;
        BV_ENTITY_t before, after;
    };
    static std::vector<Change> changes_of(const FEATURE_RECORD&);
    static void set_changes(FEATURE_RECORD&, const std::vector<Change>&);
    static BV_ENTITY_t drop_change(FEATURE_RECORD&, const BREF&);
    static std::vector<FEATURE_RECORD*> present_changers(const BREF&);
    static void leave(BREF&, const FEATURE_RECORD&);
    static void begin_changes(FEATURE_RECORD&, bool suppressed);
    static void end_changes(FEATURE_RECORD&, bool same_steps);

    static void suppress(FEATURE_RECORD&);
    static void take_bodies(FEATURE_RECORD&, const BV_list& made, bool same_steps);
    static void steps(FEATURE_RECORD&, BuildMode);

    struct Running;
    static Running* s_running;
};
} // namespace KYR
