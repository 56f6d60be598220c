// The plate that a weld has lost may still be there, beside it.
var components = design.GetComponents(part).filter(function (c) {
    return c.GetPrototype(); // nothing when its file cannot be loaded
}).map(function (c) {
    var file = c.GetPrototype().GetFullpath().replace(/.*\//, "").replace(/\.prt$/i, "");
    return {id: id(c), names: [file, c.GetPrototype().GetUserAttribute("PART_NUMBER")], use: c};
});
function lostPlate(weld) { // "4.1 mm away from C5, hat2"
    var nearest = {way: Infinity};
    for (var i = 1, name; name = weld.feature.HasUserAttribute("X_Pos") && weld.feature.GetUserAttribute("Connected Part " + i); i++)
        components.forEach(function (c) {
            var isFound = weld.plates.some(function (faces) { return faces.indexOf(c.id + "/") === 0; });
            if (isFound || c.names.indexOf(name) < 0) return;
            c.use.GetBodies().forEach(function (body) {
                body.GetFaces().forEach(function (face) {
                    var way = face.GetDistance(placeOf(weld.feature));
                    if (way < nearest.way) nearest = {way: way, name: c.id + ", " + name};
                });
            });
        });
    return howFar(nearest.way) && nearest.name && howFar(nearest.way) + " away from " + nearest.name;
}
