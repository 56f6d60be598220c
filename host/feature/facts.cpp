// Keeps the facts of a feature, each label once.
#include "host/feature/facts.h"
#include <algorithm>

namespace KYR {
// The label is compared in place, so setting a, b and then a again leaves a first with its new
// value; erasing and appending would change the printed order.
void Facts::Set(std::string label, Value value) {
    const auto known = std::ranges::find(m_facts, label, &Fact::label);
    if (known == m_facts.end())
        m_facts.push_back({std::move(label), std::move(value)});
    else
        known->value = std::move(value);
}
void Facts::Remove(const std::string& label) {
    std::erase_if(m_facts, [&](const Fact& f) { return f.label == label; });
}
void Facts::Text(std::string label, std::string text) {
    if (text.empty()) return Remove(label);
    Set(std::move(label), std::move(text));
}
// Zero tags go first, so {0, 7} is kept as {7}, while Object with tag 0 ends up empty and removes
// its label.
void Facts::Objects(std::string label, std::vector<tag_t> objects) {
    std::erase(objects, tag_t{0});
    if (objects.empty()) return Remove(label);
    Set(std::move(label), std::move(objects));
}
} // namespace KYR
