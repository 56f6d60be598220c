// The table of open parts, their files and units.
#include "host/part/part.h"
#include "host/om/saving.h"
#include "host/om/undo.h"
#include "host/part/context.h"
#include "host/part/loading.h"
#include "host/part/occurrence.h"
#include "host/part/refset.h"
#include "host/part/tree.h"
#include "host/part/unit.h"
#include "host/system/callback.h"
#include "host/system/error.h"
#include "host/system/files.h"
#include "host/system/numbers.h"
#include "host/system/utf8.h"
#include <algorithm>
#include <cstring>

using namespace KYR;
namespace fs = std::filesystem;

// Keeps the table of open parts and takes them through creating, loading, saving and closing;
// conversions of units and the layers of a part follow at the end. A file name is made absolute
// and looked up in the table before anything is read, so that an open file is not read twice.
// Loading enters the part first, then loads its components, then brings the occurrence trees up to
// date and calls the listeners. Saving walks from a part to what it refers to, gathers the files
// in one OM_save and puts them in place together at the end. The table may still hold tags of
// parts that are gone, so look-ups check that the object exists.
OM_REGISTER(KYR::PART_part, 0, 0, "host", 1)

// ---- the table of open parts ------------------------------------------------------------------------------------

namespace KYR {
struct PartTable {
    std::map<fs::path, tag_t> by_file; // closed ones stay: their tag is the same when they are loaded again
    std::vector<tag_t> open;
    std::map<tag_t, std::string> unloadable; // with the reason
    std::map<tag_t, OM::Set> saved_with;     // by the part for whose sake they were changed
    bool loading_components = false;

    // The table is not destroyed at the end of the run, so static objects that go down then can
    // still reach it.
    static PartTable& get() {
        static PartTable& t = *new PartTable;
        return t;
    }
    // A copy, because save loops over it while it saves further parts and calls listeners, which
    // may add to the table.
    OM::Set changed_for(tag_t part) const {
        const auto others = saved_with.find(part);
        return others == saved_with.end() ? OM::Set() : others->second;
    }
    // Brings different spellings of a path to one key: /d/a/../b/x.prt becomes /d/b/x.prt, and
    // links are followed as far as the path exists. Where the file system gives an error, the path
    // is only tidied as text.
    static fs::path absolute(const fs::path& file) {
        if (file.empty()) ERROR_raise(Fault::file_unusable, "The name of the part file is missing");
        std::error_code unreachable;
        fs::path p = fs::weakly_canonical(fs::absolute(file), unreachable);
        return unreachable ? fs::absolute(file).lexically_normal() : p;
    }
    void enter(PART_part& p, fs::path file) {
        // Takes the entry over from a closed part that had this file before. The path is moved
        // away only in the next step, after it has served as the key.
        by_file[file] = p.ask_tag();
        p.m_file = std::move(file);
        open.push_back(p.ask_tag());
        unloadable.erase(p.ask_tag());
    }
    // The caller needs the old name to convert the components' file names and to go back after a
    // failure. The list of open parts holds tags and is not affected.
    fs::path rename(PART_part& p, fs::path file) { // the old name
        by_file.erase(p.m_file);
        by_file[file] = p.ask_tag();
        return std::exchange(p.m_file, std::move(file));
    }
    PART_part* find(const fs::path& file) const {
        const auto i = by_file.find(file);
        PART_part* const p = i == by_file.end() ? nullptr : OM::find_as<PART_part>(i->second);
        // The entry alone proves little: its tag may belong to a closed part, or to one that is
        // now open from another file. Only a part that itself claims this file counts.
        return p && p->m_file == file ? p : nullptr; // a copy elsewhere may have taken the place of a closed part
    }
};
} // namespace KYR

static PART_part* find_part(tag_t t) { return OM::find_as<PART_part>(t); }
PART_part& PART_ask(tag_t t) {
    PART_part* p = find_part(t);
    if (!p) ERROR_raise(Fault::no_part);
    return *p;
}

const int PART_SAVE_REASON = CALLBACK_add_reason("PART_SAVE");
const int PART_LOADED_REASON = CALLBACK_add_reason("PART_LOADED");
const int PART_IMPORTED_REASON = CALLBACK_add_reason("PART_IMPORTED");

