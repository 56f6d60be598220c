// Weld symbols of a part: what they point to, and what they belong to.
#pragma once
#include "host/math/math.h"
#include "host/part/entity.h"
#include <span>
#include <vector>

namespace KYR::Annot {
struct LeaderDefinition {
    tag_t object = 0; // on which the leader ends
    Point3 point;     // there, in the units of the part
    int arrowhead = 0;
};
struct SymbolData {
    tag_t weld = 0;   // the feature that it tells of; the symbol goes with it
    tag_t anchor = 0; // the body or curve of the weld to which it is attached
    bool isPmi = false;
    double spaceFactor = 1.0; // of the part's annotations
    std::vector<LeaderDefinition> leaders;
    std::vector<tag_t> associated;
};

class Weld : public ENTITY {
    OM_BEGIN(Weld, ENTITY)
    OM_JOURNAL_CLASS("QVOpen.Annotations.Weld")
    OM_MEMBER(1, OM::Ref<ENTITY>, m_weld)
    OM_MEMBER(2, OM::Ref<ENTITY>, m_anchor)
    OM_MEMBER(3, bool, m_isPmi)
    OM_MEMBER(4, double, m_spaceFactor, 1.0)
    OM_MEMBER(5, std::vector<OM::Ref<ENTITY>>, m_leaderObjects)
    OM_MEMBER(6, std::vector<Point3>, m_leaderPoints)
    OM_MEMBER(7, std::vector<int>, m_arrowheads)
    OM_MEMBER(8, std::vector<OM::Ref<ENTITY>>, m_associated)
    OM_END
  public:
    SymbolData Ask() const;
    void Edit(const SymbolData&);
    bool IsPmi() const { return m_isPmi; }
    bool IsWeldSymbol() const { return m_weld.tag != 0; }
    bool IsRetained() const; // something that it points to is gone

    ES_type entity_type() const override { return {25, 2}; }
};

// What the annotations of a part share. A part has it from the first time that something is set.
class Root : public OM::TaggedObject {
    OM_BEGIN(Root, TaggedObject)
    OM_ATTRIBUTE(1, double, SpaceFactor, m_spaceFactor, 1.0)
    OM_ATTRIBUTE(2, OM::Ref<ENTITY>, Part, m_ofPart)
    OM_END
};
double AskSpaceFactor(tag_t part); // that new and edited symbols get
void SetSpaceFactor(tag_t part, double);

tag_t CreateWeldSymbol(tag_t part, const SymbolData&);
std::vector<Weld*> AskSymbolsOf(std::span<const tag_t> objects); // associated with one of them, each once
} // namespace KYR::Annot
