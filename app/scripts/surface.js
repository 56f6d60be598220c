// Lays a surface weld on a panel:
//
//     build/seam run app/scripts/surface.js PART.prt FACES THICKNESS WIDTH POINTS... -o PART.prt
//
// The points are joined by lines and projected on the faces, of which several are joined with "+".
// The weld is a band of this width along them, or the area within them when the last point is the first.
if (args.length < 5) throw "surface.js needs faces, thickness, width and points, such as O2/F.6 2 10 10,10,10 140,10,10";

QVOpen.include("shared/library.js");
var part = QVOpen.find(""), rules = QVOpen.ScRuleFactory;
var points = QVOpen.points(args.slice(3));
var lines = points.slice(1).map(function (to, i) { return QVOpen.CurveCollection(part).CreateLine(points[i], to); });

var surface = QVOpen.Weld.WeldManager(part).CreateSurfaceWeldBuilder(null);
surface.GetBoundary().ReplaceRules([rules.CreateCurveRule(lines)]);
surface.GetPanel().ReplaceRules(facesNamed(args[0]).map(function (face) { return rules.CreateFaceRule([face]); }));
surface.ProjectStraight();
surface.GetThickness().SetFormula(QVOpen.length(args[1], "the thickness"));
surface.GetWidth().SetFormula(QVOpen.length(args[2], "the width"));
if (QVOpen.PDM.CollaborativeDesign.GetSubset(QVOpen.find(args[0].split("+")[0]))) // there each weld has a part of its own
    surface.SetDestination(QVOpen.Weld.SurfaceWeldBuilder.DestinationTypes.NewComponent);
var weld = surface.Commit();
surface.Destroy();
print("welded " + weld.GetName() + "  " + round(QVOpen.Weld.Sizes.GetSize(weld, "Estimated Volume")) + " " + unitOf(part) + "3");
weld.GetDiagnostics().forEach(function (d) { print(d.Text); });
