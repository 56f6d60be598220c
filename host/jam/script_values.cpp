// Numbers, texts, arrays, structures, objects and functions between JavaScript and C++.
#include "host/jam/script_values.h"
#include "host/jam/callback.h"
#include "host/jam/interpreter.h"
#include "host/jam/manager.h"
#include "host/jam/replay.h"
#include "host/system/numbers.h"
#include "host/system/utf8.h"
#include <cmath>

namespace KYR::JAM {

// ---- texts --------------------------------------------------------------------------------------------------------

// JavaScript has characters of 16 bits: one beyond them is a pair, and the interpreter keeps each half by itself.
void push_text(duk_context* d, std::string_view s) {
    // One text stays on the stack throughout, and each piece is joined to it; the empty one is
    // there for the first piece to join.
    duk_push_lstring(d, "", 0);
    for (std::size_t i = 0, from = 0;;) {
        const std::size_t at = i;
        const bool end = i == s.size();
        const char32_t c = end ? 0 : Utf8::next(s, i);
        // Characters that fit into 16 bits are left for a later copy of the whole stretch from
        // `from` to `at`. Utf8::invalid must get past this test to be replaced below, so it may
        // not be under 0x10000.
        if (!end && c < 0x10000) continue;
        duk_push_lstring(d, s.data() + from, at - from);
        duk_concat(d, 2);
        if (end) return;
        from = i;
        const char32_t half = c - 0x10000;
        // U+1F600 leaves 0xF600, which gives the halves 0xD83D and 0xDE00, written as ED A0 BD and
        // ED B8 80. Invalid input becomes the single unit U+FFFD.
        const char32_t units[] = {c == Utf8::invalid ? 0xFFFD : 0xD800 + (half >> 10), 0xDC00 + (half & 0x3FF)};
        for (int k = 0; k < (c == Utf8::invalid ? 1 : 2); ++k) {
            const char bytes[] = {static_cast<char>(0xE0 | units[k] >> 12),
                                  static_cast<char>(0x80 | (units[k] >> 6 & 0x3F)),
                                  static_cast<char>(0x80 | (units[k] & 0x3F))};
            duk_push_lstring(d, bytes, 3);
            duk_concat(d, 2);
        }
    }
}

static char32_t half_at(std::string_view s, std::size_t i, char32_t first) { // 0: no such half of a pair there
    // In three bytes, the codes from 0xD000 to 0xDFFF begin with 0xED, and the halves are among
    // them. The test of the size comes first, so that a text cut short is not read past its end.
    if (i + 3 > s.size() || static_cast<unsigned char>(s[i]) != 0xED) return 0;
    const char32_t c = 0xD000 | (s[i + 1] & 0x3Fu) << 6 | (s[i + 2] & 0x3Fu);
    return c >= first && c < first + 0x400 ? c : 0;
}
static void to_utf8(std::string_view s, std::string& out) {
    out.clear();
    out.reserve(s.size());
    for (std::size_t i = 0; i < s.size();) {
        // The way back from push_text: ED A0 BD ED B8 80 gives 0xD83D and 0xDE00, and 0x10000 +
        // 0xF400 + 0x200 is U+1F600 again. A half without its partner takes the other branch, like
        // an ordinary character.
        const char32_t high = half_at(s, i, 0xD800), low = high ? half_at(s, i + 3, 0xDC00) : 0;
        if (low) {
            Utf8::append(out, 0x10000 + ((high - 0xD800) << 10) + (low - 0xDC00));
            i += 6;
        } else {
            const char32_t c = Utf8::next(s, i);
            Utf8::append(out, c == Utf8::invalid ? 0xFFFD : c);
        }
    }
}
void take_text(duk_context* d, duk_idx_t i, std::string& out) {
    // The conversion replaces the value in its place, so it works on a copy and the caller's
    // number or object stays what it is. The safe variant words an error instead of throwing it,
    // which ScriptFunction::invoke needs after a failed call. The bytes belong to the copy, which
    // is why it is popped last.
    duk_dup(d, i);
    duk_size_t size = 0;
    const char* text = duk_safe_to_lstring(d, -1, &size);
    to_utf8({text, size}, out);
    duk_pop(d);
}

// ---- objects ------------------------------------------------------------------------------------------------------

void keep_prototype(duk_context* d, const char* cls) {
    duk_push_heap_stash(d);
    // The stash has to lie below the prototype, since the put takes its value from the top.
    duk_insert(d, -2);
    duk_put_prop_string(d, -2, cls);
    duk_pop(d);
}
void push_prototype(duk_context* d, const char* cls) {
    duk_push_heap_stash(d);
    duk_get_prop_string(d, -1, cls);
    duk_remove(d, -2);
}
tag_t tag_of(duk_context* d, duk_idx_t i) {
    if (!duk_is_object(d, i)) return 0;
    duk_get_prop_string(d, i, tag_key);
    // An object without the key yields undefined here, and duk_get_uint makes 0 of that.
    const tag_t t = duk_get_uint(d, -1);
    duk_pop(d);
    return t;
}

// One wrapper for each object, so that scripts can compare them.
void push_object(duk_context* d, tag_t t, const char* declared) {
    if (!t) return push_missing_object(d);
    duk_push_heap_stash(d);
    const bool known = duk_get_prop_index(d, -1, t);
    // The declared class only counts when the wrapper is new; for a known one class_of goes by the
    // tag alone.
    const Class* c = class_of(t, known ? "" : declared);
    if (known) {
        if (c) { // a converted weld has another class
            push_prototype(d, c->name.c_str());
            duk_set_prototype(d, -2);
        }
        return duk_remove(d, -2);
    }
    duk_pop(d);
    duk_push_object(d);
    duk_push_uint(d, t);
    duk_put_prop_string(d, -2, tag_key);
    if (c) Interpreter::of(d).met.insert(c->name);
    // An object whose class is unknown still gets a wrapper, with the members of TaggedObject.
    push_prototype(d, c ? c->name.c_str() : "QVOpen.TaggedObject");
    duk_set_prototype(d, -2);
    duk_dup_top(d);
    // The stash holds the wrapper as long as the heap exists, so what a script stores on it is
    // still there when the object comes up again.
    duk_put_prop_index(d, -3, t);
    duk_remove(d, -2);
}

// ---- functions ----------------------------------------------------------------------------------------------------

namespace {
// A JavaScript function in the shape of a C++ callback. It holds just a number, the function's
// index in the array "functions" of the stash, so clones are cheap and call the same function.
struct ScriptFunction : QVOpen::BaseCallback {
    std::shared_ptr<Interpreter> interpreter; // the heap stays as long as somebody may call back
    unsigned number;

