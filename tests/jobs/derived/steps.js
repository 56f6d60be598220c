// What the jobs with derived welds share, beside the steps for beads and fills.
var Transform = QVOpen.Weld.TransformBuilder;
function plane(p, n) { return QVOpen.PlaneCollection(work()).CreatePlane(p, n); }
function weldsOf(made) { // of a set its welds, without links
    if (made.GetBodies().length && made.GetUserAttribute("Weld_Type")) return [made];
    return made.GetMembers().filter(function (f) { return f.GetUserAttribute("Weld_Type"); });
}
function formulas(b, values) { for (var name in values) b["Get" + name]().SetFormula("" + values[name]); }
function limits(b, o, start, end) {
    if (o.start) b[start]().GetExpression().SetFormula("" + o.start);
    if (o.end) b[end]().GetExpression().SetFormula("" + o.end);
}
function fillets(first, second, o) {
    var b = builders().CreateFilletBuilder(null);
    o = o || {};
    pickFaces(b.GetFaceset1(), [first]);
    pickFaces(b.GetFaceset2(), [second]);
    formulas(b, {Firstleg: 5, Secondleg: 5});
    set(b, o.set), formulas(b, o.values), limits(b, o, "GetStartdist", "GetEnddist");
    return weldsOf(finish(b));
}
function grooves(first, second, shape, o) {
    var b = builders().CreateWeldGroove1Builder(null);
    o = o || {};
    pickFaces(b.GetFaceset1(), [first]);
    pickFaces(b.GetFaceset2(), [second]);
    b.SetType(QVOpen.Weld.WeldGrooveBuilder.Types[shape]);
    formulas(b, {Penetrationdepth: 4, Grooveangle: 40});
    set(b, o.set), formulas(b, o.values);
    if (o.then) o.then(b);
    return weldsOf(finish(b));
}
function declared(body, edges, faces, values) {
    var b = builders().CreateUserDefinedWeldBuilder(null);
    b.GetSelectbody().Add(body);
    edges.forEach(function (e) { b.GetSelectedge().Add(e); });
    pickFaces(b.GetSelectconnectparts(), faces);
    set(b, values);
    return weldsOf(finish(b))[0];
}
function copier(picked, edited) {
    var b = builders().CreateTransformBuilder(edited || null);
    b.GetFeatures().Clear();
    picked.forEach(function (weld) { b.GetFeatures().Add(weld); });
    return b;
}
function mirrored(weld, inPlane, values) {
    var b = copier([weld]);
    b.SetMirrorplane(inPlane);
    set(b, values);
    return finish(b);
}
function translated(weld, x, y, z, csys) {
    var b = copier([weld]);
    b.SetType(Transform.TransformationTypes.Translate);
    if (csys) b.SetTranslatecsys(csys);
    formulas(b, {Translatex: x, Translatey: y, Translatez: z});
    return finish(b);
}
function convert(weld) { QVOpen.Weld.CustomManager.ConvertTransformWeld([weld]); return weld; }
function notes(weld) { return weld.GetDiagnostics().map(function (d) { return d.Code; }); }
function joined(weld) {
    return weld.GetUserAttributes().filter(function (a) { return /^Connected/i.test(a.Title); }).map(function (a) { return a.Value; });
}
function refused(what, b, wanted) {
    var before = built();
    same(what, code(function () { b.Commit(); }), wanted);
    b.Destroy();
    same(what + " leaves", built(), before);
}

// The copy becomes a weld of the root's kind with the same body, needs no parent, and can be edited.
function provesOwn(what, copy, root, builder) {
    var body = copy.GetBodies()[0], volume = body.GetVolume(), centroid = body.GetCentroid(), type = root.GetFeatureType();
    function unchanged(when) {
        var now = copy.GetBodies()[0];
        same(what + when, [copy.GetFeatureType()].concat(notes(copy)), type);
        near(what + when, now.GetVolume(), volume);
        if (apart(now.GetCentroid(), centroid) > 0.01) print(what + when + " lies at " + xyz(now.GetCentroid()) + ", not " + xyz(centroid));
    }
    convert(copy);
    unchanged(", converted");
    return function () {
        unchanged(", alone");
        finish(builders()[builder](copy));
        unchanged(", edited");
    };
}
