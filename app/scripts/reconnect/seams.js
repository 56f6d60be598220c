// Fillets and grooves that an exchanged plate has left without their place, such as those in the corners of a tube that is
// narrower now. They go together with the others of the same two plates, as a joint of another form takes other welds.
QVOpen.include("../shared/fillets.js");
QVOpen.include("../shared/trial.js");
QVOpen.include("../shared/apart.js");
function isSeam(weld) { return /^(Fillet|GROOVE)/.test(weld.feature.GetUserAttribute("Weld_Type")); }
// Which of them "all" would save is tried, and taken back.
function savedByAll() {
    function isLost(weld) { return isSeam(weld) && isOutOfDate(weld.feature); }
    var kept = {};
    if (wanted === filters.All || !placed.some(isLost)) return kept;
    onTrial(function () {
        saveAllBut(placed.filter(function (weld) { return !isLost(weld); }), filters.All).forEach(function (feature) {
            kept[id(feature)] = !isOutOfDate(feature) && !isInDoubt(feature);
        });
    });
    return kept;
}
function pairOf(weld) { return QVOpen.platesOf(weld.feature).map(id).sort().join(" "); }
function gapOf(weld) { // between its plates; 0 where one of them is missing
    var plates = QVOpen.platesOf(weld.feature);
    return plates.length === 2 ? wayBetween(plates[0], plates[1]) : 0;
}
var touching = isMetric ? 0.5 : 0.02;
function stillMeet(weld) { return QVOpen.platesOf(weld.feature).length === 2 && gapOf(weld) < touching; }
function isExchanged(weld) { // a plate of it, which is still there and not gone, as a component may come back
    return isSeam(weld) && components.length > 0 && stillMeet(weld);
}
function gapTooWide(weld) { // for one that cannot be built
    var gap = !saved[id(weld.feature)] && isSeam(weld) && isOutOfDate(weld.feature) && !depthNeeded(weld) ? gapOf(weld) : 0;
    return gap > (legOf(weld.feature) || touching) ? gap : 0;
}
function lengthOf(weld) { return weld.feature.GetUserAttribute("Segment Length"); }
function leavesRestOfOtherJoint(weld) { // than it was made for; else a new one would leave the same
    return numberInNotes(weld.feature, Notes.leavesRest, /joint was (\S+) long when/) > 0;
}
// Where a tube stands in place of the I-beam that a weld went round, it finds two sides, which are far shorter together.
function hasShrunk(weld) {
    return weld.otherLine && lengthOf(weld) + numberInNotes(weld.feature, Notes.otherLines, /another (\S+), at/) < 0.75 * weld.lengthBefore;
}
function lengthAlong(side, others, leg) { // of a weld there, which is tried and taken back; without room: 0
    try {
        return onTrial(function () { return filletBeside(others, [side], leg).GetUserAttribute("Segment Length"); });
    } catch (e) {
        return 0;
    }
}
function facesPicked(weld) { // for a fillet, on each side; it may lie on some of them
    var fillet = manager.CreateFilletBuilder(weld.feature);
    var sides = [fillet.GetFaceset1(), fillet.GetFaceset2()].map(function (side) { return side.GetObjects(); });
    fillet.Destroy();
    return sides;
}
// A weld that went round a beam keeps to one side where the next beam leaves it no room at a corner.
function leavesSidesWithRoom(weld, seams) {
    if (!leavesRestOfOtherJoint(weld)) return false;
    var whole = numberInNotes(weld.feature, Notes.leavesRest, /instead of (\S+?):/), leg = legOf(weld.feature);
    var alike = seams.filter(function (other) { return other.pair === weld.pair; });
    if (!leg || !(sum(alike, lengthOf) < 0.75 * whole)) return false;
    var sets = facesPicked(weld);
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
        return says(weld.feature, [Notes.endsElsewhere]) || (weld.otherLine && leavesRestOfOtherJoint(weld)) ||
               hasShrunk(weld) || leavesSidesWithRoom(weld, seams) || (!components.length && says(weld.feature, [Notes.offPlates])) ||
               findInNotes(weld.feature, Notes.leavesRest, /went all round/);
    }
    function hasNoPlate(weld) { return has(weld.plates, "") && !weld.isAway && !isExchanged(weld); }
    var pairs = seams.filter(hasLostASide).map(function (weld) { return weld.pair; }), bare = [];
    // A fillet that finds a place on another member may still lie on the wrong side of it, as in the bore of a pipe in place of
    // a beam, and has not all the sides that the new joint offers.
    function isFillet(weld) { return legOf(weld.feature) > 0; }
    var lost = seams.filter(function (weld) {
        return (isOutOfDate(weld.feature) && !depthNeeded(weld)) || (weld.wasOutOfDate && isFillet(weld));
    });
    function isKeptByAll(weld) { return keptByAll[id(weld.feature)] && !isFillet(weld); }
    function add(weld) {
        if (hasNoPlate(weld) && !components.length) bare.push(weld);
        else if (!hasNoPlate(weld) && !has(pairs, weld.pair) && (!weld.isAway || stillMeet(weld))) pairs.push(weld.pair);
    }
    lost.filter(function (weld) { return !isKeptByAll(weld); }).forEach(add);
    if (pairs.length || bare.length) lost.forEach(add); // else fillet.js would weld their joints once more
    function boxes(weld) { return weld.feature.GetBodies().map(function (body) { return body.GetBox(); }); }
    var boxesOfBare = gather(bare, boxes);
    return seams.filter(function (weld) { // with those that ended at a plate which is gone
        return has(unusual.welds, weld.name) || has(pairs, weld.pair) || has(bare, weld) || (bare.length && boxes(weld).some(function (box) {
            return boxesOfBare.some(function (other) { return overlap(box, other) > 0; });
        }));
    });
}
// Whether the joints of seams may have room for others since a member was exchanged, and all of them have found their place.
function mayLackSeams() {
    var all = placed.filter(isSeam);
    function isOpen(weld) { return weld.isAway || weld.isLeft || has(weld.plates, ""); }
    return !madeAnew.length && !all.some(isOpen) && (hasChanged || all.some(function (weld) {
        return weld.wasOutOfDate || weld.wasInDoubt || leavesRestOfOtherJoint(weld);
    }));
}
function usualLeg(seams) { return usualLegOf(seams.map(function (weld) { return weld.feature; })); }
// All that go when some are made anew: fillet.js would weld the joints of those in doubt once more.
function withThoseInDoubt(seams, kept) {
    var crossed = kept.filter(function (weld) { return !has(seams, weld) && findCrossed(weld); });
    function goesToo(weld) { return weld.isAway ? seams.length && !isPoint(weld) : weld.isLeft && legOf(weld.feature) > 0; }
    return !seams.length && !crossed.length ? [] : placed.filter(function (weld) {
        return has(seams, weld) || has(crossed, weld) || goesToo(weld);
    });
}
function nameSeamsToLayAnew() {
    var all = madeAnew;
    all.forEach(function (weld) {
        if (weld.crossed && weld.crossed.length) print(weld.name + " runs through " + weld.crossed.map(id).join(", "));
    });
    if (!all.length) return;
    if (seams.length) print("welds whose joints have changed are made anew, with their neighbours:");
    else print("fillets that are made anew end at such plates:");
    print("  " + QVOpen.command("delete.js", QVOpen.ranges(all.map(function (weld) { return weld.name; }))));
    var leg = usualLeg(all) || usualLeg(placed) || exchange.leg, odd = {};
    print("  " + (leg ? QVOpen.command("fillet.js", leg) : "groove.js welds them anew, by the faces beside their joints"));
    all.forEach(function (weld) {
        var own = round(legOf(weld.feature));
        if (own && own !== Number(leg)) odd[own] = (odd[own] || []).concat(weld.name);
    });
    for (var own in odd)
        print("  this gives legs of " + leg + " in place of the " + own + " of " + QVOpen.ranges(odd[own]) + ": to keep those, weld their joints first");
}
function depthNeeded(weld) { // as the notes of a groove tell; none: undefined
    return [Notes.deeperThanPlates, Notes.notThroughPlates, Notes.flareOpened, Notes.noRoomForDepth].map(function (code) {
        return numberInNotes(weld.feature, code, /make it (\S+) deep/);
    }).filter(Boolean)[0];
}
// What the note of a groove asks for, or as much of it as the wall beside a rounding has room for.
function depthWithRoom(weld, wanted) { // none: 0
    function hasRoom(depth) {
        try {
            return onTrial(function () {
                var groove = manager.CreateWeldGroove1Builder(weld.feature);
                groove.GetPenetrationdepth().SetFormula(depth);
                groove.Commit();
                groove.Destroy();
                return !isOutOfDate(weld.feature);
            });
        } catch (e) {
            return false;
        }
    }
    return [1, 0.95, 0.9, 0.85, 0.8, 0.7, 0.6].reduce(function (found, share) { // each trial builds the groove
        var depth = +(share * wanted).toPrecision(4);
        return found || (hasRoom(depth) ? depth : 0);
    }, 0);
}
// Grooves whose plates have another thickness or rounding now. Their depth stays, as somebody may have meant it.
function nameDepths() {
    var depths = {};
    placed.forEach(function (weld) {
        var wanted = depthNeeded(weld);
        var depth = !has(madeAnew, weld) && (unusual.depths[weld.name] || (wanted && depthWithRoom(weld, wanted)));
        if (depth) depths[depth] = (depths[depth] || []).concat(weld.name);
    });
    if (Object.keys(depths).length) print("grooves keep their depth; this makes them as deep as their plates need it now:");
    for (var depth in depths) print("  " + QVOpen.command("groove.js", QVOpen.ranges(depths[depth]) + " " + depth));
}
