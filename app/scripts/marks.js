// Lays point marks along the middle of an overlap:
//
//     build/seam run app/scripts/marks.js PART.prt FACE1 FACE2 TYPE SPACING -o PART.prt
//
// The faces are those that "seam show PART.prt" lists; several of one panel are joined with "+". The marks lie on the
// first. TYPE is ResistanceSpot, ArcSpot, Clinch, Dollop, WeldNut or WeldStud. They are spread evenly, along the middle
// never closer than SPACING, which counts round corners, and keep as far from the ends as from the sides. The overlap has to be a strip or a ring. It may turn
// corners, and have openings: over those there are no marks. The row starts at the end that is nearer to the start of
// the first edge of FACE1. spots.js suits other forms too.
if (args.length !== 4) throw "marks.js needs a face of each panel, a type and a spacing, such as O2/F.6 O3/F.6 Clinch 50";

QVOpen.include("shared/spot.js");
var part = QVOpen.find(""), earlier = spotsOf(part), rules = QVOpen.ScRuleFactory, spacing = QVOpen.length(args[3], "the spacing");
var types = QVOpen.Weld.PointMarkBuilder.WeldTypes, type = Object.keys(types).filter(function (name) {
    return name.toLowerCase() === args[2].replace(" ", "").toLowerCase(); // welds say "Resistance Spot"
})[0];
if (!type) throw args[2] + " is no type of point mark; choose of " + Object.keys(types).join(", ");
var panels = args.slice(0, 2).map(facesNamed);
if (panels[0][0].GetBody() === panels[1][0].GetBody()) throw args[0] + " and " + args[1] + " are faces of one panel; marks join two";

var marks = QVOpen.Weld.WeldManager(part).CreatePointMarkBuilder(null);
marks.SetWeldtype(types[type]);
panels.forEach(function (faces) {
    var panel = marks.NewFaceSets();
    panel.GetFaceselect().ReplaceRules([rules.CreateFaceRule(faces)]);
    marks.GetFacesetslist().Append(panel);
});
marks.UpdateReferenceSheet(true);
marks.AddMiddleGuides();
marks.GetGuidecurveslist().GetContents().forEach(function (guide) {
    guide.SetSpacingoption(QVOpen.Weld.JointmarkGuideBuilder.SpaceOption.MinimumDistance);
    guide.GetSpacing().SetFormula(spacing);
});
marks.AppendPointsOverride(false);
marks.Commit();
var made = marks.GetCommittedObjects().filter(function (mark) { return mark.HasUserAttribute("ID"); });
marks.Destroy();
if (made.length) {
    print("marked " + QVOpen.ranges(made.map(idOf)));
    nameRefusedNew(part, made, earlier);
}
