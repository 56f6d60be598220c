// Stands a datum pin in every hole and slot of a face:  seam run datum.js PART.prt FACE -o PART.prt
// Puts a datum surface on a face, near a point:         seam run datum.js PART.prt FACE X Y Z -o PART.prt
//
// "seam show PART.prt" lists the faces. Pins and surfaces point into the sheet. A surface snaps to whole coordinates.
if (args.length !== 1 && args.length !== 4) throw "datum.js needs a face and, for a datum surface, a point on it, such as O2/F.6 or O2/F.6 100 50 0";

var face = QVOpen.find(args[0]), rules = QVOpen.ScRuleFactory, manager = QVOpen.Weld.WeldManager(QVOpen.find(""));
if (!face.GetHoleEdges) throw args[0] + " is no face";

function finish(datum) {
    var made = datum.Commit();
    function three(titles) { return titles.map(function (t) { return +made.GetUserAttribute(t).toFixed(3) + 0; }).join(" "); }
    datum.Destroy();
    print(made.GetName() + "  at " + three(["X_Pos", "Y_Pos", "Z_Pos"]) +
          "  along " + three(["AXIS_DIRECTION_X", "AXIS_DIRECTION_Y", "AXIS_DIRECTION_Z"]));
}

// The edges of each hole: those that lead from one to the next.
function openings(edges) {
    function key(p) { return [p.X, p.Y, p.Z].map(function (n) { return n.toFixed(3); }).join(); }
    return edges.reduce(function (holes, edge) {
        var ends = [key(edge.GetStartPoint()), key(edge.GetEndPoint())], hole = {edges: [edge], ends: ends};
        return holes.filter(function (other) {
            if (!other.ends.some(function (end) { return ends.indexOf(end) >= 0; })) return true;
            hole = {edges: other.edges.concat(hole.edges), ends: other.ends.concat(hole.ends)};
            return false;
        }).concat(hole);
    }, []).map(function (hole) { return hole.edges; });
}

if (args.length === 1) {
    var holes = openings(face.GetHoleEdges());
    if (!holes.length) throw args[0] + " has no hole";
    holes.forEach(function (edges) {
        var pin = manager.CreateDatumPinBuilder(null);
        pin.SetCustomtypename("pin");
        pin.GetBoundarycurve().ReplaceRules([rules.CreateEdgeRule(edges)]);
        try {
            pin.InitializeAxis();
        } catch (e) {
            if (e.code !== 3630155) throw e; // neither round nor a slot: the pin stands in the middle all the same
        }
        finish(pin);
    });
} else {
    var surface = manager.CreateDatumSurfaceBuilder(null);
    surface.SetCustomtypename("Surface");
    surface.GetRestingface().ReplaceRules([rules.CreateFaceRule([face])]);
    surface.InitializeAxis({X: +args[1], Y: +args[2], Z: +args[3]});
    finish(surface);
}
