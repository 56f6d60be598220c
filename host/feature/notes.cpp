// Notes of features, collected for a listing.
#include "host/feature/notes.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "host/system/library.h"
#include "host/system/ranges.h"
#include <algorithm>

// A script may have opened parts that are not shown: welds of several may share a name.
static std::string name_of(const KYR::FEATURE_RECORD& f) {
    const tag_t part = f.ask_part(), shown = CONTEXT_ask_root_part();
    const auto components =
        part == shown || !shown ? tag_list{} : OCC_ask_all_children_of_part_occ(OCC_ask_root_of_occ_part(shown));
    const bool is_shown = part == shown || std::ranges::count(components, part, OCC_ask_prototype_of_occ);
    return (is_shown ? "" : PART_ask_filename_of_part(part) + ":") + FREC_ask_displayed_name(f);
}
void FREC_notes::add(const KYR::FEATURE_RECORD& f, const FREC_diagnostic& d) {
    std::string note = "note " + std::to_string(d.code) + ": " + d.text;
    auto known = std::ranges::find(m_notes, note, [](const auto& n) { return n.first; });
    if (known == m_notes.end()) known = m_notes.insert(known, {std::move(note), {}});
    known->second.push_back(name_of(f));
}
std::vector<std::string> FREC_notes::lines() const {
    std::vector<std::string> out;
    for (const auto& [note, names] : m_notes) out.push_back(STR_join_ranges(names) + ": " + note);
    return out;
}

FREC_diagnostics FREC_ask_notes(std::span<KYR::FEATURE_RECORD* const> features, bool around) {
    FREC_diagnostics all;
    for (const KYR::FEATURE_RECORD* f : features)
        if (auto notes = f->AskDiagnostics(); !notes.empty()) all[f->ask_tag()] = std::move(notes);
    if (auto* module = KYR::System::GetInterface<FREC_IUntold>("libseam")) module->AddNotes(features, all, around);
    return all;
}
