// Lays measurement points along a trim edge:  seam run measure.js PART.prt FACES EDGES GRID -o PART.prt
//
// Faces and edges are those that "seam show PART.prt --edges" lists; several are joined with "+". On each line of the
// grid that the edges cross steeply it puts a point on the edge, and one beside it on the faces.
if (args.length < 3) throw "measure.js needs the faces, their edges and the spacing of the grid, such as O2/F.6 'O2/E(F.3|F.6)' 25";

var part = QVOpen.find(""), rules = QVOpen.ScRuleFactory;
function found(names) { return names.split("+").map(function (name) { return QVOpen.find(name); }); }
function text(numbers) { return numbers.map(function (n) { return +n.toFixed(3) + 0; }).join(" "); }
function features() { return QVOpen.Features.FeatureCollection(part).GetContents(); }

var before = features().length;
var pattern = QVOpen.Weld.WeldManager(part).CreateEasyPatternBuilder(null);
pattern.GetSurfacevectorface().ReplaceRules([rules.CreateFaceRule(found(args[0]))]);
pattern.GetPatternpath().ReplaceRules([rules.CreateEdgeRule(found(args[1]))]);
pattern.SetGridincrement(Number(args[2]));
pattern.Commit();
pattern.Destroy();

features().slice(before).filter(function (f) { return f.HasUserAttribute("ID"); }).forEach(function (f) {
    var p = f.GetPoints()[0].GetCoordinates(), axes = f.GetCoordinateSystems()[0].GetOrientation();
    print(f.GetName() + "  at " + text([p.X, p.Y, p.Z]) + "  along " + text([axes.Zx, axes.Zy, axes.Zz]));
});
