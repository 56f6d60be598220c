// User-defined objects travel with their part.
#include "assembly.h"
#include "host/part/udobj.h"

using namespace test;

// Fills one user-defined object with integers, a real, strings and a link to a face, then follows
// it through an undo and through saving, closing and loading its part. The link is also read
// backwards, from the face to the object.
TEST_F(Folder, AUserDefinedObjectKeepsItsDataLinksLayerAndOrder) {
    tag_t part = PART_create(dir / "a.prt", 0);
    const tag_t face = first_face(add_block(part));
    const int preference = UDOBJ_create_class("Weld Preference"), other = UDOBJ_create_class("Other");
    EXPECT_EQ(UDOBJ_create_class("Weld Preference"), preference);
    const tag_t first = UDOBJ_create_udo(part, preference);
    UDOBJ_create_udo(part, other);
    UDOBJ_create_udo(part, preference);
    UDOBJ_edit_data(first, {{1, 2}, {0.5}, {"MODEL", ""}, {face}});
    ES_set_layer(first, 257);
    ES_write_blank_status(first, 1);
    EXPECT_EQ(UDOBJ_ask_links_of_object(face), std::vector{first});

    const auto mark = UNDO_KY_set_mark();
    UDOBJ_edit_data(first, {{3}, {}, {}, {}});
    EXPECT_TRUE(UDOBJ_ask_links_of_object(face).empty());
    // The edit emptied the links; undoing it has to bring the face link back, since the checks
    // after loading count on it.
    UNDO_KY_undo_to_mark(mark);

    PART_save(part);
    PART_close(part);
    part = PART_load(dir / "a.prt");
    const auto found = UDOBJ_cycle_udos_by_class(part, preference);
    // Three objects were made, two of this class; the edited one was made first and must come
    // first.
    ASSERT_EQ(found.size(), 2u);
    const UDOBJ_data_t data = UDOBJ_ask_udo_data(found[0]);
    EXPECT_EQ(data.integers, (std::vector{1, 2}));
    EXPECT_EQ(data.strings, (std::vector<std::string>{"MODEL", ""}));
    ASSERT_EQ(data.links.size(), 1u);
    EXPECT_EQ(UDOBJ_ask_links_of_object(data.links[0]), std::vector{found[0]});
    EXPECT_EQ(ES_ask_entity_layer(found[0]), 257);
    EXPECT_TRUE(ES_is_blanked(found[0]));
    EXPECT_EQ(code_of([&] { UDOBJ_create_udo(part, 99); }), 203);
}
