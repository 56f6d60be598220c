// STEP files.
#include "host/kernel/exchange.h"
#include "host/kernel/measure.h"
#include "host/kernel/topology.h"
#include "tests/folder.h"
#include "tests/shapes.h"
#include "tests/shapes/shapes.h"
#include <fstream>
#include <gtest/gtest.h>

namespace {
class Exchange : public testing::Test {
  protected:
    std::filesystem::path file(const char* name) const { return folder / name; }
    static std::string content(const std::filesystem::path& p) {
        std::ifstream in(p, std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }
    std::filesystem::path write(const char* name, const std::string& text) const {
        std::ofstream(file(name), std::ios::binary) << text;
        return file(name);
    }
    const TemporaryFolder folder;
};
template <class F> std::string error_of(F&& f) {
    try {
        f();
    } catch (const KYR::Error::Exception& e) { return std::to_string(e.askCode()) + " " + e.what(); }
    return "none";
}
} // namespace

TEST_F(Exchange, an_assembly_comes_back_with_its_names_places_and_units) {
    for (const double unit : {0.001, 0.0254, 1.0}) {
        SCOPED_TRACE(unit);
        const BV_ENTITY_t plate = shapes::slab(0.1, 0.05, 0.01), sheet = shapes::free_form_panel(0.3, 0.03);
        const Matrix4 turned{{0, -1, 0, 1, 1, 0, 0, 2, 0, 0, 1, 0.5, 0, 0, 0, 1}};
        BV_model model;
        model.unit = unit;
        model.products = {{"Träger", {}, {{1, {}, "links"}, {1, turned, "rechts"}, {2, {}, ""}}},
                          {"板", {plate}, {}},
                          {"panel", {sheet}, {}}};
        model.roots = {0};
        testing::internal::CaptureStdout();
        BV_STEP_write(file("a.step"), model);
        const BV_model m = BV_STEP_read(file("a.step"));
        EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
        ASSERT_EQ(m.roots.size(), 1u);
        EXPECT_EQ(m.unit, unit);
        ASSERT_EQ(m.products.size(), 3u);
        const BV_product& top = m.products[static_cast<std::size_t>(m.roots[0])];
        EXPECT_EQ(top.name, "Träger");
        ASSERT_EQ(top.components.size(), 3u);
        EXPECT_EQ(top.components[0].product, top.components[1].product);
        EXPECT_EQ(top.components[1].name, "rechts");
        for (std::size_t i = 0; i < 16; ++i) EXPECT_NEAR(top.components[1].placement.m[i], turned.m[i], 1e-9);
        const BV_product& part = m.products[static_cast<std::size_t>(top.components[0].product)];
        EXPECT_EQ(part.name, "板");
        ASSERT_EQ(part.bodies.size(), 1u);
        EXPECT_NEAR(shapes::volume(part.bodies[0]), 50000, 1e-3);
        const BV_ENTITY_t panel = m.products[static_cast<std::size_t>(top.components[2].product)].bodies.at(0);
        EXPECT_EQ(BV_BODY_ask_type(panel), BV_BODY_TYPE::sheet);
        EXPECT_NEAR(shapes::volume(panel), shapes::volume(sheet), 10);
    }
}

TEST_F(Exchange, files_that_cannot_be_used_are_named_with_the_cause) {
    BV_STEP_write(file("good.step"), {{{"plate", {shapes::slab(0.1, 0.05, 0.01)}, {}}}, {0}, 0.001});
    const std::string good = content(file("good.step"));
    std::string garbled = good; // the middle of the data overwritten
    garbled.replace(good.size() / 2, 200, std::string(200, '\1'));
    std::string no_bodies =
        good.substr(0, good.find("DATA;")) + "DATA;\n#1=CARTESIAN_POINT('',(0.,0.,0.));\nENDSEC;\nEND-ISO-10303-21;\n";
    write("huge.step", "");
    std::filesystem::resize_file(file("huge.step"), std::uintmax_t{20} << 30);
    struct Case {
        std::filesystem::path file;
        const char* cause;
    };
    const Case cases[] = {
        {file("missing.step"), "does not exist"},
        {folder, "does not exist"},
        {write("empty.step", ""), "is of another kind"},
        {write("text.step", "hello"), "is of another kind"},
        {file("huge.step"), "is of another kind"},
        {write("cut.step", good.substr(0, good.size() / 2)), "is incomplete"},
        {write("garbled.step", garbled), "is damaged"},
        {write("none.step", no_bodies), "holds no bodies"},
    };
    const BV_ENTITY_t before = shapes::slab(1, 1, 1);
    testing::internal::CaptureStdout();
    for (const Case& c : cases) {
        const std::string error = error_of([&] { BV_STEP_read(c.file); });
        EXPECT_TRUE(error.starts_with("3065080 ")) << error;
        EXPECT_NE(error.find(c.cause), std::string::npos) << error;
        EXPECT_NE(error.find(c.file.filename().string()), std::string::npos) << error;
    }
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
    EXPECT_TRUE(BV_ENTITY_is(before));
}
