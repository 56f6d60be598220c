// Faces and edges that somebody picked are found again where it is hard, or reported where it cannot be known.
#include "host/kernel/exchange.h"
#include "host/kernel/outlined_solid.h"
#include "host/part/import.h"
#include "tests/toys/features.h"
#include <cmath>

using namespace toy;

namespace {
// Shared helpers for tests that pick tags, change the model and look again. They turn a tag into
// its kernel entity at the moment of the call, so the same tag can be asked before and after an
// update and gives the face as it is now.
struct StableFaces : PartTest {
    static Point3 centre(tag_t face) { // in mm
        // The box is in metres, so half the sum times 1000 becomes times 500: a face from 0.05 to
        // 0.1 gives 75. Rounding to whole millimetres lets the tests compare points exactly. It is
        // the middle of the box, which need not lie on the face.
        const Box3 b = BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(face));
        return {std::round((b.lo.x + b.hi.x) * 500), std::round((b.lo.y + b.hi.y) * 500),
                std::round((b.lo.z + b.hi.z) * 500)};
    }
    // Not rounded, unlike centre, since the ribs have their middles at halves such as 142.5;
    // callers compare with a tolerance.
    static double x_of(tag_t object) {
        const Box3 b = BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(object));
        return (b.lo.x + b.hi.x) * 500;
    }
    // Finds a rib by the middle of its top face. The height limit of 15 keeps out the top of the
    // imported plate, which lies at 10 while its ribs end at 20. Gives 0 if nothing matches.
    static tag_t rib_top(const FEATURE_RECORD& f, double x) {
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(f)))) {
            const auto at = BVP_FACE_GetMidFaceNormal(face);
            if (at.normal.z > 0.9 && std::abs(at.point.x / mm - x) < 1e-6 && at.point.z > 15 * mm) return pxlook(face);
        }
        return 0;
    }
    // A tag outlives its face; one without a face leads to the null entity.
    static bool exists(tag_t face) { return PX_ask_ptag_of_ky_eid(face) != BV_ENTITY_null; }
    // The texts go to the formulas by position, and those beyond the end of the list keep their
    // value: {"200"} changes just the length of a plate. One update follows after the last text,
    // so no half-edited state is computed.
    static void edit(FEATURE_RECORD* f, std::vector<const char*> texts) {
        for (std::size_t i = 0; i < texts.size(); ++i) EXP_edit_exp(formula(*f, static_cast<int>(i)), texts[i]);
        UPDATE_do_update();
    }
    static void suppress(FEATURE_RECORD* f, bool on) {
        SUP_suppress_feature_list({&f, 1}, on);
        UPDATE_do_update();
    }
    // Looks through the whole list of diagnostics, because a step can report a general code as its
    // last error and the more exact reason beside it.
    static bool says(const FEATURE_RECORD& f, int code) {
        for (const auto& d : f.AskDiagnostics())
            if (d.code == code) return true;
        return false;
    }
};
} // namespace

