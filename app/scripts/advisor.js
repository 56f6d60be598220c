// Checks all spots and beads of a part:
//
//     build/seam run app/scripts/advisor.js PART.prt REPORT.xml [--defaults FILE] [-o PART.prt]
//
// The part of each sheet says its "MATERIAL" and, in its own units, its "THICKNESS"; attribute.js writes them. The
// defaults name the tables of materials, schedules and spacings, as app/example/advisor/defaults.txt does, from the folder
// in which the program is started. Without them no sheets pass, and spots.js needs them, too, to lay spots that pass. The
// tables count in the unit of PART, as all that is printed does: an assembly in inches needs tables in inches. That of
// spacings is for spots that join the same sheets; all others keep the least distance of the site. A gap is as wide as the
// sides of two sheets are apart, also where the sheets run into each other. Beads come into the report in the order of the
// part and without identifiers; those that fail are printed with theirs.
if (args.length !== 1) throw "advisor.js needs a file for its report, such as report.xml";
QVOpen.include("shared/close.js");
var part = QVOpen.find(""), advisor = QVOpen.Weld.WeldManager(part).CreateWeldAdvisorBuilder();
var Check = QVOpen.Weld.WeldAdvisorCheckerType;
var checks = Object.keys(Check).filter(function (name) { return name != "Number"; });

// Those of sub-assemblies are checked, too, as they stand beside others here. Their own files stay as they are.
var shown = QVOpen.Weld.Inventory.GetWelds(part).filter(function (one) {
    return one.Weld.HasUserAttribute("ID") && !one.Weld.GetSuppressed();
});
var welds = shown.filter(function (one) { return one.IsOwn; }).map(function (one) { return one.Weld; });
advisor.SetObjects(shown.map(function (one) {
    return !one.IsOwn ? one.Objects[0] : one.Weld.GetUserAttribute("Weld_Type") == "Jointmark" ? one.Weld.GetPoints()[0] : one.Weld;
}));
if (!advisor.GetObjects().length) throw "the part has no spots and no beads";
function isWhole(weld) { return QVOpen.PDM.CollaborativeDesign.IsShownWhole(weld); } // a subset alone lacks the sheets of others
var spots = advisor.GetObjects(), beyond = spots.filter(function (weld) { return !isWhole(weld); });
if (beyond.length === spots.length) throw "the spots and beads reach beyond this subset: run advisor.js on the workset";
if (beyond.length) {
    print("left for the workset, as they reach beyond this subset: " + QVOpen.ranges(beyond.map(function (weld) { return weld.GetUserAttribute("ID"); })));
    advisor.SetObjects(spots.filter(isWhole));
}
advisor.SetCheckers(checks.map(function (name) { return Check[name]; }));
advisor.SetIncludeSealer(true);
function written() { // on the welds, in whatever order
    return welds.map(function (weld) {
        return weld.GetUserAttributes().map(function (a) { return a.Title + "=" + a.Value; }).sort().join();
    }).join();
}
var before = written();
QVOpen.Session.SetUndoMark(true, "check");
advisor.Commit();

// ---- what the sheets of a spot do not say --------------------------------------------------------------------------

function told(weld, tell) { return advisor.AskSheets(weld).map(tell).sort().join(" + "); }
function materialOf(sheet) { return sheet.Material; }
function sheetsOf(weld) { // "ZINC 0.8 + ZINC 1.5"
    return told(weld, function (sheet) { return sheet.Material + " " + sheet.Thickness; });
}
var ratios = advisor.AskFindings(Check.MetalStackUp);
function ratioBeyond(id) { // "thickness ratio 3.429 exceeds 3"
    var found = ratios.filter(function (found) { return found.ID === id; })[0];
    return found ? "thickness ratio " + +found.Value.toPrecision(4) + " exceeds " + found.Limit : "";
}
var silent = {Thickness: {}, Material: {}}; // parts of sheets, by their files
function isSilent(weld, title) {
    var all = advisor.AskSheets(weld).filter(function (sheet) { return !sheet[title]; });
    all.forEach(function (sheet) { silent[title][fileOf(sheet.Part)] = sheet.Part; });
    return all.length > 0;
}

// ---- each kind of failure with its welds ---------------------------------------------------------------------------

var bare = [], unlisted = false; // spots that have lost a sheet, and whether the tables lack the sheets of some
function causeOf(check, id, failed) {
    var text = failed.LogMessage.trim().replace(/\n/g, "; ");
    if (/\(Retained\)$/.test(text)) return "has lost its sheets; reconnect.js finds them";
    if (/faces exist|face\(s\) not found/.test(text)) {
        bare.push(id);
        return "a sheet is missing; reconnect.js tells which";
    }
    if (check === "CoincidentPoint") return "lies where another one does";
    if (check === "MetalStackUp") {
        var noThickness = isSilent(failed.Entity, "Thickness"), noMaterial = isSilent(failed.Entity, "Material");
        text = text.replace("Point " + id, "").replace(/^; /, "");
        if (text) return text;
        if (noMaterial) return "a sheet without MATERIAL";
        var ratio = ratioBeyond(id), isUnlisted = advisor.AskSheets(failed.Entity).some(function (sheet) { return !sheet.IsListed; });
        if (ratio && !isUnlisted) return ratio + ": " + sheetsOf(failed.Entity);
        unlisted = true;
        return (ratio ? ratio + ", and " : "") + "no table of --defaults has its sheets: " + sheetsOf(failed.Entity);
    }
    if (check === "SpacingPerPanelCombination" && !text)
        return bare.indexOf(id) >= 0                ? "a sheet is missing; reconnect.js tells which"
             : isSilent(failed.Entity, "Thickness") ? "a sheet without THICKNESS"
                                                    : "no row of the table is for its sheets: " + sheetsOf(failed.Entity);
    return text;
}
function radii(ask) { // one, unless the site has several for its types of spots
    var Type = QVOpen.Weld.WeldAdvisorCustomerDefault, all = {};
    for (var type = Type.ResistanceSpot; type < Type.Datum; type++) all[Number(advisor[ask](type).toFixed(6))] = true;
    return Object.keys(all).join(" or ");
}
var zone = " degrees within " + radii("GetCheckZoneRadius") + " of the spot";
var angles = {CsysFaceNormalAngle: " degrees", WeldFlange: " degrees", FaceParallelism: zone,
              FacePlanarity: zone + ", " + radii("GetSealerCheckZoneRadius") + " where it is sealed"};
