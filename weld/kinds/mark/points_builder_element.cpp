// A location becomes an element feature, or goes into the one that it has. The work part is that of the feature.
#include "host/feature/smart.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/mark/builder.h"
#include "weld/kinds/mark/in_part.h"
#include "weld/kinds/mark/membership.h"
#include "weld/kinds/mark/orientation.h"

namespace KYR::WeldJA {
using namespace Weld;
using Element = JointmarkElementParms;

// Only y and z are carried through the way; MTX3_init_y_z builds the new axes from these two, and
// x is not mapped by itself.
static Matrix3 along(const Matrix4& way, const Matrix3& axes) {
    return MTX3_init_y_z(Math::apply(way, axes.y), Math::apply(way, axes.z));
}
// The mapped x axis speaks for every direction, so the way has to scale evenly. A way that shrinks
// by 1000 gives 0.001, and a length of 25 becomes 0.025.
static double scale_of(const Matrix4& way) { return length(Math::apply(way, Vector3{1, 0, 0})); }
static bool coincide(const Point3& a, const Point3& b) { return distance(a, b) <= EQ_ask_length_tolerance(); }

// Has to run before CreateElement: it makes the mapping feature the element of this location,
// which CreateElement then rebuilds instead of making a new one. A second call does nothing, as
// the two are the same by then.
void JointmarkPointsBuilder::ProcessMappingFeature(bool joins_master) {
    FEATURE_RECORD* mapped = GetMappingFeatureFrec();
    if (!Element::IsJointmarkElement(mapped) || mapped == m_elementFrec.get()) return;
    // The mapped element may keep its master only when that is the one it joins. The last test is
    // needed for a jointmark that has no master yet: an element that stands alone has none either,
    // and two nulls would pass as the same master.
    if (!joins_master || parms_of<Element>(mapped)->GetMasterFrec() != Parent().GetMasterFrec().get() ||
        !Parent().GetMasterFrec())
        TakeFromMaster(*mapped, joins_master ? Afterwards::joins_another : Afterwards::stands_alone);
    SetElementFrec(mapped);
}

// Fills the parameters of the present element in place, or new ones from the command, and hands
// them to the feature afterwards. The Write methods read former values of the element, such as its
// reference and angle, before they replace them, so nothing may clear it first.
void JointmarkPointsBuilder::CreateElement(const Destination& to) {
    Element& e = m_elementFrec ? *parms_of<Element>(m_elementFrec) : *Parent().NewElementParms();
    WriteSettings(e, to);
    WriteRow(e, to);
    WritePlace(e, to);
    WriteOwnInputs(e, to);
    WriteConnections(e, to);
    Parent().DescribeElement(e, *this);
    if (ChecksumInfo* info = e.GetChecksumInfo()) info->Reset(); // what the user commits counts as approved

    // A present feature ends here: the connected parts are named just once, when a feature is
    // made.
    if (m_elementFrec) return FREC_rebuild(*m_elementFrec);
    FEATURE_RECORD& made = FREC_create(e);
    // An element that follows something has no point from WritePlace, so whether it found its
    // place shows only after the feature is created.
    if (!e.GetPoint())
        ERROR_raise(Fault::no_location); // its panel, and with that its guide, has gone since the preview
    SetElementFrec(&made);
    NameConnectedParts(made);
}

void JointmarkPointsBuilder::WriteSettings(Element& e, const Destination& to) const {
    const JointmarkBuilder& command = Parent();
    const MarkMethod method = command.GetConstructionMethod();
    const bool guided = method == MarkMethod::guide_curve, follows = command.GetAssociativity();
    // A new image of a mark, or a new mark at an existing point, gets the defaults below,
    // reference_overlap and all_unique_parts. An element that is edited takes the values of the
    // command whatever its method.
    const bool has_sheet_settings = m_elementFrec || guided || method == MarkMethod::points;
    e.SetMasterFrec(to.master);
    e.SetSheetFrec(to.master ? parms_of<JointmarkParms>(to.master)->GetSheetFrec() : nullptr);
    // An element that neither has a guide nor follows is stored as one at an existing point: a
    // mirrored one without associativity becomes existing_points.
    e.SetOwnConstructionMethod(guided || follows ? method : MarkMethod::existing_points);
    e.SetOwnUIAssociativity(follows && !guided);
    e.SetNotifyIfParentPointMoved(command.GetNotifyIfParentPointMoved());
    e.SetProjectionDirectionOption(command.ProjectionInForce());
    e.SetReferenceSheetType(has_sheet_settings ? JA_WELD_point_reference_sheet_type(command.GetReferenceSheetType())
                                               : reference_overlap);
    e.SetConnectOnlyOnePart(has_sheet_settings ? command.GetConnectPartType() : ConnectPartType::all_unique_parts);
    e.SetCheckConnectedParts(false);
    e.set_distance_tol(command.GetDistanceTolerance() * scale_of(to.way));
    e.set_algorithm_version(command.GetAlgorithmVersion());
}

// What an element remembers of its guide, told once for reading and writing.
template <class Use> static void each_on_guide(const Use& use) {
// Hands over getter, setter and an accessor for the member, so that OnGuideOf and WriteRow go
// through the same list. A value added here is both read and written.
#define VALUE(NAME, MEMBER)                                                                                            \
    use(                                                                                                               \
        &Element::Get##NAME, &Element::Set##NAME, [](auto& g) -> auto& { return g.MEMBER; })
    VALUE(WeldIndex, index);
    VALUE(PercentArcLength, fraction);
    VALUE(PointPosition, position);
    VALUE(LocationOption, row.location);
    VALUE(ExtendOffset, row.extend);
    VALUE(RespacePoints, row.respace);
    VALUE(SpacingMethod, row.spacing.method);
    VALUE(SpacingOption, row.spacing.option);
    VALUE(OffsetDistance, row.offset);
    VALUE(StartDistance, row.spacing.start);
    VALUE(EndDistance, row.spacing.end);
    VALUE(SpacingDistance, row.spacing.spacing);
#undef VALUE
}
OnGuide OnGuideOf(const Element& e) {
    OnGuide on;
    each_on_guide(
        [&](auto get, auto, auto value) { value(on) = static_cast<std::decay_t<decltype(value(on))>>((e.*get)()); });
    return on;
}
void JointmarkPointsBuilder::WriteRow(Element& e, const Destination& to) const {
    // A copy, since the scaling must not reach the builder: a second commit would scale the
    // lengths again.
    OnGuide on = m_onGuide;
    // The fraction of the arc length is a ratio and stays as it is.
    for (double* length : {&on.row.offset, &on.row.spacing.start, &on.row.spacing.end, &on.row.spacing.spacing})
        *length *= scale_of(to.way);
    each_on_guide([&](auto, auto set, auto value) { (e.*set)(value(on)); });

    const MarkMethod method = Parent().GetConstructionMethod();
    const JointmarkGuideBuilder* guide = method == MarkMethod::guide_curve ? m_guideBuilder.get() : nullptr;
    // Guide parameters are kept by a master, so an element that stands alone stores null.
    JointmarkChildGuideParms* stored = guide && to.master ? guide->GetDataBaseItem().get() : nullptr;
    // Parameters of a former guide are cleaned up before SetGuideParms, while the element still
    // leads to them. If the guide is the same, they are left alone.
    if (JointmarkChildGuideParms* old = e.GetGuideParms(); old && old != stored) old->CleanUpFrec(m_elementFrec);
    e.SetGuideParms(stored);

    // Without edges picked anew it goes on remembering those that it knew.
    if (method == MarkMethod::existing_points || (guide && guide->SectionsInUse()[0]->IsEmpty())) return;
    const bool on_edges = guide && guide->GetLocationOption() != GuideLocation::existing_curve;
    const auto sections = on_edges ? guide->SectionsInUse() : std::vector<SC_section*>{};
    // Both slots are written even with fewer sections, so that edges of a former second section do
    // not stay behind.
    for (std::size_t i = 0; i < 2; ++i) {
        std::vector<Point3> middles = EdgeMiddles(i < sections.size() ? sections[i] : nullptr);
        for (Point3& p : middles) p = Math::apply(to.way, p);
        e.SaveGuideMidPts(static_cast<int>(i), middles);
    }
}

// A point on the sheet would lose its ground when that goes.
static tag_t off_the_sheet(tag_t point, const JointmarkBuilder& command) {
    const auto on_sheet = [&command](tag_t parent) { return command.IsEntityOnReferenceSheet(parent); };
    if (std::ranges::any_of(SO_ask_parents(point), on_sheet)) SO_delete_parms(point);
    return point;
}

// Chooses what the element refers to in its own part: the source mark, a point that it follows, a
// point of its own, or 0. It reads the old reference, so it has to run before SetReference.
tag_t JointmarkPointsBuilder::ReferenceFor(const Element& e, const Destination& to) const {
    const JointmarkBuilder& command = Parent();
    const MarkMethod method = command.GetConstructionMethod();
    const tag_t given = OM_ask_object_tag(m_reference), old = e.GetReference();
    const Point3 at = Math::apply(to.way, Place());
    const auto own_point = [&] {
        const bool is_there = OM::find_as<POINT>(old) && RM_ask_condemned_state(old) && !SO_is_so(old) &&
                              coincide(ES_ask_coordinates_of_point(old), at);
        return is_there ? old : Hidden(ES_create_point(at));
    };

    if (HasSourceMark(method)) {
        // An image that stands alone and does not follow lets go of its source and refers to a
        // point at its present place.
        if (!to.master && !command.GetAssociativity()) return own_point();
        const SourceMark source = Source();
        if (!source || given == old) return given;
        // In the work context the prototype serves directly. Otherwise the point of the source
        // element is looked up beside the given occurrence and brought into this part by
        // LocalPoint.
        if (!IP_is_object_not_in_work_context(given)) return DIEDES_UTILS_OCC_ask_prototype_of_tag(given);
        const tag_t point = source.element->GetPoint();
        return LocalPoint(OCC_establish_beside(given, point), m_elementFrec);
    }
    if (method == MarkMethod::guide_curve) {
        if (!to.master) return own_point();
        // On its guide the place follows from the guide and the stored row values, so there is no
        // reference; one that was moved off needs a point.
        if (m_onGuide.position != PointPosition::moved_off_guide) return 0;
        return given ? off_the_sheet(LocalPoint(given, m_elementFrec), command) : own_point();
    }
    // The given point is worth keeping only if something uses it: a master, associativity, or the
    // notice that it has moved.
    if (!given || !(to.master || command.GetAssociativity() || command.GetNotifyIfParentPointMoved()))
        return own_point();
    // If the given point lies where the old one does, the old reference stays.
    if (method == MarkMethod::existing_points && OM::find_as<POINT>(old) && coincide(PlaceOf(old), PlaceOf(given)))
        return old;
    return to.master ? LocalPoint(given, m_elementFrec) : off_the_sheet(LocalPoint(given, m_elementFrec), command);
}

void JointmarkPointsBuilder::WritePlace(Element& e, const Destination& to) const {
    const JointmarkBuilder& command = Parent();
    const Point3 at = Math::apply(to.way, Place());
    e.SetReference(ReferenceFor(e, to));
    e.SetAngle(ExpressionLike(*m_angle, e.GetAngle()));
    e.SetReverseDirection(m_flipDirection);
    // A zero matrix marks axes that are not fixed.
    e.SetFixedMatrix(HasFixedAxes() ? along(to.way, m_axes) : Matrix3{{}, {}, {}});
    e.SetFaceSetIndexForMatrix(m_faceSetIndexForMatrix);
    e.PutInputCsys(at, along(to.way, m_inputAxes));

    // One that does not follow anything is put where the preview is, and stays there.
    const bool guided_alone = command.GetConstructionMethod() == MarkMethod::guide_curve && !to.master;
    // With its guide kept by a master, a guided element without one has nothing to follow, even if
    // the command asks for associativity.
    e.SetAssociativity(command.GetAssociativity() && !guided_alone);
    if (e.GetAssociativity()) return;
    // A present point is moved rather than replaced, so that it keeps its tag.
    if (e.GetPoint())
        POINT_set_three_scalars(e.GetPoint(), at);
    else
        e.SetOutputTags({POINT_create_three_scalars(0, at)});
}

// An element that stands alone has copies of what a master would keep for it.
void JointmarkPointsBuilder::WriteOwnInputs(Element& e, const Destination& to) const {
    const JointmarkBuilder& command = Parent();
    const MarkMethod method = command.GetConstructionMethod();
    const bool alone = !to.master, follows = alone && command.GetAssociativity();
    const Point3 at = Math::apply(to.way, Place());
    // Deletes the former input only if it is still alive and on LAYER_discarded; an object on
    // another layer is left in the part. With 0 as the new tag the slot is just emptied.
    const auto replace = [](tag_t old, tag_t now) {
        if (old && !RM_ask_condemned_state(old) && ES_ask_entity_layer(old) == LAYER_discarded)
            UPDATE_log_object_to_delete(old);
        return now;
    };

    const bool mirrors = follows && method == MarkMethod::mirror, moves = follows && method == MarkMethod::translate;
    e.SetOwnPlane(mirrors ? CopyOfPlane(command.GetPlane(), to.way) : 0);
    const Matrix3 axes =
        command.GetTranslateCsys() ? ES_ask_matrix_values_of_entity(command.GetTranslateCsys()) : Matrix3{};
    // Without a chosen csys, and with an identity way, the translation needs no csys of its own.
    const bool needs_csys = moves && (command.GetTranslateCsys() || !MTX4_is_identity(to.way, 1e-10));
    e.SetOwnTranslateCsys(
        replace(e.GetOwnTranslateCsys(), needs_csys ? Hidden(ES_create_csys(at, along(to.way, axes))) : 0));
    for (int i = 0; i < 3; ++i) {
        EXP_expression* old = e.OwnTranslation().Ask(i);
        // The old expression goes in too, and the scale turns the distance into the units of the
        // element's part.
        if (moves)
            e.OwnTranslation().Set(i, ExpressionLike(*command.Translation()[std::size_t(i)], old, scale_of(to.way)));
    }

    // An image that does not follow keeps the y axis that it was given, a mark at a point takes
    // the vector of the command. With a master, on a guide, or for an image that follows, the slot
    // is emptied.
    std::optional<Vector3> y;
    if (alone && HasSourceMark(method) && !follows) y = m_inputAxes.y;
    if (alone && !HasSourceMark(method) && method != MarkMethod::guide_curve) y = DirectionOf(command.GetVector());
    e.SetOwnYdir(
        replace(e.GetOwnYdir(), y ? Hidden(DIRR_create_doubles(e.ask_part(), at, Math::apply(to.way, *y))) : 0));

    // An image shows the symbol of its source, another mark that of the command. Under a master
    // both curve and name are left empty here.
    const MarkSymbol symbol = !alone     ? MarkSymbol{}
                              : Source() ? GetSymbolFromReference(m_reference.tag)
                                         : MarkSymbol{command.GetSymbol(), command.GetSymbolName()};
    e.SetDefinitionSymbol(replace(e.GetDefinitionSymbol(), CopyOfSymbol(symbol.curve)));
    e.SetSymbolName(symbol.name);
}

// The command offers no single sheet: a mark that stands on one, or names just one, keeps that until others are chosen.
int JointmarkPointsBuilder::SheetsFor(const Element& e, const Destination& to) const {
    // The first source that knows the number wins: panels found, the source mark, then the
    // element's own count or, for a new one, the titles on its initial point.
    if (!to.panels.empty()) return static_cast<int>(to.panels.size());
    if (const SourceMark source = Source()) return SheetsWelded(source.element->Feature()->ask_tag());
    const int named = static_cast<int>(AskConnectedPartTitles(GetInitialPointCharx()).size());
    const int own = m_elementFrec ? e.GetNumberConnectedParts() : named;
    const ConnectedPanelTypes chosen = Parent().GetConnectedPanelType();
    // A count of 0, or one that does not fit the chosen type, gives way to that type: its value 1
    // stands for 3 sheets.
    return own && PanelTypeFor(own) == chosen ? own : 2 + static_cast<int>(chosen);
}
void JointmarkPointsBuilder::WriteConnections(Element& e, const Destination& to) const {
    e.SetNumberConnectedParts(SheetsFor(e, to));
    // Without panels, or alone with a broken sheet, the element keeps the transforms and faces
    // that it has.
    if (to.panels.empty() || (!to.master && Parent().Sheet()->IsBroken())) return;
    // Under a master the empty list clears the element's own transforms and faces.
    const Panels none, &own = to.master ? none : to.panels;
    e.SetXforms(XformsOfFaceSets(own));
    CacheFaceSets(e.OwnCachedFaces(), own);
}

// Without a sheet nothing else tells a new mark which parts it joins.
void JointmarkPointsBuilder::NameConnectedParts(FEATURE_RECORD& f) const {
    // An image takes over the titles of its source as they are.
    if (const SourceMark source = Source())
        return WriteConnectedPartTitles(f.ask_tag(), AskConnectedPartTitles(source.element->Feature()->ask_tag()));
    // Only an occurrence leads to a component whose attributes can be read.
    if (!OCC_is_occurrence(m_existingPointReferenceTag)) return;
    const std::array component{OCC_ask_part_occurrence(m_existingPointReferenceTag)};
    const auto numbers = WELD_read_conn_part_attributes(AskPartNumberTitle(Family::weld), component);
    // A blank first number counts as no answer, and no titles are written.
    if (!numbers.empty() && !STR_trim(numbers[0]).empty()) WriteConnectedPartTitles(f.ask_tag(), numbers);
}
} // namespace KYR::WeldJA
