// The names that designers gave. An occurrence has none of its own, unless it got one: a component is called as its
// parent uses it, anything else in it as in its part.
#pragma once
#include "host/system/tag.h"
#include <string>

std::string OCC_ask_user_name(tag_t); // empty: it has none
void OCC_write_user_name(tag_t, const std::string&);
