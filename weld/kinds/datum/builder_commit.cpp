// The commit of a datum builder: the datum is made or changed, shown, written on, and given its slaves and its icon.
#include "host/ui/part_navigator.h"
#include "weld/base/commit/design_creation.h"
#include "weld/base/commit/steps.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/datum/builder.h"
#include "weld/kinds/datum/icon_builder.h"
#include "weld/kinds/datum/placing.h"

namespace KYR::WeldJA {
using namespace Weld;
using B = DatumCommonBuilder;

// Builds or rebuilds a datum from the builder's settings and then dresses it with colour,
// attributes, slaves and icon. Space converts sizes, points and vectors into the part of a new
// datum; for an edit its creation is empty and values pass unchanged. commit_feature hands it to
// StoreSettings and StoreInputs, which fill the parameters before the feature is built from them.
// Show and the attribute methods come later because they need the finished feature and its tag.
struct B::Space {
    const std::optional<CpdCreation>& creation; // of a new datum
    double Local(double size) const { return creation ? creation->Local(size) : size; }
    Point3 Local(const Point3& p) const { return creation ? creation->Local(p) : p; }
    // The difference of two converted points drops any shift between the spaces. With a shift of
    // (100, 0, 0), the vector (0, 0, 1) becomes (100, 0, 1) - (100, 0, 0) = (0, 0, 1).
    Vector3 Local(const Vector3& v) const { return Local(Point3{} + v) - Local(Point3{}); }
};

int B::commit_feature(FEATURE_RECORD*& datum) {
    // A datum that went into a part of its own lies in another space than the builder, which then makes the next one.
    const bool editing = datum && datum->ask_part() == ask_part();
    // Declared outside the branch so that it lives until the return: Space refers to it, and the
    // last update relies on it.
    std::optional<CpdCreation> creation;
    if (!editing) { // a mirrored one has no panel yet: it comes to its source
        const FEATURE_RECORD* source = Picked().AskKyEids().empty() ? AskDerivedFeature() : nullptr;
        creation.emplace(tag_list{source ? source->ask_part() : Picked().ask_tag()}, 0)
            .EnterDesignFeature(IsPin() ? Kind::datum_pin : Kind::datum_surface);
    }

    DatumParms& parms = editing ? *parms_of<DatumParms>(datum) : *DatumParmsFactory::Create();
    // Asked before the build, which may supply the point. Show places the point only when it is
    // new, whereas the bodies are placed at each commit.
    const bool point_is_new = !parms.GetOutputPoint();
    StoreSettings(parms, {creation});
    StoreInputs(parms, {creation});
    if (editing)
        FREC_rebuild(*datum);
    else
        datum = &FREC_create(parms);
    // From here the builder and, through the reference parameter, the caller hold the same
    // feature, whether new or edited.
    set_frec(datum);

    Show(*datum, point_is_new);
    AssignDatumAttributes(*datum);
    m_characteristics->ApplyAttributes({datum->ask_tag()});
    Place(parms.Kind(), parms.UpdateSlaves(*datum));
    // A code from the handler ends the commit before the icon name, the last update and the
    // navigator refresh.
    if (const int code = parms.appl_post_update(*datum)) return code; // a site's handler finds all attributes
    parms.SetUserIconName(DatumIconBuilder::AskSiteForIcon(*datum));
    // The first test is for a creation at all, so an edit skips this update; the second asks the
    // creation itself.
    if (creation && *creation) Update(std::array{datum}); // while its part is the work part
    PN_refresh_part_navigator_on_update();
    return 0;
}

// ---- what the datum stores ----------------------------------------------------------------------------------------

void B::StoreSettings(DatumParms& d, const Space& space) const {
    d.SetDatumType(m_datumType);
    d.set_distance_tol(space.Local(m_modelingTolerance));
    d.set_algorithm_version(1);
    d.SetDerived(m_derived);
// Each entry of the two lists becomes one setter call. A new member that is a length belongs in
// DATUM_LENGTHS, or it would reach a new datum unconverted.
#define STORE(NAME, MEMBER) d.Set##NAME(MEMBER);
#define STORE_LENGTH(NAME, MEMBER) d.Set##NAME(space.Local(MEMBER));
    DATUM_SETTINGS(STORE)
    DATUM_LENGTHS(STORE_LENGTH)
#undef STORE
#undef STORE_LENGTH
}

void B::StoreInputs(DatumParms& d, const Space& space) const {
    // The component is read now because AskOwnComponent answers for the new faces or edges once
    // they are stored below.
    const tag_t part = d.ask_part(), component_before = d.AskOwnComponent();
    UPDATE_log_object_to_delete(OM_ask_object_tag(d.AskReference()));
    UPDATE_log_object_to_delete(OM_ask_object_tag(d.GetDirectionAxis()));

    SC_collector* picked = SC_collectorFactory::from_rules(part, RulesSeenFrom(part, Picked()));
    // Must follow the logging above: should from_rules hand back the collector that was logged
    // there, this keeps it from being deleted.
    UPDATE_unlog_object(picked->ask_tag()); // the datum is built from it now
    // Exactly one of the two holds the collector; the other is cleared.
    d.SetRestingFace(IsPin() ? nullptr : picked);
    d.SetBoundaryCurve(IsPin() ? picked : nullptr);

    // The builder must have an axis by now. The datum gets a new one in its own part, not the
    // builder's object.
    const Point3 at = space.Local(m_directionAxis->GetOrigin());
    d.SetDirectionAxis(&AXIS_create(part, at, space.Local(m_directionAxis->GetDirection())));
    tag_t normal = OM_ask_object_tag(m_sectionPlaneNormal);
    // A normal from another part is replaced by a new direction in the datum's part, placed at the
    // axis origin. One from the same part is used as it is, and a missing one stays 0.
    if (normal && m_sectionPlaneNormal->ask_part() != part)
        ES__geom_set_condemned(normal =
                                   DIRR_create_doubles(part, at, space.Local(m_sectionPlaneNormal->GetDirection())));
    d.SetSectionPlaneNormal(normal);

    OM::Set components(m_additionalReferences->AskObjects());
    if (CpdIsEnableStandaloneDfInWeld()) {
        for (const tag_t way : picked->AskAllXforms())
            XFORM_convert_link_usage_type_for_xform(way, between_managed_parts);
        if (const tag_t own = d.AskOwnComponent(); own && d.Feature()) { // it goes on holding a panel that it has left
            // Insert before erase: if the datum stayed on its component, both tags are equal and
            // it must not be listed. Moving from A to B with {B, C} picked gives A and C.
            components.insert(component_before);
            components.erase(own);
        }
    }
    d.SetAdditionalReferences(components.tags());
}

// ---- how it looks -------------------------------------------------------------------------------------------------

// A derived datum has the colour of its source, also where an assembly paints that in another one.
static void paint_as(tag_t source, tag_t body) {
    // The body is painted in the same part occurrence as the source, so two places of one part can
    // differ in colour.
    for (const tag_t shown : OCC_ask_occurrences_of_entity(source))
        if (const int colour = ES_ask_entity_color(shown); OCC_is_occurrence(shown) && IsColour(colour))
            if (const tag_t beside = OCC_find_occurrence(OCC_ask_part_occurrence(shown), body))
                ES_write_color(beside, colour);
}
void B::Show(FEATURE_RECORD& f, bool point_is_new) const {
    const DatumParms& d = *parms_of<DatumParms>(&f);
    const tag_t source = AskDerivedFeature() ? FREC_ask_body_eid(*AskDerivedFeature()) : 0;
    const int colour = source ? ES_ask_entity_color(source) : WELD_ask_pref_datum_object_color();
    for (const BREF* body : FREC_ask_brefs(f)) {
        Place(d.Kind(), std::array{body->ask_tag()}, colour);
        // Comes after Place, which sets the general colour, so that the colours of the single
        // occurrences are written last.
        if (source) paint_as(source, body->ask_tag());
    }
    auto* point = OM::find_as<POINT>(d.GetOutputPoint());
    if (point && IsMarker(m_pointMarker)) point->SetMarker(m_pointMarker);
    if (point && point_is_new) Place(d.Kind(), std::array{point->ask_tag()}, colour);
}

// ---- what is written on it ----------------------------------------------------------------------------------------

void B::AssignDatumAttributes(FEATURE_RECORD& f) const {
    const tag_t t = f.ask_tag();
    const int kind = parms_of<DatumParms>(&f)->Kind();
    SetLocked(t, Title::datum_type, AskKind(kind).typeText);
    // An id that is already there survives an edit.
    if (m_autoId && !HasId(t)) WELD_attr_assign_id(kind, f);
    AssignControlAttributes(t);
    SetMark(t, derived_title, m_derived);
}
void B::AssignControlAttributes(tag_t t) const {
    constexpr char undefined[] = "UNDEFINED";
    const bool by_plane = m_controlMethod == DatumControlMethod::UseSectionPlane;
    const std::array flags{m_principalAxisX, m_principalAxisY, m_principalAxisZ};
    std::vector<int> held;
    for (int axis = 0; axis < 3; ++axis)
        if (flags[axis]) held.push_back(axis);
    // With a section plane, or with all three axes held, no single axis is named and the texts
    // below fall back.
    if (by_plane || held.size() == 3) held.clear();

    if (const std::string title = WELD_datum_ask_major_control_direction_title();
        WELD_datum_ask_major_control() && !title.empty())
        Attr::SetUserAttribute(t, title, held.size() == 1 ? std::string(1, "XYZ"[held[0]]) : undefined);

    const std::string title = AskControlDirectionTitle(Family::datum);
    if (title.empty()) return;
    std::string text;
    // The name of the first held axis goes without a colon. A pin along Z holds X and Y, so the
    // text is their two names with a colon between, and the major direction is undefined.
    for (const int axis : held) text += (axis == held[0] ? "" : ":") + AskControlName(Family::datum, axis);
    Attr::SetUserAttribute(t, title, by_plane ? "USE_PLANE_NORMAL" : held.empty() ? undefined : text);
    constexpr std::array titles{Title::control_i, Title::control_j, Title::control_k};
    // An emptied list writes 0 for all three, even where the flags themselves are set.
    for (int axis = 0; axis < 3; ++axis) Attr::SetUserAttribute(t, titles[axis], int{flags[axis] && !held.empty()});
}
} // namespace KYR::WeldJA
