// Bevels the plates of a joint:  seam run bevel.js PART.prt JOINT ANGLE LAND GAP -o PART.prt
//
// JOINT is its ID. Each plate keeps a square LAND and is bevelled at ANGLE over the rest of its thickness, which its body
// tells as the attribute THICKNESS (attribute.js writes it): a butt joint gets a V, a T-joint a single bevel. GAP is the
// root opening. The cut lies in a manufacturing copy of each plate, in the plate's own part, which is saved.
if (args.length !== 4) throw "bevel.js needs the ID of a joint, the angle, the land and the gap, such as hull_0 30 2 2";
var root = QVOpen.find(""), angle = Number(args[1]), land = Number(args[2]);
var Exit = QVOpen.Weld.JointExitBuilder, manager = QVOpen.Weld.WeldManager(root);

var parts = [root];
(function add(components) {
    components.forEach(function (c) {
        if (parts.indexOf(c.GetPrototype()) < 0) parts.push(c.GetPrototype());
        add(c.GetChildren());
    });
})(root.GetComponents());
function gather(list, each) { return list.reduce(function (all, one) { return all.concat(each(one)); }, []); }
function features(part, type) {
    return QVOpen.Features.FeatureCollection(part).GetContents().filter(function (f) {
        return type.test(f.GetFeatureType());
    });
}
function isTheJoint(curve) { return curve.GetUserAttribute("ID") === args[0]; }
var joints = gather(parts, function (part) { return features(part, /WELD_JOINT/); });
var curve = gather(joints, function (joint) { return joint.GetCurves(); }).filter(isTheJoint)[0];
if (!curve) throw "there is no joint " + args[0];

var values = manager.CreateEdgePrepValuesBuilder();
values.GetJoint().Add(curve);
values.ReadEdgePrepValuesFromCurve(curve);
var exit = values.GetJointexitbuilder(), thicknesses = [exit.GetPrimaryThickness(curve)];
if (exit.GetWeldtype() !== QVOpen.Weld.WeldJointBuilder.WeldTypes.Fillet)
    thicknesses.push(exit.GetSecondaryThickness(curve));
if (exit.GetWeldtype() === QVOpen.Weld.WeldJointBuilder.WeldTypes.Lap) throw "a lap joint has no edges to bevel";
thicknesses.forEach(function (thickness, i) {
    if (!(thickness > land)) throw "the plates need an attribute THICKNESS that is more than the land";
    exit.SetSide(i ? Exit.BodySide.Second : Exit.BodySide.First);
    ["UpperChamfer", "Lower", "LowerChamfer"].forEach(function (p) { exit.SetEdgePrepValues(Exit.Positions[p], 0, 0); });
    exit.SetEdgePrepValues(Exit.Positions.Upper, thickness - land, angle);
    exit.SetEdgePrepValues(Exit.Positions.Middle, land, 0);
});
values.SetRootopening(Number(args[3]));
values.SetValuesoption(QVOpen.Weld.EdgePrepValuesBuilder.Option.Entered);
values.Commit();
values.Destroy();

// A joint that was cut before has followed its new values by now.
function cuts(part) {
    return features(part, /WELD_PREPARATION/).filter(function (cut) {
        var edit = manager.CreateEdgePrepBuilder(cut), along = edit.GetWeldobjects().GetObjects();
        edit.Destroy();
        return along.some(isTheJoint);
    });
}
if (gather(parts, cuts).length === 0) {
    var builder = manager.CreateEdgePrepBuilder(null);
    builder.GetWeldobjects().Add(curve);
    builder.Commit();
    var code = builder.GetErrorcode();
    builder.Destroy();
    if (code) throw "the joint could not be cut: error " + code;
}

function withBody(features) { return features.filter(function (f) { return f.GetBodies().length > 0; })[0]; }
parts.forEach(function (part) {
    cuts(part).forEach(function (cut) {
        var copy = withBody(cut.GetParents()), plate = withBody(copy.GetParents());
        var lost = plate.GetBodies()[0].GetVolume() - copy.GetBodies()[0].GetVolume();
        print(part.GetFullpath().replace(/.*\//, "") + "  " + Number(lost.toPrecision(6)) + " taken off");
    });
    if (part !== root && part.GetIsmodified()) part.Save();
});
