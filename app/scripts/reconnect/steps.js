// Bevels whose plate has become thinner or thicker.
QVOpen.include("../shared/steps.js");
function nameAllMisfits(features) {
    QVOpen.Session.SetUndoMark(true, "steps"); // reading them leaves traces in the part
    features.filter(function (feature) { return feature.GetFeatureType() !== "Surface Weld"; }).forEach(nameMisfits);
    QVOpen.Session.UndoToMark("steps");
}
