// Welds from one plate that stands in the way to the next, and between openings of the plate below.
QVOpen.include("openings.js");

// A weld that ends at another plate follows it there: by a point of its edge, which goes with it.
function endAt(other, isBehind, free) {
    function pointOf(edge, share) {
        return function () {
            var point = QVOpen.PointCollection(part).CreatePointOnCurve(edge, share);
            point.SetIsblanked(true);
            point.SetIscondemned(true);
            return point;
        };
    }
    if (!other) return {free: free};
    var share = isBehind === other.runsBack ? 0 : 1;
    return {free: free, point: pointOf(other.edge, share), behindRounding: function (faces) {
        var corner = roundedCorner(other.edge, share, faces);
        return corner && {free: free, point: pointOf(corner.edge, corner.share)};
    }};
}
// A rail that lies below the plate touches it with its flat alone. Its roundings leave no room for a weld beside that.
function roundedCorner(edge, share, faces) { // of its end, which lies against these faces
    var ends = endsOf(edge), from = ends[share], out = way(ends[1 - share], from);
    return gather(edge.GetFaces(), function (face) { return face.GetEdges(); }).map(function (next) {
        var its = endsOf(next), far = distance(its[0], from) < fit / 100 ? 1 : 0;
        var isNext = id(next) !== id(edge) && distance(its[1 - far], from) < fit / 100 && !isStraight({edge: next, ends: its});
        return isNext && dot(way(from, its[far]), out) > 0 && isAt(faces, its[far]) ? {edge: next, share: far} : null;
    }).filter(Boolean)[0];
}
// Most welds start where the outward normals of plate and side tell.
function startsAtEnd(side, plate) {
    var wall = side.face.GetMiddle(), step = side.edge.GetLength() / 100;
    var below = Math.max(step, Math.min(99 * step, side.edge.GetLengthTo(wall.Point)));
    return dot(cross(plate.GetMiddle().Normal, wall.Normal),
               way(side.edge.GetPointAt(below - step), side.edge.GetPointAt(below + step))) < 0;
}
// The second attempt starts from the other end.
function weldStretch(plate, faces, leg, near, ends, isRing, isRight, fail) {
    var fault;
    function makeBehindRoundings() {
        var weld = makeFillet(plate, faces, leg, near, ends.map(function (end) {
            return end.behindRounding && end.behindRounding(faces) || end;
        }), isRing);
        refuseToCross(crossedBeside(weld, plate.concat(faces)));
        return weld;
    }
    QVOpen.Session.SetUndoMark(true, "stretch");
    var isWelded = [0, 1].some(function (attempt) {
        try {
            var weld = makeFillet(plate, faces, leg, near, attempt ? ends.reverse() : ends, isRing);
            if (attempt || isRight(weld.GetBodies()[0])) {
                if (twinOf(weld.GetBodies()[0], faces[0].GetBody())) {
                    QVOpen.Session.UndoToMark("stretch");
                    return true;
                }
                var crossed = crossedBeside(weld, plate.concat(faces));
                if (crossed.length && canMake(makeBehindRoundings)) {
                    QVOpen.Session.UndoToMark("stretch");
                    weld = makeBehindRoundings();
                    crossed = [];
                }
                keep(weld, crossed);
                return true;
            }
        } catch (e) { fault = fault || e; }
        QVOpen.Session.UndoToMark("stretch");
    });
    if (!isWelded) fail(namesOf(faces) + " on " + namesOf(plate), fault.message);
    QVOpen.Session.DeleteUndoMark("stretch");
}

// Along one side.
function weldBetween(others, whole, side, plate, leg, fail) {
    var at = whole.from, last = null, free = [], near = side.edge.GetPointAt((whole.from + whole.to) / 2);
    others.concat([{from: whole.to, to: whole.to}]).sort(function (a, b) { return a.from - b.from; }).forEach(function (other) {
        var to = Math.min(other.from, whole.to), next = other.from < whole.to ? other : null;
        if (to - at > fit && !isOutOfReach(side.edge.GetPointAt((at + to) / 2), [side], plate))
            free.push({middle: (at + to) / 2, ends: [endAt(last, true, at - whole.from), endAt(next, false, whole.to - to)]});
        if (other.to > at) last = other;
        at = Math.max(at, other.to);
    });
    if (!free.length) leaveBare(side, plate);
    free.forEach(function (stretch) {
        if (isWelded(side.edge.GetPointAt(stretch.middle))) return;
        if (startsAtEnd(side, nearestFirst(plate, near)[0])) stretch.ends.reverse();
        weldStretch(plate, [side.face], leg, near, stretch.ends, false, function (body) {
            return Math.abs(placeAlong(side, body.GetCentroid()).at - stretch.middle) < fit;
        }, fail);
    });
}

// Plates that stand closer to a side than the weld is wide leave room for it beside them. Where that is less than half of the
// way, a smaller weld is the better choice.
function weldBesideClose(close, whole, side, plate, leg, fail) {
    var stretches = gather(close, function (body) { return stretchesOf(body, side, Number(leg)); });
    var length = sum(stretches, function (other) { return other.to - other.from; });
    if (!length || length > (whole.to - whole.from) / 2) refuseToCross(close);
    weldBetween(stretches, whole, side, plate, leg, fail);
    leaveBare(side, plate, length);
}

