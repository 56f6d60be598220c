// Groove welds that have to go before their plates get another bevel, and the commands that do all this in its order.

function groovesAlong(root, curve, faces) { // those of the design at the middle of a joint between these faces
    function names(bodies) { return bodies.map(function (body) { return body.GetJournalidentifier(); }); }
    var joined = names(faces.map(function (face) { return face.GetBody(); }));
    var reach = Math.max.apply(null, faces.map(function (face) { return QVOpen.thickness(curve, face); }));
    var middle = curve.GetPointAt(curve.GetLength() / 2);
    return QVOpen.PDM.CollaborativeDesign.GetFeatures(root).filter(function (weld) {
        if (weld.GetFeatureType() !== "WELD_GROOVE") return false;
        var plates = names(QVOpen.platesOf(weld)); // none where several subsets show the weld: then its place tells
        return (!plates.length || joined.every(function (name) { return plates.indexOf(name) >= 0; })) && weld.GetBodies()[0].GetFaces().some(function (face) {
            return face.GetDistance(middle) < reach;
        });
    });
}
// "first" makes the first command: QVOpen.commandInstead, where this run ends with an error.
function bevelAgain(joint, grooves, words, first) {
    var ids = grooves.map(function (weld) { return weld.GetUserAttribute("ID"); }), steps = [["bevel.js", [joint].concat(words)]];
    if (ids.length) steps = [["delete.js", [ids]]].concat(steps, [["groove.js", [joint]]]);
    return steps.map(function (step, i) { return "\n  " + (i ? QVOpen.command : first)(step[0], step[1]); }).join("");
}
