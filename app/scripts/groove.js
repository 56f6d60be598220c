// Welds two plates in a groove, which is cut into them:
//
//     seam run groove.js PART.prt FACE1 FACE2 SHAPE DEPTH ANGLE [OPENING] -o PART.prt
//     seam run groove.js PART.prt JOINT -o PART.prt
//
// The faces are the TOP faces, as "seam show PART.prt" lists them; several of one plate are joined with "+". With the ID
// of a joint the weld fills all that the bevels of its plates leave open, also between their lands; a double bevel gets two
// welds. Plates that bevel.js has cut take no other weld than that.
var Types = QVOpen.Weld.WeldGrooveBuilder.Types;
var shapes = {square: Types.SquareButt, v: Types.VGroove, bevel: Types.BevelGroove, u: Types.UGroove, j: Types.JGroove,
              "flared-v": Types.FlaredVGroove, "flared-bevel": Types.FlaredBevelGroove};
if (args.length !== 1 && (args.length < 5 || args.length > 6 || !shapes.hasOwnProperty(args[2].toLowerCase())))
    throw "groove.js needs the top face of each plate, a shape (" + Object.keys(shapes).join(", ") +
          "), the depth and the angle, such as O2/F.6 O3/F.6 v 10 60, or the ID of a bevelled joint";

var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part);
function id(object) { return object.GetJournalidentifier(); }
function gather(list, each) { return Array.prototype.concat.apply([], list.map(each)); }
function round(x) { return Number(x.toPrecision(6)); }
function has(list, what) { return list.indexOf(what) >= 0; }

// ---- what bevels leave open ---------------------------------------------------------------------------------------

var curves = gather(QVOpen.Features.FeatureCollection(part).GetContents(), function (feature) {
    return /WELD_JOINT/.test(feature.GetFeatureType()) ? feature.GetCurves() : [];
});
function nameOf(curve) { return curve.GetUserAttribute("ID"); }
function bevelledJoints() { // by name: bevel.js cuts the plates in their own parts
    var parts = [part];
    (function look(components) {
        components.forEach(function (c) {
            if (!has(parts, c.GetPrototype())) parts.push(c.GetPrototype());
            look(c.GetChildren());
        });
    })(part.GetComponents());
    return gather(parts, function (part) {
        return gather(QVOpen.Features.FeatureCollection(part).GetContents(), function (feature) {
            if (!/WELD_PREPARATION/.test(feature.GetFeatureType())) return [];
            var cut = manager.CreateEdgePrepBuilder(feature), names = cut.GetWeldobjects().GetObjects().map(nameOf);
            cut.Destroy();
            return names;
        });
    });
}

function dot(a, b) { return a.X * b.X + a.Y * b.Y + a.Z * b.Z; }
function behind(face, curve) { // on the other side of its plate
    var thickness = QVOpen.thickness(curve, face), here = face.GetMiddle();
    return face.GetBody().GetFaces().filter(function (other) {
        var there = other.GetMiddle(), depth = dot(here.Normal, here.Point) - dot(here.Normal, there.Point);
        return dot(here.Normal, there.Normal) < -1 + 1e-9 && Math.abs(depth - thickness) < 1e-6 * thickness;
    })[0];
}
function distance(faces, point) {
    return Math.min.apply(null, faces.map(function (face) { return face.GetDistance(point); }));
}
function middleOf(curve) {
    var a = curve.GetStartPoint(), b = curve.GetEndPoint();
    return {X: (a.X + b.X) / 2, Y: (a.Y + b.Y) / 2, Z: (a.Z + b.Z) / 2};
}

// One plate of a joint: bevelled from above, then a square land, then bevelled from below. Other steps are odd.
function edgeOf(exit, side) {
    exit.SetSide(QVOpen.Weld.JointExitBuilder.BodySide[side]);
    var edge = {land: 0, isOdd: false};
    ["UpperChamfer", "Upper", "Middle", "Lower", "LowerChamfer"].forEach(function (position) {
        var step = exit.GetEdgePrepValues(QVOpen.Weld.JointExitBuilder.Positions[position]);
        if (/Upper$|Lower$/.test(position)) edge[position] = {angle: step.angle, depth: step.angle ? step.thickness : 0};
        else if (step.angle && step.thickness) edge.isOdd = true;
        if (!step.angle) edge.land += step.thickness;
    });
    return edge;
}

