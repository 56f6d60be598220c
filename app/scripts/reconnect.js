// Puts welds back on their plates after those were replaced:
//
//     build/seam run app/scripts/reconnect.js ASSEMBLY.prt [all] [project] -o ASSEMBLY.prt
//
// Says for each weld which faces it lies on now, and saves those about which there is no doubt. With "all" it also
// saves those with a warning: a plate has another part number than the weld names, or none, or is not quite near.
// Welds that the new plates have put out of date are built anew on the faces that are found, with all their settings.
// Weld points that lie a little off their sheets, such as a planner's, stay where they are, and so do datums; with
// "project" those that are saved go straight onto the nearest sheet, and datum pins into the holes that are named.
// The welds of a subassembly are in its own file: run it on that.
// What has no place any more is named with the command that takes it away, and those that lay what is open then.
if (args.some(function (word) { return word !== "all" && word !== "project"; }))
    throw 'reconnect.js takes nothing after the part but "all" and "project"';
QVOpen.include("shared/library.js");
QVOpen.include("shared/steps.js"); // nameMisfits
var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part), design = QVOpen.PDM.CollaborativeDesign, Sizes = QVOpen.Weld.Sizes;
var Notes = {lostPlate: 3630154, jointLostPlate: 3630200, otherNumber: 3630222, offPlates: 3630235, meetElsewhere: 3630001, plateInWeld: 3630278, noRoundHole: 3630155, leavesRest: 3630006};
function says(weld, codes) { return weld.GetDiagnostics().some(function (note) { return has(codes, note.Code); }); }
function isOutOfDate(weld) { return weld.GetDiagnostics().some(function (note) { return note.Level === 0; }); }
function isInDoubt(weld) { // rather than only shorter than its joint, which fillet.js fills
    return weld.GetDiagnostics().some(function (note) { return !has([Notes.meetElsewhere, Notes.leavesRest], note.Code); });
}
function isFillet(weld) { return Sizes.GetSize(weld.feature, "First Leg") > 0; }
function spacingOf(spot) { return round(Sizes.GetSize(spot.feature, "Largest Spacing")); } // 0: another command has made it
function isDatum(weld) { return weld.feature.HasUserAttribute("Datum Type"); }
function isWhole(weld) { return design.IsShownWhole(weld); } // a subset alone lacks the plates of others

// ---- the faces on which welds lie now -----------------------------------------------------------------------------

var features = design.GetFeatures(part), finder = manager.CreateConnectedFaceFinderBuilder(features.filter(isWhole));
var tree = finder.GetConnectionfinder(), Filter = QVOpen.Weld.ConnectionFinderBuilder.FilterTypes, isForAll = has(args, "all");
finder.SetListfeatureset(false); // weld by weld: the spots of one set may lie on different sheets now
var placed = features.filter(isWhole).map(function (weld) {
    var opening = tree.GetEdgeNodeCollector(weld, 0); // a datum pin has edges in place of its first plate
    var picked = (opening ? [opening] : []).concat(tree.GetFaces(weld)).map(function (picked) { return picked.GetObjects(); });
    return {feature: weld, name: weld.GetName(), picked: picked, isPin: !!opening,
            isMissing: picked.some(function (objects) { return !objects.length; })};
}).filter(function (weld) { return weld.picked.length; });
function save(filter, some) {
    tree.SetFilter(filter);
    tree.SaveAllTree();
    placed.forEach(function (weld) { if (weld.isMissing || !has(some, weld)) tree.ClearMarking(weld.feature); });
    finder.SaveWhatFits().forEach(function (refused) { print(refused); });
    var saved = finder.GetCommittedObjects().map(id);
    some.forEach(function (weld) { weld.isSaved = weld.isSaved || has(saved, id(weld.feature)); });
}
// Those with a note are written each time, other fillets only when their plates have changed.
function hasNote(weld) { return weld.feature.GetDiagnostics().length > 0; }
// Plates of one part have no names by which a weld could tell another one from its own, that has gone or moved away.
// A datum that was imported had none yet.
function mayTakeOthers(weld) {
    var joined = !isForAll && !design.GetComponents(part).length && says(weld.feature, [Notes.offPlates]) ? joinedPlates(weld.feature).map(id) : null;
    if (joined && !joined.length && isDatum(weld)) return false;
    return joined && gather(weld.picked, function (faces) { return faces; }).some(function (face) { return face.GetBody && !has(joined, id(face.GetBody())); });
}
placed.forEach(function (weld) { weld.isDoubtful = mayTakeOthers(weld); });
function isSure(weld) { return !weld.isDoubtful; }
function tellsOfPlates(weld) { return isFillet(weld) && !hasNote(weld); }
save(isForAll ? Filter.All : Filter.Passed, placed.filter(function (weld) { return !tellsOfPlates(weld) && isSure(weld); }));
var wasModified = part.GetIsmodified();
save(isForAll ? Filter.All : Filter.Passed, placed.filter(function (weld) { return tellsOfPlates(weld) && !weld.isSaved && isSure(weld); }));
var stale = placed.filter(function (weld) { return !weld.isSaved && !weld.isMissing && isSure(weld) && isOutOfDate(weld.feature); });
if (stale.length) save(Filter.All, stale);
placed.forEach(function (weld) { // built anew it ends at the plate that has moved into it
    if (!weld.feature.GetNotes().some(function (note) { return note.Code === Notes.plateInWeld; })) return;
    var edit = manager.CreateFilletBuilder(weld.feature);
    try {
        edit.Commit();
    } catch (e) {
        if (!e.code) throw e; // where it cannot, it keeps its note
    } finally {
        edit.Destroy();
    }
});
var haveChanged = part.GetIsmodified() && !wasModified || placed.some(function (weld) {
    return isInDoubt(weld.feature) || weld.feature.GetNotes().some(function (note) { return note.Code === Notes.meetElsewhere; });
}); // some plates
finder.Destroy();

