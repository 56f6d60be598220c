// JT files, version 8.1: triangles and polylines without compression, as every JT viewer reads them.
#pragma once
#include "host/math/math.h"
#include <filesystem>
#include <string>
#include <vector>

namespace KYR::JT {
struct Shape {
    bool is_line = false;
    std::vector<Point3> points; // of a line in a row, of triangles three each, counter-clockwise from outside
};
struct Model {
    std::string name;
    bool inches = false;
    std::vector<Shape> shapes;
};

void write(const std::filesystem::path&, const Model&); // 3065080; leaves no half file
Model read(const std::filesystem::path&);               // what `write` writes; 3065080 for any other file
} // namespace KYR::JT
