// Runs a script on a part, and saves what it made.
#include "app/commands.h"
#include "app/console.h"
#include "app/interrupt.h"
#include "app/made_again.h"
#include "host/annotation/preferences.h"
#include "host/builder/command.h"
#include "host/feature/notes.h"
#include "host/om/saving.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "host/part/loading.h"
#include "host/part/occurrence.h"
#include "host/system/defaults.h"
#include "host/system/files.h"
#include "host/system/ranges.h"
#include "host/system/text.h"
#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <fstream>
#include <map>
#include <optional>
#include <set>
#include <sstream>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {
// A journal begins with the settings of its site, without which the same calls would make other welds.
constexpr std::string_view setting = "//= ";

class Journal { // written when the script has ended, also when it failed: it tells how far it came
  public:
    explicit Journal(fs::path file) : m_file(std::move(file)) {
        if (m_file.empty()) return;
        if (CFI_check_output_filespec(m_file))
            ERROR_raise(Fault::file_unusable, "The journal " + m_file.string() + " cannot be written");
        CheckHoldsText(m_file);
        m_written = AskTimeOfWriting();
        std::istringstream settings(PMAN_ask_lines_of_site() + StandardOfPart());
        for (std::string line; std::getline(settings, line);) m_text << setting << line << '\n';
        KYR::JAM::journal_start(m_text);
    }
    void write() {
        if (m_file.empty()) return;
        KYR::JAM::journal_stop();
        WriteFile(m_file, m_text.str(), [this] {
            CheckHoldsText(m_file);
            if (AskTimeOfWriting() != m_written) // such as by another program, whose part it tells of
                ERROR_raise(Fault::file_unusable,
                            "The journal " + m_file.string() + " is not replaced: it was written meanwhile");
        });
    }

  private:
    static std::string StandardOfPart() { // another part may have none of its own
        const int standard = ANN_WELD_standard_of_name(ANN_WELD_ask_standard(CONTEXT_ask_root_part()));
        const std::string name = standard ? ANN_WELD_standards.at(static_cast<std::size_t>(standard) - 1) : "";
        return name.empty() || name == STR_make_uc(PMAN_ask_string("Annotation_WeldStandard"))
                   ? ""
                   : "Annotation_WeldStandard = " + name;
    }
    std::optional<fs::file_time_type> AskTimeOfWriting() const {
        std::error_code missing;
        const auto time = fs::last_write_time(m_file, missing);
        return missing ? std::nullopt : std::optional(time);
    }

    fs::path m_file;
    std::optional<fs::file_time_type> m_written;
    std::ostringstream m_text;
};

// Without a component the script welds what is left, and the user has to know.
class MissingComponents {
  public:
    void tell_new_ones() {
        std::map<std::pair<std::string, std::string>, std::set<fs::path>> missing; // by their part and the reason
        for (const tag_t p : PART_ask_all_loaded())
            for (const KYR::OCC_instance* i : PART_ask(p).instances())
                if (i && !KYR::OM::find(i->ask_child()) && m_told.insert(i->ask_tag()))
                    missing[{PART_ask_filename_of_part(p), PART_why_unloadable(i->ask_child())}].insert(i->ask_file());
        for (const auto& [from, files] : missing) {
            std::vector<std::string> names; // of hundreds of welds, perhaps
            for (const fs::path& file : files) names.push_back(file.parent_path() / file.stem());
            tell(from.first + ": component " + (files.size() == 1 ? files.begin()->string() : STR_join_ranges(names)) +
                 " cannot be loaded" + (from.second.empty() ? "" : ": " + from.second));
        }
    }

  private:
    KYR::OM::Set m_told;
};

// The part of a weld, or of a row of them, that was deleted from a workset.
bool has_left_design(tag_t part) {
    const KYR::PART_part& p = PART_ask(part);
    return (p.IsDesignFeature() || p.IsDesignControlElement()) &&
           OCC_ask_part_occs_in_part(CONTEXT_ask_root_part(), part).empty();
}

// The subsets of a workset, the parts of its welds, and what was changed for the sake of any part.
bool is_saved_with(tag_t workset, tag_t part) {
    return PART_is_saved_with(workset, part) || (workset && PART_ask(part).ask_kind() != PART_kind::ordinary &&
                                                 !OCC_ask_part_occs_in_part(workset, part).empty());
}

// What the script left out of date would be saved so, and nobody would ever know. A weld whose plate has moved away
// cannot be built, and keeps the body that it had: it says so in the part, where the finder can mend it.
void build_the_rest() {
    for (const auto& [object, code] : UPDATE_do_update().failures) {
        const auto* f = KYR::OM::find_as<FEATURE_RECORD>(object);
        if (!f || !f->AskLastError()) UPDATE_raise_failure(object, code);
    }
}

// What is wrong with the features of the parts that were changed. What a feature said before the script is left out;
// "seam show" tells it.
class NewNotes {
  public:
    NewNotes() {
        each([this](FEATURE_RECORD& f, const FREC_diagnostic& d) { m_old.emplace(f.ask_tag(), d.code, d.text); });
    }
    void print() const {
        std::vector<std::pair<FEATURE_RECORD*, FREC_diagnostic>> fresh;
        each([&](FEATURE_RECORD& f, const FREC_diagnostic& d) {
            if (PART_ask(f.ask_part()).is_modified() && !m_old.contains({f.ask_tag(), d.code, d.text}))
                fresh.emplace_back(&f, d);
        });
        std::vector<FEATURE_RECORD*> features;
        for (const auto& [f, d] : fresh) features.push_back(f);
        FREC_diagnostics valid; // a weld that was made later may have settled it
        if (!features.empty()) valid = FREC_ask_notes(features, false);
        FREC_notes notes;
        for (const auto& [f, d] : fresh)
            if (std::ranges::count(valid[f->ask_tag()], d.text, &FREC_diagnostic::text)) notes.add(*f, d);
        for (const std::string& line : notes.lines()) tell(line);
    }

