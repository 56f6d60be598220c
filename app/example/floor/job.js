// Joins a sheet-metal floor, checks it, hands it on, and then takes a changed part in:
//
//     build/seam new app/example/floor/floor.step floor.prt
//     build/seam run app/example/floor/job.js floor.prt app/example/floor/short_hat.step -o floor.prt \
//       --defaults app/example/advisor/defaults.txt
//
// Those defaults look for the advisor's tables under "app", so another working folder needs a link of that name.
// It leaves the spots in spots.csv, and a fresh assembly that has imported them as received.prt.
if (args.length != 1) throw "job.js needs the STEP file of the changed hat section";
var part = QVOpen.find(""), Weld = QVOpen.Weld, manager = Weld.WeldManager(part), rules = QVOpen.ScRuleFactory;

// The pan is 300 mm long in x and rolled to a radius of 1000 mm, with its crown at z = 0. On each side a hat section lies
// on it, with a doubler under half of its outer flange and a bracket on its top.
var components = part.GetComponents();
var pan = components[0], hat = components[1], doubler = components[2], bracket = components[3];

function xyz(x, y, z) { return {X: x, Y: y, Z: z}; }
function at(x, across, above) { // measured along the pan's upper side from its crown, and away from that side
    var radius = 1000 + above, angle = across / 1000;
    return xyz(x, radius * Math.sin(angle), radius * Math.cos(angle) - 1000);
}
function apart(a, b) { return Math.sqrt(Math.pow(a.X - b.X, 2) + Math.pow(a.Y - b.Y, 2) + Math.pow(a.Z - b.Z, 2)); }
function least(list, value) { return list.reduce(function (a, b) { return value(b) < value(a) ? b : a; }); }
function face(component, middle) {
    return least(component.GetBodies()[0].GetFaces(), function (f) { return apart(f.GetCentroid(), middle); });
}
function panTop() { return face(pan, xyz(150, 0, -6.6)); } // the centroid of a rolled face lies under its crown
function pickFace(collector, face) { collector.ReplaceRules([rules.CreateFaceRule([face])]); }
function pickEdges(collector, edges) { collector.ReplaceRules([rules.CreateEdgeRule(edges)]); }
function hasId(feature) { return feature.HasUserAttribute("ID"); }
function welds(inPart) {
    return QVOpen.Features.FeatureCollection(inPart || part).GetContents().filter(function (f) {
        return hasId(f) && !f.GetMembers().some(hasId); // no sets of welds
    });
}
function finish(builder) { // gives the welds that are new
    var old = welds().map(name);
    builder.Commit();
    builder.Destroy();
    return welds().filter(function (weld) { return old.indexOf(name(weld)) < 0; });
}
function name(weld) { return weld.GetName(); }
function remove(objects) {
    QVOpen.Update.LogForDeletion(objects);
    QVOpen.Update.Run();
}
function isSpot(weld) { return weld.GetUserAttribute("Weld_Type") === "Resistance Spot"; }
function tally(spots) {
    function through(sheets) {
        return spots.filter(function (spot) { return spot.GetUserAttribute("Number of sheets welded") == sheets; }).length;
    }
    return through(2) + " spots through two sheets, " + through(3) + " through three";
}
function volumes(solids) {
    return solids.map(function (weld) { return weld.GetBodies()[0].GetVolume().toPrecision(4); }).join(" and ") + " mm3";
}

// ---- joining

function spotFlanges() {
    var builder = manager.CreateAutoPointBuilder(null);
    builder.GetComponentsToJoin().Set([pan, hat, doubler]);
    builder.SetMaximumSpacingBetweenPoints(52);
    return finish(builder);
}
function spotByHand(x, across) { // on the inner flange
    var builder = manager.CreateWeldPointBuilder(null);
    builder.SetPointMethod(Weld.WeldPointMethod.Single);
    builder.SetFaceSet(0, [face(hat, at(150, 65, 1))]);
    builder.SetFaceSet(1, [panTop()]);
    builder.CommitFaceSets();
    builder.CommitReferenceSheets(Weld.WeldOverlapStatus.Creation);
    builder.CreateSingleWeldPoint(at(x, across, 1));
    return finish(builder)[0];
}
function layBead() { // it damps the pan, under the hat
    var builder = manager.CreateWeldBeadBuilder(null), path = builder.NewPath(), size = builder.NewSize();
    builder.SetType(Weld.WeldBeadBuilder.Types.Tube);
    builder.SetBeadlocation(Weld.WeldBeadBuilder.BeadLocationMethod.PrimaryParts);
    pickFace(builder.GetSelecttopparts(), panTop());
    var line = QVOpen.CurveCollection(part).CreateLine(at(30, 110, 0), at(230, 110, 0));
    path.GetPathsection().ReplaceRules([rules.CreateCurveRule([line])]);
    builder.GetPathlist().Append(path);
    size.SetTubediameter(4);
    builder.GetSizelist().Append(size);
    return finish(builder)[0];
}
function plugBracket() {
    var builder = manager.CreatePlugSlotBuilder(null), top = face(bracket, at(100, 108, 32));
    pickFace(builder.GetFace1(), top);
    pickFace(builder.GetFace2(), face(hat, at(150, 110, 30)));
    pickEdges(builder.GetEdge1(), top.GetHoleEdges());
    builder.GetContourdepth().SetFormula("2");
    return finish(builder)[0];
}

// ---- locating and measuring

