// Every registered class, of the host and of the module: undo, copies and part files keep each of its attributes. A new
// class is tested here without a line of its own.
#include "host/om/undo.h"
#include "host/part/part.h"
#include "host/part/udobj.h"
#include "tests/folder.h"
#include <filesystem>
#include <gtest/gtest.h>
#include <iostream>

using namespace KYR::OM;

namespace {
// A value of the same kind that differs from the present one; none for what cannot have another.
std::optional<Value> other_value(const Attribute& a, void* member) {
    const Value now = a.type->get(member);
    if (const auto* n = std::get_if<std::int64_t>(&now)) return std::int64_t{*n == 0}; // fits a logical too
    if (std::holds_alternative<double>(now)) return std::get<double>(now) + 1.5;
    if (std::holds_alternative<std::string>(now)) return std::get<std::string>(now) + "other";
    // A fixed array keeps its size; a list takes one element, whose size is found by trying.
    const std::string& bytes = std::get<Bytes>(now).data;
    std::vector<std::string> candidates{std::string(bytes.size(), '\1')};
    for (std::size_t size = 0; size <= 256; ++size)
        for (const char filling : {'\1', '\0'})
            candidates.push_back(std::string("\1\0\0\0", 4) + std::string(size, filling));
    for (const std::string& c : candidates) {
        try {
            a.type->put(member, Bytes{c});
        } catch (const KYR::Error::Exception&) { continue; }
        const bool fits = a.type->get(member) == Value{Bytes{c}} && c != bytes;
        a.type->put(member, Value{now});
        if (fits) return Bytes{c};
    }
    return std::nullopt;
}

std::vector<Value> values_of(Object& o, bool stored_only = false) {
    std::vector<Value> out;
    for (const Attribute* a : o.ask_class().all_attributes)
        if (!stored_only || (a->is_stored() && !a->type->references)) out.push_back(a->type->get(a->member(o)));
    return out;
}

// References stay as they are: they may only name objects of their own classes.
void change_all(Object& o) {
    o.log();
    for (const Attribute* a : o.ask_class().all_attributes) {
        if (a->type->references) continue;
        const bool is_unstored = o.ask_class().is_transient() && a->type->get(a->member(o)) == Value{Bytes{}};
        if (is_unstored) continue; // a builder's plain record has no packed form through which to change it
        auto v = other_value(*a, a->member(o));
        ASSERT_TRUE(v) << a->name << " takes no other value";
        a->type->put(a->member(o), std::move(*v));
    }
}

struct EveryClass : testing::Test {
    const TemporaryFolder dir;
    tag_t part = PART_create(dir / "a.prt", 0);

    template <class F> void each(const F& f) {
        for (const Class* c : Class::all()) {
            if (!c->create || c->kind & (handle | derived) || c == &PART_part::ThisClass()) continue;
            std::cout << c->name << std::endl; // the last one is the one that crashed
            SCOPED_TRACE(c->name);
            f(*c);
        }
    }
};
} // namespace

TEST_F(EveryClass, UndoBringsBackEachAttribute) {
    each([&](const Class& c) {
        Object* o = create(c, part);
        const auto before = values_of(*o);
        const auto mark = UNDO_KY_set_mark();
        change_all(*o);
        UNDO_KY_undo_to_mark(mark);
        EXPECT_EQ(values_of(*o), before);
        UNDO_KY_delete_mark(mark);
    });
}

TEST_F(EveryClass, ACopyHasEachStoredAttribute) {
    each([&](const Class& c) {
        if (c.is_transient()) return;
        Object* o = create(c, part);
        change_all(*o);
        EXPECT_EQ(values_of(*deep_copy(*o, nullptr), true), values_of(*o, true));
    });
}

TEST_F(EveryClass, APartFileHasEachStoredAttribute) {
    std::map<std::string, std::vector<Value>> saved;
    UDOBJ_data_t all; // refers to them, else those that change_all condemned are not saved
    each([&](const Class& c) {
        if (c.is_transient()) return;
        const auto mark = UNDO_KY_set_mark();
        Object* o = create(c, part);
        change_all(*o);
        try {
            o->on_loaded();
        } catch (const KYR::Error::Exception&) { // its lists and references belong together, and were changed alone
            return UNDO_KY_undo_to_mark(mark);
        }
        saved[ask_handle(o->ask_tag())] = values_of(*o, true);
        all.links.push_back(o->ask_tag());
    });
    UDOBJ_edit_data(UDOBJ_create_udo(part, UDOBJ_create_class("All")), all);
    PART_save(part);
    PART_close(part);
    PART_load(dir / "a.prt");
    for (const auto& [name, values] : saved) {
        Object* o = find(of_handle(name));
        ASSERT_TRUE(o) << name;
        EXPECT_EQ(values_of(*o, true), values) << o->ask_class().name;
    }
}
