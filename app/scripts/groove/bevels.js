// What the bevels of joints leave open, and the groove welds that fill it.
QVOpen.include("../shared/bevels.js");
var curves = gather(QVOpen.Features.FeatureCollection(part).GetContents(), function (feature) {
    return /WELD_JOINT/.test(feature.GetFeatureType()) ? feature.GetCurves() : [];
});
function nameOf(curve) { return curve.GetUserAttribute("ID"); }
function bevelledJoints() { // by name: bevel.js cuts the plates in their own parts
    var parts = [part].concat(QVOpen.PDM.CollaborativeDesign.GetComponents(part).map(function (c) { return c.GetPrototype(); }));
    return gather(parts.filter(function (part, i) { return part && parts.indexOf(part) === i; }), function (part) {
        return gather(bevelsIn(part), function (bevel) { return bevel.curves.map(nameOf); });
    });
}

function behind(face, curve) { // on the other side of its plate
    var thickness = QVOpen.thickness(curve, face), here = face.GetMiddle();
    return face.GetBody().GetFaces().filter(function (other) {
        var there = other.GetMiddle(), depth = dot(here.Normal, here.Point) - dot(here.Normal, there.Point);
        return dot(here.Normal, there.Normal) < -1 + 1e-9 && Math.abs(depth - thickness) < 1e-6 * thickness;
    })[0];
}
function distanceTo(faces, point) {
    return Math.min.apply(null, faces.map(function (face) { return face.GetDistance(point); }));
}

// One plate of a joint: bevelled from above, then a square land, then bevelled from below. Other steps are odd.
function edgeOf(exit, side) {
    exit.SetSide(QVOpen.Weld.JointExitBuilder.BodySide[side]);
    var edge = {land: 0, isOdd: false};
    ["UpperChamfer", "Upper", "Middle", "Lower", "LowerChamfer"].forEach(function (position) {
        var step = exit.GetEdgePrepValues(QVOpen.Weld.JointExitBuilder.Positions[position]);
        if (/Upper$|Lower$/.test(position)) edge[position] = {angle: step.angle, depth: step.angle ? step.thickness : 0};
        else if (step.angle && step.thickness) edge.isOdd = true;
        if (!step.angle) edge.land += step.thickness;
    });
    return edge;
}

