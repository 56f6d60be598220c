// Objects that wait for the next update: to be built again, or to be deleted. Both lists follow the undo.
#pragma once
#include "host/om/tag.h"
#include <utility>
#include <vector>

struct UpdateResult {
    int code = 0; // the first error code of a rebuild
    std::vector<std::pair<tag_t, int>> failures;
};

void UPDATE_log_object_to_update(tag_t);
void UPDATE_log_object_to_delete(tag_t);
bool UPDATE_unlog_object(tag_t);
bool UPDATE_is_object_logged(tag_t);
bool UPDATE_is_in_update();

// Deletions, then rebuilding in the order of the time stamps, then the post-updates. A call inside an update or under
// the lock returns at once and leaves the lists to the running or the next update.
UpdateResult UPDATE_do_update();
void UPDATE_do_delete_no_update();
UpdateResult UPDATE_do_update_no_delete();

class UPDATE_lock_scope {
  public:
    explicit UPDATE_lock_scope(bool lock = true);
    ~UPDATE_lock_scope();
    UPDATE_lock_scope(const UPDATE_lock_scope&) = delete;

  private:
    bool m_was;
};

// Deletes condemned objects that nothing refers to: when a command ends, and before a part is saved.
void UPDATE_sweep_condemned();
