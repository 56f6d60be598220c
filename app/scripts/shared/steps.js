QVOpen.include("grooves.js");

// The values of a joint count in the units of its own part: how many of them make one of the assembly's.
function unitsOf(curve) {
    function millimetres(part) { return part.GetPartunits() === QVOpen.Part.Units.Inches ? 25.4 : 1; }
    var assembly = QVOpen.find(""), components = QVOpen.PDM.CollaborativeDesign.GetComponents(assembly);
    var owner = [assembly].concat(components.map(function (c) { return c.GetPrototype(); })).filter(function (part) {
        return part && part.GetCurves().some(function (c) { return c.GetJournalidentifier() === curve.GetJournalidentifier(); });
    })[0];
    return millimetres(assembly) / millimetres(owner);
}

// The commands that give a joint with bevels new ones, for plates of another thickness.
function newSteps(curve) {
    var root = QVOpen.find(""), values = QVOpen.Weld.WeldManager(root).CreateEdgePrepValuesBuilder(), Exit = QVOpen.Weld.JointExitBuilder;
    values.GetJoint().Add(curve);
    values.ReadEdgePrepValuesFromCurve(curve);
    var exit = values.GetJointexitbuilder(), isButt = exit.GetWeldtype() === QVOpen.Weld.WeldJointBuilder.WeldTypes.Groove;
    function measured(edges, faces) { // the new plate may lack both
        edges = edges.GetObjects();
        faces = faces.GetObjects();
        return edges.length ? QVOpen.thickness(edges[0]) : !faces.length ? 0
             : isButt ? QVOpen.thickness(curve, faces[0]) : QVOpen.thicknessOver(faces[0]);
    }
    function steps(side) {
        exit.SetSide(Exit.BodySide[side]);
        return Object.keys(Exit.Positions).map(function (position) { return exit.GetEdgePrepValues(Exit.Positions[position]); });
    }
    function sum(steps) { return steps.reduce(function (sum, step) { return sum + step.thickness; }, 0); }
    var units = unitsOf(curve);
    var first = exit.GetPrimaryThickness(curve) || units * (isButt ? measured(exit.GetPrimaryedge(), exit.GetPrimaryface())
                                                                   : measured(exit.GetMasteredge(), exit.GetPlacementface()));
    var second = exit.GetSecondaryThickness(curve) ||
                 (isButt ? units * measured(exit.GetSecondaryedge(), exit.GetSecondaryface()) : first);
    // bevel.js makes one bevel above a land. Whoever has had others, or lands as thick as the new plate, chooses anew.
    var bevels = steps("First").filter(function (step) { return step.angle && step.thickness; });
    var land = sum(steps("First").filter(function (step) { return !step.angle; }));
    var isSame = bevels.length === 1 && land < Math.min(first, second);
    var faces = [exit.GetPrimaryface(), exit.GetSecondaryface(), exit.GetPlacementface(), exit.GetTargetface()];
    faces = Array.prototype.concat.apply([], faces.map(function (faces) { return faces.GetObjects(); }));
    var commands = bevelAgain(curve.GetUserAttribute("ID"), groovesAlong(root, curve, faces),
                              isSame ? [bevels[0].angle, land / units, values.GetRootopening() / units].map(function (n) { return +n.toPrecision(6); }).join(" ")
                                     : "ANGLE LAND GAP", QVOpen.command);
    values.Destroy();
    return commands;
}
function nameMisfits(joint) {
    var notes = joint.GetNotes().filter(function (note) { return note.Code === 3630280; }), curves = joint.GetCurves();
    if (notes.length) curves.forEach(function (curve) {
        var id = curve.GetUserAttribute("ID");
        if (curves.length === 1 || notes.some(function (note) { return note.Text.split(" ").indexOf(id) >= 0; }))
            print(id + "  has steps for another thickness; these commands give it new ones:" + newSteps(curve));
    });
}
