// Spots that would lie better if they were laid anew, as where a hat has become so wide that its bend lies at them. What
// delete.js and spots.js would make in their place is tried, and taken back.
QVOpen.include("../shared/update.js");
QVOpen.include("../shared/close.js");
var checks = QVOpen.Weld.WeldAdvisorCheckerType;
var flaws = [
    {says: "between sheets that lie apart", checks: [checks.StackUpGap]},
    {says: "close to an edge", checks: [checks.MinimumEdgeDistance]},
    {says: "close to a bend", checks: [checks.FacePlanarity, checks.FaceParallelism]},
    {says: "closer to the next spot than the site wants", checks: [checks.MinimumPointDistance, checks.SpacingPerPanelCombination], isMutual: true}
];
function isLaidBySpots(weld) { return components.length > 0 && weld.feature.GetUserAttribute("Weld_Type") === "Resistance Spot"; }
// Of each spot how far it is beyond the limit of every flaw, as a share of that; 0 for none. There may be others beside them.
function flawsIn(spots, others) {
    var found = flaws.map(function (flaw) { return beyondLimits(flaw.checks, flaw.isMutual && spots.length ? spots.concat(others) : spots); });
    return spots.map(function (spot) {
        var name = spot.GetUserAttribute("ID");
        return found.map(function (checks) {
            return Math.max.apply(null, checks.map(function (values) {
                var excess = values[name] ? Math.abs(values[name][0] / values[name][1] - 1) : 0;
                return excess > 0.001 ? excess : 0; // nobody moves a spot by less
            }));
        });
    });
}
function spotsBut(spots) {
    return placed.filter(function (weld) {
        return !has(spots, weld) && isSpot(weld) && !weld.feature.GetSuppressed(); // those may be deleted just now
    }).map(function (weld) { return weld.feature; });
}
function laidAnew(spots, rules) { // {at, sheets, flaws}
    QVOpen.Session.SetUndoMark(true, "anew");
    QVOpen.Update.LogForDeletion(spots.map(function (spot) { return spot.feature; }));
    update();
    var builder = newSpotBuilder(part.GetComponents().filter(function (component) { // thicker ones would be named
        var bodies = component.GetBodies().filter(function (body) { return body.GetVolume() > 0; });
        return !bodies.length || bodies.some(function (body) { return thicknessOf(body) <= rules.thickness; });
    }), rules);
    builder.Commit();
    var made = builder.GetCommittedObjects(), found = flawsIn(made, spotsBut(spots));
    made = made.map(function (spot, i) {
        return {at: placeOfPoint(spot), axis: axisOfSpot(spot), sheets: sheetsOfSpot(spot), joined: bodiesJoined(spot), flaws: found[i]};
    });
    builder.Destroy();
    QVOpen.Session.UndoToMark("anew");
    return made;
}

// Those whose place is worse than one that they could have, and those that lie away from a sheet: {spots, words for spots.js,
// if it makes any}. Each tells its flaws, the further sheets that it does not join, and those that end beside it.
function spotsToLayAnew() {
    var spots = placed.filter(function (weld) {
        return isLaidBySpots(weld) && !weld.feature.GetSuppressed() && (weld.isAway || !has(weld.plates, ""));
    });
    var there = spots.filter(function (spot) { return !spot.isAway; });
    flawsIn(there.map(function (spot) { return spot.feature; }), spotsBut(there)).forEach(function (found, i) { there[i].flaws = found; });
    spots.forEach(function (spot) {
        spot.at = placeOfPoint(spot.feature);
        spot.axis = axisOfSpot(spot.feature);
        spot.sheets = sheetsOfSpot(spot.feature);
        spot.joined = bodiesOf(spot);
        spot.flaws = spot.flaws || [];
        spot.further = spot.isAway ? [] : furtherSheets(spot);
        spot.beside = spot.isAway || spot.further.length ? [] : sheetsThatEndAt(spot);
    });
    function goes(spot) { return spot.isAway || spot.flaws.some(Boolean) || spot.further.length || spot.beside.length; }
    var going = spots.filter(goes), rules, made = [];
    for (var before = 0; going.length && going.length !== before; going = going.filter(goes)) {
        before = going.length;
        rules = rulesFor(going);
        made = laidAnew(going, rules);
        var others = made.concat(spots.filter(function (spot) { return !has(going, spot); }));
        going.forEach(function (spot) {
            var next = others.filter(function (other) { // what holds the sheets there
                return distance(other.at, spot.at) < 1.1 * rules.spacing &&
                       spot.sheets.every(function (sheet) { return has(other.sheets, sheet); });
            }).sort(function (a, b) { return distance(a.at, spot.at) - distance(b.at, spot.at); })[0];
            spot.flaws = spot.flaws.map(function (excess, i) { return next && next.flaws[i] < excess / 2 ? excess : 0; });
            if (!next || next.sheets.length <= spot.sheets.length) spot.further = [];
            if (spot.beside.length && !(next && !next.flaws.some(Boolean) && isFartherFromEnds(next, spot))) spot.beside = [];
        });
    }
    return {spots: going, words: made.length ? rules.text : null};
}
function nameSpotsToLayAnew() {
    var told = {}, names = anew.spots.map(function (spot) { return spot.name; });
    function tell(spot, one, several) { (told[several] = told[several] || {one: one, spots: []}).spots.push(spot.name); }
    anew.spots.forEach(function (spot) {
        spot.flaws.forEach(function (excess, i) { if (excess) tell(spot, " stands " + flaws[i].says, " stand " + flaws[i].says); });
        spot.beside.forEach(function (sheet) {
            tell(spot, " stands at the end of " + sheet.name + ", which it does not join", " stand at the end of " + sheet.name + ", which they do not join");
        });
        spot.further.forEach(function (sheet) {
            tell(spot, " does not join " + sheet + ", which lies at its sheets now", " do not join " + sheet + ", which lies at their sheets now");
        });
    });
    for (var several in told) print(QVOpen.ranges(told[several].spots) + (told[several].spots.length > 1 ? several : told[several].one));
    if (names.length) {
        print(anew.words === null ? "this takes them away:" : "new spots lie better:");
        print("  " + QVOpen.command("delete.js", QVOpen.ranges(names)));
        if (anew.words !== null) print("  " + QVOpen.command("spots.js", anew.words));
    }
    nameSpotsInGaps();
}
function nameSpotsTooClose() { // where new ones would stand no better
    var stay = spotsBut(anew.spots), beyond = beyondLimits([checks.MinimumPointDistance, checks.SpacingPerPanelCombination], stay);
    function isLaid(spot) { return isLaidBySpots({feature: spot}); }
    nameCloseSpots(stay, beyond, isLaid, takeOneAway);
    nameCloseSpots(stay.filter(function (spot) { return !isLaid(spot); }), beyond, Boolean, {
        cause: "", advice: "delete.js takes their row away, and marks.js lays it anew with a larger SPACING"
    });
}
function nameSpotsInGaps() { // spots.js would lay those again whose sheets lie nearly on each other
    function apart(isFar) {
        return QVOpen.ranges(placed.filter(function (weld) {
            var gap = gaps[weld.feature.GetUserAttribute("ID")];
            return gap && !has(anew.spots, weld) && gap[0] > widestGap === isFar;
        }).map(function (weld) { return weld.name; }));
    }
    var near = apart(false), far = apart(true);
    if (near) print("sheets that lie apart are hardly held by their spots: press them together for welding, or delete.js takes the spots away");
    if (!far) return;
    print("sheets so far apart are not held by their spots: bring them together, or take the spots away:");
    print("  " + QVOpen.command("delete.js", far));
}
