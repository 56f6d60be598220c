// What stands or lies beside a side where a weld is to run: other plates in its way, and more faces that it can stand on.

// ---- in the way ---------------------------------------------------------------------------------------------------

function placeAlong(side, p) { // how far a point is from the start of a side, and how far beside it
    var length = side.edge.GetLength();
    if (!isStraight(side)) {
        var nearest = side.edge.GetLengthTo(p);
        return {at: nearest, beside: distance(side.edge.GetPointAt(nearest), p), length: length};
    }
    var along = scaled(way(side.ends[0], side.ends[1]), 1 / length), at = dot(way(side.ends[0], p), along);
    return {at: at, beside: distance(moved(side.ends[0], along, at), p), length: length};
}
// Where it has edges along the side, or within some reach of it; two for one edge where a ring begins within it.
function stretchesOf(body, side, reach) {
    return gather(body.GetEdges(), function (edge) {
        var a = placeAlong(side, edge.GetStartPoint()), b = placeAlong(side, edge.GetEndPoint()), length = a.length, turns = [0];
        if (Math.max(a.beside, b.beside) >= (reach || fit)) return [];
        if (isClosed(side)) {
            var middle = placeAlong(side, middleOf(edge)).at;
            [a, b].forEach(function (end) { end.at -= length * Math.round((end.at - middle) / length); });
            turns = [-length, 0, length];
        }
        return turns.map(function (turn) {
            return {from: Math.max(0, Math.min(a.at, b.at) + turn), to: Math.min(length, Math.max(a.at, b.at) + turn),
                    edge: edge, runsBack: a.at > b.at};
        }).filter(function (stretch) { return stretch.to - stretch.from > fit / 10; });
    });
}
function isNear(box, other) { return overlap(box, other) > -fit; }
function furtherPlates(side, plate) { // than the two that meet there
    var joined = [id(side.face.GetBody()), id(plate[0].GetBody())];
    return plates.filter(function (other) { return !has(joined, other.name); });
}
// Where further plates stand in the way of a weld, such as a stiffener between a web and its flange.
function inTheWay(side, plate) {
    var box = isStraight(side) ? boxOf(side.ends[0], side.ends[1]) : side.foot.GetBox();
    return gather(furtherPlates(side, plate), function (other) {
        return isNear(other.box, box) ? stretchesOf(other.body, side) : [];
    });
}
// Which part of the way between two ends lies beside a box, as shares of that way.
function stretchBeside(box, ends, reach) {
    var stretch = {from: 0, to: 1};
    axes.forEach(function (x) {
        var length = ends[1][x] - ends[0][x];
        if (Math.abs(length) < fit / 100) return;
        var shares = [box.Min[x] - reach, box.Max[x] + reach].map(function (at) { return (at - ends[0][x]) / length; });
        stretch.from = Math.max(stretch.from, Math.min(shares[0], shares[1]));
        stretch.to = Math.min(stretch.to, Math.max(shares[0], shares[1]));
    });
    return stretch;
}
// A side against which another plate lies all along, such as the next of two flats that are butted on a third, or another wall
// of the plate, as where an angle lies in the corner of the next one.
function isShut(side, plate) {
    return isStraight(side) && (runAllAlong(inTheWay(side, plate), side) || isInCorner(side, plate));
}
function isInCorner(side, plate) {
    var out = side.face.GetMiddle().Normal, length = side.edge.GetLength();
    return gather(plate, wallsOf).some(function (wall) {
        return wall.GetKind() === QVOpen.Face.Kind.Plane && dot(out, wall.GetMiddle().Normal) < 1e-6 - 1 &&
               [0.01, 0.5, 0.99].every(function (share) { return wall.GetDistance(side.edge.GetPointAt(share * length)) < fit / 100; });
    });
}
function runAllAlong(stretches, side) {
    return stretches.some(function (other) { return other.from < fit && other.to > side.edge.GetLength() - fit; });
}

// ---- more to stand on ---------------------------------------------------------------------------------------------

// A web also stands on the groove weld between two plates, which its fillets cross with the first of them. Plates in parts
// of their own stay whole under such a weld.
var capsOfGrooves = null, crossed = [];
function capsBelow(chain, plate) {
    if (/^C\d/.test(id(plate[0]))) return [];
    capsOfGrooves = capsOfGrooves || gather(welds, function (weld) {
        if (!/^GROOVE/.test(weld.GetUserAttribute("Weld_Type"))) return [];
        return weld.GetFaces().filter(function (face) { return face.GetKind() === QVOpen.Face.Kind.Plane; });
    });
    return capsOfGrooves.filter(function (cap) {
        var middle = cap.GetMiddle(), box = cap.GetBox(), names = id(chain[0].face) + id(cap);
        function isFlush(face) {
            var other = face.GetMiddle();
            return dot(middle.Normal, other.Normal) > 1 - 1e-9 && isNear(box, face.GetBox()) &&
                   Math.abs(dot(middle.Normal, way(middle.Point, other.Point))) < fit / 100;
        }
        function crosses(side) { return isNear(box, boxOf(side.ends[0], side.ends[1])); }
        var isBelow = !has(crossed, names) && chain.some(crosses) && plate.some(isFlush);
        if (isBelow) crossed.push(names);
        return isBelow;
    });
}

// A bar that reaches close to the roundings of the tube below needs them for its welds.
function roundingsBeside(chain, plate, leg) {
    var reach = Number(leg) + fit, known = plate.map(id);
    function isReached(rounding) {
        return chain.some(function (side) {
            return [0, 1, 2, 3, 4, 5, 6, 7, 8].some(function (i) {
                return rounding.GetDistance(side.edge.GetPointAt(i / 8 * side.edge.GetLength())) < reach;
            });
        });
    }
    return once(gather(plate, function (face) {
        var here = face.GetMiddle();
        return gather(face.GetEdges(), function (border) {
            var rounding = border.GetFaces().filter(function (other) { return id(other) !== id(face); })[0];
            if (!rounding || has(known, id(rounding)) || rounding.GetKind() !== QVOpen.Face.Kind.Cylinder) return [];
            if (!isStraight({edge: border, ends: endsOf(border)})) return []; // the wall of a tube, whose end this is
            var rises = dot(here.Normal, way(here.Point, rounding.GetMiddle().Point)) > -fit / 100; // as to a web
            return !rises && isReached(rounding) ? rounding : [];
        });
    }));
}
// Where a tube or profile reaches beyond the flat of the tube below, it hangs over the rounding there. Above a wide gap only
// its own roundings have room for a fillet.
function hangsOver(rounding, p, reach) { return rounding.GetDistance(p) < reach && !isOn(rounding.GetBody(), p); }
function roundingsBelow(side, plate) {
    return plate.filter(function (face) {
        return isRounding(face) && hangsOver(face, middleOf(side.edge), isRounding(side.face) ? face.GetRadius() / 2 : fit);
    });
}
