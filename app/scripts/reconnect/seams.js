// Fillets and grooves that an exchanged plate has left without their place, such as those in the corners of a tube that is
// narrower now. They go together with the others of the same two plates, as a joint of another form takes other welds.
var endsElsewhere = 3630284; // its ends were set by lengths, and its joint has another length now
var plateAway = 3630235;     // in one part it was exchanged for another one, which nobody puts back
QVOpen.include("../shared/fillets.js");
function isSeam(weld) { return /^(Fillet|GROOVE)/.test(weld.feature.GetUserAttribute("Weld_Type")); }
function isOutOfDate(feature) { // and keeps the shape that it had
    return feature.GetDiagnostics().some(function (note) { return note.Level === 0; });
}
// Which of them "all" would save is tried, and taken back.
function savedByAll(builder) {
    function isLost(weld) { return isSeam(weld) && isOutOfDate(weld.feature); }
    var kept = {};
    if (wanted === filters.All || !placed.some(isLost)) return kept;
    QVOpen.Session.SetUndoMark(true, "all");
    saveAll(builder, filters.All, placed.filter(function (weld) { return !isLost(weld); })).forEach(function (feature) {
        kept[id(feature)] = !isOutOfDate(feature) && !isInDoubt(feature);
    });
    QVOpen.Session.UndoToMark("all");
    QVOpen.Session.DeleteUndoMark("all");
    return kept;
}
function pairOf(weld) { return QVOpen.platesOf(weld.feature).map(id).sort().join(" "); }
// Plates meet where an edge of one lies on the other.
function liesOn(body, other, reach) {
    var box = other.GetBox(), faces = other.GetFaces().map(function (face) { return {face: face, box: face.GetBox()}; });
    return gapBetween(body.GetBox(), box) < reach && body.GetEdges().some(function (edge) {
        return [0, 0.5].some(function (share) {
            var p = edge.GetPointAt(share * edge.GetLength()), place = boxOf(p, p);
            return gapBetween(box, place) < reach && faces.some(function (side) {
                return gapBetween(side.box, place) < reach && side.face.GetDistance(p) < reach;
            });
        });
    });
}
function stillMeet(weld) {
    var plates = QVOpen.platesOf(weld.feature), reach = isMetric ? 0.5 : 0.02;
    return plates.length === 2 && (liesOn(plates[0], plates[1], reach) || liesOn(plates[1], plates[0], reach));
}
function lengthOf(weld) { return weld.feature.GetUserAttribute("Segment Length"); }
function numberIn(weld, code, text) { // of the note with that code; none: NaN
    var note = weld.feature.GetDiagnostics().filter(function (note) { return note.Code === code; })[0];
    return Number(((note && text.exec(note.Text)) || [])[1]);
}
function leavesRestOfOtherJoint(weld) { // than it was made for; else a new one would leave the same
    return numberIn(weld, 3630006, /joint was (\S+) long when/) > 0;
}
// Where a tube stands in place of the I-beam that a weld went round, it finds two sides, which are far shorter together.
function hasShrunk(weld) {
    return weld.otherLine && lengthOf(weld) + numberIn(weld, 3630001, /another (\S+), at/) < 0.75 * weld.lengthBefore;
}
function lengthAlong(side, others, leg) { // of a weld there, which is tried and taken back; without room: 0
    QVOpen.Session.SetUndoMark(true, "side");
    try {
        return filletBeside(others, [side], leg).GetUserAttribute("Segment Length");
    } catch (e) {
        return 0;
    } finally {
        QVOpen.Session.UndoToMark("side");
        QVOpen.Session.DeleteUndoMark("side");
    }
}
// A weld that went round a beam keeps to one side where the next beam leaves it no room at a corner.
function leavesSidesWithRoom(weld, seams) {
    if (!leavesRestOfOtherJoint(weld)) return false;
    var whole = numberIn(weld, 3630006, /instead of (\S+?):/), leg = legOf(weld.feature);
    var alike = seams.filter(function (other) { return other.pair === weld.pair; });
    if (!leg || !(sum(alike, lengthOf) < 0.75 * whole)) return false;
    var fillet = manager.CreateFilletBuilder(weld.feature); // knows all faces that were picked
    var sets = [fillet.GetFaceset1(), fillet.GetFaceset2()].map(function (set) { return set.GetObjects(); });
    fillet.Destroy();
    var welded = gather(alike, function (other) { return gather(other.picked, function (faces) { return faces.map(id); }); });
    return sum([0, 1], function (i) {
        var bare = sets[i].length < 2 ? [] : sets[i].filter(function (face) { return !has(welded, id(face)); });
        return sum(bare, function (side) { return lengthAlong(side, sets[1 - i], leg); });
    }) > 0.25 * whole;
}
function seamsToLayAnew() {
    var seams = placed.filter(function (weld) { return isSeam(weld) && !weld.feature.GetSuppressed(); });
    seams.forEach(function (weld) { weld.pair = pairOf(weld); });
    function hasLostASide(weld) { // a new one goes further
        return says(weld.feature, [endsElsewhere]) || (weld.otherLine && leavesRestOfOtherJoint(weld)) ||
               hasShrunk(weld) || leavesSidesWithRoom(weld, seams) || (!components.length && says(weld.feature, [plateAway])) ||
               weld.feature.GetDiagnostics().some(function (note) { return /went all round/.test(note.Text); });
    }
    function hasNoPlate(weld) { return has(weld.plates, "") && !weld.isAway; } // a component may come back
    var pairs = seams.filter(hasLostASide).map(function (weld) { return weld.pair; }), bare = [];
    // In one part, a fillet that finds a place on another member may still lie on the wrong side of it, as in the bore of a
    // pipe in place of a beam, and has not all the sides that the new joint offers.
    function isFilletInPart(weld) { return !components.length && legOf(weld.feature) > 0; }
    var lost = seams.filter(function (weld) { return isOutOfDate(weld.feature) || (weld.hadNoPlace && isFilletInPart(weld)); });
    function isKeptByAll(weld) { return keptByAll[id(weld.feature)] && !isFilletInPart(weld); }
    function add(weld) {
        if (hasNoPlate(weld) && !components.length) bare.push(weld);
        else if (!hasNoPlate(weld) && !has(pairs, weld.pair) && (!weld.isAway || stillMeet(weld))) pairs.push(weld.pair);
    }
    lost.filter(function (weld) { return !isKeptByAll(weld); }).forEach(add);
    if (pairs.length || bare.length) lost.forEach(add); // else fillet.js would weld their joints once more
    function boxes(weld) { return weld.feature.GetBodies().map(function (body) { return body.GetBox(); }); }
    var boxesOfBare = gather(bare, boxes);
    return seams.filter(function (weld) { // with those that ended at a plate which is gone
        return has(pairs, weld.pair) || has(bare, weld) || (bare.length && boxes(weld).some(function (box) {
            return boxesOfBare.some(function (other) { return overlap(box, other) > 0; });
        }));
    });
}
// The leg that most of the fillets have, by their length.
function usualLeg(seams) {
    var lengths = {};
    seams.forEach(function (weld) {
        var leg = round(legOf(weld.feature));
        if (leg) lengths[leg] = (lengths[leg] || 0) + weld.feature.GetUserAttribute("Segment Length");
    });
    return Object.keys(lengths).sort(function (a, b) { return lengths[b] - lengths[a]; })[0];
}
// A joint between members of another size may have room for more than the welds that are there.
function nameHowToCheckSeams() {
    var leg = hasChanged && !components.length && !seams.length && usualLeg(placed.filter(isSeam));
    if (leg) print("this welds what joints of exchanged members lack now, and names welds that they no longer need:\n  " +
                   QVOpen.command("fillet.js", leg));
}
function nameSeamsToLayAnew(kept) {
    var crossed = crossedFillets(kept.filter(function (weld) { return !has(seams, weld); }));
    var all = placed.filter(function (weld) {
        return has(seams, weld) || has(crossed, weld) || (seams.length && weld.isAway && !isPoint(weld));
    });
    if (!all.length) return;
    if (seams.length) print("welds whose joints have changed are made anew, with their neighbours:");
    else print("fillets that are made anew end at such plates:");
    print("  " + QVOpen.command("delete.js", QVOpen.ranges(all.map(function (weld) { return weld.name; }))));
    var leg = usualLeg(all) || usualLeg(placed), odd = {};
    print("  " + (leg ? QVOpen.command("fillet.js", leg) : "groove.js welds them anew, by the faces beside their joints"));
    all.forEach(function (weld) {
        var own = round(legOf(weld.feature));
        if (own && own !== Number(leg)) odd[own] = (odd[own] || []).concat(weld.name);
    });
    for (var own in odd)
        print("  this gives legs of " + leg + " in place of the " + own + " of " + QVOpen.ranges(odd[own]) + ": to keep those, weld their joints first");
}
// Grooves whose plates have another thickness or rounding now. Their depth stays, as somebody may have meant it.
function nameDepths() {
    var depths = {};
    placed.forEach(function (weld) {
        var wanted = [3630273, 3630275, 3630283].map(function (code) { return numberIn(weld, code, /make it (\S+) deep/); }).filter(Boolean);
        if (wanted.length && !has(seams, weld)) depths[wanted[0]] = (depths[wanted[0]] || []).concat(weld.name);
    });
    if (Object.keys(depths).length) print("grooves keep their depth; this makes them as deep as their plates need it now:");
    for (var depth in depths) print("  " + QVOpen.command("groove.js", QVOpen.ranges(depths[depth]) + " " + depth));
}
