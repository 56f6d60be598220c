// Welds that are put together from plain features in a set with the name of their kind: guides, sides, parts.
#include "host/feature/datums.h"
#include "host/feature/fset.h"
#include "host/feature/links.h"
#include "host/feature/modelling.h"
#include "host/feature/smart.h"
#include "host/kernel/measure.h"
#include "host/om/refs.h"
#include "host/part/group.h"
#include "host/part/xform.h"
#include "host/system/defaults.h"
#include "tests/weld/tools/finder/assembly.h"
#include "toy_weld.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/faults.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/feature/measures.h"
#include "weld/base/feature/named_sets.h"
#include "weld/base/feature/search.h"
#include "weld/base/feature/sides.h"
#include "weld/base/feature/sources.h"
#include "weld/base/feature/stack_faces.h"
#include "weld/kinds/point/spot_info.h"
#include "weld/tools/queries/guides.h"

using namespace KYR;
using namespace KYR::Weld;
using test::line;

namespace {
using Features = std::vector<FEATURE_RECORD*>;
using Ref = OM::Ref<OM::Object>;

// A web on a plate, both components. The root of their weld runs along x from the origin.
class NamedSets : public assembly::Assembly {
  protected:
    // The plate's top is z = 0 and the web's side is y = 0, so both meet in the x axis from 0 to
    // 100. The order matters: the links are made from the faces found here, and the expected parts
    // are the bodies of those faces, plate first.
    void SetUp() override {
        Assembly::SetUp();
        plate = add("PLATE", assembly::block({0, -50, -10}, {100, 50, 0}));
        web = add("WEB", assembly::block({0, -10, 0}, {100, 0, 50}));
        top = face(plate, {50, 20, 0});
        side = face(web, {50, 0, 20});
        links = {link(top), link(side)};
        joined = {{ES_solid_ask_body(top)}, {ES_solid_ask_body(side)}};
    }
    // The copy is made from the face in the component's own part, and the context says through
    // which occurrence it is seen. That is what lets the copy follow the component when it is
    // moved.
    static FEATURE_RECORD* link(tag_t shown) {
        return &WELDPT_create_linked_face(OCC_ask_prototype_of_occ(shown),
                                          XFORM_assy_context_parms_create(0, OCC_ask_part_occurrence(shown)));
    }
    // The parameters must be complete before the feature is created from them, so the caller fills
    // them in through define. P cannot be deduced from a lambda and has to be named in the call.
    template <class P> FEATURE_RECORD* make(const std::function<void(P&)>& define) {
        P& parms = *OM::create<P>(part);
        define(parms);
        return &FREC_create(parms);
    }
    // The name alone tells the weld functions what the set is, so the same members can be tried
    // under several names. The update must succeed before anything is asked of the set.
    FEATURE_RECORD& named(const std::string& name, const Features& members) {
        FEATURE_RECORD& set = CM_create_frec(*OM::create<FSET_parms>(part));
        FSET_populate_feature(set, members, false, name);
        EXPECT_EQ(UPDATE_do_update().code, 0);
        return set;
    }
    static ObjectRefs refs(const tag_list& tags) { return OM::refs_to(tags); }
    // A closed right-angled triangle in the plane x = 0 with legs of 6, so its area is 18. Swept
    // over a length of 100 it gives a volume of 1800. Each call creates new lines.
    static ObjectRefs triangle() {
        return refs({line({0, 0, 0}, {0, 6, 0}), line({0, 6, 0}, {0, 0, 6}), line({0, 0, 6}, {0, 0, 0})});
    }
    FEATURE_RECORD* sweep(const tag_list& guide) {
        return make<SWEEP_swept_parms>([&](auto& p) { p.SetProfile(triangle()), p.SetGuide(refs(guide)); });
    }
    // The two curves go in as separate guides, unlike the single chain of curves that sweep takes.
    FEATURE_RECORD* swept(tag_t first, tag_t second) {
        return make<FF_SWEPT_PARMS>([&](auto& p) {
            p.SetSection(triangle());
            p.SetGuides(std::vector{refs({first}), refs({second})});
        });
    }
    // Cuts 10 off each end of an edge that runs from x = 0 to 100, which leaves 80.
    FEATURE_RECORD* trim(tag_t edge) {
        return make<TRCRV_parms>([&](auto& p) {
            p.SetStringToTrim(refs({edge}));
            p.SetFrom(Point3{10, 0, 0});
            p.SetTo(Point3{90, 0, 0});
        });
    }
    // Throws if the feature has made nothing, so a failed feature does not go on as tag 0.
    static tag_t curve(const FEATURE_RECORD* f) { return FREC_ask_rm_children(*f).at(0); }
    static tag_t body(const FEATURE_RECORD* f) { return FREC_ask_body_eid(*f); }
    // The kernel measures in cubic metres; the factor turns that into cubic millimetres.
    static double volume(tag_t body) { return BV_TOPOL_eval_mass_props(PX_ask_ptag_of_ky_eid(body)).amount * 1e9; }
    // Picks the edge nearest to the place. The face must have at least one edge, since the minimum
    // of an empty range is undefined.
    static tag_t edge_at(tag_t face, const Point3& p) {
        return std::ranges::min(weld_modl_ask_face_edges(face), {},
                                [&](tag_t e) { return WELD_modl_ask_minimum_dist(e, 0, {}, p).distance; });
    }

