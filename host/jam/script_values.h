// Inside of host/jam only: values on their way into and out of JavaScript.
//
// All of this may be unwound by longjmp: it runs inside of safely(), and the C++ objects that it fills live outside.
#pragma once
#include "host/jam/types.h"
#include <duktape.h>

namespace KYR::JAM {
// Leaves one value: what `f` has pushed last, when it has results, or an error when the answer is false.
template <duk_ret_t results, class F> bool safely(duk_context* d, const F& f) {
    const auto call = [](duk_context*, void* data) -> duk_ret_t { return (*static_cast<const F*>(data))(), results; };
    return duk_safe_call(d, call, const_cast<F*>(&f), 0, 1) == DUK_EXEC_SUCCESS;
}

bool pull(duk_context*, duk_idx_t, const Type&, Value& out); // false: not of this type
void push(duk_context*, const Type&, const Value&);
void push_text(duk_context*, std::string_view);
void take_text(duk_context*, duk_idx_t, std::string& out); // any value, as JavaScript words it

// Objects: what the prototype of a class is kept under, and the tag inside of a wrapper.
inline constexpr char tag_key[] = DUK_HIDDEN_SYMBOL("tag");
void push_object(duk_context*, tag_t, const char* declared);
tag_t tag_of(duk_context*, duk_idx_t);              // 0: no object of the automation
void push_prototype(duk_context*, const char* cls); // undefined: no such class
void keep_prototype(duk_context*, const char* cls); // takes it from the top
} // namespace KYR::JAM
