// Welds plates with fillets:
//
//     build/seam run app/scripts/fillet.js PART.prt FACE1 FACE2 [FACE1 FACE2...] LEG [X,Y,Z] -o PART.prt
//     build/seam run app/scripts/fillet.js PART.prt LEG [laps] -o PART.prt
//
// The faces are those that "seam show PART.prt" lists; several of one plate are joined with "+": O3/F.3+O3/F.4. Where they
// meet in several places, each gets a weld; with X,Y,Z only the nearest does. Without faces every plate is welded to what it
// stands on: an upright one on both sides, a pad, bar, tube or profile all round. What has its weld already gets no other.
// With "laps", plates that lap over others are welded, too. Whatever is left open is named, with the reason.
// Screws and nuts are no plates. Mark each kind in its own file, and they are left out wherever they are used:
//
//     build/seam run app/scripts/attribute.js SCREW.prt O2 SAW_TYPE_ALIAS StandardPart -o SCREW.prt
QVOpen.include("shared/library.js");
var picked = args.length < 3 ? 0 : countPicked(args, 1), sizes = args.slice(picked), withLaps = !picked && sizes[1] === "laps";
if (!sizes.length || /\/F\./.test(sizes[0]) || (!picked && sizes.length > (withLaps ? 2 : 1)))
    throw "fillet.js needs a face of each plate and the leg length, such as O2/F.6 O3/F.4 5, or the leg length alone";
var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part), unit = " " + unitOf(part);
var leg = QVOpen.length(sizes[0], "the leg length"), points = picked ? QVOpen.points(sizes.slice(1)) : [];

// ---- one weld, and what else its faces have room for --------------------------------------------------------------

var Fillet = QVOpen.Weld.FilletBuilder, Types = Fillet.EnumWeldingType;
var Faults = {doNotMeet: [3630005, 3630026], isWelded: 3630287, plateInWeld: 3630278}, made = [], refused = {}; // by the reason
function refuse(where, reason) { refused[reason] = (refused[reason] || []).concat(has(refused[reason] || [], where) ? [] : where); }
// Between faces of two plates: {where, faces, type}. Gives the other places.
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
        fillet.SetExtendedges(Fillet.EnumExtendEdges.Automatic); // plates that lie a little apart are to meet
        fillet.Commit();
        var weld = fillet.GetCommittedObjects().slice(-2)[0]; // the set comes last
        print("welded " + weld.GetName() + "  " + round(weld.GetBodies()[0].GetVolume()) + unit + "3  " +
              round(weld.GetUserAttribute("Segment Length")) + unit + " long");
        made.push(weld);
        welded[joint.pair] = true;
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
        if (has(Faults.doNotMeet, e.code) && joint.pair) return; // what stays open is named below
        if (e.code === Faults.isWelded || e.code === Faults.plateInWeld && joint.isJoined) return; // as by a groove along that side
        told[joint.pair] = true;
        refuse(joint.where, e.message);
    }
}

// ---- what the module says of all plates ---------------------------------------------------------------------------

function keyOf(pair) { return [pair.Plate, pair.Other].map(id).sort().join(" and "); }
var Meeting = QVOpen.Weld.PlatePairs.Meeting, told = {}, welded = {}, laps = [], inLine = [], beams = [], alongLine = [], flares = {}; // by the shape of their grooves
function weldPair(pair) {
    var names = [pair.Plate, pair.Other].map(id), together = names.join(" and "), isOpen = !pair.IsJoined, key = keyOf(pair);
    if (pair.Fault) return told[key] = true, refuse(together, pair.Fault);
    told[key] = pair.Meeting !== Meeting.Resting || pair.Grooves.length || pair.Lands.length || pair.Laps.length && !withLaps;
    if (has([Meeting.InLine, Meeting.Bevelled], pair.Meeting) && isOpen) pair.Grooves.length ? inLine.push(pair) : beams.push(together);
    if (pair.Meeting === Meeting.AlongLine && pair.Grooves.length) alongLine.push(pair);
    if (pair.Meeting === Meeting.Resting)
        pair.Grooves.forEach(function (flare) {
            var shape = isRound(flare.Ground) ? "flared-v" : "flared-bevel";
            flares[shape] = (flares[shape] || []).concat([flare.Side, flare.Ground].map(namesOf));
        });
    if (pair.Meeting === Meeting.InPoint) refuse(together, "they touch in a line or a point only");
    if (pair.Meeting === Meeting.Crossing) refuse(together, "they run into each other; cut or move one of them");
    if (pair.Meeting === Meeting.Apart)
        refuse(together, "they lie " + +pair.Gap.toPrecision(2) + unit + " apart; between faces that are named, a fillet bridges gaps up to its leg");
    if (pair.Lands.length)
        refuse(names.join(" on "), "behind their groove weld a corner is open; this fills it:\n  " +
               QVOpen.command("fillet.js", gather(pair.Lands, function (corner) { return [corner.Side, corner.Ground].map(namesOf); }).concat(leg)));
    if (pair.Laps.length && !withLaps && isOpen) laps.push(together);
    pair.Corners.concat(withLaps ? pair.Laps : []).forEach(function (corner) {
        weldAll({where: names.join(" on "), faces: [corner.Side, corner.Ground], type: pair.Type, isJoined: pair.IsJoined, pair: key});
    });
}
// ---- what is open after that, whatever the search took for joints --------------------------------------------------

