// Finds the places where plates, bars and tubes stand on others, and welds each; what is left is named.
QVOpen.include("beside.js");
QVOpen.include("chain.js");
QVOpen.include("left.js");

function bodiesOf(foot, plate) { return id(foot.GetBody()) + " on " + id(plate.GetBody()); }
function joinedBodies(type) { // by such welds, each pair in both orders
    return gather(QVOpen.Features.FeatureCollection(part).GetContents(), function (weld) {
        if (!type.test(weld.GetUserAttribute("Weld_Type") || "") || weld.GetMembers().length || /JOINT/.test(weld.GetFeatureType())) return [];
        var names = QVOpen.platesOf(weld).map(id);
        return gather(names, function (a) { return names.map(function (b) { return a + " on " + b; }); });
    });
}
var grooved = joinedBodies(/^GROOVE/); // what is left of their edges looks like a T-joint

function hangTogether(faces, others) { // web and flanges of a rolled profile do not: its roundings lie between them
    function edges(faces) { return gather(faces, function (face) { return face.GetEdges().map(id); }); }
    var known = edges(faces);
    return edges(others).some(function (edge) { return has(known, edge); });
}

// Plates that meet edge to edge, also where one is up to three times as thick: its edge looks like the plate of a T-joint.
function areInLine(foot, edgeFace) {
    function widthOf(face) { return face.GetArea() / longestOf(face).GetLength(); }
    function wallBeside(face) { // the largest
        return gather(face.GetEdges(), function (edge) { return beside(edge, face); }).filter(function (wall) {
            return !QVOpen.isCutByWeld(wall);
        }).sort(function (a, b) { return b.GetArea() - a.GetArea(); })[0];
    }
    var wall = wallBeside(foot), other = wallBeside(edgeFace), width = widthOf(edgeFace);
    if (isBar(foot) || !wall || !other || wall.GetArea() < foot.GetArea()) return false; // a pad lies on its broad side
    if (Math.abs(dot(wall.GetMiddle().Normal, other.GetMiddle().Normal)) < 1 - 1e-6) return false;
    var isEdge = widthOf(other) > 2 * width && QVOpen.thickness(longestOf(edgeFace), other) > 0.99 * width; // of no bar or tube
    return isEdge && width < 3.0001 * QVOpen.thickness(longestOf(foot), wall);
}

function reachesOver(feet, plate) { // its border, which gets a weld of its own
    return feet.some(function (foot) {
        return foot.GetEdges().some(function (edge) {
            return endsOf(edge).concat(middleOf(edge)).some(function (p) { return !isAt(plate, p); });
        });
    });
}
// Each with the bodies that it joins: {bodies, isTee, isLap, isInLine, feet, plate}, where the feet rest on the plate.
function findJoints() {
    return meetingPlates(solids, fit).map(function (joint) {
        var feet = joint.feet, plate = joint.plate, isButt = joint.type === JointTypes.Groove;
        // The type of a joint depends on the edge that it follows: that of a profile on its flange may lie below its web.
        var isLying = !isButt && feet.every(lies), isLap = joint.type === JointTypes.Lap || (isLying && reachesOver(feet, plate));
        var isTee = !isLap && (joint.type === JointTypes.Fillet || isLying);
        if (!isTee && !isLap && !feet.some(stands) && plate.every(stands)) { // a tube, wider than the flat below it
            var tube = plate;
            plate = feet;
            feet = tube;
        }
        return {bodies: bodiesOf(feet[0], plate[0]), feet: feet, plate: plate,
                isTee: isTee, isLap: isLap, isInLine: areInLine(feet[0], plate[0])};
    }).filter(function (joint) { // not the wall of a groove, which touches what stands across it
        return !joint.feet.every(QVOpen.isCutByWeld);
    });
}
// Plates may meet in several places. What stands in one of them has a foot of several faces, on a plate of several.
function placesOf(joints) {
    return grouped(joints.slice().reverse(), function (joint, other) {
        return joint.bodies === other.bodies && hangTogether(joint.plate, other.plate);
    }).reverse().map(function (joints) {
        return {bodies: joints[0].bodies, isTee: joints.every(function (joint) { return joint.isTee; }),
                feet: once(gather(joints, function (joint) { return joint.feet; })),
                plate: once(gather(joints, function (joint) { return joint.plate; }))};
    });
}

