// Spreads a layer of adhesive on a face:
//
//     build/seam run app/scripts/fill.js PART.prt FACE HEIGHT CORNER1 CORNER2 [NORMAL] -o PART.prt
//
// The corners of the layer lie opposite each other on the face, and its sides follow the straight edges of the face, or of
// a round one the nearest axis of the part. It grows square to the face, or along a normal of your own.
var points = QVOpen.points(args.slice(2));
if (points.length < 2 || points.length > 3)
    throw "fill.js needs a face, the height of the layer and two corners, such as O2/F.6 2 10,10,10 140,70,10";

QVOpen.include("shared/library.js");
var part = QVOpen.find(""), fill = QVOpen.Weld.WeldManager(part).CreateFillBuilder(null);
var face = facesNamed(args[0])[0], corners = QVOpen.PointCollection(part);
fill.GetPlacementface().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([face])]);
fill.SetExtrudeheight(QVOpen.length(args[1], "the height"));
fill.SetCorner1(corners.CreatePointOnFace(face, points[0]));
fill.SetCorner2(corners.CreatePointOnFace(face, points[1]));
if (points[2]) fill.RiseAlong(points[2]);
else fill.RiseFromFace();

var set = fill.Commit();
fill.Destroy();
set.GetMembers().forEach(function (layer) {
    if (layer.GetFeatureType() !== "WELD_FILL") return;
    print("laid " + layer.GetName() + "  " + round(QVOpen.Weld.Sizes.GetSize(layer, "Weld Volume")) + " " + unitOf(part) + "3");
});
