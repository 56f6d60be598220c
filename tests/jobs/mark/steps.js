// What the scripts of these tests have in common. The arguments are one face of each panel.
var manager = QVOpen.Weld.WeldManager(part), Marks = QVOpen.Weld.JointmarkBuilder, Guide = QVOpen.Weld.JointmarkGuideBuilder;

function sheet(b) {
    args.forEach(function (face) {
        var set = b.NewFaceSets();
        set.GetFaceselect().ReplaceRules([rules.CreateFaceRule([QVOpen.find(face)])]);
        b.GetFacesetslist().Append(set);
    });
    b.UpdateReferenceSheet(true);
    return b;
}
// Between the two longest edges of the sheet; an offset guide keeps to that with the lower y.
function guide(b, free) {
    var g = b.NewGuide();
    var edges = b.GetSheetEdges().sort(function (e, f) { return f.GetLength() - e.GetLength(); }).slice(0, 2);
    edges.sort(function (e, f) { return e.GetStartPoint().Y - f.GetStartPoint().Y; });
    b.GetGuidecurveslist().Append(g);
    g.GetSection1().ReplaceRules([rules.CreateEdgeRule([edges[0]])]);
    g.GetSection2().ReplaceRules([rules.CreateEdgeRule([edges[1]])]);
    g.GetSection3().ReplaceRules([rules.CreateEdgeRule([edges[0]])]);
    g.GetStartdistance().GetExpression().SetValue(free);
    g.GetEnddistance().GetExpression().SetValue(free);
    return g;
}
function count(g, n) {
    g.SetSpacingoption(Guide.SpaceOption.Number);
    g.SetNumberofpoints(n);
}
function row(settle, free) {
    var b = sheet(manager.CreatePointMarkBuilder(null)), g = guide(b, free === undefined ? 15 : free);
    settle(g, b);
    g.CreateGuideCurves();
    b.AppendPointsOverride(false);
    return finishAll(b);
}
function four(g) { count(g, 4); }
function atPoints(b, points) {
    b.SetConstructionmethod(Marks.Method.Points);
    sheet(b).GetSelectpointsobject().Set(points);
    return b;
}
