// Makes one fillet between faces of two plates, and knows which there are already.
QVOpen.include("../shared/fillets.js");
QVOpen.include("../shared/notes.js");
QVOpen.include("../shared/trial.js");
QVOpen.include("../shared/library.js");
QVOpen.include("sides.js");
var unit = " " + unitOf(part);

// ---- the joint ----------------------------------------------------------------------------------------------------

var JointTypes = QVOpen.Weld.WeldJointBuilder.WeldTypes, joints = null;
function meetingPlates(bodies, gap) { // {type, feet, plate}, searched for once
    if (joints) return joints;
    var builder = manager.CreateJointBuilder(null);
    builder.GetShipcomponent().Set(bodies);
    builder.SetMaximumfacegap(gap);
    try {
        builder.ShowJoints();
        joints = builder.GetNewlyCreatedJoints().newitembuilder.map(function (joint) {
            var type = joint.GetWeldtype(), isButt = type === JointTypes.Groove;
            return {type: type, feet: (isButt ? joint.GetPrimaryface() : joint.GetPlacementface()).GetObjects(),
                    plate: (isButt ? joint.GetSecondaryface() : joint.GetTargetface()).GetObjects()};
        });
    } catch (e) {
        if (e.code !== 3630146) throw e;
        joints = []; // no two of them are that close, or both faces are those of one profile
    } finally {
        builder.Destroy();
    }
    return joints;
}
function forgetJoints() { joints = null; } // before plates that are no part of those
function typeBetween(faces1, faces2, leg) { // of a fillet, which bridges gaps up to its leg
    var Types = QVOpen.Weld.FilletBuilder.EnumWeldingType, picked = faces1.concat(faces2).map(id);
    var bodies = [faces1[0].GetBody(), faces2[0].GetBody()], names = bodies.map(id);
    var types = meetingPlates(bodies, Math.max(fit, Number(leg) || 0)).filter(function (joint) {
        return [joint.feet[0], joint.plate[0]].every(function (face) { return has(names, id(face.GetBody())); }) &&
               joint.feet.concat(joint.plate).some(function (face) { return has(picked, id(face)); });
    }).map(function (joint) { return joint.feet.every(isPad) ? JointTypes.Lap : joint.type; });
    return has(types, JointTypes.Lap) ? Types.Lap : has(types, JointTypes.Corner) ? Types.Corner : Types.T;
}

// ---- making it ----------------------------------------------------------------------------------------------------

