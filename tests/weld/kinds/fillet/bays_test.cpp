// Fillets that end at further plates, and leave to others what those have welded.
#include "commit.h"
#include "steel.h"
#include "weld/kinds/fillet/faults.h"

using namespace joint;
using KYR::FEATURE_RECORD;

namespace {
constexpr double size = 4.7;
const Setting open = [](Builder& b) { legs(size)(b), b.SetOnlyWhereOpen(true); };
Setting near(const Point3& p, const Setting& set = open) {
    return [=](Builder& b) { set(b), b.PickPlace(p); };
}

class FilletInBays : public InPart { // the web stands on the plate from x = 50 to 250, and faces y
  protected:
    static tag_t body(BV_ENTITY_t solid) { return KYR::BREF::create(0, solid).ask_tag(); }
    // A rib against the web, `thick` along it, which leans by so many degrees in plan.
    static tag_t rib(double x, double thick, double lean = 0, double height = 40) {
        const double shift = 30 * std::tan(lean * degrees);
        const BV_ENTITY_t foot =
            wire({at(x, 4, 0), at(x + thick, 4, 0), at(x + thick + shift, 34, 0), at(x + shift, 34, 0), at(x, 4, 0)});
        return body(swept(FlatSheet(BV_BODY_ask_edges(foot)), {0, 0, height}));
    }
    static double length(const FEATURE_RECORD* weld) {
        return std::get<double>(KYR::Attr::GetUserAttribute(weld->ask_tag(), "Segment Length")->value);
    }
    static void expect_along_x(const FEATURE_RECORD* weld, double from, double to) {
        const Box3 box = BV_TOPOL_find_box(body_of(weld));
        EXPECT_NEAR(box.lo.x / mm, from, 1e-3);
        EXPECT_NEAR(box.hi.x / mm, to, 1e-3);
        EXPECT_NEAR(length(weld), to - from, 1e-6);
        EXPECT_NEAR(volume(body_of(weld)), (to - from) * size * size / 2, 1e-3);
    }
    const Plates plates = tee();
};
} // namespace

TEST_F(FilletInBays, EndsExactlyAtRibsAndGoesOnBehindThem) {
    rib(93.7, 8.3), rib(181.1, 6.9);
    const double bays[][2] = {{50, 93.7}, {102, 181.1}, {188, 250}};
    for (const auto& [from, to] : bays) expect_along_x(commit(plates, near({(from + to) / 2, 4, 0})).at(0), from, to);
    EXPECT_THROW(commit(plates, open), KYR::Error::Exception) << "all is welded";
}

TEST_F(FilletInBays, EndsWhereALeaningRibComesIntoItsSection) {
    const double lean = 31, in = size * std::tan(lean * degrees);
    rib(120, 9, lean);
    expect_along_x(commit(plates, near({60, 4, 0})).at(0), 50, 120);
    expect_along_x(commit(plates, near({240, 4, 0})).at(0), 129 + in, 250);
}

TEST_F(FilletInBays, IsNotEndedByWhatOnlyTouchesItsPlatesOrIsCutOutForIt) {
    body(without(BV_BODY_create_solid_block(at(120, 24, 0), Z, X, 0.01, 0.04, 0.04), // a rib with a mouse hole
                 BV_BODY_create_solid_block(at(120, 4, -10), Z, X, 0.02, 0.024, 0.022)));
    body(BV_BODY_create_solid_block(at(150, 4 + size + 10, 0), Z, X, 0.3, 0.02, 0.005)); // a plate beside the toe
    expect_along_x(commit(plates, legs(size)).at(0), 50, 250);
}

TEST_F(FilletInBays, LeavesASideThatAPlateCoversWhole) {
    const BV_ENTITY_t post = BV_BODY_create_solid_block(at(150, 0, 0), Z, X, 0.0403, 0.0301, 0.06);
    body(BV_BODY_create_solid_block(at(150 + 20.15 + 25, 0, 0), Z, X, 0.05, 0.05, 0.04));
    EXPECT_NEAR(length(commit({top(), faces_towards(post, {X, Y, -X, -Y})}, open).at(0)), 2 * 40.3 + 30.1, 1e-3);
}

