// Makes or changes one feature for each point of the command, writes on it, and gathers them in sets.
#include "weld/kinds/point/command/commit.h"
#include "host/feature/links.h"
#include "host/feature/module_root.h"
#include "host/feature/smart.h"
#include "host/ui/display.h"
#include "host/ui/messages.h"
#include "weld/base/commit/steps.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/point/chains.h"
#include "weld/kinds/point/command/attributes.h"
#include "weld/kinds/point/command/edit.h"
#include "weld/kinds/point/command/guides.h"
#include "weld/kinds/point/command/points.h"
#include "weld/kinds/point/command/sheets.h"
#include "weld/kinds/point/command/sources.h"
#include "weld/kinds/point/faces.h"
#include "weld/kinds/point/faults.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/queries.h"

using namespace KYR;
using namespace KYR::Weld;
using namespace KYR::Weld::PointCommand;
using Features = std::vector<FEATURE_RECORD*>;
using Titles = std::optional<std::vector<std::string>>;

namespace {
// ---- records ------------------------------------------------------------------------------------------------------

Record common_record(const Data& d) {
    Record r;
    // Only the options part of the record is taken from the data. The rest keeps its initial
    // values until a row, a point or a source fills it in.
    static_cast<WELDPT_options_s&>(r) = d;
    // With a lost sheet the face sets are taken as they stand; a copy is made only while they are
    // whole.
    r.face_set_info = d.sheet_lost ? d.FaceSets() : WELDPT_copy_face_set_info_t(d.FaceSets());
    return r;
}
void fix_at(Record& r, const Point3& at) {
    // The method becomes Single whatever the command uses, so that the feature is recorded as
    // standing alone at plain coordinates. Points off their guide and points without a living link
    // to a source both end here.
    r.output_type = Record::Output::Fixed;
    r.point_method = Record::Method::Single;
    r.point = POINT_create_three_scalars(0, at);
}

// All points of the row share its sections, which are theirs from now on.
Record record_of_row(Data& d, Row& row, Record r) {
    // Comes before DescribeRow, which reads the row as it then stands. In the other order the
    // record would still see percentages.
    ResolvePercentages(row);
    DescribeRow(d, row, r);
    // A row along a guide curve may have only a path. The path then serves as its first section,
    // and the loop below copies it like any other.
    if (!row.first_section && row.location == Record::Location::AlongGuideCurve) r.first_section = {row.path};
    for (WELDPT_section_points_s* guide : {&r.first_section, &r.second_section}) {
        // The features get a copy, while the row keeps the section the command works with. The
        // middles are taken from the copy, so that points and section in the record belong
        // together.
        guide->section = d.Scaffold(WELDPT_copy_section(guide->section));
        guide->points = EdgeMiddles(OM::find_as<SC_base>(guide->section));
    }
    // Only faces that still exist count. With none left no collector is made, and MakeRows turns
    // the points of an associative row into fixed ones.
    if (const tag_list faces = row.LivingFaces(); !faces.empty())
        r.ref_sheet_faces.section =
            d.Scaffold(SC_collectorFactory::from_rules(PartAtWork(), {SC_face_rule(faces)})->ask_tag());
    return r;
}
void put_in_row(Record& r, const Spot& spot) {
    // A sequence number is stored only for a calculated point; for others the field carries the
    // status itself. A calculated point with number 4 stores 4, one off its guide stores the value
    // of off_guide.
    r.sequence_number = spot.status == Spot::Status::calculated ? spot.sequence_number : static_cast<int>(spot.status);
    r.guide_distance = spot.guide_distance;
    if (spot.status == Spot::Status::off_guide) {
        r.first_section = r.second_section = {};
        fix_at(r, spot.point);
    } else
        r.point = POINT_create_three_scalars(0, spot.point);
    // Asked after the branch above, because fix_at may just have made the point fixed. A fixed
    // point holds no section or collector, but one still in its row keeps the guide points
    // gathered by record_of_row.
    if (r.output_type == Record::Output::Fixed)
        r.first_section.section = r.second_section.section = r.ref_sheet_faces.section = 0;
}
void put_singly(Record& r, const Spot& spot, const tag_list& ground) {
    r.sequence_number = spot.sequence_number;
    // An associative point is made on one of the faces in `ground`, which must not be empty then.
    // MakeRows sees to that by changing the output to fixed beforehand.
    r.point = r.output_type == Record::Output::Associative ? WELDPT_create_point_on_face(spot.point, ground)
                                                           : POINT_create_three_scalars(0, spot.point);
}

Record record_of_images(const Data& d, Record r) {
    const WELDUI_SPOT_mirror_translate_s& m = d.mirror_translate;
    // Keeps the text beside its present value, so that a distance entered as 2*5 is stored
    // together with 10.
    const auto formula = [](const std::string& text) { return Formula{nullptr, text, EXP_ask_value_of_exp_str(text)}; };
    // Images rest on their source and not on a reference sheet. MakeFromSources sets another type
    // for those points that end up fixed.
    r.ref_sheet_type = Record::SheetType::None;
    if (d.point_method == Record::Method::Mirror) r.mirror_plane = m.mirror_plane;
    if (d.point_method != Record::Method::Translate) return r;
    r.translate_csys = m.translate_csys;
    r.translate_x = formula(m.x_distance);
    r.translate_y = formula(m.y_distance);
    r.translate_z = formula(m.z_distance);
    return r;
}
void take_kind_of_source(Record& r, const WeldPtParms& source) {
    // Kind, display and sizes come from the source; output type, method and face sets stay those
    // of the command.
    const Record like = source.AskRecord();
    r.weld_type = like.weld_type;
    r.display_type = like.display_type;
    r.radius = like.radius;
    r.height_above = like.height_above;
    r.total_height = like.total_height;
    r.default_width = like.default_width;
    r.default_height = like.default_height;
}

// One text for each face set; nothing when there are none, or one has lost its part.
Titles parts_of_face_sets(const WELDPT_face_set_info_s& info, Family family) {
    const WELD_face_sets sheets = WELD_SPOT_ask_face_set_info(info);
    // No value is different from an empty list here: it lets `make` fall back to the parts that
    // the replaced feature names.
    if (!sheets.all_valid) return {};
    return each(sheets.faces, [family](const tag_list& faces) { return WELD_ask_conn_string(faces, family); });
}

// ---- features -----------------------------------------------------------------------------------------------------

// The heir takes the place and the point of the old feature, so that images, links and labels stay with it.
void succeed(FEATURE_RECORD& old, FEATURE_RECORD* heir) {
    WeldPtParms &from = *WELDPT_get_weldpt_parms(&old), &to = *WELDPT_get_weldpt_parms(heir);
    const tag_t kept = from.AskPoint(), spare = to.AskPoint();
    FREC_insert_feature_no_checking(old, {&heir, 1});
    // Without an old point there is nothing to hand over, and the heir keeps the one it was built
    // with.
    if (!kept) return;
    // If the old feature has P1 and the heir P2, P1 takes over the definition of P2, and then the
    // two features exchange them. The heir ends up with P1, to which others refer, and the old
    // feature with P2. Handing over the tags without this line would leave P1 at its former place.
    SO_replace_parms(kept, spare);
    to.set_output_tags({&kept, 1});
    from.set_output_tags({&spare, 1});
    // Where there is a solid, the solid is what is seen and the point is put aside. Without one
    // the point itself has to be visible on the work layer.
    if (FREC_ask_body_eid(*heir))
        WELD_put_objs_in_const_layer2({&kept, 1});
    else
        WELD_move_objs_to_work_layer2({&kept, 1});
    UPDATE_log_object_to_update(heir->ask_tag());
}

// Makes the features of one commit and holds what they share: the common record, the identifiers
// given out, the characteristics read for each kind, and whether a warning was shown. One of the
// two public functions is called, and `made` then lists the results in the order they were made.
class Maker {
  public:
    // The common record is taken from the data once, here. Whatever has to show in every feature,
    // such as the direction object or the linked face sets, must be in the data before a Maker is
    // constructed.
    explicit Maker(Data& data) : d(data), m_common(common_record(d)) {}