// The slot runs from 40 to 50 along the plate and overruns it by 1 at both sides and above, so it
// parts the top completely. What is left of the top reaches from 0 to 40 and from 50 to 100.
TEST_F(StableFaces, AFaceThatIsCutInTwoAndHealedKeepsItsTag) {
    auto* plate = make<Plate>({{"100", "50", "10"}});
    const tag_t top = face_towards(*plate, up);
    // The edges are picked before the cut, so their tags have to follow the same splitting as the
    // face.
    const auto edges = BV_FACE_ask_edges(PX_ask_ptag_of_ky_eid(top));
    std::vector<tag_t> picked;
    for (const BV_ENTITY_t e : edges) picked.push_back(pxlook(e));
    auto* slot = make<Cut>({{"40", "-1", "5", "50", "51", "11"}, {top}});
    ASSERT_TRUE(slot);

    // One tag may stand for several faces. The first piece carries the old tag and is the larger
    // one, with its middle at (50 + 100) / 2 = 75; the second has a tag of its own.
    const auto pieces = FREF_ask_top_targets_of_fref(top);
    ASSERT_EQ(pieces.size(), 2u);
    EXPECT_EQ(pxlook(pieces[0]), top);
    EXPECT_EQ(centre(top), (Point3{75, 25, 10})); // the larger one
    const tag_t other = pxlook(pieces[1]);
    int cut = 0;
    for (const tag_t e : picked) cut += FREF_ask_top_targets_of_fref(e).size() == 2;
    // The two edges along the length are cut by the slot, and the two at the ends stay whole.
    EXPECT_EQ(cut, 2);

    // The larger piece now reaches from 50 to 200, with its middle at 125. The smaller one still
    // ends at the slot, so its middle stays at 20.
    edit(plate, {"200"}); // a new plate, cut again
    EXPECT_EQ(centre(top), (Point3{125, 25, 10}));
    EXPECT_EQ(centre(other), (Point3{20, 25, 10}));
    // Without the slot the top is whole from 0 to 200, and its tag stands for one face again. The
    // tag of the second piece has nothing left to stand for and says so, but it must come back to
    // the same piece when the slot does.
    suppress(slot, true);
    EXPECT_EQ(FREF_ask_top_targets_of_fref(top).size(), 1u);
    EXPECT_EQ(centre(top), (Point3{100, 25, 10}));
    EXPECT_EQ(FREF_ask_lost(other), Lost::gone);
    for (const tag_t e : picked) EXPECT_EQ(FREF_ask_top_targets_of_fref(e).size(), 1u);
    suppress(slot, false);
    EXPECT_EQ(centre(top), (Point3{125, 25, 10}));
    EXPECT_EQ(centre(other), (Point3{20, 25, 10}));
    // The slot now leaves 0 to 150 and 160 to 200, so the larger piece lies on its other side.
    // Which tag goes where is left open here; they just must not end on the same piece.
    edit(slot, {"150", "-1", "5", "160"}); // now the other piece is the larger one
    EXPECT_EQ(FREF_ask_top_targets_of_fref(top).size(), 2u);
    EXPECT_NE(centre(top), centre(other));
}

// The wall exists through the hole alone. Its tag, and the bead that was laid on it, have to
// survive a time in which there is no such face.
TEST_F(StableFaces, TheWallOfAHoleReturnsWithTheHole) {
    auto* plate = make<Plate>({{"100", "50", "10"}});
    const tag_t top = face_towards(*plate, up);
    auto* hole = make<Drill>({{"30", "25", "5"}, {top}});
    tag_t wall = 0;
    // The new wall is told from the faces of the plate by the step that owns it, not by its place.
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*plate))))
        if (const tag_t t = pxlook(f); MOD_UI_ask_frec_of_disp_entity(t) == hole) wall = t;
    ASSERT_TRUE(wall);
    auto* weld = make<Bead>({{"2"}, {wall}});
    // The bead reports the missing face but keeps its last good body, so its volume is still there
    // to be measured.
    suppress(hole, true);
    EXPECT_EQ(weld->AskLastError(), face_missing);
    EXPECT_NEAR(volume(*weld), 10 * 4, 1e-3);
    // The plate changes while the hole is away. The wall has to be recognized afterwards in a
    // plate of other sizes, where its middle is at half of 8.
    edit(plate, {"120", "60", "8"});
    suppress(hole, false);
    EXPECT_EQ(weld->AskLastError(), 0);
    EXPECT_EQ(centre(wall), (Point3{30, 25, 4}));
    // The bead is as long as the hole is wide, whatever the depth of the plate: with 5 it was 10
    // long, with 3 it is 6, both times with a section of 2 by 2.
    edit(hole, {"80", "20", "3"});
    EXPECT_EQ(centre(wall), (Point3{80, 20, 4}));
    EXPECT_NEAR(volume(*weld), 6 * 4, 1e-3);
}

