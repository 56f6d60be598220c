// Mirrors all welds of a part in a plane:  seam run mirror.js PART.prt X Y Z NX NY NZ [convert] -o PART.prt
//
// The plane goes through the point and has the normal. The copies follow their originals; with "convert" they become
// welds of their own.
var numbers = args.slice(0, 6).map(Number);
if (numbers.length < 6 || numbers.some(isNaN) || (args.length > 6 && args[6] !== "convert"))
    throw "mirror.js needs a point and a normal, and then perhaps \"convert\", such as 0 40 0 0 1 0";
function triple(i) { return {X: numbers[i], Y: numbers[i + 1], Z: numbers[i + 2]}; }

var part = QVOpen.find(""), Weld = QVOpen.Weld;
var kinds = ["FILLET_WELD", "WELD_GROOVE", "WELD_BEAD", "WELD_FILL", "WELD_PLUGSLOT", "USER_DEFINED_WELD", "WELD_MIRROR",
             "WELD_TRANSLATE"];
var welds = QVOpen.Features.FeatureCollection(part).GetContents().filter(function (f) {
    return kinds.indexOf(f.GetFeatureType()) >= 0 && f.GetBodies().length;
});
if (!welds.length) throw "The part has no weld that could be mirrored";

var mirror = Weld.WeldManager(part).CreateTransformBuilder(null);
welds.forEach(function (weld) { mirror.GetFeatures().Add(weld); });
mirror.SetMirrorplane(QVOpen.PlaneCollection(part).CreatePlane(triple(0), triple(3)));
mirror.Commit();
var copies = mirror.GetCommittedObjects();
mirror.Destroy();

if (args.length > 6) Weld.CustomManager.ConvertTransformWeld(copies);
copies.forEach(function (copy, i) {
    var own = copy.GetFeatureType() !== "WELD_MIRROR";
    print("mirrored " + welds[i].GetName() + " to " + copy.GetName() + (own ? ", a weld of its own" : ""));
});
