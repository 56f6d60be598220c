// Finds the plates that a fillet runs through without joining them, such as a gusset that came later.
function legOf(weld) { return Number(weld.GetUserAttribute("First Leg")); }
function platesCrossed(weld, joined) { // those that it joins
    var leg = legOf(weld), known = joined.map(id);
    function isEnd(face) { return face.GetKind() === QVOpen.Face.Kind.Plane && face.GetArea() < leg * leg; }
    function endsAt(plate, body) {
        return body.GetFaces().filter(isEnd).some(function (end) {
            var middle = end.GetCentroid();
            return plate.body.GetFaces().some(function (face) { return face.GetDistance(middle) < leg; });
        });
    }
    return once(gather(weld.GetBodies(), function (body) {
        var box = body.GetBox();
        return plates.filter(function (plate) { // one that stands aslant reaches into the end of a weld, which is cut straight
            if (overlap(box, plate.box) < leg / 50 || has(known, plate.name)) return false;
            var shared = body.GetCommonVolume(plate.body);
            return shared > Math.pow(leg / 5, 3) && (shared > Math.pow(leg, 3) / 4 || !endsAt(plate, body));
        }).map(function (plate) { return plate.body; });
    }));
}