tag_t PART_create(const fs::path& file, int units, PART_kind kind, const OM::Class& c) {
    PartTable& table = PartTable::get();
    const fs::path path = PartTable::absolute(file);
    // Both are asked, since a part that was created but not saved yet has a name and no file.
    if (table.find(path) || OM::is_there(path))
        ERROR_raise(Fault::file_exists,
                    "There is a part " + path.string() + " already: remove it first, or choose another name");
    auto* part = static_cast<PART_part*>(OM::create(c));
    part->InitCreate(units, kind);
    // Notes the state of the place before the part is used: a file that another program puts there
    // later is not what the part expects to replace.
    OM_expect_file(part->ask_tag(), path);
    table.enter(*part, path);
    OccurrenceTrees::get().changed(part->ask_tag());
    return part->ask_tag();
}

// Designs that were welded in separate copies give their welds the same file names.
static tag_t load_component(const fs::path& file, const OCC_instance& component, bool is_open) {
    const tag_t part = PART_load(file);
    const PART_part& p = PART_ask(part);
    // An ordinary part may be exchanged for another under the same file name, and the component
    // takes it. For a design feature or control element with another tag than the component knows,
    // this raises; load_components catches it, and the component stays without its part.
    if (!is_open && part != component.ask_child() && (p.IsDesignFeature() || p.IsDesignControlElement()))
        ERROR_raise(Fault::file_unusable, "another weld, of a copy of the design, has taken the place of its file");
    return part;
}
// A component whose file is missing or damaged stays without its part. Where a copy of that file is open from another
// folder, the component still gets its own.
static void load_components(PartTable& table, PART_part& parent) {
    const UNDO_pause_scope loading_is_no_change;
    const struct Scope {
        bool& loading;
        // The former value is put back, not false: components load their own components in turn,
        // and only the outermost call may end the state. The destructor does so after an exception
        // too.
        bool was = std::exchange(loading, true);
        ~Scope() { loading = was; }
    } scope{table.loading_components};
    const fs::path folder = parent.ask_file().parent_path();
    for (OCC_instance* i : parent.instances()) {
        if (!i) continue;
        fs::path file = folder / i->ask_file();
        // A second try beside the parent: when ../b/x.prt is missing, x.prt in the parent's own
        // folder is taken.
        if (!fs::exists(file)) file = folder / file.filename();
        file = PartTable::absolute(file);
        const PART_part* const open = find_part(i->ask_child());
        // Nothing to do when the open part is from this very file, or when there is no such file
        // to exchange it for.
        if (open && (open->ask_file() == file || !fs::exists(file))) continue;
        // Leaves an entry that is there already as it is. PART_ensure_this_part_fully_loaded finds
        // the file by this tag later, and a successful load overwrites the entry.
        if (!open) table.by_file.try_emplace(file, i->ask_child()); // where to look for it later
        try {
            i->set_child(load_component(file, *i, open));
        } catch (const Error::Exception& e) {
            // An empty reason stands for a missing file. The entry itself still marks the part as
            // unloadable.
            if (!open) table.unloadable[i->ask_child()] = fs::exists(file) ? e.what() : "";
            ERROR_log("Component " + i->GetUserName() + " of " + parent.ask_file().string() +
                      " is not loaded: " + e.what());
        }
    }
}
bool PART_is_loading_components() { return PartTable::get().loading_components; }

// It is a part of its own, as after a save under that name. A renamed file and one in a copied folder stay what they
// were, and so does a design in several files, which know each other.
bool PART_part::IsCopyBesideOriginal() const {
    const fs::path original = m_file.parent_path() / m_savedAs;
    std::error_code unreachable;
    // With bolt.prt copied to bolt2.prt beside it, the stored name is bolt.prt and that file
    // exists, so the two identities are compared. After a mere renaming bolt.prt is gone; in a
    // copied folder the stored name leads to the part's own file. Both end here.
    if (m_savedAs.empty() || original == m_file || !fs::is_regular_file(original, unreachable)) return false;
    try {
        return OM_ask_uid_in_file(original) == OM_ask_part_uid(ask_tag());
    } catch (...) {
        // An original that cannot be read counts as none, and the part is loaded as it is.
        ERROR_acknowledge();
        return false;
    }
}

