// Weld faces through cross sections, and flat ends.
#include "weld/fillet/surface.h"
#include "host/geometry/faces.h"
#include "host/geometry/loft.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/topology.h"
#include "weld/fillet/origin.h"
#include "weld/fillet/plate_section.h"
#include "weld/geometry/display_info.h"
#include "weld/geometry/section.h"
#include <algorithm>

namespace KYR::Weld::Fillet {
namespace {
constexpr double on_toe = 1e-6; // how near the sheet's border has to come to the toes between its sections

Owned outline(const Task& task, const Section& s) { // from toe to toe
    return ContourCurve(task.record.contour_type, task.metres(task.record.contour.value), s.toe[0], s.toe[1], s.root);
}

// Straight legs on flat plates: the whole stretch is one flat face.
Owned flat_sheet(const Task& task, std::span<const Strand> strands) {
    OwnedList border;
    for (const int side : {0, 1})
        for (const Strand& s : strands) border.add(s.toe[side].curves());
    border.add(outline(task, strands.front().start()).release());
    border.add(outline(task, strands.back().end()).release());
    return Owned(FlatSheet(border));
}

// How far the lines turn along the strand, in steps of 15 degrees.
int least_sections(const Strand& s) {
    double most = 0;
    for (const Rail* r : {&s.root, &s.toe[0], &s.toe[1]}) {
        if (r->is_point()) continue;
        double turn = 0;
        constexpr int steps = 8;
        const auto tangent = [&](int i) { return r->line().tangent(r->parameter(static_cast<double>(i) / steps)); };
        for (int i = 0; i < steps; ++i) turn += DFM_abs_angle_between_vecs(tangent(i), tangent(i + 1));
        most = std::max(most, turn);
    }
    return std::max(1, static_cast<int>(std::ceil(most / 15)));
}

// More sections come in where the sheet's border strays from the toes between them.
Owned smooth_sheet(const Task& task, const Strand& s, bool ring) {
    std::vector<double> shares;
    const int n = least_sections(s);
    for (int i = 0; i <= n; ++i) shares.push_back(static_cast<double>(i) / n);
    for (;;) {
        OwnedList sections;
        for (std::size_t i = 0; i + ring < shares.size(); ++i)
            sections.add(outline(task, s.at_share(shares[i])).release());
        Owned sheet(LoftSheet(sections, ring));
        if (!sheet) ERROR_raise(3630007, "FILLWELD_generate_faces_with_constraints failed.");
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
        if (more.empty() || shares.size() > 300) return sheet;
        shares.insert(shares.end(), more.begin(), more.end());
        std::ranges::sort(shares);
    }
}

void describe(BV_ENTITY_t sheet, std::span<const tag_t> origins, FILLWELD_face_type_t type) {
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(sheet)) write_origins(f, origins);
    FILLWELD_set_display_info(sheet, FILLWELD_flow_t::u, type);
}
} // namespace

std::vector<Owned> weld_sheets(const Task& task, std::span<const Strand> strands, bool whole) {
    std::vector<Owned> sheets;
    const auto add = [&](Owned sheet, const Strand& s) {
        describe(sheet, s.origins, s.root.is_point() ? FILLWELD_face_type_t::corner : FILLWELD_face_type_t::weld);
        sheets.push_back(std::move(sheet));
    };
    while (!strands.empty()) {
        std::size_t n = 1;
        while (n < strands.size() && strands[n].edge == strands[0].edge && !strands[0].root.is_point()) ++n;
        const std::span<const Strand> group = strands.first(n);
        const bool ring = whole && n == 1 && group[0].root.is_ring();
        Owned flat;
        if (!ring && IsStraight(task.record.contour_type)) flat = flat_sheet(task, group);
        if (flat)
            add(std::move(flat), group[0]);
        else
            for (const Strand& s : group) add(smooth_sheet(task, s, ring), s);
        strands = strands.subspan(n);
    }
    return sheets;
}

End close_end(const Task& task, const Joint& joint, const Section& s, Side side) {
    End end;
    const std::array<PlateSection, 2> plate = cut_plates(joint.faces, s.root, s.normal());
    for (const int k : {0, 1}) end.on_plates.add(plate[k].curve_to(s.toe[k]).release());
    const Owned top = outline(task, s);
    const BV_list& legs = end.on_plates.get();
    end.sheet = Owned(FlatSheet({legs[0], top, legs[1]}));
    if (!end.sheet)
        ERROR_raise(3630012, side == Side::start ? "FILLWELD__limit_start_end: Cannot trim fillet weld to starting face"
                                                 : "FILLWELD__limit_start_end: Cannot trim fillet weld to end face");
    // The feature stands for its ends: once for the start, twice for the end.
    const std::vector<tag_t> origins(side == Side::start ? 1 : 2, task.record.frec ? task.record.frec->ask_tag() : 0);
    const bool free = (side == Side::start ? task.record.start : task.record.end).value > 1e-10;
    using Type = FILLWELD_face_type_t;
    describe(end.sheet, origins,
             side == Side::start ? (free ? Type::start : Type::start_at_path_end)
                                 : (free ? Type::end : Type::end_at_path_end));
    return end;
}
} // namespace KYR::Weld::Fillet
