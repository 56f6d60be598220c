// Host objects of bodies, faces and edges, and the kernel entities they stand for.
#include "assembly.h"

using namespace test;
using KYR::OM::find_as;

// Follows host objects and the kernel entities behind them through saving, deletion, exchange of
// geometry and undo. pxlook() leads from a kernel entity to its tag and PX_ask_ptag_of_ky_eid()
// back again; both answer with a null value once the body is deleted. pieces() collects the tags
// of faces and edges in a set, so two entities that shared one tag would make the count too small.
static std::set<tag_t> pieces(const KYR::BREF& b) {
    std::set<tag_t> out;
    for (const BV_ENTITY_t e : BV_BODY_ask_faces(b.ask_body())) out.insert(pxlook(e));
    for (const BV_ENTITY_t e : BV_BODY_ask_edges(b.ask_body())) out.insert(pxlook(e));
    return out;
}

TEST_F(Assembly, EveryFaceAndEdgeHasOneHostObjectAlsoAfterLoading) {
    const tag_t body = ES_solid_ask_body(face);
    const std::set<tag_t> before = pieces(*find_as<KYR::BREF>(body));
    // A block has 6 faces and 12 edges, so 18 different tags.
    EXPECT_EQ(before.size(), 6u + 12u);
    // A std::set runs in rising order, so this also asks for the pieces sorted by tag.
    EXPECT_EQ(ES_ask_pieces_of_body(body), std::vector<tag_t>(before.begin(), before.end()));
    ES_write_color(face, 40);
    // The handle is the name by which the face is found again after the part was closed and
    // loaded.
    const std::string name = KYR::OM::ask_handle(face);
    PART_save(plate);
    PART_close(plate);
    PART_load(dir / "plate.prt");

    const tag_t again = KYR::OM::of_handle(name);
    EXPECT_EQ(ES_ask_entity_color(again), 40);
    EXPECT_EQ(pxlook(PX_ask_ptag_of_ky_eid(again)), again);
    const auto* loaded = find_as<KYR::BREF>(ES_solid_ask_body(again));
    EXPECT_EQ(pxlook(loaded->ask_body()), loaded->ask_tag());
    EXPECT_EQ(pieces(*loaded).size(), before.size());
    EXPECT_EQ(ES_ask_pieces_of_body(loaded->ask_tag()).size(), before.size());
}

TEST_F(Assembly, ADeletedBodyIsWholeAgainWhenThatIsUndone) {
    KYR::BREF& body = *find_as<KYR::BREF>(ES_solid_ask_body(face));
    // The kernel entities are noted before the deletion, because afterwards the tags no longer
    // lead to them.
    const BV_ENTITY_t kernel_face = PX_ask_ptag_of_ky_eid(face), kernel_body = body.ask_body();
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    const tag_t edge = pxlook(BV_BODY_ask_edges(kernel_body).front()); // looking is no change, and not undone
    KYR::OM::destroy(&body);
    EXPECT_EQ(pxlook(kernel_face), 0u);
    EXPECT_EQ(PX_ask_ptag_of_ky_eid(face), BV_ENTITY_null);
    EXPECT_EQ(RM_ask_entity_state(face), 0);
    UNDO_KY_undo_to_mark(mark);
    EXPECT_EQ(pxlook(kernel_face), face);
    // The edge was first looked up after the mark. It must still lead to the restored body.
    EXPECT_EQ(PX_ask_ptag_of_ky_eid(ES_solid_ask_body(edge)), kernel_body);
}

TEST_F(Assembly, ABodyThatTakesOtherGeometryKeepsItsTagAndLooks) {
    const tag_t keep = ES_solid_ask_body(face);
    ES_write_color(keep, 7);
    KYR::Attr::SetUserAttribute(keep, "ID", "W1");
    const auto& donor = KYR::BREF::create(plate, BV_BODY_create_solid_sphere({}, z, x, 0.01));
    const tag_t donor_tag = donor.ask_tag();
    // Both kernel bodies are noted now, to follow them when they change places.
    const BV_ENTITY_t sphere = donor.ask_body(), block = PX_ask_ptag_of_ky_eid(keep);
    const UNDO_mark_t mark = UNDO_KY_set_mark();
    // The kept tag takes over the sphere, the block leaves the kernel and the donor object ends,
    // while colour and attributes stay with the kept tag.
    RM_replace_object_data(keep, donor_tag);
    EXPECT_EQ(PX_ask_ptag_of_ky_eid(keep), sphere);
    EXPECT_EQ(pxlook(sphere), keep);
    EXPECT_FALSE(BV_ENTITY_is(block));
    EXPECT_EQ(RM_ask_entity_state(donor_tag), 0);
    EXPECT_EQ(ES_ask_entity_color(keep), 7);
    EXPECT_TRUE(KYR::Attr::HasUserAttribute(keep, "ID"));
    UNDO_KY_undo_to_mark(mark);
    EXPECT_EQ(pxlook(sphere), donor_tag);
    // Undo brings the block back under the very same kernel entity, not as a copy.
    EXPECT_EQ(pxlook(block), keep);
}

TEST_F(Folder, ThatABodyShowsThroughOthersIsTakenBackAndSaved) {
    tag_t part = PART_create(dir / "a.prt", 0);
    const tag_t body = add_block(part).ask_tag();
    const auto mark = UNDO_KY_set_mark();
    // Set once and undone, then set again and saved, so that undo and file are checked apart from
    // each other.
    DSS_ATTR_set_show_through({&body, 1}, true);
    UNDO_KY_undo_to_mark(mark);
    EXPECT_FALSE(DSS_ATTR_ask_show_through(body));

    DSS_ATTR_set_show_through({&body, 1}, true);
    PART_save(part);
    PART_close(part);
    part = PART_load(dir / "a.prt");
    // The loaded body is looked up by type, with 70 and 0 for a body, instead of by its old tag.
    EXPECT_TRUE(DSS_ATTR_ask_show_through(ES_cycle_entities_by_type(part, 70, 0).at(0)));
}

TEST_F(Assembly, AFaceThatWasPickedInAWriteProtectedPartIsFoundAgain) {
    PART_save(top);
    for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
    // With reading alone allowed, the plate file cannot take up the newly picked face, so the top
    // part must remember it well enough to find it.
    std::filesystem::permissions(dir / "plate.prt", std::filesystem::perms::owner_read);
    const auto area_of_picked = [&] {
        // The area tells which kind of face was found: the block has faces of 0.005, 0.001 and
        // 0.0005 square metres.
        return BV_TOPOL_eval_mass_props(PX_ask_ptag_of_ky_eid(PART_ask(top).GetWcs().tag)).amount;
    };
    PART_load(dir / "top.prt");
    const BV_list faces = BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(ES_cycle_entities_by_type(plate, 70, 0).at(0)));
    PART_ask(top).SetWcs(KYR::OM::Ref<KYR::ENTITY>::of(pxlook(faces.back()))); // the first one is in the file
    const double area = area_of_picked();
    PART_save(top);
    // Everything is closed, so that the face can come from the files alone.
    for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
    PART_load(dir / "top.prt");
    EXPECT_NEAR(area_of_picked(), area, 1e-12);
    for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
    // The faces get their host objects before the top part is loaded, so its reference must settle
    // on an object that already exists.
    for (const tag_t body : ES_cycle_entities_by_type(PART_load(dir / "plate.prt"), 70, 0)) ES_solid_ask_faces(body);
    PART_load(dir / "top.prt"); // whose face somebody has looked at by now
    EXPECT_NEAR(area_of_picked(), area, 1e-12);
}
