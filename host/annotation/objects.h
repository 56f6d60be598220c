// Labels and weld symbols of a part: what they say, where they lie, what they point to, and what they belong to.
// Places are in the units of the part.
#pragma once
#include "host/part/entity.h"
#include <span>
#include <vector>

namespace KYR::Annot {
enum class PlaneMethod { XY, XZ, YZ, ModelView, CoordinateSystem };
// The plane of an annotation is kept as numbers, so it outlives the coordinate system that it was taken from.
struct Plane {
    PlaneMethod method = PlaneMethod::ModelView;
    Point3 origin{};
    Matrix3 axes{};
};
Plane PlaneOf(PlaneMethod); // without a window, the model view looks down on XY
// Of a coordinate system or an occurrence of one, in the space of a part: the plane lies where the assembly shows it.
Plane PlaneOf(tag_t csys, tag_t part);

struct Style {
    double textHeight = 3.5;
    int colour = 1;
};
Style DefaultStyle(tag_t part);

struct LeaderDefinition {
    tag_t object = 0; // on which the leader ends
    Point3 point{};   // there
    int arrowhead = 0;
    tag_t view = 0; // of a drawing; 0: in the model
};
enum class Context { none = 0, weld = 6 }; // the application that an annotation is edited with

struct AnnotationData {
    tag_t weld = 0;   // the feature that it tells of; the annotation goes with it
    tag_t anchor = 0; // of a symbol: the body, point or curve of the weld that gives it its content
    bool isPmi = false;
    double spaceFactor = 1.0;
    std::vector<LeaderDefinition> leaders{};
    std::vector<tag_t> associated{};
    std::vector<std::string> text{};
    Point3 origin{};
    Plane plane{};
    Style style{};
    Context context{};
};
using SymbolData = AnnotationData;

class AnnotationObject : public ENTITY {
    OM_BEGIN(AnnotationObject, ENTITY)
    OM_JOURNAL_CLASS("QVOpen.Annotations.Annotation")
    OM_MEMBER(1, OM::Ref<ENTITY>, m_weld)
    OM_MEMBER(2, bool, m_isPmi)
    OM_MEMBER(3, std::vector<OM::Ref<ENTITY>>, m_associated)
    OM_MEMBER(4, Point3, m_origin)
    OM_MEMBER(5, PlaneMethod, m_planeMethod, PlaneMethod::ModelView)
    OM_MEMBER(6, Point3, m_planeOrigin)
    OM_MEMBER(7, Matrix3, m_planeAxes)
    OM_MEMBER(8, double, m_textHeight, Style{}.textHeight)
    OM_MEMBER(9, Context, m_context)
    OM_PUBLIC
    virtual AnnotationData Ask() const;
    virtual void Edit(const AnnotationData&);
    bool IsPmi() const { return m_isPmi; }
    bool IsAssociatedWith(tag_t) const;
    virtual bool IsRetained() const; // something that it points to is gone
    void on_loaded() override;
};

class LabelObject : public AnnotationObject {
    OM_BEGIN(LabelObject, AnnotationObject)
    OM_JOURNAL_CLASS("QVOpen.Annotations.Label")
    OM_MEMBER(1, std::vector<std::string>, m_text)
    OM_MEMBER(2, std::vector<OM::Ref<OM::Object>>, m_expressions) // of attributes: they live while a text names them
    OM_MEMBER(3, std::vector<OM::Ref<ENTITY>>, m_leaderObjects)
    OM_MEMBER(4, std::vector<Point3>, m_leaderPoints)
    OM_MEMBER(5, std::vector<int>, m_arrowheads)
    OM_MEMBER(6, std::vector<OM::Ref<ENTITY>>, m_leaderViews)
    OM_MEMBER(7, std::vector<Point3>, m_middles) // of what it points to, when it was placed; older files have none
    OM_PUBLIC
    AnnotationData Ask() const override; // as it lies now, beside what it points to
    void Edit(const AnnotationData&) override;
    bool IsRetained() const override;
    std::vector<std::string> AskDisplayedText() const; // with the values that its references have now
    std::vector<std::string> AskTypedText() const;     // from which another weld gets the same label

    ES_type entity_type() const override { return {25, 2}; }
};

// What the annotations of a part share. A part has it from the first time that something is set.
class Root : public OM::TaggedObject {
    OM_BEGIN(Root, TaggedObject)
    OM_ATTRIBUTE(1, double, SpaceFactor, m_spaceFactor, 1.0)
    OM_ATTRIBUTE(2, OM::Ref<ENTITY>, Part, m_ofPart)
    OM_ATTRIBUTE(3, Point3, UserOrigin, m_userOrigin)
    OM_ATTRIBUTE(4, Matrix3, UserAxes, m_userAxes)
    OM_PUBLIC
};
double AskSpaceFactor(tag_t part); // that new and edited symbols get
void SetSpaceFactor(tag_t part, double);
double CheckedSize(double, const std::string& what); // raises unless it is a number above zero
Plane AskLastUserPlane(tag_t part);                  // XY until a user has defined one
void SetLastUserPlane(tag_t part, const Plane&);

tag_t CreateLabel(tag_t part, const AnnotationData&);
// The annotations that point to one of the objects or belong to it, each once.
template <class T = AnnotationObject> std::vector<T*> AskAnnotationsOf(std::span<const tag_t> objects) {
    std::vector<T*> out;
    OM::Set seen;
    for (const tag_t t : objects)
        for (auto* o : OM::referencing<T>(t))
            if (seen.insert(o->ask_tag())) out.push_back(o);
    return out;
}
} // namespace KYR::Annot
