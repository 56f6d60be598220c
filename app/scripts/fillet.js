// Welds plates with fillets:
//
//     build/seam run app/scripts/fillet.js PART.prt FACE1 FACE2 [FACE1 FACE2...] LEG [X,Y,Z] -o PART.prt
//     build/seam run app/scripts/fillet.js PART.prt LEG [laps] -o PART.prt
//
// The faces are those that "seam show PART.prt" lists; several of one plate are joined with "+": O3/F.3+O3/F.4. Where they
// meet in several places, each gets a weld; with X,Y,Z only the nearest does. Without faces every plate is welded to what it
// stands on: an upright one on both sides, a pad, bar, tube or profile all round. What has its weld already gets no other.
// With "laps", plates that lap over others are welded, too. Whatever is left open is named, with the reason.
QVOpen.include("shared/library.js");
var picked = args.length < 3 ? 0 : countPicked(args, 1), sizes = args.slice(picked), withLaps = !picked && sizes[1] === "laps";
if (!sizes.length || /\/F\./.test(sizes[0]) || (!picked && sizes.length > (withLaps ? 2 : 1)))
    throw "fillet.js needs a face of each plate and the leg length, such as O2/F.6 O3/F.4 5, or the leg length alone";
var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part), unit = " " + unitOf(part);
var leg = QVOpen.length(sizes[0], "the leg length"), points = picked ? QVOpen.points(sizes.slice(1)) : [];
var fit = 0.5 / millimetresIn(part) + leg / 10; // a usual gap between plates

// ---- one weld, and what else its faces have room for --------------------------------------------------------------

var Fillet = QVOpen.Weld.FilletBuilder, Types = Fillet.EnumWeldingType, Joint = QVOpen.Weld.WeldJointBuilder.WeldTypes;
var Faults = {areApart: 3630146, doNotMeet: 3630005, isWelded: 3630287, plateInWeld: 3630278}, made = [], refused = {}; // by the reason
function refuse(where, reason) { refused[reason] = (refused[reason] || []).concat(has(refused[reason] || [], where) ? [] : where); }
// Between faces of two plates: {where, faces, type, gapes}. Gives the other places.
function weldOnce(joint, place) {
    var fillet = manager.CreateFilletBuilder(null);
    try {
        pick(fillet.GetFaceset1(), joint.faces[0]);
        pick(fillet.GetFaceset2(), joint.faces[1]);
        fillet.GetFirstleg().SetFormula(leg);
        fillet.GetSecondleg().SetFormula(leg);
        fillet.SetFillettype(joint.type);
        fillet.SetOnlywhereopen(true); // and not where others lie
        if (place) fillet.PickPlace(place);
        if (joint.gapes) fillet.SetExtendedges(Fillet.EnumExtendEdges.Automatic); // to meet each other
        fillet.Commit();
        var weld = fillet.GetCommittedObjects().slice(-2)[0]; // the set comes last
        print("welded " + weld.GetName() + "  " + round(weld.GetBodies()[0].GetVolume()) + unit + "3  " +
              round(weld.GetUserAttribute("Segment Length")) + unit + " long");
        made.push(weld);
        return fillet.AskOtherPlaces();
    } finally {
        fillet.Destroy();
    }
}
function weldAll(joint, place) { // one that cannot be made keeps no other from it
    try {
        if (weldOnce(joint, place).length && !place) weldAll(joint); // the next stretch that is open
    } catch (e) {
        if (!e.code) throw e;
        if (e.code === Faults.isWelded || e.code === Faults.plateInWeld && joint.isJoined) return; // as by a groove along that side
        if (!joint.reason || e.code !== Faults.doNotMeet) joint.reason = e.message;
        if (joint.isLast || !(joint.gapes || e.code === Faults.doNotMeet)) return refuse(joint.where, joint.reason);
        joint.isLast = true; // plates that are extended may have no room where they have some as they are
        joint.gapes = !joint.gapes;
        weldAll(joint, place);
    }
}
// How the module sees two plates: {type, tops}, with the faces between which plates in line are grooved.
function jointBetween(body, other) {
    var joints = manager.CreateJointBuilder(null);
    joints.GetShipcomponent().Set([body, other]);
    joints.SetMaximumfacegap(fit);
    try {
        joints.ShowJoints();
        var found = joints.GetNewlyCreatedJoints().newitembuilder.map(function (joint) {
            return {type: joint.GetWeldtype(), tops: [joint.GetPrimaryface().GetObjects(), joint.GetSecondaryface().GetObjects()]};
        });
    } catch (e) {
        if (e.code !== Faults.areApart) throw e;
        found = [];
    } finally {
        joints.Destroy();
    }
    return found.filter(function (joint) { return joint.type === Joint.Groove; })[0] || found[0] || {};
}

