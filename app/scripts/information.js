// Lists all welds, datums and measurements with their total length and volume:
//
//     build/seam run app/scripts/information.js PART.prt [table [PLATE]|brief]
//
// Those of components count as often as the assembly shows them. "table" gives one line to each, or to each that joins
// PLATE, a name in the last column or one like C2 that "seam show" lists; "brief" gives the totals of each type, and which
// welds join the same plates. Without either all attributes follow. What is wrong with a weld, such as a plate that has left it,
// stands at the end.
if (args.length > (args[0] === "table" ? 2 : 1) || (args.length && args[0] !== "brief" && args[0] !== "table"))
    throw 'information.js takes nothing after the part but "table", with the name of a plate, or "brief"';
var part = QVOpen.find("");
QVOpen.include("shared/update.js");
QVOpen.include("shared/titles.js");
QVOpen.include("shared/objects.js");
QVOpen.include("shared/units.js");
update(); // plates may have changed
function hasId(object) { return object.HasUserAttribute("ID"); }
function weldsOf(component) {
    var known = {}; // a weld may show a body, curves and a point, all under its identifier
    return component.GetBodies().concat(component.GetCurves(), component.GetPoints()).filter(hasId).filter(function (object) {
        var id = object.GetUserAttribute("ID"), isFirst = !known[id];
        known[id] = true;
        return isFirst;
    });
}
var joints = {}; // by the identifiers of their curves
var own = gather(QVOpen.Features.FeatureCollection(part).GetContents(), function (feature) {
    if (!/WELD_JOINT/.test(feature.GetFeatureType())) return [feature].filter(hasId);
    feature.GetCurves().forEach(function (curve) { joints[curve.GetUserAttribute("ID")] = feature; });
    return feature.GetCurves();
});
var ofComponents = gather(QVOpen.PDM.CollaborativeDesign.GetComponents(part), weldsOf);

var report = QVOpen.Weld.WeldManager(part).CreateInformationBuilder();
function amounts(objects) { // in the units of the part, whatever those of the components are
    var unit = " " + unitOf(part);
    function text(amount, unit) { return amount ? Number(amount.toPrecision(6)) + unit : "-"; }
    report.GetFabricationobjects().Set(objects);
    return [text(report.GetTotalLength(), unit), text(report.GetTotalVolume(), unit + "3")];
}
function valuesOf(weld, column) {
    return titlesOn(weld, column).map(function (title) { return weld.GetUserAttribute(title); });
}
function typeOf(weld) { return valuesOf(weld, "Type")[0] || "-"; }
function partsOf(weld) { return valuesOf(weld, "Connected parts"); }
function bodiesOf(weld) { // under the names that "seam show" lists
    var feature = weld.GetParents ? weld : joints[weld.GetUserAttribute("ID")]; // none: of a component
    return feature ? QVOpen.platesOf(feature).map(function (body) { return body.GetJournalidentifier(); }) : [];
}
function connectedTo(weld) {
    var parts = partsOf(weld), bodies = bodiesOf(weld);
    var areOfOnePart = parts.every(function (name) { return name === parts[0]; }) && bodies.length > 1;
    if (areOfOnePart) return bodies; // its name would not tell the plates apart
    return parts.map(function (name) { return name || "?"; });
}
// A joint is where welds may go, and no weld itself: neither lengths nor volumes add up.
function isJoint(object) { return object.HasUserAttribute("Joint_Type") && typeOf(object) !== "Surface"; }
function isNoJoint(object) { return !isJoint(object); }
function printTable(objects) {
    var rows = objects.map(function (object) {
        return [object.GetUserAttribute("ID"), typeOf(object)].concat(amounts([object]), connectedTo(object).join(", "));
    });
    rows.unshift(["ID", "Type", "Length", "Volume", "Connected parts"]);
    function addTotal(name, isOne) {
        var those = objects.filter(isOne);
        if (those.length) rows.push([name, String(those.length)].concat(amounts(those), ""));
    }
    addTotal("Joints", isJoint);
    addTotal("Total", isNoJoint);
    var widths = rows[0].map(function (_, i) {
        return Math.max.apply(null, rows.map(function (row) { return row[i].length; }));
    });
    rows.forEach(function (row) {
        print(row.map(function (text, i) {
            return text + Array(widths[i] - text.length + 1).join(" ");
        }).join("  ").trim());
    });
}

function printPlates(objects) {
    var joined = {};
    objects.forEach(function (object) {
        var plates = connectedTo(object).join(", ");
        (joined[plates] = joined[plates] || []).push(object.GetUserAttribute("ID"));
    });
    for (var plates in joined) print(QVOpen.ranges(joined[plates]) + "  " + (plates || "no plates"));
}

// Of the welds of all parts that are open, as a component's objects don't lead to its features.
function printNotes(objects) {
    var listed = {};
    objects.forEach(function (object) { listed[object.GetUserAttribute("ID")] = true; });
    var welds = gather(QVOpen.PartCollection.GetContents(), function (part) {
        return QVOpen.Features.FeatureCollection(part).GetContents();
    }).filter(function (feature) {
        return [feature].concat(feature.GetCurves()).some(function (o) { return hasId(o) && listed[o.GetUserAttribute("ID")]; });
    });
    QVOpen.Features.FeatureCollection(part).GetNotes(welds).forEach(function (line) { print(line); });
}

var all = own.concat(ofComponents);
if (args[0] === "table") {
    var listed = all.filter(function (weld) {
        return args.length < 2 || partsOf(weld).indexOf(args[1]) >= 0 ||
               bodiesOf(weld).some(function (name) { return name === args[1] || name.indexOf(args[1] + "/") === 0; });
    });
    if (args.length > 1 && !listed.length)
        throw "no weld joins a plate " + args[1] + ": give a name of the table's last column, or one that seam show lists, such as C2";
    printTable(listed);
    printNotes(listed);
} else {
    report.SetOutputlengthandvolume(true);
    report.SetOutputattributes(args[0] !== "brief");
    var reports = [all.filter(isNoJoint), all.filter(isJoint)].filter(function (those) { return those.length; });
    (reports.length ? reports : [[]]).forEach(function (those) {
        report.GetFabricationobjects().Set(those);
        report.Commit();
    });
    if (args[0] === "brief") printPlates(all);
    printNotes(all);
}
report.Destroy();
