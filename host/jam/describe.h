// For class files only (…_ja.cpp): one line for each member of an automation class, in the order of its slots.
//
//     #include "fillet_builder.h"
//     #include "host/jam/describe.h"
//     #define JA_PREFIX FILLET_BUILDER                       // exported names: XJA_FILLET_BUILDER_get_ExtendEdges
//     CLASS(KYR::WeldJA::FilletBuilder, "QVOpen.Features.FeatureBuilder", 0x61D4C177, object)
//     VALUE(ExtendEdges)                                     // GetExtendEdges and SetExtendEdges of the builder
//     OWNED(FirstLeg)                                        // GetFirstLeg: a part of the builder, read only
//     PROPERTY(SeedPoint2, &B::GetSeedPoint2, &B::ComputeSeed2, named("seedPoint1"))
//     METHOD(GetCsys, ([](B& b) { return std::tuple{b.origin, b.csys}; }), out("origin"), out("csys"))
//     DEFAULTS({"FirstLeg.Value", "6.25", ".246062"}, {"ContourType", "None"})
//
// The C++ class names itself with OM_JOURNAL_CLASS("QVOpen.Weld.FilletBuilder"). A function is a member function, or a
// function or lambda whose first parameter is the receiver; what it returns are the outputs. It raises errors, or
// answers Code{…}. Enumerations and structures in its signature need a JA_ENUM or JA_STRUCT beside them. A lambda
// stands in a pair of round brackets.
#pragma once
#include "host/jam/class.h"
#include "host/jam/common_types.h"

// Several classes may share a file, each in a namespace of its own.
#define CLASS(TYPE, SUPER, IDENTITY, RECEIVER) NAMED_CLASS(TYPE, TYPE::journalClass, SUPER, IDENTITY, RECEIVER)
#define NAMED_CLASS(TYPE, NAME, SUPER, IDENTITY, RECEIVER) /* TYPE void: a class without instances */                  \
    using namespace KYR::JAM;                                                                                          \
    namespace {                                                                                                        \
    using B [[maybe_unused]] = TYPE;                                                                                   \
    constexpr Receiver ja_receiver = Receiver::RECEIVER;                                                               \
    Class ja_class{NAME, SUPER, IDENTITY, __FILE__};                                                                   \
    }

#define JA_JOIN_(a, b, c, d) a##b##c##d
#define JA_JOIN(a, b, c, d) JA_JOIN_(a, b, c, d)
#define JA_MEMBER(...) JA_MEMBER_(__VA_ARGS__)
// The exported name is an alias of the typed C function, so that no second list of names is needed.
#define JA_MEMBER_(SYMBOL, BINDING, OP, RECEIVER, NAME, F, ...)                                                        \
    namespace {                                                                                                        \
    struct SYMBOL##_id;                                                                                                \
    using SYMBOL##_entry = Entry<SYMBOL##_id, RECEIVER, Op::OP, (F)>;                                                  \
    const bool SYMBOL##_added =                                                                                        \
        SYMBOL##_entry::add(ja_class, #NAME, #SYMBOL, BINDING, __LINE__ __VA_OPT__(, ) __VA_ARGS__);                   \
    [[gnu::used]] void SYMBOL##_alias() {                                                                              \
        asm(".globl " #SYMBOL "\n\t.type " #SYMBOL ",@function\n\t.set " #SYMBOL                                       \
            ",%c0" ::"i"(&SYMBOL##_entry::C::call));                                                                   \
    }                                                                                                                  \
    }
#define JA_LINE(X, PART, SUFFIX, OP, RECEIVER, NAME, F, ...)                                                           \
    JA_MEMBER(JA_JOIN(X, JA_PREFIX, PART, SUFFIX), &#PART #SUFFIX[1], OP, RECEIVER, NAME, F __VA_OPT__(, ) __VA_ARGS__)

// The suffix is the end of the exported name where it differs from the member's name; the number that of an overload.
#define GET_AS(SUFFIX, NAME, F, ...) JA_LINE(XJA_, _get_, SUFFIX, get, ja_receiver, NAME, F __VA_OPT__(, ) __VA_ARGS__)
#define SET_AS(SUFFIX, NAME, F, ...) JA_LINE(XJA_, _set_, SUFFIX, set, ja_receiver, NAME, F __VA_OPT__(, ) __VA_ARGS__)
#define METHOD_AS(SUFFIX, NAME, F, ...)                                                                                \
    JA_LINE(XJA_, _, SUFFIX, method, ja_receiver, NAME, F __VA_OPT__(, ) __VA_ARGS__)
#define GET_N(N, SUFFIX, NAME, F, ...)                                                                                 \
    JA_LINE(X##N##JA_, _get_, SUFFIX, get, ja_receiver, NAME, F __VA_OPT__(, ) __VA_ARGS__)
#define SET_N(N, SUFFIX, NAME, F, ...)                                                                                 \
    JA_LINE(X##N##JA_, _set_, SUFFIX, set, ja_receiver, NAME, F __VA_OPT__(, ) __VA_ARGS__)
#define METHOD_N(N, SUFFIX, NAME, F, ...)                                                                              \
    JA_LINE(X##N##JA_, _, SUFFIX, method, ja_receiver, NAME, F __VA_OPT__(, ) __VA_ARGS__)
#define METHOD_BY_TAG(SUFFIX, NAME, F, ...)                                                                            \
    JA_LINE(XJA_, _, SUFFIX, method, Receiver::tag, NAME, F __VA_OPT__(, ) __VA_ARGS__)

#define PROPERTY_AS(SUFFIX, NAME, G, S, ...)                                                                           \
    GET_AS(SUFFIX, NAME, G __VA_OPT__(, ) __VA_ARGS__) SET_AS(SUFFIX, NAME, S __VA_OPT__(, ) __VA_ARGS__)
#define VALUE_AS(SUFFIX, NAME, ...) PROPERTY_AS(SUFFIX, NAME, &B::Get##NAME, &B::Set##NAME __VA_OPT__(, ) __VA_ARGS__)
#define OWNED_AS(SUFFIX, NAME, ...) GET_AS(SUFFIX, NAME, &B::Get##NAME __VA_OPT__(, ) __VA_ARGS__)

#define GET(NAME, ...) GET_AS(NAME, NAME, __VA_ARGS__)
#define SET(NAME, ...) SET_AS(NAME, NAME, __VA_ARGS__)
#define METHOD(NAME, ...) METHOD_AS(NAME, NAME, __VA_ARGS__)
#define PROPERTY(NAME, ...) PROPERTY_AS(NAME, NAME, __VA_ARGS__)
#define VALUE(NAME, ...) VALUE_AS(NAME, NAME __VA_OPT__(, ) __VA_ARGS__)
#define OWNED(NAME, ...) OWNED_AS(NAME, NAME __VA_OPT__(, ) __VA_ARGS__)

#define JA_SETUP(...)                                                                                                  \
    namespace {                                                                                                        \
    const bool JA_JOIN(ja_setup_, __LINE__, , ) = (__VA_ARGS__, true);                                                 \
    }
// What a new builder gets: nothing but its sub-builders' turn, the defaults too, or the defaults alone.
#define INITIALISED JA_SETUP(ja_class.init = Init::full)
#define DEFAULTS(...) JA_SETUP(ja_class.init = Init::full, ja_class.defaults = {__VA_ARGS__})
#define DEFAULTS_ONLY(...) JA_SETUP(ja_class.init = Init::defaults_only, ja_class.defaults = {__VA_ARGS__})
#define IMPLEMENTS(NAME) JA_SETUP(ja_class.interfaces.push_back(NAME))