// Gives the number of new welds.
function weldStanding(joints, leg, leave) {
    var places = placesOf(joints), resting = gather(places, function (place) { return place.feet.map(id); });
    var made = sum(places, function (place) {
        var hasGroove = has(grooved, place.bodies), mayFail = !place.isTee || hasGroove;
        return sum(chainsOf(place.feet, place.plate, resting), function (chain) {
            if (hasGroove && chain.every(isGroovedThrough)) return 0;
            var plate = place.plate.concat(capsBelow(chain, place.plate), roundingsBeside(chain, place.plate, Number(leg)));
            return weldChain(chain, plate, leg, mayFail ? function () { leave(place); } : fail);
        });
    });
    if (made) doubtLeg(leg, gather(places, function (place) { return place.feet.map(thicknessOf); }));
    return made;
}
function nameTheRest(joints, laps, edges, leg) {
    var commands = [], smaller = [], covered = [], odd = [];
    function tell(names, found) { // found commands, or none
        if (found.length) found.forEach(function (command) { name(commands, command); });
        else name(odd, names);
    }
    var joined = joinedBodies(/./);
    function isOpen(joint) { return !has(joined, joint.bodies); }
    var pinned = joinedBodies(/^(?!Fillet|GROOVE)./); // by spots, plugs or beads, which leave the sides of a lap free
    laps.forEach(function (lap) {
        var found = has(pinned, lap.bodies) ? [] : commandsForLap(lap, leg);
        if (found.length || isOpen(lap)) tell(lap.bodies, found);
    });
    edges.filter(isOpen).forEach(function (joint) {
        var found = commandsForProfile(joint, leg).concat(commandForEdges(joint, leg)).filter(Boolean);
        var first = found.length ? "" : commandForEdges(joint, leg, true);
        if (first) name(covered, first);
        else tell(joint.bodies, found);
    });
    linesBeside(joined.concat(gather(joints, function (joint) {
        return [joint.bodies, bodiesOf(joint.plate[0], joint.feet[0])];
    }))).forEach(function (line) {
        tell(line.bodies, [commandOfFirst(flaresAlong(line.round, [line.face], leg))].filter(Boolean));
    });
    var sides = Object.keys(bare).filter(function (names) {
        var place = bare[names];
        var isCorner = !isStraight(place.side) && !isClosed(place.side); // between sides that may have their grooves
        if (!isCorner && has(grooved, bodiesOf(place.side.foot, place.plate[0])) && isGrooved(place.side, leg)) return false;
        var command = commandOfFirst(filletsOverRoundings(place.side, place.plate, leg)
                                         .concat(weldsBeside(place.side.edge, place.side.foot, place.plate, leg)));
        var isNarrow = !command && !place.plate.some(isRounding) && isStraight(place.side) && hasRoomAtMiddle(place.side, place.plate);
        var lower = isNarrow ? commandOfFirst(smallerFillets([place.side.face], place.plate, leg)) : "";
        if (command) name(commands, command);
        if (lower) name(smaller, lower);
        return !command && !lower;
    });
    Object.keys(failures).forEach(function (cause) {
        failures[cause] = failures[cause].filter(function (failure) {
            var command = commandOfFirst(failure.smaller);
            if (command) name(/ flared-bevel /.test(command) ? commands : smaller, command);
            return !command;
        });
    });
    if (commands.length) print("laps, edges and flush sides are not welded; these commands do it:\n  " + commands.join("\n  "));
    if (smaller.length) print("legs of " + leg + unit + " have no room everywhere; smaller ones fit:\n  " + smaller.join("\n  "));
    if (partial.length) print("welds that leave a part of their joint: " + QVOpen.ranges(partial) + ". Made anew they fill it:\n  " +
                              QVOpen.command("delete.js", QVOpen.ranges(partial)) + "\n  " + QVOpen.command("fillet.js", leg));
    if (covered.length) print("other plates cover these joints on both sides; weld them before those are fitted:\n  " + covered.join("\n  "));
    if (odd.length) print("not welded, as no fillet or groove of this size fits: " + odd.join(", "));
    if (sides.length) print("no room for a fillet: " + sides.join(", "));
    for (var cause in failures) if (failures[cause].length)
        print("not welded: " + failures[cause].map(function (failure) { return failure.where; }).join(", ") + ": " + cause);
}

function weldAll(leg) {
    var joints = findJoints(), laps = [], edges = [], standing = [];
    function leave(joint) {
        if (!edges.some(function (other) { return other.bodies === joint.bodies; })) edges.push(joint);
    }
    joints.forEach(function (joint) {
        if (joint.isLap) laps.push(joint);
        else if (joint.isInLine) leave(joint);
        // a tube that is as wide as the one it stands on reaches two of its edges, and has room for welds along the others
        else if (joint.isTee || joint.feet.every(isBar)) standing.push(joint);
        else leave(joint);
    });
    var made = weldStanding(standing, leg, leave);
    nameTheRest(joints, laps, edges, Number(leg));
    if (!made && !Object.keys(failures).length) print("no new welds: there are no T-joints, or all have theirs");
}
