// Mirrors all welds of a part in a plane:
//
//     build/seam run app/scripts/mirror.js PART.prt X,Y,Z NX,NY,NZ [convert] -o PART.prt
//
// The plane goes through the point and has the normal. The copies follow their originals; with "convert" they become
// welds of their own. Those of datums always are, and those of groove welds, as only these cut their plates. reconnect.js
// puts copies on the plates at their new places.
// Welds whose mirror images are there already are named and left alone, so the script can run again after new welds.
var own = args[args.length - 1] === "convert", points = QVOpen.points(own ? args.slice(0, -1) : args);
if (points.length !== 2) throw "mirror.js needs a point and a normal, and then perhaps \"convert\", such as 0,40,0 0,1,0";
var origin = points[0], normal = points[1];

QVOpen.include("shared/library.js");
QVOpen.include("shared/titles.js");
var part = QVOpen.find(""), Weld = QVOpen.Weld, manager = Weld.WeldManager(part);
var madePlane;
function plane() { // for those who need one
    return madePlane = madePlane || QVOpen.PlaneCollection(part).CreatePlane(origin, normal);
}
var features = QVOpen.PDM.CollaborativeDesign.GetFeatures(part);
var copied = 0, left = {}; // names by the reason
function leave(weld, reason) { (left[reason] = left[reason] || []).push(weld.GetName() || id(weld)); }

function dot(u, v) { return u.X * v.X + u.Y * v.Y + u.Z * v.Z; }
function moved(p, times) { return {X: p.X + times * normal.X, Y: p.Y + times * normal.Y, Z: p.Z + times * normal.Z}; }
function mirroredPoint(p) { return moved(p, 2 * (dot(normal, origin) - dot(normal, p)) / dot(normal, normal)); }

function typeOf(weld) { return titlesOn(weld, "Type").map(function (title) { return weld.GetUserAttribute(title); })[0] || ""; }
function place(weld, move) { // the odd fraction keeps round coordinates away from where rounding turns
    var p = weld.HasUserAttribute("X_Pos") ? Weld.Sizes.GetPlace(weld, null) : weld.GetBodies()[0].GetCentroid();
    if (move) p = move(p);
    return [typeOf(weld)].concat(axes.map(function (x) { return Math.round(p[x] * 100 + 0.1234); })).join(" ");
}
var taken = {};
var welds = features.filter(function (f) { return f.HasUserAttribute("X_Pos") || f.GetBodies().length; });
welds.forEach(function (weld) { taken[place(weld)] = true; });
function weldsOf(types) {
    return welds.filter(function (weld) {
        if (!has(types, weld.GetFeatureType())) return false;
        var isNew = !taken[place(weld, mirroredPoint)];
        if (!isNew) leave(weld, "mirrored already");
        return isNew;
    });
}
function report(welds, copies) {
    copies.forEach(function (copy, i) {
        var follows = copy.GetFeatureType() === "WELD_MIRROR" || (!own && !has(seams, copy.GetFeatureType()));
        print("mirrored " + welds[i].GetName() + " to " + copy.GetName() + (follows ? "" : ", a weld of its own"));
    });
    copied += copies.length;
}

var seams = ["FILLET_WELD", "WELD_GROOVE", "WELD_BEAD", "WELD_FILL", "WELD_PLUGSLOT", "USER_DEFINED_WELD"];
var copyTypes = ["WELD_MIRROR", "WELD_TRANSLATE"];
function hasOriginal(weld) { // copies of copies lead to an ordinary weld
    return has(seams, weld.GetFeatureType()) || weld.GetParents().some(function (parent) {
        return has(seams.concat(copyTypes), parent.GetFeatureType()) && hasOriginal(parent);
    });
}
function cutsPlates(weld) {
    return weld.HasUserAttribute("QV_PREPARED_EDGES") && weld.GetUserAttribute("QV_PREPARED_EDGES") === "Yes" && hasOriginal(weld);
}
var beads = weldsOf(seams.concat(copyTypes)).filter(function (weld) {
    var canBeMade = !own || hasOriginal(weld);
    if (!canBeMade) leave(weld, "a copy whose original is gone, which only has copies: mirror.js makes them without \"convert\"");
    return canBeMade;
});
if (beads.length) {
    var mirror = manager.CreateTransformBuilder(null);
    beads.forEach(function (weld) { mirror.GetFeatures().Add(weld); });
    mirror.SetMirrorplane(plane());
    mirror.Commit();
    var copyAt = {}; // by their places: welds on both sides of one joint have the same parents
    mirror.GetCommittedObjects().forEach(function (copy) { if (copy.GetBodies().length) copyAt[place(copy)] = copy; });
    var copies = beads.map(function (weld) { return copyAt[place(weld, mirroredPoint)]; });
    mirror.Destroy();
    Weld.CustomManager.ConvertTransformWeld(copies.filter(function (copy, i) { return own || cutsPlates(beads[i]); }));
    report(beads, copies);
}

