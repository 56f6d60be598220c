// Reads weld symbols into their builders, and writes them back.
#include "host/weld/symbol_builder.h"
#include "host/part/occurrence.h"
#include "host/weld/weldsym.h"

// Turns the data of a weld symbol into builders that can be edited, and turns them back on commit.
// InitCreate reads the data once and gives them to the builders for origin, leader and style;
// FillData collects the values again. A commit edits the symbol that the builder was opened on, or
// else creates a new one. The PMI builder adds the associated objects in both directions.
OM_REGISTER(KYR::Annot::LineWeldBuilder, 0, KYR::OM::builder, "host", 0)
OM_REGISTER(KYR::Annot::PmiLineWeldBuilder, 0, KYR::OM::builder, "host", 0)

namespace KYR::Annot {
void LineWeldBuilder::InitCreate(PART_part* part, tag_t symbol) {
    const AnnotationData d = init_object(part, symbol, Weld::ThisClass());
    SetWeldObject(NewSelection());
    m_weldObject->Set(d.anchor);
    SetOrigin(OM::Factory<OriginBuilder>::Create(ask_part(), d));
    SetLeader(OM::Factory<LeaderBuilder>::Create(ask_part(), d));
    SetStyle(OM::Factory<StyleBuilder>::Create(ask_part(), d));
    SetSpaceFactor(d.spaceFactor);
}
void LineWeldBuilder::FillData(AnnotationData& d, tag_t part) const {
    // The weld is looked up again only when another object was picked, so an edit that leaves the
    // selection alone keeps the weld in the data.
    if (const tag_t anchor = m_weldObject->AskObject(); anchor != d.anchor) {
        // The pick may be an occurrence, so its prototype is used; that is either a feature record
        // itself or an entity whose record is asked for.
        const tag_t object = DIEDES_UTILS_OCC_ask_prototype_of_tag(anchor);
        d.anchor = anchor;
        d.weld =
            OM::find_as<FEATURE_RECORD>(object) ? object : OM_ask_object_tag(MOD_UI_ask_frec_of_disp_entity(object));
    }
    d.isPmi = false;
    d.spaceFactor = m_spaceFactor;
    d.leaders = m_leader->AskLeaders();
    d.origin = m_origin->GetOriginPoint();
    d.plane = m_origin->GetPlane()->AskPlane(part);
    d.style = m_style->AskStyle(part);
    // The list is built anew from the leaders, else each edit would add to the old one; leaders
    // without an object are passed over.
    d.associated.clear();
    for (const LeaderDefinition& l : d.leaders)
        if (l.object) d.associated.push_back(l.object);
}
tag_t LineWeldBuilder::commit() {
    if (AnnotationObject* edited = AskEdited()) {
        EditObjectProtected(*edited);
        return edited->ask_tag();
    }
    AnnotationData d;
    FillData(d, ask_part());
    if (d.anchor || !d.leaders.empty()) SetObject(CreateWeldSymbol(ask_part(), d));
    return AskObject();
}

void PmiLineWeldBuilder::InitCreate(PART_part* part, tag_t symbol) {
    LineWeldBuilder::InitCreate(part, symbol);
    const AnnotationData d = AskEdited() ? AskEdited()->Ask() : AnnotationData{};
    SetAssociatedObjects(OM::Factory<AssociatedObjectsBuilder>::Create(ask_part(), d));
}
void PmiLineWeldBuilder::FillData(AnnotationData& d, tag_t part) const {
    // The base goes first because it sets isPmi to false and fills the associated objects from the
    // leaders; both are replaced here.
    LineWeldBuilder::FillData(d, part);
    d.isPmi = true;
    d.associated = m_associated->GetObjects()->AskObjects();
}
} // namespace KYR::Annot
