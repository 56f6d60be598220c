// Exports the welds of a part:
//
//     build/seam run app/scripts/export.js PART.prt FILE [spots|datums|measurements] [TEMPLATE]
//     build/seam run app/scripts/export.js PART.prt FILE.xml [TOLERANCE] [TEMPLATE]
//
// FILE.csv gets a table of their attributes, with lengths in the units of the part; "-" lists them here, weld by weld.
// FILE.xml gets the welding joints, with points and normals, also those of components, wherever the assembly shows them.
// A joint with two sides is there twice, the second time as "NAME_opposite" with the same volume: add up only one of them.
// Straight lines between the points of a curve leave it by no more than TOLERANCE, or 0.254 mm; an arc has three points,
// whatever its size.
// Each line of a TEMPLATE chooses a column and may rename it, "Weld_Type;Type", or renames a type, "Fillet T-Joint;FT".
// It may also name attributes of the connected parts. Without one, that of the site counts
// (PMAN_Joinara_Creation_Export_CSV, Weld_JointExportDir); else all attributes are exported, those that say what a weld
// is and where it lies before the others. "Segment Length" is the length of a weld, and "Length" that of a joint. A table of spots, datums or measurement points is one for import.js. Plates are
// called by their parts, or as "seam show" lists them where one part holds all plates of a weld. What
// is wrong with a weld, such as a plate that has left it, is said when the file is written, and has no column. Where the
// advisor has judged other sheets than there are now, "Standard" or "Bead Compare" says "outdated". Texts are written as they
// are: a spreadsheet takes one that begins with = for a formula, unless its column is imported as text.
if (args.length < 1) throw "export.js needs a file to write, such as welds.csv or joints.xml";
if (/\.(xlsx?|ods)$/i.test(args[0])) throw "export.js writes no " + args[0] + ", but tables that a spreadsheet opens: " + args[0].replace(/\w+$/, "csv");

QVOpen.include("shared/library.js");
QVOpen.include("shared/titles.js");
update(); // plates may have changed
var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part), joints = /\.xml$/i.test(args[0]);
var families = {spots: "Number of sheets welded", datums: "Datum Type", measurements: "Measurement Type"};
var words = args.slice(1);
var family = families[words[0]] && words.shift();
var tolerance = 0.254 / millimetresIn(part);
if (joints && /^\.?\d/.test(words[0]) && !QVOpen.exists(words[0])) tolerance = QVOpen.length(words.shift(), "the tolerance");
var template = words[0];

var welds = [], objects = [], components = []; // each with what shows it here
var numbered = []; // that import.js would make anew, or that lie in subsets
function isForImport(object) { return Object.keys(families).some(function (one) { return object.HasUserAttribute(families[one]); }); }
QVOpen.Weld.Inventory.GetWelds(part).forEach(function (shown) {
    if ((joints && !isJointWeld(shown.Weld)) || (family && !shown.Weld.HasUserAttribute(families[family]))) return;
    shownBearers(shown).forEach(function (object) {
        if (shown.IsOwn || isForImport(object)) numbered.push(object);
        welds.push(shown.Weld);
        objects.push(object);
        components.push(shown.Component);
    });
});
if (welds.length === 0) throw "the part has no " + (family || (joints ? "welding joints" : "welds")) + " to export" + (joints ? "; joints.js makes them" : "");

var builder = joints ? manager.CreateExportWeldJointBuilder() : manager.CreateExportWeldBuilder();
builder.GetWeldPoints().Set(objects);
if (joints) {
    builder.SetOutputfaceinfo(QVOpen.Weld.ExportWeldJointBuilder.OutputFaceInfoTypes.All);
    builder.GetChordaltolerance().SetValue(tolerance);
}
if (args[0] === "-") builder.SetOutput(QVOpen.Weld.ExportWeldBuilder.OutputType.InformationWindow);
else builder.SetCsvFileName(args[0]);

QVOpen.Session.SetUndoMark(true, "export"); // what is written on the welds for the table is taken back
if (!family) welds.forEach(function (weld, i) {
    var plates = QVOpen.platesOf(weld, components[i]).map(id), titles = plateTitlesOn(objects[i]);
    var parts = titles.map(function (title) { return objects[i].GetUserAttribute(title); });
    if (plates.length < 2 || !parts[0] || parts.some(function (part) { return part && part !== parts[0]; })) return;
    plates.forEach(function (plate, k) {
        [weld, objects[i]].forEach(function (bearer) { bearer.SetUserAttribute(titles[0].replace(/\d+$/, k + 1), plate); });
    });
});

