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
var thickness = args.length > 2 ? QVOpen.length(args[2], "the thickness") : 0;
QVOpen.include("replace/thickness.js");
QVOpen.include("shared/steps.js");
QVOpen.include("shared/library.js");
QVOpen.include("shared/spot.js");
var root = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(root);
var part = root; // as shared/spot.js calls it

var parts = [root], plates = args[0] === "part" ? [root] : [], uses = [];
(function look(components) {
    components.forEach(function (c) {
        var part = c.GetPrototype();
        if (!part && c.GetJournalidentifier() === args[0]) throw "the file of " + args[0] + " cannot be loaded: put it back first";
        if (!part) return;
        if (parts.indexOf(part) < 0) parts.push(part);
        if (c.GetJournalidentifier() === args[0]) plates.push(part);
        uses.push({name: c.GetJournalidentifier(), part: part, component: c});
        look(c.GetChildren());
    });
})(root.GetComponents());
if (!plates.length)
    throw "there is no component " + args[0] + (uses.length ? ": seam show lists them, such as C2" :
        ": the plates lie in the part itself. Give \"part\" in its place, and a STEP file with all of them");

function plateNames() { // without the bodies of the welds
    return QVOpen.Features.FeatureCollection(plates[0]).GetContents().reduce(function (names, feature) {
        if (feature.GetFeatureType() !== "UNPARAMETERIZED_FEATURE") return names;
        return names.concat(feature.GetBodies().map(function (body) { return body.GetJournalidentifier(); }));
    }, []);
}
function missing(names, among) { return names.filter(function (name) { return among.indexOf(name) < 0; }); }

function failures() { // of the welds and joints
    var all = [];
    parts.forEach(function (part) {
        QVOpen.Features.FeatureCollection(part).GetContents().forEach(function (f) {
            if (/WELD_PREPARATION/.test(f.GetFeatureType())) return;
            f.GetDiagnostics().forEach(function (note) {
                if (note.Level === 0) all.push(f.GetJournalidentifier() + " " + note.Code);
            });
        });
    });
    return all;
}

function sizes() { // along each axis
    return ["X", "Y", "Z"].map(function (x) {
        var boxes = plates[0].GetBodies().filter(QVOpen.Weld.Inventory.IsPlate).map(function (body) { return body.GetBox(); });
        return Math.max.apply(null, boxes.map(function (box) { return box.Max[x]; })) - Math.min.apply(null, boxes.map(function (box) { return box.Min[x]; }));
    });
}
var sizesBefore = sizes();

update(); // what misses another plate, whose file is gone, has not lost its place by this one
var failedBefore = failures(), before = plateNames();
var trueBefore = thickness ? [] : thicknesses().filter(isTrue).map(nameOf);
QVOpen.PlateCollection(plates[0]).Replace(args[1]);
if (thickness) enterThickness(thickness);
else measureAgain(trueBefore);
update();
var others = uses.filter(function (use) { return use.part === plates[0] && use.name !== args[0]; });
print("replaced " + args[0] + (others.length ? ", and with it " + others.map(function (use) { return use.name; }).join(", ") +
                                                   ", which show the same file" : ""));
var now = plateNames(), added = missing(now, before), gone = missing(before, now);
if (added.length) print("new: " + added.join(", ") + ", not welded yet");
if (gone.length) print("gone: " + gone.join(", "));
var areWeldsLost = missing(failures(), failedBefore).length > 0;
if (areWeldsLost) print("the welds that are out of date have found no place on it, and keep their old shape: run reconnect.js before another plate changes");

// What the advisor said of welds on the old plate does not hold for the new one.
var names = [fileOf(plates[0]).replace(/\.prt$/i, ""), plates[0].GetUserAttribute("PART_NUMBER")];
function isOnIt(weld) {
    for (var i = 1, title; weld.HasUserAttribute(title = "Connected Part " + i); i++)
        if (names.indexOf(weld.GetUserAttribute(title)) >= 0) return true;
}
var outdated = [], spots = [];
parts.forEach(function (part) {
    QVOpen.Features.FeatureCollection(part).GetContents().forEach(function (feature) {
        var verdict = ["Standard", "Bead Compare"].filter(function (title) { return feature.HasUserAttribute(title); })[0];
        if (verdict && isOnIt(feature)) {
            feature.SetUserAttribute(verdict, "outdated");
            outdated.push(feature.GetName());
        }
        if (feature.HasUserAttribute("Number of sheets welded") && isOnIt(feature)) spots.push(feature);
        if (/WELD_JOINT/.test(feature.GetFeatureType())) nameMisfits(feature);
    });
    if (part !== root && part.GetIsmodified()) part.SaveWith(root); // both files or neither
});
if (outdated.length) print(QVOpen.ranges(outdated) + ": results of the advisor are outdated: run advisor.js after reconnect.js, with -o");
var longer = 10 / millimetresIn(plates[0]), sizesNow = sizes();
var spacing = spots.length && +spacingToldBy(spots[0]).toPrecision(6);
if (spots.length && plates[0] !== root && sizesNow.some(function (size, i) { return size > sizesBefore[i] + longer; }))
    print("it is longer or wider now: after reconnect.js, spots.js with " + (spacing ? "a spacing of " + spacing + " " + unitOf(root) : "the spacing of its spots") +
          " says where there is room for more");
if (plates[0] !== root)
    print("it lies in " + fileOf(plates[0]) + ": every assembly that has this part shows the new shape");
