// Weld sheets cover where their face sets overlap.
#include "checks.h"
#include "tests/code_of.h"
#include "weld/base/terms/faults.h"

using namespace marks;

namespace {
// Sums the faces of all bodies of the feature, in square millimetres: the kernel measures in
// metres, hence 1e6.
double area(const FEATURE_RECORD& f) {
    double sum = 0;
    for (const tag_t body : FREC_ask_body_eids(f))
        for (const tag_t face : ES_solid_ask_faces(body))
            sum += BV_TOPOL_eval_mass_props(PX_ask_ptag_of_ky_eid(face)).amount * 1e6;
    return sum;
}
} // namespace

TEST(WeldSheet, OfWeldPointsIsTheOverlapOrTheTopSheet) {
    Stack stack(3, spots::assembly);
    move_sheet(stack, 1, {40, 0, 0});
    move_sheet(stack, 2, {0, 20, 0});
    WELDSHEET_appl_data_s d;
    d.face_set_info = stack.face_sets();
    d.face_set_info.face_sets.insert(d.face_set_info.face_sets.begin(), WELDPT_face_set_s{}); // counts for nothing
    FEATURE_RECORD& sheet = FREC_create(WeldSheetParms::ThisClass(), d);
    // The sheets are 100 by 60. Shifts of 40 along x and 20 along y leave 60 by 40 common to all
    // three; the top sheet alone, below, keeps its full 6000.
    EXPECT_NEAR(area(sheet), 60 * 40, 1e-6);
    d.ref_sheet_type = reference_top;
    EXPECT_NEAR(area(FREC_create(WeldSheetParms::ThisClass(), d)), 100 * 60, 1e-6);

    const tag_t face = ES_solid_ask_faces(FREC_ask_body_eid(sheet)).at(0);
    // The new place replaces the old one: 70 instead of 40 leaves 30 of the length. The face must
    // keep its tag through this update, so that whatever refers to it still finds it.
    move_sheet(stack, 1, {70, 0, 0});
    EXPECT_NEAR(area(sheet), 30 * 40, 1e-6);
    EXPECT_EQ(ES_solid_ask_faces(FREC_ask_body_eid(sheet)), tag_list{face});
    EXPECT_EQ(MOD_UI_ask_frec_of_disp_entity(face), &sheet);

    d.ref_sheet_type = reference_overlap;
    // Index 1 is the first real set, as the empty one was put before it.
    d.face_set_info.face_sets[1].faces = {stack.sheets[0].top};
    EXPECT_EQ(code_of([&] { FREC_create(WeldSheetParms::ThisClass(), d); }), Fault::unusable_input) << "an occurrence";
    d.face_set_info.face_sets[1] = {.faces = {ES_create_point({})}};
    EXPECT_EQ(code_of([&] { FREC_create(WeldSheetParms::ThisClass(), d); }), Fault::empty_face_set)
        << "nothing of a set is left";
}

TEST(WeldSheet, OfJointmarksOutlivesItsOverlap) {
    Stack stack(2, spots::assembly);
    const std::vector<tag_list> faces{{stack.sheets[0].top}, {stack.sheets[1].top}}; // picked in the components
    move_sheet(stack, 0, {40, 0, 9});
    FEATURE_RECORD& f = new_sheet(faces);
    auto& sheet = *parms_of<SheetNewParms>(&f);
    // The first sheet now covers x from 40 to 140, so the overlap runs from 40 to 100 with its
    // middle at 70. A height of 9 shows that the weld sheet lies on the first face set.
    EXPECT_TRUE(is_at(PX_face_ask_centroid(sheet.GetSheetFaces().at(0)), {70, 30, 9}));
    EXPECT_EQ(sheet.GetSheetEdges().size(), 4u);

    // 400 is far beyond the length of 100, so nothing overlaps. An existing sheet keeps the fault
    // in its cache without failing as a feature; a new one is refused, unless a minimal body is
    // allowed.
    move_sheet(stack, 0, {400, 0, 0});
    EXPECT_EQ(f.AskLastError(), 0);
    EXPECT_EQ(sheet.GetCachedUpdateErrorCode(), Fault::no_overlap);
    EXPECT_EQ(code_of([&] { new_sheet(faces); }), Fault::no_overlap);
    EXPECT_EQ(parms_of<SheetNewParms>(&new_sheet(faces, true))->GetCachedUpdateErrorCode(), Fault::no_overlap);
    // Back in place the sheet recovers by itself: the code is cleared and the full 100 by 60 are
    // covered.
    move_sheet(stack, 0, {});
    EXPECT_EQ(sheet.GetCachedUpdateErrorCode(), 0);
    EXPECT_NEAR(area(f), 6000, 1e-6);

    WELDSHEETNEW_appl_data_s d;
    sheet.read_parms(false, d);
    const tag_t dropped = d.collectors.back();
    // Editing with one collector fewer deletes the dropped one, and the sheet holds on with the
    // first set alone. Only when the component of that set goes too is it broken.
    d.collectors.pop_back();
    FREC_edit(f, d);
    UPDATE_do_update();
    EXPECT_FALSE(OM::find(dropped));
    EXPECT_FALSE(sheet.IsBroken());
    OCC_remove_component(stack.sheets[0].component);
    EXPECT_TRUE(sheet.IsBroken());
}