    ScriptFunction(std::shared_ptr<Interpreter> i, unsigned n) : interpreter(std::move(i)), number(n) {}
    std::unique_ptr<BaseCallback> clone() const override { return std::make_unique<ScriptFunction>(*this); }
    void invoke(std::span<const tag_t> tags) const override {
        // These live outside of the protected call: a throw in the script leaves it by longjmp,
        // and the failure is carried out in them, to be raised once the interpreter has been left.
        int code = 0;
        std::string text;
        const bool alive = interpreter->run([&] {
            duk_context* d = interpreter->context();
            const auto call = [&] {
                duk_push_heap_stash(d);
                duk_get_prop_string(d, -1, "functions");
                duk_get_prop_index(d, -1, number);
                for (const tag_t t : tags) push_object(d, t, "");
                duk_call(d, static_cast<duk_idx_t>(tags.size()));
            };
            if (!safely<0>(d, call)) {
                if (duk_is_object(d, -1) && duk_get_prop_string(d, -1, "code")) code = duk_get_int(d, -1);
                if (duk_is_object(d, -2)) duk_pop(d);
                take_text(d, -1, text);
                // A script may throw a plain text or an object without a code; that still has to
                // count as a failure below.
                if (!code) code = Fault::foreign_exception;
            }
            duk_pop(d);
        });
        if (!alive) ERROR_raise(Fault::foreign_exception, "The script of this function was ended");
        if (code) ERROR_raise(code, text);
    }
};
} // namespace

static void pull_function(duk_context* d, duk_idx_t i, Value& out) {
    duk_push_heap_stash(d);
    if (!duk_get_prop_string(d, -1, "functions")) {
        duk_pop(d);
        duk_push_array(d);
        duk_dup_top(d);
        duk_put_prop_string(d, -3, "functions");
    }
    // The length is the next free index, so a function that is passed twice gets two numbers.
    // Entries stay, since clones may use their number at any time.
    const auto number = static_cast<unsigned>(duk_get_length(d, -1));
    duk_dup(d, i);
    duk_put_prop_index(d, -2, number);
    duk_pop_2(d);
    out = Callback(std::make_shared<ScriptFunction>(Interpreter::of(d).shared_from_this(), number));
}

// ---- values -------------------------------------------------------------------------------------------------------

static bool pull_array(duk_context* d, duk_idx_t i, const Type& t, Value& out) {
    if (!duk_is_array(d, i)) return false;
    const Type element = t.one();
    auto& values = out.emplace<Values>();
    for (duk_uarridx_t k = 0; k < duk_get_length(d, i); ++k) {
        if (!duk_get_prop_index(d, i, k)) return false; // a list may claim any length
        // After false the item is still on the stack, so callers cannot count on the height of the
        // stack then.
        if (!pull(d, -1, element, values.emplace_back())) return false;
        duk_pop(d);
    }
    return true;
}
static bool pull_structure(duk_context* d, duk_idx_t i, const Type& t, Value& out) {
    if (!duk_is_object(d, i)) return false;
    tag_of(d, i); // throws for what a replay lacks
    auto& values = out.emplace<Values>();
    for (const Field& f : *t.fields) {
        // A field that is left out arrives as undefined, and pull decides by the field's type
        // whether that will do: an object may be missing, a number may not.
        duk_get_prop_string(d, i, f.name);
        if (!pull(d, -1, f.type, values.emplace_back())) return false;
        duk_pop(d);
    }
    return true;
}
static bool pull_tag(duk_context* d, duk_idx_t i, const Type& t, Value& out) {
    const tag_t tag = tag_of(d, i);
    if (!tag) return false;
    out = Tag{tag};
    const Class* c = class_of(tag);
    return !c || !find_class(t.name) || is_a(c, t.name); // a class that nobody describes takes any object
}

bool pull(duk_context* d, duk_idx_t i, const Type& t, Value& out) {
    // The functions below push values before they read `i`; -1 would by then mean another value.
    // An argument beyond the top becomes a negative index and counts as nothing.
    i = duk_normalize_index(d, i);
    const bool nothing = i < 0 || duk_is_null_or_undefined(d, i);
    if (i >= 0 && duk_is_undefined(d, i) && Interpreter::of(d).replays) return false; // no journal says that
    if (nothing && t.array) return out.emplace<Values>(), true;
    if (nothing && t.kind == Kind::String) return *t.name; // a text that may be left out has a type with a name
    // `out` stays as it was in these cases. Numbers, logicals, enumerations and structures cannot
    // be left out.
    if (nothing) return t.kind == Kind::Tag || t.kind == Kind::Ptr || t.kind == Kind::Function || t.kind == Kind::Plain;
    if (t.array) return pull_array(d, i, t, out);
    switch (t.kind) {
    case Kind::Int:
    case Kind::Enum: {
        const double number = duk_get_number_default(d, i, NAN);
        // 3.0 passes and 2.5 does not. The range is tested before the cast, which is undefined
        // outside of it; infinity fails here too.
        if (number != std::trunc(number) || number < -2147483648.0 || number > 2147483647) return false; // also for NaN
        out = static_cast<int>(number);
        return true;
    }
    case Kind::Double:
        out = static_cast<double>(duk_get_number(d, i));
        return duk_is_number(d, i);
    case Kind::Logical:
        out = duk_get_boolean(d, i) != 0;
        return duk_is_boolean(d, i);
    case Kind::String:
        if (!duk_is_string(d, i) && !duk_is_number(d, i)) return false; // a formula may well be a number
        take_text(d, i, out.emplace<std::string>());
        return true;
    case Kind::Tag:
    case Kind::Ptr:
        return pull_tag(d, i, t, out);
    case Kind::Struct:
        return pull_structure(d, i, t, out);
    case Kind::Plain:
        // The order matters: 5 stays an integer because Int is tried before Double, and String
        // comes last because it would accept numbers as well.
        for (const Kind kind : {Kind::Logical, Kind::Int, Kind::Double, Kind::String})
            if (pull(d, i, Type{kind}, out)) return true;
        return false;
    case Kind::Function:
        if (!duk_is_function(d, i)) return false;
        pull_function(d, i, out);
        return true;
    }
    return false;
}

// Goes by what the value holds; the type only tells lists from structures and gives the names of
// fields and the declared class. An empty value becomes an empty list or null.
void push(duk_context* d, const Type& t, const Value& v) {
    if (const auto* a = std::get_if<Values>(&v)) {
        if (t.array)
            duk_push_array(d);
        else
            duk_push_object(d);
        for (std::size_t i = 0; i < a->size(); ++i) {
            // The values of a structure stand in the order of its fields, as pull_structure fills
            // them, so there may not be more of them than fields.
            push(d, t.array ? t.one() : (*t.fields)[i].type, (*a)[i]);
            if (t.array)
                duk_put_prop_index(d, -2, static_cast<duk_uarridx_t>(i));
            else
                duk_put_prop_string(d, -2, (*t.fields)[i].name);
        }
    } else if (const auto* b = std::get_if<bool>(&v))
        duk_push_boolean(d, *b);
    else if (const auto* i = std::get_if<int>(&v))
        duk_push_int(d, *i);
    else if (const auto* n = std::get_if<double>(&v))
        duk_push_number(d, WithoutNoise(*n));
    else if (const auto* s = std::get_if<std::string>(&v))
        push_text(d, *s);
    else if (const auto* o = std::get_if<Tag>(&v))
        push_object(d, o->tag, t.name);
    else if (t.array)
        duk_push_array(d);
    else
        duk_push_null(d);
}
} // namespace KYR::JAM
