// Process aids in a panel that an assembly uses twice. The panel is 100 x 60, z from -2 to 0, with a hole at (50, 30).
#include "host/feature/datums.h"
#include "host/feature/fset.h"
#include "host/feature/links.h"
#include "host/feature/modelling.h"
#include "host/feature/smart.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/occ.h"
#include "host/om/refs.h"
#include "host/part/udobj.h"
#include "host/system/memory.h"
#include "tests/weld/kinds/point/spots.h"
#include "weld/base/feature/entities.h"
#include "weld/base/feature/faults.h"
#include "weld/kinds/datum/aids/process_aid.h"
#include "weld/kinds/datum/faults.h"
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <gtest/gtest.h>

using namespace KYR;
using Weld::TagsIn;
using Features = std::vector<FEATURE_RECORD*>;
using Lists = std::vector<tag_list>;

namespace {
// Builds a small panel with features grouped into named sets, uses it twice in an assembly, and
// asks what a set measures and which set is its parent. The fixture makes the sets while the panel
// is the root part; work_in_second_use() then switches to the assembly, and answers come back as
// occurrences or as the panel's own tags. The queries hand out arrays and lists that the caller
// frees, which taken() does after copying them; this one needs count to be the array's true
// length. The manager is shared state, dropped in TearDown().
template <class T> std::vector<T> taken(T* array, int count) {
    std::vector<T> out(array, array + count);
    SM_free(array);
    return out;
}
// The pointer comes by value, so the caller's copy still holds the old address afterwards and must
// be filled anew before it is used again.
tag_list taken(qd_list_s* list) {
    const tag_list out = TagsIn(list);
    PROCESS_AID__delete_list(&list);
    return out;
}

class ProcessAids : public testing::Test {
  protected:
    // Declared first, so that it exists when the two parts ask for their paths and is removed
    // after the other members.
    const TemporaryFolder folder;
    const tag_t panel = PART_create(folder / "panel.prt", 0), root = PART_create(folder / "body.prt", 0);
    tag_t top = 0, side = 0, upper_rim = 0, lower_rim = 0, trim_edge = 0, plane = 0;
    tag_list uses;

    void SetUp() override {
        System::InitializeLibraries();
        CONTEXT_set_root_part_quiet(panel);
        // The kernel counts in metres: radius 5 about (50, 30), from z = -10 to 10, so the tool
        // sticks out of the 2 thick panel on both sides.
        const TopoDS_Shape hole = BRepPrimAPI_MakeCylinder(gp_Ax2({0.05, 0.03, -0.01}, gp::DZ()), 0.005, 0.02);
        const TopoDS_Shape blank = BRepPrimAPI_MakeBox(gp_Pnt(0, 0, -0.002), gp_Pnt(0.1, 0.06, 0));
        const tag_t body = BREF::create(panel, occ_new_body(BRepAlgoAPI_Cut(blank, hole).Shape())).ask_tag();
        CM_create_brep_frecs(panel);
        top = spots::face_near(body, {20, 20, 1});
        side = spots::face_near(body, {20, -1, -1});
        // (55, 30) is on the rim, 5 from the hole's centre; the same spot at z = -2 finds the
        // lower one.
        upper_rim = edge_near(top, {55, 30, 0});
        lower_rim = edge_near(spots::face_near(body, {20, 20, -3}), {55, 30, -2});
        trim_edge = edge_near(top, {50, 0, 0});
        auto* datum = OM::create<DATUM_PLANE>(panel);
        datum->SetOrigin({20, 0, 0});
        datum->SetDirection({1, 0, 0});
        plane = datum->ask_tag();
    }
    // The manager outlives a test, and some tests ask whether it is initialised.
    void TearDown() override { PROCESS_AID__mgr_delete(); }
    static tag_t edge_near(tag_t face, const Point3& p) {
        const tag_list edges = weld_modl_ask_face_edges(face);
        return edges[OPTCRV_ask_min_data_pt_to_curve(p, edges)->index];
    }
    // The tests make their sets first, in the panel, and the update brings them up to date before
    // the root changes. The panel then stands at y = 100 and 200, clear of itself as it is 60
    // deep, and the second use becomes the work occurrence.
    void work_in_second_use() {
        UPDATE_do_update();
        CONTEXT_set_root_part_quiet(root);
        for (const double y : {100, 200})
            OCC_add_component(root, folder / "panel.prt", get_translation_matrix(0, y, 0), "panel");
        uses = OCC_ask_part_occs_in_part(root, panel);
        CONTEXT_set_work_occ_quiet(uses[1]);
    }
    // The occurrence of a panel object in one use, by default the one worked in; uses is empty
    // until work_in_second_use() has run.
    tag_t shown(tag_t t, int use = 1) const { return OCC_find_occurrence(uses[use], t); }

