// Welding joints as XML: read back by a strict parser, and compared with the geometry that they were made on.
#include "desk.h"
#include <Geom_BezierCurve.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <fmt/format.h>
#include <libxml/parser.h>
#include <libxml/xpath.h>

using namespace panels;

namespace {
// A parsed document that is asked for its contents by XPath. Every query goes through all():
// operator[] joins what it finds into one string for comparison, and points() reads it as
// coordinates. The document is freed by its own deleter, which runs for a null pointer no more
// than any unique_ptr does.
class Xml {
  public:
    // The options are 0, so libxml2 does not try to recover: text that is not well formed gives a
    // null document and the constructor throws, with the text in the message.
    explicit Xml(const std::string& text)
        : m_document(xmlReadMemory(text.data(), static_cast<int>(text.size()), "", nullptr, 0), xmlFreeDoc) {
        if (!m_document) throw std::runtime_error("no XML: " + text);
    }
    std::vector<std::string> all(const std::string& path) const {
        const std::unique_ptr<xmlXPathContext, void (*)(xmlXPathContext*)> context(xmlXPathNewContext(m_document.get()),
                                                                                   xmlXPathFreeContext);
        const std::unique_ptr<xmlXPathObject, void (*)(xmlXPathObject*)> found(
            xmlXPathEvalExpression(reinterpret_cast<const xmlChar*>(path.c_str()), context.get()), xmlXPathFreeObject);
        std::vector<std::string> values;
        // nodesetval may be null when nothing matches, so an unmatched path gives an empty list
        // instead of an error.
        for (int i = 0; found->nodesetval && i < found->nodesetval->nodeNr; ++i) {
            // libxml2 keeps the value of an attribute in a text node below it. An attribute with
            // an empty value has no such child and counts as an empty string, so it still takes
            // its place in the list.
            const xmlNode* text = found->nodesetval->nodeTab[i]->children;
            values.push_back(text ? reinterpret_cast<const char*>(text->content) : "");
        }
        return values;
    }
    // Values are joined by one blank, so empty ones show as extra blanks: "web", "base" and two
    // empty values become "web base" with two blanks behind it.
    std::string operator[](const std::string& path) const { return fmt::format("{}", fmt::join(all(path), " ")); }
    // Records count from 1, as positions do in XPath. The attributes of a Point other than idx
    // must be x, y and z in that order, since they are taken three at a time; those of elements
    // below the Point are not read.
    std::vector<Point3> points(int record) const {
        const auto v = all(fmt::format("//WeldJoint[{}]/Point/@*[name() != 'idx']", record));
        std::vector<Point3> out;
        for (std::size_t i = 0; i < v.size(); i += 3)
            out.push_back({std::stod(v[i]), std::stod(v[i + 1]), std::stod(v[i + 2])});
        return out;
    }

