// Exports the welds of a part:  seam run export.js PART.prt FILE [TEMPLATE]
//
// FILE.csv gets a table of their attributes; "-" shows it. FILE.xml gets the welding joints, with points and normals,
// also those of components, wherever the assembly shows them. Each line of a TEMPLATE chooses a column and may rename
// it, "Weld_Type;Type", or renames a type, "Fillet T-Joint;FT". It may also name attributes of the connected parts.
// Without one, all attributes are exported.
if (args.length < 1) throw "export.js needs a file to write, such as welds.csv or joints.xml";

var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part), joints = /\.xml$/i.test(args[0]);
function jointsIn(components) {
    return components.reduce(function (all, c) {
        var own = c.GetCurves().filter(function (curve) { return curve.HasUserAttribute("Joint_Type"); });
        return all.concat(own, jointsIn(c.GetChildren()));
    }, []);
}
var features = QVOpen.Features.FeatureCollection(part).GetContents();
if (!joints) // in a collaborative design each weld has a part of its own
    QVOpen.PDM.CollaborativeDesign.GetDesignFeatures(part).forEach(function (published) {
        features = features.concat(published.GetTrackedObjects().filter(function (o) { return o.GetFeatureType; }));
    });
var welds = features.reduce(function (all, feature) {
    if (feature.GetFeatureType() === "WELD_JOINT") return all.concat(feature.GetCurves());
    return !joints && feature.HasUserAttribute("ID") ? all.concat([feature]) : all;
}, joints ? jointsIn(part.GetComponents()) : []);
if (welds.length === 0) throw "the part has no " + (joints ? "welding joints" : "welds of its own");

var builder = joints ? manager.CreateExportWeldJointBuilder() : manager.CreateExportWeldBuilder();
builder.GetWeldPoints().Set(welds);
if (joints) builder.SetOutputfaceinfo(QVOpen.Weld.ExportWeldJointBuilder.OutputFaceInfoTypes.All);
if (args[0] === "-") builder.SetOutput(QVOpen.Weld.ExportWeldBuilder.OutputType.InformationWindow);
else builder.SetCsvFileName(args[0]);

if (args.length > 1) {
    builder.SetConnectedPartAttrToggle(true);
    builder.SetTemplateFileName(args[1]);
    try { builder.OpenFromFile(); } catch (e) { throw "the template " + args[1] + " cannot be read"; }
    if (!joints && !builder.GetExportedAttributes().length) throw "the template " + args[1] + " names no attribute of these welds";
} else
    builder.ReadAttributesFromWelds();
builder.Commit();
builder.Destroy();
