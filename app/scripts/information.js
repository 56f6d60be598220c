// Lists all welds, datums and measurements with their total length and volume:  seam run information.js PART.prt [brief]
//
// Those of components count as often as the assembly shows them. "brief" leaves out the attributes of each.
if (args.length > 1 || (args.length && args[0] !== "brief")) throw 'information.js takes nothing after the part but "brief"';
var part = QVOpen.find("");
function hasId(object) { return object.HasUserAttribute("ID"); }
function inComponents(components) {
    return components.reduce(function (all, c) {
        return all.concat(c.GetBodies().filter(hasId), inComponents(c.GetChildren()));
    }, []);
}
var own = QVOpen.Features.FeatureCollection(part).GetContents().reduce(function (all, feature) {
    return all.concat(feature.GetFeatureType() === "WELD_JOINT" ? feature.GetCurves() : [feature].filter(hasId));
}, []);

var report = QVOpen.Weld.WeldManager(part).CreateInformationBuilder();
report.GetFabricationobjects().Set(own.concat(inComponents(part.GetComponents())));
report.SetOutputlengthandvolume(true);
report.SetOutputattributes(args[0] !== "brief");
report.SetConnectedtoinformation(args[0] === "brief");
report.Commit();
report.Destroy();
