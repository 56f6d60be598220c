// Mirrors all welds of a part in a plane:  seam run mirror.js PART.prt X Y Z NX NY NZ [convert] -o PART.prt
//
// The plane goes through the point and has the normal. The copies follow their originals; with "convert" they become
// welds of their own.
var numbers = args.slice(0, 6).map(Number);
if (numbers.length < 6 || numbers.some(isNaN) || (args.length > 6 && args[6] !== "convert"))
    throw "mirror.js needs a point and a normal, and then perhaps \"convert\", such as 0 40 0 0 1 0";
function triple(i) { return {X: numbers[i], Y: numbers[i + 1], Z: numbers[i + 2]}; }

var part = QVOpen.find(""), Weld = QVOpen.Weld, manager = Weld.WeldManager(part), own = args.length > 6;
var plane = QVOpen.PlaneCollection(part).CreatePlane(triple(0), triple(3));
var features = QVOpen.Features.FeatureCollection(part).GetContents();
QVOpen.PDM.CollaborativeDesign.GetDesignFeatures(part).forEach(function (published) { // welds of a workset
    published.GetTrackedObjects().forEach(function (object) {
        if (object.GetFeatureType && features.indexOf(object) < 0) features.push(object);
    });
});
var copied = 0;
function weldsOf(types) {
    return features.filter(function (f) {
        return types.indexOf(f.GetFeatureType()) >= 0 && (f.GetBodies().length || f.HasUserAttribute("ID"));
    });
}
function report(welds, copies) {
    copies.forEach(function (copy, i) {
        var follows = copy.GetFeatureType() === "WELD_MIRROR" || !own;
        print("mirrored " + welds[i].GetName() + " to " + copy.GetName() + (follows ? "" : ", a weld of its own"));
    });
    copied += copies.length;
}

var beads = weldsOf(["FILLET_WELD", "WELD_GROOVE", "WELD_BEAD", "WELD_FILL", "WELD_PLUGSLOT", "USER_DEFINED_WELD",
                     "WELD_MIRROR", "WELD_TRANSLATE"]);
if (beads.length) {
    var mirror = manager.CreateTransformBuilder(null);
    beads.forEach(function (weld) { mirror.GetFeatures().Add(weld); });
    mirror.SetMirrorplane(plane);
    mirror.Commit();
    var copies = mirror.GetCommittedObjects();
    mirror.Destroy();
    if (own) Weld.CustomManager.ConvertTransformWeld(copies);
    report(beads, copies);
}

// Spots have builders of their own, which copy one type at a time.
function mirrorSpots(featureTypes, copy) {
    var types = {};
    weldsOf(featureTypes).forEach(function (weld) {
        var type = weld.GetUserAttribute("Weld_Type");
        types[type] = (types[type] || []).concat(weld);
    });
    for (var type in types)
        report(types[type], copy(types[type]).filter(function (f) { return f.HasUserAttribute("ID"); }));
}
function copyMarks(marks, sources) {
    marks.SetConstructionmethod(Weld.JointmarkBuilder.Method.Mirror);
    marks.SetPlane(plane);
    marks.SetAssociativity(!own);
    marks.GetSelectmirrorobject().Set(sources);
    marks.AppendPoints(false, null);
    marks.Commit();
    var made = marks.GetCommittedObjects();
    marks.Destroy();
    return made;
}
mirrorSpots(["WELD_POINTMARK_ELEMENT"], function (marks) {
    return copyMarks(manager.CreatePointMarkBuilder(null), marks);
});
mirrorSpots(["JOINTMARK ELEMENT"], function (marks) { return copyMarks(manager.CreateJointmarkBuilder(null), marks); });
mirrorSpots(["WELD_POINT", "WELD_POINTBC"], function (welds) {
    var points = manager.CreateWeldPointBuilder(null);
    points.SetPointMethod(Weld.WeldPointMethod.Mirror);
    points.SetOutputType(own ? Weld.OutputType.Fixed : Weld.OutputType.Associative);
    points.SetMirrorPlane(plane);
    points.SetMirrorTranslateReferenceObjects(welds);
    points.Commit();
    var made = points.GetCommittedObjects();
    points.Destroy();
    return made;
});
if (!copied) throw "The part has no weld that could be mirrored";
