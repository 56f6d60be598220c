// Makes and edits weld symbols, on drawings and in the model.
#pragma once
#include "host/builder/annotation.h"

namespace KYR::Annot {
// A weld symbol on a drawing.
class LineWeldBuilder : public GlueBuilder {
    OM_BEGIN(LineWeldBuilder, GlueBuilder)
    OM_JOURNAL_CLASS("QVOpen.Annotations.LineWeldBuilder")
    OM_ATTRIBUTE(1, OM::Owned<SELECT_OBJECT>, WeldObject, m_weldObject)
    OM_ATTRIBUTE(2, OM::Owned<OriginBuilder>, Origin, m_origin)
    OM_ATTRIBUTE(3, OM::Owned<LeaderBuilder>, Leader, m_leader)
    OM_ATTRIBUTE(4, OM::Owned<StyleBuilder>, Style, m_style)
    OM_MEMBER(5, double, m_spaceFactor)
    OM_PUBLIC
    void InitCreate(PART_part*, tag_t symbol);
    double GetSpaceFactor() const { return m_spaceFactor; }
    void SetSpaceFactor(double factor) { set(m_spaceFactor, CheckedSize(factor, "space factor")); }

  protected:
    void FillData(AnnotationData&, tag_t part) const override;
    tag_t commit() override; // without weld object and leader it makes nothing
};
// A weld symbol in the model.
class PmiLineWeldBuilder : public LineWeldBuilder {
    OM_BEGIN(PmiLineWeldBuilder, LineWeldBuilder)
    OM_JOURNAL_CLASS("QVOpen.Annotations.PmiLineWeldBuilder")
    OM_ATTRIBUTE(1, OM::Owned<AssociatedObjectsBuilder>, AssociatedObjects, m_associated)
    OM_PUBLIC
    void InitCreate(PART_part*, tag_t symbol);

  protected:
    void FillData(AnnotationData&, tag_t part) const override;
};
} // namespace KYR::Annot