    // ---- members
    template <class P, class Fill> FEATURE_RECORD* member(const Fill& fill) {
        P& parms = *OM::create<P>(panel);
        fill(parms);
        return &FREC_create(parms);
    }
    template <class P> FEATURE_RECORD* link(tag_t source) {
        return member<P>([&](P& p) { p.SetSources({&source, 1}); });
    }
    FEATURE_RECORD* join(tag_t curve) {
        return member<CRV_JOIN_feature_parms>([&](auto& p) { p.SetChain(OM::refs_to({&curve, 1})); });
    }
    FEATURE_RECORD* points(const tag_list& some) {
        return member<POINT_feature_parms>([&](auto& p) { p.SetPoints(OM::refs_to(some)); });
    }
    FEATURE_RECORD* axis(tag_t point, tag_t direction = 0) {
        return member<DAXIS_point_dir_parms>([&](auto& p) {
            p.SetPoint(OM::Ref<POINT>::of(point));
            p.SetDirection(OM::Ref<DIRECTION>::of(direction ? direction : DIRR_create_doubles(panel, {}, {0, 0, 1})));
        });
    }
    FEATURE_RECORD* section() {
        return member<INTSEC_parms>([&](auto& p) {
            p.SetPlanes(OM::refs_to({&plane, 1}));
            p.SetObjects(OM::refs_to({&top, 1}));
        });
    }
    static tag_t made_by(const FEATURE_RECORD* f) { return FREC_ask_rm_children(*f).at(0); }
    // The point hangs on the top through surface parameters rather than free coordinates, so a set
    // can be traced from it to the face.
    tag_t on_top(double x) const { return POINT_create_on_surface(panel, POINT_normalize_surf_parms(top, {x, 10, 0})); }
    // A point that follows another is what ties a point's set to its parent: the parent has an
    // axis on the followed point.
    tag_t following(tag_t point) const { return POINT_create_extract(panel, point, 0); }
    // For top and side, z cross y, this runs along x, the direction of the edge they share; for
    // top and plane it runs along y.
    tag_t across(tag_t a, tag_t b) const {
        return DIRR_create_cross(panel, DIRR_create_normal(panel, a), DIRR_create_normal(panel, b));
    }
    tag_t set(const char* name, const Features& members) const {
        // The feature is created empty and gets its members and its name afterwards; the name is
        // what makes it a datum, a vector or a weld.
        FEATURE_RECORD& f = CM_create_frec(*OM::create<FSET_parms>(panel), panel);
        FSET_populate_feature(f, members, false, name);
        return f.ask_tag();
    }

    // ---- answers
    struct Objects {
        tag_list points, axes;
        Lists geometry{};
    };
    static Objects objects_of(tag_t set) {
        int n_points, n_axes, n_lists, *counts;
        tag_t *some_points, *axes, *geometry;
        EXPECT_EQ(
            PROCESS_AID_ask_datum_objects(set, &n_points, &some_points, &n_axes, &axes, &n_lists, &counts, &geometry),
            0);
        Objects out{taken(some_points, n_points), taken(axes, n_axes)};
        const tag_t* next = geometry;
        // The geometry is one flat array cut up by the counts: counts 2, 1 over t, s, e give {t,
        // s} and {e}. It is freed last, as next walks through it.
        for (const int count : taken(counts, n_lists)) out.geometry.emplace_back(next, next + count), next += count;
        SM_free(geometry);
        return out;
    }
    QD_PROCESS_AID_sel_data_u picked_for(tag_t set) const {
        QD_PROCESS_AID_sel_data_u data;
        EXPECT_EQ(PROCESS_AID__ask_selected_geometry(set, uses[1], &data), 0);
        return data;
    }
    static tag_t parent_of(tag_t set) {
        tag_t parent = 0;
        EXPECT_EQ(PROCESS_AID_ask_parent_feature(set, &parent), 0);
        return parent;
    }
    static tag_list children_of(tag_t set) {
        int count;
        tag_t* children;
        EXPECT_EQ(PROCESS_AID_ask_children_features(set, &count, &children), 0);
        return taken(children, count);
    }
};
} // namespace

