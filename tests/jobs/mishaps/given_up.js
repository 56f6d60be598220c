// Opens two builders on each weld, changes what each lets change, and gives them up: nothing may remain of it. Then one of
// the two commits, unchanged, while the other is given up.
function changeAll(b) {
    for (var getter in b) {
        if (!/^Get/.test(getter)) continue;
        try {
            var v = b[getter](), set = b["Set" + getter.slice(3)];
            if (v && v.GetExpression) v = v.GetExpression();
            if (v && v.SetFormula) v.SetFormula("1.5 * (" + v.GetFormula() + ") + 1");
            else if (v && v.Clear) v.Clear();
            else if (set && typeof v === "number") set.call(b, v + 1);
            else if (set && typeof v === "boolean") set.call(b, !v);
        } catch (e) {}
    }
}
function remains(what, before) {
    QVOpen.Update.Run();
    compare(what, Mishap.GetState(), before);
}
function giveUp() {
    for (var kind in editors) {
        var before = Mishap.GetState(), first = editor(kind), second = editor(kind);
        changeAll(first);
        changeAll(second);
        first.Destroy();
        second.Destroy();
        remains(kind + ", given up", before);
        first = editor(kind), second = editor(kind);
        changeAll(second);
        second.Destroy();
        first.Commit();
        first.Destroy();
        remains(kind + ", beside a commit", before);
    }
    for (var create in builders()) {
        if (!/^Create.*Builder$/.test(create)) continue;
        before = Mishap.GetState();
        var b = null;
        try { b = builders()[create](null, 0); } catch (e) {} // this one works on an object
        if (b) changeAll(b);
        if (b && b.Destroy) b.Destroy();
        remains(create, before);
    }
}
