// Finds the welds that a plate has come to since they were made: a gusset that stands in a fillet, or a further sheet at
// spots. They go on as they were.
QVOpen.include("../shared/plates.js");
QVOpen.include("../shared/crossed.js");

function bodiesOf(weld) { // that it joins
    return once(gather(weld.picked, function (faces) { return faces.map(function (face) { return face.GetBody(); }); }));
}
function crossedFillets(all) {
    return all.filter(function (weld) {
        if (!/^Fillet/.test(weld.feature.GetUserAttribute("Weld_Type"))) return false;
        var others = platesCrossed(weld.feature, bodiesOf(weld));
        if (others.length) print(weld.name + " runs through " + others.map(id).join(", "));
        return others.length;
    });
}

// ---- spots ----------------------------------------------------------------------------------------------------------

function axisOf(spot) {
    return {X: spot.GetUserAttribute("Weld_i_value"), Y: spot.GetUserAttribute("Weld_j_value"), Z: spot.GetUserAttribute("Weld_k_value")};
}
function gapTo(body, p) { return Math.min.apply(null, body.GetFaces().map(function (face) { return face.GetDistance(p); })); }
function isSameBox(a, b) {
    return axes.every(function (x) { return Math.abs(a.Min[x] - b.Min[x]) + Math.abs(a.Max[x] - b.Max[x]) < 1e-6; });
}
function furtherSheets(spot, joined) { // that lie on those which it joins
    var p = placeOf(spot), reach = isMetric ? 10 : 0.4, gap = reach / 20, names = joined.map(id);
    var near = plates.filter(function (plate) {
        return !has(names, plate.name) && overlap(plate.box, boxOf(p, p)) > -reach && plate.body.GetVolume() > 0; // no copy of a face
    });
    if (!near.length || joined.length > 3) return []; // a spot joins four sheets at most
    var boxes = joined.map(function (body) { return body.GetBox(); }); // several subsets of a workset may show one sheet
    near = near.filter(function (plate) { return !boxes.some(function (box) { return isSameBox(box, plate.box); }); });
    return near.filter(function (plate) {
        var away = gapTo(plate.body, p);
        return away < reach && [1, -1].some(function (side) { // straight below or above the spot, not beside it
            var foot = moved(p, axisOf(spot), side * away);
            return gapTo(plate.body, foot) < gap / 100 &&
                   joined.some(function (body) { return gapTo(body, foot) < gap; });
        });
    }).map(function (plate) { return plate.name; });
}
