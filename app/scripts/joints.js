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
builder.GetCommittedObjects().forEach(function (joint, i) {
    var type = joint.GetUserAttribute("Joint_Type"), id = joint.GetUserAttribute("ID");
    var parts = joint.GetUserAttributes().filter(function (a) { return /^Connected Part \d+$/.test(a.Title); });
    var plates = parts.length > 1 ? parts.map(function (a) { return a.Value; })
                                  : found[i].map(function (face) { return face.GetBody().GetJournalidentifier(); });
    print([type, id, Math.round(joint.GetCurves()[0].GetLength() * 1000) / 1000, plates.join(", ")].join("  "));
    if (type === "Corner" && found[i].every(isNarrow))
        print("    for a butt joint: delete.js " + id + ", mark the flush faces of both plates with MOLD_FACE = YES, and run joints.js again");
});
builder.Destroy();
