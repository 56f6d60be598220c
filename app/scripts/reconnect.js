// Puts welds back on their plates after those were replaced:  seam run reconnect.js ASSEMBLY.prt [all] -o ASSEMBLY.prt
//
// Says for each weld which faces it lies on now, and saves those about which there is no doubt. With "all" it also
// saves those with a warning: a plate has another part number than the weld names, or none, or is not quite near.
if (args.length > 1 || (args.length && args[0] !== "all")) throw 'reconnect.js takes nothing after the part but "all"';

var part = QVOpen.find("");
var builder = QVOpen.Weld.WeldManager(part).CreateConnectedFaceFinderBuilder(
    QVOpen.Features.FeatureCollection(part).GetContents());
builder.SetListfeatureset(false); // weld by weld: the spots of one set may lie on different sheets now
var tree = builder.GetConnectionfinder();

function identifier(object) { return object.GetJournalidentifier(); }

var welds = QVOpen.Features.FeatureCollection(part).GetContents().map(function (feature) {
    var plates = tree.GetFaces(feature).map(function (faces) { return faces.GetObjects().map(identifier).join("+"); });
    return {id: identifier(feature), name: feature.GetName(), plates: plates};
}).filter(function (weld) { return weld.plates.length; });

var filters = QVOpen.Weld.ConnectionFinderBuilder.FilterTypes;
tree.SetFilter(args.length ? filters.All : filters.Passed);
tree.SaveAllTree();
try {
    builder.Commit();
} catch (e) { // some cannot be built on their new plates, and are no longer marked
    print(e.message);
    builder.Commit();
}

var saved = {};
builder.GetCommittedObjects().forEach(function (weld) { saved[identifier(weld)] = true; });
builder.Destroy();
welds.forEach(function (weld) {
    var verdict = saved[weld.id] ? "saved" : weld.plates.indexOf("") >= 0 ? "a plate is missing" : "left for review";
    print(weld.name + "  " + weld.plates.map(function (faces) { return faces || "?"; }).join("  ") + "  " + verdict);
});
