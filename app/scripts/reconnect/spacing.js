// New spots are laid as far apart as those that are there, so that no other flange has room for more.
function waysInRow(spots) { // from each spot to the next one
    var places = spots.map(function (spot) { return placeOf(spot.feature); });
    return places.map(function (p, i) {
        return Math.min.apply(null, places.map(function (q, k) { return k === i ? Infinity : distance(p, q); }));
    });
}
function wordsToFill() { // for spots.js
    var rows = {}; // by the faces that they lie on
    placed.filter(isSpot).forEach(function (spot) {
        var faces = spot.plates.join();
        (rows[faces] = rows[faces] || []).push(spot);
    });
    var ways = gather(Object.keys(rows), function (faces) { return waysInRow(rows[faces]); }).filter(isFinite);
    ways.sort(function (a, b) { return a - b; });
    var usual = ways[ways.length >> 1], inRows = ways.filter(function (way) { return way < 1.5 * usual; }); // others stand alone
    if (!inRows.length) return "fill";
    var step = isMetric ? 0.1 : 0.004; // a trifle less, as a row takes a little more where that saves a weld
    return Number((Math.floor(inRows[inRows.length - 1] / step - 0.5) * step).toFixed(3)) + " fill";
}
