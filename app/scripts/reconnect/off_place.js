// Welds, datums and measurement points that lie off their place, and how they get back.
QVOpen.include("../shared/spot.js");

function isMeasured(feature) { return feature.HasUserAttribute("Measurement Type"); }
function wayToEdges(edges, p) {
    return Math.min.apply(null, edges.map(function (edge) { return distance(edge.GetPointAt(edge.GetLengthTo(p)), p); }));
}
function standsInHole(feature) { // in the middle of it, and a note tells when it does not
    return ["Measurement Type", "Datum Type"].some(function (title) {
        return feature.HasUserAttribute(title) && /^(Measurement Hole|Datum Pin)$/.test(feature.GetUserAttribute(title));
    }) && !says(feature, [Notes.offPlates]);
}
function wayOff(feature, face) {
    var p = placeOfPoint(feature);
    if (standsInHole(feature)) return 0;
    if (!isMeasured(feature) || feature.GetUserAttribute("Measurement Type") !== "Measurement Trim") return face.GetDistance(p);
    return wayToEdges(face.GetEdges(), p); // it lies on the edge, not anywhere on the sheet
}
function nearestPlate(feature) {
    if (!feature.HasUserAttribute("X_Pos")) return {way: 0};
    return tree.GetFaces(feature).reduce(function (all, picked) { return all.concat(picked.GetObjects()); }, [])
               .map(function (face) { return {face: face, way: wayOff(feature, face)}; })
               .sort(function (a, b) { return a.way - b.way; })[0] || {way: 0};
}
function howFar(way) {
    way = isMetric ? way.toFixed(1) : way.toFixed(2);
    return Number(way) ? way + (isMetric ? " mm" : " in") : "";
}

function middleOfOpening(edges) {
    var middle = {}, length = sum(edges, function (edge) { return edge.GetLength(); });
    axes.forEach(function (x) {
        middle[x] = sum(edges, function (edge) {
            return sum([0.5, 1.5, 2.5, 3.5, 4.5, 5.5, 6.5, 7.5], function (i) { return edge.GetPointAt(i / 8 * edge.GetLength())[x]; }) / 8 * edge.GetLength();
        }) / length;
    });
    return middle;
}
function isDatumInPlace(weld) {
    if (!weld.feature.HasUserAttribute("Datum Type")) return false;
    return weld.opening ? !howFar(distance(middleOfOpening(weld.picked[0]), placeOfPoint(weld.feature))) : !howFar(weld.nearest.way);
}
function isDatumSurface(weld) { return /LOCATOR_SURFACE$/.test(weld.feature.GetFeatureType()); }
function isOffSheet(weld) {
    var isMark = saved[id(weld.feature)] && /MARK_ELEMENT$/.test(weld.feature.GetFeatureType());
    return howFar(weld.nearest.way) && (isMark || isDatumSurface(weld));
}
function isBesideHole(weld) { return weld.opening && !has(weld.plates, "") && says(weld.feature, [Notes.offPlates]); }
function findsItsHole(weld) { // which no other pin is in, or nearer to
    function way(pin) { return isBesideHole(pin) ? wayToEdges(weld.picked[0], placeOfPoint(pin.feature)) : -1; }
    return isBesideHole(weld) && placed.every(function (other) {
        return other === weld || !other.opening || !has(other.plates[0].split("+"), id(weld.picked[0][0])) || way(other) > way(weld);
    });
}

function putOnSheet(weld) {
    if (isDatumSurface(weld)) {
        var datum = manager.CreateDatumSurfaceBuilder(weld.feature);
        pick(datum.GetRestingface(), weld.picked[0]);
        datum.MoveMinimumDistance();
        datum.Commit();
        datum.Destroy();
        return;
    }
    var foot = QVOpen.PointCollection(part).CreatePointOnFace(weld.nearest.face, placeOfPoint(weld.feature));
    var mark = manager.EditSinglePointMarkFeature(weld.feature);
    mark.GetPointlist().GetContents()[0].SetPoint(foot);
    mark.Commit();
    mark.Destroy();
    QVOpen.Update.LogForDeletion([foot]);
}
function putIntoHole(weld) {
    var pin = manager.CreateDatumPinBuilder(weld.feature);
    pin.GetBoundarycurve().ReplaceRules([QVOpen.ScRuleFactory.CreateEdgeRule(weld.picked[0])]);
    try {
        pin.MoveToCenter();
    } catch (e) {
        if (e.code !== 3630155) throw e; // neither round nor a slot: it stands in the middle all the same
    }
    pin.Commit();
    pin.Destroy();
}
function project(weld) {
    var from = placeOfPoint(weld.feature);
    (weld.opening ? putIntoHole : putOnSheet)(weld);
    saved[id(weld.feature)] = true;
    weld.moved = howFar(distance(from, placeOfPoint(weld.feature))) || "a little";
}
function projectAll() {
    placed.filter(function (weld) { return isOffSheet(weld) || findsItsHole(weld); }).forEach(project);
}
