// Welds plates with fillets:
//
//     build/seam run app/scripts/fillet.js PART.prt FACE1 FACE2 [FACE1 FACE2...] LEG [X,Y,Z] -o PART.prt
//     build/seam run app/scripts/fillet.js PART.prt LEG [laps] -o PART.prt
//
// The faces are those that "seam show PART.prt" lists; several of one plate are joined with "+": O3/F.3+O3/F.4. Where they
// meet in several places, each gets a weld; with X,Y,Z only the nearest does. Without faces every plate is welded to what it
// stands on: an upright one on both sides, a pad, bar, tube or profile all round. What has its weld already gets no other.
// With "laps", plates that lap over others are welded, too. Whatever is left open is named, with the reason; --check 2 tells the
// rule by which each corner was judged, and the lengths that it compared.
// Screws and nuts are no plates. Mark them as standard parts, those of an assembly in their own files, and they are left out:
//
//     build/seam run app/scripts/attribute.js PART.prt O11-O70 SAW_TYPE_ALIAS StandardPart -o PART.prt
QVOpen.include("shared/library.js");
var isForWelds = areForWelds(args), picked = isForWelds || args.length < 3 ? 0 : countPicked(args, 1);
var sizes = args.slice(isForWelds ? -1 : picked), withLaps = !picked && sizes[1] === "laps";
if (!sizes.length || /\/F\./.test(sizes[0]) || (!picked && sizes.length > (withLaps ? 2 : 1)))
    throw "fillet.js needs a face of each plate and the leg length, such as O2/F.6 O3/F.4 5, or the leg length alone";
var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part), unit = " " + unitOf(part);
var leg = QVOpen.length(sizes[0], "the leg length"), points = picked ? QVOpen.points(sizes.slice(1)) : [];

// ---- one weld, and what else its faces have room for --------------------------------------------------------------

var Fillet = QVOpen.Weld.FilletBuilder, Types = Fillet.EnumWeldingType;
var made = [], refusals = [], refused = {}, told = {}; // refused: by the reason
function refuse(where, reason) {
    refused[reason] = (refused[reason] || []).concat(has(refused[reason] || [], where) ? [] : where);
    told[where] = true;
}
function withLeg(fillet) {
    fillet.SetThroatthicktoggle(false);
    fillet.GetFirstleg().SetFormula(leg);
    fillet.GetSecondleg().SetFormula(leg);
    return fillet;
}
function builderFor(joint) { // between faces of two plates: {where, faces, type}
    var fillet = manager.CreateFilletBuilder(null);
    pick(fillet.GetFaceset1(), joint.faces[0]);
    pick(fillet.GetFaceset2(), joint.faces[1]);
    withLeg(fillet);
    fillet.SetFillettype(joint.type);
    fillet.SetExtendedges(Fillet.EnumExtendEdges.Automatic); // plates that lie a little apart are to meet
    fillet.SetOnlywhereopen(true); // and not where others lie
    return fillet;
}
function allOf(faces) { return gather(faces, function (side) { return side.map(id); }).sort().join(); } // in any order
function weldAll(joint, place) { // one that cannot be made keeps no other from it
    var fillet = builderFor(joint);
    if (place) fillet.PickPlace(place);
    var refusal = {};
    try {
        fillet.CommitWhereOpen();
    } catch (e) {
        refusal = fillet.AskMeaning(e.code || 0, String(e.message || e));
    }
    var weld = fillet.GetCommittedObjects().slice(-2)[0]; // the set comes last
    var isOpen = weld && !place && fillet.AskOtherPlaces().length;
    fillet.Destroy();
    if (weld) {
        print("welded " + weld.GetName() + "  " + round(weld.GetBodies()[0].GetVolume()) + unit + "3  " +
              round(weld.GetUserAttribute("Segment Length")) + unit + " long");
        made.push(weld);
        welded[joint.where] = true;
    }
    if (isOpen) return weldAll(joint); // the next stretch
    if (!refusal.Reason) return;
    if (joint.middle && !place) return weldAll(joint, joint.middle); // one of its lines may have room
    isRefused[allOf(joint.faces)] = refusal;
    if ((joint.longSides || []).length > 1 && !refusal.IsForRoom) // as where one of them ends in a narrow slot
        return joint.longSides.forEach(function (side) {
            weldAll({where: joint.where, faces: [side, joint.faces[1]], type: joint.type, isOneOfSeveral: true});
        });
    if (joint.isOneOfSeveral && !refusal.IsForRoom) return; // it is named with the corners that stay open
    var one = {joint: joint, place: place, reason: refusal.Reason, lacksLegs: refusal.LacksLegs};
    if (refusal.IsForRoom && !picked) withoutRoom[joint.where] = one; // its corner is named with the leg that fits there
    else refusals.push(one);
}
function nameRefusals() { // at the end of a row, as the legs that fit take long to find
    var narrow = refusals.filter(function (refusal) { return refusal.lacksLegs; });
    var reasons = askAt(narrow, Pairs.AskRefusals);
    narrow.forEach(function (refusal, i) { refusal.reason = reasons[i] || refusal.reason; });
    refusals.forEach(function (refusal) { refuse(refusal.joint.where, refusal.reason); });
}
function askAt(places, ask) { // of all at once: {joint, place}
    var fillets = places.map(function (at) {
        var fillet = builderFor(at.joint);
        if (at.place) fillet.PickPlace(at.place);
        return fillet;
    });
    var answers = fillets.length ? ask(fillets) : [];
    fillets.forEach(function (fillet) { fillet.Destroy(); });
    return answers;
}

