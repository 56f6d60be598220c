// The plate that a weld has lost may still be there, beside it.
var components = design.GetComponents(part).filter(function (c) {
    return c.GetPrototype(); // nothing when its file cannot be loaded
}).map(function (c) {
    var file = c.GetPrototype().GetFullpath().replace(/.*\//, "").replace(/\.prt$/i, "");
    return {id: id(c), names: [file, c.GetPrototype().GetUserAttribute("PART_NUMBER")], use: c};
});
function isPoint(weld) { return weld.feature.HasUserAttribute("X_Pos"); }
function hasFound(weld, plate) {
    return weld.plates.some(function (faces) { return faces.indexOf(plate + "/") === 0; });
}
function lostBodies(weld) { // {name, body}
    var lost = isPoint(weld) ? [] : bodiesJoined(weld.feature).filter(function (body) { return !hasFound(weld, id(body)); });
    if (lost.length) return lost.map(function (body) {
        var use = components.filter(function (c) { return id(body).indexOf(c.id + "/") === 0; })[0];
        return {name: use ? use.id + ", " + use.names[0] : id(body), body: body};
    });
    for (var i = 1, found = [], name; name = weld.feature.GetUserAttribute("Connected Part " + i); i++)
        components.forEach(function (c) { // a new file has its name, or its number
            if (!hasFound(weld, c.id) && has(c.names, name))
                c.use.GetBodies().forEach(function (body) { found.push({name: c.id + ", " + name, body: body}); });
        });
    return found;
}
function footOf(weld) { // where a seam lies on the plate that it has kept: its root is nearest to the other one
    var kept = gather(weld.picked, function (faces) { return faces; }), isOnOnePlate = weld.plates.length === 1;
    return gather(weld.feature.GetBodies(), function (body) {
        return gather(body.GetEdges(), function (edge) {
            return [0, 0.5, 1].map(function (share) { return edge.GetPointAt(share * edge.GetLength()); });
        });
    }).filter(function (p) { return isOnOnePlate || kept.some(function (face) { return face.GetDistance(p) < 0.01; }); });
}
function lostPlate(weld) { // "4.1 mm away from C5, hat2"
    var places = isPoint(weld) ? [placeOfPoint(weld.feature)] : footOf(weld), nearest = {way: Infinity};
    lostBodies(weld).forEach(function (lost) {
        lost.body.GetFaces().forEach(function (face) {
            places.forEach(function (p) {
                var way = face.GetDistance(p);
                if (way < nearest.way) nearest = {way: way, name: lost.name};
            });
        });
    });
    return nearest.name && howFar(nearest.way) && howFar(nearest.way) + " away from " + nearest.name;
}
