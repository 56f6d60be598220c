// Spot-welds all flanges of an assembly:
//
//     build/seam run app/scripts/spots.js ASSEMBLY.prt [SPACING [THICKNESS]] [fill] -o ASSEMBLY.prt
//
// SPACING is the largest distance between neighbours; up to 4 mm more are taken where that saves the last weld of a row.
// Spots keep the distances by which advisor.js checks, from each other, from edges and from bends, also where SPACING is
// smaller: those of the site, which --defaults may name. A flange that is too narrow for them gets none and is named, and so
// is each gap that had to become wider than SPACING.
//
// Sheets thicker than THICKNESS, or 2 mm, are named, as their flanges may get no welds. Flanges that have welds already are
// left as they are, and places are named where they have room for more, as after some were deleted or a sheet became longer;
// "fill" puts spots there, between the old ones. Old spots are named where a sheet has come that they do not join. Each
// stack of sheets gets a row of its own, and where another sheet begins, the next row goes on from it. Spots keep off the
// borders of all sheets, and off those of other rows: of two rows side by side, or round a corner, one stands between the
// spots of the other. What has no room for that is named, and so is each flange that stays without spots. Spots deep in a
// closed hollow are laid and named: they are welded before the sheet that closes it is put on; where two sheets close each
// other's spots in, it tells which are lost with either of them last. Each spot tells SPACING as its "Largest Spacing", by
// which reconnect.js lays it anew.
var fills = args[args.length - 1] === "fill", sizes = fills ? args.slice(0, -1) : args;
if (sizes.length > 2 || sizes.some(function (size) { return !/^[.\d]/.test(size); }))
    throw "spots.js takes nothing after the part but a spacing, a thickness and, in the end, the word fill";
var part = QVOpen.find("");
if (!part.GetComponents().length)
    throw "spots.js joins the components of an assembly, and this part has none: assemble.js makes one of parts, and marks.js joins two faces of one part";

QVOpen.include("shared/spot.js");
var spacing = sizes[0] && QVOpen.length(sizes[0], "the spacing"), thickness = sizes[1] && QVOpen.length(sizes[1], "the thickness");
var earlier = QVOpen.PDM.CollaborativeDesign.GetFeatures(part).filter(function (weld) {
    return weld.HasUserAttribute("Number of sheets welded");
});

var builder = QVOpen.Weld.WeldManager(part).CreateAutoPointBuilder(null);
builder.GetComponentsToJoin().Set(part.GetComponents());
if (spacing !== undefined) builder.SetMaximumSpacingBetweenPoints(spacing);
if (thickness !== undefined) builder.SetMaximumSingleThickness(thickness);
builder.SetMinimumSpacingBetweenPoints(-1); // as the site has it
if (fills) builder.SetType(QVOpen.Weld.AutoPointBuilder.Types.Move); // and as nothing is to be moved, the old ones stay
builder.Commit();
var welds = builder.GetCommittedObjects(), room = fills || !earlier.length ? [] : builder.AskFreePlaces();
builder.Destroy();

var own = QVOpen.Weld.Inventory.GetPlates(part).map(String).filter(function (name) { return name.indexOf("/") < 0; });
if (own.length) print("left " + QVOpen.ranges(own) + ": in the assembly itself, where spots.js joins components; marks.js joins its faces");
var flanges = byKey(welds, function (weld) { return sheetsOfSpot(weld).join(" + "); });
for (var parts in flanges)
    print(parts + ", " + flanges[parts].length + ": " + QVOpen.ranges(flanges[parts].map(function (weld) { return weld.GetName(); })));
room = byKey(room, function (place) { return place.Sheets.split(" + ").sort().join(" + "); });
for (var parts in room)
    print(parts + " has spots, and room for " + room[parts].length + " more, at " + room[parts].slice(0, 4).map(function (place) {
        return axes.map(function (x) { return +place.Point[x].toFixed(3); }).join(" ");
    }).join(" and ") + (room[parts].length > 4 ? " and so on" : ""));
if (Object.keys(room).length) print("  they get them with:  " + QVOpen.command("spots.js", sizes.concat("fill")));

var Check = QVOpen.Weld.WeldAdvisorCheckerType;
function idOf(weld) { return weld.GetUserAttribute("ID"); }
function findings(checks, spots) { // of the advisor, for each of these
    if (!welds.length) return checks.map(function () { return []; });
    var advisor = QVOpen.Weld.WeldManager(part).CreateWeldAdvisorBuilder();
    advisor.SetObjects(spots);
    advisor.SetCheckers(checks);
    advisor.Commit();
    var found = checks.map(function (check) { return advisor.AskFindings(check); });
    advisor.Destroy();
    return found;
}
function namesIn(findings) {
    return welds.map(idOf).filter(function (id) { return findings.some(function (found) { return found.ID === id; }); });
}

var beyond = findings([Check.StackUpGap, Check.MinimumEdgeDistance, Check.FacePlanarity, Check.FaceParallelism], welds);
if (beyond[0].length)
    print("sheets lie up to " + +Math.max.apply(null, beyond[0].map(function (gap) { return gap.Value; })).toPrecision(3) + " " + unitOf(part) +
          " apart or in each other at " + QVOpen.ranges(namesIn(beyond[0])) + ": let them touch, or advisor.js refuses these spots");
var bent = namesIn(beyond[1].concat(beyond[2], beyond[3]));
if (bent.length)
    print("sheets bend, lean or end beside " + QVOpen.ranges(bent) + ": make them flat there, or advisor.js refuses these spots");

// Round a corner two that are close to each other hold a flange each; else one of them is enough.
var byId = {}, added = welds.map(idOf);
welds.concat(earlier).forEach(function (spot) { byId[idOf(spot)] = spot; });
function isRound(found) {
    return Math.abs(dot(axisOfSpot(byId[found.ID]), axisOfSpot(byId[found.OtherID]))) < Math.SQRT1_2;
}
function nameClose(found, what, advice) {
    var close = byKey(found, function (one) { return one.Cause; });
    for (var cause in close) print(cause + what + ": " + idsAndValues(close[cause]) + "\n  " + advice);
}
var settings = ["Weld_Advisor_ResSpotMinimumSpacing" + (isInInches(part) ? "_EU" : "_MU") + " in the file that --defaults names",
                "the spacing for these sheets in the table that Weld_Advisor_ResSpotTblSpacingPerPanelCombination names"];
findings([Check.MinimumPointDistance, Check.SpacingPerPanelCombination], welds.concat(earlier)).forEach(function (found, i) {
    var close = found.filter(function (one) {
        return one.OtherID && one.Value <= 0.999 * one.Limit && (has(added, one.ID) || has(added, one.OtherID));
    });
    nameClose(close.filter(isRound), " from another one, which advisor.js refuses",
              "leave them if the site allows that, and lower " + settings[i]);
    nameClose(close.filter(function (one) { return !isRound(one); }), " apart, so that delete.js may take one of them away",
              "take the one that joins fewer sheets; spots.js lays none there again");
});
if (!welds.length && !Object.keys(room).length) print("no new welds");
