// The steps of a commit that need nothing but the record.
#include "weld/kinds/groove/commit.h"
#include "host/ui/display.h"
#include "weld/base/commit/steps.h"
#include "weld/base/design/naming.h"
#include "weld/base/feature/dependents.h"
#include "weld/base/geometry/seeds.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/reconnect/sections.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/feature.h"
#include "weld/kinds/groove/terms.h"

namespace KYR::Weld::Groove {
// A set whose faces lie in the work part already, neither seen through a transform nor linked, is
// left untouched. For any other, every face is linked, and the collector, help point and bottom
// edges are rebuilt on the copies.
void BringIntoWorkPart(GWELD_data_set_s& set, Utils::LinkMethod method, const CpdCreation* creation) {
    const auto* picked = OM::find_as<SC_collector>(set.faces);
    if (!picked || picked->AskEntities().empty()) ERROR_raise(Fault::plate_without_faces);
    const tag_t part = PartAtWork();
    tag_list faces;
    bool at_home = picked->ask_part() == part;
    for (const auto& [face, xform] : picked->AskEntities()) {
        // A linked face cannot be cut: the weld goes back to what it is a copy of.
        const tag_t source = xform || method == Utils::LinkMethod::faces ? 0 : SourceOf<EXTRACT_face_parms>(face);
        faces.push_back(source ? source : ShownThrough(xform, face));
        at_home = at_home && !xform && !source;
    }
    if (at_home) return;

    // Seed and middles have to be read now, as the set loses its old collector and section further
    // down.
    const std::optional<Seed> unpicked = FirstSeed(set.faces);
    const auto local = [&](const Point3& p) { return creation ? creation->Local(p) : p; };
    std::vector<Point3> middles = Utils::GetSectionCurveMidPoints(OM::find_as<SC_section>(set.bottom_edges));
    for (Point3& p : middles) p = local(p);
    const tag_list linked = Utils::LinkFaces(faces, {.method = method, .reuse = true}).faces;
    // A zero among the results stands for a face that got no copy, and a plate with a face missing
    // is not accepted.
    if (std::ranges::count(linked, 0u)) ERROR_raise(Fault::plate_without_faces);
    tag_list pieces; // other grooves may have parted the copy of a face
    for (const tag_t face : linked) std::ranges::copy(FREF_ask_pieces(face), std::back_inserter(pieces));
    set.faces = SC_collectorFactory::from_rules(part, {SC_face_rule(pieces)})->ask_tag();
    // A help point that lies on the first seed was not picked by anyone, so it may be given up
    // when the copy is in pieces.
    if (pieces.size() > linked.size() && unpicked && distance(unpicked->point, set.help_point) < fine)
        set.seed_face = 0; // the piece beside the other plate counts, and not the one in the middle
    else
        GWELD_set_help_point(set, local(set.help_point));
    // The old section belongs to the faces that were left behind. Its edges are found again on the
    // copies as those nearest to the old middles.
    set.bottom_edges = 0;
    if (middles.empty()) return;
    SC_section* edges = SC_sectionFactory::object(part);
    edges->AddRule(SC_edge_rule(WELDPT_ask_edges_nearest_points(middles, linked).edges));
    set.bottom_edges = edges->ask_tag();
}

// When the build fails, RaiseWithAdvice gets the chance to raise a clearer error; if it returns,
// the first one goes on to the caller. The design feature is tied only to a weld that is new,
// which the record still tells after the local pointer has been set.
FEATURE_RECORD* UpdateFeature(GWELD_appl_data_s record, tag_t design_feature) {
    FEATURE_RECORD* weld = record.frec;
    try {
        if (weld)
            FREC_edit(*weld, record);
        else
            weld = &FREC_create(WeldGrooveBCParms::ThisClass(), record);
    } catch (const Error::Exception& e) {
        RaiseWithAdvice(e.askCode(), record);
        throw; // nothing better can be said
    }
    if (!record.frec) CpdUpdateDesignFeatureOfWeldFeature(*weld, design_feature);
    return weld;
}

static void describe(tag_t weld, const GWELD_appl_data_s& groove) {
    const GWELD_section_parms_s& s = groove.section;
    // A missing value deletes the attribute, so that an edited weld does not keep one from its
    // former shape.
    const auto write = [&](const char* title, const char* value) {
        if (value)
            WELD_assign_str_attribute(weld, title, value);
        else
            WELD_delete_attribute(weld, title);
    };
    const bool cuts = groove.prepare_edges != GWELD_preparation::none && s.groove_type != GWELD_edges::prepared;
    write(Title::prepared_edges, IsFlared(s.groove_shape) ? nullptr : cuts ? "Yes" : "No");
    write(Title::weld_type, GWELD_find_weldtype_str(s.groove_shape));
    write(Title::output_type, GWELD_find_output_type_str(groove.output_type));
    write(Title::contour_shape, GWELD_find_contour_shape_str(s.contour_shape));
    if (s.has_root_penetration)
        SetFormattedNumber(weld, "Root Penetration", s.root_penetration.value);
    else
        WELD_delete_attribute(weld, "Root Penetration");
    SetMark(weld, Title::field_weld, groove.field_weld);
    write(Title::method, groove.skip_method == GWELD_method::skip ? "Skip" : "Continuous");
}

void PlaceAndDescribe(const Features& welds) {
    // The first weld speaks for all in its links and its output type, so the list must not be
    // empty.
    const GWELD_appl_data_s first = ReadGroove(*welds.front());
    for (FEATURE_RECORD* link : LinksOf(first))
        if (parms_of<EXTRACT_face_parms>(link))
            PlaceLinks({&link, 1});
        else
            WELD_put_objects_in_layer(WELD_ask_pref_weld_object_layer(), FREC_ask_body_eids(*link));

    tag_list bodies; // also those of suppressed welds, for the day when they come back
    Identifiers identifiers;
    // One set of identifiers is passed through the whole loop, so that each weld is numbered with
    // knowledge of those before it.
    for (FEATURE_RECORD* f : welds) {
        for (const BREF* body : FREC_ask_brefs(*f)) bodies.push_back(body->ask_tag());
        describe(f->ask_tag(), ReadGroove(*f));
        AssignId(*f, identifiers);
    }
    Place(Kind::groove, bodies,
          first.output_type == GWELD_output::fixed ? WELD_ask_pref_non_assoc_color() : WELD_ask_pref_assoc_color());
    DSS_REGEN_regen_objs_in_views(bodies);
}
} // namespace KYR::Weld::Groove

