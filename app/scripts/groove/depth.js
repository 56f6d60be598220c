// Gives groove welds another depth. They keep their names, labels and all else.
function giveDepth(names, depth) {
    function all() {
        return QVOpen.PDM.CollaborativeDesign.GetFeatures(part).filter(function (feature) {
            return feature.HasUserAttribute("Weld_Type") && /^GROOVE/.test(feature.GetUserAttribute("Weld_Type"));
        });
    }
    function nameOfWeld(weld) { return weld.GetUserAttribute("ID"); }
    QVOpen.each(names, all().map(nameOfWeld)).forEach(function (name) {
        var weld = all().filter(function (weld) { return nameOfWeld(weld) === name; })[0];
        if (!weld) throw "there is no groove weld " + name;
        var groove = manager.CreateWeldGroove1Builder(weld), old = groove.GetPenetrationdepth().GetValue();
        if (!groove.GetWeldsymmetric()) throw name + " has a depth for each plate: weld it anew";
        groove.GetPenetrationdepth().SetFormula(depth);
        if (old !== depth) groove.Commit(); // perhaps another segment of the same weld has brought it
        groove.Destroy();
        print("welded " + name + " anew, " + depth + " deep in place of " + round(old));
    });
}
