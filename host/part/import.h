// Geometry from exchange files.
#pragma once
#include "host/part/part.h"
#include "host/system/error.h"

// One host body for each solid and each sheet; they are answered. An assembly becomes components of `part`: each of its
// products gets a part file of its own beside it, named after the product as far as a file name can be. The number of
// a product becomes the attribute PART_NUMBER of its part, unless that has one. Without a number `part` goes by the
// name of its product, or by its own file where the user has just named that; a part of several products always does.
// On an error (3065080 for a file that cannot be read) the part is as it was.
enum class PART_goes_by { product, file };
std::vector<tag_t> PART_import_step(tag_t part, const std::filesystem::path& file,
                                    void (*warn)(std::string_view) = ERROR_log, // of geometry that could not be read
                                    PART_goes_by = PART_goes_by::product);
