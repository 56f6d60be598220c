// The reference sheets of the weld point command, in their order, each with a row that is still empty.
#include "weld/kinds/point/command/sheets.h"
#include "host/geometry/join.h"
#include "host/kernel/topology.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/sheet/weld_sheet.h"
#include "weld/kinds/point/chains.h"
#include "weld/kinds/point/exported.h"
#include "weld/kinds/point/queries.h"

namespace KYR::Weld::PointCommand {

namespace {
// The face nearest to the point, and all that hang on it.
tag_list connected_to(const Point3& p, tag_list faces, double tol) {
    // An empty list or a single face comes back as it is, so the search for the nearest face below
    // has at least two to choose from.
    if (faces.size() < 2) return faces;
    // The nearest face is the seed. It leaves `faces` at once, as each face taken later does, so
    // no face can be taken twice and the loop comes to an end.
    tag_list taken{faces[FaceFinder(faces).nearest(p)->index]};
    std::erase(faces, taken[0]);
    // `taken` grows while it is walked, so the loop goes by index: push_back may move the elements
    // and would invalidate iterators. A face joins when the middle of an edge of a taken face lies
    // on it within `tol`. Touching at a corner only, or along a stretch that leaves out the
    // middle, is not enough from that side.
    for (std::size_t i = 0; i < taken.size(); ++i)
        for (const tag_t edge : weld_modl_ask_face_edges(taken[i]))
            if (const int next = WELDPT_check_point_on_objects(DFM_ask_start_mid_end_pts(edge)[1], tol, faces);
                next >= 0) {
                taken.push_back(faces[next]);
                faces.erase(faces.begin() + next);
            }
    return taken;
}

void make_sheet(Data& d) {
    WELDSHEET_appl_data_s sheet;
    sheet.face_set_info = d.FaceSets();
    sheet.distance_tol = d.scale.tol();
    // Whatever is not Top becomes an overlap sheet. None does not get here, because MakeRows
    // returns before that.
    sheet.ref_sheet_type = d.ref_sheet_type == Record::SheetType::Top ? reference_top : reference_overlap;
    // Only when an existing point is edited are the sets cut down, each to the patch around that
    // point.
    if (const tag_t point = WELDPT_get_point_from_feature(d.edit_point.tag))
        for (WELDPT_face_set_s& set : sheet.face_set_info.face_sets) {
            set.faces = connected_to(ES_ask_coordinates_of_point(point), set.faces, d.scale.mm(0.254));
            // The links must match the faces that are left, so a link goes when its face has gone.
            std::erase_if(set.features, [&](const FEATURE_RECORD* link) {
                return !std::ranges::count(set.faces, WELDPT_ask_linked_face(link));
            });
        }
    FEATURE_RECORD& made = FREC_create(WeldSheetParms::ThisClass(), sheet);
    d.ref_sheet_feature = &made;
    d.Scaffold(made.ask_tag());
}

// False when two are equally far: from the second of them on they keep their order.
bool sort_by_distance(tag_list& bodies, const Point3& from) {
    // Starts below any real distance, so that a first body at distance 0 is not taken for a tie
    // with a body before it.
    double last = -1;
    for (auto next = bodies.begin(); next != bodies.end(); ++next) {
        // The index counts from `next`, not from the start of the list.
        const auto [distance, index] = Join::CalculateMinDistOfObjects(from, {next, bodies.end()});
        if (index < 0) return true;
        // Leaves before the rotation: bodies already placed stay in front. Distances of 3, 3 and 5
        // place the first body and stop at the second.
        if (std::abs(distance - last) <= EQ_ask_length_tolerance()) return false;
        // Brings the found body forward and keeps the order of those it passes: with A, B, C left
        // and index 2 they become C, A, B.
        std::rotate(next, next + index, next + index + 1);
        last = distance;
    }
    return true;
}
// The order found here is the order of the rows in MakeRows. Bodies are ranked from a corner of
// their common box, and after a tie once more from a point very far away. A tie there too is
// accepted, and the rest keep the order they have.
tag_list sorted_sheets(tag_list bodies) {
    if (bodies.size() < 2) return bodies;
    const double to_part = scale_of(bodies[0]).to_part, far = 1e9 / to_part;
    // The small shift differs in x and y, so that bodies lying symmetrically about the corner are
    // less likely to be equally far.
    const Vector3 aside{-0.1, 0.1, 0};
    if (!sort_by_distance(bodies, DIEDES_UTILS_ask_bounding_box_aligned(bodies).corner * to_part + aside))
        sort_by_distance(bodies, Point3{-far, -far, -far} + aside);
    return bodies;
}

struct FoundEdges {
    tag_list edges{};
    double distance = 1e30; // on average, from where they were
};
// Takes the nearest edge for each old middle and averages the distances: middles 1 and 3 away from
// their edges give 2. An edge in `taken` still counts in the average but is not added, so the
// result can hold fewer edges than there are middles.
FoundEdges edges_at(const std::vector<Point3>& middles, const tag_list& edges, const tag_list& taken) {
    // The default distance of 1e30 stays, so a layout without points never beats one that found
    // edges.
    if (middles.empty() || edges.empty()) return {};
    FoundEdges found{.distance = 0};
    for (const Point3& middle : middles) {
        const auto [distance, index] = Join::CalculateMinDistOfCenterPoints(middle, edges);
        found.distance += distance / static_cast<double>(middles.size());
        if (!std::ranges::count(found.edges, edges[index]) && !std::ranges::count(taken, edges[index]))
            found.edges.push_back(edges[index]);
    }
    return found;
}
} // namespace

Row NewRow(const Data& d, tag_list faces) {
    const bool inch = PART_ask_units(PartAtWork()) == 1;
    const std::string margin = inch ? "0.25" : "6.25";
    Row row{.faces = std::move(faces), .location = d.location, .extend_method = d.extend_method};
    // Trim measurements start without an offset and hem measurements without end margins. A hem
    // row in a millimetre part thus gets offset 6.25, start and end 0.0, and spacing 12.5.
    row.offset_distance = d.weld_type == Kind::measurement_trim ? "0.0" : margin;
    row.start_distance = row.end_distance = d.weld_type == Kind::measurement_hem ? "0.0" : margin;
    row.spacing_or_number = inch ? "0.5" : "12.5";
    return row;
}

void MakeRows(Data& d, bool new_sheet) {
    WELDUI_SPOT_free_ui_refsheet_data(d);
    // Without a sheet there is still one row, with no faces, to carry the distances and the
    // points.
    if (d.ref_sheet_type == Record::SheetType::None) return d.refsheet_sets.push_back(NewRow(d, {}));
    // With no face sets picked, an existing sheet feature is kept and only its rows are made anew.
    if (new_sheet && !d.face_sets.empty()) {
        LinkFaceSets(d);
        make_sheet(d);
        // Comes after make_sheet, when ref_sheet_feature already names the new sheet.
        WELDUI_SPOT_drop_stale_scaffolding(d);
    }
    if (!d.ref_sheet_feature) return;
    for (const tag_t body : sorted_sheets(FREC_ask_body_eids(*d.ref_sheet_feature)))
        d.refsheet_sets.push_back(NewRow(d, ES_solid_ask_faces(body)));
    // The edges of a new sheet are new objects, so the sections must be found again by position.
    // Points added singly follow no section.
    if (new_sheet && d.point_method != Record::Method::Single) RebuildSectionsFromPoints(d);
}

void RebuildSectionsFromPoints(Data& d) {
    std::vector<Record> layouts; // the points of one row all tell the same
    // Only the layout read last is compared. One that turns up again later costs time but changes
    // nothing, since an equal distance does not win below.
    for (FEATURE_RECORD* f : d.edit_points)
        if (Record r = WELDPT_read_parms(f);
            r.location != Record::Location::SectionPlane &&
            (layouts.empty() || layouts.back().first_section.points != r.first_section.points))
            layouts.push_back(std::move(r));

    for (Row& row : d.refsheet_sets) {
        const tag_list edges = WELDPT_ask_all_face_edges(row.faces);
        // Nearer means by more than the tolerance, so of two equal layouts the first one stays.
        const auto is_nearer = [](const FoundEdges& a, const FoundEdges& b) {
            return a.distance < b.distance - EQ_ask_length_tolerance();
        };
        FoundEdges best_first, best_second;
        for (const Record& r : layouts) {
            const bool two_sides = r.location == Record::Location::AlongCenterLine;
            const FoundEdges first = edges_at(r.first_section.points, edges, {});
            const FoundEdges second = two_sides ? edges_at(r.second_section.points, edges, first.edges) : FoundEdges{};
            // A layout with two sides must be nearer on both. Against a best of 0.5 and 0.7, one
            // with 0.1 and 0.9 loses. After a layout with one side has won, the second best is
            // back at 1e30 and only the first side decides.
            if (!is_nearer(first, best_first) || (two_sides && !is_nearer(second, best_second))) continue;
            best_first = first;
            best_second = second;
        }
        // Each row chooses for itself, so several rows may follow the same layout. When none fits,
        // both sections are made from empty lists.
        row.first_section = d.Scaffold(WELDPT_create_section(best_first.edges));
        row.second_section = d.Scaffold(WELDPT_create_section(best_second.edges));
    }
}
} // namespace KYR::Weld::PointCommand
