// Finds the welding joints between all plates:  seam run joints.js PART.prt [GAP] -o PART.prt
//
// Two plates are butted where they meet with their mold faces flush, which have the attribute MOLD_FACE = YES (attribute.js
// writes it); without it they make a corner. GAP is how far apart two plates may be. Joints that the part has already are
// not made again, and the bodies of its welds are no plates.
var part = QVOpen.find("");
function bodiesOf(component) {
    return component.GetChildren().reduce(function (all, child) { return all.concat(bodiesOf(child)); },
                                          component.GetBodies());
}
var bodies = part.GetComponents().reduce(function (all, c) { return all.concat(bodiesOf(c)); }, part.GetBodies());

var builder = QVOpen.Weld.WeldManager(part).CreateJointBuilder(null);
builder.GetShipcomponent().Set(bodies.filter(function (body) { return !body.GetUserAttribute("Weld_Type"); }));
builder.SetDuplicatecheck(true);
if (args.length > 0) builder.SetMaximumfacegap(Number(args[0]));
builder.ShowJoints();
if (builder.GetNewlyCreatedJoints().curves.length > 0) builder.Commit();
else print("no new joints");

builder.GetCommittedObjects().forEach(function (joint) {
    var parts = joint.GetUserAttributes().filter(function (a) { return /^Connected Part \d+$/.test(a.Title); });
    print([joint.GetUserAttribute("Joint_Type"), joint.GetUserAttribute("ID"),
           Math.round(joint.GetCurves()[0].GetLength() * 1000) / 1000,
           parts.map(function (a) { return a.Value; }).join(", ")].join("  "));
});
builder.Destroy();
