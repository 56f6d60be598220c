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
// part and without identifiers; those that fail are printed with theirs. reconnect.js finds the sheets that a weld has lost.
QVOpen.include("shared/spot.js");
if (args.length !== 1) throw "advisor.js needs a file for its report, such as report.xml";
var part = QVOpen.find(""), advisor = QVOpen.Weld.WeldManager(part).CreateWeldAdvisorBuilder();
var Check = QVOpen.Weld.WeldAdvisorCheckerType;
var checks = Object.keys(Check).filter(function (name) { return name != "Number"; });

// Those of sub-assemblies are checked, too, as they stand beside others here. Their own files stay as they are.
var shown = QVOpen.Weld.Inventory.GetWelds(part).filter(function (one) {
    return one.Weld.HasUserAttribute("ID") && !one.Weld.GetSuppressed();
});
advisor.SetObjects(shown.map(function (one) { return one.Objects[0]; }));
function isWhole(weld) { return QVOpen.PDM.CollaborativeDesign.IsShownWhole(weld); } // a subset alone lacks the sheets of others
var all = advisor.GetObjects(), whole = all.filter(isWhole);
if (!all.length) throw "the part has no spots and no beads";
if (!whole.length) throw "the spots and beads reach beyond this subset: run advisor.js on the workset";
if (whole.length < all.length)
    print("left for the workset, as they reach beyond this subset: " +
          QVOpen.ranges(all.filter(function (weld) { return !isWhole(weld); }).map(idOf)));
advisor.SetObjects(whole);
advisor.SetCheckers(checks.map(function (name) { return Check[name]; }));
advisor.SetIncludeSealer(true);
advisor.Commit();

var failing = {}, failedChecks = 0;
checks.forEach(function (check) {
    var found = advisor.AskFindings(Check[check]);
    found.forEach(function (one) { failing[id(one.Weld)] = true; });
    if (found.length) failedChecks++;
    listFindings(check + ", ", found);
});
listFindings("", advisor.AskSpotsWithoutWeldingData());

var failed = Object.keys(failing).length;
print(whole.length + " checked: " + (failed ? failed + " fail, in " + failedChecks + (failedChecks > 1 ? " checks" : " check") : "none fails"));
advisor.SaveResult();
advisor.ReportResult(args[0]);
advisor.Destroy();
