// How far two plates are from each other, where an edge of one is nearest to the other: at its ends, or where it crosses that.
//
function wayFromEdges(body, other) {
    var faces = other.GetFaces().map(function (face) { return {face: face, box: face.GetBox()}; });
    var box = other.GetBox(), middle = between(box.Min, box.Max);
    return body.GetEdges().reduce(function (least, edge) {
        return [0, edge.GetLength() / 2, edge.GetLengthTo(middle)].reduce(function (least, length) {
            var p = edge.GetPointAt(length), place = boxOf(p, p);
            return faces.reduce(function (least, side) {
                return gapBetween(side.box, place) < least ? Math.min(least, side.face.GetDistance(p)) : least;
            }, least);
        }, least);
    }, Infinity);
}
function wayBetween(body, other) { return Math.min(wayFromEdges(body, other), wayFromEdges(other, body)); }
