// One owner for the properties of all classes: their descriptions are its table.
#include "host/jam/property.h"
#include "host/jam/manager.h"
#include "host/jam/members.h"
#include "host/system/text.h"
#include <set>

namespace KYR::Property {
using namespace JAM;

// "FaceGapDistance" -> "face_gap_distance"
static std::string with_underscores(const std::string& name) {
    // Each capital but a leading one opens a new word, so a run of them is split too: "XYPoint"
    // gives "x_y_point".
    std::string out;
    for (const char c : name) {
        const bool capital = c >= 'A' && c <= 'Z';
        if (capital && !out.empty()) out += '_';
        out += capital ? static_cast<char>(c - 'A' + 'a') : c;
    }
    return out;
}

// f(getter, setter or null), class by class upwards, until it answers true. Superseded members are not properties, and
// a class hides those of its base that have the same name.
template <class F> static bool each_property(Class* c, const F& f) {
    // Shared by the whole chain, so a name met in a derived class stays hidden in the classes
    // above it.
    std::set<std::string_view> known;
    for (; c; c = find_class(c->super)) {
        c->declare();
        for (const auto& m : c->members) {
            // The order of these tests counts: a superseded getter is passed over before its name
            // is noted, and so does not hide a valid one further up.
            if (m->op != Op::get || m->superseded || !known.insert(m->name).second) continue;
            // Sought in the getter's own class only. A class that declares a getter again without
            // its setter makes the property read-only, even if its base has one.
            const Member* setter = nullptr;
            for (const auto& s : c->members)
                if (s->op == Op::set && s->name == m->name && !s->superseded) setter = s.get();
            if (f(*m, setter)) return true;
        }
    }
    return false;
}
// When f answers false for a match, the search goes on and may end with false, as if the name were
// unknown.
template <class F> static bool with_property(Class* c, std::string_view name, const F& f) {
    return each_property(c, [&](const Member& getter, const Member* setter) {
        const bool it =
            STR_compare_i(name, getter.name) == 0 || STR_compare_i(name, with_underscores(getter.name)) == 0;
        return it && f(getter, setter);
    });
}

static List read_all(Class* c, tag_t t) {
    List out;
    each_property(c, [&](const Member& getter, const Member*) {
        // The first argument of a getter describes its result. Without an object nothing is
        // called, and the value stays empty beside its type.
        out.push_back({getter.name, {getter.args[0].type, t ? read_property(getter, t) : JAM::Value{}}});
        return false;
    });
    return out;
}
List GetProperties(tag_t t) { return read_all(class_of(t), t); }
List GetProperties(std::string_view cls) { return read_all(find_class(cls), 0); }
List GetSettable(std::string_view cls) {
    List out;
    each_property(find_class(cls), [&](const Member& getter, const Member* setter) {
        if (setter) out.push_back({getter.name, {getter.args[0].type, {}}});
        return false;
    });
    return out;
}

// What a property refuses does no harm where it has that value already: all that was read can be written back.
static void write_back(const Member& getter, const Member& setter, tag_t t, const JAM::Value& v) {
    try {
        write_property(setter, t, v);
    } catch (const Error::Exception&) {
        // The value is read again after a refusal: a property that refuses 5 but holds 5 already
        // is passed over, any other refusal goes on to the caller.
        if (read_property(getter, t) != v) throw;
    }
}
void SetProperties(tag_t t, const List& values) {
    each_property(class_of(t), [&](const Member& getter, const Member* setter) {
        // Names must match exactly here, unlike in GetProperty. The first entry of a name wins: of
        // "Radius" 5 and "Radius" 7, only 5 is written. Entries without a settable property are
        // ignored.
        for (const auto& [name, value] : values)
            if (setter && name == getter.name) {
                write_back(getter, *setter, t, value.value);
                break;
            }
        return false;
    });
}

std::optional<Value> GetProperty(tag_t t, std::string_view name) {
    if (!t) ERROR_raise(Fault::null_object);
    // Stays empty when no getter matches, which differs from a property that was found and holds
    // an empty value.
    std::optional<Value> out;
    with_property(class_of(t), name, [&](const Member& getter, const Member*) {
        out = Value{getter.args[0].type, read_property(getter, t)};
        return true;
    });
    return out;
}

int SetProperty(tag_t t, std::string_view name, const JAM::Value& value) {
    if (!t) ERROR_raise(Fault::null_object);
    const bool known = with_property(class_of(t), name, [&](const Member& getter, const Member* setter) {
        // A sub-object can't be replaced as a whole, so its name is treated as unknown and ends in
        // the wrong_argument code.
        if (getter.sub_object.value_or(false)) return false;
        if (setter) write_property(*setter, t, value);
        return true;
    });
    return known ? 0 : Fault::wrong_argument;
}
} // namespace KYR::Property
