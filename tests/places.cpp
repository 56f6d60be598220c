// The two folders, as the build tells them.
#include "tests/places.h"

std::string in_tree(const std::string& path) { return SOURCE_FOLDER "/" + path; }
std::string in_build(const std::string& path) { return BUILD_FOLDER "/" + path; }