// A plate touches the post at one of its edges: the weld goes round the three others. Its ends keep a slit.
TEST_F(FilletInBays, LeavesTheTurnInWhichAPlateStands) {
    const BV_ENTITY_t post = BV_BODY_create_solid_block(at(150, 0, 0), Z, X, 0.0403, 0.0301, 0.06);
    body(BV_BODY_create_solid_block(at(150 + 20.15 + 15, 15.05 + 10, 0), Z, X, 0.03, 0.02, 0.04));
    const FEATURE_RECORD* weld = commit({top(), faces_towards(post, {X, Y, -X, -Y})}, open).at(0);
    EXPECT_NEAR(length(weld), 2 * (40.3 + 30.1), 0.11);
    EXPECT_NEAR(volume(body_of(weld)), (40.3 + 30.1) * size * size + 3 * pi * size * size * size / 12, 1.2);
}

// Walls stand 7.3 apart, and between them two legs take up more. Where both welds are to lie, the section of each is
// a triangle of 45 degrees, and so is what they would share.
TEST_F(FilletInBays, LeavesEarlierOnesTheirRoomBesideAClosePlate) {
    constexpr double gap = 7.3, width = 91.4;
    const BV_ENTITY_t wall = BV_BODY_create_solid_block(at(150, 4 + gap + 3, 0), Z, X, width * mm, 0.006, 0.05);
    const auto with_leg = [](double leg) { return [=](Builder& b) { legs(leg)(b), b.SetOnlyWhereOpen(true); }; };
    const auto whole = [](double length, double leg) { return length * leg * leg / 2; };
    const auto shared = [=](double one, double other) {
        return width * std::pow(std::max(one + other - gap, 0.), 2) / 4;
    };
    const auto change = [](FEATURE_RECORD* weld, double leg) {
        edit(KYR::Weld::ReadFillet(*weld).face_set1.leg.exp, leg),
            edit(KYR::Weld::ReadFillet(*weld).face_set2.leg.exp, leg);
        EXPECT_EQ(UPDATE_do_update().code, 0);
    };
    FEATURE_RECORD *earlier = commit({top(), {face_towards(wall, -Y)}}, with_leg(2.1)).at(0),
                   *later = commit(plates, with_leg(4.7)).at(0);
    const auto expect_legs = [&](double first, double second) {
        EXPECT_NEAR(volume(body_of(earlier)), whole(width, first), 1e-3);
        EXPECT_NEAR(volume(body_of(later)), whole(200, second) - shared(first, second), 1e-3);
        EXPECT_NEAR(length(later), 200, 1e-6);
        EXPECT_TRUE(BV_BODY_check(body_of(later)).empty());
    };
    expect_legs(2.1, 4.7);
    change(earlier, 4.3);
    expect_legs(4.3, 4.7);
    change(later, 5.1);
    expect_legs(4.3, 5.1);
    change(earlier, 3.9);
    expect_legs(3.9, 5.1);
    UPDATE_log_object_to_delete(earlier->ask_tag());
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_NEAR(volume(body_of(later)), whole(200, 5.1), 1e-3);
}

TEST_F(FilletInBays, IsBuiltAgainWhenItsRibGoes) {
    const tag_t first = rib(93.7, 8.3);
    rib(181.1, 6.9);
    const FEATURE_RECORD *left = commit(plates, near({60, 4, 0})).at(0),
                         *middle = commit(plates, near({140, 4, 0})).at(0);
    UPDATE_log_object_to_delete(first);
    EXPECT_EQ(UPDATE_do_update().code, 0);
    expect_along_x(left, 50, 102);
    expect_along_x(middle, 102, 181.1);
}

// The rib moves past the place at which the plates were picked.
TEST_F(FilletInBays, KeepsToItsBayWhenTheRibMoves) {
    const tag_t moving = rib(93.7, 8.3);
    const FEATURE_RECORD *left = commit(plates, open).at(0), *right = commit(plates, open).at(0);
    if (length(left) > length(right)) std::swap(left, right);
    const BV_ENTITY_t aside = BV_TRANSF_create_translation({0.0637, 0, 0});
    BV_BODY_transform(PX_ask_ptag_of_ky_eid(moving), aside);
    for (const FEATURE_RECORD* weld : {left, right}) UPDATE_log_object_to_update(weld->ask_tag());
    EXPECT_EQ(UPDATE_do_update().code, 0);
    expect_along_x(left, 50, 157.4);
    expect_along_x(right, 165.7, 250);
}