    // These are tags as seen in the assembly. To reach the same face in the component's own part,
    // the tests ask for its prototype.
    tag_t plate = 0, web = 0, top = 0, side = 0;
    Features links;
    ConnectedParts joined;
};
} // namespace

TEST_F(NamedSets, AFilletRunsWhereItsLinkedFacesMeet) {
    // The root is computed from the two linked sheets and not drawn, so it moves with them.
    FEATURE_RECORD* root = make<ICURVES_parms>([&](auto& p) {
        p.SetFirst(refs({body(links[0])}));
        p.SetSecond(refs({body(links[1])}));
    });
    const tag_t guide = curve(root);
    FEATURE_RECORD* weld = sweep({guide});
    FEATURE_RECORD& set = named("FILLET_WELD", {links[0], links[1], root, weld});
    const tag_t t = set.ask_tag();
    EXPECT_NEAR(volume(body(weld)), 1800, 1e-6);
    // The linked sheets are bodies in the same set, but only the sweep's body is the weld.
    EXPECT_EQ(WELD_ask_body_id(t), tag_list{body(weld)});
    EXPECT_EQ(WELD_ask_guide_curves(t), tag_list{guide});
    // The sides are the faces of the components and not the linked copies that are in the set.
    EXPECT_EQ(WELD__ask_sel_faces_from_feature(set), (WELD_sides{{{top}, {side}}}));
    EXPECT_EQ(AskConnectedParts(body(weld)), joined);
    EXPECT_EQ(FindLegacyWeldSetOfObject(body(weld)), (LegacyWeldSet{true, t}));
    // Asked about the weld feature itself, the search answers with that feature; asked about its
    // body, it answers with the set. A linked sheet leads to neither.
    EXPECT_EQ(FindLegacyWeldSetOfObject(weld->ask_tag()), (LegacyWeldSet{true, weld->ask_tag()}));
    EXPECT_EQ(FindLegacyWeldSetOfObject(body(links[0])), LegacyWeldSet{});
    // This search takes a mask with one bit for each named set, while the one below takes the
    // number of a kind, where Kind::count asks for every kind.
    EXPECT_EQ(WELD_locate_welds(part, 1u << NamedSet::fillet), Features{&set});
    EXPECT_EQ(WELD_locate_welds2(part, Kind::count), Features{&set});

    // It is a living feature: the curve keeps its tag when the plate moves.
    const auto* instance = OM::find_as<OCC_instance>(OCC_ask_instance(plate));
    // The shift is put in front of the placement that the plate already has, so it is raised by 2
    // from where it stands.
    OCC_move_component(instance->ask_tag(),
                       concat_matrices(get_translation_matrix(0, 0, 2), instance->ask_placement()));
    UPDATE_do_update();
    // The evaluator gets the tag taken before the move and finds the curve at its new height.
    EXPECT_NEAR(CurveEvaluator(guide).ends().start.z, 2, 1e-9);
}

