// User-defined objects: entities of a named class that only hold data, such as the settings of an application in a
// part.
#pragma once
#include "host/system/tag.h"
#include <string>
#include <string_view>
#include <vector>

struct UDOBJ_data_t {
    std::vector<int> integers;
    std::vector<double> doubles;
    std::vector<std::string> strings;
    std::vector<tag_t> links;
};

// The numbers hold for one session; part files keep the name.
int UDOBJ_create_class(std::string_view name);    // an existing name gives its number
int UDOBJ_ask_class_id_of_name(std::string_view); // 0: none
std::string UDOBJ_ask_class_name(int);

tag_t UDOBJ_create_udo(tag_t part, int class_id);
std::vector<tag_t> UDOBJ_cycle_udos_by_class(tag_t part, int class_id); // in the order of creation, in every session
UDOBJ_data_t UDOBJ_ask_udo_data(tag_t);                                 // empty for what is no user-defined object
bool UDOBJ_has_data(tag_t, const UDOBJ_data_t&);                        // still the same, whatever its links
void UDOBJ_edit_data(tag_t, const UDOBJ_data_t&);
std::vector<tag_t> UDOBJ_ask_links_of_object(tag_t); // the user-defined objects that link to it