// As when a beam gets longer, and each lies where its neighbour has been. Or ribs move past each other.
TEST_F(FilletInBays, KeepsToItsRibsWhereverTheseMove) {
    const std::array ribs{rib(93.7, 8.3), rib(181.1, 6.9)};
    std::vector<const FEATURE_RECORD*> welds;
    for (const double x : {60, 140, 220}) // also one that fills its bay whatever lies there
        welds.push_back(commit(plates, near({x, 4, 0}, x == 140 ? legs(size) : open)).at(0));
    std::array places{93.7, 181.1};
    const struct {
        std::array<double, 2> to;
        double along[3][2]; // of each weld
    } moves[] = {{{139.4, 226.8}, {{50, 139.4}, {147.7, 226.8}, {233.7, 250}}},
                 {{201.3, 71.9}, {{209.6, 250}, {78.8, 201.3}, {50, 71.9}}},
                 {{201.3, 230.1}, {{50, 201.3}, {209.6, 230.1}, {237, 250}}},
                 {{113.3, 64.7}, {{121.6, 250}, {71.6, 113.3}, {50, 64.7}}}};
    for (const auto& [to, along] : moves) {
        for (const std::size_t i : {0, 1}) {
            const BV_ENTITY_t aside = BV_TRANSF_create_translation({(to[i] - places[i]) * mm, 0, 0});
            BV_BODY_transform(PX_ask_ptag_of_ky_eid(ribs[i]), aside);
        }
        places = to;
        for (const FEATURE_RECORD* weld : welds) UPDATE_log_object_to_update(weld->ask_tag());
        EXPECT_EQ(UPDATE_do_update().code, 0);
        for (const std::size_t i : {0, 1, 2}) expect_along_x(welds[i], along[i][0], along[i][1]);
    }
}

// A slot parts the joint, and on the side that was picked a bracket leaves no room.
TEST_F(FilletInBays, KeepsToItsLineWhenItIsBuiltAgain) {
    const BV_ENTITY_t slot = BV_BODY_create_solid_block(at(63.1, 25, -20), Z, X, 0.0098, 0.06, 0.04),
                      floor = without(plate(), slot);
    rib(45, 13.2);
    const FEATURE_RECORD* weld = commit({{face_towards(floor, Z)}, plates.second}, near({53, 4, 0})).at(0);
    expect_along_x(weld, 68, 250);
    UPDATE_log_object_to_update(weld->ask_tag());
    EXPECT_EQ(UPDATE_do_update().code, 0);
    expect_along_x(weld, 68, 250);
}

TEST_F(FilletInBays, TakesWhatIsOpenOfAJointThatIsHalfWelded) {
    commit(plates, [](Builder& b) {
        legs(size)(b);
        for (auto* kept_free : {b.GetStartDist(), b.GetEndDist()}) edit(kept_free->GetExpression(), 57.9);
    });
    expect_along_x(commit(plates, near({240, 4, 0})).at(0), 192.1, 250);
    expect_along_x(commit(plates, open).at(0), 50, 107.9);
    EXPECT_THROW(commit(plates, open), KYR::Error::Exception);
    EXPECT_NO_THROW(commit(plates, legs(size))) << "who doesn't ask for that gets his weld";
}

// By lengths of the joint as it was, the second weld would end at 132 still.
TEST_F(FilletInBays, GoesUpToTheOtherWeldWhereThatIsNow) {
    const FEATURE_RECORD* first =
        commit(plates, [](Builder& b) { open(b), edit(b.GetEndDist()->GetExpression(), 82); }).at(0);
    const FEATURE_RECORD* second = commit(plates, open).at(0);
    EXPECT_NEAR(length(first) + length(second), 200, 1e-6);
    Builder* shorter = KYR::WeldJA::FilletBuilderFactory::Create(nullptr, const_cast<FEATURE_RECORD*>(first));
    edit(shorter->GetEndDist()->GetExpression(), 123.4);
    shorter->Commit();
    shorter->Destroy();
    UPDATE_log_object_to_update(second->ask_tag());
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_NEAR(length(first), 76.6, 1e-6);
    EXPECT_NEAR(length(second), 123.4, 1e-6);
}

