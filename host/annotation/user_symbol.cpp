// Reads symbol files and copies their curves.
#include "host/annotation/user_symbol.h"
#include "host/geometry/make_curve.h"
#include "host/part/in_part.h"

using namespace KYR;

// Opens symbol files as parts, tells by their name attribute whether they are symbols, and copies
// their curves into another part as one curve. The copies are made first and then joined, so the
// curves of the symbol file stay as they are.
static std::string name_of(tag_t part) { return Attr::GetText(part, "CustomSymbol").value_or(""); }
std::string AskCustomSymbolName(const std::filesystem::path& file) {
    try {
        return name_of(PART_load(file));
    } catch (const Error::Exception&) {
        ERROR_acknowledge();
        return "";
    }
}

tag_t CopyUserSymbol(tag_t part, const std::filesystem::path& file) {
    const tag_t symbol = PART_load(file);
    if (name_of(symbol).empty()) ERROR_raise(Fault::file_unusable, file.string() + " is no symbol");
    const InPartOf own(part);
    // If something below raises before undo.keep, the copies made so far are taken back with the
    // scope.
    UNDO_scope undo;

    tag_list copies;
    for (const auto* curve : OM::objects_of<CURVE>(symbol)) {
        auto* copy = OM::create<CURVE>(part);
        copy->set_shape(curve->shape());
        copies.push_back(copy->ask_tag());
    }
    // A single curve needs no joining, and a file without curves gives 0, which raises below.
    const tag_t whole = copies.size() > 1
                            ? GEN_BVTPAD_combine_curves(copies, join_any_too, TOLER_ask_distance_tol()).curve
                        : copies.empty() ? 0
                                         : copies[0];
    if (!whole) ERROR_raise(Fault::file_unusable, "The curves of the symbol " + file.string() + " are not one chain");
    // The joined curve may be one of the copies, so that one is spared.
    for (const tag_t copy : copies)
        if (copy != whole) OM::destroy(OM::find(copy));
    undo.keep();
    return whole;
}
