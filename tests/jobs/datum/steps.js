// The steps that scripts take to set datums and lay patterns, and to say what has become of them.
var W = QVOpen.Weld, manager = W.WeldManager(part), components = part.GetComponents();

function near(a, b) { return Math.abs(a - b) < 1e-4; }
function body(i) { return (i === undefined ? part : components[i]).GetBodies()[0]; }
function faceAt(z, b) { return (b || body()).GetFaces().filter(function (f) { return near(f.GetCentroid().Z, z); })[0]; }
function edges(test, b) { // of which both ends pass
    return (b || body()).GetEdges().filter(function (e) { return test(e.GetStartPoint()) && test(e.GetEndPoint()); });
}
function opening(x, z, b) { // at y = 50
    return edges(function (p) { return Math.abs(p.X - x) < 12 && Math.abs(p.Y - 50) < 12 && near(p.Z, z); }, b);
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

// ---- patterns

var P = W.EasyPatternBuilder;
function pattern(faces, path, vectors) {
    var b = manager.CreateEasyPatternBuilder(null);
    b.GetSurfacevectorface().ReplaceRules([rules.CreateFaceRule(faces)]);
    b.GetPatternpath().ReplaceRules([rules.CreateEdgeRule(path)]);
    b.SetNumbersurfacevectors(vectors || 1);
    return b;
}
function sets() {
    return features().GetContents().filter(function (f) { return f.GetMembers().length; });
}
function places(set) { return set.GetMembers().map(function (f) { return xyz(place(f)); }).join(", "); }
function axes(f) {
    var m = f.GetCoordinateSystems()[0].GetOrientation();
    return "x " + xyz(at(m.Xx, m.Xy, m.Xz)) + " z " + xyz(at(m.Zx, m.Zy, m.Zz));
}
// Edits each set without changing anything, and says how many of them have stayed as they were.
function editAll() {
    function state(set) {
        return places(set) + set.GetMembers().map(function (f) { return f.GetName() + axes(f); });
    }
    var count = features().GetContents().length;
    var same = sets().filter(function (set) {
        var before = state(set);
        finish(manager.CreateEasyPatternBuilder(set));
        if (state(set) != before) print(before, "became", state(set));
        return state(set) == before;
    });
    print(same.length + " unchanged" + (features().GetContents().length == count ? "" : ", but other features"));
}