// A slot divides the joint. Before it the plate is only 3.1 wide for a while.
TEST_F(FilletInBays, GoesOnBehindWhatHasNoRoom) {
    const auto milled = [](double x, double y, double length, double width) {
        return BV_BODY_create_solid_block(at(x, y, -20), Z, X, length * mm, width * mm, 0.04);
    };
    const BV_ENTITY_t floor = without(without(plate(), milled(155, 25, 10, 60)), milled(125, 4 + 3.1 + 30, 50, 60));
    const Plates divided{{face_towards(floor, Z)}, plates.second};
    EXPECT_NEAR(length(commit(divided, near({60, 4, 0})).at(0)), 50, 0.1);
    EXPECT_NEAR(length(commit(divided, near({60, 4, 0})).at(0)), 90, 0.1);
}

TEST_F(FilletInBays, TellsTheOtherPlacesAsValues) {
    rib(93.7, 8.3);
    const std::unique_ptr<Builder, void (*)(Builder*)> b(KYR::WeldJA::FilletBuilderFactory::Create(nullptr, nullptr),
                                                         [](Builder* old) { old->Destroy(); });
    b->GetFaceSet1()->ReplaceRules({SC_face_rule(host_faces(plates.first))});
    b->GetFaceSet2()->ReplaceRules({SC_face_rule(host_faces(plates.second))});
    near({240, 4, 0})(*b);
    b->Commit();
    const auto places = b->AskOtherPlaces();
    ASSERT_EQ(places.size(), 1u);
    EXPECT_NEAR(places[0].length, 43.7, 1e-6);
    EXPECT_LT(distance(places[0].middle, {50 + 43.7 / 2, 4, 0}), 1e-6);
}

// The border of the floor runs 3.1 beside the post.
TEST_F(FilletInBays, TellsTheLegsThatWouldFit) {
    const BV_ENTITY_t floor = BV_BODY_create_solid_block(at(150, 0, -10), Z, X, 0.3, 0.1, 0.01),
                      post = BV_BODY_create_solid_block(at(150, 50 - 3.1 - 4, 0), Z, X, 0.0607, 0.008, 0.05);
    const Plates at_border = alone({{face_towards(floor, Z)}, {face_towards(post, Y)}});
    const std::unique_ptr<Builder, void (*)(Builder*)> b(KYR::WeldJA::FilletBuilderFactory::Create(nullptr, nullptr),
                                                         [](Builder* old) { old->Destroy(); });
    b->GetFaceSet1()->ReplaceRules({SC_face_rule(host_faces(at_border.first))});
    b->GetFaceSet2()->ReplaceRules({SC_face_rule(host_faces(at_border.second))});
    b->SetThroatThickToggle(false);
    open(*b);
    EXPECT_THROW(b->Commit(), KYR::Error::Exception);
    const std::vector<double> legs = b->AskFittingLegs();
    ASSERT_EQ(legs.size(), 2u);
    for (const double leg : legs) EXPECT_NEAR(leg, 3.1, 0.01);
}

// A beam on a plate that is hardly wider: there is room beside its web and flanges, but not round their tips.
TEST_F(FilletInBays, TellsWhereTheSameRootHasRoomAgain) {
    const BV_ENTITY_t beam = profile(i_beam()),
                      floor = BV_BODY_create_solid_block(at(150, 0, -10), Z, X, 0.3, 0.1044, 0.01);
    const Plates on_floor{{face_towards(floor, Z)}, walls(beam)};
    std::vector<double> lengths;
    for (;;) try {
            const FEATURE_RECORD* weld = commit(on_floor, open).at(0);
            lengths.push_back(length(weld));
            for (const FREC_diagnostic& note : weld->AskDiagnostics()) EXPECT_NE(note.code, Fault::plate_too_narrow);
        } catch (const KYR::Error::Exception& e) {
            EXPECT_EQ(e.askCode(), Fault::is_welded_already);
            break;
        }
    std::ranges::sort(lengths); // outside of the flanges 100 each; between them 100 and twice 46
    const double inside = 100 + 2 * 46;
    ASSERT_EQ(lengths.size(), 4u);
    for (const auto& [i, due] : {std::pair{0, 100.}, {1, 100.}, {2, inside}, {3, inside}})
        EXPECT_NEAR(lengths[i], due, 1e-3);
}

