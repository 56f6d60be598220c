// STEP files as they come from other systems: units, assemblies, odd names, and files that are no good.
#include "assembly.h"
#include "host/kernel/exchange.h"
#include "host/kernel/measure.h"
#include "host/kernel/occ.h"
#include "host/kernel/topology.h"
#include "host/part/import.h"
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <ShapeCustom.hxx>
#include <fstream>
#include <map>
#include <numbers>

using namespace test;

namespace {
// Writes STEP files with known contents, reads them into parts below a temporary folder and
// compares bodies, components, names and files with what was written. SetUp() makes the part that
// receives the import and shows it. cubic_mm() measures a body, and files() lists the folder, so
// that a test can tell what an import or a save has added.
struct Import : Folder {
    tag_t part{};
    void SetUp() override {
        Folder::SetUp();
        std::filesystem::create_directories(dir / "parts");
        part = PART_create(dir / "parts" / "top.prt", 0);
        CONTEXT_set_root_part_quiet(part);
    }
    static BV_ENTITY_t block() { return BV_BODY_create_solid_block({}, z, x, 0.1, 0.05, 0.01); }
    // The kernel measures in metres, and a cubic metre has 1e9 cubic millimetres: the block gives
    // 0.1 x 0.05 x 0.01 x 1e9 = 50000.
    static double cubic_mm(tag_t body) { return BV_TOPOL_eval_mass_props(PX_ask_ptag_of_ky_eid(body)).amount * 1e9; }
    // Paths are relative to the temporary folder and include its subfolders, so a file that lands
    // in a wrong place shows up too.
    std::set<std::string> files() const {
        std::set<std::string> out;
        for (const auto& f : std::filesystem::recursive_directory_iterator(dir))
            out.insert(f.path().lexically_relative(dir).string());
        return out;
    }
};
// A bracket of a plate and two bolts, and two brackets in the whole.
BV_model nested_assembly(double unit, const std::vector<std::string>& names) {
    // A component names its product by the place in this list: the whole (0) holds product 1
    // twice, and that one holds the plate (2) once and the bolt (3) twice. Places and sizes are in
    // metres, whatever unit the file is written in.
    return {
        {{names.at(0), {}, {{1, {}, "left"}, {1, turned(180, {1, 0, 0}), "right"}}},
         {names.at(1), {}, {{2, {}, ""}, {3, turned(90, {0.02, 0, 0.01}), ""}, {3, turned(0, {0.08, 0, 0.01}), ""}}},
         {names.at(2), {BV_BODY_create_solid_block({}, z, x, 0.1, 0.05, 0.01)}, {}},
         {names.at(3), {BV_BODY_create_solid_cyl({}, z, x, 0.004, 0.02)}, {}}},
        {0},
        unit};
}
} // namespace

TEST_F(Import, MillimetresAndInchesGiveTheSameBody) {
    // The unit is the length in metres of one unit in the file: millimetre, inch and metre.
    for (const double unit : {0.001, 0.0254, 1.0}) {
        BV_STEP_write(dir / "a.step", {{{"Plate", {block()}, {}}}, {0}, unit});
        const std::vector<tag_t> bodies = PART_import_step(part, dir / "a.step");
        ASSERT_EQ(bodies.size(), 1u);
        EXPECT_NEAR(cubic_mm(bodies[0]), 50000, 1e-6);
        EXPECT_EQ(KYR::OM::UserObjectName::Get(bodies[0]), "Plate");
        // A single product makes no component; its body goes straight into the part.
        EXPECT_EQ(KYR::OM::find(bodies[0])->ask_part(), part);
    }
}

