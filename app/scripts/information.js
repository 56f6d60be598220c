// Lists all welds, datums and measurements with their total length and volume:  seam run information.js PART.prt [brief]
//
// Those of components count as often as the assembly shows them. "brief" leaves out the attributes of each.
if (args.length > 1 || (args.length && args[0] !== "brief")) throw 'information.js takes nothing after the part but "brief"';
var part = QVOpen.find("");
function hasId(object) { return object.HasUserAttribute("ID"); }
function weldsOf(component) {
    var known = {}; // a weld may show a body, curves and a point, all under its identifier
    return component.GetBodies().concat(component.GetCurves(), component.GetPoints()).filter(hasId).filter(function (object) {
        var id = object.GetUserAttribute("ID"), isFirst = !known[id];
        known[id] = true;
        return isFirst;
    });
}
var own = QVOpen.Features.FeatureCollection(part).GetContents().reduce(function (all, feature) {
    return all.concat(/WELD_JOINT/.test(feature.GetFeatureType()) ? feature.GetCurves() : [feature].filter(hasId));
}, []);

var ofComponents = QVOpen.PDM.CollaborativeDesign.GetComponents(part).reduce(function (all, component) {
    return all.concat(weldsOf(component));
}, []);

var report = QVOpen.Weld.WeldManager(part).CreateInformationBuilder();
report.GetFabricationobjects().Set(own.concat(ofComponents));
report.SetOutputlengthandvolume(true);
report.SetOutputattributes(args[0] !== "brief");
report.SetConnectedtoinformation(args[0] === "brief");
report.Commit();
report.Destroy();
