// Weld faces through cross sections, and flat ends.
#include "weld/kinds/fillet/surface.h"
#include "host/geometry/faces.h"
#include "host/geometry/loft.h"
#include "host/kernel/topology.h"
#include "weld/base/geometry/section.h"
#include "weld/base/terms/faults.h"
#include "weld/kinds/fillet/origin.h"
#include "weld/kinds/fillet/plate_section.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
namespace {
constexpr double on_toe = 1e-6; // how near the sheet's border has to come to the toes between its sections

// From toe to toe. The contour is drawn as it looks along the root, and then laid into the section.
Owned outline(const Task& task, const Section& s) {
    // A straight contour goes right between the toes. Any other is first drawn flat, with the
    // first toe at the origin, the second on the x axis and the root beside it, and an affine map
    // then carries it into place.
    const Contour contour = task.record.contour_type;
    const double height = task.metres(task.record.contour.value);
    if (IsStraight(contour)) return ContourCurve(contour, height, s.toe[0], s.toe[1], s.root);
    const auto [first, second, face] = s.seen_along_root;
    // The root's place over the line between the toes, by the law of cosines. Sides of 3, 4 and 5
    // give x = (9 - 16 + 25) / 10 = 1.8 and y = sqrt(9 - 3.24) = 2.4.
    const double x = (first * first - second * second + face * face) / (2 * face), y = std::sqrt(first * first - x * x);
    // Negated so that it also catches NaN, which comes out when the three lengths close no
    // triangle or the toes coincide.
    if (!(y > 1e-9))
        ERROR_raise(Fault::contour_does_not_fit,
                    ERROR_for_log("FILLWELD__build_cross_section: Cannot create arc section"));
    Owned curve = ContourCurve(contour, height, {}, {face, 0, 0}, {x, y, 0});
    const Point3& o = s.toe[0];
    // Divided by the lengths as drawn, not by their own, so that the drawn corners land on the
    // second toe and the root even where the seen triangle differs from the real one. Hence u and
    // v need not be unit vectors or square to each other.
    const Vector3 u = (s.toe[1] - o) / face, v = (s.root - o - u * x) / y, w = s.normal();
    const Owned place(BV_TRANSF_create({{u.x, v.x, w.x, o.x, u.y, v.y, w.y, o.y, u.z, v.z, w.z, o.z, 0, 0, 0, 1}}));
    BV_GEOM_transform(curve.get(), place, false);
    return curve;
}

// The contour has to leave both toes above the plates, or the body would run through itself.
void check_contour(const Task& task, const Joint& joint, const Strand& s) {
    // Looks at the middle of each step: for two steps, at shares 0.25 and 0.75.
    const int n = s.steps();
    for (int i = 0; i < n; ++i) {
        const Section section = s.at_share((i + 0.5) / n);
        const CurveEnds arc = CurveEvaluator(outline(task, section).get()).ends();
        for (const int side : {0, 1}) {
            if (s.toe[side].is_point()) continue;
            const Vector3 up = FaceFinder(joint.faces[side]).nearest(section.toe[side])->normal;
            // The contour runs from the first toe to the second, so its end direction is turned
            // round to lead away from the second toe. A dip of up to 0.001 still passes.
            if (dot(up, side ? -arc.end_direction : arc.start_direction) > -1e-3) continue;
            // The straight line between the toes tells the two faults apart: where it rises from
            // the plate a flatter contour would do, otherwise the plates themselves leave no room.
            if (dot(up, section.toe[1 - side] - section.toe[side]) > 0)
                ERROR_raise(Fault::contour_does_not_fit, "The contour would cut into a plate");
            ERROR_raise(Fault::weld_face_failed, "The plates meet so flatly that there is no corner to fill");
        }
    }
}

// Round a narrow tube that leans, a wide toe runs back for a while.
void check_ring(const Strand& ring) {
    constexpr int samples = 64;
    Section last = ring.start();
    for (int i = 1; i <= samples; ++i) {
        const Section next = ring.at_share(static_cast<double>(i) / samples);
        // From sample to sample each toe has to advance the same way as the root; a negative
        // product means that it runs back.
        for (const int side : {0, 1})
            if (dot(next.toe[side] - last.toe[side], next.root - last.root) < 0)
                ERROR_raise(Fault::weld_face_failed, "It would fold over itself: the legs are too wide for this tube");
        last = next;
    }
}

// Straight legs on flat plates: one flat face. Null when the strand is not like that.
Owned flat_sheet(const Task& task, const Strand& s) {
    OwnedList border;
    // A toe that is a point adds no curves, and the border then has one side fewer. The list takes
    // over the new curves, as it does the released outlines.
    for (const Rail& toe : s.toe) border.add(toe.curves());
    border.add(outline(task, s.start()).release());
    border.add(outline(task, s.end()).release());
    return Owned(FlatSheet(border));
}

// More sections come in where the sheet's border strays from the toes between them.
Owned smooth_sheet(const Task& task, const Strand& s, bool ring, LoftAlong along) {
    std::vector<double> shares;
    const int n = s.steps();
    for (int i = 0; i <= n; ++i) shares.push_back(static_cast<double>(i) / n);
    for (;;) {
        OwnedList sections;
        // A ring leaves out the last section, since share 1 repeats share 0 and the loft closes
        // itself. The share stays in the list so that the gap before it is tested too: 25 shares
        // give 24 sections and 24 middles.
        for (std::size_t i = 0; i + ring < shares.size(); ++i)
            sections.add(outline(task, s.at_share(shares[i])).release());
        Owned sheet(LoftSheet(sections, ring, along));
        if (!sheet) ERROR_raise(Fault::weld_face_failed, "FILLWELD_generate_faces_with_constraints failed.");
        std::vector<CurveEvaluator> border;
        for (const BV_ENTITY_t e : BV_BODY_ask_edges(sheet)) border.emplace_back(e);
        std::vector<double> more;
        for (std::size_t i = 1; i < shares.size(); ++i) {
            const double middle = (shares[i - 1] + shares[i]) / 2;
            const Section between = s.at_share(middle);
            if (std::ranges::any_of(between.toe, [&](const Point3& p) {
                    return std::ranges::none_of(border, [&](auto& e) { return e.closest(p).distance <= on_toe; });
                }))
                more.push_back(middle);
        }
        // A round adds at most one share to each gap, so 10 become 19 at the most. Past 300 the
        // sheet is taken as it stands, which bounds the loop.
        if (more.empty() || shares.size() > 300) return sheet;
        shares.insert(shares.end(), more.begin(), more.end());
        std::ranges::sort(shares);
    }
}
} // namespace

