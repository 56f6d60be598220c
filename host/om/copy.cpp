// Copies objects by their stored attributes, and their kernel bodies through the codec of the part files.
#include "host/om/copy.h"
#include "host/om/part_file.h"
#include "host/om/store.h"

namespace KYR::OM {
namespace {
// Works in two passes. copy() makes the objects with the tags of the originals still in them, and
// settle_references() exchanges those tags once m_copies is complete, so cycles and references to
// objects copied later come out right.
class Copier {
  public:
    Copier(tag_t part, const std::function<tag_t(tag_t)>& instead) : m_part(part), m_instead(instead) {
        if (m_codec) m_codec->start_part();
    }

    void copy(Object& from, tag_t owner) {
        if (m_copies.contains(from.ask_tag())) return;
        Object& to = *create(from.ask_class(), m_part);
        Store::place(to, m_part, owner);
        m_copies[from.ask_tag()] = to.ask_tag();
        m_made.push_back(&to);
        for (const Attribute* a : from.ask_class().all_attributes)
            if (a->is_stored()) a->type->put(a->member(to), a->type->get(a->member(from)));
        // `to` still holds the tags of the originals here, so find() gives the originals. What
        // `from` refers to as owned but does not own is not copied along.
        Store::each_reference(to, [&](std::uint32_t& t, Reference k) {
            Object* owned = k == Reference::owned ? find(t) : nullptr;
            if (owned && owned->ask_owner() == &from) copy(*owned, to.ask_tag());
        });
    }
    void settle_references() {
        for (Object* o : m_made) {
            Store::each_reference(*o, [this](std::uint32_t& t, Reference k) {
                if (t) t = k == Reference::kernel ? mapped_entity(t) : mapped(t);
            });
            Store::get().touch(*o);
        }
    }
    const std::vector<Object*>& made() const { return m_made; }
    const TagMap& copies() const { return m_copies; }

  private:
    tag_t mapped(tag_t t) const {
        const auto copy = m_copies.find(t);
        return copy != m_copies.end() ? copy->second : t ? m_instead(t) : 0;
    }
    // A body is copied whole when the first reference into it turns up; later ones find the copy
    // in m_bodies, and the place of the entity in the old body leads to its match in the new one.
    std::uint32_t mapped_entity(std::uint32_t e) {
        const auto [body, place] = m_codec ? m_codec->place_of(BV_ENTITY_t{e}) : OM_body_codec::Place{};
        if (body == BV_ENTITY_null) return 0;
        const auto [copy, is_new] = m_bodies.try_emplace(body);
        if (is_new)
            copy->second = m_codec->read(m_codec->write(body, [](tag_t) {}), [this](tag_t t) { return mapped(t); });
        return static_cast<std::uint32_t>(m_codec->at(copy->second, place));
    }

    const tag_t m_part;
    // Kept by reference, so the function must outlive the Copier. deep_copy() holds it in a named
    // std::function; a temporary would be gone after the constructor.
    const std::function<tag_t(tag_t)>& m_instead;
    OM_body_codec* const m_codec = Store::get().codec;
    TagMap m_copies;
    std::vector<Object*> m_made;
    std::unordered_map<BV_ENTITY_t, BV_ENTITY_t> m_bodies;
};
} // namespace

TagMap copy_to_part(std::span<const tag_t> objects, tag_t part, const std::function<tag_t(tag_t)>& instead) {
    Copier copier(part, instead);
    for (const tag_t t : objects) copier.copy(*find(t), 0);
    copier.settle_references();
    for (Object* o : copier.made()) o->on_loaded();
    return copier.copies();
}
Object* deep_copy(const Object& o, const Object* beside) {
    const std::function same = [](tag_t t) { return t; };
    Copier copier((beside ? beside : &o)->ask_part(), same);
    copier.copy(*find(o.ask_tag()), OM_ask_object_tag(beside ? beside->ask_owner() : nullptr));
    copier.settle_references();
    // copy() enters an object before it goes on to what that owns, so the first one made is the
    // copy of `o`.
    return copier.made()[0];
}
} // namespace KYR::OM
