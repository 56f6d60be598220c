// New spots are laid as far apart as those in whose place they come, and so that no other flange has room for more.
function waysInRow(spots) { // from each spot to the next one
    var places = spots.map(function (spot) { return placeOf(spot.feature); });
    return places.map(function (p, i) {
        return Math.min.apply(null, places.map(function (q, k) { return k === i ? Infinity : distance(p, q); }));
    }).filter(isFinite);
}
function widestOf(ways) { // among those in rows: others stand alone
    var usual = ways.sort(function (a, b) { return a - b; })[ways.length >> 1];
    return Math.max.apply(null, ways.filter(function (way) { return way < 1.5 * usual; }));
}
function wordsToFill(names) { // for spots.js, which lays anew the spots of these names
    var rows = {}; // by the faces that they lie on
    placed.filter(isSpot).forEach(function (spot) {
        var faces = spot.plates.join();
        (rows[faces] = rows[faces] || []).push(spot);
    });
    rows = Object.keys(rows).map(function (faces) { return rows[faces]; });
    var theirs = rows.filter(function (row) { return row.some(function (spot) { return has(names, spot.name); }); });
    var spots = manager.CreateAutoPointBuilder(null), more = spots.GetUniformSpacingTolerance(); // that a row may take
    spots.Destroy();
    var own = widestOf(gather(theirs, waysInRow)), widest = widestOf(gather(rows, waysInRow));
    var spacing = isFinite(own) ? Math.max(own, widest - more) : widest;
    var step = isMetric ? 0.1 : 0.004; // a trifle less, as a row takes more only where that saves a weld
    return (isFinite(spacing) ? Number((Math.floor(spacing / step - 0.5) * step).toFixed(3)) + " " : "") + "fill";
}
