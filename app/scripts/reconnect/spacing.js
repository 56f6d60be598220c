// How far apart spots were laid, so that new ones come as close, and no other flange has room for more.
var usualSpots = manager.CreateAutoPointBuilder(null);
var usualSpacing = usualSpots.GetMaximumSpacingBetweenPoints(), tolerance = usualSpots.GetUniformSpacingTolerance();
var usualThickness = usualSpots.GetMaximumSingleThickness();
usualSpots.Destroy();

// Of all spots that stand in rows: {spots, gaps: how many there are between them, widest}.
function rowsOfSpots() {
    var byFaces = {}, rows = [];
    placed.filter(isSpot).forEach(function (spot) {
        var faces = spot.plates.join();
        (byFaces[faces] = byFaces[faces] || []).push({spot: spot, at: placeOf(spot.feature), next: Infinity});
    });
    for (var faces in byFaces) {
        var stands = byFaces[faces];
        stands.forEach(function (a, i) {
            stands.slice(i + 1).forEach(function (b) {
                var way = distance(a.at, b.at);
                a.next = Math.min(a.next, way);
                b.next = Math.min(b.next, way);
            });
        });
        rows = rows.concat(grouped(stands, function (a, b) { return distance(a.at, b.at) < 1.1 * Math.min(a.next, b.next); }));
    }
    return rows.filter(function (row) { return row.length > 1; }).map(function (row) {
        return {
            spots: row.map(function (stand) { return stand.spot; }), gaps: row.length - 1,
            widest: Math.max.apply(null, row.map(function (stand) { return stand.next; }))
        };
    });
}
var step = isMetric ? 0.1 : 0.01;
function isTooWide(row, spacing) { return row.widest > spacing + tolerance + step / 100; }
function couldBe(spacing) { // that of a row: with a wider one it would have a gap less, and with a closer one a gap more
    return function (row) {
        var length = row.gaps * row.widest;
        return !isTooWide(row, spacing) && (row.gaps < 3 || length / (row.gaps + 1) < spacing &&
                                                                spacing <= Math.max(row.widest, length / (row.gaps - 1) - tolerance));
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
    var thickness = thickestSheet(), words = thickness > usualThickness ? [best, thickness] : best !== usualSpacing || !fills ? [best] : [];
    return {
        spacing: best, thickness: thickness, fills: fills,
        text: words.map(function (word) { return +word.toFixed(3); }).concat(fills ? "fill" : []).join(" ")
    };
}