TEST_F(NamedSets, ASweptMemberCountsBeforeSweeps) {
    // The toe runs parallel to the root at a distance of 6, the length of the triangle's leg, so
    // the section fits both guides all the way.
    const tag_t root = line({0, 0, 0}, {100, 0, 0}), toe = line({0, 6, 0}, {100, 6, 0});
    FEATURE_RECORD *other = sweep({root}), *weld = swept(root, toe);
    const tag_t set = named("FILLET_WELD_NON_ASSOCIATIVE", {other, weld}).ask_tag();
    // The plain sweep comes first among the members, but the guides are those of the swept
    // feature.
    EXPECT_EQ(WELD_ask_guide_curves(set), (tag_list{root, toe}));
    EXPECT_FALSE(FindLegacyWeldSetOfObject(body(other)).found);
    // A search for the associative name does not find the non-associative set.
    EXPECT_TRUE(WELD_locate_welds(part, 1u << NamedSet::fillet).empty());
    EXPECT_EQ(WELD_ask_groove_or_edge_guide(named("EDGE_WELD_NON_ASSOCIATIVE", {weld}).ask_tag()),
              (std::array{root, toe}));
    // The same swept feature in a fillet set gives two zeros here, since the question is meant for
    // grooves and edge welds.
    EXPECT_EQ(WELD_ask_groove_or_edge_guide(set), (std::array<tag_t, 2>{}));
    // The second guide moves from 6 away to 20 away while the leg of the section stays 6.
    EXPECT_NE(code_of([&] { swept(root, line({0, 6, 0}, {100, 20, 0})); }), 0) << "the section cannot follow both";

    // It knows its parts by their numbers alone.
    const std::string title = PMAN_ask_string("Weld_ConnectedPartTitle");
    // This attribute says under which title the parts carry their numbers; here that is NUMBER.
    Attr::SetUserAttribute(body(weld), "Part Number Title", "NUMBER");
    // One attribute for each side lists numbers separated by commas. The parts come back in the
    // order of the list, web before plate, and a number that no part has is left out.
    Attr::SetUserAttribute(body(weld), title + " 1", "W,P,unknown");
    Attr::SetUserAttribute(body(weld), title + " 2", "p");
    // The plate bears its number on the component and the web on its body; both are found, and the
    // answer gives bodies in either case.
    Attr::SetUserAttribute(plate, "NUMBER", "P");
    Attr::SetUserAttribute(joined[1][0], "NUMBER", "W");
    EXPECT_EQ(WELD_ask_connected_parts(set), (ConnectedParts{{joined[1][0], joined[0][0]}, {}}));
}

