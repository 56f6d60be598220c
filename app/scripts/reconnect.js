// Puts welds back on their plates after those were replaced:
//
//     build/seam run app/scripts/reconnect.js ASSEMBLY.prt [all] [project] -o ASSEMBLY.prt
//
// Says for each weld which faces it lies on now, and saves those about which there is no doubt. With "all" it also
// saves those with a warning: a plate has another part number than the weld names, or none, or is not quite near.
// Weld points that lie a little off their sheets, such as a planner's, stay where they are, and so do datums; with
// "project" those that are saved go straight onto the nearest sheet, and datum pins into the holes that are named. Nuts,
// studs and points that are measured go along with their sheet, its holes and its border.
// The welds of a subassembly are in its own file: run it on that.
// What has no place any more is named with the command that takes it away, and those that lay what is open then.
if (args.some(function (word) { return word !== "all" && word !== "project"; }))
    throw 'reconnect.js takes nothing after the part but "all" and "project"';
QVOpen.include("shared/spot.js");
QVOpen.include("shared/steps.js"); // nameMisfits
var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part), Verdict = QVOpen.Weld.WeldOutcome.Verdict;
var finder = manager.CreateConnectedFaceFinderBuilder(QVOpen.PDM.CollaborativeDesign.GetFeatures(part));
var welds = finder.Reconnect(has(args, "all"), has(args, "project"));
finder.Destroy();

// ---- what has become of each --------------------------------------------------------------------------------------

function names(some) { return some.map(function (one) { return one.Weld.GetDisplayedName(); }); }
function list(groups, line) { for (var text in groups) print(QVOpen.ranges(names(groups[text])) + line + text); }
function length(way) {
    var shown = +way.toFixed(isInInches(part) ? 2 : 1);
    return shown ? shown + " " + unitOf(part) : "";
}
var verdicts = {};
verdicts[Verdict.Saved] = "saved";
verdicts[Verdict.LeftForReview] = "left for review";
verdicts[Verdict.PlateMissing] = "a plate is missing";
verdicts[Verdict.FollowsItsPlates] = "follows its plates";
verdicts[Verdict.Suppressed] = "suppressed";
verdicts[Verdict.ReachesBeyondPart] = "reaches beyond this part, to a subset that is not in it: run reconnect.js on a workset that has both";
verdicts[Verdict.FileMissing] = "the file of a plate cannot be loaded: put it back first";
list(byKey(welds, function (one) {
    var words = one.Plates.map(function (plate) { return namesOf(plate.Faces) || "?"; });
    if (one.Moved) words.push("moved " + (length(one.Moved) || "a little"));
    if (length(one.Off)) words.push(length(one.Off) + " off");
    return words.concat(length(one.Away) ? length(one.Away) + " away from " + id(one.LostPlate) : verdicts[one.Verdict]).join("  ");
}), "  ");
var doubted = gather(welds, function (one) { return one.Doubts.map(function (text) { return {Weld: one.Weld, text: text}; }); });
list(byKey(doubted, function (doubt) { return doubt.text; }), ": ");
nameMisfits(welds.map(function (one) { return one.Weld; }));
var changed = gather(welds.filter(function (one) { return one.JointHasChanged; }), function (one) { return QVOpen.platesOf(one.Weld).map(id); });
nameNewSides(welds.map(function (one) { return one.Weld; }).filter(function (weld) {
    return QVOpen.platesOf(weld).every(function (plate) { return has(changed, id(plate)); });
}));
if (!nameOtherFiles("reconnect.js") && !welds.length) print("the part has no welds that lie on plates");

// ---- what helps ---------------------------------------------------------------------------------------------------

