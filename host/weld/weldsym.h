// Weld symbols, what they show, and what kind of weld an object belongs to. The last two are asked of the welding
// module; without that the answers are empty.
#pragma once
#include "host/annotation/objects.h"
#include "host/weld/weld_symbols.h"
#include <array>
#include <string>
#include <vector>

namespace KYR::Annot {
struct SymbolContent {
    std::string weldType;
    Symbol arrowSide{}, otherSide{};
    FinishMethod finish{};
    std::array<double, 6> filletSizes{};          // throat and both legs; then the same of the opposite side
    std::array<double, 6> grooveSizes{};          // depth, angle in DEGREES and root opening; then the same again
    int segments = 0;                             // of an intermittent weld; 0: it runs through
    double segmentLength = 0, segmentSpacing = 0; // from the end of one to the start of the next
    std::string standard{};                       // ANSI tells intermittent welds by their length and pitch
    double AskPitch() const { return segmentLength + segmentSpacing; } // from middle to middle
};
class Weld : public LabelObject {
    OM_BEGIN(Weld, LabelObject)
    OM_JOURNAL_CLASS("QVOpen.Annotations.Weld")
    OM_MEMBER(2, OM::Ref<ENTITY>, m_anchor)
    OM_MEMBER(4, double, m_spaceFactor, 1.0)
    // Where the first part files keep what has moved into the classes above; empty once they are loaded.
    OM_MEMBER(1, OM::Ref<ENTITY>, m_oldWeld)
    OM_MEMBER(3, bool, m_oldIsPmi)
    OM_MEMBER(5, std::vector<OM::Ref<ENTITY>>, m_oldLeaderObjects)
    OM_MEMBER(6, std::vector<Point3>, m_oldLeaderPoints)
    OM_MEMBER(7, std::vector<int>, m_oldArrowheads)
    OM_MEMBER(8, std::vector<OM::Ref<ENTITY>>, m_oldAssociated)
    OM_PUBLIC
    void on_loaded() override;
    AnnotationData Ask() const override;
    void Edit(const AnnotationData&) override;
    bool IsWeldSymbol() const { return m_weld.tag || m_anchor.tag; }
    SymbolContent AskContent() const; // asked of the weld each time
};
tag_t CreateWeldSymbol(tag_t part, const AnnotationData&);
inline std::vector<Weld*> AskSymbolsOf(std::span<const tag_t> objects) { return AskAnnotationsOf<Weld>(objects); }

struct Sides {
    std::vector<tag_t> side1, side2;
};
} // namespace KYR::Annot

KYR::Annot::Sides
    WELD_SYM_ask_compound_weld_entites_with_sides(tag_t); // of the compound weld that it belongs to, if any
