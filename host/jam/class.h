// The description of an automation class: one Member for each method, getter and setter. Everything else (journal,
// exported functions, scripts, defaults, properties by name, test printing) reads it.
//
// Class files write descriptions with the macros of describe.h; the templates here turn a C++ function into a Member.
#pragma once
#include "host/jam/types.h"
#include "host/system/error.h"
#include <cstdint>
#include <span>
#include <tuple>

namespace KYR::JAM {

enum class Op { method, get, set };
enum class Receiver { object, tag, none }; // C callers pass a pointer, a tag, or nothing (a class without instances)
enum class Dir { in, out, result };
enum class Init { none, full, defaults_only }; // what happens to a new builder; defaults_only leaves its sub-builders

struct Argument {
    Dir dir;
    Type type;
    std::string journal; // its name in the journal
    int attribute = 0;
};

struct Class;
struct Member {
    Class* cls;
    Op op;
    std::string name;    // "ExtendEdges", "CreateFilletBuilder"
    std::string symbol;  // the exported C function
    std::string binding; // the end of the symbol: "get_ExtendEdges"
    Receiver receiver;
    int line;
    std::vector<Argument> args{};

    bool superseded = false;            // kept for old journals; property owners don't know it
    std::optional<bool> sub_object{};   // the getter gives a part of its receiver; by default when nothing sets it
    bool printed = true;                // in test output
    bool any_value = false;             // its body has its own answer to values that an enumeration lacks
    const char* substitution = nullptr; // texts go to this class, which replaces names in them
    int (*body)(const Value& self, std::span<Value> args) = nullptr; // puts outputs into args; answers the code

    // Found by Class::declare unless the class file gives them.
    std::string print{};      // "extendEdges"
    std::string javascript{}; // set when it differs from the automation name: "GetExtendedges"

    std::string automation_name() const; // "GetExtendEdges"
    std::string script_name() const { return javascript.empty() ? automation_name() : javascript; }
};

struct Default {
    const char *name, *metric, *inch = nullptr; // "FirstLeg.Value", "6.25", ".246062"
};

struct Class {
    std::string name, super;
    std::uint32_t identity;
    const char* file;
    std::vector<std::unique_ptr<Member>> members{}; // in the order of the class's slots
    std::vector<Default> defaults{};
    std::vector<std::string> interfaces{};
    Init init = Init::none;

    Class(const char* name, const char* super, std::uint32_t identity, const char* file); // makes the class known
    ~Class(); // withdraws it when its library is unloaded
    Class(const Class&) = delete;
    void declare(); // completes the members; only the first call does anything