// ---- points off their sheets --------------------------------------------------------------------------------------

function howFar(way) { return way < 0.05 / millimetresIn(part) ? "" : +way.toFixed(isInInches(part) ? 2 : 1) + " " + unitOf(part); }
function nearestFace(weld) {
    var p = Sizes.GetPlace(weld.feature, null);
    return gather(weld.picked, function (faces) { return faces; }).map(function (face) { return {face: face, way: face.GetDistance(p)}; })
        .sort(function (a, b) { return a.way - b.way; })[0];
}
function wayOff(weld) { // a trim point lies on an edge, that of a hole in the middle of it
    var p = Sizes.GetPlace(weld.feature, null), near = nearestFace(weld);
    var type = weld.feature.HasUserAttribute("Measurement Type") ? weld.feature.GetUserAttribute("Measurement Type") : "";
    if (type === "Measurement Hole" && !says(weld.feature, [Notes.offPlates])) return 0;
    if (type !== "Measurement Trim") return near.way;
    return Math.min.apply(null, near.face.GetEdges().map(function (edge) { return distance(edge.GetPointAt(edge.GetLengthTo(p)), p); }));
}
function isPoint(weld) { return weld.feature.HasUserAttribute("X_Pos") && !weld.isPin && !weld.isMissing; }
function project(weld) {
    var type = weld.feature.GetFeatureType(), from = Sizes.GetPlace(weld.feature, null), edit = null;
    if (weld.isPin) {
        edit = manager.CreateDatumPinBuilder(weld.feature);
        edit.GetBoundarycurve().ReplaceRules([QVOpen.ScRuleFactory.CreateEdgeRule(weld.picked[0])]);
        try {
            edit.MoveToCenter();
        } catch (e) {
            if (e.code !== Notes.noRoundHole) throw e; // nor a slot: it stands in the middle all the same
        }
    } else if (/LOCATOR_SURFACE$/.test(type)) {
        edit = manager.CreateDatumSurfaceBuilder(weld.feature);
        pick(edit.GetRestingface(), weld.picked[0]);
        edit.MoveMinimumDistance();
    } else if (/MARK_ELEMENT$/.test(type)) {
        edit = manager.EditSinglePointMarkFeature(weld.feature);
        edit.GetPointlist().GetContents()[0].SetPoint(
            QVOpen.PointCollection(part).CreatePointOnFace(nearestFace(weld).face, Sizes.GetPlace(weld.feature, null)));
    } else return;
    edit.Commit();
    edit.Destroy();
    weld.isSaved = true;
    weld.off = "moved " + (howFar(distance(from, Sizes.GetPlace(weld.feature, null))) || "a little");
}
placed.forEach(function (weld) {
    weld.off = isPoint(weld) ? howFar(wayOff(weld)) : "";
    var isBeside = weld.isPin ? !weld.isMissing && says(weld.feature, [Notes.offPlates]) : weld.off && (weld.isSaved || isDatum(weld));
    if (has(args, "project") && isBeside) project(weld);
});

// ---- what has become of each --------------------------------------------------------------------------------------

