// What the bevels of joints leave open, and the groove welds that fill it.
var curves = gather(QVOpen.PDM.CollaborativeDesign.GetFeatures(part), function (feature) {
    return /WELD_JOINT/.test(feature.GetFeatureType()) ? feature.GetCurves() : [];
});
function nameOf(curve) { return curve.GetUserAttribute("ID"); }

function behind(face, curve) { // on the other side of its plate, straight below the joint, all pieces of it
    var thickness = thicknessAt(curve, face), here = face.GetMiddle(), above = here.Point, middle = curve.GetPointAt(curve.GetLength() / 2);
    if (isFlat(face)) above = moved(middle, here.Normal, dot(here.Normal, way(middle, above)));
    return face.GetBody().GetFaces().filter(function (other) {
        var there = other.GetMiddle(), facing = -dot(here.Normal, there.Normal); // less beside a taper
        return facing > (isFlat(face) && isFlat(other) ? 0.5 : 0.9999) &&
               Math.abs(dot(there.Normal, way(above, there.Point)) / facing - thickness) < 0.01 * thickness;
    });
}
function distanceTo(faces, point) {
    return Math.min.apply(null, faces.map(function (face) { return face.GetDistance(point); }));
}

function first(list) { return list[0]; }
function isEmpty(list) { return !list.length; }
function tangent(degrees) { return Math.tan(degrees * Math.PI / 180); }
// One plate of a joint: chamfered down to a thinner one, bevelled from above, then a square land, and the same from below.
// The land is all that is square.
function edgeOf(exit, side) {
    exit.SetSide(QVOpen.Weld.JointExitBuilder.BodySide[side]);
    var edge = {land: 0};
    ["UpperChamfer", "Upper", "Middle", "Lower", "LowerChamfer"].forEach(function (position) {
        var step = edge[position] = exit.GetEdgePrepValues(QVOpen.Weld.JointExitBuilder.Positions[position]);
        if (!step.thickness) step.angle = 0;
        if (!step.angle) edge.land += step.thickness;
    });
    return edge;
}
// A joint of a floor and a standing plate, of two that butt, or of a corner. None when a plate was deleted.
function lookAt(curve) {
    var values = manager.CreateEdgePrepValuesBuilder(), types = QVOpen.Weld.WeldJointBuilder.WeldTypes;
    values.GetJoint().Add(curve);
    values.ReadEdgePrepValuesFromCurve(curve);
    var exit = values.GetJointexitbuilder(), isButt = exit.GetWeldtype() === types.Groove, isTee = exit.GetWeldtype() === types.Fillet;
    var plates = (isButt ? [exit.GetPrimaryface(), exit.GetSecondaryface()] : [exit.GetTargetface(), exit.GetPlacementface()])
                     .map(function (faces) { return faces.GetObjects(); });
    if (!plates[0].length || !plates[1].length) return null;
    var middle = curve.GetPointAt(curve.GetLength() / 2), apart = distanceTo(plates[0], middle) + distanceTo(plates[1], middle);
    if (isButt) apart = Math.sqrt(Math.max(0, apart * apart - Math.pow(stepBetween(plates.map(first)), 2)));
    // Butted plates are flush above. Of others, the joint runs along the side that is: along all walls of a tube.
    var above = plates.map(function (faces, i) {
        if (isButt || (isTee && !i)) return faces;
        return sidesBeside(curve, faces, i, apart);
    });
    var below = above.map(function (faces, i) {
        return isTee && !i ? faces : once(gather(faces, function (face) { return behind(face, curve); }));
    });
    var joint = {
        isButt: isButt, isTee: isTee, apart: apart, middle: middle, opening: values.GetRootopening(),
        edges: (isTee ? ["First"] : ["First", "Second"]).map(function (side) { return edgeOf(exit, side); }),
        leans: Math.abs(exit.GetAngleBetween() - (isButt ? 0 : 90)), // as seen at the joint, also where plates are rolled
        sides: isTee && exit.GetIsLongPoint() ? [below, above] : [above, below], // upper bevels are where a plate leans to
        measured: above
    };
    values.Destroy();
    return joint;
}

// How far the plates lie apart at the root of the upper and of the lower bevel, and the least opening that a weld is given.
function openingsOf(joint, isBevelled) {
    var hair = 0.003 / millimetresIn(part); // without any the weld follows the gap
    // Of plates that lie farther apart than that the bevel of a T-joint has lengthened the standing one.
    var isLengthened = joint.isTee && joint.apart > joint.opening + 1e-5 && isBevelled;
    var opening = Math.max(joint.opening, isLengthened ? hair : joint.apart), edge = joint.edges[0];
    var isSquare = joint.leans < 0.01 && joint.measured[0].every(isFlat); // all along, as beside a pipe it is not
    if (!joint.isTee || isSquare) return {Upper: opening, Lower: opening, least: 0, deeper: 0, slope: 0};
    // A plate that leans farther than its upper bevel is set back until that clears the floor, which falls away below it.
    var slope = tangent(joint.leans), back = Math.max(0, slope - tangent(edge.Upper.angle)) * edge.Upper.thickness;
    opening += back;
    if (opening >= hair) return {Upper: opening, Lower: opening + slope * edge.Middle.thickness, least: 0, deeper: 0, slope: slope};
    // Of plates that touch the lower bevel goes on down to the floor. The roots lie on that, too.
    return {Upper: 0, Lower: 0, least: hair, slope: slope, deeper: edge.Middle.thickness * slope / (slope + tangent(edge.Lower.angle))};
}

