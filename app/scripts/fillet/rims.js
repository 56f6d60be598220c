// Where the rim of a plate, bar or tube that lies on another has room for welds, and which stretches of it one weld can join.
QVOpen.include("openings.js");

// The middle of the longest stretch of a curved edge that lies on a plate, however far it goes on beyond that.
function middleOver(edge, plate) {
    var length = edge.GetLength(), longest = {parts: 0, middle: middleOf(edge)}, since = 0;
    for (var i = 0; i < 8; ++i) {
        var middle = edge.GetPointAt((since + i + 1) / 16 * length);
        if (!isOver(plate, edge.GetPointAt((i + 0.5) / 8 * length))) since = i + 1;
        else if (i + 1 - since > longest.parts) longest = {parts: i + 1 - since, middle: middle};
    }
    return longest.middle;
}
function stretchesInBoth(some, others) {
    return gather(some, function (a) {
        return others.map(function (b) { return {from: Math.max(a.from, b.from), to: Math.min(a.to, b.to)}; });
    }).filter(function (stretch) { return stretch.to - stretch.from > fit / 10; });
}
function wallsOf(plate) { return gather(plate.GetEdges(), function (edge) { return beside(edge, plate); }); }
function leastReach(walls, leg) { return walls.some(isRounding) ? leg / 4 : leg; } // over a rounding the weld goes on

// Stretches of the rim of a foot {edge, side, middle, length, corners}, with the corners {point, out} round which a weld may go on.
function openStretches(foot, plate, leg) {
    var up = plate.GetMiddle().Normal, widest = leansOn(plate, foot) ? Math.max(fit, leg) : fit;
    var walls = wallsOf(plate), reach = leastReach(walls, leg);
    function hasRoom(p) {
        return plate.GetDistance(p) < widest && walls.every(function (wall) { return wall.GetDistance(p) > leastReach([wall], leg); });
    }
    function alongCurve(edge, side) {
        var middle = middleOver(edge, plate), open = endsOf(edge).filter(hasRoom);
        return !open.length && !hasRoom(middle) ? [] : {edge: edge, side: side, middle: middle, length: edge.GetLength(),
                                                        corners: open.map(function (p) { return {point: p}; })};
    }
    // A weld ends where its toe reaches the border of the plate.
    function alongLine(edge, side) {
        var line = lineAlong({edge: edge, ends: endsOf(edge)}), out = cross(line.along, up);
        out = scaled(out, (dot(out, side.GetMiddle().Normal) < 0 ? -1 : 1) / Math.sqrt(dot(out, out)));
        function at(length) { return moved(line.from, line.along, length); }
        var toe = {from: moved(line.from, out, reach), along: line.along, length: line.length};
        return gather(stretchesInBoth(stretchesOver([plate], line), stretchesOver([plate], toe)), function (stretch) {
            var from = stretch.from, to = stretch.to, places = [at((from + to) / 2), at(from), at(to)];
            if (reach < leg ? !places.some(hasRoom) : plate.GetDistance(places[0]) >= widest) return [];
            return {edge: edge, side: side, middle: places[0], length: to - from, corners: [
                from < fit / 100 ? {point: line.from, out: out} : null,
                to > line.length - fit / 100 ? {point: at(line.length), out: out} : null].filter(Boolean)};
        });
    }
    return gather(foot.GetEdges(), function (edge) {
        return gather(beside(edge, foot), function (side) {
            return isStraight({edge: edge, ends: endsOf(edge)}) ? alongLine(edge, side) : alongCurve(edge, side);
        });
    });
}
function leadOn(stretch, other, plate, reach) { // round a corner that leaves room for the toe of a weld
    return stretch.corners.some(function (a) {
        return other.corners.some(function (b) {
            return isSamePoint(a.point, b.point) && (!a.out || !b.out || [0.2, 0.4, 0.6, 0.8].every(function (share) {
                var out = moved(scaled(a.out, share), b.out, 1 - share);
                return isOver(plate, moved(a.point, out, reach / Math.sqrt(dot(out, out))));
            }));
        });
    });
}
// One for all stretches that lead on to each other: {sides, near, stretches}, with a point where another one runs along the same side.
function weldsOfRim(open, plate, leg) {
    var reach = leastReach(wallsOf(plate), leg);
    var together = grouped(open, function (a, b) { return leadOn(a, b, plate, reach); }).map(function (stretches) {
        return {sides: once(stretches.map(function (stretch) { return stretch.side; })), stretches: stretches};
    });
    return together.filter(function (weld) { // the wall of a tube over a border is too short for one
        return sum(weld.stretches, function (stretch) { return stretch.length; }) > 3 * leg;
    }).map(function (weld) {
        var isAlone = together.every(function (other) {
            return other === weld || !weld.sides.some(function (side) { return has(other.sides, side); });
        });
        var longest = weld.stretches.reduce(function (a, b) { return a.length < b.length ? b : a; });
        return {sides: sorted(weld.sides), near: isAlone ? null : longest.middle, stretches: weld.stretches};
    });
}
