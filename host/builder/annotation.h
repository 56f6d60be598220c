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
    OM_PUBLIC
    void InitCreate(tag_t part, const AnnotationData&);
};

class PlaneBuilder : public JAX_BASE_BUILDER {
    OM_BEGIN(PlaneBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Annotations.PlaneBuilder")
    OM_ATTRIBUTE(1, PlaneMethod, PlaneMethod, m_method)
    OM_MEMBER(2, OM::Ref<ENTITY>, m_csys)
    OM_MEMBER(3, Point3, m_origin) // these two serve until a coordinate system is given
    OM_MEMBER(4, Matrix3, m_axes)
    OM_PUBLIC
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
    OM_PUBLIC
    void InitCreate(tag_t part, const AnnotationData&);
};

class LeaderData : public JAX_BASE_BUILDER {
    OM_BEGIN(LeaderData, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Annotations.LeaderData")
    OM_ATTRIBUTE(1, OM::Owned<SELECT_OBJECT>, Leader, m_leader)
    OM_ATTRIBUTE(2, int, Arrowhead, m_arrowhead)
    OM_PUBLIC
    void InitCreate(tag_t part, const LeaderDefinition&);
};
class LeaderBuilder : public JAX_BASE_BUILDER {
    OM_BEGIN(LeaderBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Annotations.LeaderBuilder")
    OM_ATTRIBUTE(1, OM::Owned<UICOMPJA_list>, Leaders, m_leaders)
    OM_PUBLIC
    void InitCreate(tag_t part, const AnnotationData&);
    std::vector<LeaderDefinition> AskLeaders() const;
};

class StyleBuilder : public JAX_BASE_BUILDER {
    OM_BEGIN(StyleBuilder, JAX_BASE_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Annotations.StyleBuilder")
    OM_MEMBER(1, double, m_textHeight)
    OM_MEMBER(2, int, m_color)
    OM_PUBLIC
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
    OM_PUBLIC
    void InitCreate(tag_t part, const AnnotationData&);
};

// Makes an annotation, or edits the one that it was made for.
class GlueBuilder : public JAX_BUILDER {
    OM_BEGIN(GlueBuilder, JAX_BUILDER)
    OM_PUBLIC
    AnnotationObject* AskEdited() const { return OM::find_as<AnnotationObject>(AskObject()); }

  protected:
    // Gives what the parts of the builder start from. Raises when the annotation is not of the class.
    AnnotationData init_object(CM_part*, tag_t annotation, const OM::Class&);
    virtual void FillData(AnnotationData&, tag_t part) const = 0; // puts in what its parts hold
    void EditObjectProtected(AnnotationObject&) const;
    bool has_lost_feature() const override { return m_object.tag && !m_object; }
};
} // namespace KYR::Annot
