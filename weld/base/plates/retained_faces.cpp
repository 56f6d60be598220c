// The face sets of a weld point that has lost its faces. It still names its parts; a line through it meets their
// plates.
#include "host/geometry/tolerance.h"
#include "host/geometry/within.h"
#include "host/kernel/topology.h"
#include "host/part/body.h"
#include "host/part/xform.h"
#include "host/system/text.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/face_sets.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/plates/weld_queries.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/traits.h"
#include <algorithm>
#include <ranges>

namespace KYR::Weld {
namespace {
using Status = WELD_ADV_status;
using Titles = std::vector<std::optional<std::string>>;
namespace Code = WELD_ADV_code;

void mark(WELD_ADV_OBJECT_s& o, Status status, int code) {
    o.status = status;
    o.code = code;
}

class Matching {
  public:
    Matching(WELD_ADV_POINT_s& point, Titles titles, const PlateSearch& plates, PartNumbers& numbers)
        : m_point(point), m_titles(std::move(titles)), m_plates(plates), m_numbers(numbers) {}
    void Run();

  private:
    WELD_ADV_OBJECT_s& Face(std::size_t i) { return m_point.face_sets[i][0].object; }
    bool MatchTitles();
    bool Names(const std::optional<std::string>& title, tag_t component) const;
    std::optional<Vector3> Axis() const;
    std::optional<Vector3> ChosenAxis() const;
    std::optional<PlateHit> TakeSheetRoundOpening(std::size_t i);
    void TakeSheetOfOwnEdges();
    bool StandBeside(const PlateHit& nearest, const PlateSearch::Components& named) const;
    bool LooksAway(const Vector3& normal, const Vector3& axis) const;
    bool LooksPast(const PlateHit&) const;
    bool NamesPartsOfOriginal() const;
    void FireLine(tag_t face, const PlateSearch::Components&);
    bool MeetsAll(const std::vector<PlateHit>&) const;
    void FollowPile(const PlateSearch::Components& named);
    bool IsTaken(tag_t face) const;
    void Attach(std::size_t i, bool any_part);
    void AttachInAnyPart(std::size_t i);
    void PreferFaceAlongAxis(std::size_t i, tag_t anchor);
    std::optional<PlateHit> NearestFaceOf(const PlateSearch::Components& named) const;
    std::optional<PlateHit> FindAnchor(PlateSearch::Components& searched);
    void TakeFaces(const PlateHit& anchor, const PlateSearch::Components& searched);
    bool TakeFacesOfFastener();

    bool StandsInOpening() const { return Is(m_point.feature_type, Trait::in_opening); }
    bool LiesRoundAxis() const { return Is(m_point.feature_type, Trait::in_opening | Trait::round_axis); }

