// Lists of numbers in texts, read alike in every locale.
#pragma once
#include <string_view>
#include <vector>

// Between them stand blanks, commas or semicolons. The list ends before the first thing that is no finite number.
std::vector<double> DFM_convert_to_doubles(std::string_view);