    void MakeRows() {
        const Titles parts = // where a sheet is missing, the points go on naming it
            d.sheet_lost ? Titles() : parts_of_face_sets(m_common.face_set_info, AskFamily(m_common.weld_type));
        const bool in_rows = d.point_method == Record::Method::Multiple;
        for (int set = 0; Row & row : d.refsheet_sets) {
            // The count goes up before empty rows are skipped, so that `set` stays the index of
            // the row it is asked for.
            const bool mixed = WELDUI_SPOT_get_multiple_or_single_output_type(d, set++) == WELDUI_SPOT_outputs::mixed;
            if (row.points.empty()) continue;
            Record shared = in_rows ? record_of_row(d, row, m_common) : m_common;
            tag_list ground = row.LivingFaces();
            // A single point may lie on any face of the command when its row has no living face.
            // Points in rows have no such way out, because they follow the sheet of their own row.
            if (ground.empty() && !in_rows) ground = shared.face_set_info.AllFaces();
            // Losing the sheet does not stop the commit: the whole row is made fixed and the user
            // is told.
            if (ground.empty() && shared.output_type == Record::Output::Associative) {
                shared.output_type = Record::Output::Fixed;
                mtInformationDialog("Weld Point", {"Without a sheet to follow the points are fixed."});
            }
            for (Spot& spot : row.points) {
                // Each point starts from a new copy, because put_in_row may make it fixed and
                // empty its sections. That must not reach the next point of the row.
                Record r = shared;
                // In a row with both kinds, a point that was fixed remains fixed, although the row
                // as a whole is associative.
                if (in_rows && mixed && spot.source_output_type == Record::Output::Fixed)
                    r.output_type = Record::Output::Fixed;
                static_cast<WELDPT_locator_s&>(r) = spot;
                if (in_rows)
                    put_in_row(r, spot);
                else
                    put_singly(r, spot, ground);
                make(r, spot, parts);
                // Follows `make`, since the record has its feature only from then on.
                if (!in_rows) WELDUI_SPOT_assign_measurement_size_attrs(r);
            }
        }
    }

