// The bevels of joints, and the commands that cut them anew: those made for another thickness are named.
QVOpen.include("library.js");

// The joint itself is of no use any more where its plates are flush on their other side now.
function isFlushElsewhere(joint) {
    var landsApart = 3630165;
    return jointNamed(idOf(joint)).IsOwn && QVOpen.Weld.Inventory.GetWelds(QVOpen.find("")).some(function (shown) {
        return isJointWeld(shown.Weld) && has(shown.Weld.GetCurves().map(String), String(joint)) &&
               shown.Weld.GetNotes().some(function (note) { return note.Code === landsApart; });
    });
}
function joinAgain(joint, words, first) {
    var joints = QVOpen.Weld.Bevels.GetJointsAlike(joint), alike = joints.map(idOf);
    var grooves = gather(joints, QVOpen.Weld.Bevels.GetGrooves).map(function (shown) { return idOf(shown.Weld); });
    var left = gather(QVOpen.Weld.Inventory.GetWelds(QVOpen.find("")), function (shown) { return idsOf(shown.Weld); })
        .filter(function (id) { return id && !has(alike, id); });
    var anew = alike.map(function (old) {
        left.push(nextOfJoints(old, left, grooves.concat(alike)));
        return left[left.length - 1];
    });
    return [["delete.js", [grooves.concat(alike)]], ["joints.js", []], ["bevel.js", anew.slice(0, 1).concat(words)]]
        .concat(grooves.length ? anew.map(function (id) { return ["groove.js", [id]]; }) : [])
        .map(function (step, i) { return "\n  " + (i ? QVOpen.command : first)(step[0], step[1]); }).join("");
}
// Groove welds have to go before their plates get another bevel, also those of other joints that have it. "first" makes the
// first command: QVOpen.commandInstead, where this run ends with an error.
function bevelAgain(joint, words, first) {
    if (isFlushElsewhere(joint)) return joinAgain(joint, words, first);
    function fileOfWeld(shown) { return shown.IsOwn ? undefined : shown.Component.GetPrototype().GetFullpath(); } // of its sub-assembly
    var Bevels = QVOpen.Weld.Bevels, welded = Bevels.GetJointsAlike(joint).filter(function (other) { return Bevels.GetGrooves(other).length; });
    var grooves = gather(welded, Bevels.GetGrooves), steps = [["bevel.js", [idOf(joint)].concat(words)]];
    var own = once(grooves.filter(function (shown) { return shown.IsOwn; }).map(function (shown) { return shown.Weld; }));
    if (own.length) steps.unshift(["delete.js", [own.map(idOf)]]);
    welded.forEach(function (other) { steps.push(["groove.js", [idOf(other)], fileOfWeld(Bevels.GetGrooves(other)[0])]); });
    return grooves.filter(fileOfWeld).map(function (shown) {
        return "\n  " + QVOpen.command("delete.js", [idOf(shown.Weld)], fileOfWeld(shown));
    }).concat(steps.map(function (step, i) { return "\n  " + (i ? QVOpen.command(step[0], step[1], step[2]) : first(step[0], step[1])); })).join("");
}
// The words for bevel.js that give a joint its bevel again, for the plates that it has now. Whoever has had others than
// one above a land, or a land as thick as the new plate, chooses anew.
function sizesFor(curve) {
    var values = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateEdgePrepValuesBuilder();
    values.ReadEdgePrepValuesFromCurve(curve);
    var bevel = values.GetSingleBevel();
    values.Destroy();
    return bevel.Angle ? [bevel.Angle, bevel.Land, bevel.RootOpening].map(round) : ["ANGLE", "LAND", "GAP"];
}
var named = []; // joints whose bevels do not fit any more
function nameMisfits(joint) {
    QVOpen.Weld.Bevels.GetMisfits(joint).forEach(function (misfit) {
        var curve = misfit.Curve;
        if (has(named, idOf(curve))) return;
        var alike = QVOpen.Weld.Bevels.GetJointsAlike(curve).map(idOf);
        named = named.concat(alike);
        print(QVOpen.ranges(alike) + "  " + misfit.Why + "; these commands give it new ones:" +
              bevelAgain(curve, sizesFor(curve), QVOpen.command));
    });
}
