// Finds spots that join fewer sheets than lie on each other there, as after a sheet became wider. Needs shared/plates.js.
function axisOf(spot) {
    return {X: spot.GetUserAttribute("Weld_i_value"), Y: spot.GetUserAttribute("Weld_j_value"), Z: spot.GetUserAttribute("Weld_k_value")};
}
function sidesOf(body, p) { // how far away the sides of a sheet lie, the nearer one first
    return body.GetFaces().map(function (face) { return face.GetDistance(p); }).sort(function (a, b) { return a - b; }).slice(0, 2);
}
function furtherSheets(spot, faces) { // one of each sheet that it joins
    var p = placeOf(spot), reach = isMetric ? 10 : 0.4, gap = reach / 20;
    var joined = faces.map(function (face) { return face.GetBody(); }), names = joined.map(id);
    var near = plates.filter(function (plate) {
        return !has(names, plate.name) && overlap(plate.box, boxOf(p, p)) > -reach && plate.body.GetVolume() > 0; // no copy of a face
    });
    if (!near.length || joined.length > 3) return []; // a spot joins four sheets at most
    var depth = Math.max.apply(null, joined.map(function (body) { return sidesOf(body, p)[1]; }));
    return near.filter(function (plate) {
        var away = sidesOf(plate.body, p)[0];
        return away < depth + gap && [1, -1].some(function (side) { // straight below or above the spot, not beside it
            return sidesOf(plate.body, moved(p, axisOf(spot), side * away))[0] < gap / 100;
        });
    }).map(function (plate) { return plate.name; });
}
