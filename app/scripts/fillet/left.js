// What stays for the user to decide: laps, edges that meet, and sides that lie flush. Each with a command that welds it, which
// has been tried.
QVOpen.include("../groove/weld.js");
var offered = {}; // commands by the faces that they join: several sides may lead to one place

// A weld between faces: {faces: [2], words, make}.
function filletBetween(faces1, faces2, leg) {
    return {faces: [faces1, faces2], script: "fillet.js", words: leg, make: function () { return makeFillet(faces1, faces2, leg); }};
}
function grooveBetween(faces1, faces2, shape, depth, angle) {
    return {faces: [faces1, faces2], script: "groove.js", words: shape + " " + depth + " " + angle, make: function () {
        return makeGroove({faces: [faces1, faces2], type: shapes[shape], depths: [depth], angle: angle});
    }};
}
function flaresAlong(rounding, faces, leg) { // as deep as the leg, or as the rounding and the wall of a tube let it be
    return [1, 0.9, 0.7, 0.5, 0.3].map(function (share) {
        var depth = Number(Math.min(leg, share * rounding.GetRadius()).toPrecision(2));
        return grooveBetween([rounding], faces, "flared-bevel", depth, 0);
    });
}
function smallerFillets(faces1, faces2, leg) {
    return [0.9, 0.8, 0.7, 0.6, 0.5].map(function (share) {
        var weld = filletBetween(faces1, faces2, Number((share * leg).toPrecision(2))), make = weld.make;
        weld.make = function () {
            var made = make();
            refuseToCross(crossedBeside(made, faces1.concat(faces2)));
            return made;
        };
        return weld;
    });
}
function commandOfFirst(attempts, isUnderPlates) { // that can be made, from a side that is at least half free; none: ""
    var open = attempts.map(function (weld) {
        return {weld: weld, share: weld.script === "groove.js" ? coversOf(weld.faces).share : 0};
    }).filter(function (attempt) { return attempt.share <= 0.5 || isUnderPlates; }).sort(function (a, b) { return a.share - b.share; });
    for (var i = 0; i < open.length; ++i) {
        var weld = open[i].weld, place = weld.faces.map(namesOf).sort().join(" ");
        if (!offered[place] && canMake(weld.make))
            offered[place] = QVOpen.command(weld.script, weld.faces.map(namesOf).join(" ") + " " + weld.words);
        if (offered[place]) return offered[place];
    }
    return "";
}

function isRounding(face) { return face.GetKind() === QVOpen.Face.Kind.Cylinder; }

// ---- laps ---------------------------------------------------------------------------------------------------------

