// Lays point marks along the middle of an overlap:  seam run marks.js PART.prt FACE1 FACE2 TYPE SPACING -o PART.prt
//
// The faces are those that "seam show PART.prt" lists; several of one panel are joined with "+". The marks lie on the
// first. TYPE is ResistanceSpot, ArcSpot, Clinch, Dollop, WeldNut or WeldStud. They are spread evenly, never closer
// than SPACING, and keep as far from the ends as from the sides. The overlap has to be a strip, whose two longest edges are
// its sides; spots.js suits other forms too.
if (args.length !== 4) throw "marks.js needs a face of each panel, a type and a spacing, such as O2/F.6 O3/F.6 Clinch 50";

var rules = QVOpen.ScRuleFactory;
var marks = QVOpen.Weld.WeldManager(QVOpen.find("")).CreatePointMarkBuilder(null);
var types = QVOpen.Weld.PointMarkBuilder.WeldTypes;
if (!types.hasOwnProperty(args[2])) throw args[2] + " is no type of point mark; choose of " + Object.keys(types).join(", ");
marks.SetWeldtype(types[args[2]]);
args.slice(0, 2).forEach(function (names) {
    var panel = marks.NewFaceSets();
    panel.GetFaceselect().ReplaceRules([rules.CreateFaceRule(names.split("+").map(QVOpen.find))]);
    marks.GetFacesetslist().Append(panel);
});
marks.UpdateReferenceSheet(true);

// The two longest edges of the overlap are its sides; a ring has no others.
var edges = marks.GetSheetEdges().sort(function (a, b) { return b.GetLength() - a.GetLength(); });
var free = edges.length > 2 ? edges[edges.length - 1].GetLength() / 2 : 0;
var guide = marks.NewGuide();
marks.GetGuidecurveslist().Append(guide);
guide.GetSection1().ReplaceRules([rules.CreateEdgeRule([edges[0]])]);
guide.GetSection2().ReplaceRules([rules.CreateEdgeRule([edges[1]])]);
guide.GetStartdistance().GetExpression().SetValue(free);
guide.GetEnddistance().GetExpression().SetValue(free);
guide.SetSpacingoption(QVOpen.Weld.JointmarkGuideBuilder.SpaceOption.MinimumDistance);
guide.GetSpacing().SetFormula(args[3]);
guide.CreateGuideCurves();

marks.AppendPointsOverride(false);
marks.Commit();
marks.GetCommittedObjects().forEach(function (mark) {
    if (mark.HasUserAttribute("ID")) print("marked " + mark.GetUserAttribute("ID"));
});
marks.Destroy();
