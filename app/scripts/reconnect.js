// Puts welds back on their plates after those were replaced:
//
//     build/seam run app/scripts/reconnect.js ASSEMBLY.prt [all] [project] -o ASSEMBLY.prt
//
// Says for each weld which faces it lies on now, and saves those about which there is no doubt. With "all" it also
// saves those with a warning: a plate has another part number than the weld names, or none, or is not quite near.
// Weld points that lie a little off their sheets, such as a planner's, stay where they are, and so do datums; with
// "project" those that are saved go straight onto the nearest sheet, and datum pins into the holes that are named.
// The welds of a subassembly are in its own file: run it on that.
// Fillets that a plate stands in now, such as a new gusset, are named with the commands that make them anew.
if (args.some(function (word) { return word !== "all" && word !== "project"; }))
    throw 'reconnect.js takes nothing after the part but "all" and "project"';

QVOpen.include("shared/geometry.js");
QVOpen.include("shared/objects.js");
var part = QVOpen.find(""), design = QVOpen.PDM.CollaborativeDesign;
function isWhole(feature) { return design.IsShownWhole(feature); } // a subset alone lacks the plates of others
var features = design.GetFeatures(part).filter(isWhole);
function finderFor(features) {
    var builder = QVOpen.Weld.WeldManager(part).CreateConnectedFaceFinderBuilder(features);
    builder.SetListfeatureset(false); // weld by weld: the spots of one set may lie on different sheets now
    return builder;
}
var builder = finderFor(features), tree = builder.GetConnectionfinder();

QVOpen.include("reconnect/off_place.js");
var placed = features.map(function (feature) {
    var opening = tree.GetEdgeNodeCollector(feature, 0); // a datum pin has edges in place of its first plate
    var picked = (opening ? [opening] : []).concat(tree.GetFaces(feature)).map(function (picked) { return picked.GetObjects(); });
    return {
        feature: feature, name: feature.GetName(), picked: picked, plates: picked.map(namesOf),
        opening: opening, nearest: opening ? {way: 0} : nearestPlate(feature),
        lengthBefore: feature.GetUserAttribute("Segment Length")
    };
}).filter(function (weld) { return weld.plates.length; });

// Plates of one part have no names by which a weld could tell another one from its own, that has gone or moved away.
function joinsOthers(weld) {
    var joined = says(weld.feature, [3630235]) && QVOpen.platesOf(weld.feature).map(id);
    return joined && weld.picked.some(function (faces) {
        return faces.some(function (face) { return face.GetBody && !has(joined, id(face.GetBody())); });
    });
}
// Gives those that were saved. A weld that cannot be saved keeps no other from it.
var filters = QVOpen.Weld.ConnectionFinderBuilder.FilterTypes;
function saveAll(builder, filter, others) { // but those
    var tree = builder.GetConnectionfinder(), refused = [];
    function commit() {
        try {
            builder.Commit();
            return true;
        } catch (e) {
            if (filter === wanted) print(e.message.replace(/; nothing was saved\. Commit again.*/, "")); // which the next round does
            if (/Commit again/.test(e.message)) return false; // they cannot be built, and are no longer marked
            var weld = placed.filter(function (weld) { // its faces are no plates: their part holds welds, for example
                return !has(refused, weld) && e.message.indexOf('"' + weld.name + '"') >= 0;
            })[0];
            if (!weld) throw e;
            refused.push(weld);
            tree.ClearMarking(weld.feature);
            return false;
        }
    }
    tree.SetFilter(filter);
    tree.SaveAllTree();
    others.forEach(function (weld) { tree.ClearMarking(weld.feature); });
    while (!commit()) {}
    return builder.GetCommittedObjects();
}
var wanted = args.indexOf("all") >= 0 ? filters.All : filters.Passed, saved = {};
saveAll(builder, wanted, wanted === filters.All || design.GetComponents(part).length ? [] : placed.filter(joinsOthers)).forEach(function (weld) {
    saved[id(weld)] = true;
});
// Saved or not, the part says of some that they do not lie as they did.
function says(feature, codes) {
    return feature.GetDiagnostics().some(function (note) { return codes.indexOf(note.Code) >= 0; });
}
function isInDoubt(feature) { return says(feature, [3630154, 3630235, 3630269, 3630272, 3630273, 3630274, 3630275, 3630276, 3630283]); }
QVOpen.include("reconnect/seams.js");
var keptByAll = savedByAll(builder);
builder.Destroy();
// A fillet follows one line, and a plate that now reaches over a border may leave two. Null: another weld has the second.
function otherLine(feature) {
    var note = feature.GetDiagnostics().filter(function (note) { return note.Code === 3630001; })[0];
    var numbers = note && /at (\S+) (\S+) (\S+)$/.exec(note.Text);
    var place = numbers && {X: Number(numbers[1]), Y: Number(numbers[2]), Z: Number(numbers[3])};
    return place && !features.some(function (other) {
        return other.GetBodies().some(function (body) {
            return QVOpen.isWeld(body) && body.GetFaces().some(function (face) { return face.GetDistance(place) < 0.01; });
        });
    }) ? numbers.slice(1).join(",") : null;
}
function isShort(weld) { return weld.otherLine || says(weld.feature, [3630006]); }
function isSpot(weld) { return weld.feature.HasUserAttribute("Number of sheets welded"); }
if (args.indexOf("project") >= 0)
    placed.filter(function (weld) { return isOffSheet(weld) || findsItsHole(weld); }).forEach(project);

