// Where spots stand, by what they say of themselves, and how they are laid.
QVOpen.include("library.js");
function axisOfSpot(spot) {
    var v = ["Weld_i_value", "Weld_j_value", "Weld_k_value"].map(function (title) { return spot.GetUserAttribute(title); });
    return {X: v[0], Y: v[1], Z: v[2]};
}
function sheetsOfSpot(spot) { // one stack may be seen from both sides
    for (var sheets = [], name; name = spot.GetUserAttribute("Connected Part " + (sheets.length + 1));) sheets.push(name);
    return sheets.sort();
}

function unitHere() { return unitOf(part); }
// Each spot tells the spacing that was asked for, as "45 mm": its subset may be opened in a design with other units.
function spacingToldBy(spot) { // 0: another command has made it
    var title = "Largest Spacing", told = /^(\S+) (mm|in)$/.exec(spot.HasUserAttribute(title) ? spot.GetUserAttribute(title) : "");
    return !told ? 0 : +(told[1] * (told[2] === "in" ? 25.4 : 1) / millimetresIn(part)).toPrecision(9);
}

// What the rules {spacing, thickness, fills} leave out stays as the program has it.
function newSpotBuilder(components, rules) {
    var builder = QVOpen.Weld.WeldManager(part).CreateAutoPointBuilder(null);
    builder.GetComponentsToJoin().Set(components);
    if (rules.spacing !== undefined) builder.SetMaximumSpacingBetweenPoints(rules.spacing);
    if (rules.thickness !== undefined) builder.SetMaximumSingleThickness(rules.thickness);
    builder.SetMinimumSpacingBetweenPoints(-1); // as the site has it
    if (rules.fills) builder.SetType(QVOpen.Weld.AutoPointBuilder.Types.Move); // and as nothing is to be moved, the old ones stay
    return builder;
}
function laySpots(components, rules) {
    var builder = newSpotBuilder(components, rules);
    builder.Commit();
    var spots = builder.GetCommittedObjects();
    builder.Destroy();
    return spots;
}