TEST_F(Import, AnAssemblyBecomesComponentsInTheirPlaces) {
    for (const double unit : {0.001, 0.0254}) {
        BV_STEP_write(dir / "a.step", nested_assembly(unit, {"Whole", "Bracket", "Plate", "Bolt"}));
        // Each round needs a file name of its own, which the unit supplies: "whole0.001000.prt"
        // and "whole0.025400.prt".
        const tag_t whole = PART_create(dir / "parts" / ("whole" + std::to_string(unit) + ".prt"), 0);
        const std::vector<tag_t> bodies = PART_import_step(whole, dir / "a.step");
        ASSERT_EQ(bodies.size(), 2u); // each product once
        const tag_t bolt = KYR::OM::find(bodies[1])->ask_part();
        // New parts take over the unit of the file: 1 stands for inches and 0 for millimetres.
        EXPECT_EQ(PART_ask_units(bolt), unit == 0.0254);
        const std::vector<tag_t> bolts = OCC_ask_part_occs_in_part(whole, bolt);
        // Two brackets with two bolts each.
        ASSERT_EQ(bolts.size(), 4u);
        // The bolt is 20 mm high. In an inch part the same point is 20 / 25.4, about 0.787 units
        // up.
        const Point3 top_of_bolt = Point3{0, 0, 20} * (1 / PART_millimetres_per_unit(bolt));
        // The first bolt stands at (20, 0, 10) in a bracket that is not moved, so its top is at
        // height 10 + 20 = 30.
        expect_near(OCC_transform_point(bolts[0], top_of_bolt), {20, 0, 30});
        // The last bolt stands at x = 80 in the bracket that is turned by 180 degrees and moved by
        // 1000: 1000 - 80 = 920.
        expect_near(OCC_transform_point(bolts[3], top_of_bolt), {920, 0, 30});
    }
}

// Some systems write every surface and curve as a spline, others cylinders as lines that go round an axis.
TEST_F(Import, PlanesAndCylindersAreReadAsSuchHoweverTheyAreWritten) {
    // Uneven sizes, in metres, leave rounding errors in the file, so the surfaces must be
    // recognised within a tolerance.
    const double radius = 0.0173 / 2, wide = 0.0917, deep = 0.0531, high = 0.0123;
    gp_Trsf turn;
    // Turned about a slanting axis, so that no face is parallel to a coordinate plane and none can
    // be recognised by that.
    turn.SetRotation(gp_Ax1(gp::Origin(), gp_Dir(1, 2, 3)), 0.7);
    // The cylinder starts one plate thickness below the plate and is three thicknesses long. It
    // sticks out on both sides, so the cut leaves no thin skin and no faces that coincide.
    const TopoDS_Shape drilled = BRepAlgoAPI_Cut(
        BRepPrimAPI_MakeBox(wide, deep, high).Shape(),
        BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(0.03, 0.02, -high), gp::DZ()), radius, 3 * high).Shape());
    const TopoDS_Shape turned = BRepBuilderAPI_Transform(drilled, turn).Shape();
    // The same shape comes as splines in millimetres, as splines in inches, and with its surfaces
    // written as surfaces of revolution.
    for (const auto& [shape, unit] : {std::pair(BRepBuilderAPI_NurbsConvert(turned).Shape(), 0.001),
                                      std::pair(BRepBuilderAPI_NurbsConvert(turned).Shape(), 0.0254),
                                      std::pair(ShapeCustom::ConvertToRevolution(turned), 0.001)}) {
        BV_STEP_write(dir / "a.step", {{{"Plate", {occ_new_body(shape)}, {}}}, {0}, unit});
        const tag_t body = PART_import_step(part, dir / "a.step").at(0);
        std::map<BV_CLASS, int> surfaces;
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(body)))
            ++surfaces[BV_ENTITY_ask_class(BV_FACE_ask_surf(f))];
        // Six sides of the plate and one wall of the hole; a surface that stayed a spline would
        // appear as a further class.
        EXPECT_EQ(surfaces, (std::map<BV_CLASS, int>{{BV_CLASS::plane, 6}, {BV_CLASS::cylinder, 1}}));
        // Plate area less the circle, times the thickness: about 57001 cubic millimetres.
        EXPECT_NEAR(cubic_mm(body), (wide * deep - std::numbers::pi * radius * radius) * high * 1e9, 1e-4);
    }
}

// Which some systems write as a circle that goes round an axis.
TEST_F(Import, ABendIsReadAsARing) {
    const double radius = 0.0571, bend = 0.1543, angle = 1.37;
    // The second direction need not be at right angles to the first: gp_Ax2 takes the part of it
    // that is.
    const gp_Ax2 somewhere(gp_Pnt(0.3, -0.7, 1.1), gp_Dir(1, 2, 3), gp_Dir(0.3, 1, -0.2));
    // The ring goes round by 1.37 radians only, so it has two flat ends besides the torus.
    const TopoDS_Shape ring = BRepPrimAPI_MakeTorus(somewhere, bend, radius, angle).Shape();
    for (const double unit : {0.001, 0.0254}) {
        BV_STEP_write(dir / "a.step",
                      {{{"Bend", {occ_new_body(ShapeCustom::ConvertToRevolution(ring))}, {}}}, {0}, unit});
        const tag_t body = PART_import_step(part, dir / "a.step").at(0);
        std::map<BV_CLASS, int> surfaces;
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(body)))
            ++surfaces[BV_ENTITY_ask_class(BV_FACE_ask_surf(f))];
        EXPECT_EQ(surfaces, (std::map<BV_CLASS, int>{{BV_CLASS::plane, 2}, {BV_CLASS::torus, 1}}));
        // The section times the way of its centre, 1.37 x 0.1543 m, gives about 2.165 million
        // cubic millimetres, so a tolerance of 1 is still tight.
        EXPECT_NEAR(cubic_mm(body), angle * bend * std::numbers::pi * radius * radius * 1e9, 1);
    }
}

