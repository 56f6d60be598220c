// Where nobody gets to: sides of a joint in a closed hollow, such as between the plates in both ends of a tube. What can be
// welded before the last plate closes the hollow is welded.

// Between a stretch of a side and the plate that it stands on, with the ways out from both.
function viewBeside(stretch, share, leg) {
    var side = stretch.side, middle = side.face.GetMiddle(), length = side.edge.GetLength(), step = length / 100, out = middle.Normal;
    var at = isStraight(side) ? stretch.from + share * (stretch.to - stretch.from) : Math.max(step, Math.min(length - step, side.edge.GetLengthTo(middle.Point)));
    var root = side.edge.GetPointAt(at), up = cross(out, way(side.edge.GetPointAt(at - step), side.edge.GetPointAt(at + step)));
    up = scaled(up, 1 / Math.sqrt(dot(up, up)));
    if (side.face.GetDistance(moved(root, up, leg)) > side.face.GetDistance(moved(root, up, -leg))) up = scaled(up, -1);
    return {point: moved(moved(root, out, leg / 2), up, leg / 2), out: out, up: up};
}
function wallsRound(view, without) { // {walls, shares}: faces, and how much of the view each takes; none where a torch gets in
    return QVOpen.PlateCollection(part).GetHollow(view.point, view.out, view.up, plates.filter(function (plate) {
        return plate.name !== without;
    }).map(function (plate) { return plate.body; }));
}
// What the views show {view, joined, walls, wide}: null where a third of them has a way in.
function hollowSeenFrom(views, joined) {
    var closed = [], least = views.length * 2 / 3;
    for (var i = 0; i < views.length && closed.length < least; ++i) {
        var found = wallsRound(views[i]);
        if (found.walls.length) closed.push({view: views[i], walls: found.walls, shares: found.shares});
        else if (i + 1 - closed.length > views.length - least) return null;
    }
    var seen = closed[0], wide = seen.walls.filter(function (wall, i) { return seen.shares[i] > 0.05; });
    return {view: seen.view, joined: joined.map(id), opened: {}, length: 1, walls: seen.walls.map(id),
            wide: once(wide.map(function (wall) { return wall.GetBody(); })).map(id)};
}
function pointWithin(stretch, share) { return stretch.side.edge.GetPointAt(stretch.from + share * (stretch.to - stretch.from)); }
function hollowRound(stretches, plate, leg) { // of sides that lie in one room
    var open = stretches.filter(function (stretch) {
        return !isRounding(stretch.side.face) || !isStraight(stretch.side); // that of a tube which lies there leaves a narrow gap
    });
    if (!open.length) return null;
    function lengthOf(stretch) { return stretch.to - stretch.from; }
    var longest = open.reduce(function (a, b) { return lengthOf(a) < lengthOf(b) ? b : a; });
    var hollow = hollowSeenFrom([0.5, 0.1, 0.9, 0.3, 0.7].map(function (share) { return viewBeside(longest, share, leg); }),
                                [longest.side.face.GetBody(), plate[0].GetBody()]);
    if (hollow) hollow.length = sum(open, lengthOf);
    return hollow;
}
function opens(name, hollow, isLid) { // while that plate is missing; one that closes other hollows may take little of the view
    if (has(hollow.joined, name) || !(isLid || has(hollow.wide, name))) return false;
    if (hollow.opened[name] === undefined) hollow.opened[name] = !wallsRound(hollow.view, name).walls.length;
    return hollow.opened[name];
}
// The plates that stand in the way of a chain part it into stretches {side, from, to}, which may lie in different rooms.
function stretchesBetweenPlates(chain) {
    return gather(chain.sides, function (side) {
        var length = side.edge.GetLength(), others = isStraight(side) ? inTheWay(side, chain.plate) : [], at = 0;
        return others.sort(function (a, b) { return a.from - b.from; }).concat({from: length, to: length}).map(function (other) {
            var stretch = {side: side, from: at, to: other.from};
            at = Math.max(at, other.to);
            return stretch;
        }).filter(function (stretch) { return stretch.to - stretch.from > fit; });
    });
}
// Gives the stretches of chains their hollows. A plate in a tube is one place, though each wall of the tube has a chain of its own.
function findHollows(chains, leg) {
    var places = {};
    chains.forEach(function (chain) {
        chain.stretches = stretchesBetweenPlates(chain);
        chain.name = namesOf(once(chain.sides.map(function (side) { return side.face; }))) + " on " + id(chain.plate[0].GetBody());
        (places[chain.name] = places[chain.name] || []).push(chain);
    });
    findLids(gather(Object.keys(places), function (name) {
        var here = places[name], stretches = gather(here, function (chain) { return chain.stretches; });
        var isParted = stretches.some(function (stretch) { return stretch.to - stretch.from < stretch.side.edge.GetLength() - fit; });
        return gather(isParted ? stretches.map(function (stretch) { return [stretch]; }) : [stretches], function (room) {
            var hollow = hollowRound(room, here[0].plate, leg);
            room.forEach(function (stretch) { stretch.hollow = hollow; });
            return hollow || [];
        });
    }));
    chains.forEach(function (chain) {
        chain.sides.forEach(function (side) {
            var all = chain.stretches.filter(function (stretch) { return stretch.side === side; });
            side.closed = all.filter(function (stretch) { return stretch.hollow && !stretch.hollow.lid; });
            side.open = all.filter(function (stretch) { return !has(side.closed, stretch); });
        });
    });
}
function isInClosedHollow(point, side) { // which nobody can weld before the last plate closes it
    return (side.closed || []).some(function (stretch) {
        var place = placeAlong(side, point);
        return place.beside < fit / 10 && place.at > stretch.from - fit / 10 && place.at < stretch.to + fit / 10;
    });
}
// Each hollow gets a plate that closes it last: the one before which most can be welded inside, as before a cover is put on
// a channel. What it joins itself inside stays without welds.
var lids = []; // {name, faces: those that are seen from inside}
function isClosedBy(lid, hollow) {
    if (!lid.faces.some(function (face) { return has(hollow.walls, face); })) return false;
    if (opens(lid.name, hollow, true)) hollow.lid = lid.name;
    return hollow.lid || has(hollow.joined, lid.name);
}
function findLids(hollows) {
    function leave(lid) { hollows = hollows.filter(function (hollow) { return !isClosedBy(lid, hollow); }); }
    function lengthBefore(name) { return sum(hollows, function (hollow) { return opens(name, hollow) ? hollow.length : 0; }); }
    lids.forEach(leave);
    for (;;) {
        var best = plates.map(function (plate) {
            return {name: plate.name, length: lengthBefore(plate.name)};
        }).reduce(function (a, b) { return b.length < 0.999999 * a.length ? a : b; }, {length: 0}); // of equal ones the last
        if (!best.length) return;
        best.faces = gather(hollows, function (hollow) {
            return opens(best.name, hollow) ? hollow.walls.filter(function (wall) { return wall.indexOf(best.name + "/") === 0; }) : [];
        });
        lids.push(best);
        leave(best);
    }
}

