// How a fillet weld is built: at once where it can be, else stage by stage.
#include "weld/kinds/fillet/create.h"
#include "host/builder/sc_collector.h"
#include "host/math/box_tree.h"
#include "host/weld/generic.h"
#include "weld/base/geometry/section.h"
#include "weld/kinds/fillet/ahead.h"
#include "weld/kinds/fillet/bays.h"
#include "weld/kinds/fillet/construction.h"
#include "weld/kinds/fillet/faults.h"
#include "weld/kinds/fillet/feature.h"
#include "weld/kinds/fillet/fit.h"
#include "weld/kinds/fillet/gap.h"
#include "weld/kinds/fillet/legs.h"
#include "weld/kinds/fillet/neighbours.h"
#include "weld/kinds/fillet/openings.h"
#include "weld/kinds/fillet/origin.h"
#include <algorithm>

using namespace KYR;
using namespace KYR::Weld::Fillet;

static Weld::Owned copy_of(const Weld::Owned& sheet) { return Weld::Owned(BV_ENTITY_copy(sheet)); }
static Joint copy_of(const Joint& joint) {
    Joint copy = joint.body ? united_joint(copy_of(joint.body), joint.elsewhere)
                            : Joint{.apart = {copy_of(joint.apart[0]), copy_of(joint.apart[1])}};
    copy.known_as = joint.known_as;
    return copy;
}
static Joint known_joint(const Asked& joint, const std::function<Joint()>& ask) {
    const auto write = [&](const Joint& j) {
        if (j.body) return Ahead::WriteBody(j.body, joint.own, std::string(), j.elsewhere);
        const std::string second = Ahead::WriteBody(j.apart[1], joint.own);
        return second.empty() ? second : Ahead::WriteBody(j.apart[0], joint.own, second, j.elsewhere);
    };
    const auto read = [&](std::string_view in) {
        Weld::Owned body(Ahead::ReadBody(in, joint.own));
        std::string second;
        std::vector<OtherLine> elsewhere;
        OM::unpack(in, second), OM::unpack(in, elsewhere);
        if (second.empty()) return united_joint(std::move(body), std::move(elsewhere));
        std::string_view other = second;
        return Joint{.apart = {std::move(body), Weld::Owned(Ahead::ReadBody(other, joint.own))}};
    };
    Joint found = Ahead::Answer(joint.text, ask, write, read);
    found.known_as = joint.text;
    return found;
}
namespace {
class Plates { // taken when somebody needs them, and joined once for all lines in which they meet
  public:
    explicit Plates(const Task& task) : m_task(task) {}
    Joint Joined(std::size_t contact) {
        if (!m_joint)
            m_joint =
                known_joint(about_plates(m_task, "joint"), [&] { return join_plates(m_task, take_plates(m_task)); });
        Joint whole = copy_of(*m_joint);
        if (whole.body) return whole;
        return known_joint(about(m_task, "joint").With(contact),
                           [&] { return join_where_picked(m_task, std::move(whole.apart), contact); });
    }

  private:
    const Task& m_task;
    std::optional<Joint> m_joint;
};
} // namespace
static Site site_in(const Task& task, Joint joint) {
    Path path = find_path(task, joint);
    if (task.record.throat_toggle) take_legs_from_throat(task, joint, path);
    Surrounded surrounded = end_at_neighbours(task, sections_between(task, joint), path);
    std::ranges::copy_if(joint.elsewhere, std::back_inserter(surrounded.others),
                         [&](const OtherLine& line) { return line.length > task.shorter_leg(); });
    return {std::move(joint), std::move(path), std::move(surrounded)};
}
// Of several lines in which the plates meet, the weld takes the first one that others leave open.
static Site site_between(const Task& task, Plates& plates) {
    const FILLWELD_appl_data_s given = task.record;
    for (std::size_t contact = 0;; ++contact) {
        Joint joint = plates.Joined(contact);
        const std::size_t others = joint.elsewhere.size();
        try {
            return site_in(task, std::move(joint));
        } catch (const Error::Exception& e) {
            if (e.askCode() != Fault::is_welded_already || contact >= others) throw;
        }
        task.record = given;
    }
}
Site Weld::Fillet::find_site(const Task& task) {
    Plates plates(task);
    return site_between(task, plates);
}

