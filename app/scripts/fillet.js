// Welds plates with fillets:
//
//     build/seam run app/scripts/fillet.js PART.prt FACE1 FACE2 [FACE1 FACE2...] LEG [X,Y,Z] -o PART.prt
//     build/seam run app/scripts/fillet.js PART.prt LEG -o PART.prt
//
// The faces are those that "seam show PART.prt" lists; several of one plate are joined with "+": O3/F.3+O3/F.4. Where a
// joint is interrupted, the weld takes the stretch nearest to the point X,Y,Z. Each further pair of faces gets a weld of
// its own. Without faces every T-joint is welded on both sides of an upright plate, whose narrow ends stay free, and all
// round a pad, bar, tube or profile. Joints that have their welds already get no others; a groove weld along an upright
// plate counts for both sides of it, unless it leaves more than a quarter of the plate. The welds end at further plates,
// such as stiffeners and gussets, and where a plate stands off by more than the leg. Sides of a bar or tube without room
// for a weld are named. Deep in a hollow, where no torch gets, sides stay without welds and are named, unless they can be
// welded before the last plate closes it. Laps and plates that meet edge to edge are named, and welded one by one: a lap
// with the edge of one plate on the face of the other. A last look names whatever else lies open for three legs or more.
QVOpen.include("shared/library.js");
var picked = args.length < 2 ? 0 : countPicked(args, 1), leg = args[picked], points = QVOpen.points(args.slice(picked + 1));
if (args.length < 1 || args.length === 2 || points.length > 1 || (args.length === 1 && /\/F\./.test(args[0])))
    throw "fillet.js needs a face of each plate and the leg length, such as O2/F.6 O3/F.4 5, or the leg length alone";
if (args.length === 1 && Number(args[0]) <= 0) throw "the leg length has to be a number above 0, not " + args[0];

var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part);
QVOpen.include("shared/plates.js");
QVOpen.include("shared/crossed.js");
QVOpen.include("shared/twice.js");
QVOpen.include("fillet/weld.js");
QVOpen.include("fillet/beside.js");
QVOpen.include("fillet/offers.js");

// A bar that reaches close to the roundings of the tube below needs them as well, though only its flat was picked.
function makeWholeFillet(faces1, faces2, leg, near) {
    function roundingsAlong(faces, others) {
        var rims = gather(faces, function (face) { return face.GetEdges(); }).filter(function (edge) {
            return endsOf(edge).every(function (p) { return isAt(others, p); });
        });
        return roundingsBeside(rims.map(function (edge) { return {edge: edge}; }), others, leg);
    }
    var made = null, whole = [faces1.concat(roundingsAlong(faces2, faces1)), faces2.concat(roundingsAlong(faces1, faces2))];
    QVOpen.Session.SetUndoMark(true, "whole");
    if (whole[0].length + whole[1].length > faces1.length + faces2.length) {
        try {
            made = makeFillet(whole[0], whole[1], leg, near);
        } catch (e) {
            QVOpen.Session.UndoToMark("whole");
        }
    }
    QVOpen.Session.DeleteUndoMark("whole");
    return made || makeFillet(faces1, faces2, leg, near);
}
// Where there is no room round its corners, a weld lies on some of the sides that were picked.
function nameOtherSides(made, faces1, faces2, leg) {
    remember(made);
    var commands = gather([[faces1, faces2], [faces2, faces1]], function (sets) {
        var names = sets[0].map(id), plate = sets[1][0];
        return sets[0].length < 2 ? [] : gather(feetOf(sets[0], plate), function (foot) {
            return weldsOfRim(openStretches(foot, plate, leg).filter(function (stretch) {
                return has(names, id(stretch.side)) && !isWelded(stretch.middle);
            }), plate, leg).map(function (weld) { return commandOfFirst([filletBetween(weld.sides, sets[1], leg, weld.near)]); });
        });
    }).filter(Boolean);
    if (commands.length) print("  the other sides get welds of their own:\n  " + commands.join("\n  "));
}
function weldFaces(faces1, faces2, leg, near) {
    forgetJoints();
    var made = makeWholeFillet(faces1, faces2, leg, near);
    report(made);
    nameCrossed(made, crossedBeside(made, faces1.concat(faces2)));
    if (says(made, [Notes.leavesRest]) && !near) nameOtherSides(made, faces1, faces2, leg);
}

if (picked) {
    QVOpen.include("fillet/chain.js");
    QVOpen.include("fillet/rims.js");
    var pairs = pairsAmong(args.slice(0, picked));
    weldEachPair(pairs, function (pair) { weldFaces(pair[0], pair[1], leg, points[0]); });
    doubtLeg(leg, gather(pairs, function (pair) {
        return pair.map(function (faces) {
            return meanThickness(faces[0].GetBody());
        });
    }));
} else {
    QVOpen.include("fillet/every_joint.js");
    weldAll(leg);
    nameNeedless();
}
