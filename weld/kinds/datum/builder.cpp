// A datum builder is set up for a new datum, from an old one or from another one, and checks what it is given.
#include "weld/kinds/datum/builder.h"
#include "host/part/unit.h"
#include "host/system/text.h"
#include "weld/base/commit/steps.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/datum/faults.h"
#include "weld/kinds/datum/placing.h"

// Prepares the builders of datum surfaces and datum pins, fills them from the datum being edited
// or from a picked derived one, and checks them. Setting up makes the helper objects first, then
// reads the old datum into them, and last makes what depends on its custom type. Editing and
// deriving share TakeSettings, but only deriving converts units and moves the geometry. The custom
// items hold sizes on offer, which UpdateCustomData copies into the builder's own members. The
// validation and its message both rely on AskMissingSize, so they name the same gap.
static constexpr char group[] = "KYR::WeldJA::DatumCommonBuilder";
OM_REGISTER(KYR::WeldJA::DatumCustomSizes, (1u << 31) + 48, KYR::OM::builder_part, group, 0)
OM_REGISTER(KYR::WeldJA::DatumCommonBuilder, (1u << 31) + 47, KYR::OM::builder, group, 0)
OM_REGISTER_BUILDER(KYR::WeldJA::DatumSurfaceBuilder, 2)
OM_REGISTER_BUILDER(KYR::WeldJA::DatumPinBuilder, 0)

