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
QVOpen.include("shared/bevels.js");
var root = QVOpen.find("");
var Exit = QVOpen.Weld.JointExitBuilder, manager = QVOpen.Weld.WeldManager(root);

var parts = [root], uses = {}, isIncomplete = false;
(function add(components) {
    components.forEach(function (c) {
        var part = c.GetPrototype();
        if (!part) { // its file cannot be loaded
            isIncomplete = true;
            return;
        }
        uses[c.GetJournalidentifier()] = part;
        if (parts.indexOf(part) < 0) parts.push(part);
        add(c.GetChildren());
    });
})(root.GetComponents());
function features(part, type) {
    return QVOpen.Features.FeatureCollection(part).GetContents().filter(function (f) {
        return type.test(f.GetFeatureType());
    });
}
function jointOf(curve) { return curve.GetUserAttribute("ID"); }
var joints = gather(parts, function (part) { return features(part, /WELD_JOINT/); });
var curves = gather(joints, function (joint) { return joint.GetCurves(); });
var curve = curves.filter(function (c) { return jointOf(c) === args[0]; })[0];
if (!curve)
    throw "there is no joint " + args[0] +
          (curves.length ? ", only " + QVOpen.ranges(curves.map(jointOf)) : ": joints.js makes them");

var Types = QVOpen.Weld.WeldJointBuilder.WeldTypes;
function read(curve) {
    var values = manager.CreateEdgePrepValuesBuilder();
    values.GetJoint().Add(curve);
    values.ReadEdgePrepValuesFromCurve(curve);
    return values;
}
function usesOf(part) { return Object.keys(uses).filter(function (component) { return uses[component] === part; }); }

function bevelledFaces(exit) {
    var type = exit.GetWeldtype();
    return type === Types.Groove ? [exit.GetPrimaryface(), exit.GetSecondaryface()]
         : type === Types.Fillet ? [exit.GetPlacementface()]
                                 : [exit.GetPlacementface(), exit.GetTargetface()];
}

// The edges from which the plates are bevelled: one of a butt joint on each side, else one of the standing plate. A groove
// weld may have cut them away.
function edgesOf(exit) {
    var picked = exit.GetWeldtype() === Types.Groove ? [exit.GetPrimaryedge(), exit.GetSecondaryedge()] : [exit.GetMasteredge()];
    return picked.map(function (edges) { return edges.GetObjects()[0]; });
}
function groovesOn(exit) {
    return groovesAlong(curve, gather(bevelledFaces(exit).concat([exit.GetTargetface()]), function (faces) { return faces.GetObjects(); }));
}

// The same for two joints when they bevel the same edges of the same files: how far their middles are from all faces.
function placeInFiles(curve) {
    var values = read(curve);
    var start = curve.GetStartPoint(), end = curve.GetEndPoint();
    var place = gather(bevelledFaces(values.GetJointexitbuilder()), function (faces) {
        var face = faces.GetObjects()[0], name = /^((?:C\d+\/)*)(.*)$/.exec(face.GetJournalidentifier());
        var part = uses[name[1].slice(0, -1)] || root;
        return [parts.indexOf(part), name[2]].concat(face.GetBody().GetFaces().map(function (other) {
            var c = other.GetCentroid(), across = ["X", "Y", "Z"].map(function (x) { return c[x] - (start[x] + end[x]) / 2; });
            return Math.sqrt(across.reduce(function (sum, d) { return sum + d * d; }, 0));
        }));
    });
    values.Destroy();
    return place;
}
var alike = [curve];
if (parts.some(function (part) { return usesOf(part).length > 1; })) {
    var place = placeInFiles(curve);
    alike = curves.filter(function (other) {
        var its = placeInFiles(other);
        return its.length === place.length &&
               its.every(function (x, i) { return x === place[i] || Math.abs(x - place[i]) < 1e-6 * place[i]; });
    });
}
function isTheJoint(curve) { return alike.map(jointOf).indexOf(jointOf(curve)) >= 0; }

