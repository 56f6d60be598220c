// Converts sets of weld points, each as a whole or point by point, and clears away what only they had needed.
#include "weld/kinds/mark/conversion.h"
#include "host/feature/categories.h"
#include "host/feature/links.h"
#include "host/feature/populate.h"
#include "host/part/in_part.h"
#include "host/ui/part_navigator.h"
#include "weld/base/commit/steps.h"
#include "weld/kinds/mark/converted_point.h"
#include "weld/kinds/point/queries.h"

namespace KYR::Weld {
namespace {
using Record = WELDPT_appl_data_s;
using Features = std::vector<FEATURE_RECORD*>;

// ---- before -------------------------------------------------------------------------------------------------------

// A component whose file is gone cannot be brought back: its marks will say that a part is missing.
void load_sources(const FEATURE_RECORD& set) {
    // Only face links whose source is still a stub are followed.
    for (const FEATURE_RECORD* member : FSET_ask_group_members(set))
        if (const auto* link = parms_of<EXTRACT_face_parms>(member);
            link && OM::is_stub(VEXIL_ask_link_source(*member)))
            if (std::filesystem::exists(link->AskSourceFile())) PART_load(link->AskSourceFile());
}

// The set must have members, because the earliest one is read without a test; gather_members
// checks their number first.
bool are_together(const FEATURE_RECORD& set) {
    Features members = FSET_ask_group_members(set);
    FREC_sort_frecs(members);
    // With members stamped 4, 5 and 6 and the set at 7, the difference is 3 for three members, so
    // nothing lies between. One foreign feature moves the set to 8, and 4 exceeds 3.
    return FREC_ask_time_stamp(set) - FREC_ask_time_stamp(*members[0]) <= std::ssize(members);
}
// What was made between its members comes behind the set, unless a member rests on it.
void gather_members(FEATURE_RECORD& set) {
    OM::Set needed;
    Features stay, foreign;
    std::size_t members_to_come = FSET_ask_group_members(set).size();
    const Features all = FREC_ask_all_frecs_of_part(set.ask_part());
    if (!members_to_come || are_together(set)) return;
    // The walk runs backwards from the set, so whatever stays has named its parents in `needed`
    // before the walk comes to them. It ends at the earliest member and leaves all that is before
    // it alone.
    for (auto f = std::ranges::find(all.rbegin(), all.rend(), &set); f != all.rend() && members_to_come; ++f) {
        const bool stays = *f == &set || needed.contains((*f)->ask_tag());
        (stays ? stay : foreign).push_back(*f);
        if (stays) (*f)->GetParms()->GetParents(**f, 0, needed);
        // The bool counts as 1 for a member and 0 for anything else.
        members_to_come -= parms_of<FSET_parms>(&set)->is_a_member(**f);
    }
    if (foreign.empty()) return;
    // Since the walk ran backwards, the last foreign feature found is the earliest. What stays and
    // is already ahead of it need not move: with member 10, foreign 11, member 12 and set 13, only
    // 12 and 13 are moved in front of 11.
    std::erase_if(stay, [&](const FEATURE_RECORD* f) { return f->time_stamp() < foreign.back()->time_stamp(); });
    // They were collected from late to early and must be inserted in their old order.
    FREC_sort_frecs(stay);
    FREC_insert_feature_no_checking(*foreign.back(), stay);
}

// ---- a set as a whole ---------------------------------------------------------------------------------------------

bool lies_along_edges(const Record& d) {
    // The comparison relies on the order of the enumerators. Calculation methods beyond
    // ParallelZPlane do not count as lying along edges, and spacing_method_of turns the same ones
    // into 0.
    return d.point_method == Record::Method::Multiple && d.spacing_calc_method <= Record::SpacingCalc::ParallelZPlane &&
           (d.location == Record::Location::AlongGuideEdge || d.location == Record::Location::AlongCenterLine);
}

// A point that was moved off its guide is fixed, and knows no guide any more. Its neighbours in the row do.
void return_to_rows(std::vector<Record>& points) {
    const auto is_in_row = [](const Record& d) { return !d.first_section.points.empty(); };
    // Fixed points ahead of the first one in a row borrow from that one; later ones borrow from
    // the last one passed. In {fixed, A, fixed, B} both fixed points take the data of A.
    auto neighbour = std::ranges::find_if(points, is_in_row);
    if (neighbour == points.end()) return;
    for (auto d = points.begin(); d != points.end(); ++d) {
        if (is_in_row(*d)) {
            neighbour = d;
            continue;
        }
        // Only what describes the row is borrowed. The sequence number and the point itself remain
        // those of the fixed point, so take_row still sees that it was moved.
        d->point_method = neighbour->point_method;
        d->output_type = neighbour->output_type;
        d->first_section = neighbour->first_section;
        d->second_section = neighbour->second_section;
    }
}

// The points that were laid out along the same edges.
std::vector<std::vector<Record>> rows_of(const std::vector<Record>& points) {
    const auto same_place = [](const Point3& a, const Point3& b) {
        return distance(a, b) <= EQ_ask_length_tolerance();
    };
    std::vector<std::vector<Record>> rows;
    for (const Record& d : points) {
        auto row = std::ranges::find_if(rows, [&](const std::vector<Record>& r) {
            // Every record is compared with the first of a row, so small deviations do not add up
            // along it. The lists must have equal length; records without any section points match
            // each other and form one row.
            return std::ranges::equal(r[0].first_section.points, d.first_section.points, same_place);
        });
        (row == rows.end() ? rows.emplace_back() : *row).push_back(d);
    }
    return rows;
}

// The sheet stays the same feature with the same labels, so its edges are still those that the guides have picked.
void convert_sheet(FEATURE_RECORD& sheet) {
    auto& old = *parms_of<WeldSheetParms>(&sheet);
    WELDSHEET_appl_data_s before;
    // Settings and label table have to be taken from the old parameters before ExchangeParms,
    // which destroys them.
    old.read_parms(false, before);
    WELDSHEETNEW_appl_data_s d;
    static_cast<WELDSHEET_settings&>(d) = before;
    d.collectors = NewCollectors(FacesOfSheets(before.face_set_info, false));

    auto& parms = *OM::create<SheetNewParms>(sheet.ask_part());
    parms.SetLabelTable(old.GetLabelTable());
    ExchangeParms(sheet, parms);
    parms.populate_parms(&sheet, d, Populate::new_feature);
}

// A weld point knew its number in the row; a mark knows its share of the guide's length.
void place_on_guide(const JointmarkChildGuideParms& guide, double tol) {
    const tag_list curves = guide.GetOutputCurves();
    // Without output curves there is no path and hence no hit, and each associative mark counts as
    // moved off its guide.
    const auto path = curves.empty() ? std::nullopt : std::optional(CurveEvaluator(curves, tol));
    for (const FEATURE_RECORD* f : guide.GetElementFrecs()) {
        auto& mark = *parms_of<JointmarkElementParms>(f);
        const auto hit =
            path ? std::optional(path->closest(ES_ask_coordinates_of_point(mark.GetPoint()))) : std::nullopt;
        // A mark within the tolerance gets its share of the length even if it is not associative.
        // One farther away changes only when it is associative.
        if (hit && hit->distance <= tol)
            mark.SetPercentArcLength(FractionAt(*path, *hit));
        else if (mark.GetAssociativity())
            mark.SetPointPosition(PointPosition::moved_off_guide);
    }
}

PointMark& new_master(FEATURE_RECORD& set, const std::vector<Record>& points) {
    // The kind must be read now, as ExchangeParms destroys the parameters that hold it.
    const PointType type = PointTypeOfKind(parms_of<WeldFsetParms>(&set)->Kind());
    PointMark& master = *OM::Factory<PointMark>::Create();
    ExchangeParms(set, master);
    MarkAsConverted(master);
    master.SetWeldType(type);
    if (IsCustom(type)) master.SetCustomTypeName(ReadWeldPointCustomerDefaults(type, set.ask_part()).name);
    // One associative point is enough to make the master associative. The connected part and the
    // sheets, in contrast, are taken from the first point alone.
    master.SetAssociativity(std::ranges::count(points, Record::Output::Associative, &Record::output_type) > 0);
    master.SetConnectPart(ConnectPartType(points[0].connecting_only_one_part));
    const std::vector<tag_list> sheets = FacesOfSheets(points[0].face_set_info, false);
    master.SetXforms(XformsOfFaceSets(sheets));
    UpdateCachedFacesObject(master.CachedFaces(), NewCollectors(sheets));
    return master;
}

// There must be at least one point, since the first one stands for the set in several places. The
// records come by value because return_to_rows changes them.
void convert_as_whole(const WELDPT_set_members& members, std::vector<Record> points) {
    return_to_rows(points);
    FEATURE_RECORD* set = members.set;
    PlaceLinks(members.linked_faces);
    // find_hidden_links passes over browseable links, so these are not collected for removal at
    // the end of the run.
    for (FEATURE_RECORD* link : members.linked_faces) parms_of<EXTRACT_face_parms>(link)->SetBrowseable(true);

    PointMark& master = new_master(*set, points);
    FREC_insert_feature_no_checking(*points[0].frec, {&set, 1}); // a set follows its members, a master leads them
    OrderLinks(members.linked_faces, *set);
    FSET_RemoveMembersfromAllGroups(members.points);
    for (FEATURE_RECORD* f : members.points) set->Attach(*f);
    // Each guide is filled before its points are converted, because the conversion logs their
    // sections and expressions for deletion. The guide has by then copied the sections and taken
    // over the expressions. The marks get no transforms or collectors of their own, since the
    // master holds them.
    for (const std::vector<Record>& row : rows_of(points)) {
        JointmarkChildGuideParms& guide = master.AddGuide();
        FillGuide(guide, row[0]);
        for (const Record& d : row) {
            PointMarkPoint& mark = ConvertLegacyWeldPoint(d, false);
            mark.SetMasterFrec(set);
            mark.SetGuideParms(&guide);
            guide.AddElementFrec(d.frec);
        }
    }
    if (members.sheet) {
        convert_sheet(*members.sheet);
        master.AdoptSheet(*members.sheet);
        FREC_rebuild(*members.sheet);
    }
    // The guides need their output curves before the marks can be measured against them, so the
    // rebuild comes before place_on_guide.
    FREC_rebuild(*set);
    for (const JointmarkChildGuideParms* guide : master.GetGuideChildrenParms())
        place_on_guide(*guide, master.ask_distance_tol());

    // Links that already belong to some group stay where they are; the others join the group of
    // the set.
    if (FEATURE_RECORD* group = FSET_frec_ask_group_of_member(*set))
        for (FEATURE_RECORD* link : members.linked_faces)
            if (!FSET_frec_is_a_member(*link)) FSET_append_members(*group, {&link, 1});
}

// ---- the run ------------------------------------------------------------------------------------------------------

class Conversion {
  public:
    explicit Conversion(bool single_features) : m_single(single_features) {}

