// Mirrors all welds of a part in a plane:  seam run mirror.js PART.prt X Y Z NX NY NZ [convert] -o PART.prt
//
// The plane goes through the point and has the normal. The copies follow their originals; with "convert" they become
// welds of their own. Those of datums always are. reconnect.js puts copies on the plates at their new places.
var numbers = args.slice(0, 6).map(Number);
if (numbers.length < 6 || numbers.some(isNaN) || (args.length > 6 && args[6] !== "convert"))
    throw "mirror.js needs a point and a normal, and then perhaps \"convert\", such as 0 40 0 0 1 0";
function triple(i) { return {X: numbers[i], Y: numbers[i + 1], Z: numbers[i + 2]}; }

var part = QVOpen.find(""), Weld = QVOpen.Weld, manager = Weld.WeldManager(part), own = args.length > 6;
var plane = QVOpen.PlaneCollection(part).CreatePlane(triple(0), triple(3));
var features = QVOpen.PDM.CollaborativeDesign.GetFeatures(part);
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
        var title = ["Weld_Type", "Datum Type", "Measurement Type"].filter(function (t) { return weld.HasUserAttribute(t); })[0];
        var type = weld.GetUserAttribute(title);
        (types[type] = types[type] || []).push(weld);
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
    points.SetMirrorByType(true);
    points.SetPointMethod(Weld.WeldPointMethod.Mirror);
    points.SetOutputType(own ? Weld.OutputType.Fixed : Weld.OutputType.Associative);
    points.SetMirrorPlane(plane);
    points.SetMirrorTranslateReferenceObjects(welds);
    points.Commit();
    var made = points.GetCommittedObjects();
    points.Destroy();
    return made;
});

// A datum holds its own panel, and its image the mirrored one.
function three(datum, titles) {
    var values = titles.map(function (title) { return datum.GetUserAttribute(title); });
    return {X: values[0], Y: values[1], Z: values[2]};
}
function mirroredDirection(d) {
    var n = triple(3), twice = 2 * (n.X * d.X + n.Y * d.Y + n.Z * d.Z) / (n.X * n.X + n.Y * n.Y + n.Z * n.Z);
    return {X: d.X - twice * n.X, Y: d.Y - twice * n.Y, Z: d.Z - twice * n.Z};
}
function mirroredPoint(p) {
    var o = triple(0), way = mirroredDirection({X: p.X - o.X, Y: p.Y - o.Y, Z: p.Z - o.Z});
    return {X: o.X + way.X, Y: o.Y + way.Y, Z: o.Z + way.Z};
}
function copyDatum(datum, builder, take) {
    builder.GetDeriveddatum().SetValue(datum);
    take(builder);
    var copy = builder.Commit();
    builder.Destroy();
    for (var n = 1; datum.HasUserAttribute("Connected Part " + n); ++n) // reconnect.js looks for panels of those that name one
        copy.SetUserAttribute("Connected Part " + n, datum.GetUserAttribute("Connected Part " + n));
    print("mirrored " + datum.GetName() + " to " + copy.GetName() + ", a datum of its own");
    ++copied;
}
weldsOf(["WELD_BODY_LOCATOR_SURFACE"]).forEach(function (datum) {
    copyDatum(datum, manager.CreateDatumSurfaceBuilder(null), function (surface) {
        surface.SetType(Weld.DatumSurfaceBuilder.Types.Mirror);
        surface.SetMirrorplane(plane);
        surface.UpdateWithReferenceDatum();
    });
});
weldsOf(["WELD_BODY_LOCATOR_PIN"]).forEach(function (datum) {
    copyDatum(datum, manager.CreateDatumPinBuilder(null), function (pin) {
        pin.UpdateWithDerivedDatum();
        pin.SetDerived(false);
        pin.GetBoundarycurve().Clear();
        pin.GetAdditionalreferences().Clear();
        pin.SetDirectionaxis(QVOpen.AxisCollection(part).CreateAxis(
            mirroredPoint(three(datum, ["X_Pos", "Y_Pos", "Z_Pos"])),
            mirroredDirection(three(datum, ["AXIS_DIRECTION_X", "AXIS_DIRECTION_Y", "AXIS_DIRECTION_Z"]))));
    });
});
if (!copied) throw "The part has no weld that could be mirrored";
