// Fillet welds in an assembly whose plates change behind their backs.
#include "host/jam/identifier.h"
#include "host/jam/script.h"
#include "host/part/occurrence.h"
#include "host/part/xform.h"
#include "tests/toys/features.h"
#include "weld/advisor/gathering.h"
#include "weld/common/connected_parts.h"
#include "weld/common/links.h"
#include "weld/features/feature_set.h"
#include "weld/features/linked_geometry.h"
#include "weld/fillet/builder.h"
#include "weld/finder/builder.h"
#include "weld/preferences/part_preferences.h"

using namespace KYR;
using Weld::Contact;
using Weld::FilletWeldParms;

namespace {
// Welds a wall to a floor, both components of an assembly, then removes, swaps or moves the plates
// and checks that the weld finds the faces now in their place. SetUp makes the parts and the weld.
// The tests then ask the finder directly, gather a report, or go through the builder from C++ or
// from a script. The weld takes the faces when they are handed to it or when the builder is
// committed. A leg of 5 gives 12.5 of volume for each unit of length, so the volume tells which
// plate the weld is on.
constexpr Matrix4 at(double x, double y, double z) { return {{1, 0, 0, x, 0, 1, 0, y, 0, 0, 1, z, 0, 0, 0, 1}}; }

class Finder : public toy::PartTest { // a wall of 10 stands on a floor; both are components
  protected:
    void SetUp() override {
        PartTest::SetUp();
        Weld::Preferences preferences = Weld::AskPreferencesOf(part);
        // plate() stores the name of a plate under this same title, which is why the connected
        // part titles read back as plate names.
        preferences[Weld::Preference::conn_part_num_title] = "NUMBER";
        Weld::StorePreferences(part, preferences);
        floor = plate("floor", {"200", "100", "10"}, {});
        wall = plate("wall", {"10", "100", "50"}, at(100, 0, 10));
        WeldJA::FilletBuilder* b = WeldJA::FilletBuilderFactory::Create(nullptr, nullptr);
        b->SetThroatThickToggle(false);
        b->SetAssociative(true);
        pick(*b->GetFaceSet1(), floor, toy::up);
        pick(*b->GetFaceSet2(), wall, toy::far);
        EXP_edit_exp(*b->GetFirstLeg(), "5");
        b->Commit();
        // The builder's feature is the set; the tests work on its first member, the weld itself,
        // and get back to the set through SetOf.
        weld = Weld::SetMembers<FilletWeldParms>(*b->get_frec())[0];
        b->Destroy();
    }
    struct Component {
        FEATURE_RECORD* feature;
        tag_t instance;
    };
    // The new part has to be the root while its feature is made, and it is saved before it is
    // added because the component is read from the file. The root then goes back to the assembly,
    // where the later steps expect it. The result pairs the feature in its own part with the
    // instance in the assembly.
    Component plate(const std::string& name, std::vector<std::string> size, const Matrix4& place) const {
        const std::string file = name + ".prt";
        const tag_t p = PART_create(dir / file, 0);
        CONTEXT_set_root_part_quiet(p);
        FEATURE_RECORD& f = *toy::make<toy::Plate>(std::move(size)).frec;
        Attr::SetUserAttribute(p, "NUMBER", name);
        UPDATE_do_update();
        PART_save(p);
        CONTEXT_set_root_part_quiet(part);
        return {&f, OCC_add_component(part, dir / file, place, name)};
    }
    // A face of the feature lives in the part of the plate, while the weld refers to its
    // occurrence. So this looks for the occurrence whose instance is that of the component and
    // maps the face into it. It returns 0 when the component is no longer in the assembly.
    tag_t face(const Component& c, const Vector3& towards) const {
        for (const tag_t use : OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(part)))
            if (OCC_ask_instance(use) == c.instance)
                return OCC_find_occurrence(use, toy::face_towards(*c.feature, towards));
        return 0;
    }
    void pick(SC_collector& c, const Component& plate, const Vector3& towards) const {
        const tag_t f = face(plate, towards);
        c.ReplaceRules({SC_face_rule({&f, 1})});
    }
    static void remove(const Component& c) {
        OCC_remove_component(c.instance);
        UPDATE_do_update();
    }
    // Rounding to four places lets the tests compare with whole numbers by EXPECT_EQ.
    double volume() const { return std::round(toy::volume(*weld) * 1e4) / 1e4; }
    Component floor{}, wall{};
    FEATURE_RECORD* weld{};
};
using Faces = std::vector<tag_t>;
} // namespace