TEST(ProcessAidNames, AreFoundExactlyOrByTheirFormerName) {
    QD_PROCESS_AID_types_e kind{};
    EXPECT_EQ(PROCESS_AID__ask_feat_set_type("HOLE_DAT_LOCATION_NA", &kind), 0);
    EXPECT_EQ(kind, 0x20u);
    EXPECT_EQ(PROCESS_AID__ask_feat_set_type("hole_dat_location", &kind), Fault::not_a_feature);
    char* name = nullptr;
    PROCESS_AID__ask_feat_set_string(QD_PROCESS_AID_types_e(6), &name);
    EXPECT_STREQ(name, "HOLE_DAT_LOCATION");
    SM_free(name);
    // The freed pointer is still in name, so null afterwards proves that the call wrote it.
    EXPECT_EQ(PROCESS_AID__ask_feat_set_string({}, &name), 0);
    EXPECT_EQ(name, nullptr);
}

TEST(TagLists, HoldEachTagOnceAndTellWhatIsWrong) {
    qd_list_s* list = nullptr;
    // Starts as 1, so the 0 checked below shows that a failed question clears it.
    tag_t item = 1;
    EXPECT_EQ(WELD_modl_put_list_item(list, 7), Fault::no_list);
    WELD_modl_create_list(&list);
    EXPECT_EQ(PROCESS_AID__remove_list_item(&list, 7), Fault::list_is_empty);
    for (const tag_t t : {7, 8, 7}) WELD_modl_put_list_item(list, t);
    EXPECT_EQ(TagsIn(list), (tag_list{7, 8}));
    EXPECT_EQ(WELD_modl_ask_list_item(list, -1, &item), Fault::before_the_list);
    EXPECT_EQ(WELD_modl_ask_list_item(list, 2, &item), Fault::behind_the_list);
    EXPECT_EQ(item, 0u);
    EXPECT_EQ(PROCESS_AID__remove_list_item(&list, 9), Fault::not_in_the_list);
    // Taking out the last tag leaves null in the caller's pointer, which is why its address is
    // passed.
    for (const tag_t t : {7, 8}) EXPECT_EQ(PROCESS_AID__remove_list_item(&list, t), 0);
    EXPECT_EQ(list, nullptr);
}

TEST(TagLists, RelationsStandInGroupsOfWhichNoneIsEmpty) {
    const tag_t a = 50, b = 60, fresh = 70;
    // Each group is the number of a relation followed by its tags: a stands in relation 1, b in
    // relation 2. The tags lie well above those numbers so that the two cannot be mixed up.
    qd_list_s* list = Weld::NewTagList(tag_list{1, a, 2, b});
    // The new tag goes to the front of group 2, and that group to the front of the list.
    PROCESS_AID__update_relation_info(&list, QD_RELATION_2, &fresh, 1);
    EXPECT_EQ(TagsIn(list), (tag_list{2, fresh, b, 1, a}));
    // No relation means removal; a was alone in its group, so the 1 goes with it.
    PROCESS_AID__update_relation_info(&list, QD_NO_RELATION, &a, 1);
    EXPECT_EQ(TagsIn(list), (tag_list{2, fresh, b}));
    PROCESS_AID__update_relation_info(&list, QD_NO_RELATION, tag_list{b, fresh}.data(), 2);
    EXPECT_EQ(list, nullptr);
}

