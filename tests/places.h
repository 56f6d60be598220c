// Where the tests find the tree and what was built from it. Only one file knows, so that checkouts share their objects.
#pragma once
#include <string>

std::string in_tree(const std::string& path);  // "app/scripts/fillet.js"
std::string in_build(const std::string& path); // "seam"
