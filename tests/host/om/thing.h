// A part and a class with every kind of member, for the tests of this folder.
#pragma once
#include "host/om/object.h"
#include "host/om/part_file.h"
#include "host/om/undo.h"
#include <array>

namespace test {
// Supplies a part to hold objects and an object class whose members cover numbers, text, lists, a
// plain reference and owned children. Tests call make() to create a numbered object in a part,
// then link objects with SetOther() or SetChild().
enum class Colour { red, green };

class Part : public KYR::OM::TaggedObject {
    OM_BEGIN(Part, TaggedObject)
    OM_PUBLIC
    void InitCreate(std::string uid = {}) { OM_new_part(*this, std::move(uid)); }
};

class Thing : public KYR::OM::TaggedObject {
    using Row = std::array<double, 3>;
    OM_BEGIN(Thing, TaggedObject)
    OM_ATTRIBUTE(1, int, Number, m_number, 7)
    OM_ATTRIBUTE(2, double, Size, m_size, 45.0)
    OM_ATTRIBUTE(3, Colour, Paint, m_paint)
    OM_ATTRIBUTE(4, std::string, Text, m_text, "bead")
    OM_ATTRIBUTE(5, Row, Centre, m_centre)
    OM_ATTRIBUTE(6, KYR::OM::Ref<Thing>, Other, m_other)
    OM_ATTRIBUTE(7, std::vector<KYR::OM::Owned<Thing>>, Children, m_children)
    OM_ATTRIBUTE(8, std::vector<std::string>, Titles, m_titles)
    OM_ATTRIBUTE(9, KYR::OM::Tag, Link, m_link)
    OM_ATTRIBUTE(10, std::vector<bool>, Flags, m_flags)
    OM_PUBLIC
    void InitCreate() {}
    // A Thing is condemned just as long as its number is -99, so SetNumber() switches it on and
    // off.
    static constexpr int condemned = -99; // as a number
    bool is_condemned() const override { return m_number == condemned; }
    // Owned makes this object the owner of t, which is then destroyed along with it.
    void SetChild(std::size_t i, Thing* t) { set_at(m_children, i, KYR::OM::Owned<Thing>(t)); }
};
inline Thing* make(tag_t part, int number) {
    Thing* t = KYR::OM::create<Thing>(part);
    t->SetNumber(number);
    return t;
}
} // namespace test
