// Bevels the plates of a joint:
//
//     build/seam run app/scripts/bevel.js PART.prt JOINT [ANGLE LAND GAP] -o PART.prt
//
// JOINT is its ID. Each plate keeps a square LAND and is bevelled at ANGLE over the rest of its thickness: a butt joint
// gets a V, a T-joint a single bevel. The lands of a butt joint lie where the plates are flush. GAP is the root opening
// that is left between them; plates that lie apart already lose only what it lacks. Without these numbers the plates are
// cut as the joint says, which may have its values from the site's rules. A plate is as thick as its attribute THICKNESS
// says, or else as it is measured. The cut lies in a manufacturing copy of each plate, in the
// plate's own part, which is saved. Where such a part is used several times each use has the bevel, so that the joints at
// the same place of the others take the same values. What is printed is all that a plate has lost, to other bevels too.
if (args.length !== 1 && args.length !== 4)
    throw "bevel.js needs the ID of a joint, and the angle, the land and the gap, such as hull_0 30 2 2";
var sizes = args.slice(1).map(function (text, i) {
    return i ? QVOpen.length(text, i === 1 ? "the land" : "the gap", 0) : QVOpen.number(text, "the angle", 0);
});
QVOpen.include("shared/library.js");
QVOpen.include("shared/steps.js");
var root = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(root), Bevels = QVOpen.Weld.Bevels;
var Exit = QVOpen.Weld.JointExitBuilder, Types = QVOpen.Weld.WeldJointBuilder.WeldTypes;

function nameOf(curve) { return curve.GetUserAttribute("ID"); }
var joints = once(QVOpen.Weld.Inventory.GetWelds(root).map(function (shown) { return shown.Weld; })).filter(function (weld) {
    return /WELD_JOINT/.test(weld.GetFeatureType());
});
var curves = gather(joints, function (joint) { return joint.GetCurves(); });
var curve = curves.filter(function (c) { return nameOf(c) === args[0]; })[0];
if (!curve)
    throw "there is no joint " + args[0] +
          (curves.length ? ", only " + QVOpen.ranges(curves.map(nameOf)) : ": joints.js makes them");

function read(curve, use) { // answers what `use` makes of its values
    var values = manager.CreateEdgePrepValuesBuilder();
    values.GetJoint().Add(curve);
    values.ReadEdgePrepValuesFromCurve(curve);
    try {
        return use(values, values.GetJointexitbuilder());
    } finally {
        values.Destroy();
    }
}
function enter(values, joints) {
    values.GetJoint().Set(joints);
    values.SetValuesoption(QVOpen.Weld.EdgePrepValuesBuilder.Option.Entered);
    values.Commit();
}
function hasSteps(curve) {
    return read(curve, function (values, exit) {
        exit.SetSide(Exit.BodySide.First);
        return Object.keys(Exit.Positions).some(function (p) { return exit.GetEdgePrepValues(Exit.Positions[p]).thickness > 0; });
    });
}

// Plates of unlike thickness may share their middle plane, with no sides flush. Then their lands miss each other.
var missing = "";
function enterSizes(angle, land, gap) {
    read(curve, function (values, exit) {
        var type = exit.GetWeldtype(), isButt = type === Types.Groove, units = unitsOf(curve);
        var picked = isButt ? [exit.GetPrimaryedge(), exit.GetSecondaryedge()] : [exit.GetMasteredge()];
        var thicknesses = picked.map(function (edges, i) {
            var edge = edges.GetObjects()[0], told = i ? exit.GetSecondaryThickness(curve) : exit.GetPrimaryThickness(curve);
            var thickness = told / units || (isButt ? thicknessAt(edge) : thicknessAt(curve, Bevels.GetSides(curve)[0])), plate = id(edge.GetBody());
            if (!thickness) throw plate + " is no flat plate: give it the attribute THICKNESS with attribute.js";
            if (thickness <= land) throw plate + " is " + thickness + " thick, too thin for a land of " + land;
            return thickness;
        });
        if (type === Types.Corner) thicknesses.push(thicknesses[0]);

        // Steps count from the flush faces of a butt joint, and from the outside of a corner.
        var bevelled = isButt ? "Lower" : "Upper", unused = isButt ? "Upper" : "Lower";
        thicknesses.forEach(function (thickness, i) {
            exit.SetSide(i ? Exit.BodySide.Second : Exit.BodySide.First);
            ["UpperChamfer", unused, "LowerChamfer"].forEach(function (p) { exit.SetEdgePrepValues(Exit.Positions[p], 0, 0); });
            exit.SetEdgePrepValues(Exit.Positions[bevelled], (thickness - land) * units, angle);
            exit.SetEdgePrepValues(Exit.Positions.Middle, land * units, 0);
        });
        var sides = [exit.GetPrimaryface(), exit.GetSecondaryface()].map(function (faces) { return faces.GetObjects()[0]; });
        var step = isButt ? +Math.abs(stepBetween(sides)).toPrecision(6) : 0;
        var isFlushBehind = Math.abs(step - Math.abs(thicknesses[0] - thicknesses[1])) < 1e-4 * step; // since one was exchanged
        if (2 * step > land)
            missing = "the lands lie " + step + " out of line, as " +
                      (isFlushBehind ? "the plates are flush on the other side now: delete.js takes the joint away, and joints.js lays it anew there"
                                     : "no sides of the plates are flush: with a LAND of " +
                                           +(step + Math.max(land, step)).toPrecision(6) + " they face each other");
        if (type === Types.Corner) {
            var corner = [exit.GetTargetface(), exit.GetPlacementface()].map(function (faces, i) {
                return sidesBeside(curve, faces.GetObjects(), i, 0);
            });
            if (corner[0].length && corner[1].length && doFold(corner))
                missing = "no groove weld fills these bevels, as the plates fold at this corner: " + insteadOfBevels(thicknesses[0]);
        }
        values.SetRootopening(gap * units);
        enter(values, alike);
    });
}

