// Makes one groove weld between faces of two plates.
QVOpen.include("../shared/units.js");
var Types = QVOpen.Weld.WeldGrooveBuilder.Types;
var shapes = {square: Types.SquareButt, v: Types.VGroove, bevel: Types.BevelGroove, u: Types.UGroove, j: Types.JGroove,
              "flared-v": Types.FlaredVGroove, "flared-bevel": Types.FlaredBevelGroove};

// The plates that lie on a joint of flush faces, where nobody can weld it from that side, and on which share of its length.
function coversOf(faces) {
    var normal = faces[0][0].GetMiddle().Normal, touching = 0.5 / millimetresIn(part);
    function isFlat(face) { return face.GetKind() === QVOpen.Face.Kind.Plane; }
    if (!faces[0].concat(faces[1]).every(function (face) { return isFlat(face) && dot(normal, face.GetMiddle().Normal) > 1 - 1e-6; }))
        return {names: [], share: 0};
    var rim = gather(faces[0], function (face) {
        return gather(face.GetEdges(), function (edge) {
            return [1, 3, 5, 7, 9, 11, 13, 15, 17, 19].map(function (i) { return edge.GetPointAt(i / 20 * edge.GetLength()); });
        });
    }).map(function (p) {
        return {point: p, apart: Math.min.apply(null, faces[1].map(function (face) { return face.GetDistance(p); }))};
    });
    var least = Math.min.apply(null, rim.map(function (place) { return place.apart; })) + touching;
    var places = rim.filter(function (place) { return place.apart < least; }), covered = [];
    var joined = faces[0].concat(faces[1]).map(function (face) { return id(face.GetBody()); });
    var names = plates.filter(function (plate) {
        if (has(joined, plate.name)) return false;
        var below = null, found = places.filter(function (place) {
            var p = place.point;
            if (gapBetween(plate.box, boxOf(p, p)) > touching) return false;
            below = below || plate.body.GetFaces().filter(function (face) { return !isFlat(face) || dot(normal, face.GetMiddle().Normal) < -0.5; });
            return below.some(function (face) { return face.GetDistance(p) < touching; });
        });
        covered = covered.concat(found.filter(function (place) { return !has(covered, place); }));
        return found.length > 0;
    }).map(function (plate) { return plate.name; });
    return {names: names, share: covered.length / places.length};
}
// From a size: {faces: [2], type, depths: [1 or 2], angle, opening, land, chamfer}.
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
    groove.Commit();
    var made = groove.GetCommittedObjects(); // links, if there are any, the weld, and their set
    groove.Destroy();
    return made[made.length - 2];
}
