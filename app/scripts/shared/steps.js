// The bevels of joints, and the commands that cut them anew: those made for another thickness are named.
QVOpen.include("library.js");

// The joint itself is of no use any more where its plates are flush on their other side now.
function isFlushElsewhere(joint) {
    var flushElsewhere = 3630309;
    return jointNamed(idOf(joint)).IsOwn && QVOpen.Weld.Inventory.GetWelds(QVOpen.find("")).some(function (shown) {
        return isJointWeld(shown.Weld) && has(shown.Weld.GetCurves().map(String), String(joint)) &&
               shown.Weld.GetNotes().some(function (note) { return note.Code === flushElsewhere; });
    });
}
function gapIn(joint) { // as joints.js takes it; none where the plates touch
    var part = QVOpen.find(""), shown = jointNamed(idOf(joint)), builder = QVOpen.Weld.WeldManager(part).CreateJointBuilder(null);
    builder.GetShipcomponent().Set(QVOpen.platesOf(shown.Weld, shown.Component));
    var gap = Math.ceil(builder.AskNearestGap(6 / millimetresIn(part)) * 1000 - 0.01) / 1000;
    builder.Destroy();
    return gap ? [gap] : [];
}
var gone = [], anewSoFar = []; // by the commands that were named before
function joinAgain(joint, words, first) {
    var joints = QVOpen.Weld.Bevels.GetJointsAlike(joint), alike = joints.map(idOf);
    var grooves = gather(joints, QVOpen.Weld.Bevels.GetGrooves).map(function (shown) { return idOf(shown.Weld); });
    var left = gather(QVOpen.Weld.Inventory.GetWelds(QVOpen.find("")), function (shown) { return idsOf(shown.Weld); })
        .filter(function (id) { return id && !has(alike.concat(gone), id); }).concat(anewSoFar);
    var anew = alike.map(function (old) {
        left.push(nextOfJoints(old, left, grooves.concat(alike)));
        return left[left.length - 1];
    });
    gone = gone.concat(alike);
    anewSoFar = anewSoFar.concat(anew);
    return [["delete.js", [grooves.concat(alike)]], ["joints.js", gapIn(joint)], ["bevel.js", anew.slice(0, 1).concat(words)]]
        .concat(grooves.length ? anew.map(function (id) { return ["groove.js", [id]]; }) : [])
        .map(function (step, i) { return "\n  " + (i ? QVOpen.command : first)(step[0], step[1]); }).join("");
}
// Groove welds have to go before their plates get another bevel, also those of other joints that have it. "first" makes the
// first command: QVOpen.commandInstead, where this run ends with an error.
function bevelAgain(joints, words, first) {
    if (isFlushElsewhere(joints[0])) return joinAgain(joints[0], words, first);
    function fileOfWeld(shown) { return shown.IsOwn ? "" : shown.Component.GetPrototype().GetFullpath(); } // of its sub-assembly
    function inEachFile(script, items, fileOf, objectIn) {
        var files = byKey(items, fileOf);
        return Object.keys(files).map(function (file) { return [script, [once(files[file].map(objectIn)).map(idOf)], file]; });
    }
    var Bevels = QVOpen.Weld.Bevels, welded = once(gather(joints, Bevels.GetJointsAlike)).filter(function (other) { return Bevels.GetGrooves(other).length; });
    return inEachFile("delete.js", gather(welded, Bevels.GetGrooves), fileOfWeld, function (shown) { return shown.Weld; })
        .concat([["bevel.js", [joints.map(idOf)].concat(words), ""]])
        .concat(inEachFile("groove.js", welded, function (joint) { return fileOfWeld(Bevels.GetGrooves(joint)[0]); }, function (joint) { return joint; }))
        .map(function (step) {
            var make = step[2] ? QVOpen.command : first;
            if (!step[2]) first = QVOpen.command;
            return "\n  " + make(step[0], step[1], step[2]);
        }).join("");
}
// The words for bevel.js that give a joint its bevel again, for the plates that it has now. Whoever has had others than
// one above a land, or a land as thick as the new plate, chooses anew.
function sizesFor(curve) {
    var values = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateEdgePrepValuesBuilder();
    values.ReadEdgePrepValuesFromCurve(curve);
    var bevel = values.GetSingleBevel();
    values.Destroy();
    return bevel.Angle ? [bevel.Angle, bevel.Land, bevel.RootOpening].map(round) : ["ANGLE", "LAND", "GAP"];
}
var named = []; // joints whose bevels do not fit any more
function nameMisfits(joints) {
    var misfits = gather(joints, QVOpen.Weld.Bevels.GetMisfits).filter(function (misfit) {
        if (has(named, idOf(misfit.Curve))) return false;
        misfit.Alike = QVOpen.Weld.Bevels.GetJointsAlike(misfit.Curve).map(idOf);
        misfit.Sizes = sizesFor(misfit.Curve);
        named = named.concat(misfit.Alike);
        return true;
    });
    var groups = byKey(misfits, function (misfit) { // a joint that has to be found anew is on its own
        return [misfit.Why, misfit.Sizes, isFlushElsewhere(misfit.Curve) && idOf(misfit.Curve)].join();
    });
    for (var alike in groups)
        print(QVOpen.ranges(gather(groups[alike], function (misfit) { return misfit.Alike; })) + "  " + groups[alike][0].Why +
              "; these commands give " + (groups[alike].length > 1 ? "them" : "it") + " new ones:" +
              bevelAgain(groups[alike].map(function (misfit) { return misfit.Curve; }), groups[alike][0].Sizes, QVOpen.command));
}
// Joints follow their plates, but don't grow into new sides, nor to where these meet behind a new opening.
function nameNewSides(welds) {
    function meetBesideJoints(bodies) {
        var builder = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateJointBuilder(null), found = [];
        builder.SetDuplicatecheck(true);
        builder.GetShipcomponent().Set(bodies);
        try {
            builder.ShowJoints();
            found = builder.GetNewlyCreatedJoints().curves;
        } catch (e) {} // they have left each other
        builder.Destroy();
        return found.length > 0;
    }
    var plates = welds.filter(isJointWeld).map(function (joint) { return QVOpen.platesOf(joint); }), pairs = byKey(plates, namesOf);
    if (!plates.length || !meetBesideJoints(once(inOne(plates)))) return;
    var grown = Object.keys(pairs).filter(function (names) { return meetBesideJoints(pairs[names][0]); });
    if (grown.length)
        print(grown.join(", ").replace(/\+/g, " and ") + " meet along more than their joints now; this joins the rest:\n  " + QVOpen.command("joints.js", []));
}
