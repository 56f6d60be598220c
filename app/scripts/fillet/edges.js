// Plates, tubes and profiles that meet edge to edge, and sides that lie flush: each gets a groove, or a fillet in its corner.

function depthOfGroove(edge, side, foot, leg) { // through a plate; into a bar, or what lies flat, as deep as the leg
    var thickness = QVOpen.thickness(edge, side) || QVOpen.thickness(longestOf(side), side); // beside the tip of a sharp mitre
    return isBar(foot) || lies(foot) ? Math.min(thickness, leg) : thickness;
}
function hasGrooveWithin(reach, point) {
    return welds.some(function (weld) {
        return /^GROOVE/.test(weld.GetUserAttribute("Weld_Type")) && gapBetween(weld.GetBox(), boxOf(point, point)) < reach &&
               weld.GetFaces().some(function (face) { return face.GetDistance(point) < reach; });
    });
}
function isGrooved(side, plate, leg) { // perhaps from the other face, so deep that another groove would meet it
    return hasGrooveWithin(depthOfGroove(side.edge, side.face, side.foot, leg), placeOn(plate, side.edge).middle);
}
function areGroovedThrough(sides) { // or but for a thin land, with the roundings between them
    var straight = sides.filter(isStraight);
    return straight.length ? straight.every(function (side) {
        return hasGrooveWithin(Math.max(fit, QVOpen.thickness(side.edge, side.face) / 4), middleOf(side.edge));
    }) : sides.every(function (side) {
        return side.ends.every(function (p) { return hasGrooveWithin(fit, p); });
    });
}
// The outer corner of a mitre keeps its shape in a bevel, which is measured across the wall. A sharper one than a right angle
// has no room.
function bevelAtCorner(edge, side, face, foot, leg) {
    var cosine = dot(side.GetMiddle().Normal, face.GetMiddle().Normal);
    if (cosine < -1e-6) return [];
    var depth = depthOfGroove(edge, side, foot, leg) / Math.sqrt((1 + cosine) / 2);
    return grooveBetween([side], [face], "bevel", Number(depth.toPrecision(3)), 45);
}
// All sides that hang over one rounding get one weld there, or each its own: one that goes round a corner may end before that.
var reached = {}; // by the names of sides and rounding: those sides that one weld lies on
function filletsOverRoundings(side, plate, leg) {
    function isSame(other) { return id(other.edge) === id(side.edge); }
    function filletOf(sides, rounding) {
        return filletBetween(sides.map(function (other) { return other.face; }), [rounding], leg);
    }
    function sidesReached(sides, rounding) {
        var names = sides.map(function (other) { return id(other.edge); }).concat(id(rounding)).join();
        function look() {
            var body = filletOf(sides, rounding).make().GetBodies()[0];
            return sides.filter(function (other) { return isOn(body, middleOf(other.edge)); });
        }
        try {
            reached[names] = reached[names] || onTrial(look);
        } catch (e) {
            reached[names] = [];
        }
        return reached[names];
    }
    function filletOfOne(rounding) { // whether it reaches this side is seen when its command is tried
        var weld = filletOf([side], rounding), make = weld.make;
        weld.at = id(side.edge); // the same face may have one at another edge
        weld.make = function () {
            var made = make();
            if (!isOn(made.GetBodies()[0], middleOf(side.edge))) throw {message: "It lies elsewhere"};
            return made;
        };
        return weld;
    }
    return gather(roundingsBelow(side, plate), function (rounding) {
        var over = sidesOf(side.foot, [id(side.foot)]).filter(function (other) {
            return isSame(other) || other.ends.concat(middleOf(other.edge)).some(function (p) { return hangsOver(rounding, p, fit); });
        });
        var together = chainsAmong(over).filter(function (sides) { return sides.some(isSame); })[0];
        var joined = together.length > 1 ? sidesReached(together, rounding) : [];
        return (joined.some(isSame) ? [filletOf(joined, rounding)] : []).concat(filletOfOne(rounding));
    });
}
// All sides of a foot that lie flush and hang together by rounded corners, with the faces beside them. In a mitre the corners
// of both tubes meet in a bend.
function flushRound(side, foot, plate, faces, step) {
    function isFlush(wall, face, p) {
        var isCorner = isRounding(wall) && isRounding(face) && Math.abs(wall.GetRadius() - face.GetRadius()) < fit;
        return (isCorner || dot(wall.GetMiddle().Normal, face.GetMiddle().Normal) > 1 - 1e-6) && face.GetDistance(p) <= fit + step;
    }
    var walls = gather(foot.GetEdges(), function (edge) {
        return gather(beside(edge, foot), function (wall) {
            var flush = faces.filter(function (face) { return isFlush(wall, face, placeOn(plate, edge).middle); });
            return flush.length ? {wall: wall, other: flush[0]} : [];
        });
    });
    var together = grouped(walls, function (a, b) {
        return (isRounding(a.wall) || isRounding(b.wall)) && hangTogether([a.wall], [b.wall]);
    }).filter(function (walls) { return walls.some(function (place) { return id(place.wall) === id(side); }); })[0];
    return ["wall", "other"].map(function (which) {
        return sorted(together.map(function (place) { return place[which]; }));
    });
}
function isSolid(foot) { return isBar(foot) && !foot.GetHoleCount(); }
function overhang(rounding, p) { // how far a point above its flat lies beyond that
    var gap = rounding.GetDistance(p);
    return Math.sqrt(gap * (2 * rounding.GetRadius() + gap));
}
// Beside an edge of a foot: a fillet in a corner, or a groove between faces that lie flush. Plates in line may have
// a step between these.
function weldsBeside(edge, foot, plate, leg, step, there) {
    var place = there || placeOn(plate, edge), middle = place.middle, side = beside(edge, foot)[0];
    if (!side || isRounding(side) || QVOpen.isCutByWeld(side) || isDeepInside(side, edge)) return [];
    var here = side.GetMiddle(), around = once(plate.concat(gather(plate, function (face) {
        return gather(face.GetEdges(), function (edge) { return beside(edge, face); });
    })));
    return gather(around, function (face) {
        var there = face.GetMiddle();
        if (isRoundHole(face)) return [];
        if (isRounding(face) && face.GetDistance(middle) < fit) // a tube reaches a little beyond the flat that it stands on
            return filletBetween([side], [face], leg);
        if (isRounding(face) && face.GetDistance(middle) < face.GetRadius() / 2) // or is as wide as the one below it
            return (isSolid(foot) ? [overhang(face, middle)] : [1, 0.9, 0.7].map(function (share) { // of the wall
                return share * QVOpen.thickness(edge, side);
            })).map(function (depth) {
                return grooveBetween([face], [foot], "flared-bevel", Number(depth.toPrecision(3)), 0);
            });
        if (isRounding(face) || face.GetDistance(middle) > fit + (step || 0)) return [];
        if (dot(here.Normal, there.Normal) > 1 - 1e-6) {
            var depth = Math.min(depthOfGroove(edge, side, foot, leg), QVOpen.thickness(edge, face));
            if (place.length < 0.99 * depth) return []; // the tip of a flange, whose broad sides get the groove
            var all = flushRound(side, foot, plate, around, step || 0), pairs = all[0].length > 1 ? [all] : [];
            var width = thicknessOf(face), depths = width < depth ? [depth, width] : [depth]; // it may be the end of a thin tube
            return gather(pairs.concat([[[side], [face]]]), function (faces) { // corners may have no room for it
                return depths.map(function (depth) {
                    var groove = grooveBetween(faces[0], faces[1], "v", round(depth), 60);
                    groove.root = rootAt(side, foot, place);
                    groove.root.depth = depth;
                    groove.root.parted = plate.filter(function (face) { return thicknessOf(face) < 1.1 * depth; }).map(id);
                    return groove;
                });
            });
        }
        var goOn = [goesOn([side], middle, here.Normal, there.Normal), goesOn([face], middle, there.Normal, here.Normal)];
        if (!goOn[0] && !goOn[1]) return bevelAtCorner(edge, side, face, foot, leg);
        var isCorner = goOn[0] && goOn[1] && dot(here.Normal, there.Normal) < 0.71 && // of 135 degrees at most
                       !isEndOf(foot, place.length);
        return isCorner ? filletBetween([side], [face], leg, place.near) : [];
    });
}
function groovesRound(joint, leg) { // pipes or round bars that meet end to end, also in a mitre
    var walls = [joint.feet[0], joint.plate[0]].map(function (foot) {
        var edge = longestOf(foot), wall = beside(edge, foot)[0];
        return wall && isRounding(wall) && isSamePoint(edge.GetStartPoint(), edge.GetEndPoint()) ? wall : null;
    });
    if (!walls[0] || !walls[1] || Math.abs(walls[0].GetRadius() - walls[1].GetRadius()) > fit) return [];
    return [grooveBetween([walls[0]], [walls[1]], "v", round(depthOfGroove(null, walls[0], joint.feet[0], leg)), 60)];
}
function commandForEdges(joint, leg, isUnderPlates) {
    function weldsOf(feet, plate, step) {
        return gather(feet, function (foot) {
            var edges = longestFirst(foot.GetEdges());
            return gather(edges.slice(0, 2), function (edge) { return weldsBeside(edge, foot, plate, leg, step); });
        });
    }
    function isGroove(weld) { return weld.script === "groove.js"; }
    var welds = weldsOf(joint.feet, joint.plate).concat(weldsOf(joint.plate, joint.feet), groovesRound(joint, leg)), grooves = welds.filter(isGroove);
    if (!joint.isInLine)
        return commandOfFirst(welds.filter(function (weld) { return !isGroove(weld); }).concat(grooves), isUnderPlates);
    // a fillet at the step between them would leave the joint open
    return commandOfFirst(grooves, isUnderPlates) ||
           commandOfFirst(weldsOf(joint.feet, joint.plate, thicknessOf(joint.feet[0])).filter(isGroove), isUnderPlates);
}
