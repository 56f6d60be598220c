// The errors and alerts of this folder, in ascending order.
#pragma once
#include "weld/base/terms/faults.h"

FAULT(641059, modified_on_disk, "The file of a component has changed since it was opened")
FAULT(3630102, components_without_bodies, "AutoPointBuilder: No Bodies were found for selected components.")
FAULT(3630120, reused_twice, "A feature that is to be reused is mapped to several weld points")
FAULT(3630125, not_reusable, "Only point marks on which no other weld depends can be reused")