// The welds that fill what the plates of a joint leave open: none where they only touch. No groove weld fills odd ones.
function bevelOf(curve) {
    var values = manager.CreateEdgePrepValuesBuilder(), types = QVOpen.Weld.WeldJointBuilder.WeldTypes;
    values.GetJoint().Add(curve);
    values.ReadEdgePrepValuesFromCurve(curve);
    var exit = values.GetJointexitbuilder(), isButt = exit.GetWeldtype() === types.Groove, isTee = exit.GetWeldtype() === types.Fillet;
    var plates = (isButt ? [exit.GetPrimaryface(), exit.GetSecondaryface()] : [exit.GetTargetface(), exit.GetPlacementface()])
                     .map(function (faces) { return faces.GetObjects(); });
    if (!plates[0].length || !plates[1].length) return null; // one was deleted
    var edges = (isTee ? ["First"] : ["First", "Second"]).map(function (side) { return edgeOf(exit, side); });
    var middle = middleOf(curve), apart = distance(plates[0], middle) + distance(plates[1], middle);
    var opening = round(Math.max(values.GetRootopening(), apart)), isOpen = opening > 1e-5;
    values.Destroy();

    // Butted plates are flush above. Of others, the joint runs along the side that is.
    var above = plates.map(function (faces, i) {
        return isButt || (isTee && !i) ? faces : faces[0].GetBody().GetFaces().filter(function (face) {
            return !has(faces.map(id), id(face)) && face.GetDistance(middle) < apart + 1e-5;
        });
    });
    var below = above.map(function (faces, i) {
        return isTee && !i ? faces : faces.map(function (face) { return behind(face, curve); }).filter(Boolean);
    });
    var first = edges[0], bevel = {name: nameOf(curve), middle: middle, sides: [above, below]};
    function weldFrom(faces, position, land) {
        return {faces: faces, type: isTee ? Types.BevelGroove : Types.VGroove, angle: first[position].angle * edges.length,
                depths: edges.map(function (edge) { return round(edge[position].depth); }),
                opening: isOpen ? opening : undefined, land: isOpen ? round(land) : 0};
    }
    bevel.welds = first.Upper.angle ? [weldFrom(above, "Upper", first.land)] : [];
    if (first.Lower.angle) bevel.welds.push(weldFrom(below, "Lower", bevel.welds.length ? 0 : first.land));
    var isSquare = !bevel.welds.length;
    if (isSquare && isOpen && first.land)
        bevel.welds = [{faces: above, type: isTee ? Types.BevelGroove : Types.SquareButt, angle: 0, opening: opening, land: 0,
                        depths: edges.map(function (edge) { return round(edge.land); })}];
    bevel.isOdd = above.concat(below).some(function (faces) { return !faces.length; }) || (isOpen && !isButt && !isTee) ||
                  Math.abs(dot(above[0][0].GetMiddle().Normal, above[1][0].GetMiddle().Normal) - (isTee ? 0 : 1)) > 1e-6 ||
                  edges.some(function (edge) {
                      return edge.isOdd || edge.Upper.angle !== first.Upper.angle || edge.Lower.angle !== first.Lower.angle ||
                             (!isSquare && Math.abs(edge.land - first.land) > 1e-5);
                  });
    return bevel;
}

// ---- the weld -----------------------------------------------------------------------------------------------------

// A plate that goes on beyond the joint keeps the rest of its edge. What is shorter than the groove is deep would be a sliver.
function endTogether(plates, depth) {
    function edges(faces) { return gather(faces, function (face) { return face.GetEdges(); }); }
    var others = edges(plates[1]);
    return edges(plates[0]).some(function (edge) {
        var from = edge.GetStartPoint(), to = edge.GetEndPoint(), length = edge.GetLength();
        function along(p) {
            return ["X", "Y", "Z"].reduce(function (sum, x) { return sum + (p[x] - from[x]) * (to[x] - from[x]); }, 0) / length;
        }
        return others.some(function (other) {
            var ends = [along(other.GetStartPoint()), along(other.GetEndPoint())];
            return Math.abs(Math.min(ends[0], ends[1])) < depth && Math.abs(Math.max(ends[0], ends[1]) - length) < depth;
        });
    });
}
function pick(collector, faces) { collector.ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule(faces)]); }

function weld(size) {
    var groove = manager.CreateWeldGroove1Builder(null);
    pick(groove.GetFaceset1(), size.faces[0]);
    pick(groove.GetFaceset2(), size.faces[1]);
    groove.SetType(size.type);
    if (!endTogether(size.faces, size.depths[0])) groove.SetPrepareedges(QVOpen.Weld.WeldGrooveBuilder.Prepare.WeldLimits);
    groove.GetPenetrationdepth().SetFormula(String(size.depths[0]));
    if (size.depths.length > 1 && size.depths[1] !== size.depths[0]) {
        groove.SetWeldsymmetric(false);
        groove.GetSecondpenetrationdepth().SetFormula(String(size.depths[1]));
    }
    groove.GetGrooveangle().SetFormula(String(size.angle));
    if (size.opening !== undefined) {
        groove.SetIsrootopening(true);
        groove.GetRootopening().SetFormula(String(size.opening));
    }
    if (size.land) {
        groove.SetIsrootpenetration(true);
        groove.GetRootpenetration().SetFormula(String(size.land));
    }
    groove.Commit();
    var made = groove.GetCommittedObjects(); // links, if there are any, the weld, and their set
    var feature = made[made.length - 2], inches = part.GetPartunits() === QVOpen.Part.Units.Inches;
    print("welded " + feature.GetName() + "  " + round(feature.GetBodies()[0].GetVolume()) + (inches ? " in3" : " mm3"));
    groove.Destroy();
}

// ---- a joint as it is bevelled ------------------------------------------------------------------------------------

