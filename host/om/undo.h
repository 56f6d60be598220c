// Undo marks. Everything that changes a part writes to one log; undoing to a mark runs it backwards, a redo
// forwards again.
#pragma once
#include "host/system/cause.h"
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

using UNDO_mark_t = std::uint64_t;

UNDO_mark_t UNDO_KY_set_mark(std::string name = {});
void UNDO_KY_undo_to_mark(UNDO_mark_t);   // rolls back; the mark stays, later marks go
void UNDO_KY_delete_mark(UNDO_mark_t);    // this mark only; keeps the changes
void UNDO_KY_delete_to_mark(UNDO_mark_t); // this mark and all later ones; keeps the changes
// What the last undo took back, with the marks that went; then the undo before it. 201 when anything was changed since.
void UNDO_KY_redo();
std::optional<UNDO_mark_t> UNDO_KY_ask_newest_mark();
UNDO_mark_t UNDO_KY_ask_mark(const std::string& name); // the newest of this name; 201 when there is none
bool UNDO_KY_ask_mark_exist(UNDO_mark_t);
std::vector<UNDO_mark_t> UNDO_KY_ask_mark_list(); // newest first
void UNDO_follow(std::function<void()>); // called after every undo and redo: for what is derived from the objects
void UNDO_forget_all();                  // closing a part cannot be undone: all marks go

// For state that no object holds. `recorded` is kept beside that state, 0 at first; `exchange` swaps the state that it
// keeps with the present one, so its first call undoes and the next one redoes. Answers false, and drops it, when the
// newest mark already knows the old state.
bool UNDO_must_log(std::uint64_t recorded);
bool UNDO_is_paused();
struct UNDO_record {
    virtual ~UNDO_record() = default;
    virtual void exchange() = 0;
};
void UNDO_push(std::uint64_t& recorded, std::unique_ptr<UNDO_record>);
template <class F> bool UNDO_log(std::uint64_t& recorded, F exchange) {
    if (!UNDO_must_log(recorded)) return false;
    struct Record final : UNDO_record {
        F run;
        explicit Record(F&& f) : run(std::move(f)) {}
        void exchange() override { run(); }
    };
    UNDO_push(recorded, std::make_unique<Record>(std::move(exchange)));
    return true;
}

// While it lives nothing is recorded: loading a part is no change.
class UNDO_pause_scope {
  public:
    UNDO_pause_scope();
    ~UNDO_pause_scope();
    UNDO_pause_scope(const UNDO_pause_scope&) = delete;

  private:
    bool m_was;
};

// Rolls back unless kept: for functions that raise.
class UNDO_scope {
  public:
    explicit UNDO_scope(std::string name = {}) : m_mark(UNDO_KY_set_mark(std::move(name))) {}
    ~UNDO_scope();
    UNDO_scope(const UNDO_scope&) = delete;
    void keep() { m_keep = true; }

  private:
    UNDO_mark_t m_mark;
    bool m_keep = false;
};

// Runs `body`, and rolls back when it raises. What it raised is answered: code 0 when that was nothing.
template <class F> KYR::Error::Cause UNDO_attempt(std::string name, F&& body) {
    UNDO_scope scope(std::move(name));
    try {
        body();
        scope.keep();
        return {};
    } catch (...) { return KYR::Error::InFlight(); }
}

// For functions that answer with a code: a code other than 0 and an exception both roll back.
template <class F> int UNDO_protect(std::string name, F&& body) {
    UNDO_scope scope(std::move(name));
    int code;
    try {
        code = body();
    } catch (...) { code = ERROR_acknowledge(); }
    if (code == 0) scope.keep();
    return code;
}
