// Links into components: they follow, break and heal with them, in every tree and after every order of loading.
#include "assembly.h"
#include "host/om/part_file.h"
#include "host/om/update.h"
#include "host/part/xform.h"

using namespace test;

namespace {
// Exercises links between occurrences of an assembly, where each link gives a source occurrence
// and a transform that follows it. The tests make a link, change the tree by moving, removing,
// undoing, saving or loading, and ask for the source and the transform again. Expected points rest
// on the rib being in inches: its point (1, 0, 0) lies 25.4 + 5 = 30.4 mm from the origin of its
// frame. After parts are closed, the root part has to be set again before links are asked.
struct Link : Assembly {
    // Takes the parent of each rib occurrence under top and compares that parent's instance with
    // the given component, so it finds a rib directly inside that frame. Gives 0 if there is none.
    tag_t rib_in(tag_t frame_component) const {
        for (const tag_t o : OCC_ask_part_occs_in_part(top, rib))
            if (OCC_ask_instance(OM_ask_object_tag(KYR::OM::find_as<KYR::PartOccurrence>(o)->ask_parent())) ==
                frame_component)
                return o;
        return 0;
    }
    tag_t kept_link_to(tag_t source) const { // by no feature
        const tag_t link = XFORM_assy_context_parms_create(0, source);
        // An update removes a link that nothing uses; clearing the mark lets this one outlive
        // updates without a feature.
        KYR::OM::find_as<KYR::XFORM>(link)->set_condemned(false);
        return link;
    }
};
} // namespace

TEST_F(Link, FollowsItsComponentAndIsBrokenWithoutIt) {
    const tag_t source = rib_in(frame2), link = XFORM_assy_context_parms_create(0, source);
    // In its frame the point is (0, 30.4, 0); frame2 is turned by half about z and shifted 1000
    // along x, which gives (1000, -30.4, 0).
    expect_near(apply(XFORM_ask_xform(link), Point3{1, 0, 0}), {1000, -30.4, 0});
    OCC_move_component(frame2, turned(0, {0, 0, 500}));
    expect_near(apply(XFORM_ask_xform(link), Point3{1, 0, 0}), {0, 30.4, 500});

    // The mark is set after the move, so undoing restores the component at z = 500 and not at its
    // first place.
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    OCC_remove_component(frame2);
    EXPECT_EQ(XFORM_assy_context_ask_part_occ(link, 0), 0u);
    expect_near(apply(XFORM_ask_xform(link), Point3{1, 0, 0}), {0, 30.4, 500}); // where it was last
    UNDO_KY_undo_to_mark(mark);
    EXPECT_EQ(XFORM_assy_context_ask_part_occ(link, 0), source);
    expect_near(apply(XFORM_ask_xform(link), Point3{1, 0, 0}), {0, 30.4, 500});
}

TEST_F(Link, GoesWithItsLastUser) {
    const tag_t unused = XFORM_assy_context_parms_create(0, rib_in(frame1)), kept = kept_link_to(rib_in(frame2));
    UPDATE_do_update();
    EXPECT_FALSE(KYR::OM::find(unused));
    EXPECT_TRUE(KYR::OM::find(kept));
}

TEST_F(Link, BetweenSiblingsHoldsInEveryTreeThatHasBoth) {
    const auto plates = OCC_ask_part_occs_in_part(top, plate), ribs = OCC_ask_part_occs_in_part(top, rib);
    const tag_t link = XFORM_assy_context_parms_create(plates[0], ribs[0]);
    // The link was made in the first frame; asked from the plate of the second frame, it gives the
    // rib beside that plate.
    EXPECT_EQ(XFORM_assy_context_ask_part_occ(link, plates[1]), ribs[1]);
    // The same plate seen with frame as the root of the tree. Both siblings exist there, so the
    // link still has an answer.
    const tag_t plate_alone = OCC_remap_occurrence(plates[1], frame);
    EXPECT_EQ(PART_ask_part_of_object(plate_alone), frame);
    EXPECT_EQ(XFORM_assy_context_ask_part_occ(link, plate_alone), OCC_remap_occurrence(ribs[1], frame));

    const tag_t across = XFORM_assy_context_parms_create(plates[0], ribs[1]);
    EXPECT_EQ(XFORM_assy_context_ask_part_occ(across, plates[0]), ribs[1]);
    // This link runs from one frame to the other through top. In the tree of a single frame there
    // is no such path, so the answer is 0.
    EXPECT_EQ(XFORM_assy_context_ask_part_occ(across, plate_alone), 0u);
    // A rib is not the plate end of the link, so nothing is found from it.
    EXPECT_EQ(XFORM_assy_context_ask_part_occ(link, ribs[0]), 0u);

    // The second pair stands in the same relation as the first and therefore shares its context.
    EXPECT_EQ(XFORM_ask_assy_context_of_xform(XFORM_assy_context_parms_create(plates[1], ribs[1])),
              XFORM_ask_assy_context_of_xform(link));
}

