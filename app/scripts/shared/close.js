// Names spots that stand nearer to each other than the site wants, and what helps.
QVOpen.include("library.js");
QVOpen.include("spot.js");

// The spots that `beyond` tells of, from left to right, with the two least distances: from any other one, and from one
// through the same sheets.
function placesOfClose(spots, beyond) {
    return spots.filter(function (spot) {
        return beyond.some(function (values) { return values[spot.GetUserAttribute("ID")]; });
    }).map(function (spot) {
        var id = spot.GetUserAttribute("ID"), least = beyond.map(function (values) { return values[id] ? values[id][1] : 0; });
        return {spot: spot, id: id, at: placeOfPoint(spot), axis: axisOfSpot(spot), sheets: sheetsOfSpot(spot).join(), least: least};
    }).sort(function (a, b) { return a.at.X - b.at.X; });
}
// How far two of them have to stand apart, and by which settings; null for a pair that does.
function lackBetween(a, b) {
    var apart = distance(a.at, b.at), atSite = Math.min(a.least[0], b.least[0]);
    var ofSheets = a.sheets === b.sheets ? Math.min(a.least[1], b.least[1]) : 0, least = Math.max(atSite, ofSheets), limits = [];
    if (apart > 0.999 * least) return null;
    if (apart <= 0.999 * atSite)
        limits.push("Weld_Advisor_ResSpotMinimumSpacing" + (isInInches(part) ? "_EU" : "_MU") + " in the file that --defaults names");
    if (apart <= 0.999 * ofSheets)
        limits.push("the spacing for these sheets in the table that Weld_Advisor_ResSpotTblSpacingPerPanelCombination names");
    return {apart: apart, least: least, limits: limits};
}
function closePairs(places) { // [{a, b, lack}]
    var widest = Math.max.apply(null, gather(places, function (place) { return place.least; }).concat(0)), pairs = [];
    places.forEach(function (a, i) {
        for (var b; (b = places[++i]) && b.at.X - a.at.X < widest;) {
            var lack = lackBetween(a, b);
            if (lack) pairs.push({a: a, b: b, lack: lack});
        }
    });
    return pairs;
}
// `beyond`: what valuesBeyond has found of the distances between all spots, and between those through the same sheets.
// Only pairs with one that `isMeant` are named. `help` tells what helps those that hold the same flange.
function nameCloseSpots(spots, beyond, isMeant, help) {
    var kinds = {}; // by the least distance, and by whether each holds a flange of its own round a corner
    closePairs(placesOfClose(spots, beyond)).forEach(function (pair) {
        if (!isMeant(pair.a.spot) && !isMeant(pair.b.spot)) return;
        var isRound = Math.abs(dot(pair.a.axis, pair.b.axis)) < Math.SQRT1_2, key = pair.lack.least + (isRound ? " round" : "");
        (kinds[key] = kinds[key] || {least: pair.lack.least, isRound: isRound, pairs: []}).pairs.push(pair);
    });
    var unit = " " + unitHere();
    for (var key in kinds) {
        var pairs = kinds[key].pairs, close = gather(pairs, function (pair) { return [pair.a.spot, pair.b.spot]; });
        var nearest = Math.min.apply(null, pairs.map(function (pair) { return pair.lack.apart; }));
        var all = QVOpen.ranges(spots.filter(function (spot) { return has(close, spot); }).map(function (spot) {
            return spot.GetUserAttribute("ID");
        })) + " (from " + +nearest.toPrecision(3) + ")";
        if (kinds[key].isRound) {
            var limits = gather(pairs, function (pair) { return pair.lack.limits; });
            print("less than " + kinds[key].least + unit + " from another one, which advisor.js refuses: " + all);
            print("  leave them if the site allows that, and lower " + limits.filter(function (limit, i) { return limits.indexOf(limit) === i; }).join(", and "));
        } else {
            print("less than " + kinds[key].least + unit + " apart" + help.cause + ": " + (pairs.length > 12 ? all : pairs.map(function (pair) {
                return pair.a.id + " and " + pair.b.id + " (" + +pair.lack.apart.toPrecision(3) + ")";
            }).join(", ")));
            print("  " + help.advise(close));
        }
    }
}
// Where spots.js would lay them no better.
var takeOneAway = {
    cause: ", so that delete.js may take one of them away",
    advise: function () { return "take the one that joins fewer sheets; spots.js lays none there again"; }
};
