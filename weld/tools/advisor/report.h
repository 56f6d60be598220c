// The results of the last run as an XML file. Other programs read it line by line, so its layout is fixed.
#pragma once
#include "host/geometry/objects.h"

// One element for each of the objects that was checked and not removed, in their order. Raises 3630218 when nothing was
// checked, 3065080 when the file cannot be written; an old file then stays as it was.
void WELD_ADV_write_ckrst_to_xml(const std::string& path, tag_span objects);
std::string WELD_ADV__escape_xml(std::string_view); // and without what XML cannot hold
