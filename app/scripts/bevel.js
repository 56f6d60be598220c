// Bevels the plates of joints:
//
//     build/seam run app/scripts/bevel.js PART.prt JOINT... [ANGLE LAND GAP] -o PART.prt
//
// JOINT is its ID, and several are named by the first and the last: hull_0-hull_99. Each plate keeps a square LAND and is
// bevelled at ANGLE over the rest of its thickness: a butt joint gets a V, a T-joint a single bevel. The lands of a butt
// joint lie where the plates are flush, and those of tubes and flanges inside. GAP is the root opening that is left between
// them; plates that lie apart already lose only what it lacks. Without these numbers the plates are cut as the joint says,
// which may have its values from the site's rules. A bevel that no groove weld fills is refused before anything is cut. A
// plate is as thick as its attribute THICKNESS says, or else as it is measured. The cut lies in a manufacturing copy of
// each plate, in the plate's own part, which is saved. Where such a part is used several times each use has the bevel, so
// that the joints at the same place of the others take the same values.
QVOpen.include("shared/library.js");
QVOpen.include("shared/steps.js");
var words = args.filter(function (word) { return !isSize(word); }), numbers = args.slice(words.length);
if (!words.length || !(numbers.length === 0 || numbers.length === 3) || !numbers.every(isSize))
    throw "bevel.js needs the ID of a joint, and the angle, the land and the gap, such as hull_0 30 2 2";
var sizes = numbers.map(function (text, i) {
    return i ? QVOpen.length(text, i === 1 ? "the land" : "the gap", 0) : QVOpen.number(text, "the angle", 0);
});
var root = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(root), Bevels = QVOpen.Weld.Bevels;
var shown = jointsShown(), names = QVOpen.each(words, Object.keys(shown)), cut = {}; // the joints that have the same bevel as each

function enter(joints, from) { // the new sizes, or the steps that another joint has
    var values = manager.CreateEdgePrepValuesBuilder();
    values.GetJoint().Set(joints);
    values.ReadEdgePrepValuesFromCurve(from);
    if (sizes.length) values.SetSingleBevel({Angle: sizes[0], Land: sizes[1], RootOpening: sizes[2]});
    values.SetValuesoption(QVOpen.Weld.EdgePrepValuesBuilder.Option.Entered);
    values.Commit();
    values.Destroy();
}
function bevel(name) {
    var curve = jointNamed(name, shown).Curve, alike = Bevels.GetJointsAlike(curve), folded = [], isMissing = false;
    try {
        folded = Bevels.GetOpenings(curve).filter(function (opening) { return opening.IsFolded; });
        Bevels.GetPlates(curve);
    } catch (e) {
        isMissing = true; // or a groove weld has taken its edge
    }
    folded.forEach(function (opening) {
        var sides = [opening.FirstFaces, opening.SecondFaces], depth = Bevels.GetGrooves(curve).length ? 0 : deepestBevel(sides, thinnest(sides));
        throw function (first) {
            return "no groove weld fills bevels along " + name + ": " + opening.Misfit +
                   (depth ? "; without the joint, a bevel groove " + depth + " deep at 45 degrees fits between their outer faces:\n  " +
                            first("delete.js", [name]) + "\n  " +
                            QVOpen.command("groove.js", sides.map(namesOf).concat("bevel", depth, 45)) : "");
        };
    });
    // What is welded keeps its bevel, and may be cut again where a plate lacks it.
    var bevelled = alike.filter(Bevels.WasBevelled), bare = alike.filter(function (other) { return !has(bevelled, other); });
    if ((sizes.length || isMissing || !bevelled.length) && gather(alike, Bevels.GetGrooves).length)
        throw function (first) {
            return "the plates are cut along " + name + " already, as by a groove weld: take that weld away with delete.js, " +
                   "then bevel them, and weld them again:" + bevelAgain([curve], numbers, first);
        };
    if (isMissing) throw "a plate of " + name + " is missing";
    if (sizes.length) enter(alike, curve);
    else if (bevelled.length && bare.length) enter(bare, bevelled[0]); // such as those of a use that is new

    if (sizes.length || !bevelled.length) {
        var groove = manager.CreateWeldGroove1Builder(null), misfit = groove.AskMisfit(curve);
        groove.Destroy();
        if (misfit) throw "no groove weld fills such bevels along " + name + ", so the plates stay as they are: " + misfit;
    }

    var builder = manager.CreateEdgePrepBuilder(null); // which cuts what lacks
    builder.GetWeldobjects().Set(alike); // a cut for each, which the others keep when one of the joints is deleted
    builder.Commit();
    var code = builder.GetErrorcode();
    builder.Destroy();
    update(); // where the same plate was changed in another assembly since, it may have lost a bevel of that
    if (!code) Bevels.GetPlates(curve).forEach(function (cut) { // one that it had may not take the new values
        (cut.Bevel ? cut.Bevel.GetDiagnostics() : []).forEach(function (note) { code = code || (note.Level ? 0 : note.Code); });
    });
    var lacksRule = shown[name].Weld.GetNotes().filter(function (note) { return note.Code === 3630307; })[0];
    if (code) throw name + " could not be cut, error " + code + ": " +
                    (sizes.length ? "its ends are those of round bars, or no place for this bevel; try a smaller angle or a larger land"
                     : lacksRule ? lacksRule.Text + "; with ANGLE LAND GAP it gets a bevel all the same"
                                 : "a joint without bevels from the site's rules needs ANGLE LAND GAP; those rules " +
                                   "only count for plates that have the attribute THICKNESS");
    cut[name] = alike;
}

var components = QVOpen.PDM.CollaborativeDesign.GetComponents(root);
function usesOf(cut) { return components.filter(function (c) { return c.GetPrototype() === cut.Part; }); }
function tell(name) {
    var plates = Bevels.GetPlates(shown[name].Curve).filter(function (cut) { return cut.Bevel; }).sort(function (a, b) {
        return components.indexOf(usesOf(a)[0]) - components.indexOf(usesOf(b)[0]);
    }).map(function (cut) {
        var uses = usesOf(cut).length, plate = id(cut.Plate);
        return (uses > 1 ? fileOf(cut.Part) + ":" + plate.replace(/.*\//, "") : plate) + "  " + round(Math.abs(cut.TakenOff)) + " " +
               unitOf(cut.Part) + "3" + (cut.TakenOff < 0 ? " added, up to the root opening" : " taken off") +
               (uses > 1 ? " in each of its " + uses + " uses" : "");
    });
    plates.forEach(function (line, i) { // two uses of one plate may meet
        if (plates.indexOf(line) === i) print((names.length > 1 ? name + "  " : "") + line);
    });
    var joint = shown[name].Weld;
    joint.GetNotes().forEach(function (note) { if (note.Code === 3630293) print(note.Text); }); // another use has another bevel
    if (!sizes.length) nameMisfits([joint]);
    if (cut[name].length > 1) print("the same bevel: " + cut[name].map(idOf).join(", "));
}
function isCutWith(name) { // an earlier one, which is alike
    return Object.keys(cut).some(function (other) { return has(cut[other], shown[name].Curve); });
}
tryEach(names, "not bevelled", function (name) { if (!shown[name] || !isCutWith(name)) bevel(name); });
Object.keys(cut).forEach(tell);
QVOpen.PartCollection.GetContents().forEach(function (part) { if (part !== root && part.GetIsmodified()) part.SaveWith(root); });
