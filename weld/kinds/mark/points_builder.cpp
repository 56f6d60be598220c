// A location is moved, turned and flipped, and shows where the mark will be.
#include "host/geometry/given.h"
#include "host/ui/display.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/lookup.h"
#include "weld/kinds/mark/builder.h"
#include "weld/kinds/mark/in_part.h"
#include "weld/kinds/mark/location.h"
#include "weld/kinds/mark/orientation.h"

// Keeps one location of a mark up to date while the command runs: its point, its axes, the curve
// that previews its symbol, and the characteristics it will get. Take fills it from a Location;
// later changes come in through a new point, a flip, a new angle or a changed guide. Each of them
// first settles the place, then the input axes, and ends in Turn and ShowSymbol, which derive the
// final axes and redraw. The parent builder holds the method and the orientation, and both decide
// which branch is taken.
OM_REGISTER_BUILDER(KYR::WeldJA::JointmarkPointsBuilder, 37)

namespace KYR::WeldJA {
using namespace Weld;

// ---- what an old mark says ----------------------------------------------------------------------------------------

void Location::TurnLike(const JointmarkElementParms& old) {
    // An expression that is at home is taken over with its formula; of any other only the present
    // value is kept, as text.
    if (const EXP_expression* e = old.GetAngle())
        angle = IsAtHome(e->ask_tag()) ? e->ask_rhs() : EXP_format_value(e->ask_value());
    reverse = old.GetReverseDirection();
    fixed_axes = old.AskUserAxes();
}
// Needs the feature of a jointmark element. One without a point is placed at the origin.
Location LocationOf(FEATURE_RECORD& f) {
    const auto& e = *parms_of<JointmarkElementParms>(&f);
    Location l{.point = e.GetPoint() ? ES_ask_coordinates_of_point(e.GetPoint()) : Point3{},
               .axes = e.AskInputAxes(),
               .reference = e.GetReference(),
               .face_set = e.GetFaceSetIndexForMatrix(),
               .on_guide = OnGuideOf(e),
               .element = &f};
    l.TurnLike(e);
    return l;
}

// ---- set-up -------------------------------------------------------------------------------------------------------

void JointmarkPointsBuilder::InitCreate(const JointmarkBuilder& parent) {
    init_object(parent.GetOwningPart());
    // Only the tag is held. Parent() looks it up at each call and dereferences the result, so the
    // parent has to outlive its locations.
    m_parentBuilder = parent.ask_tag();
    m_angle = NewExpression(0, Unit::angle);
    m_angle->SetNotify(ask_tag());
    m_mappingFeature = NewSelection();
    set(m_initialPoint, NewCarrier(0));
}
JointmarkBuilder& JointmarkPointsBuilder::Parent() const { return *OM::find_as<JointmarkBuilder>(m_parentBuilder); }

static POINT* new_hidden_point(tag_t part) {
    auto* point = OM::create<POINT>(part);
    point->set_blanked(true);
    point->set_asleep(true);
    return point;
}
static void copy_characteristics(tag_t from, tag_t to) { // an identifier stays with the mark that has it
    CopyAttributes(from, {&to, 1});
    Attr::RemoveUserAttribute(to, Title::id);
}
POINT* JointmarkPointsBuilder::NewCarrier(tag_t characteristics_of) {
    POINT* carrier = new_hidden_point(ask_part());
    if (characteristics_of) copy_characteristics(characteristics_of, carrier->ask_tag());
    return carrier;
}

void JointmarkPointsBuilder::Take(const Location& l, tag_t symbol) {
    log();
    m_reference = OM::Ref<OM::Object>::of(l.reference);
    m_guideBuilder = l.guide;
    m_onGuide = l.on_guide;
    m_elementFrec = l.element;
    m_faceSetIndexForMatrix = l.face_set;
    m_existingPointReferenceTag = l.face_below;
    m_flipDirection = l.reverse;
    m_inputAxes = l.axes;
    // A changed angle can come back through Notify to Turn, which reads the flip and the input
    // axes; both are set by now.
    if (l.angle != m_angle->ask_rhs()) EXP_edit_exp(*m_angle, l.angle);
    m_axes = HasFixedAxes() && l.fixed_axes ? *l.fixed_axes : FinishedAxes(l.axes, m_angle->ask_value(), l.reverse);
    // A location without fixed axes of its own takes those of the parent's coordinate system.
    // Under other orientation methods this does nothing.
    if (!l.fixed_axes) UpdateCsysValuesFromCurrentCsys();
    MoveTo(l.point);
    m_symbolDefinition = symbol;
    // The symbol is drawn only now, because it needs both the point from MoveTo and the symbol
    // definition.
    ShowSymbol();

    const tag_t source = Parent().CharacteristicsSource(l);
    // Only a new mark inherits; one that already has an element is the owner of its
    // characteristics.
    m_inherits = source && !l.element;
    if (source)
        copy_characteristics(source, m_initialPoint.tag);
    else
        Parent().GetCharacteristics()->ApplyAttributes({m_initialPoint.tag});
    if (l.mapping) m_mappingFeature->Set(l.mapping->ask_tag());
}

int JointmarkPointsBuilder::validate_nothrow() {
    return HasSourceMark(Parent().GetConstructionMethod()) && !Source() ? Fault::source_missing : 0;
}
bool JointmarkPointsBuilder::IsBuilderValid() const {
    const MarkMethod method = Parent().GetConstructionMethod();
    if (!m_point) return false;
    // While guides are being edited the curve itself may still be missing. For images no reference
    // is asked for here, since validate_nothrow reports a missing source.
    if (method == MarkMethod::guide_curve)
        return m_guideBuilder && (Parent().GetEditingGuideMode() || m_guideBuilder->GetGuideCurve());
    return HasSourceMark(method) || m_reference;
}

// ---- its place ----------------------------------------------------------------------------------------------------

tag_t JointmarkPointsBuilder::GetPoint() const {
    // The user's point is handed out only while it exists and the mark lies exactly on it. Once
    // the place has been adjusted, say onto a sheet 2 below, the hidden point takes over.
    const bool lies_there = OM::find(m_givenPoint) && distance(PlaceOf(m_givenPoint), Place()) <= 1e-10;
    return lies_there ? m_givenPoint.tag : OM_ask_object_tag(m_point);
}
void JointmarkPointsBuilder::MoveTo(const Point3& wanted) {
    const std::optional<Point3> at = Parent().ComputeAdjustedLocation(wanted);
    set(m_showMissingProjectionMessage, !at);
    if (!m_point) set(m_point, new_hidden_point(ask_part()));
    // If no adjusted place is found, the wanted one is used all the same and the flag set above
    // asks for the message.
    m_point->SetPosition(at.value_or(wanted));
}

static JointmarkGuideBuilder* nearest_guide(const std::vector<JointmarkGuideBuilder*>& guides, const Point3& p) {
    const auto way_to = [&p](const JointmarkGuideBuilder* g) {
        // A guide without a course counts as infinitely far. If none has one, the first guide is
        // returned.
        return g->Course() ? g->Course()->closest(p).distance : HUGE_VAL;
    };
    return guides.empty() ? nullptr : std::ranges::min(guides, {}, way_to);
}
void JointmarkPointsBuilder::SnapToGuide() {
    if (!m_guideBuilder) m_guideBuilder = nearest_guide(Parent().Guides(), Place());
    const auto course = m_guideBuilder ? m_guideBuilder->Course() : std::nullopt;
    m_onGuide.position = PointPosition::none;
    if (!course) return;
    const CurveHit nearest = course->closest(Place());
    // With a tolerance of 0.01, a point 0.004 away is pulled onto the guide and one 3 away stays
    // where it is. Both keep the fraction of the nearest place.
    const bool is_on_it = nearest.distance < scale_of(ask_part()).tol();
    m_onGuide.position = is_on_it ? PointPosition::moved_along_guide : PointPosition::moved_off_guide;
    m_onGuide.fraction = FractionAt(*course, nearest);
    if (is_on_it) m_point->SetPosition(nearest.point);
}
void JointmarkPointsBuilder::SetPoint(tag_t point) {
    if (!point) {
        // Without a point there is nothing to preview, so the symbol goes with it.
        OM::destroy(m_point);
        OM::destroy(m_symbol);
        return set(m_givenPoint, 0);
    }
    if (!OM::find_as<POINT>(DIEDES_UTILS_OCC_ask_prototype_of_tag(point)))
        ERROR_raise(Fault::wrong_argument, "The location of a mark must be a point");
    const MarkMethod method = Parent().GetConstructionMethod();
    const bool is_own = point == m_point.tag;
    MoveTo(PlaceOf(point));
    m_givenPoint = is_own ? 0 : point;
    if (method == MarkMethod::guide_curve) {
        SnapToGuide();
        // A mark on the guide follows its fraction and needs no reference. One off the guide
        // follows the given point, which UpdateLocation reads again.
        m_reference =
            OM::Ref<OM::Object>::of(m_onGuide.position == PointPosition::moved_off_guide ? m_givenPoint.tag : 0);
    } else if (!HasSourceMark(method))
        m_reference = OM::Ref<OM::Object>::of(is_own ? Hidden(ES_create_point(Place())) : point);
    UpdateSymbolCurve();
}
void JointmarkPointsBuilder::SetPlace(tag_t point, const Matrix3& axes) {
    SetPoint(point);
    // SetPoint has just put in the axes of the sheet or the guide, so the caller's axes have to
    // come after it, with a second Turn.
    m_inputAxes = axes;
    Turn();
}

void JointmarkPointsBuilder::UpdateLocation() {
    const auto course = m_guideBuilder ? m_guideBuilder->Course() : std::nullopt;
    if (Parent().GetConstructionMethod() != MarkMethod::guide_curve) {
        if (const auto l = Parent().LocationFrom(OM_ask_object_tag(m_reference))) MoveTo(l->point);
    } else if (!course || !m_point)
        return;
    else if (FEATURE_RECORD* mapped = GetMappingFeatureFrec(); mapped || Parent().GetEditingGuideMode()) {
        const CurveHit nearest = course->closest(mapped ? PlacesOf({&mapped, 1})[0] : Place());
        MoveTo(nearest.point);
        m_onGuide.fraction = FractionAt(*course, nearest);
        m_onGuide.position = PointPosition::moved_along_guide;
    } else if (m_onGuide.position != PointPosition::moved_off_guide) {
        const double f = m_onGuide.fraction;
        // A negative fraction stands for a length along the course: -25 means 25 from its start,
        // whereas 0.25 on a course 200 long means 50.
        MoveTo(WELDPT_ask_section_point(*course, f < 0 ? -f : f * course->length()).point);
    } else if (m_reference)
        MoveTo(PlaceOf(m_reference.tag));
    UpdateSymbolCurve();
}

// ---- its axes -----------------------------------------------------------------------------------------------------

bool JointmarkPointsBuilder::HasFixedAxes() const {
    return Parent().GetOrientationMethod() == MarkOrientation::coordinate_system;
}

void JointmarkPointsBuilder::ShowSymbol() {
    if (!m_point || !OM::find_as<CURVE>(m_symbolDefinition)) return;
    const tag_t placed = PlacedSymbol(m_symbolDefinition, Place(), m_axes);
    // An existing curve gets new data under the same tag, so what refers to m_symbol stays valid.
    if (m_symbol)
        RM_replace_object_data(m_symbol.tag, placed);
    else
        set(m_symbol, OM::Owned<CURVE>::of(placed));
    DSS_REGEN_regen_object(m_symbol.tag);
}
void JointmarkPointsBuilder::Turn() {
    // The axes are worked out afresh from the input axes, so repeated calls do not add up: an
    // angle of 30 stays 30. Fixed axes are left alone.
    if (!HasFixedAxes()) set(m_axes, FinishedAxes(m_inputAxes, m_angle->ask_value(), m_flipDirection));
    ShowSymbol();
}
void JointmarkPointsBuilder::UpdateSymbolCurve() {
    if (!m_point) return;
    log();
    const MarkMethod method = Parent().GetConstructionMethod();
    const tag_t reference = OM_ask_object_tag(m_reference);
    if (method == MarkMethod::guide_curve) {
        // If no course or location is found, here or below, the former input axes stay and are
        // merely turned again. The place is not touched.
        if (m_guideBuilder && m_guideBuilder->Course()) m_inputAxes = m_guideBuilder->AxesAt(Place());
    } else if (const auto l = method == MarkMethod::points ? Parent().OnSheet(Place(), reference)
                                                           : Parent().LocationFrom(reference)) {
        m_inputAxes = l->axes;
        m_faceSetIndexForMatrix = l->face_set;
        m_existingPointReferenceTag = l->face_below;
    }
    Turn();
}

void JointmarkPointsBuilder::Flip() {
    set(m_flipDirection, !m_flipDirection);
    // This matters for fixed axes, which Turn does not work out. In the other case Turn overwrites
    // it, using the new flag.
    m_axes = TurnedOver(m_axes);
    Turn();
}
void JointmarkPointsBuilder::SetFlipDirection(bool on) {
    // Flip toggles, so it may run only on a real change; the parent then hears of it too.
    if (on == m_flipDirection) return;
    Flip();
    Parent().FlipSelectedPointDirections(this);
}
void JointmarkPointsBuilder::UpdateCsys(const Matrix3& axes) {
    set(m_axes, Given::axes(axes));
    ShowSymbol();
}
void JointmarkPointsBuilder::UpdateCsysValuesFromCurrentCsys() {
    if (HasFixedAxes() && OM::find(Parent().GetFixedCsys()))
        UpdateCsys(ES_ask_matrix_values_of_entity(Parent().GetFixedCsys()));
}

// ---- its feature --------------------------------------------------------------------------------------------------

FEATURE_RECORD* JointmarkPointsBuilder::GetMappingFeatureFrec() const {
    const tag_t picked = m_mappingFeature->AskObject();
    return picked ? WeldOf(picked) : nullptr;
}
tag_t JointmarkPointsBuilder::GetInitialPointCharx() const {
    // The mapped feature's carrier counts only while a feature is mapped; the location's own one
    // is kept for when the mapping ends.
    return (GetMappingFeatureFrec() && m_initialPointMapping ? m_initialPointMapping : m_initialPoint).tag;
}
SourceMark JointmarkPointsBuilder::Source() const {
    const bool is_image = HasSourceMark(Parent().GetConstructionMethod());
    return is_image ? SourceMarkOf(OM_ask_object_tag(m_reference), parms_of<JointmarkElementParms>(m_elementFrec))
                    : SourceMark{};
}
void JointmarkPointsBuilder::Notify(OM::TaggedObject* changed) {
    if (changed == m_angle.get()) return Turn();
    if (const FEATURE_RECORD* mapped = GetMappingFeatureFrec()) {
        // A fresh carrier for each change keeps out characteristics of the feature mapped before.
        // When the mapping is emptied the old carrier remains, but GetInitialPointCharx passes
        // over it.
        OM::destroy(m_initialPointMapping);
        set(m_initialPointMapping, NewCarrier(mapped->ask_tag()));
    }
}
} // namespace KYR::WeldJA
