// New parts, and part files: saving, loading and closing.
#include "host/om/part_file.h"
#include "host/om/database.h"
#include "host/om/part_image.h"
#include "host/om/saving.h"
#include "host/om/sealed.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include <algorithm>

using namespace KYR::OM;

namespace {
// Raises instead of returning null, so some callers use it purely as a check before they change
// anything.
Part& loaded_part(tag_t part) {
    Part* p = Store::get().loaded_part(part);
    if (!p) ERROR_raise(Fault::no_part);
    return *p;
}
// The entry of a new part, or of one that gets another identity.
std::uint32_t claim_uid(const std::string& uid) {
    Store& s = Store::get();
    const std::uint32_t entry = s.part_of_uid(uid.empty() ? new_uid() : uid);
    // An entry with a tag belongs to a loaded part, so a uid already in use is silently replaced
    // by a new one. Whoever needs the result has to read it back from the entry.
    return s.parts[entry].tag ? s.part_of_uid(new_uid()) : entry;
}
// Gives those that the file did not know yet.
std::vector<tag_t> note_stored(const std::vector<tag_t>& objects) {
    std::vector<tag_t> added;
    for (const tag_t t : objects)
        if (!std::exchange(Store::get().slots[t].stored, true)) added.push_back(t);
    return added;
}
} // namespace

void OM_set_body_codec(OM_body_codec* c) { Store::get().codec = c; }

void OM_new_part(Object& part, std::string uid) {
    Store& s = Store::get();
    const tag_t tag = part.ask_tag();
    Store::place(part, tag, 0);
    // Slot and entry point at each other: the slot holds the index of the entry, the entry holds
    // the tag of the part.
    s.slots[tag].part = claim_uid(uid);
    s.parts[s.slots[tag].part].tag = tag;
    s.draw_number(part);
}

std::string OM_ask_part_uid(tag_t part) { return loaded_part(part).uid; }
bool OM_is_part_modified(tag_t part) { return Store::is_modified(loaded_part(part)); }
void OM_set_part_modified(tag_t part, bool modified) {
    loaded_part(part).modified = modified;
    loaded_part(part).fresh.clear();
}
void OM_set_part_uid(tag_t part, std::string uid) {
    loaded_part(part);
    Store& s = Store::get();
    // The names move with the part; nothing refers to the old ones but files on the disk.
    const std::uint32_t old = s.slots[part].part, entry = claim_uid(uid);
    // The part keeps its entry index, so the slots need no change. With "A" in entry 3 and "B"
    // claimed in entry 7, entry 3 ends as "B" and 7 as "A", and by_uid has to follow for both.
    std::swap(s.parts[old].uid, s.parts[entry].uid);
    s.by_uid[s.parts[old].uid] = old;
    s.by_uid[s.parts[entry].uid] = entry;
    std::swap(s.parts[old].originals, s.parts[entry].originals);
}

std::string OM_ask_uid_in_file(const std::filesystem::path& path) {
    Database db(unsealed(read_part_file(path)));
    Statement head(db, "SELECT uid FROM part");
    return head.next() ? head.text(0) : "";
}
void OM_part_from_original(tag_t part) {
    OM_set_part_uid(part, {});
    Store& s = Store::get();
    // Under its new identity no file holds these objects yet, so the next save counts all of them
    // as newly stored.
    for (const Object* o : s.in_part(part)) s.slots[o->ask_tag()].stored = false;
}

bool OM_was_file_changed(tag_t part, const std::filesystem::path& path) {
    const auto& seals = loaded_part(part).seals;
    const auto known = seals.find(path.string());
    // A path without a recorded seal counts as unchanged, and so does a file whose end cannot be
    // had now, since the known seal then stands in for it.
    return known != seals.end() && end_of_file(path).value_or(known->second) != known->second;
}
bool OM_knows_file(tag_t part, const std::filesystem::path& path) {
    const auto& seals = loaded_part(part).seals;
    const auto known = seals.find(path.string());
    // An empty seal was left by OM_expect_file for a path where it found no end of a file.
    return known != seals.end() && !known->second.empty();
}
void OM_expect_file(tag_t part, const std::filesystem::path& path) {
    // An entry that exists already is kept. An empty seal makes any file that turns up there later
    // count as changed, so that saving over it is refused.
    loaded_part(part).seals.try_emplace(path.string(), end_of_file(path).value_or(""));
}
void OM_check_replaceable(const std::filesystem::path& path, tag_t part) {
    const auto refuse = [&](const char* why) {
        ERROR_raise(Fault::file_unusable, "File " + path.string() + " is not replaced: " + why);
    };
    if (part && OM_was_file_changed(part, path)) refuse("another program has written it meanwhile");
    // Where there is no end to read, nothing stands in the way and the path passes.
    if (const auto end = end_of_file(path); end && !is_seal(*end)) refuse("it is no part");
}

