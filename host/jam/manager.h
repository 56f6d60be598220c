// The automation manager: classes by name, recorded calls from C++, the journal, and what a new builder is given.
#pragma once
#include "host/jam/class.h"
#include <functional>
#include <iosfwd>

namespace KYR::JAM {
Class* find_class(std::string_view name);          // null: no loaded library has it
std::vector<Class*> all_classes();                 // by name
Class* class_of(tag_t, const char* declared = ""); // by the object's own word, else the declared one; may be null
bool is_a(const Class*, std::string_view cls);     // the class, one above it, or an interface of theirs

// ---- calls --------------------------------------------------------------------------------------------------------

// Calls a member as a script would, by its script name; the call is recorded. Gives the last output; a code other than
// 0 is raised. To call without a record, call the C++ function itself.
Value journalled(std::string_view cls, const Value& self, std::string_view script_name, Values args = {});
bool JAM_is_in_ja_call(); // a recorded call is running

// ---- the journal --------------------------------------------------------------------------------------------------

// Writes every recorded call as a line of JavaScript, until stopped. The text runs again as it stands.
void journal_start(std::ostream&);
void journal_stop();
class JournalPauser { // calls are still run, but not written; pauses nest
  public:
    JournalPauser() = default;
    ~JournalPauser() { ReleasePause(); }
    JournalPauser(const JournalPauser&) = delete;
    void Pause();
    void ReleasePause();

  private:
    bool m_paused = false;
};

// ---- new builders -------------------------------------------------------------------------------------------------

// What the manager asks of a builder whose class file says INITIALISED or DEFAULTS. Derive from it after the object.
struct Initialisable {
    virtual bool needs_defaults() const { return true; } // false for one that edits: its values come from the feature
    virtual void SetInitializing(bool) {}

  protected:
    ~Initialisable() = default;
};
// After each method Create…, New… or Edit… that gives a builder; for builders made in another way nobody does it.
void initialise(tag_t builder, bool defaults);
// "FirstLeg.Value" = "6.25": through the getters to the last name, which is set. Recorded unless paused.
void JAM_set_named_attribute_value(tag_t, std::string_view path, const std::string& text);

// A list object that tells scripts what it holds: it answers `list` as its journal class from then on, and refuses
// objects that are not of the class `element`.
struct TypedList {
    virtual void SetListClass(const std::string& list, const std::string& element) = 0;

  protected:
    ~TypedList() = default;
};

// ---- for tests ----------------------------------------------------------------------------------------------------

extern std::function<void(const std::string& step)> observer; // sees how each call is recorded
extern std::function<bool(int code)> JAM_had_exception;       // true: the error leaves the wrapper; unset: never
} // namespace KYR::JAM
