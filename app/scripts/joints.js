// Finds the welding joints between all plates:
//
//     build/seam run app/scripts/joints.js PART.prt [GAP] -o PART.prt
//
// GAP is how far apart two plates may be. Every wall of a bar, tube or profile that touches a plate gets a joint. A
// plate that lies on another one gets a single one, along its longest edge, though it may be welded all round; a sleeve
// gets one at each end. Once faces of a member have the attribute MOLD_FACE = YES (attribute.js writes it), its joints
// run along these faces only. Plates that meet edge to edge in one plane, or are rolled and go on from each other, get a
// butt joint: along marked faces, else where their larger sides are flush. Profiles that go on from each other get one when
// their outer faces are marked, else corners. A round bar touches what it lies on along a line, where it has no edge that a
// joint could follow: it is named, with the faces that groove.js welds. Joints that the part has already are not made again,
// and the bodies of its welds, datums and measurements are no plates.
var gap = args.length ? QVOpen.length(args[0], "the gap", 0) : 0;
QVOpen.include("shared/library.js");
var part = QVOpen.find("");
var bodies = QVOpen.Weld.Inventory.GetPlates(part);

var Joint = QVOpen.Weld.WeldJointBuilder, rules = QVOpen.ScRuleFactory;
var builder = QVOpen.Weld.WeldManager(part).CreateJointBuilder(null);
builder.GetShipcomponent().Set(bodies);
builder.SetDuplicatecheck(true);
if (args.length > 0) builder.SetMaximumfacegap(gap);

function show() { // the new joints, each with a face of both plates
    builder.ShowJoints();
    return builder.GetNewlyCreatedJoints().curves.map(function (curve) {
        var item = builder.GetSingleJoint(curve), type = item.GetWeldtype();
        var faces = type === Joint.WeldTypes.Groove ? [item.GetPrimaryface(), item.GetSecondaryface()] : [item.GetPlacementface(), item.GetTargetface()];
        return {curve: curve, type: type, faces: faces.map(function (face) { return face.GetObjects()[0]; })};
    });
}

// ---- plates in one plane

function nearestOn(edge, point) { return edge.GetPointAt(edge.GetLengthTo(point)); }
// The sides of a plate beside one of its narrow faces, near a point of the joint: [{face, edge, area, at}]. A wide face has
// none.
function sidesBeside(narrow, near) {
    var sides = narrow.GetEdges().map(function (edge) {
        var face = edge.GetFaces().filter(function (face) { return face !== narrow; })[0] || narrow;
        return {face: face, edge: edge, area: face.GetArea()};
    });
    var widest = Math.max.apply(null, sides.map(function (side) { return side.area; }));
    if (widest < 1.499 * narrow.GetArea()) return []; // no round shares, which rounding would decide
    sides = sides.filter(function (side) { return side.area > 0.501 * widest; });
    return sides.filter(function (side, i) {
        side.at = side.face.GetMiddle();
        if (!side.at || side.face.GetKind() === QVOpen.Face.Kind.Plane || sides.length !== 2) return side.at;
        // A rolled plate looks another way in its middle: it is seen across its narrow face.
        var here = nearestOn(side.edge, near), through = way(nearestOn(sides[1 - i].edge, here), here);
        side.at = {Point: here, Normal: scaled(through, 1 / Math.sqrt(dot(through, through)))};
        return true;
    });
}
// Of the sides that look the same way those that are flush, or lie at most half a plate apart; of several the largest, and
// of equal ones those below, so that all bevels of a deck open upwards.
function sidesInOnePlane(faces, curve) {
    var near = curve.GetPointAt(curve.GetLength() / 2), best = null, others = sidesBeside(faces[1], near);
    if (others.length) sidesBeside(faces[0], near).forEach(function (a) {
        others.forEach(function (b) {
            var normal = a.at.Normal, p = a.at.Point, q = b.at.Point, size = Math.sqrt(a.area + b.area);
            if (dot(normal, b.at.Normal) < 1 - 1e-9) return;
            var ranks = [-Math.abs(dot(normal, way(p, q))), size,
                         -size * dot(normal, {X: 0.01, Y: 0.1, Z: 1})];
            var more = ranks.map(function (rank, i) { return best ? rank - best.ranks[i] : size; });
            var first = more.filter(function (m) { return Math.abs(m) > 1e-6 * size; })[0];
            if (first > 0) best = {sides: [a, b], ranks: ranks};
        });
    });
    function isPlate(side, i) { // no profile, whose end has several walls
        var thickness = QVOpen.thickness(side.edge);
        return -best.ranks[0] < 1e-6 * best.ranks[1] + thickness / 2 &&
               faces[i].GetArea() < 1.249 * thickness * side.edge.GetLength();
    }
    return best && best.sides.every(isPlate) ? best.sides : null;
}

