// The record of a weld and the items of its feature: one function per weld names each row once, for reading and
// writing.
//
//     void exchange(ItemIO& io, FillRecord& d) {
//         io.row<ItemKind::Tag>(0, 0, d.faces, d.direction, d.boundary);
//         io.row<ItemKind::ExpressionLen>(1, 2, d.width, d.height);
//     }
#pragma once
#include "host/feature/items.h"
#include "host/math/math.h"
#include "host/om/update.h"
#include "weld/base/terms/formula.h"
#include <algorithm>
#include <array>

namespace KYR::Weld {
template <class F> struct OldEntry { F& older; };
template <class F> struct OutEntry { F sent; };
template <class F> OldEntry<F> old(F& field) { return {field}; } // of an older layout: read, and written empty
template <class F> OutEntry<F> out(F value) { return {value}; }  // for others to read; never read back

// One value as an item keeps it, and as the weld uses it: flags and options are whole numbers, objects are tags.
template <ItemKind K, class F> typename ItemTypes<K>::Value to_item(const F& field) {
    if constexpr (std::is_convertible_v<F, const OM::Object*> && std::is_same_v<typename ItemTypes<K>::Value, tag_t>)
        return OM_ask_object_tag(field);
    else
        return static_cast<typename ItemTypes<K>::Value>(field);
}
template <class F, class V> F from_item(const V& value) {
    if constexpr (std::is_pointer_v<F> && std::is_same_v<V, tag_t>)
        return OM::find_as<std::remove_pointer_t<F>>(value);
    else
        return static_cast<F>(value);
}

class ItemIO {
  public:
    ItemIO(DieDesItems& items, bool write) : writing(write), m_items(items) {}
    const bool writing;

    // The fields are the entries of the item from 0 on; a point takes three, an array one for each element. Reading
    // leaves a field as it is when its entry is missing, and the whole row when there are fewer entries than `needed`.
    // Writing makes the item when it is missing.
    template <ItemKind K, class... F> void row(int slot, std::size_t needed, F&&... fields) {
        if (writing) {
            std::vector<Entry<K>> now;
            (put<K>(now, fields), ...);
            store<K>(slot, now);
        } else if (const auto* item = m_items.Item<GenericItem<K>>(slot)) {
            const auto stored = item->Ask();
            std::size_t i = 0;
            if (stored.size() >= needed) (take<K>(stored, i, fields), ...);
        }
    }
    template <ItemKind K, class T> void list(int slot, std::vector<T>& values) {
        if (writing) {
            std::vector<Entry<K>> now;
            for (const T& v : values) put<K>(now, v);
            store<K>(slot, now);
        } else if (const auto* item = m_items.Item<GenericItem<K>>(slot)) {
            const auto stored = item->Ask();
            values.clear();
            for (std::size_t i = 0; i < stored.size();) take<K>(stored, i, values.emplace_back());
        }
    }
    // Tags of objects that were made for this feature alone: those that drop out are deleted with the next update.
    template <class... F> void owned(int slot, std::size_t needed, F&&... fields) {
        std::vector<tag_t> before;
        if (const auto* item = m_items.Item<DIEDES_GENERIC_tag>(slot); item && writing) before = item->Ask();
        row<ItemKind::Tag>(slot, needed, fields...);
        if (!writing) return;
        const std::vector<tag_t> now = m_items.Item<DIEDES_GENERIC_tag>(slot)->Ask();
        for (const tag_t t : before)
            if (t && std::find(now.begin(), now.end(), t) == now.end()) UPDATE_log_object_to_delete(t);
    }

  private:
    template <ItemKind K> struct Entry {
        typename ItemTypes<K>::Value value{};
        const std::string* text = nullptr; // of a formula without an object
    };
    static constexpr bool of_expressions(ItemKind k) {
        return k == ItemKind::Expression || k == ItemKind::ExpressionLen;
    }

    template <ItemKind K> void store(int slot, const std::vector<Entry<K>>& now) {
        auto& item = m_items.NeedItem<GenericItem<K>>(slot);
        if constexpr (of_expressions(K)) {
            item.resize(static_cast<int>(now.size()));
            for (std::size_t i = 0; i < now.size(); ++i) // objects first: a text must not change one that stays in use
                if (!now[i].text) item.Set(static_cast<int>(i), now[i].value);
            for (std::size_t i = 0; i < now.size(); ++i)
                if (now[i].text) item.SetText(static_cast<int>(i), *now[i].text);
        } else {
            std::vector<typename ItemTypes<K>::Value> values;
            for (const auto& e : now) values.push_back(e.value);
            item.Set(values);
        }
    }

    template <ItemKind K, class F> static void put(std::vector<Entry<K>>& row, const F& field) {
        if constexpr (requires { field.older; })
            row.push_back({});
        else if constexpr (requires { field.sent; })
            put<K>(row, field.sent);
        else if constexpr (of_expressions(K) && std::is_same_v<F, Formula>)
            row.push_back({field.exp, field.exp ? nullptr : &field.text});
        else if constexpr (requires { field.x, field.y, field.z; })
            row.insert(row.end(), {{field.x}, {field.y}, {field.z}});
        else if constexpr (requires { std::tuple_size<F>::value; })
            for (const auto& f : field) put<K>(row, f);
        else
            row.push_back({to_item<K>(field)});
    }

    template <ItemKind K, class F>
    static void take(const std::vector<typename ItemTypes<K>::Value>& stored, std::size_t& i, F& field) {
        if constexpr (requires { field.older; })
            take<K>(stored, i, field.older);
        else if constexpr (requires { field.sent; })
            ++i;
        else if constexpr (requires { field.x, field.y, field.z; }) {
            take<K>(stored, i, field.x);
            take<K>(stored, i, field.y);
            take<K>(stored, i, field.z);
        } else if constexpr (requires { std::tuple_size<F>::value; }) {
            for (auto& f : field) take<K>(stored, i, f);
        } else if (i < stored.size()) {
            const auto& v = stored[i++];
            if constexpr (of_expressions(K) && std::is_same_v<F, Formula>) {
                if (v) field = {v, v->ask_rhs(), v->ask_value()};
            } else
                field = from_item<F>(v);
        }
    }

    DieDesItems& m_items;
};

// Accessors of one entry, for features and modules without a record. A missing entry reads 0.
//     WELD_ITEM(0, 3, Integer, bool, ReverseDirection)    // GetReverseDirection(), SetReverseDirection(v)
#define WELD_ITEM(SLOT, ENTRY, KIND, TYPE, NAME)                                                                       \
    TYPE Get##NAME() const {                                                                                           \
        return KYR::Weld::from_item<TYPE>(GetSingleDieDesItems<KYR::ItemKind::KIND>(SLOT, ENTRY));                     \
    }                                                                                                                  \
    void Set##NAME(TYPE v) {                                                                                           \
        SetSingleDieDesItems<KYR::ItemKind::KIND>(SLOT, ENTRY, KYR::Weld::to_item<KYR::ItemKind::KIND>(v));            \
    }

// Stores what the feature has made now. An object of the last build keeps its tag and takes over the new one's
// geometry, so that whoever refers to it finds it again.
void KeepOutputs(DieDesItems&, int slot, std::vector<tag_t> made);
} // namespace KYR::Weld