// ---- what stands on what ------------------------------------------------------------------------------------------

function facesOf(plate) {
    return plate.faces = plate.faces || plate.body.GetFaces().map(function (face) {
        var edges = face.GetEdges();
        return {face: face, box: face.GetBox(), edges: edges, borders: edges.map(id), holes: face.GetHoleEdges().map(id),
                isFlat: face.GetKind() === QVOpen.Face.Kind.Plane, middle: face.GetMiddle().Point, normal: face.GetMiddle().Normal};
    });
}
function isBore(side, faces) { // of a tube: it goes on from the hole in an end, and looks at the middle of that
    return faces.some(function (end) {
        return end !== side && share(side.borders, end.holes) && dot(way(side.middle, end.face.GetCentroid()), side.normal) > fit / 10;
    });
}
function share(borders, others) { return borders.some(function (edge) { return has(others, edge); }); }
function hangTogether(a, b) { return share(a.borders, b.borders); }
function lengthOf(parts) { return sum(parts, function (part) { return part.length; }); }
function pointsRound(edges) { // in places that stand for as much of their length each: {at, length}
    return gather(edges, function (edge) {
        var length = edge.GetLength(), steps = Math.max(5, Math.min(40, Math.ceil(length / leg / 4))), points = [];
        for (var i = 0; i < steps; ++i) points.push({at: edge.GetPointAt((i + 0.5) / steps * length), length: length / steps});
        return points;
    });
}
// Those on which a face rests with its border; none: it doesn't. The foot of an upright plate may go on over others.
function facesBelow(plate, face, ground, isLap) {
    var below = ground.filter(function (g) {
        return gapBetween(g.box, face.box) < fit && g.isFlat === face.isFlat &&
               (g.isFlat ? dot(g.normal, face.normal) < -0.9 : g.face.GetDistance(face.middle) < fit);
    });
    if (!below.length) return [];
    var points = pointsRound(face.edges), area = face.face.GetArea(), round = lengthOf(points), on = points.filter(function (p) {
        var gap = Math.min.apply(null, below.map(function (g) { return g.face.GetDistance(p.at); }));
        if (gap > fit / 50 && gap < leg) face.gapes = true;
        return gap < fit;
    });
    face.isUpright = plate.body.GetVolume() > 4 * area * area / round;
    face.covered = lengthOf(on) / round;
    return face.covered > (isLap ? 0.01 : face.isUpright ? 0.05 : 0.6) ? below : [];
}
// The narrow ends of an upright plate, which stay free. A bar, tube, profile or pad has none. Its foot may consist of faces.
function endsOver(feet) {
    var inner = gather(feet, function (foot) { return foot.borders; }).filter(function (edge, i, all) { return all.indexOf(edge) !== i; });
    var edges = gather(feet, function (foot) { return foot.edges; }).filter(function (edge) { return !has(inner, id(edge)); });
    var points = pointsRound(edges), round = lengthOf(points), area = sum(feet, function (foot) { return foot.face.GetArea(); });
    var along = {X: 0, Y: 0, Z: 0}, length = 0;
    points.forEach(function (p, i) {
        for (var q; q = points[++i];) {
            if (distance(p.at, q.at) <= length) continue;
            along = way(p.at, q.at);
            length = distance(p.at, q.at);
        }
    });
    var isStrip = round / 2 - 2 * area / round < 1.1 * length && round * round > 18.0002 * area;
    if (!isStrip || !feet.some(function (foot) { return foot.isUpright; })) return function () { return false; };
    var across = edges.filter(function (edge) {
        return Math.abs(dot(along, way(edge.GetStartPoint(), edge.GetEndPoint()))) < 0.7 * length * edge.GetLength();
    }).map(id);
    return function (side) { return share(side.borders, across) || Math.abs(dot(along, side.normal)) > 0.7 * length; };
}
// Where a plate stands on another one, or laps over it with a part of a side; null: it does neither.
function jointsOf(plate, other, isLap) {
    function isNear(box) { return function (face) { return gapBetween(face.box, box) < 2 * leg; }; }
    var own = facesOf(plate).filter(isNear(other.box)), ground = facesOf(other).filter(isNear(plate.box)), below = [];
    var feet = own.filter(function (face) {
        var faces = facesBelow(plate, face, ground, isLap);
        below = below.concat(faces);
        return faces.length;
    });
    if (!feet.length) return null;
    var ends = grouped(feet, hangTogether).map(endsOver), sides = own.filter(function (side) {
        return !has(feet, side) && !isBore(side, facesOf(plate)) && !ends.some(function (isEnd) { return isEnd(side); });
    });
    function groupsWith(faces, isMeant) { // those that hang together
        return grouped(faces, hangTogether).filter(function (group) { return group.some(isMeant); }).map(function (group) {
            return group.map(function (side) { return side.face; });
        });
    }
    var grounds = groupsWith(ground.filter(function (face) { // not the narrow sides that fall away from it
        return has(below, face) || !face.isFlat || below.some(function (g) { return dot(g.normal, way(g.middle, face.middle)) > -fit / 10; });
    }), function (face) { return has(below, face); });
    var isUpright = feet.some(function (foot) { return foot.isUpright; });
    var joints = gather(groupsWith(sides, function (side) { return feet.some(function (foot) { return hangTogether(side, foot); }); }), function (side) {
        return grounds.map(function (ground) {
            return {where: plate.name + " on " + other.name, faces: [side, ground], gapes: feet.some(function (foot) { return foot.gapes; }),
                    type: isLap || !isUpright ? Types.Lap : Types.T};
        });
    });
    joints.covered = Math.max.apply(null, feet.map(function (foot) { return foot.covered; }));
    joints.isUpright = isUpright;
    joints.plates = [plate, other];
    return joints;
}
function jointsBetween(plate, other) { // of two that may stand on each other, the one stands whose foot is covered most
    var joints = jointsOf(plate, other), turned = joints && joints.covered > 0.9 ? null : jointsOf(other, plate);
    return turned && !(joints && joints.covered >= turned.covered) ? turned : joints;
}
var laps = [], grooves = [];
function weldPlates(plate, other) { // where they meet
    var names = plate.name + " and " + other.name, joints = jointsBetween(plate, other);
    var seen = joints && !areButted(plate, other) ? {} : jointBetween(plate.body, other.body);
    if (joints || seen.type === Joint.Groove) plate.isMet = other.isMet = true;
    if (joints && areButted(plate, other) && areJoined(plate, other)) return; // by a groove, which has cut the ends away
    if (seen.type === Joint.Groove) return areJoined(plate, other) || grooves.push({where: names, tops: seen.tops});
    if (!joints) {
        joints = (jointsOf(plate, other, true) || []).concat(jointsOf(other, plate, true) || []);
        if (joints.length) plate.isMet = other.isMet = true;
        if (joints.length && !withLaps) return areJoined(plate, other) || laps.push(names);
        var contact = joints.length || areJoined(plate, other) ? null : plate.body.GetContact(other.body);
        if (contact && contact.Gap >= fit / 100) return;
        if (contact)
            refuse(names, plate.body.GetCommonVolume(other.body) > Math.pow(fit / 10, 3) ? "they run into each other; cut or move one of them"
                          : contact.IsAlongLine ? "they touch along a line; " + QVOpen.command("groove.js", flaredGroove(contact))
                                                : "they touch in a line or a point only");
    }
    plate.isMet = other.isMet = true;
    var beyond = !joints.isUpright && joints.covered < 0.97 && jointsOf(joints.plates[1], joints.plates[0], true);
    if (beyond && withLaps) joints = joints.concat(beyond); // as of a pad that goes on beyond a border of the other
    else if (beyond && beyond.length && !areJoined(plate, other)) laps.push(names);
    var welds = weldsBetween(plate, other), grooved = gather(welds, function (weld) {
        return /GROOVE/.test(weld.GetFeatureType()) ? gather(weld.GetBodies(), function (body) { return body.GetFaces(); }) : [];
    }).map(function (face) { return face.GetMiddle().Point; });
    joints.forEach(function (joint) {
        joint.isJoined = welds.length > 0;
        var isGrooved = grooved.some(function (p) { return joint.faces[0].some(function (face) { return face.GetDistance(p) < fit / 100; }); });
        if (!isGrooved) weldAll(joint);
    });
}
function nameLoose(plate, plates) { // that hangs close to another, as a lug below a pipe that has become thinner
    var nearest = plates.filter(function (other) { return other !== plate && gapBetween(plate.box, other.box) < nearby(part); }).map(function (other) {
        return {name: other.name, gap: plate.body.GetContact(other.body).Gap};
    }).sort(function (a, b) { return a.gap - b.gap; })[0];
    if (nearest && nearest.gap < nearby(part))
        refuse(plate.name, "it is " + +nearest.gap.toPrecision(2) + unit + " away from " + nearest.name + "; between faces that are named, a fillet bridges gaps up to its leg");
}
function areButted(plate, other) { // perhaps: an end of each looks at one of the other
    function ends(plate, other) {
        var widest = Math.max.apply(null, facesOf(plate).map(function (face) { return face.area = face.area || face.face.GetArea(); }));
        return facesOf(plate).filter(function (face) { return face.area < widest / 1.5 && gapBetween(face.box, other.box) < fit; });
    }
    return ends(plate, other).some(function (a) {
        return ends(other, plate).some(function (b) { return dot(a.normal, b.normal) < -0.99 && gapBetween(a.box, b.box) < fit; });
    });
}

