// Makes as many fillets as it is told on the T-joint of app/example, one by one, and counts the thousands.
var part = QVOpen.find(""), sides = ["O2/F.6", "O3/F.4"], all = Number(args[0]);
for (var made = 0; made < all; ++made) {
    if (made % 1000 === 0) print(made);
    var fillet = QVOpen.Weld.WeldManager(part).CreateFilletBuilder(null);
    [fillet.GetFaceset1(), fillet.GetFaceset2()].forEach(function (collector, side) {
        collector.ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find(sides[side])])]);
    });
    fillet.GetFirstleg().SetFormula("5");
    fillet.GetSecondleg().SetFormula("5");
    fillet.Commit();
    fillet.Destroy();
}
print(all);
