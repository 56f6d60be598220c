// Welds two plates in a groove, which is cut into them:
//
//     build/seam run app/scripts/groove.js PART.prt FACE1 FACE2 [FACE1 FACE2...] SHAPE DEPTH ANGLE [OPENING] -o PART.prt
//     build/seam run app/scripts/groove.js PART.prt JOINT... -o PART.prt
//     build/seam run app/scripts/groove.js PART.prt WELD... DEPTH -o PART.prt
//
// The faces are the TOP faces, as "seam show PART.prt" lists them; several of one plate are joined with "+", and each further
// pair gets a weld of its own. The shapes are square, v, bevel, u, j, flared-v and flared-bevel. DEPTH counts from the top
// faces down, but in a flared groove from its bottom up: beside the end of a tube from the inside of its wall. With the IDs of
// joints, such as hull_0-hull_99, each weld fills all that the bevels of its plates leave open, also between their lands; a
// double bevel gets two welds. A plate that was chamfered down to a thinner one is welded level with that. Plates that bevel.js has cut take no
// other weld than that. With the IDs of groove welds, such as SPW3-SPW9, these get another depth.
QVOpen.include("shared/library.js");
var Types = QVOpen.Weld.WeldGrooveBuilder.Types, Bevels = QVOpen.Weld.Bevels;
var shapes = {square: Types.SquareButt, v: Types.VGroove, bevel: Types.BevelGroove, u: Types.UGroove, j: Types.JGroove,
              "flared-v": Types.FlaredVGroove, "flared-bevel": Types.FlaredBevelGroove};
var picked = countPicked(args, 3), sizes = args.slice(picked);
var areJoints = args.length > 0 && !/\/F\./.test(args[0]) && !isSize(args[args.length - 1]);
var shape = String(sizes[0]).toLowerCase().replace(/^groove-| butt$/g, "").replace(" ", "-"); // welds say "GROOVE-FLARED V"
if (!areJoints && !areForWelds(args) && (sizes.length < 3 || sizes.length > 4 || !shapes.hasOwnProperty(shape)))
    throw "groove.js needs the top face of each plate, a shape (" + Object.keys(shapes).join(", ") +
          "), the depth and the angle, such as O2/F.6 O3/F.6 v 10 60, or the ID of a bevelled joint";
var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part), made = [];