static PART_part& read(const fs::path& path, const std::vector<tag_t>& beside, bool as_another) {
    const tag_t tag = OM_load_part(path, beside);
    PART_part* part = find_part(tag);
    if (!part) {
        OM_close_part(tag);
        ERROR_raise(Fault::damaged_part_file, path.string() + " holds something else than a part");
    }
    PartTable& table = PartTable::get();
    // Must come before the components are loaded: their file names are relative to this path, and
    // a file below that leads back to this one then finds it open instead of reading it without
    // end.
    table.enter(*part, path);
    if (part->ask_kind() == PART_kind::ordinary && (as_another || part->IsCopyBesideOriginal()))
        OM_part_from_original(tag);
    load_components(table, *part);
    return *part;
}
// The set is the result and also the guard: a part that is in it already is not entered again, so
// each is walked through once.
static void add_parts_below(const PART_part& part, OM::Set& below) {
    for (const OCC_instance* i : part.instances())
        if (const PART_part* child = i ? find_part(i->ask_child()) : nullptr; child && below.insert(i->ask_child()))
            add_parts_below(*child, below);
}

// Components are read one after the other. When another program has saved them meanwhile, all are read anew, so that no
// one sees two states at once.
static PART_part& read_whole(const fs::path& path, bool as_another) {
    const PartTable& table = PartTable::get();
    const std::vector<tag_t> before = table.open;
    for (int most = 20;; --most) {
        PART_part& part = read(path, {}, as_another);
        // A component that is being loaded returns at once, as the outermost call checks all files
        // together. With most going from 20 down to 0 there are at most 21 readings, and the last
        // is accepted without a check.
        if (table.loading_components || !most) return part; // who loads the assembly sees to it
        // Gathered in a list of its own, because PART_close takes entries out of the table's list.
        // Parts that were open before stay open.
        std::vector<tag_t> opened = those(table.open, [&](tag_t t) { return std::ranges::count(before, t) == 0; });
        if (std::ranges::none_of(opened, PART_is_modified_on_disk)) return part;
        for (const tag_t t : opened) PART_close(t);
    }
}

static tag_t load(const fs::path& file, bool as_another) {
    PartTable& table = PartTable::get();
    const fs::path path = PartTable::absolute(file);
    // An open part is returned as it is, also when it was asked for as another.
    if (const PART_part* open = table.find(path)) return open->ask_tag();
    std::error_code unreadable;
    if (!fs::exists(path, unreadable) || !OM::is_there(path))
        ERROR_raise(Fault::file_unusable, "There is no part file " + path.string());
    OccurrenceTrees::get(); // they give the file's references to occurrences their tags, also in the first part of a
                            // run
    PART_part* part = &read_whole(path, as_another);
    OM::Set below;
    add_parts_below(*part, below);
    const std::vector<tag_t> beside(below.begin(), below.end());
    if (OM_are_taken_for_originals(beside)) { // what it picked was looked for in other folders
        // Only the part itself is closed. Those below stay open and are handed to the second
        // reading as the ones to look in first.
        PART_close(part->ask_tag());
        part = &read(path, beside, as_another);
    }
    const tag_t tag = part->ask_tag();
    OccurrenceTrees::get().changed(tag);
    // The trees are renewed before the listeners are called, so that these find the occurrences of
    // the new part.
    OccurrenceTrees::get().refresh_all();
    CALLBACK_call_list(PART_LOADED_REASON, {{&tag, 1}});
    // Comes last: what loading the components or the listeners wrote into the part is not a change
    // that the user has to save.
    part->set_modified(false);
    return tag;
}

tag_t PART_load(const fs::path& file) { return load(file, false); }
tag_t PART_load_as_another(const fs::path& file) { return load(file, true); }

// What is made in a workset lies in its subsets and their design parts, not in the workset itself.
static bool has_unsaved_design(const PART_part& part) {
    // Goes down through design parts only. A changed ordinary part below does not count, since
    // saving the assembly is no reason to write it.
    return part.is_modified() || std::ranges::any_of(part.instances(), [](const OCC_instance* i) {
               const PART_part* child = i ? find_part(i->ask_child()) : nullptr;
               return child && child->ask_kind() != PART_kind::ordinary && has_unsaved_design(*child);
           });
}
// The parts that are being saved, each waiting for the next: parts may refer to each other.
struct Saving {
    const PART_part& part;
    const Saving* waiting;
    // Follows the chain up through the calls of save that are still running. When A saves B and B
    // refers to A, A is found here and not started again.
    bool includes(tag_t t) const { return part.ask_tag() == t || (waiting && waiting->includes(t)); }
};

