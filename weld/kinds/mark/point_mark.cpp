// A location of a point mark: its solid, which of solid and point is shown, and its design feature.
#include "weld/kinds/mark/point_mark.h"
#include "host/system/text.h"
#include "weld/base/commit/placement.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/point/openings.h"
#include "weld/kinds/point/queries.h"

// Gives one location of a point mark its solid and keeps the display in step with it. CreateBody
// first lets the base element update, then builds the solid at the point and along the Z axis of
// the coordinate system. WriteAttributes settles colour, reference sets and layers, and
// UpdateFeatureDisplay puts either solid or point in view. Publish hands what is shown to the
// design feature.
OM_REGISTER(KYR::Weld::PointMarkPoint, 1000, KYR::OM::parameters, "KYR::Weld::PointMarkPoint", 1)

namespace KYR::Weld {
const WeldTraits& PointMarkPoint::Traits() const {
    static constexpr WeldTraits traits{.className = "KYR::Weld::PointMarkPoint",
                                       .journalName = "QVOpen.Weld.PointMarkPoint",
                                       .genericName = "WELD_POINTMARK_ELEMENT",
                                       .namePrefix = "Point Element",
                                       .icon = "anchor_point",
                                       .kind = Kind::jointmark,
                                       .flags = no_instance | no_rollback | point_attributes,
                                       .recordless = "Jointmark Element"};
    return traits;
}
std::string PointMarkPoint::ask_icon() {
    // Having derived marks outranks the rest. A location without a master then passes its icon on
    // as the fallback for the construction method.
    const std::string own = !AskDerivedMarks().empty() ? "qv_weldpt_parent"
                            : Master()                 ? Traits().icon
                                                       : AskWeldIcon(m_weldType);
    return Master() ? own : IconOfMethod(GetConstructionMethod(), own);
}
std::string PointMarkPoint::ask_name_prefix() {
    return Master() ? System::L10N::Localize("FeatureNameString", Traits().namePrefix, "")
                    : AskWeldTypeName(m_weldType, m_customTypeName);
}
JointmarkElementParms::AxisTitles PointMarkPoint::TitlesOfAxes() const {
    // The Y axis gets no titles.
    return {{{Title::weld_x_i, Title::weld_x_j, Title::weld_x_k}, {}, {Title::weld_i, Title::weld_j, Title::weld_k}}};
}
void PointMarkPoint::AskExtractXformsCascade(tag_list& xforms) {
    Super::AskExtractXformsCascade(xforms);
    for (const tag_t x : GetXforms())
        if (x) xforms.push_back(x);
}

Point3 PointMarkPoint::AskPlaceOnSheet(tag_t face, const Point3& shown) const {
    return PlaceOnSheet(Kind(), face, shown);
}

// ---- the solid ----------------------------------------------------------------------------------------------------

int PointMarkPoint::PrismSides() const {
    // The count kept on the element goes first; if it is 0 the sheets are counted at the point.
    // Two sheets give 3 sides, three give 4 and four give 5; a single one still gets 3, the fewest
    // that a prism can have.
    const int sheets = GetNumberConnectedParts() ? GetNumberConnectedParts() : SheetsWelded(GetPoint());
    return std::max(sheets + 1, 3);
}
BodyResult PointMarkPoint::CreateBody(FEATURE_RECORD& f, BuildMode mode) {
    // Has to run before point and coordinate system are read. An error code from it ends the build
    // without a solid.
    if (const int code = JointmarkElementParms::ApplyFeature(f, mode)) return {code};
    // Nothing to build on is no error: the result is empty, with code 0.
    if (!GetPoint() || !GetCsys()) return {};
    const PointMarkDefaults d = Defaults();
    // A cylinder is turned over by any direction but 0, the other shapes by 1 alone.
    const bool turned_over = d.solid == SolidShape::cylinder ? d.direction != 0 : d.direction == 1;
    const Vector3 z = ES_ask_matrix_values_of_entity(GetCsys()).z;
    return {0, CreateDisplaySolid(f, {d.solid, d.radius, d.above, d.below, PrismSides()},
                                  ES_ask_coordinates_of_point(GetPoint()), turned_over ? -z : z)};
}

// ---- what is shown ------------------------------------------------------------------------------------------------

tag_t PointMarkPoint::AskOwningBody() {
    // The point stands for the feature unless it lies on the discarded layer; then the solid does.
    return GetPoint() && ES_ask_entity_layer(GetPoint()) == LAYER_discarded ? Body() : GetPoint();
}
tag_list PointMarkPoint::AskPointMarkDisplayObjects() const {
    tag_list out{GetPoint(), KeptBody()};
    // Point or solid may be missing, and a 0 must not reach the callers.
    std::erase(out, 0u);
    return out;
}
void PointMarkPoint::UpdateFeatureDisplay() {
    // With one of the two missing there is nothing to choose between, and the display stays as it
    // is.
    if (!GetPoint() || !Body()) return;
    const tag_t shown = m_showSolids ? Body() : GetPoint(), hidden = m_showSolids ? GetPoint() : Body();
    const int layer = WELD_ask_pref_weld_object_layer_part(shown);
    if (ES_ask_entity_layer(shown) != layer) { // else the user may have hidden it
        MoveToLayer({&shown, 1}, layer);
        ES_write_blank_status(shown, false);
    }
    // Occurrences have a layer of their own and do not follow the move above. Those on another
    // layer than the discarded one are left alone.
    for (const tag_t seen : OCC_ask_occurrences_of_entity(shown))
        if (ES_ask_entity_layer(seen) == LAYER_discarded) {
            ES_set_layer(seen, layer);
            ES_write_blank_status(seen, false);
        }
    WELD_put_objs_in_const_layer2({&hidden, 1});
}
void PointMarkPoint::UpdateNameLocation() {
    if (!ES_is_entity_named(Body()) || !GetPoint() || !GetCsys()) return;
    const Vector3 z = ES_ask_matrix_values_of_entity(GetCsys()).z;
    // Twice the height from the point along Z: a height of 3 puts the name 6 away.
    ES_edit_att_display_location(Body(), ES_ask_coordinates_of_point(GetPoint()) + z * (2 * Defaults().Height()));
}
void PointMarkPoint::ShowSolids(bool on) {
    // Solid and point can be switched for output display 0 only; with another value the call
    // changes nothing.
    if (GetOutputDisplay() != 0) return;
    SetShowSolids(on);
    UpdateFeatureDisplay();
}
void Utils::UpdatePointMarkDisplayInAssembly(bool show_solids) {
    for (const tag_t body : GetWeldsInAssembly({.entire_assembly = true, .visible_only = true, .solids = true}))
        if (auto* weld = parms_of<WeldParms>(WeldOf(body))) weld->ShowSolids(show_solids);
}

int PointMarkPoint::WriteAttributes(FEATURE_RECORD& f) {
    // Must come before the attributes are copied below, as a body that has some is taken for an
    // old one and keeps its colour.
    if (GetReorganizeFlag() && Body() && WELD__cycle_attributes(Body()).empty()) // it had none before
        if (const int colour = Defaults().SolidColour(GetNumberConnectedParts()); IsColour(colour))
            ES_write_color(Body(), colour);
    // The colour returned is stored for the next call, which gets it back as its starting point.
    SetPreRetainedSolidColor(ShowRetained(Body(), GetPreRetainedSolidColor()));
    if (const tag_t csys = GetCsys(); GetReorganizeFlag()) {
        AddToReferenceSets(std::array{GetPoint(), csys, Body()}, Kind::jointmark);
        if (csys && ES_is_blanked(csys)) WELD_put_objs_in_const_layer2({&csys, 1});
        if (const tag_t body = Body()) CopyAttributes(f.ask_tag(), {&body, 1}); // it may be the first that it has
        // The steps above are for a location that has been newly arranged; with the flag cleared
        // later updates skip them, and leave its reference sets alone.
        SetReorganizeFlag(false);
    }
    // Comes after the body has its attributes, and after the coordinate system has been put away.
    UpdateFeatureDisplay();
    UpdateNameLocation();
    return Super::WriteAttributes(f);
}
void PointMarkPoint::Publish(FEATURE_RECORD& f) {
    if (!CpdIsEnableStandaloneDfInWeld()) return;
    tag_list objects = AskPointMarkDisplayObjects();
    // The feature itself goes along with its point and solid.
    objects.push_back(f.ask_tag());
    RefreshDesignFeature(objects, Get9KWFeatureSpecificMetaData(), WhenNone::setUpOccurrence);
    ConvertXformsToConnectedToUsageLink();
}
} // namespace KYR::Weld