// The ribs change their order along the plate. Going by the nearest place would swap them, as the
// second lands at 32.5, just 10 from where the first stood at 22.5. The tags, and the bead on the
// first rib, must follow the values of the step.
TEST_F(StableFaces, ParallelFacesThatPassEachOtherStayTheOnesThatTheStepsMade) {
    auto* comb = make<Comb>({{"20", "5", "10", "120", "5", "10"}});
    const tag_t first = rib_top(*comb, 22.5), second = rib_top(*comb, 122.5);
    auto* weld = make<Bead>({{"2"}, {first}});
    edit(comb, {"140", "5", "10", "30", "5", "10"});
    EXPECT_NEAR(x_of(first), 142.5, 1e-6);
    EXPECT_NEAR(x_of(second), 32.5, 1e-6);
    EXPECT_NEAR(x_of(FREC_ask_body_eid(*weld)), 142.5, 1e-6);
}

TEST_F(StableFaces, EqualRibsOfAnImportedBodyKeepTheirSequenceAndAreReportedWhenOneHasCome) {
    // Builds a plate of 200 by 50 by 10 with ribs 5 thick. They start at 5, inside the plate, so
    // that the bodies overlap and unite into one, and they end at 20.
    const auto import = [&](std::vector<double> ribs) {
        const BV_ENTITY_t body = BV_BODY_create_solid_block({0.1, 0.025, 0}, up, far, 0.2, 0.05, 0.01);
        for (const double x : ribs)
            BV_BODY_boolean_2(body, BV_BODY_create_solid_block({x * mm, 0.025, 0.005}, up, far, 0.005, 0.05, 0.015),
                              {.function = BV_unite});
        return &KYR::BREF::create(part, body);
    };
    KYR::BREF* body = import({20, 120});
    // The features for imported bodies are made here; the next line needs one to ask for its
    // faces.
    CM_create_brep_frecs(part);
    const FEATURE_RECORD& feature = *MOD_UI_ask_frec_of_disp_entity(body->ask_tag());
    // The end face at 200 is picked as a control: it stays clear throughout, also when the ribs do
    // not.
    const tag_t first = rib_top(feature, 20), end = face_towards(feature, far);
    auto* weld = make<Bead>({{"2"}, {first}});

    BREF_replace_body(*body, *import({26, 126})); // both by the same way
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_NEAR(x_of(first), 26, 1e-6);
    // From 26 and 126 the ribs move by 19 and by -16, so no common shift explains it. As their
    // number is the same, their sequence decides.
    BREF_replace_body(*body, *import({45, 110}));
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_NEAR(x_of(first), 45, 1e-6);
    // Goes back to a known state first, so that the unclear case starts from 26 and 126.
    BREF_replace_body(*body, *import({26, 126}));
    EXPECT_EQ(UPDATE_do_update().code, 0);
    // Two ribs become three. The one at 26 could now be that at 45 or that at 78, and a guess
    // would move the bead without a word.
    BREF_replace_body(*body, *import({45, 78, 110})); // who knows which ones
    UPDATE_do_update();
    EXPECT_EQ(FREF_ask_lost(first), Lost::unclear);
    // The doubt stays with the ribs; the end face is still found.
    EXPECT_EQ(x_of(end), 200);
    EXPECT_EQ(weld->AskLastError(), face_missing);
    EXPECT_TRUE(says(*weld, Fault::unclear_face));
    EXPECT_NEAR(x_of(FREC_ask_body_eid(*weld)), 26, 1e-6); // it stays where it was
    // Being unclear is not final: with two ribs again the tag finds its face, and the bead works
    // without an error.
    BREF_replace_body(*body, *import({26, 126}));
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_NEAR(x_of(first), 26, 1e-6);
}

