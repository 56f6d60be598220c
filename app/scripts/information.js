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
QVOpen.include("shared/library.js");
QVOpen.include("shared/titles.js");
update(); // plates may have changed
// {weld, object, component}: what bears the attributes of a weld, in the component that shows it.
var all = gather(QVOpen.Weld.Inventory.GetWelds(part), function (shown) {
    return shownBearers(shown).map(function (object) { return {weld: shown.Weld, object: object, component: shown.Component}; });
});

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
function bodiesOf(one) { return QVOpen.platesOf(one.weld, one.component).map(id); } // as "seam show" lists them
function connectedTo(one) {
    var parts = partsOf(one.object), bodies = bodiesOf(one);
    var areOfOnePart = parts.every(function (name) { return name === parts[0]; }) && bodies.length > 1;
    if (areOfOnePart) return bodies; // its name would not tell the plates apart
    return parts.map(function (name) { return name || "?"; });
}
// A joint is where welds may go, and no weld itself: neither lengths nor volumes add up.
function isJoint(one) { return one.object.HasUserAttribute("Joint_Type") && typeOf(one.object) !== "Surface"; }
function isNoJoint(one) { return !isJoint(one); }
function objectOf(one) { return one.object; }
function nameOf(one) { return one.object.GetUserAttribute("ID"); }
function printTable(welds) {
    var rows = welds.map(function (one) {
        return [nameOf(one), typeOf(one.object)].concat(amounts([one.object]), connectedTo(one).join(", "));
    });
    rows.unshift(["ID", "Type", "Length", "Volume", "Connected parts"]);
    function addTotal(name, isOne) {
        var those = welds.filter(isOne);
        if (those.length) rows.push([name, String(those.length)].concat(amounts(those.map(objectOf)), ""));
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

function printPlates(welds) {
    var joined = byKey(welds, function (one) { return connectedTo(one).join(", "); });
    for (var plates in joined) print(QVOpen.ranges(joined[plates].map(nameOf)) + "  " + (plates || "no plates"));
}
function printNotes(welds) {
    QVOpen.Features.FeatureCollection(part).GetNotes(welds.map(function (one) { return one.weld; })).forEach(function (line) { print(line); });
}

if (args[0] === "table") {
    var listed = all.filter(function (one) {
        return args.length < 2 || partsOf(one.object).indexOf(args[1]) >= 0 ||
               bodiesOf(one).some(function (name) { return name === args[1] || name.indexOf(args[1] + "/") === 0; });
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
        report.GetFabricationobjects().Set(those.map(objectOf));
        report.Commit();
    });
    if (args[0] === "brief") printPlates(all);
    printNotes(all);
}
report.Destroy();
