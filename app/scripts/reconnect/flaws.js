// What is wrong with the places of spots by the limits of the site, and how that is told.
QVOpen.include("../shared/library.js");
QVOpen.include("../shared/narrow.js");
var checks = QVOpen.Weld.WeldAdvisorCheckerType;
var flaws = [
    {says: "between sheets that lie apart", checks: [checks.StackUpGap]},
    {says: "close to an edge", checks: [checks.MinimumEdgeDistance], isOfFlange: true},
    {says: "close to a bend", checks: [checks.FacePlanarity, checks.FaceParallelism], isOfFlange: true},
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

function hasMirrored(spot) { // copies, or is one
    return spot.GetParents().concat(spot.GetChildren()).some(function (other) { return /^WELD_POINTMARK/.test(other.GetFeatureType()); });
}
// Where a flange has become wider, its row may lie along one side of it, and leave the other one loose: by how much it has
// left the middle.
function wayAside(spot, flats, spacing) {
    var sides = spot.HasUserAttribute("WeldX_i_value") && sidesOf(spot, flats, 0, 0, 3 * spacing);
    if (!sides || Math.max(sides[0].away, sides[1].away) < (spacing + tolerance) / 2) return 0;
    var aside = Math.abs(sides[0].away - sides[1].away) / 2;
    return aside > 2 * offEdges ? aside : 0;
}
function spotsLaid() { // with all that is wrong with each: flaws, further sheets that it does not join, and those that end beside it
    var spots = placed.filter(function (weld) {
        return isLaidBySpots(weld) && !weld.feature.GetSuppressed() && (weld.isAway || !has(weld.plates, ""));
    });
    var there = spots.filter(function (spot) { return !spot.isAway; });
    flawsIn(there.map(function (spot) { return spot.feature; }), spotsBut(there)).forEach(function (found, i) {
        there[i].flaws = found;
        there[i].lacksRoom = found.some(function (excess, i) { return excess > 0 && flaws[i].isOfFlange; });
    });
    spots.forEach(function (spot) {
        spot.at = placeOfPoint(spot.feature);
        spot.axis = axisOfSpot(spot.feature);
        spot.sheets = sheetsOfSpot(spot.feature);
        spot.joined = bodiesOf(spot);
        spot.isBySpots = spacingToldBy(spot.feature) > 0 && !hasMirrored(spot.feature); // and no mark of the user's own
        spot.flaws = spot.flaws || [];
        var across = spot.isAway ? [] : sheetsAcross(spot);
        spot.further = furtherSheets(spot, across);
        spot.barredBy = spot.nearlyAt = sheetsInWay(across);
        spot.beside = spot.isAway || spot.further.length ? [] : sheetsThatEndAt(spot);
    });
    findSpacings(spots);
    spots.forEach(function (spot) {
        var flats = hasChanged && spot.isBySpots && !spot.isAway && gather(spot.picked, function (faces) { return faces; });
        spot.aside = flats ? wayAside(spot.feature, flats, spot.spacing) : 0;
    });
    return spots;
}
function hasFlaw(spot) { return spot.flaws.some(Boolean); }
function isWrong(spot) { return spot.isAway || hasFlaw(spot) || spot.further.length || spot.beside.length || spot.barredBy.length || spot.aside || spot.isInWay; }

function nameSpotsToLayAnew() {
    var told = {}, names = anew.spots.map(function (spot) { return spot.name; });
    function tell(spot, one, several) { (told[several] = told[several] || {one: one, spots: []}).spots.push(spot.name); }
    anew.spots.forEach(function (spot) {
        spot.flaws.forEach(function (excess, i) { if (excess) tell(spot, " stands " + flaws[i].says, " stand " + flaws[i].says); });
        spot.beside.forEach(function (sheet) {
            tell(spot, " stands at the end of " + sheet.name + ", which it does not join", " stand at the end of " + sheet.name + ", which they do not join");
        });
        spot.barredBy.forEach(function (sheet) {
            var cause = sheet + " nearly at its sheets, and no electrode comes between";
            tell(spot, " has " + cause, " have " + cause.replace("its", "their"));
        });
        if (spot.aside) tell(spot, " stands on one side of a flange that is wider now", " stand on one side of flanges that are wider now");
        if (spot.isInWay) tell(spot, " stands where one through more sheets belongs", " stand where some through more sheets belong");
        spot.further.forEach(function (sheet) {
            tell(spot, " does not join " + sheet + ", which lies at its sheets now", " do not join " + sheet + ", which lies at their sheets now");
        });
    });
    anew.spots.filter(function (spot) { return !isWrong(spot); }).forEach(function (spot) {
        tell(spot, " goes with them, as its row is spread anew", " go with them, as their rows are spread anew");
    });
    for (var several in told) print(QVOpen.ranges(told[several].spots) + (told[several].spots.length > 1 ? several : told[several].one));
    if (names.length) {
        print(anew.words === null ? "this takes them away:" : "new spots lie better:");
        print("  " + QVOpen.command("delete.js", QVOpen.ranges(names)));
        if (anew.words !== null) print("  " + QVOpen.command("spots.js", anew.words));
    }
    nameSpotsInGaps();
    nameSpotsOutOfReach();
}
function nameSpotsOutOfReach() { // where new ones would get no better place
    var told = {};
    placed.forEach(function (spot) {
        if (!has(anew.spots, spot))
            (spot.nearlyAt || []).forEach(function (sheet) { (told[sheet] = told[sheet] || []).push(spot.name); });
    });
    for (var sheet in told)
        print("no electrode gets to " + QVOpen.ranges(told[sheet]) + " past " + sheet +
              ", which lies nearly at the sheets there: bring it onto them, or farther away");
}
function nameSpotsTooClose() { // where new ones would stand no better
    var stay = spotsBut(anew.spots), beyond = beyondLimits([checks.MinimumPointDistance, checks.SpacingPerPanelCombination], stay);
    function isLaid(spot) { return isLaidBySpots({feature: spot}); }
    nameCloseSpots(stay, beyond, isLaid, takeOneAway);
    nameCloseSpots(stay.filter(function (spot) { return !isLaid(spot); }), beyond, Boolean, {
        cause: "", advice: "delete.js takes their row away, and marks.js lays it anew with a larger SPACING"
    });
}
function nameSpotsWithoutRoom() { // too close to an edge or a bend, where new ones would stand no better
    var stay = placed.filter(function (weld) { return weld.lacksRoom && !has(anew.spots, weld); }).map(function (weld) { return weld.feature; });
    if (!stay.length) return;
    function names(spots) { return QVOpen.ranges(spots.map(function (spot) { return spot.GetName(); })); }
    var advisor = manager.CreateWeldAdvisorBuilder(), others = nameNarrowFlanges(stay, advisor);
    advisor.Destroy();
    if (others.length) print("sheets bend, lean or end beside " + names(others) + ", and no other place there is better: make them flat there");
    print("  or take these spots away:\n  " + QVOpen.command("delete.js", names(stay)));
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