welds = welds.filter(function (one) { // the others can't be judged now
    return !has([Verdict.Suppressed, Verdict.ReachesBeyondPart, Verdict.FileMissing], one.Verdict);
});
function weldOf(one) { return one.Weld; }
function isGroove(one) { return /^GROOVE/.test(one.Weld.GetUserAttribute("Weld_Type")); }
function isSpot(one) { return one.Weld.GetFeatureType() === "WELD_POINTMARK_ELEMENT"; }
function isMeasurement(one) { return one.Weld.HasUserAttribute("Measurement Type"); }
function isOnPanel(one) { return one.Weld.GetUserAttribute("Joint_Type") === "Surface"; }
function isLayer(one) { return one.Weld.GetFeatureType() === "WELD_FILL"; }
function nameOf(one) { return one.Weld.GetName(); }
var refilled = gather(named, function (joint) { // by the commands that have been printed
    return QVOpen.Weld.Bevels.GetGrooves(jointNamed(joint).Curve).map(function (shown) { return String(shown.Weld); });
});
var byDepth = byKey(welds.filter(function (one) { return one.DueDepth && !has(refilled, String(one.Weld)); }), function (one) { return one.DueDepth; });
for (var depth in byDepth)
    print("this makes " + QVOpen.ranges(names(byDepth[depth])) + " as deep as the plates want:\n  " +
          QVOpen.command("groove.js", [names(byDepth[depth]), depth]));
function legOf(one) { return round(QVOpen.Weld.Sizes.GetLeg(one.Weld)); }
function spacingOf(one) { return round(QVOpen.Weld.Sizes.GetSize(one.Weld, "Largest Spacing")); } // 0: no spot, or one by itself
function usual(sizes) { // the most frequent one, or 0
    var groups = byKey(sizes.filter(Boolean), String);
    return +Object.keys(groups).sort(function (a, b) { return groups[b].length - groups[a].length; })[0] || 0;
}
function whatNewOnesLack(fillets) { // which are continuous shop welds with equal legs
    function traits(one) {
        var legs = ["First Leg", "Second Leg"].map(function (title) { return round(QVOpen.Weld.Sizes.GetSize(one.Weld, title)); }).filter(Boolean);
        return (legs.every(function (own) { return own === leg; }) ? [] : [legs.join(" x ")])
            .concat(one.Weld.HasUserAttribute("FIELD WELD") ? "field weld" : [])
            .concat(one.Weld.GetUserAttribute("Method") === "Skip" ? "in segments" : []).join(", ");
    }
    var others = byKey(fillets.filter(traits), traits);
    return Object.keys(others).map(function (text) {
        return "\n  " + QVOpen.ranges(names(others[text])) + " had more than these welds get: " + text;
    }).join("");
}
var lost = welds.filter(function (one) { return one.HasLostPlace; }), leg = usual(welds.map(legOf)) ||
    usual(lost.filter(isGroove).map(function (one) { return round(QVOpen.Weld.Sizes.GetSize(one.Weld, "Penetration Depth")); }));
var spots = welds.filter(function (one) { return spacingOf(one) && !one.HasLostPlace; });
if (spots.length) { // some stand too near to a bend or an edge now, or where their sheets lie apart
    var refused = nameRefused(part, ["MinimumEdgeDistance", "FacePlanarity", "StackUpGap"], spots.map(nameOf), spots.map(weldOf));
    lost = lost.concat(spots.filter(function (one) { return has(refused, nameOf(one)); }));
}
var projects = QVOpen.command("reconnect.js", args.concat("project"));
var rowOfOtherLength = 3630306;
welds.filter(function (one) { return isSpot(one) && one.Weld.GetUserAttribute("Output_type") === "Associative"; }).forEach(function (one, i, rows) {
    one.Weld.GetNotes().filter(function (note) { return note.Code === rowOfOtherLength; }).forEach(function (note) {
        function faces(other) { return other.Plates.map(function (plate) { return namesOf(plate.Faces); }); }
        var row = rows.filter(function (other) { return String(faces(other)) === String(faces(one)); });
        var builder = manager.EditSinglePointMarkFeature(one.Weld), spacing = builder.GetGuidecurveslist().GetContents()[0].GetSpacing().GetValue();
        builder.Destroy();
        print(one.Weld.GetName() + ": " + note.Text + "; this lays it anew:\n  " + QVOpen.command("delete.js", [names(row)]) + "\n  " +
              QVOpen.command("marks.js", faces(one).concat(one.Weld.GetUserAttribute("Weld_Type").replace(" ", ""), round(spacing))));
    });
});
var off = welds.filter(function (one) { return (isSpot(one) || isMeasurement(one)) && one.Verdict === Verdict.Saved && length(one.Off); });
if (off.length)
    print("saved, but not on their sheets: " + QVOpen.ranges(names(off)) + (has(args, "project") ? "" :
          "; this moves them there before a robot gets the places:\n  " + projects));
