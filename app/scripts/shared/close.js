// Names spots that stand nearer to each other than the site wants, and what helps.
QVOpen.include("geometry.js");
QVOpen.include("spot.js");

// `beyond`: what valuesBeyond has found of the distances between all spots, and between those through the same sheets.
// Only pairs with one that `isMeant` are named. `help` tells what helps those that hold the same flange.
function nameCloseSpots(spots, beyond, isMeant, help) {
    var unit = " " + unitHere(), widest = 0;
    var ofSite = "Weld_Advisor_ResSpotMinimumSpacing" + (unit === " in" ? "_EU" : "_MU") + " in the file that --defaults names";
    var ofTable = "the spacing for these sheets in the table that Weld_Advisor_ResSpotTblSpacingPerPanelCombination names";
    var places = spots.filter(function (spot) {
        return beyond.some(function (values) { return values[spot.GetUserAttribute("ID")]; });
    }).map(function (spot) {
        var id = spot.GetUserAttribute("ID"), least = beyond.map(function (values) { return values[id] ? values[id][1] : 0; });
        widest = Math.max(widest, least[0], least[1]);
        return {id: id, at: placeOfPoint(spot), axis: axisOfSpot(spot), sheets: sheetsOfSpot(spot).join(), least: least, isMeant: isMeant(spot)};
    }).sort(function (a, b) { return a.at.X - b.at.X; });

    var kinds = {}; // by the least distance, and by whether each holds a flange of its own round a corner
    places.forEach(function (a, i) {
        for (var b; (b = places[++i]) && b.at.X - a.at.X < widest;) {
            var apart = distance(a.at, b.at), ofSheets = a.sheets === b.sheets ? Math.min(a.least[1], b.least[1]) : 0;
            var atSite = Math.min(a.least[0], b.least[0]), least = Math.max(atSite, ofSheets);
            if (apart > 0.999 * least || !a.isMeant && !b.isMeant) continue;
            var isRound = Math.abs(dot(a.axis, b.axis)) < Math.SQRT1_2, key = least + (isRound ? " round" : "");
            var kind = kinds[key] = kinds[key] || {least: least, isRound: isRound, pairs: [], spots: {}, nearest: apart, limits: {}};
            kind.pairs.push(a.id + " and " + b.id + " (" + +apart.toPrecision(3) + ")");
            kind.spots[a.id] = kind.spots[b.id] = true;
            kind.nearest = Math.min(kind.nearest, apart);
            if (apart <= 0.999 * atSite) kind.limits[ofSite] = true;
            if (apart <= 0.999 * ofSheets) kind.limits[ofTable] = true;
        }
    });
    for (var key in kinds) {
        var kind = kinds[key], ids = spots.map(function (spot) { return spot.GetUserAttribute("ID"); });
        var all = QVOpen.ranges(ids.filter(function (id) { return kind.spots[id]; })) + " (from " + +kind.nearest.toPrecision(3) + ")";
        if (kind.isRound) {
            print("less than " + kind.least + unit + " from another one, which advisor.js refuses: " + all);
            print("  leave them if the site allows that, and lower " + Object.keys(kind.limits).join(", and "));
        } else {
            print("less than " + kind.least + unit + " apart" + help.cause + ": " + (kind.pairs.length > 12 ? all : kind.pairs.join(", ")));
            print("  " + help.advice);
        }
    }
}
// Where spots.js would lay them no better.
var takeOneAway = {
    cause: ", so that delete.js may take one of them away",
    advice: "take the one that joins fewer sheets; spots.js lays none there again"
};