TEST_F(Finder, PutsAWeldOnThePlateThatReplacedItsOwn) {
    ASSERT_EQ(volume(), 1250);
    remove(wall);
    // It is as thick as the old wall and stands in the same place, so its far face lies where the
    // weld expects one. It is only 80 long, which makes 80 * 12.5 = 1000 instead of 1250.
    const Component thicker = plate("thicker", {"10", "80", "50"}, at(100, 0, 10));
    plate("beside", {"10", "100", "50"}, at(120, 0, 10)); // near, and joined by nothing
    plate("next", {"200", "50", "10"}, at(0, 100, 0));    // touches the end of the weld with its border
    const auto found = Weld::ConnectedFaceFinder().Find(*weld);
    ASSERT_EQ(found.size(), 2u);
    EXPECT_EQ(found[0].faces, Faces{face(floor, toy::up)});
    EXPECT_EQ(found[1].faces, Faces{face(thicker, toy::far)});
    EXPECT_EQ(found[1].contact, Contact::joined);

    parms_of<FilletWeldParms>(weld)->UpdateFromConnectedFaceFinder({{found[0].faces, found[1].faces}, {}}, false);
    EXPECT_EQ(UPDATE_do_update().code, 0);
    EXPECT_EQ(volume(), 1000);
    EXPECT_FALSE(parms_of<FilletWeldParms>(weld)->AreLinksBroken());
    EXPECT_EQ(Weld::AskConnectedPartTitles(weld->ask_tag()), (std::vector<std::string>{"floor", "thicker"}));
}

TEST_F(Finder, DoesNotGuessWhereAPlateIsMissing) {
    remove(wall);
    auto found = Weld::WeldGathering().Gather(weld->ask_tag()).face_sets;
    ASSERT_EQ(found.size(), 2u);
    EXPECT_EQ(found[0][0].object.tag, face(floor, toy::up));
    EXPECT_EQ(found[0][0].object.code, 0);
    // With the wall gone its entry stays in the list and carries a code, so the two sets keep
    // their positions.
    EXPECT_EQ(found[1][0].object.code, WELD_ADV_code::no_face);
    // Starting at x = 100 with a thickness of 8, its far face is at 108 and not at 110. The face
    // is still reported, but with a code that says it does not fit.
    const Component thinner = plate("thinner", {"8", "100", "50"}, at(100, 0, 10));
    found = Weld::WeldGathering().Gather(weld->ask_tag()).face_sets;
    EXPECT_EQ(found[1][0].object.tag, face(thinner, toy::far));
    EXPECT_EQ(found[1][0].object.code, WELD_ADV_code::too_far) << "2 mm away";
}

TEST_F(Finder, LetsAScriptReviewAndSaveWhatItFound) {
    const FEATURE_RECORD& set = *Weld::SetOf(*weld);
    const auto run = [&](const std::string& source) {
        std::string out;
        // The script gets the set by its identifier, and each printed line is collected with a
        // line break, so the expected strings end in one.
        JAM::run_script(source, "finder.js",
                        {.args = {JAM::ask_identifier(set.ask_tag())},
                         .print = [&](std::string_view line) { out += std::string(line) + "\n"; }});
        return out;
    };
    // This part only opens the builder and asks for everything to be saved. The calls that follow
    // it decide what happens on commit.
    const std::string find = R"(
        var set = QVOpen.find(args[0]);
        var builder = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateConnectedFaceFinderBuilder([set]);
        var finder = builder.GetConnectionfinder();
        finder.SaveAllTree();
    )";
    const std::string commit = find + R"(
        print(finder.GetFaces(set).length, finder.IsFaceNodeEmpty(set, 0), finder.IsFaceNodeEmpty(set, 1));
        builder.Commit();
        builder.Destroy();
    )";
    remove(wall);
    // Node 0 is the floor and node 1 the wall. Saving the whole tree passes over a weld with an
    // empty node, so the commit succeeds and leaves the weld as it was.
    EXPECT_EQ(run(commit), "2 false true\n") << "the wall is missing, so the weld is not marked to be saved";
    EXPECT_EQ(volume(), 1250);

    const Component shorter = plate("shorter", {"10", "80", "50"}, at(100, 0, 10));
    EXPECT_EQ(run(commit), "2 false false\n");
    EXPECT_EQ(volume(), 1000);
    EXPECT_EQ(Weld::AskConnectedPartTitles(weld->ask_tag()), (std::vector<std::string>{"floor", "shorter"}));

    remove(shorter);
    // Unlike SaveAllTree, naming the set outright does not pass over the empty node, and the
    // script fails.
    EXPECT_ANY_THROW(run(find + "finder.SaveNode(set); builder.Commit();")) << "nothing is saved without its plate";
    // Deleting the node takes effect on commit and removes the weld feature as well, so its tag
    // finds nothing.
    EXPECT_EQ(run(find + "finder.DeleteNode(set); builder.Commit(); builder.Destroy();"), "");
    EXPECT_FALSE(OM::find(weld->ask_tag()));
}

