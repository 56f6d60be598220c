// Groove welds that have to go before their plates get another bevel, and the commands that do all this in its order.

function groovesAlong(root, curve, faces) { // as the inventory gives them: at the middle of a joint between these faces
    function names(bodies) { return bodies.map(function (body) { return body.GetJournalidentifier(); }); }
    var joined = names(faces.map(function (face) { return face.GetBody(); }));
    var reach = Math.max.apply(null, faces.map(function (face) { return QVOpen.thickness(curve, face); }));
    var middle = curve.GetPointAt(curve.GetLength() / 2);
    return QVOpen.Weld.Inventory.GetWelds(root).filter(function (shown) {
        if (shown.Weld.GetFeatureType() !== "WELD_GROOVE" || !shown.Objects.length) return false;
        var plates = names(QVOpen.platesOf(shown.Weld, shown.Component));
        return joined.every(function (name) { return plates.indexOf(name) >= 0; }) && shown.Objects[0].GetFaces().some(function (face) {
            return face.GetDistance(middle) < reach;
        });
    });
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
