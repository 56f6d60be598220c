// The steps that scripts take to lay weld points, and to say what has become of them.
var W = QVOpen.Weld, manager = W.WeldManager(part), components = part.GetComponents();

function best(list, score) { return list.reduce(function (a, b) { return score(b) > score(a) ? b : a; }); }
function top(i) { return best(components[i].GetBodies()[0].GetFaces(), function (f) { return f.GetCentroid().Z; }); }
function move(i, x, y, z) {
    QVOpen.Assemblies.ComponentAssembly(part).MoveComponent(components[i], at(x, y, z));
    QVOpen.Update.Run();
}

// ---- the command

function onSheets(faces, b) {
    b = b || manager.CreateWeldPointBuilder(null);
    (faces || [top(0), top(1)]).forEach(function (face, i) { b.SetFaceSet(i, [face]); });
    b.CommitFaceSets();
    b.CommitReferenceSheets(W.WeldOverlapStatus.Creation);
    return b;
}
function side(b, sign, sheet) { // the edge of the sheet with the highest or the lowest y
    var edge = best(b.GetReferenceSheets().GetBodies()[sheet || 0].GetEdges(),
                    function (e) { return sign * (e.GetStartPoint().Y + e.GetEndPoint().Y); });
    var section = QVOpen.SectionCollection(part).CreateSection();
    section.ReplaceRules([QVOpen.ScRuleFactory.CreateEdgeRule([edge])]);
    return section;
}
// Its points run towards higher x, or lower if that is asked for.
function guide(b, location, backwards, sheet) {
    b.SetLocation(W.WeldPointLocation[location]);
    var first = side(b, -1, sheet), second = side(b, 1, sheet);
    function lay() {
        b.SetFirstSection(first);
        if (location == "AlongCenterLine") b.SetSecondSection(second);
        b.CommitSection(location == "AlongCenterLine" ? b.CreateCenterLine() : b.CreateOffsetCurve());
        return b.CalculateWeldPoints();
    }
    var points = lay();
    if ((points[0].X > points[1].X) != !!backwards) first.ReverseLoop(0);
    return lay();
}
function count(b, n, free) {
    b.SetReferenceSheetSpacingMethod(W.WeldPointSpacingMethod.NumPoints);
    b.SetSpacingNumber(String(n));
    b.SetStartDistance(String(free));
    b.SetEndDistance(String(free));
}
function five(output, backwards) {
    var b = onSheets();
    b.SetOutputType(W.OutputType[output]);
    count(b, 5, 40);
    guide(b, "AlongCenterLine", backwards);
    return finish(b);
}
function single(places, settle) {
    var b = manager.CreateWeldPointBuilder(null);
    b.SetPointMethod(W.WeldPointMethod.Single);
    onSheets(null, b);
    places.forEach(function (p) { b.CreateSingleWeldPoint(p); });
    if (settle) settle(b);
    return finish(b);
}

// ---- results

function axis(f) {
    var m = f.GetCoordinateSystems()[0].GetOrientation();
    return at(m.Zx, m.Zy, m.Zz);
}
function values(f, titles) { return titles.map(function (t) { return f.GetUserAttribute(t); }).join("|"); }
function notes(f) { return f.GetDiagnostics().map(function (d) { return d.Code; }).join("+"); }
function list(some) { print((some || welds()).map(function (f) { return f.GetName() + " " + xyz(place(f)); }).join(", ")); }
function types() { return features().GetContents().map(function (f) { return f.GetFeatureType(); }).join(" "); }
