// A site's own rule: every new weld is stamped with the shop that makes it. Here it is tried on fillets:
//     build/seam run app/scripts/site_rules.js PART.prt FACE1 FACE2 LEG SHOP -o PART.prt
if (args.length < 2) throw "site_rules.js needs what fillet.js does, and a shop, such as O2/F.6 O3/F.4 5 Hall2";
var shop = args.pop();

QVOpen.Weld.CustomManager.AddModifyFeatureHandler(function (command) {
    command.GetFeatureInformation().forEach(function (weld) {
        if (!weld.IsNewlyCreated) return;
        weld.Feature.SetUserAttribute("SHOP", shop);
        print(weld.Feature.GetName() + " is made in " + shop);
    });
});
QVOpen.include("fillet.js"); // or any other command
