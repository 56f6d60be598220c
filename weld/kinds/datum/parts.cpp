// The parts that a datum holds: the one that it lies on, and those that the user adds. And how it finds them again.
#include "host/kernel/measure.h"
#include "weld/base/design/queries.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/links.h"
#include "weld/base/feature/services.h"
#include "weld/base/plates/candidates.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/datum/feature.h"
#include "weld/kinds/datum/placing.h"
#include "weld/kinds/point/openings.h"

namespace KYR::Weld {
using D = DatumParms;

// Finds the components that a datum holds and tells whether they are still there. Its own is
// reached through the transform of the picked faces or edges, the further ones through the
// transforms in m_xform, and ComponentOf resolves both. AskComponents joins them and reports any
// that is missing; on that answer the connected parts are withheld, a pin looks for another hole,
// and the datum counts as having left its part. UpdateFromConnectedFaceFinder works the other way
// and writes found geometry and components back into the datum.
WeldInputs D::Inputs() const {
    return IsPin() ? WeldInputs{.edges = {GetBoundaryCurve()}} : WeldInputs{.faces = {AskReference()}};
}

// ---- the ways to them ---------------------------------------------------------------------------------------------

tag_list D::AskXforms() const {
    tag_list out;
    for (const XFORM* way : m_xform)
        if (way) out.push_back(way->ask_tag());
    return out;
}
tag_t D::AskOwnXform() const {
    const SC_collector* picked = AskReference();
    if (!picked) return 0;
    tag_list ways = picked->AskAllXforms();
    // The transforms of the collector come first, those of the links only when it has none. Zero
    // in the end means that no transform leads to the picked geometry.
    if (ways.empty()) ways = AskLinkXforms(Inputs());
    return first_of(ways);
}
tag_t D::ComponentOf(tag_t xform) const {
    if (!xform) return 0;
    if (!IsCollaborativeDesign()) return ComponentThrough(xform, 0);
    // In collaborative design the component depends on where this datum itself is used, so its own
    // use is passed along.
    return CpdGetPartOccFromXform(xform, UseOf(ask_tag()));
}
tag_t D::AskOwnComponent() const { return ComponentOf(AskOwnXform()); }
tag_list D::AskAdditionalReferences() const {
    tag_list out;
    // A transform that leads to no component now is skipped, so the answer can be shorter than
    // AskXforms.
    for (const tag_t xform : AskXforms())
        if (const tag_t component = ComponentOf(xform)) out.push_back(component);
    return out;
}

void D::SetAdditionalReferences(tag_span components) {
    // Starts with all the present ways; each one taken up again is struck off, and the rest are
    // deleted at the end. With ways to A and B and a call for B and C, the way to B is kept, C
    // gets a new one and that to A goes.
    tag_list unused = AskXforms();
    std::vector<OM::Ref<XFORM>> ways;
    for (const tag_t component : components) {
        const auto old = std::ranges::find(unused, component, [this](tag_t xform) { return ComponentOf(xform); });
        const tag_t way = old != unused.end() ? *old : WayFrom(component);
        // Struck off at once, so one way is not handed out twice when a component is listed twice.
        std::erase(unused, way);
        if (CpdIsEnableStandaloneDfInWeld()) XFORM_convert_link_usage_type_for_xform(way, between_managed_parts);
        if (way) ways.push_back(OM::Ref<XFORM>::of(way));
    }
    set(m_xform, std::move(ways));
    // Logged only after m_xform holds the new list, so the datum no longer refers to what is to be
    // deleted.
    for (const tag_t way : unused) UPDATE_log_object_to_delete(way);

    // The next post-update names the new ones. It names none while the datum's own part is missing, so that one stays.
    if (const FEATURE_RECORD* f = Feature())
        if (const auto titles = AskConnectedPartTitles(f->ask_tag()); titles.size() > 1)
            WriteConnectedPartTitles(f->ask_tag(), std::span(titles).first(1));
}
int D::DeleteFeatParmsFMIUniqueData(FEATURE_RECORD&) {
    // The datum owns its ways to the further parts, so they go with it.
    for (const tag_t way : AskXforms()) UPDATE_log_object_to_delete(way);
    return 0;
}
void D::fixup_xfered_object(FEATURE_PARMS& source) {
    DatumBase::fixup_xfered_object(source);
    set(m_xform, decltype(m_xform){});
    // A transferred datum starts without picked geometry and without ways. The ways are only let
    // go here, not logged for deletion.
    if (SC_collector* picked = AskReference()) picked->Clear();
}

void D::LoadPartsOfDatum(bool additional_ones) const {
    LoadConnectedParts(Inputs());
    if (additional_ones) std::ranges::for_each(AskAdditionalReferences(), WELD_ensure_part_fully_loaded);
}
void D::AskExtractSourcesCascade(tag_list& sources) {
    if (const SC_collector* picked = AskReference())
        std::ranges::copy(picked->AskExtractSources(), std::back_inserter(sources));
}
void D::AskExtractXformsCascade(tag_list& xforms) {
    if (const SC_collector* picked = AskReference())
        std::ranges::copy(picked->AskAllXforms(), std::back_inserter(xforms));
}
bool D::AskSameComponent(tag_t object, tag_span others) {
    const tag_t component = others.empty() ? 0 : OCC_ask_part_occurrence(others[0]);
    // With no others, or when the first of them lies in no component, any object will do.
    return !component || component == OCC_ask_part_occurrence(object);
}

// ---- whether they are there ---------------------------------------------------------------------------------------

PartOccurrences D::AskComponents() const {
    const SC_collector* picked = AskReference();
    tag_list ways = AskXforms();
    // Its own way goes to the front, so its component leads the occurrences whenever it can be
    // resolved.
    if (const tag_t own = AskOwnXform()) ways.insert(ways.begin(), own);
    PartOccurrences out{{}, picked && picked->RefersToBrokenLink()};
    for (const tag_t way : ways)
        if (const tag_t component = ComponentOf(way))
            out.occurrences.push_back(component);
        else
            out.missing = true;
    // Without any way the datum lies on geometry of its own part, and it is missing only when
    // nothing is picked or the collector yields no entities.
    if (ways.empty()) out.missing = !picked || picked->AskEntities().empty();
    return out;
}
ConnectedParts D::AskConnectedParts() const {
    const PartOccurrences held = AskComponents();
    // One missing component is enough to withhold the whole list, including those that were found.
    if (held.missing) return {};
    ConnectedParts parts; // one that lies on a body of its own part names that first
    if (!AskOwnXform()) parts = EachAlone(WELD_ask_bodies_from_collectors(std::array{AskReference()}).bodies);
    for (const tag_t component : held.occurrences) parts.push_back({component});
    return parts;
}

D::Seed D::AskDatumCenterAndSeedFace(const FEATURE_RECORD* f) {
    const D* datum = parms_of<D>(f);
    if (!datum) return {};
    // The part must be loaded before the searches below can look at its faces; the further parts
    // are not needed for that.
    datum->LoadPartsOfDatum(false);
    const AXIS* axis = datum->GetDirectionAxis();
    if (!axis) return {};
    const Point3& centre = axis->GetOrigin();
    const SC_collector* picked = datum->AskReference();
    if (!picked) return {centre};
    const auto hit = datum->IsPin() ? FindFaceAroundOpening(*picked, centre, axis->GetDirection())
                                    : NearestSeed(picked->ask_tag(), centre);
    // The hit names the face within its part, and the transform leads to that face as the assembly
    // shows it. Without a hit the centre is still answered, with face 0.
    return {centre, hit ? ShownThrough(hit->xform, hit->face) : 0};
}

// ---- the finder ---------------------------------------------------------------------------------------------------

int D::GetConnectionFinderFeatureType(FEATURE_RECORD* f) {
    return IsDatumPin(f) ? Kind::datum_pin : IsDatumSurface(f) ? Kind::datum_surface : Kind::resistance_spot;
}
DIEDES_GENERIC_BODY_PARMS::Direction D::GetConnectionFinderWeldDirection() {
    const AXIS* axis = GetDirectionAxis();
    // The finder's weld direction is the reverse of the axis, although the tag is that of the axis
    // itself.
    return axis ? Direction{axis->ask_tag(), -axis->GetDirection()} : Direction{};
}
WeldFrame D::GetConnectionFinderWeldMatrix() { return {0, MTX3_init_z(GetConnectionFinderWeldDirection().direction)}; }

std::vector<bool> D::GetEdgeConversionMap() const { return IsPin() ? std::vector{true} : std::vector<bool>{}; }

// A pin stays in its hole as long as that is there. Else it takes the one in which it stands: any other may have a pin
// of its own, and the border of a plate is none.
tag_list D::GetEdgesFromFaces(tag_span faces) const {
    const SC_collector* own = GetBoundaryCurve();
    if (own && !AskComponents().missing)
        if (const tag_list edges = DIEDES_UTILS_OCC_convert_tags(own->AskKyEids()); !edges.empty()) return edges;
    if (faces.empty() || !faces[0]) return {};
    const tag_t face = DIEDES_UTILS_OCC_ask_occ_of_tag(faces[0]), use = GetPartOccOfWeldFeature(ask_tag());
    const Point3 shown = use ? OCC_transform_point(use, GetDatumCenter()) : GetDatumCenter();
    // The centre is taken from the datum's part to the assembly, if the datum is used in one, and
    // from there into the space of the face, where the rim is searched.
    const Point3 place = InSpaceOf(face, shown);
    const RimOfOpening rim = FindRimOfOpening(PX_ask_ptag_of_ky_eid(face), place);
    // The opening found must really surround the pin. For a round hole of radius 5, a pin 3 beside
    // its axis is accepted and one 7 beside it is refused.
    if (rim.edges.empty() || InOpening(place - rim.centre, rim.axis).beside > BV_range(rim.edges, rim.centre).distance)
        return {};
    tag_list edges;
    for (const BV_ENTITY_t edge : rim.edges) edges.push_back(OCC_establish_beside(face, pxlook(edge)));
    return edges;
}
std::optional<PlaceInOpening> D::AskPlaceInOpening(tag_t face, const Point3& shown) const {
    if (!IsPin()) return {};
    std::vector<CurveEvaluator> rim;
    for (const tag_t edge : GetEdgesFromFaces({&face, 1})) rim.emplace_back(edge);
    if (rim.empty()) return {};
    const Opening opening = FormOfOpening(rim, scale_of(face).tol());
    const Vector3 way = (shown - opening.centre) * PART_ask_bv_scale_factors(CONTEXT_ask_root_part()).to_kernel;
    return InOpening(way, opening.inward.value_or(Vector3{}));
}

bool D::HasLeftItsPart() const {
    const SC_collector* picked = AskReference();
    // One that was put into space names no part; an image takes the name with it from its source.
    if (!picked || picked->IsEmpty()) return !AskConnectedPartTitles(OM_ask_object_tag(Feature())).empty();
    const tag_list own = DIEDES_UTILS_OCC_convert_tags(picked->AskKyEids());
    // Past this line the picked geometry is there, so for a pin GetEdgesFromFaces answers with its
    // own edges and the test below concerns its own hole.
    if (own.empty() || AskComponents().missing) return true;
    const tag_t use = GetPartOccOfWeldFeature(ask_tag());
    const Point3 shown = use ? OCC_transform_point(use, GetDatumCenter()) : GetDatumCenter();
    if (const auto place = AskPlaceInOpening(own[0], shown)) return Utils::HasLeftItsOpening(*place);
    // Without an opening to judge by, as for a surface, the distance to the nearest picked face
    // decides. It is scaled to kernel units before it is compared, and finding nothing counts as
    // having left.
    const auto hit = FaceFinder(tag_span(own)).nearest(shown);
    return !hit || hit->distance * scale_of(own[0]).to_kernel > FindingTolerance() + fine;
}

tag_list D::UpdateFromConnectedFaceFinder(const FaceSets& found, bool) {
    const auto& own = IsPin() ? found.edges : found.faces;
    SC_collector* picked = AskReference();
    // When the finder has nothing for the datum's own place, the datum keeps its old geometry and
    // its further parts.
    if (!picked || own.empty() || own[0].empty()) return {};
    picked->ReplaceRules({IsPin() ? SC_edge_rule(own[0]) : SC_face_rule(own[0])});

    // The first face set of a surface is its own, while a pin has its own in the edges. Three face
    // sets thus mean two further parts for a surface and three for a pin.
    if (const auto others = std::span(found.faces).subspan(IsPin() ? 0 : 1); !others.empty()) {
        tag_list components;
        for (const tag_list& faces : others)
            if (const auto outside = faces.empty() ? std::nullopt : IP_is_object_not_in_work_context(faces[0]))
                components.push_back(*outside);
        // Called even when the list came out empty, which then removes the further parts that the
        // datum had.
        SetAdditionalReferences(components);
    }
    if (const FEATURE_RECORD* f = Feature()) UPDATE_log_object_to_update(f->ask_tag());
    return {};
}
} // namespace KYR::Weld
