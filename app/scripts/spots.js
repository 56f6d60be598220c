// Spot-welds all flanges of an assembly:  seam run spots.js ASSEMBLY.prt [SPACING [THICKNESS]] [fill] -o ASSEMBLY.prt
//
// SPACING is the largest distance between neighbours; up to 4 mm more are taken where that saves a weld. Sheets thicker
// than THICKNESS, or 2 mm, are named, as their flanges may get no welds. Flanges that have welds already are left as they
// are, and places are named where they have room for more, as after some were deleted or a sheet became longer; "fill" puts
// spots there, between the old ones. Each stack of sheets gets a row of its own, and where another sheet begins, the next
// row goes on from it. Spots keep off the borders of all sheets. Those of two rows that meet may lie close together, and
// are named, as are all that advisor.js will find too close.
var fills = args[args.length - 1] === "fill", sizes = fills ? args.slice(0, -1) : args;
if (sizes.length > 2 || sizes.some(isNaN))
    throw "spots.js takes nothing after the part but a spacing, a thickness and, in the end, the word fill";
var part = QVOpen.find("");
if (!part.GetComponents().length)
    throw "spots.js joins the components of an assembly, and this part has none: assemble.js makes one of parts, and marks.js joins two faces of one part";

var spots = QVOpen.Weld.WeldManager(part).CreateAutoPointBuilder(null);
spots.GetComponentsToJoin().Set(part.GetComponents());
if (sizes.length) spots.SetMaximumSpacingBetweenPoints(Number(sizes[0]));
if (sizes.length > 1) spots.SetMaximumSingleThickness(Number(sizes[1]));
var thickness = spots.GetMaximumSingleThickness();
var widest = spots.GetMaximumSpacingBetweenPoints() + spots.GetUniformSpacingTolerance();
var least = Math.min(spots.GetMinimumSpacingBetweenPoints(), widest / 2);
var earlier = QVOpen.PDM.CollaborativeDesign.GetFeatures(part).filter(function (weld) {
    return weld.HasUserAttribute("Number of sheets welded");
});

function partsOf(weld) {
    var parts = [];
    for (var i = 1; i <= weld.GetUserAttribute("Number of sheets welded"); i++)
        parts.push(weld.GetUserAttribute("Connected Part " + i) || "?");
    var down = parts.join(" + "), up = parts.reverse().join(" + "); // one stack may be seen from both sides
    return down < up ? down : up;
}
function placeOf(weld) { return ["X", "Y", "Z"].map(function (x) { return weld.GetUserAttribute(x + "_Pos"); }); }
function axisOf(weld) { return ["i", "j", "k"].map(function (x) { return weld.GetUserAttribute("Weld_" + x + "_value"); }); }
function dot(u, v) { return u[0] * v[0] + u[1] * v[1] + u[2] * v[2]; }
function byFlange(welds, tell) {
    var flanges = {};
    welds.forEach(function (weld) {
        var parts = partsOf(weld);
        (flanges[parts] = flanges[parts] || []).push(tell(weld));
    });
    return flanges;
}

var Types = QVOpen.Weld.AutoPointBuilder.Types, room = {};
if (fills) spots.SetType(Types.Move); // and as nothing is to be moved, the old ones stay
spots.Commit();
var welds = spots.GetCommittedObjects();
if (!fills && earlier.length) { // what "fill" would do
    QVOpen.Session.SetUndoMark(true, "room");
    spots.SetType(Types.Move);
    spots.Commit();
    room = byFlange(spots.GetCommittedObjects().filter(function (weld) { return welds.indexOf(weld) < 0; }), function (weld) {
        return placeOf(weld).map(function (x) { return +x.toFixed(3); }).join(" ");
    });
    QVOpen.Session.UndoToMark("room");
}
spots.Destroy();

var flanges = byFlange(welds, function (weld) { return weld.GetName(); });
for (var parts in flanges) print(parts + ", " + flanges[parts].length + ": " + QVOpen.ranges(flanges[parts]));
for (var parts in room)
    print(parts + " has spots, and room for " + room[parts].length + " more, at " + room[parts].slice(0, 4).join(" and ") +
          (room[parts].length > 4 ? " and so on" : ""));
if (Object.keys(room).length) print("  they get them with:  " + QVOpen.command("spots.js", sizes.concat("fill").join(" ")));

QVOpen.include("shared/limits.js");
var unit = part.GetPartunits() === QVOpen.Part.Units.Inches ? " in" : " mm", close = [];
var gaps = beyondLimit(QVOpen.Weld.WeldAdvisorCheckerType.StackUpGap, welds), loose = Object.keys(gaps);
if (loose.length) {
    var most = Math.max.apply(null, loose.map(function (id) { return gaps[id][0]; }));
    print("sheets lie up to " + +most.toPrecision(3) + unit + " apart at " + QVOpen.ranges(loose) +
          ": press them together for welding, or delete.js takes these spots away");
}
var places = welds.concat(earlier).map(function (weld) {
    return {name: weld.GetName(), isNew: welds.indexOf(weld) >= 0, at: placeOf(weld), axis: axisOf(weld)};
}).sort(function (a, b) { return a.at[0] - b.at[0]; });
var named = {};
places.forEach(function (a, i) {
    for (var b; (b = places[++i]) && b.at[0] - a.at[0] < least;) {
        var way = b.at.map(function (x, k) { return x - a.at[k]; }), apart = Math.sqrt(dot(way, way));
        var isRoundCorner = Math.abs(dot(a.axis, b.axis)) < Math.SQRT1_2; // each holds a flange of its own
        if (apart < 0.999 * least && !isRoundCorner && (a.isNew || b.isNew)) {
            close.push(a.name + " and " + b.name + " (" + +apart.toPrecision(3) + ")");
            named[a.name] = named[b.name] = true;
        }
    }
});
if (close.length) {
    print("less than " + +least.toPrecision(6) + unit + " apart, so that delete.js may take one of them away: " + close.join(", "));
    print("  take the one that joins fewer sheets; if it is the last one of its flange, spots.js puts it back");
}
var narrow = beyondLimit(QVOpen.Weld.WeldAdvisorCheckerType.MinimumPointDistance, welds.length ? welds.concat(earlier) : []);
var refused = welds.filter(function (weld) { return narrow[weld.GetUserAttribute("ID")] && !named[weld.GetName()]; });
if (refused.length) {
    var ids = refused.map(function (weld) { return weld.GetUserAttribute("ID"); }), limit = narrow[ids[0]][1];
    var nearest = Math.min.apply(null, ids.map(function (id) { return narrow[id][0]; }));
    print("less than " + limit + unit + " from another one, which advisor.js refuses: " + QVOpen.ranges(ids) + " (from " + nearest + ")");
    print("  leave them if the site allows that, and say so in Weld_Advisor_ResSpotMinimumSpacing" +
          (unit === " in" ? "_EU" : "_MU") + ", in the file that --defaults names");
}
if (!welds.length && !Object.keys(room).length) {
    print("no new welds: no flanges of sheets up to " + +thickness.toPrecision(6) + unit + " lie on each other and can be welded, or all have some already");
}