namespace {
// A plate with two holes, and an upright at its end unless the height is that of the plate; in mm.
BV_ENTITY_t bracket(double length, double height, double hole, bool rib) {
    // The kernel wants the middle of the base and three lengths, while the callers think in
    // limits. Across the plate a block starts at 0.
    const auto block = [](double x0, double x1, double y1, double z0, double z1) {
        return BV_BODY_create_solid_block({(x0 + x1) / 2 * mm, y1 / 2 * mm, z0 * mm}, up, far, (x1 - x0) * mm, y1 * mm,
                                          (z1 - z0) * mm);
    };
    const BV_ENTITY_t body = block(0, length, 60, 0, 10);
    BV_list more;
    // Rib and upright start at 5, half way into the plate, so that they share volume with it and
    // unite.
    if (rib) more.push_back(block(length - 20, length - 10, 60, 5, 30));
    if (height > 10) more.push_back(block(0, 10, 60, 5, height));
    // A flat plate without a rib has nothing to add, and the union is left out.
    if (!more.empty()) BV_BODY_boolean_2(body, more, {.function = BV_unite});
    BV_list holes;
    // The cutters reach from -1 to 19, beyond both sides of the plate, so that no skin is left at
    // either end of a hole.
    for (const double y : {15.0, 45.0})
        holes.push_back(BV_BODY_create_solid_cyl({hole * mm, y * mm, -mm}, up, far, 4 * mm, 20 * mm));
    BV_BODY_boolean_2(body, holes, {.function = BV_subtract});
    return body;
}
} // namespace

TEST_F(StableFaces, AnImportedBodyIsKnownAgainInAChangedFile) {
    // Sends the body through a file and deletes the original, so the faces can be known again just
    // by what the file brings.
    const auto import = [&](const char* name, BV_ENTITY_t body) {
        BV_STEP_write(dir / name, {{{"bracket", {body}, {}}}, {0}});
        BV_ENTITY_delete(body);
        const auto tags = PART_import_step(part, dir / name);
        return KYR::OM::find_as<KYR::BREF>(tags.at(0));
    };
    KYR::BREF* body = import("old.stp", bracket(100, 50, 60, false));
    CM_create_brep_frecs(part);
    const FEATURE_RECORD& feature = *MOD_UI_ask_frec_of_disp_entity(body->ask_tag());
    const tag_t end = face_towards(feature, far), crest = face_towards(feature, up);
    // The shelf is the top of the plate itself at 10. It is sought by height and direction,
    // because the upright has a face looking up as well, the crest at 50.
    tag_t shelf = 0;
    std::vector<tag_t> walls;
    for (const BV_ENTITY_t f : BV_BODY_ask_faces(body->ask_body())) {
        if (centre(pxlook(f)).z == 10 && BVP_FACE_GetMidFaceNormal(f).normal.z > 0.9) shelf = pxlook(f);
        if (BV_ENTITY_t s = BV_FACE_ask_surf(f); BV_ENTITY_ask_class(s) == BV_CLASS::cylinder)
            walls.push_back(pxlook(f));
    }
    ASSERT_TRUE(shelf && end && crest);
    ASSERT_EQ(walls.size(), 2u);
    // Which of the two holes the kernel lists first is not assumed; its place across the plate is
    // noted and must stay the same.
    const double first_wall = centre(walls[0]).y;
    auto* weld = make<Bead>({{"5"}, {shelf}});
    UPDATE_do_update();

    // Everything changes at once: the plate gets 40 longer, the upright 5 higher, the holes move
    // by 3, and a rib comes at 120 to 130.
    BREF_replace_body(*body, *import("new.stp", bracket(140, 55, 63, true)));
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_EQ(centre(end).x, 140);
    EXPECT_EQ(centre(crest).z, 55);
    EXPECT_EQ(centre(walls[0]), (Point3{63, first_wall, 5}));
    ASSERT_TRUE(exists(shelf)); // cut in two by the new rib
    EXPECT_EQ(centre(shelf).z, 10);
    EXPECT_GT(volume(*weld), 0);

    // Without the upright its crest is gone. No other face that looks up takes its place.
    BREF_replace_body(*body, *import("flat.stp", bracket(140, 10, 63, false)));
    UPDATE_do_update();
    EXPECT_FALSE(exists(crest));
    // The rib has gone too, so the shelf is one face again. It is also what the crest would
    // wrongly be given if direction alone counted.
    EXPECT_EQ(centre(shelf).z, 10);
    EXPECT_EQ(centre(end).x, 140);
}

