// Makes the weld point of one imported row.
#include "weld/kinds/point/import.h"
#include "host/feature/smart.h"
#include "host/system/text.h"
#include "host/ui/messages.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/traits.h"
#include "weld/kinds/point/faults.h"
#include "weld/kinds/point/feature.h"

using namespace KYR;
using namespace KYR::Weld;
using Record = WELDPT_appl_data_s;
using Display = Record::Display;

namespace {
// `not_given` equals the initial value of `above`, where zero and negative values count as given.
// A diameter or a total must be longer than `no_length` to count.
constexpr double no_length = 1e-10, not_given = 1e19;

// Cylinders know only on and off, cones take the site's number as it is, and the rest count one
// lower: 3 becomes 2, while 0 and 1 both become 0.
Display solid_of(int kind, const DisplaySolid& site) {
    if (Is(kind, Trait::shown_as_cylinder)) return site.output ? Display::SolidCylinder : Display::SolidNone;
    if (Is(kind, Trait::shown_as_cone)) return Display{site.output};
    return Display{std::max(site.output - 1, 0)};
}

// Rows have a say only in the cylinders and cones of clinches and custom points. True: the site had to give a size.
bool take_solid(Record& d, WELDPT_import_sizes& sizes, std::string_view direction) {
    const DisplaySolid site = AskDisplaySolid(d.weld_type);
    d.display_type = solid_of(d.weld_type, site);
    const bool adjustable = Is(d.weld_type, Trait::shown_as_cylinder | Trait::custom);
    const bool by_row =
        adjustable && (d.display_type == Display::SolidCylinder || d.display_type == Display::SolidCone);
    const bool has_solid = Is(d.weld_type, Trait::shown_as_cone | Trait::custom | Trait::aid) || by_row;
    if (!has_solid) return false;

    bool from_site = false;
    // Takes the row's value if the row has a say and gave one. Otherwise the site's value is also
    // written through the reference into the caller's sizes. A missing diameter with 6 at the site
    // leaves 6 in `sizes` and makes the radius 3.
    const auto size = [&](double& given, bool counts, double otherwise) {
        if (by_row && counts) return given;
        from_site = true;
        return given = otherwise;
    };
    d.radius = size(sizes.diameter, sizes.diameter > no_length, site.diameter) / 2;
    // A cone is described by its diameter alone; its heights are neither set nor reported as
    // coming from the site.
    if (!Is(d.weld_type, Trait::shown_as_cone) && !(by_row && d.display_type == Display::SolidCone)) {
        d.height_above = size(sizes.above, sizes.above < not_given, site.aboveHeight);
        d.total_height = size(sizes.total, sizes.total > no_length, site.totalHeight);
    }
    d.default_width = site.defaultWidth;
    d.default_height = site.defaultHeight;
    // Any other text leaves the side that the record starts with, and so does a row that has no
    // say.
    if (by_row && STR_compare_i(direction, "Opposite") == 0) d.creation_direction = Record::Side::Opposite;
    return from_site;
}
// Cylinders need a radius and a total height, cones a radius. All other displays pass without
// sizes, as they need none to be built.
bool has_usable_solid(const Record& d) {
    if (d.display_type == Display::SolidCylinder) return d.radius > no_length && d.total_height > no_length;
    return d.display_type != Display::SolidCone || d.radius > no_length;
}

// The feature gets a new point at the same coordinates, so the imported one is free to be deleted.
// The record's csys is made before the build, and its feature is looked up after it.
int make(Record& d, tag_t point, const Matrix3& axes) {
    d.point = POINT_create_three_scalars(0, ES_ask_coordinates_of_point(point));
    WELDPT_create_blanked_csys(d, axes);
    WELDPT_build(d);
    // Axes within 1e-9 of the identity count as the default csys.
    WELDPT_get_weldpt_parms(d.frec)->SetWeldCsysDefault(MTX3_is_identity(axes, 1e-9));
    return 0;
}
} // namespace

WELDPT_imported_point WELDPT_create_import_point_feature(int connected_parts, tag_t point, const Matrix3& axes,
                                                         WELDPT_import_sizes& sizes, std::string_view direction,
                                                         int kind, const WELDPT_locator_s* held) {
    if (!Is(kind, Trait::point | Trait::aid)) {
        ERROR_log("There is no weld point, datum or measurement of kind " + std::to_string(kind) + ".");
        return {};
    }
    Record d;
    d.weld_type = kind;
    d.output_type = Record::Output::Fixed;
    d.point_method = Record::Method::Single;
    d.ref_sheet_type = Record::SheetType::Top;
    d.connecting_only_one_part = connected_parts < 2;
    // Overwrites the whole locator part of the record, which is why it is limited to datum pins
    // and done before the build.
    if (held && kind == Kind::datum_pin) static_cast<WELDPT_locator_s&>(d) = *held;
    // Code and display are settled before the build, so the caller gets them even when no feature
    // comes of it.
    WELDPT_imported_point result{take_solid(d, sizes, direction) ? -1 : 0, d.display_type};
    if (has_usable_solid(d)) {
        const int code = UNDO_protect("Import Weld Point", [&] { return make(d, point, axes); });
        if (code == Fault::no_face_sets) mtInformationDialog("Weld Point", {ERROR_decode(code)});
        if (code) return result;
        result.feature = d.frec;
    }
    // Rows whose sizes give no solid come here as well; their point goes without a feature in its
    // place.
    UPDATE_log_object_to_delete(point);
    return result;
}
WELDPT_imported_point WELDPT_create_import_point_feature(tag_t point, const Matrix3& axes, WELDPT_import_sizes& sizes,
                                                         std::string_view direction, int kind) {
    // Two connected parts stand for a weld that joins more than one, and there are no held
    // directions to take.
    return WELDPT_create_import_point_feature(2, point, axes, sizes, direction, kind, nullptr);
}
