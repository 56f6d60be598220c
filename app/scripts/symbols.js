// Gives every weld a symbol on a drawing, in the view that shows it best:  seam run symbols.js PART.prt -o PART.prt
//
// A part without views gets a drawing with three. Joints and surface welds get a PMI symbol in the model too.
var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part);
var drawings = QVOpen.Drawings.DrawingSheetCollection(part);

if (!drawings.GetViews().length) {
    var inches = part.GetPartunits() === QVOpen.Part.Units.Inches, unit = inches ? 25.4 : 1;
    var sheet = drawings.CreateDrawing("Welds", inches ? 1 : 2, 1);
    var view = function (name, r, u, t, x, y) { // to the right, up, towards the reader
        var axes = {Xx: r[0], Xy: r[1], Xz: r[2], Yx: u[0], Yy: u[1], Yz: u[2], Zx: t[0], Zy: t[1], Zz: t[2]};
        sheet.CreateView(name, axes, 1, {X: x / unit, Y: y / unit, Z: 0});
    };
    view("Front", [1, 0, 0], [0, 0, 1], [0, -1, 0], 20, 100);
    view("Right", [0, 1, 0], [0, 0, 1], [1, 0, 0], 200, 100);
    view("Top", [1, 0, 0], [0, 1, 0], [0, 0, 1], 20, 200);
}

var features = QVOpen.PDM.CollaborativeDesign.GetFeatures(part);

var welds = [], curves = [];
features.forEach(function (f) {
    if (!f.HasUserAttribute("ID") && !/WELD_JOINT/.test(f.GetFeatureType())) return;
    curves = curves.concat(f.GetCurves());
    welds = welds.concat(f.HasUserAttribute("Joint_Type") ? f.GetCurves() : [f]);
});

var pmi = manager.CreateWeldPmiBuilder();
pmi.GetObjects().Set(curves);
pmi.Commit();
pmi.Destroy();

var symbols = manager.CreateAutoWeldSymbolsBuilder();
symbols.GetDraftingviews().Set(drawings.GetViews());
symbols.GetWelds().Set(welds);
if (!symbols.Commit()) print("no weld gets a symbol");
symbols.Destroy();

QVOpen.Annotations.AnnotationManager(part).GetContents().forEach(function (symbol) {
    var leader = symbol.GetLeaders()[0];
    if (leader && leader.View)
        print(symbol.GetWeld().GetName() + "  " + symbol.GetContent().WeldType + "  in " + leader.View.GetName());
});
