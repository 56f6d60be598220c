// Finds the welds that a plate has come to since they were made: a gusset that stands in a fillet, or a further sheet at
// spots. They go on as they were.
QVOpen.include("../shared/plates.js");
QVOpen.include("../shared/crossed.js");

function bodiesOf(weld) { // that it joins
    return once(gather(weld.picked, function (faces) { return faces.map(function (face) { return face.GetBody(); }); }));
}
function findCrossed(weld) { // by a fillet
    weld.crossed = /^Fillet/.test(weld.feature.GetUserAttribute("Weld_Type")) ? platesCrossed(weld.feature, bodiesOf(weld)) : [];
    return weld.crossed.length > 0;
}

// ---- spots ----------------------------------------------------------------------------------------------------------

function gapTo(body, p) { return Math.min.apply(null, body.GetFaces().map(function (face) { return face.GetDistance(p); })); }
function isSameBox(a, b) {
    return axes.every(function (x) { return Math.abs(a.Min[x] - b.Min[x]) + Math.abs(a.Max[x] - b.Max[x]) < 1e-6; });
}
function bodiesJoined(spot) { // also where it was made just now
    return gather(QVOpen.platesOf(spot), bodiesOfSheet);
}
// The spots are {at, axis, joined}, with the bodies that they join.
var reach = isMetric ? 10 : 0.4, gap = reach / 20;
function otherSheetsNear(spot) {
    var names = spot.joined.map(id), boxes = spot.joined.map(function (body) { return body.GetBox(); });
    return plates.filter(function (plate) {
        return !has(names, plate.name) && overlap(plate.box, boxOf(spot.at, spot.at)) > -reach &&
               !boxes.some(function (box) { return isSameBox(box, plate.box); }); // several subsets of a workset may show one sheet
    });
}
function gapToJoined(spot, p) { return Math.min.apply(null, spot.joined.map(function (body) { return gapTo(body, p); })); }
function isOnJoined(spot, p) { return gapToJoined(spot, p) < gap; }
function sheetsAcross(spot) { // straight below or above it, not beside it: {name, gap}, up to the sheets that it joins
    return gather(otherSheetsNear(spot), function (plate) {
        var away = gapTo(plate.body, spot.at), feet = [1, -1].map(function (side) {
            return moved(spot.at, spot.axis, side * away);
        }).filter(function (foot) { return away < reach && gapTo(plate.body, foot) < gap / 100; });
        return feet.length ? [{name: plate.name, gap: Math.min.apply(null, feet.map(function (foot) { return gapToJoined(spot, foot); }))}] : [];
    });
}
function nameOfSheet(sheet) { return sheet.name; }
function furtherSheets(spot, across) { // that lie on those which it joins
    if (spot.joined.length > 3) return []; // a spot joins four sheets at most
    return across.filter(function (sheet) { return sheet.gap < gap; }).map(nameOfSheet);
}
function sheetsInWay(across) { // so close that no electrode comes between
    return across.filter(function (sheet) { return sheet.gap > widestGap && sheet.gap < 2 * widestGap; }).map(nameOfSheet);
}
// Those whose flange ends on the joined ones closer to the spot than spots.js would lay it: {name, away}. The narrow face on
// which a plate stands is no flange.
function sheetsThatEndAt(spot) {
    return gather(otherSheetsNear(spot), function (plate) {
        var away = Math.min.apply(null, gather(plate.body.GetFaces(), function (face) {
            if (face.GetDistance(spot.at) > reach || Math.abs(dot(face.GetMiddle().Normal, spot.axis)) < 0.9) return [];
            var edges = face.GetEdges(), around = sum(edges, function (edge) { return edge.GetLength(); });
            if (2 * face.GetArea() < leastFlange * around) return [];
            return edges.map(function (edge) {
                var end = edge.GetPointAt(edge.GetLengthTo(spot.at)), off = way(spot.at, end);
                off = moved(off, spot.axis, -dot(off, spot.axis));
                return isOnJoined(spot, end) ? Math.sqrt(dot(off, off)) : Infinity;
            });
        }));
        return away < 0.99 * offEdges ? [{name: plate.name, away: away}] : [];
    });
}
function isFartherFromEnds(next, spot) {
    return sheetsThatEndAt(next).every(function (sheet) { return sheet.away > 2 * spot.beside[0].away; });
}
