// Why a feature's parameters are filled from a record: the last argument of populate_parms.
#pragma once

namespace Populate {
enum : int { items_only, new_feature, edited_feature };
}
