// Where nobody gets to: sides of a joint in a closed hollow, such as between the plates in both ends of a tube. What can be
// welded before the last plate closes the hollow is welded.

// Between a side and the plate that it stands on, with the ways out from both.
function viewBeside(side, share, leg) {
    var middle = side.face.GetMiddle(), length = side.edge.GetLength(), step = length / 100, out = middle.Normal;
    var at = isStraight(side) ? share * length : Math.max(step, Math.min(length - step, side.edge.GetLengthTo(middle.Point)));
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
// What the views show {view, joined, walls, wide}: null where one of them has a way in.
function hollowSeenFrom(views, joined) {
    var first = null, isClosed = views.every(function (view) {
        var found = wallsRound(view);
        first = first || found;
        return found.walls.length > 0;
    });
    return !isClosed ? null : {view: views[0], joined: joined.map(id), opened: {}, length: 1, walls: first.walls.map(id), wide: once(first.walls.filter(function (wall, i) {
        return first.shares[i] > 0.05;
    }).map(function (wall) { return wall.GetBody(); })).map(id)};
}
function hollowRound(chains, leg) { // of chains {sides, plate}
    var sides = gather(chains, function (chain) { return chain.sides; }).filter(function (side) {
        return !isRounding(side.face) || !isStraight(side); // that of a tube which lies there leaves a narrow gap
    });
    if (!sides.length) return null;
    var longest = sides.reduce(function (a, b) { return a.edge.GetLength() < b.edge.GetLength() ? b : a; });
    var hollow = hollowSeenFrom([0.5, 0.1, 0.9].map(function (share) { return viewBeside(longest, share, leg); }),
                                [longest.face.GetBody(), chains[0].plate[0].GetBody()]);
    if (hollow) hollow.length = sum(sides, function (side) { return side.edge.GetLength(); });
    return hollow;
}
function opens(name, hollow) { // while that plate is missing
    if (hollow.opened[name] === undefined)
        hollow.opened[name] = !has(hollow.joined, name) && has(hollow.wide, name) && !wallsRound(hollow.view, name).walls.length;
    return hollow.opened[name];
}
// Gives chains their hollows. A plate in a tube is one place, though each wall of the tube has a chain of its own.
function findHollows(chains, leg) {
    var places = {};
    chains.forEach(function (chain) {
        var name = namesOf(once(chain.sides.map(function (side) { return side.face; }))) + " on " + id(chain.plate[0].GetBody());
        (places[name] = places[name] || []).push(chain);
    });
    findLids(gather(Object.keys(places), function (name) {
        var hollow = hollowRound(places[name], leg);
        places[name].forEach(function (chain) {
            chain.hollow = hollow;
            chain.name = name;
        });
        return hollow || [];
    }));
}
// Each hollow gets a plate that closes it last: the one before which most can be welded inside, as before a cover is put on
// a channel. What it joins itself inside stays without welds.
var lids = []; // {name, faces: those that are seen from inside}
function isClosedBy(lid, hollow) {
    if (!lid.faces.some(function (face) { return has(hollow.walls, face); })) return false;
    if (opens(lid.name, hollow)) hollow.lid = lid.name;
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
function weldBefore(chain, welds) { // of a long side some may lie beside the hollow
    var side = chain.sides[0], inside = welds.length < 2 ? welds : welds.filter(function (weld) {
        var share = placeAlong(side, weld.at).at / side.edge.GetLength();
        return chain.sides.length > 1 || wallsRound(viewBeside(side, share, Number(leg))).walls.length > 0;
    });
    if (inside.length) closedIn[chain.hollow.lid] = (closedIn[chain.hollow.lid] || []).concat(inside.map(function (weld) { return weld.name; }));
}
function canBeReached(chain) { // names what cannot, unless somebody has welded it all the same
    if (!chain.hollow || chain.hollow.lid) return true;
    if (!chain.sides.every(function (side) { return isWelded(middleOf(side.edge)); })) name(unreachable, chain.name);
    return false;
}
function refuseInHollow(root, faces) {
    var ways = faces.map(function (face) { return face.GetMiddle().Normal; }), bodies = faces.map(function (face) { return face.GetBody(); });
    var hollow = hollowSeenFrom([{point: moved(moved(root, ways[0], leg / 2), ways[1], leg / 2), out: ways[0], up: ways[1]}], bodies);
    if (hollow) findLids([hollow]);
    if (hollow && !hollow.lid) throw {message: "No torch gets there"};
}
function nameHollows() {
    for (var lid in closedIn)
        print("no torch gets to " + QVOpen.ranges(closedIn[lid]) + " once " + lid + " closes the hollow there: weld them before, or delete them");
    if (unreachable.length) print("no torch gets to these sides in hollows, which stay without welds: " + unreachable.join(", "));
}