TEST_F(Link, HoldsAfterSavingAndLoadingInAnyOrder) {
    const tag_t source = rib_in(frame2);
    const std::string link = KYR::OM::ask_handle(kept_link_to(source));
    const std::string source_name = KYR::OM::ask_handle(source);
    const tag_t named_twice = OCC_ask_part_occs_in_part(top, plate)[1];
    // The face occurrence is looked up twice and its handle comes from the second call, so a
    // repeated lookup must also yield a name that holds after loading.
    OCC_find_occurrence(named_twice, face);
    const std::string face_name = KYR::OM::ask_handle(OCC_find_occurrence(named_twice, face));
    const std::vector parts{top, frame, plate, rib};
    for (const tag_t p : parts) PART_save(p);

    // Has to start sorted: next_permutation stops after the last order, and from here it passes
    // through all 4! = 24.
    std::vector<std::size_t> order{0, 1, 2, 3};
    do {
        for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
        for (const std::size_t i : order)
            PART_load(dir / std::array{"top.prt", "frame.prt", "plate.prt", "rib.prt"}[i]);
        CONTEXT_set_root_part_quiet(PART_ask_part_of_file(dir / "top.prt"));
        const tag_t again = KYR::OM::of_handle(link);
        // Stops here on 0, because the next line asks for the handle of the result.
        ASSERT_NE(XFORM_assy_context_ask_part_occ(again, 0), 0u);
        EXPECT_EQ(KYR::OM::ask_handle(XFORM_assy_context_ask_part_occ(again, 0)), source_name);
        expect_near(apply(XFORM_ask_xform(again), Point3{1, 0, 0}), {1000, -30.4, 0});
        const tag_t seen_face = KYR::OM::of_handle(face_name);
        EXPECT_EQ(OCC_ask_prototype_of_occ(seen_face), KYR::OM::of_handle(KYR::OM::ask_handle(face)));
        EXPECT_TRUE(OCC_is_occurrence(seen_face));
    } while (std::next_permutation(order.begin(), order.end()));
}

TEST_F(Link, HoldsWhenThePartsAreSavedUnderOtherNames) {
    const std::string link = KYR::OM::ask_handle(kept_link_to(rib_in(frame2)));
    std::filesystem::create_directories(dir / "copy" / "deep");
    PART_save(top);
    // Saved from the bottom up: the rib's new name changes the frame, and the frame's new name is
    // in place before top is written.
    PART_save_as(rib, dir / "copy" / "rib2.prt");
    EXPECT_TRUE(PART_ask(frame).is_modified()); // or it would come back with the old rib
    PART_save_as(frame, dir / "copy" / "frame2.prt");
    PART_save_as(top, dir / "copy" / "deep" / "top2.prt");
    // A handle is the part's uid, a colon and a number. The colon stays in this piece, so the new
    // uid can be put straight in front of it.
    const std::string moved = link.substr(link.find(':')); // the same number in the new part
    for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
    top = PART_load(dir / "copy" / "deep" / "top2.prt");
    CONTEXT_set_root_part_quiet(top);
    const tag_t source = XFORM_assy_context_ask_part_occ(KYR::OM::of_handle(OM_ask_part_uid(top) + moved), 0);
    EXPECT_EQ(PART_ask_filename_of_part(source), std::filesystem::canonical(dir / "copy" / "rib2.prt"));
}

TEST_F(Link, WaitsForAComponentWhoseFileIsMissing) {
    const tag_t link = kept_link_to(rib_in(frame1));
    for (const tag_t p : {top, frame, plate, rib}) PART_save(p);
    for (const tag_t p : {top, frame, plate, rib}) PART_close(p);
    std::filesystem::rename(dir / "rib.prt", dir / "away.prt");
    CONTEXT_set_root_part_quiet(PART_load(dir / "top.prt"));
    // The occurrence exists without its part: the link finds it, but it has no prototype yet.
    const tag_t source = XFORM_assy_context_ask_part_occ(link, 0);
    ASSERT_NE(source, 0u);
    EXPECT_EQ(OCC_ask_prototype_of_occ(source), 0u);
    EXPECT_FALSE(OCC_is_part_of_part_occ_loaded(source));
    EXPECT_EQ(PART_ensure_this_part_fully_loaded(rib), PART_load_status::not_loaded);
    std::filesystem::rename(dir / "away.prt", dir / "rib.prt");
    EXPECT_EQ(PART_ensure_this_part_fully_loaded(rib), PART_load_status::loaded);
    // The occurrence found before the file returned gets its prototype; it is not replaced by
    // another one.
    EXPECT_EQ(OCC_ask_prototype_of_occ(source), rib);
    expect_near(OCC_transform_point(source, {1, 0, 0}), {0, 30.4, 0});
}
