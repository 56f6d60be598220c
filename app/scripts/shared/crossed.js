// Finds the plates that a fillet runs through without joining them, such as a gusset that came later.
function legOf(weld) { return QVOpen.Weld.Sizes.GetSize(weld, "First Leg"); }
function platesCrossed(weld, joined) { // those that it joins
    var leg = legOf(weld), known = joined.map(id);
    return once(gather(weld.GetBodies(), function (body) {
        var box = body.GetBox();
        return plates.filter(function (plate) {
            return overlap(box, plate.box) >= leg / 50 && !has(known, plate.name) && body.IsCrossed(plate.body, leg);
        }).map(function (plate) { return plate.body; });
    }));
}
