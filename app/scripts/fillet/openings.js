// Holes and slots of the plate below, which part the side of a weld into stretches.
var borders = {}; // of faces, as points along each of their edges
function bordersOf(face) {
    return borders[id(face)] = borders[id(face)] || face.GetEdges().map(function (edge) {
        var length = edge.GetLength(), parts = isStraight({edge: edge, ends: endsOf(edge)}) ? 1 : 24, points = [];
        for (var i = 0; i <= parts; ++i) points.push(edge.GetPointAt(i / parts * length));
        return {edge: edge, points: points, step: length / parts};
    });
}
function lineAlong(side) { return {from: side.ends[0], along: directionOf(side.edge), length: side.edge.GetLength()}; }
function crossingsOf(face, line) { // where borders of the face run below it, as lengths along the line
    var start = line.from, along = line.along, across = cross(along, face.GetMiddle().Normal);
    function off(p) { return dot(way(start, p), across); }
    function crossingAfter(border, i) {
        var from = i * border.step, to = from + border.step, isLeft = off(border.points[i]) > 0, middle;
        for (var times = 0; times < 16; ++times) {
            middle = border.edge.GetPointAt((from + to) / 2);
            if (off(middle) > 0 === isLeft) from = (from + to) / 2;
            else to = (from + to) / 2;
        }
        return middle;
    }
    return gather(bordersOf(face), function (border) {
        var offs = border.points.map(off);
        return gather(border.points, function (p, i) {
            if (Math.abs(offs[i]) < fit / 1000) return dot(way(start, p), along); // perhaps a corner, where two edges meet
            return offs[i] * offs[i + 1] < 0 ? dot(way(start, crossingAfter(border, i)), along) : [];
        });
    });
}
function isOver(face, p) {
    var middle = face.GetMiddle();
    return face.GetDistance(p) < Math.abs(dot(middle.Normal, way(middle.Point, p))) + fit / 100;
}
// Holes and slots part a line, such as a straight side, into stretches {from, to} that have the plate below them.
function stretchesOver(plate, line) {
    var length = line.length, flat = plate.filter(function (face) { return face.GetKind() === QVOpen.Face.Kind.Plane; });
    var turns = gather(flat, function (face) { return crossingsOf(face, line); }).filter(function (at) {
        return at > 0 && at < length;
    }).concat(length).sort(function (a, b) { return a - b; });
    return turns.reduce(function (stretches, to, i) {
        var from = i ? turns[i - 1] : 0, middle = moved(line.from, line.along, (from + to) / 2), last = stretches[stretches.length - 1];
        if (to - from < fit / 100 || !flat.some(function (face) { return isOver(face, middle); })) return stretches;
        if (last && from - last.to < fit / 100) last.to = to;
        else stretches.push({from: from, to: to});
        return stretches;
    }, []);
}
// Where an edge of a foot lies on a plate, which may be but a part of it: {middle, length}.
function placeOn(plate, edge) {
    var middle = middleOf(edge), ends = endsOf(edge), whole = {middle: middle, length: edge.GetLength()};
    if (isAt(plate, middle) || !isStraight({edge: edge, ends: ends})) return whole;
    return stretchesOver(plate, lineAlong({edge: edge, ends: ends})).map(function (stretch) {
        return {middle: edge.GetPointAt((stretch.from + stretch.to) / 2), length: stretch.to - stretch.from};
    }).sort(function (a, b) { return b.length - a.length; })[0] || whole;
}
