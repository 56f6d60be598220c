// Spot-welds all flanges of an assembly:  seam run spots.js ASSEMBLY.prt [SPACING [THICKNESS]] -o ASSEMBLY.prt
//
// SPACING is the largest distance between neighbours; up to 4 mm more are taken where that saves a weld. Sheets thicker than
// THICKNESS, or 2 mm, are passed over. Flanges that have their welds already are left as they are.
if (args.length > 2) throw "spots.js takes nothing after the part but a spacing and a thickness";
var part = QVOpen.find("");
if (!part.GetComponents().length)
    throw "spots.js joins the components of an assembly, and this part has none: marks.js joins two faces of one part";

var spots = QVOpen.Weld.WeldManager(part).CreateAutoPointBuilder(null);
spots.GetComponentsToJoin().Set(part.GetComponents());
if (args.length) spots.SetMaximumSpacingBetweenPoints(Number(args[0]));
if (args.length > 1) spots.SetMaximumSingleThickness(Number(args[1]));
var thickness = spots.GetMaximumSingleThickness();
spots.Commit();
var welds = spots.GetCommittedObjects();
spots.Destroy();

function partsOf(weld) {
    var parts = [];
    for (var i = 1; i <= weld.GetUserAttribute("Number of sheets welded"); i++)
        parts.push(weld.GetUserAttribute("Connected Part " + i) || "?");
    return parts.join(" + ");
}
var flanges = {};
welds.forEach(function (weld) {
    var parts = partsOf(weld);
    (flanges[parts] = flanges[parts] || []).push(weld.GetName());
});
for (var parts in flanges) print(parts + ", " + flanges[parts].length + ": " + QVOpen.ranges(flanges[parts]));
if (!welds.length) {
    var unit = part.GetPartunits() === QVOpen.Part.Units.Inches ? " in" : " mm";
    print("no new welds: no flanges of sheets up to " + +thickness.toPrecision(6) + unit + " lie on each other, or all have theirs");
}
