// The sides of a plate, bar or tube at which it can be welded to what it stands on: {edge, face, foot, ends, border}, with
// the face that rises from an edge of the foot. Sides that hang together are a chain, which gets one weld.

function endsOf(edge) { return [edge.GetStartPoint(), edge.GetEndPoint()]; }
function middleOf(edge) { return edge.GetPointAt(edge.GetLength() / 2); }
function longestFirst(edges) { return edges.sort(function (a, b) { return b.GetLength() - a.GetLength(); }); }
function longestAmong(edges) { return longestFirst(edges)[0]; }
function longestOf(face) { return longestAmong(face.GetEdges()); }
function beside(edge, face) { return edge.GetFaces().filter(function (other) { return other !== face; }); }
function isSamePoint(p, q) { return distance(p, q) < fit / 100; }
function isStraight(side) { return distance(side.ends[0], side.ends[1]) > 0.999 * side.edge.GetLength(); }
function isClosed(side) { return isSamePoint(side.ends[0], side.ends[1]); } // round a bar
function isAt(faces, point) { return faces.some(function (face) { return face.GetDistance(point) < fit; }); }
// Whether faces with that normal have room beside a point, on the side to which a wall looks that may lean.
function goesOn(faces, point, normal, wallNormal) {
    var out = moved(wallNormal, normal, -dot(wallNormal, normal)), size = Math.sqrt(dot(out, out));
    return size > 1e-6 && isAt(faces, moved(point, out, 2 * fit / size));
}

function perimeterOf(foot) { return sum(foot.GetEdges(), function (edge) { return edge.GetLength(); }); }
function thicknessOf(foot) { return 2 * foot.GetArea() / perimeterOf(foot); }
function isBar(foot) { // or a tube; a bar is at most twice as wide as thick
    return foot.GetHoleCount() > 0 || isCompact(perimeterOf(foot), foot.GetArea()) || isLeaningBar(foot);
}
function isCompact(perimeter, area) { return perimeter * perimeter < 18.0002 * area; } // 40 x 20 is, wherever it stands
function lies(foot) { // as a pad or a flat bar does; a plate that stands on its edge is more than twice as high as thick
    return foot.GetBody().GetVolume() < 2 * thicknessOf(foot) * foot.GetArea();
}
function isSideOfBar(face) { // or of a tube: a long one, at most twice as wide as the next, or half as wide
    var edge = longestOf(face), next = beside(edge, face)[0], length = edge.GetLength(), width = face.GetArea() / length;
    var ratio = next ? width * length / next.GetArea() : 0;
    return length > 2 * width && ratio > 0.499 && ratio < 2.001;
}
function isWallOfProfile(face) { // or of a tube, which goes on behind it
    var middle = face.GetMiddle(), thickness = Math.min.apply(null, face.GetEdges().map(function (edge) { // less than at a flange
        return QVOpen.thickness(edge, face) || Infinity;
    }));
    return thickness < Infinity && face.GetBody().GetEdges().some(function (edge) {
        return dot(way(edge.GetStartPoint(), middle.Point), middle.Normal) > 1.5 * thickness;
    });
}
function isPad(foot) { // or the leg of an angle, or a flange: lower than it is wide, though another wall may rise from its border
    var width = thicknessOf(foot);
    return foot.GetBody().GetVolume() < width * foot.GetArea() || foot.GetEdges().some(function (edge) {
        var length = edge.GetLength(), side = length > width && beside(edge, foot)[0];
        if (!side || side.GetArea() >= 2 * width * length) return false;
        var thickness = QVOpen.thickness(edge, foot); // 0: it has no far side
        return thickness > 0 && thickness < width;
    });
}
function edgesUpFrom(foot) {
    var rim = foot.GetEdges().map(id);
    return gather(foot.GetEdges(), function (edge) {
        return gather(beside(edge, foot), function (side) { return side.GetEdges(); });
    }).filter(function (edge) {
        return !has(rim, id(edge)) && endsOf(edge).some(function (p) { return foot.GetDistance(p) < fit / 100; });
    });
}
function stands(foot) { // rather than lie: it goes on farther than it is wide there
    function longest(edges) { return Math.max.apply(null, edges.map(function (edge) { return edge.GetLength(); })); }
    return longest(edgesUpFrom(foot)) > longest(foot.GetEdges());
}
// The foot of a bar that leans is longer than its section is wide. All edges that leave the foot run along the bar.
function isLeaningBar(foot) {
    var ways = edgesUpFrom(foot).map(function (edge) {
        var ends = endsOf(edge);
        return scaled(way(ends[0], ends[1]), 1 / edge.GetLength());
    });
    var up = ways[0];
    if (!up || ways.some(function (u) { return Math.abs(dot(u, up)) < 1 - 1e-6; })) return false;
    return isCompact(sum(foot.GetEdges(), function (edge) {
        var ends = endsOf(edge), along = way(ends[0], ends[1]);
        return Math.sqrt(Math.max(0, dot(along, along) - Math.pow(dot(along, up), 2)));
    }), foot.GetArea() * Math.abs(dot(foot.GetMiddle().Normal, up)));
}