var holes = [];
function bareCorners() { return QVOpen.Weld.PlatePairs.FindBare(plates, leg).filter(function (corner) { return !told[keyOf(corner)]; }); }
function weldBare(corner) {
    var pair = keyOf(corner);
    if (corner.Fault) return told[pair] = true, refuse(pair, corner.Fault);
    if (!corner.IsInHole && !corner.IsAwkward)
        weldAll({where: pair, faces: [corner.Faces.Side, corner.Faces.Ground], type: Types.T, pair: pair}, corner.Place.Point);
}
function nameBare() {
    var bare = byKey(bareCorners(), keyOf);
    for (var pair in bare) {
        told[pair] = true;
        if (bare[pair].some(function (corner) { return corner.IsInHole; })) holes.push(pair);
        var open = bare[pair].filter(function (corner) { return !corner.IsInHole; });
        if (open.length) refuse(pair, "corners stay open: " + open.map(function (corner) {
            var at = corner.Place.Point;
            return round(corner.Place.Length) + unit + " at " + [at.X, at.Y, at.Z].map(function (x) { return round(+x.toFixed(2)); }).join(",");
        }).join("; "));
    }
}
function nameUnjoined(pair) { // whose faces lie flush, or too close before each other
    var key = keyOf(pair);
    if (!pair.IsJoined && !told[key] && !welded[key])
        refuse([pair.Plate, pair.Other].map(id).join(" and "), "they touch, and no corner between them has room for a fillet");
}
update(); // a file of theirs may have changed
var plates = QVOpen.Weld.Inventory.GetPlates(part), sheets = picked ? [] : QVOpen.Weld.Inventory.GetSheets(part);
for (var i = 0; i < picked; i += 2) {
    var faces = [found(args[i]), found(args[i + 1])], bodies = faces.map(function (faces) { return faces[0].GetBody(); });
    weldAll({where: args[i] + " " + args[i + 1], faces: faces, type: QVOpen.Weld.PlatePairs.Find(bodies, leg).concat({Type: Types.T})[0].Type}, points[0]);
}
if (!picked) {
    var pairs = QVOpen.Weld.PlatePairs.Find(plates, leg);
    pairs.forEach(weldPair);
    bareCorners().forEach(weldBare);
    nameBare();
    pairs.forEach(nameUnjoined);
}
if (picked && !made.length) throw Object.keys(refused).join("; ") || "these faces are welded already";

var closed = QVOpen.PlateCollection(part).GetClosedIn(gather(made, function (weld) { return weld.GetBodies(); }), plates);
if (closed.length) print("no torch gets to " + QVOpen.ranges(closed.map(function (body) { return body.GetUserAttribute("ID"); })) +
                         " once all plates are there: weld them before the last one, or delete them");
if (laps.length) print("laps are not welded: " + laps.join(", ") + "; this does it:\n  " + QVOpen.command("fillet.js", [leg, "laps"]));
if (sheets.length) print("sheets are not welded, only solids: " + sheets.map(id).join(", "));
if (holes.length) print("holes are not welded: " + holes.join(", ") + "; plug.js fills them, and a bore whose faces are named takes a fillet");
nameGrooves(inLine, "lie in line, and take a groove weld");
nameGrooves(alongLine, "touch along a line, and take a groove weld");
if (beams.length) print(beams.join(", ") + " lie in line, and take a groove weld in each wall: joints.js finds the joints for groove.js");
for (var shape in flares)
    print("along roundings no fillet has room; this welds them:\n  " + QVOpen.command("groove.js", flares[shape].concat(shape, "DEPTH", 0)));
for (var reason in refused) print("not welded: " + refused[reason].join(", ") + ": " + reason);
if (!made.length && !Object.keys(refused).concat(laps, sheets, inLine, beams, alongLine, holes, Object.keys(flares)).length) print("no new welds: there are no T-joints, or all have theirs");
