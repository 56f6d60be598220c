// Starts a collaborative design:
//
//     build/seam run app/scripts/workset.js WORKSET PANELS...
//
// Each further argument becomes a subset; several panels of one subset are joined with "+". Names are those of part
// files, with or without ".prt". The workset has the units of the first panel.
//
// Weld in the workset: there each weld gets a part of its own, which the data management sees. In a subset that is opened
// alone a new weld stays in the subset itself. A copy of the workset under another name shows the same subsets. Whoever
// works on a copy of all files welds a subset that is opened alone: welds of two such worksets would get equal files.
if (args.length < 2) throw "workset.js needs the name of the workset and its panels, such as hull plate web+flange";

args = args.map(function (names) { return names.replace(/\.prt(?=\+|$)/gi, ""); });
var design = QVOpen.PDM.CollaborativeDesign;
var subsets = args.slice(1).map(function (panels) { return panels.split("+"); });
var workset = design.CreateWorkset(args[0] + ".prt", QVOpen.PartCollection.Open(subsets[0][0] + ".prt").GetPartunits());
subsets.forEach(function (panels, i) {
    var subset = design.AddSubset(workset, args[0] + "_subset" + (i + 1) + ".prt", "DESIGN");
    panels.forEach(function (panel) {
        design.AddElement(subset, panel + ".prt", {X: 0, Y: 0, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
    });
});
QVOpen.PartCollection.SetDisplay(workset);
workset.Save();
print("made " + args[0] + ".prt");
