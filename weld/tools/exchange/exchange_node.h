// A spot weld from a node of the XML exchange format, for the host's importer of that format.
#pragma once
#include "host/math/math.h"
#include "host/system/tag.h"
#include <optional>
#include <string>
#include <vector>

struct Quorix_ANN3D_QV_SPW_DATA_s {
    static constexpr Vector3 not_set{1e10, 1e10, 1e10};
    int weld_number = 1; // from 1
    int number_of_sheets = 0;
    std::vector<std::string> connected_parts{};
    Point3 position{}; // in units of the work part
    std::optional<std::string> group_id{}, joint_id{};
    double diameter = 0;
    std::optional<std::string> process_type{};
    Vector3 approach_direction = not_set, clamping_direction = not_set, normal_direction = not_set; // X, Y and Z
};

// In the work part, in a weld feature set of its own. The set is 0 when the weld cannot be made; the log says why.
void WELD_MGR_create_spw_fset_from_node(const Quorix_ANN3D_QV_SPW_DATA_s*, tag_t* set);
