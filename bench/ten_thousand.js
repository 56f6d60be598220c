// Makes as many fillets as it is told, one by one, and counts the thousands. The T-joints of app/example stand in rows, and
// each gets one on both sides.
var all = Number(args[0]), parts = QVOpen.PartCollection, yard = parts.Create("yard.prt", QVOpen.Part.Units.Millimeters);
for (var joint = 0; joint < all / 2; ++joint)
    QVOpen.Assemblies.ComponentAssembly(yard).AddComponent(
        "tee.prt", "tee", {X: joint % 100 * 300, Y: Math.floor(joint / 100) * 300, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
parts.SetDisplay(yard);
for (var made = 0; made < all; ++made) {
    if (made % 1000 === 0) print(made);
    var fillet = QVOpen.Weld.WeldManager(yard).CreateFilletBuilder(null), tee = "C" + (Math.floor(made / 2) + 2);
    var sides = [tee + "/O2/F.6", tee + (made % 2 ? "/O3/F.3" : "/O3/F.4")];
    [fillet.GetFaceset1(), fillet.GetFaceset2()].forEach(function (collector, side) {
        collector.ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find(sides[side])])]);
    });
    fillet.GetFirstleg().SetFormula("5");
    fillet.GetSecondleg().SetFormula("5");
    fillet.Commit();
    fillet.Destroy();
}
print(all);
yard.Save();