var failedChecks = 0, failing = {}; // spots, in how many places: a sub-assembly may be used several times
checks.forEach(function (check) {
    var failed = advisor.GetFailedObjects(Check[check]), kinds = {}, times = {};
    failed.weldId.forEach(function (id, i) {
        var cause = causeOf(check, id, failed.weldObjects[i]);
        var measured = /^The computed (?:value|angle) (\S+) (?:is )?(.*)$/.exec(cause); // it differs from weld to weld
        var kind = (measured ? measured[2] + (angles[check] || " " + unitOf(part)) : cause).replace(/\d+\.\d+/g, Number);
        var value = measured ? " (" + Number(measured[1]) + ")" : "", byValue = kinds[kind] = kinds[kind] || {};
        (byValue[value] = byValue[value] || []).push(id);
        times[id] = (times[id] || 0) + 1;
        failing[id] = Math.max(failing[id] || 0, times[id]);
    });
    if (failed.weldId.length) failedChecks++;
    for (var kind in kinds)
        print(check + ", " + kind + ": " + Object.keys(kinds[kind]).map(function (value) {
            return QVOpen.ranges(kinds[kind][value]) + value;
        }).join(", "));
});

// ---- what helps ----------------------------------------------------------------------------------------------------

function idOf(weld) { return weld.GetUserAttribute("ID"); }
function isSpot(weld) { return weld.GetUserAttribute("Weld_Type") === "Resistance Spot" && isWhole(weld); }
var near = ["MinimumPointDistance", "SpacingPerPanelCombination"].map(function (check) { return advisor.AskFindings(Check[check]); });
var narrow = byKey(welds.filter(isSpot), function (weld) { return advisor.AskNarrowFlange(weld); });
for (var width in narrow) if (width) print("the flange of " + QVOpen.ranges(narrow[width].map(idOf)) + " is " + width);
function spreadRowsOf(spots) {
    var sheets = spots.map(function (spot) { return sheetsOfSpot(spot).join(); });
    var rows = welds.filter(isSpot).filter(function (spot) { return has(sheets, sheetsOfSpot(spot).join()); });
    var spacing = Math.max.apply(null, rows.map(spacingToldBy));
    return "this lays their rows anew, as far apart as the site wants:\n    " +
           QVOpen.command("delete.js", [rows.map(idOf)]) + "\n    " +
           QVOpen.command("spots.js", (spacing ? [spacing] : []).concat("fill"));
}
nameCloseSpots(welds.filter(isSpot), near, Boolean, {cause: "", advise: spreadRowsOf});

// Nothing is wrong with the sheets of such a spot, but nobody has said how to weld them.
var unfit = advisor.GetFailedObjects(Check.MetalStackUp).weldId, tables = {Weld_Force: "schedules", Resistance: "resistances"};
function whyWithout(title, weld) {
    if (weld.HasUserAttribute("Surface Condition Symbol 4")) return "the tables are for two and three sheets";
    var governing = weld.GetUserAttribute("Governing_Metal");
    if (title === "Weld_Force" && governing === "")
        return "the table of materials needs symbols that end in B, G or N for " + told(weld, materialOf);
    return "no row of the " + tables[title] + " is for " + sheetsOf(weld) + (governing ? ", governed by " + governing : "");
}
Object.keys(tables).forEach(function (title) {
    var without = welds.filter(isWhole).filter(function (weld) {
        var isAsked = weld.HasUserAttribute(title) || weld.HasUserAttribute("Surface Condition Symbol 4");
        return isAsked && !weld.GetUserAttribute(title) && !has(unfit, idOf(weld));
    });
    var causes = byKey(without, function (weld) { return whyWithout(title, weld); });
    for (var cause in causes) print("no " + title + ", " + cause + ": " + QVOpen.ranges(causes[cause].map(idOf)));
});
Object.keys(silent).forEach(function (title) {
    var files = Object.keys(silent[title]), name = title.toUpperCase();
    if (!files.length) return;
    print("without " + name + ": " + files.join(" "));
    var file = QVOpen.exists(files[0]) ? files[0] : silent[title][files[0]].GetFullpath(); // the assembly may lie in another folder
    print("  each needs it:  " + QVOpen.command("attribute.js", ["part", name, "VALUE"], file));
});
if (unlisted) {
    print("MATERIAL has to be a name of the table of materials, and THICKNESS within its limits, as in app/example/advisor");
    print("run spots.js and reconnect.js with the same --defaults, too: they lay spots by its tables");
}
if (unlisted && isInInches(part))
    print("the part is in inches, and so the tables have to be; those of app/example/advisor are in millimetres");
var failed = sum(Object.keys(failing), function (id) { return failing[id]; });
print(advisor.GetObjects().length + " checked: " +
      (failed ? failed + " fail, in " + failedChecks + (failedChecks > 1 ? " checks" : " check") : "none fails"));
advisor.SaveResult();
advisor.ReportResult(args[0]);
if (written() === before) QVOpen.Session.UndoToMark("check"); // the part says all this already
advisor.Destroy();
