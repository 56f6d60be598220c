// Names spots that stand nearer to each other than the site wants, and what helps.
QVOpen.include("library.js");
QVOpen.include("spot.js");

// `near`: what the advisor has found between all spots, and between those through the same sheets. Only pairs with one that
// `isMeant` are named. `help` tells what helps those that hold the same flange.
function nameCloseSpots(spots, near, isMeant, help) {
    var byId = {}, pairs = {}, kinds = {}; // by the least distance, and by whether each holds a flange of its own round a corner
    spots.forEach(function (spot) { byId[spot.GetUserAttribute("ID")] = spot; });
    var settings = ["Weld_Advisor_ResSpotMinimumSpacing" + (isInInches(part) ? "_EU" : "_MU") + " in the file that --defaults names",
                    "the spacing for these sheets in the table that Weld_Advisor_ResSpotTblSpacingPerPanelCombination names"];
    near.forEach(function (findings, i) {
        findings.forEach(function (found) {
            var a = byId[found.ID], b = byId[found.OtherID], names = found.ID + " and " + found.OtherID;
            if (!a || !b || !isMeant(a) && !isMeant(b) || found.Value > 0.999 * found.Limit || pairs[found.OtherID + " and " + found.ID]) return;
            var pair = pairs[names] = pairs[names] || {spots: [a, b], apart: found.Value, least: 0, limits: []};
            pair.least = Math.max(pair.least, found.Limit);
            pair.limits.push(settings[i]);
        });
    });
    Object.keys(pairs).forEach(function (names) {
        var axes = pairs[names].spots.map(axisOfSpot), isRound = Math.abs(dot(axes[0], axes[1])) < Math.SQRT1_2, key = pairs[names].least + (isRound ? " round" : "");
        (kinds[key] = kinds[key] || {isRound: isRound, names: []}).names.push(names);
    });
    for (var key in kinds) {
        var names = kinds[key].names, least = pairs[names[0]].least + " " + unitHere();
        var close = gather(names, function (names) { return pairs[names].spots; });
        var nearest = Math.min.apply(null, names.map(function (names) { return pairs[names].apart; }));
        var all = QVOpen.ranges(spots.filter(function (spot) { return has(close, spot); }).map(function (spot) {
            return spot.GetUserAttribute("ID");
        })) + " (from " + +nearest.toPrecision(3) + ")";
        if (kinds[key].isRound) {
            var limits = gather(names, function (names) { return pairs[names].limits; });
            print("less than " + least + " from another one, which advisor.js refuses: " + all);
            print("  leave them if the site allows that, and lower " + limits.filter(function (limit, i) { return limits.indexOf(limit) === i; }).join(", and "));
        } else {
            print("less than " + least + " apart" + help.cause + ": " + (names.length > 12 ? all : names.map(function (names) {
                return names + " (" + +pairs[names].apart.toPrecision(3) + ")";
            }).join(", ")));
            print("  " + help.advise(close));
        }
    }
}
