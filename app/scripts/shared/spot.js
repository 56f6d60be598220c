// Where spots stand, by what they say of themselves.
QVOpen.include("library.js");
function axisOfSpot(spot) {
    var v = ["Weld_i_value", "Weld_j_value", "Weld_k_value"].map(function (title) { return spot.GetUserAttribute(title); });
    return {X: v[0], Y: v[1], Z: v[2]};
}
function sheetsOfSpot(spot) { // one stack may be seen from both sides
    for (var sheets = [], name; name = spot.GetUserAttribute("Connected Part " + (sheets.length + 1));) sheets.push(name);
    return sheets.sort();
}

// Each spot tells the spacing that was asked for, as "45 mm": its subset may be opened in a design with other units.
function spacingToldBy(spot) { // 0: another command has made it
    var title = "Largest Spacing", told = /^(\S+) (mm|in)$/.exec(spot.HasUserAttribute(title) ? spot.GetUserAttribute(title) : "");
    return !told ? 0 : +(told[1] * (told[2] === "in" ? 25.4 : 1) / millimetresIn(part)).toPrecision(9);
}
function idsAndValues(found) { // by the advisor: "SPW1 SPW2 (24.99), SPW5 (17.3)"
    var byValue = byKey(found, function (one) { return one.Value < 0 ? "" : " (" + one.Value + ")"; });
    return Object.keys(byValue).map(function (value) {
        return QVOpen.ranges(byValue[value].map(function (one) { return one.ID; })) + value;
    }).join(", ");
}
