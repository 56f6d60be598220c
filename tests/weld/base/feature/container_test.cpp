// The new component that takes joints and surface welds.
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "host/pdm/managed.h"
#include "host/ui/observer.h"
#include "toy_weld.h"
#include "weld/base/commit/container.h"

using namespace test;
using Utils::CreateWeldContainerComponent;

namespace {
// Creates weld container components and checks their file, units, place in the assembly and effect
// on the work part, first with files in a plain folder and then under data management. The fixture
// makes itself the observer of the user interface, so a message box gets the first answer at once
// and its first line is kept for the test to inspect. Observer and managed folder are set outside
// the fixture object, so the destructor must clear both, or later tests would call a dead observer
// or create managed items.
struct Container : Welds, UI::Observer {
    Container() { UI::SetObserver(this); }
    ~Container() override {
        UI::SetObserver(nullptr);
        PDM_set_managed({});
    }
    UI::Answer OnMessage(const UI::MessageBox& box) override {
        said.push_back(box.lines.at(0));
        return UI::Answer::First;
    }
    std::filesystem::path folder() const { return PART_ask(part).ask_file().parent_path(); }
    static std::filesystem::path file_of(tag_t component) { return PART_ask_filename_of_part(component); }
    std::vector<std::string> said;
};
} // namespace

TEST_F(Container, LiesBesideItsAssemblyUnderAFreeNameAndBecomesTheWorkPart) {
    const tag_t first = CreateWeldContainerComponent(part, 0, "Joint", "");
    EXPECT_EQ(file_of(first), folder() / "Joint.prt");
    EXPECT_EQ(CONTEXT_ask_work_occ(), first);
    // "Joint.prt" is taken by the first component, so the second one gets the suffix "_2".
    EXPECT_EQ(file_of(CreateWeldContainerComponent(part, 0, "Joint", "")), folder() / "Joint_2.prt");
    // A path inside the name does not lead out of the assembly's folder.
    EXPECT_EQ(file_of(CreateWeldContainerComponent(part, 0, "../Joint", "")).parent_path(), folder());

    const tag_t inches = PART_create(folder() / "inches.prt", 1);
    OCC_add_component(part, folder() / "inches.prt", {}, "left");
    OCC_add_component(part, folder() / "inches.prt", {}, "right");
    // The part is used twice, and index 1 is the second use, "right". Passing that occurrence
    // makes the new component appear as its child.
    const tag_t right = OCC_ask_part_occs_in_part(part, inches).at(1);
    const tag_t nested = CreateWeldContainerComponent(inches, right, "Seam", "");
    EXPECT_EQ(OCC_ask_children_of_part_occ(right), std::vector{nested});
    // The new part takes its units from the part it is created in: 1 here, as given when
    // "inches.prt" was created.
    EXPECT_EQ(PART_ask_units(CONTEXT_ask_work_part()), 1);
    EXPECT_EQ(Utils::DecodePartFileName(CONTEXT_ask_work_part()), "Seam");
}

TEST_F(Container, IsRefusedInAPartThatMayHaveNoComponents) {
    const tag_t piece = PART_create(folder() / "piece.prt", 0, PART_kind::enforced_piece_part);
    CONTEXT_set_root_part_quiet(piece);
    EXPECT_EQ(code_of([&] { CreateWeldContainerComponent(piece, 0, "Joint", ""); }), Fault::enforced_piece_part);
    // The refusal leaves no half-made part loaded under the wanted name.
    EXPECT_EQ(PART_ask_part_of_file(folder() / "Joint.prt"), 0u);
}

TEST_F(Container, IsANewItemOfItsTypeOrWithAWarningOfTheUsualOne) {
    PDM_set_managed(folder(), {"Weldment"});
    EXPECT_TRUE(file_of(CreateWeldContainerComponent(part, 0, "Joint", "Weldment"))
                    .stem()
                    .string()
                    .starts_with("Weldment-000001_"));
    // The number rises within an item type; the fallback type "Item" below begins at 000001 on its
    // own.
    EXPECT_TRUE(file_of(CreateWeldContainerComponent(part, 0, "Joint", "Weldment"))
                    .stem()
                    .string()
                    .starts_with("Weldment-000002_"));
    EXPECT_TRUE(said.empty());
    // An unknown type does not fail the call: the usual type is used and one message tells the
    // user.
    EXPECT_TRUE(
        file_of(CreateWeldContainerComponent(part, 0, "Joint", "Unknown")).stem().string().starts_with("Item-000001_"));
    ASSERT_EQ(said.size(), 1u);
    EXPECT_TRUE(said[0].starts_with("The Weld Container Item Type specified in Customer Defaults is not available"));
}
