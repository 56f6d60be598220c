// Labels, drawings and their views as scripts see them.
#include "host/annotation/drafting.h"
#include "host/annotation/plane_method.h"
#include "host/jam/describe.h"
#include "host/om/refs.h"
#include "host/part/entity_type.h"
#include "host/part/group.h"

namespace Annot = KYR::Annot;

namespace {
// Binds annotations, labels, drawing sheets and drafting views to the classes that scripts use.
// Each entry wraps a member function, a free function or a small lambda. Most entries of
// annotations and labels call the virtual Ask and pick one field from its answer, so a label
// answers through its own override. Points on a sheet arrive with three coordinates and go through
// flat, which drops z, before the drafting functions get them.
Point2 flat(const Point3& p) { return {p.x, p.y}; }
} // namespace

// The quoted names are what scripts see, and the member beside each is the field it is bound to. A
// quoted name is therefore harder to change than a field.
JA_STRUCT(Annot::LeaderDefinition, "QVOpen.Annotations.Leader", JA_FIELD("Object", object), JA_FIELD("Point", point),
          JA_FIELD("Arrowhead", arrowhead), JA_FIELD("View", view))
JA_STRUCT(Annot::Plane, "QVOpen.Annotations.Plane", JA_FIELD("Method", method), JA_FIELD("Origin", origin),
          JA_FIELD("Axes", axes))

namespace annotation {
// Each namespace defines its own prefix and takes it back at its end, since a second definition
// with another value would not be allowed.
#define JA_PREFIX HOST_ANNOTATION
// Ask returns its data by value, so a script that reads origin, plane and height has the whole
// data put together three times.
CLASS(Annot::AnnotationObject, "QVOpen.DisplayableObject", 0, object)
GET(IsRetained, &B::IsRetained)
GET(IsPmi, &B::IsPmi)
GET(Origin, [](B& a) { return a.Ask().origin; })
GET(Plane, [](B& a) { return a.Ask().plane; })
GET(TextHeight, [](B& a) { return a.Ask().style.textHeight; })
GET(TextColor, [](B& a) { return a.Ask().style.colour; })
METHOD(GetWeld, ([](B& a) { return a.Ask().weld; }), result("feature", "QVOpen.Features.Feature"))
METHOD(GetAssociatedObjects, ([](B& a) { return a.Ask().associated; }), out("objects"))
METHOD(GetGroup, ([](B& a) { return GROUP_ask_owning_group(a.ask_tag()); }), result("group"))
#undef JA_PREFIX
} // namespace annotation

namespace label {
#define JA_PREFIX HOST_LABEL
CLASS(Annot::LabelObject, "QVOpen.Annotations.Annotation", 0, object)
METHOD(GetText, ([](B& l) { return l.Ask().text; }), out("lines"))
METHOD(GetDisplayedText, &B::AskDisplayedText, out("lines"))
METHOD(GetTypedText, &B::AskTypedText, out("lines"))
METHOD(GetLeaders, ([](B& l) { return l.Ask().leaders; }), out("leaders"))
#undef JA_PREFIX
} // namespace label

namespace drawings {
#define JA_PREFIX HOST_DRAWING_SHEET_COLLECTION
// The collection has no object of its own: its tag is that of the part, in which GetViews looks
// for views.
NAMED_CLASS(void, "QVOpen.Drawings.DrawingSheetCollection", "QVOpen.QVObject", 0, tag)
METHOD(CreateDrawing, DRAFT_create_drawing, in("name"), in("unitscode"), in("parttodrawing"),
       result("drawing", "QVOpen.Drawings.DrawingSheet"))
METHOD(GetViews, ([](tag_t part) { return ES_cycle_entities_by_type(part, KYR::Drawing::view_type); }), out("views"))
#undef JA_PREFIX
} // namespace drawings

namespace sheet {
#define JA_PREFIX HOST_DRAWING_SHEET
CLASS(KYR::Drawing::Sheet, "QVOpen.DisplayableObject", 0, object)
METHOD(CreateView, ([](B& s, std::string name, Matrix3 axes, double scale, Point3 place) {
           // Only x and y count: the place (120, 80, 5) puts the view at (120, 80).
           return DRAFT_create_view(s.ask_tag(), name, axes, scale, flat(place));
       }),
       in("name"), in("axes"), in("scale"), in("place"), result("view", "QVOpen.Drawings.DraftingView"))
#undef JA_PREFIX
} // namespace sheet

namespace view {
#define JA_PREFIX HOST_DRAFTING_VIEW
CLASS(KYR::Drawing::View, "QVOpen.DisplayableObject", 0, object)
GET(Axes, &B::GetAxes)
GET(Scale, &B::GetScale)
METHOD(GetMembers, ([](B& v) { return KYR::OM::tags_of(v.GetMembers()); }), out("members"))
METHOD(AddBrokenMember, ([](B& v, std::string name, Point3 low, Point3 high, Point3 place) {
           return DRAFT_add_broken_view_member(v.ask_tag(), name, flat(low), flat(high), flat(place));
       }),
       in("name"), in("low"), in("high"), in("place"), result("view", "QVOpen.Drawings.DraftingView"))
#undef JA_PREFIX
} // namespace view