    void convert(FEATURE_RECORD& set) {
        const InPartOf working(set);
        // Single features need no gathering, since their set is deleted.
        if (!m_single) gather_members(set);
        for (FEATURE_RECORD* member : FSET_ask_group_members(set))
            if (parms_of<EXTRACT_point_parms>(member)) PlaceLinks({&member, 1});

        const WELDPT_set_members members = WELDPT_get_WeldFsetParms_children(&set);
        std::vector<Record> points;
        for (FEATURE_RECORD* f : members.points) {
            // The record, and the test for WeldPtParms below, must come before the conversion,
            // which gives the feature other parameters.
            points.push_back(WELDPT_read_parms(f));
            m_marks.push_back(f);
            if (parms_of<WeldPtParms>(f)) m_hadNoSolid.push_back(f);
        }
        // The first point decides for the whole set. The test for emptiness protects that access
        // and those in convert_as_whole; a set without points goes through convert_each and is
        // deleted.
        if (!m_single && !points.empty() && lies_along_edges(points[0]))
            convert_as_whole(members, points);
        else
            convert_each(members, points);
    }

    void finish() {
        PN_refresh_part_navigator();
        Update(m_marks);
        // take_settings has switched the solids on for every mark, so those that came from
        // WeldPtParms are set back here.
        for (const FEATURE_RECORD* f : m_hadNoSolid) // the user goes on seeing a point, unless the site wants solids
            parms_of<PointMarkPoint>(f)->ShowSolids(false);
        drop_unused(m_sheets); // first these, since they use the links
        // Only candidates are added here; drop_unused still asks whether something uses them.
        find_hidden_links();
        drop_unused(m_links);
    }

