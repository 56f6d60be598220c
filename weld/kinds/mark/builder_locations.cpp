// Each construction method gives a list of locations; one function makes the points builders of them.
#include "host/feature/smart.h"
#include "weld/kinds/mark/builder.h"
#include "weld/kinds/mark/in_part.h"
#include "weld/kinds/mark/location.h"
#include "weld/kinds/mark/matching.h"
#include "weld/kinds/mark/orientation.h"

namespace KYR::WeldJA {
using namespace Weld;
using B = JointmarkBuilder;

// ---- at points ----------------------------------------------------------------------------------------------------

// A mark that follows or watches its point lies at that point.
MarkProjection B::ProjectionInForce() const {
    // The option itself is not changed, so it takes effect again once both flags are off.
    const bool may_move = m_constructionMethod == MarkMethod::points && !m_associativity && !m_notifyIfParentPointMoved;
    return may_move ? m_projectionDirectionOption : MarkProjection::none;
}
// With the principal_axis option and a sheet, the axis comes from the normal of the face nearest
// to the point. In all other cases, or if no face is found, the option is passed on as it is.
void B::ComputePrincipalAxis(const Point3& p) {
    const bool by_normal = m_projectionDirectionOption == MarkProjection::principal_axis && Sheet();
    const auto below = by_normal ? NearestFace(p, Sheet()->GetSheetFaces()) : std::nullopt;
    SetPrincipalAxis(below ? PrincipalAxisOf(below->normal) : m_projectionDirectionOption);
}
std::optional<Point3> B::ComputeAdjustedLocation(const Point3& p) {
    // With nothing to project by or onto, the point comes back unchanged rather than as an empty
    // result.
    if (ProjectionInForce() == MarkProjection::none || !Sheet()) return p;
    ComputePrincipalAxis(p);
    return ProjectedLocation(p, ProjectionInForce(), Sheet()->GetSheetFaces(), m_distanceTolerance);
}

// Square to the panel that it lies on, or else is nearest to.
std::optional<Location> B::OnSheet(const Point3& p, tag_t point) const {
    // Gives nothing without a sheet or a panel near the point; LocationFrom then falls back to the
    // bare point.
    if (!Sheet()) return {};
    Panels panels = each(Sheet()->GetFaceSetInfo().face_sets, &WELDPT_face_set_s::faces);
    const auto below = NearestPanel(p, panels, m_distanceTolerance);
    if (!below) return {};
    std::optional<Vector3> y = DirectionOf(m_vector);
    // The direction chosen by the user comes first, then the tangent of the curve that the point
    // lies on. If neither exists, the frame is made from the normal with an empty direction.
    if (const tag_t curve = POINT_on_curve_ask_curve(point); curve && !y) y = CurveEvaluator(curve).closest(p).tangent;
    return Location{
        .point = p, .axes = FrameFromNormal(below->normal, y), .reference = point, .face_set = below->index};
}

// Faces that the user has picked go before those that the points lie on.
std::vector<Location> B::AtExistingPoints(tag_span points) const {
    // The result has one location for each point, in the same order; LocationFrom relies on this
    // when it passes one point and takes entry 0.
    const Panels panels = AskedSheet().panels;
    std::optional<CurveEvaluator> course;
    // The first guide that yields a course is used, and the others are not evaluated.
    for (const JointmarkGuideBuilder* guide : Guides())
        if (!course) course = guide->Course();
    const auto carried = GetWeldPointMatrixForExistingPoints(points, m_vector);

    std::vector<Location> out;
    for (std::size_t i = 0; i < points.size(); ++i) {
        Location& l = out.emplace_back(Location{.point = PlaceOf(points[i]), .reference = points[i]});
        // What the point already carries is set first, so that a picked face, handled next, can
        // replace the axes.
        if (carried[i]) {
            l.axes = carried[i]->axes;
            l.face_below = carried[i]->face;
        }
        // Only the first panel is searched. The second axis follows the course at the closest
        // place if there is one and no vector is set; otherwise it comes from the vector.
        if (const auto below = panels.empty() ? std::nullopt : NearestFace(l.point, panels[0]))
            l.axes = FrameFromNormal(below->normal,
                                     course && !m_vector ? course->closest(l.point).tangent : DirectionOf(m_vector));
    }
    return out;
}

// ---- images -------------------------------------------------------------------------------------------------------

std::optional<Location> B::ImageOf(tag_t reference) const {
    const bool mirrored = m_constructionMethod == MarkMethod::mirror;
    SourceMark source = SourceMarkOf(reference);
    // Nothing comes of a reference without a source mark, nor of a mirror whose plane no longer
    // exists.
    if (!source || (mirrored && !OM::find(m_plane))) return {};
    // The source is brought into the work part first, since the mirror or translation is applied
    // there.
    source.way = concat_matrices(WayToWork(reference), source.way);
    const Vector3 by{m_translateX->ask_value(), m_translateY->ask_value(), m_translateZ->ask_value()};
    const auto image = Weld::ImageOf(source, mirrored ? WELDPT_ask_mirror_transform(m_plane)
                                                      : WELDPT_ask_translation_in_csys(m_translateCsys, by));
    if (!image) return {};
    // A missing angle counts as 0. Mirroring changes the angle, while a translation keeps it.
    const double angle = EXP_value_or_0(source.element->GetAngle());
    return Location{.point = image->point,
                    .axes = image->axes,
                    .angle = EXP_format_value(mirrored ? MirroredAngle(angle) : angle),
                    .reverse = source.element->GetReverseDirection(),
                    .reference = reference};
}

// ---- the list -----------------------------------------------------------------------------------------------------

std::optional<Location> B::LocationFrom(tag_t reference) const {
    // One reference is handled as its method asks. For marks at points the result has a place at
    // least, even where no sheet gives it axes.
    if (!reference) return {};
    if (HasSourceMark(m_constructionMethod)) return ImageOf(reference);
    if (m_constructionMethod == MarkMethod::existing_points) return AtExistingPoints({&reference, 1})[0];
    const Point3 p = PlaceOf(reference);
    return OnSheet(p, reference).value_or(Location{.point = p, .reference = reference});
}
std::vector<Location> B::LocationsFromSelection() const {
    tag_list selected = SelectionOfMethod().AskObjects();
    // Existing points go through in one call, as their matrices are asked for together.
    if (m_constructionMethod == MarkMethod::existing_points) return AtExistingPoints(selected);
    // Sources of the same type come to lie side by side, which matters because the commit starts a
    // new master wherever the type changes between neighbours.
    if (HasSourceMark(m_constructionMethod)) SortFeaturesByType(selected);
    std::vector<Location> out;
    for (const tag_t t : selected)
        if (auto l = LocationFrom(t)) out.push_back(std::move(*l));
    return out;
}

// The result runs parallel to the places, with null where no old mark fits. For three places and
// old marks P and Q, the indices {2, -1} give {null, null, P}, and Q is unmatched.
B::Features B::Matched(std::span<const Point3> places, const Features& old) const {
    Features out(places.size());
    const std::vector<int> index = MapFeaturesToIndices(places, PlacesOf(old), UsualMatchTolerances(ask_part()));
    for (std::size_t k = 0; k < old.size(); ++k)
        if (index[k] >= 0) out[std::size_t(index[k])] = old[k];
    return out;
}

// The marks that are edited go to the places nearest to them. Those to be reused do so only when asked.
void B::InheritFromOldMarks(std::vector<Location>& locations, bool take_reused) const {
    const Features reused = GetReuseFrecs();
    // If there are any marks to reuse, they stand in for the edited ones; the two lists are not
    // mixed.
    const Features old = reused.empty() ? EditedMarks() : reused;
    std::vector<Point3> places = each(locations, &Location::point);
    const Features matched = Matched(places, old);
    for (std::size_t i = 0; i < locations.size(); ++i) {
        if (!matched[i]) continue;
        // The match is stored in one of three ways: as the element itself for an edited mark, as
        // the mapping for a mark to be reused, or as a mere likeness when reuse is not asked for.
        Location& l = locations[i];
        (reused.empty() ? l.element : take_reused ? l.mapping : l.like) = matched[i];
        // An image has its axes from its source, so it is not turned to match the old mark.
        if (!HasSourceMark(m_constructionMethod)) l.TurnLike(*parms_of<JointmarkElementParms>(matched[i]));
    }
}

void B::AddLocations(const std::vector<Location>& locations, tag_t symbol) {
    // Edited marks that get a new place; their former entries must leave the list.
    std::set<const FEATURE_RECORD*> moved;
    for (const Location& l : locations)
        if (l.element) moved.insert(l.element);
    // A distance equal to the tolerance still counts as the same place.
    const auto is_taken = [&](const Point3& place, std::span<const Location> by) {
        return std::ranges::any_of(by,
                                   [&](const Location& l) { return distance(l.point, place) <= m_distanceTolerance; });
    };
    tag_list all;
    // An entry with an element stays unless that mark has moved. One without stays if it has no
    // point yet, or if none of the new locations falls on its place.
    for (const JointmarkPointsBuilder* l : Locations()) // no mark has two places, and no place two new marks
        if (l->GetElementFrec() ? !moved.contains(l->GetElementFrec())
                                : !l->GetPoint() || !is_taken(l->Place(), locations))
            all.push_back(l->ask_tag());
    for (const Location& l : locations) {
        // The span ends just before l, so a location is compared with earlier ones and not with
        // itself. With a tolerance of 0.01, new marks at x = 0 and x = 0.005 leave the first.
        // Edited marks are exempt, as skipping one would drop it from the list.
        if (!l.element && is_taken(l.point, {locations.data(), &l})) continue;
        JointmarkPointsBuilder* made = NewPoints();
        made->Take(l, HasSourceMark(m_constructionMethod) ? GetSymbolFromReference(l.reference).curve : symbol);
        all.push_back(made->ask_tag());
    }
    // The list is replaced in one step: kept entries first, then the new ones.
    m_pointList->Set(all);
}

void B::AppendPoints(bool without_symbols, tag_t symbol) {
    // If anything throws before keep is reached, the scope ends without it and the points builders
    // made so far are not kept.
    UNDO_scope undo;
    std::vector<Location> locations;
    if (m_constructionMethod == MarkMethod::guide_curve)
        for (JointmarkGuideBuilder* guide : Guides())
            std::ranges::move(guide->GetWeldPointsForGuide(), std::back_inserter(locations));
    else {
        locations = LocationsFromSelection();
        // Leaving out symbols also means that marks to be reused serve just as a model and are not
        // taken over.
        InheritFromOldMarks(locations, !without_symbols);
    }
    AddLocations(locations, without_symbols ? 0 : symbol);
    undo.keep();
}

// ---- all locations ------------------------------------------------------------------------------------------------

void B::SetOrientationMethod(MarkOrientation method) {
    set(m_orientationMethod, method);
    // The new method is set before the locations are updated. Marks square to the surface redo
    // their symbol curve, others their stored axes.
    std::ranges::for_each(Locations(), method == MarkOrientation::surface_normal
                                           ? &JointmarkPointsBuilder::UpdateSymbolCurve
                                           : &JointmarkPointsBuilder::UpdateCsysValuesFromCurrentCsys);
}
void B::SetFixedCsys(OM::Tag csys) {
    set(m_fixedCsys, csys);
    std::ranges::for_each(Locations(), &JointmarkPointsBuilder::UpdateCsysValuesFromCurrentCsys);
}
// The one passed as except is left alone; with null, each selected location is flipped.
void B::FlipSelectedPointDirections(const JointmarkPointsBuilder* except) {
    for (JointmarkPointsBuilder* l : Locations())
        if (l != except && l->GetItemSelected()) l->Flip();
}

// Applies to locations on a guide, and only while a guide is being edited.
void B::UpdatePoint() {
    for (JointmarkPointsBuilder* l : Locations()) {
        if (!m_editingGuideMode || !l->GetGuideBuilder()) continue;
        const RowSettings now = l->GetGuideBuilder()->Settings();
        // Location, offset and extension are taken over, but the spacing is not: it stays as
        // stored, and HasMovedGuide compares that stored spacing with the guide's at the commit.
        OnGuide place = l->GetOnGuide();
        place.row.location = now.location;
        place.row.offset = now.offset;
        place.row.extend = now.extend;
        l->SetOnGuide(place);
        l->UpdateLocation();
    }
}
void B::UpdateFeatures() {
    // While a guide is edited, locations without a guide are therefore not updated.
    if (m_editingGuideMode) return UpdatePoint();
    std::ranges::for_each(Locations(), &JointmarkPointsBuilder::UpdateLocation);
}

bool B::IsUpdateAllowable() const {
    const auto locations = Locations();
    // A negative fraction marks a location that has no place along its guide.
    const auto is_on_guide = [](const JointmarkPointsBuilder* l) {
        return l->GetGuideBuilder() && l->GetOnGuide().fraction >= 0;
    };
    const auto may_be_behind = [](const JointmarkPointsBuilder* l) {
        const auto* e = parms_of<JointmarkElementParms>(l->GetElementFrec());
        // A mark that watches its point may be behind without any measuring, while a location
        // without an element cannot be.
        if (!e || e->GetNotifyIfParentPointMoved()) return e != nullptr;
        // Otherwise the mark's point must lie farther from its reference than the length
        // tolerance; if either is missing, there is nothing to compare.
        return e->GetPoint() && e->GetReference() &&
               distance(PlaceOf(e->GetPoint()), PlaceOf(e->GetReference())) > EQ_ask_length_tolerance();
    };
    if (HasSourceMark(m_constructionMethod)) return true;
    // The test for an empty list is needed, since all_of is true for one.
    if (m_constructionMethod == MarkMethod::guide_curve)
        return !locations.empty() && std::ranges::all_of(locations, is_on_guide);
    // Marks at points qualify only as single features, and one mark that may be behind is enough.
    return (m_constructionMethod != MarkMethod::points || m_createSingleFeatures) &&
           std::ranges::any_of(locations, may_be_behind);
}
} // namespace KYR::WeldJA
