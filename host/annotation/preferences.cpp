// The annotation preferences of the running program, and the weld standard of a part.
#include "host/annotation/preferences.h"
#include "host/part/udobj.h"
#include "host/system/defaults.h"
#include "host/system/error.h"
#include "host/system/numbers.h"
#include <algorithm>

// Keeps the annotation preferences of the running program and the weld standard that a part may
// set for itself. The first call of ANN_GBL_preferences reads and checks the customer defaults
// here, and later calls share that one changeable object. Reading numbers depends on its decimal
// sign, and a part without a standard of its own gets the one it holds.
static AnnotationPreferences of_site() {
    const auto check = [](const char* key, bool is_right, const char* kind) {
        if (!is_right)
            ERROR_raise(Fault::default_without_value, "The customer default " + std::string(key) + " is \"" +
                                                          PMAN_ask_string(key) + "\", which is no " + kind);
    };
    AnnotationPreferences p;
    p.weldStandard = STR_make_uc(PMAN_ask_string("Annotation_WeldStandard"));
    check("Annotation_WeldStandard", ANN_WELD_standard_of_name(p.weldStandard), "weld standard");
    p.decimalPlaces = PMAN_ask_int("Annotation_DecimalPlaces");
    check("Annotation_DecimalPlaces", p.decimalPlaces >= 0, "number of digits");
    p.trailingZeros = PMAN_ask_logical("Annotation_TrailingZeros");
    p.decimalPoint = PMAN_ask_logical("Annotation_DecimalComma") ? 2 : 1;

    // The position of a name is the number that pmiPlane gets: XY gives 1, XZ 3, YZ 4 and VIEW 5.
    // Moving an entry would change the plane that a site has chosen.
    constexpr std::array planes{"", "XY", "", "XZ", "YZ", "VIEW"};
    const std::string plane = STR_make_uc(PMAN_ask_string("Annotation_PmiPlane"));
    const auto found = std::ranges::find(planes, plane);
    check("Annotation_PmiPlane", !plane.empty() && found != planes.end(), "plane");
    p.pmiPlane = static_cast<int>(found - planes.begin());
    return p;
}
AnnotationPreferences& ANN_GBL_preferences() {
    // If of_site throws, the object does not count as made, and the next call reads the defaults
    // again.
    static AnnotationPreferences preferences = of_site();
    return preferences;
}

std::optional<double> ANN_read_number(std::string text) {
    constexpr int comma = 2;
    if (ANN_GBL_preferences().decimalPoint != comma)
        if (const auto number = KYR::WrittenNumber(text)) return number;
    // Reached when the program writes commas, or when the text could not be read as it stands. The
    // last comma becomes the point, so "2,5" is read as "2.5".
    if (const std::size_t last = text.rfind(','); last != text.npos) text[last] = '.';
    return KYR::WrittenNumber(text);
}

// The name need only contain a standard, in capitals. The first match in the order of the table
// wins, so "DIN EN ISO" gives 2 for ISO, not 3 for DIN.
int ANN_WELD_standard_of_name(const std::string& name) {
    const auto& all = ANN_WELD_standards;
    const auto known = std::ranges::find_if(all, [&](const char* s) { return name.find(s) != name.npos; });
    return known == all.end() ? 0 : static_cast<int>(known - all.begin()) + 1;
}

static int standard_class() { return UDOBJ_create_class("Annotation Preference"); }
std::string ANN_WELD_ask_standard(tag_t part) {
    const auto own = part ? UDOBJ_cycle_udos_by_class(part, standard_class()) : std::vector<tag_t>{};
    const auto texts = own.empty() ? std::vector<std::string>{} : UDOBJ_ask_udo_data(own[0]).strings;
    return texts.empty() ? ANN_GBL_preferences().weldStandard : texts[0];
}
void ANN_WELD_set_standard(tag_t part, const std::string& name) {
    if (!ANN_WELD_standard_of_name(name))
        ERROR_raise(Fault::wrong_argument,
                    "There is no weld standard \"" + name + "\", but ANSI, ISO, DIN, JIS, ESKD and GB");
    // Naming the standard already in force writes nothing, so a part without its own goes on
    // following the program.
    if (name == ANN_WELD_ask_standard(part)) return;
    const auto own = UDOBJ_cycle_udos_by_class(part, standard_class());
    // An existing object is changed rather than joined by a second, because asking looks at the
    // first one only.
    UDOBJ_edit_data(own.empty() ? UDOBJ_create_udo(part, standard_class()) : own[0], {{}, {}, {name}, {}});
}
