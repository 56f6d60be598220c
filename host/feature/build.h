// Inside of host/feature: building one feature, and taking its work back.
#pragma once
#include "host/feature/bref.h"

namespace KYR {
struct Build {
    static void run(FEATURE_RECORD&, BuildMode); // a failed build raises its cause, and leaves everything as it was
    static bool sees_the_same(FEATURE_RECORD&);  // as in its last build, which succeeded; false when it cannot tell
    static void note_other_parts(FEATURE_RECORD&);
    enum class Abroad { same, changed, came_or_went };
    static Abroad look_at_other_parts(FEATURE_RECORD&); // since they were noted; `same` when it cannot tell
    static bool is_running(const FEATURE_RECORD&);
    static BV_list& tools(const FEATURE_RECORD&); // raises when it is not being built
    static int algorithm_version();

    // Puts the body back to what the features before the time stamp left. What is taken out is logged for update.
    static void take_back(BREF&, std::uint64_t from);
    static void forget_changes(BREF&);
    static BV_list last_bodies(const FEATURE_RECORD&); // suppressed ones as new kernel bodies
    static std::vector<BREF*> changed_bodies(const FEATURE_RECORD&);
    static std::vector<std::pair<BV_ENTITY_t, BV_ENTITY_t>>
    states_before(const FEATURE_RECORD&); // of those, while they have its change
    // Of the bodies that it only looks at, and that later features have changed: as the features before it left them.
    static std::vector<std::pair<BV_ENTITY_t, BV_ENTITY_t>> states_seen(const FEATURE_RECORD&,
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
    class EarlierView;
    static Running* s_running;
};
} // namespace KYR
