// Names the flanges that are too narrow for their spots: the site wants these so far from bends and from edges.
QVOpen.include("close.js");

function nearestFace(sheet, p) {
    return sheet.GetFaces().map(function (face) { return {face: face, away: face.GetDistance(p)}; })
                .sort(function (a, b) { return a.away - b.away; })[0].face;
}
function flatsAt(spot) {
    return joinedPlates(spot).map(function (sheet) { return nearestFace(sheet, placeOfPoint(spot)); });
}
// Of the flange between these faces the bend or edge on each side of a spot for which it lacks most: {away, least, isBend}.
// Nothing where the sheet goes on.
function sidesOf(spot, flats, toBend, toEdge, reach) {
    var p = placeOfPoint(spot), up = axisOfSpot(spot), sides = [];
    var across = vectorOf(spot, ["WeldX_i_value", "WeldX_j_value", "WeldX_k_value"]);
    flats.forEach(function (flat) {
        flat.GetEdges().forEach(function (edge) {
            var off = way(edge.GetPointAt(edge.GetLengthTo(p)), p);
            off = moved(off, up, -dot(off, up));
            var away = Math.sqrt(dot(off, off)), along = dot(off, across);
            if (away > reach || Math.abs(along) < 0.7 * away) return;
            var isBend = edge.GetFaces().some(function (face) { // not the narrow face of a cut edge, nor the wall of a hole
                return face.GetKind() !== QVOpen.Face.Kind.Plane && Math.abs(dot(face.GetMiddle().Normal, up)) > 0.1;
            });
            var side = {away: away, least: isBend ? toBend : toEdge, isBend: isBend}, i = along > 0 ? 1 : 0;
            if (!sides[i] || side.least - side.away > sides[i].least - sides[i].away) sides[i] = side;
        });
    });
    return sides[0] && sides[1] ? sides : null;
}
// Tells those that have no better place there, and answers the others. The advisor knows the distances.
function nameNarrowFlanges(spots, advisor) {
    var isMetric = !isInInches(part), unit = " " + unitHere(), told = {};
    var type = QVOpen.Weld.WeldAdvisorCustomerDefault.ResistanceSpot;
    var toBend = advisor.GetCheckZoneRadius(type), toEdge = advisor.GetMinimumEdgeDistance(type);
    function length(x) { return Number(x.toFixed(isMetric ? 1 : 2)) + unit; }
    function setting(name) { return "Weld_Advisor_ResSpot" + name + (isMetric ? "_MU" : "_EU"); }
    var others = spots.filter(function (spot) {
        var sides = spot.HasUserAttribute("WeldX_i_value") && sidesOf(spot, flatsAt(spot), toBend, toEdge, 3 * (toBend + toEdge));
        if (!sides) return true;
        var width = sides[0].away + sides[1].away, least = sides[0].least + sides[1].least;
        if (width >= least) return true;
        var ends = sides.map(function (side) { return side.isBend ? "a bend" : "an edge"; }).sort().join(" and ");
        var line = length(width) + " wide between " + ends + ", and spots need " + length(least);
        (told[line] = told[line] || []).push(spot.GetUserAttribute("ID"));
        return false;
    });
    for (var line in told) print("the flange of " + QVOpen.ranges(told[line]) + " is " + line);
    if (Object.keys(told).length)
        print("  make it wider; or, if the site allows less than " + length(toBend) + " to a bend or " + length(toEdge) + " to an edge, say so in " +
              setting("FaceRadius") + " and " + setting("MinimumEdgeDistance") + ", in the file that --defaults names");
    return others;
}