function siteTemplate() {
    builder.SetConnectedPartAttrToggle(true);
    try { builder.RestoreDefault(); } catch (e) { return false; } // nobody has put one there
    return joints || builder.GetExportedAttributes().length > 0;
}

// The same columns have the same order, whatever was written on the welds last.
function sorted(titles) {
    var first = ["ID", "Joint_Type", "Weld_Type", "Datum Type", "Measurement Type", "Standard", "X_Pos", "Y_Pos", "Z_Pos"];
    function place(title) {
        var at = first.indexOf(title);
        return at >= 0 ? String(at) : title.toLowerCase().replace(/\d+/g, function (n) { return ("0000" + n).slice(-5); });
    }
    return titles.sort(function (a, b) { return place(a) < place(b) ? -1 : 1; });
}

if (template) {
    builder.SetConnectedPartAttrToggle(true);
    builder.SetTemplateFileName(template);
    try { builder.OpenFromFile(); } catch (e) { throw template + " is none of " + Object.keys(families).join(", ") + ", and no template that can be read"; }
    if (!joints && !builder.GetExportedAttributes().length) throw "the template " + template + " names no attribute of these welds";
} else if (!siteTemplate()) {
    builder.SetConnectedPartAttrToggle(false);
    builder.ReadAttributesFromWelds();
    builder.SetExportedAttributes(sorted(builder.GetExportedAttributes()));
}

// Spots whose sheets had another thickness when the advisor judged them. It reads the sheets again, and all is taken back.
function thicknesses(weld) { // "B1.30B" is a sheet of 1.3
    return weld.GetUserAttributes().filter(function (a) { return /^Surface Condition Symbol \d$/.test(a.Title); })
               .map(function (a) { return /[\d.]*\d/.exec(a.Value); }).join();
}
function withOtherSheets() {
    var judged = welds.filter(function (weld) {
        return weld.HasUserAttribute("Surface Condition Symbol 1") && !weld.GetSuppressed() && QVOpen.PDM.CollaborativeDesign.IsShownWhole(weld);
    }), before = judged.map(thicknesses);
    if (!judged.length) return [];
    var advisor = manager.CreateWeldAdvisorBuilder();
    QVOpen.Session.SetUndoMark(true, "judge again");
    advisor.SetObjects(judged);
    advisor.SetCheckers([QVOpen.Weld.WeldAdvisorCheckerType.MetalStackUp]);
    advisor.Commit();
    var now = judged.map(thicknesses);
    takeBack("judge again");
    advisor.Destroy();
    return judged.filter(function (weld, i) { return now[i] !== before[i]; });
}
function isOutdated(weld) { // replace.js writes it, too
    return weld.GetUserAttribute("Standard") === "outdated" || weld.GetUserAttribute("Bead Compare") === "outdated";
}
var changed = joints ? [] : withOtherSheets();
changed.forEach(function (weld) { weld.SetUserAttribute("Standard", "outdated"); });
var outdated = joints ? [] : welds.filter(isOutdated).map(function (weld) { return weld.GetName(); });
builder.Commit();
takeBack("export");
builder.Destroy();
if (args[0] !== "-" && !joints)
    print("lengths in " + args[0] + " are in " + unitsInWords(part));
if (args[0] !== "-")
    QVOpen.Features.FeatureCollection(part).GetNotes(welds).forEach(function (line) { print(line); });
function rangeOf(weld) { // its numbers
    return weld.HasUserAttribute("Datum Type") ? "Weld_DatumIdNum" : weld.HasUserAttribute("Measurement Type") ? "Weld_MeasurementIdNum" : "Weld_IdNum";
}
var ofName = byKey(joints ? [] : numbered.filter(idOf), idOf), repeated = Object.keys(ofName).filter(function (name) { return ofName[name].length > 1; });
var inRange = byKey(repeated, function (name) { return rangeOf(ofName[name][0]); });
for (var range in inRange)
    print(QVOpen.ranges(inRange[range]) + ": welds of several subsets or sub-assemblies have this number, and import.js refuses the table; " + range +
          "LowerRange and " + range + "UpperRange in a file for --defaults give a subset or sub-assembly numbers of its own before its first weld");
if (outdated.length)
    print(QVOpen.ranges(outdated) + ": results of the advisor are outdated, as sheets have changed: run advisor.js again, with -o");