// Edges that go on from each other are one joint, such as those round a plate that fills an opening.
function meet(a, b) {
    return [a.GetStartPoint(), a.GetEndPoint()].some(function (p) {
        return [b.GetStartPoint(), b.GetEndPoint()].some(function (q) {
            return Math.abs(p.X - q.X) + Math.abs(p.Y - q.Y) + Math.abs(p.Z - q.Z) < 1e-6 * (a.GetLength() + b.GetLength());
        });
    });
}
function buttOf(joint) { // {faces: [2], edges: [[], []], joints: []}; null for another joint
    var mayBeButt = has([Joint.WeldTypes.Corner, Joint.WeldTypes.Fillet], joint.type);
    var sides = mayBeButt && sidesInOnePlane(joint.faces, joint.curve);
    return sides ? {
        faces: sides.map(function (side) { return side.face; }),
        edges: sides.map(function (side) { return [side.edge]; }),
        joints: [joint]
    } : null;
}
// The edges of another butt as those of this one follow each other, when it goes on from it. On both plates: a notch parts
// the edge of one.
function edgesGoingOn(butt, other) {
    var edges = other.faces[0] === butt.faces[0] ? other.edges : [other.edges[1], other.edges[0]];
    var areSamePlates = other.faces.every(function (face) { return has(butt.faces, face); });
    var goOn = areSamePlates && edges.every(function (those, plate) {
        return those.some(function (edge) {
            return butt.edges[plate].some(function (own) { return own === edge || meet(own, edge); });
        });
    });
    return goOn ? edges : null;
}
function buttsOf(joints) {
    return joints.map(buttOf).filter(Boolean).reduce(function (butts, butt) {
        return butts.filter(function (other) {
            var edges = edgesGoingOn(butt, other);
            if (!edges) return true;
            butt.edges = butt.edges.map(function (own, plate) { return once(own.concat(edges[plate])); });
            butt.joints = other.joints.concat(butt.joints);
            return false;
        }).concat(butt);
    }, []);
}

// Without marked faces they come out as corners, or as T-joints where no side is flush.
function makeButt(butt) {
    function take(collector, rule) { collector.ReplaceRules([rule]); }
    take(builder.GetPrimaryface(), rules.CreateFaceRule([butt.faces[0]]));
    take(builder.GetSecondaryface(), rules.CreateFaceRule([butt.faces[1]]));
    take(builder.GetPrimaryedge(), rules.CreateEdgeRule(butt.edges[0]));
    take(builder.GetSecondaryedge(), rules.CreateEdgeRule(butt.edges[1]));
    return show();
}

// What stands across a groove weld touches the walls of the groove, too.
function isAtGroove(joint) { return joint.type === Joint.WeldTypes.Fillet && QVOpen.isCutByWeld(joint.faces[0]); }

var joints = show(), butts = buttsOf(joints);
var others = joints.filter(isAtGroove).concat(gather(butts, function (butt) { return butt.joints; }));
if (others.length) {
    builder.GetJoint().Set(others.map(function (joint) { return joint.curve; }));
    builder.Delete();
    builder.GetJoint().Set([]);
    joints = joints.filter(function (joint) { return others.indexOf(joint) < 0; });
    builder.SetCreatemethod(Joint.Types.CreateManual);
    builder.SetWeldtype(Joint.WeldTypes.Groove);
    butts.forEach(function (butt) { joints = joints.concat(makeButt(butt)); });
}
if (joints.length > 0) builder.Commit();
else print("no new joints");
builder.GetCommittedObjects().forEach(function (joint, i) {
    var parts = joint.GetUserAttributes().filter(function (a) { return /^Connected Part \d+$/.test(a.Title); });
    var plates = parts.map(function (a) { return a.Value; });
    if (plates.length < 2 || plates[0] === plates[1])
        plates = joints[i].faces.map(function (face) { return id(face.GetBody()); });
    print([joint.GetUserAttribute("Joint_Type"), joint.GetUserAttribute("ID"),
           Math.round(joint.GetCurves()[0].GetLength() * 1000) / 1000, plates.join(", ")].join("  "));
});
QVOpen.include("joints/round_bars.js");
nameLineContacts();
builder.Destroy();