// Runs the same steps in two parts. Names may depend on the steps, but not on the part or on tags
// handed out there.
TEST_F(StableFaces, NamesAreUniqueAndTheSameOnABodyMadeByTheSameSteps) {
    const auto names = [](tag_t part) {
        CONTEXT_set_root_part_quiet(part);
        auto* plate = make<Plate>({{"100", "50", "10"}});
        make<Cut>({{"40", "-1", "5", "50", "51", "11"}, {face_towards(*plate, up)}});
        const tag_t body = FREC_ask_body_eid(*plate);
        const BV_ENTITY_t kernel = PX_ask_ptag_of_ky_eid(body);
        std::vector<std::string> out;
        // Faces come first, then edges, in the order of the kernel. The later comparison of both
        // lists therefore also asks for the same order.
        for (const bool faces : {true, false})
            for (const BV_ENTITY_t e : faces ? BV_BODY_ask_faces(kernel) : BV_BODY_ask_edges(kernel)) {
                out.push_back(FREF_ask_name(pxlook(e)));
                // A name must lead back to the very entity it was asked from, which two entities
                // with one name could not both do.
                EXPECT_EQ(FREF_ask_fref_of_name(body, out.back()), pxlook(e)) << out.back();
            }
        return out;
    };
    auto here = names(part);
    const auto there = names(PART_create(dir / "other.prt", 0));
    EXPECT_EQ(here, there);
    // Sorting brings equal names side by side for the next check. It has to wait until the lists
    // were compared, as they are compared in their original order.
    std::sort(here.begin(), here.end());
    EXPECT_EQ(std::adjacent_find(here.begin(), here.end()), here.end());
    EXPECT_EQ(here.front().substr(0, 2), "E(");
}

namespace {
using Border = std::vector<Point2>; // in mm, counterclockwise; that of a hole too
// The corners start at the lower left, so the sides come as lower, right, upper, left. The order
// of the faces in a profile follows from that.
Border rectangle(double x0, double y0, double x1, double y1) { return {{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}}; }

// A profile between two heights. Its faces stand in the order of the sides, with the two ends last.
BV_ENTITY_t profile(const std::vector<Border>& outlines, double from, double to) {
    // A loop adds its corners at the lower height and then the same ones at the upper, so the one
    // above corner a is a + count. The first side of a rectangle is 0, 1, 5, 4.
    std::vector<Point3> corners;
    std::vector<BV_polygon> faces;
    BV_polygon bottom, top;
    for (std::size_t loop = 0; loop < outlines.size(); ++loop) {
        const std::size_t first = corners.size(), count = outlines[loop].size();
        for (const double z : {from, to})
            for (const Point2& p : outlines[loop]) corners.push_back({p.x * mm, p.y * mm, z * mm});
        std::vector<std::size_t> below, above;
        for (std::size_t i = 0; i < count; ++i) {
            const std::size_t a = first + i, b = first + (i + 1) % count;
            faces.push_back({{a, b, b + count, a + count}});
            below.push_back(a);
            above.push_back(a + count);
        }
        // Faces have to be seen counterclockwise from outside. The outer border is so from above,
        // hence it is reversed for the bottom. Around a hole the material lies on the other side,
        // so its walls and its loop in the top are turned instead.
        if (loop == 0)
            std::reverse(below.begin(), below.end());
        else {
            // The walls of this loop are the last ones added so far.
            for (std::size_t i = faces.size() - count; i < faces.size(); ++i)
                std::reverse(faces[i][0].begin(), faces[i][0].end());
            std::reverse(above.begin(), above.end());
        }
        bottom.push_back(below);
        top.push_back(above);
    }
    // The ends come after the sides, which gives equal outlines equal face numbers. The tests
    // below compare by number and depend on it.
    faces.push_back(bottom);
    faces.push_back(top);
    return BV_BODY_create_solid_polyhedron(corners, faces);
}
} // namespace

