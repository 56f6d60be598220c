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
var part = QVOpen.find(""), tops = facesNamed(args[0]), bottoms = facesNamed(args[1]), rules = QVOpen.ScRuleFactory;

var manager = QVOpen.Weld.WeldManager(part);
function builderFor(edges, old) { // with the faces of the plate that has the hole
    var plug = manager.CreatePlugSlotBuilder(old), plate = edges.length && edges[0].GetBody();
    plug.GetFace1().ReplaceRules([rules.CreateFaceRule(plate ? tops.filter(function (top) { return top.GetBody() === plate; }) : tops)]);
    plug.GetFace2().ReplaceRules([rules.CreateFaceRule(bottoms)]);
    if (edges.length) plug.GetEdge1().ReplaceRules([rules.CreateEdgeRule(edges)]);
    return plug;
}
var all = builderFor([], null), holes = all.GetHoles().map(function (hole) { return hole.Edges; });
all.Destroy();
if (!holes.length) throw args[0] + " has no hole";
// A hole that cannot be filled leaves the others as they are.
function fill(edges) {
    var plug = builderFor(edges, null), anew = "";
    try {
        var there = plug.GetWeldInHole();
        var isCopy = there.Weld && there.Weld.GetFeatureType() !== "WELD_PLUGSLOT";
        if (isCopy || (there.Weld && !there.IsOwn)) {
            print("left " + id(edges[0]) + ": " + there.Weld.GetName() + " fills it, " +
                  (there.IsOwn ? "a copy, which follows its original" : "in the file of " + id(there.Component)));
            return true;
        }
        if (there.Weld) {
            plug.Destroy();
            plug = builderFor(edges, there.Weld);
            anew = " anew, " + args[2] + " deep in place of " + round(plug.GetContourdepth().GetValue());
        }
        plug.GetContourdepth().SetFormula(depth);
        var weld = plug.Commit();
        print("welded " + weld.GetName() + anew + "  " + round(QVOpen.Weld.Sizes.GetSize(weld, "Weld Volume")) + " " + unitOf(part) + "3");
    } catch (e) {
        if (e.code !== 3630151) throw e;
        print("not welded: " + id(edges[0]) + ": " + e.message);
        return false;
    } finally {
        plug.Destroy();
    }
    return true;
}
if (!holes.filter(fill).length) throw "no hole of " + args[0] + " lies over " + args[1];
