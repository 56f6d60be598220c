// The subsets that show a weld are those of its panels, wherever an edit leads it.
#include "tests/jobs/design/workset.h"

namespace {
class Subsets : public Workset {
  protected:
    void design(const std::string& subsets) const {
        panels();
        step("rib", {block(210, 55, 83, 7, 10, 41)});
        step("brace", {block(210, 25, 83, 9, 10, 37)});
        workset(subsets);
    }
    std::string lead_to(const std::string& face, const std::string& file = "hull.prt") const {
        return job(R"(
            var b = manager.CreateFilletBuilder(weldOf(all()[0]));
            pick(b.GetFaceset2(), face()" +
                       face + R"());
            finish(b);)",
                   file);
    }
    std::string shown() const { // by the workset, and by each of its three subsets when it is opened alone
        std::string all = job("print(subsets.map(function (s) { return design.GetDesignFeatures(s).length; }));");
        for (const char* subset : {"1", "2", "3"})
            all += job("print(all().length);", "hull_subset" + std::string(subset) + ".prt").substr(0, 1);
        return all;
    }
};
class InAnyOrder : public Subsets, public testing::WithParamInterface<std::array<std::string, 3>> {};
} // namespace

TEST_P(InAnyOrder, AWeldLeavesTheSubsetOfAPanelThatItHasLeft) {
    const auto& [subsets, on_web, on_rib] = GetParam();
    design(subsets);
    job("finish(tee(6.3));");
    EXPECT_EQ(shown(), on_web);
    EXPECT_EQ(lead_to("'rib', 210, 51.5, 30"), "");
    EXPECT_EQ(shown(), on_rib);
    EXPECT_EQ(lead_to("'web', 50, 50, 35"), "");
    EXPECT_EQ(shown(), on_web);
}
INSTANTIATE_TEST_SUITE_P(Design, InAnyOrder,
                         testing::Values(std::array<std::string, 3>{"plate web rib+brace", "1,1,0\n110", "1,0,1\n101"},
                                         std::array<std::string, 3>{"web plate rib+brace", "1,1,0\n110", "0,1,1\n011"},
                                         std::array<std::string, 3>{"web plate+rib brace", "1,1,0\n110", "0,1,0\n010"},
                                         std::array<std::string, 3>{"rib+web plate brace", "1,1,0\n110",
                                                                    "1,1,0\n110"}));

TEST_F(Subsets, LoseAWeldThatWasEditedWhileAnotherOneWasOpenAlone) {
    design("web plate+rib brace");
    job("finish(tee(6.3));");
    EXPECT_EQ(lead_to("'rib', 210, 51.5, 30", "hull_subset2.prt"), "");
    EXPECT_EQ(shown(), "0,1,0\n010");
}
