// Callback lists by reason number.
#include "host/system/callback.h"
#include "host/system/lasting.h"
#include <map>
#include <string>

namespace {
struct Reason {
    std::string name;
    std::map<int, CALLBACK_function_t> functions; // by number, which is also their order
};
struct Reasons {
    std::map<int, Reason> by_number;
    int last = 0, last_function = 0; // a number is never given again: somebody may still hold it
};
KYR::Lasting<Reasons> reasons;
} // namespace

int CALLBACK_ask_reason_number(std::string_view name) {
    for (const auto& [number, r] : reasons().by_number)
        if (r.name == name) return number;
    return 0;
}

int CALLBACK_add_reason(std::string_view name) {
    if (const int known = CALLBACK_ask_reason_number(name)) return known;
    Reasons& r = reasons();
    r.by_number[++r.last].name = name;
    return r.last;
}

int CALLBACK_add_function(int reason, CALLBACK_function_t f) {
    const auto r = reasons().by_number.find(reason);
    if (r == reasons().by_number.end()) return 0;
    r->second.functions.emplace(++reasons().last_function, std::move(f));
    return reasons().last_function;
}
void CALLBACK_remove_function(int reason, int function) {
    const auto r = reasons().by_number.find(reason);
    if (r != reasons().by_number.end()) r->second.functions.erase(function);
}

void CALLBACK_remove_reason(int reason) { reasons().by_number.erase(reason); }

void CALLBACK_call_list(int reason, const CALLBACK_data_t& data) {
    const auto r = reasons().by_number.find(reason);
    if (r == reasons().by_number.end()) return;
    const auto functions = r->second.functions; // a copy, since each may change the list
    for (const auto& [number, f] : functions) f(reason, data);
}