TEST_F(StableFaces, TheFacesOfAProfileAreKnownAlsoWhenItIsLongerThickerAndElsewhere) {
    using Borders = std::vector<Border>;
    const auto tube = [](double x, double y, double wall) {
        return Borders{rectangle(x, y, x + 90.7, y + 70.3),
                       rectangle(x + wall, y + wall, x + 90.7 - wall, y + 70.3 - wall)};
    };
    // The chambers are 30 apart in cells of 34, so neighbours share a wall. With 4 it is 4 thick,
    // with 3.2 it is 34 - 30.8 + ... less: the chambers end at 30.8 and start at 33.2, which
    // leaves 2.4.
    const auto cells = [](double wall) { // three equal chambers
        Borders out{rectangle(0, 0, 94, 33.3)};
        for (const double x : {0.0, 30.0, 60.0}) out.push_back(rectangle(x + wall, wall, x + 34 - wall, 33.3 - wall));
        return out;
    };
    const auto h_section = [](double x, double width) {
        const double a = x + width / 2 - 3.1, b = x + width / 2 + 3.1;
        return Borders{{{x, 0},
                        {x + width, 0},
                        {x + width, 9.7},
                        {b, 9.7},
                        {b, 110.3},
                        {x + width, 110.3},
                        {x + width, 120},
                        {x, 120},
                        {x, 110.3},
                        {a, 110.3},
                        {a, 9.7},
                        {x, 9.7}}};
    };
    // The ribs are listed from right to left, as a counterclockwise border runs back along the
    // upper side. They divide the top of the plate into four strips in one plane, which differ
    // just by their place.
    const auto comb = [](double step) { // equal ribs on a plate
        Border out{{0, 0}, {200, 0}, {200, 8.1}};
        for (const double x : {150.0, 100.0, 50.0})
            out.insert(out.end(), {{x + step + 6, 8.1}, {x + step + 6, 40}, {x + step, 40}, {x + step, 8.1}});
        out.push_back({0, 8.1});
        return Borders{out};
    };
    const auto slots = [](double step) {
        Borders out{rectangle(0, 0, 211.7, 60.9)};
        for (const double x : {20, 60, 100}) out.push_back(rectangle(x + step, 20, x + step + 15, 41));
        return out;
    };
    struct Case {
        const char* name;
        Borders before;
        double from, to;
        Borders now;
        double new_from, new_to;
    };
    // Several cases put a face where another one was. A tube moved by 85.4 has its inner left side
    // at 85.4 + 5.3 = 90.7, where the outer right side stood. Slots moved by 21 go from 20 to 41,
    // which is nearer to the neighbour's 60.
    const Case cases[] = {
        {"tube, longer at one end", tube(0, 0, 5.3), 0, 311.7, tube(0, 0, 5.3), 0, 402.9},
        {"tube, longer at both", tube(0, 0, 5.3), 0, 311.7, tube(0, 0, 5.3), -44.1, 402.9},
        {"tube, shorter than half", tube(0, 0, 5.3), 0, 311.7, tube(0, 0, 5.3), 0, 120.1},
        {"tube, longer with thicker walls", tube(0, 0, 5.3), 0, 311.7, tube(0, 0, 8.8), 0, 402.9},
        {"tube, longer, moved", tube(0, 0, 5.3), 0, 311.7, tube(23.7, -8.2, 5.3), 11, 402.9},
        {"tube, longer, inner side where the outer one was", tube(0, 0, 5.3), 0, 311.7, tube(85.4, 0, 5.3), 0, 402.9},
        {"square bar", {rectangle(0, 0, 40, 40)}, 0, 100, {rectangle(0, 0, 40, 40)}, -20, 151.3},
        {"bar that became a cube", {rectangle(0, 0, 40, 40)}, 0, 100, {rectangle(0, 0, 40, 40)}, 0, 40},
        {"chambers, longer", cells(4), 0, 311.7, cells(4), -10.3, 402.9},
        {"chambers, longer with thinner walls", cells(4), 0, 311.7, cells(3.2), 0, 402.9},
        {"H-section", h_section(0, 100), 0, 311.7, h_section(0, 100), -44.1, 402.9},
        {"H-section, wider and moved", h_section(0, 100), 0, 311.7, h_section(31.1, 120.2), 0, 402.9},
        {"H-section, one side where the other one was", h_section(0, 100), 0, 311.7, h_section(53.1, 100), 0, 311.7},
        {"ribs", comb(0), 0, 60.3, comb(0), 0, 92.9},
        {"ribs a little aside", comb(0), 0, 60.3, comb(2.2), 0, 92.9},
        {"plate with slots, thicker", slots(0), 0, 8.1, slots(0), 0, 12.6},
        {"plate with slots, thicker to both sides", slots(0), 0, 8.1, slots(0), -3.3, 12.6},
        {"slots that are nearer to the next one's place", slots(0), 0, 8.1, slots(21), 0, 12.6},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        KYR::BREF* body = &KYR::BREF::create(part, profile(c.before, c.from, c.to));
        CM_create_brep_frecs(part);
        std::vector<tag_t> faces;
        // The tags are taken before the body is replaced, in the order in which the profile listed
        // its faces.
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(body->ask_body())) faces.push_back(pxlook(f));
        BREF_replace_body(*body, KYR::BREF::create(part, profile(c.now, c.new_from, c.new_to)));
        UPDATE_do_update();
        const BV_list now = BV_BODY_ask_faces(body->ask_body());
        ASSERT_EQ(now.size(), faces.size());
        // Both profiles have the same number of sides in the same order, so tag i has to lead to
        // face i, wherever that now lies.
        for (std::size_t i = 0; i < now.size(); ++i) EXPECT_EQ(PX_ask_ptag_of_ky_eid(faces[i]), now[i]) << "face " << i;
    }
}

