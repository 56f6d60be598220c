// Stands a datum pin in every hole and slot of a face, or puts a datum surface on a face, near a point:
//
//     build/seam run app/scripts/datum.js PART.prt FACE [HOLDS] -o PART.prt
//     build/seam run app/scripts/datum.js PART.prt FACE X,Y,Z [HOLDS] -o PART.prt
//
// "seam show PART.prt" lists the faces. Pins and surfaces point into the sheet. A surface snaps to whole millimetres, or to
// twentieths of an inch, unless the face ends before. The body of a datum only shows where it is, in the size that the site
// sets for all of them (Weld_PinLocatorCustom0_SolidRadius_MU), whatever the size of the hole.
// HOLDS says in which directions of the part a datum holds the sheet, such as X or XY. Without it a surface holds along
// its axis, a pin across that, and one in a slot only across the slot.
QVOpen.include("shared/library.js");
var holds = /^[XYZ]+$/i.test(args[args.length - 1]) ? args.pop().toLowerCase() : "";
var near = QVOpen.points(args.slice(1));
if (!args.length || near.length > 1)
    throw "datum.js needs a face and, for a datum surface, a point on it, such as O2/F.6 or O2/F.6 100,50,0";

var face = QVOpen.find(args[0]), rules = QVOpen.ScRuleFactory, manager = QVOpen.Weld.WeldManager(QVOpen.find(""));
if (!face.GetHoleEdges) throw args[0] + " is no face";

function finish(datum) {
    if (holds) ["x", "y", "z"].forEach(function (axis) { datum["SetPrincipalaxis" + axis](holds.indexOf(axis) >= 0); });
    var made = datum.Commit();
    function three(titles) { return titles.map(function (t) { return +made.GetUserAttribute(t).toFixed(3) + 0; }).join(" "); }
    datum.Destroy();
    print(made.GetName() + "  at " + three(["X_Pos", "Y_Pos", "Z_Pos"]) +
          "  along " + three(["AXIS_DIRECTION_X", "AXIS_DIRECTION_Y", "AXIS_DIRECTION_Z"]));
}

// The direction of the part along which a slot leaves its pin free; none for a round or square hole. A slot may have flat
// ends with rounded corners, but its sides are at least twice as long as these.
function free(edges) {
    var straight = edges.map(function (edge) { return way(edge.GetStartPoint(), edge.GetEndPoint()); }).filter(function (line, i) {
        return Math.sqrt(dot(line, line)) > 0.9999 * edges[i].GetLength();
    }).sort(function (a, b) { return dot(b, b) - dot(a, a); });
    var side = straight[0], along = 0, across = 0;
    straight.forEach(function (line) {
        var length = Math.sqrt(dot(line, line));
        if (Math.abs(dot(line, side)) > 0.99 * length * Math.sqrt(dot(side, side))) along += length;
        else across += length;
    });
    if (!side || along < 1.999 * across) return "";
    return axes.reduce(function (most, x) { return Math.abs(side[x]) > Math.abs(side[most]) ? x : most; }).toLowerCase();
}

if (!near.length) {
    if (!face.GetHoleCount()) throw args[0] + " has no hole";
    for (var i = 0; i < face.GetHoleCount(); ++i) {
        var edges = face.GetHole(i), pin = manager.CreateDatumPinBuilder(null);
        pin.SetCustomtypename("pin");
        pin.GetBoundarycurve().ReplaceRules([rules.CreateEdgeRule(edges)]);
        try {
            pin.InitializeAxis();
        } catch (e) {
            if (e.code !== 3630155) throw e; // neither round nor a slot: the pin stands in the middle all the same
        }
        if (free(edges)) pin["SetPrincipalaxis" + free(edges)](false);
        finish(pin);
    }
} else {
    var surface = manager.CreateDatumSurfaceBuilder(null);
    surface.SetCustomtypename("Surface");
    surface.GetRestingface().ReplaceRules([rules.CreateFaceRule([face])]);
    function where() { return [surface.GetXcoordinate(), surface.GetYcoordinate(), surface.GetZcoordinate()]; }
    function liesOnFace(snap) {
        surface.SetSnappointtogrid(snap);
        surface.InitializeAxis(near[0]);
        surface.SetSnappointtogrid(false);
        var before = where();
        surface.MoveMinimumDistance();
        var stays = where().every(function (x, i) { return Math.abs(x - before[i]) < 1e-4; });
        surface.SetSnappointtogrid(snap);
        return stays;
    }
    if (!liesOnFace(true) && !liesOnFace(false)) throw args.slice(1).join(" ") + " lies beside " + args[0];
    finish(surface);
}