    void MakeFromSources() {
        const auto transform = TransformOfSources(d);
        // In an edit a missing plane or coordinate system is no error. The points then fail the
        // test for a link below and are fixed where they stand.
        if (!transform && !WELDUI_SPOT_is_edit(d))
            ERROR_raise(Fault::no_weld_points, "No weld point will be created. The mirror plane, or the coordinate "
                                               "system of the translation, is missing.");
        const Record shared = record_of_images(d, m_common);
        const bool are_images = WELDUI_SPOT_is_mirror_or_translate(d);
        for (Spot& spot : d.mirror_translate.points) {
            Record r = shared;
            // A source that was deleted counts as none, and its image becomes a fixed point.
            const tag_t source = OM::find(spot.source) ? spot.source : 0;
            const WeldPtParms* original = WELDPT_get_weldpt_parms(WeldOf(source));
            // Kind and sizes are copied only when an image is first made. In an edit the values of
            // the command count, even if MirrorByType is set.
            const bool like_source = are_images && original && d.mirror_by_type && !WELDUI_SPOT_is_edit(d);
            if (like_source) take_kind_of_source(r, *original);
            static_cast<WELDPT_locator_s&>(r) = spot;
            // An image stays linked only if source, transform and associative output are all
            // there. Points made from plain points are no images and take the other branch
            // whatever output type was chosen.
            if (are_images && source && transform && r.output_type == Record::Output::Associative) {
                // Also puts the image into spot.point. This has to happen before `make`, which
                // places a new coordinate system there.
                warn_if_moved(spot, Math::apply(*transform, WELDPT__ask_point_in_work_occurrence(source)));
                r.point = Linked(d, source);
            } else {
                // A point that follows nothing must not carry the plane or the system of the
                // translation, or it would still look like an image.
                r.ref_sheet_type = Record::SheetType::Top;
                r.mirror_plane = r.translate_csys = 0;
                fix_at(r, spot.point);
            }
            make(r, spot, parts_of_source(source));
            // The marker is copied last because the image has a point only after `make`.
            if (like_source)
                OM::find_as<POINT>(WELDPT_get_point_from_feature(r.frec->ask_tag()))
                    ->SetMarker(OM::find_as<POINT>(original->AskPoint())->GetMarker());
        }
    }