// ---- bores --------------------------------------------------------------------------------------------------------

// How far walls lie before their middle, each as much as it is wide: above 0 round a bar or profile, though some of its walls
// look inwards, and below 0 in a bore. The flat ends of a sleeve do neither.
function looksOut(walls) { // {face, width}
    var width = sum(walls, function (wall) { return wall.width; }), middle = {};
    axes.forEach(function (x) {
        middle[x] = sum(walls, function (wall) { return wall.face.GetCentroid()[x] * wall.width; }) / width;
    });
    return sum(walls, function (wall) {
        var here = wall.face.GetMiddle();
        return dot(way(middle, here.Point), here.Normal) * wall.width;
    }) / width;
}
// The bore of a tube is a hole in its other end, also where this end is open to one side, as in a knot of braces.
function leadsToHole(wall) {
    return wall.GetEdges().some(function (edge) {
        return beside(edge, wall).some(function (end) {
            return end.GetHoleCount() > 0 && has(end.GetHoleEdges().map(id), id(edge));
        });
    });
}
// Grooves may have cut both ends. Along the tube the walls of its bore still hang together, and look at their middle.
function directionOf(edge) { return scaled(way(edge.GetStartPoint(), edge.GetEndPoint()), 1 / edge.GetLength()); }
function areParallel(u, v) { return Math.abs(dot(u, v)) > 1 - 1e-6; }
function isInBore(wall, edge) { // which rises from that edge
    if (leadsToHole(wall)) return true;
    var rises = wall.GetEdges().filter(function (other) {
        return isStraight({edge: other, ends: endsOf(other)}) && !areParallel(directionOf(other), directionOf(edge));
    });
    if (!rises.length) return false; // such as the notch of a plate
    var along = directionOf(longestAmong(rises)), ring = [wall];
    for (var i = 0; i < ring.length; ++i) ring = once(ring.concat(gather(ring[i].GetEdges(), function (edge) {
        return areParallel(directionOf(edge), along) ? beside(edge, ring[i]) : [];
    })));
    return looksOut(ring.map(function (face) { return {face: face, width: face.GetArea()}; })) < -fit / 100;
}
function isDeepInside(wall, edge, length) { // where no torch gets; openings of plates are shallow
    return wall.GetArea() > Math.pow(length || edge.GetLength(), 2) && isInBore(wall, edge);
}
function isRoundHole(wall) {
    var middle = isRounding(wall) && wall.GetMiddle();
    return middle && dot(way(wall.GetCentroid(), middle.Point), middle.Normal) < 0;
}
// Where nobody can weld, as beside a post on which the open end of a brace stands.
function isInsideTube(point, side, plate) {
    return furtherPlates(side, plate).some(function (other) {
        if (!isNear(other.box, boxOf(point, point))) return false;
        other.bore = other.bore || other.body.GetFaces().filter(function (face) {
            return face.GetKind() === QVOpen.Face.Kind.Plane && leadsToHole(face);
        }).map(function (face) { return face.GetMiddle(); });
        return other.bore.length > 2 && other.bore.every(function (wall) { return dot(wall.Normal, way(wall.Point, point)) > 0; });
    });
}
// The sides in the bores of tubes, whose ends may have several faces.
function sidesInBores(sides) {
    var loops = grouped(sides, function (side, other) {
        return side.ends.some(function (p) { return other.ends.some(function (q) { return isSamePoint(p, q); }); });
    });
    function shareFoot(loop, other) { return other.some(function (a) { return loop.some(function (b) { return a.foot === b.foot; }); }); }
    function looksOutRound(loop) {
        return looksOut(loop.map(function (side) { return {face: side.face, width: side.edge.GetLength()}; }));
    }
    function isClosedLoop(loop) { // rather than the hollow of a channel, whose ends may lie against the next one
        return loop.every(function (side) {
            return isClosed(side) || side.ends.every(function (p) {
                return loop.some(function (other) { return other !== side && other.ends.some(function (q) { return isSamePoint(p, q); }); });
            });
        });
    }
    return gather(loops, function (loop) {
        var holes = loop.filter(function (side) { return isInBore(side.face, side.edge); });
        if (holes.length) return holes;
        var around = loops.filter(function (other) { return other !== loop && shareFoot(loop, other); });
        function isAround(other) { return looksOutRound(other) > fit / 100; }
        return around.length && isClosedLoop(loop) && looksOutRound(loop) < -fit / 100 && around.some(isAround) ? loop : [];
    });
}

