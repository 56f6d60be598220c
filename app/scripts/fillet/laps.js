// Where one plate, bar or tube lies on another: the sides of either that have room on the other one get a weld.

// The middle of the longest stretch of an edge that lies on a plate, however far it goes on beyond that.
function middleOver(edge, plate) {
    var eighths = [0, 1, 2, 3, 4, 5, 6, 7].map(function (i) { return i / 8; }), up = plate.GetMiddle().Normal;
    function at(curve, share) { return curve.GetPointAt(share * curve.GetLength()); }
    var from = at(edge, 0), along = way(from, at(edge, 1)), longest = {length: 0, middle: middleOf(edge)};
    var cuts = !isStraight({edge: edge, ends: endsOf(edge)}) ? eighths : gather(plate.GetEdges(), function (border) {
        return eighths.map(function (share) { // where it crosses the line along that piece of the border
            var corner = at(border, share), across = cross(way(corner, at(border, share + 1 / 8)), up);
            return dot(way(from, corner), across) / dot(along, across);
        });
    });
    cuts.concat(1).filter(function (share) { return share > 0 && share <= 1; }).sort(function (a, b) {
        return a - b;
    }).reduce(function (since, to) {
        var middle = at(edge, (since + to) / 2);
        if (to - since > longest.length && plate.GetDistance(middle) < fit) longest = {length: to - since, middle: middle};
        return to;
    }, 0);
    return longest.middle;
}
function commandsForLap(lap, leg) {
    function weldsOn(face, plate) {
        var walls = gather(plate.GetEdges(), function (edge) { return beside(edge, plate); });
        var widest = leansOn(plate, face) ? Math.max(fit, leg) : fit;
        function hasRoom(p) {
            return plate.GetDistance(p) < widest && walls.every(function (wall) {
                return wall.GetDistance(p) > (isRounding(wall) ? leg / 4 : leg); // the weld goes on over the rounding
            });
        }
        var sides = gather(face.GetEdges(), function (edge) {
            var middle = middleOver(edge, plate);
            if (!endsOf(edge).concat(middle).some(hasRoom) || isWelded(middle)) return [];
            return beside(edge, face).filter(function (side) {
                return !QVOpen.isCutByWeld(side) && !isShut({edge: edge, face: side, ends: endsOf(edge)}, [plate]) &&
                       !(isRounding(side) && hasGrooveWithin(side.GetRadius(), middle));
            });
        });
        var below = [plate].concat(sides.length ? roundingsBeside(sidesOf(face, [id(face)]), [plate], leg) : []);
        function filletsAlong(sides, wall) { // the end of a tube has room up to its bore
            return (wall < leg ? [] : [filletBetween(sides, below, leg)]).concat(smallerFillets(sides, below, Math.min(leg, wall)));
        }
        return gather(grouped(sides, function (a, b) { return hangTogether([a], [b]); }), function (sides) {
            if (!sides.some(isRounding)) return commandOfFirst(filletsAlong(sorted(sides), leg));
            return commandOfFirst([filletBetween(sorted(sides), below, leg)]) || sides.map(function (side) {
                return commandOfFirst(isRounding(side) ? flaresAlong(side, [plate], leg)
                                                       : filletsAlong([side], side.GetHoleCount() ? thicknessOf(side) : leg));
            });
        });
    }
    function groovesBeside(face, plate) { // where the sides of both lie in one plane
        return face.GetEdges().map(function (edge) {
            return commandOfFirst(weldsBeside(edge, face, [plate], leg).filter(function (weld) { return /^v /.test(weld.words); }));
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