// A weld starts from the face that is picked first, and keeps to it: that one has to lie at the point.
function nearestFirst(faces, p) {
    function farOff(face) { // from its box, and from its plane
        var box = face.GetBox(), beside = sum(axes, function (x) { return Math.max(box.Min[x] - p[x], 0, p[x] - box.Max[x]); });
        if (face.GetKind() !== QVOpen.Face.Kind.Plane) return beside;
        var middle = face.GetMiddle();
        return beside + Math.abs(dot(way(middle.Point, p), middle.Normal));
    }
    var ways = faces.map(farOff), nearest = faces[ways.indexOf(Math.min.apply(null, ways))];
    return [nearest].concat(faces.filter(function (face) { return face !== nearest; }));
}
function limit(place, end) { // how much of the path stays free there: a length, or up to a point
    if (end.point) place.SetPoint(end.point());
    else place.GetExpression().SetValue(end.free);
}
// The end of a bar that was not cut to its plate touches with one edge, and gapes below the others.
function leansOn(plate, foot) {
    var slope = -dot(plate.GetMiddle().Normal, foot.GetMiddle().Normal);
    return !isRounding(plate) && slope > Math.cos(10 / 180 * Math.PI) && slope < 1 - 1e-6;
}
function haveLeaningFoot(sides, plate) {
    return sides.length > 1 && plate.length === 1 && gather(sides[0].GetEdges(), function (edge) {
        return beside(edge, sides[0]);
    }).some(function (foot) {
        return leansOn(plate[0], foot) && foot.GetEdges().some(function (edge) { return plate[0].GetDistance(edge.GetStartPoint()) < fit; });
    });
}
function feetOf(sides, plate) { // those that face it
    return once(gather(sides, function (side) {
        return gather(side.GetEdges(), function (edge) { return beside(edge, side); });
    })).filter(function (foot) { return dot(foot.GetMiddle().Normal, plate.GetMiddle().Normal) < -0.9; });
}
// A post that is a little wider than the flat of the rail below, or stands askew on it, hangs over its roundings. Above one that
// is too far away all along a side only a flared groove has room.
function hangOverRoundings(sides, plate) {
    var flats = plate.filter(function (face) { return !isRounding(face); }), roundings = plate.filter(isRounding), names = sides.map(id);
    if (!flats.length || !roundings.length) return false;
    function nearest(faces, p) { return Math.min.apply(null, faces.map(function (face) { return face.GetDistance(p); })); }
    var gaps = gather(feetOf(sides, flats[0]), function (foot) {
        return foot.GetEdges().filter(function (edge) { return has(names, id(beside(edge, foot)[0])); });
    }).map(function (edge) {
        var ways = [0, 1, 2, 3, 4, 5, 6, 7, 8].map(function (i) {
            var p = edge.GetPointAt(i / 8 * edge.GetLength());
            return nearest(flats, p) < fit / 1000 ? 0 : nearest(roundings, p);
        });
        return {least: Math.min.apply(null, ways), most: Math.max.apply(null, ways), isStraight: isStraight({edge: edge, ends: endsOf(edge)})};
    });
    return gaps.some(function (gap) { return gap.most > 0; }) &&
           gaps.every(function (gap) { return gap.least < fit || !gap.isStraight; });
}
// Near a point, where the plates meet in several places; `ends` are what stays free there.
function makeFillet(faces1, faces2, leg, near, ends, isRing) {
    function make(isExtended) {
        return filletBeside(near ? nearestFirst(faces1, near) : faces1, near ? nearestFirst(faces2, near) : faces2, leg, function (fillet) {
            if (near) {
                fillet.SetSeedpoint1(near);
                fillet.SetSeedpoint2(near);
            }
            fillet.SetFillettype(typeBetween(faces1, faces2, leg));
            if (isExtended) fillet.SetExtendedges(QVOpen.Weld.FilletBuilder.EnumExtendEdges.Automatic);
            if (!ends) return;
            // Round a bar it runs from the point before the closing point to the one behind it, wherever that lies.
            fillet.SetDirecttoggle(isRing);
            limit(fillet.GetStartdist(), ends[isRing ? 1 : 0]);
            limit(fillet.GetEnddist(), ends[isRing ? 0 : 1]);
        });
    }
    if (hangOverRoundings(faces1, faces2) || hangOverRoundings(faces2, faces1)) {
        try {
            return make(true);
        } catch (e) {
            if (!e.code) throw e; // it cannot be built: a rounding may be too tight for the leg
        }
    }
    return make(haveLeaningFoot(faces1, faces2) || haveLeaningFoot(faces2, faces1));
}
// Whether there is room for a weld that is not there yet; the part stays as it was.
function canMake(make, look) {
    try {
        return onTrial(function () {
            var weld = make(), body = weld.GetBodies()[0];
            var isNew = !(isFillet(body) && twinOf(body)) && !isBuried(body, QVOpen.platesOf(weld).map(id));
            if (isNew && look) look(body);
            return isNew;
        });
    } catch (e) {
        return false;
    }
}
function isBuried(body, joined) { // in a further plate that lies against the same side
    var box = body.GetBox(), half = body.GetVolume() / 2;
    return plates.some(function (plate) {
        return !has(joined, plate.name) && mostShared(box, plate.box) > half && body.GetCommonVolume(plate.body) > half;
    });
}
function lengthOf(weld) { return weld.GetUserAttribute("Segment Length"); }
function isScrap(weld, leg) { // a short piece of its joint, as between the roundings of two tubes
    return lengthOf(weld) < 2 * leg && says(weld, [Notes.leavesRest]);
}
function report(weld) {
    print("welded " + weld.GetName() + "  " + round(weld.GetBodies()[0].GetVolume()) + unit + "3  " + round(lengthOf(weld)) + unit + " long");
}
function doubtLeg(leg, thicknesses) { // 47 for 4.7
    if (Number(leg) > 3 * Math.min.apply(null, thicknesses))
        print("legs of " + leg + unit + " are far longer than a plate is thick");
}

