// Finds the welding joints between all plates:  seam run joints.js PART.prt [GAP] -o PART.prt
//
// GAP is how far apart two plates may be. Every wall of a bar, tube or profile that touches a plate gets a joint. Once
// faces of a member have the attribute MOLD_FACE = YES (attribute.js writes it), its joints run along these faces only.
// Two plates are butted where they meet with such faces flush; without the attribute they make a corner. Joints that the
// part has already are not made again, and the bodies of its welds are no plates.
if (args.length && !(Number(args[0]) >= 0)) throw "the gap is a number from 0 up, not " + args[0];
var part = QVOpen.find("");
var components = QVOpen.PDM.CollaborativeDesign.GetComponents(part);
var bodies = Array.prototype.concat.apply(part.GetBodies(), components.map(function (c) { return c.GetBodies(); }));

var builder = QVOpen.Weld.WeldManager(part).CreateJointBuilder(null);
builder.GetShipcomponent().Set(bodies.filter(function (body) { return !body.GetUserAttribute("Weld_Type"); }));
builder.SetDuplicatecheck(true);
if (args.length > 0) builder.SetMaximumfacegap(Number(args[0]));
builder.ShowJoints();
var found = builder.GetNewlyCreatedJoints().curves.map(function (curve) {
    var item = builder.GetSingleJoint(curve), butt = item.GetWeldtype() === QVOpen.Weld.WeldJointBuilder.WeldTypes.Groove;
    return [butt ? item.GetPrimaryface() : item.GetPlacementface(), butt ? item.GetSecondaryface() : item.GetTargetface()]
        .map(function (faces) { return faces.GetObjects()[0]; });
});
if (found.length > 0) builder.Commit();
else print("no new joints");

// Plates that meet with their narrow faces lie in one plane.
function isNarrow(face) {
    return face.GetBody().GetFaces().filter(function (f) { return f.GetArea() > 2 * face.GetArea(); }).length >= 2;
}
// Of the faces beside two narrow ones, the largest two that lie in one plane: "O2/F.6 and O3/F.6", or nothing.
function flushFaces(narrow) {
    function beside(face) {
        return face.GetEdges().map(function (edge) {
            return edge.GetFaces().filter(function (f) { return f.GetJournalidentifier() !== face.GetJournalidentifier(); })[0];
        });
    }
    var best = {area: 0, names: ""}, others = beside(narrow[1]);
    beside(narrow[0]).forEach(function (a) {
        others.forEach(function (b) {
            var p = a.GetMiddle(), q = b.GetMiddle(), area = a.GetArea() + b.GetArea();
            function along(of) { // the normal of the first
                return ["X", "Y", "Z"].reduce(function (sum, x) { return sum + of(x) * p.Normal[x]; }, 0);
            }
            var isFlush = along(function (x) { return q.Normal[x]; }) > 1 - 1e-9 &&
                          Math.abs(along(function (x) { return q.Point[x] - p.Point[x]; })) < 1e-6 * Math.sqrt(area);
            if (isFlush && area > best.area) best = {area: area, names: a.GetJournalidentifier() + " and " + b.GetJournalidentifier()};
        });
    });
    return best.names;
}
builder.GetCommittedObjects().forEach(function (joint, i) {
    var type = joint.GetUserAttribute("Joint_Type"), id = joint.GetUserAttribute("ID");
    var parts = joint.GetUserAttributes().filter(function (a) { return /^Connected Part \d+$/.test(a.Title); });
    var plates = parts.length > 1 ? parts.map(function (a) { return a.Value; })
                                  : found[i].map(function (face) { return face.GetBody().GetJournalidentifier(); });
    print([type, id, Math.round(joint.GetCurves()[0].GetLength() * 1000) / 1000, plates.join(", ")].join("  "));
    var flush = type === "Corner" && found[i].every(isNarrow) && flushFaces(found[i]);
    if (flush)
        print("    for a butt joint: delete.js " + id + ", mark " + flush + " with MOLD_FACE = YES by attribute.js, and run joints.js again");
});
builder.Destroy();
