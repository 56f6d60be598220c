// The builder of plug and slot welds: set up, checked and committed.
#include "weld/kinds/plugslot/builder.h"
#include "host/ui/display.h"
#include "host/ui/part_navigator.h"
#include "weld/base/commit/design_creation.h"
#include "weld/base/commit/steps.h"
#include "weld/base/commit/symbol.h"
#include "weld/base/feature/carrying.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/bystanders.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/plugslot/body.h"
#include "weld/kinds/plugslot/faults.h"

// Collects the picked faces of two plates and the outlines of holes, checks them, and turns them
// into weld features. Picks and settings live in the builder's members; a record carries them to a
// feature, and an edit reads them back from one. A new commit splits the outlines into loops and
// makes a feature for each, while an edit gives its one feature a new record. Both ways end in
// Finish, which writes titles, identifier and symbol. The questions about depth, holes and a weld
// already there start from the same picks.
OM_REGISTER_BUILDER(KYR::WeldJA::PlugSlotBuilder, 16)

namespace KYR::WeldJA {
using B = PlugSlotBuilder;
using Record = PLUGSLOT_appl_data_s;
namespace Plug = Weld::Plug;

// The empty picks and zero lengths come first, so that a new weld has them all; for an edit, the
// weld's own then take their place. Without a weld the characteristics start from none.
void B::set_up(FEATURE_RECORD* weld) {
    WELD_pref_populate_udo_data();
    SetFace1(NewCollector());
    SetFace2(NewCollector());
    SetEdge1(NewSection());
    SetContourHeight(NewExpression(0, Unit::length));
    SetContourDepth(NewExpression(0, Unit::length));
    if (weld) ConvertFrecToBuilderData(weld);
    SetCharacteristics(Keep(CharacteristicsBuilderFactory::Create(GetOwningPart(), Weld::Kind::plug_slot, weld)));
}
// The one list for both directions: ConvertFrecToBuilderData reads the record through it and
// ToRecord writes through it. A setting missing here would be lost at the next edit. The picks are
// not in it, as ToRecord may be given copies of them.
constexpr auto B::Settings() {
    return std::tuple(std::pair(&B::m_contourType, &Record::contour),
                      std::pair(&B::m_contourHeight, &Record::contour_height),
                      std::pair(&B::m_contourDepth, &Record::depth), std::pair(&B::m_fieldWeld, &Record::field_weld),
                      std::pair(&B::m_assignWeldPMI, &Record::assign_weld_pmi));
}
void B::ConvertFrecToBuilderData(FEATURE_RECORD* weld) {
    const Record r = Weld::ReadPlugSlot(*weld);
    Weld::LoadConnectedParts(parms_of<Weld::PlugSlot>(weld)->Inputs());
    Borrow(m_face1, OM::find_as<SC_collector>(r.face1));
    Borrow(m_face2, OM::find_as<SC_collector>(r.face2));
    Borrow(m_edge1, OM::find_as<SC_section>(r.edge));
    TakeSettings(Settings(), *this, r);
    if (Weld::Utils::HasPmiSymbol(*weld)) SetAssignWeldPMI(true); // else an edit would take the symbol away
}

// ---- checks and questions -----------------------------------------------------------------------------------------

// A closed outline need not be flat: it may lie in the wall of a tube.
int B::validate_nothrow() {
    // Returns 0 when both plates have faces, there is at least one loop, and each open loop spans
    // a plane. An open loop needs the plane because a line has to close it there.
    const SC_loops loops = m_edge1->AskLoops();
    if (m_face1->AskEntities().empty() || m_face2->AskEntities().empty() || loops.all.empty())
        return Fault::no_hole_over_plate;
    for (const SC_loop& loop : loops.open)
        if (!loop.AskCourse().plane_normal(m_edge1->AskDistanceTolerance())) return Fault::no_hole_over_plate;
    return 0;
}
// The check has one code for all its cases, so the code is ignored and the questions are asked
// again in the same order. The last text is what remains when the first three do not apply; a new
// check there needs a text here.
std::string B::WhatIsWrong(int) const {
    if (m_face1->AskEntities().empty()) return "No face of the top plate is picked";
    if (m_face2->AskEntities().empty()) return "No face of the bottom plate is picked";
    if (m_edge1->AskLoops().all.empty()) return "No edge of a hole is picked";
    return "The edges of a hole do not close, and span no plane in which a line could close them";
}

std::vector<SC_section*> B::SectionsOfLoops() const {
    // A copy is split, so that the picked section keeps all its loops.
    const std::vector<SC_section*> sections = static_cast<SC_section*>(m_edge1->Copy())->SplitByLoop();
    for (const SC_section* s : sections) UPDATE_unlog_object(s->ask_tag()); // a weld is built from it as it is now
    return sections;
}

// The counts come from the picks alone. Without a loop it returns at once with depth 0, before any
// part is loaded.
B::Holes B::GetDepthOfPlugSlot() const {
    const SC_loops loops = m_edge1->AskLoops();
    Holes holes{0, static_cast<int>(loops.closed.size()), static_cast<int>(loops.open.size())};
    if (!holes.closed && !holes.open) return holes;
    Weld::LoadConnectedParts({.faces = {m_face1, m_face2}});
    // Finds the first loop that is not a point and is of the wanted sort. With 1 closed and 2 open
    // loops it looks for a closed one; with 0 closed, the comparison yields false and it looks for
    // an open one.
    const auto first = std::ranges::find_if(
        loops.all, [&](const SC_loop& l) { return !l.IsPoint() && l.IsClosed() == (holes.closed > 0); });
    // Splitting makes sections that only the measuring needs; the undo scope is there to take them
    // back.
    const UNDO_scope only_looking("look");
    // The place in loops.all serves as index, so SplitByLoop must give its sections in that same
    // order.
    const SC_section& hole = *SectionsOfLoops()[static_cast<std::size_t>(first - loops.all.begin())];
    // The depth is found in metres and handed out in the units of the part.
    holes.depth = Plug::DepthOf(hole, *m_face1, *m_face2) * scale_of(ask_part()).to_part;
    return holes;
}

std::vector<B::Hole> B::GetHoles() const {
    return each(Plug::HolesIn(*m_face1), [](const tag_list& edges) { return Hole{edges}; });
}
// Tests one point just above the floor of the hole: a plug or slot weld whose body holds it stands
// in the hole. The shown weld that has this body among its objects is the answer, and an empty one
// means that there is none.
Weld::ShownWeld B::GetWeldInHole() const {
    const Plug::Outline outline = Plug::OutlineOf(m_edge1);
    const Vector3 axis = Plug::WallOf(*m_edge1, outline).value_or(Plug::Wall{}).axis;
    const Plug::Floor floor = Plug::FloorOf(outline, axis, m_face1, m_face2);
    const auto on_floor = GEN_BVTPAD_GetPointAndNormalOnFace(BV_BODY_ask_faces(floor.sheet).at(0));
    if (!on_floor) return {};
    // The small step up takes the point off the face of the bottom plate and into the room that a
    // weld would fill.
    const Point3 above = on_floor->point + floor.up * (2 * fine);
    for (const Weld::Neighbour& n : Weld::BodiesNear({above, above}))
        if (Weld::KindThere(n.weld) == Weld::Kind::plug_slot && n.Holds(above))
            for (const Weld::ShownWeld& shown : Weld::ShownWelds(CONTEXT_ask_root_part()))
                if (std::ranges::count(shown.objects, n.shown)) return shown;
    return {};
}

// ---- the commit ---------------------------------------------------------------------------------------------------

int B::commit_feature(FEATURE_RECORD*& weld) {
    // Signs do not count, as the build takes both sizes without them. With a depth of 5, a dish of
    // 5 or -5 is refused and one of 4.9 passes; a dish as deep as the weld would leave nothing in
    // its middle.
    if (m_contourType == EnumContour::Concave &&
        std::abs(m_contourHeight->ask_value()) >= std::abs(m_contourDepth->ask_value()))
        ERROR_raise(Fault::weld_not_made, "The height of a concave contour must be less than the depth of the weld");
    if (IsEditing())
        EditFeature(*weld);
    else {
        FeaturesFromLoops();
        // The caller gets just the first feature; GetCommittedObjects lists them all.
        set_frec(weld = m_featureList.front());
    }
    PN_refresh_part_navigator_on_update();
    return 0;
}
std::vector<tag_t> B::GetCommittedObjects() {
    if (IsEditing()) return JAX_FEAT_BUILDER::GetCommittedObjects();
    tag_list made;
    for (const FEATURE_RECORD* f : m_featureList)
        if (f) made.push_back(f->ask_tag());
    return made;
}

Record B::ToRecord(const SC_collector& top, const SC_collector& bottom, const SC_section& hole) const {
    Record r;
    r.face1 = top.ask_tag();
    r.face2 = bottom.ask_tag();
    r.edge = hole.ask_tag();
    GiveSettings(Settings(), *this, r);
    r.direction = Plug::OutlineOf(&hole).normal().value_or(Vector3{}); // until the build finds the wall
    return r;
}

// The list is replaced only when every hole has its feature, so an error on the way leaves the
// former list standing. One Identifiers object serves all the holes.
void B::FeaturesFromLoops() {
    const std::vector<SC_section*> holes = SectionsOfLoops();
    Weld::CpdCreation creation(tag_list{m_face1.tag, m_face2.tag}, 0);
    Weld::Identifiers identifiers;
    std::vector<OM::Ref<FEATURE_RECORD>> made;
    for (SC_section* hole : holes) {
        FEATURE_RECORD* weld = &CreateFeature(*hole, creation);
        Finish(*weld, identifiers);
        if (creation) Weld::Update({&weld, 1}); // while its part is the work part
        made.emplace_back(weld);
    }
    set(m_featureList, std::move(made));
}

// Makes one feature with inputs of its own, in a design feature if the creation enters one, else
// with plain copies of the collectors.
FEATURE_RECORD& B::CreateFeature(SC_section& hole, Weld::CpdCreation& creation) {
    const tag_t design_feature = creation.EnterDesignFeature(Weld::Kind::plug_slot);
    const auto own_faces = [&](SC_collector* c) {
        return design_feature ? creation.Local(c) : static_cast<SC_collector*>(c->Copy());
    };
    const SC_collector &top = *own_faces(m_face1), &bottom = *own_faces(m_face2);
    Record r = ToRecord(top, bottom, *creation.Local(&hole));
    // In a design feature the record holds a local section, so the split one is logged for
    // deletion. Otherwise each feature gets new expressions from the right-hand sides of the
    // builder's, which keeps a formula and lets one weld be resized without the others.
    if (design_feature) {
        UPDATE_log_object_to_delete(hole.ask_tag());
        Weld::Carrying(ask_part()).Values<Weld::PlugSlot>(r);
    } else
        for (EXP_expression** size : {&r.depth, &r.contour_height})
            *size = EXP_create_sys_exp_with_units_all_errors((*size)->ask_rhs(), Unit::length);

    FEATURE_RECORD& weld = FREC_create(Weld::PlugSlot::ThisClass(), r);
    Weld::CpdUpdateDesignFeatureOfWeldFeature(weld, design_feature);
    return weld;
}

// The picks are brought home before the record is made, since the record takes the tags of the
// builder's own collectors and section, not of copies.
void B::EditFeature(FEATURE_RECORD& weld) {
    for (SC_collector* faces : {m_face1.get(), m_face2.get()}) Weld::BringPicksHome(*faces);
    Weld::BringPicksHome(*m_edge1);
    Record r = ToRecord(*m_face1, *m_face2, *m_edge1);
    FREC_edit(weld, r);
    Weld::Identifiers identifiers;
    Finish(weld, identifiers);
}

void B::Finish(FEATURE_RECORD& weld, Weld::Identifiers& identifiers) const {
    const tag_t t = weld.ask_tag();
    tag_list bodies; // also that of a suppressed weld, for the day when it comes back
    for (const BREF* body : FREC_ask_brefs(weld)) bodies.push_back(body->ask_tag());
    // The characteristics go on the feature and its bodies alike, with the feature first.
    tag_list all = bodies;
    all.insert(all.begin(), t);
    m_characteristics->ApplyAttributes(all);
    Weld::SetLocked(t, Title::weld_type, std::string("PlugSlot"));
    // A weld that has an identifier keeps it through each edit; a new one gets the next for this
    // kind.
    if (!Weld::HasId(t)) Weld::WriteId(t, identifiers.Next(Weld::Kind::plug_slot), bodies, true);
    Weld::Place(Weld::Kind::plug_slot, bodies, WELD_ask_pref_assoc_color());
    DSS_REGEN_regen_objs_in_views(bodies);
    // Only an edit can find an old symbol to delete; a new weld has none yet.
    if (m_assignWeldPMI)
        Weld::Utils::CreatePmiSymbol(weld);
    else if (IsEditing())
        Weld::Utils::DeletePmiSymbolsOfFeature(weld);
}
} // namespace KYR::WeldJA