    struct Made {
        FEATURE_RECORD *point, *link; // that brings its source from another part
        FEATURE_RECORD* set_of_source;
    };
    std::vector<Made> made;

  private:
    // How it came about, as exits are told.
    enum Origin { from_points, mirrored, translated, in_row, single, off_its_row };
    Origin origin_of(const Spot& spot) const {
        using enum Record::Method;
        if (d.point_method == Multiple) return spot.status == Spot::Status::off_guide ? off_its_row : in_row;
        // FromPoints has no test of its own: it is what remains once the named methods are ruled
        // out.
        return d.point_method == Mirror      ? mirrored
               : d.point_method == Translate ? translated
               : d.point_method == Single    ? single
                                             : from_points;
    }

    Titles parts_of_source(tag_t source) const {
        if (!source || !m_common.face_set_info.face_sets.empty()) return {};
        std::vector<std::string> parts = WELDUI_SPOT_ask_source_part_titles(source);
        // Cut or filled up to the number of panels: two titles with three panels get an empty
        // third, with one panel only the first stays, and a negative number counts as zero.
        if (WELDUI_SPOT_is_from_points(d)) parts.resize(std::max(d.number_connected_panels, 0));
        return parts;
    }

    void warn_if_moved(Spot& spot, const Point3& image) {
        // The exchange stores the image in the point in any case, also when it has not moved or
        // the message was shown before.
        const bool moved = distance(std::exchange(spot.point, image), image) > d.scale.tol();
        // The flag is set only by a point that really moved, since the second test is skipped for
        // the others. One message is shown for each commit, however many points moved.
        if (!moved || std::exchange(m_warned, true)) return;
        const char* text = spot.source_output_type == Record::Output::Fixed
                               ? "Move the fixed point to associative position."
                           : d.point_method == Record::Method::Mirror
                               ? "Unable to move an associative mirrored point. Change output type to fixed."
                               : "Unable to move an associative translated point. Change output type to fixed.";
        mtInformationDialog("Message", {text});
    }

    const Characteristics& definitions_of(int kind) {
        // Each kind is read once. The reference handed out stays valid when more kinds are added,
        // because a map does not move its entries.
        const auto [known, fresh] = m_definitions.try_emplace(kind);
        if (fresh) known->second = ReadCharacteristics(kind).list;
        return known->second;
    }

    void make(Record& r, Spot& spot, Titles parts) {
        FEATURE_RECORD* const old = spot.feature;
        // Null lets the build make a new feature; otherwise it changes the old one in place.
        r.frec = that_can_stay(old, r);
        // Read before the build and before a replacement, while the old feature is still as it
        // was.
        const Characteristics charx = spot.AskCharacteristics();
        // A new feature knows nothing of the parts its predecessor named. If the command cannot
        // name them either, they are asked from the old one.
        if (old && !r.frec && !parts) parts = WELDUI_SPOT_ask_source_part_titles(old->ask_tag());
        const std::string id = id_for(old, r);
        FEATURE_RECORD* const link = link_of(r);
        // The link may have been made just now, later than the old feature that will depend on it,
        // so the order is settled before the build.
        if (old && link) OrderLinks({&link, 1}, *old);

        set_axes(r, spot);
        WELDPT_build(r);
        // Only a feature whose class had to change is replaced; one that was changed in place
        // already has its point and its position.
        if (old && old != r.frec) succeed(*old, r.frec);
        if (d.point_method == Record::Method::Single || WELDUI_SPOT_is_from_points(d))
            WELDPT_get_weldpt_parms(r.frec)->SetWeldCsysDefault(spot.default_csys);

        // A plain point as source gives null here. Its weld is then grouped with the others whose
        // source belongs to no set.
        FEATURE_RECORD* const source = WELDPT_is_weldpt_type(WeldOf(spot.source)) ? WeldOf(spot.source) : nullptr;
        tell_exits(r, spot, old, source);
        WELDUI_SPOT_assign_weldpt_attributes(r, parts);
        WELDUI_SPOT_assign_charx_attrs_to_weldpt(r, charx, definitions_of(r.weld_type), !WELDUI_SPOT_is_edit(d));
        WELD_attr_assign_id(r.weld_type, *r.frec, id);
        made.push_back({r.frec, link, source ? SetOf(*source) : nullptr});
        if (WELDUI_SPOT_is_edit(d)) hand_over(r, spot, old);
    }

