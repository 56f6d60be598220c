// Builders of annotations, and the parts that they share: text, origin, plane, leaders and style.
// Each part starts from the annotation that is edited, or from what a new one gets.
#pragma once
#include "host/annotation/plane_method.h"
#include "host/builder/jax_builder.h"

namespace KYR::Annot {
class TextWithEditControlsBuilder : public JAX_BASE_BUILDER {
    OM_BEGIN(TextWithEditControlsBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Annotations.TextWithEditControlsBuilder")
    OM_ATTRIBUTE(1, std::vector<std::string>, EditorText, m_editorText)
    OM_END
  public:
    void InitCreate(tag_t part, const AnnotationData&);
};

class PlaneBuilder : public JAX_BASE_BUILDER {
    OM_BEGIN(PlaneBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Annotations.PlaneBuilder")
    OM_ATTRIBUTE(1, PlaneMethod, PlaneMethod, m_method)
    OM_MEMBER(2, OM::Ref<ENTITY>, m_csys)
    OM_MEMBER(3, Point3, m_origin) // these two serve until a coordinate system is given
    OM_MEMBER(4, Matrix3, m_axes)
    OM_END
  public:
    void InitCreate(tag_t part, const AnnotationData&);
    tag_t GetCsysTag() const { return OM_ask_object_tag(m_csys); }
    void SetCsysTag(tag_t t) { set(m_csys, OM::Ref<ENTITY>::of(t)); }
    Plane AskPlane(tag_t part) const; // for an annotation of that part
};

class OriginBuilder : public JAX_BASE_BUILDER {
    OM_BEGIN(OriginBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Annotations.OriginBuilder")
    OM_ATTRIBUTE(1, OM::Owned<PlaneBuilder>, Plane, m_plane)
    OM_ATTRIBUTE(2, Point3, OriginPoint, m_point)
    OM_END
  public:
    void InitCreate(tag_t part, const AnnotationData&);
};

class LeaderData : public JAX_BASE_BUILDER {
    OM_BEGIN(LeaderData, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Annotations.LeaderData")
    OM_ATTRIBUTE(1, OM::Owned<SELECT_OBJECT>, Leader, m_leader)
    OM_ATTRIBUTE(2, int, Arrowhead, m_arrowhead)
    OM_END
  public:
    void InitCreate(tag_t part, const LeaderDefinition&);
};
class LeaderBuilder : public JAX_BASE_BUILDER {
    OM_BEGIN(LeaderBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Annotations.LeaderBuilder")
    OM_ATTRIBUTE(1, OM::Owned<UICOMPJA_list>, Leaders, m_leaders)
    OM_END
  public:
    void InitCreate(tag_t part, const AnnotationData&);
    std::vector<LeaderDefinition> AskLeaders() const;
};

class StyleBuilder : public JAX_BASE_BUILDER {
    OM_BEGIN(StyleBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Annotations.StyleBuilder")
    OM_MEMBER(1, double, m_textHeight)
    OM_MEMBER(2, int, m_color)
    OM_END
  public:
    void InitCreate(tag_t part, const AnnotationData&);
    double GetTextHeight() const { return m_textHeight; }
    void SetTextHeight(double height) { set(m_textHeight, CheckedSize(height, "height of a text")); }
    int GetColor() const { return m_color; }
    void SetColor(int);               // of the palette, 1 to 216, else 201
    Style AskStyle(tag_t part) const; // in the units of that part
};

class AssociatedObjectsBuilder : public JAX_BASE_BUILDER {
    OM_BEGIN(AssociatedObjectsBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Annotations.AssociatedObjectsBuilder")
    OM_ATTRIBUTE(1, OM::Owned<SELECT_OBJECT_list>, Objects, m_objects)
    OM_END
  public:
    void InitCreate(tag_t part, const AnnotationData&);
};

// Makes an annotation, or edits the one that it was made for.
class GlueBuilder : public JAX_BUILDER {
    OM_BEGIN(GlueBuilder, JAX_BUILDER)
    OM_END
  public:
    AnnotationObject* AskEdited() const { return OM::find_as<AnnotationObject>(AskObject()); }

  protected:
    // Gives what the parts of the builder start from. Raises when the annotation is not of the class.
    AnnotationData init_object(CM_part*, tag_t annotation, const OM::Class&);
    virtual void FillData(AnnotationData&, tag_t part) const = 0; // puts in what its parts hold
    void EditObjectProtected(AnnotationObject&) const;
    bool has_lost_feature() const override { return m_object.tag && !m_object; }
};

// A weld symbol on a drawing.
class LineWeldBuilder : public GlueBuilder {
    OM_BEGIN(LineWeldBuilder, GlueBuilder)
    OM_JOURNAL_CLASS("QVOpen.Annotations.LineWeldBuilder")
    OM_ATTRIBUTE(1, OM::Owned<SELECT_OBJECT>, WeldObject, m_weldObject)
    OM_ATTRIBUTE(2, OM::Owned<OriginBuilder>, Origin, m_origin)
    OM_ATTRIBUTE(3, OM::Owned<LeaderBuilder>, Leader, m_leader)
    OM_ATTRIBUTE(4, OM::Owned<StyleBuilder>, Style, m_style)
    OM_MEMBER(5, double, m_spaceFactor)
    OM_END
  public:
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
    OM_END
  public:
    void InitCreate(PART_part*, tag_t symbol);

  protected:
    void FillData(AnnotationData&, tag_t part) const override;
};
} // namespace KYR::Annot