// The rounded toe of a profile stands 0.1 mm before that of a plate, round which a leg of 4 cannot be led there.
TEST_F(FilletInBays, GoesOnBehindARoundingThatIsTooTight) {
    const BV_ENTITY_t floor = swept(flat({{0, 0}, {80, 0}, {80, 8, 3.55}, {0, 8}}, at(0, 100, 0), X, Z), {0, -200, 0}),
                      bar = swept(flat({{-50, 0}, {0, 0}, {0, 4.86, 2.675}, {-50, 4.86}}, at(76.35, 0, 8), X, Y),
                                  {0, 0, 40});
    const Plates joint =
        alone({faces_where(floor, [](const Point3&, const Vector3& n) { return n.z > 0.5; }), walls(bar)});
    double sum = 0;
    try {
        for (;;) sum += length(commit(joint, [](Builder& b) { legs(4)(b), b.SetOnlyWhereOpen(true); }).at(0));
    } catch (const KYR::Error::Exception& e) { EXPECT_EQ(e.askCode(), Fault::is_welded_already) << e.what(); }
    EXPECT_NEAR(sum, 2 * (50 + 4.86) - (2 - pi / 2) * 2.675, 5);
}

// With play, and both end flush in the slot. The weld has no room round the gusset's corners, but between them.
TEST_F(FilletInBays, WeldsASlottedTubeBesideItsGussetAndAtItsEnd) {
    constexpr double radius = 28.28, length_in_slot = 62.36, thick = 9.13;
    const BV_ENTITY_t gusset = BV_BODY_create_solid_block(at(-77.5, 0, -70), Z, X, 0.155, thick * mm, 0.14),
                      slot = BV_BODY_create_solid_block(at(-100, 0, -70), Z, X, 0.2, (thick + 1) * mm, 0.14),
                      tube = without(
                          without(rod(radius, 282.36, at(-length_in_slot, 0, 0), X), rod(23.6, 300, at(-70, 0, 0), X)),
                          slot);
    const Plates joint =
        alone({faces_towards(gusset, {Y, X, -Y}), faces_where(tube, [](const Point3& p, const Vector3& n) {
                   return dot(p - Point3{p.x, 0, 0}, n) > 0.9 * radius * mm;
               })});
    double sum = 0;
    const Setting with_play = [](Builder& b) {
        legs(4.1)(b), b.SetOnlyWhereOpen(true), b.SetExtendEdges(Builder::EnumExtendEdges::Automatic);
    };
    for (int i = 0; i < 6; ++i) sum += length(commit(joint, with_play).at(0));
    EXPECT_NEAR(sum, 4 * length_in_slot + 4 * radius * std::asin(thick / 2 / radius), 0.01);
}

// A tube stands loosely in a shallow bore. Within it the top of the plate has a hole, and nothing to weld.
TEST_F(FilletInBays, NamesNoPlaceOverAHole) {
    const BV_ENTITY_t floor = without(BV_BODY_create_solid_block(at(150, 0, -15), Z, X, 0.2, 0.2, 0.015),
                                      rod(30.45, 10, at(150, 0, -3.2))),
                      tube = without(rod(30.15, 80, at(150, 0, -3.2)), rod(25.15, 90, at(150, 0, -5)));
    const Plates loose =
        alone({faces_where(floor, [](const Point3& p, const Vector3& n) { return n.z > 0.9 && p.z > -1e-6; }),
               faces_where(tube, [](const Point3&, const Vector3& n) { return n.z < 0.5; })});
    const FEATURE_RECORD* weld =
        commit(loose, [](Builder& b) { open(b), b.SetExtendEdges(Builder::EnumExtendEdges::Automatic); }).at(0);
    EXPECT_NEAR(length(weld), 2 * pi * 30.15, 0.01);
    EXPECT_TRUE(weld->AskDiagnostics().empty()) << weld->AskDiagnostics()[0].text;
}

