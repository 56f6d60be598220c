// Plates whose file was made anew with "seam new". replace.js has not seen their joints before, but the welds that miss them
// still name them. These joints count as if they had had the usual welds.
QVOpen.include("../shared/titles.js");
function placesOn(weld) {
    return gather(weld.GetBodies(), function (body) {
        return body.GetEdges().map(function (edge) { return edge.GetPointAt(edge.GetLength() / 2); });
    });
}
function nearestTo(weld, bodies) { // a file may show in several places, and have several bodies
    if (bodies.length < 2) return bodies;
    var places = placesOn(weld), ways = bodies.map(function (body) {
        return Math.min.apply(null, gather(body.GetFaces(), function (face) {
            return places.map(function (p) { return face.GetDistance(p); });
        }));
    });
    return [bodies[ways.indexOf(Math.min.apply(null, ways))]];
}
function platesMissed(weld) { // as far as a file with their names is there
    var kept = QVOpen.platesOf(weld).map(id);
    function isKept(component) { return kept.some(function (plate) { return plate.indexOf(component.id + "/") === 0; }); }
    return gather(numbered(weld, "Connected Part"), function (title) {
        var those = components.filter(function (component) { return has(component.names, weld.GetUserAttribute(title)); });
        return those.some(isKept) ? [] : nearestTo(weld, gather(those, function (component) { return component.use.GetBodies(); }));
    });
}
function addFilesMadeAnew(exchange) { // gives their joints
    var all = allSeams(), known = Object.keys(exchange.joints), seen = exchange.plates, leg;
    function isSeen(joint) { // by replace.js
        return has(known, joint) || has(exchange.others, joint) && seen.some(function (plate) { return has(joint.split(" "), plate); });
    }
    all.filter(function (weld) { return says(weld, [Notes.lostPlate]); }).forEach(function (weld) {
        var missed = platesMissed(weld).map(id), joint = QVOpen.platesOf(weld).map(id).concat(missed).sort().join(" ");
        leg = leg || exchange.leg || usualLegOf(all) || legOfFlares(all);
        if (!missed.length || !leg || isSeen(joint)) return;
        exchange.leg = leg;
        exchange.plates = exchange.plates.concat(missed);
        exchange.joints[joint] = (exchange.joints[joint] || []).concat(weld.GetName());
    });
    return Object.keys(exchange.joints).filter(function (joint) { return !has(known, joint); });
}
// Somebody may have welded these in another way. Where all welds lie on the new plate as they did, they are no reason to
// make them anew, though there may be room for more.
function areAsBefore(names) {
    return placed.every(function (weld) {
        return !has(names, weld.name) || saved[id(weld.feature)] && !isOutOfDate(weld.feature) && !isInDoubt(weld.feature) &&
                                         Math.abs(lengthOf(weld) - weld.lengthBefore) <= 0.01 * weld.lengthBefore;
    });
}
