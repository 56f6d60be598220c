// Spreads a layer of adhesive on a face:
//
//     build/seam run app/scripts/fill.js PART.prt FACE HEIGHT CORNER1 CORNER2 [NORMAL] -o PART.prt
//
// The corners of the layer lie opposite each other on the face. It grows along Z, or along the normal that "seam show
// PART.prt" lists for the face.
var points = QVOpen.points(args.slice(2)), corner = points[0], up = points[2];
if (points.length < 2 || points.length > 3)
    throw "fill.js needs a face, the height of the layer and two corners, such as O2/F.6 2 10,10,10 140,70,10";
var height = QVOpen.length(args[1], "the height");

var part = QVOpen.find("");
QVOpen.include("shared/library.js");
function point(p) { return QVOpen.PointCollection(part).CreatePoint(p); }

var face = QVOpen.find(args[0]), fill = QVOpen.Weld.WeldManager(part).CreateFillBuilder(null);
fill.GetPlacementface().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([face])]);
fill.SetExtrudeheight(height);
fill.SetCorner1(point(corner));
fill.SetCorner2(point(points[1]));
if (up) {
    var level = up.X || up.Y ? cross({X: 0, Y: 0, Z: 1}, up) : {X: 1, Y: 0, Z: 0};
    var systems = QVOpen.CoordinateSystemCollection(part);
    fill.SetOrientation(systems.CreateCoordinateSystem(corner, level, cross(up, level)));
}
var set;
try {
    set = fill.Commit();
} catch (e) {
    if ([3630106, 3630108, 3630109].indexOf(e.code) < 0) throw e; // nothing of the face lies within the corners, or across Z
    var normal = face.GetMiddle().Normal, along = up || {X: 0, Y: 0, Z: 1};
    if (Math.abs(dot(normal, along)) < 0.999 * Math.sqrt(dot(along, along)))
        throw args[0] + " does not lie across " + (up ? args[args.length - 1] : "Z") + ": give its NORMAL too, as seam show lists it";
    throw "no layer of " + args[0] + " lies between " + args[2] + " and " + args[3] +
          ": take opposite corners, which do not lie beside the face or in one line with its sides";
}
fill.Destroy();
set.GetMembers().forEach(function (layer) {
    if (layer.GetFeatureType() !== "WELD_FILL") return;
    print("laid " + layer.GetName() + "  " + round(QVOpen.Weld.Sizes.GetSize(layer, "Weld Volume")) + " " + unitOf(part) + "3");
});