// All faces of both bodies are picked, but for the foot. What takes no part does no harm.
TEST_F(FilletInBays, FindsItsCornersAmongAllFacesOfTwoBodies) {
    const auto block = [](double x, double y, double z, double length, double width, double height) {
        return BV_BODY_create_solid_block(at(x + length / 2, y + width / 2, z), Z, X, length * mm, width * mm,
                                          height * mm);
    };
    const auto welded = [](BV_ENTITY_t floor, BV_ENTITY_t post, double size) {
        return commit(alone({BV_BODY_ask_faces(floor), faces_towards(post, {X, Y, -X, -Y, Z})}),
                      [=](Builder& b) { edit(b.GetFirstLeg(), size), edit(b.GetSecondLeg(), size); })
            .at(0);
    };
    const double size = 4.3;
    // 3.1 from the border there is no room; round the other three sides there is.
    EXPECT_NEAR(length(welded(block(0, 0, -10, 200, 100, 10), block(51, 3.1, 0, 60.7, 8, 50), size)), 60.7 + 2 * 8,
                1e-6);
    // The web is as long as its plate: two sides, and nothing where both end flush.
    EXPECT_NEAR(length(welded(block(0, 0, -10, 201.3, 100, 10), block(0, 40, 0, 201.3, 8, 50), size)), 201.3, 1e-6);
    // It runs over a bolt hole: from rim to rim.
    const BV_ENTITY_t drilled = without(block(0, 0, -10, 300, 200, 10), rod(9, 30, at(100, 60, -20), Z));
    EXPECT_NEAR(length(welded(drilled, block(50.9, 60, 0, 200, 80, 90), size)), 2 * (200 + 80) - 2 * 9, 1e-3);
}

// Each line closes where its cylinder does. Between pipes of one width the weld has room on one half of the ring.
TEST_F(FilletInBays, ShareARingByTheirLimitsWhereverItsPipesAreClosed) {
    const auto turned = [](BV_ENTITY_t pipe, const Vector3& axis, double by) {
        const Matrix3 turn = MTX3_rot_about_axis(axis, by * degrees);
        BV_BODY_transform(pipe, BV_TRANSF_create(MTX4_csys_to_csys({}, X, Y, {}, KYR::Math::turn(turn, X),
                                                                   KYR::Math::turn(turn, Y))));
        return pipe;
    };
    for (const auto& [radius, turn] : {std::pair{32.3, 0.}, {32.3, 90.}, {23.7, 151.}, {60., 0.}, {60., 77.}}) {
        const auto chord = [&, turn = turn] { return turned(rod(60, 600, at(-300, 0, 0), X), X, 1.3 * turn); };
        const BV_ENTITY_t branch = without(turned(rod(radius, 150, {}), Z, turn), chord());
        const Plates pipes{round_faces(chord(), 60), round_faces(branch, radius)};
        const auto made = [&](double start, double end) {
            FEATURE_RECORD* weld = commit(alone(pipes), [&](Builder& b) {
                                       legs(size)(b);
                                       edit(b.GetStartDist()->GetExpression(), start);
                                       edit(b.GetEndDist()->GetExpression(), end);
                                   }).at(0);
            return std::array{length(weld), volume(body_of(weld))};
        };
        const auto [whole, metal] = made(0, 0);
        for (const double share : {0.137, 0.612}) {
            const auto first = made(0, share * whole), second = made((1 - share) * whole, 0);
            EXPECT_NEAR(first[0], (1 - share) * whole, 0.11) << radius << ' ' << turn;
            EXPECT_NEAR(second[0], share * whole, 0.11) << radius << ' ' << turn;
            EXPECT_NEAR(first[1] + second[1], metal, 0.003 * metal) << radius << ' ' << turn;
        }
    }
}

TEST_F(FilletInBays, LeavesSegmentsOutThatWouldLieInAnotherWeld) {
    commit(plates, [](Builder& b) { legs(size)(b), edit(b.GetEndDist()->GetExpression(), 137.3); });
    const auto row = commit(plates, [](Builder& b) {
        open(b), b.SetToggleCreateSkipWelds(true);
        edit(b.GetNumberOfWelds(), 5), edit(b.GetSegmentLength(), 20);
    });
    ASSERT_EQ(row.size(), 3u); // the others begin at 50 and 95, and the weld ends at 112.7
    for (const std::size_t i : {0, 1, 2}) expect_along_x(row[i], 140 + 45. * i, 160 + 45. * i);
}

