// Lays a round bead along the middle of a lap:
//
//     build/seam run app/scripts/bead.js PART.prt FACE1 FACE2 EDGE DIAMETER... -o PART.prt
//
// The faces look at each other, and the bead lies on the second. The edge is one of the first face that runs along the
// lap. "seam show PART.prt --edges" lists their names, and from where to where the bead runs.
//
// Its middle lies on that face, so half of it is sunk into the sheet: to fill a gap of 3 it takes a diameter of 6.
//
// A bead that grows or shrinks has several diameters, each at a distance from its beginning: 2@0 6@200.
if (args.length < 4) throw 'bead.js needs two faces, an edge and a diameter, such as O3/F.5 O2/F.6 "O3/E(F.3|F.5)" 3';

var part = QVOpen.find(""), rules = QVOpen.ScRuleFactory;
QVOpen.include("shared/library.js");
var picked = [facesNamed(args[0]), facesNamed(args[1]), edgesNamed(args[2])];

var subset = QVOpen.PDM.CollaborativeDesign.GetSubset(picked[1][0]);
if (subset) { // there a bead gets a part of its own first
    QVOpen.PartCollection.SetWork(subset);
    QVOpen.Weld.WeldManager(subset).CreateBeadDesignFeature();
    part = QVOpen.PartCollection.GetWork();
}

var builder = QVOpen.Weld.WeldManager(part).CreateWeldBeadBuilder(null);
builder.SetType(QVOpen.Weld.WeldBeadBuilder.Types.Tube);
builder.SetOutputtype(QVOpen.Weld.WeldBeadBuilder.OutputTypes.Associative);
builder.GetSelecttopparts().ReplaceRules([rules.CreateFaceRule(picked[0])]);
builder.GetSelectbottomparts().ReplaceRules([rules.CreateFaceRule(picked[1])]);

var path = builder.NewPath();
path.GetPathsection().ReplaceRules([rules.CreateEdgeRule(picked[2])]);
path.SetOffsetmethod(QVOpen.Weld.WeldBeadPathBuilder.OffsetMethodType.Centerline);
builder.GetPathlist().Append(path);

args.slice(3).forEach(function (text) {
    var words = text.split("@"), size = builder.NewSize();
    size.SetTubediameter(QVOpen.length(words[0], "a diameter"));
    if (words.length > 1) size.GetPathlocation().GetExpression().SetFormula(QVOpen.length(words[1], "its distance", 0));
    builder.GetSizelist().Append(size);
});

var bead = builder.Commit();
builder.Destroy();
function measure(title) { return round(QVOpen.Weld.Sizes.GetSize(bead, title)) + " " + unitOf(part); }
var start = bead.GetCurves()[0].GetStartPoint();
var from = [start.X, start.Y, start.Z].map(function (n) { return +n.toFixed(3); }).join(",");
print("laid " + bead.GetName() + "  " + measure("Weld Volume") + "3, " + measure("Segment Length") + " long, from " + from);