// Of a subset that is opened alone: others may show the weld as well, and learn from its own file that it was deleted.
static std::vector<tag_t> lost_welds(const PART_part& part) {
    // Empty as soon as an open part uses the subset. Otherwise it lists parts that were components
    // of it, are still open and changed, have a file, and are used nowhere any more.
    if (!part.IsSubset() || !OCC_where_is_part_used(part.ask_tag()).empty()) return {};
    std::vector<tag_t> out;
    for (const tag_t t : PART_ask_former_components(part.ask_tag()))
        if (const PART_part* p = find_part(t); p && p->ask_kind() != PART_kind::ordinary && p->is_modified() &&
                                               OCC_where_is_part_used(t).empty() && fs::exists(p->ask_file()))
            out.push_back(t);
    return out;
}

// What is referred to is written before what refers to it: that decides which names a file knows.
static void save(PART_part& part, const Saving* waiting, OM_save& files) {
    const Saving saving{part, waiting};
    // Welds of a workset refer to plates above them, which were looked for in the other folder.
    if (part.ask_kind() != PART_kind::ordinary && OM_are_taken_for_originals({part.ask_tag()}))
        ERROR_raise(Fault::file_unusable, part.ask_file().string() +
                                              " is not saved: a design of the same name was opened before it from "
                                              "another folder, and its welds would lose their plates. Open it alone");
    // Before any other part is visited, so that a file that may not be replaced stops the work
    // early.
    OM_check_replaceable(part.ask_file(), part.ask_tag());
    for (OCC_instance* i : part.instances()) {
        PART_part* child = i ? find_part(i->ask_child()) : nullptr;
        if (!child) continue;
        const fs::path& file = child->ask_file();
        const bool has_file = files.writes(file) || (OM_knows_file(child->ask_tag(), file) && fs::exists(file));
        const bool has_news = child->ask_kind() != PART_kind::ordinary && has_unsaved_design(*child);
        // An ordinary child that has a file is passed over even with unsaved changes; a new one
        // without a file is written, and so is a design part with news in it or in the design
        // below it. A child that is waiting further up is left to that call.
        if (!saving.includes(child->ask_tag()) && (!has_file || has_news)) save(*child, &saving, files);
        i->set_child(child->ask_tag()); // either file may have another name by now
    }
    for (const tag_t left : lost_welds(part)) save(PART_ask(left), &saving, files);
    const tag_t t = part.ask_tag();
    for (const tag_t other : PartTable::get().changed_for(t))
        if (PART_part* p = find_part(other); p && p->is_modified() && !saving.includes(other)) save(*p, &saving, files);
    // Listeners may still change the part, and what they change goes into the file, as the part is
    // added only afterwards.
    CALLBACK_call_list(PART_SAVE_REASON, {{&t, 1}});
    part.RememberFile();
    // The function is handed the other parts that this one refers to, and saves them through the
    // same OM_save. A changed part does not fall under the exception: it is saved or its refusal
    // is raised.
    files.add(t, part.ask_file(), [&](tag_t other) { // such as a plate whose face was picked here
        PART_part& p = PART_ask(other);
        // Picks alone are no reason to fail, in a library or when another program was quicker: they are found again by
        // their geometry.
        const bool can_do_without =
            !p.is_modified() && (OM_was_file_changed(other, p.ask_file()) || IsWriteProtected(p.ask_file()));
        if (!saving.includes(other) && !can_do_without) save(p, &saving, files);
    });
}
static PART_set_aside_t set_aside_uncommitted = nullptr;
void PART_set_aside_while_saving(PART_set_aside_t f) { set_aside_uncommitted = f; }
void PART_save(tag_t t) {
    PART_part& part = PART_ask(t);
    // Held until the function is left, so that it is released only after the files are in place,
    // or when an exception ends the saving.
    const auto uncommitted = set_aside_uncommitted ? set_aside_uncommitted() : nullptr;
    OM_save files(part.ask_file());
    save(part, nullptr, files);
    // Reached only when all parts were added without an exception. After a failure the list of
    // parts to save along stays for the next attempt.
    files.put_in_place();
    PartTable::get().saved_with.erase(t);
}
void PART_save_with(tag_t t, tag_t other) {
    // Both parts have to be open, and this is found out before the table is touched.
    PART_ask(other);
    PartTable::get().saved_with[PART_ask(t).ask_tag()].insert(other);
}
bool PART_is_saved_with(tag_t t, tag_t other) { return PartTable::get().changed_for(t).contains(other); }

