// Welds two plates in a groove, which is cut into them:
//
//     build/seam run app/scripts/groove.js PART.prt FACE1 FACE2 [FACE1 FACE2...] SHAPE DEPTH ANGLE [OPENING] -o PART.prt
//     build/seam run app/scripts/groove.js PART.prt JOINT -o PART.prt
//     build/seam run app/scripts/groove.js PART.prt WELD... DEPTH -o PART.prt
//
// The faces are the TOP faces, as "seam show PART.prt" lists them; several of one plate are joined with "+", and each further
// pair gets a weld of its own. The shapes are square, v, bevel, u, j, flared-v and flared-bevel. With the ID of a joint the
// weld fills all that the bevels of its plates leave open, also between their lands; a double bevel gets two welds. A plate
// that was chamfered down to a thinner one is welded level with that. Plates that bevel.js has cut take no other weld than
// that. With the IDs of groove welds, such as SPW3-SPW9, these get another depth.
QVOpen.include("shared/library.js");
QVOpen.include("shared/steps.js");
QVOpen.include("groove/weld.js");
var picked = countPicked(args, 3), sizes = args.slice(picked);
var shape = String(sizes[0]).toLowerCase().replace(/^groove-| butt$/g, "").replace(" ", "-"); // welds say "GROOVE-FLARED V"
var isForWelds = args.length > 1 && !/F\./.test(args[0]) && /^[.\d]/.test(args[args.length - 1]); // and no faces
if (args.length !== 1 && !isForWelds && (sizes.length < 3 || sizes.length > 4 || !shapes.hasOwnProperty(shape)))
    throw "groove.js needs the top face of each plate, a shape (" + Object.keys(shapes).join(", ") +
          "), the depth and the angle, such as O2/F.6 O3/F.6 v 10 60, or the ID of a bevelled joint";
var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part);
var plates = platesOf(part);
QVOpen.include("groove/bevels.js");

function weld(size) {
    var feature = makeGroove(size), covers = coversOf(feature.GetBodies()[0], size.faces), cutsCorner = 3630282, isTooDeep = 3630273;
    feature.GetDiagnostics().forEach(function (note) {
        if (note.Code === cutsCorner) throw namesOf(size.faces[0]) + " and " + namesOf(size.faces[1]) + " meet in an outer corner: " + note.Text;
        if (note.Code === isTooDeep) throw note.Text;
    });
    print("welded " + feature.GetName() + "  " + round(feature.GetBodies()[0].GetVolume()) + " " + unitOf(part) + "3");
    if (covers.length)
        print("  on this side the joint is covered by " + covers.join(", ") + ": weld it before, or from the other side");
}

// ---- from face to face --------------------------------------------------------------------------------------------

function weldFaces(size) {
    refuseInTheAir(size);
    var bevel = curves.filter(QVOpen.Weld.Bevels.WasBevelled).map(bevelOf).filter(function (bevel) {
        return bevel && bevel.welds.length && bevel.sides.some(function (faces) { return lieOn(faces, size.faces); });
    })[0];
    if (!bevel || bevel.odd) {
        weld(size);
        if (bevel) print("  it does not fit the bevels of " + bevel.name + ", whose shape no groove weld has: " + bevel.odd);
        return;
    }
    var own = bevel.welds.filter(function (weld) { return isMeant(size, weld); });
    if (!own.length || bevel.welds.length > 1)
        throw bevel.name + " is bevelled for " + bevel.welds.map(describe).join(" and ") + ": \"" + QVOpen.commandInstead("groove.js", [bevel.name]) +
              "\" welds it so, and bevel.js gives it another bevel";
    weld(own[0]);
}
// ---- along a bevelled joint ---------------------------------------------------------------------------------------

function fill(name) {
    var curve = curves.filter(function (curve) { return nameOf(curve) === name; })[0];
    if (!curve)
        throw "there is no joint " + name + (curves.length ? ", only " + QVOpen.ranges(curves.map(nameOf)) : ": joints.js makes them");
    var bevel = bevelOf(curve);
    if (bevel && !bevel.welds.length) throw name + " has no bevel of its own yet: bevel.js gives it one, also where the plates have theirs";
    if (QVOpen.Weld.Bevels.GetGrooves(curve).length) throw name + " has its groove weld already";
    if (!bevel) throw "a plate of " + name + " is missing";
    if (bevel.odd) throw name + " is bevelled in a shape that no groove weld has: " + bevel.odd + "; " + bevel.instead;
    bevel.welds.forEach(weld);
}

QVOpen.include("groove/depth.js");
if (args.length === 1)
    fill(args[0]);
else if (isForWelds)
    giveDepth(args.slice(0, -1), QVOpen.length(args[args.length - 1], "the depth"));
else
    weldEachPair(pairsAmong(args.slice(0, picked)), function (pair) {
        weldFaces({isPicked: true, faces: pair, type: shapes[shape], depths: [QVOpen.length(sizes[1], "the depth")],
                   angle: QVOpen.number(sizes[2], "the angle", 0),
                   opening: sizes.length > 3 ? QVOpen.length(sizes[3], "the opening", 0) : undefined});
    });