// Why a chamfer does not take the thicker plate down to the other one. Butted plates may share their middle plane.
function misfitOf(joint, position, faces) {
    var chamfers = joint.edges.map(function (edge) { return edge[position + "Chamfer"]; }), step = stepBetween(faces.map(first));
    if (chamfers[0].angle && chamfers[1].angle) return "both plates are chamfered";
    var wrong = Math.abs(chamfers[1].thickness - chamfers[0].thickness - step);
    return !step || wrong < 0.005 * Math.abs(step) ? "" : "the lands lie " + round(wrong) + " out of line";
}
// The bevel was measured from the other side of the standing plate, which may be thicker at its foot than above.
function followDraft(weld, joint, land) {
    var faces = [weld.faces[1][0], joint.measured[1][0]], floor = joint.measured[0][0].GetMiddle().Normal;
    if (!faces.every(isFlat)) return;
    var side = faces[0].GetMiddle(), other = faces[1].GetMiddle(), draft = Math.acos(Math.min(1, -dot(side.Normal, other.Normal)));
    if (draft < 1e-4) return;
    if (dot(side.Normal, floor) + dot(other.Normal, floor) < 0) draft = -draft;
    weld.angle -= draft * 180 / Math.PI;
    weld.depths = [dot(side.Normal, way(joint.middle, side.Point)) - (weld.opening || 0) * Math.sin(draft) - land * Math.cos(draft)];
}
// What fills a joint from one side, with the reason when no groove weld does; null where it has no bevel.
function weldFrom(joint, position, openings, fillsLand) {
    var faces = joint.sides[position === "Upper" ? 0 : 1], opening = openings[position];
    var edges = joint.edges.filter(function (edge) { return edge[position].angle; }), isV = edges.length === 2, own = edges[0];
    if (!own) return null;
    if (faces.some(isEmpty)) return {odd: "a plate has no even thickness there"};
    var weld = {
        faces: isV || joint.isTee || own === joint.edges[1] ? faces : [faces[1], faces[0]], // the square plate comes first
        type: isV ? Types.VGroove : Types.BevelGroove, angle: own[position].angle * edges.length,
        depths: edges.map(function (edge) { return round(edge[position].thickness + (position === "Lower" ? openings.deeper : 0)); }),
        opening: Math.max(opening, openings.least) > 1e-5 ? round(Math.max(opening, openings.least)) : undefined,
        land: fillsLand && opening > 1e-5 ? round(own.land) : 0,
        chamfer: Math.max.apply(null, joint.edges.map(function (edge) { return edge[position + "Chamfer"].angle; }))
    };
    if (isV && edges[0][position].angle !== edges[1][position].angle) weld.odd = "the plates have bevels of different angles";
    else if (isV && Math.abs(edges[0].land - edges[1].land) > 1e-5) weld.odd = "the plates have lands of different heights";
    else if (isV && weld.chamfer && weld.depths[0] !== weld.depths[1]) weld.odd = "the bevels beside a chamfer differ in depth";
    else if (weld.chamfer && joint.isButt) weld.odd = misfitOf(joint, position, faces);
    else if (weld.chamfer) weld.odd = "the standing plate is chamfered";
    if (!joint.isTee) return weld;
    if (faces !== joint.measured) followDraft(weld, joint, own.land);
    var top = opening + weld.depths[0] * (tangent(weld.angle) + openings.slope * (position === "Upper" ? -1 : 1));
    if (top < joint.apart - 1e-5)
        weld.odd = "it ends " + round(top) + " above the floor, and the plate begins only at " + round(joint.apart);
    return weld;
}
// The welds that fill what the plates of a joint leave open: none where they only touch. Odd ones no groove weld fills.
function bevelOf(curve) {
    var joint = lookAt(curve);
    if (!joint) return null;
    var openings = openingsOf(joint, QVOpen.Weld.Bevels.WasBevelled(curve)), above = joint.sides[0];
    var upper = weldFrom(joint, "Upper", openings, true), lower = weldFrom(joint, "Lower", openings, !upper);
    var welds = [upper, lower].filter(Boolean), isOpen = openings.Upper > 1e-5;
    if (!welds.length && isOpen && joint.edges[0].land && !above.some(isEmpty))
        welds = [{faces: above, type: joint.isTee ? Types.BevelGroove : Types.SquareButt, angle: 0, opening: round(openings.Upper), land: 0,
                  depths: joint.edges.map(function (edge) { return round(edge.land); }),
                  odd: joint.isTee && joint.leans > 1 ? "a plate leans and has no bevel" : ""}];
    var isCorner = !joint.isButt && !joint.isTee, odd = welds.map(function (weld) { return weld.odd; }).filter(Boolean)[0];
    if (joint.edges.some(function (edge) { return edge.Middle.angle; })) odd = "a land is not square";
    if (!joint.isTee && joint.leans > 1) odd = "the plates do not lie in one plane";
    var instead = "bevel.js bevels it anew, or weld it from face to face", hasSides = isCorner && !above.some(isEmpty);
    if (hasSides && isOpen) {
        odd = "a corner has no root opening";
        instead = "bevel.js bevels it anew, with a GAP of 0";
    }
    if (hasSides && doFold(above)) {
        odd = "the plates fold at this corner";
        instead = insteadOfBevels(joint.edges[0].land + joint.edges[0].Upper.thickness);
    }
    return {name: nameOf(curve), sides: joint.sides, welds: welds, odd: odd, instead: instead};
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
