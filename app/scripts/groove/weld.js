// Makes one groove weld between faces of two plates.
var Types = QVOpen.Weld.WeldGrooveBuilder.Types;
var shapes = {square: Types.SquareButt, v: Types.VGroove, bevel: Types.BevelGroove, u: Types.UGroove, j: Types.JGroove,
              "flared-v": Types.FlaredVGroove, "flared-bevel": Types.FlaredBevelGroove};

// A plate that goes on beyond the joint keeps the rest of its edge. What is shorter than the groove is deep would be a sliver.
function endTogether(plates, depth) {
    function edges(faces) { return gather(faces, function (face) { return face.GetEdges(); }); }
    var others = edges(plates[1]);
    return edges(plates[0]).some(function (edge) {
        var from = edge.GetStartPoint(), to = edge.GetEndPoint(), length = edge.GetLength();
        function along(p) { return dot(way(from, p), way(from, to)) / length; }
        return others.some(function (other) {
            var ends = [along(other.GetStartPoint()), along(other.GetEndPoint())];
            return Math.abs(Math.min(ends[0], ends[1])) < depth && Math.abs(Math.max(ends[0], ends[1]) - length) < depth;
        });
    });
}
// From a size: {faces: [2], type, depths: [1 or 2], angle, opening, land}.
function makeGroove(size) {
    var groove = manager.CreateWeldGroove1Builder(null);
    pick(groove.GetFaceset1(), size.faces[0]);
    pick(groove.GetFaceset2(), size.faces[1]);
    groove.SetType(size.type);
    if (!endTogether(size.faces, size.depths[0])) groove.SetPrepareedges(QVOpen.Weld.WeldGrooveBuilder.Prepare.WeldLimits);
    groove.GetPenetrationdepth().SetFormula(String(size.depths[0]));
    if (size.depths.length > 1 && size.depths[1] !== size.depths[0]) {
        groove.SetWeldsymmetric(false);
        groove.GetSecondpenetrationdepth().SetFormula(String(size.depths[1]));
    }
    groove.GetGrooveangle().SetFormula(String(size.angle));
    if (size.opening !== undefined) {
        groove.SetIsrootopening(true);
        groove.GetRootopening().SetFormula(String(size.opening));
    }
    if (size.land) {
        groove.SetIsrootpenetration(true);
        groove.GetRootpenetration().SetFormula(String(size.land));
    }
    groove.Commit();
    var made = groove.GetCommittedObjects(); // links, if there are any, the weld, and their set
    groove.Destroy();
    return made[made.length - 2];
}
