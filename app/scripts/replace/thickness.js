// The attribute THICKNESS of a plate that gets another shape.
function largest(list, size) {
    return list.reduce(function (most, one) { return one[size]() > most[size]() ? one : most; });
}
function thicknesses() { // what bodies, or a part with one body, say, and how thick each is at its widest side
    var bodies = plates[0].GetBodies().filter(QVOpen.Weld.Inventory.IsPlate);
    return bodies.concat(bodies.length === 1 && plates[0] !== root ? plates[0] : []).filter(function (owner) {
        return owner.HasUserAttribute("THICKNESS");
    }).map(function (owner) {
        var side = largest((owner === plates[0] ? bodies[0] : owner).GetFaces(), "GetArea");
        return {owner: owner, told: owner.GetUserAttribute("THICKNESS"),
                measured: Number(thicknessAt(largest(side.GetEdges(), "GetLength")).toPrecision(6))};
    });
}
function isTrue(thickness) {
    try {
        var told = QVOpen.length(thicknessTold(thickness.owner, plates[0]), "THICKNESS") * millimetresIn(root) / millimetresIn(plates[0]);
        return Math.abs(told / thickness.measured - 1) < 0.005;
    } catch (e) {
        return false; // it is no number
    }
}
function nameOf(thickness) { return thickness.owner.GetJournalidentifier(); }
function measureAgain(known) { // what was true of the old plate
    thicknesses().forEach(function (now) {
        if (known.indexOf(nameOf(now)) < 0 || !now.measured || isTrue(now)) return;
        now.owner.SetUserAttribute("THICKNESS", typeof now.told === "string" ? String(now.measured) : now.measured);
        print("THICKNESS of " + args[0] + " was " + now.told + " and is " + now.measured + " " + unitOf(plates[0]) + " now, as measured");
    });
}
function enterThickness(thickness) { // in units of the assembly; a part says it in its own
    if (plates[0].GetPartunits() !== root.GetPartunits())
        thickness = +(thickness * millimetresIn(root) / millimetresIn(plates[0])).toPrecision(9);
    if (plates[0] !== root) plates[0].SetUserAttribute("THICKNESS", String(thickness));
    plates[0].GetBodies().filter(function (body) { return body.HasUserAttribute("THICKNESS"); })
        .forEach(function (body) { body.SetUserAttribute("THICKNESS", thickness); });
    thicknesses().filter(function (now) { return now.measured && !isTrue(now); }).slice(0, 1).forEach(function (now) {
        print("THICKNESS of " + args[0] + " is " + now.told + " as given, and " + now.measured + " " + unitOf(plates[0]) + " as measured");
    });
}
