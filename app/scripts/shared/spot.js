// Where spots stand, by what they say of themselves, and the builder that lays them.
function vectorOf(spot, titles) {
    var v = titles.map(function (title) { return spot.GetUserAttribute(title); });
    return {X: v[0], Y: v[1], Z: v[2]};
}
function placeOfPoint(weld) { return vectorOf(weld, ["X_Pos", "Y_Pos", "Z_Pos"]); } // also of a datum or measurement point
function axisOfSpot(spot) { return vectorOf(spot, ["Weld_i_value", "Weld_j_value", "Weld_k_value"]); }
function sheetsOfSpot(spot) { // one stack may be seen from both sides
    for (var sheets = [], name; name = spot.GetUserAttribute("Connected Part " + (sheets.length + 1));) sheets.push(name);
    return sheets.sort();
}

// What the rules {spacing, thickness, fills} leave out stays as the program has it.
function newSpotBuilder(components, rules) {
    var builder = QVOpen.Weld.WeldManager(part).CreateAutoPointBuilder(null);
    builder.GetComponentsToJoin().Set(components);
    if (rules.spacing !== undefined) builder.SetMaximumSpacingBetweenPoints(rules.spacing);
    if (rules.thickness !== undefined) builder.SetMaximumSingleThickness(rules.thickness);
    builder.SetMinimumSpacingBetweenPoints(0); // as the site has it
    if (rules.fills) builder.SetType(QVOpen.Weld.AutoPointBuilder.Types.Move); // and as nothing is to be moved, the old ones stay
    return builder;
}
