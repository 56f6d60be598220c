// Finds the welding joints between all plates:
//
//     build/seam run app/scripts/joints.js PART.prt [GAP] -o PART.prt
//
// GAP is how far apart two plates may be. Every wall of a tube or profile that touches a plate gets a joint, and a solid
// bar one all round. A plate that lies on another one gets a single one, along its longest edge, though it may be welded
// all round; a sleeve gets one at each end. Over an opening that is wider than the plate is thick a joint ends, and another
// one begins behind it. Once faces of a member have the attribute MOLD_FACE = YES (attribute.js writes it), its joints run
// along these faces only. Plates that meet edge to edge in one plane, or are rolled and go on from each other, get a butt
// joint: along marked faces, else where their larger sides are flush. Tubes in line get one round their outside, and beams
// one along each wall; where such members are mitred they get corners. A round bar touches what it lies on along a line,
// where it has no edge that a joint could follow: it is named, with the faces that groove.js welds. Joints that the part
// has already are not made again, and the bodies of its welds, datums and measurements are no plates. The edges of screws
// and nuts that are marked get none: attribute.js PART.prt O11-O70 SAW_TYPE_ALIAS StandardPart
var gap = args.length ? QVOpen.length(args[0], "the gap", 0) : 0;
QVOpen.include("shared/library.js");
QVOpen.include("shared/titles.js");
var part = QVOpen.find("");
var bodies = QVOpen.Weld.Inventory.GetPlates(part);

var builder = QVOpen.Weld.WeldManager(part).CreateJointBuilder(null);
builder.GetShipcomponent().Set(bodies);
builder.SetDuplicatecheck(true);
if (args.length > 0) builder.SetMaximumfacegap(gap);

var usualLeg = 3 / millimetresIn(part), noneTouch = null;
try {
    builder.ShowJoints();
} catch (e) {
    if (e.code !== 3630146) throw e;
    noneTouch = e;
}
var hanging = builder.AskHangingPlates();
if (builder.GetNewlyCreatedJoints().curves.length) builder.Commit();
else if (!noneTouch) print("no new joints");
builder.GetCommittedObjects().forEach(function (joint) {
    var plates = plateTitlesOn(joint).map(function (title) { return joint.GetUserAttribute(title); });
    if (plates.length < 2 || plates[0] === plates[1]) plates = QVOpen.platesOf(joint).map(id);
    print([joint.GetUserAttribute("Joint_Type"), joint.GetUserAttribute("ID"),
           Math.round(joint.GetCurves()[0].GetLength() * 1000) / 1000 + " " + unitOf(part), plates.join(", ")].join("  "));
});
if (hanging.length)
    print("no joint runs over the roundings of another tube, as below walls of " + hanging.map(id).join(", ") + "; fillet.js names what closes these");

var Meeting = QVOpen.Weld.PlatePairs.Meeting;
var joined = QVOpen.Weld.Inventory.GetWelds(part).filter(function (shown) { return isJointWeld(shown.Weld); })
                   .map(function (shown) { return QVOpen.platesOf(shown.Weld, shown.Component).map(id); });
var pairs = QVOpen.Weld.PlatePairs.FindWithoutJoint(bodies, Math.max(gap, usualLeg));
nameScrews(pairs);
var open = pairs.filter(function (pair) {
    return !pair.IsJoined && !joined.some(function (plates) { return has(plates, id(pair.Plate)) && has(plates, id(pair.Other)); });
});
// Those up to a millimetre apart are told, as with tubes that are slotted for a plate; where no two plates touch, at least the nearest.
open.forEach(function (pair) {
    builder.GetShipcomponent().Set([pair.Plate, pair.Other]);
    pair.AreCrossing = builder.DoBodiesCross();
    var nearest = pair.AreCrossing ? 0 : builder.AskNearestGap(usualLeg);
    pair.Apart = nearest > builder.GetMaximumfacegap() ? Math.ceil(nearest * 1000 - 0.01) / 1000 : 0;
});
function names(pairs) { return pairs.map(function (pair) { return id(pair.Plate) + " and " + id(pair.Other); }).join(", "); }
var crossing = open.filter(function (pair) { return pair.AreCrossing; });
if (crossing.length) print(names(crossing) + " run into each other and get no joint; cut or move one of them");
var apart = open.filter(function (pair) { return pair.Apart > 0; }).sort(function (a, b) { return a.Apart - b.Apart; });
apart = apart.filter(function (pair) { return pair.Apart <= 1 / millimetresIn(part) || (noneTouch && pair.Apart === apart[0].Apart); });
if (apart.length) {
    var farthest = apart[apart.length - 1].Apart;
    var told = names(apart) + " lie up to " + farthest +
               " " + unitOf(part) + " apart and get no joint; this joins them:\n  " + QVOpen.command("joints.js", [farthest]);
    if (noneTouch) throw told;
    print(told);
}
if (noneTouch) throw noneTouch;
[[Meeting.Bevelled, "lie in line between bevels or broken edges"], [Meeting.AlongLine, "touch along a line"]].forEach(function (told) {
    var pairs = open.filter(function (pair) { return pair.Meeting === told[0]; });
    pairs.forEach(function (pair) {
        if (pair.Corners.length) print(id(pair.Plate) + " and " + id(pair.Other) + " " + told[1] + " and get no joint; fillet.js welds them");
    });
    nameGrooves(pairs.filter(function (pair) { return !pair.Corners.length; }), told[1] + " and get no joint; this welds them");
});
builder.Destroy();