// ---- what the module says of all plates ---------------------------------------------------------------------------

var Pairs = QVOpen.Weld.PlatePairs, Meeting = Pairs.Meeting, Due = Pairs.Due;
var withoutRoom = {}; // by the pair: a corner without room for the leg
var isRefused = {}, welded = {}, holes = [], laps = [], inLine = [], bevelled = [], mitred = [], alongLine = [], flares = [];
var corners = []; // that no weld goes round
var smaller = []; // fillets that fill a corner
var open = {}; // by the reason: corners of pairs, {Plates, Corners}
function namesIn(pair) { return [pair.Plate, pair.Other].map(id); }
function together(pair) { return once([pair.Plate, pair.Other]).map(id).sort(function (a, b) { return order[a] - order[b]; }).join(" and "); }
function dueIn(pair, due) { return pair.Corners.filter(function (corner) { return corner.Due === due; }); }
function weldPair(pair, atPlaces) {
    var where = namesIn(pair).join(" on "), isOneOfSeveral = atPlaces || pair.IsJoined || pair.Corners.length > 1;
    pair.Corners = pair.Corners.filter(function (corner) { // what a weld fills needs no further look
        if (corner.Due !== Due.Fillet && (corner.Due !== Due.Lap || !withLaps)) return true;
        var faces = [corner.Side, corner.Ground], before = made.length;
        var sides = corner.LongSides.map(function (side, i) { return once([side, corner.Toes[i]]); }); // or the rounding beyond it
        if (!atPlaces || !isRefused[allOf(faces)])
            weldAll({where: where, faces: faces, type: pair.Type, middle: corner.Place.Point, longSides: sides, isOneOfSeveral: isOneOfSeveral},
                    atPlaces && corner.Place.Point);
        return made.length === before || Pairs.IsMissed(made.slice(before).reduce(function (left, weld) {
            return left - weld.GetUserAttribute("Segment Length");
        }, corner.Place.Length), leg);
    });
}
function weldAmong(pairs, all, atPlaces) { // gives those of them all beside new welds, as they are then
    var before = made.length;
    QVOpen.forEach(pairs, function (pair) { weldPair(pair, atPlaces); });
    return made.length > before ? Pairs.FindOpenBeside(made.slice(before), all, plates, leg) : [];
}
function nameLeft(pair) { // once all is welded that can be
    var both = together(pair), on = namesIn(pair).join(" on "), isOpen = !pair.IsJoined;
    if (pair.Fault) return refuse(both, pair.Fault);
    if (pair.LeavesCorners) corners.push(both);
    // A wall at a right angle is no bevel, and a tube whose end touches a round bar does so at its rim only.
    if (has([Meeting.Bevelled, Meeting.AlongLine], pair.Meeting))
        pair.Grooves = pair.Grooves.filter(function (place) {
            return groovesAt(place, pair.Meeting, leg).length;
        });
    if (has([Meeting.InLine, Meeting.Bevelled], pair.Meeting) && pair.Grooves.length) inLine.push(pair);
    if (pair.Bevels.length) bevelled.push({Plate: pair.Plate, Other: pair.Other, Meeting: Meeting.Resting, Grooves: pair.Bevels});
    if (pair.Meeting === Meeting.Mitred) mitred.push(pair);
    if (pair.Meeting === Meeting.AlongLine && pair.Grooves.length) alongLine.push(pair);
    pair.Flares.forEach(function (place) {
        var flare = flaresAt(place, place.Wall)[0];
        if (flare) flares.push(flare);
        else refuse(both, "along a rounding neither a fillet nor a flared groove has room");
    });
    if (pair.Meeting === Meeting.Apart)
        refuse(both, "they lie " + +pair.Gap.toPrecision(2) + unit + " apart; between faces that are named, a fillet bridges gaps up to its leg");
    if (!noteOpen(pair, both) && withoutRoom[on]) // the weld on its other side hides it
        refuse(on, askAt([withoutRoom[on]], Pairs.AskRefusals)[0] || withoutRoom[on].reason);
    if (dueIn(pair, Due.Hole).length) holes.push(both);
    if (dueIn(pair, Due.Hollow).length) refuse(both, "no torch gets to the corners inside");
    if (pair.Meeting !== Meeting.Apart && isOpen && !told[on] && !welded[on] && !pair.Corners.length && !pair.Grooves.concat(pair.Flares, pair.Bevels).length)
        refuse(both, pair.Meeting === Meeting.Crossing ? "they run into each other; cut or move one of them"
                     : pair.Meeting === Meeting.Bevelled ? "no groove fits between their sides"
                     : has([Meeting.InPoint, Meeting.AlongLine], pair.Meeting) ? "they touch in a line or a point only"
                                                                               : "they touch, and no corner between them has room for a fillet");
}
function missedIn(pair) {
    var on = namesIn(pair).join(" on ");
    if (told[on] && !welded[on] && !pair.IsJoined) return []; // its refusal tells the leg that fits
    var dues = [Due.Land, Due.Line].concat(told[on] ? [] : [Due.Fillet, Due.Lap]);
    return pair.Corners.filter(function (corner) { return has(dues, corner.Due); });
}
function isWaiting(corner) { return corner.Due === Due.Lap && !withLaps && corner.Leg > 0.99 * leg; } // until laps are asked for
function askLegs(pairs) { // up to this one, for all corners that were missed; 0 where no fillet fits
    var places = gather(pairs, function (pair) {
        return missedIn(pair).map(function (corner) {
            return {corner: corner, place: corner.Place.Point, joint: {faces: [corner.Side, corner.Ground], type: pair.Type}};
        });
    });
    askAt(places, Pairs.AskFittingLegs).forEach(function (fitting, i) {
        var corner = places[i].corner, refusal = isRefused[allOf([corner.Side, corner.Ground])];
        corner.Leg = fitting;
        if (refusal && !refusal.IsForRoom && fitting > 0.99 * leg) corner.Reason = refusal.Reason;
    });
}
function noteOpen(pair, both) {
    var all = missedIn(pair), missed = all.filter(function (corner) { return !isWaiting(corner); });
    if (missed.length < all.length) laps.push(both);
    if (pair.IsJoined && !missed.every(function (corner) { return corner.Leg; })) {
        var small = filletsBetween(pair).filter(function (weld) { return legOf(weld) < 0.99 * leg; });
        smaller = smaller.concat(small);
        if (small.length) missed = missed.filter(function (corner) { return corner.Leg; });
    }
    var corners = byKey(missed, whyOpen);
    for (var why in corners) open[why] = (open[why] || []).concat({Plates: both, Corners: corners[why]});
    return all.length;
}
function legOf(weld) { return QVOpen.Weld.Sizes.GetLeg(weld); }
function filletsBetween(pair) {
    return QVOpen.Weld.Inventory.GetWelds(part).filter(function (shown) {
        var joined = legOf(shown.Weld) ? QVOpen.platesOf(shown.Weld, shown.Component).map(id) : [];
        return namesIn(pair).every(function (name) { return has(joined, name); });
    }).map(function (shown) { return originalOf(shown.Weld); }).filter(Boolean);
}
function tooSmall() { // fillets of less than half the leg, as after a slip of the pen
    return QVOpen.Weld.Inventory.GetWelds(part).map(function (shown) { return shown.Component ? null : originalOf(shown.Weld); }).filter(function (weld) {
        return weld && legOf(weld) && 2 * legOf(weld) < leg;
    });
}
function hasTwoLegs(weld) { // of which a single length tells neither
    var second = QVOpen.Weld.Sizes.GetSize(weld, "Second Leg");
    return second > 0 && round(second) !== round(legOf(weld));
}
function withRoom(welds) { // for all of the leg; their names
    welds = welds.filter(function (weld) { return !hasTwoLegs(weld); });
    var fillets = welds.map(function (weld) { return withLeg(manager.CreateFilletBuilder(weld)); });
    var fitting = fillets.length ? Pairs.AskFittingLegs(fillets) : [];
    fillets.forEach(function (fillet) { fillet.Destroy(); });
    return welds.filter(function (weld, i) { return fitting[i] > 0.99 * leg; }).map(function (weld) { return weld.GetName(); });
}
function whyOpen(corner) {
    if (corner.Reason) return corner.Reason;
    if (!corner.Leg) return "no fillet has room";
    return corner.Due === Due.Land ? "they lie behind a groove weld; this fills them:"
         : corner.Due === Due.Line ? "nobody welds there unasked; this does it:" : "only a smaller leg has room; this does it:";
}
function nameCorners(pairs, why) { // with one command for all that take the same leg
    var alike = byKey(gather(pairs, function (pair) { return pair.Corners; }), function (corner) { return corner.Reason ? 0 : corner.Leg; });
    print("corners stay open: " + pairs.map(function (pair) {
        return pair.Plates + " (" + pair.Corners.map(function (corner) {
            var at = corner.Place.Point;
            return +corner.Place.Length.toFixed(isInInches(part) ? 2 : 1) + unit + " at " + [at.X, at.Y, at.Z].map(function (x) { return round(+x.toFixed(2)); }).join(",");
        }).join("; ") + ")";
    }).join(", ") + ": " + why + Object.keys(alike).filter(Number).map(function (size) {
        var faces = byKey(alike[size], function (corner) { return [corner.Side, corner.Ground].map(namesOf).join(" "); });
        return "\n  " + QVOpen.command("fillet.js", Object.keys(faces).join(" ").split(" ").concat(size));
    }).join(""));
}
function weldFaces() {
    for (var i = 0; i < picked; i += 2) {
        var faces = [facesNamed(args[i]), facesNamed(args[i + 1])], bodies = faces.map(function (faces) { return faces[0].GetBody(); });
        weldAll({where: args[i] + " " + args[i + 1], faces: faces, type: Pairs.Find(bodies, leg).concat({Type: Types.T})[0].Type}, points[0]);
    }
    nameRefusals();
    if (!made.length) throw Object.keys(refused).join("; ") || "these faces are welded already";
}
function weldPlates() {
    var pairs = Pairs.Find(plates, leg), left = {};
    for (var now = weldAmong(pairs, pairs, false); now.length; now = weldAmong(now, pairs, true)) // beside its first weld a corner may have room for more
        now.forEach(function (pair) { left[together(pair)] = pair; });
    nameRefusals();
    pairs.forEach(function (pair) {
        var now = left[together(pair)] || pair;
        pair.Corners = now.Corners;
        pair.Flares = now.Flares;
        pair.LeavesCorners = now.LeavesCorners;
    });
    askLegs(pairs);
    QVOpen.forEach(pairs, nameLeft);
    smaller = withRoom(once(smaller.concat(tooSmall())));
    nameScrews(pairs.filter(function (pair) {
        var on = namesIn(pair).join(" on ");
        return pair.IsJoined || welded[on] || told[on];
    }));
}
function tellWhatIsLeft() {
    nameClosedIn(made);
    if (laps.length) print("laps are not welded: " + laps.join(", ") + "; this does it:\n  " + QVOpen.command("fillet.js", [leg, "laps"]));
    if (sheets.length) print("sheets are not welded, only solids: " + sheets.map(id).join(", "));
    if (holes.length) print("holes are not welded: " + holes.join(", ") + "; plug.js fills them, and a bore whose faces are named takes a fillet");
    var alike = bySizes(flares); // before a seam beside one takes the side of its plate away
    for (var sizes in alike) print("along roundings no fillet has room; this welds them:" + commandFor(alike[sizes]));
    for (var why in open) nameCorners(open[why], why); // before a groove takes the end of a plate away
    nameGrooves(inLine, "lie in line, and take a groove weld");
    nameGrooves(bevelled, "have a bevel between them, and take a groove weld there");
    nameGrooves(mitred, "meet at an angle, and take a groove weld round their outside");
    if (corners.length) print("the corners of " + corners.join(", ") + " stay open, where the outlines of both differ: no weld goes round them");
    nameGrooves(alongLine, "touch along a line, and take a groove weld", leg);
    if (smaller.length) print(QVOpen.ranges(smaller) + (smaller.length > 1 ? " are" : " is") + " smaller; this gives them another leg:\n  " + QVOpen.command("fillet.js", smaller.concat(leg)));
    for (var reason in refused) print("not welded: " + refused[reason].join(", ") + ": " + reason);
    if (!made.length && !Object.keys(refused).concat(Object.keys(open), smaller, laps, sheets, inLine, bevelled, mitred, alongLine, holes, flares, corners).length) print("no new welds: there are no T-joints, or all have theirs");
}
function giveLeg(weld, name, leg) {
    var whole = weld.GetUserAttribute("Segment Length"), old = legOf(weld);
    function keepsLength(leg) { // but for what the cut of its ends may take
        var fillet = manager.CreateFilletBuilder(weld);
        fillet.SetThroatthicktoggle(false); // it may have been sized by that
        [fillet.GetFirstleg(), fillet.GetSecondleg()].forEach(function (one) { one.SetFormula(leg); });
        fillet.Commit();
        fillet.Destroy();
        return weld.GetUserAttribute("Segment Length") > whole - 2 * leg;
    }
    if (hasTwoLegs(weld)) throw name + " has two legs, " + round(legOf(weld)) + " and " + round(QVOpen.Weld.Sizes.GetSize(weld, "Second Leg")) + ": one length doesn't say which to change";
    if (!keepsLength(leg)) {
        var left = round(weld.GetUserAttribute("Segment Length")), fits = old;
        for (var step = (leg - old) / 2; step > (leg - old) / 100; step /= 2)
            if (keepsLength(String(fits + step))) fits += step;
        throw name + " keeps its leg of " + round(old) + ": of " + round(whole) + unit + " only " + left + " have room for " + leg +
              (roundedDown(fits) > old ? ", and all for " + roundedDown(fits) : "");
    }
    print("welded " + name + " anew, with a leg of " + leg + " in place of " + round(old));
}
update(); // a file of theirs may have changed
var plates = QVOpen.Weld.Inventory.GetPlates(part), order = {};
plates.forEach(function (plate, i) { order[id(plate)] = i; });
var sheets = picked ? [] : QVOpen.Weld.Inventory.GetSheets(part);
if (isForWelds)
    resize(args, "fillet", "the leg length", giveLeg);
else {
    picked ? weldFaces() : weldPlates();
    tellWhatIsLeft();
}
