// The welds of a chain of sides: one, or several where other plates stand in the way, or the plate below is interrupted.

var failures = {}; // what was not welded, by its cause: {where, smaller}, with the welds that may fit there
var bare = {};     // sides that have no room for a fillet: {side, plate}, by their names
function name(list, what) { if (!has(list, what)) list.push(what); }
function fail(where, cause, smaller) {
    var alike = failures[cause] = failures[cause] || [];
    if (!alike.some(function (other) { return other.where === where; })) alike.push({where: where, smaller: smaller || []});
}
var partial = []; // earlier welds that leave a part of their joint, where a new one would not
function isCutShort(place, length) {
    var weld = weldOf(place);
    return weld && lengthOf(weld) < length && weld.GetDiagnostics().some(function (note) { return note.Code === 3630006; });
}
function leaveBare(side, plate, length) { // all along, or only so far
    bare[id(side.face) + " on " + namesOf(plate) + (length ? ", for some " + Number(length.toPrecision(2)) + unit : "")] = {side: side, plate: plate};
}

function keep(weld, crossed) {
    report(weld);
    var place = placeOf(weld.GetBodies()[0]);
    place.weld = weld;
    fillets.push(place);
    nameCrossed(weld, crossed);
}
function isOn(body, point) {
    return isNear(body.GetBox(), boxOf(point, point)) && body.GetFaces().some(function (face) { return face.GetDistance(point) < fit / 100; });
}

// ---- between other plates -----------------------------------------------------------------------------------------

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
        if (to - at > fit && !isInsideTube(side.edge.GetPointAt((at + to) / 2), side, plate))
            free.push({middle: (at + to) / 2, ends: [endAt(last, true, at - whole.from), endAt(next, false, whole.to - to)]});
        if (other.to > at) last = other;
        at = Math.max(at, other.to);
    });
    if (!free.length) leaveBare(side, plate);
    free.forEach(function (stretch) {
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
        var stretches = stretchesOver(plate, piece.side);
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
        if (to - from < fit || isWelded(middle) || isInsideTube(middle, first.side, plate)) return;
        // Points would find the way from another opening on.
        var ends = [endAt(!part && last, true, from - whole.from), endAt(!part && next, false, whole.to - to)];
        if (startsAtEnd(first.side, plate[0]) !== first.runsBack) ends.reverse();
        weldStretch(plate, faces, leg, part ? middle : middleOf((next || last).piece.side.edge), ends, isRing, function (body) {
            return isOn(body, middle) && isClear(body);
        }, fail);
    });
}
function isOnFillet(weld, point) { return isNear(weld.box, boxOf(point, point)) && isOn(weld.body, point); }
function isWelded(point, since) { // by the fillets from that number on, or by any
    return fillets.slice(since || 0).some(function (weld) { return isOnFillet(weld, point); });
}
function isWeldedInStretches(course) { // then all its corners are welded, and round a bar all but narrow gaps
    if (course.pieces.length > 1) return course.pieces.slice(course.isRing ? 0 : 1).every(function (piece) {
        return isWelded(piece.side.ends[piece.runsBack ? 1 : 0]);
    });
    for (var i = 0, bare = 0; course.isRing && i <= 16 && bare < 2; ++i)
        bare = isWelded(pointAlong(course, (i % 16 + 0.5) / 16 * course.length)) ? 0 : bare + 1;
    return course.isRing && bare < 2;
}

// ---- a whole chain ------------------------------------------------------------------------------------------------

