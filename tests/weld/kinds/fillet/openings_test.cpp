// Fillet welds over holes and notches of their plates have the volume of a weld between whole ones.
#include "tests/weld/kinds/fillet/commit.h"
#include <algorithm>

using namespace joint;
using Holes = FILLWELD_FillFaceHoles_e;

namespace {
// Cuts openings into plates or webs, welds them with a given gap and hole setting, and compares
// the volume with that of an unbroken weld. The helpers cut the bodies first and ask for faces
// afterwards, then FilletOverOpenings::weld commits and returns an Outcome, in which an error of
// the builder is a code instead of an exception. Legs of 6 have a section of 18, so the web of 200
// gives 3600. Tests that need the diagnostics or an older record go round that function.
struct Asked {
    double gap = 0;
    Holes holes = Holes::none;
};
// After an error the volume stays 0, so the tests look at the code as well.
struct Outcome {
    int code = 0;
    double volume = 0;
};

class FilletOverOpenings : public InPart {
  protected:
    // Legs of 6, picked at the start of the joint.
    static Outcome weld(const Plates& plates, const Asked& asked = {}) {
        try {
            // Only the first weld is measured. If none was made, at(0) throws something that is
            // not caught here, and the test fails.
            const BV_ENTITY_t body = body_of(commit(alone(plates), [&](Builder& b) {
                                                 b.SetFaceFillGapDistance(asked.gap);
                                                 b.SetFillFaceHoles(asked.holes);
                                             }).at(0));
            EXPECT_TRUE(sound(body));
            return {0, volume(body)};
        } catch (const KYR::Error::Exception& e) { return {e.askCode()}; }
    }
};

// Starts 1 below the plate's top, so that the cut goes clean through the foot of a web, while
// height still counts from the plate. With height 0 it is a pocket 1 deep.
BV_ENTITY_t cuboid(double x, double y, double width, double depth, double height) {
    return BV_BODY_create_solid_block(at(x, y, -1), Z, X, width * mm, depth * mm, (height + 1) * mm);
}
// Runs from y = -30 to 30 and so right through the web. On the plate it opens 2 * radius; a radius
// of 20 with z = -17 leaves a flat arch about 21 wide and 3 high.
BV_ENTITY_t across(double radius, double x, double z = 0) { return rod(radius, 60, at(x, -30, z), Y); }
// The tip is at the given height, and the half angle makes the cone exactly width wide at the
// plate. Its axis lies in the web's face at y = 4, where the V therefore has its full size.
BV_ENTITY_t wedge(double x, double width, double height) {
    return BV_BODY_create_solid_cone(at(x, 4, height), -Z, X, 0, (height + 1) * mm, std::atan2(width / 2, height));
}
Plates web_without(std::initializer_list<BV_ENTITY_t> cuts) {
    const BV_ENTITY_t body = web();
    for (const BV_ENTITY_t cut : cuts) without(body, cut);
    // Asked for after the cuts, since they change the body in place.
    return on_plate({face_towards(body, Y)});
}
BV_list sheet_without(BV_ENTITY_t sheet, BV_ENTITY_t cut) { return BV_BODY_ask_faces(without(sheet, cut)); }
BV_list web_on_dome(BV_ENTITY_t cut = BV_ENTITY_null) { // it ends on the dome
    const BV_ENTITY_t side = web_side(50, 200, -10), floor = dome();
    // This dome serves to trim the side; the one that is welded comes from a call in on_dome. A
    // further cut has to wait until the side ends on the dome.
    BV_FACE_boolean_2(BV_BODY_ask_faces(side), BV_BODY_ask_faces(floor), {BV_subtract});
    return cut == BV_ENTITY_null ? BV_BODY_ask_faces(side) : sheet_without(side, cut);
}
} // namespace

