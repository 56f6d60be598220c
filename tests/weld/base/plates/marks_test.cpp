// The plates of jointmarks and point marks: the finder always seeks them by their numbers, the checks trust the mark.
#include "tests/weld/kinds/mark/marks.h"
#include "weld/base/plates/gathering.h"
#include "weld/tools/queries/weld_points.h"
#include <gtest/gtest.h>

using namespace marks;

static tag_list faces_of(const WELD_ADV_POINT_s& record) {
    tag_list faces;
    for (const WELD_ADV_face_set& set : record.face_sets) faces.push_back(set[0].object.tag);
    return faces;
}

TEST(GatheredMarks, APointMarkIsRetainedOnlyWhenItMissesAPart) {
    Stack stack(2, spots::assembly);
    FEATURE_RECORD& mark = single(stack, {20, 30});
    const tag_t point = element(mark).GetPoint();
    WELD_ADV_POINT_s record = WeldGathering().Gather(point);
    EXPECT_EQ(record.object.tag, mark.ask_tag());
    EXPECT_EQ(faces_of(record), (tag_list{stack.sheets[0].top, stack.sheets[1].top}));
    EXPECT_EQ(record.face_sets[1][0].object.code, 0);
    EXPECT_FALSE(record.retained);
    EXPECT_EQ(WELD_ADV_ask_assembly_weld_points().at(0).point, point);

    OCC_remove_component(stack.sheets[1].component);
    UPDATE_do_update();
    record = WeldGathering().Gather(mark.ask_tag());
    EXPECT_EQ(faces_of(record), (tag_list{stack.sheets[0].top, 0}));
    EXPECT_TRUE(record.retained);
}

TEST(GatheredMarks, TheChecksTakeTheFacesOfAJointmarkEvenWhenHidden) {
    Stack stack(2, spots::assembly);
    const FEATURE_RECORD& master = jointmark(stack, {{20, 30, 0}});
    CacheFaceSets(marks::master(master).CachedFaces(), {{stack.sheets[0].top}, {stack.sheets[1].top}});
    const tag_t mark = master.AskAttached().back()->ask_tag();
    ES_write_blank_status(stack.sheets[1].top, 1);
    const WELD_ADV_POINT_s checked = WeldGathering({.kernel_search = false, .check_run = true}).Gather(mark);
    EXPECT_EQ(checked.weld_object, master.ask_tag());
    EXPECT_EQ(faces_of(checked), (tag_list{stack.sheets[0].top, stack.sheets[1].top}));
    EXPECT_EQ(faces_of(WeldGathering().Gather(mark)), (tag_list{stack.sheets[0].top, 0}));
}
