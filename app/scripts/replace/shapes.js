// Which plates of the design get another shape: the bodies of a component, also where it shows again, or some of the part itself.
function platesToChange() {
    if (plates[0] !== root)
        return gather(uses, function (use) { return use.part === plates[0] ? use.component.GetBodies() : []; }).filter(QVOpen.Weld.Inventory.IsPlate).map(id);
    function shapes() {
        var all = {};
        root.GetBodies().filter(QVOpen.Weld.Inventory.IsPlate).forEach(function (body) {
            var box = body.GetBox();
            all[id(body)] = [body.GetVolume(), body.GetArea()].concat(gather(axes, function (x) { return [box.Min[x], box.Max[x]]; })).map(round).join();
        });
        return all;
    }
    var before = shapes(), after = onTrial(function () {
        QVOpen.quietly(function () { QVOpen.PlateCollection(root).Replace(args[1]); });
        return shapes();
    });
    return Object.keys(before).filter(function (name) { return before[name] !== after[name]; });
}
