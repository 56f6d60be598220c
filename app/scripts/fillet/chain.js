// The welds of a chain of sides: one, or several where other plates stand in the way, or the plate below is interrupted.
QVOpen.include("stretches.js");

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
    return weld && lengthOf(weld) < length && says(weld, [Notes.leavesRest]);
}
// Farther than its wall is thick: the end of a tube may touch the next one in a mere line along another side.
function isFarFrom(side, plate) {
    var wall = thicknessOf(side.foot);
    return [0.25, 0.5, 0.75].every(function (share) {
        var p = side.edge.GetPointAt(share * side.edge.GetLength());
        return plate.every(function (face) { return face.GetDistance(p) > Math.max(wall, isRounding(face) ? face.GetRadius() : fit); });
    });
}
function leaveBare(side, plate, length) { // all along, or only so far
    if (isFarFrom(side, plate)) return;
    bare[id(side.face) + " on " + namesOf(plate) + (length ? ", for some " + Number(length.toPrecision(2)) + unit : "")] = {side: side, plate: plate};
}

function keep(weld, crossed) {
    report(weld);
    remember(weld);
    nameCrossed(weld, crossed);
}

// ---- a whole chain ------------------------------------------------------------------------------------------------

// A weld along one straight side needs no other face of its chain, and ends at the plates that stand in its way. Where an
// earlier one lies in its place, this may be but one of the stretches between these.
function keepOrDivide(weld, sides, isWholeChain, course, plate, leg, fail, isThere) {
    var length = lengthOf(weld), others = gather(sides, function (side) { return inTheWay(side, plate); });
    var edges = sides.length === 1 && isStraight(sides[0]) ? stretchesOf(weld.GetBodies()[0], sides[0]) : []; // divided where the plate changes
    var whole = {from: Math.min.apply(null, edges.map(function (e) { return e.from; })),
                 to: Math.max.apply(null, edges.map(function (e) { return e.to; }))};
    if (whole.to - whole.from > length - fit && (others.length || !(isWholeChain || isThere))) {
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
        if (isThere) {
            QVOpen.Session.UndoToMark("fillet");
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
    return goesOn(plate, placeOn(plate, side.edge).middle, side.foot.GetMiddle().Normal, side.face.GetMiddle().Normal);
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
    function hangsFree(side) { // beyond the plate, and not just over its rounding
        return !gather(plate, wallsOf).some(isRounding) && !side.ends.concat(middleOf(side.edge)).some(function (p) { return isAt(plate, p); }) &&
               !stretchesOver(plate, lineAlong(side)).length;
    }
    chain.forEach(function (side) {
        if ((isStraight(side) && has(covered, side)) || isClosed(side) || isFilled(side) || isWelded(middleOf(side.edge))) return;
        var isBeside = isStraight(side) && !isEnd(side) && !isSnipe(side) && !isOnNext(side, plate) && !hangsFree(side);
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
    var stretches = chain.map(function (side) { return isStraight(side) ? stretchesOver(plate, lineAlong(side)) : []; });
    var isParted = stretches.some(function (ofSide) { return ofSide.length > 1; });
    return gather(chain, function (side, i) {
        if (isParted && stretches[i].length) return stretches[i].map(function (stretch) {
            var points = [0.5, 0.25, 0.75].map(function (share) {
                return side.edge.GetPointAt(stretch.from + share * (stretch.to - stretch.from));
            }), others = furtherPlates(side, plate);
            var free = points.filter(function (p) { return !others.some(function (other) { return isOn(other.body, p); }); })[0];
            return {side: side, point: free || points[0], isStretch: true, isFree: !!free};
        });
        if ((side.closed || []).length && side.open.length)
            return side.open.map(function (stretch) { return {side: side, point: pointWithin(stretch, 0.5)}; });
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
function isBareUnder(weld, side, plate) { // as when a bar had welds on two sides only, which also end at the corners of the others
    var middle = middleOf(side.edge);
    return isOn(weld, middle) && !isWelded(middle) && !furtherPlates(side, plate).some(function (other) { return isOn(other.body, middle); });
}
// Tries a weld at each place: {made: their number, isKnown: it had some, isPartly, missed: stretches without, fault: the last}.
function weldAlong(chain, plate, leg, fail) {
    var faces = once(chain.map(function (side) { return side.face; })), course = wayAlong(chain);
    var left = sum(chain, function (side) { return side.edge.GetLength(); }), before = fillets.length;
    var covered = [], missed = [], twins = [], isKnown = false, known = null, fault; // twins: earlier welds of this chain
    function isOnTwin(point) { return twins.some(function (twin) { return isOnFillet(twin, point); }); }
    function hasItsWeld(place) {
        return isWelded(place.point, place.isFurther || place.isStretch ? 0 : before) || isOnTwin(place.point) ||
               isOutOfReach(place.point, [place.side], plate);
    }
    function weldAt(place) {
        var weld = makeFillet(plate, faces, leg, place.point), body = weld.GetBodies()[0];
        var sides = chain.filter(function (side) {
            return isStraight(side) ? stretchesOf(body, side).length : isOn(body, middleOf(side.edge));
        });
        covered = covered.concat(sides);
        if (lengthOf(weld) < leg || isScrap(weld, leg)) { // such as beside the end of a groove
            QVOpen.Session.UndoToMark("fillet");
            isKnown = true;
            return;
        }
        var twin = place.isFree ? null : twinOf(body, chain[0].face.GetBody()); // which would lie at that place
        var isThere = twin || (course && !place.isStretch && isWeldedInStretches(course) && !sides.some(function (side) {
            return isBareUnder(body, side, plate);
        }));
        if (isThere) {
            if (twin) twins.push(twin);
            if (twin && isCutShort(twin, lengthOf(weld) - Number(leg))) name(partial, twin.name);
            isKnown = true;
        } else left -= lengthOf(weld);
        keepOrDivide(weld, sides, chain.length === 1, sides.length > 1 ? wayAlong(sides) : course, plate, leg, fail, isThere);
    }
    placesAlong(chain, plate, leg).forEach(function (place) {
        if (left < 1e-3 * place.side.edge.GetLength()) return;
        if (place.isFurther && fillets.length === before && !isKnown) return;
        if (hasItsWeld(place)) {
            covered.push(place.side);
            return;
        }
        if (!place.isStretch) known = known || sidesIfWelded(chain, plate, Number(leg), fillets.length === before && !isKnown);
        if (known && !place.isStretch) {
            covered = covered.concat(known);
            isKnown = true;
            return;
        }
        QVOpen.Session.SetUndoMark(true, "fillet");
        try {
            weldAt(place);
        } catch (e) {
            if (isWelded(place.point)) isKnown = true; // with a smaller leg
            else {
                fault = e;
                if (place.isStretch) missed.push(place);
            }
        }
        QVOpen.Session.DeleteUndoMark("fillet");
    });
    if (covered.length && left > 1e-3 * chain[0].edge.GetLength()) nameBareSides(chain, covered, plate);
    var made = fillets.length - before;
    return {made: made, isKnown: isKnown, isPartly: made || isKnown || covered.length > 0, missed: missed, fault: fault};
}
// Where a chain got no weld: perhaps only some of its faces stand on the plate at an angle, or close to another one.
function weldApart(chain, plate, leg, fail, fault) {
    function weldEach(chains) { return sum(chains, function (chain) { return weldChain(chain, plate, leg, fail); }); }
    function alone(sides) { return sides.map(function (side) { return [side]; }); }
    if (chain.length > 1) {
        var flush = chain.filter(function (side) { return isFlush(side, plate); });
        var narrow = fault.isNarrow ? chain.filter(function (side) { return isBesideAnother(side, plate, Number(leg)); }) : [];
        var open = chain.filter(function (side) { return !has(flush, side) && !has(narrow, side); });
        flush.forEach(function (side) { leaveBare(side, plate); });
        if (open.length < chain.length) return weldEach(chainsAmong(open).concat(alone(narrow)));
        return weldEach(alone(chain.filter(function (side) { return side.edge.GetLength() > Number(leg); })));
    }
    var side = chain[0];
    if (isFlush(side, plate)) leaveBare(side, plate);
    else fail(namesOf([side.face]) + " on " + namesOf(plate), fault.message,
              isRounding(side.face) && isStraight(side) ? flaresAlong(side.face, plate, leg) : smallerFillets([side.face], plate, leg));
    return 0;
}
// As the walls of a tube do all along, above the roundings of one that is as wide.
function standsOff(side, plate) {
    return isStraight(side) && plate.some(isRounding) && [0, 0.25, 0.5, 0.75, 1].every(function (share) {
        var p = side.edge.GetPointAt(share * side.edge.GetLength());
        return plate.every(function (face) { return face.GetDistance(p) > fit; });
    });
}
// Where the plate below ends or is interrupted, a chain gets several welds, and so does the end of a tube on one that is
// as wide. Gives their number.
function weldChain(chain, plate, leg, fail) {
    if (isMitre(chain, plate)) return weldInMitre(chain, plate, leg);
    var off = chain.filter(function (side) { return standsOff(side, plate); });
    var near = chain.filter(function (side) { return !has(off, side); });
    if (off.length && near.length) {
        off.forEach(function (side) { leaveBare(side, plate); });
        return sum(chainsAmong(near), function (chain) { return weldChain(chain, plate, leg, fail); });
    }
    var along = weldAlong(chain, plate, leg, fail), made = along.made, fault = along.fault;
    if (along.isPartly) along.missed.forEach(function (place) { // beside stretches that have their welds
        var where = filletBetween([place.side.face], plate, leg, place.point).at;
        fail(id(place.side.face) + " on " + namesOf(plate) + " at " + where, fault.message,
             smallerFillets([place.side.face], plate, leg, place.point));
    });
    if (!fault || along.isKnown || (along.isPartly && along.missed.length) || (made && !fault.isNarrow)) return made;
    if (chain.every(function (side) { return isOnNext(side, plate); })) return made;
    return made + weldApart(chain, plate, leg, fail, fault);
}