// ---- the command --------------------------------------------------------------------------------------------------

function plateOf(faces) { return {name: namesOf(faces), body: faces[0].GetBody(), box: faces[0].GetBody().GetBox()}; }
function typeBetween(a, b) {
    if (jointBetween(a.body, b.body).type === Joint.Corner) return Types.Corner;
    return ((jointsBetween(a, b) || jointsOf(a, b, true) || [])[0] || {type: Types.T}).type;
}
update(); // a file of theirs may have changed
var plates = platesOf(part);
for (var i = 0; i < picked; i += 2) {
    var faces = [found(args[i]), found(args[i + 1])], type = typeBetween(plateOf(faces[0]), plateOf(faces[1]));
    weldAll({where: args[i] + " " + args[i + 1], faces: faces, type: type}, points[0]);
}
if (!picked) plates.forEach(function (plate, i) {
    plates.slice(i + 1).forEach(function (other) { if (gapBetween(plate.box, other.box) < fit) weldPlates(plate, other); });
});
if (!picked) plates.forEach(function (plate) { if (!plate.isMet) nameLoose(plate, plates); });
if (picked && !made.length) throw Object.keys(refused).join("; ") || "these faces are welded already";

var closed = QVOpen.PlateCollection(part).GetClosedIn(gather(made, function (weld) { return weld.GetBodies(); }), plates.map(function (plate) { return plate.body; }));
if (closed.length) print("no torch gets to " + QVOpen.ranges(closed.map(function (body) { return body.GetUserAttribute("ID"); })) +
                         " once all plates are there: weld them before the last one, or delete them");
if (laps.length) print("laps are not welded: " + laps.join(", ") + "; this does it:\n  " + QVOpen.command("fillet.js", [leg, "laps"]));
grooves.forEach(function (joint) {
    var thinner = Math.min.apply(null, joint.tops.map(function (faces) { return thicknessAt(faces[0]); }));
    print(joint.where + " lie in line, and take a groove weld:\n  " + QVOpen.command("groove.js", joint.tops.map(namesOf).concat("v", round(thinner), 60)));
});
for (var reason in refused) print("not welded: " + refused[reason].join(", ") + ": " + reason);
if (!made.length && !Object.keys(refused).length) print("no new welds: there are no T-joints, or all have theirs");
