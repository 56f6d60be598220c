// Where one plate, bar or tube lies on another: the sides of either that have room on the other one get a weld.
QVOpen.include("rims.js");

// Along the rim of a face that lies on a plate, wherever some stretch of it is free. Sides that have less room beside them
// than the leg are left for smaller ones.
function commandsAlongRim(face, plate, leg) {
    function isOpen(stretch) {
        var side = stretch.side;
        return !isWelded(stretch.middle) && !QVOpen.isCutByWeld(side) &&
               !isDeepInside(side, stretch.edge) && !(!isRounding(side) && isInPocket(stretch.middle, [side, plate])) &&
               !isShut({edge: stretch.edge, face: side, ends: endsOf(stretch.edge)}, [plate]) &&
               !(isRounding(side) && hasGrooveWithin(side.GetRadius(), stretch.middle));
    }
    var wide = openStretches(face, plate, leg), known = wide.map(function (stretch) { return id(stretch.edge); }), open = wide.filter(isOpen);
    openStretches(face, plate, fit).forEach(function (stretch) {
        if (!has(known, id(stretch.edge)) && !isRounding(stretch.side) && stretch.length > 3 * leg && isOpen(stretch))
            leaveBare({edge: stretch.edge, face: stretch.side, foot: face, ends: endsOf(stretch.edge)}, [plate]);
    });
    var below = [plate].concat(open.length ? roundingsBeside(sidesOf(face, [id(face)]), [plate], leg) : []);
    function commandsFor(sides, near) {
        function filletsAlong(sides, wall) { // the end of a tube has room up to its bore
            return (wall < leg ? [] : [filletBetween(sides, below, leg, near)]).concat(smallerFillets(sides, below, Math.min(leg, wall), near));
        }
        if (!sides.some(isRounding)) return commandOfFirst(filletsAlong(sorted(sides), leg));
        return commandOfFirst([filletBetween(sorted(sides), below, leg, near)]) || sides.map(function (side) {
            return commandOfFirst(isRounding(side) ? flaresAlong(side, [plate], leg)
                                                   : filletsAlong([side], side.GetHoleCount() ? thicknessOf(side) : leg));
        });
    }
    // Along the rounding of a tube there is a groove, which a weld round its end would hardly fill.
    var flared = open.filter(function (stretch) {
        return isRounding(stretch.side) && isStraight({edge: stretch.edge, ends: endsOf(stretch.edge)});
    }).map(function (stretch) { return id(stretch.side); });
    return gather(weldsOfRim(open, plate, leg), function (weld) {
        var grooves = weld.sides.filter(function (side) { return has(flared, id(side)); });
        var others = weld.sides.filter(function (side) { return !has(flared, id(side)); });
        if (!grooves.length || !others.length) return commandsFor(weld.sides, weld.near);
        return grooves.map(function (side) { return commandOfFirst(flaresAlong(side, [plate], leg)); })
                      .concat(commandsFor(others, weld.near));
    });
}
function commandsForLap(lap, leg) {
    function weldsOn(face, plate) { return commandsAlongRim(face, plate, leg); }
    function groovesBeside(face, plate) { // where the sides of both lie in one plane
        return face.GetEdges().map(function (edge) {
            var grooves = weldsBeside(edge, face, [plate], leg).filter(function (weld) { return /^v /.test(weld.words); });
            // Plates in parts of their own stay whole: they look as if their groove were missing.
            var isThere = grooves.length && isGrooved({edge: edge, face: beside(edge, face)[0], foot: face}, [plate], leg);
            return isThere ? "" : commandOfFirst(grooves);
        });
    }
    var pairs = gather(lap.feet, function (foot) {
        return gather(lap.plate, function (face) { return [[foot, face], [face, foot]]; });
    });
    return gather([weldsOn, groovesBeside], function (weldsOf) {
        return gather(pairs, function (pair) { return weldsOf(pair[0], pair[1]); });
    }).filter(Boolean);
}

// ---- round bars ---------------------------------------------------------------------------------------------------

// One that lies on a plate, or beside another, touches it along a line, which is no joint.
function axisOf(round) { // its two ends
    return round.GetEdges().filter(function (edge) { return isSamePoint(edge.GetStartPoint(), edge.GetEndPoint()); }).map(function (rim) {
        return between(rim.GetPointAt(0), middleOf(rim));
    });
}
function faceTouchedBy(round, body) {
    var ends = axisOf(round), radius = round.GetRadius();
    function standsAcross(face) { // such as the border of a plate below, which the bar touches as well
        return face.GetKind() === QVOpen.Face.Kind.Plane && Math.abs(dot(face.GetMiddle().Normal, way(ends[0], ends[1]))) > fit;
    }
    function isTouched(place) { return place.gap < fit / 10; }
    function look(place, share) {
        var gap = Math.abs(place.face.GetDistance(moved(ends[0], way(ends[0], ends[1]), share)) - radius);
        if (gap >= place.gap) return;
        place.gap = gap;
        place.at = share;
    }
    var places = gather(ends.length === 2 ? body.GetFaces() : [], function (face) {
        var stretch = stretchBeside(face.GetBox(), ends, radius), step = (stretch.to - stretch.from) / 8;
        var place = {face: face, step: step, gap: Infinity};
        if (step < 0 || standsAcross(face)) return [];
        for (var i = 0; i <= 8 && !isTouched(place); ++i) look(place, stretch.from + i * step);
        return place;
    });
    function isTouchedBetween(place) { // in a point, by a bar that crosses it
        for (var step = place.step; !isTouched(place) && place.gap < step * distance(ends[0], ends[1]); step /= 2) {
            var at = place.at;
            look(place, at - step / 2);
            look(place, at + step / 2);
        }
        return isTouched(place);
    }
    return (places.filter(isTouched)[0] || places.filter(isTouchedBetween)[0] || {}).face;
}
function linesBeside(known) { // {bodies, round, face}, of bodies that are not known to meet
    return gather(plates, function (plate) {
        return gather(plate.body.GetFaces().filter(isRounding), function (round) {
            return gather(plates, function (other) {
                var bodies = plate.name + " on " + other.name;
                if (other === plate || has(known, bodies) || !isNear(plate.box, other.box)) return [];
                var face = faceTouchedBy(round, other.body);
                if (face) known.push(bodies, other.name + " on " + plate.name);
                return face ? {bodies: bodies, round: round, face: face} : [];
            });
        });
    });
}

// ---- corners ------------------------------------------------------------------------------------------------------

function cornersOf(plate) {
    plate.corners = plate.corners || gather(plate.body.GetEdges(), endsOf);
    return plate.corners;
}
// The names of plates that touch only in a corner. Where further plates lie there, these hold them.
function cornersBeside(known) {
    function touches(plate, p) {
        return isNear(plate.box, boxOf(p, p)) && plate.body.GetFaces().some(function (face) { return face.GetDistance(p) < fit / 10; });
    }
    return gather(plates, function (plate) {
        return plates.filter(function (other) {
            var bodies = plate.name + " on " + other.name;
            if (other === plate || has(known, bodies) || !isNear(plate.box, other.box)) return false;
            var isCorner = cornersOf(plate).some(function (p) {
                return touches(other, p) && plates.every(function (third) {
                    return third === plate || third === other || !touches(third, p);
                });
            });
            if (isCorner) known.push(bodies, other.name + " on " + plate.name);
            return isCorner;
        }).map(function (other) { return plate.name + " on " + other.name; });
    });
}