  private:
    std::unique_ptr<xmlDoc, void (*)(xmlDoc*)> m_document;
};

// Steps shared by the tests: join() builds frame.prt with a joint in it, export_with() exports the
// first joint found there, and xml() parses the frame.xml that this leaves. A test must therefore
// join before it exports.
struct JointExport : Desk {
    // The joint runs along the face of the second component that the script's test picks.
    void join(const TopoDS_Shape& base, const TopoDS_Shape& standing, const std::string& is_mold) const {
        // The order counts: the script takes bodies[0] for the base and bodies[1] for the standing
        // part.
        assembly("frame", {{"base", base}, {"web", standing}});
        // The base gives the face with the greatest area times height of centroid. For a plate of
        // 150 x 80 x 10 the top has 12000 x 10 = 120000, a long side 1500 x 5 = 7500 and the
        // bottom 0, so the top is taken. is_mold is pasted in as a JavaScript condition on f and
        // must hold for at least one face of the standing part.
        write("mold.js", R"(
            var bodies = QVOpen.find("").GetComponents().map(function (c) { return c.GetBodies()[0]; });
            bodies[0].GetFaces().sort(function (a, b) { return b.GetArea() * b.GetCentroid().Z - a.GetArea() * a.GetCentroid().Z; })[0]
                .SetUserAttribute("MOLD_FACE", "YES");
            bodies[1].GetFaces().filter(function (f) { return )" +
                             is_mold + R"(; })[0].SetUserAttribute("MOLD_FACE", "YES");
            var b = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateJointBuilder(null);
            b.GetShipcomponent().Set(bodies);
            b.SetJointprefix("my joint");
            b.ShowJoints();
            b.Commit();
            b.Destroy();)");
        const Outcome o = seam("run mold.js frame.prt -o frame.prt");
        // A failed ASSERT leaves this function but not the test that called it, so later errors in
        // the same test may just follow from this one.
        ASSERT_EQ(o.status, 0) << o.err;
    }
    // The web is 100 long and 8 thick. Its side at Y = 44 is the one face with a centroid beyond
    // 43.9; the ends, top and bottom have theirs at 40 and the other side at 36.
    void join_web(const TopoDS_Shape& base) const {
        join(base, box(mm(25, 36, 10), mm(125, 44, 60)), "f.GetCentroid().Y > 43.9");
    }
    // The settings are script text placed after the defaults and before Commit, so they can use b,
    // joint and Faces, and may replace the attributes chosen above. The result is what the script
    // printed, which matters when the export goes to the information window.
    std::string export_with(const std::string& settings) const {
        return run("frame.prt", R"(
            var b = QVOpen.Weld.WeldManager(part).CreateExportWeldJointBuilder();
            var Faces = QVOpen.Weld.ExportWeldJointBuilder.OutputFaceInfoTypes;
            var joint = features().GetContents().filter(function (f) { return f.HasUserAttribute("Joint_Type"); })[0];
            b.GetWeldPoints().Add(joint);
            b.SetExportedAttributes(["ID", "Length"]);
            )" + settings + "b.Commit(); b.Destroy();");
    }
    Xml xml(const std::string& settings) const {
        export_with(settings);
        return Xml(read("frame.xml"));
    }
};
} // namespace

TEST_F(JointExport, GivesALineInAMovedSystemWithNormalsPartsAndAnyTitle) {
    join_web(box(mm(0, 0, 0), mm(150, 80, 10)));
    // The new system has its origin at X = 100, its x along Y and its y along -X, so a point (X,
    // Y, Z) becomes (Y, 100 - X, Z). The title and value hold characters that XML must escape, and
    // the parser has to give them back unchanged.
    const Xml x = xml(R"(
        joint.GetCurves()[0].SetUserAttribute('1st <x>&"', '<&"');
        b.SetExportedAttributes(["ID", "Length", '1st <x>&"', "PART_NUMBER"]);
        b.SetConnectedPartAttrToggle(true);
        b.SetWorkcoordinatesystem(QVOpen.CoordinateSystemCollection(part)
            .CreateCoordinateSystem({X: 100, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0}, {X: -1, Y: 0, Z: 0}));
        b.SetOutputfaceinfo(Faces.All);)");
    // The nine numbers after the origin are the three axes; the last, 0 0 1, is the cross product
    // of the two that the script gives.
    EXPECT_EQ(x["/WeldJointExport/*[position() < 4]//@*"], "millimeters 100 0 0 0 1 0 -1 0 0 0 0 1 2.54");
    // With all face information a joint gives two records, itself and its opposite side. The blank
    // in the name becomes an underscore here, while the ID value below keeps it.
    EXPECT_EQ(x["//WeldJoint/@*"], "my_joint_0 Line my_joint_0_opposite Line");
    EXPECT_EQ(x["//WeldJoint[2]/*[position() < 4]/@*"], "String my joint_0_opposite Number 100.0000000000 String <&\"");
    // Four values are expected, of which the last two are empty because the joint connects two
    // parts.
    EXPECT_EQ(x["//WeldJoint[1]/*[local-name() = 'PART_NUMBER']/@value"], "web base  ");
    // The ends are told apart by the sign of y and not by their order. The start (25, 44, 10)
    // becomes (44, 75, 10), and the web's normal +Y becomes 1 0 0. On the opposite side the end
    // (125, 36, 10) becomes (36, -25, 10).
    EXPECT_EQ(x["//WeldJoint[1]/Point[@y > 0]//@*[name() != 'idx']"], "44 75 10 web 1 0 0 base 0 0 1");
    EXPECT_EQ(x["//WeldJoint[2]/Point[@y < 0]//@*[name() != 'idx']"], "36 -25 10 web -1 0 0 base 0 0 1");

    // Without the face setting there is neither an opposite record nor a part name at the points.
    EXPECT_EQ(xml("")["//WeldJoint/@name | //Face_Ref_Part_ID/@*"], "my_joint_0");
    const std::string listed = export_with("b.SetOutput(QVOpen.Weld.ExportWeldBuilder.OutputType.InformationWindow);"
                                           "b.SetOutputfaceinfo(Faces.All);");
    EXPECT_HOLDS(listed, fmt::format("\n{:44}my joint_0\n\n {:39}Line\n {:40}my joint_0\n", "", "CURVE TYPE", "ID"));
    EXPECT_HOLDS(listed, fmt::format("( 125, 44, 10 )\n {:39}( 0, 1, 0 )\n", "Face_Ref_Part_ID=web"));
}

TEST_F(JointExport, GivesThreePointsRoundATube) {
    // The cutting disc starts below the tube and ends above it, so the bore goes right through.
    // The condition picks the outer wall: 2 pi x 25 x 50 is about 7854, against 6283 for the bore.
    join(box(mm(0, 0, 0), mm(150, 80, 10)), BRepAlgoAPI_Cut(disc(mm(75, 40, 10), 25, 50), disc(mm(75, 40, 0), 20, 90)),
         "f.GetArea() > 7800");
    const Xml x(exported("frame.prt", "tube.xml"));
    EXPECT_EQ(x["//WeldJoint[1]/@type"], "Closed Arc");
    const auto p = x.points(1);
    ASSERT_EQ(p.size(), 3u);
    // Three points spread evenly on a circle of radius 25 are 25 x sqrt(3) = 43.301 apart. The
    // remainder closes the round from the last point to the first.
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(distance(p[i], p[(i + 1) % 3]), 43.301, 1e-3);
}

TEST_F(JointExport, TakesEachSegmentOfASplitJoint) {
    join_web(box(mm(0, 0, 0), mm(150, 80, 10)));
    // Pieces of 20 with gaps of 30 fill 20 + 30 + 20 = 70 of the 100; a third would need 120, so
    // two remain.
    run("frame.prt", R"(
        var joint = features().GetContents().filter(function (f) { return f.HasUserAttribute("Joint_Type"); })[0];
        var b = QVOpen.Weld.WeldManager(part).CreateJointBuilder(joint);
        b.SetSplitoption(QVOpen.Weld.WeldJointBuilder.SplitTypes.Skip);
        b.SetSpacinglength(30);
        b.SetSplitlength(20);
        b.Split();
        b.Commit();
        b.Destroy();)");
    EXPECT_EQ(exported("out.prt", "a.csv", "ID\nLength\n"),
              "ID,Length\nmy joint_0,20.0000000000\nmy joint_1,20.0000000000\n");
    EXPECT_EQ(Xml(exported("out.prt", "a.xml", "ID\n"))["//WeldJoint/@name"],
              "my_joint_0 my_joint_0_opposite my_joint_1 my_joint_1_opposite");
    EXPECT_EQ(example("export", "out.prt all.xml").err, "") << "it changes nothing that could be saved";
    // The length is that of the two pieces, 2 x 20, and not of the whole joint.
    EXPECT_HOLDS(example("information", "out.prt brief").out, "\tTotal Length:                           40\n");
    EXPECT_EQ(example("label", "out.prt [ID]").out, "my joint_0\nmy joint_1\n");
}

TEST_F(JointExport, TakesSplitJointsForNoWeldsOfOneName) { // their segments have the names
    seam("new " + in_tree("app/example/panel/panel.step") + " panel.prt");
    ASSERT_EQ(example("joints", "panel.prt -o panel.prt").status, 0);
    run("panel.prt", R"(
        features().GetContents().filter(function (f) { return f.HasUserAttribute("Joint_Type"); }).forEach(function (joint) {
            var b = QVOpen.Weld.WeldManager(part).CreateJointBuilder(joint);
            b.GetJoint().Set(joint.GetCurves());
            b.SetSplitoption(QVOpen.Weld.WeldJointBuilder.SplitTypes.EqualSegments);
            b.Split();
            b.Commit();
            b.Destroy();
        });)");
    // The whole output is compared, so a message about equal names would fail the test.
    EXPECT_EQ(example("export", "out.prt all.csv").out, "lengths in all.csv are in millimetres\n");
}

TEST_F(JointExport, ShowsEveryUseOfAPartWithTheNormalsThere) {
    seam("new " + tee + " tee.prt");
    run("tee.prt", R"(
        [QVOpen.find("O2/F.6"), QVOpen.find("O3/F.4")].forEach(function (f) { f.SetUserAttribute("MOLD_FACE", "YES"); });)");
    ASSERT_EQ(example("joints", "out.prt -o tee.prt").status, 0);
    // The assembly is in inches while the tee is in millimetres. "turned" takes a point (x, y, z)
    // in mm to (254 - y, x, z); "upright" has its z along -Y and takes it to (x, 508 - z, y).
    write("uses.js", R"(
        var pair = QVOpen.PartCollection.Create("pair.prt", QVOpen.Part.Units.Inches);
        var assembly = QVOpen.Assemblies.ComponentAssembly(pair);
        assembly.AddComponent("tee.prt", "turned", {X: 10, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0}, {X: -1, Y: 0, Z: 0});
        assembly.AddComponent("tee.prt", "upright", {X: 0, Y: 20, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 0, Z: 1});
        pair.Save();)");
    ASSERT_EQ(seam("run uses.js").status, 0);
    const Xml x(exported("pair.prt", "pair.xml"));
    // The normals at the first point, the web's before the base's. Records 1 and 3 are the joint
    // in the two uses; each is followed by its opposite side.
    const auto normals = [&x](int record) { return x[fmt::format("//WeldJoint[{}]/Point[1]//Normal/@*", record)]; };
    // The joint starts at (25, 44, 10) in the tee. Coordinates are read in inches, hence the
    // factor 25.4.
    EXPECT_LT(distance(x.points(1)[0] * 25.4, {254 - 44, 25, 10}), 1e-6);
    EXPECT_EQ(normals(1), "-1 0 0 0 0 1");
    EXPECT_LT(distance(x.points(3)[0] * 25.4, {25, 508 - 10, 44}), 1e-6);
    EXPECT_EQ(normals(3), "0 0 1 0 -1 0");
    for (const std::string& length : x.all("//WeldJoint/Length/@value")) EXPECT_EQ(length, "3.9370078740"); // 100 mm

    // In a system of the turned part that lies where the joint begins.
    run("pair.prt", R"(
        var turned = part.GetComponents()[0], b = QVOpen.Weld.WeldManager(part).CreateExportWeldJointBuilder();
        var own = QVOpen.CoordinateSystemCollection(turned.GetPrototype())
                      .CreateCoordinateSystem({X: 25, Y: 44, Z: 10}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
        b.SetWorkcoordinatesystem(QVOpen.find("C2/" + own.GetJournalidentifier().split(":").pop()));
        b.GetWeldPoints().Set(turned.GetCurves());
        b.Commit();
        b.Destroy();)");
    EXPECT_EQ(Xml(read("pair.xml"))["//Point/@*[name() != 'idx']"], "0 0 0 3.937007874 0 0");
}

TEST_F(JointExport, FollowsACurvedPanelWithinTheTolerance) {
    // With x = 150 t the poles give z = 10 + 120 t (1 - t), which is the formula here; the crest
    // is 40 at x = 75.
    TColgp_Array1OfPnt poles(1, 3); // the parabola z = 10 + x (150 - x) / 187.5
    poles(1) = mm(0, 0, 10), poles(2) = mm(75, 0, 70), poles(3) = mm(150, 0, 10);
    const TopoDS_Wire outline = BRepBuilderAPI_MakeWire(
        BRepBuilderAPI_MakeEdge(new Geom_BezierCurve(poles)), line(mm(150, 0, 10), mm(150, 0, 0)),
        line(mm(150, 0, 0), mm(0, 0, 0)), line(mm(0, 0, 0), mm(0, 0, 10)));
    // Lengths of the model are in metres, so 0.08 is the 80 mm depth of the plate.
    const TopoDS_Shape base = BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(outline), gp_Vec(0, 0.08, 0));
    // Cutting the base out of the web gives it a lower edge that follows the curve.
    join(base, BRepAlgoAPI_Cut(box(mm(25, 36, 10), mm(125, 44, 90)), base), "f.GetCentroid().Y > 43.9");
    const auto height = [](double x) { return 10 + x * (150 - x) / 187.5; };
    const Xml x = xml("b.GetChordaltolerance().SetValue(0.05);");
    EXPECT_EQ(x["//WeldJoint/@type"], "Spline");
    const auto p = x.points(1);
    EXPECT_NEAR(std::abs(p.front().x - p.back().x), 100, 1e-3);
    for (std::size_t i = 1; i < p.size(); ++i) {
        const double middle = (p[i - 1].x + p[i].x) / 2, slope = (150 - 2 * middle) / 187.5;
        EXPECT_NEAR(p[i].z, height(p[i].x), 1e-3);
        // The gap between a parabola and its chord is greatest, measured upright, at the middle,
        // where the slope equals that of the chord. Dividing by hypot(1, slope) makes it the
        // distance square to the chord. At the crest the gap is dx * dx / 750, so a tolerance of
        // 0.05 allows steps of about 6.1.
        EXPECT_LE((height(middle) - (p[i - 1].z + p[i].z) / 2) / std::hypot(1, slope), 0.05);
    }

    ASSERT_EQ(example("export", "frame.prt close.xml 0.05").status, 0);
    EXPECT_EQ(Xml(read("close.xml")).points(1).size(), p.size());
    ASSERT_EQ(example("export", "frame.prt usual.xml").status, 0);
    EXPECT_EQ(Xml(read("usual.xml"))["//@tol"], "0.254");
}

TEST_F(JointExport, ProjectsTheFarSideOntoTheTargetWhereThereIsOne) {
    // The base falls by 1 in 8 under the web.
    const TopoDS_Wire outline =
        BRepBuilderAPI_MakeWire(line(mm(0, 4, 5), mm(0, 84, 15)), line(mm(0, 84, 15), mm(0, 84, 0)),
                                line(mm(0, 84, 0), mm(0, 4, 0)), line(mm(0, 4, 0), mm(0, 4, 5)));
    // The top is at z = 5 + (y - 4) / 8: 10 under the near side at y = 44 and 9 under the far side
    // at y = 36. The flat web touches it along the near side and stands 1 above it at the far one.
    const TopoDS_Shape base = BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(outline), gp_Vec(0.15, 0, 0));
    const std::string projected = "b.SetOutputfaceinfo(Faces.All); b.SetProjecttotarget(true);";
    join_web(base);
    EXPECT_EQ(xml("b.SetOutputfaceinfo(Faces.All);")["//Point/@z"], "10 10 10 10");
    EXPECT_EQ(xml(projected)["//Point/@z"], "10 10 9 9");

