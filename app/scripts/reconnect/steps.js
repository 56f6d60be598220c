// Bevels whose plate has become thinner or thicker.
QVOpen.include("../shared/steps.js");
var root = part, parts = once([part].concat(components.map(function (c) { return c.use.GetPrototype(); })));
function nameMisfits(features) {
    QVOpen.Session.SetUndoMark(true, "steps"); // reading them leaves traces in the part
    gather(features.filter(function (feature) {
        return feature.GetFeatureType() === "WELD_JOINT" && !feature.GetSuppressed() && !says(feature, [3630154, 3630200]);
    }), function (joint) { return joint.GetCurves(); }).forEach(nameMisfit);
    QVOpen.Session.UndoToMark("steps");
}
