// One weld of each kind, under its name in `made`. The plates: a base, a web, a lid with a hole, a neighbour of the
// base, a prism, and a rib.
var W = QVOpen.Weld, plates = plates || part.GetBodies(), base = plates[0], web = plates[1], lid = plates[2], made = {}, b;
var floor = function () { return face(base, 150, 100, 10); }, top = face(lid, 160, 140, 14);
function onLid(b) {
    [top, floor()].forEach(function (f) {
        var faces = b.NewFaceSets();
        pickFaces(faces.GetFaceselect(), [f]);
        b.GetFacesetslist().Append(faces);
    });
    b.SetConstructionmethod(W.JointmarkBuilder.Method.Points);
    b.UpdateReferenceSheet(true);
    return b;
}

face(plates[5], 250, 20, 35).SetUserAttribute("MOLD_FACE", "YES");
b = builders().CreateJointBuilder(null);
b.GetShipcomponent().Set([base, plates[5]]);
b.ShowJoints();
made.joint = finishAll(b)[0];

made.fillet = fillets(floor(), face(web, 50, 44, 35))[0];
made.other = fillets(floor(), face(web, 50, 36, 35))[0];
made.transform = translated(made.fillet, 0, 20, 0);
made.declared = declared(plates[4], [edge(plates[4], 50, 100, 10)], [floor()], {});
made.bead = bead({on: [floor()], path: {along: [line(10, 150, 90, 150, 10)]}});
made.fill = fills({on: [floor()], corners: [10, 170, 40, 190]})[0];

b = builders().CreatePlugSlotBuilder(null);
pickFaces(b.GetFace1(), [top]);
pickFaces(b.GetFace2(), [floor()]);
pickCurves(b.GetEdge1(), top.GetHoleEdges());
made.plug = weldsOf(finishAll(b)[0])[0];

b = builders().CreateDatumPinBuilder(null);
b.SetCustomtypename("pin");
pickCurves(b.GetBoundarycurve(), top.GetHoleEdges());
b.InitializeAxis();
made.pin = finish(b);

b = builders().CreateSurfaceWeldBuilder(null);
pickCurves(b.GetBoundary(), [line(220, 100, 280, 100, 10)]);
pickFaces(b.GetPanel(), [floor()]);
made.surface = finish(b);

b = onLid(builders().CreatePointMarkBuilder(null));
b.GetSelectpointsobject().Set([point(130, 110, 14), point(130, 130, 14)]);
b.AppendPointsOverride(false);
made.mark = finishAll(b)[1];

b = onLid(builders().CreateJointmarkBuilder(null));
b.GetSelectpointsobject().Set([point(190, 110, 14)]);
b.SetVector(QVOpen.DirectionCollection(part).CreateDirection(O, X));
b.AppendPoints(false, b.CreateSymbolCurve("arrow.prt", "ARROW"));
made.jointmark = finishAll(b)[1];

b = builders().CreateWeldPointBuilder(null);
[top, floor()].forEach(function (f, i) { b.SetFaceSet(i, [f]); });
b.CommitFaceSets();
b.CommitReferenceSheets(W.WeldOverlapStatus.Creation);
var guide = QVOpen.SectionCollection(part).CreateSection();
pickCurves(guide, [edge(b.GetReferenceSheets().GetBodies()[0], 160, 180, 14)]);
b.SetLocation(W.WeldPointLocation.AlongGuideEdge);
b.SetFirstSection(guide);
b.CommitSection(b.CreateOffsetCurve());
b.CalculateWeldPoints();
finish(b);
made.spot = features().GetContents().filter(function (f) { return /^WELD_POINT(BC)?$/.test(f.GetFeatureType()); })[0];

made.groove = grooves(floor(), face(plates[3], 350, 100, 10), "VGroove")[0];

b = builders().CreateCompoundWeldBuilder(null);
b.GetSide1welds().Add(made.fillet);
b.GetSide2welds().Add(made.other);
made.compound = finish(b);
