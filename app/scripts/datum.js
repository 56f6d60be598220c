// Stands a datum pin in every hole and slot of a face, or puts a datum surface on a face, near a point:
//
//     build/seam run app/scripts/datum.js PART.prt FACE [HOLDS] -o PART.prt
//     build/seam run app/scripts/datum.js PART.prt FACE X,Y,Z [HOLDS] -o PART.prt
//
// "seam show PART.prt" lists the faces. Pins and surfaces point into the sheet. A surface snaps to whole millimetres, or to
// twentieths of an inch, unless the face ends before. The body of a datum only shows where it is, in the size that the site
// sets for all of them (Weld_PinLocatorCustom0_SolidRadius_MU), whatever the size of the hole.
// HOLDS says in which directions of the part a datum holds the sheet, such as X or XY. Without it a surface holds along
// its axis, a pin across that, and one in a slot only across the slot.
QVOpen.include("shared/library.js");
var holds = /^[XYZ]+$/i.test(args[args.length - 1]) ? args.pop().toLowerCase() : "";
var near = QVOpen.points(args.slice(1));
if (!args.length || near.length > 1)
    throw "datum.js needs a face and, for a datum surface, a point on it, such as O2/F.6 or O2/F.6 100,50,0";

var face = facesNamed(args[0])[0], rules = QVOpen.ScRuleFactory, manager = QVOpen.Weld.WeldManager(QVOpen.find(""));

function finish(datum) {
    if (holds) ["x", "y", "z"].forEach(function (axis) { datum["SetPrincipalaxis" + axis](holds.indexOf(axis) >= 0); });
    var made = datum.Commit();
    function three(titles) { return titles.map(function (t) { return +made.GetUserAttribute(t).toFixed(3) + 0; }).join(" "); }
    datum.Destroy();
    print(made.GetName() + "  at " + three(["X_Pos", "Y_Pos", "Z_Pos"]) +
          "  along " + three(["AXIS_DIRECTION_X", "AXIS_DIRECTION_Y", "AXIS_DIRECTION_Z"]));
}

if (!near.length) {
    if (!face.GetHoleCount()) throw args[0] + " has no hole";
    for (var i = 0; i < face.GetHoleCount(); ++i) {
        var pin = manager.CreateDatumPinBuilder(null);
        pin.SetCustomtypename("pin");
        pin.GetBoundarycurve().ReplaceRules([rules.CreateEdgeRule(face.GetHole(i))]);
        try {
            pin.InitializeAxis();
        } catch (e) {
            if (e.code !== 3630155) throw e; // neither round nor a slot: the pin stands in the middle all the same
        }
        pin.LeaveFreeAlongSlot();
        finish(pin);
    }
} else {
    var surface = manager.CreateDatumSurfaceBuilder(null);
    surface.SetCustomtypename("Surface");
    surface.GetRestingface().ReplaceRules([rules.CreateFaceRule([face])]);
    surface.InitializeAxis(near[0]);
    if (!surface.IsAxisOriginOnFace()) { // the grid leads off the face
        surface.SetSnappointtogrid(false);
        surface.InitializeAxis(near[0]);
    }
    if (!surface.IsAxisOriginOnFace()) throw args.slice(1).join(" ") + " lies beside " + args[0];
    finish(surface);
}
