// Finds the places where plates, bars and tubes stand on others, and welds each; what is left is named.
QVOpen.include("chain.js");
QVOpen.include("laps.js");
QVOpen.include("edges.js");
QVOpen.include("../shared/apart.js");

function bodiesOf(foot, plate) { return id(foot.GetBody()) + " on " + id(plate.GetBody()); }
function weldsByPair(type) { // {"O2 on O3": [bodies of the welds]}, each pair of plates in both orders
    var byPair = {};
    function add(owner, weld) {
        if (!type.test(weld.GetUserAttribute("Weld_Type") || "") || weld.GetMembers().length || /JOINT/.test(weld.GetFeatureType())) return;
        function nameOf(body) { return nameFromHere(owner, body); }
        var names = QVOpen.platesOf(weld).map(nameOf), own = weld.GetBodies();
        if (owner.path) { // where that component lies
            own = own.map(nameOf);
            own = welds.filter(function (body) { return has(own, id(body)); });
        }
        gather(names, function (a) { return names.map(function (b) { return a + " on " + b; }); }).forEach(function (pair) {
            byPair[pair] = (byPair[pair] || []).concat(own);
        });
    }
    owners.forEach(function (owner) {
        featuresOf(owner).forEach(function (weld) { add(owner, weld); });
    });
    return byPair;
}
var grooved = weldsByPair(/^GROOVE/); // what is left of their edges looks like a T-joint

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
        // The end of a tube may reach over both borders of the flat that it stands on, which looks like a lap.
        var isUnderTube = isLap && !feet.some(stands) && plate.every(function (face) { return isBar(face) && stands(face); });
        if (isUnderTube) {
            isLap = false;
            isTee = true;
        }
        // A tube may be wider than the flat that it stands on, or than the cap that closes it.
        if (isUnderTube || (!isLap && (isTee ? !reachesOver(plate, feet) && reachesOver(feet, plate) : !feet.some(stands) && plate.every(stands)))) {
            var tube = feet;
            feet = plate;
            plate = tube;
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

function countNamed() {
    return Object.keys(bare).length + sum(Object.keys(failures), function (cause) { return failures[cause].length; });
}
// Gives the number of new welds. Faces that rest on a plate are no sides of what stands beside them.
function weldStanding(joints, resting, leg, leave) {
    var places = placesOf(joints);
    places.forEach(function (place) {
        place.chains = chainsOf(place.feet, place.plate, resting).map(function (sides) { return {sides: sides, plate: place.plate}; });
    });
    findHollows(gather(places, function (place) { return place.chains; }), Number(leg));
    var made = sum(places, function (place) {
        var hasGroove = place.bodies in grooved, mayFail = !place.isTee || hasGroove, before = countNamed();
        var open = place.chains.filter(canBeReached), here = sum(open, function (chain) {
            var sides = chain.sides, since = fillets.length;
            if (hasGroove && areGroovedThrough(sides)) return 0;
            var plate = place.plate.concat(capsBelow(sides, place.plate), roundingsBeside(sides, place.plate, Number(leg)));
            var made = weldChain(sides, plate, leg, mayFail ? function () { leave(place); } : fail);
            weldBefore(chain, fillets.slice(since));
            return made;
        });
        if (!here && open.length === place.chains.length && countNamed() === before) leave(place); // unless it has its welds
        return here;
    });
    if (made) doubtLeg(leg, gather(places, function (place) {
        return place.feet.map(function (foot) { return meanThickness(foot.GetBody()); });
    }));
    return made;
}
// The names of plates that run into each other: their faces do not meet, so that they have no joint that is known.
function entangledPlates(known) {
    return gather(plates, function (plate, i) {
        return plates.slice(i + 1).filter(function (other) {
            return overlap(plate.box, other.box) > fit / 20 && mostShared(plate.box, other.box) > Math.pow(fit, 3) &&
                   !has(known, plate.name + " on " + other.name) &&
                   plate.body.GetCommonVolume(other.body) > Math.pow(fit, 3);
        }).map(function (other) { return [plate.name, other.name]; });
    });
}
function commandsForBarOnEdge(joint, leg) { // of a plate: each side of the bar, tube or profile gets its own weld
    var bar = joint.isInLine || joint.feet.concat(joint.plate).some(isProfile) ? [] : [joint.feet, joint.plate].filter(function (faces) {
        return faces.some(function (face) { return isSideOfBar(face) || isWallOfProfile(face); });
    });
    return bar.length ? commandsForLap({feet: bar[0], plate: bar[0] === joint.feet ? joint.plate : joint.feet}, leg) : [];
}
// Plates that meet none of the others, but hang close to one, as a lug below a pipe that has become thinner.
function looseAmong(meeting) {
    var reach = nearby(part);
    return gather(plates, function (plate) {
        if (has(meeting, plate.name)) return [];
        var nearest = plates.filter(function (other) {
            return other !== plate && gapBetween(plate.box, other.box) < reach;
        }).map(function (other) {
            return {name: other.name, way: wayBetween(plate.body, other.body)};
        }).sort(function (a, b) { return a.way - b.way; })[0];
        return nearest && nearest.way < reach ? plate.name + " is " + Number(nearest.way.toPrecision(2)) + unit + " away from " + nearest.name : [];
    });
}
function isBehindGroove(place, leg) { // that is there, or among the commands
    var side = place.side, isPair = bodiesOf(side.foot, place.plate[0]) in grooved;
    if (!isStraight(side)) return isPair && isClosed(side) && isGrooved(side, place.plate, leg);
    // Since a groove cut its edge; that on the other side of a tube has left this one as it was.
    var isBeside = isPair && !stretchesOver(place.plate, lineAlong(side)).length && hasGrooveWithin(fit, middleOf(side.edge));
    return isBeside || (isPair && isGrooved(side, place.plate, leg)) ||
           !!grooveFromOtherSide(rootAt(side.face, side.foot, placeOn(place.plate, side.edge)));
}
// The inner side of a flange whose outer one lies beside a rounding: that groove is as deep as the flange is thick.
function isBehindFlare(place) {
    var middle = middleOf(place.side.edge), wall = QVOpen.thickness(place.side.edge, place.side.face);
    return Object.keys(offers).some(function (command) {
        var faces = offers[command].weld.faces;
        return /^flared/.test(offers[command].words) && has(faces[1].map(id), id(place.side.foot)) &&
               has(place.plate.map(id), id(faces[0][0])) && faces[0][0].GetDistance(middle) < 1.5 * wall;
    });
}
// The names of bare sides for which no command can be offered. Smaller fillets come after all others.
function sidesWithoutWeld(leg, offer) {
    return Object.keys(bare).filter(function (names) {
        var place = bare[names], side = place.side;
        var isCorner = isRounding(side.face) && side.edge.GetLength() < 3 * leg; // of a tube
        if (isCorner || isBehindGroove(place, leg)) return false;
        return !offer(commandOfFirst(filletsOverRoundings(side, place.plate, leg).concat(weldsBeside(side.edge, side.foot, place.plate, leg))));
    }).filter(function (names) {
        var place = bare[names], side = place.side;
        if (isBehindGroove(place, leg)) return false;
        var isNarrow = !place.plate.some(isRounding) && isStraight(side) && hasRoomAtMiddle(side, place.plate);
        return !(isNarrow && offer(commandOfFirst(smallerFillets([side.face], place.plate, leg)))) && !(isStraight(side) && isToe(side));
    });
}
// What is not welded: {commands, covered, odd, sides, loose}, with the commands that do it, and those to run before other
// plates cover a joint. Odd pairs, bare sides and loose plates have none.
function findTheRest(joints, laps, edges, leg) {
    var rest = {commands: [], covered: [], odd: []}, made = weldsByPair(/./), joined = Object.keys(made);
    function offer(command) {
        if (command) name(rest.commands, command);
        return !!command;
    }
    function tell(names, found) { // found commands, or none
        if (!found.filter(offer).length) name(rest.odd, names);
    }
    function isAlong(weld, foot) { // rather than end beside it
        return weld.GetEdges().some(function (edge) { return edge.GetLength() > 1.5 * leg && foot.GetDistance(middleOf(edge)) < fit / 10; });
    }
    function isOpen(joint) { // also where its plates have a weld in another place
        return !(made[joint.bodies] || []).some(function (weld) {
            var box = weld.GetBox();
            function isBeside(face) { return isNear(face.GetBox(), box); } // and not beside the other flange on which they lie
            return joint.plate.some(isBeside) && joint.feet.some(function (foot) {
                return isBeside(foot) && (joint.isLap || !isFillet(weld) || isAlong(weld, foot));
            });
        });
    }
    function pairsOf(joints) {
        return gather(joints, function (joint) { return [joint.bodies, bodiesOf(joint.plate[0], joint.feet[0])]; });
    }
    var pinned = weldsByPair(/^(?!Fillet|GROOVE)./); // by spots, plugs or beads, which leave the sides of a lap free
    laps.forEach(function (lap) {
        var found = lap.bodies in pinned ? [] : commandsForLap(lap, leg);
        if (found.length || isOpen(lap)) tell(lap.bodies, found);
    });
    edges.filter(isOpen).forEach(function (joint) {
        var found = [commandForEdges(joint, leg)].concat(commandsForBarOnEdge(joint, leg)).filter(Boolean);
        var first = found.length ? "" : commandForEdges(joint, leg, true);
        if (first) name(rest.covered, first);
        else tell(joint.bodies, found);
    });
    var met = joined.concat(pairsOf(joints)); // and those that the search adds
    linesBeside(met).forEach(function (line) {
        tell(line.bodies, [commandOfFirst(flaresAlong(line.round, [line.face], leg))]);
    });
    cornersBeside(met.concat(gather(meetingPlates(solids, fit), function (joint) { // also those at grooves
        return [bodiesOf(joint.feet[0], joint.plate[0]), bodiesOf(joint.plate[0], joint.feet[0])];
    }))).forEach(function (bodies) { tell(bodies, []); });
    rest.sides = sidesWithoutWeld(leg, offer);
    Object.keys(failures).forEach(function (cause) {
        failures[cause] = failures[cause].filter(function (failure) { return !offer(commandOfFirst(failure.smaller)); });
    });
    function isOdd(joint) { return has(rest.odd, joint.bodies); }
    entangledPlates(joined.concat(pairsOf(joints.filter(function (joint) { return !isOdd(joint); })))).forEach(function (pair) {
        var names = [pair[0] + " on " + pair[1], pair[1] + " on " + pair[0]];
        rest.odd = rest.odd.filter(function (joint) { return !has(names, joint); });
        fail(pair.join(" and "), "They run into each other; cut or move one of them");
        met.push(pair.join(" on "));
    });
    rest.loose = looseAmong(gather(met.concat(rest.odd), function (pair) { return pair.split(" on "); }));
    var named = gather(Object.keys(failures), function (cause) {
        return failures[cause].map(function (failure) { return failure.where; });
    }).concat(rest.sides, unreachable);
    lookOnceMore(rest, named, joined, leg, offer);
    rest.sides = rest.sides.filter(function (names) { return !isBehindGroove(bare[names], leg) && !isBehindFlare(bare[names]); });
    return rest;
}
function nameTheRest(rest, leg) {
    function list(title, commands) { if (commands.length) print(title + ":\n  " + commands.join("\n  ")); }
    list("legs of " + leg + unit + " have no room everywhere; smaller ones fit", asPrinted(smaller)); // before grooves cut their plates
    var others = rest.commands.filter(function (command) { return !has(smaller, command); });
    function lidOf(command) { return offers[command].weld.lid; }
    others.map(lidOf).filter(function (lid, i, all) { return lid && all.indexOf(lid) === i; }).forEach(function (lid) {
        list("no torch gets to these joints once " + lid + " closes the hollow there; weld them before",
             asPrinted(others.filter(function (command) { return lidOf(command) === lid; })));
    });
    list("laps, edges and flush sides are not welded; these commands do it",
         asPrinted(others.filter(function (command) { return !lidOf(command); })));
    list("welds that leave a part of their joint: " + QVOpen.ranges(partial) + ". Made anew they fill it", partial.length ? [
        QVOpen.command("delete.js", QVOpen.ranges(partial)), QVOpen.command("fillet.js", leg)] : []);
    list("other plates cover these joints on both sides; weld them before those are fitted", rest.covered);
    if (rest.odd.length) print("not welded, as no fillet or groove of this size fits: " + rest.odd.join(", "));
    if (rest.sides.length) print("no room for a fillet: " + rest.sides.join(", "));
    if (rest.open.length) print("no weld of this size fits at these stretches: " + rest.open.join("; "));
    if (rest.flush.length) print("flush with a border, and held by the weld on the other side: " + rest.flush.join(", "));
    if (rest.loose.length) print("not welded, as it touches no other plate: " + rest.loose.join(", ") +
                                 "; between faces that are named, a fillet bridges gaps up to its leg");
    for (var cause in failures) if (failures[cause].length)
        print("not welded: " + failures[cause].map(function (failure) { return failure.where; }).join(", ") + ": " + cause);
}

function weldAll(leg) {
    var joints = findJoints(), laps = [], edges = [], standing = [];
    function leave(joint) {
        function shares(faces, others) { return faces.some(function (face) { return has(others.map(id), id(face)); }); }
        function isSame(other) { return shares(other.feet, joint.feet) && shares(other.plate, joint.plate); }
        if (!edges.some(isSame)) edges.push(joint);
    }
    joints.forEach(function (joint) {
        if (joint.isLap) laps.push(joint);
        else if (joint.isInLine) leave(joint);
        // a tube that is as wide as the one it stands on reaches two of its edges, and has room for welds along the others
        else if (joint.isTee || joint.feet.every(isBar)) standing.push(joint);
        else leave(joint);
    });
    var resting = gather(joints, function (joint) { return joint.isLap ? [] : joint.feet.map(id); });
    var made = weldStanding(standing, resting, leg, leave);
    findOpenRims(Number(leg));
    var rest = findTheRest(joints, laps, edges, Number(leg));
    nameHollows();
    nameTheRest(rest, leg);
    if (!made && !Object.keys(failures).length)
        print("no new welds" + (rest.odd.length || rest.sides.length || rest.loose.length || unreachable.length ? "" : ": there are no T-joints, or all have theirs"));
}