void describe(BV_ENTITY_t entity, std::span<const tag_t> origins, FILLWELD_face_type_t type, FILLWELD_flow_t flow) {
    // The origins go to each face of a body, while the display info is set once, on the entity
    // handed in.
    const bool is_body = BV_ENTITY_ask_class(entity) == BV_CLASS::body;
    for (const BV_ENTITY_t f : is_body ? BV_BODY_ask_faces(entity) : BV_list{entity}) write_origins(f, origins);
    FILLWELD_set_display_info(entity, flow, type);
}
void describe_end(const Task& task, BV_ENTITY_t end, WhichEnd side) {
    // The feature stands for its ends: once for the start, twice for the end.
    const std::vector<tag_t> origins(side == WhichEnd::start ? 1 : 2,
                                     task.record.frec ? task.record.frec->ask_tag() : 0);
    // A value of zero, or next to it, means that the weld stops where its path does.
    const bool free = (side == WhichEnd::start ? task.record.start : task.record.end).value > 1e-10;
    using Type = FILLWELD_face_type_t;
    describe(end, origins,
             side == WhichEnd::start ? (free ? Type::start : Type::start_at_path_end)
                                     : (free ? Type::end : Type::end_at_path_end));
}

std::vector<Owned> weld_sheets(const Task& task, const Joint& joint, const Course& course) {
    // Only a closed path that is a single strand is lofted as a ring. Cut into several, its
    // strands are open strips between their own end sections.
    const bool straight = IsStraight(task.record.contour_type), ring = course.closed && course.strands.size() == 1;
    std::vector<Owned> sheets;
    for (const Strand& s : course.strands) {
        if (s.toe[0].is_point() && s.toe[1].is_point()) continue; // deep in a bend: its neighbours meet above it
        // When one toe of a corner stands still like the root, all its sections share that toe.
        // The loft and the flow then run in the other direction.
        const bool corner = s.root.is_point(), triangular = corner && (s.toe[0].is_point() || s.toe[1].is_point());
        Owned sheet;
        if (straight && !ring && !corner) sheet = flat_sheet(task, s);
        // Still null for a curved contour, a ring, a corner or a border that took no flat face.
        // These are checked first and then lofted.
        if (!sheet) {
            check_contour(task, joint, s);
            if (ring) check_ring(s);
            sheet = smooth_sheet(task, s, ring, triangular ? LoftAlong::v : LoftAlong::u);
        }
        describe(sheet, s.origins, corner ? FILLWELD_face_type_t::corner : FILLWELD_face_type_t::weld,
                 triangular ? FILLWELD_flow_t::v : FILLWELD_flow_t::u);
        sheets.push_back(std::move(sheet));
    }
    return sheets;
}

End close_end(const Task& task, const Joint& joint, const Section& s, WhichEnd side) {
    End end;
    const std::array<PlateSection, 2> plate = cut_plates(joint.faces, s.root, s.normal());
    // The border is a loop: along the plates from the root to either toe, and the contour between
    // the toes. The result keeps the plate curves, while the contour lives only until this
    // function returns.
    for (const int k : {0, 1}) end.on_plates.add(plate[k].curves_to(s.toe[k]).release());
    const Owned top = outline(task, s);
    BV_list border = end.on_plates.get();
    border.push_back(top);
    end.sheet = Owned(FlatSheet(border));
    if (!end.sheet)
        ERROR_raise(Fault::end_cut_failed,
                    ERROR_for_log(side == WhichEnd::start
                                      ? "FILLWELD__limit_start_end: Cannot trim fillet weld to starting face"
                                      : "FILLWELD__limit_start_end: Cannot trim fillet weld to end face"));
    describe_end(task, end.sheet, side);
    return end;
}
} // namespace KYR::Weld::Fillet