var closedIn = {};    // names of welds by the plate that closes their hollow
var unreachable = []; // sides that stay without a weld
function weldBefore(chain, welds) {
    chain.stretches.filter(function (stretch) { return stretch.hollow && stretch.hollow.lid; }).forEach(function (stretch) {
        var points = [0.1, 0.3, 0.5, 0.7, 0.9].map(function (share) { return pointWithin(stretch, share); });
        var inside = closedIn[stretch.hollow.lid] = closedIn[stretch.hollow.lid] || [];
        welds.forEach(function (weld) {
            if (points.some(function (p) { return isOnFillet(weld, p); })) name(inside, weld.name);
        });
    });
}
function canBeReached(chain) { // names what cannot, unless somebody has welded it all the same
    var closed = gather(chain.sides, function (side) { return side.closed; }), isWhole = closed.length === chain.stretches.length;
    function isBare(stretch) { return !isWelded(pointWithin(stretch, 0.5)); }
    if (isWhole && closed.some(isBare)) name(unreachable, chain.name);
    else chain.sides.forEach(function (side) {
        var length = sum(side.closed.filter(isBare), function (stretch) { return stretch.to - stretch.from; });
        if (length) name(unreachable, id(side.face) + " on " + id(chain.plate[0].GetBody()) + ", for some " + Number(length.toPrecision(2)) + unit);
    });
    return !closed.length || !isWhole;
}
// A third plate that lies against both faces close to their corner leaves a pocket there, such as the rounding of a rail between
// the end of the next tube and a gusset on both.
function isInPocket(root, faces) {
    var ways = faces.map(function (face) { return face.GetMiddle().Normal; }), bodies = faces.map(function (face) { return id(face.GetBody()); });
    function closes(i, plate) { // it looks at that face, close to the other one
        return [1, 2, 3, 4, 5, 6, 7, 8].some(function (step) {
            var p = moved(root, ways[1 - i], step * leg / 2);
            return isNear(plate.box, boxOf(p, p)) && plate.body.GetFaces().some(function (face) {
                return face.GetDistance(p) < fit / 10 && dot(face.GetMiddle().Normal, ways[i]) < -0.99;
            });
        });
    }
    return plates.some(function (plate) { return !has(bodies, plate.name) && closes(0, plate) && closes(1, plate); });
}
function refuseInHollow(root, faces, weld) { // at first: it gets the plate that closes the hollow, which may follow it
    if (weld.lid) return;
    var ways = faces.map(function (face) { return face.GetMiddle().Normal; }), bodies = faces.map(function (face) { return face.GetBody(); });
    if (dot(ways[0], ways[1]) > 0.99) { // of a groove between flush faces
        var along = way(faces[0].GetMiddle().Point, root), beside = moved(along, ways[0], -dot(along, ways[0]));
        ways[1] = scaled(beside, 1 / Math.sqrt(dot(beside, beside)));
    }
    var hollow = hollowSeenFrom([{point: moved(moved(root, ways[0], leg / 2), ways[1], leg / 2), out: ways[0], up: ways[1]}], bodies);
    if (!hollow) return;
    findLids([hollow]);
    weld.lid = hollow.lid;
    throw {message: "No torch gets there"};
}
function nameHollows() {
    for (var lid in closedIn) if (closedIn[lid].length)
        print("no torch gets to " + QVOpen.ranges(closedIn[lid]) + " once " + lid + " closes the hollow there: weld them before, or delete them");
    if (unreachable.length) print("no torch gets to these sides in hollows, which stay without welds: " + unreachable.join(", "));
}