namespace KYR::WeldJA {
using namespace Weld;
using B = DatumCommonBuilder;

void B::InitCreate(PART_part* part, FEATURE_RECORD* datum, DatumType type) {
    // Stored before the base class takes over, because set_up chooses its checks and its collector
    // by this type.
    m_datumType = type;
    JAX_FEAT_BUILDER::InitCreate(part, datum);
}
void B::set_up(FEATURE_RECORD* datum) {
    if (datum && !(IsPin() ? DatumParms::IsDatumPin(datum) : DatumParms::IsDatumSurface(datum)))
        ERROR_raise(Fault::wrong_parameters,
                    FREC_ask_displayed_name(*datum) + (IsPin() ? " is no datum pin" : " is no datum surface"));
    WELD_pref_populate_udo_data();

    m_modelingTolerance = scale_of(ask_part()).tol();
    m_directionAxis = Keep(&AXIS_create(ask_part(), {}, {0, 0, 1}));
    // Just one of the two collectors is made below, by the same test that Picked() uses to
    // dereference it.
    m_derivedDatum = NewSelection();
    (IsPin() ? m_boundaryCurve : m_restingFace) = NewCollector();
    m_additionalReferences = NewSelectionList();
    // Must precede the next two steps: AskCharxType adds the custom type read here, and
    // InitializeCustomSizes compares the items with it and copies the sizes of the datum.
    if (datum) ConvertFrecToBuilderData(datum);
    m_characteristics = Keep(CharacteristicsBuilderFactory::Create(GetOwningPart(), AskCharxType(), datum));
    InitializeCustomSizes();
}
void B::SetAutoId(bool on) { set(m_autoId, on); }

// ---- from a datum -------------------------------------------------------------------------------------------------

void B::TakeSettings(const DatumParms& d, double scale) {
    log();
    // A datum without a positive tolerance leaves the one in place that set_up took from the part.
    if (d.ask_distance_tol() > 0) m_modelingTolerance = d.ask_distance_tol() * scale;
// The lists in the header drive both macros, so a setting added there is read here too. Lengths
// must go into DATUM_LENGTHS, or they miss the scale.
#define TAKE(NAME, MEMBER) MEMBER = d.Get##NAME();
#define TAKE_LENGTH(NAME, MEMBER) MEMBER = d.Get##NAME() * scale;
    DATUM_SETTINGS(TAKE)
    DATUM_LENGTHS(TAKE_LENGTH)
#undef TAKE
#undef TAKE_LENGTH
}

void B::ConvertFrecToBuilderData(FEATURE_RECORD* datum) {
    const DatumParms& d = *parms_of<DatumParms>(datum);
    d.LoadPartsOfDatum(true);
    TakeSettings(d, 1);
    SetDerived(d.GetDerived());
    if (const SC_collector* picked = d.AskReference()) Picked().ReplaceRules(picked->AskRules());
    UpdateAxisPoint(d.GetDatumCenter());
    if (const AXIS* axis = d.GetDirectionAxis()) UpdateAxisVector(axis->GetDirection());
    SetSectionPlaneNormal(OM::Ref<DIRECTION>::of(d.GetSectionPlaneNormal()));
    m_additionalReferences->Set(d.AskAdditionalReferences());
}

FEATURE_RECORD* B::AskDerivedFeature() const {
    FEATURE_RECORD* f = m_derivedDatum->AskObject() ? WeldOf(m_derivedDatum->AskObject()) : nullptr;
    const auto* d = parms_of<DatumParms>(f);
    // A datum of the other type counts as none, so a pin takes nothing from a surface.
    return d && d->GetDatumType() == m_datumType ? f : nullptr;
}

void B::TakeFromDerivedDatum(tag_t mirror_plane) {
    const FEATURE_RECORD* other = AskDerivedFeature();
    if (!other) return;
    const DatumParms& d = *parms_of<DatumParms>(other);
    d.LoadPartsOfDatum(true);
    Matrix4 way = WayToWork(m_derivedDatum->AskObject());
    if (mirror_plane) {
        const PlaneData plane = ES_ask_plane_data(mirror_plane);
        // From here on the matrix includes the reflection, so the held directions, the point, the
        // axis and the section normal are all mirrored alike.
        way = concat_matrices(MTX4_mirror(plane.origin, plane.normal), way);
    }
    // The length 1 converted between the parts is the factor: from inches to millimetres it is
    // 25.4, and a radius of 0.5 becomes 12.7.
    TakeSettings(d, PART_convert_length(1, other->ask_part(), ask_part()));
    SetDerived(!mirror_plane);
    // Reads the flags that TakeSettings has just copied, so it cannot move above that call.
    const AxisFlags held = Moved({m_principalAxisX, m_principalAxisY, m_principalAxisZ}, way);
    SetPrincipalAxisX(held[0]);
    SetPrincipalAxisY(held[1]);
    SetPrincipalAxisZ(held[2]);

    const Point3 at = Math::apply(way, d.GetDatumCenter());
    if (!mirror_plane) {
        if (const SC_collector* picked = d.AskReference())
            Picked().ReplaceRules(RulesSeenFrom(ask_part(), *picked, m_derivedDatum->AskObject()));
        for (const tag_t component : d.AskAdditionalReferences()) m_additionalReferences->Add(component);
    }
    UpdateAxisPoint(at);
    if (const AXIS* axis = d.GetDirectionAxis()) UpdateAxisVector(Math::apply(way, axis->GetDirection()));
    tag_t normal = d.GetSectionPlaneNormal();
    // The normal is made anew in the builder's part, at the moved point, rather than sharing the
    // direction of the other datum. Without a normal, 0 is passed on.
    if (normal)
        ES__geom_set_condemned(normal =
                                   DIRR_create_doubles(ask_part(), at, Math::apply(way, DIRR_ask_direction(normal))));
    SetSectionPlaneNormal(OM::Ref<DIRECTION>::of(normal));

    // Relies on the custom type from TakeSettings, and comes before the attributes of the other
    // datum are copied.
    m_characteristics->ChangeWeldType(AskCharxType());
    m_characteristics->CopyAttributesFromObjectForPaint(other->ask_tag());
}
void DatumSurfaceBuilder::UpdateWithReferenceDatum() {
    if (m_type == DatumSurfaceType::Direct)
        TakeFromDerivedDatum(0);
    else if (m_mirrorPlane)
        TakeFromDerivedDatum(m_mirrorPlane.tag);
}

// ---- the types that the site offers -------------------------------------------------------------------------------

void DatumCustomSizes::InitCreate(tag_t part, DatumType type, DatumCustomType custom) {
    const auto key = [&](const char* ending) { return AskCustomKey(type, custom, ending); };
    set_part(part);
    m_name = DefaultText(key("_Name"));
    m_solidType = DatumSolidType(DefaultInteger(key("_OutputSolid")));
    m_creationDirection = DatumCreationDirection(DefaultInteger(key("_Direction")));
    m_radius = DefaultLength(key("_SolidRadius"));
    m_cylinderAboveHeight = DefaultLength(key("_AboveHeight"));
    // The defaults give the height below, the item keeps the total: 10 above and 15 below make 25.
    m_cylinderTotalHeight = m_cylinderAboveHeight + DefaultLength(key("_BelowHeight"));
    m_customType = custom;
    m_pointMarker = DefaultInteger(key("_Marker"));
}

// The type of an edited datum is on offer whatever the site says today, and with the sizes that the datum has.
void B::InitializeCustomSizes() {
    for (int n = 0; n <= static_cast<int>(DatumCustomType::Custom7); ++n) {
        const auto custom = DatumCustomType(n);
        const bool is_own = IsEditing() && custom == m_customType;
        // Type 0 is offered without asking the site. Skipped types leave no gap: with type 1 off,
        // type 2 sits at index 1, so an index is not a type number.
        if (n && !is_own && !DefaultLogical(AskCustomKey(m_datumType, custom, "_Use"))) continue;
        DatumCustomSizes* item = OM::Factory<DatumCustomSizes>::Create(ask_part(), m_datumType, custom);
        SetCustomItems(GetNumberCustomItems(), item);
        if (!is_own) continue;
        // The sizes go from the datum to the item, but the name and marker further down go from
        // the item to the builder.
        item->SetSolidType(m_solidType);
        item->SetCreationDirection(m_creationDirection);
        item->SetRadius(m_customRadius);
        item->SetCylinderAboveHeight(m_customAboveLength);
        item->SetCylinderTotalHeight(m_customTotalLength);
        m_customTypeName = item->GetName();
        m_pointMarker = item->GetPointMarker();
    }
}
int B::AskCharxType() const {
    const auto first = IsPin() ? CharacteristicsType::DatumPinCustom0 : CharacteristicsType::DatumSurfaceCustom0;
    // Counts on from the first custom value, so the enumerators of pins and of surfaces must each
    // stay consecutive and in the order of DatumCustomType.
    return static_cast<int>(first) + static_cast<int>(m_customType);
}

std::vector<std::string> B::GetCustomNames() const { return each(m_customItems, &DatumCustomSizes::GetName); }
int B::GetNumberCustomItems() const { return static_cast<int>(m_customItems.size()); }
DatumCustomSizes* B::GetCustomItems(int i) const { return at(m_customItems, static_cast<std::size_t>(i)); }
void B::SetCustomItems(int i, DatumCustomSizes* item) {
    set_at(m_customItems, static_cast<std::size_t>(i), OM::Owned<DatumCustomSizes>(item));
}
void B::SetCustomTypeName(std::string name) {
    set(m_customTypeName, std::move(name));
    // A name that matches no item is kept, but the sizes stay as they were.
    UpdateCustomData();
}
void B::UpdateCustomData(int index) {
    // The searches below return the size of the list when nothing matches, and that ends here
    // without a change.
    if (index < 0 || index >= std::ssize(m_customItems)) return;
    const DatumCustomSizes& item = *m_customItems[static_cast<std::size_t>(index)];
    log();
    m_creationDirection = item.GetCreationDirection();
    m_solidType = item.GetSolidType();
    m_customRadius = item.GetRadius();
    m_customAboveLength = item.GetCylinderAboveHeight();
    m_customTotalLength = item.GetCylinderTotalHeight();
    m_customType = item.GetCustomType();
    m_pointMarker = item.GetPointMarker();
    // A name that is already set keeps its spelling, even where it differs from the item's in
    // case.
    if (m_customTypeName.empty()) m_customTypeName = item.GetName();
    m_characteristics->ChangeWeldType(AskCharxType());
}
template <class Items, class Test> static int index_in(const Items& items, const Test& is_it) {
    return static_cast<int>(std::ranges::find_if(items, is_it) - items.begin());
}
void B::UpdateCustomData(DatumCustomType custom) {
    UpdateCustomData(index_in(m_customItems, [&](const DatumCustomSizes* i) { return i->GetCustomType() == custom; }));
}
void B::UpdateCustomData() {
    const auto has_name = [this](const DatumCustomSizes* i) { return !STR_compare_i(i->GetName(), m_customTypeName); };
    UpdateCustomData(index_in(m_customItems, has_name));
}

// ---- checks -------------------------------------------------------------------------------------------------------

const char* B::AskMissingSize() const {
    // Written as a negated comparison so that NaN, which compares false with everything, counts as
    // lacking; the second test catches infinity.
    const auto lacks = [](double size) { return !(size > EQ_ask_length_tolerance()) || !std::isfinite(size); };
    if (lacks(m_customRadius)) return "CustomRadius";
    if (m_solidType != DatumSolidType::Sphere && lacks(m_customTotalLength)) return "CustomTotalLength";
    if (m_createDirectionVector && lacks(m_directionLength)) return "DirectionLength";
    if (!m_createPlane || !m_sectionPlaneNormal) return nullptr;
    return lacks(m_planeWidth) ? "PlaneWidth" : lacks(m_planeHeight) ? "PlaneHeight" : nullptr;
}
int B::validate_nothrow() {
    if (const int code = CheckTolerance(m_modelingTolerance)) return code;
    if (m_directionAxis && m_sectionPlaneNormal &&
        IsNormalAlongAxis(m_sectionPlaneNormal->GetDirection(), m_directionAxis->GetDirection()))
        return Fault::plane_along_axis;
    const tag_list picked = Picked().AskKyEids();
    // Looks for two neighbours in different occurrences: A, A, B fails at the second pair. An
    // empty list or a single pick passes.
    if (std::ranges::adjacent_find(picked, std::not_equal_to{}, OCC_ask_part_occurrence) != picked.end())
        return Fault::datum_on_several_parts;
    return !m_directionAxis || AskMissingSize() ? Fault::wrong_argument : 0;
}
std::string B::WhatIsWrong(int code) const {
    if (code != Fault::wrong_argument) return {};
    if (!m_directionAxis) return "The datum has no DirectionAxis";
    // The size is asked for again, so the builder must be unchanged since validate_nothrow; a null
    // name could not be appended.
    return std::string("The datum's ") + AskMissingSize() + " must be above zero: set it, or choose a CustomTypeName";
}
} // namespace KYR::WeldJA
