// Things that hang together, such as faces with common edges.
#pragma once
#include <algorithm>
#include <vector>

// Each item with all that it hangs together with, also by way of others.
template <class Item, class HangTogether>
std::vector<std::vector<Item>> connected_groups(const std::vector<Item>& items, const HangTogether& hang_together) {
    std::vector<std::vector<Item>> groups;
    for (const Item& item : items) {
        std::vector<Item> whole{item};
        std::erase_if(groups, [&](const std::vector<Item>& group) {
            const bool is_touched =
                std::ranges::any_of(group, [&](const Item& other) { return hang_together(other, item); });
            if (is_touched) whole.insert(whole.end(), group.begin(), group.end());
            return is_touched;
        });
        groups.push_back(whole);
    }
    return groups;
}
