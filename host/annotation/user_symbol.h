// Symbol files: parts whose curves, drawn about the origin, show a symbol, and whose attribute "CustomSymbol" names it.
// Each is opened when it is first asked for, and stays open.
#pragma once
#include "host/math/math.h"
#include "host/system/tag.h"
#include <filesystem>
#include <string>

// A symbol from a file as one new curve of the part; the angle in DEGREES about the normal of x and y. Raises when the
// file cannot be read, is no symbol, or its curves do not hang together.
tag_t PlaceUserSymbol(tag_t part, const std::filesystem::path&, double scale, double angle, const Point3& origin,
                      const Vector3& x, const Vector3& y);
std::string AskCustomSymbolName(const std::filesystem::path&); // empty: the file is no symbol
