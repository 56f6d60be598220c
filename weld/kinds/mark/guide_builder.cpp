// The preview of a guide, the places on it, and the way to and from the guide of a master.
#include "host/system/defaults.h"
#include "host/ui/display.h"
#include "weld/base/sheet/strip.h"
#include "weld/kinds/mark/builder.h"
#include "weld/kinds/mark/in_part.h"
#include "weld/kinds/mark/mapped_sections.h"
#include "weld/kinds/mark/orientation.h"
#include "weld/kinds/point/orientation.h"

// Holds the settings of one guide while it is edited, shows its curve and works out where the
// marks go. CreateGuideCurves or FromParms hand curves to TakeCurves, which owns them as the
// preview and gives the path to both end distances; Course then reads the preview for all that is
// measured along it. GetWeldPointsForGuide spaces the places on that course, matches them with old
// marks and returns the locations. Sheet, tolerance and marks to reuse come from the parent
// builder. FromParms and ToParms copy sections and expressions, so the feature changes only when
// it is written.
OM_REGISTER_BUILDER(KYR::WeldJA::JointmarkGuideBuilder, 20)

namespace KYR::WeldJA {
using namespace Weld;

void JointmarkGuideBuilder::InitCreate(const JointmarkBuilder& parent) {
    init_object(parent.GetOwningPart());
    // The parent is kept as a tag and looked up on each call of Parent(), which dereferences the
    // result, so the parent must exist as long as this builder is used.
    m_parentBuilder = parent.ask_tag();
    // All four exist from the start, so SectionsInUse has sections to return whichever location is
    // chosen later.
    for (auto* section : {&m_section1, &m_section2, &m_section3, &m_section4}) *section = NewSection();
    m_offsetDistance = NewExpression(0, Unit::length);
    m_spacing = NewExpression(10, Unit::length);
    m_startDistance = NewOnPathDim("0");
    m_endDistance = NewOnPathDim("0", 0, true);
}
JointmarkBuilder& JointmarkGuideBuilder::Parent() const { return *OM::find_as<JointmarkBuilder>(m_parentBuilder); }
void JointmarkGuideBuilder::cascade_destroy() {
    // Goes first, while the label of the temporary points can still be read from this object.
    DestroyTemporaryPointslabel();
    Super::cascade_destroy();
}

std::vector<SC_section*> JointmarkGuideBuilder::SectionsInUse() const {
    if (m_locationOption == GuideLocation::centre_line) return {m_section1, m_section2};
    return {m_locationOption == GuideLocation::offset_from_edge ? m_section3 : m_section4};
}

// Checks only the value that the spacing option uses: at least 1 mark for Number, otherwise a
// spacing of at least 1e-10, which also turns down negative ones. 0 means no fault.
int JointmarkGuideBuilder::validate_nothrow() {
    if (m_spacingOption == Join::Number) return m_numberOfPoints < 1 ? Fault::no_number_of_marks : 0;
    return m_spacing->ask_value() < 1e-10 ? Fault::no_spacing_of_marks : 0;
}
// With allow_missing an empty section passes, but one that has entities and yields no curves is a
// fault in either case.
int JointmarkGuideBuilder::CheckSections(bool allow_missing) const {
    for (const SC_section* s : SectionsInUse()) {
        if (s->IsEmpty() && !allow_missing) return Fault::guide_section_empty;
        if (!s->IsEmpty() && s->AskOutputCurves().empty()) return Fault::guide_section_without_curves;
    }
    return 0;
}

// ---- from and to the features -------------------------------------------------------------------------------------

static SC_section* copy_of(const SC_section* s) { // that nobody owns
    return static_cast<SC_section*>(OM::deep_copy(*s, &PART_ask(s->ask_part())));
}

// Copies the right-hand side and not the value, so a formula survives. The unit decides between a
// length and a number; a missing expression becomes a length of 0.
OnPathDimBuilder* JointmarkGuideBuilder::NewEnd(const JointmarkChildGuideParms::PathData& end, bool from_end) {
    EXP_expression* value =
        end.exp ? NewExpression(end.exp->ask_rhs(), end.exp->ask_unit()) : NewExpression("0", Unit::length);
    OnPathDimBuilder* place = Keep(OnPathDimBuilderFactory::ByUnit(value, 0, from_end));
    place->SetPoint(end.reference);
    return place;
}
// What both have, told once for reading and writing.
template <class Use> void JointmarkGuideBuilder::EachSetting(const Use& use) {
    using Guide = JointmarkChildGuideParms;
    using B = JointmarkGuideBuilder;
    // Each line ties a getter and a setter of the feature to a member here, so a setting added
    // once is both read and written. Those that need more than a plain copy are handled in
    // FromParms and ToParms.
    use(&Guide::GetOffsetExtend, &Guide::SetOffsetExtend, &B::m_extendOffset);
    use(&Guide::GetRespacePoints, &Guide::SetRespacePoints, &B::m_respacePoints);
    use(&Guide::GetReverseDirection, &Guide::SetReverseDirection, &B::m_reverseDirection);
    use(&Guide::GetSpacingMethod, &Guide::SetSpacingMethod, &B::m_spacingMethod);
    use(&Guide::GetSpacingOption, &Guide::SetSpacingOption, &B::m_spacingOption);
    use(&Guide::GetSpacingNumber, &Guide::SetSpacingNumber, &B::m_numberOfPoints);
}
void JointmarkGuideBuilder::FromParms(JointmarkChildGuideParms& guide) {
    log();
    // Marks this builder as editing an existing guide: OldMarks then asks that guide for its
    // marks, and GetWeldPointsForGuide hands them on as elements to update.
    m_dataBaseItem = &guide;
    m_locationOption = guide.GetGuideCreationOption();
    // The cast is needed because the feature keeps some settings as int that are enumerations
    // here.
    EachSetting([&](auto get, auto, auto own) {
        this->*own = static_cast<std::decay_t<decltype(this->*own)>>((guide.*get)());
    });
    // A section the guide does not have leaves the empty one of InitCreate in place.
    for (const auto& [own, theirs] : {std::pair{&m_section1, guide.GetSection1()},
                                      {&m_section2, guide.GetSection2()},
                                      {&m_section3, guide.GetSection3()},
                                      {&m_section4, guide.GetSection4()}})
        if (theirs) *own = Keep(copy_of(theirs));
    if (const EXP_expression* e = guide.GetOffsetInFace()) EXP_edit_exp(*m_offsetDistance, e->ask_rhs());
    if (const EXP_expression* e = guide.GetSpacingDistance()) EXP_edit_exp(*m_spacing, e->ask_rhs());
    // New ends know no path yet. They must be made before TakeCurves below, which sets the path on
    // whatever ends there are.
    m_startDistance = NewEnd(guide.GetStartPathData(), false);
    m_endDistance = NewEnd(guide.GetEndPathData(), true);

    // The preview is destroyed with each new guide curve, so it gets copies and the feature keeps
    // its own curves.
    tag_list curves = guide.GetOutputCurves();
    std::ranges::transform(curves, curves.begin(), GEN_BVTPAD_curve_copy);
    TakeCurves(curves);
}
void JointmarkGuideBuilder::ToParms(JointmarkChildGuideParms& guide) const {
    // Copies are handed over because the feature deletes its sections when it gets new ones, and
    // this builder goes on using its own.
    guide.SetSections(m_locationOption, each(SectionsInUse(), copy_of));
    EachSetting([&](auto, auto set, auto own) { (guide.*set)(this->*own); });
    guide.SetOffsetInFace(ExpressionLike(*m_offsetDistance, guide.GetOffsetInFace()));
    guide.SetSpacingDistance(ExpressionLike(*m_spacing, guide.GetSpacingDistance()));
    const auto end = [](OnPathDimBuilder& place, EXP_expression* old) {
        place.Update(); // the distance of a point holds once that is gone
        return JointmarkChildGuideParms::PathData{ExpressionLike(*place.GetExpression(), old), place.AskPoint()};
    };
    // The old expressions are read as arguments before SetPathData overwrites them.
    guide.SetPathData(end(*m_startDistance, guide.GetStartPathData().exp),
                      end(*m_endDistance, guide.GetEndPathData().exp));
}

// Settings that do not apply are neutral: offset 0 and no extension unless an edge is offset, and
// an end distance of 0 for a single mark. The spacing is the distance even with the option Number;
// Places puts the count in.
RowSettings JointmarkGuideBuilder::Settings() const {
    const bool is_offset = m_locationOption == GuideLocation::offset_from_edge;
    const bool just_one = m_spacingOption == Join::Number && m_numberOfPoints == 1;
    return {.location = m_locationOption,
            .offset = is_offset ? m_offsetDistance->ask_value() : 0,
            .extend = is_offset && m_extendOffset,
            .respace = m_respacePoints,
            .spacing = {m_startDistance->AskValue(), just_one ? 0 : m_endDistance->AskValue(), m_spacingOption,
                        m_spacing->ask_value(), m_spacingMethod}};
}
// Rounds to nine decimals, so 12.3000000004 is written as 12.3. A formula in the expression is
// replaced by the number.
static void write(EXP_expression* e, double value) { // without the noise that a measured length has
    EXP_edit_exp(*e, EXP_format_value(std::round(value * 1e9) / 1e9));
}
void JointmarkGuideBuilder::TakeSettings(const RowSettings& row) {
    log();
    m_locationOption = row.location;
    m_extendOffset = row.extend;
    m_respacePoints = row.respace;
    m_spacingMethod = row.spacing.method;
    m_spacingOption = row.spacing.option;
    // A row without a usable spacing, for instance of a single mark, gets a default instead of 0,
    // which validate_nothrow would refuse. The number of points is not part of the row and stays.
    const bool has_spacing = std::abs(row.spacing.spacing) > Parent().GetDistanceTolerance();
    write(m_offsetDistance, row.offset);
    write(m_spacing, has_spacing ? row.spacing.spacing : PART_ask_units(ask_part()) == 1 ? 2 : 50);
    // The point is taken off each end before its distance is written, since the distance of a
    // point would hold instead.
    for (const auto& [place, value] :
         {std::pair{&m_startDistance, row.spacing.start}, {&m_endDistance, row.spacing.end}}) {
        (*place)->SetPoint(0);
        write((*place)->GetExpression(), value);
    }
}

// ---- the curve ----------------------------------------------------------------------------------------------------

void JointmarkGuideBuilder::SetGuideCurve(SC_section* section) {
    // The same section again keeps its preview. Null always goes on and clears whatever is shown.
    if (section && section == m_guideCurve.get()) return;
    DestroyTemporaryPointslabel();
    // Loops over a copy, so that nothing done to the list while its objects are destroyed can
    // upset the loop.
    for (OM::Object* o : std::vector(m_preview)) OM::destroy(o);
    set(m_preview, decltype(m_preview){});
    m_guideCurve = section;
    m_startDistance->SetPath(OM_ask_object_tag(section));
    m_endDistance->SetPath(OM_ask_object_tag(section));
}
void JointmarkGuideBuilder::TakeCurves(tag_span curves) {
    SC_section* section = SectionOf(curves);
    // Must come before the new objects are stored, because it destroys everything in m_preview.
    SetGuideCurve(section);
    if (!section) return;
    // The section stands at 0 and its curves behind it; all of them are owned here and go with the
    // next guide curve.
    set_at(m_preview, 0, OM::Owned<OM::Object>(section));
    for (const tag_t curve : curves) set_at(m_preview, m_preview.size(), OM::Owned<OM::Object>::of(curve));
}
tag_list JointmarkGuideBuilder::GetGuideCurves() const {
    return each(m_guideCurve ? m_guideCurve->AskOutputCurves() : std::vector<SC_loop::Curve>{},
                &SC_loop::Curve::object);
}
// The first loop that is more than a point. It is empty without a guide, which callers have to
// check.
std::optional<CurveEvaluator> JointmarkGuideBuilder::Course() const {
    for (const SC_loop& loop : m_guideCurve ? m_guideCurve->AskLoops().all : std::vector<SC_loop>{})
        if (!loop.IsPoint()) return loop.AskCourse();
    return {};
}

int JointmarkGuideBuilder::CreateGuideCurves() {
    // Clears the old preview first, so that no early return leaves a curve that does not fit the
    // settings.
    SetGuideCurve(nullptr);
    const auto sections = SectionsInUse();
    // A missing pick or sheet is an unfinished state and no fault: 0 is returned and there is no
    // guide.
    if (std::ranges::any_of(sections, &SC_section::IsEmpty) || !Parent().Sheet()) return 0;
    if (const int code = CheckSections(true)) return code;
    if (!Parent().IsReferenceSheetAvailable()) return Fault::no_overlap;
    TakeCurves(
        NewGuideCurves({m_locationOption, sections, m_offsetDistance->ask_value(), m_extendOffset, m_reverseDirection},
                       *Parent().Sheet(), Parent().GetDistanceTolerance()));

    // When both values are given there is nothing to work out, and no temporary points are drawn.
    if (std::abs(m_spacing->ask_value()) > 1e-10 && m_numberOfPoints) return 0;
    // With Number and 4 marks but spacing 0, the distance between the first two places is written
    // as the spacing. With the other options the count of places becomes the number.
    if (const Preview row = AskNumberPointsAndSpacing(); row.number) // the one that is not given follows from the other
        m_spacingOption == Join::Number ? write(m_spacing, row.spacing) : SetNumberOfPoints(row.number);
    return 0;
}
void JointmarkGuideBuilder::RunAlong(tag_t body, const Point3& start) {
    const PART_scale scale = scale_of(body);
    // The strip works in kernel units; what it returns is multiplied by to_part before it is used
    // here.
    const auto strip = Strip::SidesOf(PX_ask_ptag_of_ky_eid(body), scale.tol() * scale.to_kernel);
    if (!strip) ERROR_raise(Fault::no_strip);
    set(m_locationOption, GuideLocation::centre_line);
    // SectionsInUse is asked after the location has been set, so these are the two sections of a
    // centre line.
    for (std::size_t i = 0; i < 2; ++i) {
        tag_list edges = each(strip->edges[i], pxlook);
        SectionsInUse()[i]->ReplaceRules({SC_edge_rule(edges)});
    }
    CreateGuideCurves();
    const auto course = Course();
    // CreateGuideCurves may have found no guide, which shows here as a missing course. The end
    // distances then stay as they are.
    if (!course || strip->ends.empty()) return;

    // Index of the end whose middle is closer to the point; the first one wins a tie.
    const auto nearest_end = [&](const Point3& p) {
        const auto way_to = [&](const Strip::End& end) { return distance(end.middle * scale.to_part, p); };
        return way_to(strip->ends[1]) < way_to(strip->ends[0]) ? 1u : 0u;
    };
    const unsigned first = nearest_end(start);
    SetReverseDirection(nearest_end(course->ends().start) != first);
    const double at_start = strip->ends[first].room * scale.to_part,
                 at_end = strip->ends[1 - first].room * scale.to_part;
    // With 20 of room at each end, a guide of 100 gives share 1 and keeps both distances. A guide
    // of 30 gives 30 / 40 = 0.75, so both become 15 and meet in one point.
    const double share = std::min(1., course->length() / (at_start + at_end)); // below 1 there is room for one mark
    write(m_startDistance->GetExpression(), share * at_start);
    write(m_endDistance->GetExpression(), share * at_end);
}
void JointmarkGuideBuilder::SetReverseDirection(bool on) {
    // Without this the loop below would be turned although the direction stays.
    if (on == m_reverseDirection) return;
    set(m_reverseDirection, on);
    // Turns the shown curve where it is, so the preview need not be made again.
    if (m_guideCurve) m_guideCurve->ReverseLoop(0);
}

// Fills the sections in use with edges of the present sheet that match the given marks. The
// direction is stored without turning the shown curve, so the guide has to be created again
// afterwards. The sheet must exist, as it is dereferenced.
bool JointmarkGuideBuilder::FindSectionsAgain(std::span<FEATURE_RECORD* const> marks) {
    if (m_locationOption == GuideLocation::existing_curve) return false;
    const auto found = CreateMappedSections(Parent().GetDistanceTolerance(), *Parent().Sheet(), marks, SectionsInUse());
    if (!found) return false;
    // An offset edge found only by direction may be the wrong one, so the user is told; the search
    // still counts as a success.
    if (found->by_direction && m_locationOption == GuideLocation::offset_from_edge)
        Parent().StoreStatusCode(Fault::guide_edge_guessed);
    set(m_reverseDirection, found->reversed);
    return true;
}

JointmarkGuideBuilder::Arrow JointmarkGuideBuilder::GetOffsetDirection() const {
    const auto edges = m_section3->AskOutputCurves();
    if (edges.empty()) return {};
    const CurveEvaluator edge(edges[0].object);
    // Halfway by length, which need not be the middle of the parameter range.
    const double middle = edge.parameter_at(edge.length() / 2);
    const Point3 at = edge.at(middle).point;
    const auto below = Parent().Sheet() ? NearestFace(at, Parent().Sheet()->GetSheetFaces()) : std::nullopt;
    // Without a face below there is a place for the arrow but no direction.
    if (!below) return {at, {}};
    // One millimetre in units of the part, for example 1 / 25.4 = 0.039 in an inch part.
    const double step = 1 / PART_millimetres_per_unit(ask_part());
    const Vector3 across = cross(edge.tangent(middle), below->normal);
    // Steps sideways from the edge and asks the same face again. If the point is still within 0.3
    // of a step, the face lies on that side; otherwise the arrow is turned round. Either way it
    // points into the face.
    const auto probe = NearestFace(at + across * step, {&below->entity, 1});
    return {at, probe && probe->distance <= 0.3 * step + 1e-10 ? across : -across};
}

// ---- marks on it --------------------------------------------------------------------------------------------------

std::vector<Point3> JointmarkGuideBuilder::Places(const CurveEvaluator& course) const {
    Join::Spacing spacing = Settings().spacing;
    // With Number the spacing field carries the count, so for 5 marks it is 5 and not a distance.
    if (spacing.option == Join::Number) spacing.spacing = m_numberOfPoints;
    return Join::CalculateWeldPointCoordinates(course, spacing, Parent().GetDistanceTolerance()).points;
}

void JointmarkGuideBuilder::DestroyTemporaryPointslabel() {
    // 0 stands for no label, so this can be called at any time.
    if (!m_temporaryPointsLabel) return;
    DSS_TEMP_delete_by_label(m_temporaryPointsLabel);
    set(m_temporaryPointsLabel, 0);
}
JointmarkGuideBuilder::Preview JointmarkGuideBuilder::AskNumberPointsAndSpacing() {
    // Removes the points of the last call, since only one label is remembered.
    DestroyTemporaryPointslabel();
    const auto course = Course();
    const std::vector<Point3> places = course ? Places(*course) : std::vector<Point3>{};
    if (places.size() > 2) {
        set(m_temporaryPointsLabel, DSS_TEMP_new_label());
        DSS_TEMP_set_protect_status(true);
        // The two ends are left out: of 5 places those at 1, 2 and 3 are drawn, and of 2 none.
        for (std::size_t i = 1; i + 1 < places.size(); ++i)
            DSS_TEMP_add({.at = places[i], .colour = PMAN_ask_int("Model_DiagnosticsColor")});
        DSS_TEMP_end_label();
        // The protect status is set for the whole display and is switched back as soon as the
        // label is closed.
        DSS_TEMP_set_protect_status(false);
    }
    // The spacing is the straight distance between the first two places, which on a curved guide
    // is less than the way along it. With fewer than two places it is 0.
    return {static_cast<int>(places.size()), places.size() > 1 ? distance(places[0], places[1]) : 0};
}

static Matrix3 axes_at(const Point3& at, const CurveHit& on_guide, tag_span faces) {
    return Orient({Kind::resistance_spot, {}}, at, faces, on_guide.tangent);
}
Matrix3 JointmarkGuideBuilder::AxesAt(const Point3& at) const {
    // Needs a guide: value() throws when there is no course. Without a sheet the axes are made
    // with no faces.
    return axes_at(at, Course().value().closest(at), Parent().Sheet() ? Parent().Sheet()->GetSheetFaces() : tag_list{});
}

std::vector<FEATURE_RECORD*> JointmarkGuideBuilder::OldMarks() const {
    // An edited guide has its own marks; a new one can only take over those that the parent offers
    // for reuse.
    return m_dataBaseItem ? m_dataBaseItem->GetElementFrecs() : Parent().GetReuseFrecs();
}

// Back to its own place in the row, or to where the user has moved it.
static void keep_place(Location& l, const JointmarkElementParms& old, std::span<const Point3> places,
                       const CurveEvaluator& course) {
    // The index is kept even for a mark that was moved, so it still claims its place in the row.
    // The caller has checked that it is below the number of places; max() covers negative ones.
    l.on_guide.index = old.GetWeldIndex();
    l.on_guide.position = old.GetPointPosition();
    l.point = places[static_cast<std::size_t>(std::max(l.on_guide.index, 0))];
    if (l.on_guide.position == PointPosition::moved_along_guide)
        l.point = WELDPT_ask_section_point(course, old.AskWayAlong(course.length())).point;
    // Follows the reference point if there is one, otherwise the mark stays at its own point.
    if (l.on_guide.position == PointPosition::moved_off_guide) {
        l.reference = old.GetReference();
        l.point = ES_ask_coordinates_of_point(l.reference ? l.reference : old.GetPoint());
    }
}

// The new place is stored as a hidden point and as moved off the guide, so keep_place finds it
// again through that reference and not by spacing.
static void put_over_hole(Location& nut, int kind, const tag_list& faces) {
    nut.point = PlaceOverHole(kind, faces, nut.point, [](const Point3&) { return true; });
    nut.reference = Hidden(ES_create_point(nut.point));
    nut.on_guide.position = PointPosition::moved_off_guide;
}

std::vector<Location> JointmarkGuideBuilder::GetWeldPointsForGuide() {
    DestroyTemporaryPointslabel();
    const auto course = Course();
    if (!course || !Parent().IsReferenceSheetAvailable()) return {};
    const std::vector<Point3> places = Places(*course);
    // Matched is read by place: entry i is the old mark for places[i], or null.
    const std::vector<FEATURE_RECORD*> old = OldMarks(), matched = Parent().Matched(places, old);
    const auto still_fits = [&](const FEATURE_RECORD* f) {
        return parms_of<JointmarkElementParms>(f)->GetWeldIndex() < std::ssize(places);
    };
    // Decides whether old marks keep their places or the row is laid out anew. With 5 places and 4
    // old marks at 0, 1, 3 and 4 it is the same row if respacing is off; with respacing on the
    // counts differ and all 5 places are filled.
    const bool same_row =
        !old.empty() && (old.size() == places.size() || (old.size() < places.size() && !m_respacePoints)) &&
        std::ranges::all_of(old, still_fits) && Parent().GetReuseFeaturesMethod() != ReuseMethod::any_connecting_parts;

    const tag_list faces = Parent().Sheet()->GetSheetFaces();
    const RowSettings settings = Settings();
    const int kind = Parent().KindOfMarks();
    const auto seat_at = [&](const Point3& p) { return PlaceOnSheet(kind, faces, p); };
    // Holds indices into places, so a place over an opening drops out without renumbering the
    // others.
    std::vector<int> on_metal = PlacesOnMetal(each(places, seat_at), faces);
    TellOfOpenings(places.size(), on_metal.size());
    const bool is_round_hole = Is(kind, Trait::over_hole) && course->closed(Parent().GetDistanceTolerance());
    // One nut for the whole closed guide, however many places were spaced on it. If no place was
    // on metal, resize adds index 0.
    if (is_round_hole) on_metal.resize(1); // the foot of a nut, which stands over it
    std::vector<Location> row;
    for (const int i : on_metal) {
        // In the example above, place 2 has no old mark and stays empty.
        if (same_row && !matched[i]) continue; // the user has deleted the one that was here
        Location& l = row.emplace_back(Location{.point = places[i], .guide = this});
        l.on_guide = {.index = i, .row = settings};
        if (const auto* mark = parms_of<JointmarkElementParms>(matched[i])) {
            l.TurnLike(*mark);
            // Only an edited guide updates its marks; for a new guide the match lends nothing but
            // its turn.
            if (m_dataBaseItem) l.element = matched[i];
            if (m_dataBaseItem && same_row) keep_place(l, *mark, places, *course);
        }
        if (is_round_hole) put_over_hole(l, kind, faces);
        // Measured after the point has its final position, so that fraction and axes belong to
        // where the mark really stands.
        const CurveHit nearest = course->closest(l.point);
        l.on_guide.fraction = FractionAt(*course, nearest);
        l.axes = axes_at(l.point, nearest, faces);
    }
    return row;
}

// Sets the end distances so that the row spans the marks to be reused. Nothing is done, and no
// fault given, when there are no marks or no guide.
int JointmarkGuideBuilder::RediscoverGuideEnds() {
    const auto marks = Parent().GetReuseFrecs();
    const auto course = Course();
    if (marks.empty() || !course) return 0;
    if (course->closed(Parent().GetDistanceTolerance())) return Fault::closed_guide_has_no_ends;
    std::vector<double> ways;
    // The way of each mark from the start of the guide. On a guide of 100 with marks at 10, 35 and
    // 80, the start distance becomes 10 and the end distance 100 - 80 = 20.
    for (const Point3& p : PlacesOf(marks))
        ways.push_back(course->length(course->first(), course->closest(p).parameter));
    write(m_startDistance->GetExpression(), std::ranges::min(ways));
    const bool is_in_the_middle = m_spacingOption == Join::MinimumDistance; // a single mark
    // A single mark fixes only the start, unless the spacing option places it from both ends.
    if (marks.size() > 1 || is_in_the_middle)
        write(m_endDistance->GetExpression(), course->length() - std::ranges::max(ways));
    return 0;
}
} // namespace KYR::WeldJA