    // A point that gains or loses its solid is a feature of another class: a new one takes its place and its name.
    static FEATURE_RECORD* that_can_stay(FEATURE_RECORD* old, const Record& r) {
        // For a new point `old` is null, and null goes back whichever way the comparison ends.
        const bool had_solid = parms_of<WeldPtBCParms>(old), has_solid = r.display_type != Record::Display::SolidNone;
        return had_solid == has_solid ? old : nullptr;
    }
    std::string id_for(const FEATURE_RECORD* old, const Record& r) {
        // The identifier survives a change of kind within one family. In another family, or
        // without an identifier so far, the next free one is drawn.
        const bool keeps = old && HasId(old->ask_tag()) && AskFamily(KindOf(old->ask_tag())) == AskFamily(r.weld_type);
        return keeps ? AskText(old->ask_tag(), Title::id)
                     : m_identifiers.Next(r.weld_type, Fault::spot_identifiers_used_up);
    }
    static FEATURE_RECORD* link_of(const Record& r) { // that brings the image of a point; null: it is none
        FEATURE_RECORD* const maker = r.IsImage() ? MOD_UI_ask_frec_of_disp_entity(r.point) : nullptr;
        return parms_of<EXTRACT_point_parms>(maker) ? maker : nullptr;
    }
    static void set_axes(Record& r, const Spot& spot) {
        // A copy is normalized; the axes in the point stay as they were entered.
        Matrix3 axes = spot.csys;
        MTX3_ortho_normalize(axes);
        // The assignment is intended: an existing system is changed in place, so that references
        // to it hold, and only its matrix is replaced here. Otherwise a new one is made at the
        // point.
        if ((r.csys = WELDPT_ask_frec_csys(r.frec)))
            ES_replace_matrix_of_entity(r.csys, axes);
        else
            r.csys = ES_create_csys(spot.point, axes);
    }
    void tell_exits(const Record& r, const Spot& spot, const FEATURE_RECORD* old, FEATURE_RECORD* source) const {
        ModuleRoot::AddWorkingFeatures({&r.frec, 1},
                                       old ? ModuleRoot::Status::modified : ModuleRoot::Status::newly_created);
        ModuleRoot::AddWorkingFeatureReference(r.frec->ask_tag(), origin_of(spot),
                                               WELDUI_SPOT_is_mirror_or_translate(d) ? OM_ask_object_tag(source) : 0);
    }
    void hand_over(const Record& r, Spot& spot, const FEATURE_RECORD* old) {
        // The picked point moves on to its successor, so that the next commit edits the right
        // feature. Commit puts the old one back for as long as it sorts out the members of the
        // set.
        if (old && old == d.edit_point) d.edit_point = r.frec;
        spot.feature = r.frec;
        spot.source_output_type = r.output_type;
    }

