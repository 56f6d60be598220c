// Bevels the plates of a joint:
//
//     build/seam run app/scripts/bevel.js PART.prt JOINT [ANGLE LAND GAP] -o PART.prt
//
// JOINT is its ID. Each plate keeps a square LAND and is bevelled at ANGLE over the rest of its thickness: a butt joint
// gets a V, a T-joint a single bevel. The lands of a butt joint lie where the plates are flush, and those of tubes and
// flanges inside. GAP is the root opening that is left between them; plates that lie apart already lose only what it lacks.
// Without these numbers the plates are cut as the joint says, which may have its values from the site's rules. A plate is as
// thick as its attribute THICKNESS says, or else as it is measured. The cut lies in a manufacturing copy of each plate, in the
// plate's own part, which is saved. Where such a part is used several times each use has the bevel, so that the joints at the
// same place of the others take the same values. A bevel that no groove weld fills is refused before anything is cut.
if (args.length !== 1 && args.length !== 4)
    throw "bevel.js needs the ID of a joint, and the angle, the land and the gap, such as hull_0 30 2 2";
var sizes = args.slice(1).map(function (text, i) {
    return i ? QVOpen.length(text, i === 1 ? "the land" : "the gap", 0) : QVOpen.number(text, "the angle", 0);
});
QVOpen.include("shared/library.js");
QVOpen.include("shared/steps.js");
var root = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(root), Bevels = QVOpen.Weld.Bevels;
var curve = jointNamed(args[0]).Curve, alike = Bevels.GetJointsAlike(curve), folded = [], isMissing = false;

function enter(joints, from) { // the new sizes, or the steps that another joint has
    var values = manager.CreateEdgePrepValuesBuilder();
    values.GetJoint().Set(joints);
    values.ReadEdgePrepValuesFromCurve(from);
    if (sizes.length) values.SetSingleBevel({Angle: sizes[0], Land: sizes[1], RootOpening: sizes[2]});
    values.SetValuesoption(QVOpen.Weld.EdgePrepValuesBuilder.Option.Entered);
    values.Commit();
    values.Destroy();
}
try {
    folded = Bevels.GetOpenings(curve).filter(function (opening) { return opening.IsFolded; });
    Bevels.GetPlates(curve);
} catch (e) {
    isMissing = true; // or a groove weld has taken its edge
}
folded.forEach(function (opening) {
    var sides = [opening.FirstFaces, opening.SecondFaces], depth = Bevels.GetGrooves(curve).length ? 0 : deepestBevel(sides, thinnest(sides));
    throw "no groove weld fills bevels along " + args[0] + ": " + opening.Misfit +
          (depth ? "; without the joint, a bevel groove " + depth + " deep at 45 degrees fits between their outer faces:\n  " +
                   QVOpen.commandInstead("delete.js", [args[0]]) + "\n  " +
                   QVOpen.command("groove.js", sides.map(namesOf).concat("bevel", depth, 45)) : "");
});
// What is welded keeps its bevel, and may be cut again where a plate lacks it.
var bevelled = alike.filter(Bevels.WasBevelled), bare = alike.filter(function (other) { return !has(bevelled, other); });
if ((sizes.length || isMissing || !bevelled.length) && gather(alike, Bevels.GetGrooves).length)
    throw "the plates are cut along " + args[0] + " already, as by a groove weld: take that weld away with delete.js, " +
          "then bevel them, and weld them again:" + bevelAgain(curve, args.slice(1), QVOpen.commandInstead);
if (isMissing) throw "a plate of " + args[0] + " is missing";
if (sizes.length) enter(alike, curve);
else if (bevelled.length && bare.length) enter(bare, bevelled[0]); // such as those of a use that is new

if (sizes.length || !bevelled.length) {
    var groove = manager.CreateWeldGroove1Builder(null), misfit = groove.AskMisfit(curve);
    groove.Destroy();
    if (misfit) throw "no groove weld fills such bevels along " + args[0] + ", so the plates stay as they are: " + misfit;
}

var builder = manager.CreateEdgePrepBuilder(null); // which cuts what lacks
builder.GetWeldobjects().Set(alike); // a cut for each, which the others keep when one of the joints is deleted
builder.Commit();
var code = builder.GetErrorcode();
builder.Destroy();
if (code) throw args[0] + " could not be cut, error " + code + ": " +
                (args.length > 1 ? "its ends are those of round bars, or no place for this bevel; try a smaller angle or a larger land"
                                 : "a joint without bevels from the site's rules needs ANGLE LAND GAP; those rules " +
                                   "only count for plates that have the attribute THICKNESS");
try {
    QVOpen.Update.Run();
} catch (e) { // the same plate may have been changed in another assembly since, and have lost a bevel of that
    if (Bevels.GetPlates(curve).some(function (cut) { return cut.Bevel && cut.Bevel.GetDiagnostics().length; })) throw e;
}

var components = QVOpen.PDM.CollaborativeDesign.GetComponents(root);
function usesOf(cut) { return components.filter(function (c) { return c.GetPrototype() === cut.Part; }); }
var plates = Bevels.GetPlates(curve).filter(function (cut) { return cut.Bevel; }).sort(function (a, b) {
    return components.indexOf(usesOf(a)[0]) - components.indexOf(usesOf(b)[0]);
}).map(function (cut) {
    var uses = usesOf(cut).length, name = id(cut.Plate);
    return (uses > 1 ? fileOf(cut.Part) + ":" + name.replace(/.*\//, "") : name) + "  " + round(Math.abs(cut.TakenOff)) + " " +
           unitOf(cut.Part) + "3" + (cut.TakenOff < 0 ? " added, up to the root opening" : " taken off") +
           (uses > 1 ? " in each of its " + uses + " uses" : "");
});
plates.forEach(function (line, i) { if (plates.indexOf(line) === i) print(line); }); // two uses of one plate may meet
var joint = QVOpen.Weld.Inventory.GetWelds(root).map(function (shown) { return shown.Weld; }).filter(function (weld) {
    return isJointWeld(weld) && has(weld.GetCurves().map(idOf), args[0]);
})[0];
joint.GetNotes().forEach(function (note) { if (note.Code === 3630293) print(note.Text); }); // another use has another bevel
if (args.length === 1) nameMisfits(joint);
if (alike.length > 1) print("the same bevel: " + alike.map(idOf).join(", "));
QVOpen.PartCollection.GetContents().forEach(function (part) { if (part !== root && part.GetIsmodified()) part.SaveWith(root); });
