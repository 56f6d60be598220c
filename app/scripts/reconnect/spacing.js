// How far apart spots were laid, so that new ones come as close, and no other flange has room for more.
var usualSpots = manager.CreateAutoPointBuilder(null);
var usualSpacing = usualSpots.GetMaximumSpacingBetweenPoints(), tolerance = usualSpots.GetUniformSpacingTolerance();
var usualThickness = usualSpots.GetMaximumSingleThickness(), widestGap = usualSpots.GetFaceGapDistance();
var offEdges = usualSpots.GetOffsetDistanceFromEdge(), leastFlange = usualSpots.GetMinimumFlangeWidth();
usualSpots.Destroy();

// Of all spots that stand in rows: {spots, gaps: how many there are between them, widest, isEven}. A row goes on over further
// sheets, where its spots may come closer.
function rowsOfSpots() {
    var stands = placed.filter(isSpot).map(function (spot) { return {spot: spot, at: placeOfPoint(spot.feature), next: Infinity}; });
    function isOn(faces, flange) { return flange.every(function (face) { return has(faces, face); }); }
    var byName = {};
    stands.forEach(function (stand) { byName[stand.spot.plates.slice().sort()] = stand.spot.plates; });
    var all = Object.keys(byName).map(function (name) { return byName[name]; }), flanges = all.filter(function (faces) {
        return all.every(function (other) { return other === faces || !isOn(faces, other); });
    });
    var rows = gather(flanges, function (flange) {
        var own = stands.filter(function (stand) { return isOn(stand.spot.plates, flange); });
        own.forEach(function (a, i) {
            own.slice(i + 1).forEach(function (b) {
                var way = distance(a.at, b.at);
                a.next = Math.min(a.next, way);
                b.next = Math.min(b.next, way);
            });
        });
        return grouped(own, function (a, b) { return distance(a.at, b.at) < 1.1 * Math.min(a.next, b.next); });
    });
    return rows.filter(function (row) { return row.length > 1; }).map(function (row) {
        return {
            spots: row.map(function (stand) { return stand.spot; }), gaps: row.length - 1,
            widest: Math.max.apply(null, row.map(function (stand) { return stand.next; })),
            isEven: row.every(function (stand) { return stand.spot.plates.length === row[0].spot.plates.length; })
        };
    });
}
var step = isMetric ? 0.1 : 0.01;
function isTooWide(row, spacing) { return row.widest > spacing + tolerance + step / 100; }
function couldBe(spacing) { // that of a row: with a wider one it would have a gap less, and with a closer one a gap more
    return function (row) {
        if (isTooWide(row, spacing)) return false;
        var length = row.gaps * row.widest, gapLess = length / (row.gaps - 1), gapMore = length / (row.gaps + 1);
        return row.gaps < 3 || !row.isEven || gapMore < spacing && spacing <= Math.max(row.widest, gapLess - tolerance);
    };
}
function thicknessOf(body) { // or a little less, as it has edges, too
    return 2 * body.GetVolume() / sum(body.GetFaces(), function (face) { return face.GetArea(); });
}
function thickestSheet() { // of those that have spots
    var joined = once(gather(placed.filter(isSpot), bodiesOf));
    var most = Math.max.apply(null, joined.map(thicknessOf).concat(0));
    return most > usualThickness ? Math.ceil(1.1 * most / (5 * step)) * 5 * step : usualThickness;
}
// What spots.js is told when these spots have been deleted: {spacing, thickness, fills, text}.
function rulesFor(spots) {
    var rows = rowsOfSpots();
    function isLeft(row) { return row.spots.some(function (spot) { return !has(spots, spot); }); }
    function isTouched(row) { return row.spots.some(function (spot) { return has(spots, spot); }); }
    var touched = rows.filter(isTouched);
    var spacings = [usualSpacing], widest = Math.max.apply(null, rows.map(function (row) { return row.widest; }).concat(0));
    [100, 50, 10, 5, 1].forEach(function (round) { // those that somebody would type come first
        for (var n = 1; n * round * step <= 1.5 * widest; n++) spacings.push(n * round * step);
    });
    function fits(spacing) { // most of all those that get new spots
        return rows.length * touched.filter(couldBe(spacing)).length + rows.filter(couldBe(spacing)).length;
    }
    var best = spacings.reduce(function (best, spacing) { return fits(spacing) > fits(best) ? spacing : best; });
    var wider = rows.filter(function (row) { return isLeft(row) && isTooWide(row, best); });
    var fills = !wider.length || touched.some(isLeft); // else the flanges that have spots stay as they are
    if (fills && wider.length)
        best = Math.ceil((Math.max.apply(null, wider.map(function (row) { return row.widest; })) - tolerance) / step) * step;
    var thickness = thickestSheet(), words = best !== usualSpacing || !fills ? [best] : [];
    if (thickness > usualThickness) words = [best, thickness];
    return {
        spacing: best, thickness: thickness, fills: fills,
        text: words.map(function (word) { return +word.toFixed(3); }).concat(fills ? "fill" : []).join(" ")
    };
}