TEST_F(NamedSets, AGrooveHasTheEdgesThatItsGuidesWereTrimmedFrom) {
    const Point3 far{50, 50, 0}, high{50, 0, 50};
    // The guides are trimmed from edges of the linked copies, so finding the component's edges
    // takes two steps: from the trimmed curve to the copy, and from the copy to its source.
    FEATURE_RECORD *first = trim(edge_at(WELDPT_ask_linked_face(links[0]), far)),
                   *second = trim(edge_at(WELDPT_ask_linked_face(links[1]), high));
    // Two lines of 40 and 60 are joined into one curve, which tells this root apart from the
    // trimmed guides.
    FEATURE_RECORD* root = make<CRV_JOIN_feature_parms>([&](auto& p) {
        p.SetChain(refs({line({0, 0, 0}, {40, 0, 0}), line({40, 0, 0}, {100, 0, 0})}));
    });
    FEATURE_RECORD* weld = swept(curve(root), line({0, 6, 0}, {100, 6, 0}));
    FEATURE_RECORD& set = named("GROOVE_WELD", {links[0], links[1], first, second, root, weld});

    const WELD_sweep_s data = WELD__grv_edg_edit_get_data(set);
    // The order is fixed: first side, second side, root.
    EXPECT_EQ(data.guides, (std::array{curve(first), curve(second), curve(root)}));
    // The guide is the trimmed curve, 80 long, while the edges below are the whole edges in the
    // components.
    EXPECT_NEAR(CurveEvaluator(data.guides[0]).length(), 80, 1e-9);
    EXPECT_EQ(data.edges, (WELD_sides{{{edge_at(top, far)}, {edge_at(side, high)}}}));
    EXPECT_EQ(data.body, body(weld));
    EXPECT_EQ(WELD_ask_groove_or_edge_guide(set.ask_tag()), (std::array{curve(first), curve(second)}));
    EXPECT_EQ(WELD_ask_connected_parts(set.ask_tag()), joined);
    // Three trimmed curves without a joined root or a swept weld give no edges at all, not even
    // those that could be traced.
    EXPECT_EQ(WELD__grv_edg_edit_get_data(
                  named("GROOVE_WELD", {first, second, trim(edge_at(WELDPT_ask_linked_face(links[0]), far))}))
                  .edges,
              WELD_sides{});

    // A flared one has faces instead.
    FEATURE_RECORD* meeting = make<ICURVES_parms>([&](auto& p) {
        // Here the faces of the links are intersected, and in the first test their whole bodies.
        p.SetFirst(refs({WELDPT_ask_linked_face(links[0])}));
        p.SetSecond(refs({WELDPT_ask_linked_face(links[1])}));
    });
    const tag_t flared = named("GROOVE_WELD", {meeting, weld}).ask_tag();
    // Without edges to follow, each side holds a single 0. Only when the body is marked as a
    // flared bevel are the parts read from the faces that meet.
    EXPECT_EQ(WELD_ask_connected_parts(flared), (ConnectedParts{{0}, {0}}));
    Attr::SetUserAttribute(body(weld), "Weld Type", "GROOVE-FLARED BEVEL");
    EXPECT_EQ(WELD_ask_connected_parts(flared), joined);
}

TEST_F(NamedSets, ATapeLiesBetweenTheSheetsThatItMeasures) {
    // The lines are kept because the guide curves of a tape are compared with them below.
    const ObjectRefs outline = triangle();
    FEATURE_RECORD* tape = make<SWEEP_extruded_parms>([&](auto& p) {
        p.SetProfile(outline), p.SetWay(Vector3{10, 0, 0});
    });
    // The area of 18 times the length of 10.
    EXPECT_NEAR(volume(body(tape)), 180, 1e-6);
    // The tape alone does not know its sheets; the distance feature added below names them.
    EXPECT_EQ(WELD__get_tape_faces(named("TAPE", {tape})), WELD_sides{});
    FEATURE_RECORD* gap = make<GEXP_parms>([&](auto& p) {
        p.SetFirst(Ref::of(body(links[0])));
        p.SetSecond(Ref::of(body(links[1])));
    });
    const tag_t set = named("TAPE", {links[0], links[1], gap, tape}).ask_tag();
    // An associative tape gives the lines of its outline as guides.
    EXPECT_EQ(WELD_ask_guide_curves(set), TagsOf(outline));
    EXPECT_EQ(WELD_ask_connected_parts(set), joined);

    EXPECT_EQ(WELD_ask_connected_parts(named("SEAM_WELD", {gap}).ask_tag()), joined) << "so does a seam";

    const tag_t loose = test::block(part, {}, 10, 10, 1), guide = line({0, 5, 0}, {10, 5, 0});
    // The block is a bare body so far. It needs a feature before WeldOf can find one to put into
    // the set.
    CM_create_brep_frecs(part);
    // The group is the one link between the body and its guide, as neither comes from a feature
    // that names the other.
    GROUP_create(part, std::array{loose, guide});
    EXPECT_EQ(WELD_ask_guide_curves(named("TAPE_NON_ASSOCIATIVE", {WeldOf(loose)}).ask_tag()), tag_list{guide});
}