namespace {
void to_part_units(const Task& task, Built& b) {
    const auto convert = [&](auto&... sizes) { ((sizes = sizes * (1 / task.to_kernel)), ...); };
    Surrounded& s = b.surrounded;
    convert(b.path_length, b.asked_for, b.length, b.middle, b.throat.size, b.throat.root, b.throat.gap, b.hollow, b.gap,
            b.gap_of_path, s.bay.from, s.bay.to);
    for (Point3& p : b.bare) convert(p);
    for (Stretch& f : s.filled) convert(f.from, f.to);
    for (auto& [length, places] : s.others) {
        convert(length);
        for (Point3& p : places) convert(p);
    }
    if (s.own_line) convert(*s.own_line);
}
// Over sections all along the weld.
template <class SizeAt> auto least_of(const Course& course, const SizeAt& size_at) {
    std::vector<decltype(size_at(Section{}))> sizes;
    for (const Strand& s : course.strands)
        for (const double share : {0., 0.25, 0.5, 0.75, 1.})
            if (!s.root.is_point()) sizes.push_back(size_at(s.at_share(share)));
    return std::ranges::min(sizes, std::less<>{});
}
Course lay_course(const Task& task, const Site& site, const std::vector<Strand>& toes) {
    std::vector<Strand> strands = where_there_is_room(task, site.joint, toes);
    const std::vector<Stretch>& filled = site.surrounded.filled;
    Stretch own{0, site.path.length()};
    std::vector<OtherLine> beside; // other stretches, to which limits say nothing
    if (has_limits(task, site.path) && !strands.empty()) {
        Course whole = within(task, std::array{Extent{0, own.to, site.path.closed}}, site.path, strands);
        if (!whole.closed) own = whole.welded(), strands = std::move(whole.strands), beside = std::move(whole.others);
    }
    const std::vector<Extent> open = open_in(task, site.path, ask_extent(task, site.path, own), filled);
    try {
        Course course = within(task, open, site.path, strands);
        std::ranges::copy(beside, std::back_inserter(course.others));
        return course;
    } catch (const Error::Exception& e) { // what others leave open may have no room
        if (e.askCode() != Fault::path_too_short || filled.empty()) throw;
        const bool is_left = site.surrounded.others.empty() && std::ranges::any_of(open, [&](const Extent& e) {
                                 return is_missed(e.length(site.path), task.shorter_leg(), Bare::across);
                             });
        ERROR_raise(is_left ? Fault::plate_too_narrow : Fault::is_welded_already);
    }
}
// The roots of the others may not tell all that they fill. Each new weld lies outside them along most of its length, so
// that no row goes on for ever.
bool lies_in_another(const Task& task, const Course& course) {
    std::vector<std::pair<Point3, double>> places; // in the middle of a stretch as long
    Box3 around = empty_box;
    for (const Strand& s : course.strands)
        for (const double share : {1 / 6., 0.5, 5 / 6.}) {
            const auto [root, toe, seen] = s.at_share(share);
            const Point3 p = root + ((toe[0] - root) + (toe[1] - root)) * 0.3;
            places.emplace_back(p, s.root.length() / 3);
            grow(around, p);
        }
    const std::vector<Weld::Neighbour> others = ask_neighbours(task, around, 1).fillets;
    double filled = 0;
    for (const auto& [p, length] : places)
        if (std::ranges::any_of(others, [&, p = p](const Weld::Neighbour& n) { return n.Holds(p); })) filled += length;
    return filled > course.length() / 2;
}
// Where a cap stands out by less than the leg, or a pipe does on a square plate, there is room in some bends only, and
// none beside them. Nobody welds these alone.
bool lies_in_bend(const Course& course, const Path& path) {
    double turn = 0;
    for (const Strand& s : course.strands) turn += s.root.turn();
    return turn < 90 && course.length() < course.extent.length(path) / 2 &&
           std::ranges::none_of(course.strands, [](const Strand& s) { return s.root.turn() < 1; });
}
// What others leave open is not always worth a weld: not at the corners of a cap that is hardly wider than its tube.
bool is_scrap(const Task& task, const Site& site, const Course& course) {
    return course.length() <
           std::min(most_bare(task.shorter_leg(), Bare::at_end), course.extent.length(site.path) - 10 * task.tol);
}
// A ledge of a plate may fill a part of the gap over which that was extended.
struct Ledges {
    std::vector<tag_t> plates{};
    std::vector<Rail> beside{}; // the stretches of the root without any
};
Ledges ledges_along(const Task& task, const Site& site, const std::vector<Rail>& root) {
    const SectionAt section_at = sections_between(task, site.joint);
    const tag_list own = PlatesOf(task.record);
    Ledges found;
    for (const Rail& edge : root) {
        const Along along(edge, section_at, task.longer_leg());
        std::vector<Stretch> filled;
        for (const tag_t plate : own)
            if (const auto n = Weld::SeenFromWork(plate))
                if (const std::vector<Stretch> by = blocked_by(*n, along); !by.empty()) {
                    std::ranges::copy(by, std::back_inserter(filled));
                    if (!std::ranges::count(found.plates, plate)) found.plates.push_back(plate);
                }
        for (const Stretch& s : without({0, edge.length()}, filled))
            found.beside.push_back(edge.part(edge.parameter_at(s.from), edge.parameter_at(s.to)));
    }
    return found;
}
bool leads_into_other(const Joint& joint, const Path& path) {
    for (std::size_t i = 0; i < path.edges.size(); ++i)
        for (int k = 0; k <= 40; ++k)
            if (joint.is_nearly_flush(path.entities[i], path.edges[i].at_share(k / 40.))) return true;
    return false;
}
Built built_along(const Task& task, const Site& site, const Course& course) {
    const Gap gap(task);
    const Path root = course.root();
    double to_close = gap.widest_to_close(root.edges);
    Ledges ledges;
    if (to_close > task.tol) {
        ledges = ledges_along(task, site, root.edges);
        if (!ledges.plates.empty()) to_close = gap.widest_to_close(ledges.beside);
    }
    Built b{
        .body = build_body(task, site.joint, course),
        .path_length = site.path.length(),
        .asked_for = course.extent.length(site.path),
        .length = root.length(),
        .middle = root.places().places[0],
        .surrounded = site.surrounded,
        .throat =
            least_of(course, [&](const Section& s) { return ledges.plates.empty() ? gap.throat(s) : throat_of(s); }),
        .hollow = least_of(course, [](const Section& s) { return Weld::DeepestHollow(s.toe[0], s.toe[1], s.root); }),
        .ledges = ledges.plates,
        .gap = to_close,
        .gap_of_path = gap.widest(site.path.edges),
        .closed = site.path.closed,
        .bare = left_bare(task, course.extent, site.path, course.welded()),
        .shares_line = !course.others.empty() || !site.surrounded.filled.empty()};
    std::ranges::copy(course.others, std::back_inserter(b.surrounded.others));
    b.is_flush = b.closed && b.shares_line && leads_into_other(site.joint, site.path);
    b.ground = ground_below(task, b.body, b.surrounded.others);
    return b;
}
Built build_between(const Task& task, const Site& site, const std::vector<Strand>& toes) {
    const Course course = lay_course(task, site, toes);
    const bool is_in_row = task.record.only_where_open, is_new = !task.record.stored_path_length;
    if (is_in_row && is_new && lies_in_another(task, course)) ERROR_raise(Fault::is_welded_already);
    if (is_in_row && ((is_new && lies_in_bend(course, site.path)) || is_scrap(task, site, course)))
        ERROR_raise(Fault::plate_too_narrow);
    const Asked asked = about_plates(task, "body")
                            .With(site.joint.known_as, site.path.places(), course.places(), site.surrounded.filled,
                                  site.surrounded.others);
    const auto write = [&](const Built& b) { return Ahead::WriteBody(b.body, asked.own, b); };
    const auto read = [&](std::string_view in) {
        Built b{.body = Weld::Owned(Ahead::ReadBody(in, asked.own)), .surrounded = site.surrounded};
        OM::unpack(in, b);
        return b;
    };
    return Ahead::Answer(
        asked.text, [&] { return built_along(task, site, course); }, write, read);
}
// Where a rounding is too tight for the weld's face, a row of welds leaves it bare, and goes on beside it.
Built build_on(const Task& task, const Site& site) {
    const std::vector<Strand> toes =
        Ahead::UnlessRefused(about_plates(task, "toes").With(site.joint.known_as, site.path.places()).text,
                             [&] { return lay_strands(task, site.joint, site.path); });
    try {
        return build_between(task, site, toes);
    } catch (const Error::Exception& e) {
        if (e.askCode() != Fault::weld_face_failed || !task.record.only_where_open) throw;
        Task rest = task;
        rest.leaves_tight = true;
        try {
            Built most = build_between(rest, site, toes);
            most.leaves_tight = true;
            return most;
        } catch (const Error::Exception&) {} // what was wrong at first tells more
        throw;
    }
}
// Nor is a ledge beside a long opening. Over the bore of a pipe that is hardly thinner than the leg, a weld holds: with
// a leg of 4 on a wall of 3, also where a few hundredths of that are missing.
bool hangs_over(const Task& task, const Site& site, const Built& b) {
    if (!task.record.only_where_open || task.record.stored_path_length || b.ground != Ground::interrupted) return false;
    const auto legs = fitting_legs(task, site.joint, site.path, RoomAlong::longest_edge);
    return legs && std::min((*legs)[0] / task.leg(0), (*legs)[1] / task.leg(1)) < 0.685;
}
Built build_in_metres(const Task& task) {
    const FILLWELD_appl_data_s given = task.record; // the stages write limits and legs into it
    if (auto straight = build_straight(task)) return std::move(*straight);
    Plates plates(task);
    for (Task place = task;; ++place.passed_over) {
        task.record = given;
        const Site site = site_between(place, plates);
        try {
            Built b = build_on(place, site);
            if (hangs_over(place, site, b)) ERROR_raise(Fault::plate_too_narrow);
            return b;
        } catch (const Error::Exception& e) {
            if (e.askCode() != Fault::is_welded_already || site.surrounded.others.empty()) throw;
        }
    }
}
// As a copy has built it beside the same neighbours; else its stages find their own answers.
Built build_once(const Task& task) {
    const Asked asked = about_surrounded(task);
    const auto write = [&](const Built& b) {
        const Surrounded& s = b.surrounded;
        const bool is_all = s.earlier.empty() && s.later.empty() && about_surrounded(task).text == asked.text;
        return Ahead::IsInCopy() && is_all ? Ahead::WriteBody(b.body, asked.own, b, s) : std::string();
    };
    const auto read = [&](std::string_view in) {
        Built b{.body = Weld::Owned(Ahead::ReadBody(in, asked.own))};
        OM::unpack(in, b), OM::unpack(in, b.surrounded);
        return b;
    };
    return Ahead::Answer(
        asked.text, [&] { return build_in_metres(task); }, write, read);
}
Built build(const Task& task) {
    Built b = build_once(task);
    label_faces(b.body, task.record.frec);
    for (const Weld::Neighbour& n : b.surrounded.earlier) leave_room(n, task, b.body);
    for (const tag_t plate : b.ledges) leave_room(*Weld::SeenFromWork(plate), task, b.body);
    to_part_units(task, b);
    return b;
}
std::optional<Built> build_or_none(const Task& task) {
    try {
        return build(task);
    } catch (const Error::Exception& e) { // what was wrong at first tells more
        if (e.askCode() == Fault::is_welded_already) throw;
        return {};
    }
}
std::optional<Built> build_otherwise(const Task& task, const std::optional<Matrix4>& way_to_touch) {
    const std::optional<Task> other = other_way(task, way_to_touch);
    return other ? build_or_none(*other) : std::nullopt;
}
} // namespace