TEST_F(Import, APartOfSeveralProductsOrOfOneWithoutANameIsNamedAfterItsFile) {
    // Two roots mean that no single product stands for the whole, so neither name can serve for
    // the part.
    const BV_model several{{{"Plate", {block()}, {}}, {"Web", {block()}, {}}}, {0, 1}, 0.001};
    const BV_model unnamed{{{"", {block()}, {}}}, {0}, 0.001}; // the writer puts in its own name
    for (const BV_model& model : {several, unnamed}) {
        // The number of roots goes into the file name: "panel2" for the first model and "panel1"
        // for the second, and these are the part numbers expected below.
        const tag_t made = PART_create(dir / "parts" / ("panel" + std::to_string(model.roots.size()) + ".prt"), 0);
        BV_STEP_write(dir / "a.step", model);
        ASSERT_EQ(PART_import_step(made, dir / "a.step").size(), model.roots.size());
        EXPECT_EQ(KYR::Attr::GetUserAttribute(made, "PART_NUMBER")->value,
                  KYR::Attr::Value("panel" + std::to_string(model.roots.size())));
    }
}

TEST_F(Import, AMomentIsNoNumberOfAPart) {
    BV_STEP_write(
        dir / "a.step",
        {{{"span", {}, {{1, {}, {}}, {2, {}, {}}}}, {"Bar", {block()}, {}}, {"Rib", {block()}, {}}}, {0}, 0.001});
    // The names are exchanged in the finished text, since the file must carry a product number
    // that differs from the other places where the name stands.
    std::string text = (std::ostringstream() << std::ifstream(dir / "a.step").rdbuf()).str();
    // The 5 counts the quotes as well. Only the first 'Bar' is replaced; the word remains
    // elsewhere in the file, and the import must fall back on it.
    text.replace(text.find("'Bar'"), 5, "'2026-03-22-14-46-52-144'");
    // This one has four groups of digits, against seven in the other. It is too short for a full
    // moment and is kept as a number.
    text.replace(text.find("'Rib'"), 5, "'2026-03-22-14'");
    std::ofstream(dir / "a.step") << text;
    std::vector<KYR::Attr::Value> numbers;
    for (const tag_t body : PART_import_step(part, dir / "a.step"))
        numbers.push_back(KYR::Attr::GetUserAttribute(KYR::OM::find(body)->ask_part(), "PART_NUMBER")->value);
    EXPECT_EQ(numbers, (std::vector<KYR::Attr::Value>{"Bar", "2026-03-22-14"}));
}

TEST_F(Import, ProductsOfOneNameGetNumbersOfTheirOwn) {
    const BV_model model{
        {{"floor", {}, {{1, {}, {}}, {2, {}, {}}}}, {"Part1", {block()}, {}}, {"Part1", {block()}, {}}}, {0}, 0.001};
    BV_STEP_write(dir / "a.step", model);
    std::vector<KYR::Attr::Value> numbers;
    for (const tag_t body : PART_import_step(part, dir / "a.step"))
        numbers.push_back(KYR::Attr::GetUserAttribute(KYR::OM::find(body)->ask_part(), "PART_NUMBER")->value);
    // The first product keeps the name and the second gets "_2", so the two do not share one part.
    EXPECT_EQ(numbers, (std::vector<KYR::Attr::Value>{"Part1", "Part1_2"}));
}