TEST_F(Finder, FollowsThePlaceAndNotThePlateThatWasMovedAway) {
    const Component other = plate("other", {"10", "60", "50"}, at(500, 0, 10));
    // Both plates stay in the assembly and only trade places. A finder that went by the old
    // reference would follow the wall to x = 700.
    OCC_move_component(wall.instance, at(700, 0, 10));
    OCC_move_component(other.instance, at(100, 0, 10));
    UPDATE_do_update();
    auto* builder = OM::Factory<WeldJA::ConnectedFaceFinderBuilder>::Create(nullptr, tag_list{weld->ask_tag()});
    WeldJA::ConnectionFinderBuilder& tree = *builder->GetConnectionFinder();
    const tag_t set = Weld::SetOf(*weld)->ask_tag();
    EXPECT_EQ(tree.GetFaceNodeCollector(set, 1)->AskKyEids(), Faces{face(other, toy::far)});

    pick(*tree.GetReassignFace(), other, -toy::far); // the user wants the weld on the other side
    // The reassignment has to come before the reordering, because index 1 means the wall's node
    // only until the two are swapped.
    tree.ReassignFaceNode(set, tree.GetFaces(set)[1]);
    tree.ReorderBeforeFaceNode(set, 1, 0);
    EXPECT_EQ(tree.GetFaceNodeCollector(set, 0)->AskKyEids(), Faces{face(other, -toy::far)});
    tree.SaveNode(set);
    builder->Commit();
    builder->Destroy();
    EXPECT_EQ(volume(), 750);
    // The plate begins at x = 100, which is 0.1 in metres, so a body that ends there lies on its
    // near side. The volume is 60 * 12.5 = 750.
    EXPECT_LT(BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*weld))).hi.x, 0.1 + 1e-6);
    EXPECT_EQ(Weld::AskConnectedPartTitles(weld->ask_tag()), (std::vector<std::string>{"other", "floor"}));
}

TEST_F(Finder, LinksTheNewPlateWhereTheOldOneWasLinked) {
    const auto links = [&] { return Weld::AskLinks(*parms_of<FilletWeldParms>(weld)->Inputs().faces[1]); };
    const tag_t use = OCC_ask_part_occurrence(face(wall, toy::far));
    // The link is made through the occurrence of the wall, so the linked face lies where the
    // assembly shows it.
    FEATURE_RECORD& link = WELDPT_create_linked_face(toy::face_towards(*wall.feature, toy::far),
                                                     XFORM_assy_context_parms_create(CONTEXT_ask_work_occ(), use));
    const Faces linked{WELDPT_ask_linked_face(&link)};
    const Faces floor_face{face(floor, toy::up)};
    parms_of<FilletWeldParms>(weld)->UpdateFromConnectedFaceFinder({{floor_face, linked}, {}}, false);
    ASSERT_EQ(links(), std::vector<FEATURE_RECORD*>{&link});
    // The tag is kept because the update below deletes the link, after which its reference must
    // not be used.
    const tag_t old = link.ask_tag();

    remove(wall);
    const Component shorter = plate("shorter", {"10", "80", "50"}, at(100, 0, 10));
    const auto found = Weld::ConnectedFaceFinder().Find(*weld);
    ASSERT_EQ(found[1].faces, Faces{face(shorter, toy::far)});
    parms_of<FilletWeldParms>(weld)->UpdateFromConnectedFaceFinder({{found[0].faces, found[1].faces}, {}}, false);
    EXPECT_EQ(volume(), 1000);
    ASSERT_EQ(links().size(), 1u);
    // One link is left and the old tag finds nothing, so the link was made anew for the new plate
    // and not just kept.
    EXPECT_FALSE(OM::find(old));
    EXPECT_EQ(Weld::AskConnectedPartTitles(weld->ask_tag()), (std::vector<std::string>{"floor", "shorter"}));
}