std::optional<Task> Weld::Fillet::other_way(Task task, const std::optional<Matrix4>& way_to_touch) {
    task.as_meant = way_to_touch;
    if (task.is_extended() || task.as_meant)
        task.as_they_lie = true;
    else if (has_broken_sides(task))
        task.is_sharpened = true;
    else
        return {};
    return task;
}
double Weld::Fillet::share_with_room(const Task& task, const Joint& joined) {
    const auto share_of = [](const Built& b) { return b.length / b.asked_for; };
    try {
        if (const auto straight = build_straight(task)) return share_of(*straight);
        const Site site = site_in(task, copy_of(joined));
        const Built b = build_on(task, site);
        return hangs_over(task, site, b) ? 0 : share_of(b);
    } catch (const Error::Exception&) { return 0; }
}
static bool went_round(const Task& task) {
    const auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(task.record.frec);
    return parms && Weld::FilletWeldParms::WentRound(*parms);
}
// A tube may have become so wide that its foot stops short of the roundings of the one below.
static std::optional<Built> build_round(Task task) {
    task.reaching = edges_that_reach(task);
    return task.is_extended() ? build_or_none(task) : std::nullopt;
}
Built Weld::Fillet::build_any_way(FILLWELD_appl_data_s& record, bool may_be_short) {
    const FILLWELD_appl_data_s given = record; // the stages write into it
    const Task task(record);
    std::optional<Built> built;
    try {
        built = build(task);
    } catch (const Error::Exception& e) {
        record = given;
        const std::optional<Matrix4> way = WayToTouch(task);
        // Plates with some play are extended to meet. So it may be the corner across that is welded.
        if (e.askCode() == Fault::plate_in_weld || (e.askCode() == Fault::is_welded_already && !way)) throw;
        if (auto other = build_otherwise(task, way)) return std::move(*other);
        throw;
    }
    const auto takes_over = [&](const auto& build_it, const auto& is_better) {
        const FILLWELD_appl_data_s as_built = std::exchange(record, given);
        std::optional<Built> other = build_it();
        const bool is_taken = other && is_better(*other);
        if (is_taken)
            built = std::move(other);
        else
            record = as_built;
        return is_taken;
    };
    if (!built->closed && !task.is_extended() && went_round(task) &&
        takes_over([&] { return build_round(task); }, [](const Built& b) { return b.closed; }))
        return std::move(*built);
    const bool is_whole = !built->is_short(record.distance_tol) || task.is_extended();
    if (may_be_short || (is_whole && !built->leaves_tight)) return std::move(*built);
    // It may have ended at a deburred edge, with room behind that.
    takes_over([&] { return build_otherwise(task, WayToTouch(task)); },
               [&, leaves_tight = built->leaves_tight](const Built& b) {
                   return leaves_tight ? !b.leaves_tight : !b.is_short(record.distance_tol);
               });
    return std::move(*built);
}
static Built build(FILLWELD_appl_data_s& record, bool names_legs) {
    FILLWELD_update_seed_points(record);
    const FILLWELD_appl_data_s given = record;
    try {
        return build_any_way(record);
    } catch (const Error::Exception& e) { refuse(given, e, names_legs); }
}