TEST_F(Import, IsThereAgainAfterSavingTheAssemblyAlone) {
    BV_STEP_write(dir / "a.step", nested_assembly(0.001, {"Whole", "Bracket", "Plate", "Bolt"}));
    PART_import_step(part, dir / "a.step");
    // Only the top part is saved by name; the parts that the import made must reach the disk with
    // it, or nothing could be loaded below.
    PART_save(part);
    for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
    part = PART_load(dir / "parts" / "top.prt");
    const std::vector<tag_t> all = ES_cycle_entities_by_type(part, 63);
    // Two brackets, each with a plate and two bolts: 2 + 2 x 3 = 8. The top part itself is not
    // counted.
    ASSERT_EQ(all.size(), 8u);
    // The list goes down into a component before it goes to the next, so the second entry is the
    // plate of the first bracket.
    const auto bodies = OCC_cycle_ents_in_part_occ(all[1], 70);
    ASSERT_EQ(bodies.size(), 1u);
    EXPECT_NEAR(cubic_mm(bodies[0]), 50000, 1e-6);
}

TEST_F(Import, NoNameLeadsOutOfTheFolder) {
    // Steps to other folders, a path from the root, signs that some systems forbid in file names,
    // no name at all, letters beyond ASCII, and a name far longer than the 255 bytes that common
    // file systems allow.
    const std::vector<std::string> names{
        "../../evil",          "/etc/passwd", "..", "a\\b:c*?\"<>|\n\t", "", "Träger №7 \xF0\x9F\x94\xA9",
        std::string(3000, 'x')};
    BV_model model{{{"Whole", {}, {}}}, {0}, 0.001};
    for (const std::string& name : names) {
        model.products.push_back({name, {block()}, {}});
        // The product has just been appended, so its place is the size less one.
        model.products[0].components.push_back({static_cast<int>(model.products.size()) - 1, {}, name});
    }
    const auto before = files();
    BV_STEP_write(dir / "a.step", model);
    // One body for each name: no product may be dropped, or merged with another, because its name
    // cannot be used.
    ASSERT_EQ(PART_import_step(part, dir / "a.step").size(), names.size());
    PART_save(part);
    std::set<std::string> made = files();
    for (const auto& f : before) made.erase(f);
    // The STEP file was written after the first listing and is no result of the import.
    made.erase("a.step");
    // One file for each product, and top.prt, which the save writes for the first time.
    EXPECT_EQ(made.size(), names.size() + 1);
    // The parent must be "parts" itself, so new files may stand neither above it nor in a folder
    // below it.
    for (const std::string& f : made) EXPECT_EQ(std::filesystem::path(f).parent_path(), "parts") << f;
    // Letters that a file name can hold are kept as they are, including a sign of four bytes in
    // UTF-8.
    EXPECT_TRUE(made.contains("parts/Träger №7 \xF0\x9F\x94\xA9.prt"));
}

TEST_F(Import, ABadFileLeavesEverythingAsItWas) {
    BV_STEP_write(dir / "good.step", nested_assembly(0.001, {"Whole", "Bracket", "Plate", "Bolt"}));
    std::ifstream in(dir / "good.step");
    const std::string good{std::istreambuf_iterator<char>(in), {}};
    // Changes the first place where the text occurs, in a fresh copy, so that each bad file has a
    // single fault.
    const auto with = [&](const std::string& from, const std::string& to) {
        std::string s = good;
        return s.replace(s.find(from), from.size(), to);
    };
    // Nothing at all, no STEP, a file cut off in the middle, a broken point, and a section without
    // its semicolon.
    const std::string bad[] = {"", "not a STEP file", good.substr(0, good.size() / 2),
                               with("CARTESIAN_POINT(", "CARTESIAN_POINT(*"), with("DATA;", "DATA")};
    const auto before = files();
    for (const std::string& text : bad) {
        // The stream ends with this statement, so the text is on disk before the import opens the
        // file.
        std::ofstream(dir / "bad.step") << text;
        EXPECT_EQ(code_of([&] { PART_import_step(part, dir / "bad.step"); }), Fault::file_unusable);
    }
    // The test made this file itself, so it goes before the listing is compared; the next line
    // needs a file that does not exist.
    std::filesystem::remove(dir / "bad.step");
    EXPECT_EQ(code_of([&] { PART_import_step(part, dir / "none.step"); }), Fault::file_unusable);
    EXPECT_EQ(files(), before);
    // Neither a file nor a loaded part, a body or a component may remain from an import that broke
    // off halfway.
    EXPECT_EQ(PART_ask_all_loaded(), std::vector{part});
    EXPECT_TRUE(KYR::OM::objects_of(part, KYR::BREF::ThisClass()).empty());
    EXPECT_TRUE(PART_ask(part).instances().empty());
}
