// How far two plates are from each other, where an edge of one is nearest to the other. Include it after geometry.js.
function wayFromEdges(body, other) {
    var faces = other.GetFaces().map(function (face) { return {face: face, box: face.GetBox()}; });
    return body.GetEdges().reduce(function (least, edge) {
        return [0, 0.5].reduce(function (least, share) {
            var p = edge.GetPointAt(share * edge.GetLength()), place = boxOf(p, p);
            return faces.reduce(function (least, side) {
                return gapBetween(side.box, place) < least ? Math.min(least, side.face.GetDistance(p)) : least;
            }, least);
        }, least);
    }, Infinity);
}
function wayBetween(body, other) { return Math.min(wayFromEdges(body, other), wayFromEdges(other, body)); }
