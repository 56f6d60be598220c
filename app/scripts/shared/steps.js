// Names the joints whose bevels are made for another thickness, with the commands that cut them again.
QVOpen.include("grooves.js");
QVOpen.include("library.js");

// The values of a joint count in the units of its own part: how many of them make one of the assembly's.
function unitsOf(curve) {
    var assembly = QVOpen.find(""), components = QVOpen.PDM.CollaborativeDesign.GetComponents(assembly);
    var owner = [assembly].concat(components.map(function (c) { return c.GetPrototype(); })).filter(function (part) {
        return part && part.GetCurves().some(function (c) { return c.GetJournalidentifier() === curve.GetJournalidentifier(); });
    })[0];
    return millimetresIn(assembly) / millimetresIn(owner);
}

// The commands that give a joint with bevels new ones, for the plates that it has now.
function newSteps(curve) {
    var root = QVOpen.find(""), values = QVOpen.Weld.WeldManager(root).CreateEdgePrepValuesBuilder(), Exit = QVOpen.Weld.JointExitBuilder;
    values.GetJoint().Add(curve);
    values.ReadEdgePrepValuesFromCurve(curve);
    var exit = values.GetJointexitbuilder(), units = unitsOf(curve), land = 0, bevels = [];
    exit.SetSide(Exit.BodySide.First);
    Object.keys(Exit.Positions).forEach(function (position) {
        var step = exit.GetEdgePrepValues(Exit.Positions[position]);
        if (!step.angle) land += step.thickness;
        else if (step.thickness) bevels.push(step);
    });
    var faces = gather([exit.GetPrimaryface(), exit.GetSecondaryface(), exit.GetPlacementface(), exit.GetTargetface()],
                       function (faces) { return faces.GetObjects(); });
    var edge = exit.GetPrimaryedge().GetObjects().concat(exit.GetMasteredge().GetObjects())[0]; // none: a groove has cut it away
    var thickness = exit.GetPrimaryThickness(curve) / units || (edge ? thicknessAt(edge) : thicknessAt(curve, faces[0]));
    // bevel.js makes one bevel above a land. Whoever has had others, or lands as thick as the new plate, chooses anew.
    var isSame = bevels.length === 1 && land / units < thickness;
    var commands = bevelAgain(curve.GetUserAttribute("ID"), groovesAlong(curve, faces),
                              isSame ? [bevels[0].angle, land / units, values.GetRootopening() / units].map(function (n) { return +n.toPrecision(6); })
                                     : ["ANGLE", "LAND", "GAP"], QVOpen.command);
    values.Destroy();
    return commands;
}
function nameMisfits(joint) {
    var notes = joint.GetNotes().filter(function (note) { return note.Code === 3630280; }), curves = joint.GetCurves();
    curves.forEach(function (curve) {
        var id = curve.GetUserAttribute("ID"), note = notes.filter(function (note) {
            return curves.length === 1 || note.Text.split(" ").indexOf(id) >= 0;
        })[0];
        if (note) print(id + "  has steps for another thickness; these commands give it new ones:" +
                        newSteps(curve));
    });
}