// A weld along one straight side needs no other face of its chain, and ends at the plates that stand in its way.
function keepOrDivide(weld, sides, isWholeChain, course, plate, leg, fail) {
    var length = lengthOf(weld), others = gather(sides, function (side) { return inTheWay(side, plate); });
    var edges = sides.length === 1 && isStraight(sides[0]) ? stretchesOf(weld.GetBodies()[0], sides[0]) : []; // divided where the plate changes
    var whole = {from: Math.min.apply(null, edges.map(function (e) { return e.from; })),
                 to: Math.max.apply(null, edges.map(function (e) { return e.to; }))};
    if (whole.to - whole.from > length - fit && (others.length || !isWholeChain)) {
        QVOpen.Session.UndoToMark("fillet");
        weldBetween(others, whole, sides[0], plate, leg, fail);
    } else if (others.length && course && Math.abs(course.length - length) < (course.isRing ? fit : 4 * Number(leg))) {
        QVOpen.Session.UndoToMark("fillet");
        weldAround(course, plate, leg, fail);
    } else {
        var part = others.length && course ? partsOver(plate, course).filter(function (part) {
            return Math.abs(part.to - part.from - length) < 4 * Number(leg) &&
                   isOn(weld.GetBodies()[0], pointAlong(course, (part.from + part.to) / 2 % course.length));
        })[0] : null;
        if (part) {
            QVOpen.Session.UndoToMark("fillet");
            weldAround(course, plate, leg, fail, part);
            return;
        }
        var crossed = crossedBeside(weld, plate.concat(sides.map(function (side) { return side.face; })));
        if (others.length || !crossed.length) {
            keep(weld, crossed);
            return;
        }
        QVOpen.Session.UndoToMark("fillet");
        if (!edges.length) refuseToCross(crossed);
        weldBesideClose(crossed, whole, sides[0], plate, leg, fail);
    }
}

// With the border of the plate, or beyond it, which leaves nothing for a weld to stand on.
function isFlush(side, plate) { return isStraight(side) && !hasRoomAtMiddle(side, plate); }
function hasRoomAtMiddle(side, plate) {
    return goesOn(plate, middleOf(side.edge), side.foot.GetMiddle().Normal, side.face.GetMiddle().Normal);
}
// Plates that are butted over one foot: each side of it has its weld on the plate that it lies on.
function isOnNext(side, plate) {
    var middle = middleOf(side.edge), up = plate[0].GetMiddle().Normal;
    return !isAt(plate, middle) && plates.some(function (other) {
        return isNear(other.box, boxOf(middle, middle)) && other.body.GetFaces().some(function (face) {
            return face.GetDistance(middle) < fit && dot(face.GetMiddle().Normal, up) > 1 - 1e-6;
        });
    });
}
function isBesideAnother(side, plate, leg) { // across a gap that is narrower than the leg
    var out = side.face.GetMiddle().Normal;
    return furtherPlates(side, plate).some(function (other) {
        var stretch = isStraight(side) ? stretchBeside(other.box, side.ends, leg) : {from: 0, to: 1}, length = stretch.to - stretch.from;
        return length > 0 && [0.1, 0.3, 0.5, 0.7, 0.9].some(function (share) {
            var before = moved(side.edge.GetPointAt((stretch.from + share * length) * side.edge.GetLength()), out, leg / 2);
            return gapBetween(other.box, boxOf(before, before)) < leg / 2 &&
                   other.body.GetFaces().some(function (face) { return face.GetDistance(before) < leg / 2; });
        });
    });
}
function isFilled(side) { // by a weld that is no fillet
    var middle = middleOf(side.edge);
    return welds.some(function (weld) { return !isFillet(weld) && isNear(weld.GetBox(), boxOf(middle, middle)); });
}
// Round a tube that reaches over the roundings of the one it stands on, there are gaps between its welds.
function bareLengthRound(side, plate) {
    var others = furtherPlates(side, plate), length = side.edge.GetLength(), steps = 72, bare = 0;
    for (var i = 0; i < steps; ++i) {
        var point = side.edge.GetPointAt(i / steps * length);
        if (!isWelded(point) && !others.some(function (other) { return isOn(other.body, point); })) ++bare;
    }
    return bare / steps * length;
}
function nameBareSides(chain, covered, plate) {
    chain.filter(isClosed).forEach(function (side) {
        var length = bareLengthRound(side, plate);
        if (length > side.edge.GetLength() / 40) leaveBare(side, plate, length);
    });
    var thickness = Math.max.apply(null, chain.map(function (side) { return thicknessOf(side.foot); }));
    function isEnd(side) { // of a stiffener, also where its snipes leave little of it
        return side.edge.GetLength() < 1.4 * thickness && !isProfile(side.foot);
    }
    function isSnipe(side) { return !isAt(plate, side.foot.GetMiddle().Point) && !isAt(plate, middleOf(side.edge)); }
    chain.forEach(function (side) {
        if ((isStraight(side) && has(covered, side)) || isClosed(side) || isFilled(side) || isWelded(middleOf(side.edge))) return;
        var isBeside = isStraight(side) && !isEnd(side) && !isSnipe(side) && !isOnNext(side, plate);
        if (isBeside) leaveBare(side, plate);
        else if (roundingsBelow(side, plate).length) leaveBare(side, plate, side.edge.GetLength());
    });
}

