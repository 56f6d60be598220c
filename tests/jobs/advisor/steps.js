// The steps that scripts take to lay spots on components, to check them, and to say what the advisor has found.
var W = QVOpen.Weld, manager = W.WeldManager(part), components = part.GetComponents();
var Check = W.WeldAdvisorCheckerType, Spot = W.WeldAdvisorCustomerDefault.ResistanceSpot, advisor;

function face(i, x, y, z) { return nearest(components[i].GetBodies()[0].GetFaces(), at(x, y, z)); }
function facing() { return [face(0, 100, 20, 0), face(1, 100, 20, 0)]; }
function describe(i, material, thickness) {
    components[i].GetPrototype().SetUserAttribute("MATERIAL", material);
    components[i].GetPrototype().SetUserAttribute("THICKNESS", thickness);
}
function move(i, x, y, z) {
    QVOpen.Assemblies.ComponentAssembly(part).MoveComponent(components[i], at(x, y, z));
    QVOpen.Update.Run();
}
function newest() { return welds().pop(); }

function spots(faces, places, settle) {
    places.forEach(function (p) {
        var b = manager.CreateWeldPointBuilder(null);
        b.SetPointMethod(W.WeldPointMethod.Single);
        b.SetReferenceSheetType(W.WeldPointReferenceSheetType.Top);
        if (settle) settle(b);
        faces.forEach(function (f, i) { b.SetFaceSet(i, [f]); });
        b.CommitFaceSets();
        b.CommitReferenceSheets(W.WeldOverlapStatus.Creation);
        b.CreateSingleWeldPoint(p);
        if (p.axes) b.UpdateCsys(p, p.axes);
        finish(b);
    });
    return newest();
}
function marks(b, faces, places) {
    b.SetConstructionmethod(W.JointmarkBuilder.Method.Points);
    faces.forEach(function (f) {
        var set = b.NewFaceSets();
        set.GetFaceselect().ReplaceRules([rules.CreateFaceRule([f])]);
        b.GetFacesetslist().Append(set);
    });
    b.UpdateReferenceSheet(true);
    b.GetSelectpointsobject().Set(places.map(function (p) { return QVOpen.PointCollection(part).CreatePoint(p); }));
    return b;
}
function bead(on, along) {
    var b = manager.CreateWeldBeadBuilder(null), path = b.NewPath(), size = b.NewSize();
    b.SetBeadlocation(W.WeldBeadBuilder.BeadLocationMethod.PrimaryParts);
    b.SetType(W.WeldBeadBuilder.Types.Rectangle);
    b.GetSelecttopparts().ReplaceRules([rules.CreateFaceRule([on])]);
    b.GetPathlist().Append(path);
    path.GetPathsection().ReplaceRules([].concat(along).map(function (o) {
        return o.GetFaces ? rules.CreateEdgeRule([o]) : rules.CreateCurveRule([o]);
    }));
    b.GetSizelist().Append(size);
    QVOpen.setProperty(size, "RectangleBase", 2);
    QVOpen.setProperty(size, "RectangleHeight", 0.3);
    return finish(b);
}
function line(p, q) { return QVOpen.CurveCollection(part).CreateLine(p, q); }
var six = [at(20, 20), at(44.99, 20), at(70, 20), at(100, 5.5), at(150, 20), at(150, 20)];

// ---- the advisor

function check(checks, objects, settle) {
    advisor = advisor || manager.CreateWeldAdvisorBuilder();
    advisor.SetObjects(objects || welds());
    advisor.SetCheckers(checks);
    if (settle) settle(advisor);
    advisor.Commit();
}
function flat(text) { return text.replace(/\n/g, "|"); }
function failed(checker) {
    var f = advisor.GetFailedObjects(checker);
    print(checker + ":", f.weldId.map(function (id, i) { return id + " " + flat(f.weldObjects[i].LogMessage); }).join(", ") || "-");
    return f.weldObjects.map(function (info) { return info.Entity; });
}
function against(weld, checker, name) {
    print("against", advisor.GetReferenceObjects(weld, checker).map(function (info) {
        return name(info.Entity) + " " + flat(info.LogMessage);
    }).join(", "));
}
function id(weld) { return weld.GetUserAttribute("ID"); }
function middle(f) { return xyz(f.GetCentroid()); }
function values(f, titles) { return titles.map(function (t) { return String(f.GetUserAttribute(t)); }).join("|"); }