function howFarAway(weld) { // from a plate that it has lost, and that is still there
    var found = gather(weld.picked, function (faces) { return faces; }).map(function (face) { return id(face.GetBody ? face.GetBody() : face); });
    var lost = joinedPlates(weld.feature).filter(function (body) {
        return !has(found, id(body)) && weld.feature.GetBodies().length;
    })[0];
    var place = lost && weld.feature.HasUserAttribute("X_Pos") ? Sizes.GetPlace(weld.feature, null) : null;
    var gap = place ? Math.min.apply(null, lost.GetFaces().map(function (face) { return face.GetDistance(place); }))
                    : lost ? (found.length ? QVOpen.find(found[0]) : weld.feature.GetBodies()[0]).GetContact(lost).Gap : 0;
    return howFar(gap) ? howFar(gap) + " away from " + id(lost) : "a plate is missing";
}
var told = {};
function tell(name, line) { told[line] = (told[line] || []).concat(name); }
placed.forEach(function (weld) {
    var verdict = weld.feature.GetSuppressed() ? "suppressed" : weld.isMissing ? howFarAway(weld)
                : !weld.isSaved || isInDoubt(weld.feature) ? "left for review" : "saved";
    tell(weld.name, weld.picked.map(function (faces) { return namesOf(faces) || "?"; }).join("  ") + "  " +
                        (weld.off ? weld.off + (/moved/.test(weld.off) ? "  " : " off  ") : "") + verdict);
});
features = design.GetFeatures(part); // the commits have deleted old links
var others = features.filter(function (weld) { return /WELD_JOINT|^Surface Weld$/.test(weld.GetFeatureType()) && isWhole(weld); });
QVOpen.Weld.CustomManager.ImpactAnalysisCheckConnectedParts(others); // these follow their plates by themselves
if (isForAll) QVOpen.Weld.CustomManager.ImpactAnalysisConfirm(others.filter(function (weld) {
    return weld.GetNotes().some(function (note) { return note.Code === Notes.otherNumber; });
}));
others.forEach(function (weld) {
    tell(weld.GetName() || weld.GetCurves().map(function (curve) { return curve.GetUserAttribute("ID"); }),
         weld.GetSuppressed() ? "suppressed" : says(weld, [Notes.lostPlate, Notes.jointLostPlate]) ? "a plate is missing"
         : weld.GetDiagnostics().length ? "left for review" : "follows its plates");
});
features.filter(function (weld) { return !isWhole(weld) && weld.HasUserAttribute("ID"); }).forEach(function (weld) {
    tell(weld.GetName(), "reaches beyond this part, to a subset that is not in it: run reconnect.js on a workset that has both");
});
for (var line in told) print(QVOpen.ranges(told[line]) + "  " + line);
var notes = {};
placed.forEach(function (weld) {
    if (isInDoubt(weld.feature)) weld.feature.GetDiagnostics().forEach(function (note) { notes[note.Text] = (notes[note.Text] || []).concat(weld.name); });
});
for (var text in notes) print(QVOpen.ranges(notes[text]) + ": " + text);
others.filter(function (weld) { return /WELD_JOINT/.test(weld.GetFeatureType()); }).forEach(nameMisfits);
if (!nameOtherFiles("reconnect.js") && !Object.keys(told).length) print("the part has no welds that lie on plates");

// ---- what helps ---------------------------------------------------------------------------------------------------

function isSpot(weld) { return weld.feature.HasUserAttribute("Number of sheets welded"); }
function mostFrequent(sizes) { // of equally frequent ones the first; 0 is none
    function count(size) { return size ? sizes.filter(function (other) { return other === size; }).length : 0; }
    return sizes.reduce(function (best, size) { return count(size) > count(best) ? size : best; }, 0);
}
function refusedBySite(spots) { // which stand too near to a bend or an edge now
    if (!spots.length) return [];
    var Check = QVOpen.Weld.WeldAdvisorCheckerType, advisor = manager.CreateWeldAdvisorBuilder(), checks = [Check.MinimumEdgeDistance, Check.FacePlanarity];
    advisor.SetObjects(spots.map(function (weld) { return weld.feature; }));
    advisor.SetCheckers(checks);
    advisor.Commit();
    var names = gather(checks, function (check) { return advisor.GetFailedObjects(check).weldId; });
    advisor.Destroy();
    return spots.filter(function (weld) { return has(names, weld.name); });
}
var spots = placed.filter(function (weld) { return isSpot(weld) && !weld.isMissing; });
var lost = placed.filter(function (weld) {
    return !weld.feature.GetSuppressed() && (weld.isMissing || isOutOfDate(weld.feature) || isSpot(weld) && says(weld.feature, [Notes.offPlates]));
}).concat(refusedBySite(spots.filter(spacingOf)));
lost = lost.filter(function (weld, i) { return lost.indexOf(weld) === i; });
var leg = mostFrequent(placed.map(function (weld) { return round(Sizes.GetSize(weld.feature, "First Leg")); }));
var spacing = mostFrequent(placed.map(spacingOf));
if (lost.length)
    print("where these have lost their place for good, this takes them away:\n  " +
          QVOpen.command("delete.js", [lost.map(function (weld) { return weld.name; })]));
// A fillet that still has the form of its old plate comes first: a new one would lie beside it.
var waiting = placed.filter(function (weld) {
    return !isForAll && !weld.isSaved && !weld.isMissing && isSure(weld) && !has(lost, weld) && !weld.feature.GetSuppressed() && isFillet(weld);
}).map(function (weld) { return weld.name; });
if (leg && (haveChanged || lost.some(function (weld) { return !isSpot(weld); })))
    print(waiting.length ? "where these are the right plates for " + QVOpen.ranges(waiting) + ", this saves them:\n  " + QVOpen.command("reconnect.js", ["all"].concat(args))
                         : "this welds what is open then:\n  " + QVOpen.command("fillet.js", [leg]));
if (spacing && lost.some(isSpot)) print("this lays spots where there is room then:\n  " + QVOpen.command("spots.js", [spacing, "fill"]));
