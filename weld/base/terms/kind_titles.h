// The titles of attributes that only some kinds of weld have, but that others read, copy or exchange.
#pragma once
#include "weld/base/terms/titles.h"
#include <span>
#include <string>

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

using TitleList = std::span<const char* const>;
namespace KYR::Weld {
int PointOfTypeText(const std::string&); // the kind of weld point that has this "Weld_Type"; Kind::none
// How annotations number the kind that is no point and has this type; -1. The title is that of the type: AskTypeTitle.
int FormOfTypeText(std::string_view title, const std::string&);
TitleList TitlesOfKind(int kind); // in upper case: what welds of the kind write, beside what all write
}
