// Objects that wait for the next update: to be built again, or to be deleted. The lists follow the undo.
#pragma once
#include "host/om/object.h"
#include <utility>
#include <vector>

struct UpdateResult {
    int code = 0; // of the first failure
    std::vector<std::pair<tag_t, int>> failures;
    void raise() const; // the first failure, if there is one
};
[[noreturn]] void UPDATE_raise_failure(tag_t object, int code); // with its name and in its words

void UPDATE_log_object_to_update(tag_t);
void UPDATE_log_object_to_delete(tag_t);
void UPDATE_log_object_created(tag_t); // is built already: its post-update is due, and what rests on it
bool UPDATE_unlog_object(tag_t);
bool UPDATE_is_object_logged(tag_t);  // true until its own post-update has run
bool UPDATE_waits_to_be_built(tag_t); // true until then
bool UPDATE_is_in_update();
// Another number in each round; 0 outside of an update. For features that share a costly result: what they all rest on
// is built before them.
std::uint64_t UPDATE_ask_round();
bool UPDATE_is_locked(); // by the scope below

// Runs in rounds: deletions; then everything that is out of date, each object once, always the earliest next; then the
// post-updates of what was built. What is logged again meanwhile waits for the next round. A call inside an update or
// under the lock returns at once and leaves the lists to the running or the next update.
UpdateResult UPDATE_do_update();
void UPDATE_do_delete_no_update();

class UPDATE_lock_scope {
  public:
    explicit UPDATE_lock_scope(bool lock = true);
    ~UPDATE_lock_scope();
    UPDATE_lock_scope(const UPDATE_lock_scope&) = delete;

  private:
    bool m_was;
};

// Deletes condemned objects that nothing refers to: at the end of each update, and before a part is saved.
void UPDATE_sweep_condemned();

// A stored object refers to it, not counting those in `going`.
bool UPDATE_is_in_use(const KYR::OM::Object&, const KYR::OM::Set& going);

// The update asks this what depends on what. The features answer.
class UPDATE_relations {
  public:
    virtual ~UPDATE_relations() = default;
    virtual void begin_round() = 0;                          // the time stamps are to be right from now on
    virtual void complete_deletion(KYR::OM::Set& going) = 0; // adds what goes too, and ends the links to it
    struct Dependent {
        tag_t object;
        bool surely; // false: it may find that nothing it uses is different
    };
    virtual std::vector<Dependent> ask_dependents(const KYR::OM::Object&) = 0;
    virtual std::string describe_failure(tag_t, int code) = 0; // empty: the text of the code says all
};
void UPDATE_set_relations(UPDATE_relations*);
void UPDATE_order_changed(); // the time stamps of objects that may be waiting
