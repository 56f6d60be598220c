// Legs that follow from something else: from a throat, or from the room that there is.
#include "weld/kinds/fillet/legs.h"
#include "host/geometry/make_curve.h"
#include "host/math/search.h"
#include "weld/base/terms/faults.h"
#include "weld/kinds/fillet/ahead.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/openings.h"
#include <algorithm>
#include <numbers>

namespace KYR::Weld::Fillet {

// Turns a throat into legs by laying the weld's face across a section of both plates, and shortens
// legs until their toes still find enough plate. Both tasks cut the plates at places on the edges
// of the path and ask the two PlateSections for points at a distance. take_legs_from_throat writes
// its result into the record in the user's units, whereas fitting_legs only returns one, and none
// for a weld that goes by its throat. leg_curves draws lengths that are settled by then.
std::optional<Legs> legs_for(const Throat& throat, const std::array<PlateSection, 2>& plate) {
    if (throat.size <= 0) return {};
    const auto a = plate[0].at_distance(throat.size), b = plate[1].at_distance(throat.size);
    if (!a || !b) return {};
    const Legs square{{throat.size * std::numbers::sqrt2, throat.size * std::numbers::sqrt2}, false};
    // Between flat plates at 60 degrees the middle way lies 30 degrees from either, so a throat of
    // 5 gives two legs of 5 / cos 30 = 5.77. Along the first plate, with 45 degrees between them,
    // the legs are 5 and 5 / cos 45 = 7.07.
    Vector3 out = (throat.along_first ? *a : middle(*a, *b)) - throat.root;
    // Plates that go off in opposite directions have their middle in the root, which gives no way
    // out. The legs are then those of a right angle, 7.07 for a throat of 5.
    if (VEC3_unitize(out, 1e-12) <= 1e-12) return square;
    Legs legs{{}, true};
    for (const int k : {0, 1}) {
        const auto toe =
            plate[k].meet_line(throat.root + out * throat.size, cross(plate[k].across(), out), k ? *b : *a);
        if (!toe) return square;
        legs.length[k] = CurveEvaluator(plate[k].curves_to(*toe).get(), fine).length();
    }
    return legs;
}

// The longest legs, up to these, for which the faces of the plates are wide enough at most places.
static std::array<double, 2> legs_with_room(const std::array<BV_list, 2>& faces, const Rail& edge,
                                            const std::array<double, 2>& at_most) {
    const std::array plates{FaceFinder(faces[0]), FaceFinder(faces[1])};
    std::array<std::array<double, 3>, 2> widths{};
    for (const std::size_t i : {0, 1, 2}) {
        const double share = 0.25 * static_cast<double>(i + 1);
        const auto plate = cut_plates(faces, edge.at_share(share), edge.tangent_at_share(share));
        for (const int k : {0, 1})
            widths[k][i] = Math::most_below(at_most[k], PlateSection::near_plate / 10,
                                            [&](double leg) { return plate[k].at_distance(leg).has_value(); });
        const auto rises = [&](double leg) { // the weld's face, also from a rounding that bends on
            const auto a = plate[0].at_distance(leg), b = plate[1].at_distance(leg);
            return a && b &&
                   std::min(dot(plates[0].nearest(*a)->normal, *b - *a), dot(plates[1].nearest(*b)->normal, *a - *b)) >
                       0.02 * distance(*a, *b);
        };
        // The face must leave either plate by a sine of more than 0.02, about 1.1 degrees. This is
        // tried with the smaller width on both plates, and where it fails both get the longest
        // equal leg that passes.
        if (const double least = std::min(widths[0][i], widths[1][i]); !rises(least))
            widths[0][i] = widths[1][i] = Math::most_below(least, PlateSection::near_plate / 10, rises);
    }
    // The middle one of three lets a single place be narrower: 3, 8 and 8 give 8, but 3, 3 and 8
    // give 3. Each plate is sorted for itself, so the two results may come from different places.
    for (auto& width : widths) std::ranges::sort(width);
    return {widths[0][1], widths[1][1]};
}

static std::optional<std::array<double, 2>> find_fitting_legs(const Task& task, const Joint& joint, const Path& path,
                                                              RoomAlong along) {
    // The joint goes on over openings, which are no ground for a weld all along.
    const std::array<OwnedList, 2> plates = plates_as_picked(task);
    std::array<BV_list, 2> faces;
    for (const int k : {0, 1})
        for (const BV_ENTITY_t sheet : plates[k].get())
            std::ranges::copy(BV_BODY_ask_faces(sheet), std::back_inserter(faces[k]));

    std::vector<const Rail*> edges;
    for (const Rail& edge : path.edges) edges.push_back(&edge);
    std::ranges::stable_sort(edges, std::greater{}, [](const Rail* e) { return e->length(); });
    if (along == RoomAlong::longest_edge) edges.resize(1);
    const std::array asked{task.leg(0), task.leg(1)};
    const auto is_straight = [](const Rail& edge) { return edge.turn() < 1; };
    const bool is_ring = along == RoomAlong::any_edge && path.closed && std::ranges::none_of(path.edges, is_straight);
    for (const Rail* edge : edges) {
        std::array room = legs_with_room(faces, *edge, legs_with_room(joint.faces, *edge, asked));
        for (const int k : {0, 1}) // a nozzle stands into its shell by more here, by less there
            if (const auto least = is_ring ? BV_range(path.entities, joint.border(k)) : BV_range_r{})
                room[k] = std::min(room[k], least.distance);
        const double least = std::min(room[0], room[1]);
        const bool is_narrow = room[0] < 0.999 * asked[0] || room[1] < 0.999 * asked[1];
        // An edge with less room than 10 tolerances is passed over like one that is wide enough,
        // and the next is tried. Equal legs stay equal: 8 and 8 with room for 8 and 5 become 5 and
        // 5, whereas 8 and 6 become 8 and 5.
        if (is_narrow && least >= 10 * task.tol)
            return std::abs(asked[0] - asked[1]) < task.tol ? std::array{least, least} : room;
    }
    return {};
}

std::optional<std::array<double, 2>> fitting_legs(const Task& task, const Joint& joint, const Path& path,
                                                  RoomAlong along) {
    if (task.record.throat_toggle) return {};
    return Ahead::Answer(about_plates(task, "legs").With(joint.known_as, path.places(), along).text,
                         [&] { return find_fitting_legs(task, joint, path, along); });
}

std::array<tag_t, 2> leg_curves(const std::array<PlateSection, 2>& plate, const std::array<double, 2>& lengths) {
    const auto a = plate[0].at_length(lengths[0]), b = plate[1].at_length(lengths[1]);
    if (!a || !b) return {};
    const auto joined = [](const OwnedList& leg) { // 0 for one of no length
        return std::ranges::count(leg.get(), BV_ENTITY_null) ? 0 : DIEDES_UTILS_curve_from_edges(leg, fine);
    };
    // The second curve is tried only when there is a first one, and the caller gets both or two
    // zeros, never one alone.
    const tag_t first = joined(plate[0].curves_to(*a)), second = first ? joined(plate[1].curves_to(*b)) : 0;
    return second ? std::array{first, second} : std::array<tag_t, 2>{};
}

// The first place counts at which the weld's face meets both plates; which end is the start must not change the size.
void take_legs_from_throat(const Task& task, const Joint& joint, const Path& path) {
    std::vector<std::pair<const Rail*, double>> places;
    for (const Rail& edge : path.edges)
        for (const double share : {0.25, 0.5, 0.75}) places.emplace_back(&edge, share);
    if (!task.record.start_vector_flag) std::ranges::reverse(places);
    std::optional<Legs> legs;
    for (const auto& [edge, share] : places) {
        const Point3 root = edge->at_share(share);
        if (const auto here =
                legs_for({task.leg(0), root}, cut_plates(joint.faces, root, edge->tangent_at_share(share))))
            legs = here;
        // An inexact answer is kept while the search goes on, so the first exact one wins over
        // those before it. Without an exact one the legs for a right angle remain.
        if (legs && legs->exact) break;
    }
    if (!legs)
        ERROR_raise(
            Fault::throat_gives_no_legs,
            ERROR_for_log("FILLWELD__create_fillet_weld: Could not compute offset values from throat thickness."));
    task.record.face_set1.leg.value = legs->length[0] / task.to_kernel;
    task.record.face_set2.leg.value = legs->length[1] / task.to_kernel;
}
} // namespace KYR::Weld::Fillet