TEST_F(NamedSets, APlugJoinsThePlateOfItsRimToTheOneUnderIt) {
    // The rim is the edge at y = 0 of the web's upper face, 50 above the plate.
    const tag_t rim = edge_at(face(web, {50, -5, 50}), {50, 0, 50});
    FEATURE_RECORD& linked =
        WELDPT_create_linked_curve(OCC_ask_prototype_of_occ(rim), XFORM_assy_context_parms_create(0, web), true);
    // The rim's projection onto the plate ties the two parts together: its curve leads to the
    // upper part and its face to the lower one.
    FEATURE_RECORD* shadow = make<CPROJ_normal_feature_parms>([&](auto& p) {
        p.SetCurve(Ref::of(curve(&linked)));
        p.SetFace(Ref::of(WELDPT_ask_linked_face(links[0])));
    });
    // The part with the rim comes first, so the order is the reverse of that in joined.
    EXPECT_EQ(WELD_ask_connected_parts(named("PLUG_WELD", {&linked, shadow}).ask_tag()),
              (ConnectedParts{joined[1], joined[0]}));

    const tag_t own = WELDPT_ask_linked_face(links[1]);
    // The slot's outline is an edge of the linked face moved 3 within that face, so it starts from
    // the copy and not from the component.
    FEATURE_RECORD* inside = make<OFFCRV_feature_parms>([&](auto& p) {
        p.SetCurve(Ref::of(edge_at(own, {50, 0, 50})));
        p.SetFace(Ref::of(own));
        p.SetDistance(3.0);
    });
    // The projection is turned from the rim to the new curve; the update inside named carries this
    // out.
    parms_of<CPROJ_normal_feature_parms>(shadow)->SetCurve(Ref::of(curve(inside)));
    // For the offset curve the first side is the linked sheet itself and not the web's body, while
    // the plate is still traced to its component.
    EXPECT_EQ(WELD_ask_connected_parts(named("SLOT_WELD", {inside, shadow}).ask_tag()),
              (ConnectedParts{{body(links[1])}, joined[0]}));
}

TEST_F(NamedSets, TheSheetInAllOverlapsStandsForASeam) {
    // The second sheet overlaps the first by 5 x 10 x 1 = 50, and the third overlaps it by 4 x 10
    // x 1 = 40. The second and the third do not touch.
    const tag_list sheets{test::block(part, {}, 10, 10, 2), test::block(part, {5, 0, 1}, 10, 10, 2),
                          test::block(part, {-6, 0, -1}, 10, 10, 2)};
    CM_create_brep_frecs(part);
    const auto distance_to = [&](int i) {
        return make<GEXP_parms>([&](auto& p) { p.SetFirst(Ref::of(sheets[0])), p.SetSecond(Ref::of(sheets[i])); });
    };
    // The first sheet is the tool each time, so it alone takes part in both overlaps.
    const auto overlap_of = [&](int i) {
        return make<META_PARMS>([&](auto& p) { p.SetTarget(Ref::of(sheets[i])), p.SetTool(Ref::of(sheets[0])); });
    };
    const Features members{distance_to(1), overlap_of(1), distance_to(2), overlap_of(2)};
    EXPECT_NEAR(volume(body(members[1])), 50, 1e-6);
    // Sheet 0 is in both pairs and so stands for the seam. With a single pair that does not
    // decide, and the target of the overlap, sheet 1, is taken.
    EXPECT_EQ(WELD__ask_weld_faces(named("SEAM_WELD", members).ask_tag()).body, sheets[0]);
    EXPECT_EQ(WELD__ask_weld_faces(named("SEAM_WELD", {members[0], members[1]}).ask_tag()).body, sheets[1])
        << "of two, the first";
    // In the non-associative set the linked sheet is chosen, although it comes last and an overlap
    // is there too.
    const Features frozen{members[1], WeldOf(sheets[2]), links[0]};
    EXPECT_EQ(WELD__ask_weld_faces(named("SEAM_WELD_NON_ASSOCIATIVE", frozen).ask_tag()).body, body(links[0]));
}

TEST_F(NamedSets, AFaceExtractedWithinThePartLeadsToItsSource) {
    const tag_t block = test::block(part, {}, 10, 10, 2), source = ES_solid_ask_faces(block)[0];
    CM_create_brep_frecs(part);
    FEATURE_RECORD* extracted = make<EXTRACTED_face_parms>([&](auto& p) { p.SetSources(tag_list{source}); });
    // A link without a context and a plain extracted face must behave alike when the source is in
    // the same part.
    for (const FEATURE_RECORD* f : {&WELDPT_create_linked_face(source, 0), extracted}) {
        const tag_t copy = body(f), own = ES_solid_ask_faces(copy)[0];
        EXPECT_EQ(WELD_ask_linked_face_parent(own), source);
        EXPECT_EQ(WELD__ask_source_faces_of_sheet(copy), tag_list{source});
        // The list mixes a feature and a face. Each entry gives its source, so the same face comes
        // back twice.
        EXPECT_EQ(WELD__resolve_source_faces(tag_list{f->ask_tag(), own}, false), (tag_list{source, source}));
    }
}

