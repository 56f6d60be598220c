// Spreads a layer of adhesive on a face:  seam run fill.js PART.prt FACE HEIGHT CORNER1 CORNER2 [NORMAL] -o PART.prt
//
// The corners of the layer lie opposite each other on the face. It grows along Z, or along the normal that "seam show
// PART.prt" lists for the face. Corners and normal are written X,Y,Z.
if (args.length < 4 || args.length > 5)
    throw "fill.js needs a face, the height of the layer and two corners, such as O2/F.6 2 10,10,10 140,70,10";
if (!(Number(args[1]) > 0)) throw "the height has to be a number above 0, not " + args[1];

var part = QVOpen.find("");
function triple(text) {
    var n = text.split(",").map(Number);
    if (n.length !== 3 || n.some(isNaN)) throw text + " is not written X,Y,Z";
    return {X: n[0], Y: n[1], Z: n[2]};
}
function corner(text) { return QVOpen.PointCollection(part).CreatePoint(triple(text)); }
function cross(a, b) { return {X: a.Y * b.Z - a.Z * b.Y, Y: a.Z * b.X - a.X * b.Z, Z: a.X * b.Y - a.Y * b.X}; }

var fill = QVOpen.Weld.WeldManager(part).CreateFillBuilder(null);
fill.GetPlacementface().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find(args[0])])]);
fill.SetExtrudeheight(Number(args[1]));
fill.SetCorner1(corner(args[2]));
fill.SetCorner2(corner(args[3]));
if (args.length > 4) {
    var up = triple(args[4]), level = up.X || up.Y ? cross({X: 0, Y: 0, Z: 1}, up) : {X: 1, Y: 0, Z: 0};
    var systems = QVOpen.CoordinateSystemCollection(part);
    fill.SetOrientation(systems.CreateCoordinateSystem(triple(args[2]), level, cross(up, level)));
}
var set;
try {
    set = fill.Commit();
} catch (e) {
    if (args.length > 4) throw e;
    throw e.message + " If " + args[0] + " is not level, give its NORMAL too, as seam show lists it";
}
fill.Destroy();
var unit = part.GetPartunits() === QVOpen.Part.Units.Inches ? " in3" : " mm3";
set.GetMembers().forEach(function (layer) {
    if (layer.GetFeatureType() === "WELD_FILL")
        print("laid " + layer.GetName() + "  " + +layer.GetUserAttribute("Weld Volume").toPrecision(6) + unit);
});
