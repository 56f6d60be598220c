// Spots in hollows are welded before the sheet that closes these is put on. Tells in which order sheets have to come.
#pragma once
#include <set>
#include <span>
#include <string>
#include <vector>

namespace KYR::Weld {
struct ClosedInSpot {
    std::string name;
    std::set<std::string> sheets; // that it joins
    std::string wall;             // the sheet that no gun gets past; empty: those that it joins
    bool is_new;
};
// Nothing of old spots alone.
std::vector<std::string> AdviceOnOrder(std::span<const ClosedInSpot>);
} // namespace KYR::Weld
