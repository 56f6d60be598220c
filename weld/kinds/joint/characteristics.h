// Joints hand on characteristics: what is written on the edges of the plates goes to the joints that run along them,
// but for those that a joint has of its own.
#pragma once
#include "weld/base/characteristics/builder.h"
#include "weld/kinds/joint/pieces.h"

namespace KYR::Weld::Joints {
class Characteristics { // a characteristics builder for one task
  public:
    explicit Characteristics(tag_t read_from = 0, const CharacteristicsInherit* = nullptr);
    ~Characteristics() { m_builder->Destroy(); }
    Characteristics(const Characteristics&) = delete;
    WeldJA::CharacteristicsBuilder& operator*() const { return *m_builder; }
    WeldJA::CharacteristicsBuilder* operator->() const { return m_builder; }

    void Inherit(const CharacteristicsInherit*);
    void ReadOnly(const Pieces& edges); // the entries that none of them has become inactive

  private:
    WeldJA::CharacteristicsBuilder* m_builder;
};
Pieces EdgesOfJoint(const Picks&);
void CopyCharacteristics(tag_t from, tag_t to, const CharacteristicsInherit*);
} // namespace KYR::Weld::Joints