function isWelded(bevel) {
    var reach = bevel.welds[0].land + (bevel.welds[0].opening || 0) + 1e-5;
    return part.GetBodies().some(function (body) {
        return /^GROOVE/.test(body.GetUserAttribute("Weld_Type") || "") && distance(body.GetFaces(), bevel.middle) < reach;
    });
}
function fill(name) {
    var curve = curves.filter(function (curve) { return nameOf(curve) === name; })[0];
    if (!curve)
        throw "there is no joint " + name + (curves.length ? ", only " + QVOpen.ranges(curves.map(nameOf)) : ": joints.js makes them");
    var bevel = bevelOf(curve);
    if (!bevel) throw "a plate of " + name + " is missing";
    if (!bevel.welds.length) throw name + " is not bevelled: bevel.js does it";
    if (bevel.isOdd) throw name + " is bevelled in a shape that no groove weld has";
    if (isWelded(bevel)) throw name + " has its groove weld already";
    bevel.welds.forEach(weld);
}

// ---- from face to face --------------------------------------------------------------------------------------------

function thickness(faces) { // at most; a tube or round bar is measured, as its outside is larger than what lies below
    var even = faces[0].GetBody().GetVolume() / Math.max.apply(null, faces.map(function (face) { return face.GetArea(); }));
    return faces.reduce(function (most, face) {
        return face.GetKind() === QVOpen.Face.Kind.Plane ? most : Math.max(most, QVOpen.thickness(null, face));
    }, even);
}
function apart(a, b) { // at least: between the boxes of two faces
    a = a.GetBox();
    b = b.GetBox();
    return Math.sqrt(["X", "Y", "Z"].reduce(function (sum, x) {
        return sum + Math.pow(Math.max(0, a.Min[x] - b.Max[x], b.Min[x] - a.Max[x]), 2);
    }, 0));
}
// Far faces and deep grooves would give a weld that hangs in the air.
function refuseInTheAir(size) {
    var first = size.faces[0], second = size.faces[1], depth = size.depths[0];
    first.concat(second).forEach(function (face) {
        if (!face.GetHoleEdges) throw id(face) + " is no face";
    });
    var gap = Math.min.apply(null, first.map(function (a) {
        return Math.min.apply(null, second.map(function (b) { return apart(a, b); }));
    }));
    if (gap > 2 * depth + Number(size.opening || 0))
        throw args[0] + " and " + args[1] + " lie " + +gap.toPrecision(4) + " apart, too far for a groove of depth " + args[3];
    var thickest = Math.max(thickness(first), thickness(second));
    if (depth > 1.05 * thickest)
        throw "a groove of depth " + args[3] + " is deeper than the plates, which are " + +thickest.toPrecision(3) + " thick";
}

function lieOn(faces, picked) { // in any order
    return [0, 1].some(function (swap) {
        return faces.every(function (plate, i) {
            var names = picked[swap ? 1 - i : i].map(id);
            return plate.some(function (face) { return has(names, id(face)); });
        });
    });
}
// The land may be left to the joint.
function isMeant(size, weld) {
    var fit = 0.005 * (weld.depths[0] + weld.land), most = Math.max.apply(null, weld.depths), least = Math.min.apply(null, weld.depths);
    return lieOn(weld.faces, size.faces) && size.type === weld.type && (Math.abs(size.angle - weld.angle) < 0.05 || !weld.angle) &&
           Math.abs((size.opening || 0) - (weld.opening || 0)) < fit && size.depths[0] > least - fit &&
           size.depths[0] < most + weld.land + fit;
}
function weldFaces(size) {
    refuseInTheAir(size);
    var cut = bevelledJoints();
    var bevel = curves.filter(function (curve) { return has(cut, nameOf(curve)); }).map(bevelOf).filter(function (bevel) {
        return bevel && bevel.welds.length && bevel.sides.some(function (faces) { return lieOn(faces, size.faces); });
    })[0];
    if (!bevel || bevel.isOdd) {
        weld(size);
        if (bevel) print("  it does not fit the bevels of " + bevel.name + ", whose shape no groove weld has");
        return;
    }
    var own = bevel.welds.filter(function (weld) { return isMeant(size, weld); });
    if (!own.length || bevel.welds.length > 1)
        throw bevel.name + " is bevelled for " + bevel.welds.map(describe).join(" and ") + ": \"groove.js PART.prt " + bevel.name +
              "\" welds it so, and bevel.js gives it another bevel";
    weld(own[0]);
}
function describe(weld) {
    var shape = Object.keys(shapes).filter(function (name) { return shapes[name] === weld.type; })[0];
    return weld.faces.map(function (faces) { return faces.map(id).join("+"); }).join(" ") + " " + shape + " " + weld.depths[0] + " " +
           weld.angle + (weld.opening ? " " + weld.opening : "");
}

if (args.length === 1)
    fill(args[0]);
else
    weldFaces({faces: [args[0], args[1]].map(function (names) { return names.split("+").map(QVOpen.find); }),
               type: shapes[args[2].toLowerCase()], depths: [args[3]], angle: args[4],
               opening: args[5]});
