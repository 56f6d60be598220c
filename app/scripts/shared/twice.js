// Names the welds in whose place new ones lie, such as a second plug in a hole. Include it after plates.js, before welding.
QVOpen.include("library.js");
function placeOfWeld(body) {
    return {name: body.GetUserAttribute("ID"), body: body, box: body.GetBox(), isPoint: !body.HasUserAttribute("Weld Volume")};
}
var earlier = welds.map(placeOfWeld); // those of this run join them

var featuresOfBodies = null;
function weldOf(place) { // none: it belongs to a component
    if (!featuresOfBodies) {
        featuresOfBodies = {};
        QVOpen.PDM.CollaborativeDesign.GetFeatures(part).forEach(function (feature) {
            if (!feature.GetMembers().length) feature.GetBodies().forEach(function (body) { featuresOfBodies[id(body)] = feature; });
        });
    }
    return place.weld || featuresOfBodies[id(place.body)];
}
function joinedAt(place) { // the plates, if it has a weld
    var weld = weldOf(place);
    if (weld && !place.joined)
        place.joined = QVOpen.platesOf(weld).map(function (plate) { // a spot names components, and a mark their bodies
            return place.isPoint ? id(plate).replace(/\/O\d+$/, "") : id(plate);
        }).sort().filter(function (name, i, all) { return name !== all[i - 1]; }).join();
    return place.joined || "";
}
// Welds that meet in a corner share only their ends there; those of other plates reach into each other beside their roots.
function sharedVolume(place, other) { // a point has only a symbol, through which beads may run
    var a = place.box, b = other.box;
    if (a.Max.X <= b.Min.X || b.Max.X <= a.Min.X || place.isPoint !== other.isPoint || overlap(a, b) <= 0) return 0;
    var volume = place.body.GetVolume(), length = QVOpen.Weld.Sizes.GetSize(place.weld, "Segment Length");
    var least = place.isPoint ? volume / 2 : length ? 2 * Math.pow(volume / length, 1.5) : volume / 100;
    if (mostShared(a, b) < least) return 0;
    var plates = joinedAt(place).split(",");
    function isOfPlace(name) { return !name || has(plates, name); } // a weld may have lost one of its plates
    if (!joinedAt(other).split(",").every(isOfPlace)) return 0;
    var shared = place.body.GetCommonVolume(other.body); // takes longest
    return shared < least ? 0 : shared;
}
// Gives the bodies of those earlier welds. Without a name the line goes on from one that has told of the new weld.
function nameFilledTwice(made, name, joined) {
    var volume = 0, touched = [], places = gather(made, function (weld) {
        return weld.GetBodies().map(function (body) {
            var place = placeOfWeld(body);
            place.weld = weld;
            place.joined = joined;
            earlier.forEach(function (other) {
                var shared = sharedVolume(place, other);
                if (shared && !has(touched, other)) touched.push(other);
                volume += place.isPoint ? 0 : shared;
            });
            return place;
        });
    });
    earlier = earlier.concat(places);
    var unit = " " + unitOf(part) + "3";
    if (touched.length) print((name ? name + ": " : "  ") + (volume ? round(volume) + unit + " fill" : "some lie at") + " the same place as " +
                              QVOpen.ranges(touched.map(function (other) { return other.name; })));
    return touched.map(function (other) { return other.body; });
}
