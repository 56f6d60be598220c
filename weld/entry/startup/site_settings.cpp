// A wrong value would otherwise show much later, on a weld that nobody connects with it.
#include "weld/entry/startup/site_settings.h"
#include "host/system/defaults.h"
#include "host/system/numbers.h"
#include "host/ui/messages.h"
#include "weld/base/characteristics/definitions.h"
#include <set>

namespace KYR::Weld {
// The last argument completes a sentence after "which". A Weld_DatumColor of 300 reads: The
// customer default Weld_DatumColor is "300", which stands for no colour: they have the numbers 1
// to 216.
static void tell(const std::string& key, const std::string& value, const std::string& what) {
    mtStatusAreaImmediate("The customer default " + key + " is \"" + value + "\", which " + what);
}

static void check_characteristics() {
    constexpr int last_type = 97;
    std::set<std::string> keys; // several types share one
    for (int type = 0; type <= last_type; ++type) keys.insert(AskCharacteristicsSource(type).key);
    // A type may have an empty key; it is not asked for and gives no entries.
    for (const std::string& key : keys)
        for (const std::string& entry : key.empty() ? std::vector<std::string>{} : PMAN_ask_string_list(key)) {
            // These entries do not follow the form with colons, so the checks below would report
            // them wrongly.
            if (entry.starts_with("HasAttributeGroup")) continue;
            const std::vector<std::string> fields = STR_split(entry, ':');
            const Attr::Type type = TypeOfWord(fields[0]);
            // The value is the fourth field. With fewer fields it is empty, and an empty value is
            // accepted. For a real, a comma is searched only from the end of the leading number
            // on: if that is 2 in "2,5", the comma after it gives the entry away.
            const std::string value = fields.size() > 3 ? fields[3] : "", number(LeadingNumber(value));
            if (type == Attr::Type::none || fields.size() < 2)
                tell(key, entry, "does not begin with STRING:, INTEGER:, REAL:, NONE: or LIST:, and gives nothing");
            else if (!value.empty() &&
                     ((type == Attr::Type::integer && !PlainNumber<int>(number)) ||
                      (type == Attr::Type::real && (number.empty() || value.find(',', number.size()) != value.npos))))
                tell(key, entry, "has no number as its value; a number has a point, not a comma");
        }
}

static void check_size(const std::string& key, bool may_be_zero) {
    // An empty text counts as 0, so it passes where zero is allowed and is told of where the size
    // must be greater.
    const std::string text = PMAN_ask_string(key);
    // What is no number at all raises an error where it is asked for.
    if (const auto value = text.empty() ? std::optional(0.) : PlainNumber(text);
        value && (*value < 0 || (!may_be_zero && *value == 0)))
        tell(key, text, may_be_zero ? "must not be negative" : "must be greater than 0");
}
static void check_sizes() {
    check_size("Weld_SymbolDecimalPlaces", true);
    for (const std::string unit : {"_MU", "_EU"}) {
        check_size("Weld_FindFaceTolerance" + unit, true);
        // The numbers are how many custom types a family has, counted from 0: 27 radii for each of
        // the two units. A new type needs its count raised here, or its radius goes unchecked.
        for (const auto& [family, types] : {std::pair{"Surface", 8}, {"Pin", 8}, {"Point", 11}})
            for (int type = 0; type < types; ++type) {
                // Gives, for example, Weld_PinLocatorCustom3_SolidRadius_MU.
                const std::string key =
                    std::string("Weld_") + family + "LocatorCustom" + std::to_string(type) + "_SolidRadius" + unit;
                check_size(key, false);
            }
    }
}

// Text that is no whole number passes silently. The message names 1 as the lowest even where first
// is 0, because 0 chooses nothing: for a colour 0 passes and 217 is told of.
static void check_choice(const std::string& key, int first, int last, const std::string& what) {
    const std::string text = PMAN_ask_string(key);
    if (const auto value = PlainNumber<int>(text); value && (*value < first || *value > last))
        tell(key, text, "stands for no " + what + ": they have the numbers 1 to " + std::to_string(last));
}
static void check_looks() { // 0 leaves layer and colour as they are
    for (const char* layer : {"ObjectLayer", "ConstructionLayer", "DatumObjectLayer", "MeasurementObjectLayer"})
        check_choice(std::string("Weld_") + layer, 0, LAYER_discarded - 1, "layer");
    for (const char* colour : {"Associative", "NonAssociative", "NonStandard", "Retained", "Datum", "Measurement"})
        check_choice(std::string("Weld_") + colour + "Color", 0, 216, "colour");
    // The underscore at the end of the measurement kinds belongs to their keys:
    // Weld_DatumCustom1OutputSolid, but Weld_MeasurementHole_OutputSolid. Here 0 is refused, as
    // the range starts at 1.
    for (const char* kind : {"DatumCustom1", "DatumCustom2", "DatumCustom3", "MeasurementSurface_", "MeasurementHole_",
                             "MeasurementSlot_", "MeasurementStud_", "MeasurementTrim_", "MeasurementHem_",
                             "MeasurementCustom1_", "MeasurementCustom2_", "MeasurementCustom3_"})
        check_choice(std::string("Weld_") + kind + "OutputSolid", 1, 5, "solid");
}

static void check_bead_sizes() {
    for (const auto& [shape, numbers] : {std::pair{"Tube", 5u}, {"Triangle", 5u}, {"Ellipse", 10u}, {"Rectangle", 10u}})
        for (const char* unit : {"MetricSizes_MU", "EnglishSizes_EU"}) {
            const std::string key = std::string("Weld_Bead") + shape + unit;
            const std::vector<std::string> lines = PMAN_ask_string_list(key);
            // The count of lines is tested first, so the second line is read only when there is
            // one. A Tube needs 5 numbers in it, an Ellipse 10.
            if (lines.size() != 2 || DFM_convert_to_doubles(lines[1]).size() != numbers)
                tell(key, lines.empty() ? "" : lines.back(),
                     "is not used: the list needs a line with its name, and one with " + std::to_string(numbers) +
                         " numbers");
        }
}

void TellWrongSettings() {
    check_characteristics();
    check_sizes();
    check_looks();
    check_bead_sizes();
}
} // namespace KYR::Weld