// ---- chains -------------------------------------------------------------------------------------------------------

function sidesOf(foot, names) { // but for faces of these names
    return gather(foot.GetEdges(), function (edge) {
        var face = edge.GetFaces().filter(function (face) { return !has(names, id(face)); })[0];
        return face && !QVOpen.isCutByWeld(face) ? {edge: edge, face: face, foot: foot, ends: endsOf(edge), border: face.GetEdges().map(id)} : [];
    });
}
// Such as H, L or U: some of its foot lies in front of one of its own sides.
function isProfile(foot) {
    var sides = sidesOf(foot, [id(foot)]);
    return sides.some(function (side) {
        var wall = side.face.GetMiddle();
        return side.face.GetKind() === QVOpen.Face.Kind.Plane && sides.some(function (other) {
            return other.ends.some(function (p) { return dot(wall.Normal, way(wall.Point, p)) > fit; });
        });
    });
}
// The narrow end of a flange or of the leg of an angle, whose broad sides are welded.
function isToe(side) {
    return isProfile(side.foot) && side.foot.GetEdges().every(function (edge) {
        var isNext = endsOf(edge).some(function (p) { return side.ends.some(function (q) { return isSamePoint(p, q); }); });
        return !isNext || id(edge) === id(side.edge) || edge.GetLength() > 2 * side.edge.GetLength();
    });
}
// On both sides of an upright plate, but not at its narrow ends; all round a pad, bar, tube or profile, however many faces
// its end has. No side rests on a plate itself: those that do are among the names.
function chainsOf(feet, plate, names) {
    var sides = gather(feet, function (foot) { return sidesOf(foot, names); });
    var inside = sidesInBores(sides), allRound = feet.filter(function (foot) {
        return isBar(foot) || lies(foot) || isProfile(foot);
    });
    return chainsAmong(sides.filter(function (side) {
        return !has(inside, side) && !isShut(side, plate) &&
               (inside.length || has(allRound, side.foot) || side.edge.GetLength() > 1.5 * thicknessOf(side.foot));
    }));
}
function chainsAmong(sides) {
    return grouped(sides, function (side, other) {
        return other.border.some(function (edge) { return has(side.border, edge); });
    });
}

// The sides of a chain one after another, as one way with lengths along it: a ring round a bar or tube, or from end to end
// of the hollow of a profile. Null: they do not follow each other.
function wayAlong(chain) {
    function touches(side, p) { return side.ends.map(function (q) { return isSamePoint(p, q); }); }
    function isFree(side, p) {
        return !isClosed(side) && !chain.some(function (other) { return other !== side && has(touches(other, p), true); });
    }
    var first = chain.filter(function (side) { return side.ends.some(function (p) { return isFree(side, p); }); })[0];
    var course = {pieces: [], length: 0, isRing: !first}, left = chain.slice(), next = first || chain[0];
    var at = first && !isFree(first, first.ends[0]) ? first.ends[1] : next.ends[0];
    while (next) {
        var runsBack = !touches(next, at)[0];
        course.pieces.push({side: next, runsBack: runsBack, from: course.length, to: course.length += next.edge.GetLength()});
        at = next.ends[runsBack ? 0 : 1];
        left.splice(left.indexOf(next), 1);
        next = left.filter(function (side) { return has(touches(side, at), true); })[0];
    }
    return left.length ? null : course;
}
function pointOn(piece, at) { return piece.side.edge.GetPointAt(piece.runsBack ? piece.to - at : at - piece.from); }
function pointAlong(course, at) {
    return pointOn(course.pieces.filter(function (piece) { return at <= piece.to; })[0] || course.pieces[course.pieces.length - 1], at);
}
