// The update of a jointmark element: each construction method finds a place and axes, and the outputs follow from
// those.
#include "host/feature/smart.h"
#include "host/geometry/make_curve.h"
#include "host/part/context.h"
#include "weld/base/commit/placement.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/sheet/placing.h"
#include "weld/kinds/mark/element.h"
#include "weld/kinds/mark/faults.h"
#include "weld/kinds/mark/orientation.h"
#include "weld/kinds/point/orientation.h"
#include "weld/kinds/point/queries.h"

namespace KYR::Weld {
struct JointmarkElementParms::Placement {
    Point3 point;
    std::optional<Matrix3> found_axes{}; // nothing: those of the input coordinate system stay
    MarkSymbol symbol{};
};

int JointmarkElementParms::ApplyFeature(FEATURE_RECORD& f, BuildMode mode) {
    const Part::Context::CoreContextStateSaver context; // a change of a panel may be made while that is the work part
    CONTEXT_set_work_part_quiet(f.ask_part());

    const MarkMethod method = GetConstructionMethod();
    if (method == MarkMethod::points && !Master()) UpdateLatentFaceBodies();
    const bool guided = method == MarkMethod::guide_curve && Master();
    const std::optional<Placement> placement = guided                                     ? OnGuide()
                                               : IsMirrored()                             ? FromSource(f, mode)
                                               : method == MarkMethod::points && Master() ? AtPointOnSheet()
                                                                                          : AtExistingPoint(f, mode);
    if (placement) {
        MakeOutputs(*placement);
        if (!GetUIAssociativity()) SetAssociativity(false);
    } else if (!guided && !IsMirrored())
        SetOutputTags({});
    if (!guided && !IsMirrored() && !Join::IsSinglePart() && !GetSheetFrec() && GetXforms().empty())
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
    if (!OM::find_as<POINT>(DIEDES_UTILS_OCC_ask_prototype_of_tag(GetReference()))) return {};
    return ES_ask_coordinates_of_point(GetReference());
}

std::optional<JointmarkElementParms::Placement> JointmarkElementParms::AtExistingPoint(FEATURE_RECORD& f,
                                                                                       BuildMode mode) const {
    const auto given = LocationOfReference();
    if (!given) return {};
    Placement p{FixedLocation() ? *FixedLocation() : ComputeAdjustedLocation(*given)};
    if (mode == BuildMode::update && GetAssociativity() && GetCsys()) p.found_axes = AxesFromCachedFaces(f);
    p.symbol.curve = GetDefinitionSymbol();
    return p;
}

std::optional<JointmarkElementParms::Placement> JointmarkElementParms::OnGuide() const {
    const tag_list guide = m_guideParms ? m_guideParms->GetOutputCurves() : tag_list{};
    std::optional<Point3> at = FixedLocation();
    if (!at && GetPointPosition() == PointPosition::moved_off_guide) at = LocationOfReference();
    if (!at && !guide.empty()) {
        const CurveEvaluator path(guide, Master()->AskTolerances().distance);
        const double place = GetPercentArcLength();
        at = WELDPT_ask_section_point(path, place < 0 ? -place : place * path.length()).point;
    }
    if (!at && GetPoint()) at = ES_ask_coordinates_of_point(GetPoint()); // its guide is lost
    if (!at) return {};

    Placement p{*at, {}, {Master()->GetSymbol(), ""}};
    const tag_list faces = Master()->AskSheet() ? Master()->AskSheet()->GetSheetFaces() : tag_list{};
    if (GetAssociativity() && !faces.empty() && !guide.empty())
        p.found_axes = WELDPT_ask_point_matrix(Kind::resistance_spot, {}, {}, 0, *at, faces, guide);
    return p;
}

std::optional<JointmarkElementParms::Placement> JointmarkElementParms::AtPointOnSheet() const {
    const auto* sheet = parms_of<SheetNewParms>(GetSheetFrec());
    const auto given = LocationOfReference();
    const bool follows = GetAssociativity() && sheet && given;
    if (!given && !GetPoint()) return {};
    Placement p{follows || !GetPoint() ? ComputeAdjustedLocation(*given) : ES_ask_coordinates_of_point(GetPoint())};
    if (const auto sets = follows ? sheet->GetFaceCollectors() : std::vector<SC_collector*>{}; !sets.empty() && sets[0])
        if (const auto hit = NearestFace(*given, sets[0]->AskKyEids()))
            p.found_axes = FrameFromNormal(hit->normal, DirectionOf(GetYdir()));
    p.symbol.curve = Master()->GetSymbol();
    return p;
}

std::optional<JointmarkElementParms::Placement> JointmarkElementParms::FromSource(FEATURE_RECORD& f, BuildMode mode) {
    const SourceMark source = SourceMarkOf(GetReference(), this);
    const auto image = ImageOf(source);
    if (!source || (!image && !FixedLocation())) return {};
    Placement p{FixedLocation() ? *FixedLocation() : image->point};
    if (GetAssociativity()) p.found_axes = image->axes;

    if (mode == BuildMode::update && (Master() ? Master()->GetAssociativity() : GetAssociativity())) {
        double angle = source.element->GetAngle() ? source.element->GetAngle()->ask_value() : 0;
        if (GetConstructionMethod() == MarkMethod::mirror) angle = (angle >= 0 ? 180 : -180) - angle;
        if (!GetAngle() || GetAngle()->ask_value() != angle)
            NeedItem<DIEDES_GENERIC_exp>(3).SetText(0, EXP_format_value(angle));
        SetReverseDirection(source.element->GetReverseDirection());
    }
    if (HasSymbolCurve()) {
        p.symbol = GetSymbolFromReference(GetReference());
        Attr::SetUserAttribute(f.ask_tag(), "SymbolID", p.symbol.name);
    }
    return p;
}

// Where the source lies and how it is turned, mirrored or translated. A mirror keeps Y and Z, so X changes its side.
std::optional<PointAndFrame> JointmarkElementParms::ImageOf(const SourceMark& source) const {
    if (!source || !source.element->GetPoint()) return {};
    const JointmarkElementParms& from = *source.element;
    const bool mirrored = GetConstructionMethod() == MarkMethod::mirror;
    if (mirrored && !GetPlane()) return {};
    const Matrix4 change =
        concat_matrices(mirrored ? WELDPT_ask_mirror_transform(GetPlane())
                                 : WELDPT_ask_translation_in_csys(GetTranslateCsys(), GetTranslateValues()),
                        source.way);
    const bool by_user = from.GetOrientationMethod() == MarkOrientation::coordinate_system && from.GetCsys();
    const Matrix3 axes = by_user ? ES_ask_matrix_values_of_entity(from.GetCsys()) : from.AskInputAxes();
    return PointAndFrame{Math::apply(change, ES_ask_coordinates_of_point(from.GetPoint())),
                         MTX3_init_y_z(Math::apply(change, axes.y), Math::apply(change, axes.z))};
}

// ---- onto the sheet -----------------------------------------------------------------------------------------------

static Vector3 principal_axis(const Vector3& normal) {
    constexpr double alike = 0.01; // degrees
    const double x = DFM_abs_angle_between_vecs(normal, {1, 0, 0}), y = DFM_abs_angle_between_vecs(normal, {0, 1, 0}),
                 z = DFM_abs_angle_between_vecs(normal, {0, 0, 1});
    if (x < y - alike && x < z - alike) return {1, 0, 0};
    return y <= x + alike && y < z - alike ? Vector3{0, 1, 0} : Vector3{0, 0, 1};
}

Point3 JointmarkElementParms::ComputeAdjustedLocation(const Point3& p) const {
    using enum MarkProjection;
    const auto* sheet = parms_of<SheetNewParms>(GetSheetFrec());
    const MarkProjection how = GetProjectionDirectionOption();
    if (GetConstructionMethod() != MarkMethod::points || how == none || how > z || !sheet) return p;
    const tag_list faces = sheet->GetSheetFaces();
    const auto nearest = NearestFace(p, faces);
    if (!nearest || nearest->distance <= ask_distance_tol()) return p;
    if (how == along_face_normal) return nearest->point;

    const Vector3 direction = how == x   ? Vector3{1, 0, 0}
                              : how == y ? Vector3{0, 1, 0}
                              : how == z ? Vector3{0, 0, 1}
                                         : Weld::principal_axis(nearest->normal);
    BV_list shapes;
    for (const tag_t face : faces) shapes.push_back(PX_ask_ptag_of_ky_eid(face));
    const auto hit = FILLWELD_project_point_along_direction(p, direction, shapes, ask_distance_tol());
    return hit ? hit->point : p;
}

// An element without a master has no sheet. It keeps copies of the faces that give its normal, for when they are gone.
constexpr int latent_faces_slot = 11;
void JointmarkElementParms::UpdateLatentFaceBodies() {
    const auto* faces = OM::find_as<SC_collector>(OwnCachedFaces().Ask(GetFaceSetIndexForMatrix()));
    if (!faces || faces->IsAnyParentDeleted()) return;
    if (const OwnedList copies = CopyFacesIntoPlace(*faces); !copies.get().empty())
        NeedItem<DIEDES_GENERIC_latent_body>(latent_faces_slot).Set(copies.get());
}
std::optional<Matrix3> JointmarkElementParms::AxesFromCachedFaces(FEATURE_RECORD& f) const {
    const tag_t point = GetReference();
    if (const auto carried = GetWeldPointMatrixForExistingPoint(point, GetYdir(), false)) return carried->axes;
    if (GetConstructionMethod() != MarkMethod::points) return {};

    const Point3 at = ES_ask_coordinates_of_point(point);
    const auto* item = Item<DIEDES_GENERIC_latent_body>(latent_faces_slot);
    const OwnedList faces(item ? item->Ask() : BV_list{});
    const auto hit = FaceFinder(BV_span(faces)).nearest(at * pxsfac().to_kernel);
    if (!hit || hit->distance * pxsfac().to_part > ask_distance_tol() + 1e-10)
        FREC_log_diagnostic(f, off_its_faces_alert);
    if (!hit) return {};
    std::optional<Vector3> y = DirectionOf(GetYdir());
    if (const tag_t curve = POINT_on_curve_ask_curve(point); curve && !y) y = CurveEvaluator(curve).closest(at).tangent;
    return FrameFromNormal(hit->normal, y);
}

// ---- outputs ------------------------------------------------------------------------------------------------------

Matrix3 JointmarkElementParms::OverrideWithUserCsys(const Matrix3& found) const {
    if (GetOrientationMethod() == MarkOrientation::coordinate_system) return AskUserAxes().value_or(found);
    const SourceMark source = GetAssociativity() && IsMirrored() ? SourceMarkOf(GetReference(), this) : SourceMark{};
    const bool by_user = source && source.element->GetOrientationMethod() == MarkOrientation::coordinate_system;
    const auto image = by_user ? ImageOf(source) : std::nullopt;
    return image ? TurnedAboutZ(image->axes, GetConstructionMethod() == MarkMethod::mirror ? 180 : 0) : found;
}

static void place_csys(tag_t csys, const Point3& at, const Matrix3& axes) {
    es4520(csys, at);
    ES_replace_matrix_of_entity(csys, axes);
}
// The definition of a symbol lies about the origin of its part.
static tag_t placed_symbol(const MarkSymbol& definition, tag_t old, const Point3& at, const Matrix3& axes) {
    auto* copy = OM::create<CURVE>(CONTEXT_ask_work_part());
    copy->set_shape(OM::find_as<CURVE>(definition.curve)->shape());
    OPTCRV_transform_curve_tag_ky(MTX4_csys_to_csys({}, {1, 0, 0}, {0, 1, 0}, at, axes.x, axes.y), copy->ask_tag());
    if (old) return RM_replace_object_data(old, copy->ask_tag()), old;
    if (!definition.name.empty()) Attr::SetUserAttribute(copy->ask_tag(), "SymbolID", definition.name);
    return copy->ask_tag();
}

void JointmarkElementParms::MakeOutputs(const Placement& p) {
    tag_t point = GetPoint(), csys = GetCsys();
    if (point)
        POINT_set_three_scalars(point, p.point);
    else
        point = POINT_create_three_scalars(ask_part(), p.point);

    if (const tag_t input = GetInputCsys()) {
        if (p.found_axes) place_csys(input, p.point, *p.found_axes);
        WELD_put_objs_in_const_layer2({&input, 1});
    }
    Matrix3 axes = TurnedAboutZ(p.found_axes.value_or(AskInputAxes()), GetAngle() ? GetAngle()->ask_value() : 0);
    axes = OverrideWithUserCsys(GetReverseDirection() ? TurnedOver(axes) : axes);
    if (csys)
        place_csys(csys, p.point, axes);
    else {
        csys = ES_create_csys(p.point, axes);
        ES_write_blank_status(csys, !p.found_axes || GetConstructionMethod() == MarkMethod::guide_curve);
    }

    tag_list outputs{point, csys};
    if (HasSymbolCurve() && OM::find_as<CURVE>(p.symbol.curve))
        outputs.push_back(placed_symbol(p.symbol, GetSymbol(), p.point, axes));
    SetOutputTags(outputs);
}

// ---- missing parts ------------------------------------------------------------------------------------------------

void JointmarkElementParms::ReportConnections(FEATURE_RECORD& f) {
    SetMissingPartsFlag(!Join::IsSinglePart() && IsMissingParts());
    if (GetMissingPartsFlag())
        FREC_log_diagnostic(f, missing_parts_alert);
    else if (GetCheckConnectedParts())
        FREC_log_diagnostic(f, Fault::connected_parts_unknown);
    SetPreRetainedPointColor(ShowRetained(GetPoint(), GetPreRetainedPointColor()));
}
int JointmarkElementParms::ShowRetained(tag_t object, int own_colour) const {
    if (!object) return own_colour;
    if (!GetMissingPartsFlag() && !IsColour(own_colour)) return own_colour;
    const int retained = AskPreferencesOf(ask_part())[Preference::retained_color], now = ES_ask_entity_color(object);
    if (GetMissingPartsFlag() && now != retained) {
        if (IsColour(retained)) ES_write_color(object, retained);
        return now;
    }
    if (!GetMissingPartsFlag() && now == retained) ES_write_color(object, own_colour);
    return own_colour;
}
} // namespace KYR::Weld
