// Reads annotations into builders, and writes them back.
#include "host/builder/annotation.h"
#include "host/annotation/text.h"
#include "host/part/display.h"
#include "host/part/occurrence.h"
#include "host/part/unit.h"

// Fills builders from the data of an annotation and turns them back into data. Each InitCreate
// takes its share of AnnotationData, and AskPlane, AskLeaders and AskStyle give it back as plain
// values. GlueBuilder is the frame of the commands: init_object supplies the data to start from,
// and EditObjectProtected writes the result into an existing annotation.
OM_REGISTER(KYR::Annot::TextWithEditControlsBuilder, 0, KYR::OM::builder, "host", 0)
OM_REGISTER(KYR::Annot::PlaneBuilder, 0, KYR::OM::builder, "host", 0)
OM_REGISTER(KYR::Annot::OriginBuilder, 0, KYR::OM::builder, "host", 0)
OM_REGISTER(KYR::Annot::LeaderData, 0, KYR::OM::builder, "host", 0)
OM_REGISTER(KYR::Annot::LeaderBuilder, 0, KYR::OM::builder, "host", 0)
OM_REGISTER(KYR::Annot::StyleBuilder, 0, KYR::OM::builder, "host", 0)
OM_REGISTER(KYR::Annot::AssociatedObjectsBuilder, 0, KYR::OM::builder, "host", 0)
OM_REGISTER(KYR::Annot::GlueBuilder, 0, KYR::OM::builder | KYR::OM::abstract_class, "host", 0)

namespace KYR::Annot {
static std::optional<double> formula_value(tag_t part, const std::string& name) {
    const EXP_expression* e = EXP_find_exp(name, part);
    return e ? std::optional(e->ask_value()) : std::nullopt;
}
// Runs while the program's static objects are set up. The reader's variable starts as a constant
// null, so the order in which the files are set up cannot wipe out this setting.
[[maybe_unused]] static const bool texts_read_formulas = (SetFormulaReader(formula_value), true);

// ---- the parts ----------------------------------------------------------------------------------------------------

void TextWithEditControlsBuilder::InitCreate(tag_t part, const AnnotationData& d) {
    set_part(part);
    SetEditorText(d.text);
}

void PlaneBuilder::InitCreate(tag_t part, const AnnotationData& d) {
    set_part(part);
    SetPlaneMethod(d.plane.method);
    set(m_origin, d.plane.origin);
    set(m_axes, d.plane.axes);
}
// The fixed methods work out their plane afresh. For a coordinate system, a chosen one decides;
// without one the stored origin and axes are used, so an annotation keeps its plane when it is
// edited without choosing again.
Plane PlaneBuilder::AskPlane(tag_t part) const {
    if (m_method != PlaneMethod::CoordinateSystem) return PlaneOf(m_method);
    return m_csys ? PlaneOf(m_csys.tag, part) : Plane{m_method, m_origin, m_axes};
}
void OriginBuilder::InitCreate(tag_t part, const AnnotationData& d) {
    set_part(part);
    SetPlane(OM::Factory<PlaneBuilder>::Create(part, d));
    SetOriginPoint(d.origin);
}

void LeaderData::InitCreate(tag_t part, const LeaderDefinition& l) {
    set_part(part);
    SetLeader(NewSelection());
    m_leader->Set(l.object, l.view, l.point);
    SetArrowhead(l.arrowhead);
}
void LeaderBuilder::InitCreate(tag_t part, const AnnotationData& d) {
    set_part(part);
    SetLeaders(NewList());
    for (const LeaderDefinition& l : d.leaders)
        m_leaders->Add(Keep(OM::Factory<LeaderData>::Create(part, l))->ask_tag());
}
std::vector<LeaderDefinition> LeaderBuilder::AskLeaders() const {
    std::vector<LeaderDefinition> out;
    for (const tag_t t : m_leaders->AskObjects()) {
        const auto* leader = OM::find_as<LeaderData>(t);
        // The list takes objects by tag, so their type is checked before a leader is read from
        // them.
        if (!leader) ERROR_raise(Fault::wrong_argument, "The list of leaders holds something else");
        const SELECT_OBJECT& end = *leader->GetLeader();
        out.push_back({end.AskObject(), end.AskPoint(), leader->GetArrowhead(), end.AskView()});
    }
    return out;
}

void StyleBuilder::InitCreate(tag_t part, const AnnotationData& d) {
    set_part(part);
    SetTextHeight(d.style.textHeight);
    set(m_color, d.style.colour);
}
void StyleBuilder::SetColor(int colour) {
    NeedColour(colour);
    set(m_color, colour);
}
// The height is held in units of the builder's part and leaves in those of the given part: 3.5 in
// a millimetre part becomes about 0.138 in an inch part.
Style StyleBuilder::AskStyle(tag_t part) const {
    return {PART_convert_length(m_textHeight, ask_part(), part), m_color};
}

void AssociatedObjectsBuilder::InitCreate(tag_t part, const AnnotationData& d) {
    set_part(part);
    SetObjects(NewSelectionList());
    m_objects->Set(d.associated);
}

// ---- the commands -------------------------------------------------------------------------------------------------

AnnotationData GlueBuilder::init_object(CM_part* part, tag_t annotation, const OM::Class& wanted) {
    // The tag 0 stands for a new annotation, which starts from the space factor and style of the
    // part, with the other fields at their plain defaults. Otherwise the data of the existing
    // annotation is returned.
    JAX_BUILDER::init_object(part);
    if (!annotation) return {.spaceFactor = AskSpaceFactor(ask_part()), .style = DefaultStyle(ask_part())};
    const auto* edited = OM::find_as<AnnotationObject>(DIEDES_UTILS_OCC_ask_prototype_of_tag(annotation));
    // The class must match exactly; an annotation of a class derived from the wanted one is
    // refused too.
    if (!edited || &edited->ask_class() != &wanted)
        ERROR_raise(Fault::wrong_argument, "The builder cannot edit this kind of object");
    SetObject(edited->ask_tag());
    AnnotationData d = edited->Ask();
    // The annotation may lie in a part with other units than the builder's, and AskStyle converts
    // from the units of the builder's part. Without this step the height would change on each such
    // edit.
    d.style.textHeight = PART_convert_length(d.style.textHeight, edited->ask_part(), ask_part());
    return d;
}
// Starting from the annotation's present data lets the fields that FillData leaves alone survive
// the edit. FillData gets the part of the annotation, which need not be that of the builder.
void GlueBuilder::EditObjectProtected(AnnotationObject& annotation) const {
    AnnotationData d = annotation.Ask();
    FillData(d, annotation.ask_part());
    annotation.Edit(d);
}
} // namespace KYR::Annot
