// Groove welds that have to go before their plates get another bevel, and the commands that do all this in its order.

function groovesAlong(curve, faces) { // a weld may lie on the other side of its plate
    var reach = Math.max.apply(null, faces.map(function (face) { return thicknessAt(curve, face); }));
    return QVOpen.Weld.Inventory.GetWeldsCutAlong(curve, 1.5 * reach);
}
// "first" makes the first command: QVOpen.commandInstead, where this run ends with an error.
function bevelAgain(joint, grooves, words, first) {
    function idsOf(welds) { return welds.map(function (shown) { return shown.Weld.GetUserAttribute("ID"); }); }
    var own = idsOf(grooves.filter(function (shown) { return shown.IsOwn; })), steps = [["bevel.js", [joint].concat(words)]];
    if (own.length) steps.unshift(["delete.js", [own]]);
    if (grooves.length) steps.push(["groove.js", [joint]]);
    return grooves.filter(function (shown) { return !shown.IsOwn; }).map(function (shown) { // in the file of its sub-assembly
        return "\n  " + QVOpen.command("delete.js", [idsOf([shown])], shown.Component.GetPrototype().GetFullpath());
    }).concat(steps.map(function (step, i) { return "\n  " + (i ? QVOpen.command : first)(step[0], step[1]); })).join("");
}
