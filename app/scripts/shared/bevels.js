// The bevels in the plates of a part: [{feature, curves}], with the curves of the joints that they are cut along.
function bevelsIn(part) {
    return QVOpen.Features.FeatureCollection(part).GetContents().filter(isBevelOfOpenJoint).map(function (feature) {
        var edit = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateEdgePrepBuilder(feature);
        var curves = edit.GetWeldobjects().GetObjects();
        edit.Destroy();
        return {feature: feature, curves: curves};
    });
}
function isBevel(feature) { return /WELD_PREPARATION/.test(feature.GetFeatureType()); }
// A plate that another assembly uses, too, may have bevels for the joints there: these come from the plate alone.
function isBevelOfOpenJoint(feature) {
    return isBevel(feature) && feature.GetParents().some(function (f) { return !f.GetBodies().length && !isBevel(f); });
}
// Only their own assembly can cut them again.
function hasLostBevelsOfOthers(part) {
    return QVOpen.Features.FeatureCollection(part).GetContents().some(function (f) {
        return isBevel(f) && !isBevelOfOpenJoint(f) && f.GetDiagnostics().length > 0;
    });
}
// How much higher the second of two flat sides lies than the first, as they look. Rolled ones are taken to be level.
function stepBetween(sides) {
    if (sides.some(function (face) { return !face || face.GetKind() !== QVOpen.Face.Kind.Plane; })) return 0;
    var first = sides[0].GetMiddle();
    return dot(first.Normal, way(first.Point, sides[1].GetMiddle().Point));
}
