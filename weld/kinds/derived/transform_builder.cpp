// A transform builder checks what was picked, and makes or changes the copies.
#include "weld/kinds/derived/transform_builder.h"
#include "host/part/in_part.h"
#include "host/ui/display.h"
#include "host/ui/part_navigator.h"
#include "weld/base/commit/design_creation.h"
#include "weld/base/commit/steps.h"
#include "weld/base/feature/shown.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/derived/faults.h"

// Loads an existing copy or defaults into the builder, checks the picks, and on commit either
// edits that copy or makes one transform weld for each picked weld. The builder has four length
// expressions of its own, and ToRecord carries their contents into those of the record. Create
// works within a CpdCreation, which may put the copy into a design feature, so frames and lengths
// are converted to that place first. Create and Edit use the picks without testing them again and
// rely on the checks of FindFault. Edit does not search for plates itself but sets a flag for the
// next build.
OM_REGISTER_BUILDER(KYR::WeldJA::TransformBuilder, 14)

namespace KYR::WeldJA {
using namespace Weld;

static tag_t condemned(tag_t t) {
    ES__geom_set_condemned(t);
    return t;
}

void TransformBuilder::set_up(FEATURE_RECORD* transform) {
    if (transform && !Transform::IsTransform(transform))
        ERROR_raise(Fault::wrong_parameters, FREC_ask_displayed_name(*transform) + " is no transformed weld");
    WELD_pref_populate_udo_data();
    m_features = NewSelectionList();
    // All four lengths must exist before the record is read below, which writes its formulas into
    // them.
    for (auto* distance : {&m_translateX, &m_translateY, &m_translateZ}) *distance = NewExpression(0, Unit::length);
    m_connectedPartTolerance = NewExpression(scale_of(ask_part()).tol(), Unit::length);
    m_characteristics = Keep(CharacteristicsBuilderFactory::Create(
        GetOwningPart(), transform ? Transform::GetCharacteristicsType(transform) : 0, transform));
    if (transform) ConvertFrecToBuilderData(transform);
    // Comes after the record is read, which settles the type. A mirror stores no coordinate
    // system, so a new one is made here and noted in m_deleteCsys as well.
    if (m_type == Types::Mirror) m_translateCsys = m_deleteCsys = OM::find(condemned(ES_create_csys({}, {})));
}
// The lengths of both, in one order.
static std::array<EXP_expression**, 4> lengths_of(TransformData& d) {
    return {&d.offsets[0], &d.offsets[1], &d.offsets[2], &d.connected_part_tolerance};
}
// The tolerance must stay last, at index 3: ToRecord starts there for a mirror, to skip the
// offsets.
std::array<EXP_expression*, 4> TransformBuilder::Lengths() const {
    return {m_translateX, m_translateY, m_translateZ, m_connectedPartTolerance};
}
void TransformBuilder::ConvertFrecToBuilderData(FEATURE_RECORD* f) {
    const Transform& transform = *parms_of<Transform>(f);
    // Comes first because the parent, which is looked up next, may lie in another part.
    transform.LoadParts();
    TransformData d = transform.Read();
    // With a lost parent the selection stays empty, and FindFault asks for a new pick.
    if (const FEATURE_RECORD* parent = transform.GetWeldFrec()) {
        const SC_rule rule = d.collector->AskRules().front();
        const tag_t shown = rule.xform ? ShownThrough(rule.xform, rule.seeds.front()) : 0;
        m_features->Add(shown ? shown : parent->ask_tag()); // the way may start in another subset
        SetWeldFeatureType(Transform::GetWeldFeatureType(parent));
    }
    SetMirrorPlane(d.plane);
    SetTranslateCsys(d.csys);
    SetType(d.csys || d.offsets[0] ? Types::Translate : Types::Mirror); // its system may have been deleted
    SetConnectedPartMethod(d.connected_part_method);
    // Copies the formula and not the value, so that references to other expressions survive. Where
    // the record has none, as for the offsets of a mirror, the default stays.
    for (std::size_t i = 0; i < Lengths().size(); ++i)
        if (const EXP_expression* stored = *lengths_of(d)[i]) EXP_edit_exp(*Lengths()[i], stored->ask_rhs());
}

// ---- checks -------------------------------------------------------------------------------------------------------

static bool follows(const FEATURE_RECORD* weld, const FEATURE_RECORD* original) {
    // Climbs from copy to parent until it meets the original or runs out of copies. A weld counts
    // as following itself.
    while (weld && weld != original)
        weld = parms_of<Transform>(weld) ? parms_of<Transform>(weld)->GetWeldFrec() : nullptr;
    return weld;
}
// Returns the first fault that it finds, and 0 with an empty text if there is none.
std::pair<int, std::string> TransformBuilder::FindFault() const {
    const tag_list picked = m_features->AskObjects();
    if (picked.empty()) return {Fault::unusable_input, "Pick the weld that is to be copied"};
    for (const tag_t t : picked) {
        const tag_t prototype = DIEDES_UTILS_OCC_ask_prototype_of_tag(t);
        const FEATURE_RECORD* weld = Transform::GetFrec(t);
        // Two conditions: a weld that can be copied stands behind the pick, and the pick is, in
        // its own part, a feature or a BREF.
        if (!weld || !(OM::find_as<FEATURE_RECORD>(prototype) || OM::find_as<BREF>(prototype)))
            return {Fault::unusable_input, "Only fillet, groove, plug, slot, user-defined and transformed welds, beads "
                                           "and fills can be mirrored or translated"};
        // Only an edit can close a loop, since nothing copies a new weld yet. If C copies B, then
        // B may not be changed to copy C, or GetTopWeldFrec would never end.
        if (IsEditing() && follows(weld, get_frec()))
            return {Fault::unusable_input, "A weld cannot be a copy of itself, or of one of its own copies"};
        if (!FREC_ask_body_eid(*weld))
            return {Fault::parent_without_body, FREC_ask_displayed_name(*weld) + " has no body to copy"};
    }
    if (m_type == Types::Mirror && !m_mirrorPlane) return {Fault::wrong_argument, "A mirror needs a plane"};
    if (m_type == Types::Translate && !m_translateCsys)
        return {Fault::wrong_argument, "A translation needs a coordinate system"};
    return {};
}

// ---- the commit ---------------------------------------------------------------------------------------------------

TransformData TransformBuilder::ToRecord(tag_t weld, TransformData before, double scale) const {
    const auto expression = [&](const EXP_expression* given, EXP_expression* stored) {
        // In the builder's own part the formula is kept as typed. Another part may lack the
        // expressions that it names, so there the value is written as a plain number: 50.8 with a
        // scale of 1/25.4 becomes 2.
        const std::string formula =
            PartAtWork() == ask_part() ? given->ask_rhs() : EXP_format_value(given->ask_value() * scale);
        if (!stored) return EXP_create_sys_exp_with_units_all_errors(formula, Unit::length);
        // An expression that exists already is edited and handed back, so populate_parms finds it
        // among the new offsets and does not delete it.
        if (stored->ask_rhs() != formula) EXP_edit_exp(*stored, formula);
        return stored;
    };
    TransformData d;
    d.collector = Transform::CreateBodyCollector(Transform::GetBodiesFromFeatures({&weld, 1}));
    const bool is_mirror = m_type == Types::Mirror;
    d.plane = is_mirror ? GetMirrorPlane() : 0;
    d.csys = is_mirror ? 0 : GetTranslateCsys();
    // For a mirror this starts at 3 and fills only the tolerance. Its offsets stay null, and
    // populate_parms then drops those of an earlier translation.
    for (std::size_t i = is_mirror ? d.offsets.size() : 0; i < Lengths().size(); ++i)
        *lengths_of(d)[i] = expression(Lengths()[i], *lengths_of(before)[i]);
    d.connected_part_method = m_connectedPartMethod;
    return d;
}

// Of a plane or a coordinate system, in the work part.
static PointAndFrame local_frame(const PointAndFrame& given, const CpdCreation& creation) {
    const Point3 origin = creation.Local(given.point);
    Matrix3 axes = given.axes;
    // Local is given points here, so each axis is converted as the difference between its
    // converted tip and the converted origin.
    for (Vector3* axis : {&axes.x, &axes.y, &axes.z}) {
        *axis = creation.Local(given.point + *axis) - origin;
        // Needed because the conversion may change the units: at a scale of 1/25.4 the tip lies
        // only about 0.04 from the origin.
        VEC3_unitize(*axis);
    }
    return {origin, axes};
}
static tag_t new_plane(const PointAndFrame& frame) {
    auto* plane = OM::create<PLANE>(PartAtWork());
    plane->SetOrigin(frame.point);
    plane->SetDirection(frame.axes.z);
    return condemned(plane->ask_tag());
}

FEATURE_RECORD& TransformBuilder::Create(tag_t weld, bool is_first, const PointAndFrame& given, CpdCreation& creation,
                                         const Candidates& candidates, Identifiers& identifiers) {
    FEATURE_RECORD& parent = *Transform::GetFrec(weld);
    // Must precede ToRecord, whose collector and formulas depend on the part that is worked in.
    const tag_t design_feature = creation ? creation.EnterDesignFeature(Transform::CpdGetObjectInfo(weld)) : 0;
    TransformData d = ToRecord(weld, {}, creation.Local(1.0));
    const PointAndFrame frame = local_frame(given, creation);
    // Outside a design feature the first copy uses the given plane itself, and each further copy
    // gets its own. In a design feature even the first needs a new one, in that part.
    if (d.plane && (design_feature || !is_first)) d.plane = new_plane(frame);
    // Unlike a plane, the coordinate system is shared by all copies that are made outside design
    // features.
    if (d.csys && design_feature)
        ES_set_layer(d.csys = condemned(ES_create_csys(frame.point, frame.axes)), LAYER_construction);
    FEATURE_RECORD* const made = &FREC_create(Transform::ThisClass(), d);

    const tag_t copy = made->ask_tag(), body = FREC_ask_body_eid(*made);
    const int kind = Transform::GetCharacteristicsType(made);
    // Can only follow the creation, as the record and its body have to exist.
    parms_of<Transform>(made)->StoreConnectedFaces(candidates);
    Attr::CopyUserAttributes(parent.ask_tag(), copy, false);
    // The id and the connected parts came along from the parent but describe the parent, so they
    // are taken off after the copying and not before.
    Attr::RemoveUserAttribute(copy, Title::id);
    ForgetConnectedParts(copy);
    if (!design_feature) WriteId(copy, identifiers.Next(kind), {&body, 1});

    tag_list shown = FREC_ask_rm_children(*made);
    shown.push_back(body);
    const auto* fixed = parms_of<MayBeFixed>(&parent);
    // The copy gets the associative colour unless the setting is off and the parent is of a sort
    // that can be fixed and no longer follows its plates.
    const bool follows = m_associative || !fixed || fixed->FollowsPlates();
    Place(kind, shown, follows ? WELD_ask_pref_assoc_color() : WELD_ask_pref_non_assoc_color());
    DSS_REGEN_regen_objs_in_views(shown);
    PN_notify_object_updated(parent.ask_tag());
    if (design_feature) {
        CpdUpdateDesignFeatureOfWeldFeature(*made, design_feature);
        if (const tag_t of_parent = GetDesignFeature(parent.ask_tag());
            of_parent && (kind == Kind::fillet || kind == Kind::groove))
            ShowWeldState(of_parent, parent, 0);
        Update(std::array{made}); // while its part is the work part
        creation.AddToFurtherSubsets(std::array{made});
    }
    return *made;
}

void TransformBuilder::Edit(FEATURE_RECORD& f) {
    Transform& transform = *parms_of<Transform>(&f);
    // Tells the old parent before the record changes, as afterwards GetWeldFrec may find another
    // one.
    PN_notify_object_updated(OM_ask_object_tag(transform.GetWeldFrec()));
    // The stored data goes in so that its expressions are used again. The scale is 1 because an
    // edit converts no units.
    TransformData d = ToRecord(m_features->AskObjects().front(), transform.Read(), 1);
    FREC_edit(f, d);
    m_characteristics->ApplyAttributes({f.ask_tag()});
    if (transform.LinksBroken()) return; // nothing else tells which part it has lost
    // Without its own plates, the parent does not tell where those of the copy lie.
    const FEATURE_RECORD* parent = transform.GetWeldFrec();
    // The copy then keeps the connected parts that it has.
    if (parent && (parent->AskLastError() || parms_of<WeldParms>(parent)->LinksBroken())) return;
    transform.SetUpdateConnectedPartAttribute(true);
}

// The subset that is worked in; while that is the workset, those that show the weld.
static tag_list design_inputs(tag_t weld) {
    const tag_t part = CONTEXT_ask_users_part();
    // The weld's own bodies serve as inputs when standalone design features are off, or when the
    // user works in the root part or in a workset. Any other part must be a subset, and becomes
    // the only input.
    if (!CpdIsEnableStandaloneDfInWeld() || part == CONTEXT_ask_root_part() || PART_ask(part).IsWorkset())
        return Transform::GetBodiesFromFeatures({&weld, 1});
    if (!PART_ask(part).IsSubset()) ERROR_raise(Fault::work_part_no_subset);
    return {part};
}

int TransformBuilder::commit_feature(FEATURE_RECORD*& f) {
    const auto remember = [this](FEATURE_RECORD* made) {
        set_at(m_committedFeatures, m_committedFeatures.size(), OM::Ref(made));
    };
    const tag_list welds = m_features->AskObjects();
    if (IsEditing()) {
        Edit(*f);
        remember(f);
    } else {
        // Read once before the loop, while the work part is still the user's; a CpdCreation may
        // change it, and Create converts the frame from here.
        const PointAndFrame frame = FrameInWorkPart(m_type == Types::Mirror ? GetMirrorPlane() : GetTranslateCsys());
        const Candidates candidates;
        // Shared by all the copies of one commit, so that numbering goes on from one to the next.
        Identifiers identifiers;
        for (const tag_t weld : welds) {
            // Lives for one turn of the loop, so each weld starts again from the part that the
            // user works in.
            CpdCreation creation(design_inputs(weld), Fault::work_part_no_subset);
            remember(f = &Create(weld, weld == welds.front(), frame, creation, candidates, identifiers));
        }
        // Of several copies, the builder holds on to the last one made.
        set_frec(f);
    }
    PN_refresh_part_navigator_on_update();
    return 0;
}

std::vector<tag_t> TransformBuilder::GetCommittedObjects() {
    std::vector<FEATURE_RECORD*> made(m_committedFeatures.begin(), m_committedFeatures.end());
    // References to features that are gone read as null, and have to be removed before the
    // features are sorted and asked for their tags.
    std::erase(made, nullptr);
    FREC_sort_frecs(made);
    OM::Set tags(each(made, &FEATURE_RECORD::ask_tag));
    return {tags.begin(), tags.end()};
}
} // namespace KYR::WeldJA
