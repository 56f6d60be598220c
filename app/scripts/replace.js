// Gives a plate another shape, and everything on it again:
//
//     build/seam run app/scripts/replace.js ASSEMBLY.prt PLATE FILE.step [THICKNESS] -o ASSEMBLY.prt
//
// PLATE is a component as "seam show" lists it, or "part" when the plates lie in the part itself: FILE.step then has all of
// them, in any order, and some may be new or gone. Components that show the same file get the new shape with it. Joints,
// bevels and welds follow while the assembly is open. THICKNESS, in units of the assembly, becomes the attribute that bevels
// and the advisor ask for; without it, one that was true of the old plate is measured again. Joints with values from the
// site's rules get new ones by it, and those with entered values that do not fit it are listed.
// Run reconnect.js afterwards: it names the welds that have no place on the new plate.
if (args.length !== 2 && args.length !== 3) throw "replace.js needs a component and a STEP file, such as C2 plate_16.step 16";
QVOpen.include("shared/library.js");
QVOpen.include("shared/steps.js");
var part = QVOpen.find(""), thickness = args.length > 2 ? QVOpen.length(args[2], "the thickness") : 0;
function withChildren(component) { return [component].concat(gather(component.GetChildren(), withChildren)); }
var uses = gather(part.GetComponents(), withChildren);
var component = uses.filter(function (use) { return id(use) === args[0]; })[0];
var plate = args[0] === "part" ? part : component && component.GetPrototype();
if (component && !plate) throw "the file of " + args[0] + " cannot be loaded: put it back first";
if (!plate)
    throw "there is no component " + args[0] + (uses.length ? ": seam show lists them, such as C2" :
        ": the plates lie in the part itself. Give \"part\" in its place, and a STEP file with all of them");

update(); // what misses another plate, whose file is gone, has not lost its place by this one
var shown = QVOpen.Weld.Inventory.GetWelds(part);
function weldsOf(some) { return once(some.map(function (one) { return one.Weld; })); }
var onIt = weldsOf(shown.filter(function (one) {
    return QVOpen.platesOf(one.Weld, one.Component).some(function (body) { return body.GetOwningpart() === plate; });
}));
var exchange = QVOpen.PlateCollection(plate).Replace(args[1]), gone = exchange.Gone.map(id).join(", ");
if (thickness) { // the plate tells it in its own units
    var told = String(+(thickness * millimetresIn(part) / millimetresIn(plate)).toPrecision(9));
    plate.GetBodies().concat(plate).forEach(function (bearer) {
        if (bearer === plate ? plate !== part : bearer.HasUserAttribute("THICKNESS")) bearer.SetUserAttribute("THICKNESS", told);
    });
} else if (exchange.Thickness)
    print("THICKNESS of " + args[0] + " is " + exchange.Thickness + " " + unitOf(plate) + " now, as measured");
var haveAllFollowed = update();
var others = uses.filter(function (use) { return use !== component && use.GetPrototype() === plate; });
print("replaced " + args[0] + (others.length ? ", and with it " + others.map(id).join(", ") + ", which show the same file" : ""));
if (exchange.Came.length) print("new: " + exchange.Came.map(id).join(", ") + ", not welded yet");
if (gone) print("gone: " + gone);
if (!haveAllFollowed) print("the welds that are out of date have found no place on it, and keep their old shape: run reconnect.js before another plate changes");

// What the advisor said of welds on the old plate does not hold for the new one.
var judged = onIt.filter(function (weld) {
    var verdict = ["Standard", "Bead Compare"].filter(function (title) { return weld.HasUserAttribute(title); })[0];
    if (verdict) weld.SetUserAttribute(verdict, "outdated");
    return verdict;
});
nameMisfits(weldsOf(shown));
nameNewSides(onIt);
QVOpen.PartCollection.GetContents().forEach(function (other) {
    if (other !== part && other.GetIsmodified()) other.SaveWith(part); // both files or neither
});
if (judged.length)
    print(QVOpen.ranges(judged.map(function (weld) { return weld.GetName(); })) + ": results of the advisor are outdated: run advisor.js after reconnect.js, with -o");
var spacing = onIt.map(function (weld) { return round(QVOpen.Weld.Sizes.GetSize(weld, "Largest Spacing")); }).filter(Boolean)[0];
if (spacing && exchange.HasGrown)
    print("it is longer or wider now: after reconnect.js, spots.js with a spacing of " + spacing + " " + unitOf(part) + " says where there is room for more");
if (plate !== part)
    print("it lies in " + fileOf(plate) + ": every assembly that has this part shows the new shape");
