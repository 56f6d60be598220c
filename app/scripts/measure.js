// Lays measurement points along a trim edge:
//
//     build/seam run app/scripts/measure.js PART.prt FACES EDGES GRID [hem] -o PART.prt
//
// Faces and edges are those that "seam show PART.prt --edges" lists; several are joined with "+". On each line of the
// grid that the edges cross steeply it puts a point on the edge, and one beside it on the faces. With "hem" the sheet is
// folded over at the edges, and the point lies on the outermost line of the fold: the faces are then those on both sides
// of the edges. Places that are measured already get no second point.
if (args.length < 3 || (args.length > 3 && args[3] !== "hem")) throw "measure.js needs the faces, their edges and the spacing of the grid, such as O2/F.6 'O2/E(F.3|F.6)' 25";

QVOpen.include("shared/library.js");
var part = QVOpen.find(""), rules = QVOpen.ScRuleFactory, grid = QVOpen.length(args[2], "the spacing of the grid");
function text(numbers) { return numbers.map(function (n) { return +n.toFixed(3) + 0; }).join(" "); }
function measured() {
    return QVOpen.Weld.Inventory.GetWelds(part).filter(function (shown) { return shown.Weld.HasUserAttribute("Measurement Type"); });
}
function pointOf(shown) { return shown.Objects.filter(function (object) { return object.GetCoordinates; })[0].GetCoordinates(); }
function place(shown) {
    var p = pointOf(shown);
    return text([p.X, p.Y, p.Z]);
}

var faces = found(args[0]);
found(args[1]).forEach(function (edge) {
    if (edge.GetFaces && !edge.GetFaces().some(function (face) { return has(faces, face); }))
        throw edge.GetJournalidentifier() + " is no edge of " + args[0] + ", but of " + edge.GetFaces().map(id).join(" and ");
});
var known = {};
function isKnown(shown) {
    var key = shown.Weld.GetUserAttribute("Measurement Type") + " at " + place(shown), known_before = known[key];
    known[key] = true;
    return known_before;
}
measured().forEach(isKnown);

function lay(edges, steep) { // nothing where no line of the grid crosses them steeply
    var pattern = QVOpen.Weld.WeldManager(part).CreateEasyPatternBuilder(null);
    pattern.GetSurfacevectorface().ReplaceRules([rules.CreateFaceRule(faces)]);
    pattern.GetPatternpath().ReplaceRules([rules.CreateEdgeRule(edges)]);
    pattern.SetGridincrement(grid);
    if (steep) pattern.SetGridangletolerance(steep);
    if (args[3]) pattern.SetType(QVOpen.Weld.EasyPatternBuilder.Types.HemAndSurface);
    try {
        pattern.Commit();
    } catch (e) {
        if (e.code !== 3630115) throw e;
    } finally {
        pattern.Destroy();
    }
}
function laid() { return measured().filter(function (shown) { return QVOpen.isNew(shown.Weld); }); }
// Those with no point between their ends: one on a corner may belong to the next edge.
function withoutPoints(edges) {
    var there = laid(), near = there.map(function (shown) {
        var p = pointOf(shown);
        return edges.map(function (edge) { return distance(edge.GetPointAt(edge.GetLengthTo(p)), p); });
    });
    return edges.filter(function (edge, i) {
        return !there.some(function (shown, k) {
            var along = edge.GetLengthTo(pointOf(shown)) / edge.GetLength();
            return along > 1e-6 && along < 1 - 1e-6 && near[k][i] <= Math.min.apply(null, near[k]);
        });
    });
}
function layEach(edges, steep) { // a pattern takes one closed line, but a face may have the rims of many holes
    grouped(edges, function (a, b) {
        return [a.GetStartPoint(), a.GetEndPoint()].some(function (p) {
            return Math.min(distance(p, b.GetStartPoint()), distance(p, b.GetEndPoint())) < 1e-3;
        });
    }).forEach(function (line) { lay(line, steep); });
}
function isLong(edge) { return edge.GetLength() > grid; }
var edges = found(args[1]), bare;
layEach(edges);
bare = laid().length ? withoutPoints(edges).filter(isLong) : edges;
if (bare.length) { // the panel stands aslant
    layEach(bare, 45);
    if (!laid().length) throw "no line of the grid crosses these edges; choose a smaller GRID";
    bare = withoutPoints(bare).filter(isLong);
}

var made = laid(), again = made.filter(isKnown);
made.filter(function (shown) { return again.indexOf(shown) < 0; }).forEach(function (shown) {
    var axes = shown.Weld.GetCoordinateSystems()[0].GetOrientation();
    print(shown.Weld.GetName() + "  at " + place(shown) + "  along " + text([axes.Zx, axes.Zy, axes.Zz]));
});
if (again.length) {
    QVOpen.Update.LogForDeletion(again.map(function (shown) { return shown.Weld; }));
    update();
    print(again.length + " more would lie where one is already, and were left out");
}
if (bare.length) print("no line of the grid crosses " + namesOf(bare) + ": choose a smaller GRID for it");
