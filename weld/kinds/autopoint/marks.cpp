// Makes the point mark of a location, or moves an old one there.
#include "weld/kinds/autopoint/marks.h"
#include "host/feature/module_root.h"
#include "host/feature/smart.h"
#include "host/part/in_part.h"
#include "weld/base/commit/design_creation.h"
#include "weld/base/commit/steps.h"
#include "weld/base/geometry/face_queries.h"
#include "weld/base/plates/opposing_face.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/sheet/strip.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/mark/membership.h"
#include "weld/kinds/mark/orientation.h"
#include "weld/kinds/mark/point_mark.h"
#include "weld/kinds/point/queries.h"

namespace KYR::Weld {
namespace {
// Only points that lie straight above or below the face go there.
void PullPointsOntoFace(std::vector<Point3>& points, tag_t face, double tol) {
    constexpr double straight_within = 11; // degrees
    // The finder may give no hit, and such a point stays as it is. So does one that is no more
    // than 2.5 tolerances off, as it counts as lying on the face already. With a tolerance of
    // 0.01, a point 0.02 off is left alone and one 0.03 off is moved, if its direction fits.
    for (Point3& p : points)
        if (const auto on = FILLWELD_range_array_occurrences(p, {&face, 1});
            on && on->distance > 2.5 * tol && DFM_abs_angle_between_vecs(p - on->point, on->normal) < straight_within)
            p = on->point;
}

// One face of each sheet, from the side on which the weld is set.
std::vector<tag_list> faces_at(const Region& region, const EasySpotPoint& point) {
    std::vector<tag_list> sheets;
    for (const tag_list& set : region.faces) {
        // An empty set leaves no entry, so the result can be shorter than the region's list of
        // sets. The caller reads the first entry for a reversed stack and needs at least one set
        // with faces.
        if (set.empty()) continue;
        // A set of one face needs no search. With more of them a search that finds nothing makes
        // value() throw, which ends the whole run through the catch in CreateWeldPointFeatures.
        tag_t face = set.size() == 1 ? set[0] : FILLWELD_range_array_occurrences(point.vertex, set).value().entity;
        // Seen from the other side of the stack, a sheet shows its opposite face. That is sought
        // on the same body, and where there is none the face found first is kept.
        if (point.reverse_stack)
            if (const auto other = WELD_ADV_FindOpposingFace(InWorkPart(point.vertex), face, InWorkPart(point.normal),
                                                             std::array{ES_solid_ask_body(face)}))
                face = other->face;
        sheets.push_back({face});
    }
    // Keeps the first entry on the side from which the weld is set; the guides are pulled onto
    // that one.
    if (point.reverse_stack) std::ranges::reverse(sheets);
    return sheets;
}

// The middles of the edges on either side of the flange.
void take_guides(OverlapSheet& sheet, double to_part) {
    // Without two sides the loop does not run and the guides stay empty, so the next run tries
    // again. Edges are sampled in metres and stored in units of the part.
    const auto sides = Strip::SidesOf(sheet.sheet, 5 * fine);
    for (std::size_t side = 0; sides && side < 2; ++side)
        for (const BV_ENTITY_t edge : sides->edges[side])
            sheet.guides[side].push_back(DIE_ADD_interior_sample_bv_edge(edge, 1).at(0) * to_part);
}

// Components may have been moved or removed since the search.
void check_places(const Region& region, const PlacementRules& rules) {
    for (int set = 0; set < region.AskNumberFaceSets(); ++set) {
        // Raised before a finder is built on faces that are gone.
        if (!std::ranges::all_of(region.faces[set], OM::find)) ERROR_raise(Fault::off_its_faces);
        const FaceFinder faces{tag_span(region.faces[set])};
        // Points lie on the first set, hence its narrow limit. The other sets lie deeper in the
        // stack and may be as far off as four sheets are thick. Unchecked sheets and points are
        // tested too.
        for (const OverlapSheet& sheet : region.Sheets())
            for (const EasySpotPoint& p : sheet.Points())
                if (!faces.nearest(p.vertex, set ? rules.Depth(4) : 5 * rules.Tolerance()))
                    ERROR_raise(Fault::off_its_faces);
    }
}

void connect(PointMarkPoint& mark, const std::vector<tag_list>& sheets) {
    // Without xforms the mark keeps its setting for the check of connected parts. The cached faces
    // are written in both cases.
    if (const tag_list xforms = XformsOfFaceSets(sheets); !xforms.empty()) {
        mark.SetXforms(xforms);
        mark.SetCheckConnectedParts(false);
    }
    CacheFaceSets(mark.OwnCachedFaces(), sheets);
}

// A mark that is moved forgets what it has followed, and whatever the user has approved of it.
void release(FEATURE_RECORD& f, PointMarkPoint& mark) {
    // Has to run before Place, Describe and connect, so that they write the new state onto a mark
    // without its former ties.
    TakeFromMaster(f);
    mark.SetSheetFrec(nullptr);
    mark.SetOwnPlane(0);
    mark.SetOwnTranslateCsys(0);
    mark.SetOwnYdir(0);
    mark.SetOwnConstructionMethod({});
    mark.SetOwnUIAssociativity(false);
    mark.SetProjectionDirectionOption(MarkProjection::none);
    ForgetConnectedParts(f.ask_tag());
    if (ChecksumInfo* info = mark.GetChecksumInfo()) info->Reset();
}
} // namespace

// The builder is made once, for the type of new marks, and lives as long as this object, whose
// destructor destroys it. Copying is deleted, so that this happens once.
MarkMaker::MarkMaker(const MarkChoices& choices, const PlacementRules& rules, const WeldJA::OfferedTypes& types)
    : m_choices(choices), m_rules(rules), m_types(types),
      m_definitions(ReadCharacteristics(AskCharxType(choices.type)).list),
      m_characteristics(*WeldJA::CharacteristicsBuilderFactory::Create(nullptr, AskCharxType(choices.type))) {}
MarkMaker::~MarkMaker() { m_characteristics.Destroy(); }

void MarkMaker::CreateWeldPointFeatures(Region& region) {
    if (region.checked) {
        // Holds for this block alone: the places are compared in the root part, and the marks are
        // made after it has ended.
        const InPartOf assembly(PART_ask(CONTEXT_ask_root_part()));
        check_places(region, m_rules);
    }
    try {
        for (OverlapSheet& sheet : region.Sheets()) {
            if (region.checked && sheet.checked && !sheet.Points().empty() && sheet.guides[0].empty())
                take_guides(sheet, m_rules.scale.to_part);
            // A tag counts as a weld while its object can still be found. A second run therefore
            // makes no doubles, but does replace marks that were deleted or rolled back.
            for (int p = 0; region.checked && sheet.checked && p < std::ssize(sheet.Points()); ++p)
                if (EasySpotPoint& point = sheet.Points()[p]; point.checked && !OM::find(point.feature))
                    point.feature = CreateOneFeature(region, sheet, p).ask_tag();
        }
    } catch (...) {
        m_identifiers = {}; // the numbers that it has given out are free again
        throw;
    }
}

FEATURE_RECORD& MarkMaker::CreateOneFeature(const Region& region, const OverlapSheet& sheet, int p) {
    const EasySpotPoint& point = sheet.Points()[p];
    FEATURE_RECORD* f = point.GetMappingFeature();
    const bool is_new = !f;
    // Declared before the creation and so destroyed after it; the context comes back last, also
    // when something is raised.
    const Part::Context::CoreContextStateSaver context;
    CpdCreation creation(std::array{region.AskFaceSetParentBody(0)}, 0);
    if (is_new)
        creation.EnterDesignFeature(KindOfPointType(m_choices.type));
    else
        WorkInPartOf(f->ask_tag());

    PointMarkPoint& mark = is_new ? *OM::Factory<PointMarkPoint>::Create() : *parms_of<PointMarkPoint>(f);
    if (is_new)
        mark.SetWeldType(m_choices.type);
    else
        release(*f, mark);
    // Needs the work part chosen above, since faces_at and Place convert with InWorkPart. Describe
    // also needs the weld type, which a new mark has got by now.
    const std::vector<tag_list> sheets = faces_at(region, point);
    Place(mark, point);
    Describe(mark, sheet, p, region.AskNumberFaceSets());
    connect(mark, sheets);
    for (const int side : {0, 1}) {
        // A copy, because the sheet's guides serve its other points too. It is pulled onto the
        // face before it is converted, while it is still in the coordinates of the region.
        std::vector<Point3> guide = sheet.guides[side];
        if (point.reverse_stack) PullPointsOntoFace(guide, sheets[0][0], m_rules.Tolerance());
        for (Point3& middle : guide) middle = InWorkPart(middle);
        if (!guide.empty()) mark.SaveGuideMidPts(side, guide);
    }

    // The record has to exist before the attributes, which are set on its tag. A moved mark skips
    // that step and is given no new name.
    if (is_new) {
        mark.SetShowSolids(m_choices.show_solids || mark.GetOutputDisplay() != 0);
        mark.SetReorganizeFlag(true);
        f = &FREC_create(mark);
        if (const int code = mark.appl_post_update(*f)) ERROR_raise(code);
        AssignCharxAttributes(*f, mark);
    } else {
        FREC_rebuild(*f);
        UPDATE_log_object_to_update(f->ask_tag());
        // For a moved mark the choice can take solids away but does not bring them back.
        if (!m_choices.show_solids) mark.ShowSolids(false);
        ShowMark(*f, {}, m_choices.display);
    }
    if (m_rules.site.count) // its row can be laid anew by this
        Attr::SetUserAttribute(f->ask_tag(), "Largest Spacing", m_rules.most_spacing,
                               UNIT_get_default_unit_type(CONTEXT_ask_root_part()));
    ModuleRoot::AddWorkingFeatures({&f, 1}, is_new ? ModuleRoot::Status::newly_created : ModuleRoot::Status::modified);
    // The creation ends on return and the saved context is restored, so the update cannot wait for
    // the caller.
    if (creation) Update({&f, 1}); // while its part is the work part
    return *f;
}

void MarkMaker::Place(PointMarkPoint& mark, const EasySpotPoint& point) const {
    const auto [origin, found] = point.ConstructInputCsysVectors();
    Point3 at = InWorkPart(origin);
    if (const tag_t old = mark.GetPoint()) {
        const Point3 was = ES_ask_coordinates_of_point(old);
        // A shift within the tolerance, in units of the mark's own part, is taken as none. With a
        // tolerance of 0.01 a mark 0.004 away keeps its exact coordinates, and one 0.02 away goes
        // to the new place.
        if (distance(was, at) <= m_rules.InUnitsOf(mark.ask_part()).reuse_tolerance) at = was;
        POINT_set_three_scalars(old, at);
    }
    const tag_t reference = ES_create_point_condemned(at);
    WELD_put_objs_in_const_layer2({&reference, 1});
    mark.SetReference(reference);

    Matrix3 axes = MTX3_init_y_z(InWorkPart(found.y), InWorkPart(found.z));
    // Y and Z must span a plane, so a chosen axis parallel to Z is passed over and the one found
    // along the flange stays. Both are compared as the assembly shows them, before conversion.
    if (m_choices.y_axis &&
        !VEC3_is_parallel(*m_choices.y_axis, found.z, std::sin(TOLER_ask_angular_tol() * degrees))) {
        axes = MTX3_init_y_z(InWorkPart(*m_choices.y_axis), m_choices.turned_over ? -axes.z : axes.z);
        mark.SetFixedMatrix(axes);
    }
    mark.PutInputCsys(at, axes);
}

// As if it stood in a row along the flange, which the user can lay out anew from these values.
void MarkMaker::Describe(PointMarkPoint& mark, const OverlapSheet& sheet, int p, int sheets) const {
    constexpr int by_number = 1, algorithm = 4;
    const EasySpotPoint& point = sheet.Points()[p];
    const bool is_alone = sheet.Points().size() == 1;
    const PART_scale here = scale_of(PartAtWork());
    // From units of the rules by way of metres to those of the work part. With rules in
    // millimetres and a part in inches, 50.8 becomes 0.0508 and then 2.
    const double scale = m_rules.scale.to_kernel * here.to_part;
    mark.set_distance_tol(here.tol());
    mark.set_algorithm_version(algorithm);
    mark.SetCustomTypeName(WeldJA::CustomNameOf(m_types, mark.GetWeldType()));
    mark.SetOutputDisplay(WeldJA::OfferedType(m_types, mark.GetWeldType()).GetOutputDisplay());
    mark.SetAssociativity(false);
    mark.SetReverseDirection(m_choices.turned_over);
    mark.SetNumberConnectedParts(sheets);
    mark.SetWeldIndex(p);
    mark.SetSpacingOption(by_number);
    // A single point has no row to give its spacing. It is described as half way along the guide,
    // with no end distance and the least spacing allowed.
    mark.SetPointPosition(is_alone ? PointPosition::moved_along_guide : PointPosition::none);
    if (is_alone) mark.SetPercentArcLength(0.5);
    // An expression that a moved mark already has is kept, with its value.
    if (!mark.GetAngle()) mark.SetAngle(EXP_create_sys_exp_with_units_all_errors("0", Unit::angle));
    mark.SetOffsetDistance(0);
    mark.SetStartDistance(point.start_distance * scale);
    mark.SetEndDistance(is_alone ? 0 : m_rules.end_distance * scale);
    mark.SetSpacingDistance((is_alone ? m_rules.least_spacing : point.spacing) * scale);
}

void MarkMaker::AssignCharxAttributes(FEATURE_RECORD& f, PointMarkPoint& mark) {
    m_characteristics.ApplyAttributes({f.ask_tag()});
    AssignNameAttributes(f, m_identifiers);
    // The usual looks depend on the number of sheets, which Describe must have set before.
    const MarkLooks usual = WeldJA::OfferedType(m_types, mark.GetWeldType()).LooksFor(mark.GetNumberConnectedParts());
    MarkLooks looks = LooksByCharacteristics(f, m_definitions, usual);
    if (!IsColour(looks.point_colour)) looks.point_colour = WELD_ask_pref_non_assoc_color();
    ShowMark(f, looks, m_choices.display);
}
} // namespace KYR::Weld
