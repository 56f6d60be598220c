// Checks all spots and beads of a part:  seam run advisor.js PART.prt REPORT.xml [--defaults FILE] [-o PART.prt]
//
// The parts of the sheets say their "MATERIAL" and "THICKNESS" as texts; the defaults name the tables.
if (args.length !== 1) throw "advisor.js needs a file for its report, such as report.xml";
var part = QVOpen.find(""), advisor = QVOpen.Weld.WeldManager(part).CreateWeldAdvisorBuilder();
var Check = QVOpen.Weld.WeldAdvisorCheckerType;
var checks = Object.keys(Check).filter(function (name) { return name != "Number"; });

advisor.SetObjects(QVOpen.PDM.CollaborativeDesign.GetFeatures(part).filter(function (f) {
    return f.HasUserAttribute("ID") && !f.GetSuppressed();
}).map(function (f) { return f.GetUserAttribute("Weld_Type") == "Jointmark" ? f.GetPoints()[0] : f; }));
if (!advisor.GetObjects().length) throw "the part has no spots and no beads";
advisor.SetCheckers(checks.map(function (name) { return Check[name]; }));
advisor.SetIncludeSealer(true);
advisor.Commit();

var failures = 0;
checks.forEach(function (name) {
    var failed = advisor.GetFailedObjects(Check[name]);
    failed.weldId.forEach(function (id, i) {
        var cause = failed.weldObjects[i].LogMessage.trim().replace(/\n/g, "; ");
        if (name === "MetalStackUp" && cause === "Point " + id) cause = "no table has its sheets; see the report";
        print(id + "  " + name + ": " + cause);
        failures++;
    });
});
print(advisor.GetObjects().length + " checked, " + failures + " failures");
advisor.SaveResult();
advisor.ReportResult(args[0]);
advisor.Destroy();