    // Has to stay ahead of m_common, which is initialized from it; members are initialized in the
    // order of declaration.
    Data& d;
    const Record m_common;
    Identifiers m_identifiers;
    std::map<int, Characteristics> m_definitions;
    bool m_warned = false;
};

// Edited features that no point stands for any more go to the new points, with their names.
void hand_on_features(Data& d, const std::vector<Spot*>& spots) {
    // Null counts as taken, so that edited features that are gone are skipped by the same search.
    std::set<const FEATURE_RECORD*> taken{nullptr};
    for (const Spot* spot : spots) taken.insert(spot->feature);
    auto next = d.edit_points.begin();
    for (Spot* spot : spots) {
        while (next != d.edit_points.end() && taken.contains(*next)) ++next;
        // Moving on at once keeps a feature from being given twice. With edited features A, B and
        // C and three points of which the first stands for A, the second gets B and the third C; a
        // fourth would be made new.
        if (!spot->feature && next != d.edit_points.end()) spot->feature = *next++;
    }
}

// ---- sets ---------------------------------------------------------------------------------------------------------

struct Group {
    Features links, points;
};
// The images of the points of one set make one set.
std::vector<Group> group(const std::vector<Maker::Made>& made, bool as_one) {
    std::vector<Group> groups;
    std::map<const FEATURE_RECORD*, std::size_t> places;
    for (const auto& [point, link, set_of_source] : made) {
        // A key not seen before gets the next free number, and a known one keeps its own. Source
        // sets S1, S2, S1 give the places 0, 1, 0, that is two groups in the order of first
        // appearance. With as_one all points share the null key and form a single group.
        const std::size_t i = places.try_emplace(as_one ? nullptr : set_of_source, places.size()).first->second;
        groups.resize(places.size());
        groups[i].points.push_back(point);
        if (link) groups[i].links.push_back(link);
    }
    return groups;
}

Features links_of_face_sets(const Data& d) {
    return in_one(each(d.FaceSets().face_sets, &WELDPT_face_set_s::features));
}
// Fixed points and images do without the sheet. Both supports_of and the end of Commit ask this,
// so that the set holds the sheet exactly when the data goes on doing so.
bool needs_sheet(const Data& d) {
    return d.ref_sheet_feature && d.ref_sheet_type != Record::SheetType::None &&
           d.output_type == Record::Output::Associative && WELDUI_SPOT_is_multiple_or_single(d);
}
// What all points of the command rest on.
Features supports_of(const Data& d) {
    Features supports = links_of_face_sets(d);
    if (needs_sheet(d)) supports.insert(supports.begin(), d.ref_sheet_feature);
    return supports;
}
Features members_of(const Group& g, const Features& supports) {
    Features members = g.links;
    for (const Features* more : {&g.points, &supports}) members.insert(members.end(), more->begin(), more->end());
    return members;
}

void show(const Data& d, const Group& g, const Features& supports, int kind) {
    tag_list aside, shown, all;
    // A group without points leaves just the links and supports, whose objects are put aside.
    for (const FEATURE_RECORD* f : members_of({g.links, {}}, supports))
        std::ranges::copy(WELDPT_ask_frec_object_tags(f), std::back_inserter(aside));
    for (const FEATURE_RECORD* f : g.points) {
        const tag_t point = WELDPT_get_point_from_feature(f->ask_tag()), solid = FREC_ask_body_eid(*f);
        // Each weld is shown by one object, its solid if it has one. Show-through is set for both,
        // so the point is entered in `all` as well.
        shown.push_back(solid ? solid : point);
        all.push_back(point);
        if (solid) all.push_back(solid);
    }
    WELD_put_objs_in_const_layer2(aside);
    Place(kind, shown);
    DSS_ATTR_set_show_through(all, d.show_through_work_part_state || d.show_through_assembly_state);
}

// Points that are not edited stay, and so does what they rest on.
void renew_members(Data& d, Features members) {
    FEATURE_RECORD& set = *d.edit_fset;
    std::set<const FEATURE_RECORD*> staying(members.begin(), members.end());
    Features before = FSET_ask_group_members(set);
    FREC_sort_frecs(before);
    OM::Set going;
    // Goes from the last feature to the first, so that the points that use a link are already in
    // `going` when the link itself is judged.
    for (auto old = before.rbegin(); old != before.rend(); ++old) {
        if (staying.contains(*old)) continue;
        // Without a picked point the whole set is edited, and every old point that has not stayed
        // goes. If P2 of P1, P2 and P3 was picked and replaced, only P2 goes, and the other two
        // are put back among the members.
        const bool is_edited = !d.edit_point.tag || (*old)->ask_tag() == d.edit_point.tag;
        if (WELDPT_is_weldpt_type(*old) ? is_edited : IsLinkUnused(**old, &set, going))
            going.insert((*old)->ask_tag());
        else
            members.push_back(*old);
    }
    // Members that stay were appended from last to first, behind the new ones; sorting brings them
    // back into order.
    if (d.edit_point.tag) FREC_sort_frecs(members);
    WELDPT_replace_fset_members(set, members);
    // Deletion is logged only after the set has been given its new members and no longer holds
    // these.
    for (const tag_t t : going) UPDATE_log_object_to_delete(t);
}
} // namespace

