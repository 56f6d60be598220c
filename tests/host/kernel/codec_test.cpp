// Bodies in part files.
#include "host/kernel/codec.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/kernel/topology.h"
#include "host/om/object.h"
#include "tests/code_of.h"
#include "tests/folder.h"
#include "tests/shapes.h"
#include "tests/shapes/shapes.h"
#include <filesystem>
#include <gtest/gtest.h>

namespace test {
// Holds kernel handles in the three ways that a part file has to carry them: a single body, a list
// that may contain null or dead entries, and a kept earlier state of the body. InitCreate makes
// the object a new part, so that its own tag can be saved, closed and loaded.
class Part : public KYR::OM::TaggedObject {
    OM_BEGIN(Part, TaggedObject)
    OM_ATTRIBUTE(1, BV_ENTITY_t, Body, m_body)
    OM_ATTRIBUTE(2, std::vector<BV_ENTITY_t>, Faces, m_faces)
    OM_ATTRIBUTE(3, BV_ENTITY_t, Before, m_before)
    OM_PUBLIC
    void InitCreate() { OM_new_part(*this); }
};
OM_REGISTER(Part, 0, 0, "test", 1)
} // namespace test

namespace {
const int number = BV_ATTDEF_create({"test/label", BV_CLASS::face, BV_FIELD::ints});
const int width = BV_ATTDEF_create({"test/width", BV_CLASS::face, BV_FIELD::doubles});
const int maker = BV_ATTDEF_create({"test/maker", BV_CLASS::face, BV_FIELD::tags});
} // namespace

TEST(Codec, a_part_brings_back_bodies_states_and_what_faces_carry) {
    auto* part = KYR::OM::Factory<test::Part>::Create();
    const BV_ENTITY_t body = shapes::slab(0.1, 0.1, 0.01);
    const BV_list faces = BV_BODY_ask_faces(body);
    // Face i carries the label i, so after loading the value 4 proves that an entry really is the
    // former faces[4].
    for (int i = 0; i < 6; ++i) BV_ATTRIB_set_ints(faces[static_cast<std::size_t>(i)], number, std::array{i});
    BV_ATTRIB_set_doubles(faces[2], width, std::array{0.1, 1 / 3.0});
    // A real tag beside a zero one: the first has to come back as the tag of the loaded part, the
    // second has to stay zero.
    BV_ATTRIB_set_tags(faces[2], maker, std::array{part->ask_tag(), tag_t{0}});
    part->SetBody(body);
    // Taken before the cut, so the file must hold the whole slab and the cut one, with faces that
    // belong to both.
    part->SetBefore(BV_BODY_ask_state(body));
    const BV_ENTITY_t tool = BV_BODY_create_solid_block({0, 0, -0.1}, {0, 0, 1}, {1, 0, 0}, 0.02, 0.02, 1);
    BV_BODY_boolean_2(body, tool, {.function = BV_subtract, .keep = {}});
    part->SetFaces({faces[2], BV_ENTITY_null, faces[4], tool});

    const TemporaryFolder folder;
    const auto file = folder / "codec_test.prt";
    OM_save_part(part->ask_tag(), file);
    OM_close_part(part->ask_tag());
    EXPECT_FALSE(BV_ENTITY_is(body));
    BV_BODY_create_solid_sphere({}, {0, 0, 1}, {1, 0, 0}, 1); // numbers differ from now on
    const tag_t loaded = OM_load_part(file);
    std::filesystem::remove(file);
    const auto* again = KYR::OM::find_as<test::Part>(loaded);
    ASSERT_TRUE(again);
    const BV_ENTITY_t b = again->GetBody();
    // The slab is given in metres and the volume is compared in cubic millimetres: (10000 - 400) *
    // 10 = 96000.
    EXPECT_NEAR(shapes::volume(b), (100 * 100 - 20 * 20) * 10, 1e-3);
    const BV_list f = again->GetFaces();
    ASSERT_EQ(f.size(), 4u);
    EXPECT_EQ(BV_FACE_ask_body(f[0]), b);
    EXPECT_EQ(f[3], BV_ENTITY_null) << "the tool was dead when the part was saved";
    EXPECT_EQ(BV_ATTRIB_ask_ints(f[2], number), std::vector{4});
    EXPECT_EQ(BV_ATTRIB_ask_doubles(f[0], width), (std::vector{0.1, 1 / 3.0}));
    EXPECT_EQ(BV_ATTRIB_ask_tags(f[0], maker), (std::vector{loaded, tag_t{0}}));

    // The kept state still speaks of the same faces.
    BV_BODY_set_state(b, again->GetBefore());
    EXPECT_NEAR(shapes::volume(b), 100 * 100 * 10, 1e-3);
    EXPECT_EQ(BV_FACE_ask_body(f[0]), b);
    EXPECT_EQ(BV_ATTRIB_ask_ints(f[2], number), std::vector{4});
}

TEST(Codec, damaged_data_is_refused) {
    auto& codec = KYR::Kernel::body_codec();
    const std::string good = codec.write(shapes::free_form_panel(0.3, 0.03), [](tag_t) {});
    // Gives 0 when reading succeeds, as the check of the intact data shows, and otherwise the code
    // of the fault.
    const auto code = [&](const std::string& data) {
        return code_of([&] { codec.read(data, [](tag_t t) { return t; }); });
    };
    EXPECT_EQ(code(good), 0);
    // Steps of 7 against 8 bits make the flipped bit wander through all positions: bit 0 of byte
    // 0, bit 7 of byte 7, bit 6 of byte 14. The cut at 0 covers empty data.
    for (std::size_t i = 0; i < good.size(); i += 7) {
        std::string bad = good;
        bad[i] = static_cast<char>(bad[i] ^ 1 << i % 8);
        ASSERT_EQ(code(bad), Fault::damaged_part_file) << "byte " << i;
        ASSERT_EQ(code(good.substr(0, i)), Fault::damaged_part_file) << "cut at " << i;
    }
}
