// The titles of attributes that only some kinds of weld have, but that others read, copy or exchange.
#pragma once
#include "weld/base/terms/titles.h"
#include <string>
#include <vector>

namespace Title {
// Welds along a path. The shape of the contour is written in other letters than the characteristic "CONTOUR".
inline constexpr char contour_shape[] = "Contour", method[] = "Method", prepared_edges[] = "QV_PREPARED_EDGES";
inline constexpr char estimated_volume[] = "Estimated Volume"; // of those without a body

// Features at a point.
inline constexpr char sheets[] = "Number of sheets"; // of datums and measurements
inline constexpr char diameter[] = "Diameter", above_length[] = "Above Length",
                      creation_direction[] = "Creation Direction";
inline constexpr char symbol_id[] = "SymbolID";
} // namespace Title

namespace KYR::Weld {
int PointOfTypeText(const std::string&); // the kind of weld point that has this "Weld_Type"; Kind::none
// How annotations number the kind that is no point and has this type; -1. The title is that of the type: AskTypeTitle.
int FormOfTypeText(std::string_view title, const std::string&);
int KindOfTypeText(const std::string&); // the kind that is no point and has this "Weld_Type"; Kind::none

// Titles compare in whatever case.
bool IsOwnTitle(int kind, std::string_view title); // what welds of the kind write themselves: no characteristic there
const char* KnownTitle(std::string_view title);    // as welds write it; null: none has it
int DimensionsOf(std::string_view title); // of a length 1, of a volume 3; 0: it measures neither, or is unknown
std::vector<const char*> TitlesThatCopiesFollow(); // as they are written
}
