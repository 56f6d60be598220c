// A promoted body stands for that of its component: the assembly that has it lists it in place of the other one.
#pragma once
#include "host/feature/links.h"

bool PROM_allow_promotions();                          // as the site's customer defaults say
tag_t PROM_ask_src_occ_part_of_object(tag_t promoted); // the component of a promoted body, face or edge; else 0
