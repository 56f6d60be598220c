// The datum as a feature: its names, its solid and point, its slaves, and what is written on it.
#include "weld/kinds/datum/feature.h"
#include "host/feature/datums.h"
#include "host/feature/smart.h"
#include "host/math/unit.h"
#include "host/ui/display.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/geometry/display_solid.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"

// Builds a datum's solid and output point and keeps its slaves and attributes in step with it. A
// build turns the direction axis and the custom lengths into a small solid and, if asked for, a
// point. The slaves are separate feature records attached to the datum and are found again by
// their type: UpdateSlaves makes or drops them, PlaceSlaves moves those that exist. Both a
// transform and the writing of attributes go through PlaceSlaves, so the slaves follow the datum.
// Without a direction axis no solid is built and no slave is moved.
OM_REGISTER(KYR::Weld::DatumParms, 1000, KYR::OM::parameters, "KYR::Weld::DatumParms", 2)

namespace KYR::Weld {
using D = DatumParms;

void D::InitCreate() {
    // The order is binding: the first number of each WELD_ITEM in the class is an index into this
    // list. Item (2, 4), the custom radius, is thus the fifth entry of the DoubleLen list.
    constexpr std::array layout{ItemKind::Tag, ItemKind::Integer, ItemKind::DoubleLen, ItemKind::OutputTag};
    set_part(PartAtWork());
    CreateDiedesItems(layout);
    // From version 1 on, ask_name_prefix lets a custom type name replace the prefix of the traits.
    set_algorithm_version(1);
}

bool D::IsDatumPin(const FEATURE_RECORD* f) { return parms_of<D>(f) && parms_of<D>(f)->IsPin(); }
bool D::IsDatumSurface(const FEATURE_RECORD* f) { return parms_of<D>(f) && parms_of<D>(f)->IsSurface(); }
// A datum whose type is neither pin nor surface has no reference either, so callers test for null.
SC_collector* D::AskReference() const {
    return IsPin() ? GetBoundaryCurve() : IsSurface() ? GetRestingFace() : nullptr;
}
Point3 D::GetDatumCenter() const { return GetDirectionAxis() ? GetDirectionAxis()->GetOrigin() : Point3{}; }

bool IsNormalAlongAxis(const Vector3& normal, const Vector3& direction) {
    // The tolerance is passed as a sine, about 0.087 for 5 degrees, not as an angle.
    return VEC3_is_parallel(normal, direction, std::sin(5 * degrees));
}
std::string AskCustomKey(DatumType type, DatumCustomType custom, const char* ending) {
    // Pin, custom type 3 and the ending "_A" give "Weld_PinLocatorCustom3_A"; a null ending adds
    // nothing, and any type but pin takes the surface stem.
    return (type == DatumType::pin ? "Weld_PinLocatorCustom" : "Weld_SurfaceLocatorCustom") +
           std::to_string(static_cast<int>(custom)) + (ending ? ending : "");
}

// ---- names --------------------------------------------------------------------------------------------------------

const WeldTraits& D::Traits() const {
    constexpr unsigned flags = no_copy | no_instance | multi_body;
    static constexpr WeldTraits pin{"KYR::Weld::DatumParms",
                                    "QVOpen.Weld.DatumPin",
                                    "WELD_BODY_LOCATOR_PIN",
                                    "Datum Pin",
                                    "suppress_hole",
                                    Kind::datum_pin,
                                    flags};
    static constexpr WeldTraits surface{"KYR::Weld::DatumParms",
                                        "QVOpen.Weld.DatumSurface",
                                        "WELD_BODY_LOCATOR_SURFACE",
                                        "Datum Surface",
                                        "pointonsurface",
                                        Kind::datum_surface,
                                        flags};
    static constexpr WeldTraits unknown{"KYR::Weld::DatumParms",
                                        "Weld.UnknownType",
                                        "WELD_BODY_LOCATOR_UNKNOWN",
                                        "UNKNOWN_DATUM",
                                        "default",
                                        Kind::datum_surface,
                                        flags};
    // The three are static, so the reference stays valid after the call. The unknown one still
    // carries the surface kind, so whoever goes by the kind alone handles it as a surface.
    return IsPin() ? pin : IsSurface() ? surface : unknown;
}
std::string D::ask_name_prefix() {
    return !m_customTypeName.empty() && ask_algorithm_version() >= 1 ? m_customTypeName : Traits().namePrefix;
}
std::string D::ask_icon() {
    // The user's icon wins over the derived one, and that over the one in the traits.
    if (!m_userIconName.empty()) return m_userIconName;
    if (GetDerived() && IsSurface()) return "infer_datum_plane";
    return GetDerived() && IsPin() ? "suppress_hole_auto" : Traits().icon;
}
void D::AddFacts(Facts& facts) {
    facts.Place("at", GetDatumCenter());
    if (const AXIS* axis = GetDirectionAxis()) facts.Direction("axis", axis->GetDirection());
}

// ---- what shows it ------------------------------------------------------------------------------------------------

static SolidShape shape_of(DatumSolidType type) {
    switch (type) {
    case DatumSolidType::Sphere:
        return SolidShape::sphere;
    case DatumSolidType::Cylinder:
        return SolidShape::cylinder;
    case DatumSolidType::Cone:
        return SolidShape::cone;
    }
    return SolidShape::none;
}
BodyResult D::appl_create_body(ApplData&) {
    const AXIS* axis = GetDirectionAxis();
    // Checked before KeepOutputPoint, so a failed build leaves the output point as it was.
    if (!axis) return {Fault::wrong_parameters};
    KeepOutputPoint();
    // The direction leads into the part, so what is "above" lies against it.
    const Vector3 up = axis->GetDirection() * (GetCreationDirection() == DatumCreationDirection::Opposite ? 1 : -1);
    // The two lengths share the total: 30 in all with 10 above leaves 20 below. With the direction
    // (0, 0, 1), and not Opposite, up is (0, 0, -1), so the 10 lie on the negative z side of the
    // origin.
    const double above = GetCustomAboveLength(), below = GetCustomTotalLength() - above;
    const PointSolid solid{shape_of(GetSolidType()), GetCustomRadius(), above, below};
    return {0, CreateDisplaySolid(*Feature(), solid, axis->GetOrigin(), up)};
}
void D::KeepOutputPoint() {
    // An existing point is moved rather than replaced, so its tag stays the same. It is left
    // untouched while it lies within the length tolerance of the centre.
    const tag_t point = GetOutputPoint();
    if (!GetCreatePoint())
        SetOutputPoint(0);
    else if (!point)
        SetOutputPoint(POINT_create_three_scalars(ask_part(), GetDatumCenter()));
    else if (distance(ES_ask_coordinates_of_point(point), GetDatumCenter()) > EQ_ask_length_tolerance())
        POINT_set_three_scalars(point, GetDatumCenter());
}
int D::TransformGeometry(FEATURE_RECORD& f, const Matrix4& m) {
    // The axis goes first, because PlaceSlaves reads the centre and the direction from it.
    if (const AXIS* axis = GetDirectionAxis()) SO_transform(axis->ask_tag(), m);
    PlaceSlaves(f);
    return 0;
}

// ---- slaves -------------------------------------------------------------------------------------------------------

static FEATURE_RECORD* slave(const FEATURE_RECORD& datum, bool (*is_it)(const FEATURE_RECORD*)) {
    const auto attached = datum.AskAttached();
    // Takes the first attached record that passes the test, so a datum is expected to have at most
    // one slave of each type.
    const auto found = std::ranges::find_if(attached, is_it);
    return found == attached.end() ? nullptr : *found;
}
FEATURE_RECORD* D::AskDatumAxisSlave(const FEATURE_RECORD& f) { return slave(f, DATUM_is_an_absolute_daxis); }
FEATURE_RECORD* D::AskDatumPlaneSlave(const FEATURE_RECORD& f) { return slave(f, DATUM_is_an_absolute_dplane); }

static Point3 along_axis(const D& datum, double lengths) {
    // Needs a direction axis. The factor counts in direction lengths: from the zero point along
    // (0, 0, 1) with length 20, a factor of 1.1 gives (0, 0, 22).
    return datum.GetDatumCenter() + datum.GetDirectionAxis()->GetDirection() * (datum.GetDirectionLength() * lengths);
}
static std::optional<DPLANE_rectangle> section_plane(const D& datum) {
    if (!datum.GetSectionPlaneNormal()) return {};
    const Vector3 n = DIRR_ask_direction(datum.GetSectionPlaneNormal()), d = datum.GetDirectionAxis()->GetDirection();
    // Near parallel, the cross product below shrinks towards zero and gives no dependable
    // direction for the sides.
    if (IsNormalAlongAxis(n, d)) return {};
    // This u lies in the plane, square to the axis. For d = (0, 0, 1) and n = (1, 0, 0) it is (0,
    // 1, 0), and cross(n, u) is (0, 0, 1), so the height runs along the axis.
    const Vector3 u = unit(cross(d, n));
    // The rectangle takes half sizes about the datum's centre: a width of 40 is passed as 20.
    return {{datum.GetDatumCenter(), {u, cross(n, u), n}, datum.GetPlaneWidth() / 2, datum.GetPlaneHeight() / 2}};
}

void D::PlaceSlaves(FEATURE_RECORD& f) const {
    if (!GetDirectionAxis()) return;
    if (FEATURE_RECORD* axis = AskDatumAxisSlave(f))
        DAXIS_set_end_points(*axis, GetDatumCenter(), along_axis(*this, 1));
    // A plane slave keeps its last rectangle when section_plane has none to give.
    if (FEATURE_RECORD* plane = AskDatumPlaneSlave(f))
        if (const auto rectangle = section_plane(*this)) DPLANE_set_rectangle(*plane, *rectangle);
}
tag_list D::UpdateSlaves(FEATURE_RECORD& f) const {
    tag_list made;
    // Acts only where what exists and what is wanted differ. A slave that exists and is still
    // wanted is left to PlaceSlaves at the end.
    const auto update = [&](FEATURE_RECORD* old, bool wanted, const auto& make) {
        if (old && !wanted) {
            // The deletion is only logged here, so the slave must be detached at once, or
            // PlaceSlaves below would find it again.
            f.Detach(*old);
            UPDATE_log_object_to_delete(old->ask_tag());
        } else if (!old && wanted) {
            FEATURE_RECORD& fresh = make();
            f.Attach(fresh);
            fresh.SetSuppressed(f.IsSuppressed());
            made.push_back(DATUM_ask_object(&fresh));
        }
    };
    // Worked out once for both the test and the maker. A plane that is asked for but has no usable
    // normal counts as unwanted, so an old slave goes.
    const auto plane = GetCreatePlane() ? section_plane(*this) : std::nullopt;
    update(AskDatumAxisSlave(f), GetCreateDirectionVector(), [&]() -> FEATURE_RECORD& {
        return ABS_DAXIS_create_frec(ask_part(), GetDatumCenter(), along_axis(*this, 1));
    });
    update(AskDatumPlaneSlave(f), plane.has_value(),
           [&]() -> FEATURE_RECORD& { return ABS_DPLANE_create_frec(ask_part(), *plane); });
    PlaceSlaves(f);
    return made;
}
int D::GetRMChildrenFMIUniqueData(FEATURE_RECORD& f, OM::Set& children) {
    for (const FEATURE_RECORD* attached : f.AskAttached()) children.insert(DATUM_ask_object(attached));
    return 0;
}

// ---- after each build ---------------------------------------------------------------------------------------------

static void write_vector(tag_t feature, const std::string& stem, const std::optional<Vector3>& v) {
    // The direction (0, 0, 1) with the stem "AXIS_DIRECTION_" writes 0, 0 and 1 under the endings
    // X, Y and Z. Without a vector all three are removed, so that no old value lingers.
    for (const auto& [ending, member] : {std::pair{"X", &Vector3::x}, {"Y", &Vector3::y}, {"Z", &Vector3::z}})
        if (v)
            Attr::SetUserAttribute(feature, stem + ending, *v.*member);
        else
            Attr::RemoveUserAttribute(feature, stem + ending, Attr::Type::real);
}
int D::WriteAttributes(FEATURE_RECORD& f) {
    const tag_t t = f.ask_tag(), normal = GetSectionPlaneNormal();
    PlaceSlaves(f);
    if (const AXIS* axis = GetDirectionAxis()) {
        SetPosition(t, axis->GetOrigin());
        write_vector(t, "AXIS_DIRECTION_", axis->GetDirection());
        if (const tag_t body = FREC_ask_body_eid(f); body && ES_is_entity_named(body)) {
            ES_edit_att_display_location(body, along_axis(*this, 1.1)); // just beyond the tip of its axis
            DSS_REGEN_regen_object(body);
        }
    }
    write_vector(t, "PLANE_NORMAL_", normal ? std::optional(DIRR_ask_direction(normal)) : std::nullopt);
    SetConnectedPartTitles(f, Family::datum, 0, false);
    Utils::NoteOffPlates(f, HasLeftItsPart());
    return 0;
}

DesignMetaData D::Get9KWFeatureSpecificMetaData() {
    // Starts from the data of the kind and replaces only the characteristics.
    DesignMetaData data = AskKind(Kind()).design;
    data.characteristics = IsPin() ? "Weld_DatumPin_Characteristics" : "Weld_DatumSurface_Characteristics";
    return data;
}
void D::Publish(FEATURE_RECORD& f) {
    if (!CpdIsEnableStandaloneDfInWeld()) return;
    tag_list objects = CpdGetWeldFeatureObjects(f);
    std::ranges::reverse(objects);
    // A design feature that takes the datum gives it its own name.
    const bool awaits_name = PART_ask(ask_part()).IsDesignFeature() && std::ranges::none_of(objects, GetDesignFeature);
    // Must come before the refresh below. The id goes only when the part is itself a design
    // feature and none of the datum's objects has one yet.
    if (awaits_name) Attr::RemoveUserAttribute(f.ask_tag(), Title::id, Attr::Type::string);
    RefreshDesignFeature(objects, Get9KWFeatureSpecificMetaData(), WhenNone::setUpOccurrence);
}
} // namespace KYR::Weld
