// Welds two plates:  seam run fillet.js PART.prt FACE1 FACE2 LEG -o PART.prt
//
// The faces are those that "seam show PART.prt" lists; several of one plate are joined with "+": O3/F.3+O3/F.4
if (args.length !== 3) throw "fillet.js needs a face of each plate and the leg length, such as O2/F.6 O3/F.4 5";

function pick(collector, names) {
    var inComponent = {}; // a rule picks in one component
    names.split("+").forEach(function (name) {
        var way = name.match(/^(C\d+\/)*/)[0];
        inComponent[way] = (inComponent[way] || []).concat([QVOpen.find(name)]);
    });
    collector.ReplaceRules(Object.keys(inComponent).map(function (way) {
        return QVOpen.ScRuleFactory.CreateFaceRule(inComponent[way]);
    }));
}

var fillet = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateFilletBuilder(null);
fillet.SetExtendedges(QVOpen.Weld.FilletBuilder.EnumExtendEdges.Automatic); // plates need not touch exactly
pick(fillet.GetFaceset1(), args[0]);
pick(fillet.GetFaceset2(), args[1]);
fillet.GetFirstleg().SetFormula(args[2]);
fillet.GetSecondleg().SetFormula(args[2]);
fillet.Commit();
var made = fillet.GetCommittedObjects(); // linked faces, if there are any, the weld, and their set
var weld = made[made.length - 2], inches = QVOpen.find("").GetPartunits() === QVOpen.Part.Units.Inches;
// It ends where a plate has no room for it, which the volume tells.
print("welded " + weld.GetName() + "  " + Number(weld.GetBodies()[0].GetVolume().toPrecision(6)) + (inches ? " in3" : " mm3"));
fillet.Destroy();
