// What helps the welds that were not saved, or do not lie as they did.
QVOpen.include("../shared/twice.js");
QVOpen.include("../shared/steps.js");
QVOpen.include("../shared/annotations.js");
function namesWhere(test) { return QVOpen.ranges(placed.filter(test).map(function (weld) { return weld.name; })); }

function isLeft(weld) { return weld.isLeft; }
function explainReview() {
    function isMadeAnew(weld) { return has(anew.spots, weld) || has(madeAnew, weld); }
    if (!isAnyTold(/left for review$/) || !renumbered.length && placed.some(isLeft) && placed.filter(isLeft).every(isMadeAnew)) return;
    function isSavedByAll(weld) { return weld.isSavedByAll && !isMadeAnew(weld); }
    var isForAll = placed.every(function (weld) { return !weld.isLeft || isSavedByAll(weld); });
    var names = QVOpen.ranges(placed.filter(isSavedByAll).map(function (weld) { return weld.name; }).concat(renumbered.map(function (feature) {
        return feature.GetName();
    })));
    print('left for review: a warning, or a note in "seam show", tells why' +
          (names ? "; where the faces are right, reconnect.js saves " + (isForAll ? "them" : names) + ' with "all"' : ""));
}
function explainMissingPlates() {
    if (!isAnyTold(/ a plate is missing$/)) return; // behind the names of the faces that are left
    print("a plate is missing where none is found below the weld or within " + (isMetric ? "20 mm:" : "0.8 in:"));
    print("  if both plates were changed, put one back, run reconnect.js, and change it again");
    print("  if it is gone, delete.js takes the weld away");
}
function helpWeldsAway() {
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
}
function nameOtherLines() {
    function isNew(weld) { // the line; of those that were there from the beginning one was chosen
        return findInNotes(weld.feature, Notes.otherLines, /now the plates/);
    }
    var left = placed.filter(function (weld) { return weld.otherLine && !has(madeAnew, weld) && isNew(weld); });
    left.forEach(function (weld) {
        print("the plates of " + weld.name + " also meet elsewhere. This welds them there, too:");
        print("  " + QVOpen.command("fillet.js", facesPicked(weld).map(namesOf).concat(legOf(weld.feature), weld.otherLine).join(" ")));
    });
    if (left.length && !madeAnew.length) print("this does so, too, and names all else that they lack:\n  " + QVOpen.command("fillet.js", usualLeg(left)));
    return left.length > 0;
}
function nameAllMisfits(features) { // bevels whose plate has become thinner or thicker
    onTrial(function () { // reading them leaves traces in the part
        features.filter(function (feature) { return feature.GetFeatureType() !== "Surface Weld"; }).forEach(nameMisfits);
    });
}
function helpOthersAnew() {
    if (others.some(function (feature) { return hasLostPlate(feature) || says(feature, [Notes.noCurve]); }))
        print("joints and surface welds whose plates were exchanged: delete.js takes them away, and joints.js or surface.js makes new ones");
}
function helpWeldsOffPlace() {
    function some(test) { return placed.some(function (weld) { return !weld.moved && !has(anew.spots, weld) && test(weld); }); }
    if (some(function (weld) { return isOffSheet(weld) && !weld.hangsInGap; }))
        print('weld points or datums stay off their sheets; with "project", reconnect.js puts them on:\n  ' + QVOpen.command("reconnect.js", "project"));
    if (some(findsItsHole)) print('datum pins stay beside the holes that are named; with "project", reconnect.js puts them in');
    if (some(function (weld) { return howFar(weld.nearest.way) && isMeasured(weld.feature); }))
        print("measurement points stay off their sheets or edges: delete.js takes them away, and measure.js makes new ones");
}
