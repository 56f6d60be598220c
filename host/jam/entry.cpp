// The exported C functions: C arguments become values, the call is recorded, outputs go to the caller's places.
#include "host/jam/callback.h"
#include "host/jam/fault.h"
#include "host/jam/members.h"
#include "host/system/memory.h"

namespace KYR::JAM {
namespace {
// A customer's plain function. Attribute 2 of its argument says that it takes two tags.
struct PlainFunction : QVOpen::BaseCallback {
    const void* function;
    bool takes_two;
    PlainFunction(const void* f, bool two) : function(f), takes_two(two) {}
    std::unique_ptr<BaseCallback> clone() const override { return std::make_unique<PlainFunction>(*this); }
    void invoke(std::span<const tag_t> tags) const override {
        if (takes_two)
            reinterpret_cast<void (*)(tag_t, tag_t)>(const_cast<void*>(function))(tags[0], tags[1]);
        else
            reinterpret_cast<void (*)(tag_t)>(const_cast<void*>(function))(tags[0]);
    }
};

Value take_input(const Argument& a, const Word*& w) {
    const Type& t = a.type;
    if (t.array) {
        const int count = static_cast<int>(w++->i);
        const auto* cells = static_cast<const char*>(w++->p);
        Values out;
        for (int i = 0; i < count; ++i) out.push_back(load(t.one(), cells + i * t.size));
        return out;
    }
    if (t.kind == Kind::Struct || t.kind == Kind::Plain) return load(t, w++->p);
    if (t.kind != Kind::Function) return load(t, w++);
    const void* function = w++->p;
    return function ? Callback(std::make_shared<PlainFunction>(function, a.attribute == 2)) : Callback();
}

// A call that failed leaves single outputs as they were; arrays are always set, so that the caller may free them.
void give_output(const Type& t, const Value& v, const Word*& w) {
    void* place = t.counted ? const_cast<void*>(w++->p) : nullptr;
    if (!t.array) {
        if (v.index() != 0 || t.kind == Kind::Plain) store(t, v, place);
        return;
    }
    auto** cells = static_cast<void**>(const_cast<void*>(w++->p));
    const auto* a = std::get_if<Values>(&v);
    const std::size_t count = a ? a->size() : 0;
    if (place) *static_cast<int*>(place) = static_cast<int>(count);
    if (cells) *cells = nullptr;
    if (!count) return;
    *cells = SM_alloc(count * t.size);
    for (std::size_t i = 0; i < count; ++i) store(t.one(), (*a)[i], static_cast<char*>(*cells) + i * t.size);
}

int call(const Member& m, const Word* w) {
    Value self;
    if (m.receiver == Receiver::tag) self = Tag{static_cast<tag_t>(w++->i)};
    if (m.receiver == Receiver::object) self = Tag{OM_ask_object_tag(static_cast<const OM::Object*>(w++->p))};
    Values args(m.args.size());
    std::size_t i = 0;
    for (; i < args.size() && m.args[i].dir == Dir::in; ++i) args[i] = take_input(m.args[i], w);
    const int code = invoke(m, self, args);
    for (; i < args.size(); ++i) give_output(m.args[i].type, args[i], w);
    return code;
}
} // namespace

int enter(const Member& m, const Word* words) {
    const CallState before = call_state();
    int code = 65;
    auto run = [&] {
        try {
            code = call(m, words);
        } catch (...) { // nothing may unwind into C
            code = 65;
        }
    };
    if (survives_faults(run)) return code;
    call_state() = before;
    return 65;
}
} // namespace KYR::JAM