// Where one plate lies on another, the sides of either that have room on the other one get a weld.
function commandsForLap(lap, leg) {
    function weldsOn(face, plate) {
        var walls = gather(plate.GetEdges(), function (edge) { return beside(edge, plate); });
        function hasRoom(p) {
            return plate.GetDistance(p) < fit && walls.every(function (wall) { return wall.GetDistance(p) > leg; });
        }
        function nearest(edge) { // to the middle of the plate: both ends may lie beyond it
            var ends = endsOf(edge), along = way(ends[0], ends[1]);
            var share = dot(way(ends[0], plate.GetMiddle().Point), along) / dot(along, along) || 0;
            return moved(ends[0], along, Math.max(0, Math.min(1, share)));
        }
        var sides = gather(face.GetEdges().filter(function (edge) {
            return endsOf(edge).concat(nearest(edge)).some(hasRoom) && !isWelded(nearest(edge));
        }), function (edge) {
            return beside(edge, face).filter(function (side) {
                return !QVOpen.isCutByWeld(side) && !isShut({edge: edge, face: side, ends: endsOf(edge)}, [plate]) &&
                       !(isRounding(side) && hasGrooveWithin(side.GetRadius(), nearest(edge)));
            });
        });
        return grouped(sides, function (a, b) { return hangTogether([a], [b]); }).map(function (sides) {
            sides.sort(function (a, b) { return id(a) < id(b) ? -1 : 1; });
            var flares = gather(sides.filter(isRounding), function (side) { return flaresAlong(side, [plate], leg); });
            return commandOfFirst([filletBetween(sides, [plate], leg)].concat(flares));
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
    var ends = axisOf(round);
    return ends.length === 2 && body.GetFaces().filter(function (face) {
        return [0, 1, 2, 3, 4, 5, 6, 7, 8].some(function (i) {
            return Math.abs(face.GetDistance(moved(ends[0], way(ends[0], ends[1]), i / 8)) - round.GetRadius()) < fit / 10;
        });
    })[0];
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

// ---- edges and flush sides ----------------------------------------------------------------------------------------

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
function isGrooved(side, leg) { // perhaps from the other face, so deep that another groove would meet it
    return hasGrooveWithin(depthOfGroove(side.edge, side.face, side.foot, leg), middleOf(side.edge));
}
function isGroovedThrough(side) { // or but for a thin land
    return hasGrooveWithin(Math.max(fit, QVOpen.thickness(side.edge, side.face) / 4), middleOf(side.edge));
}
// The outer corner of a mitre keeps its shape in a bevel, which is measured across the wall. A sharper one than a right angle
// has no room.
function bevelAtCorner(edge, side, face, foot, leg) {
    var cosine = dot(side.GetMiddle().Normal, face.GetMiddle().Normal);
    if (cosine < -1e-6) return [];
    var depth = depthOfGroove(edge, side, foot, leg) / Math.sqrt((1 + cosine) / 2);
    return grooveBetween([side], [face], "bevel", Number(depth.toPrecision(3)), 45);
}
// All sides that hang over one rounding get one weld there, or each its own.
function filletsOverRoundings(side, plate, leg) {
    function isSame(other) { return id(other.edge) === id(side.edge); }
    function filletHere(sides, rounding) { // rather than where another of them meets it
        var weld = filletBetween(sides.map(function (other) { return other.face; }), [rounding], leg), make = weld.make;
        weld.make = function () {
            var made = make();
            if (!isOn(made.GetBodies()[0], middleOf(side.edge))) throw {message: "beside " + id(side.face)};
            return made;
        };
        return weld;
    }
    return gather(roundingsBelow(side, plate), function (rounding) {
        var over = sidesOf(side.foot, [id(side.foot)]).filter(function (other) {
            return isSame(other) || other.ends.concat(middleOf(other.edge)).some(function (p) { return hangsOver(rounding, p, fit); });
        });
        var together = chainsAmong(over).filter(function (sides) { return sides.some(isSame); })[0];
        return [filletHere(together, rounding), filletHere([side], rounding)];
    });
}
// Beside an edge of a foot: a fillet in a corner, or a groove between faces that lie flush. Plates in line may have
// a step between these.
function weldsBeside(edge, foot, plate, leg, step) {
    var middle = middleOf(edge), side = beside(edge, foot)[0];
    if (!side || isRounding(side)) return [];
    var here = side.GetMiddle(), around = once(plate.concat(gather(plate, function (face) {
        return gather(face.GetEdges(), function (edge) { return beside(edge, face); });
    })));
    return gather(around, function (face) {
        var there = face.GetMiddle();
        if (isRounding(face) && face.GetDistance(middle) < fit) // a tube reaches a little beyond the flat that it stands on
            return filletBetween([side], [face], leg);
        if (isRounding(face) && face.GetDistance(middle) < face.GetRadius() / 2) // or is as wide as the one below it
            return [1, 0.9, 0.7].map(function (share) { // of the wall
                var depth = Number((share * QVOpen.thickness(edge, side)).toPrecision(3));
                return grooveBetween([face], [foot], "flared-bevel", depth, 0);
            });
        if (isRounding(face) || face.GetDistance(middle) > fit + (step || 0)) return [];
        if (dot(here.Normal, there.Normal) > 1 - 1e-6) {
            var depth = Math.min(depthOfGroove(edge, side, foot, leg), QVOpen.thickness(edge, face));
            return grooveBetween([side], [face], "v", round(depth), 60);
        }
        var goOn = [goesOn([side], middle, here.Normal, there.Normal), goesOn([face], middle, there.Normal, here.Normal)];
        if (!goOn[0] && !goOn[1]) return bevelAtCorner(edge, side, face, foot, leg);
        var isCorner = goOn[0] && goOn[1] && dot(here.Normal, there.Normal) < 0.71; // of 135 degrees at most
        return isCorner ? filletBetween([side], [face], leg) : [];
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
// Of an angle, channel or beam that meets another end to end: a groove for each wall, and fillets in the inner corners of mitres.
function commandsForProfile(joint, leg) {
    var foot = joint.feet[0], grooved = [];
    return !isProfile(foot) ? [] : foot.GetEdges().sort(function (a, b) { return b.GetLength() - a.GetLength(); }).map(function (edge) {
        var side = beside(edge, foot)[0], depth = QVOpen.thickness(edge, side), middle = middleOf(edge);
        var isKnown = grooved.some(function (wall) { return wall.face.GetDistance(middle) < 1.01 * wall.depth; });
        var command = edge.GetLength() < depth ? "" : commandOfFirst(weldsBeside(edge, foot, joint.plate, leg).filter(function (weld) {
            return !isKnown || weld.script === "fillet.js";
        }));
        if (/groove.js/.test(command)) grooved.push({face: side, depth: depth});
        return command;
    });
}
function commandForEdges(joint, leg, isUnderPlates) {
    function weldsOf(feet, plate, step) {
        return gather(feet, function (foot) {
            var edges = foot.GetEdges().sort(function (a, b) { return b.GetLength() - a.GetLength(); });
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