TEST_F(ProcessAids, EachUseOfAPartHasARecordWithItsRelations) {
    const tag_t p = on_top(20), q = on_top(80);
    FEATURE_RECORD *first = axis(p), *second = axis(p), *other = axis(q);
    const tag_t location = set("SURFACE_DAT_LOCATION", {first, second}),
                pin = set("PIN_DAT_LOCATION_NON_ASSOC", {other});
    const tag_t spot = on_top(30);
    set("SPOT_WELD", {points({spot})});
    // The record says relation 2 and names an axis and a point from either side; that is what
    // later gives {2, pin} for location.
    UDOBJ_edit_data(UDOBJ_create_udo(panel, UDOBJ_create_class("Relation")),
                    {{2}, {}, {}, {made_by(first), p, made_by(other), q}});
    work_in_second_use();

    ASSERT_EQ(PROCESS_AID__mgr_initialise(QD_ALL_PROCESS_AIDS, QD_AID_SPOT_WELD), 0);
    for (const int use : {0, 1}) {
        int id = 0;
        qd_list_s* objects = nullptr;
        PROCESS_AID__mgr_ask_dcs_id(shown(p, use), &id);
        EXPECT_EQ(id, 101 + use);
        PROCESS_AID__mgr_ask_point_dir_info(id, &objects);
        EXPECT_EQ(TagsIn(objects), (tag_list{shown(p, use), shown(made_by(first), use), shown(made_by(second), use)}));
    }
    qd_list_s* list = nullptr;
    PROCESS_AID__mgr_link_relation_info(location, true, &list);
    EXPECT_EQ(TagsIn(list), (tag_list{2, pin}));
    PROCESS_AID__mgr_ask_datum_weld_objs(QD_SURFACE_DAT_LOCATION, QD_AID_SPOT_WELD, true, false, &list);
    EXPECT_EQ(taken(list), (tag_list{shown(made_by(first), 0), shown(made_by(first)), shown(spot, 0), shown(spot)}));
    PROCESS_AID_ask_datums_in_part(panel, QD_PIN_DAT_LOCATION, &list); // finds those that follow nothing, too
    EXPECT_EQ(taken(list), tag_list{pin});
    EXPECT_EQ(objects_of(pin).geometry, Lists{});
    EXPECT_TRUE(PROCESS_AID__mgr_is_initialised());
}

TEST_F(ProcessAids, LocationsTellTheirFacesAndEdges) {
    FEATURE_RECORD *a = link<EXTRACTED_face_parms>(top), *b = link<EXTRACTED_face_parms>(side), *cut = section();
    FEATURE_RECORD* sewn = member<SEW_parms>([&](auto& p) {
        p.SetSheets(OM::refs_to(tag_list{FREC_ask_body_eid(*a), FREC_ask_body_eid(*b)}));
    });
    // Two linked faces, the sheet sewn from them, a section with its joined curve, an edge and an
    // axis: the faces must come once, not again through the sewn sheet, and the section as a plane
    // rather than a curve.
    const tag_t surface = set("SURFACE_DAT_LOCATION", {a, b, sewn, cut, join(made_by(cut)), join(trim_edge),
                                                       axis(on_top(20), across(top, plane))});
    FEATURE_RECORD* copy = link<EXTRACTED_curve_parms>(upper_rim);
    const tag_t hole = set("HOLE_DAT_LOCATION", {copy, join(made_by(copy)), join(lower_rim), axis(on_top(50))});
    const tag_t pin = set("PIN_MEASUREMENT_LOCATION", {join(upper_rim), join(lower_rim), axis(on_top(50))});
    work_in_second_use();

    EXPECT_EQ(objects_of(surface).geometry, (Lists{{shown(top), shown(side)}, {shown(trim_edge)}}));
    // The lower rim is left out for the hole, while the pin tells both rims, in a list each.
    EXPECT_EQ(objects_of(hole).geometry, (Lists{{shown(upper_rim)}}));
    EXPECT_EQ(objects_of(pin).geometry, (Lists{{shown(upper_rim)}, {shown(lower_rim)}}));
    int count = 0;
    tag_t* planes = nullptr;
    PROCESS_AID_ask_section_of_datum(surface, &count, &planes);
    EXPECT_EQ(taken(planes, count), tag_list{plane});
    // The same set answers for whichever use is worked in, here the first, and needs no manager
    // for it.
    CONTEXT_set_work_occ_quiet(uses[0]);
    EXPECT_EQ(objects_of(hole).geometry, (Lists{{shown(upper_rim, 0)}}));
    EXPECT_FALSE(PROCESS_AID__mgr_is_initialised());
}