QVOpen.include("reconnect/lost_plate.js");
QVOpen.include("reconnect/new_plates.js");
QVOpen.include("shared/limits.js");
var gaps = beyondLimit(QVOpen.Weld.WeldAdvisorCheckerType.StackUpGap, placed.filter(function (weld) {
    return isSpot(weld) && !has(weld.plates, "");
}).map(function (weld) { return weld.feature; }));
var told = {}; // the names of all for which one line is true
function tell(name, line) { told[line] = (told[line] || []).concat(name); }
placed.forEach(function (weld) {
    weld.otherLine = otherLine(weld.feature);
    var lost = weld.plates.indexOf("") >= 0 && lostPlate(weld);
    var verdict = weld.feature.GetSuppressed()    ? "suppressed"
                : weld.plates.indexOf("") >= 0    ? lost || "a plate is missing" // also where the other marks of a row are saved
                : !saved[id(weld.feature)] || isInDoubt(weld.feature) ? "left for review"
                : isShort(weld)                   ? "along a part of the joint  saved"
                                                  : "saved";
    var way = lost ? "" : howFar(weld.nearest.way), gap = gaps[weld.feature.GetUserAttribute("ID")], isLeft = verdict === "left for review";
    weld.hangsInGap = isLeft && gap; // no other place helps as long as the sheets lie apart
    weld.isAway = lost || isLeft && !gap && isSpot(weld) && says(weld.feature, [3630235]);
    weld.isLeft = isLeft;
    weld.isSavedByAll = isLeft && !gap && !saved[id(weld.feature)] && wanted !== filters.All &&
                        (keptByAll[id(weld.feature)] || !isSeam(weld) || !isOutOfDate(weld.feature));
    tell(weld.name, weld.plates.map(function (faces) { return faces || "?"; }).join("  ") + "  " +
                        (weld.moved ? "moved " + weld.moved + "  " : way && way + " off  ") +
                        (gap ? "sheets " + howFar(gap[0]) + " apart  " : "") + verdict);
});

QVOpen.include("reconnect/spacing.js");
QVOpen.include("reconnect/anew.js");
var anew = spotsToLayAnew(), seams = seamsToLayAnew();
// Joints and surface welds have no place in the tree: they follow their plates by themselves, and cannot take others.
var others = design.GetFeatures(part).filter(function (feature) { // the commit has deleted old links
    return /WELD_JOINT|^Surface Weld$/.test(feature.GetFeatureType()) && isWhole(feature);
});
QVOpen.Weld.CustomManager.ImpactAnalysisCheckConnectedParts(others);
function namesOldNumbers(feature) { return feature.GetNotes().some(function (note) { return note.Code === 3630222; }); }
if (wanted === filters.All) QVOpen.Weld.CustomManager.ImpactAnalysisConfirm(others.filter(namesOldNumbers));
var areToBeMadeAnew = false, renumbered = others.filter(namesOldNumbers);
others.forEach(function (feature) {
    var notes = feature.GetDiagnostics().map(function (note) { return note.Code; });
    var hasLostPlate = notes.indexOf(3630154) >= 0 || notes.indexOf(3630200) >= 0;
    areToBeMadeAnew = areToBeMadeAnew || hasLostPlate || notes.indexOf(3630131) >= 0;
    var verdict = feature.GetSuppressed() ? "suppressed"
                : hasLostPlate            ? "a plate is missing"
                : notes.length || has(renumbered, feature) ? "left for review"
                                          : "follows its plates";
    tell(feature.GetName() || feature.GetCurves().map(function (curve) { return curve.GetUserAttribute("ID"); }), verdict); // a split joint
});
var beyond = design.GetFeatures(part).filter(function (feature) {
    return feature.HasUserAttribute("ID") && !isWhole(feature);
});
beyond.forEach(function (feature) { tell(feature.GetName(), "reaches beyond this part, to a subset that is not in it: run reconnect.js on a workset that has both"); });
function namesWhere(test, others) {
    return QVOpen.ranges(placed.filter(test).map(function (weld) { return weld.name; }).concat(others || []));
}
var isBare = false, isInReview = false;
for (var line in told) {
    print(QVOpen.ranges(told[line]) + "  " + line);
    isBare = isBare || / a plate is missing$/.test(line); // behind the names of the faces that are left
    isInReview = isInReview || /left for review$/.test(line);
}
function isSavedByAll(weld) { return weld.isSavedByAll && !has(anew.spots, weld) && !has(seams, weld); }
var namesForAll = namesWhere(isSavedByAll, renumbered.map(function (feature) { return feature.GetName(); })), isForAll = placed.every(function (weld) { return !weld.isLeft || isSavedByAll(weld); });
if (isInReview)
    print('left for review: a warning, or a note in "seam show", tells why' +
          (namesForAll ? "; where the faces are right, reconnect.js saves " + (isForAll ? "them" : namesForAll) + ' with "all"' : ""));
