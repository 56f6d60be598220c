// Bevels whose plate has become thinner or thicker.
QVOpen.include("../shared/steps.js");
var root = part, parts = once([part].concat(components.map(function (c) { return c.use.GetPrototype(); })));
function nameAllMisfits(features) {
    QVOpen.Session.SetUndoMark(true, "steps"); // reading them leaves traces in the part
    features.filter(function (feature) { return feature.GetFeatureType() !== "Surface Weld"; }).forEach(nameMisfits);
    QVOpen.Session.UndoToMark("steps");
}
