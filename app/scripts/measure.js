// Lays measurement points along a trim edge:
//
//     build/seam run app/scripts/measure.js PART.prt FACES EDGES GRID [hem] -o PART.prt
//
// Faces and edges are those that "seam show PART.prt --edges" lists; several are joined with "+". On each line of the
// grid that the edges cross steeply it puts a point on the edge, and one beside it on the faces. With "hem" the sheet is
// folded over at the edges, and the point lies on the outermost line of the fold: the edges are then those along one side
// of the fold, and the faces the fold and the one on the other side of these edges. Places that are measured already get no second point.
if (args.length < 3 || (args.length > 3 && args[3] !== "hem")) throw "measure.js needs the faces, their edges and the spacing of the grid, such as O2/F.6 'O2/E(F.3|F.6)' 25";

QVOpen.include("shared/library.js");
var part = QVOpen.find(""), rules = QVOpen.ScRuleFactory, grid = QVOpen.length(args[2], "the spacing of the grid");
function text(numbers) { return numbers.map(function (n) { return +n.toFixed(3) + 0; }).join(" "); }
function measured() {
    return QVOpen.Weld.Inventory.GetWelds(part).filter(function (shown) { return shown.Weld.HasUserAttribute("Measurement Type"); });
}
function place(shown) {
    var p = shown.Objects.filter(function (object) { return object.GetCoordinates; })[0].GetCoordinates();
    return text([p.X, p.Y, p.Z]);
}

var faces = facesNamed(args[0]);
edgesNamed(args[1]).forEach(function (edge) {
    if (edge.GetFaces && !edge.GetFaces().some(function (face) { return has(faces, face); }))
        throw edge.GetJournalidentifier() + " is no edge of " + args[0] + ", but of " + edge.GetFaces().map(id).join(" and ");
});

function patternAlong(edges) {
    var pattern = QVOpen.Weld.WeldManager(part).CreateEasyPatternBuilder(null);
    pattern.GetSurfacevectorface().ReplaceRules([rules.CreateFaceRule(faces)]);
    pattern.GetPatternpath().ReplaceRules([rules.CreateEdgeRule(edges)]);
    pattern.SetGridincrement(grid);
    pattern.SetGridangletolerance(45.001); // so that lines of either way cross a curve somewhere, and all along it
    if (args[3]) pattern.SetType(QVOpen.Weld.EasyPatternBuilder.Types.HemAndSurface);
    return pattern;
}
function lay(edges) { // whether a line of the grid crosses them
    var pattern = patternAlong(edges);
    try {
        pattern.Commit();
        return true;
    } catch (e) {
        if (e.code !== 3630115) throw e;
        return false;
    } finally {
        pattern.Destroy();
    }
}
// A pattern takes one line, but a face may have the rims of many holes.
var all = patternAlong(found(args[1])), path = all.GetPatternpath();
for (var lines = []; lines.length < path.GetLoopCount();) lines.push(path.GetLoop(lines.length));
all.Destroy();
var bare = lines.filter(function (line) { return !lay(line); });
if (bare.length === lines.length) throw "no line of the grid crosses these edges; choose a smaller GRID";

function typeAndPlace(shown) { return shown.Weld.GetUserAttribute("Measurement Type") + " at " + place(shown); }
function isNew(shown) { return QVOpen.isNew(shown.Weld); }
var points = measured(), made = points.filter(isNew), before = points.filter(function (shown) { return !isNew(shown); });
var alike = byKey(before.concat(made), typeAndPlace);
var again = made.filter(function (shown) { return alike[typeAndPlace(shown)][0] !== shown; });
made.filter(function (shown) { return !has(again, shown); }).forEach(function (shown) {
    var axes = shown.Weld.GetCoordinateSystems()[0].GetOrientation();
    print(shown.Weld.GetName() + "  at " + place(shown) + "  along " + text([axes.Zx, axes.Zy, axes.Zz]));
});
if (again.length) {
    QVOpen.Update.LogForDeletion(again.map(function (shown) { return shown.Weld; }));
    update();
    print(again.length + " more would lie where one is already, and were left out");
}
bare.forEach(function (line) { print("no line of the grid crosses " + namesOf(line) + ": choose a smaller GRID for it"); });