// An image follows its mark; in a workset by a linked point, as that lies in another part.
function sourceOf(mark) {
    var parents = mark.GetParents();
    parents.forEach(function (f) { if (f.GetFeatureType() === "LINKED_POINT") parents = parents.concat(f.GetParents()); });
    return parents.filter(function (f) { return f.GetFeatureType() === mark.GetFeatureType(); })[0];
}
// Spots have builders of their own, which copy one type at a time.
function mirrorSpots(featureTypes, copy) {
    var types = byKey(weldsOf(featureTypes).filter(function (weld) {
        var isImage = /MARK/.test(weld.GetFeatureType()) && sourceOf(weld);
        if (isImage) leave(weld, "an image itself, and marks are mirrored only once");
        return !isImage;
    }), typeOf);
    for (var type in types)
        report(types[type], copy(types[type]).filter(function (f) { return f.HasUserAttribute("ID"); }));
}
function copyMarks(marks, sources) {
    marks.SetConstructionmethod(Weld.JointmarkBuilder.Method.Mirror);
    marks.SetPlane(plane());
    marks.SetAssociativity(!own);
    marks.SetCreatesinglefeatures(own); // which stay whole without their originals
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
    points.SetMirrorByType(true);
    points.SetPointMethod(Weld.WeldPointMethod.Mirror);
    points.SetOutputType(own ? Weld.OutputType.Fixed : Weld.OutputType.Associative);
    points.SetMirrorPlane(plane());
    points.SetMirrorTranslateReferenceObjects(welds);
    points.Commit();
    var made = points.GetCommittedObjects();
    points.Destroy();
    return made;
});

// A datum holds its own panel, and its image the mirrored one.
var datums = []; // the images
function copyDatum(datum, builder) {
    builder.GetDeriveddatum().SetValue(datum);
    builder.MirrorDerivedDatum(plane());
    var copy = builder.Commit();
    builder.Destroy();
    plateTitlesOn(datum).forEach(function (title) { // reconnect.js looks for panels of those that name one
        copy.SetUserAttribute(title, datum.GetUserAttribute(title));
    });
    print("mirrored " + datum.GetName() + " to " + copy.GetName() + ", a datum of its own");
    datums.push(copy);
    ++copied;
}
weldsOf(["WELD_BODY_LOCATOR_SURFACE"]).forEach(function (datum) {
    copyDatum(datum, manager.CreateDatumSurfaceBuilder(null));
});
weldsOf(["WELD_BODY_LOCATOR_PIN"]).forEach(function (datum) {
    copyDatum(datum, manager.CreateDatumPinBuilder(null));
});
if (datums.length) { // they take the panels that they lie on; the others say that they have none
    var finder = manager.CreateConnectedFaceFinderBuilder(datums);
    finder.Reconnect(false, false);
    finder.Destroy();
}
var others = {"Surface Weld": "surface.js lays one on the mirrored panel", WELD_JOINT: "joints.js finds those of the mirrored plates",
              "Compound Weld": "it only holds its welds together, whose images stay single"};
features.forEach(function (f) {
    if (others[f.GetFeatureType()]) leave(f, others[f.GetFeatureType()]);
});
for (var reason in left) print("left " + QVOpen.ranges(left[reason]) + ": " + reason);
var areOthersLeft = nameOtherFiles("mirror.js");
if (!copied && !reason && !areOthersLeft) throw "The part has no weld that could be mirrored";