bool PART_is_modified_on_disk(tag_t part) { return OM_was_file_changed(part, PART_ask(part).ask_file()); }
void PART_expect_file(tag_t part, const fs::path& file) { OM_expect_file(part, PartTable::absolute(file)); }
void PART_save_as(tag_t t, const fs::path& path) {
    PART_part& part = PART_ask(t);
    const fs::path file = PartTable::absolute(path);
    if (file == part.ask_file()) return PART_save(t);
    // Two open parts cannot have one file name: the table would find only one of them.
    if (PART_ask_part_of_file(file)) ERROR_raise(206, "Part file " + file.string() + " is open; it cannot be replaced");
    const std::string uid = OM_ask_part_uid(t);
    // The new name must be in the part before the components move, since they work out their file
    // names from the parent's present folder.
    const fs::path old = PartTable::get().rename(part, file);
    const auto move_components = [&](const fs::path& from) { // also those that are not loaded
        for (OCC_instance* i : part.instances())
            if (i) i->parent_moved(from.parent_path());
    };
    OM_set_part_uid(t, {});
    try {
        move_components(old);
        PART_save(t);
    } catch (...) {
        OM_set_part_uid(t, uid);
        PartTable::get().rename(part, old);
        // The same conversion backwards, after the old name is back. Going from /a to /b turned
        // x.prt into ../a/x.prt; from /b to /a it becomes x.prt again.
        move_components(file);
        throw;
    }
    for (const tag_t user : OCC_where_is_part_used(t)) PART_set_modified(user); // their files name the old one
}

void PART_close(tag_t t) {
    PART_ask(t);
    // The context leaves the part while it still exists. A closed root leaves no root at all; a
    // closed work part hands the work over to the root.
    if (CONTEXT_ask_root_part() == t)
        CONTEXT_set_root_part_quiet(0);
    else if (CONTEXT_ask_work_part() == t)
        CONTEXT_set_work_part_quiet(CONTEXT_ask_root_part());
    PartTable& table = PartTable::get();
    OM_close_part(t);
    std::erase(table.open, t);
    table.saved_with.erase(t);
    // The part is gone by now, so listeners can use the tag only to drop what they keep under it.
    // The table keeps the file name, by which a later load finds the same tag.
    CALLBACK_call_list(PART_closed_reason(), {{&t, 1}});
    OccurrenceTrees::get().changed(t);
    OccurrenceTrees::get().refresh_all();
}

std::vector<tag_t> PART_ask_all_loaded() {
    std::vector<tag_t> open = PartTable::get().open;
    std::erase_if(open, [](tag_t t) { return !find_part(t); }); // its creation was undone
    return open;
}
tag_t PART_ask_part_of_file(const fs::path& file) {
    const PART_part* p = PartTable::get().find(PartTable::absolute(file));
    return p ? p->ask_tag() : 0;
}

std::string PART_file_name_for(std::string_view text) {
    constexpr std::string_view refused = "/\\:*?\"<>|";
    constexpr std::size_t longest = 120; // bytes; what callers append must fit too
    std::string name;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t start = at;
        const char32_t c = Utf8::next(text, at);
        // Counts the bytes of the whole character before it is taken, so a long name ends between
        // two characters and not within one.
        if (name.size() + at - start > longest) break;
        const bool control = c < ' ' || (c >= 127 && c < 160) || c == Utf8::invalid;
        name += control || (c < 127 && refused.find(static_cast<char>(c)) != refused.npos)
                    ? "_"
                    : text.substr(start, at - start);
    }
    // Trimmed after the cut, which may have left a blank or a dot at the end. " ..a/b. " becomes
    // "a_b", and a text of nothing but blanks and dots becomes "unnamed".
    const auto first = name.find_first_not_of(" ."), last = name.find_last_not_of(" ."); // ".." and hidden files
    return first == name.npos ? "unnamed" : name.substr(first, last - first + 1);
}