// Gives the feature that the builder makes or edits, and its notes, for which all plates around it are looked at. What is cut
// wrongly or lies too deep is no weld.
function commit(groove, edited) {
    var cutsCorner = 3630282, isTooDeep = 3630273;
    groove.Commit();
    var made = groove.GetCommittedObjects(), feature = edited || made[made.length - 2]; // links, if there are any, the weld, and their set
    groove.Destroy();
    var notes = feature.GetNotes();
    notes.forEach(function (note) { if (has([cutsCorner, isTooDeep], note.Code)) throw note.Text; });
    return {Feature: feature, Notes: notes};
}
function weld(setUp) { // which may say false: there is nothing to weld. Gives what was welded
    var groove = manager.CreateWeldGroove1Builder(null);
    if (setUp(groove) !== false) return [commit(groove)];
    groove.Destroy();
    return [];
}
function tell(welded) { // once all welds of its joint or faces are laid
    var feature = welded.Feature, isCovered = 3630299;
    print("welded " + feature.GetName() + "  " + round(feature.GetBodies()[0].GetVolume()) + " " + unitOf(part) + "3");
    welded.Notes.forEach(function (note) { if (note.Code === isCovered) print("  " + note.Text); });
    made.push(feature);
}
function weldFaces(pair) { // a round bar has a groove on either side, perhaps with less room on the other one
    var allIsFilled = 3630302, welded = weldBetween(pair);
    if (/^flared/.test(shape)) try {
        return welded.concat(weldBetween(pair, true));
    } catch (e) {
        if (e.code !== allIsFilled) throw e;
    }
    return welded;
}
function weldBetween(pair, asDeepAsFits) {
    return weld(function (groove) {
        pick(groove.GetFaceset1(), pair[0]);
        pick(groove.GetFaceset2(), pair[1]);
        groove.SetType(shapes[shape]);
        var depth = QVOpen.length(sizes[1], "the depth");
        groove.GetPenetrationdepth().SetFormula(depth);
        groove.GetGrooveangle().SetFormula(QVOpen.number(sizes[2], "the angle", 0));
        groove.SetIsrootopening(sizes.length > 3);
        if (sizes.length > 3) groove.GetRootopening().SetFormula(QVOpen.length(sizes[3], "the opening", 0));
        var deepest = asDeepAsFits ? groove.AskDeepest() : 0;
        if (asDeepAsFits && deepest < depth / 2) return false; // a fillet closes the corner at the edge there
        if (deepest && deepest < depth) groove.GetPenetrationdepth().SetFormula(roundedDown(deepest));
        var joint = groove.FitToBevels(), name = joint && idOf(joint);
        if (joint) throw function (first) {
            return name + " is bevelled for another weld: \"" + first("groove.js", [name]) + "\" welds it so, and bevel.js gives it another bevel";
        };
    });
}
// A mirrored copy fills the bevels of a joint as well, though it has cut nothing. Of several joints between two plates, such
// as those of a beam's flanges, each weld lies on the nearest.
function isFilledByCopy(curve, copies, joints) {
    var plates = Bevels.GetPlates(curve).map(function (cut) { return cut.Plate; });
    return copies.some(function (shown) {
        return plates.every(function (plate) { return has(QVOpen.platesOf(shown.Weld, shown.Component), plate); });
    }) && !has(QVOpen.Weld.Inventory.GetJointsWithoutWeld(Object.keys(joints).filter(function (name) {
        return joints[name].IsOwn;
    }).map(function (name) { return joints[name].Curve; })).map(String), String(curve));
}
function copiedGrooves() {
    return QVOpen.Weld.Inventory.GetWelds(part).filter(function (shown) {
        return /^WELD_(MIRROR|TRANSLATE)/.test(shown.Weld.GetFeatureType()) && shown.Weld.HasUserAttribute("Weld_Type") &&
               /^GROOVE/.test(shown.Weld.GetUserAttribute("Weld_Type"));
    });
}
function fillBevels(name, copies, joints) { // of a joint, in whose file the weld has to lie: a sub-assembly may be used several times
    var joint = jointNamed(name, joints), curve = joint.Curve;
    if (!joint.IsOwn) throw name + " lies in the file of " + joint.Component + ": run groove.js on that";
    var openings = Bevels.GetOpenings(curve);
    if (Bevels.GetGrooves(curve).length || isFilledByCopy(curve, copies, joints)) throw name + " has its groove weld already";
    if (!openings.length) throw name + " has no bevel of its own yet: bevel.js gives it one, also where the plates have theirs";
    openings.forEach(function (opening) {
        if (opening.IsFolded) throw name + " takes no bevels: " + opening.Misfit + "; bevel.js names the groove that fits";
        if (opening.Misfit) throw name + " is bevelled in a shape that no groove weld has: " + opening.Misfit +
                                  "; bevel.js bevels it anew, or weld it from face to face";
    });
    return gather(openings, function (opening, i) {
        return weld(function (groove) { groove.FillBevels(curve, i); });
    });
}
function giveDepth(weld, name, depth) {
    var groove = manager.CreateWeldGroove1Builder(weld), old = groove.GetPenetrationdepth().GetValue();
    if (!groove.GetWeldsymmetric()) throw name + " has a depth for each plate: weld it anew";
    groove.GetPenetrationdepth().SetFormula(depth);
    var joint = old !== depth && groove.FitToBevels();
    if (joint) {
        groove.GetPenetrationdepth().SetFormula(old);
        groove.Destroy();
        throw name + " fills the bevels of " + idOf(joint) + ", and takes no other depth: take it away with delete.js, then bevel.js gives them others";
    }
    if (old !== depth)
        commit(groove, weld);
    else
        groove.Destroy();
    print("welded " + name + " anew, " + depth + " deep in place of " + round(old));
}

if (areJoints) {
    var joints = jointsShown(), copies = copiedGrooves();
    tryEach(QVOpen.each(args, Object.keys(joints)), "not welded", function (name) { fillBevels(name, copies, joints).forEach(tell); });
} else if (areForWelds(args))
    resize(args, "groove", "the depth", giveDepth);
else
    tryEach(pairsAmong(args.slice(0, picked)), "not welded", function (pair) { weldFaces(pair).forEach(tell); });
if (made.length) nameClosedIn(made);
