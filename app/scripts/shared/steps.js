// The bevels of joints, and the commands that cut them anew: those made for another thickness are named.
QVOpen.include("library.js");

// The values of a joint count in the units of its own part: how many of them make one of the assembly's.
function unitsOf(curve) { return millimetresIn(QVOpen.find("")) / millimetresIn(curve.GetOwningpart()); }
// Groove welds have to go before their plates get another bevel, also those of other joints that have it. "first" makes the
// first command: QVOpen.commandInstead, where this run ends with an error.
function bevelAgain(joint, words, first) {
    function idsOf(things) { return things.map(function (thing) { return thing.GetUserAttribute("ID"); }); }
    var Bevels = QVOpen.Weld.Bevels, welded = Bevels.GetJointsAlike(joint).filter(function (other) { return Bevels.GetGrooves(other).length; });
    var grooves = gather(welded, Bevels.GetGrooves), steps = [["bevel.js", idsOf([joint]).concat(words)]];
    var own = once(grooves.filter(function (shown) { return shown.IsOwn; }).map(function (shown) { return shown.Weld; }));
    if (own.length) steps.unshift(["delete.js", [idsOf(own)]]);
    idsOf(welded).forEach(function (name) { steps.push(["groove.js", [name]]); });
    return grooves.filter(function (shown) { return !shown.IsOwn; }).map(function (shown) { // in the file of its sub-assembly
        return "\n  " + QVOpen.command("delete.js", [idsOf([shown.Weld])], shown.Component.GetPrototype().GetFullpath());
    }).concat(steps.map(function (step, i) { return "\n  " + (i ? QVOpen.command : first)(step[0], step[1]); })).join("");
}
// The words for bevel.js that give a joint its bevels again, for the plates that it has now.
function sizesFor(curve) {
    var values = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateEdgePrepValuesBuilder(), Exit = QVOpen.Weld.JointExitBuilder;
    values.GetJoint().Add(curve);
    values.ReadEdgePrepValuesFromCurve(curve);
    var exit = values.GetJointexitbuilder(), units = unitsOf(curve), land = 0, bevels = [], gap = values.GetRootopening();
    exit.SetSide(Exit.BodySide.First);
    Object.keys(Exit.Positions).forEach(function (position) {
        var step = exit.GetEdgePrepValues(Exit.Positions[position]);
        if (!step.angle) land += step.thickness;
        else if (step.thickness) bevels.push(step);
    });
    var edge = exit.GetPrimaryedge().GetObjects().concat(exit.GetMasteredge().GetObjects())[0]; // none: a groove has cut it away
    var side = exit.GetPrimaryface().GetObjects().concat(exit.GetPlacementface().GetObjects())[0];
    var thickness = exit.GetPrimaryThickness(curve) / units || (edge ? thicknessAt(edge) : thicknessAt(curve, side));
    values.Destroy();
    // bevel.js makes one bevel above a land. Whoever has had others, or lands as thick as the new plate, chooses anew.
    return bevels.length === 1 && land / units < thickness ? [bevels[0].angle, land / units, gap / units].map(round) : ["ANGLE", "LAND", "GAP"];
}
var named = []; // joints whose bevels are made for another thickness
function nameMisfits(joint) {
    var notes = joint.GetNotes().filter(function (note) { return note.Code === 3630280; }), curves = joint.GetCurves();
    curves.forEach(function (curve) {
        var id = curve.GetUserAttribute("ID"), note = notes.filter(function (note) {
            return curves.length === 1 || note.Text.split(" ").indexOf(id) >= 0;
        })[0];
        if (!note || has(named, id)) return;
        var alike = QVOpen.Weld.Bevels.GetJointsAlike(curve).map(function (other) { return other.GetUserAttribute("ID"); });
        named = named.concat(alike);
        print(QVOpen.ranges(alike) + "  has steps for another thickness; these commands give it new ones:" +
              bevelAgain(curve, sizesFor(curve), QVOpen.command));
    });
}

// The sides of one plate of a joint that run along it, without the faces with which it meets the other.
function sidesBeside(curve, faces, isStanding, apart) {
    var middle = curve.GetPointAt(curve.GetLength() / 2);
    var sides = isStanding ? QVOpen.Weld.Bevels.GetSides(curve)
                           : faces[0].GetBody().GetFaces().filter(function (face) { return face.GetDistance(middle) < apart + 1e-5; });
    var names = sides.map(id), others = faces.map(id);
    return sides.filter(function (side, k) { return !has(others, names[k]) && names.indexOf(names[k]) === k; });
}
// No groove weld fills the bevels of plates that fold at their corner.
function doFold(sides) { return dot(sides[0][0].GetMiddle().Normal, sides[1][0].GetMiddle().Normal) < 1 - 1e-6; }
function insteadOfBevels(thickness) {
    return "delete.js takes the joint away with its bevels, then groove.js welds the outer faces of the plates with a " +
           "bevel of its own, such as FACE1 FACE2 bevel " + round(thickness) + " 45";
}
