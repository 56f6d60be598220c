// In which view of a drawing the symbol of a weld can be told from those of others.
function symbolsInViews() {
    return QVOpen.Annotations.AnnotationManager(part).GetContents().filter(function (symbol) {
        return symbol.GetContent && symbol.GetLeaders().length && symbol.GetLeaders()[0].View;
    });
}
function deleteOldOnes() { // the view may be another one now
    var symbols = symbolsInViews(), drawn = symbols.filter(QVOpen.isNew).map(function (symbol) { return symbol.GetWeld(); });
    QVOpen.Update.LogForDeletion(symbols.filter(function (symbol) {
        return !QVOpen.isNew(symbol) && drawn.indexOf(symbol.GetWeld()) >= 0;
    }));
    update();
}
// Where views show a box on their sheets: to the right, up, and towards the reader, each from and to.
function seenIn(view, box) {
    var axes = view.GetAxes(), scale = view.GetScale();
    return [[axes.Xx, axes.Xy, axes.Xz], [axes.Yx, axes.Yy, axes.Yz], [axes.Zx, axes.Zy, axes.Zz]].map(function (axis) {
        return [Math.min, Math.max].map(function (choose) {
            return scale * ["X", "Y", "Z"].reduce(function (sum, x, i) {
                return sum + choose(axis[i] * box.Min[x], axis[i] * box.Max[x]);
            }, 0);
        });
    });
}
function middle(range) { return (range[0] + range[1]) / 2; }
// None that is broken into pieces, or a piece of another. "SH" in its name says that a view is to get no symbols.
function wholeViews() {
    var views = drawings.GetViews(), pieces = Array.prototype.concat.apply([], views.map(function (view) { return view.GetMembers(); }));
    return views.filter(function (view) {
        return !view.GetMembers().length && pieces.indexOf(view) < 0 && view.GetName().indexOf("SH") < 0;
    });
}
// Two welds look like one where the arrows end at one place, or where one covers more than half of the other.
function lookLikeOne(weld, other, i, lineWidth) { // in the view with that index
    var a = weld.boxes[i], b = other.boxes[i];
    function isNear(k) { return Math.abs(weld.ends[i][k][0] - other.ends[i][k][0]) < lineWidth; }
    function isCovered(k) {
        return Math.min(a[k][1], b[k][1]) - Math.max(a[k][0], b[k][0]) >= 0.5 * (a[k][1] - a[k][0]);
    }
    return (isNear(0) && isNear(1)) || (isCovered(0) && isCovered(1));
}
// Where a view looks aslant, boxes say little: there the line of another weld must not pass the end of the arrow.
function isAslant(view) {
    var axes = view.GetAxes();
    return [axes.Zx, axes.Zy, axes.Zz].every(function (x) { return Math.abs(x) < 0.99; });
}
function straightOnes(views) { // or all, where each looks aslant
    var straight = views.filter(function (view) { return !isAslant(view); });
    return straight.length ? straight : views;
}
function longestEdge(body) { return body.GetEdges().reduce(function (a, b) { return b.GetLength() > a.GetLength() ? b : a; }); }
function pointsAlong(edge) {
    return [0, 1, 2, 3, 4, 5, 6, 7, 8].map(function (i) { return edge.GetPointAt(i / 8 * edge.GetLength()); });
}
function passes(line, place, within) { // all as they lie on the sheet, [x, y]
    return line.some(function (to, i) {
        var from = line[i && i - 1], u = [to[0] - from[0], to[1] - from[1]], v = [place[0] - from[0], place[1] - from[1]];
        var share = Math.max(0, Math.min(1, (u[0] * v[0] + u[1] * v[1]) / (u[0] * u[0] + u[1] * u[1] || 1)));
        return Math.pow(v[0] - share * u[0], 2) + Math.pow(v[1] - share * u[1], 2) < within * within;
    });
}
function onSheet(view, p) { return seenIn(view, {Min: p, Max: p}).map(middle); }
// A weld as each view shows it: its box, the end of the arrow, and where the view looks aslant also its line.
function lookIn(views, symbol) {
    var leader = symbol.GetLeaders()[0], body = leader.Object.GetBody && leader.Object.GetBody();
    var end = {Min: leader.Point, Max: leader.Point}, box = body ? body.GetBox() : end;
    var edge = body && views.some(isAslant) && longestEdge(body), line = edge ? pointsAlong(edge) : [leader.Point];
    return {
        symbol: symbol, weld: symbol.GetWeld(), now: views.indexOf(leader.View), edge: edge, points: line,
        boxes: views.map(function (view) { return seenIn(view, box); }),
        ends: views.map(function (view) { return seenIn(view, end); }),
        lines: views.map(function (view) { return isAslant(view) && line.map(function (p) { return onSheet(view, p); }); })
    };
}
function pointArrow(symbol, edge, point) {
    var edit = QVOpen.Annotations.WeldCollection(part).CreateLineWeldBuilder(symbol);
    edit.GetLeader().GetLeaders().GetContents()[0].GetLeader().Pick(edge, symbol.GetLeaders()[0].View, point);
    edit.Commit();
    edit.Destroy();
}
// Moves new symbols to views that tell their welds from others, and gives the names of those that have no such view.
function moveToClearViews(symbols, views, names) { // all, or only those of welds with these names
    var lineWidth = 0.3 / millimetresIn(part), aslant = views.map(isAslant), moved = {}, hidden = [];
    var shown = symbols.map(function (symbol) { return lookIn(views, symbol); });
    function isHidden(weld, i, place) { // on the sheet
        return shown.some(function (other) { return other.weld !== weld.weld && passes(other.lines[i], place, 2 * lineWidth); });
    }
    function flaw(weld, i) { // 0: it lies alone there, 1: others lie behind it, 2: others lie before it, or beside that
        if (aslant[i]) return isHidden(weld, i, weld.ends[i].map(middle)) ? 2 : 0;
        return shown.reduce(function (flaw, other) {
            return flaw === 2 || other.weld === weld.weld || !lookLikeOne(weld, other, i, lineWidth) ? flaw
                 : middle(weld.boxes[i][2]) - middle(other.boxes[i][2]) > lineWidth ? 1 : 2;
        }, 0);
    }
    // Where welds meet in the place of the arrow, it may end elsewhere on its own.
    function clearPlace(weld) {
        for (var i = 0; i < views.length; ++i)
            for (var k = 0; weld.edge && aslant[i] && k < 7; ++k) {
                var at = [4, 3, 5, 2, 6, 1, 7][k];
                if (!isHidden(weld, i, weld.lines[i][at])) return {view: i, point: weld.points[at]};
            }
    }
    shown.forEach(function (weld) {
        if (weld.now < 0 || !QVOpen.isNew(weld.symbol) || (names && names.indexOf(weld.weld.GetName()) < 0)) return;
        var flaws = views.map(function (_, i) { return flaw(weld, i); }), least = Math.min.apply(null, flaws), best = flaws.indexOf(least);
        if (least === 2) {
            weld.arrow = clearPlace(weld);
            if (weld.arrow) best = weld.arrow.view;
            else hidden.push(weld.weld.GetName());
        }
        if (best !== weld.now && (weld.arrow || flaws[weld.now] > least)) (moved[best] = moved[best] || []).push(weld);
    });
    for (var i in moved) {
        draw(moved[i].map(function (weld) { return weld.weld; }), [views[i]]);
        QVOpen.Update.LogForDeletion(moved[i].map(function (weld) { return weld.symbol; }));
    }
    update();
    symbolsInViews().forEach(function (symbol) {
        var weld = symbol.GetWeld(), own = shown.filter(function (one) { return one.arrow && one.weld === weld; })[0];
        if (own && symbol.GetLeaders()[0].View === views[own.arrow.view]) pointArrow(symbol, own.edge, own.arrow.point);
    });
    return hidden;
}
