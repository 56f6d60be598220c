// The attribute THICKNESS of a plate that gets another shape: its bodies have it, and a part with a single one.
function platesInFile() { return plate.GetBodies().filter(QVOpen.Weld.Inventory.IsPlate); }
function thicknessBearers() {
    var bodies = platesInFile();
    return bodies.concat(bodies.length === 1 && plate !== part ? plate : []).filter(function (bearer) {
        return bearer.HasUserAttribute("THICKNESS");
    });
}
function measuredOn(bearer) { // at its widest side, in the units of the plate
    var side = (bearer === plate ? platesInFile()[0] : bearer).GetFaces().reduce(function (widest, face) {
        return face.GetArea() > widest.GetArea() ? face : widest;
    });
    return round(QVOpen.PlateCollection(part).MeasureThickness(side, null));
}
function isTrue(bearer) {
    var told = String(bearer.GetUserAttribute("THICKNESS")), unit = unitOf(plate);
    if (/\d\.?$/.test(told) && unit !== unitOf(part)) told += " " + unit;
    try {
        return Math.abs(QVOpen.length(told, "THICKNESS") * millimetresIn(part) / millimetresIn(plate) / measuredOn(bearer) - 1) < 0.005;
    } catch (e) {
        return false; // it is no number
    }
}
function measureAgain(known) { // what was true of the old plate
    thicknessBearers().filter(function (bearer) {
        return has(known, id(bearer)) && measuredOn(bearer) && !isTrue(bearer);
    }).forEach(function (bearer) {
        var told = bearer.GetUserAttribute("THICKNESS"), now = measuredOn(bearer);
        bearer.SetUserAttribute("THICKNESS", typeof told === "string" ? String(now) : now);
        print("THICKNESS of " + args[0] + " was " + told + " and is " + now + " " + unitOf(plate) + " now, as measured");
    });
}
function enterThickness(thickness) { // in units of the assembly; a part says it in its own
    thickness = +(thickness * millimetresIn(part) / millimetresIn(plate)).toPrecision(9);
    if (plate !== part) plate.SetUserAttribute("THICKNESS", String(thickness));
    thicknessBearers().forEach(function (bearer) { if (bearer !== plate) bearer.SetUserAttribute("THICKNESS", thickness); });
    thicknessBearers().filter(function (bearer) { return measuredOn(bearer) && !isTrue(bearer); }).slice(0, 1).forEach(function (bearer) {
        print("THICKNESS of " + args[0] + " is " + thickness + " as given, and " + measuredOn(bearer) + " " + unitOf(plate) + " as measured");
    });
}
