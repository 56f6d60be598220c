// Welded parts, and the steps that scripts take to annotate them.
#pragma once
#include "tests/jobs/plugslot/shop.h"

// Lets a test run a script on a part with helper functions already declared in front of it. The
// helpers make labels, model symbols and drawn symbols by one pattern: create a builder, set its
// objects, let the caller adjust it, finish it. A test builds a part, passes its name and its own
// script to job, and gets back what run returns. A script from the application's folder goes
// through the other method, which also expects it to end with status 0.
class Annotated : public Shop {
  protected:
    // The order of the joined texts matters: the helpers use manager, finishAll, at and the axes
    // without declaring them, and alongX is computed as soon as it is reached.
    std::string job(const std::string& part, const std::string& script) const {
        return run(part, tools + steps + script);
    }
    std::string script(const std::string& name, const std::string& arguments) const {
        // A failed status is reported with the script's error text, but the test goes on and still
        // gets the output.
        const Outcome o = seam("run " + in_tree("app/scripts/" + name) + " " + arguments);
        EXPECT_EQ(o.status, 0) << o.err;
        return o.out;
    }
    // A plate with a web of this length on it, as the example has them.
    static BV_list tee_plates(double web) { return {block(75, 40, 150, 80, 0, 10), block(75, 40, web, 8, 10, 50)}; }

    // The optional settle function runs last before finishing, so it can override objects and
    // text. Views take their third axis as the normal: alongY needs (0, -1, 0), because X cross Z
    // gives minus Y. Missing or zero sheet arguments become 2 and 1.
    const std::string steps = R"(
        var annotations = QVOpen.Annotations.AnnotationManager(part), Planes = QVOpen.Weld.WeldLabelBuilder.OrientationPlaneType;
        function labels(objects, text, settle) {
            var b = manager.CreateWeldLabelBuilder(null);
            b.GetObjects().Set(objects);
            b.GetText().SetEditorText([text]);
            if (settle) settle(b);
            return finishAll(b);
        }
        function pmi(objects, settle) {
            var b = manager.CreateWeldPmiBuilder();
            b.GetObjects().Set(objects);
            if (settle) settle(b);
            return finishAll(b);
        }
        function draw(objects, views) {
            var b = manager.CreateAutoWeldSymbolsBuilder();
            b.GetWelds().Set(objects);
            b.GetDraftingviews().Set(views);
            return finishAll(b)[0];
        }
        function axes(x, y, z) { return {Xx: x.X, Xy: x.Y, Xz: x.Z, Yx: y.X, Yy: y.Y, Yz: y.Z, Zx: z.X, Zy: z.Y, Zz: z.Z}; }
        var alongX = axes(Y, Z, X), alongY = axes(X, Z, at(0, -1, 0)), alongZ = axes(X, Y, Z);
        function sheet(units, factor) { return QVOpen.Drawings.DrawingSheetCollection(part).CreateDrawing("A", units || 2, factor || 1); }
        function threeViews() {
            var s = sheet();
            return [s.CreateView("Y", alongY, 1, O), s.CreateView("X", alongX, 1, O), s.CreateView("Z", alongZ, 1, O)];
        }
        function csys(x, y) { return QVOpen.CoordinateSystemCollection(part).CreateCoordinateSystem(at(1, 2, 3), x, y); }
        function normal(a) { var m = a.GetPlane().Axes; return xyz(at(m.Zx, m.Zy, m.Zz)); }
        function shown(label) { return label.GetDisplayedText().join("|"); }
        function leader(a) { return a.GetLeaders()[0]; }
        function all() { return annotations.GetContents().length; }
    )";
};
