// What has become of each weld, in one line for all of which the same is true.
QVOpen.include("../shared/limits.js");
var told = {}; // the names by the lines
function tell(name, line) { told[line] = (told[line] || []).concat(name); }
function printVerdicts() {
    beyond.forEach(function (feature) {
        tell(feature.GetName(), "reaches beyond this part, to a subset that is not in it: run reconnect.js on a workset that has both");
    });
    for (var line in told) print(QVOpen.ranges(told[line]) + "  " + line);
}
function isAnyTold(ending) { return Object.keys(told).some(function (line) { return ending.test(line); }); }

function isSpot(weld) { return weld.feature.HasUserAttribute("Number of sheets welded"); }
function gapsAtSpots() { // {ID: [gap, limit]}
    return beyondLimit(QVOpen.Weld.WeldAdvisorCheckerType.StackUpGap, placed.filter(function (weld) {
        return isSpot(weld) && !has(weld.plates, "");
    }).map(function (weld) { return weld.feature; }));
}
// A fillet follows one line, and a plate that now reaches over a border may leave two. Null: another weld has the second.
function otherLine(feature) {
    var numbers = findInNotes(feature, Notes.otherLines, /at (\S+) (\S+) (\S+)$/);
    return numbers && numbers.slice(1).join(",");
}
function isShort(weld) { return weld.otherLine || says(weld.feature, [Notes.leavesRest]); }
function judge(weld) {
    weld.otherLine = otherLine(weld.feature);
    var isMissing = has(weld.plates, ""), apart = isMissing ? 0 : gapTooWide(weld);
    var lost = isMissing ? lostPlate(weld) : apart && "plates " + howFar(apart) + " apart";
    var verdict = weld.feature.GetSuppressed()    ? "suppressed"
                : isMissing || apart              ? lost || "a plate is missing" // also where the other marks of a row are saved
                : !saved[id(weld.feature)] || isInDoubt(weld.feature) ? "left for review"
                : isShort(weld)                   ? "along a part of the joint  saved"
                                                  : "saved";
    var way = lost ? "" : howFar(weld.nearest.way), gap = gaps[weld.feature.GetUserAttribute("ID")], isLeft = verdict === "left for review";
    weld.hangsInGap = isLeft && gap; // no other place helps as long as the sheets lie apart
    weld.isAway = lost || isLeft && !gap && isSpot(weld) && says(weld.feature, [Notes.offPlates]);
    weld.isLeft = isLeft;
    weld.isSavedByAll = isLeft && !gap && !saved[id(weld.feature)] && wanted !== filters.All &&
                        (keptByAll[id(weld.feature)] || !isSeam(weld) || !isOutOfDate(weld.feature));
    tell(weld.name, weld.plates.map(function (faces) { return faces || "?"; }).join("  ") + "  " +
                        (weld.moved ? "moved " + weld.moved + "  " : way && way + " off  ") +
                        (gap ? "sheets " + howFar(gap[0]) + " apart  " : "") + verdict);
}

// Joints and surface welds have no place in the tree: they follow their plates by themselves, and cannot take others.
function weldsWithoutFinder() {
    var others = design.GetFeatures(part).filter(function (feature) { // the commit has deleted old links
        return /WELD_JOINT|^Surface Weld$/.test(feature.GetFeatureType()) && isWhole(feature);
    });
    QVOpen.Weld.CustomManager.ImpactAnalysisCheckConnectedParts(others);
    return others;
}
function thoseWithOldNumbers(features) { // of their plates; "all" gives them the new ones
    function namesOldNumbers(feature) { return feature.GetNotes().some(function (note) { return note.Code === Notes.otherNumber; }); }
    if (wanted === filters.All) QVOpen.Weld.CustomManager.ImpactAnalysisConfirm(features.filter(namesOldNumbers));
    return features.filter(namesOldNumbers);
}
function hasLostPlate(feature) { return says(feature, [Notes.lostPlate, Notes.jointLostPlate]); }
function judgeOther(feature) {
    var isInReview = feature.GetDiagnostics().length || has(renumbered, feature);
    var verdict = feature.GetSuppressed() ? "suppressed"
                : hasLostPlate(feature)   ? "a plate is missing"
                : isInReview              ? "left for review"
                                          : "follows its plates";
    tell(feature.GetName() || feature.GetCurves().map(function (curve) { return curve.GetUserAttribute("ID"); }), verdict); // a split joint
}
function weldsOfOtherSubsets() {
    return design.GetFeatures(part).filter(function (feature) { return feature.HasUserAttribute("ID") && !isWhole(feature); });
}