if (read(curve, function (values, exit) { return exit.GetWeldtype(); }) === Types.Lap) throw "a lap joint has no edges to bevel";
var alike = Bevels.GetJointsAlike(curve), isMissing = false;
try {
    Bevels.GetPlates(curve);
} catch (e) {
    isMissing = true; // or a groove weld has taken its edge
}
// What is welded keeps its bevel, and may be cut again where a plate lacks it.
if ((sizes.length || isMissing || !alike.some(Bevels.WasBevelled)) && gather(alike, Bevels.GetGrooves).length)
    throw "the plates are cut along " + args[0] + " already, as by a groove weld: take that weld away with delete.js, " +
          "then bevel them, and weld them again:" + bevelAgain(curve, args.slice(1), QVOpen.commandInstead);
if (isMissing) throw "a plate of " + args[0] + " is missing";
if (sizes.length) enterSizes.apply(null, sizes);
var bare = alike.filter(function (other) { return !hasSteps(other); }), cut = alike.filter(function (other) { return !has(bare, other); });
if (bare.length && cut.length) read(cut[0], function (values) { enter(values, bare); }); // such as those of a use that is new

var builder = manager.CreateEdgePrepBuilder(null); // which cuts what lacks
builder.GetWeldobjects().Set(alike); // a cut for each, which the others keep when one of the joints is deleted
builder.Commit();
var code = builder.GetErrorcode();
builder.Destroy();
if (code) throw args[0] + " could not be cut, error " + code + ": " +
                (args.length > 1 ? "its ends are those of round bars, or no place for this bevel; try a smaller angle or a larger land"
                                 : "a joint without bevels from the site's rules needs ANGLE LAND GAP; those rules " +
                                   "only count for plates that have the attribute THICKNESS");
var plates = Bevels.GetPlates(curve).filter(function (plate) { return plate.Bevel; });
try {
    QVOpen.Update.Run();
} catch (e) { // the same plate may have been changed in another assembly since, and have lost a bevel of that
    if (plates.some(function (plate) { return plate.Bevel.GetDiagnostics().length; })) throw e;
}

function withBody(features) { return features.filter(function (f) { return f.GetBodies().length > 0; })[0]; }
var components = QVOpen.PDM.CollaborativeDesign.GetComponents(root);
function usesOf(cut) { return components.filter(function (c) { return c.GetPrototype() === cut.Part; }); }
plates = plates.sort(function (a, b) { return components.indexOf(usesOf(a)[0]) - components.indexOf(usesOf(b)[0]); }).map(function (cut) {
    var copy = withBody(cut.Bevel.GetParents()), plate = withBody(copy.GetParents()).GetBodies()[0], uses = usesOf(cut);
    var lost = plate.GetVolume() - copy.GetBodies()[0].GetVolume();
    return (uses.length > 1 ? cut.Part.GetFullpath().replace(/.*\//, "") + ":" : cut.Part === root ? "" : id(uses[0]) + "/") +
           id(plate).replace(/.*:/, "") + "  " + round(Math.abs(lost)) + " " + unitOf(cut.Part) + "3" +
           (lost < 0 ? " added, up to the root opening" : " taken off") + (uses.length > 1 ? " in each of its " + uses.length + " uses" : "");
});
plates.forEach(function (line, i) { if (plates.indexOf(line) === i) print(line); }); // two uses of one plate may meet
if (missing) print(missing);
joints.filter(function (joint) { return has(joint.GetCurves().map(nameOf), args[0]); }).forEach(function (joint) {
    joint.GetNotes().forEach(function (note) { if (note.Code === 3630293) print(note.Text); }); // another use has another bevel
    if (args.length === 1) nameMisfits(joint);
});
if (alike.length > 1) print("the same bevel: " + alike.map(nameOf).join(", "));
QVOpen.PartCollection.GetContents().forEach(function (part) { if (part !== root && part.GetIsmodified()) part.SaveWith(root); });