// ---- what there is already ----------------------------------------------------------------------------------------

function isFillet(body) { return /^Fillet/.test(body.GetUserAttribute("Weld_Type")); }
function placeOf(body) { return {name: body.GetUserAttribute("ID"), at: body.GetCentroid(), box: body.GetBox(), body: body}; }
function joins(place, plate) { return !joinedAt(place) || has(joinedAt(place).split(","), id(plate)); }
var fillets = welds.filter(isFillet).map(placeOf); // with those of this run
function remember(weld) {
    var place = placeOf(weld.GetBodies()[0]);
    place.weld = weld;
    fillets.push(place);
}

// A fillet's section is a triangle: its leg follows from volume and surface, its length from volume and leg.
function shapeOf(body) {
    var volume = body.GetVolume(), leg = (4 + 2 * Math.SQRT2) * volume / body.GetArea(), length = 2 * volume / leg / leg;
    var longest = body.GetEdges().reduce(function (a, b) { return a.GetLength() < b.GetLength() ? b : a; });
    var from = longest.GetStartPoint(), to = longest.GetEndPoint(), size = distance(from, to);
    var isStraight = size > 0.7 * length; // else it goes round a bar, or along a hollow
    return {leg: leg, length: length, along: isStraight ? scaled(way(from, to), 1 / size) : null};
}
function isOn(body, point) {
    return isNear(body.GetBox(), boxOf(point, point)) && body.GetFaces().some(function (face) { return face.GetDistance(point) < fit / 100; });
}
function liesAlong(body, other) { // within it, at the same root and with the same leg
    var edges = body.GetEdges().filter(function (edge) { return edge.GetLength() > 2 * leg; });
    return edges.length > 0 && edges.every(function (edge) { return isOn(other, middleOf(edge)); });
}
function fillsMostOf(other, body) {
    var half = body.GetVolume() / 2;
    if (other.GetVolume() < half || mostShared(other.GetBox(), body.GetBox()) < half) return false;
    // To cut bodies whose faces lie in each other takes seconds.
    return liesAlong(other, body) || liesAlong(body, other) || other.GetCommonVolume(body) > half;
}
// A fillet at the same root, perhaps with another leg, or of another length since something has cut a plate. On the other
// side of a plate the middles of two fillets are further apart than a third of both legs. Those of two plates that stand close
// to each other are not: they differ in what stands there.
function twinOf(body, standing) {
    var at = body.GetCentroid(), shape = shapeOf(body), box = body.GetBox();
    return fillets.filter(function (other) {
        var its = other.shape = other.shape || shapeOf(other.body), reach = Math.pow((shape.leg + its.leg) / 3, 2);
        var apart = way(other.at, at), far = dot(apart, apart);
        if (!shape.along || !its.along)
            return (far < reach && Math.abs(its.length - shape.length) < 0.2 * shape.length) || fillsMostOf(other.body, body);
        var along = dot(apart, shape.along);
        var isBeside = Math.abs(dot(its.along, shape.along)) > 0.99 && far - along * along < reach &&
                       Math.abs(along) < Math.max(shape.length, its.length) / 2;
        return (isBeside || (shape.length < its.length && isNear(other.box, box) && liesAlong(body, other.body))) && (!standing || joins(other, standing));
    })[0];
}

// ---- what it runs through -----------------------------------------------------------------------------------------

var fit = 0.5 / millimetresIn(part) + (Number(leg) || 0) / 10; // a usual gap between plates

function crossedBeside(weld, faces) { // those that it joins
    return platesCrossed(weld, faces.map(function (face) { return face.GetBody(); }));
}
function refuseToCross(others) {
    if (others.length) throw {message: others.map(id).join(", ") + (others.length > 1 ? " stand" : " stands") +
                                       " closer than the weld is wide", isNarrow: true};
}
function nameCrossed(weld, others) {
    if (others.length) print("  it runs through " + others.map(id).join(", ") +
                             ": a script can end it there, by points for the StartDist and EndDist of its FilletBuilder");
    findNeedless(weld, nameFilledTwice([weld]));
}
