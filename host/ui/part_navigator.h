// The list of a part's features that a window would show.
#pragma once
#include "host/system/tag.h"
#include <span>

void PN_refresh_part_navigator();
void PN_refresh_part_navigator_on_update();
void PN_notify_object_updated(tag_t);
void PN_refresh_for_objects(std::span<const tag_t>);