  private:
    bool m_declared = false;
};

int invoke(const Member&, const Value& self, std::span<Value> args); // the recorded call of a member
union Word {                                                         // one C parameter
    long long i;
    double d;
    const void* p;
    Word() : i(0) {}
    Word(double x) : d(x) {}
    Word(const void* x) : p(x) {}
    template <class I>
    requires std::is_integral_v<I> Word(I x) : i(x) {}
};
int enter(const Member&, const Word*); // the exported C function of a member; 65 when something went badly wrong

// ---- what may stand after the function in a member line -----------------------------------------------------------

template <Dir D> struct ArgumentOption {
    const char *name, *cls = nullptr;
    int attribute = 0;
    static constexpr Dir dir = D;
};
using in = ArgumentOption<Dir::in>; // in("feature", "QVOpen.Features.Feature")
using out = ArgumentOption<Dir::out>;
using result = ArgumentOption<Dir::result>;

struct named { // its name in test output, where no method stands without one; a property's journal name follows from it
    const char* print;
    void operator()(Member& m) const { m.print = print; }
};
struct as { // the automation class of the last argument, when its C++ type doesn't say it; of a list also what it holds
    const char *name, *list = nullptr, *element = nullptr;
    void operator()(Member& m) const {
        Type& t = m.args.back().type;
        t.name = name;
        t.list = list;
        t.element = element;
    }
};
struct hands { // what a function that is the first argument will be called with
    const char* classes;
    void operator()(Member& m) const { m.args.front().type.element = classes; }
};
struct substitutes {
    const char* cls;
    void operator()(Member& m) const { m.substitution = cls; }
};
inline constexpr auto old = [](Member& m) { m.superseded = true; };
inline constexpr auto no_subobject = [](Member& m) { m.sub_object = false; };
inline constexpr auto any_value = [](Member& m) { m.any_value = true; };
inline constexpr auto unprinted = [](Member& m) { m.printed = false; };

template <class O> void apply(Member& m, std::size_t& next_argument, const O& option) {
    if constexpr (requires { option.dir; }) {
        Argument& a = m.args.at(next_argument++);
        a.dir = option.dir;
        a.journal = option.name;
        a.attribute = option.attribute;
        if (option.cls) a.type.name = option.cls;
    } else
        option(m);
}

// ---- what the C++ signature of a body says ------------------------------------------------------------------------

// For a body that answers with a code: alone, or first in a tuple of outputs.
struct Code {
    int code;
};

// Outputs come from the return value: nothing, one value, or a tuple.
template <class R> struct Results {
    using Types = List<R>;
    static int put(const R& r, Value* v) {
        *v = As<R>::to(r);
        return 0;
    }
};
template <> struct Results<void> { using Types = List<>; };
template <> struct Results<Code> {
    using Types = List<>;
    static int put(Code c, Value*) { return c.code; }
};
template <class... R> struct Results<std::tuple<R...>> {
    using Types = List<R...>;
    static int put(const std::tuple<R...>& t, Value* v) {
        std::apply([&](const R&... r) { ((*v++ = As<R>::to(r)), ...); }, t);
        return 0;
    }
};
template <class... R> struct Results<std::tuple<Code, R...>> {
    using Types = List<R...>;
    static int put(const std::tuple<Code, R...>& t, Value* v) {
        std::apply([&](Code, const R&... r) { ((*v++ = As<R>::to(r)), ...); }, t);
        return std::get<0>(t).code;
    }
};

template <class S, class R, class... A> struct SignatureOf {
    using Self = S;
    using Result = R;
    using Arguments = List<std::remove_cvref_t<A>...>;
};
template <class F> struct Signature : Signature<decltype(&F::operator())> {}; // a lambda
template <class C, class R, class... A> struct Signature<R (C::*)(A...)> : SignatureOf<C, R, A...> {};
template <class C, class R, class... A> struct Signature<R (C::*)(A...) const> : SignatureOf<C, R, A...> {};
template <class R, class... A> struct Signature<R (*)(A...)> : SignatureOf<void, R, A...> {};

template <class L, bool has_self> struct SplitSelf {
    using Self = void;
    using Rest = L;
};
template <class H, class... T> struct SplitSelf<List<H, T...>, true> {
    using Self = H;
    using Rest = List<T...>;
};

// A function or lambda takes the receiver as its first parameter, a member function as its object.
template <auto F, Receiver R, class T = std::remove_const_t<decltype(F)>> struct Binding {
    using Split = SplitSelf<typename Signature<T>::Arguments, R != Receiver::none>;
    using Result = typename Signature<T>::Result;
    using Self = typename Split::Self;
    using Arguments = typename Split::Rest;
    template <class... A> static Result call(A&&... a) { return F(std::forward<A>(a)...); }
};
template <auto F, Receiver R, class C, class T> struct Binding<F, R, T C::*> {
    using Result = typename Signature<T C::*>::Result;
    using Self = C;
    using Arguments = typename Signature<T C::*>::Arguments;
    template <class... A> static Result call(C& c, A&&... a) { return (c.*F)(std::forward<A>(a)...); }
};

template <class... L> struct Join;
template <class... A> struct Join<List<A...>> { using Types = List<A...>; };
template <class... A, class... B, class... Rest> struct Join<List<A...>, List<B...>, Rest...>
    : Join<List<A..., B...>, Rest...> {};

// One member: its typed body and its typed C function.
template <class Id, Receiver R, Op O, auto F> struct Entry {
    using B = Binding<F, R>;
    using Self = typename B::Self;
    using Arguments = typename B::Arguments;
    using Outputs = Results<std::remove_cvref_t<typename B::Result>>;
    static inline const Member* member = nullptr;

    static int body(const Value& self, std::span<Value> args) { return run(self, args, Arguments{}); }
    template <class... A> static int run(const Value& self, std::span<Value> args, List<A...>) {
        const auto call = [&]<std::size_t... I>(std::index_sequence<I...>, auto&... receiver) {
            if constexpr (std::is_void_v<typename B::Result>) {
                B::call(receiver..., As<A>::from(args[I])...);
                return 0;
            } else
                return Outputs::put(B::call(receiver..., As<A>::from(args[I])...), args.data() + sizeof...(A));
        };
        constexpr auto places = std::index_sequence_for<A...>{};
        if constexpr (R == Receiver::none)
            return call(places);
        else if constexpr (std::is_same_v<Self, tag_t>) {
            tag_t t = As<tag_t>::from(self);
            return call(places, t);
        } else {
            OM::Object* o = object(self);
            if (!o) ERROR_raise(Fault::null_object);
            auto* typed = dynamic_cast<Self*>(o);
            if (!typed) wrong_kind(journal_class<Self>());
            return call(places, *typed);
        }
    }

    template <class... X> static bool add(Class& c, const char* name, const char* symbol, const char* binding, int line,
                                          const X&... options) {
        auto& m = *c.members.emplace_back(new Member{&c, O, name, symbol, binding, R, line});
        member = &m;
        m.body = body;
        add_arguments(m, Dir::in, Arguments{});
        add_arguments(m, Dir::result, typename Outputs::Types{});
        [[maybe_unused]] std::size_t next_argument = 0;
        (apply(m, next_argument, options), ...);
        return true;
    }
    template <class... A> static void add_arguments([[maybe_unused]] Member& m, [[maybe_unused]] Dir dir, List<A...>) {
        (m.args.push_back({dir, As<A>::type(), {}}), ...);
    }

    using SelfWord = std::conditional_t<R == Receiver::none, List<>,
                                        std::conditional_t<R == Receiver::tag, List<tag_t>, List<const void*>>>;
    template <class A, class Rs> struct Words;
    template <class... A, class... Rs> struct Words<List<A...>, List<Rs...>>
        : Join<SelfWord, typename As<A>::In..., typename As<Rs>::Out...> {};
    template <class L> struct Exported;
    template <class... W> struct Exported<List<W...>> {
        static int call(W... w) {
            const Word words[] = {Word(w)..., Word()};
            return enter(*member, words);
        }
    };
    using C = Exported<typename Words<Arguments, typename Outputs::Types>::Types>;
};
} // namespace KYR::JAM