void WELDPT_set_csys_blank_status(FEATURE_RECORD* set, const Data& d) {
    tag_list systems;
    for (const FEATURE_RECORD* point : WELDPT_get_all_WeldPtParms(set).points)
        if (const tag_t csys = WELDPT_ask_frec_csys(point)) systems.push_back(csys);
    if (systems.empty()) return;
    // Either state is enough to bring the systems to the work layer; they are put aside only when
    // both are off.
    if (!d.csys_work_part_state && !d.csys_assembly_state) return WELD_put_objs_in_const_layer2(systems);
    WELD_move_objs_to_work_layer2(systems);
    Place(KindOf(set->ask_tag()), systems);
}

// The step that a script has left out.
static std::string why_no_points(const Data& d) {
    const std::string none = "No weld point will be created. ";
    // The questions follow the order of the steps, so the message names the first one that is
    // missing.
    if (!WELDUI_SPOT_is_multiple_or_single(d)) return none + "There is nothing to make them from.";
    if (d.refsheet_sets.empty()) return none + "SetFaceSet, CommitFaceSets and CommitReferenceSheets come first.";
    if (d.point_method == Record::Method::Single) return none + "CreateSingleWeldPoint adds one.";
    return none + "CommitReferenceSheets(Creation) makes the sheets; then each needs a guide (SetFirstSection, "
                  "CreateOffsetCurve, "
                  "CommitSection) and CalculateWeldPoints.";
}

// The features remember a direction as an object only.
static void keep_direction(Data& d) {
    // A zero vector means that an object was given, or nothing at all; then the object in the data
    // stays.
    if (d.projection_method != Record::Projection::AlongVector || d.project_direction == Vector3{}) return;
    d.projection_direction = DIRR_create_doubles(PartAtWork(), {}, d.project_direction);
    ES__geom_set_condemned(d.projection_direction); // it goes with them
    // Cleared so that a second commit does not make another direction object from the same vector.
    d.project_direction = {};
}

static void check(const Data& d, const std::vector<Spot*>& spots) {
    const bool is_edit = WELDUI_SPOT_is_edit(d);
    // Written as "not above zero" so that a value that is not a number is refused too.
    if (!(d.distance_tolerance > 0)) ERROR_raise(Fault::wrong_argument, "The distance tolerance has to be above zero");
    for (const Spot* s : spots)
        if (std::min({s->hole_size, s->slot_width, s->slot_length, s->stud_size}) < 0)
            ERROR_raise(Fault::wrong_argument, "The size of an opening or a stud cannot be below zero");
    if (WELDUI_SPOT_is_from_points(d) && d.output_type == Record::Output::Associative)
        mtStatusAreaImmediate("Weld points made from plain points are fixed");
    if (is_edit && !d.mirror_by_type) mtStatusAreaImmediate("MirrorByType counts only when images are made");
    // An edit with the method FromPoints is refused even if there are points.
    if (spots.empty() || (is_edit && WELDUI_SPOT_is_from_points(d)))
        ERROR_raise(Fault::no_weld_points, why_no_points(d));
    if (!Is(d.weld_type, Trait::point | Trait::aid))
        ERROR_raise(Fault::wrong_argument, "Fillet and groove welds are not made as weld points");
}