// The ends of two bars or tubes in a mitre: the edges of one run along those of the other.
function isMitre(chain, plate) {
    return chain.length > 1 && chain.every(function (side) {
        return !isClosed(side) && !hasRoomAtMiddle(side, plate) && runAllAlong(stretchesOf(plate[0].GetBody(), side), side);
    });
}
function weldInMitre(chain, plate, leg) { // only in its corner is there room for a fillet
    var before = fillets.length;
    chain.filter(isStraight).forEach(function (side) {
        if (isWelded(middleOf(side.edge))) return;
        var corner = weldsBeside(side.edge, side.foot, plate, leg).filter(function (weld) { return weld.script === "fillet.js"; })[0];
        if (corner && canMake(corner.make)) {
            var weld = corner.make();
            keep(weld, crossedBeside(weld, plate.concat(side.face)));
        } else leaveBare(side, plate);
    });
    return fillets.length - before;
}

// Where to try a weld: beside the middle of each side, and then beside what is still free of a long curved one. Where openings of
// the plate part some sides, beside each stretch between them.
function placesAlong(chain, plate, leg) {
    var stretches = chain.map(function (side) { return isStraight(side) ? stretchesOver(plate, side) : []; });
    var isParted = stretches.some(function (ofSide) { return ofSide.length > 1; });
    return gather(chain, function (side, i) {
        if (isParted && stretches[i].length) return stretches[i].map(function (stretch) {
            var points = [0.5, 0.25, 0.75].map(function (share) {
                return side.edge.GetPointAt(stretch.from + share * (stretch.to - stretch.from));
            }), others = furtherPlates(side, plate);
            var free = points.filter(function (p) { return !others.some(function (other) { return isOn(other.body, p); }); })[0];
            return {side: side, point: free || points[0], isStretch: true, isFree: !!free};
        });
        var isWhole = isStraight(side) || side.edge.GetLength() < 4 * Number(leg);
        return [0.5].concat(isWhole ? [] : [0, 0.25, 0.75]).map(function (share, i) {
            return {side: side, point: side.edge.GetPointAt(share * side.edge.GetLength()), isFurther: i > 0};
        });
    });
}
// The sides that touch the plate, if their body has its fillets wherever they do: then every further weld between the same
// faces would be one of those again. Else null, also where a side stands off and a first weld may bridge that gap.
function sidesIfWelded(chain, plate, leg, isFirst) {
    var standing = chain[0].face.GetBody(), touching = [], boxes = once(chain.map(function (side) { return side.foot; })).map(function (foot) {
        return foot.GetBox();
    });
    var here = fillets.filter(function (weld) {
        return boxes.some(function (box) { return isNear(box, weld.box); }) && joins(weld, standing);
    });
    function isAlongFillet(p) { return here.some(function (weld) { return isOnFillet(weld, p); }); }
    var isWhole = chain.every(function (side) {
        var length = side.edge.GetLength(), parts = Math.ceil(2 * length / leg), isTouching = false;
        for (var i = 0; i < parts; ++i) {
            var p = side.edge.GetPointAt((i + 0.5) / parts * length);
            var stands = plate.some(function (face) { return face.GetDistance(p) < fit / 100; });
            if (stands ? parts > 60 || !isAlongFillet(p) : isFirst) return false; // to look at long ones takes longer than to weld them
            isTouching = isTouching || stands;
        }
        if (isTouching) touching.push(side);
        return true;
    });
    return isWhole ? touching : null;
}
// Where the plate below ends or is interrupted, a chain gets several welds, and so does the end of a tube on one that is
// as wide. Gives their number.
function weldChain(chain, plate, leg, fail) {
    if (isMitre(chain, plate)) return weldInMitre(chain, plate, leg);
    var faces = once(chain.map(function (side) { return side.face; })), course = wayAlong(chain);
    var left = sum(chain, function (side) { return side.edge.GetLength(); });
    var before = fillets.length, covered = [], missed = [], isKnown = false, known = null, twins = [], fault; // twins: earlier welds of this chain
    function isOnTwin(point) { return twins.some(function (twin) { return isOnFillet(twin, point); }); }
    placesAlong(chain, plate, leg).forEach(function (place) {
        if (left < 1e-3 * place.side.edge.GetLength()) return;
        if (place.isFurther && fillets.length === before && !isKnown) return;
        if (isWelded(place.point, place.isFurther || place.isStretch ? 0 : before) || isOnTwin(place.point) ||
            isInsideTube(place.point, place.side, plate)) {
            covered.push(place.side);
            return;
        }
        if (!place.isStretch) known = known || sidesIfWelded(chain, plate, Number(leg), fillets.length === before && !isKnown);
        var welded = place.isStretch ? null : known;
        if (welded) {
            covered = covered.concat(welded);
            isKnown = true;
            return;
        }
        QVOpen.Session.SetUndoMark(true, "fillet");
        try {
            var weld = makeFillet(plate, faces, leg, place.point), body = weld.GetBodies()[0];
            var sides = chain.filter(function (side) {
                return isStraight(side) ? stretchesOf(body, side).length : isOn(body, middleOf(side.edge));
            });
            covered = covered.concat(sides);
            var twin = place.isFree ? null : twinOf(body, chain[0].face.GetBody()); // which would lie at that place
            if (twin || (course && !place.isStretch && isWeldedInStretches(course))) {
                if (twin) twins.push(twin);
                if (twin && isCutShort(twin, lengthOf(weld) - Number(leg))) name(partial, twin.name);
                QVOpen.Session.UndoToMark("fillet");
                isKnown = true;
            } else {
                left -= lengthOf(weld);
                keepOrDivide(weld, sides, chain.length === 1, sides.length > 1 ? wayAlong(sides) : course, plate, leg, fail);
            }
        } catch (e) {
            if (isWelded(place.point)) isKnown = true; // with a smaller leg
            else fault = e;
            if (fault === e && place.isStretch) missed.push(place);
        }
        QVOpen.Session.DeleteUndoMark("fillet");
    });
    if (covered.length && left > 1e-3 * chain[0].edge.GetLength()) nameBareSides(chain, covered, plate);
    var made = fillets.length - before;
    var isPartly = made || isKnown || covered.length > 0;
    if (isPartly) missed.forEach(function (place) { // beside stretches that have their welds
        var where = filletBetween([place.side.face], plate, leg, place.point).at;
        fail(id(place.side.face) + " on " + namesOf(plate) + " at " + where, fault.message,
             smallerFillets([place.side.face], plate, leg, place.point));
    });
    if (!fault || isKnown || (isPartly && missed.length) || (made && !fault.isNarrow)) return made;
    if (chain.every(function (side) { return isOnNext(side, plate); })) return made;
    function weldEach(chains) { return made + sum(chains, function (chain) { return weldChain(chain, plate, leg, fail); }); }
    function alone(sides) { return sides.map(function (side) { return [side]; }); }
    if (chain.length > 1) { // perhaps only some of the faces stand on the plate at an angle, or close to another one
        var flush = chain.filter(function (side) { return isFlush(side, plate); });
        var narrow = fault.isNarrow ? chain.filter(function (side) { return isBesideAnother(side, plate, Number(leg)); }) : [];
        var open = chain.filter(function (side) { return !has(flush, side) && !has(narrow, side); });
        flush.forEach(function (side) { leaveBare(side, plate); });
        if (open.length < chain.length) return weldEach(chainsAmong(open).concat(alone(narrow)));
        return weldEach(alone(chain.filter(function (side) { return side.edge.GetLength() > Number(leg); })));
    }
    if (isFlush(chain[0], plate)) leaveBare(chain[0], plate);
    else fail(namesOf(faces) + " on " + namesOf(plate), fault.message,
              isRounding(faces[0]) && isStraight(chain[0]) ? flaresAlong(faces[0], plate, leg) : smallerFillets(faces, plate, leg));
    return made;
}
