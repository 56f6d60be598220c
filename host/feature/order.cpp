// The order of the features of a part.
//
// Each record holds its place as a number. There are gaps between them, so that a new feature changes no other one. The
// sorted list follows from the places and is kept until something changes them.
#include "host/feature/order.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/loading.h"
#include "host/system/lasting.h"
#include <algorithm>
#include <unordered_map>

namespace KYR {
namespace {
// Places lie 65536 apart at first. When each new feature goes behind the one that came last, it
// halves what is left of the gap: steps of 32768, 16384 and so on down to 4, so 14 fit before all
// places are given anew.
constexpr std::uint64_t usual_gap = 1 << 16, least_gap = 4;

struct List {
    std::vector<tag_t> features;
    tag_t current = 0;
};
// An entry counts as filled as soon as it is there. So `of` has to run before lists()[part], which
// would put in an empty list that `of` then takes for the whole order.
Lasting<std::unordered_map<tag_t, List>> lists;
FEATURE_RECORD& record(tag_t t) { return static_cast<FEATURE_RECORD&>(*OM::find(t)); }
void forget_when_undone(tag_t part) {
    std::uint64_t always = 0;
    UNDO_log(always, [part] { FeatureOrder::forget(part); });
}
} // namespace

static const CALLBACK_registrant forget_closed_part(PART_closed_reason(), [](int, const CALLBACK_data_t& closed) {
    FeatureOrder::forget(closed.tags[0]);
});
void FeatureOrder::forget(tag_t part) {
    lists().erase(part);
    UPDATE_order_changed();
}

// The reference holds until the entry of this part is erased by `forget`; entries of other parts
// may come and go meanwhile.
const std::vector<tag_t>& FeatureOrder::of(tag_t part) {
    const auto [i, unknown] = lists().try_emplace(part);
    List& l = i->second;
    if (!unknown || !part) return l.features; // no part has no features; the object table would give those of all parts
    // Place 0 means that a feature is not in the order.
    for (const auto* f : OM::objects_of<FEATURE_RECORD>(part))
        if (f->m_place) l.features.push_back(f->ask_tag());
    std::sort(l.features.begin(), l.features.end(),
              [](tag_t a, tag_t b) { return record(a).m_place < record(b).m_place; });
    for (const tag_t t : l.features)
        if (record(t).m_current) l.current = t;
    // Without a mark the last feature counts as the current one, so only an empty list has none.
    if (!l.current && !l.features.empty()) l.current = l.features.back();
    return l.features;
}

FEATURE_RECORD* FeatureOrder::current(tag_t part) {
    of(part);
    const tag_t t = lists()[part].current;
    return t ? &record(t) : nullptr;
}
void FeatureOrder::make_current(FEATURE_RECORD& f) {
    const tag_t part = f.ask_part();
    // The current feature may carry no mark, when `of` only fell back on the last one.
    if (FEATURE_RECORD* before = current(part); before && before->m_current) before->set(before->m_current, false);
    f.set(f.m_current, true);
    lists()[part].current = f.ask_tag();
    forget_when_undone(part);
}

void FeatureOrder::enter(FEATURE_RECORD& f) {
    const tag_t part = f.ask_part();
    // This fills the list while f still has place 0. With a place it would be read into the list
    // here and then be inserted a second time.
    const FEATURE_RECORD* before = current(part);
    std::vector<tag_t>& order = lists()[part].features;
    auto at = order.end();
    if (before && order.back() != before->ask_tag()) at = std::find(order.begin(), order.end(), before->ask_tag()) + 1;
    // Taken before the insertion, which may make the iterator invalid.
    const auto i = static_cast<std::size_t>(at - order.begin());
    order.insert(at, f.ask_tag());
    arrange(order, i, 1);
    make_current(f);
}
void FeatureOrder::take_in(std::span<FEATURE_RECORD* const> copies, FEATURE_RECORD* behind) {
    for (FEATURE_RECORD* f : copies) {
        // All copies lose the places they brought along before the first one enters; otherwise
        // `of` would sort them in among the features of this part.
        f->set(f->m_place, std::uint64_t{0});
        f->m_current = false;
        f->m_operations = 0; // the marks of birth on its faces name the original
        forget(f->ask_part());
    }
    if (behind) make_current(*behind);
    // Each one becomes current as it enters, so a, b, c behind x give x, a, b, c with c current.
    for (FEATURE_RECORD* f : copies) enter(*f);
}
void FeatureOrder::leave(FEATURE_RECORD& f) {
    const tag_t part = f.ask_part();
    std::vector<tag_t>& order = (of(part), lists()[part].features);
    const auto at = std::find(order.begin(), order.end(), f.ask_tag());
    if (at == order.end()) return;
    // The first in the order has none before it and hands over to the one behind it. 0 means that
    // it was the only one.
    const tag_t neighbour = at != order.begin() ? *(at - 1) : at + 1 != order.end() ? *(at + 1) : 0;
    order.erase(at);
    if (lists()[part].current == f.ask_tag()) {
        // With 0 here make_current finds no current feature, and does not touch the mark of the
        // one that leaves.
        lists()[part].current = 0;
        if (neighbour) make_current(record(neighbour));
    }
    forget_when_undone(part);
}
void FeatureOrder::move(const FEATURE_RECORD& before, std::span<FEATURE_RECORD* const> moved) {
    const tag_t part = before.ask_part();
    std::vector<tag_t>& order = (of(part), lists()[part].features);
    OM::Set in_order;
    for (const FEATURE_RECORD* f : moved)
        if (f != &before) in_order.insert(f->ask_tag());
    const auto moves = [&](tag_t t) { return in_order.contains(t); };
    // New features come where they would have come, also when the current one leaves that place.
    const tag_t current = lists()[part].current;
    // With A B C D, B current and B moved before D, the first one from B on that stays is C. The
    // order becomes A C B D, and A, now in front of C, becomes current. When none stays behind,
    // `next` is 0 and the last feature of the new order is taken.
    const auto behind_current = std::find_if_not(std::find(order.begin(), order.end(), current), order.end(), moves);
    const tag_t next = behind_current == order.end() ? 0 : *behind_current;
    std::vector<tag_t> now;
    std::size_t first = 0;
    for (const tag_t t : order) {
        // `before` has to be in the order: the moved ones are put in only when the loop meets it.
        if (t == before.ask_tag()) {
            first = now.size();
            now.insert(now.end(), in_order.begin(), in_order.end());
        }
        if (!moves(t)) now.push_back(t);
    }
    order = std::move(now);
    arrange(order, first, in_order.size());
    if (const auto at = std::find(order.begin(), order.end(), next); moves(current) && at != order.begin())
        make_current(record(*(at - 1)));
    UPDATE_order_changed();
    forget_when_undone(part);
}

// Gives the features from `first` on places between those of their neighbours.
void FeatureOrder::arrange(const std::vector<tag_t>& order, std::size_t first, std::size_t count) {
    const std::uint64_t low = first ? record(order[first - 1]).m_place : 0;
    // Behind the last feature there is no upper neighbour; this bound makes the step exactly
    // usual_gap.
    const std::uint64_t high =
        first + count < order.size() ? record(order[first + count]).m_place : low + usual_gap * (count + 1);
    const std::uint64_t step = (high - low) / (count + 1);
    // One feature between 65536 and 131072 gets 98304; two get 87381 and 109226. The division
    // rounds down, so the last new place stays below `high`.
    if (step >= least_gap) {
        for (std::size_t i = 0; i < count; ++i) {
            FEATURE_RECORD& f = record(order[first + i]);
            f.set(f.m_place, low + step * (i + 1));
        }
        return;
    }
    // No room is left. The order already holds the new features, so numbering it from 65536 up
    // places them too.
    for (std::size_t i = 0; i < order.size(); ++i) {
        FEATURE_RECORD& f = record(order[i]);
        f.set(f.m_place, usual_gap * (i + 1));
    }
    UPDATE_order_changed();
}
} // namespace KYR