static std::vector<Maker::Made> make_points(Data& d) {
    Maker maker(d);
    if (WELDUI_SPOT_is_multiple_or_single(d))
        maker.MakeRows();
    else
        maker.MakeFromSources();
    // Moved explicitly, because a member of a local object would otherwise be copied on return.
    return std::move(maker.made);
}

// `is_one_picked`: of an edited set only this point was asked for.
static FEATURE_RECORD& gather(Data& d, const Group& g, const Features& supports, bool is_one_picked) {
    // A group comes into being only with a point in it, so the first one exists. Its kind stands
    // for the set.
    const int kind = KindOf(g.points[0]->ask_tag());
    show(d, g, supports, kind);
    if (!WELDUI_SPOT_is_edit(d)) return WELDPT_create_fset(members_of(g, supports), kind);
    renew_members(d, members_of(g, supports));
    // With one picked point the others keep their kind, so the kind of the set is left alone.
    if (!is_one_picked) parms_of<WeldFsetParms>(d.edit_fset)->SetCollectionType(kind);
    // The next commit of the same edit has to start from the points made now.
    d.edit_points.assign(g.points.begin(), g.points.end());
    return *d.edit_fset;
}

Features PointCommand::Commit(Data& d) {
    const std::vector<Spot*> spots = d.Points();
    const bool is_edit = WELDUI_SPOT_is_edit(d);
    // Comes before the part is changed, so that wrong input is refused while there is nothing to
    // take back.
    check(d, spots);
    if (d.point_method == Record::Method::Multiple) // a spacing that is refused here could not be opened again
        for (auto& row : d.refsheet_sets) WELDPT_calculate_multiple_weld_points(d, row);
    keep_direction(d);
    // Has to precede supports_of, which collects the features of the links from the face sets.
    LinkFaceSets(d);
    const Features supports = supports_of(d);
    if (is_edit) {
        // Done before the points are made, because `make` takes spot.feature as the old feature to
        // be changed or replaced.
        hand_on_features(d, spots);
        if (const Features old = WELDPT_get_WeldFsetParms_children(d.edit_fset).points; !old.empty())
            OrderLinks(supports, *old[0]);
    }

    // make_points moves edit_point on to the new feature, but renew_members has to know which old
    // point was picked. So the picked one is put back while the sets are gathered, and the
    // successor takes its place afterwards.
    const Data::Feature picked = d.edit_point;
    const std::vector<Maker::Made> made = make_points(d);
    const Data::Feature successor = std::exchange(d.edit_point, picked);
    Features sets;
    // An edit and points in rows or singly give one set. Only new points made from sources are
    // split, one set for each set their sources come from.
    for (const Group& g : group(made, is_edit || WELDUI_SPOT_is_multiple_or_single(d))) {
        sets.push_back(&gather(d, g, supports, picked.tag));
        WELDPT_set_csys_blank_status(sets.back(), d);
    }
    d.edit_point = successor;
    // Cleared before the scaffolding is gone through, so that the data no longer refers to a sheet
    // on which no weld rests.
    if (!needs_sheet(d)) d.ref_sheet_feature = {};
    WELDUI_SPOT_drop_stale_scaffolding(d);
    return sets;
}

// Writes the method directly. Unlike set_method it neither frees sections nor follows the sources,
// and it opens no undo step, so the data must already suit the method.
static Features commit_as(Record::Method method, Data& d) {
    d.point_method = method;
    return PointCommand::Commit(d);
}
Features WELDUI_SPOT_create_multiple_point_feature(Data& d) { return commit_as(Record::Method::Multiple, d); }
Features WELDUI_SPOT_create_single_point_feature(Data& d) { return commit_as(Record::Method::Single, d); }
Features WELDUI_SPOT_create_mirror_point_feature(Data& d) { return commit_as(Record::Method::Mirror, d); }
Features WELDUI_SPOT_create_translate_point_feature(Data& d) { return commit_as(Record::Method::Translate, d); }
Features WELDUI_SPOT_create_from_points_point_feature(Data& d) { return commit_as(Record::Method::FromPoints, d); }
