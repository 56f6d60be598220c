// Kernel entities and host curves that belong to whoever holds them here, and go with it.
#pragma once
#include "host/kernel/entity.h"
#include "host/om/object.h"

namespace KYR::Weld {
// What died in between, or was rolled back, is skipped.
inline void Discard(BV_ENTITY_t e) { BV_ENTITY_delete(e); }
inline void Discard(tag_t curve) { OM::destroy(OM::find(curve)); }

// Can be moved but not copied, so one holder discards each handle. `Tag{}` stands for holding
// nothing.
template <class Tag> class OwnedTag {
  public:
    OwnedTag() = default;
    explicit OwnedTag(Tag h) : m_handle(h) {}
    OwnedTag(OwnedTag&& o) noexcept : m_handle(o.release()) {}
    OwnedTag& operator=(OwnedTag&& o) noexcept {
        if (this != &o) reset(o.release());
        return *this;
    }
    ~OwnedTag() { reset(); }

    const Tag& get() const { return m_handle; }
    // Lends the handle; the holder keeps it and must outlive its use.
    operator Tag() const { return m_handle; }
    explicit operator bool() const { return m_handle != Tag{}; }
    Tag release() { return std::exchange(m_handle, Tag{}); }
    // Runs for empty and moved-from holders too, so `Discard` has to accept `Tag{}`. Do not pass
    // the handle already held: it would be discarded and kept.
    void reset(Tag h = {}) { Discard(std::exchange(m_handle, h)); }

  private:
    Tag m_handle{};
};
using Owned = OwnedTag<BV_ENTITY_t>;
using ScratchCurve = OwnedTag<tag_t>;
using ScratchCurves = std::vector<ScratchCurve>;
// The tags are lent: they hold good as long as `curves` does.
inline std::vector<tag_t> TagsOf(const ScratchCurves& curves) { return {curves.begin(), curves.end()}; }

class OwnedList { // several kernel entities
  public:
    OwnedList() = default;
    explicit OwnedList(BV_list l) : m_entities(std::move(l)) {}
    OwnedList(OwnedList&& o) noexcept : m_entities(std::exchange(o.m_entities, {})) {}
    // What this list held moves into `o`, and lives until that one is destroyed or gives it up.
    OwnedList& operator=(OwnedList&& o) noexcept {
        std::swap(m_entities, o.m_entities);
        return *this;
    }
    ~OwnedList() { BV_ENTITY_delete(m_entities); }

    // Takes the entity over; nobody else may delete it afterwards.
    void add(BV_ENTITY_t e) { m_entities.push_back(e); }
    void add(const BV_list& l) { m_entities.insert(m_entities.end(), l.begin(), l.end()); }
    const BV_list& get() const { return m_entities; }
    operator BV_span() const { return m_entities; }
    // The caller must delete these from now on.
    BV_list release() { return std::exchange(m_entities, {}); }

  private:
    BV_list m_entities;
};
} // namespace KYR::Weld