  private:
    void convert_each(const WELDPT_set_members& members, const std::vector<Record>& points) {
        for (const Record& d : points) {
            // Without a master, each mark has to have its own transforms, collectors and axes.
            ConvertLegacyWeldPoint(d, true);
            for (const WELDPT_face_set_s& sheet : d.face_set_info.face_sets) add(m_links, sheet.features);
        }
        add(m_links, members.linked_faces);
        if (members.sheet) add(m_sheets, {members.sheet});
        // The set is emptied first, so that the points are no longer its members when it is
        // deleted. Each group that had the set receives the points in its place.
        FSET_replace_members(*members.set, {});
        for (FEATURE_RECORD* group : FSET_frec_ask_groups_of_member(*members.set))
            FSET_append_members(*group, members.points);
        UPDATE_log_object_to_delete(members.set->ask_tag());
    }
    static void add(OM::Set& list, const Features& more) {
        for (const FEATURE_RECORD* f : more) list.insert(f->ask_tag());
    }
    static void drop_unused(const OM::Set& features) {
        // Tags are kept rather than pointers, so a feature that has gone in the meantime is simply
        // not found.
        for (const tag_t t : features)
            if (auto* f = OM::find_as<FEATURE_RECORD>(t); f && IsLinkUnused(*f, nullptr))
                UPDATE_log_object_to_delete(t);
        // The deletions must have taken effect before the next list is tested, or sheets already
        // dropped would still count as users of their links.
        UPDATE_do_update();
    }