function namesAway(test) { return namesWhere(function (weld) { return weld.isAway && test(weld); }); }
var spotsAway = namesAway(isLaidBySpots), pointsAway = namesAway(function (weld) { return isPoint(weld) && !isLaidBySpots(weld); });
var seamsAway = namesAway(function (weld) { return !isPoint(weld) && !seams.length; }); // else they go with those
if (spotsAway || pointsAway) {
    print("welds away from a plate of theirs do not hold it:");
    print("  if it does not belong where it lies now, put it back and run reconnect.js again");
}
if (pointsAway) {
    print("  if it does, marks.js or measure.js makes new ones after");
    print("    " + QVOpen.command("delete.js", pointsAway));
}
if (seamsAway) {
    print("a plate ends before it reaches these welds: lengthen it, or put it back, and run reconnect.js again; or delete them:");
    print("  " + QVOpen.command("delete.js", seamsAway));
}
nameSpotsToLayAnew();
nameSpotsTooClose();
if (isBare) {
    print("a plate is missing where none is found below the weld or within " + (isMetric ? "20 mm:" : "0.8 in:"));
    print("  if both plates were changed, put one back, run reconnect.js, and change it again");
    print("  if it is gone, delete.js takes the weld away");
}
var linesLeft = placed.filter(function (weld) { return weld.otherLine && !has(seams, weld); });
linesLeft.forEach(function (weld) {
    var fillet = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(weld.feature); // knows all faces that were picked
    var sides = [fillet.GetFaceset1(), fillet.GetFaceset2()].map(function (side) { return side.GetObjects().map(id).join("+"); });
    fillet.Destroy();
    print("the plates of " + weld.name + " also meet elsewhere. This welds them there, too:");
    print("  " + QVOpen.command("fillet.js", sides.concat(legOf(weld.feature), weld.otherLine).join(" ")));
});
if (linesLeft.length && !seams.length) print("this does so, too, and names all else that they lack:\n  " + QVOpen.command("fillet.js", usualLeg(linesLeft)));
var kept = placed.filter(function (weld) { return saved[id(weld.feature)] && !has(weld.plates, ""); });
nameSeamsToLayAnew(kept);
nameDepths();
QVOpen.include("shared/twice.js");
nameAllInOnePlace(kept, bodiesOf);
QVOpen.include("reconnect/steps.js");
nameAllMisfits(others);
if (areToBeMadeAnew)
    print("joints and surface welds whose plates were exchanged: delete.js takes them away, and joints.js or surface.js makes new ones");
function some(test) { return placed.some(function (weld) { return !weld.moved && !has(anew.spots, weld) && test(weld); }); }
if (some(function (weld) { return isOffSheet(weld) && !weld.hangsInGap; }))
    print('weld points or datums stay off their sheets; with "project", reconnect.js puts them on:\n  ' + QVOpen.command("reconnect.js", "project"));
if (some(findsItsHole)) print('datum pins stay beside the holes that are named; with "project", reconnect.js puts them in');
if (some(function (weld) { return howFar(weld.nearest.way) && isMeasured(weld.feature); }))
    print("measurement points stay off their sheets or edges: delete.js takes them away, and measure.js makes new ones");
if (!placed.length && !others.length && !beyond.length) print("the part has no welds that lie on plates");
QVOpen.include("shared/annotations.js");
nameBareWelds(placed.map(function (weld) { return weld.name; }));