  private:
    template <class F> static void each(const F& use) {
        for (const tag_t p : PART_ask_all_loaded())
            if (!has_left_design(p))
                for (FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(p))
                    for (const FREC_diagnostic& d : f->AskDiagnostics()) use(*f, d);
    }

    std::set<std::tuple<tag_t, int, std::string>> m_old;
};
} // namespace

void take_settings_of_journal(const fs::path& script) {
    std::ifstream journal(script);
    std::string settings;
    for (std::string line; std::getline(journal, line) && line.starts_with(setting);)
        settings += line.substr(setting.size()) + '\n';
    PMAN_load(settings, script);
}

static KYR::JAM::ScriptCommand ask_command(const RunOptions& o) {
    return {.program = program_invocation_name,
            .part = o.out.empty() ? o.part : o.out,
            .part_as_it_was = o.part,
            .settings = o.settings}; // without them the next script would lay welds by other limits
}

// Slips that would cost one of the user's files, or let a long script run in vain.
void check_files(const RunOptions& o) {
    if (!o.out.empty() && CFI_check_output_filespec(o.out))
        ERROR_raise(Fault::file_unusable, "The part " + o.out.string() + " cannot be written");
    if (!o.out.empty()) OM_check_replaceable(o.out);
    for (const fs::path& file : {o.out, o.journal})
        if (!file.empty()) CheckCanBeWritten(file);
    for (const auto& other : {o.script, o.part, o.out})
        if (!o.journal.empty() && !other.empty() && fs::weakly_canonical(o.journal) == fs::weakly_canonical(other))
            ERROR_raise(Fault::file_unusable, "The journal cannot have the name of " + other.string());
}

tag_t open_part(const RunOptions& o) {
    if (std::error_code unreadable; !fs::exists(o.part, unreadable))
        ERROR_raise(Fault::file_unusable, "There is no part file " + o.part.string() +
                                              "; scripts that make one take its name without \".prt\"");
    const bool is_another = !o.out.empty() && fs::weakly_canonical(o.out) != fs::weakly_canonical(o.part);
    const tag_t part = is_another ? PART_load_as_another(o.part) : PART_load(o.part);
    CONTEXT_set_root_part_quiet(part);
    if (!o.out.empty()) PART_expect_file(part, o.out);
    return part;
}

// Given a model in place of its part, a script misses whatever comes next.
void tell_to_make_part(const RunOptions& o) {
    const fs::path model = o.part.empty() && !o.args.empty() ? o.args[0] : "";
    if (const std::string kind = STR_make_uc(model.extension().string()); kind != ".STEP" && kind != ".STP") return;
    tell(model.string() + " is no part; this makes one of it:\n  " + shell_word(program_invocation_name) + " new " +
         shell_word(model) + " " + shell_word(fs::path(model).replace_extension(".prt")));
}

// False: the journal could not be written. What the script has made matters more, and so does its own error.
bool run_with_journal(const std::string& source, const RunOptions& o) {
    Journal journal(o.journal);
    std::exception_ptr failure;
    try {
        KYR::JAM::run_script(source, o.script, {.args = o.args, .command = ask_command(o), .print = ::print});
    } catch (...) { failure = std::current_exception(); }
    bool written = true;
    try {
        journal.write();
    } catch (const std::exception& e) {
        tell(e.what());
        written = false;
    }
    if (failure) {
        tell_to_make_part(o);
        std::rethrow_exception(failure);
    }
    return written;
}

void save(tag_t part, const fs::path& out) {
    if (!part)
        ERROR_raise(Fault::no_part, "The script left no part to save as " + out.string() +
                                        ": it shows one with QVOpen.PartCollection.SetDisplay(PART)");
    PART_save_as(part, out);
}

void name_unsaved_parts(tag_t shown) {
    std::set<tag_t> left;
    for (const tag_t p : PART_ask_all_loaded())
        if (PART_ask(p).is_modified() && !has_left_design(p)) left.insert(is_saved_with(shown, p) ? shown : p);
    for (const tag_t p : left)
        tell(PART_ask_filename_of_part(p) + " was changed and not saved; " +
             (p == shown ? "-o FILE" : "Save() in the script") + " saves it");
}

void run(const RunOptions& o) {
    const std::string source = ReadTextFile(o.script);
    check_files(o);
    tag_t part = o.part.empty() ? 0 : open_part(o);
    MissingComponents missing;
    missing.tell_new_ones();
    reassure_of(o.script.filename().string());
    const NewNotes notes;
    const MadeAgain made_again;
    UPDATE_do_update(); // plates may have moved while the part was closed, and scripts look for welds beside them
    std::signal(SIGINT, end_soon);
    const bool has_journal = run_with_journal(source, o);
    missing.tell_new_ones();
    std::signal(SIGINT, end_later);
    if (interrupted) throw std::runtime_error("Stopped after the last command; nothing was saved");

    KYR::DestroyOpenBuilders();
    build_the_rest();
    notes.print();
    for (const std::string& line : made_again.lines()) tell(line);
    if (!part) part = CONTEXT_ask_root_part();
    if (!o.out.empty()) save(part, o.out);
    name_unsaved_parts(part);
    if (!has_journal) throw std::runtime_error("The journal is missing; all else was done");
}
