// Lists all welds, datums and measurements with their total length and volume:
//
//     seam run information.js PART.prt [table|brief]
//
// Those of components count as often as the assembly shows them. "table" gives one line to each, "brief" the
// totals of each type and the connected parts; without either all attributes follow.
if (args.length > 1 || (args.length && args[0] !== "brief" && args[0] !== "table"))
    throw 'information.js takes nothing after the part but "table" or "brief"';
var part = QVOpen.find("");
function hasId(object) { return object.HasUserAttribute("ID"); }
function weldsOf(component) {
    var known = {}; // a weld may show a body, curves and a point, all under its identifier
    return component.GetBodies().concat(component.GetCurves(), component.GetPoints()).filter(hasId).filter(function (object) {
        var id = object.GetUserAttribute("ID"), isFirst = !known[id];
        known[id] = true;
        return isFirst;
    });
}
var own = QVOpen.Features.FeatureCollection(part).GetContents().reduce(function (all, feature) {
    return all.concat(/WELD_JOINT/.test(feature.GetFeatureType()) ? feature.GetCurves() : [feature].filter(hasId));
}, []);

var ofComponents = QVOpen.PDM.CollaborativeDesign.GetComponents(part).reduce(function (all, component) {
    return all.concat(weldsOf(component));
}, []);

var report = QVOpen.Weld.WeldManager(part).CreateInformationBuilder();
function amounts(objects) { // in the units of the part, whatever those of the components are
    var unit = part.GetPartunits() === QVOpen.Part.Units.Inches ? " in" : " mm";
    function text(amount, unit) { return amount ? Number(amount.toPrecision(6)) + unit : "-"; }
    report.GetFabricationobjects().Set(objects);
    return [text(report.GetTotalLength(), unit), text(report.GetTotalVolume(), unit + "3")];
}
function typeOf(weld) {
    return ["Joint_Type", "Weld_Type", "Datum Type", "Measurement Type"].reduce(function (type, title) {
        return type || weld.GetUserAttribute(title);
    }, "") || "-";
}
function connectedTo(weld) {
    var parts = [];
    for (var i = 1; weld.HasUserAttribute("Connected Part " + i); i++)
        parts.push(weld.GetUserAttribute("Connected Part " + i));
    return parts.join(", ");
}
function printTable(welds) {
    var rows = welds.map(function (weld) {
        return [weld.GetUserAttribute("ID"), typeOf(weld)].concat(amounts([weld]), connectedTo(weld));
    });
    rows.unshift(["ID", "Type", "Length", "Volume", "Connected parts"]);
    rows.push(["Total", String(welds.length)].concat(amounts(welds), ""));
    var widths = rows[0].map(function (_, i) {
        return Math.max.apply(null, rows.map(function (row) { return row[i].length; }));
    });
    rows.forEach(function (row) {
        print(row.map(function (text, i) {
            return text + Array(widths[i] - text.length + 1).join(" ");
        }).join("  ").trim());
    });
}

var all = own.concat(ofComponents);
if (args[0] === "table") {
    printTable(all);
} else {
    report.GetFabricationobjects().Set(all);
    report.SetOutputlengthandvolume(true);
    report.SetOutputattributes(args[0] !== "brief");
    report.SetConnectedtoinformation(args[0] === "brief");
    report.Commit();
}
report.Destroy();
