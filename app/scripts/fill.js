// Spreads a layer of adhesive on a face:  seam run fill.js PART.prt FACE HEIGHT CORNER1 CORNER2 -o PART.prt
//
// The corners of the layer lie opposite each other on the face, each written X,Y,Z.
if (args.length !== 4) throw "fill.js needs a face, the height of the layer and two corners, such as O2/F.6 2 10,10,10 140,70,10";

if (!(Number(args[1]) > 0)) throw "the height has to be a number above 0, not " + args[1];

var part = QVOpen.find("");
function corner(text) {
    var n = text.split(",").map(Number);
    if (n.length !== 3 || n.some(isNaN)) throw text + " is no point: it must be written X,Y,Z";
    return QVOpen.PointCollection(part).CreatePoint({X: n[0], Y: n[1], Z: n[2]});
}

var fill = QVOpen.Weld.WeldManager(part).CreateFillBuilder(null);
fill.GetPlacementface().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find(args[0])])]);
fill.SetExtrudeheight(Number(args[1]));
fill.SetCorner1(corner(args[2]));
fill.SetCorner2(corner(args[3]));
var set = fill.Commit();
fill.Destroy();
var unit = part.GetPartunits() === QVOpen.Part.Units.Inches ? " in3" : " mm3";
set.GetMembers().forEach(function (layer) {
    if (layer.GetFeatureType() === "WELD_FILL")
        print("laid " + layer.GetName() + "  " + +layer.GetUserAttribute("Weld Volume").toPrecision(6) + unit);
});
