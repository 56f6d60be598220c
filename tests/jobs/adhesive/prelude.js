// What the jobs with beads and fills share. A job prints only what is not as it should be.
var find = QVOpen.find, Bead = QVOpen.Weld.WeldBeadBuilder, Fill = QVOpen.Weld.WeldFillBuilder;
function builders() { return QVOpen.Weld.WeldManager(work()); }
function curves() { return QVOpen.CurveCollection(work()); }
function line(x0, y0, x1, y1, z) { return curves().CreateLine(at(x0, y0, z), at(x1, y1, z)); }
function circle(x, y, r, z) { return curves().CreateArc(at(x, y, z), X, Y, r, 0, 360); }
function face(body, x, y, z) { return nearest(body.GetFaces(), at(x, y, z)); }
function level(body, z) { // of its faces the one nearest to this height
    return body.GetFaces().reduce(function (a, b) {
        return Math.abs(b.GetCentroid().Z - z) < Math.abs(a.GetCentroid().Z - z) ? b : a;
    });
}
function edge(body, x, y, z) { return nearest(body.GetEdges(), at(x, y, z)); }
function pickFaces(collector, faces) { collector.ReplaceRules(faces.map(function (f) { return rules.CreateFaceRule([f]); })); }
function pickCurves(section, objects) {
    section.ReplaceRules(objects.map(function (o) { return o.GetFaces ? rules.CreateEdgeRule([o]) : rules.CreateCurveRule([o]); }));
}
function set(object, values) { for (var name in values) QVOpen.setProperty(object, name, values[name]); }

function same(what, found, wanted) { if (String(found) !== String(wanted)) print(what + ": " + found + ", not " + wanted); }
function near(what, found, wanted, share) {
    if (!(Math.abs(found - wanted) <= Math.abs(wanted) * (share || 0.0005))) print(what + ": " + found + ", not " + wanted);
}
function holds(what, weld, volume, centroid, share) {
    var body = weld.GetBodies()[0];
    near(what, body.GetVolume(), volume, share);
    near(what + ", as written", weld.GetUserAttribute("Weld Volume"), volume, share);
    if (centroid && apart(body.GetCentroid(), centroid) > 0.05) print(what + " lies at " + xyz(body.GetCentroid()));
    return weld;
}
function each(what, make) { // one that fails does not hide the others
    try { make(what); } catch (e) { print(what + ": " + (e.code || "") + " " + (e.message || e)); }
}
function built() { return [features().GetContents(), part.GetBodies()].map(function (l) { return l.length; }); }

// ---- beads: a rectangle of 8 by 3 on the primary faces, unless something else is said

function addPath(b, p) {
    var path = b.NewPath();
    b.GetPathlist().Append(path);
    pickCurves(path.GetPathsection(), p.along);
    if (p.start) path.GetStartpath().GetExpression().SetFormula("" + p.start);
    if (p.end) path.GetEndpath().GetExpression().SetFormula("" + p.end);
    if (p.aside) path.GetOffsetinface().SetFormula("" + p.aside);
    if (p.above) path.GetOffsetalongnormal().SetFormula("" + p.above);
    set(path, p.set);
    return path;
}
function addSize(b, s) {
    var size = b.NewSize();
    b.GetSizelist().Append(size);
    if (s.at) size.GetPathlocation().GetExpression().SetFormula("" + s.at);
    if (s.sketch) pickCurves(size.GetCustomsection(), s.sketch.GetAllGeometry());
    set(size, s.set);
    return size;
}
function rectangle(base, height, place) { return {at: place, set: {RectangleBase: base, RectangleHeight: height}}; }
function beadBuilder(o) {
    var b = builders().CreateWeldBeadBuilder(null);
    b.SetBeadlocation(o.under ? Bead.BeadLocationMethod.SecondaryParts : Bead.BeadLocationMethod.PrimaryParts);
    b.SetType(Bead.Types[o.type || "Rectangle"]);
    set(b, o.set);
    pickFaces(b.GetSelecttopparts(), o.on);
    pickFaces(b.GetSelectbottomparts(), o.under || []);
    (o.paths || [o.path]).forEach(function (p) { addPath(b, p); });
    (o.sizes || [o.size || rectangle(8, 3)]).forEach(function (s) { addSize(b, s); });
    return b;
}
function bead(o) { return finish(beadBuilder(o)); }

// ---- fills: 2 high, unless something else is said

function fillBuilder(o) {
    var b = builders().CreateFillBuilder(null);
    b.SetExtrudeheight(o.height || 2);
    pickFaces(b.GetPlacementface(), o.on);
    if (o.corners) {
        b.SetCorner1(point(o.corners[0], o.corners[1]));
        b.SetCorner2(point(o.corners[2], o.corners[3]));
    }
    if (o.within) {
        b.SetBoundarymethod(Fill.BoundaryMethodType.Curve);
        pickCurves(b.GetBoundary(), o.within);
    }
    if (o.holes) pickCurves(b.GetInnerboundary(), o.holes);
    if (o.strips) {
        b.SetSubdivideregion(true);
        o.strips.forEach(function (centre) { b.NewFillStrip(centre, 40); });
    }
    set(b, o.set);
    return b;
}
function fillsOf(set) { return set.GetMembers().filter(function (f) { return f.GetFeatureType() === "WELD_FILL"; }); }
function fills(o) { return fillsOf(finish(fillBuilder(o))); }
