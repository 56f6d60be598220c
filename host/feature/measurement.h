// Measurements: distances with a name that formulas can use, as in "gap" or "gap + 2".
//
// A measurement is a feature. What names it follows when the distance changes, and keeps the last value when it goes.
#pragma once
#include "host/feature/expression.h"

// The least distance between two points, curves, edges, faces or bodies of the part; answers the feature. Raises for a
// name that is taken or that no formula could use, and nothing has changed.
tag_t MEASURE_create_distance(tag_t part, const std::string& name, tag_t first, tag_t second);

// Part 0: the work part.
tag_t MEASURE_get_so_of_name(const std::string& name, tag_t part = 0);      // 0: the whole text is no such name
bool MEASURE_ask_so_in_formula(const std::string& formula, tag_t part = 0); // one of the names in it is

bool EXP_kf_is_measure_exp(const EXP_expression&); // its formula names a measurement
void EXP_release_measurement(EXP_expression&);     // such a formula becomes its present value; any other stays
