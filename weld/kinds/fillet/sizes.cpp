// Sizes of a fillet weld as attributes of its feature.
#include "weld/base/feature/attributes.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/fillet/construction.h"

namespace KYR::Weld::Fillet {
// Brings the size attributes of a weld's feature in line with its record. A title that has no
// meaning under the present settings is deleted, so that a changed setting leaves no old figure
// behind. With throat_toggle set, the value in the first leg's field is the throat and no leg is
// written.
void write_sizes(const FILLWELD_appl_data_s& r, double path_length, std::optional<double> built) {
    const double first = r.face_set1.leg.value, second = r.face_set2.leg.value;
    const tag_t feature = r.frec->ask_tag();
    const int unit = UNIT_get_default_unit_type(PART_ask_part_of_object(feature));
    const auto write = [&](const char* title, std::optional<double> value) {
        if (value)
            SetLocked(feature, title, *value, unit);
        else
            WELD_delete_attribute(feature, title);
    };
    // Typed, as a conditional cannot join std::nullopt with a double.
    const std::optional<double> none;
    write(Title::first_leg, r.throat_toggle ? none : first);
    write(Title::second_leg, r.throat_toggle || NamesOneValue(r.weld_standard) ? none : second);
    write(Title::throat_thickness, r.throat_toggle ? first : none);
    write(Title::contour_height,
          r.contour_type == Contour::convex || r.contour_type == Contour::concave ? r.contour.value : none);
    write("Spacing", r.skip_weld ? r.spacing.value : none);
    if (!r.skip_weld) WELD_delete_attribute(feature, Title::number_of_welds);
    // Without a built length a segment length already there stays. Else, on a path of 100 with
    // limits 10 and 5, it becomes 85, or 15 when direct_toggle is set.
    if (built || !Attr::HasUserAttribute(feature, Title::segment_length)) {
        const double limits = std::max(r.start.value, 0.0) + std::max(r.end.value, 0.0); // no weld outgrows its path
        const bool across = r.direct_toggle && limits > 0; // without limits it runs all round
        write(Title::segment_length, built ? *built : across ? limits : path_length - limits);
    }
    write(Title::pitch, r.skip_weld ? r.length.value + r.spacing.value : none);
}
} // namespace KYR::Weld::Fillet