    // Linked faces that neither the graphics nor the navigator show, and that no set of welds has.
    void find_hidden_links() {
        for (FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(PartAtWork())) {
            auto* link = parms_of<EXTRACT_face_parms>(f);
            const tag_t body = link ? FREC_ask_body_eid(*f) : 0;
            if (!body || ES_ask_entity_layer(body) != LAYER_discarded || link->IsBrowseable(*f, 0)) continue;
            const FEATURE_RECORD* group = FSET_frec_ask_group_of_member(*f);
            if (!group || group->GetParms()->ask_category() != FeatureCategory::weld) add(m_links, {f});
        }
    }

    const bool m_single;
    Features m_marks, m_hadNoSolid;
    OM::Set m_sheets, m_links; // that may have lost their last user
};
} // namespace

int Utils::ConvertLegacyWeldPoints(std::vector<FEATURE_RECORD*> sets, bool create_single_features) {
    return UNDO_protect("", [&] {
        const tag_t part = PART_ask(PartAtWork()).ask_tag();
        UPDATE_do_update(); // the points must lie where their sheets have them
        // With an empty list every feature of the part is taken, and the filter below leaves the
        // sets. A list that holds no sets converts nothing, but finish still runs.
        if (sets.empty()) sets = FREC_ask_all_frecs_of_part(part);
        std::erase_if(sets, [](const FEATURE_RECORD* f) { return !WELDPT_is_weld_point_fset(f); });
        // std::unique removes only neighbours that are equal, so the sorting has to come first. A
        // set given twice would otherwise be converted again after its parameters had been
        // replaced.
        FREC_sort_frecs(sets);
        sets.erase(std::unique(sets.begin(), sets.end()), sets.end());
        // All sources are loaded before the first conversion, because convert_each looks through
        // the links for the faces they were made from.
        for (const FEATURE_RECORD* set : sets) load_sources(*set);

        Conversion conversion(create_single_features);
        for (FEATURE_RECORD* set : sets) conversion.convert(*set);
        conversion.finish();
        return 0;
    });
}
} // namespace KYR::Weld
