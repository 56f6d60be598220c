// Welds two plates in a groove, which is cut into them:
//
//     seam run groove.js PART.prt FACE1 FACE2 SHAPE DEPTH ANGLE [OPENING] -o PART.prt
//
// The faces are the TOP faces, as "seam show PART.prt" lists them; several of one plate are joined with "+".
var Types = QVOpen.Weld.WeldGrooveBuilder.Types;
var shapes = {square: Types.SquareButt, v: Types.VGroove, bevel: Types.BevelGroove, u: Types.UGroove, j: Types.JGroove,
              "flared-v": Types.FlaredVGroove, "flared-bevel": Types.FlaredBevelGroove};
if (args.length < 5 || args.length > 6 || !shapes.hasOwnProperty(args[2].toLowerCase()))
    throw "groove.js needs the top face of each plate, a shape (" + Object.keys(shapes).join(", ") +
          "), the depth and the angle, such as O2/F.6 O3/F.6 v 10 60";

// Far faces and deep grooves would give a weld that hangs in the air.
function found(names) { return names.split("+").map(QVOpen.find); }
function thickness(faces) { // at most; a tube or round bar is measured, as its outside is larger than what lies below
    var even = faces[0].GetBody().GetVolume() / Math.max.apply(null, faces.map(function (face) { return face.GetArea(); }));
    return faces.reduce(function (most, face) {
        return face.GetKind() === QVOpen.Face.Kind.Plane ? most : Math.max(most, QVOpen.thickness(null, face));
    }, even);
}
function apart(a, b) { // at least: between the boxes of two faces
    a = a.GetBox();
    b = b.GetBox();
    return Math.sqrt(["X", "Y", "Z"].reduce(function (sum, x) {
        return sum + Math.pow(Math.max(0, a.Min[x] - b.Max[x], b.Min[x] - a.Max[x]), 2);
    }, 0));
}
var first = found(args[0]), second = found(args[1]), depth = Number(args[3]);
first.concat(second).forEach(function (face) {
    if (!face.GetHoleEdges) throw face.GetJournalidentifier() + " is no face";
});
var gap = Math.min.apply(null, first.map(function (a) {
    return Math.min.apply(null, second.map(function (b) { return apart(a, b); }));
}));
if (gap > 2 * depth + Number(args[5] || 0))
    throw args[0] + " and " + args[1] + " lie " + +gap.toPrecision(4) + " apart, too far for a groove of depth " + args[3];
var thickest = Math.max(thickness(first), thickness(second));
if (depth > 1.05 * thickest)
    throw "a groove of depth " + args[3] + " is deeper than the plates, which are " + +thickest.toPrecision(3) + " thick";

// Where the plates of a joint are flush its bevels leave a land, which a weld from there may not cut through.
var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part);
function id(object) { return object.GetJournalidentifier(); }
function behind(face, curve) { // on the other side of its plate
    var thickness = QVOpen.thickness(curve, face), here = face.GetMiddle();
    function along(v) { return here.Normal.X * v.X + here.Normal.Y * v.Y + here.Normal.Z * v.Z; }
    return face.GetBody().GetFaces().filter(function (other) {
        var there = other.GetMiddle(), depth = along(here.Point) - along(there.Point);
        return along(there.Normal) < -1 + 1e-9 && Math.abs(depth - thickness) < 1e-6 * thickness;
    })[0];
}
function refuseFromBehind(curve) {
    var values = manager.CreateEdgePrepValuesBuilder(), Positions = QVOpen.Weld.JointExitBuilder.Positions, land = 0;
    values.GetJoint().Add(curve);
    values.ReadEdgePrepValuesFromCurve(curve);
    var exit = values.GetJointexitbuilder();
    var isBevelled = ["UpperChamfer", "Upper", "Middle", "Lower", "LowerChamfer"].some(function (position) {
        var step = exit.GetEdgePrepValues(Positions[position]);
        if (!step.angle) land += step.thickness;
        return step.angle;
    });
    var flush = exit.GetPrimaryface().GetObjects().concat(exit.GetSecondaryface().GetObjects()), names = flush.map(id);
    values.Destroy();
    if (isBevelled && land > 0 && depth > land && [first, second].every(function (faces) {
        return faces.some(function (face) { return names.indexOf(id(face)) >= 0; });
    }))
        throw curve.GetUserAttribute("ID") + " is bevelled from the other side: weld it there, between " +
              flush.map(function (face) { return id(behind(face, curve)); }).join(" and ");
}
QVOpen.Features.FeatureCollection(part).GetContents().forEach(function (joint) {
    if (joint.GetUserAttribute("Joint_Type") === "Butt") joint.GetCurves().forEach(refuseFromBehind);
});

// A plate that goes on beyond the joint keeps the rest of its edge. What is shorter than the groove is deep would be a sliver.
function endTogether() {
    function edges(faces) { return Array.prototype.concat.apply([], faces.map(function (face) { return face.GetEdges(); })); }
    var others = edges(second);
    return edges(first).some(function (edge) {
        var from = edge.GetStartPoint(), to = edge.GetEndPoint(), length = edge.GetLength();
        function along(p) {
            return ["X", "Y", "Z"].reduce(function (sum, x) { return sum + (p[x] - from[x]) * (to[x] - from[x]); }, 0) / length;
        }
        return others.some(function (other) {
            var ends = [along(other.GetStartPoint()), along(other.GetEndPoint())];
            return Math.abs(Math.min(ends[0], ends[1])) < depth && Math.abs(Math.max(ends[0], ends[1]) - length) < depth;
        });
    });
}

function pick(collector, faces) { collector.ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule(faces)]); }

var groove = manager.CreateWeldGroove1Builder(null);
pick(groove.GetFaceset1(), first);
pick(groove.GetFaceset2(), second);
groove.SetType(shapes[args[2].toLowerCase()]);
if (!endTogether()) groove.SetPrepareedges(QVOpen.Weld.WeldGrooveBuilder.Prepare.WeldLimits);
groove.GetPenetrationdepth().SetFormula(args[3]);
groove.GetGrooveangle().SetFormula(args[4]);
if (args.length > 5) {
    groove.SetIsrootopening(true);
    groove.GetRootopening().SetFormula(args[5]);
}
groove.Commit();
var made = groove.GetCommittedObjects(); // links, if there are any, the weld, and their set
var weld = made[made.length - 2], inches = part.GetPartunits() === QVOpen.Part.Units.Inches;
print("welded " + weld.GetName() + "  " + Number(weld.GetBodies()[0].GetVolume().toPrecision(6)) + (inches ? " in3" : " mm3"));
groove.Destroy();