    // Takes away the base below y = 40 from from_x onwards. The near side keeps its support, and
    // the far side has it just up to from_x. The old parts are removed first so that the frame is
    // built anew.
    const auto ending_before_the_far_side = [&](double from_x) {
        for (const char* file : {"frame.prt", "base.prt", "web.prt"}) std::filesystem::remove(dir / file);
        join_web(BRepAlgoAPI_Cut(base, box(mm(from_x, 0, -1), mm(151, 40, 20))));
    };
    ending_before_the_far_side(100);
    EXPECT_LT(distance(xml(projected).points(2).back(), {100, 36, 9}), 1e-3) << "the far side ends with the base";
    // Nothing of the base is left under y = 36, so the far points stay at the height of the web
    // and a message says so.
    ending_before_the_far_side(-1);
    EXPECT_EQ(xml(projected)["//Point/@z"], "10 10 10 10");
    EXPECT_HOLDS(seam("run script.js frame.prt").err, "Some opposite points could not be projected on target face.");
}

// The groove is cut into the plates, so that their far edges lie apart, and those of the pipe also off its wall.
TEST_F(JointExport, GivesTheFarSideWhereItWasBeforeAGrooveWeld) {
    // A pipe of 100 length with a wall of 60.3 - 51.1 = 9.2, starting at the given height, so that
    // pipe(0) and pipe(100) meet end to end.
    const auto pipe = [](double from) {
        return BRepAlgoAPI_Cut(disc(mm(0, 0, from), 60.3, 100), disc(mm(0, 0, from), 51.1, 100));
    };
    const struct {
        TopoDS_Shape first, second;
        const char* groove;
    } cases[] = {
        {box(mm(0, 0, 0), mm(201.3, 50, 9.7)), box(mm(0, 50, 0), mm(201.3, 100, 9.7)), "O2/F.6 O3/F.6 V 7.3 60"},
        {box(mm(0, 0, 0), mm(201.3, 50, 9.7)), box(mm(0, 50, 0), mm(201.3, 100, 9.7)), "O2/F.6 O3/F.6 V 9.7 60 2"},
        {pipe(0), pipe(100), "O2/F.4 O3/F.4 V 7.3 60"}};
    for (const auto& [first, second, groove] : cases) {
        std::filesystem::remove(dir / "seam.prt");
        part("seam", {occ_new_body(first), occ_new_body(second)});
        EXPECT_HOLDS(example("joints", "seam.prt -o seam.prt").out, "Butt  seam_0");
        // Record 2 is the far side. It is taken before the groove exists and serves as the measure
        // for the export after it.
        const std::vector<Point3> before = Xml(exported("seam.prt", "seam.xml")).points(2);
        EXPECT_HOLDS(example("groove", std::string("seam.prt ") + groove + " -o seam.prt").out, "welded");
        const std::vector<Point3> after = Xml(exported("seam.prt", "seam.xml")).points(2);
        // The loop reads both lists by one index, so a different number of points has to end the
        // test here.
        ASSERT_EQ(after.size(), before.size());
        for (std::size_t i = 0; i < after.size(); ++i) { EXPECT_LT(distance(after[i], before[i]), 1e-6) << groove; }
    }
}