// The welds that fill what the plates of a joint leave open: none where they only touch. No groove weld fills odd ones.
function bevelOf(curve) {
    var values = manager.CreateEdgePrepValuesBuilder(), types = QVOpen.Weld.WeldJointBuilder.WeldTypes;
    values.GetJoint().Add(curve);
    values.ReadEdgePrepValuesFromCurve(curve);
    var exit = values.GetJointexitbuilder(), isButt = exit.GetWeldtype() === types.Groove, isTee = exit.GetWeldtype() === types.Fillet;
    var plates = (isButt ? [exit.GetPrimaryface(), exit.GetSecondaryface()] : [exit.GetTargetface(), exit.GetPlacementface()])
                     .map(function (faces) { return faces.GetObjects(); });
    if (!plates[0].length || !plates[1].length) return null; // one was deleted
    var edges = (isTee ? ["First"] : ["First", "Second"]).map(function (side) { return edgeOf(exit, side); });
    var middle = curve.GetPointAt(curve.GetLength() / 2), apart = distanceTo(plates[0], middle) + distanceTo(plates[1], middle);
    // Of plates that lie farther apart than that the bevel of a T-joint has lengthened the standing one.
    var isLengthened = isTee && apart > values.GetRootopening() + 1e-5 && has(bevelledJoints(), nameOf(curve));
    var least = isLengthened ? 0.03 / (part.GetPartunits() === QVOpen.Part.Units.Inches ? 25.4 : 1) : apart; // 0 follows the gap
    var opening = round(Math.max(values.GetRootopening(), least)), isOpen = opening > 1e-5;

    // Butted plates are flush above. Of others, the joint runs along the side that is: along all walls of a tube.
    var above = plates.map(function (faces, i) {
        if (isButt || (isTee && !i)) return faces;
        var sides = i ? gather(exit.GetMasteredge().GetObjects(), function (edge) { return edge.GetFaces(); })
                      : faces[0].GetBody().GetFaces().filter(function (face) { return face.GetDistance(middle) < apart + 1e-5; });
        var names = sides.map(id), others = faces.map(id);
        return sides.filter(function (side, k) { return !has(others, names[k]) && names.indexOf(names[k]) === k; });
    });
    var leans = Math.abs(exit.GetAngleBetween() - (isButt ? 0 : 90)) > 1; // as seen at the joint, also where plates are rolled
    values.Destroy();
    var below = above.map(function (faces, i) {
        return isTee && !i ? faces : faces.map(function (face) { return behind(face, curve); }).filter(Boolean);
    });
    var first = edges[0], bevel = {name: nameOf(curve), middle: middle, sides: [above, below], leans: leans && isTee};
    function weldFrom(faces, position, land) {
        return {faces: faces, type: isTee ? Types.BevelGroove : Types.VGroove, angle: first[position].angle * edges.length,
                depths: edges.map(function (edge) { return round(edge[position].depth); }),
                opening: isOpen ? opening : undefined, land: isOpen ? round(land) : 0};
    }
    bevel.welds = first.Upper.angle ? [weldFrom(above, "Upper", first.land)] : [];
    if (first.Lower.angle) bevel.welds.push(weldFrom(below, "Lower", bevel.welds.length ? 0 : first.land));
    var isSquare = !bevel.welds.length;
    if (isSquare && isOpen && first.land)
        bevel.welds = [{faces: above, type: isTee ? Types.BevelGroove : Types.SquareButt, angle: 0, opening: opening, land: 0,
                        depths: edges.map(function (edge) { return round(edge.land); })}];
    bevel.isOdd = leans || above.concat(below).some(function (faces) { return !faces.length; }) || (isOpen && !isButt && !isTee) ||
                  (!isButt && !isTee && dot(above[0][0].GetMiddle().Normal, above[1][0].GetMiddle().Normal) < 1 - 1e-6) ||
                  edges.some(function (edge) {
                      return edge.isOdd || edge.Upper.angle !== first.Upper.angle || edge.Lower.angle !== first.Lower.angle ||
                             (!isSquare && Math.abs(edge.land - first.land) > 1e-5);
                  });
    return bevel;
}

function isWelded(bevel) {
    var reach = bevel.welds[0].land + (bevel.welds[0].opening || 0) + 1e-5;
    return part.GetBodies().some(function (body) {
        return /^GROOVE/.test(body.GetUserAttribute("Weld_Type") || "") && distanceTo(body.GetFaces(), bevel.middle) < reach;
    });
}
function lieOn(faces, picked) { // in any order
    return [0, 1].some(function (swap) {
        return faces.every(function (plate, i) {
            var names = picked[swap ? 1 - i : i].map(id);
            return plate.some(function (face) { return has(names, id(face)); });
        });
    });
}
// The land may be left to the joint.
function isMeant(size, weld) {
    var fit = 0.005 * (weld.depths[0] + weld.land), most = Math.max.apply(null, weld.depths), least = Math.min.apply(null, weld.depths);
    return lieOn(weld.faces, size.faces) && size.type === weld.type && (Math.abs(size.angle - weld.angle) < 0.05 || !weld.angle) &&
           Math.abs((size.opening || 0) - (weld.opening || 0)) < fit && size.depths[0] > least - fit &&
           size.depths[0] < most + weld.land + fit;
}
function describe(weld) {
    var shape = Object.keys(shapes).filter(function (name) { return shapes[name] === weld.type; })[0];
    return weld.faces.map(namesOf).join(" ") + " " + shape + " " + weld.depths[0] + " " +
           weld.angle + (weld.opening ? " " + weld.opening : "");
}
