// Makes and edits a weld of each kind, goes back and forth by undo and redo, and loads the result: each time the part
// must tell the same, and the builder of the weld must read the same.
var edits = {
    joint: function (b) {
        b.SetSplitoption(W.WeldJointBuilder.SplitTypes.EqualSegments);
        b.Split();
    },
    fillet: function (b) { b.GetFirstleg().SetFormula("7"); },
    transform: function (b) { b.GetTranslatey().SetFormula("25"); },
    declared: function (b) { b.GetSelectedge().Add(edge(plates[4], 50, 106, 10)); },
    bead: function (b) { b.GetSizelist().GetContents()[0].SetRectangleheight(4); },
    fill: function (b) { b.SetExtrudeheight(3); },
    plug: function (b) { b.GetContourdepth().SetFormula("3"); },
    pin: function (b) { b.SetSolidtype(W.DatumCommonBuilder.SolidTypes.Cone); },
    surface: function (b) { b.GetWidth().SetFormula("9"); },
    mark: function (b) { b.SetWeldtype(W.PointMarkBuilder.WeldTypes.Clinch); },
    jointmark: function (b) { b.GetPointlist().GetContents()[0].SetFlipdirection(true); },
    spot: function (b) { b.SetWeldType(W.WeldFeatureSetType.Clinch); },
    groove: function (b) { b.GetPenetrationdepth().SetFormula("5"); },
    compound: function (b) { b.SetStaggered(true); }
};
// What the part tells, and what the builder of the weld reads.
function listing(kind) {
    var lines = Mishap.GetState(), b = editor(kind);
    for (var getter in b) {
        if (!/^Get/.test(getter) || b[getter].length) continue;
        try { var v = b[getter](); } catch (e) { v = e.code; }
        if (v && v.GetExpression) v = v.GetExpression();
        if (v && v.GetFormula) v = v.GetFormula();
        if (v && v.GetContents) v = v.GetContents().length;
        if (!v || typeof v !== "object") lines.push(kind + "." + getter + " " + v);
    }
    b.Destroy();
    return lines;
}
function commitThereAndBack(b) {
    var before = Mishap.GetState();
    session.SetUndoMark(true, "commit");
    var weld = b.Commit(), name = weld.GetName(), after = Mishap.GetState();
    session.UndoToMark("commit");
    compare("new " + name + ", undone", Mishap.GetState(), before);
    session.Redo();
    compare("new " + name + ", done again", Mishap.GetState(), after);
    return weld;
}
function edit(kind) {
    var b = editor(kind);
    edits[kind](b);
    b.Commit();
    b.Destroy();
    return listing(kind);
}
function goBackAndForth() {
    for (var kind in editors) {
        var before = listing(kind), state = Mishap.GetState();
        session.SetUndoMark(true, kind);
        var after = edit(kind);
        if (String(after) === String(before)) print(kind + " is not changed");
        session.UndoToMark(kind);
        compare(kind + ", undone", Mishap.GetState(), state);
        editor(kind).Destroy(); // leaves the redo
        session.Redo();
        compare(kind + ", done again", listing(kind), after);
        session.UndoToMark(kind);
        compare(kind + ", undone again", listing(kind), before);
        compare(kind + ", edited again", edit(kind), after);
        try {
            session.Redo();
            print(kind + " was redone after a commit");
        } catch (e) {}
    }
}
function load() {
    var file = part.GetFullpath(), all = features().GetContents(), places = {}, saved = {};
    for (var kind in editors) {
        places[kind] = all.indexOf(made[kind]);
        saved[kind] = listing(kind);
    }
    part.Save();
    part.Close();
    part = QVOpen.PartCollection.Open(file);
    QVOpen.PartCollection.SetDisplay(part);
    for (kind in editors) {
        made[kind] = features().GetContents()[places[kind]];
        compare(kind + ", loaded", listing(kind), saved[kind]);
    }
}