fs::path PART_free_file(const fs::path& folder, std::string_view text, int n) {
    const std::string name = PART_file_name_for(text);
    for (;; ++n) {
        // The number shows from 2 on: Plate.prt, Plate_2.prt, Plate_3.prt. The name is not
        // reserved, so the same call gives it again until a part or a file has taken it.
        fs::path file = folder / (name + (n > 1 ? "_" + std::to_string(n) : "") + ".prt");
        if (!PART_ask_part_of_file(file) && !OM::is_there(file)) return file;
    }
}

// ---- loading what is still missing ------------------------------------------------------------------------------

bool PART_is_unloadable(tag_t part) { return PartTable::get().unloadable.contains(part); }
// Empty for a missing file as well as for a part that is not listed; PART_is_unloadable tells the
// two apart.
std::string PART_why_unloadable(tag_t part) {
    const auto& all = PartTable::get().unloadable;
    return all.contains(part) ? all.at(part) : "";
}
bool PART_partially_loaded(tag_t part) { return !find_part(part); }

PART_load_status PART_ensure_this_part_fully_loaded(tag_t t) {
    if (find_part(t)) return PART_load_status::loaded;
    try {
        // Searches by tag, which the table is not sorted by, and returns at the first match. The
        // file may meanwhile hold another part; that one is then open, but the part asked for
        // still counts as not loaded.
        for (const auto& [file, tag] : PartTable::get().by_file)
            if (tag == t) return PART_load(file) == t ? PART_load_status::loaded : PART_load_status::not_loaded;
    } catch (...) { ERROR_acknowledge(); }
    return PART_load_status::not_loaded;
}
// Goes on after a failure, so that every part that can be loaded is.
PART_load_status PART_ensure_parts_fully_loaded(std::span<const tag_t> parts) {
    PART_load_status worst = PART_load_status::loaded;
    for (const tag_t t : parts)
        if (PART_ensure_this_part_fully_loaded(t) == PART_load_status::not_loaded) worst = PART_load_status::not_loaded;
    return worst;
}

// ---- questions --------------------------------------------------------------------------------------------------

tag_t PART_ask_part_of_object(tag_t t) {
    const OM::Object* o = OM::find(t);
    if (!o) return 0;
    // An entity occurrence leads to its part occurrence, and that to the root. An occurrence
    // therefore belongs to the assembly that shows it, not to the part of its prototype.
    if (OM::is_a(*o, EntityOccurrence::ThisClass()))
        o = &static_cast<const EntityOccurrence*>(o)->ask_part_occurrence();
    if (OM::is_a(*o, PartOccurrence::ThisClass())) return static_cast<const PartOccurrence*>(o)->ask_root().ask_part();
    return o->ask_part();
}
int PART_ask_units(tag_t t) { return PART_ask(t).ask_units(); }
PART_scale PART_ask_bv_scale_factors(tag_t t) {
    // The first factor leads from the part's units to metres, the second back.
    return PART_ask_units(t) == 0 ? PART_scale{0.001, 1000} : PART_scale{0.0254, 1 / 0.0254};
}
PART_scale scale_of(tag_t t) { return PART_ask_bv_scale_factors(PART_ask_part_of_object(t)); }
double PART_millimetres_per_unit(tag_t t) { return PART_ask_units(t) == 0 ? 1 : 25.4; }
double PART_convert_length(double length, tag_t from, tag_t to) {
    return length * PART_millimetres_per_unit(from) / PART_millimetres_per_unit(to);
}
std::optional<double> PART_read_length(std::string_view text, tag_t part) {
    text = STR_trim(text);
    const double own = PART_millimetres_per_unit(part);
    for (const auto& [unit, millimetres] :
         {std::pair("mm", 1.0), {"inches", 25.4}, {"inch", 25.4}, {"in", 25.4}, {"\"", 25.4}})
        if (text.ends_with(unit)) {
            // "2in" in a millimetre part gives 50.8, "50.8mm" in an inch part gives 2. When the
            // unit is the part's own, the number is returned as read, without rounding by a
            // multiplication and division. Without a unit the number counts in the part's units.
            const auto told = WrittenNumber(text.substr(0, text.size() - std::strlen(unit)));
            return told && millimetres != own ? std::optional(*told * millimetres / own) : told;
        }
    return WrittenNumber(text);
}
std::string PART_ask_filename_of_part(tag_t t) {
    if (OCC_is_part_occurrence(t)) t = OCC_ask_prototype_of_occ(t);
    const PART_part* p = find_part(t);
    return p ? p->ask_file().string() : "";
}
std::string PART_name_for_display(tag_t t, int /*mode*/) {
    return fs::path(PART_ask_filename_of_part(t)).stem().string();
}
void PART_set_modified(tag_t t) { PART_ask(t).set_modified(true); }
CM_part* PART_ask_cm_part_of_part(tag_t t) { return find_part(t); }

