// Names the welds in whose place new ones lie, such as a second plug in a hole. Include it after plates.js, before welding.
function placeOfWeld(body) {
    return {name: body.GetUserAttribute("ID"), body: body, box: body.GetBox(), isPoint: !body.HasUserAttribute("Weld Volume")};
}
var earlier = welds.map(placeOfWeld); // those of this run join them

// Welds that meet in a corner share only their ends there; those of other plates reach into each other beside their roots.
function sharedVolume(weld, place, other) { // a point has only a symbol, through which beads may run
    if (place.isPoint !== other.isPoint || overlap(place.box, other.box) <= 0) return 0;
    var volume = place.body.GetVolume(), length = weld.GetUserAttribute("Segment Length");
    var least = place.isPoint ? volume / 2 : length ? 2 * Math.pow(volume / length, 1.5) : volume / 100;
    var shared = place.body.GetCommonVolume(other.body);
    if (shared < least) return 0;
    function joined(weld) { return QVOpen.platesOf(weld).map(id).sort().join(); }
    var its = QVOpen.PDM.CollaborativeDesign.GetFeatures(part).filter(function (feature) {
        return !feature.GetMembers().length && has(feature.GetBodies().map(id), id(other.body));
    })[0]; // none: the weld belongs to a component
    return its && joined(its) !== joined(weld) ? 0 : shared;
}
// Gives the bodies of those earlier welds.
function nameFilledTwice(made) {
    var volume = 0, touched = [], places = gather(made, function (weld) {
        return weld.GetBodies().map(placeOfWeld).map(function (place) {
            earlier.forEach(function (other) {
                var shared = sharedVolume(weld, place, other);
                if (shared && !has(touched, other)) touched.push(other);
                volume += place.isPoint ? 0 : shared;
            });
            return place;
        });
    });
    earlier = earlier.concat(places);
    var unit = part.GetPartunits() === QVOpen.Part.Units.Inches ? " in3" : " mm3";
    if (touched.length) print("  " + (volume ? round(volume) + unit + " fill" : "some lie at") + " the same place as " +
                              QVOpen.ranges(touched.map(function (other) { return other.name; })));
    return touched.map(function (other) { return other.body; });
}