void OM_save::add(tag_t part, const std::filesystem::path& path, const std::function<void(tag_t)>& save_first) {
    loaded_part(part);
    OM_check_replaceable(path, part); // before other files are written for its sake
    UPDATE_sweep_condemned();
    const PartImage image = write_image(part);
    // The callback may save those parts through this same object; their files are then written
    // before this one.
    for (const tag_t other : image.parts_to_save) save_first(other);
    const std::string seal = m_files.write(image.database, path);
    // Has to be asked before the flag is cleared, because the destructor restores it from this
    // answer.
    const bool was_modified = OM_is_part_modified(part);
    OM_set_part_modified(part, false);
    ++loaded_part(part).saves;
    m_saved.push_back({part, path.string(), seal, was_modified, note_stored(image.objects)});
}
void OM_save::put_in_place() {
    m_files.put_in_place([this] {
        // Checked a second time, since a file may have changed after add() looked at it. When this
        // raises, m_saved stays filled and the destructor takes the marks back.
        for (const Saved& s : m_saved) OM_check_replaceable(s.file, s.part);
    });
    for (const Saved& s : m_saved) loaded_part(s.part).seals[s.file] = s.seal;
    // With the list empty the destructor has nothing left to take back.
    m_saved.clear();
}
OM_save::~OM_save() {
    for (const Saved& s : m_saved) {
        // The part may have been closed since add(), which is no error here, so the lookup must
        // not raise.
        if (Part* p = Store::get().loaded_part(s.part); p && s.was_modified) p->modified = true;
        for (const tag_t t : s.newly_stored) Store::get().slots[t].stored = false;
    }
}
std::vector<tag_t> OM_save_part(tag_t part, const std::filesystem::path& path) {
    std::vector<tag_t> others;
    OM_save save(path);
    // Other parts are only collected, not written; the caller gets their tags and decides.
    save.add(part, path, [&](tag_t other) { others.push_back(other); });
    save.put_in_place();
    return others;
}

bool OM_are_taken_for_originals(const std::vector<tag_t>& beside) {
    // True as soon as one uid leads to another entry than by_uid names, such as entry 5 here and
    // entry 2 there.
    return std::ranges::any_of(uids_of(beside),
                               [](const auto& u) { return Store::get().by_uid.at(u.first) != u.second; });
}
tag_t OM_load_part(const std::filesystem::path& path, const std::vector<tag_t>& beside) {
    const UNDO_pause_scope loading_is_no_change;
    // A path that does not exist passes this test and is left to the reading below.
    if (std::error_code e;
        std::filesystem::exists(path, e) && !std::filesystem::is_regular_file(path, e)) // a pipe might never end
        ERROR_raise(Fault::file_unusable, "Part file " + path.string() + " cannot be opened: it is no file");
    std::string file = read_part_file(path);
    try {
        // Taken before the next line moves the contents away.
        const std::string seal = end_of(file);
        const tag_t part = read_image(unsealed(std::move(file)), path, beside);
        loaded_part(part).seals = {{path.string(), seal}};
        return part;
    } catch (const KYR::Error::Exception& e) {
        // Keeps the error code and puts the path in front of the message.
        ERROR_raise(e.askCode(), "Part file " + path.string() + " cannot be opened: " + e.what());
    }
}

namespace {
template <class F> void each_body(Object& o, const F& f) {
    // A reference may name any entity of a body, so the codec is asked for the body it lies in.
    // The same body can come up several times, and a codec must be set.
    Store::each_reference(o, [&](std::uint32_t& e, Reference k) {
        if (k != Reference::kernel || !e) return;
        if (const auto at = Store::get().codec->place_of(BV_ENTITY_t{e}); at.body != BV_ENTITY_null) f(at.body);
    });
}

// Bodies of closed parts. One that another part shows stays, which all objects have to be asked for: with many of them
// that waits until a good share has gone.
struct LeftBodies {
    std::set<BV_ENTITY_t> bodies;
    std::size_t gone = 0; // objects, since they were last asked

    void discard_in_time() {
        const auto& slots = Store::get().slots;
        // Up to 2000 slots the search runs at once. With 10000 slots it waits until 1000 objects
        // have gone, as 2000 + 8 * 1000 reaches 10000.
        if (bodies.empty() || slots.size() > 2000 + 8 * gone) return;
        // What a remaining object still shows drops out of the set; it is collected again when the
        // part of that object closes.
        for (const auto& s : slots)
            if (s.object) each_body(*s.object, [&](BV_ENTITY_t b) { bodies.erase(b); });
        for (const BV_ENTITY_t b : std::exchange(bodies, {})) Store::get().codec->discard(b);
        gone = 0;
    }
};
} // namespace

void OM_close_part(tag_t part) {
    Part& entry = loaded_part(part);
    UNDO_forget_all();
    Store& store = Store::get();
    // Kept between calls, since bodies may wait for a later close, and never destroyed, so nothing
    // runs for it at program end.
    static LeftBodies& left = *new LeftBodies;
    for (Object* o : store.in_part(part)) {
        if (Store::get().codec) each_body(*o, [&](BV_ENTITY_t b) { left.bodies.insert(b); });
        UPDATE_unlog_object(o->ask_tag());
        if (o->ask_class().kind & handle) store.draw_number(*o); // another part may have picked it
    }
    // A second pass, so that bodies are collected and numbers drawn while all objects of the part
    // still exist.
    for (Object* o : store.in_part(part)) {
        Store::Slot& slot = store.slots[o->ask_tag()];
        slot.stored = false; // until a file is loaded that has it
        store.note_gone(o->ask_tag());
        slot.object.reset();
        ++left.gone;
    }
    // The entry itself stays with its uid, and without a tag claim_uid can hand it out again.
    entry.tag = 0;
    // Comes after the objects are gone, or they would still count as users of their bodies.
    left.discard_in_time();
}