// The older builder makes one feature at a time, be it a whole weld or one segment.
FEATURE_RECORD& KYR::WeldGrooveBCParms::CommitItems(FEATURE_RECORD* edited) {
    using namespace Weld::Groove;
    WELD_pref_populate_udo_data();
    GWELD_appl_data_s record(scale_of(ask_part()));
    read_parms(true, record);
    record.frec = edited;
    // Has to be read before the feature changes, since DropUnusedLinks compares these links with
    // the ones still in use.
    const Features links_before = edited ? LinksOf(Weld::ReadGroove(*edited)) : Features{};
    // Linking needs the help points to carry them over. They are evaluated again afterwards
    // because the sets may then hold other faces, or no seed face at all.
    GWELD_evaluate_help_points(record);
    BringIntoWorkPart(record.first_set, LinkMethodFor(record));
    if (record.number_of_face_sets != 1) BringIntoWorkPart(record.second_set, LinkMethodFor(record));
    GWELD_evaluate_help_points(record);
    Features members = LinksOf(record);
    if (edited) Weld::OrderLinks(members, *edited);

    FEATURE_RECORD* weld = UpdateFeature(record);
    PlaceAndDescribe({weld});
    FEATURE_RECORD* set = Weld::SetOf(*weld);
    // The links come first in the set and the welds after them. An edited weld keeps its set and
    // only has the members replaced.
    std::ranges::copy(Weld::SetMembers<WeldGrooveBCParms>(*weld), std::back_inserter(members));
    if (set)
        WELDPT_replace_fset_members(*set, members);
    else
        set = &WELDPT_create_fset(members, Weld::Kind::groove);
    // Comes last, when the set no longer holds the links that are to go.
    Weld::DropUnusedLinks(links_before, members, set);
    return *weld;
}