var offItsFaces = 3630235; // which it still has
var left = has(args, "project") ? [] : welds.filter(function (one) {
    return one.GoesWithItsSheet && one.Weld.GetNotes().some(function (note) { return note.Code === offItsFaces; });
});
lost = lost.filter(function (one) { return !has(left, one); });
if (left.length) print("this moves " + QVOpen.ranges(names(left)) + " along with their sheets:\n  " + projects);
if (lost.length)
    print("where these have lost their place for good, this takes them away:\n  " + QVOpen.command("delete.js", [names(lost)]));
// A fillet that still has the form of its old plate comes first: a new one would lie beside it.
var waiting = welds.filter(function (one) {
    return one.AwaitsConsent && (legOf(one) || isLayer(one) || isOnPanel(one) || isMeasurement(one)) && !has(left, one);
});
var bySheets = byKey(lost.filter(spacingOf), function (one) { return bothOf(QVOpen.platesOf(one.Weld)); });
var flanges = Object.keys(bySheets).filter(function (sheets) { return /\+/.test(sheets); }).map(function (sheets) {
    return [sheets].concat(bySheets[sheets].map(function (one) {
        var place = QVOpen.Weld.Sizes.GetPlace(one.Weld, null);
        return axes.map(function (x) { return +place[x].toFixed(isInInches(part) ? 2 : 1); }).join(",");
    }));
});
var hasChanged = welds.some(function (one) { return one.JointHasChanged; });
var Due = QVOpen.Weld.PlatePairs.Due, seams = lost.filter(function (one) { return legOf(one) || isGroove(one); }).map(weldOf);
function bothOf(plates) { return plates.map(id).sort().join("+"); }
var filleted = byKey(welds.filter(legOf), function (one) { return bothOf(QVOpen.platesOf(one.Weld)); }); // and not held by spots
function isDue(due) { return function (pair) { return pair.Corners.some(function (corner) { return corner.Due === due; }); }; }
var spacing = usual(welds.map(spacingOf)), areRowsShort = false;
if (seams.length || flanges.length) { // for a look at the plates without them
    QVOpen.Session.SetUndoMark(true, "lost");
    QVOpen.quietly(function () {
        QVOpen.Update.LogForDeletion(seams.concat(lost.filter(spacingOf).map(weldOf)));
        update();
        if (!flanges.length) return;
        var builder = layOnFlanges(part, spacing, undefined, true, flanges);
        areRowsShort = builder.AskWeldedPlaces().length > 0;
        builder.Destroy();
    });
}
var pairs = leg && (seams.length || hasChanged) ? QVOpen.Weld.PlatePairs.Find(QVOpen.Weld.Inventory.GetPlates(part), leg) : [];
var isOpen = pairs.some(isDue(Due.Fillet)), hasOpenLap = pairs.filter(function (pair) {
    return filleted[bothOf([pair.Plate, pair.Other])];
}).some(isDue(Due.Lap));
if (seams.length || flanges.length) takeBack("lost");
if (waiting.length && !has(args, "all"))
    print("where these are the right plates for " + QVOpen.ranges(names(waiting)) + ", this saves them:\n  " + QVOpen.command("reconnect.js", ["all"].concat(args)));
else if (isOpen || hasOpenLap)
    print("this welds what is open then:\n  " + QVOpen.command("fillet.js", isOpen ? [leg] : [leg, "laps"]) + whatNewOnesLack(lost.filter(legOf)));
if (areRowsShort)
    print("this lays spots where there is room then:\n  " + QVOpen.command("spots.js", inOne([[spacing, "fill"]].concat(flanges))));
