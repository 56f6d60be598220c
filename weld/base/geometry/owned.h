// A kernel entity that belongs to whoever holds this, and goes with it.
#pragma once
#include "host/kernel/entity.h"

namespace KYR::Weld {
class Owned {
  public:
    Owned() = default;
    explicit Owned(BV_ENTITY_t e) : m_entity(e) {}
    Owned(Owned&& o) noexcept : m_entity(o.release()) {}
    Owned& operator=(Owned&& o) noexcept {
        if (this != &o) reset(o.release());
        return *this;
    }
    ~Owned() { reset(); }

    const BV_ENTITY_t& get() const { return m_entity; }
    operator BV_ENTITY_t() const { return m_entity; }
    explicit operator bool() const { return m_entity != BV_ENTITY_null; }
    BV_ENTITY_t release() { return std::exchange(m_entity, BV_ENTITY_null); }
    void reset(BV_ENTITY_t e = BV_ENTITY_null) { // what died in between, or was rolled back, is skipped
        if (m_entity != BV_ENTITY_null) BV_ENTITY_delete(m_entity);
        m_entity = e;
    }

  private:
    BV_ENTITY_t m_entity = BV_ENTITY_null;
};

class OwnedList { // the same for several
  public:
    OwnedList() = default;
    explicit OwnedList(BV_list l) : m_entities(std::move(l)) {}
    OwnedList(OwnedList&& o) noexcept : m_entities(std::exchange(o.m_entities, {})) {}
    OwnedList& operator=(OwnedList&& o) noexcept {
        std::swap(m_entities, o.m_entities);
        return *this;
    }
    ~OwnedList() { BV_ENTITY_delete(m_entities); }

    void add(BV_ENTITY_t e) { m_entities.push_back(e); }
    void add(const BV_list& l) { m_entities.insert(m_entities.end(), l.begin(), l.end()); }
    const BV_list& get() const { return m_entities; }
    operator BV_span() const { return m_entities; }
    BV_list release() { return std::exchange(m_entities, {}); }

  private:
    BV_list m_entities;
};
} // namespace KYR::Weld
