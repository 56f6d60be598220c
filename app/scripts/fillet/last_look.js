// The last look: wherever two plates touch, the border of their contact is welded, among the commands, named, or free on
// purpose. What the searches for certain joints leave gets its command or its name here.

var rims = []; // stretches of edges that lie open between two plates: {edge, side, other, foot, angle, from, length, points}
function findOpenRims(leg) {
    var edges = gather(plates, function (plate) { return plate.body.GetEdges(); });
    var filled = welds.concat(fillets.map(function (weld) { return weld.body; }));
    var found = QVOpen.PlateCollection(part).GetOpenRims(edges, plates.map(function (plate) { return plate.body; }), filled, leg / 4, fit, 3 * leg);
    rims = found.rims.map(function (edge, i) {
        var side = found.sides[i], from = found.from[i], length = found.to[i] - from, parts = Math.ceil(length / leg / 3), points = [];
        for (var k = 0; k < parts; ++k) points.push({at: edge.GetPointAt(from + (k + 0.5) / parts * length)});
        return {edge: edge, side: side, other: found.others[i], foot: beside(edge, side)[0], angle: found.angles[i],
                from: from, length: length, points: points};
    });
}
function fillRims(body) { // with the weld of a command, which is there on trial
    var box = body.GetBox(), faces = body.GetFaces(), reach = isFillet(body) ? fit : Number(leg); // a groove takes edges away
    gather(rims, function (rim) { return rim.points; }).forEach(function (point) {
        point.isFilled = point.isFilled || (isNear(boxOf(point.at, point.at), box) &&
                                            faces.some(function (face) { return face.GetDistance(point.at) < reach; }));
    });
}
function middleOfRim(rim) { return rim.edge.GetPointAt(rim.from + rim.length / 2); }
function standsUpright(foot) { return !isBar(foot) && !lies(foot); } // a plate or profile
function feetAt(rim) { // the faces with which both plates touch each other there
    var up = rim.foot.GetMiddle().Normal, middle = middleOfRim(rim);
    return [rim.foot].concat(rim.other.GetBody().GetFaces().filter(function (face) {
        return face.GetDistance(middle) < fit && dot(face.GetMiddle().Normal, up) < -0.9;
    }).slice(0, 1));
}

function isEndOf(foot, length) { return standsUpright(foot) && length < 1.5 * thicknessOf(foot); } // the narrow one of a wall
function isFreeOnPurpose(rim) { // such an end, and what lies in a bore
    return rim.feet.some(function (foot) { return isEndOf(foot, rim.length); }) ||
           [rim.side, rim.other].some(function (wall) { return isRoundHole(wall) || isDeepInside(wall, rim.edge, rim.length); });
}
// How others may tell its two faces. Room under the foot of a plate belongs to the sides beside it.
function namesAt(rim) {
    return [rim.side, rim.other].map(function (face) {
        var sides = has(rim.feet, face) && standsUpright(face) ? wallsOf(face) : [];
        return [face.GetBody(), face].concat(sides).map(id);
    });
}
function areNamed(phrases, rim) { // such as "O5/F.2+O5/F.3 on O2/F.6" or "O5 on O2"
    function tells(pair, names, others) {
        return pair[0].some(function (name) { return has(names, name); }) &&
               pair[1].some(function (name) { return name.split("/F")[0] === others[0]; });
    }
    return phrases.some(function (phrase) {
        var pair = phrase.split(/ on | and /).map(function (names) { return names.split(/[+, ]/); });
        return pair.length > 1 && (tells(pair, rim.names[0], rim.names[1]) || tells(pair, rim.names[1], rim.names[0]));
    });
}
function isGroovedBehind(rim, leg) { // or will be, by a command
    var middle = middleOfRim(rim);
    return hasGrooveWithin(depthOfGroove(rim.edge, rim.side, rim.foot, leg), middle) ||
           !!grooveFromOtherSide(rootAt(rim.side, rim.foot, {middle: middle, length: rim.length}));
}
// An upright plate that lies flush with a border is held by the weld on its other side.
function isHeldBehind(rim, joined) {
    var bodies = [rim.side, rim.other].map(function (face) { return id(face.GetBody()); }), upright = rim.feet.filter(standsUpright);
    return rim.angle > 135 && upright.length > 0 && !upright.some(isProfile) &&
           (has(joined, bodies.join(" on ")) || Object.keys(offers).some(function (command) {
               return offers[command].weld.faces.every(function (faces) { return has(bodies, id(faces[0].GetBody())); });
           }));
}
function lengthLeft(rim) {
    return rim.points.filter(function (point) { return !point.isFilled; }).length / rim.points.length * rim.length;
}
// One weld may go round corners of the contact. Else each stretch gets its own, perhaps a smaller one, and with a point where
// the same faces also meet elsewhere.
function offerFor(rim, leg, offer) {
    var middle = middleOfRim(rim), plate = rim.feet[1] || rim.other;
    function isFilled() { return lengthLeft(rim) < 3 * leg; }
    function offerBeside(near) {
        var welds = weldsBeside(rim.edge, rim.foot, [plate], leg, 0, {middle: middle, length: rim.length, near: near});
        return offer(commandOfFirst(welds.concat(gather(welds.filter(function (weld) { return weld.script === "fillet.js"; }), function (weld) {
            return smallerFillets(weld.faces[0], weld.faces[1], leg, near);
        }))));
    }
    if (rim.feet[1] && rim.angle < 135 && !rim.feet.some(standsUpright)) commandsAlongRim(rim.foot, plate, leg).forEach(offer);
    return isFilled() || (offerBeside(null) && isFilled()) || offerBeside(middle);
}
// Adds to the rest what stays without a weld: {open, flush}.
function lookOnceMore(rest, phrases, joined, leg, offer) {
    var told = []; // by their faces: the edges of both plates may lie there
    rest.open = [];
    rest.flush = [];
    rims.forEach(function (rim) {
        var names = id(rim.side) + " on " + id(rim.other);
        if (lengthLeft(rim) < 3 * leg || has(told, names)) return;
        rim.feet = feetAt(rim);
        rim.names = namesAt(rim);
        if (areNamed(phrases, rim) || isFreeOnPurpose(rim) || isGroovedBehind(rim, leg)) return;
        if (isHeldBehind(rim, joined)) rest.flush.push(names);
        else if (offerFor(rim, leg, offer)) {
            rest.odd = rest.odd.filter(function (pair) { return !areNamed([pair], rim); });
            return;
        } else if (!areNamed(rest.odd, rim)) {
            var place = rim.points.filter(function (point) { return !point.isFilled; })[0].at;
            rest.open.push(names + ", for some " + Number(lengthLeft(rim).toPrecision(2)) + unit + " at " + axes.map(function (x) {
                return Number(place[x].toFixed(1));
            }));
        }
        told.push(names, id(rim.other) + " on " + id(rim.side));
    });
}