    WELD_ADV_POINT_s& m_point;
    const Titles m_titles;
    const PlateSearch& m_plates;
    PartNumbers& m_numbers;
    std::vector<PlateHit> m_hits;
};

// Whether all parts that the weld names are in the assembly, wherever that may be.
bool Matching::MatchTitles() {
    for (std::size_t i = 0; i < m_titles.size(); ++i) {
        const auto& title = m_titles[i];
        if (!title) {
            mark(Face(i), Status::warning, Code::no_title);
        } else if (title->empty() && !Join::IsSinglePart()) {
            mark(Face(i), Status::warning, Code::no_part_number);
        } else {
            Face(i).expected_title = *title;
            if (!m_numbers.IsInAssembly(*title)) mark(Face(i), Status::warning, Code::other_part);
        }
    }
    return std::ranges::none_of(m_point.face_sets, [](const WELD_ADV_face_set& set) { return set[0].object.code; });
}
bool Matching::Names(const std::optional<std::string>& title, tag_t component) const {
    return STR_compare_i(*title, m_numbers.Of(component).value_or("")) == 0;
}

// The parts that it names end beside the weld, while another plate lies at it: a spot mirrored near the mirror plane
// still names the parts of its original.
bool Matching::StandBeside(const PlateHit& nearest, const PlateSearch::Components& named) const {
    if (IsWithinFindingTolerance(nearest) || LiesRoundAxis()) return false;
    const auto at_weld = m_plates.NearestFace(m_point.position);
    return at_weld && IsWithinFindingTolerance(*at_weld) &&
           m_plates.FacesInLine(m_point.position, at_weld->face, named).empty();
}

// Which way a datum looks tells its face from all others; what else lies at an axis may look either way.
bool Matching::LooksAway(const Vector3& normal, const Vector3& axis) const {
    return Is(m_point.feature_type, Trait::locator) && !StandsInOpening() && dot(normal, axis) < 0;
}
// A datum whose sheet has moved or become longer may lie within that, close to another side of it.
bool Matching::LooksPast(const PlateHit& hit) const {
    const auto axis = LiesRoundAxis() ? Axis() : std::nullopt;
    if (!axis || (VEC3_is_parallel(hit.normal, *axis, std::sin(45 * degrees)) && !LooksAway(hit.normal, *axis)))
        return false;
    const auto* weld = parms_of<WeldParms>(WeldOf(m_point.object.tag));
    return !weld || std::ranges::none_of(weld->Inputs().faces, [&](const SC_collector* picked) {
        return picked && std::ranges::count(DIEDES_UTILS_OCC_convert_tags(picked->AskKyEids()), hit.face);
    }); // one whose axis was turned lies well on its own face
}

// A copy that has never lain on plates of its own: nobody has said that these have the same numbers.
bool Matching::NamesPartsOfOriginal() const {
    const auto* weld = parms_of<WeldParms>(WeldOf(m_point.object.tag));
    return weld && weld->IsMirrored() && weld->AskConnectedParts().empty();
}

void Matching::FireLine(tag_t face, const PlateSearch::Components& components) {
    m_hits = m_plates.FacesInLine(m_point.position, face, components);
}
bool Matching::MeetsAll(const std::vector<PlateHit>& hits) const { // the parts that are named
    return std::ranges::all_of(m_titles, [&](const auto& title) {
        return std::ranges::any_of(hits, [&](const PlateHit& hit) { return Names(title, hit.component); });
    });
}
// A tube and a strap on it have moved on together, and another wall of the tube lies nearer to the weld now. The line
// leads through the place where they meet, from the side that the weld looks out of.
void Matching::FollowPile(const PlateSearch::Components& named) {
    const auto axis = Axis();
    for (const auto& title : m_titles) {
        const auto near = m_plates.NearestFace(m_point.position, [&](tag_t c) { return Names(title, c); });
        if (!near) continue;
        const std::vector<PlateHit> met = m_plates.FacesInLine(near->point, near->face, named);
        if (!MeetsAll(met)) continue;
        m_hits = met;
        for (const PlateHit& hit : met) {
            const auto side = m_plates.NearestFace(hit.point, named, axis);
            if (!axis || dot(side->normal, *axis) < std::cos(45 * degrees)) continue;
            if (auto hits = m_plates.FacesInLine(side->point, side->face, named); MeetsAll(hits)) {
                m_hits = std::move(hits);
                return;
            }
        }
        return;
    }
}
bool Matching::IsTaken(tag_t face) const {
    return std::ranges::any_of(m_point.face_sets, [face](const auto& set) { return set[0].object.tag == face; });
}

// A body gives a second face only where it is folded over, and so is passed once more from the same side.
void Matching::Attach(std::size_t i, bool any_part) {
    for (const PlateHit& hit : m_hits) {
        if (IsTaken(hit.face)) continue;
        const auto& number = m_numbers.Of(hit.component);
        if (!any_part && !(number && STR_compare_i(*m_titles[i], *number) == 0)) continue;
        const auto is_used = [&](const PlateHit& h) { return h.body == hit.body && IsTaken(h.face); };
        const auto is_used_alike = [&](const PlateHit& h) { return is_used(h) && dot(h.normal, hit.normal) >= 1e-10; };
        if (std::ranges::any_of(m_hits, is_used) && std::ranges::none_of(m_hits, is_used_alike)) continue;
        Face(i).tag = hit.face;
        Face(i).found_title = number.value_or("");
        m_point.projection_points[i] = hit.point;
        return;
    }
}
void Matching::AttachInAnyPart(std::size_t i) {
    Attach(i, true);
    WELD_ADV_OBJECT_s& o = Face(i);
    const std::string_view expected = STR_trim(o.expected_title);
    if (!o.code && (expected.empty() || expected != STR_trim(o.found_title)))
        mark(o, Status::warning, Code::other_part);
}

std::optional<Vector3> Matching::Axis() const {
    const auto along = GetWeldDirection(OM::find_as<FEATURE_RECORD>(m_point.feature));
    return along ? std::optional(Math::apply(PlaceOfWeld(m_point.object.context), along->direction)) : std::nullopt;
}

// Nothing for a weld that nobody has turned.
std::optional<Vector3> Matching::ChosenAxis() const {
    const auto matrix = GetWeldMatrix(OM::find_as<FEATURE_RECORD>(m_point.feature));
    return matrix && !matrix->is_default ? Axis() : std::nullopt;
}

// The face, those beside it, and those across a wall: the other side of the sheet.
static BV_list sheet_round(BV_ENTITY_t face) {
    BV_list faces{face};
    const auto add_neighbours = [&] {
        for (const BV_ENTITY_t known : BV_list(faces))
            for (const BV_ENTITY_t f : BVP_FACE_FindAllAdjacentFaces(known))
                if (!std::ranges::count(faces, f)) faces.push_back(f);
    };
    add_neighbours();
    add_neighbours();
    return faces;
}

// The centre of a hole is nearest to the hole's wall. It is the face round the hole that is meant, which leans where
// the sheet is bent; in a thin one both are about as near, and it is the one that the weld looks out of.
void Matching::PreferFaceAlongAxis(std::size_t i, tag_t anchor) {
    const tag_t reference = Face(i).tag ? Face(i).tag : anchor;
    const auto axis = Axis();
    if (!axis) return;
    const PART_scale scale = scale_of(reference);
    const double same = scale.tol(), tolerance = std::max(FindingTolerance() * scale.to_part, same);
    const double steepest = StandsInOpening() ? 45 : TOLER_ask_angular_tol();
    double least = 1e10;
    for (const BV_ENTITY_t f : sheet_round(PX_ask_ptag_of_ky_eid(reference))) {
        const tag_t face = OCC_establish_beside(reference, pxlook(f));
        const auto hit = FaceFinder(tag_span(&face, 1)).nearest(m_point.centre);
        if (!hit || !VEC3_is_parallel(hit->normal, *axis, std::sin(steepest * degrees))) continue;
        if (LooksAway(hit->normal, *axis)) continue;
        const double away = hit->distance + (dot(hit->normal, *axis) < 0 ? 2 * same : 0);
        if (away >= least - same) continue;
        least = away;
        Face(i).tag = face;
        const bool near = hit->distance < tolerance + 1e-10;
        mark(Face(i), near ? Status::established : Status::warning, near ? 0 : Code::too_far);
    }
}

// A line through a hole passes the sheet round it, and the parts behind may be nearer to its middle. The first part
// that is named has the hole; others may have it, too.
std::optional<PlateHit> Matching::TakeSheetRoundOpening(std::size_t i) {
    const auto axis = Axis();
    if (!axis) return std::nullopt;
    const bool is_known = !Face(i).code;
    const auto may_be_it = [&](tag_t component) { // a part may be there twice
        const auto has_face = [&](const WELD_ADV_face_set& set) {
            return set[0].object.tag && PartOrComponentOf(set[0].object.tag) == component;
        };
        return (!is_known || Names(m_titles[i], component)) && std::ranges::none_of(m_point.face_sets, has_face);
    };
    const auto sheet = m_plates.SheetRoundLine(m_point.position, *axis, may_be_it);
    if (!sheet) return sheet;
    Face(i).tag = sheet->face;
    m_point.projection_points[i] = sheet->point;
    if (!IsWithinFindingTolerance(*sheet)) mark(Face(i), Status::warning, Code::too_far);
    PreferFaceAlongAxis(i, sheet->face);
    if (!is_known) {
        mark(Face(i), Status::warning, Code::other_part);
        Face(i).found_title = m_numbers.Of(sheet->component).value_or("");
    }
    return sheet;
}

// The rim of a wide opening is out of the search's reach. A weld that has its edges still knows the sheet round them.
void Matching::TakeSheetOfOwnEdges() {
    const auto* weld = parms_of<WeldParms>(WeldOf(m_point.object.tag));
    const auto axis = Axis();
    const tag_list edges = weld && axis ? weld->GetEdgesFromFaces({}) : tag_list{};
    if (edges.empty()) return;
    for (const BV_ENTITY_t f : BV_EDGE_ask_faces(PX_ask_ptag_of_ky_eid(edges[0]))) {
        const tag_t face = OCC_establish_beside(edges[0], pxlook(f));
        const auto hit = FaceFinder(tag_span(&face, 1)).nearest(m_point.centre);
        if (!hit || !VEC3_is_parallel(hit->normal, *axis, std::sin(45 * degrees))) continue;
        const auto place = weld->AskPlaceInOpening(face, m_point.position);
        if (!place || Utils::HasLeftItsOpening(*place)) return;
        Face(0).tag = face;
        if (m_titles[0] && Names(m_titles[0], PartOrComponentOf(face))) mark(Face(0), Status::established, 0);
        return;
    }
}

// Between two sheets both are as near: then the first one that the weld names has it, whatever the order of the parts.
std::optional<PlateHit> Matching::NearestFaceOf(const PlateSearch::Components& named) const {
    const auto nearest = m_plates.NearestFace(m_point.position, named, ChosenAxis());
    const auto first = m_plates.NearestFace(
        m_point.position, [this](tag_t component) { return Names(m_titles[0], component); }, ChosenAxis());
    const auto is_as_near = [&] {
        return first->distance <= nearest->distance + scale_of(first->face).tol() &&
               std::abs(dot(first->normal, nearest->normal)) > std::cos(45 * degrees);
    };
    return first && is_as_near() ? first : nearest;
}

// The plate from which a line leads to the others. `searched` becomes the parts among which they are.
std::optional<PlateHit> Matching::FindAnchor(PlateSearch::Components& searched) {
    const bool all_are_known = MatchTitles();
    std::optional<PlateHit> anchor;
    if (StandsInOpening()) anchor = TakeSheetRoundOpening(0);
    if (all_are_known) {
        const auto is_named = [this](tag_t component) {
            return std::ranges::any_of(m_titles, [&](const auto& title) { return Names(title, component); });
        };
        if (!anchor) anchor = NearestFaceOf(is_named);
        if (anchor && StandBeside(*anchor, is_named)) anchor.reset();
        if (anchor)
            searched = is_named;
        else {
            for (std::size_t i = 0; i < m_titles.size(); ++i) mark(Face(i), Status::warning, Code::other_part);
            if (StandsInOpening()) anchor = TakeSheetRoundOpening(0); // now of any part
        }
    }
    return anchor ? anchor : m_plates.NearestFace(m_point.position, {}, ChosenAxis());
}

void Matching::TakeFaces(const PlateHit& anchor, const PlateSearch::Components& searched) {
    const auto sets = std::views::iota(std::size_t{}, m_titles.size());
    const auto is_open = [this](std::size_t i) { return !Face(i).tag; };
    const bool in_opening = !is_open(0);
    const tag_t across = in_opening ? Face(0).tag : anchor.face;
    // Each part that is named gets its own plate first, so that no other takes it away.
    FireLine(across, searched);
    if (searched && !LiesRoundAxis() && !IsWithinFindingTolerance(anchor) && !MeetsAll(m_hits)) FollowPile(searched);
    for (const std::size_t i : sets)
        if (is_open(i) && !Face(i).code) Attach(i, false);
    for (const std::size_t i : sets)
        if (in_opening && is_open(i) && !Face(i).code) TakeSheetRoundOpening(i);
    if (searched && std::ranges::any_of(sets, is_open)) FireLine(across, {});
    for (const std::size_t i : sets)
        if (is_open(i)) AttachInAnyPart(i);

    if (in_opening || (IsWithinFindingTolerance(anchor) && !LooksPast(anchor))) return;
    if (Face(0).tag == anchor.face) mark(Face(0), Status::error, Code::too_far);
    if (LiesRoundAxis()) PreferFaceAlongAxis(0, anchor.face);
}

static bool touch(tag_t face, tag_t other) {
    const auto a = BoxInAssembly(face), b = BoxInAssembly(other);
    if (!a || !b || FACETOPS_ask_are_boxes_disjoint_3d(FACETOPS_increase_box_3d(*a, fine), *b)) return false;
    const PART_scale scale = scale_of(face);
    return MIN_is_within(face, other, scale.tol() * scale.to_kernel);
}
static bool touches_another(const PlateHit& face, const std::vector<PlateHit>& others) {
    return std::ranges::any_of(others, [&](const PlateHit& across) {
        return dot(face.normal, across.normal) < 0 && touch(face.face, across.face);
    });
}
// A nut or stud goes with its parts, however far they have moved since. Its foot and the sheet lie on each other, and
// one that names its sheet alone looks out of that.
bool Matching::TakeFacesOfFastener() {
    const auto axis = Axis();
    auto* weld = parms_of<DIEDES_GENERIC_BODY_PARMS>(WeldOf(m_point.object.tag));
    if (!axis || !weld || !Is(KindOf(m_point.object.tag), Trait::fastener) || !MatchTitles()) return false;
    std::vector<std::vector<PlateHit>> plates; // their faces across the axis, the nearest first
    const auto runs_along = [&](const PlateHit& hit) {
        return !VEC3_is_parallel(hit.normal, *axis, std::sin(45 * degrees));
    };
    tag_list open = weld->AskPartOccurrences().occurrences;
    for (const auto& title : m_titles) {
        const auto component = std::ranges::find_if(open, [&](tag_t t) { return Names(title, t); });
        if (component == open.end()) return false;
        std::vector<PlateHit>& faces = plates.emplace_back(m_plates.FacesOf(*component, m_point.centre));
        std::erase_if(faces, runs_along);
        if (faces.empty()) return false;
        std::ranges::stable_sort(faces, {}, &PlateHit::distance);
        open.erase(component);
    }
    for (std::size_t i = 0; i < plates.size(); ++i) {
        const auto lies_on_another = [&](const PlateHit& face) {
            return std::ranges::any_of(
                plates, [&](const auto& others) { return &others != &plates[i] && touches_another(face, others); });
        };
        const auto looks_out = [&](const PlateHit& face) { return dot(face.normal, *axis) > 0; };
        auto found = std::ranges::find_if(plates[i], lies_on_another);
        if (found == plates[i].end()) found = std::ranges::find_if(plates[i], looks_out);
        if (found == plates[i].end()) found = plates[i].begin();
        Face(i).tag = found->face;
        Face(i).found_title = Face(i).expected_title;
        m_point.projection_points[i] = found->point;
    }
    return true;
}

void Matching::Run() {
    m_point.face_sets.assign(m_titles.size(), WELD_ADV_face_set(1));
    m_point.projection_points.assign(m_titles.size(), {});
    if (TakeFacesOfFastener()) return;
    PlateSearch::Components searched;
    const auto anchor = FindAnchor(searched);
    if (anchor) TakeFaces(*anchor, searched);
    if (!anchor && StandsInOpening()) TakeSheetOfOwnEdges();
    for (std::size_t i = 0; i < m_titles.size(); ++i)
        if (!Face(i).tag)
            mark(Face(i), Status::error, Code::no_face);
        else if (Face(i).code == Code::other_part && NamesPartsOfOriginal())
            mark(Face(i), Status::established, 0);
}
} // namespace

void FindFacesByTitles(WELD_ADV_POINT_s& point, const PlateSearch& plates, PartNumbers& numbers) {
    Titles titles = WELD_read_all_conn_parts_attrib(point.object.tag);
    if (titles.empty()) return mark(point.object, Status::warning, Code::no_parts);
    Matching(point, std::move(titles), plates, numbers).Run();
    point.retained = true;
}
} // namespace KYR::Weld
