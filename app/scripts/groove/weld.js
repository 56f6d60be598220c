// Makes one groove weld between faces of two plates.
QVOpen.include("../shared/library.js");
var Types = QVOpen.Weld.WeldGrooveBuilder.Types;
var shapes = {square: Types.SquareButt, v: Types.VGroove, bevel: Types.BevelGroove, u: Types.UGroove, j: Types.JGroove,
              "flared-v": Types.FlaredVGroove, "flared-bevel": Types.FlaredBevelGroove};

function isFlat(face) { return face.GetKind() === QVOpen.Face.Kind.Plane; }
// The plates that lie on the weld of a joint of flush faces, where nobody can weld it from that side.
function coversOf(weld, faces) {
    var normal = faces[0][0].GetMiddle().Normal, touching = 0.5 / millimetresIn(part), joined = faces[0].concat(faces[1]);
    if (!joined.every(function (face) { return isFlat(face) && dot(normal, face.GetMiddle().Normal) > 1 - 1e-6; })) return [];
    var top = weld.GetFaces().filter(function (face) { return dot(normal, face.GetMiddle().Normal) > 0.5; });
    var places = gather(gather(top, function (face) { return face.GetEdges(); }), function (edge) {
        return [1, 3, 5, 7, 9, 11, 13, 15, 17, 19].map(function (i) { return edge.GetPointAt(i / 20 * edge.GetLength()); });
    });
    return plates.filter(function (plate) {
        if (joined.some(function (face) { return id(face.GetBody()) === plate.name; })) return false;
        var near = places.filter(function (p) { return gapBetween(plate.box, boxOf(p, p)) <= touching; });
        return near.length > 0 && plate.body.GetFaces().some(function (face) {
            return (!isFlat(face) || dot(normal, face.GetMiddle().Normal) < -0.5) && near.some(function (p) { return face.GetDistance(p) < touching; });
        });
    }).map(function (plate) { return plate.name; });
}
// Far faces would give a weld that hangs in the air.
function refuseInTheAir(size) {
    var first = size.faces[0], second = size.faces[1], depth = size.depths[0];
    first.concat(second).forEach(function (face) {
        if (!face.GetHoleEdges) throw id(face) + " is no face";
    });
    var gap = Math.min.apply(null, first.map(function (a) {
        return Math.min.apply(null, second.map(function (b) { return gapBetween(a.GetBox(), b.GetBox()); })); // at least
    }));
    if (gap > 2 * depth + Number(size.opening || 0))
        throw namesOf(first) + " and " + namesOf(second) + " lie " + +gap.toPrecision(4) + " apart, too far for a groove of depth " + depth;
}
// From a size: {faces: [2], type, depths: [1 or 2], angle, opening, land, chamfer, isPicked: not those of a joint}.
function makeGroove(size) {
    var groove = manager.CreateWeldGroove1Builder(null);
    pick(groove.GetFaceset1(), size.faces[0]);
    pick(groove.GetFaceset2(), size.faces[1]);
    groove.SetType(size.type);
    groove.GetPenetrationdepth().SetFormula(String(size.depths[0]));
    if (size.depths.length > 1 && size.depths[1] !== size.depths[0]) {
        groove.SetWeldsymmetric(false);
        groove.GetSecondpenetrationdepth().SetFormula(String(size.depths[1]));
    }
    groove.GetGrooveangle().SetFormula(String(size.angle));
    if (size.opening !== undefined) {
        groove.SetIsrootopening(true);
        groove.GetRootopening().SetFormula(String(size.opening));
        if (size.opening > 0 && size.opening < groove.GetDistancetolerance()) groove.SetDistancetolerance(size.opening / 2);
    }
    if (size.land) {
        groove.SetIsrootpenetration(true);
        groove.GetRootpenetration().SetFormula(String(size.land));
    }
    if (size.chamfer) groove.SetChamferangle(size.chamfer);
    if ((size.isPicked || !(size.opening || size.chamfer)) && groove.AskEdgesPrepared()) groove.SetEdgetype(QVOpen.Weld.WeldGrooveBuilder.Edge.Prepared); // it cuts no second bevels
    groove.Commit();
    var made = groove.GetCommittedObjects(); // links, if there are any, the weld, and their set
    groove.Destroy();
    return made[made.length - 2];
}
