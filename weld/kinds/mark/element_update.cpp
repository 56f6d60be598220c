// The update of a jointmark element: each construction method finds a place and axes, and the outputs follow from
// those.
#include "host/feature/smart.h"
#include "weld/base/commit/placement.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/links.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/faults.h"
#include "weld/base/plates/pile.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/kinds/mark/location.h"
#include "weld/kinds/mark/orientation.h"
#include "weld/kinds/point/orientation.h"
#include "weld/kinds/point/queries.h"
#include <fmt/format.h>

namespace KYR::Weld {
// Recomputes a mark whenever its feature updates. One construction method yields a point, perhaps
// axes and a symbol; MakeOutputs turns these into the output point, coordinate system and symbol
// curve, reusing the old objects where they exist. After that the mark is checked against its
// faces, alerts are logged and the retained colour is set or taken back. Associativity runs
// through all of it: a mark without it stays at its point once it has one. Finding no place is no
// error to the caller, but leads to cleared outputs or to the last ones being kept.
struct JointmarkElementParms::Placement {
    Point3 point;
    std::optional<Matrix3> found_axes{}; // nothing: those of the input coordinate system stay
    MarkSymbol symbol{};
};

int JointmarkElementParms::ApplyFeature(FEATURE_RECORD& f, BuildMode mode) {
    const MarkMethod method = GetConstructionMethod();
    // This has to come before the placement, since AxesFromCachedFaces reads these copies in the
    // same update.
    if (method == MarkMethod::points && !Master()) UpdateLatentFaceBodies();
    const bool guided = method == MarkMethod::guide_curve && Master();
    // The order of the cases counts: a mark of the points method without a master falls through to
    // the last one.
    const std::optional<Placement> placement = guided                                     ? OnGuide()
                                               : IsMirrored()                             ? FromSource(f)
                                               : method == MarkMethod::points && Master() ? AtPointOnSheet()
                                                                                          : AtExistingPoint(f, mode);
    if (placement) {
        MakeOutputs(*placement);
        // Switched off after the outputs exist, so the mark is placed once by its references and
        // FixedLocation holds it there from the next update on.
        if (!GetUIAssociativity()) SetAssociativity(false);
    } else if (!guided && !IsMirrored())
        SetOutputTags({});
    // With neither sheet, transforms nor usable faces nothing tells what is joined. The flag must
    // be set before ReportConnections, which turns it into an alert.
    if (!guided && !IsMirrored() && !Join::IsSinglePart() && !GetSheetFrec() && GetXforms().empty() &&
        GetCachedFaces().empty())
        SetCheckConnectedParts(true);

    ReportConnections(f);
    if (!placement && IsMirrored()) FREC_log_diagnostic(f, Fault::source_missing);
    ApplyFeatureUpdateChecksums(false);
    CpdNotifyDesignFeatureAlertUpdated(&f);
    return 0;
}

// ---- the construction methods -------------------------------------------------------------------------------------

// One that is not associative stays where it is, once it has a point.
std::optional<Point3> JointmarkElementParms::FixedLocation() const {
    return !GetAssociativity() && GetPoint() ? std::optional(ES_ask_coordinates_of_point(GetPoint())) : std::nullopt;
}
std::optional<Point3> JointmarkElementParms::LocationOfReference() const {
    // The reference may be an occurrence, so its prototype is tested for being a point, while the
    // coordinates are asked of the reference itself.
    if (!OM::find_as<POINT>(DIEDES_UTILS_OCC_ask_prototype_of_tag(GetReference()))) return {};
    return ES_ask_coordinates_of_point(GetReference());
}

std::optional<JointmarkElementParms::Placement> JointmarkElementParms::AtExistingPoint(FEATURE_RECORD& f,
                                                                                       BuildMode mode) const {
    const auto given = LocationOfReference();
    if (!given) return {};
    Placement p{FixedLocation() ? *FixedLocation() : ComputeAdjustedLocation(*given)};
    // At creation, or without associativity, the axes stay empty and MakeOutputs falls back on the
    // input coordinate system.
    if (mode == BuildMode::update && GetAssociativity() && GetCsys()) p.found_axes = AxesFromCachedFaces(f);
    p.symbol.curve = GetDefinitionSymbol();
    return p;
}

// The place comes from the first of these that gives one: the fixed point, the reference of a mark
// moved off its guide, the way along the guide, and the mark's last point.
std::optional<JointmarkElementParms::Placement> JointmarkElementParms::OnGuide() const {
    const tag_list guide = m_guideParms ? m_guideParms->GetOutputCurves() : tag_list{};
    std::optional<Point3> at = FixedLocation();
    if (!at && GetPointPosition() == PointPosition::moved_off_guide) at = LocationOfReference();
    if (!at && !guide.empty()) {
        const CurveEvaluator path(guide, Master()->AskTolerances().distance);
        at = WELDPT_ask_section_point(path, AskWayAlong(path.length())).point;
    }
    if (!at && GetPoint()) at = ES_ask_coordinates_of_point(GetPoint()); // its guide is lost
    if (!at) return {};

    Placement p{*at, {}, {Master()->GetSymbol(), ""}};
    const tag_list faces = Master()->AskSheet() ? Master()->AskSheet()->GetSheetFaces() : tag_list{};
    // Without faces or a guide there is nothing to align to, and the input axes stay.
    if (GetAssociativity() && !faces.empty() && !guide.empty())
        p.found_axes = WELDPT_ask_point_matrix(Kind::resistance_spot, {}, {}, 0, *at, faces, guide);
    return p;
}

// The mark follows its reference only while it is associative and both sheet and reference exist.
// Otherwise it stays at its own point, or is placed by the reference if it has no point yet.
std::optional<JointmarkElementParms::Placement> JointmarkElementParms::AtPointOnSheet() const {
    const auto* sheet = parms_of<SheetNewParms>(GetSheetFrec());
    const auto given = LocationOfReference();
    const bool follows = GetAssociativity() && sheet && given;
    if (!given && !GetPoint()) return {};
    // The test above makes this dereference valid: a mark without a point has a reference here.
    Placement p{follows || !GetPoint() ? ComputeAdjustedLocation(*given) : ES_ask_coordinates_of_point(GetPoint())};
    // The first panel alone gives the normal, at the face nearest to the reference point itself
    // and not to its projection.
    if (const auto sets = follows ? sheet->GetFaceCollectors() : std::vector<SC_collector*>{}; !sets.empty() && sets[0])
        if (const auto hit = NearestFace(*given, sets[0]->AskKyEids()))
            p.found_axes = FrameFromNormal(hit->normal, DirectionOf(GetYdir()));
    p.symbol.curve = Master()->GetSymbol();
    return p;
}

std::optional<JointmarkElementParms::Placement> JointmarkElementParms::FromSource(FEATURE_RECORD& f) {
    const SourceMark source = SourceMarkOf(GetReference(), this);
    const auto image = ImageOf(source);
    // A lost image is tolerated if the mark has a fixed location, as its place is then known.
    if (!source || (!image && !FixedLocation())) return {};
    Placement p{FixedLocation() ? *FixedLocation() : image->point};
    // An associative mark has no fixed location, so the test above has made sure of the image.
    if (GetAssociativity()) p.found_axes = image->axes;

    // Under a master it is the master's associativity that decides whether angle and direction are
    // copied from the source.
    if (Master() ? Master()->GetAssociativity() : GetAssociativity()) {
        double angle = EXP_value_or_0(source.element->GetAngle());
        if (GetConstructionMethod() == MarkMethod::mirror) angle = MirroredAngle(angle);
        // Compared first, so that an equal angle leaves the expression untouched.
        if (!GetAngle() || GetAngle()->ask_value() != angle) AngleItem().SetText(0, EXP_format_value(angle));
        SetReverseDirection(source.element->GetReverseDirection());
    }
    if (HasSymbolCurve()) {
        p.symbol = GetSymbolFromReference(GetReference());
        Attr::SetUserAttribute(f.ask_tag(), Title::symbol_id, p.symbol.name);
    }
    return p;
}

std::optional<PointAndFrame> JointmarkElementParms::ImageOf(const SourceMark& source) const {
    if (GetConstructionMethod() != MarkMethod::mirror)
        return Weld::ImageOf(source, WELDPT_ask_translation_in_csys(GetTranslateCsys(), GetTranslateValues()));
    // A mirrored mark without its plane has no image; every other method that comes here is moved
    // by the translation.
    return GetPlane() ? Weld::ImageOf(source, WELDPT_ask_mirror_transform(GetPlane())) : std::nullopt;
}

// ---- onto the sheet -----------------------------------------------------------------------------------------------

Point3 JointmarkElementParms::ComputeAdjustedLocation(const Point3& p) const {
    const auto* sheet = parms_of<SheetNewParms>(GetSheetFrec());
    // Other methods, and marks without a sheet, keep the point as given, as does a projection that
    // finds nothing.
    if (GetConstructionMethod() != MarkMethod::points || !sheet) return p;
    return ProjectedLocation(p, GetProjectionDirectionOption(), sheet->GetSheetFaces(), ask_distance_tol()).value_or(p);
}

// An element without a master has no sheet. It keeps copies of the faces that give its normal, for when they are gone.
constexpr int latent_faces_slot = 11;
void JointmarkElementParms::UpdateLatentFaceBodies() {
    const auto* faces = OM::find_as<SC_collector>(OwnCachedFaces().Ask(GetFaceSetIndexForMatrix()));
    // Leaving here, or with no copies made, keeps the earlier copies in the slot; they are what
    // AxesFromCachedFaces needs once the faces are gone.
    if (!faces || faces->IsAnyParentDeleted()) return;
    if (const OwnedList copies = CopyFacesIntoPlace(*faces); !copies.get().empty())
        NeedItem<DIEDES_GENERIC_latent_body>(latent_faces_slot).Set(copies.get());
}
std::optional<Matrix3> JointmarkElementParms::AxesFromCachedFaces(FEATURE_RECORD& f) const {
    const tag_t point = GetReference();
    // Axes that the point itself yields come first. For existing points they are the sole source,
    // and without them the input axes stay.
    if (const auto carried = GetWeldPointMatrixForExistingPoint(point, GetYdir())) return carried->axes;
    if (GetConstructionMethod() != MarkMethod::points) return {};

    const Point3 at = ES_ask_coordinates_of_point(point);
    const auto* item = Item<DIEDES_GENERIC_latent_body>(latent_faces_slot);
    const OwnedList faces(item ? item->Ask() : BV_list{});
    const PART_scale scale = scale_of(ask_part());
    // The search runs in kernel units and the distance is turned back for the test. With factors
    // of 0.001 and 1000, a point at 250 is sought at 0.25, and a distance of 0.002 is compared as
    // 2.
    const auto hit = FaceFinder(BV_span(faces)).nearest(at * scale.to_kernel);
    // The alert covers both no face at all and one too far away; a face too far away still gives
    // its normal below.
    if (!hit || hit->distance * scale.to_part > ask_distance_tol() + 1e-10) FREC_log_diagnostic(f, off_its_faces_alert);
    if (!hit) return {};
    std::optional<Vector3> y = DirectionOf(GetYdir());
    // A given Y direction wins; failing that, a point on a curve takes the curve's tangent there.
    if (const tag_t curve = POINT_on_curve_ask_curve(point); curve && !y) y = CurveEvaluator(curve).closest(at).tangent;
    return FrameFromNormal(hit->normal, y);
}

// ---- outputs ------------------------------------------------------------------------------------------------------

Matrix3 JointmarkElementParms::OverrideWithUserCsys(const Matrix3& found) const {
    // The mark's own user axes win over all others, and if they cannot be read the found ones are
    // used.
    if (GetOrientationMethod() == MarkOrientation::coordinate_system) return AskUserAxes().value_or(found);
    // An associative image of a mark with user axes takes the transformed axes of its source in
    // place of the finished ones, so its own angle and reversal have no part in them. A mirrored
    // one is also turned by 180 degrees about Z.
    const SourceMark source = GetAssociativity() && IsMirrored() ? SourceMarkOf(GetReference(), this) : SourceMark{};
    const bool by_user = source && source.element->GetOrientationMethod() == MarkOrientation::coordinate_system;
    const auto image = by_user ? ImageOf(source) : std::nullopt;
    return image ? TurnedAboutZ(image->axes, GetConstructionMethod() == MarkMethod::mirror ? 180 : 0) : found;
}

static void place_csys(tag_t csys, const Point3& at, const Matrix3& axes) {
    es4520(csys, at);
    ES_replace_matrix_of_entity(csys, axes);
}
void JointmarkElementParms::PutInputCsys(const Point3& at, const Matrix3& axes) {
    if (GetInputCsys())
        place_csys(GetInputCsys(), at, axes);
    else
        SetInputCsys(ES_create_csys(at, axes));
}
static tag_t placed_symbol(const MarkSymbol& definition, tag_t old, const Point3& at, const Matrix3& axes) {
    const tag_t copy = PlacedSymbol(definition.curve, at, axes);
    if (!copy) return old;
    // The new curve's data goes into the old object, so its tag stays valid for whatever refers to
    // it. The name is written just on a first copy.
    if (old) return RM_replace_object_data(old, copy), old;
    if (!definition.name.empty()) Attr::SetUserAttribute(copy, Title::symbol_id, definition.name);
    return copy;
}

// Existing point and coordinate system are moved, not made anew, so their tags last from update to
// update.
void JointmarkElementParms::MakeOutputs(const Placement& p) {
    tag_t point = GetPoint(), csys = GetCsys();
    if (point)
        POINT_set_three_scalars(point, p.point);
    else
        point = POINT_create_three_scalars(ask_part(), p.point);

    if (const tag_t input = GetInputCsys()) {
        // The input system keeps the axes before angle and reversal. Storing the finished ones
        // here would apply both again whenever an update falls back on the input axes.
        if (p.found_axes) place_csys(input, p.point, *p.found_axes);
        WELD_put_objs_in_const_layer2({&input, 1});
    }
    const Matrix3 axes = OverrideWithUserCsys(
        FinishedAxes(p.found_axes.value_or(AskInputAxes()), EXP_value_or_0(GetAngle()), GetReverseDirection()));
    if (csys)
        place_csys(csys, p.point, axes);
    else {
        csys = ES_create_csys(p.point, axes);
        // Set at creation alone, so a later update does not undo what ShowMark has made visible.
        ES_write_blank_status(csys, !p.found_axes || GetConstructionMethod() == MarkMethod::guide_curve);
    }

    tag_list outputs{point, csys};
    if (HasSymbolCurve() && OM::find_as<CURVE>(p.symbol.curve))
        outputs.push_back(placed_symbol(p.symbol, GetSymbol(), p.point, axes));
    // Point first, coordinate system second, then the symbol if there is one.
    SetOutputTags(outputs);
}

// ---- its row ------------------------------------------------------------------------------------------------------

// How many places it was laid out with: marks may have been deleted since, also the last ones.
static int places_of_row(std::span<JointmarkElementParms* const> row) {
    const JointmarkElementParms &first = *row.front(), &last = *row.back();
    const int steps = last.GetWeldIndex() - first.GetWeldIndex();
    // The step comes from the first and last marks left. With indices 1 and 3 at 0.3 and 0.7 of
    // the length it is 0.4 / 2 = 0.2.
    const double step = steps > 0 ? (last.GetPercentArcLength() - first.GetPercentArcLength()) / steps : 0;
    // A single mark, or marks that do not advance, give no step; the last index plus one is then
    // the count.
    if (step <= 0) return last.GetWeldIndex() + 1;
    // Reckoned back to index 0: 0.3 - 1 * 0.2 = 0.1 in the example, even if that mark is deleted.
    const double start = first.GetPercentArcLength() - first.GetWeldIndex() * step;
    const double end = first.GetStartDistance() > 0 ? start * first.GetEndDistance() / first.GetStartDistance() : 0;
    // With equal end distances the example gives 1 + round((1 - 0.1 - 0.1) / 0.2) = 5 places.
    // Rounding absorbs small errors in the stored fractions.
    return 1 + static_cast<int>(std::lround((1 - start - end) / step));
}
// A row keeps its marks when its sheets grow or shrink.
void JointmarkElementParms::AddNotes(Surroundings&, std::vector<FREC_diagnostic>& notes) {
    const tag_list guide = m_guideParms && Master() ? m_guideParms->GetOutputCurves() : tag_list{};
    // The count depends on the length in this way just for minimum spacing, and a row that is not
    // associative does not follow its guide.
    if (guide.empty() || !GetAssociativity() || GetSpacingOption() != Join::MinimumDistance) return;
    std::vector<JointmarkElementParms*> row;
    for (FEATURE_RECORD* f : Master()->AskElements())
        if (auto* mark = parms_of<JointmarkElementParms>(f); mark->GetGuideParms() == GetGuideParms())
            row.push_back(mark);
    std::ranges::sort(row, {}, [](const JointmarkElementParms* mark) { return mark->GetWeldIndex(); });
    // The mark with the lowest index speaks for the row, so the note appears once and not at each
    // mark.
    if (row.front() != this) return;
    const Join::Spacing spacing{GetStartDistance(), GetEndDistance(), Join::MinimumDistance, GetSpacingDistance(),
                                Join::SpacingMethod(GetSpacingMethod())};
    const double tol = Master()->AskTolerances().distance;
    const auto room = std::ssize(CalculateWeldPointCoordinates(CurveEvaluator(guide, tol), spacing, tol).points);
    if (const int places = places_of_row(row); places != room)
        notes.push_back({Fault::row_of_other_length,
                         fmt::format("{}: it has {} places, and there would be {} now",
                                     ERROR_decode(Fault::row_of_other_length), places, room),
                         2});
}

// ---- missing parts ------------------------------------------------------------------------------------------------

// Where its hole has moved away, a nut lies on whole metal.
JointmarkElementParms::Footing JointmarkElementParms::AskFooting() const {
    if (!GetPoint()) return {};
    // The checks run from lost inputs over distance to holes, and the first doubt found is
    // returned.
    if (AreInputsBroken(Inputs())) return {off_its_faces_alert};
    const Point3 own = ES_ask_coordinates_of_point(GetPoint());
    std::vector<tag_list> panels;
    for (const SC_collector* panel : Inputs().faces) {
        if (panel && panel->IsAnyParentDeleted()) return {off_its_faces_alert};
        if (panel) panels.push_back(panel->AskKyEids());
    }
    const auto [p, holes] = SeatOn(Kind(), panels, own);
    std::vector<Join::RangeHit> hits;
    for (const tag_list& panel : panels) {
        const auto hit = NearestFace(p, panel);
        if (hit && HasLeft(p, *hit, scale_of(ask_part()))) return {off_its_faces_alert};
        if (hit) hits.push_back(*hit);
    }
    // The pile is judged only if every panel gave a hit; a null collector or a panel without a hit
    // makes the counts differ.
    if (hits.size() == Inputs().faces.size() && HasLeftItsPile(ask_tag(), p, hits)) return {off_its_faces_alert};
    // Fewer holes than were stored means that one has moved away. The last value tells AskOwnFaces
    // that the mark still lies on metal.
    if (holes < GetHolesBelow()) return {off_its_faces_alert, holes, true};
    return {LiesOnSlope(hits) ? Fault::on_slope : 0, holes};
}
// Logs one alert at most, the gravest first: missing parts, then unknown parts, then a doubtful
// footing.
void JointmarkElementParms::ReportConnections(FEATURE_RECORD& f) {
    SetMissingPartsFlag(!Join::IsSinglePart() && IsMissingParts());
    if (GetMissingPartsFlag())
        FREC_log_diagnostic(f, missing_parts_alert);
    else if (GetCheckConnectedParts())
        FREC_log_diagnostic(f, Fault::connected_parts_unknown);
    else if (const auto [doubt, holes, is_on_metal] = AskFooting(); doubt)
        FREC_log_diagnostic(f, doubt);
    else
        SetHolesBelow(holes);
    // ShowRetained reads the missing flag, so this must follow the line that sets it.
    SetPreRetainedPointColor(ShowRetained(GetPoint(), GetPreRetainedPointColor()));
}
// Returns the colour to remember. Say the own colour is 5 and the retained one 186: when parts go
// missing, 186 is written and 5 returned. A further update sees 186 and keeps 5, and once the
// parts are back 5 is written again.
int JointmarkElementParms::ShowRetained(tag_t object, int own_colour) const {
    if (!object) return own_colour;
    if (!GetMissingPartsFlag() && !IsColour(own_colour)) return own_colour;
    const int retained = AskPreferencesOf(ask_part())[Preference::retained_color], now = ES_ask_entity_color(object);
    if (GetMissingPartsFlag() && now != retained) {
        if (IsColour(retained)) ES_write_color(object, retained);
        return now;
    }
    // An object that no longer shows the retained colour was painted otherwise in the meantime and
    // is left as it is.
    if (!GetMissingPartsFlag() && now == retained) ES_write_color(object, own_colour);
    return own_colour;
}
} // namespace KYR::Weld