bool FILLWELD_has_lost_plate(const FILLWELD_appl_data_s& r) {
    return std::ranges::any_of(std::array{r.face_set1.collector, r.face_set2.collector}, [](tag_t t) {
        const auto* faces = OM::find_as<SC_collector>(t);
        return faces && !faces->AskAllXforms().empty() &&
               (faces->IsAnyParentNotLoaded() || faces->IsAnyParentDeleted());
    });
}

BodyResult FILLWELD_create_fillet_weld_body(FILLWELD_appl_data_s& r) {
    if (r.frec && SUP_ask_suppress_frec(*r.frec)) return {};
    auto* const parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(r.frec);
    if (parms && r.associative && FILLWELD_has_lost_plate(r) && parms->AreLinksBroken())
        if (const BV_list last = FREC_ask_last_bodies(*r.frec); !last.empty()) return {0, last[0]};
    if (parms && !r.associative)
        if (Weld::Owned kept(Weld::FilletWeldParms::AskKeptBody(*parms)); kept) {
            for (const FREC_diagnostic& note : Weld::FilletWeldParms::KeptNotes(*parms))
                FREC_log_diagnostic(*r.frec, note.code, note.text, note.level);
            write_sizes(r, r.stored_path_length, {});
            return {0, kept.release()};
        }
    auto legs = std::tie(r.face_set1.leg.value, r.face_set2.leg.value);
    const std::tuple<double, double> asked_for = legs;                 // the construction puts in those that it builds
    const bool is_in_row = r.only_where_open && !r.stored_path_length; // who lays that asks at its end
    Built b = build(r, !is_in_row);
    legs = asked_for;
    if (parms) {
        keep_outcome(*parms, r, b);
        write_sizes(r, b.path_length, b.length);
    }
    return {0, b.body.release()};
}
