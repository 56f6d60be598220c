// A site's own rule: every new weld is stamped with the shop that makes it. Here it is tried on one fillet:
//     build/seam run app/scripts/site_rules.js PART.prt FACE1 FACE2 LEG SHOP -o PART.prt
if (args.length < 4) throw "site_rules.js needs a face of each plate, the leg length and a shop, such as O2/F.6 O3/F.4 5 Hall2";

QVOpen.Weld.CustomManager.AddModifyFeatureHandler(function (command) {
    command.GetFeatureInformation().forEach(function (weld) {
        if (!weld.IsNewlyCreated) return;
        weld.Feature.SetUserAttribute("SHOP", args[3]);
        print(weld.Feature.GetName() + " is made in " + args[3]);
    });
});

var fillet = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateFilletBuilder(null);
fillet.GetFaceset1().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find(args[0])])]);
fillet.GetFaceset2().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find(args[1])])]);
fillet.GetFirstleg().SetFormula(QVOpen.length(args[2], "the leg length"));
fillet.GetSecondleg().SetFormula(QVOpen.length(args[2], "the leg length"));
fillet.CommitAsCommand(); // a plain Commit tells no handler
fillet.Destroy();
