// Welds two plates in a groove, which is cut into them:
//
//     seam run groove.js PART.prt FACE1 FACE2 SHAPE DEPTH ANGLE [OPENING] -o PART.prt
//
// The faces are the TOP faces, as "seam show PART.prt" lists them; several of one plate are joined with "+".
var Types = QVOpen.Weld.WeldGrooveBuilder.Types;
var shapes = {square: Types.SquareButt, v: Types.VGroove, bevel: Types.BevelGroove, u: Types.UGroove, j: Types.JGroove,
              "flared-v": Types.FlaredVGroove, "flared-bevel": Types.FlaredBevelGroove};
if (args.length < 5 || args.length > 6 || !shapes.hasOwnProperty(args[2].toLowerCase()))
    throw "groove.js needs the top face of each plate, a shape (" + Object.keys(shapes).join(", ") +
          "), the depth and the angle, such as O2/F.6 O3/F.6 v 10 60";

function pick(collector, names) {
    collector.ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule(names.split("+").map(QVOpen.find))]);
}

var groove = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateWeldGroove1Builder(null);
pick(groove.GetFaceset1(), args[0]);
pick(groove.GetFaceset2(), args[1]);
groove.SetType(shapes[args[2].toLowerCase()]);
groove.GetPenetrationdepth().SetFormula(args[3]);
groove.GetGrooveangle().SetFormula(args[4]);
if (args.length > 5) {
    groove.SetIsrootopening(true);
    groove.GetRootopening().SetFormula(args[5]);
}
groove.Commit();
var made = groove.GetCommittedObjects(); // links, if there are any, the weld, and their set
var weld = made[made.length - 2], inches = QVOpen.find("").GetPartunits() === QVOpen.Part.Units.Inches;
print("welded " + weld.GetName() + "  " + Number(weld.GetBodies()[0].GetVolume().toPrecision(6)) + (inches ? " in3" : " mm3"));
groove.Destroy();
