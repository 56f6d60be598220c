// A fill builder is set up for new fills, from one fill or from a whole set, and checks what it is given.
#include "weld/kinds/fill/builder.h"
#include "host/geometry/given.h"
#include "host/part/entity_form.h"
#include "host/part/xform.h"
#include "weld/base/commit/steps.h"
#include "weld/base/feature/entities.h"
#include "weld/base/geometry/selections.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/fill/faults.h"
#include "weld/kinds/fill/feature.h"

OM_REGISTER_BUILDER(KYR::WeldJA::FillBuilder, 24)

namespace KYR::WeldJA {
using B = FillBuilder;
using Weld::Fill;

// A fill stands for itself, another feature for the fills among its members. An empty answer means
// that there is nothing here to edit.
static std::vector<FEATURE_RECORD*> fills_of(FEATURE_RECORD& f) {
    return Fill::IsWeldFill(&f) ? std::vector{&f} : Weld::SetMembers<Fill>(f);
}

// Without a feature the builder is set up for new fills. The collector, the sections and the strip
// list have to exist before the feature is read, since the reading fills them. The part's
// tolerance is set first, so that the one of an edited fill replaces it.
void B::set_up(FEATURE_RECORD* edited) {
    if (edited && (fills_of(*edited).empty() || !(Fill::IsWeldFill(edited) || FSET_frec_is_a_group(edited))))
        ERROR_raise(Fault::wrong_parameters, FREC_ask_displayed_name(*edited) + " is no fill");
    WELD_pref_populate_udo_data();

    m_placementFace = NewCollector(true);
    m_boundary = NewSection();
    m_innerBoundary = NewSection();
    m_fillStripList = NewList();
    m_distanceTolerance = scale_of(ask_part()).tol();
    if (edited) ConvertFrecToBuilderData(edited);
    m_characteristics = Keep(CharacteristicsBuilderFactory::Create(GetOwningPart(), Weld::Kind::fill,
                                                                   edited ? fills_of(*edited).front() : nullptr));
}
bool B::IsEditingFset() const { return FSET_frec_is_a_group(get_frec()); }

// One table serves both directions, reading a fill and writing a record, so a setting added here
// is carried both ways. Its return type is deduced, so it has to be defined above the methods that
// call it.
constexpr auto B::Settings() {
    using Record = Weld_Fill_s;
    return std::tuple(std::pair(&B::m_useSeedFace, &Record::use_seed_face),
                      std::pair(&B::m_widthAlong, &Record::width_along), std::pair(&B::m_width, &Record::width),
                      std::pair(&B::m_extrudeHeight, &Record::extrude_height),
                      std::pair(&B::m_distanceTolerance, &Record::distance_tol));
}
// What the fills of a set share is taken from the first one; strips and boundaries are gathered
// from all. Rules are put into the builder's own collector and sections, which leaves those of the
// fills alone.
void B::ConvertFrecToBuilderData(FEATURE_RECORD* edited) {
    const Features fills = fills_of(*edited);
    Weld::LoadConnectedParts(parms_of<Fill>(fills.front())->Inputs());
    const Weld_Fill_s first = parms_of<Fill>(fills.front())->Read();
    m_placementFace->ReplaceRules(first.placement->AskRules());
    if (first.inner_boundary) m_innerBoundary->ReplaceRules(first.inner_boundary->AskRules());
    SetOrientation(first.orientation);
    SetCorner1(first.corner1);
    SetCorner2(first.corner2);
    m_boundaryMethod = first.boundary ? BoundaryMethod::Curve : BoundaryMethod::Rectangle;
    m_subdivideRegion = first.strip.has_value();
    TakeSettings(Settings(), *this, first);
    m_extendDistance = PART_ask_units(ask_part()) == 1 ? -0.5 : -15;

    for (FEATURE_RECORD* fill : fills) {
        const Weld_Fill_s d = parms_of<Fill>(fill)->Read();
        // The strip remembers its fill, by which a commit gives the same fill back to it.
        if (d.strip) NewFillStrip(d.strip->center, d.strip->length)->SetFrec(fill);
        // Strips of one region each hold the same boundary, so only the first is read: three
        // strips give it once. Without strips each fill has its own loop, and three fills give
        // three.
        if (d.boundary && (!m_subdivideRegion || fill == fills.front()))
            for (const SC_rule& rule : d.boundary->AskRules()) m_boundary->AddRule(rule);
    }
}
// Either the boundary or the corners are set, never both. A null boundary is what marks a
// rectangle when the record is read again.
Weld_Fill_s B::ToRecord() const {
    Weld_Fill_s d(scale_of(ask_part()));
    d.placement = m_placementFace;
    GiveSettings(Settings(), *this, d);
    d.orientation = GetOrientation();
    d.inner_boundary = m_innerBoundary;
    if (m_boundaryMethod == BoundaryMethod::Curve)
        d.boundary = m_boundary;
    else
        d.corner1 = GetCorner1(), d.corner2 = GetCorner2();
    return d;
}

// Along most of its border, or square to most of it: the edges of a panel that is a little domed count as straight.
// They are asked, not the part's own axes, as these lie aslant on each panel that slopes both ways. None: it is round.
static std::optional<Vector3> side_of(const Weld::Seed& on, const Vector3& up) {
    const Matrix4 place = XFORM_ask_xform(on.xform);
    std::vector<Vector3> edges;
    for (const tag_t edge : weld_modl_ask_face_edges(on.face)) {
        const CurveEvaluator course(edge);
        const Vector3 way = course.ends().end - course.ends().start;
        // An edge counts as straight when its chord is over 98 hundredths of its length: 98.5 on a
        // course of 100 does, a half circle with about 64 does not, nor does a closed edge with 0.
        // The double cross product drops the part along up, so a sloping edge weighs by its length
        // as seen from above.
        if (length(way) > 0.98 * course.length()) edges.push_back(cross(up, cross(Math::apply(place, way), up)));
    }
    // Sums the edges that run along or square to a side. On a border of 300, 200, 250 and 150 with
    // a slanting edge of 71, each of the four scores 900 and the slanting one 71.
    const auto border_along = [&](const Vector3& side) {
        constexpr double aslant = 2 * degrees;
        double sum = 0;
        for (const Vector3& edge : edges)
            if (VEC3_is_parallel(edge, side, aslant) || VEC3_is_perpendicular(edge, side, aslant)) sum += length(edge);
        return sum;
    };
    const auto best = std::ranges::max_element(edges, {}, border_along);
    return best == edges.end() ? std::nullopt : std::optional(*best);
}
// The side becomes the Y axis and up the Z axis. Without a straight edge, the main axis most
// nearly square to up is taken, which cannot be parallel to it. For up along Z, both Y and X give
// 0, and Y wins as the earlier in the list.
void B::RiseAlong(const Vector3& direction) {
    const Vector3 up = Given::direction(direction);
    std::optional<Vector3> side;
    if (const auto on = SeedBetweenCorners()) side = side_of(*on, up);
    if (!side)
        side = std::ranges::min(std::array<Vector3, 3>{{{0, 0, 1}, {0, 1, 0}, {1, 0, 0}}}, {},
                                [&](const Vector3& axis) { return std::abs(dot(axis, up)); });
    SetOrientation(Weld::NewOrientation({}, MTX3_init_y_z(*side, up)));
}
std::optional<Weld::Seed> B::SeedBetweenCorners() const {
    if (!GetCorner1() || !GetCorner2()) return std::nullopt;
    return Weld::NearestSeed(m_placementFace.tag,
                             middle(Weld::PlaceOfCorner(GetCorner1()), Weld::PlaceOfCorner(GetCorner2())));
}
// The corners are checked first because the search below gives nothing in either case, and a
// missing corner has another message than missing faces.
void B::RiseFromFace() {
    if (!GetCorner1() || !GetCorner2()) ERROR_raise(Fault::no_fill_made);
    const auto below = SeedBetweenCorners();
    if (!below) ERROR_raise(Fault::no_placement_faces);
    RiseAlong(below->normal);
}
Weld::FillFrame B::GetFrame() const { return Weld::FrameOfFill(GetOrientation(), m_widthAlong); }
std::vector<FillStripBuilder*> B::Strips() const { return m_fillStripList->AskObjectsOf<FillStripBuilder>(); }
FillStripBuilder* B::NewFillStrip(const Point3& center, double length) {
    FillStripBuilder* strip = Keep(OM::Factory<FillStripBuilder>::Create(*this, center, length));
    m_fillStripList->Add(strip->ask_tag());
    return strip;
}
void B::DeleteFillStrip(FillStripBuilder* strip) { OM::destroy(strip); }

// Answers the code of the first fault found, or 0.
int B::validate_nothrow() {
    if (const int code = Weld::CheckTolerance(m_distanceTolerance)) return code;
    const tag_list faces = FILLWELD_ask_collector_faces(m_placementFace.tag).faces;
    if (faces.empty()) return Fault::no_placement_faces;
    const auto picked = m_boundary->AskEntities();
    const auto points =
        std::ranges::count_if(picked, [](const SC_entity& e) { return es0017(e.entity) == EntityForm::point; });
    // A boundary is made either of points alone or of curves alone: one point among three picks is
    // refused, three of three are accepted.
    if (points && points != std::ssize(picked)) return Fault::points_among_curves;
    // The inner boundary serves to blend faces of different bodies, so it needs at least two of
    // them.
    if (!m_innerBoundary->IsEmpty() && FILLWELD_ask_source_bodies_of_faces(faces).size() < 2)
        return Fault::inner_boundary_on_one_body;
    return 0;
}
} // namespace KYR::WeldJA
