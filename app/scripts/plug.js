// Fills every hole of a top face with a plug or slot weld:
//
//     build/seam run app/scripts/plug.js PART.prt TOP BOTTOM DEPTH -o PART.prt
//
// TOP is the face that has the holes, BOTTOM the face of the plate beneath it, as "seam show PART.prt" lists them; several of
// one plate are joined with "+".
// DEPTH counts from BOTTOM up along the hole: the thickness of the top plate fills its upright holes. A hole that has its weld
// gets no second one: that one takes the new depth, and keeps its name, labels and all else.
if (args.length !== 3) throw "plug.js needs the top face, the face beneath it and the depth, such as O3/F.6 O2/F.6 5";
var depth = QVOpen.length(args[2], "the depth");

QVOpen.include("shared/library.js");
var part = QVOpen.find(""), tops = found(args[0]), bottoms = found(args[1]), rules = QVOpen.ScRuleFactory;
tops.concat(bottoms).forEach(function (face) { if (!face.GetHoleEdges) throw id(face) + " is no face"; });
var holes = gather(tops, function (top) {
    for (var all = []; all.length < top.GetHoleCount();) all.push(top.GetHole(all.length));
    return all;
});
if (!holes.length) throw args[0] + " has no hole";

var manager = QVOpen.Weld.WeldManager(part);
var there = QVOpen.Weld.Inventory.GetWelds(part).filter(function (shown) { return shown.Weld.GetFeatureType() === "WELD_PLUGSLOT"; });
function isIn(edges, shown) { // its rim lies on the wall of the hole
    var walls = gather(edges, function (edge) { return edge.GetFaces(); }).filter(function (face) { return !has(tops, face); });
    var rim = shown.Objects[0].GetFaces()[0].GetEdges()[0];
    return rim && walls.some(function (wall) { return wall.GetDistance(rim.GetStartPoint()) < 1e-3; });
}
// A hole that cannot be filled leaves the others as they are.
function fill(edges) {
    var old = there.filter(function (shown) { return isIn(edges, shown); })[0];
    if (old && !old.IsOwn) {
        print("left " + id(edges[0]) + ": " + old.Weld.GetName() + " fills it, in the file of " + id(old.Component));
        return true;
    }
    var plug = manager.CreatePlugSlotBuilder(old ? old.Weld : null), before = round(plug.GetContourdepth().GetValue());
    plug.GetFace1().ReplaceRules([rules.CreateFaceRule(tops)]);
    plug.GetFace2().ReplaceRules([rules.CreateFaceRule(bottoms)]);
    plug.GetEdge1().ReplaceRules([rules.CreateEdgeRule(edges)]);
    plug.GetContourdepth().SetFormula(depth);
    try {
        var weld = plug.Commit(), volume = round(QVOpen.Weld.Sizes.GetSize(weld, "Weld Volume")) + " " + unitOf(part) + "3";
        print("welded " + weld.GetName() + (old ? " anew, " + args[2] + " deep in place of " + before : "") + "  " + volume);
    } catch (e) {
        if (e.code !== 3630151) throw e;
        print("not welded: " + edges[0].GetJournalidentifier() + ": " + e.message);
        return false;
    } finally {
        plug.Destroy();
    }
    return true;
}
if (!holes.filter(fill).length) throw "no hole of " + args[0] + " lies over " + args[1];
