// STEP files: products with their bodies, and how assemblies are put together.
#pragma once
#include "host/kernel/entity.h"
#include <filesystem>

struct BV_component {
    int product; // place in the list of products
    Matrix4 placement;
    std::string name; // empty: that of the product
};
struct BV_product {
    std::string name; // UTF-8, as it stands in the file: not yet fit for a file name
    BV_list bodies;   // one for each solid and each sheet
    std::vector<BV_component> components;
    std::string number{};                  // under which its maker lists it; only read
    std::vector<std::string> body_names{}; // of several bodies, in their order; only read
};
struct BV_model {
    std::vector<BV_product> products; // each once, however often it is used
    std::vector<int> roots;           // those that are no component of another
    double unit = 0.001; // what the file measures in, in metres; bodies and placements are in metres anyway
    std::vector<std::string> losses{}; // what could not be read, and is missing from the bodies; only read
};

// All raise 3065080 with the name of the file and the cause, and leave no bodies behind.
BV_model BV_STEP_read(const std::filesystem::path&);
void BV_STEP_write(const std::filesystem::path&, const BV_model&);

std::uint64_t BV_BODY_ask_checksum(BV_ENTITY_t); // the same for those that look alike to the last bit
bool BV_BODY_is_copy(BV_ENTITY_t, BV_ENTITY_t);  // the same to the last bit, and in the same place