// The stretches of a way that have the plate below them, where openings part it.
function partsOver(plate, course) {
    var parts = gather(course.pieces, function (piece) {
        if (!isStraight(piece.side)) return {from: piece.from, to: piece.to};
        var stretches = stretchesOver(plate, lineAlong(piece.side));
        return piece.runsBack ? stretches.reverse().map(function (stretch) {
            return {from: piece.to - stretch.to, to: piece.to - stretch.from};
        }) : stretches.map(function (stretch) { return {from: piece.from + stretch.from, to: piece.from + stretch.to}; });
    }).reduce(function (parts, next) {
        var last = parts[parts.length - 1];
        if (last && next.from - last.to < fit / 10) last.to = next.to;
        else parts.push(next);
        return parts;
    }, []);
    var last = parts[parts.length - 1];
    if (course.isRing && parts.length > 1 && parts[0].from + course.length - last.to < fit / 10) last.to += parts.shift().to;
    return parts;
}
// Round a bar or tube, or from end to end of the hollow of a profile.
function blocksAlong(course, plate, part) { // plates in the way, together where they stand side by side
    var others = gather(course.pieces, function (piece) {
        return inTheWay(piece.side, plate).map(function (other) {
            var from = piece.runsBack ? piece.to - other.to : piece.from + other.from;
            var turn = from + other.to - other.from < part.from ? course.length : 0; // round to where the part goes on
            return {edge: other.edge, runsBack: other.runsBack !== piece.runsBack, piece: piece,
                    from: from + turn, to: from + turn + other.to - other.from};
        });
    }).filter(function (other) { return other.from < part.to; });
    return others.sort(function (a, b) { return a.from - b.from; }).reduce(function (blocks, other) {
        var block = blocks[blocks.length - 1];
        if (!block || other.from > block.last.to + fit) blocks.push({first: other, last: other, all: [other]});
        else {
            block.all.push(other);
            if (other.to > block.last.to) block.last = other;
        }
        return blocks;
    }, []);
}
function weldAround(course, plate, leg, fail, part) { // or along a part of the way, between openings
    var length = course.length, isRing = course.isRing && !part, first = course.pieces[0], whole = part || {from: 0, to: length};
    var faces = once(course.pieces.map(function (piece) { return piece.side.face; })), blocks = blocksAlong(course, plate, whole);
    function isClear(body) {
        return !blocks.some(function (block) {
            return block.all.some(function (other) { return isOn(body, pointOn(other.piece, (other.from + other.to) / 2 % length)); });
        });
    }
    (isRing ? blocks : blocks.concat({})).forEach(function (block, i) {
        var next = block.first, last = (blocks[i - 1] || (isRing ? blocks[blocks.length - 1] : {})).last;
        var from = last ? last.to : whole.from, to = next ? next.from : whole.to;
        if (isRing && i === 0) to += length;
        var middle = pointAlong(course, (from + to) / 2 % length);
        if (to - from < fit || isWelded(middle) || isOutOfReach(middle, course.pieces.map(function (piece) { return piece.side; }), plate)) return;
        var ends = [endAt(last, true, from - whole.from), endAt(next, false, whole.to - to)];
        if (startsAtEnd(first.side, plate[0]) !== first.runsBack) ends.reverse();
        weldStretch(plate, faces, leg, part ? middle : middleOf((next || last).piece.side.edge), ends, isRing, function (body) {
            return isOn(body, middle) && isClear(body);
        }, fail);
    });
}
function isOnFillet(weld, point) { return isNear(weld.box, boxOf(point, point)) && isOn(weld.body, point); }
function endsAt(weld, point) { // as one along the next edge of a corner does
    return weld.body.GetFaces().some(function (face) { return face.GetEdges().length === 3 && face.GetDistance(point) < fit / 100; });
}
function isWelded(point, since) { // by the fillets from that number on, or by any
    return fillets.slice(since || 0).some(function (weld) { return isOnFillet(weld, point) && !endsAt(weld, point); });
}
function isOutOfReach(point, sides, plate) {
    return sides.some(function (side) { return isInClosedHollow(point, side); }) || isInsideTube(point, sides[0], plate);
}
function isWeldedInStretches(course) { // then all its corners are welded, and round a bar all but narrow gaps
    if (course.pieces.length > 1) return course.pieces.slice(course.isRing ? 0 : 1).every(function (piece) {
        var corner = piece.side.ends[piece.runsBack ? 1 : 0];
        return fillets.some(function (weld) { return isOnFillet(weld, corner); });
    });
    for (var i = 0, bare = 0; course.isRing && i <= 16 && bare < 2; ++i)
        bare = isWelded(pointAlong(course, (i % 16 + 0.5) / 16 * course.length)) ? 0 : bare + 1;
    return course.isRing && bare < 2;
}