int UNIT_ask_dimension(int unit) {
    return unit == UNIT_none ? 0 : unit == UNIT_cubic_millimetre || unit == UNIT_cubic_inch ? 3 : 1;
}
int UNIT_get_default_unit_type(tag_t part) { return UNIT_get_unit_type_of(part, 1); }
int UNIT_get_unit_type_of(tag_t part, int dimension) {
    const bool inches = PART_ask_units(part) != 0;
    if (!dimension) return UNIT_none;
    // Any dimension other than 0 and 3 gets the unit of length.
    return dimension == 3 ? (inches ? UNIT_cubic_inch : UNIT_cubic_millimetre) : (inches ? UNIT_inch : UNIT_millimetre);
}
// The base is the millimetre, with the factor raised to the dimension: 2 cubic inches are 2 *
// 16387.064 = 32774.128.
double UNIT_to_base(int unit, double value) {
    const bool inches = unit == UNIT_inch || unit == UNIT_cubic_inch;
    return inches ? value * std::pow(25.4, UNIT_ask_dimension(unit)) : value;
}
double KYR::Part::Unit::ConvertFromBaseType(tag_t part, int unit, double value) {
    return value / std::pow(PART_millimetres_per_unit(part), UNIT_ask_dimension(unit));
}

// ---- the part itself --------------------------------------------------------------------------------------------

void PART_part::InitCreate(int units, PART_kind kind) {
    OM_new_part(*this);
    set(m_units, units);
    set(m_kind, kind);
    // A new part exists only in memory, and has to count as unsaved although nothing was drawn in
    // it.
    set_modified(true);
}
void PART_part::add_instance(OCC_instance& i) {
    set_at(m_instances, m_instances.size(), OM::Owned<OCC_instance>(&i));
    // Told after the component is in the list, so that the trees find it there.
    OccurrenceTrees::get().changed(ask_tag(), i.ask_tag());
}
void PART_part::add_reference_set(ReferenceSet& s) {
    set_at(m_referenceSets, m_referenceSets.size(), OM::Owned<ReferenceSet>(&s));
}

int PART_part::ask_layer_state(int layer) const {
    if (layer == m_workLayer) return LAYER_WORK;
    // The list is flat, layer and state in turn, and the bound keeps i + 1 within it. A layer that
    // is not listed is selectable.
    for (std::size_t i = 0; i + 1 < m_layerStates.size(); i += 2)
        if (m_layerStates[i] == layer) return m_layerStates[i + 1];
    return LAYER_SELECTABLE;
}
void PART_part::set_layer_state(int layer, int state) {
    // The work layer has a field of its own and its pair in the list is left alone: when another
    // layer takes over, the former one is back in the state listed for it, or selectable.
    if (state == LAYER_WORK) {
        set(m_workLayer, layer);
        return;
    }
    if (layer == m_workLayer) return; // always usable
    // The list is changed in place below and not through set, so the part has to be logged by
    // hand, and before the change.
    log();
    for (std::size_t i = 0; i + 1 < m_layerStates.size(); i += 2)
        if (m_layerStates[i] == layer) {
            m_layerStates[i + 1] = state;
            return;
        }
    m_layerStates.insert(m_layerStates.end(), {layer, state});
}