TEST_F(StableFaces, ABodyKeepsItsFacesWhereverItIsTurned) {
    // The hole is off the middle of the square, so a quarter turn of that plate would not look the
    // same.
    const Border plate = rectangle(0, 0, 139.9, 9.3), square = rectangle(0, 0, 80, 80),
                 hole = rectangle(11, 11, 29, 43);
    const struct {
        const char* name;
        BV_ENTITY_t body;
        Vector3 axis;
        double angle; // in degrees
    } cases[] = {
        {"plate", profile({plate}, 0, 60.3), up, 4.3},
        {"plate, to another side", profile({plate}, 0, 60.3), {3, -1, 2}, 37.1},
        {"square tube with equal sides", profile({square, rectangle(5, 5, 75, 75)}, 0, 60.3), {1, 1, 5}, 41},
        {"square plate with a hole beside its middle", profile({square, hole}, 0, 6.1), {0, 1, 0}, 3.7},
        {"round bar that leans", BV_BODY_create_solid_cyl({}, up, far, 0.021, 0.3), {0.3, 1, 0}, 12.9},
    };
    for (const auto& [name, shape, axis, angle] : cases) {
        SCOPED_TRACE(name);
        // The copy is turned and the shape stays as it is, to serve as the old body. Their faces
        // are compared by number afterwards.
        const BV_ENTITY_t turned = BV_ENTITY_copy(shape);
        // The axis becomes z of a frame, and its x is turned by the angle within the plane across
        // the axis. Mapping the old frame onto the turned one gives the rotation, with a shift by
        // 100, -30 and 200 on top.
        const Matrix3 frame = MTX3_init_z(axis);
        const Vector3 there = frame.x * std::cos(angle * degrees) + frame.y * std::sin(angle * degrees);
        const BV_ENTITY_t move =
            BV_TRANSF_create(MTX4_csys_to_csys({}, frame.x, frame.y, {0.1, -0.03, 0.2}, there, cross(frame.z, there)));
        BV_BODY_transform(turned, move);
        BV_ENTITY_delete(move);
        KYR::BREF* body = &KYR::BREF::create(part, shape);
        CM_create_brep_frecs(part);
        std::vector<tag_t> faces;
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(shape)) faces.push_back(pxlook(f));
        BREF_replace_body(*body, KYR::BREF::create(part, turned));
        UPDATE_do_update();
        const BV_list now = BV_BODY_ask_faces(body->ask_body());
        ASSERT_EQ(now.size(), faces.size());
        for (std::size_t i = 0; i < now.size(); ++i) {
            EXPECT_EQ(PX_ask_ptag_of_ky_eid(faces[i]), now[i]) << "face " << i;
        }
    }
}