TEST_F(ProcessAids, PointsKnowTheirParentAndParentsTheirChildren) {
    const tag_t p = on_top(20), own = on_top(25), v = on_top(70),
                certified = POINT_create_on_curve(panel, GEN_BVTPAD_curve_copy(trim_edge), 0.5);
    const tag_t location = set("SURFACE_DAT_LOCATION", {axis(p)}), vector = set("SURFACE_VECTOR", {axis(v)});
    // The first point is this set's own; following(p) leads to location, whose axis stands on p.
    const tag_t point = set("DAT_POINT", {points({own, following(p)}), axis(own)});
    FEATURE_RECORD* projection = member<CPROJ_normal_feature_parms>([&](auto& parms) {
        parms.SetCurve(OM::Ref<OM::Object>::of(ES_create_line_in_part(panel, {10, 10, 5}, {30, 10, 5})));
        parms.SetFace(OM::Ref<OM::Object>::of(top));
    });
    const tag_t line = parms_of<CPROJ_normal_feature_parms>(projection)->GetCurve().tag;
    const tag_t certification =
        set("CERTIFICATION_POINT", {points({certified, following(v)}), projection, axis(certified)});
    const tag_t centre = on_top(50), hole = set("HOLE_MEASUREMENT_LOCATION", {axis(centre)});
    const tag_t in_hole =
        set("MEASUREMENT_POINT", {link<EXTRACT_point_parms>(centre), join(upper_rim), axis(on_top(55))});
    Attr::SetUserAttribute(point, "STATION", 10);
    Attr::SetUserAttribute(own, "GAUGE", 1);
    work_in_second_use();

    EXPECT_EQ(parent_of(point), location);
    EXPECT_EQ(parent_of(certification), vector);
    EXPECT_EQ(parent_of(in_hole), hole);
    EXPECT_EQ(parent_of(location), 0u);
    EXPECT_EQ(children_of(location), tag_list{point});
    EXPECT_EQ(children_of(vector), tag_list{certification});
    EXPECT_EQ(children_of(hole), tag_list{in_hole});
    EXPECT_EQ(objects_of(point).geometry, (Lists{{shown(top)}}));
    EXPECT_EQ(objects_of(in_hole).geometry, (Lists{{shown(upper_rim)}}));
    // A projection answers with the panel's own tags, not with occurrences.
    EXPECT_EQ(objects_of(certification).geometry, (Lists{{top}, {line}}));
    int count = 0;
    char** titles = nullptr;
    PROCESS_AID_populate_attr_list(point, &count, &titles);
    std::string all;
    for (char* title : taken(titles, count)) all += title, SM_free(title);
    EXPECT_EQ(all, "STATIONGAUGE");

    // Deleting without an update leaves the projection in place but without its curve, and so
    // forces the fault.
    UPDATE_log_object_to_delete(line); // a record that is only half read is no answer
    UPDATE_do_delete_no_update();
    QD_PROCESS_AID_sel_data_u data;
    EXPECT_EQ(PROCESS_AID__ask_selected_geometry(certification, 0, &data), Fault::projection_without_parents);
    // Called after the failure too, so the data has to be fit for freeing even then.
    PROCESS_AID__free_selected_geometry(QD_CERTIFICATION_POINT, &data);
}

TEST_F(ProcessAids, OpeningsOffsetsAndIntersectionsAreReadToo) {
    const tag_t p = on_top(20), centre = on_top(50), hole = set("HOLE_DAT_LOCATION", {axis(p)});
    // The opening refers to a rim and a centre, and own follows that centre; the parent must still
    // be found through following(p).
    const tag_t udo = UDOBJ_create_udo(panel, UDOBJ_create_class("Opening")), own = following(centre);
    UDOBJ_edit_data(udo, {{}, {}, {}, {upper_rim, centre}});
    FEATURE_RECORD* opening = member<HOLE_SLOT_UDO_parms>([&](auto& u) { u.SetUdo(OM::Made<OM::Object>::of(udo)); });
    const tag_t point = set("DAT_POINT", {opening, points({own, following(p)}), axis(own)});

    const tag_t line = ES_create_line_in_part(panel, {10, 10, 0}, {30, 10, 0});
    FEATURE_RECORD* offset = member<OFFCRV_feature_parms>([&](auto& parms) {
        parms.SetCurve(OM::Ref<OM::Object>::of(line));
        parms.SetFace(OM::Ref<OM::Object>::of(top));
        parms.SetDistance(2);
    });
    // The offset answers with the line it started from, not with the curve 2 away from it.
    const tag_t certification = set("CERTIFICATION_POINT", {offset, join(trim_edge), axis(on_top(25))});
    FEATURE_RECORD* cut = member<ICURVES_parms>([&](auto& parms) {
        parms.SetFirst(OM::refs_to({&top, 1}));
        parms.SetSecond(OM::refs_to({&plane, 1}));
    });
    const tag_t hem = set("HEM_VECTOR", {cut, axis(on_top(20))});
    work_in_second_use();

    EXPECT_EQ(parent_of(point), hole);
    EXPECT_EQ(objects_of(certification).geometry, (Lists{{trim_edge}, {line}}));
    int count = 0;
    tag_t* planes = nullptr;
    PROCESS_AID_ask_section_of_datum(hem, &count, &planes);
    EXPECT_EQ(taken(planes, count), tag_list{plane});
}