TEST_F(NamedSets, SpotsTellTheCurveThatTheyWereMadeOn) {
    const tag_t guide = line({0, 20, 0}, {100, 20, 0});
    // The spot is extracted from a point on the curve. That point in between is the way back from
    // the spot to its guide.
    const auto on_guide = [&](double at) {
        return POINT_create_extract(part, POINT_create_on_curve(part, guide, at), 0);
    };
    const tag_list points{on_guide(0.25), on_guide(0.75), ES_create_point({}), on_guide(0)};
    // A point marked as the start is no spot, and so the list of bodies below leaves it out.
    Attr::SetUserAttribute(points[3], "Point Type", "start");
    FEATURE_RECORD* spots = make<POINT_feature_parms>([&](auto& p) { p.SetPoints(OM::refs_to(points)); });
    const tag_t other = named("Mine", {spots}).ask_tag();
    // The set is reported, but with false, because its name is not that of a weld.
    EXPECT_EQ(FindLegacyWeldSetOfObject(points[0]), (LegacyWeldSet{false, other}));
    EXPECT_EQ(code_of([&] { WELD_ask_guide_curves(other); }), Fault::not_a_feature);

    // Both sets hold the same points, so which one is found depends on whether welds or datums are
    // asked for.
    const tag_t set = named("SPOT_WELD", {spots}).ask_tag(), datums = named("PIN_DAT_LOCATION", {spots}).ask_tag();
    EXPECT_EQ(WELD_ask_body_id(set), tag_list(points.begin(), points.end() - 1));
    // Several points follow this curve, but it is listed once. The loose point adds nothing and
    // does no harm.
    EXPECT_EQ(WELD_ask_guide_curves(set), tag_list{guide});
    EXPECT_EQ(FindLegacyWeldSetOfObject(points[0]), (LegacyWeldSet{true, set}));
    EXPECT_EQ(FindLegacyWeldSetOfObject(points[2]), LegacyWeldSet{}) << "it follows no point";
    EXPECT_EQ(WELD_is_object_weld_or_datum(true, points[1]), set);
    EXPECT_EQ(WELD_is_object_weld_or_datum(false, points[1]), datums);

    const tag_t parent = WELD__ask_parent_point(points[0]);
    // The value 1_1 is the ending of the two titles below, where the face and the component are
    // kept as handles. The face is that of the component's own part, so the component is needed as
    // well to find it in the assembly.
    Attr::SetUserAttribute(parent, "Weldnumset", "1_1");
    Attr::SetUserAttribute(parent, "WeldConObject_1_1", OM::ask_handle(OCC_ask_prototype_of_occ(top)));
    Attr::SetUserAttribute(parent, "Weldpartocc_1_1", OM::ask_handle(plate));
    // What was written for the first spot also answers for the second.
    EXPECT_EQ(AskConnectedParts(points[1]), ConnectedParts{joined[0]});
    // The start point is left out, which leaves three.
    const auto met = WELD_ask_spot_face_data(set);
    ASSERT_EQ(met.size(), 3u);
    EXPECT_EQ(met[1].faces.at(0).face, top);
    // A position of 0.75 on a line from x = 0 to 100 is x = 75.
    test::expect_at(met[1].faces[0].position, {75, 20, 0});

    // The status counts only as text: a number under the same title changes nothing, whereas the
    // word Disassociated on one point makes the question fail for the whole set.
    Attr::SetUserAttribute(points[0], "Update Status", 1);
    EXPECT_EQ(WELD_ask_guide_curves(set), tag_list{guide});
    Attr::SetUserAttribute(points[0], "Update Status", "Disassociated");
    EXPECT_EQ(code_of([&] { WELD_ask_guide_curves(set); }), Fault::no_source_feature);
}
