// Weld points, datums and measurements from the rows of a table: fixed, without sheets, shown as the site wants them.
#pragma once
#include "weld/kinds/point/record.h"

struct WELDPT_import_sizes { // of the solid; as they start, they say "not given"
    double diameter = 0, above = 1e19, total = 0;
    bool operator==(const WELDPT_import_sizes&) const = default;
};
struct WELDPT_imported_point {
    int code = 0; // -1: a size came from the customer defaults
    WELDPT_appl_data_s::Display solid_type{};
    FEATURE_RECORD* feature = nullptr; // null: the sizes give no solid, or it could not be built, which the log says
};
// The point goes with the next update. Sizes that came from the customer defaults are written into `sizes`.
// `direction`: "Default" or "Opposite". With fewer than two `connected_parts` it joins one part only.
// Of the last argument a datum pin takes the directions that it holds.
WELDPT_imported_point WELDPT_create_import_point_feature(int connected_parts, tag_t point, const Matrix3&,
                                                         WELDPT_import_sizes& sizes, std::string_view direction,
                                                         int kind, const WELDPT_locator_s*);
WELDPT_imported_point WELDPT_create_import_point_feature(tag_t point, const Matrix3&, WELDPT_import_sizes& sizes,
                                                         std::string_view direction, int kind);