function fileOf(part) { return part.GetFullpath().replace(/.*\//, ""); }

// Plates of unlike thickness may share their middle plane, with no sides flush. Then their lands miss each other.
function stepOf(exit) {
    return Math.abs(stepBetween([exit.GetPrimaryface(), exit.GetSecondaryface()].map(function (faces) { return faces.GetObjects()[0]; })));
}
var missing = "";
function enter(angle, land, gap) {
    var values = read(curve);
    values.GetJoint().Set(alike);
    var exit = values.GetJointexitbuilder(), type = exit.GetWeldtype(), units = unitsOf(curve);
    var thicknesses = edgesOf(exit).map(function (edge, i) {
        var told = i ? exit.GetSecondaryThickness(curve) : exit.GetPrimaryThickness(curve);
        var thickness = told / units || thicknessAt(edge), plate = id(edge.GetBody());
        if (!thickness) throw plate + " is no flat plate: give it the attribute THICKNESS with attribute.js";
        if (thickness <= land) throw plate + " is " + thickness + " thick, too thin for a land of " + land;
        return thickness;
    });
    if (type === Types.Corner) thicknesses.push(thicknesses[0]);

    // Steps count from the flush faces of a butt joint, and from the outside of a corner.
    var bevelled = type === Types.Groove ? "Lower" : "Upper", unused = type === Types.Groove ? "Upper" : "Lower";
    thicknesses.forEach(function (thickness, i) {
        exit.SetSide(i ? Exit.BodySide.Second : Exit.BodySide.First);
        ["UpperChamfer", unused, "LowerChamfer"].forEach(function (p) { exit.SetEdgePrepValues(Exit.Positions[p], 0, 0); });
        exit.SetEdgePrepValues(Exit.Positions[bevelled], (thickness - land) * units, angle);
        exit.SetEdgePrepValues(Exit.Positions.Middle, land * units, 0);
    });
    var step = type === Types.Groove ? +stepOf(exit).toPrecision(6) : 0;
    var isFlushBehind = Math.abs(step - Math.abs(thicknesses[0] - thicknesses[1])) < 1e-4 * step; // since one was exchanged
    if (2 * step > land)
        missing = "the lands lie " + step + " out of line, as " +
                  (isFlushBehind ? "the plates are flush on the other side now: delete.js takes the joint away, and joints.js lays it anew there"
                                 : "no sides of the plates are flush: with a LAND of " +
                                       +(step + Math.max(land, step)).toPrecision(6) + " they face each other");
    values.SetRootopening(gap * units);
    values.SetValuesoption(QVOpen.Weld.EdgePrepValuesBuilder.Option.Entered);
    values.Commit();
    values.Destroy();
}

var known = read(curve);
if (known.GetJointexitbuilder().GetWeldtype() === Types.Lap) throw "a lap joint has no edges to bevel";
if (isIncomplete && bevelledFaces(known.GetJointexitbuilder()).some(function (faces) { return !faces.GetObjects().length; }))
    throw "a plate of " + args[0] + " is missing";
var grooves = groovesOn(known.GetJointexitbuilder());
if (grooves.length)
    throw "the plates are cut along " + args[0] + " already, as by a groove weld: take that weld away with delete.js, " +
          "then bevel them, and weld them again:" + bevelAgain(args[0], grooves, args.slice(1), QVOpen.commandInstead);
known.Destroy();
if (sizes.length) enter.apply(null, sizes);

function cuts(part) {
    return bevelsIn(part).filter(function (bevel) { return bevel.curves.some(isTheJoint); })
                         .map(function (bevel) { return bevel.feature; });
}
var builder = manager.CreateEdgePrepBuilder(null); // which cuts what lacks
builder.GetWeldobjects().Set(alike); // a cut for each, which the others keep when one of the joints is deleted
builder.Commit();
var code = builder.GetErrorcode();
builder.Destroy();
if (code) throw args[0] + " could not be cut, error " + code + ": " +
                (args.length > 1 ? "its ends are those of round bars, or no place for this bevel; try a smaller angle or a larger land"
                                 : "a joint without bevels from the site's rules needs ANGLE LAND GAP; those rules " +
                                   "only count for plates that have the attribute THICKNESS");

try { // the same plate may have been changed or cut in another assembly since
    QVOpen.Update.Run();
} catch (e) {
    if (!parts.some(hasLostBevelsOfOthers)) throw e;
}
function withBody(features) { return features.filter(function (f) { return f.GetBodies().length > 0; })[0]; }
parts.forEach(function (part) {
    var told = {}, times = usesOf(part), place = times.length > 1 ? fileOf(part) + ":" : part === root ? "" : times[0] + "/";
    cuts(part).forEach(function (cut) {
        var copy = withBody(cut.GetParents()), plate = withBody(copy.GetParents());
        var lost = plate.GetBodies()[0].GetVolume() - copy.GetBodies()[0].GetVolume();
        var plateName = id(plate.GetBodies()[0]).replace(/.*:/, "");
        if (told[plateName]) return;
        told[plateName] = true;
        print(place + plateName + "  " +
              Number(Math.abs(lost).toPrecision(6)) + " " + unitOf(part) + "3" +
              (lost < 0 ? " added, up to the root opening" : " taken off") +
              (times.length > 1 ? " in each of its " + times.length + " uses" : ""));
    });
    if (hasLostBevelsOfOthers(part))
        print("  " + fileOf(part) + " has lost its bevel for another assembly: run bevel.js there again, with the joint alone");
});
if (missing) print(missing);
if (args.length === 1)
    joints.filter(function (joint) { return joint.GetCurves().map(jointOf).indexOf(jointOf(curve)) >= 0; }).forEach(nameMisfits);
if (alike.length > 1) print("the same bevel: " + alike.map(jointOf).join(", "));
parts.forEach(function (part) { if (part !== root && part.GetIsmodified()) part.SaveWith(root); });
