// Sheets of straight lines that start on a curve. In metres.
#pragma once
#include "host/kernel/entity.h"
#include <functional>

// A sheet of lines that start on the curve. `far_end` says where the line ends that starts at a share of the curve's
// length, 0 to 1. A straight curve gives one flat face when the far ends lie in a plane with it.
BV_ENTITY_t RuledSheet(BV_ENTITY_t curve, const std::function<Point3(double share)>& far_end);
