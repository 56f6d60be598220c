// Spots that stand close to an edge since their sheet was changed, and could stand farther in.

// The nearest edge of a face that the spot lies on: how far it is along the sheet, and the way from there to the spot.
function nearestEdge(p, normal, faces) {
    return gather(faces, function (face) { return face.GetEdges(); }).map(function (edge) {
        var off = way(edge.GetPointAt(edge.GetLengthTo(p)), p), along = moved(off, normal, -dot(off, normal));
        return {away: Math.sqrt(dot(along, along)), along: along};
    }).sort(function (a, b) { return a.away - b.away; })[0];
}
// On a narrow flange a spot in its middle is as far from the edges as it can be. Where the sheets are bent, the middles of
// their faces are up to a thickness apart.
function hasMoreRoomFartherIn(spot, limit) {
    var p = placeOf(spot.feature), normal = axisOf(spot.feature), faces = gather(spot.picked, function (picked) { return picked; });
    var edge = nearestEdge(p, normal, faces), missing = limit - edge.away;
    if (!edge.away || missing <= 0) return false;
    var farther = moved(p, edge.along, (missing + (isMetric ? 2 : 0.08)) / edge.away);
    return nearestEdge(farther, normal, faces).away > limit;
}
var checks = QVOpen.Weld.WeldAdvisorCheckerType;
function nameSpotsAside(all, check, asideOf, hasRoom) {
    var spots = all.filter(isSpot), found = beyondLimit(check, spots.map(function (spot) { return spot.feature; }));
    var aside = spots.filter(function (spot) {
        var measured = found[spot.feature.GetUserAttribute("ID")];
        return measured && hasRoom(spot, measured[1]);
    }).map(function (spot) { return spot.name; });
    if (!aside.length) return;
    print(QVOpen.ranges(aside) + " stand close to " + asideOf + ", and there is more room farther in. This lays them anew:");
    print("  " + QVOpen.command("delete.js", QVOpen.ranges(aside)));
    print("  " + QVOpen.command("spots.js", wordsToFill(aside)));
}
function nameSpotsAtEdges(all) {
    nameSpotsAside(all, checks.MinimumEdgeDistance, "an edge", hasMoreRoomFartherIn);
    // The faces of a sheet end where it is bent. The advisor looks 8 mm around, and a narrow flange has less.
    nameSpotsAside(all, checks.FacePlanarity, "a bend", function (spot) {
        return [8, 5].some(function (away) { return hasMoreRoomFartherIn(spot, isMetric ? away : away / 25.4); });
    });
}