function setDatums() {
    var pin = manager.CreateDatumPinBuilder(null);
    pin.SetCustomtypename("pin");
    pickEdges(pin.GetBoundarycurve(), panTop().GetHoleEdges());
    pin.InitializeAxis();
    var made = finish(pin), rest = manager.CreateDatumSurfaceBuilder(null);
    rest.SetCustomtypename("Surface");
    pickFace(rest.GetRestingface(), panTop());
    rest.InitializeAxis(at(20, 0, 0));
    return made.concat(finish(rest));
}
function measureTrimEdge() {
    var builder = manager.CreateEasyPatternBuilder(null);
    pickFace(builder.GetSurfacevectorface(), panTop());
    var leftmost = least(panTop().GetEdges(), function (e) { return -e.GetStartPoint().Y - e.GetEndPoint().Y; });
    pickEdges(builder.GetPatternpath(), [leftmost]);
    builder.SetGridincrement(80);
    return finish(builder);
}

// ---- the other side

function middlePlane() { return QVOpen.PlaneCollection(part).CreatePlane(xyz(0, 0, 0), xyz(0, 1, 0)); }
function mirrorSpots(spots) {
    var builder = manager.CreatePointMarkBuilder(null);
    builder.SetConstructionmethod(Weld.JointmarkBuilder.Method.Mirror);
    builder.SetPlane(middlePlane());
    builder.GetSelectmirrorobject().Set(spots);
    builder.AppendPointsOverride(false);
    return finish(builder);
}
function mirrorSolids(solids) {
    var builder = manager.CreateTransformBuilder(null);
    solids.forEach(function (weld) { builder.GetFeatures().Add(weld); });
    builder.SetMirrorplane(middlePlane());
    return finish(builder);
}

// ---- checking and handing on

function describe(sheet, thickness) { // for the advisor
    sheet.SetUserAttribute("MATERIAL", "MILD");
    sheet.SetUserAttribute("THICKNESS", thickness);
    sheet.Save();
}
function advise() {
    var Check = Weld.WeldAdvisorCheckerType, advisor = manager.CreateWeldAdvisorBuilder(), spots = welds().filter(isSpot);
    var checks = Object.keys(Check).filter(function(check) { return check != "Number"; });
    advisor.SetObjects(spots);
    advisor.SetCheckers(checks.map(function (check) { return Check[check]; }));
    advisor.Commit();
    print("the advisor has checked " + spots.length + " spots");
    checks.forEach(function (check) {
        var failed = advisor.GetFailedObjects(Check[check]).weldId;
        if (failed.length) print("  " + check + ": " + failed.join(" "));
    });
    advisor.Destroy();
}
function exportSpots(file) {
    var builder = manager.CreateExportWeldBuilder();
    builder.GetWeldPoints().Set(welds().filter(isSpot));
    builder.SetCsvFileName(file);
    builder.ReadAttributesFromWelds();
    finish(builder);
}
function addComponent(assembly, sheet, name) {
    return QVOpen.Assemblies.ComponentAssembly(assembly)
        .AddComponent(sheet.GetFullpath(), name, xyz(0, 0, 0), xyz(1, 0, 0), xyz(0, 1, 0));
}
function importSpots(file) {
    var fresh = QVOpen.PartCollection.Create("received.prt", QVOpen.Part.Units.Millimeters);
    components.forEach(function (component) { addComponent(fresh, component.GetPrototype(), component.GetName()); });
    QVOpen.PartCollection.SetDisplay(fresh);
    var builder = Weld.WeldManager(fresh).CreateImportBuilder();
    builder.SetInputfile(file);
    finish(builder);
    fresh.Save();
    QVOpen.PartCollection.SetDisplay(part);
    return welds(fresh);
}

// ---- a changed part

function replaceHat(file) {
    var changed = QVOpen.PartCollection.Create("short_hat.prt", QVOpen.Part.Units.Millimeters);
    QVOpen.PlateCollection(changed).Import(file);
    changed.SetUserAttribute("PART_NUMBER", "hat_left");
    describe(changed, "1.5");
    remove([hat]);
    hat = addComponent(part, changed, "hat_left");
}
function reconnect(spots, filter) {
    var builder = manager.CreateConnectedFaceFinderBuilder(spots), tree = builder.GetConnectionfinder();
    builder.SetListfeatureset(false);
    tree.SetFilter(Weld.ConnectionFinderBuilder.FilterTypes[filter]);
    tree.SaveAllTree();
    builder.Commit();
    var saved = builder.GetCommittedObjects();
    builder.Destroy();
    return saved;
}

// ---- the job

components.forEach(function (c) { describe(c.GetPrototype(), /bracket/.test(c.GetName()) ? "2" : "1"); });
var spots = spotFlanges(), bead = layBead(), plug = plugBracket();
print("left: " + tally(spots) + "; bead and plug of " + volumes([bead, plug]));
print(setDatums().length + " datums, " + measureTrimEdge().length + " measurement points");

// Mirrored spots name the parts of their originals, until the finder has looked what they lie on.
var mirrored = reconnect(mirrorSpots(spots), "All");
print("right: " + tally(mirrored) + "; bead and plug of " + volumes(mirrorSolids([bead, plug])));

var bad = [spotByHand(85, 65), spotByHand(200, 54)];
print(name(bad[0]) + " is set 10 mm from its neighbour, and " + name(bad[1]) + " 4 mm from an edge.");
advise();
remove(bad);

exportSpots("spots.csv");
print("without those two, imported into a fresh assembly: " + tally(importSpots("spots.csv")));

print("The left hat section is replaced by a thicker one that is 40 mm shorter.");
replaceHat(args[0]);
var saved = reconnect(spots.concat(plug), "Passed").map(name);
print(saved.length + " welds reconnected; off the flange: " +
      spots.map(name).filter(function (spot) { return saved.indexOf(spot) < 0; }).join(" "));
advise();
