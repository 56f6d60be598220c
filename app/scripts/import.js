// Makes features of the rows of a CSV file:
//
//     build/seam run app/scripts/import.js PART.prt FILE.csv [TEMPLATE] [groups] -o PART.prt
//
// The file is one that export.js writes, or has at least the columns X, Y, Z and Weld_Type (with "Connected Part 1", ...),
// "Datum Type" or "Measurement Type". Each line of a TEMPLATE says what the file calls a column or type, "X_Pos;Length".
// All lengths are taken as millimetres or inches, whichever the part has: the file does not say its unit.
// With "groups", weld points that join the same parts are grouped. In a workset the welds of a table get no parts of their
// own, as it does not say in which subsets their plates lie. reconnect.js then finds the faces that the welds lie on.
//
// A plan that gives only places lacks the axes of its points, which are asked for as "the required CSYS matrix": --yes goes
// on without them, and reconnect.js turns such welds to their plates. When rows are wrong, all are named, and none is made.
// Those of welds that lie in the file of a component, at the same place, are left out.
if (args.length < 1) throw "import.js needs a CSV file";

QVOpen.include("shared/library.js");
var part = QVOpen.find("");
var builder = QVOpen.Weld.WeldManager(part).CreateImportBuilder();
builder.SetInputfile(args[0]);
builder.SetConfirmwarningmessages(true);
args.slice(1).forEach(function (word) {
    if (word === "groups") return builder.SetCreatefeaturegroups(true);
    if (!QVOpen.exists(word)) throw "there is no template " + word;
    builder.SetTemplatefile(word);
});
try {
    builder.Commit();
} catch (e) {
    if (e.code === 3065121)
        print("rows without axes, the CSYS matrix, need --yes; reconnect.js turns their welds to the plates");
    throw e;
}
var made = builder.GetCommittedObjects();
builder.Destroy();
var names = made.map(idOf);
function groupsOf(features) { // each that has some of them as members
    return QVOpen.PDM.CollaborativeDesign.GetFeatures(part).filter(function (set) {
        return set.GetMembers().some(function (member) { return has(features.map(id), id(member)); });
    });
}
if (made.length) print("imported " + (names.length > 1 ? names.length + ": " : "") + QVOpen.ranges(names) + ", with lengths in " + unitsInWords(part));
if (has(args, "groups"))
    groupsOf(made).forEach(function (group) { print("grouped " + QVOpen.ranges(group.GetMembers().map(idOf)) + " in " + id(group)); });
if (made.some(function (feature) { return feature.GetDiagnostics().length; }))
    print("they lie on no faces yet: reconnect.js puts them on their plates");
