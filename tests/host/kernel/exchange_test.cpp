// STEP files.
#include "host/kernel/exchange.h"
#include "host/kernel/measure.h"
#include "host/kernel/occ.h"
#include "host/kernel/primitives.h"
#include "host/kernel/topology.h"
#include "tests/folder.h"
#include "tests/shapes.h"
#include "tests/shapes/shapes.h"
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <fstream>
#include <gtest/gtest.h>
#include <regex>

namespace {
// Gives each test a folder of its own, since GoogleTest makes a new fixture for every test. The
// helpers write a STEP file there, change its text and read it again, so that a test can imitate
// files that BV_STEP_write would not produce.
class Exchange : public testing::Test {
  protected:
    std::filesystem::path file(const char* name) const { return folder / name; }
    // Read as binary, so that line ends and bytes outside ASCII reach the tests unchanged.
    static std::string content(const std::filesystem::path& p) {
        std::ifstream in(p, std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }
    // Gives what lies behind the first start and before the next end: "b" for "a(b)" with "(" and
    // ")". The start has to occur in the text, as its position is not checked. Without an end, the
    // rest of the text comes back.
    static std::string between(const std::string& text, std::string_view start, std::string_view end) {
        const std::size_t from = text.find(start) + start.size();
        return text.substr(from, text.find(end, from) - from);
    }
    std::filesystem::path write(const char* name, const std::string& text) const {
        // The stream is a temporary, so it is flushed and closed at the end of this statement,
        // before a caller opens the file. An older file of the same name is replaced.
        std::ofstream(file(name), std::ios::binary) << text;
        return file(name);
    }
    const TemporaryFolder folder;
};
// Puts the code before the message, as in "123 text", so that one string can be checked for both.
// Other kinds of exception pass through.
template <class F> std::string error_of(F&& f) {
    try {
        f();
    } catch (const KYR::Error::Exception& e) { return std::to_string(e.askCode()) + " " + e.what(); }
    return "none";
}
} // namespace

TEST_F(Exchange, an_assembly_comes_back_with_its_names_places_and_units) {
    // Millimetre, inch and metre. The lengths in the model stay in metres, and the file has to
    // give back the same bodies and places in each unit.
    for (const double unit : {0.001, 0.0254, 1.0}) {
        SCOPED_TRACE(unit);
        const BV_ENTITY_t plate = shapes::slab(0.1, 0.05, 0.01), sheet = shapes::free_form_panel(0.3, 0.03);
        // Row by row: a quarter turn about z, with the shift (1, 2, 0.5) at the end of the first
        // three rows.
        const Matrix4 turned{{0, -1, 0, 1, 1, 0, 0, 2, 0, 0, 1, 0.5, 0, 0, 0, 1}};
        BV_model model;
        model.unit = unit;
        // Components name their product by its index in this list. Product 1 is used twice with
        // different places and names, and the last component has neither.
        model.products = {{"Träger", {}, {{1, {}, "links"}, {1, turned, "rechts"}, {2, {}, ""}}},
                          {"板", {plate}, {}},
                          {"panel", {sheet}, {}}};
        model.roots = {0};
        // Whatever is printed while writing and reading is caught, as the exchange has to stay
        // silent.
        testing::internal::CaptureStdout();
        BV_STEP_write(file("a.step"), model);
        const BV_model m = BV_STEP_read(file("a.step"));
        EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
        ASSERT_EQ(m.roots.size(), 1u);
        EXPECT_EQ(m.unit, unit);
        ASSERT_EQ(m.products.size(), 3u);
        // Products are followed from the root by index, so the test doesn't depend on the order in
        // which the reader lists them.
        const BV_product& top = m.products[static_cast<std::size_t>(m.roots[0])];
        EXPECT_EQ(top.name, "Träger");
        ASSERT_EQ(top.components.size(), 3u);
        // Equal indices show that the plate was read once and is shared, not doubled for each use.
        EXPECT_EQ(top.components[0].product, top.components[1].product);
        EXPECT_EQ(top.components[1].name, "rechts");
        for (std::size_t i = 0; i < 16; ++i) EXPECT_NEAR(top.components[1].placement.m[i], turned.m[i], 1e-9);
        const BV_product& part = m.products[static_cast<std::size_t>(top.components[0].product)];
        EXPECT_EQ(part.name, "板");
        ASSERT_EQ(part.bodies.size(), 1u);
        // 0.1 * 0.05 * 0.01 cubic metres are 50000 cubic millimetres.
        EXPECT_NEAR(shapes::volume(part.bodies[0]), 50000, 1e-3);
        const BV_ENTITY_t panel = m.products[static_cast<std::size_t>(top.components[2].product)].bodies.at(0);
        EXPECT_EQ(BV_BODY_ask_type(panel), BV_BODY_TYPE::sheet);
        EXPECT_NEAR(shapes::volume(panel), shapes::volume(sheet), 10);
    }
}

TEST_F(Exchange, files_of_other_systems_open_whole_with_their_names) {
    BV_STEP_write(file("good.step"), {{{"Plate", {shapes::slab(0.1, 0.05, 0.01)}, {}}}, {0}, 0.001});
    // Pieces of a good file that the cases search for or build on. The end matches only behind the
    // data, as the header's ENDSEC is not followed by END-ISO. The context runs from the last
    // comma of the body's representation to its closing bracket, like ",#165)", so it completes an
    // entity that was left open. Added entities count from #9001 to keep clear of the numbers
    // already used.
    const std::string good = content(file("good.step")), body = "ADVANCED_BREP_SHAPE_REPRESENTATION('',(",
                      shell = between(good, "MANIFOLD_SOLID_BREP('',", ")"), name = "'Plate','Plate'",
                      end = "ENDSEC;\nEND-ISO", head = between(good, "FILE_NAME(", ";"),
                      context = between(good, body, ";").substr(between(good, body, ";").rfind(',')),
                      curve = "#9001=CARTESIAN_POINT('',(0.,0.,50.));#9002=DIRECTION('',(1.,0.,0.));"
                              "#9003=VECTOR('',#9002,1.);#9004=LINE('',#9001,#9003);#9005=TRIMMED_CURVE('',#9004,"
                              "(PARAMETER_VALUE(0.)),(PARAMETER_VALUE(20.)),.T.,.PARAMETER.);"
                              "#9006=GEOMETRIC_CURVE_SET('',(#9005));"
                              "#9007=GEOMETRICALLY_BOUNDED_WIREFRAME_SHAPE_REPRESENTATION('',(#9006)";
    // Changes are applied in order, each to the result of the one before: the surface case
    // searches in its third step for text that its second step has made. The name is the one
    // expected after reading, and stays "Plate" where a case gives none.
    const struct {
        const char* what;
        std::vector<std::array<std::string, 2>> changes;
        std::string name = "Plate";
    } cases[] = {
        {"names that nobody gave", {{"('',", "($,"}}},
        {"a head without contents", {{head, "$,$,$,$,$,$,$)"}}},
        {"a short head", {{head, "'a')"}}},
        {"a remark beside the body",
         {{body, "SHAPE_REPRESENTATION('',(#9001,"},
          {end, "#9001=LEADER_DIRECTED_CALLOUT('',(#9002));#9002=REMARK_OF_TOMORROW('');" + end}}},
        {"dimensions and properties of things unknown",
         {{end,
           "#9001=PROPERTY_DEFINITION('','',#9002);#9002=THING_OF_TOMORROW('');#9003=SHAPE_ASPECT('','',#9002,.F.);"
           "#9004=DIMENSIONAL_SIZE(#9002,'');#9005=SHAPE_DIMENSION_REPRESENTATION('',(#9002)" +
               context + ";" + end}}},
        {"shapes of features that the library doesn't know",
         {{end, "#9001=PRODUCT_DEFINITION_SHAPE('','',#9002);#9002=HOLE_OF_TOMORROW('');"
                "#9003=SHAPE_OF_TOMORROW('',(#9004));#9004=CARTESIAN_POINT('',(0.,0.,0.));"
                "#9005=SHAPE_DEFINITION_REPRESENTATION(#9001,#9003);" +
                    end}}},
        {"a curve beside the body",
         {{end, curve + context + ";#9008=SHAPE_REPRESENTATION_RELATIONSHIP('','',#10,#9007);" + end}}},
        {"much behind the end", {{"END-ISO-10303-21;", "END-ISO-10303-21;\n/*" + std::string(5000, ' ') + "*/"}}},
        {"a solid as the surface round it",
         {{"ADVANCED_BREP_SHAPE_R", "MANIFOLD_SURFACE_SHAPE_R"},
          {"MANIFOLD_SOLID_BREP('',", "SHELL_BASED_SURFACE_MODEL('',("},
          {"SURFACE_MODEL('',(" + shell, "SURFACE_MODEL('',(" + shell + ")"}}},
        {"a byte-order mark, and much before the beginning",
         {{"ISO-10303-21;\nHEADER",
           "\xEF\xBB\xBF\n/* written as ISO-10303-21 by" + std::string(5000, ' ') + "*/\nISO-10303-21 ;\nHEADER"}}},
        {"letters of an older system",
         {{name, "'T1','Tr\xE4ger gr\xF6\xDF"
                 "er'"}},
         "Träger größer"},
        {"Polish ones",
         {{name, "'T1','B\xB3\xB9"
                 "d p\xB3yta'"}},
         "Błąd płyta"},
        {"Russian ones", {{name, "'T1','\xC1\xE0\xEB\xEA\xE0'"}}, "Балка"},
        {"Greek ones", {{name, "'T1','\xD0\xEB\xDC\xEA\xE1'"}}, "Πλάκα"},
        {"Japanese ones", {{name, "'T1','\x83t\x83\x8C\x81[\x83\x80'"}}, "フレーム"},
        {"Chinese ones", {{name, "'T1','\xD6\xA7\xBC\xDC\xB0\xE5'"}}, "支架板"},
        {"a letter cut by the end of a line", {{name, "'T\xC3\n\xA4','Tr\xC3\xA4ger'"}}, "Träger"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        std::string text = good;
        for (const auto& [from, to] : c.changes) {
            // Without this a case whose text no longer occurs in the file would pass without
            // having changed anything.
            ASSERT_NE(text.find(from), text.npos) << from;
            // Replaces every occurrence and goes on behind the new text. Some replacements contain
            // what they replace, such as those that end in the end of the data, and would
            // otherwise be found again without end.
            for (std::size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size())
                text.replace(at, from.size(), to);
        }
        const BV_model m = BV_STEP_read(write("other.step", text));
        ASSERT_EQ(m.products.size(), 1u);
        // In the cases with letters of older systems only the bytes of the name differ and nothing
        // in the file says how to read them, so the reader must tell the character set from the
        // bytes themselves.
        EXPECT_EQ(m.products[0].name, c.name);
        ASSERT_EQ(m.products[0].bodies.size(), 1u);
        EXPECT_NEAR(shapes::volume(m.products[0].bodies[0]), 50000, 1e-3);
        // Foreign entities beside the body are passed over without being reported as a loss.
        EXPECT_EQ(m.losses, std::vector<std::string>{});
    }
}

TEST_F(Exchange, inches_are_told_by_their_size_and_solids_with_gaps_are_named) {
    BV_STEP_write(file("inch.step"), {{{"Plate", {shapes::slab(0.1, 0.05, 0.01)}, {}}}, {0}, 0.0254});
    std::string text = content(file("inch.step"));
    // The 6 covers INCH with its quotes. The unit's size in the file stays as it was, and only
    // that can now lead to 0.0254.
    text.replace(text.find("'INCH'"), 6, "'IN'");
    const BV_model m = BV_STEP_read(write("inch.step", text));
    EXPECT_EQ(m.unit, 0.0254);
    EXPECT_NEAR(shapes::volume(m.products.at(0).bodies.at(0)), 50000, 1e-3);
    EXPECT_EQ(m.losses, std::vector<std::string>{});

    // 17 is the length of the searched text, so faces points at the first reference in the shell.
    // Erasing up to and including the next comma turns "#1,#2,#3" into "#2,#3".
    const std::size_t faces = text.find("CLOSED_SHELL('',(") + 17;
    text.erase(faces, text.find(',', faces) + 1 - faces);
    const BV_model open = BV_STEP_read(write("open.step", text));
    // Five of six faces enclose nothing, so the body is kept as a sheet and the loss is told with
    // its count.
    EXPECT_EQ(BV_BODY_ask_type(open.products.at(0).bodies.at(0)), BV_BODY_TYPE::sheet);
    EXPECT_EQ(open.losses, std::vector<std::string>{"solids whose faces leave gaps, and which are only sheets: 1"});
}

TEST_F(Exchange, only_the_way_of_a_line_counts_and_not_how_long_its_vector_is) {
    BV_STEP_write(file("plate.step"), {{{"Plate", {shapes::slab(0.1, 0.05, 0.01)}, {}}}, {0}, 0.001});
    std::string text = content(file("plate.step"));
    // Catches the number of each surface curve and that of the curve in space which it wraps.
    const std::regex on_faces(R"((#\d+) = SURFACE_CURVE\('',(#\d+))"); // many systems write the line alone
    // The loop changes text, which would invalidate iterators into it, so the matches run over
    // this copy.
    const std::string all = text;
    for (std::sregex_iterator curve(all.begin(), all.end(), on_faces), end; curve != end; ++curve) {
        // An edge's use of the curve, such as "#12,.T.);", is turned to the wrapped one, such as
        // "#13,.T.);". The leading # keeps #112 from matching.
        const std::string use = (*curve)[1].str() + ",.T.);";
        text.replace(text.find(use), use.size(), (*curve)[2].str() + ",.T.);");
    }
    // Gives each vector the length 5.E-5 and keeps its direction, which is the first capture. A
    // reader that scaled the line by this length would miss the edges' ends.
    text = std::regex_replace(text, std::regex(R"((VECTOR\('',#\d+),[^)]*)"), "$1,5.E-5");
    const BV_model m = BV_STEP_read(write("short.step", text));
    ASSERT_EQ(m.products.at(0).bodies.size(), 1u);
    EXPECT_NEAR(shapes::volume(m.products[0].bodies[0]), 50000, 1e-3);
}

TEST_F(Exchange, solids_whose_faces_have_edges_of_their_own_are_sewn) {
    // Copies each face by itself, so that no two neighbours share an edge, and still marks the
    // shell as closed. This is a solid by name whose faces only meet in space. Several shells go
    // into one solid, the first being the outer one.
    const auto in_loose_faces = [](const std::vector<TopoDS_Shape>& shells) {
        BRep_Builder build;
        TopoDS_Solid solid;
        build.MakeSolid(solid);
        for (const TopoDS_Shape& shell : shells) {
            TopoDS_Shell loose;
            build.MakeShell(loose);
            for (TopExp_Explorer x(shell, TopAbs_FACE); x.More(); x.Next())
                build.Add(loose, BRepBuilderAPI_Copy(x.Current()).Shape());
            loose.Closed(true);
            build.Add(solid, loose);
        }
        return occ_new_body(solid);
    };
    // The inner box is reversed so that its faces bound a void and its volume is taken off.
    const TopoDS_Shape block = occ_shape(shapes::box({0, 0, 0}, {47, 31, 13})),
                       void_in_it = occ_shape(shapes::box({5, 7, 3}, {25, 19, 9})).Reversed(),
                       tube = occ_shape(BV_BODY_create_solid_cyl({0.1, 0, 0}, {0, 0, 1}, {1, 0, 0}, 0.007, 0.021));
    const BV_ENTITY_t hollow = in_loose_faces({block, void_in_it}), pin = in_loose_faces({tube});
    BV_STEP_write(file("loose.step"), {{{"Loose", {hollow, pin}, {}}}, {0}, 0.001});
    std::string rough =
        content(file("loose.step")); // where the points of each face lie off by up to a quarter of 0.001
    const std::string point = "CARTESIAN_POINT('',(";
    int i = 0;
    for (std::size_t at = 0; (at = rough.find(point, at)) != rough.npos; ++i) {
        at += point.size();
        const std::size_t end = rough.find_first_of(",)", at);
        // i % 5 - 2 runs from -2 to 2, so x moves by up to 2 * 1.25e-4 = 2.5e-4. The steps have
        // six decimals, which is just what std::to_string writes.
        const double x = std::stod(rough.substr(at, end - at)) + (i % 5 - 2) * 1.25e-4;
        rough.replace(at, end - at, std::to_string(x));
    }
    // The exact file is held to a close tolerance. The rough one may differ by 0.5, since its
    // points were moved.
    for (const auto& [model, tol] : {std::pair{file("loose.step"), 1e-3}, {write("rough.step", rough), 0.5}}) {
        const BV_model m = BV_STEP_read(model);
        ASSERT_EQ(m.products.at(0).bodies.size(), 2u) << model;
        // 18941 for the block less 1440 for the void is 17501. A void that was lost or added in
        // sewing would show here.
        EXPECT_NEAR(shapes::volume(m.products[0].bodies[0]), 47 * 31 * 13 - 20 * 12 * 6, tol);
        EXPECT_NEAR(shapes::volume(m.products[0].bodies[1]), std::numbers::pi * 49 * 21, tol);
        // Solids that could be sewn are not reported as having gaps.
        EXPECT_EQ(m.losses, std::vector<std::string>{});
    }
}

TEST_F(Exchange, a_component_that_is_mapped_into_its_assembly_too_is_there_once) {
    const auto move = [](double x) { return get_translation_matrix(x, 0.1, 0); };
    BV_STEP_write(file("twice.step"), {{{"Whole", {}, {{1, move(0.3), "near"}, {1, move(0.7), "far"}}},
                                        {"Plate", {shapes::slab(0.1, 0.05, 0.01)}, {}}},
                                       {0},
                                       0.001});
    std::string text = content(file("twice.step"));
    // The items of the assembly's representation are its own placement, then one for each
    // component, so the first is taken as own and the last as that of "far".
    const std::string places = between(text, " = SHAPE_REPRESENTATION('',(", ")"), plate = "ADVANCED_BREP_SHAPE_REPR";
    const std::string own = places.substr(0, places.find(',')), far = places.substr(places.rfind(',') + 1);
    // The last # before the plate's representation begins its number, which is read up to the next
    // blank.
    const std::size_t number = text.rfind('#', text.find(plate));
    // Maps the plate from the assembly's own placement to that of "far", where a component already
    // puts it. The same plate is now told in two ways.
    const std::string map = "#9001=REPRESENTATION_MAP(" + own + "," +
                            text.substr(number, text.find(' ', number) - number) + ");#9002=MAPPED_ITEM('',#9001," +
                            far + ");\n";
    text.insert(text.rfind("ENDSEC;"), map);
    // The mapped item counts only once it stands in the list of the assembly's items.
    text.insert(text.find(places) + places.size(), ",#9002");
    text.replace(text.find("'near'"), 6, "'Балка'");
    const BV_model m = BV_STEP_read(write("twice.step", text));
    ASSERT_EQ(m.products.size(), 2u);
    // Two components and not three, and below no body in the assembly itself: the mapped plate was
    // seen to be the one called "far".
    ASSERT_EQ(m.products[0].components.size(), 2u);
    EXPECT_EQ(m.products[0].components[0].name, "Балка");
    EXPECT_EQ(m.products[0].bodies.size(), 0u);
}

// Across y = 0, and then moved to where the other one is, too.
TEST_F(Exchange, a_mirrored_component_is_a_mirror_image) {
    // In y the plate reaches from 0.03 - 0.025 = 0.005 to 0.055. It lies off y = 0, so that its
    // mirror image can't be taken for itself.
    const BV_ENTITY_t plate = BV_BODY_create_solid_block({0.05, 0.03, 0}, {0, 0, 1}, {1, 0, 0}, 0.1, 0.05, 0.01);
    BV_STEP_write(file("pair.step"),
                  {{{"Pair",
                     {},
                     {{1, get_translation_matrix(0, 0.2, 0), "right"}, {1, get_translation_matrix(0, 0.2, 0), "left"}}},
                    {"Side", {}, {{2, get_translation_matrix(0, 0.1, 0), "plate"}}},
                    {"Plate", {plate}, {}}},
                   {0},
                   0.001});
    std::string text = content(file("pair.step"));
    const std::string way = "ITEM_DEFINED_TRANSFORMATION(";
    std::size_t left = text.npos;
    for (std::size_t at = 0; (at = text.find(way, at)) != text.npos; ++at) { // the one that leads to 0,200,0
        // From the transformation the second of its two placements is taken, then that placement's
        // origin, each by its number in the text.
        const std::string to = between(text.substr(at), ",#", ")"), end = to.substr(to.rfind('#'));
        const std::string axes = between(text, end + " = AXIS2_PLACEMENT_3D(", ";");
        const std::string origin = between(text, between(axes, ",", ",") + " = CARTESIAN_POINT(", ";");
        // The file is in millimetres, so 0.2 is written as 200. Both halves lie there, and as
        // later finds overwrite earlier ones, the last one is used, which is taken to be "left".
        if (origin.find("200.") != origin.npos) left = at;
    }
    ASSERT_NE(left, text.npos);
    text.replace(left, text.find(';', left) - left,
                 "CARTESIAN_TRANSFORMATION_OPERATOR_3D('','','',#9001,#9002,#9003,1.,#9004)");
    // The second axis points to -y while the others stay, which makes the operator a mirror across
    // y = 0, with its origin at y = 200.
    text.insert(text.rfind("ENDSEC;"), "#9001=DIRECTION('',(1.,0.,0.));#9002=DIRECTION('',(0.,-1.,0.));"
                                       "#9003=CARTESIAN_POINT('',(0.,200.,0.));#9004=DIRECTION('',(0.,0.,1.));\n");
    const BV_model m = BV_STEP_read(write("pair.step", text));
    const auto highest = [&](int side) { // of its plate
        const BV_component& half = m.products.at(0).components.at(side);
        const BV_component& in_half = m.products.at(half.product).components.at(0);
        // The half's placement has to come first, as the plate's placement is given within the
        // half.
        const Matrix4 place = concat_matrices(half.placement, in_half.placement);
        return KYR::Math::apply(place, BV_TOPOL_find_box(m.products.at(in_half.product).bodies.at(0)).hi).y;
    };
    EXPECT_NEAR(highest(0), 0.2 + 0.1 + 0.055, 1e-6);
    // The plate lies at 0.105 to 0.155 in its half, so its image ends at 0.2 - 0.105 = 0.095. A
    // matrix that did the mirroring would take the upper corner to 0.045 instead, so this value
    // asks for a mirrored body under placements that don't flip y.
    EXPECT_NEAR(highest(1), 0.2 - 0.1 - 0.005, 1e-6);
}

TEST_F(Exchange, outer_files_are_read_or_named) {
    BV_STEP_write(file("outer.step"),
                  {{{"Whole", {}, {{1, {}, ""}, {2, {}, ""}}}, {"Floor", {shapes::slab(1, 1, 1)}, {}}, {"Web", {}, {}}},
                   {0},
                   0.001});
    std::string text = content(file("outer.step"));
    // What stands in the file for the first component, to which the model gave no name. It is
    // replaced by a blank name, which has to be read as an empty one.
    const std::string place = "'1','=>[0:1:1:2]'";
    ASSERT_NE(text.find(place), text.npos);
    text.replace(text.find(place), place.size(), "'NAUO1',' '");
    // Finds the number in front of the product "Web"; std::stoi stops at the blank behind it. The
    // document is then tied to the entity two numbers lower, which relies on the order in which
    // the writer numbers its entities.
    const int product = std::stoi(text.substr(text.rfind('#', text.find(" = PRODUCT('Web'")) + 1));
    text.insert(text.rfind("ENDSEC;"),
                "#9001=DOCUMENT_FILE('web.step','','',#9002,'',$);#9002=DOCUMENT_TYPE('geometry');"
                "#9003=APPLIED_DOCUMENT_REFERENCE(#9001,'',(#" +
                    std::to_string(product - 2) + "));\n");
    write("outer.step", text);
    // Reads the outer file anew on each call, so the same assembly is tried against every state of
    // web.step.
    const auto losses = [&] { return BV_STEP_read(file("outer.step")).losses; };
    const auto is_missing = [](const std::string& why) {
        return std::vector{"web.step " + why + ", and is missing with all that lies in it"};
    };
    EXPECT_EQ(losses(), is_missing("does not exist"));
    // It begins like a STEP file but never ends, which is told apart from a missing file and from
    // a damaged one.
    write("web.step", "ISO-10303-21;\nHEADER;\n");
    EXPECT_EQ(losses(), is_missing("is incomplete"));

    // The flat faces are turned into splines here, and further down the read faces have to be
    // planes again.
    const TopoDS_Shape splines = BRepBuilderAPI_NurbsConvert(occ_shape(shapes::slab(0.1, 0.05, 0.01)), true).Shape();
    BV_STEP_write(file("web.step"), {{{"Web", {occ_new_body(splines)}, {}}}, {0}, 0.001});
    const BV_model m = BV_STEP_read(file("outer.step"));
    EXPECT_EQ(m.losses, std::vector<std::string>{});
    ASSERT_EQ(m.products.size(), 3u);
    EXPECT_EQ(m.products[0].components.at(0).name, "");
    // Web had no bodies in the outer file, so this volume can only come from web.step.
    EXPECT_NEAR(shapes::volume(m.products[2].bodies.at(0)), 50000, 1e-3);
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(m.products[2].bodies.at(0)))
        EXPECT_EQ(BV_ENTITY_ask_class(BV_FACE_ask_surf(face)), BV_CLASS::plane);

    std::string torn = content(file("web.step"));
    // 200 bytes are missing from the middle while the end is still there, so the file is damaged
    // and not incomplete.
    write("web.step", torn.erase(torn.size() / 2, 200));
    EXPECT_EQ(losses(), is_missing("is damaged"));
}

TEST_F(Exchange, files_that_cannot_be_used_are_named_with_the_cause) {
    BV_STEP_write(file("good.step"), {{{"plate", {shapes::slab(0.1, 0.05, 0.01)}, {}}}, {0}, 0.001});
    const std::string good = content(file("good.step"));
    std::string garbled = good; // the middle of the data overwritten
    // The length and the end of the file stay as they were, so only the contents can give the
    // damage away.
    garbled.replace(good.size() / 2, 200, std::string(200, '\1'));
    std::string lost = good; // two coordinates of a direction, by the disk
    // 14 characters lead to the first digit. With 15 that digit stays, and the four bytes behind
    // it become zero bytes.
    lost.replace(good.find("DIRECTION('',(") + 15, 4, std::string(4, '\0'));
    std::string unknown_body = good; // by a slip of the disk, in a list that may hold anything
    // First "ADVANCED_BREP_" goes, which leaves a plain SHAPE_REPRESENTATION. The text before the
    // solid is then 14 characters shorter, so the position found in good is set back by 14 before
    // its M becomes an N.
    unknown_body.replace(good.find("ADVANCED_BREP_SHAPE"), 14, "").replace(good.find("MANIFOLD_SOLID") - 14, 1, "N");
    std::string unknown_shape = good;
    // Offset 12 is the P of BREP, so the type of the representation itself becomes unknown.
    unknown_shape.replace(good.find("ADVANCED_BREP_SHAPE") + 12, 1, "Q");
    std::string no_bodies =
        good.substr(0, good.find("DATA;")) + "DATA;\n#1=CARTESIAN_POINT('',(0.,0.,0.));\nENDSEC;\nEND-ISO-10303-21;\n";
    write("huge.step", "");
    // 20 GiB of zero bytes with no STEP head. The shift is done in std::uintmax_t because the
    // result doesn't fit in a 32-bit int.
    std::filesystem::resize_file(file("huge.step"), std::uintmax_t{20} << 30);
    struct Case {
        std::filesystem::path file;
        const char* cause;
    };
    const Case cases[] = {
        {file("missing.step"), "does not exist"},
        {folder, "is a folder"},
        {write("empty.step", ""), "is of another kind"},
        {write("text.step", "hello"), "is of another kind"},
        {file("huge.step"), "is of another kind"},
        {write("cut.step", good.substr(0, good.size() / 2)), "is incomplete"},
        {write("garbled.step", garbled), "is damaged"},
        {write("lost.step", lost), "is damaged"},
        {write("unknown_body.step", unknown_body), "is damaged"},
        {write("unknown_shape.step", unknown_shape), "is damaged"},
        {write("none.step", no_bodies), "holds no bodies"},
    };
    // Made before the failing reads, to show at the end that they leave bodies made earlier alone.
    const BV_ENTITY_t before = shapes::slab(1, 1, 1);
    testing::internal::CaptureStdout();
    for (const Case& c : cases) {
        const std::string error = error_of([&] { BV_STEP_read(c.file); });
        // error_of puts the code first, and the blank behind it makes sure that the whole number
        // is compared.
        EXPECT_TRUE(error.starts_with("3065080 ")) << error;
        EXPECT_NE(error.find(c.cause), std::string::npos) << error;
        // The message has to name the file too; for the folder this is the folder's own name.
        EXPECT_NE(error.find(c.file.filename().string()), std::string::npos) << error;
    }
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
    EXPECT_TRUE(BV_ENTITY_is(before));
}
