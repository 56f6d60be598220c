// The steps that scripts take to set datums and lay patterns, and to say what has become of them.
var W = QVOpen.Weld, manager = W.WeldManager(part), rules = QVOpen.ScRuleFactory, components = part.GetComponents();

function at(x, y, z) { return {X: x, Y: y, Z: z}; }
function near(a, b) { return Math.abs(a - b) < 1e-4; }
function body(i) { return (i === undefined ? part : components[i]).GetBodies()[0]; }
function faceAt(z, b) { return (b || body()).GetFaces().filter(function (f) { return near(f.GetCentroid().Z, z); })[0]; }
function edges(test, b) { // of which both ends pass
    return (b || body()).GetEdges().filter(function (e) { return test(e.GetStartPoint()) && test(e.GetEndPoint()); });
}
function opening(x, z, b) { // at y = 50
    return edges(function (p) { return Math.abs(p.X - x) < 12 && Math.abs(p.Y - 50) < 12 && near(p.Z, z); }, b);
}
function finish(b) {
    var made = b.Commit();
    b.Destroy();
    return made;
}
function remove(f) {
    QVOpen.Update.LogForDeletion([f]);
    QVOpen.Update.Run();
}

// ---- datums

function pin(boundary) {
    var b = manager.CreateDatumPinBuilder(null);
    b.SetCustomtypename("pin");
    b.GetBoundarycurve().ReplaceRules([rules.CreateEdgeRule(boundary)]);
    return b;
}
function centred(boundary) {
    var b = pin(boundary);
    b.InitializeAxis();
    return b;
}
function surface(face, from) {
    var b = manager.CreateDatumSurfaceBuilder(null);
    b.SetCustomtypename("Surface");
    b.GetRestingface().ReplaceRules([rules.CreateFaceRule([face])]);
    b.InitializeAxis(from);
    return b;
}
function direction(x, y, z) { return QVOpen.DirectionCollection(part).CreateDirection(at(0, 0, 0), at(x, y, z)); }

// ---- results

function values(f, titles) {
    return titles.map(function (t) { return f.GetUserAttribute(t); })
        .map(function (v) { return typeof v == "number" ? round(v) : v; }).join(" ");
}
function datum(f) {
    return [f.GetName(), values(f, ["X_Pos", "Y_Pos", "Z_Pos"]),
            values(f, ["AXIS_DIRECTION_X", "AXIS_DIRECTION_Y", "AXIS_DIRECTION_Z"]),
            f.GetUserAttribute("CONTROL_DIRECTION")].join(" | ");
}
function parts(f) { return values(f, [1, 2, 3].map(function (n) { return "Connected Part " + n; })).trim(); }
function types() { return features().GetContents().slice(1).map(function (f) { return f.GetFeatureType(); }).join(" "); }