TEST_F(ProcessAids, TheSourceOfALinkIsLoadedOrItsFileIsNamed) {
    work_in_second_use();
    CONTEXT_set_work_part_quiet(root);
    const tag_t face = shown(top), copy = WELDPT_link_faces_to_work_part({&face, 1}).faces.at(0);
    PART_save(root);
    PART_close(panel);
    tag_t source = 0;
    char* file = nullptr;
    // With the panel closed and its file moved, the source cannot be loaded, and the expected path
    // is named instead.
    std::filesystem::rename(folder / "panel.prt", folder / "away.prt");
    EXPECT_EQ(PROCESS_AID_ask_source_object(copy, true, &source, &file), Fault::source_not_loaded);
    EXPECT_STREQ(file, (folder / "panel.prt").c_str());
    SM_free(file);
    std::filesystem::rename(folder / "away.prt", folder / "panel.prt");
    EXPECT_EQ(PROCESS_AID_ask_source_object(copy, true, &source, &file), 0);
    // The panel was loaded afresh, so the answer is checked for its kind, not against the earlier
    // tag.
    EXPECT_TRUE(ES_solid_is_a_face(source));
}

TEST_F(ProcessAids, VectorsTellWhatTheyMeasure) {
    // Normal cross edge tangent, z cross x, points across the trim edge within the top, so face
    // and edge can be read from the direction itself.
    const tag_t along_edge =
        DIRR_create_cross(panel, DIRR_create_normal(panel, top), DIRR_create_on_curve(panel, trim_edge, 0.5, false));
    FEATURE_RECORD *copy = link<EXTRACT_face_parms>(top), *extract = link<EXTRACTED_face_parms>(top);
    const tag_t surface = set("SURFACE_VECTOR", {axis(on_top(20))}),
                slot = set("SLOT_VECTOR", {join(upper_rim), axis(on_top(50))});
    const tag_t trim = set("TRIM_VECTOR", {axis(on_top(30), along_edge)});
    // This direction knows the two faces but no edge; the answer is the edge between them, as an
    // occurrence.
    const tag_t by_faces = set("TRIM_VECTOR", {copy, axis(on_top(30), across(top, side))});
    const tag_t hem = set("HEM_VECTOR", {extract, section(), axis(on_top(20))});
    work_in_second_use();

    PROCESS_AID__mgr_initialise(QD_ALL_PROCESS_AIDS, QD_NO_WELD_AIDS);
    EXPECT_EQ(picked_for(surface).surface_vector.face, top);
    EXPECT_EQ(taken(picked_for(slot).opening_vector.curves), tag_list{shown(upper_rim)});
    EXPECT_EQ(picked_for(trim).trim_vector.face, top);
    EXPECT_EQ(picked_for(trim).trim_vector.edge, trim_edge);
    EXPECT_EQ(picked_for(by_faces).trim_vector.edge, shown(trim_edge));
    EXPECT_EQ(picked_for(hem).hem_vector.face, shown(top));
    // The plane is told in the first use although the second is worked in.
    EXPECT_EQ(picked_for(hem).hem_vector.section_plane, shown(plane, 0));
    EXPECT_FALSE(PROCESS_AID__is_feat_mlf_dlf_type(trim));

    tag_t source = 0;
    char* file = nullptr;
    EXPECT_EQ(
        PROCESS_AID_ask_source_object(shown(ES_solid_ask_faces(FREC_ask_body_eid(*copy))[0]), true, &source, &file), 0);
    // A copied face leads back to the original in the panel, even when asked as an occurrence.
    EXPECT_EQ(source, top);
    EXPECT_EQ(PROCESS_AID_ask_parent_feature(copy->ask_tag(), &source), Fault::not_a_feature);
}
