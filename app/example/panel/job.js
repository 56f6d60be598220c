// Welds a stiffened steel panel from the plates to the report, and then widens it:
//
//     build/seam new app/example/panel/panel.step panel.prt
//     KYWELD_DIR=$PWD/build build/seam run app/example/panel/job.js panel.prt app/example/panel/wider.step -o panel.prt --check 1
//
// KYWELD_DIR and --check 1 switch the sample rules on, which choose the bevels. The joints are written to joints.xml.
if (args.length != 1) throw "job.js needs the STEP file of the widened panel";
var part = QVOpen.find(""), Weld = QVOpen.Weld, manager = Weld.WeldManager(part);

// Two deck plates of 10 mm butt at x = 400, with their tops at z = 0. Each bears a flat bar of 8 mm. A bracket props the
// left bar, and a pipe of 60 mm goes through the right plate.
var plates = part.GetBodies();
var left = plates[0], right = plates[1], leftBar = plates[2], rightBar = plates[3], bracket = plates[4], pipe = plates[5];

function face(body, axis, value) { // the one whose middle has this coordinate
    return body.GetFaces().filter(function (f) { return Math.abs(f.GetCentroid()[axis] - value) < 1e-3; })[0];
}
function largestFace(body) { return body.GetFaces().reduce(function (a, b) { return b.GetArea() > a.GetArea() ? b : a; }); }
function pick(collector, face) { collector.ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([face])]); }
function finish(builder) {
    builder.Commit();
    var made = builder.GetCommittedObjects();
    builder.Destroy();
    return made;
}
function isWeld(feature) { return feature.HasUserAttribute("ID") && !feature.GetMembers().length; }
function sum(list, value) { return +list.reduce(function (total, one) { return total + value(one); }, 0).toFixed(1); }
function volume(body) { return body.GetVolume(); }
function weldVolume(weld) { return sum(weld.GetBodies(), volume); }

// ---- joints and bevels

function findJoints() {
    [[left, face(left, "Z", 0), 10], [right, face(right, "Z", 0), 10], [leftBar, face(leftBar, "X", 100), 8],
     [rightBar, face(rightBar, "X", 700), 8], [bracket, face(bracket, "Y", 146), 8], [pipe, largestFace(pipe), 6]
    ].forEach(function (plate) {
        plate[1].SetUserAttribute("MOLD_FACE", "YES");
        plate[0].SetUserAttribute("THICKNESS", plate[2]);
    });
    var builder = manager.CreateJointBuilder(null);
    builder.GetShipcomponent().Set(plates);
    builder.ShowJoints();
    return finish(builder);
}
function cutBevels(joint) {
    var builder = manager.CreateEdgePrepBuilder(null);
    builder.GetWeldobjects().Add(joint);
    return finish(builder);
}

// ---- welds

function fillet(first, second) {
    var builder = manager.CreateFilletBuilder(null);
    pick(builder.GetFaceset1(), first);
    pick(builder.GetFaceset2(), second);
    builder.GetFirstleg().SetFormula("6");
    builder.GetSecondleg().SetFormula("6");
    return finish(builder).filter(isWeld)[0];
}
function groove(first, second) {
    var builder = manager.CreateWeldGroove1Builder(null);
    pick(builder.GetFaceset1(), first);
    pick(builder.GetFaceset2(), second);
    builder.SetType(Weld.WeldGrooveBuilder.Types.VGroove);
    builder.GetPenetrationdepth().SetFormula("8");
    builder.GetGrooveangle().SetFormula("60");
    return finish(builder).filter(isWeld)[0];
}
function weldAll() {
    var leftDeck = face(left, "Z", 0), rightDeck = face(right, "Z", 0), propped = face(leftBar, "X", 108);
    var cheeks = [face(bracket, "Y", 146), face(bracket, "Y", 154)];
    return [
        fillet(leftDeck, face(leftBar, "X", 100)), fillet(leftDeck, propped),
        fillet(rightDeck, face(rightBar, "X", 692)), fillet(rightDeck, face(rightBar, "X", 700)),
        fillet(leftDeck, cheeks[0]), fillet(leftDeck, cheeks[1]), fillet(propped, cheeks[0]), fillet(propped, cheeks[1]),
        fillet(rightDeck, largestFace(pipe)), groove(leftDeck, rightDeck)
    ];
}

// ---- papers

function drawSymbols(welds) {
    var drawings = QVOpen.Drawings.DrawingSheetCollection(part), sheet = drawings.CreateDrawing("Welds", 2, 1);
    sheet.CreateView("Front", {Xx: 1, Xy: 0, Xz: 0, Yx: 0, Yy: 0, Yz: 1, Zx: 0, Zy: -1, Zz: 0}, 0.25, {X: 20, Y: 50, Z: 0});
    sheet.CreateView("Top", {Xx: 1, Xy: 0, Xz: 0, Yx: 0, Yy: 1, Yz: 0, Zx: 0, Zy: 0, Zz: 1}, 0.25, {X: 20, Y: 120, Z: 0});
    var builder = manager.CreateAutoWeldSymbolsBuilder();
    builder.GetDraftingviews().Set(drawings.GetViews());
    builder.GetWelds().Set(welds);
    finish(builder);
    return QVOpen.Annotations.AnnotationManager(part).GetContents();
}
function label(welds) {
    var builder = manager.CreateWeldLabelBuilder(null);
    builder.GetObjects().Set(welds);
    builder.GetText().SetEditorText(["[ID] L=[0.1@Segment Length]"]);
    return finish(builder);
}
function report(welds) {
    var builder = manager.CreateInformationBuilder();
    builder.GetFabricationobjects().Set(welds);
    builder.SetOutputlengthandvolume(true);
    builder.SetOutputattributes(false);
    builder.SetConnectedtoinformation(false);
    finish(builder);
}
function exportJoints(joints, file) {
    var builder = manager.CreateExportWeldJointBuilder();
    builder.GetWeldPoints().Set(joints.map(function (joint) { return joint.GetCurves()[0]; }));
    builder.SetCsvFileName(file);
    builder.ReadAttributesFromWelds();
    finish(builder);
}

// ---- the job

var joints = findJoints();
var butt = joints.filter(function (joint) { return joint.GetUserAttribute("Joint_Type") === "Butt"; })[0];
var cuts = cutBevels(butt), welds = weldAll(), symbols = drawSymbols(welds), labels = label(welds);

function withBody(features) { return features.filter(function (f) { return f.GetBodies().length; })[0]; }
function account() {
    print("joints: " + joints.map(function (joint) {
        return joint.GetUserAttribute("Joint_Type") + " " + +joint.GetCurves()[0].GetLength().toFixed(1);
    }).sort().join(", "));
    print("bevelled plates: " + cuts.map(function (cut) {
        return sum(withBody(cut.GetParents()).GetBodies(), volume) + " mm3";
    }).sort().join(", "));
    print(welds.length + " welds of " + Math.round(sum(welds, weldVolume)) + " mm3, " + symbols.length + " symbols");
    print("labels: " + labels.map(function (label) { return label.GetDisplayedText(); }).join(", "));
}
account();

print("The panel grows from 300 to 400 mm.");
QVOpen.PlateCollection(part).Replace(args[0]);
QVOpen.Update.Run();
account();
report(welds);
exportJoints(joints, "joints.xml");
