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
    joints.SetMaximumfacegap(0.5 / millimetresIn(part) + leg / 10); // a usual gap between plates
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

// ---- how plates meet ----------------------------------------------------------------------------------------------

function pairsAmongPlates(bodies) { return QVOpen.Weld.PlatePairs.Find(bodies, leg); }
var laps = [], grooves = [], met = [];
function weldPair(pair) {
    var names = [pair.Plate, pair.Other].map(id), together = names.join(" and ");
    if (pair.EndsMeet && pair.IsJoined) return met.push(names); // by a groove, which has cut the ends away
    var seen = pair.EndsMeet ? jointBetween(pair.Plate, pair.Other) : {}, isInLine = seen.type === Joint.Groove;
    var contact = isInLine || pair.Rests || pair.IsJoined ? null : pair.Plate.GetContact(pair.Other);
    if (contact && contact.Gap > leg / 100) return;
    met.push(names);
    if (isInLine) return grooves.push({where: together, tops: seen.tops});
    if (contact)
        refuse(together, pair.Plate.GetCommonVolume(pair.Other) > Math.pow(leg / 50, 3) ? "they run into each other; cut or move one of them"
                       : contact.IsAlongLine ? "they touch along a line; " + QVOpen.command("groove.js", flaredGroove(contact))
                                             : "they touch in a line or a point only");
    if (pair.Laps.length && !withLaps && !pair.IsJoined) laps.push(together);
    pair.Corners.concat(withLaps ? pair.Laps : []).forEach(function (corner) {
        weldAll({where: names.join(" on "), faces: [corner.Side, corner.Ground], gapes: corner.Gapes, type: pair.Type, isJoined: pair.IsJoined});
    });
}
function nameLoose(plate, plates) { // that hangs close to another, as a lug below a pipe that has become thinner
    var nearest = plates.filter(function (other) { return other !== plate && gapBetween(plate.box, other.box) < nearby(part); }).map(function (other) {
        return {name: other.name, gap: plate.body.GetContact(other.body).Gap};
    }).sort(function (a, b) { return a.gap - b.gap; })[0];
    if (nearest && nearest.gap < nearby(part))
        refuse(plate.name, "it is " + +nearest.gap.toPrecision(2) + unit + " away from " + nearest.name + "; between faces that are named, a fillet bridges gaps up to its leg");
}

// ---- the command --------------------------------------------------------------------------------------------------

function typeBetween(a, b) {
    return jointBetween(a, b).type === Joint.Corner ? Types.Corner : (pairsAmongPlates([a, b])[0] || {Type: Types.T}).Type;
}
update(); // a file of theirs may have changed
var plates = platesOf(part);
for (var i = 0; i < picked; i += 2) {
    var faces = [found(args[i]), found(args[i + 1])], type = typeBetween(faces[0][0].GetBody(), faces[1][0].GetBody());
    weldAll({where: args[i] + " " + args[i + 1], faces: faces, type: type}, points[0]);
}
if (!picked) pairsAmongPlates(plates.map(function (plate) { return plate.body; })).forEach(weldPair);
met = gather(met, function (names) { return names; });
if (!picked) plates.forEach(function (plate) { if (!has(met, plate.name)) nameLoose(plate, plates); });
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