TEST_F(FilletOverOpenings, HasTheVolumeOfAnUnbrokenWeld) {
    // The sides become a sheet before they are cut. At the lopsided corner the opening takes 12
    // off one side and 3 off the other: 15 along the sides but 12.4 straight across, and a gap of
    // 14 closes it.
    const auto column_without = [](BV_ENTITY_t cut) {
        const BV_ENTITY_t body = BV_BODY_create_solid_block(at(150, 0, 0), Z, X, 0.1, 0.1, 0.1);
        return on_plate(sheet_without(BV_FACE_make_sheet_body(faces_towards(body, {X, Y, -X, -Y})), cut));
    };
    // The radius is 5: at y = 11 the hole spans 6 to 16 and lies under the toe at 10, at y = 4 it
    // lies across the root.
    const auto drilled = [](double x, double y) {
        return BV_list{face_towards(without(plate(), rod(5, 30, at(x, y, -20))), Z)};
    };
    const auto on_dome = [](const BV_list& faces) { return Plates{BV_BODY_ask_faces(dome()), faces}; };
    // The ring is the section of 18 swept about the tube's axis: its centre lies a third of the
    // leg, 2, outside the radius of 25.
    const double tee = 3600, ring = 2 * M_PI * 27 * 18, column = weld(joint::column()).volume;
    const double domed = weld(on_dome(web_on_dome())).volume;
    const struct {
        const char* name;
        Plates plates;
        Asked asked;
        double volume, accuracy = 1e-3;
    } cases[] = {
        {"slot", web_without({cuboid(150, 0, 10, 20, 30)}), {12}, tee},
        {"drain lower than the weld", web_without({cuboid(150, 0, 10, 20, 2)}), {12}, tee},
        {"scallops", web_without({across(10, 100), across(4, 200)}), {25}, tee},
        {"flat scallop", web_without({across(20, 150, -17)}), {25}, tee},
        {"V", web_without({wedge(150, 10, 15)}), {12}, tee},
        {"blunt V", web_without({wedge(150, 20, 4)}), {22}, tee},
        {"in the corner of a column", column_without(cuboid(200, 50, 16, 16, 20)), {20}, column},
        {"in the corner of a column, lopsided", column_without(cuboid(200, 50, 24, 6, 20)), {14}, column},
        {"in a tube", on_plate(sheet_without(tube_wall(), cuboid(150, 25, 8, 20, 15))), {10}, ring, 1.5},
        {"in the seam of a tube", on_plate(sheet_without(tube_wall(), rod(5, 30, at(150, 0, 0), X))), {12}, ring, 1.5},
        {"on a dome", on_dome(web_on_dome(cuboid(120, 0, 10, 20, 40))), {12}, domed, 1},
        {"hole under the toe", {drilled(150, 11), {face_towards(web(), Y)}}, {}, tee},
        {"hole in the web", web_without({across(3, 150, 5)}), {}, tee},
        {"hole under the root", {drilled(150, 4), {face_towards(web(), Y)}}, {0, Holes::face_set1}, tee},
        {"hole under the root, narrower than the gap", {drilled(150, 4), {face_towards(web(), Y)}}, {12}, tee},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const Outcome made = weld(c.plates, c.asked);
        EXPECT_EQ(made.code, 0);
        EXPECT_NEAR(made.volume, c.volume, c.accuracy);
    }
}

TEST_F(FilletOverOpenings, EndsAtWhatIsWiderThanTheGap) {
    // The slot takes 145 to 155 out of a web that starts at 50, which leaves 95 up to it.
    const Plates slotted = web_without({cuboid(150, 0, 10, 20, 30)});
    // Centred on the root, the hole interrupts it over the same 10 as the slot. Filling the holes
    // of face_set2 leaves it open, because it belongs to the first plate.
    const Plates drilled{{face_towards(without(plate(), rod(5, 30, at(150, 4, -20))), Z)}, {face_towards(web(), Y)}};
    for (const Outcome& made : {weld(slotted), weld(slotted, {9}), weld(drilled, {0, Holes::face_set2})}) {
        EXPECT_EQ(made.code, 0);
        EXPECT_NEAR(made.volume, 95 * 18, 1e-3);
    }
}

TEST_F(FilletOverOpenings, AWeldOfAnOlderReleaseFillsHolesUnasked) {
    Record r =
        joint::weld({{face_towards(without(plate(), rod(5, 30, at(150, 4, -20))), Z)}, {face_towards(web(), Y)}}, 6, 6);
    // Neither a gap nor hole filling is set, yet the hole that ends a weld in the test above is
    // filled for this version.
    r.algorithm_version = 17;
    EXPECT_NEAR(volume(FILLWELD_create_fillet_weld_body(r).body), 3600, 1e-3);
}

// One side of the web stands on the plate, the other one over a pocket that is longer than the web.
TEST_F(FilletOverOpenings, HasNoRoomWhereTheWebStandsHalfOverAPocket) {
    // The web reaches from -4 to 4, so each rim runs beneath it: the side at 4 stands over the
    // pocket, the one at -4 on the plate.
    for (const double rim : {-3.1, 0.7, 3.7}) {
        const BV_ENTITY_t milled = without(plate(), cuboid(150, rim + 20, 213.7, 40, 0));
        const auto top = [&] { return BV_list{face_towards(milled, Z)}; };
        EXPECT_EQ(weld({top(), {face_towards(web(), Y)}}).code, Fault::plate_too_narrow) << rim;
        EXPECT_NEAR(weld({top(), {face_towards(web(), -Y)}}).volume, 3600, 1e-3) << rim;
    }
}

// An opening of 12.4 begins 2 beside the web. A wider gap than that is closed, a narrower one leaves it open.
TEST_F(FilletOverOpenings, TellsOfThoseThatAreWiderThanTheGapToClose) {
    for (const auto& [gap, is_told] : {std::pair{0., true}, {2.3, true}, {11.7, true}, {13.1, false}}) {
        // It spans 93.1 to 105.5 along the web and starts at y = 6, so the root at y = 4 is whole
        // and the toe at 10 lies over the opening.
        const BV_ENTITY_t floor = without(plate(), block(93.1, 105.5, 6, 31, -20, 20));
        const KYR::FEATURE_RECORD* weld =
            commit(alone({{face_towards(floor, Z)}, {face_towards(web(), Y)}}), [gap = gap](Builder& b) {
                b.SetFaceFillGapDistance(gap);
            }).at(0);
        EXPECT_EQ(!weld->AskDiagnostics().empty(), is_told) << gap;
    }
}