// In the corner at the step lies the weld on the lower plate.
TEST_F(FilletInBays, TakesAnotherLegOverAStep) {
    const BV_ENTITY_t high = block(50, 131, -40, 40, -16, 0), low = block(131, 250, -40, 40, -16, -3),
                      web = block(50, 250, -6, 6, -3, 70);
    const BV_list side{face_towards(without(web, block(40, 131, -9, 9, -9, 0)), Y)};
    const Plates on_high{{face_towards(high, Z)}, side}, on_low{{face_towards(low, Z)}, side};
    const FEATURE_RECORD *first = commit(on_high, open).at(0), *second = commit(on_low, open).at(0);
    for (const FEATURE_RECORD* weld : {first, second}) {
        const double before = length(weld);
        Builder* other = KYR::WeldJA::FilletBuilderFactory::Create(nullptr, const_cast<FEATURE_RECORD*>(weld));
        legs(3.1)(*other);
        other->Commit();
        other->Destroy();
        EXPECT_NEAR(length(weld), before, 4);
        EXPECT_NEAR(volume(body_of(weld)), before * 3.1 * 3.1 / 2, 15);
    }
}

TEST_F(FilletInBays, TellsTheOtherBayOfARowOnce) {
    rib(93.7, 8.3);
    const std::unique_ptr<Builder, void (*)(Builder*)> b(KYR::WeldJA::FilletBuilderFactory::Create(nullptr, nullptr),
                                                         [](Builder* old) { old->Destroy(); });
    b->GetFaceSet1()->ReplaceRules({SC_face_rule(host_faces(plates.first))});
    b->GetFaceSet2()->ReplaceRules({SC_face_rule(host_faces(plates.second))});
    legs(size)(*b), b->SetToggleCreateSkipWelds(true);
    edit(b->GetNumberOfWelds(), 3), edit(b->GetSegmentLength(), 9);
    b->Commit();
    EXPECT_EQ(b->AskOtherPlaces().size(), 1u);
}

// The web has a ledge beside its foot, and is picked above that.
TEST_F(FilletInBays, LeavesOutTheLedgeOfItsOwnPlate) {
    const BV_ENTITY_t web = block(50, 137.3, -4, 4, 0, 60);
    BV_BODY_boolean_2(web, {block(50, 137.3, 4, 5.1, 0, 2.9)}, {BV_unite});
    const BV_list side = faces_where(web, [](const Point3& p, const Vector3& n) { return n.y > 0.9 && p.z > 5; });
    const FEATURE_RECORD* weld = commit(alone({top(), side}), [](Builder& b) {
                                     legs(size)(b), b.SetExtendEdges(Builder::EnumExtendEdges::Automatic);
                                 }).at(0);
    const double above = size - 2.9, ledge = 1.1 * 2.9; // all of it lies below the weld's face
    ASSERT_GT(above, 1.1);
    EXPECT_NEAR(volume(body_of(weld)), 87.3 * (size * size / 2 - ledge), 0.01);
    EXPECT_TRUE(weld->AskDiagnostics().empty());
}

// Beside the side of a tube the rounding of a hardly wider one falls away by 2.25: of a leg of 4 the throat is 0.66.
TEST_F(FilletInBays, CountTheirThroatFromTheMetalOfBothPlates) {
    const Outline chord = joint::box(110, 110, 12);
    const BV_ENTITY_t lower = swept(flat(chord, at(-100, 0, -55), Y, Z), {300, 0, 0});
    const BV_ENTITY_t upper = block(0, 100, -50, 50, 0, 90);
    BV_list ground = faces_where(lower, [](const Point3&, const Vector3& n) { return n.z > 0.1; });
    ground.push_back(face_towards(lower, Z));
    const FEATURE_RECORD* weld = commit(alone({ground, faces_towards(upper, {X, Y, -X, -Y})}), [](Builder& b) {
                                     legs(4)(b), b.SetExtendEdges(Builder::EnumExtendEdges::Automatic);
                                 }).at(0);
    const auto notes = weld->AskDiagnostics();
    const auto thin = std::ranges::find(notes, Fault::thin_throat, &FREC_diagnostic::code);
    ASSERT_NE(thin, notes.end());
    EXPECT_NE(thin->text.find("only 0.664 thick"), std::string::npos) << thin->text;
}
