// The lengths with which each builder starts, in a part in millimetres and in one in inches. Most are round numbers in
// either unit; tolerances and the segments of an edited joint have the same size in both.
var W = QVOpen.Weld, welds = W.WeldManager(part), inch = args[0] === "inch" ? 1 : 0;
function starts(what, b, lengths) {
    for (var name in lengths) {
        var v = QVOpen.getProperty(b, name), due = lengths[name][inch];
        if (v && v.GetValue) v = v.GetValue();
        if (!(Math.abs(v - due) < 1e-6)) print(what + "." + name + ": " + v + ", not " + due);
    }
    return b;
}
var three = [3, 0.118], quarter = [6.25, 0.25], tolerance = [0.0254, 0.001];
starts("AutoPoint", welds.CreateAutoPointBuilder(null), {
    DistanceFromEnds: [15, 0.5], FaceGapDistance: [1.5, 0.05], MaximumBendRadius: [16, 0.75],
    MaximumCenterlineWidth: [100, 4], MaximumSingleThickness: [2, 0.08], MaximumSpacingBetweenPoints: [50, 2],
    MinimumFlangeWidth: [6, 0.25], MinimumSpacingBetweenPoints: [25, 1], OffsetDistanceFromEdge: quarter,
    ReuseMatchTolerance: [1, 0.04], UniformSpacingTolerance: [4, 0.16]
});
var datum = {DirectionLength: [20, 1], PlaneHeight: [20, 1], PlaneWidth: [20, 1], ModelingTolerance: [0.0254, 0.0254]};
starts("DatumPin", welds.CreateDatumPinBuilder(null), datum);
datum.GridSnapTolerance = [1, 0.05];
starts("DatumSurface", welds.CreateDatumSurfaceBuilder(null), datum);
starts("EasyPattern", welds.CreateEasyPatternBuilder(null), {
    BackEdgeOffset: [2, 0.08], GridIncrement: [25, 1], Height: [25, 1], LengthAndWidth: [5, 0.02],
    MaximumSpacing: [20, 0.8], MinimumFlangeWidth: [6, 0.25], TrimEdgeOffset: [2, 0.08]
});
starts("ExportJoint", welds.CreateExportWeldJointBuilder(), {ChordalTolerance: [2.54, 0.1]});
starts("Fill", welds.CreateFillBuilder(null), {ExtendDistance: [-15, -0.5], ExtrudeHeight: [1, 1], Width: [5, 5]});
starts("Fillet", welds.CreateFilletBuilder(null), {
    ContourHeight: [1.875, 0.073818], ExtensionDistance: tolerance, FirstLeg: [6.25, 0.246062],
    SecondLeg: [6.25, 0.246062], SegmentLength: [3, 0.11811], Spacing: [3, 0.11811]
});
starts("Groove", welds.CreateWeldGroove1Builder(null), {
    ContourHeight: three, GrooveRadius: [1, 0.04], PenetrationDepth: three, RootOpening: three, RootPenetration: three,
    SegmentLength: three, Spacing: three
});
starts("Guide", welds.CreateJointmarkBuilder(null).NewGuide(), {OffsetDistance: quarter, Spacing: [50, 2]});
starts("PlugSlot", welds.CreatePlugSlotBuilder(null), {ContourDepth: [2.54, 0.1], ContourHeight: [2.54, 0.1]});
starts("SurfaceWeld", welds.CreateSurfaceWeldBuilder(null), {Thickness: [12.2, 0.5], Width: [12.2, 0.5]});
starts("Transform", welds.CreateTransformBuilder(null), {ConnectedPartTolerance: tolerance});
starts("WeldPoint", welds.CreateWeldPointBuilder(null), {
    CustomCylinderAbove: [0.5, 0.02], CustomRadius: [0.5, 0.02], CustomTotalCylinderLength: [1, 0.04],
    DistanceTolerance: [0.025, 0.001], EndDistance: quarter, MeasurementDefaultHeight: [10, 0.4],
    MeasurementDefaultWidth: [3, 0.12], OffsetDistance: quarter, SpacingNumber: [12.5, 0.5], StartDistance: quarter
});
// The site of the test offers these sizes for beads and pins.
starts("BeadSize", welds.CreateWeldBeadBuilder(null).NewSize(), {
    RectangleBase: [7, 0.3], RectangleHeight: [2, 0.1], SemiMajor: [5, 0.2], SemiMinor: [5, 0.2],
    TubeDiameter: [10, 0.4]
});
var pin = welds.CreateDatumPinBuilder(null);
pin.SetCustomtypename("Pin");
starts("Pin", pin, {CustomRadius: [4, 0.2], CustomAboveLength: [6, 0.3], CustomTotalLength: [7, 0.5]});

var b = starts("Joint", welds.CreateJointBuilder(null), {MaximumFaceGap: tolerance});
b.GetShipcomponent().Set(part.GetBodies());
b.ShowJoints();
b.Commit();
var joint = b.GetCommittedObjects()[0];
b.Destroy();
starts("edited Joint", welds.CreateJointBuilder(joint), {
    SplitLength: [1000, 1000 / 25.4], SpacingLength: [100, 100 / 25.4]
});
