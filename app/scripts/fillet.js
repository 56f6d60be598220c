// Welds plates with fillets:
//
//     seam run fillet.js PART.prt FACE1 FACE2 LEG [X,Y,Z] -o PART.prt
//     seam run fillet.js PART.prt LEG -o PART.prt
//
// The faces are those that "seam show PART.prt" lists; several of one plate are joined with "+": O3/F.3+O3/F.4. Where a
// joint is interrupted, the weld takes the stretch nearest to the point X,Y,Z. Without faces every T-joint is welded on
// both sides of a plate and all round a bar, tube or profile; the narrow ends of plates stay free, and so do joints that
// have their welds already. The welds end at further plates, such as stiffeners and gussets. Sides of a bar or tube
// without room for a weld are named. Laps and plates that meet edge to edge are named, and welded one by one: a lap with
// the edge of one plate on the face of the other.
var points = QVOpen.points(args.slice(3));
if (args.length < 1 || args.length === 2 || points.length > 1 || (args.length === 1 && /\/F\./.test(args[0])))
    throw "fillet.js needs a face of each plate and the leg length, such as O2/F.6 O3/F.4 5, or the leg length alone";

var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part);
var unit = part.GetPartunits() === QVOpen.Part.Units.Inches ? " in" : " mm";

function round(x) { return Number(x.toPrecision(6)); }
function pick(collector, faces) { // a rule picks in one component
    var inComponent = {};
    faces.forEach(function (face) {
        var way = face.GetJournalidentifier().match(/^(C\d+\/)*/)[0];
        inComponent[way] = (inComponent[way] || []).concat([face]);
    });
    collector.ReplaceRules(Object.keys(inComponent).map(function (way) {
        return QVOpen.ScRuleFactory.CreateFaceRule(inComponent[way]);
    }));
}
// A weld starts from the face that is picked first, and keeps to it: that one has to lie at the point.
function nearestFirst(faces, p) {
    function way(face) { // to its box, and to its plane
        var box = face.GetBox(), beside = ["X", "Y", "Z"].reduce(function (sum, x) {
            return sum + Math.max(box.Min[x] - p[x], 0, p[x] - box.Max[x]);
        }, 0);
        if (face.GetKind() !== QVOpen.Face.Kind.Plane) return beside;
        var m = face.GetMiddle(), n = m.Normal, o = m.Point;
        return beside + Math.abs((p.X - o.X) * n.X + (p.Y - o.Y) * n.Y + (p.Z - o.Z) * n.Z);
    }
    var ways = faces.map(way), nearest = faces[ways.indexOf(Math.min.apply(null, ways))];
    return [nearest].concat(faces.filter(function (face) { return face !== nearest; }));
}
function found(names) { return names.split("+").map(QVOpen.find); }

function limit(place, end) { // how much of the path stays free there: a length, or up to a point
    if (end.point) place.SetPoint(end.point());
    else place.GetExpression().SetValue(end.free);
}
// Where they touch, plates are welded as they are. Only those with a gap between them are extended to each other.
function makeFillet(faces1, faces2, leg, near, ends, isRing) {
    var fillet = manager.CreateFilletBuilder(null);
    pick(fillet.GetFaceset1(), near ? nearestFirst(faces1, near) : faces1);
    pick(fillet.GetFaceset2(), near ? nearestFirst(faces2, near) : faces2);
    if (near) {
        fillet.SetSeedpoint1(near);
        fillet.SetSeedpoint2(near);
    }
    fillet.GetFirstleg().SetFormula(leg);
    fillet.GetSecondleg().SetFormula(leg);
    if (ends) {
        // Round a bar it runs from the point before the closing point to the one behind it, wherever that lies.
        fillet.SetDirecttoggle(isRing);
        limit(fillet.GetStartdist(), ends[isRing ? 1 : 0]);
        limit(fillet.GetEnddist(), ends[isRing ? 0 : 1]);
    }
    try {
        fillet.Commit();
    } catch (e) {
        if (e.code !== 3630005 && e.code !== 3630026) throw e;
        fillet.SetExtendedges(QVOpen.Weld.FilletBuilder.EnumExtendEdges.Automatic);
        fillet.Commit();
    }
    var made = fillet.GetCommittedObjects(); // linked faces, if there are any, the weld, and their set
    fillet.Destroy();
    return made[made.length - 2];
}

// ---- what there is already ----------------------------------------------------------------------------------------

function allBodies() {
    var components = QVOpen.PDM.CollaborativeDesign.GetComponents(part);
    return Array.prototype.concat.apply(part.GetBodies(), components.map(function (c) { return c.GetBodies(); }));
}
function dot(a, b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }
function difference(a, b) { return [b.X - a.X, b.Y - a.Y, b.Z - a.Z]; }
// A fillet's section is a triangle: its leg follows from volume and surface, its length from volume and leg.
function shapeOf(body) {
    var volume = body.GetVolume(), leg = (4 + 2 * Math.SQRT2) * volume / body.GetArea(), length = 2 * volume / leg / leg;
    var edge = body.GetEdges().reduce(function (a, b) { return a.GetLength() < b.GetLength() ? b : a; }); // the longest
    var way = difference(edge.GetStartPoint(), edge.GetEndPoint()), size = Math.sqrt(dot(way, way));
    var isStraight = size > 0.7 * length; // else it goes round a bar, or along a hollow
    return {leg: leg, length: length, way: isStraight ? way.map(function (x) { return x / size; }) : null};
}
function isFillet(body) { return /^Fillet/.test(body.GetUserAttribute("Weld_Type")); }
function whereIs(body) { return {name: body.GetUserAttribute("ID"), at: body.GetCentroid(), body: body}; }
var bodies = allBodies(), welds = bodies.filter(QVOpen.isWeld);
var welded = welds.filter(isFillet).map(whereIs); // with those of this run
// A fillet at the same root, perhaps with another leg, or of another length since something has cut a plate. On the other
// side of a plate the middles of two fillets are further apart than a third of both legs.
function twinOf(body) {
    var at = body.GetCentroid(), shape = shapeOf(body);
    return welded.filter(function (other) {
        var its = other.shape = other.shape || shapeOf(other.body), reach = Math.pow((shape.leg + its.leg) / 3, 2);
        var apart = difference(other.at, at), far = dot(apart, apart);
        if (!shape.way || !its.way) return far < reach && Math.abs(its.length - shape.length) < 0.2 * shape.length;
        var along = dot(apart, shape.way);
        return Math.abs(dot(its.way, shape.way)) > 0.99 && far - along * along < reach &&
               Math.abs(along) < Math.max(shape.length, its.length) / 2;
    })[0];
}

function report(made) {
    var body = made.GetBodies()[0];
    print("welded " + made.GetName() + "  " + round(body.GetVolume()) + unit + "3  " +
          round(made.GetUserAttribute("Segment Length")) + unit + " long");
}

// ---- every T-joint ------------------------------------------------------------------------------------------------

function id(object) { return object.GetJournalidentifier(); }

function perimeterOf(foot) { return foot.GetEdges().reduce(function (sum, edge) { return sum + edge.GetLength(); }, 0); }
function thicknessOf(foot) { return 2 * foot.GetArea() / perimeterOf(foot); }
function isBar(foot) { // or a tube; a bar is at most twice as wide as thick
    return foot.GetHoleCount() > 0 || perimeterOf(foot) < 9.0001 * thicknessOf(foot); // 40 x 20 is one, wherever it stands
}

function grouped(items, hangTogether) { // each with all that it hangs together with, also by way of others
    return items.reduce(function (groups, item) {
        var touched = groups.filter(function (group) {
            return group.some(function (other) { return hangTogether(item, other); });
        });
        return groups.filter(function (group) { return touched.indexOf(group) < 0; })
                     .concat([Array.prototype.concat.apply([item], touched)]);
    }, []);
}
function endsOf(edge) { return [edge.GetStartPoint(), edge.GetEndPoint()]; }
function isSamePoint(p, q) {
    var apart = difference(p, q);
    return dot(apart, apart) < fit * fit / 1e4;
}
// Above 0 where the walls of these sides look away from their middle, as round a bar, and below 0 where they look at it, as
// in a bore. The flat ends of a sleeve do neither.
function looksOut(loop) {
    var length = 0, middle = {X: 0, Y: 0, Z: 0}, x;
    loop.forEach(function (side) {
        var share = side.edge.GetLength(), centroid = side.face.GetCentroid();
        length += share;
        for (x in middle) middle[x] += centroid[x] * share;
    });
    for (x in middle) middle[x] /= length;
    return loop.reduce(function (sum, side) {
        var wall = side.face.GetMiddle(), n = wall.Normal;
        return sum + dot(difference(middle, wall.Point), [n.X, n.Y, n.Z]) * side.edge.GetLength();
    }, 0) / length / length;
}
// The sides in the bores of tubes, whose ends may have several faces.
function sidesInBores(sides) {
    var loops = grouped(sides, function (side, other) {
        return side.ends.some(function (p) { return other.ends.some(function (q) { return isSamePoint(p, q); }); });
    });
    return Array.prototype.concat.apply([], loops.filter(function (loop) {
        var around = loops.filter(function (other) {
            return other !== loop && other.some(function (a) { return loop.some(function (b) { return a.foot === b.foot; }); });
        });
        return around.length && looksOut(loop) < -1e-4 && around.some(function (other) { return looksOut(other) > 1e-4; });
    }));
}

// Such as H, L or U: some of its foot lies in front of one of its own sides.
function isProfile(sides) {
    return sides.some(function (side) {
        var wall = side.face.GetMiddle(), n = [wall.Normal.X, wall.Normal.Y, wall.Normal.Z];
        return side.face.GetKind() === QVOpen.Face.Kind.Plane && sides.some(function (other) {
            return other.ends.some(function (p) { return dot(n, difference(wall.Point, p)) > fit; });
        });
    });
}
// Where plates may get welds that rest on another one with these faces: on both sides, but not at their narrow ends; a
// bar, tube or profile all round, however many faces its end has. Sides that hang together get one weld.
function chainsOf(feet) {
    var names = feet.map(id), sides = [];
    feet.forEach(function (foot) {
        foot.GetEdges().forEach(function (edge) {
            var face = edge.GetFaces().filter(function (face) { return names.indexOf(id(face)) < 0; })[0];
            if (face) sides.push({edge: edge, face: face, foot: foot, ends: endsOf(edge), border: face.GetEdges().map(id)});
        });
    });
    var inside = sidesInBores(sides), allRound = feet.filter(function (foot) {
        return isBar(foot) || isProfile(sides.filter(function (side) { return side.foot === foot; }));
    });
    return grouped(sides.filter(function (side) {
        return inside.indexOf(side) < 0 &&
               (inside.length || allRound.indexOf(side.foot) >= 0 || side.edge.GetLength() > 1.5 * thicknessOf(side.foot));
    }), function (side, other) {
        return other.border.some(function (edge) { return side.border.indexOf(edge) >= 0; });
    });
}
function middleOf(edge) { return edge.GetPointAt(edge.GetLength() / 2); }

var failures = {}; // by their cause
function name(list, what) { if (list.indexOf(what) < 0) list.push(what); }
function fail(where, cause, isFlush) { // the sides of one face fail alike
    name(isFlush ? bare : failures[cause] = failures[cause] || [], where);
}

// ---- what lies along a side ---------------------------------------------------------------------------------------

var fit = (part.GetPartunits() === QVOpen.Part.Units.Inches ? 0.02 : 0.5) + (Number(args[0]) || 0) / 10; // a usual one
var solids = bodies.filter(function (body) { return !QVOpen.isWeld(body); });
var copies = QVOpen.Features.FeatureCollection(part).GetContents().filter(function (feature) {
    return /^(EXTRACT_BODY|LINKED_FACE)$/.test(feature.GetFeatureType());
}).reduce(function (all, copy) { return all.concat(copy.GetBodies().map(id)); }, []);
var plates = solids.filter(function (body) { // and no copies: bevels are cut into some, others hold faces of components
    return !body.HasUserAttribute("WELDINGJOINT") && copies.indexOf(id(body)) < 0;
}).map(function (body) { return {name: id(body), body: body, box: body.GetBox()}; });

function isStraight(side) {
    var way = difference(side.ends[0], side.ends[1]);
    return Math.sqrt(dot(way, way)) > 0.999 * side.edge.GetLength();
}
function isClosed(side) { return isSamePoint(side.ends[0], side.ends[1]); } // round a bar
function along(side, p) { // how far a point is from the start of a side, and how far beside it
    if (!isStraight(side)) {
        var nearest = side.edge.GetLengthTo(p), apart = difference(side.edge.GetPointAt(nearest), p);
        return {at: nearest, beside: Math.sqrt(dot(apart, apart)), length: side.edge.GetLength()};
    }
    var way = difference(side.ends[0], side.ends[1]), there = difference(side.ends[0], p);
    var length = Math.sqrt(dot(way, way)), at = dot(there, way) / length;
    return {at: at, beside: Math.sqrt(Math.max(0, dot(there, there) - at * at)), length: length};
}
function stretchesOf(body, side) { // where it has edges along the side; two for one edge where a ring begins within it
    return body.GetEdges().reduce(function (all, edge) {
        var a = along(side, edge.GetStartPoint()), b = along(side, edge.GetEndPoint()), length = a.length, turns = [0];
        if (a.beside >= fit || b.beside >= fit) return all;
        if (isClosed(side)) {
            var middle = along(side, middleOf(edge)).at;
            [a, b].forEach(function (end) { end.at -= length * Math.round((end.at - middle) / length); });
            turns = [-length, 0, length];
        }
        return all.concat(turns.map(function (turn) {
            return {from: Math.max(0, Math.min(a.at, b.at) + turn), to: Math.min(length, Math.max(a.at, b.at) + turn),
                    edge: edge, runsBack: a.at > b.at};
        }).filter(function (stretch) { return stretch.to - stretch.from > fit / 10; }));
    }, []);
}
function reaches(box, p, q) {
    return ["X", "Y", "Z"].every(function (x) {
        return Math.max(p[x], q[x]) > box.Min[x] - fit && Math.min(p[x], q[x]) < box.Max[x] + fit;
    });
}
// Where further plates stand in the way of a weld, such as a stiffener between a web and its flange.
function inTheWay(side, plate) {
    var joined = [id(side.face.GetBody()), id(plate[0].GetBody())];
    var box = side.foot.GetBox(), ends = isStraight(side) ? side.ends : [box.Min, box.Max];
    return plates.reduce(function (all, other) {
        if (!reaches(other.box, ends[0], ends[1]) || joined.indexOf(other.name) >= 0) return all;
        return all.concat(stretchesOf(other.body, side));
    }, []);
}
// A web also stands on the groove weld between two plates, which its fillets cross with the first of them. Plates in parts
// of their own stay whole under such a weld.
var caps = null, crossed = [];
function capsBelow(chain, plate) {
    if (/^C\d/.test(id(plate[0]))) return [];
    caps = caps || Array.prototype.concat.apply([], welds.map(function (weld) {
        if (!/^GROOVE/.test(weld.GetUserAttribute("Weld_Type"))) return [];
        return weld.GetFaces().filter(function (face) { return face.GetKind() === QVOpen.Face.Kind.Plane; });
    }));
    return caps.filter(function (cap) {
        var middle = cap.GetMiddle(), box = cap.GetBox(), names = id(chain[0].face) + id(cap);
        function isFlush(face) {
            var other = face.GetMiddle(), beside = face.GetBox(), n = middle.Normal, m = other.Normal;
            return dot([n.X, n.Y, n.Z], [m.X, m.Y, m.Z]) > 1 - 1e-9 && reaches(box, beside.Min, beside.Max) &&
                   Math.abs(dot([n.X, n.Y, n.Z], difference(middle.Point, other.Point))) < fit / 100;
        }
        function crosses(side) { return reaches(box, side.edge.GetStartPoint(), side.edge.GetEndPoint()); }
        var isBelow = crossed.indexOf(names) < 0 && chain.some(crosses) && plate.some(isFlush);
        if (isBelow) crossed.push(names);
        return isBelow;
    });
}
// A bar that is nearly as wide as the tube it stands on needs the roundings of that tube for its welds.
function roundingsBeside(chain, plate, leg) {
    var near = [], known = plate.map(id);
    plate.forEach(function (face) {
        var here = face.GetMiddle(), up = [here.Normal.X, here.Normal.Y, here.Normal.Z];
        face.GetEdges().forEach(function (border) {
            var rounding = border.GetFaces().filter(function (other) { return id(other) !== id(face); })[0];
            if (!rounding || known.indexOf(id(rounding)) >= 0 || rounding.GetKind() !== QVOpen.Face.Kind.Cylinder) return;
            if (dot(up, difference(here.Point, rounding.GetMiddle().Point)) > -fit / 100) return; // it rises, as to a web
            if (chain.some(function (side) {
                var reach = Number(leg) + fit;
                if (!isStraight(side)) return [1, 2, 3, 4, 5, 6, 7, 8].some(function (i) {
                    return rounding.GetDistance(side.edge.GetPointAt(i / 8 * side.edge.GetLength())) < reach;
                });
                return [border.GetStartPoint(), border.GetEndPoint()].every(function (p) { return along(side, p).beside < reach; });
            })) add(near, [rounding]);
        });
    });
    return near;
}
function isFilled(side) { // by a weld that is no fillet
    var middle = middleOf(side.edge);
    return welds.some(function (weld) { return !isFillet(weld) && reaches(weld.GetBox(), middle, middle); });
}

// ---- the welds of a chain -----------------------------------------------------------------------------------------

function overlap(box, other) {
    return ["X", "Y", "Z"].every(function (x) {
        return Math.min(box.Max[x], other.Max[x]) - Math.max(box.Min[x], other.Min[x]) > fit / 10;
    });
}
function nameCrossed(weld, beside) { // the faces that it joins, and edges where it ends
    var body = weld.GetBodies()[0], box = body.GetBox(), known = beside.map(function (piece) { return id(piece.GetBody()); });
    var others = plates.filter(function (other) {
        return known.indexOf(other.name) < 0 && overlap(box, other.box) && body.GetCommonVolume(other.body) > fit * fit * fit;
    });
    if (others.length) print("  it runs through " + others.map(function (other) { return other.name; }).join(", ") +
                             ": a script can end it there, by the StartDist and EndDist of its FilletBuilder");
}
function keep(weld, beside) {
    report(weld);
    welded.push(whereIs(weld.GetBodies()[0]));
    nameCrossed(weld, beside);
}
var bare = []; // sides that have no room for a weld
function isAtPlate(point, plate) { return plate.some(function (face) { return face.GetDistance(point) < fit; }); }
function isFlush(side, plate) { // with the border of the plate, which leaves nothing for a weld to stand on
    var middle = middleOf(side.edge), n = side.face.GetMiddle().Normal, beside = {};
    for (var x in middle) beside[x] = middle[x] + 2 * fit * n[x];
    return isStraight(side) && isAtPlate(middle, plate) && !isAtPlate(beside, plate);
}
function leaveBare(side, plate) { name(bare, id(side.face) + " on " + plate.map(id).join("+")); }

// Where such a plate begins or ends, by a point of its edge: the weld follows it there, and takes the point along when it goes.
function endOf(other, isBehind, free) {
    return {free: free, edge: other && other.edge, point: other && function () {
        var point = QVOpen.PointCollection(part).CreatePointOnCurve(other.edge, isBehind === other.runsBack ? 0 : 1);
        point.SetIsblanked(true);
        point.SetIscondemned(true);
        return point;
    }};
}
// Most welds start where the outward normals of plate and side tell.
function startsAtEnd(side, plate) {
    var a = plate.GetMiddle().Normal, wall = side.face.GetMiddle(), b = wall.Normal, step = side.edge.GetLength() / 100;
    var below = Math.max(step, Math.min(99 * step, side.edge.GetLengthTo(wall.Point)));
    return dot([a.Y * b.Z - a.Z * b.Y, a.Z * b.X - a.X * b.Z, a.X * b.Y - a.Y * b.X],
               difference(side.edge.GetPointAt(below - step), side.edge.GetPointAt(below + step))) < 0;
}
// The second attempt starts from the other end.
function weldStretch(plate, faces, leg, near, ends, isRing, isRight, fail) {
    var fault;
    QVOpen.Session.SetUndoMark(true, "stretch");
    var isWelded = [0, 1].some(function (attempt) {
        try {
            var weld = makeFillet(plate, faces, leg, near, attempt ? ends.reverse() : ends, isRing);
            if (attempt || isRight(weld)) {
                keep(weld, plate.concat(faces, ends.reduce(function (all, end) { return end.edge ? all.concat(end.edge) : all; }, [])));
                return true;
            }
        } catch (e) { fault = fault || e; }
        QVOpen.Session.UndoToMark("stretch");
    });
    if (!isWelded) fail(faces.map(id).join("+") + " on " + plate.map(id).join("+"), fault.message);
    QVOpen.Session.DeleteUndoMark("stretch");
}
// In place of a weld from end to end: one between each two plates that stand in its way.
function weldBetween(others, whole, side, plate, leg, fail) {
    var at = whole.from, last = null, free = [], near = middleOf(side.edge);
    others.concat([{from: whole.to, to: whole.to}]).sort(function (a, b) { return a.from - b.from; }).forEach(function (other) {
        var to = Math.min(other.from, whole.to), next = other.from < whole.to ? other : null;
        if (to - at > fit)
            free.push({middle: (at + to) / 2, ends: [endOf(last, true, at - whole.from), endOf(next, false, whole.to - to)]});
        if (other.to > at) last = other;
        at = Math.max(at, other.to);
    });
    if (!free.length) leaveBare(side, plate);
    free.forEach(function (stretch) {
        if (startsAtEnd(side, nearestFirst(plate, near)[0])) stretch.ends.reverse();
        weldStretch(plate, [side.face], leg, near, stretch.ends, false, function (weld) {
            return Math.abs(along(side, weld.GetBodies()[0].GetCentroid()).at - stretch.middle) < fit;
        }, fail);
    });
}

// The sides of a chain one after another, as one way with lengths along it: a ring round a bar or tube, or from end to end
// of the hollow of a profile. Null: they do not follow each other.
function wayAlong(chain) {
    function touches(side, p) { return side.ends.map(function (q) { return isSamePoint(p, q); }); }
    function isFree(side, p) { return !isClosed(side) && !chain.some(function (other) { return other !== side && touches(other, p).indexOf(true) >= 0; }); }
    var first = chain.filter(function (side) { return isFree(side, side.edge.GetStartPoint()) || isFree(side, side.edge.GetEndPoint()); })[0];
    var way = {parts: [], length: 0, isRing: !first}, left = chain.slice(), next = first || chain[0];
    var at = first && !isFree(first, first.edge.GetStartPoint()) ? first.edge.GetEndPoint() : next.edge.GetStartPoint();
    while (next) {
        var runsBack = !touches(next, at)[0];
        way.parts.push({side: next, runsBack: runsBack, from: way.length, to: way.length += next.edge.GetLength()});
        at = runsBack ? next.edge.GetStartPoint() : next.edge.GetEndPoint();
        left.splice(left.indexOf(next), 1);
        next = left.filter(function (side) { return touches(side, at).indexOf(true) >= 0; })[0];
    }
    return left.length ? null : way;
}
function pointOn(part, at) { return part.side.edge.GetPointAt(part.runsBack ? part.to - at : at - part.from); }
function pointAlong(way, at) {
    return pointOn(way.parts.filter(function (part) { return at <= part.to; })[0] || way.parts[way.parts.length - 1], at);
}
function isOn(weld, point) {
    return reaches(weld.GetBox(), point, point) && weld.GetFaces().some(function (face) { return face.GetDistance(point) < fit / 100; });
}
function isWelded(point) { return welded.some(function (weld) { return isOn(weld.body, point); }); }
function isWeldedInStretches(way) { // then all its corners are welded, and round a bar all but narrow gaps
    if (way.parts.length > 1) return way.parts.slice(way.isRing ? 0 : 1).every(function (part) {
        return isWelded(part.side.ends[part.runsBack ? 1 : 0]);
    });
    for (var i = 0, bare = 0; way.isRing && i <= 16 && bare < 2; ++i)
        bare = isWelded(pointAlong(way, (i % 16 + 0.5) / 16 * way.length)) ? 0 : bare + 1;
    return way.isRing && bare < 2;
}
// In place of a weld along the whole way: one between each two plates that stand in it.
function weldAround(way, plate, leg, fail) {
    var length = way.length, faces = [], others = [];
    way.parts.forEach(function (part) {
        add(faces, [part.side.face]);
        inTheWay(part.side, plate).forEach(function (other) {
            others.push({edge: other.edge, runsBack: other.runsBack !== part.runsBack, part: part,
                         from: part.runsBack ? part.to - other.to : part.from + other.from,
                         to: part.runsBack ? part.to - other.from : part.from + other.to});
        });
    });
    function isClear(body) {
        return !others.some(function (other) { return isOn(body, pointOn(other.part, (other.from + other.to) / 2)); });
    }
    var blocks = [], first = way.parts[0]; // plates that stand side by side
    others.sort(function (a, b) { return a.from - b.from; }).forEach(function (other) {
        var block = blocks[blocks.length - 1];
        if (!block || other.from > block.last.to + fit) blocks.push({first: other, last: other});
        else if (other.to > block.last.to) block.last = other;
    });
    (way.isRing ? blocks : blocks.concat({})).forEach(function (block, i) {
        var next = block.first, last = (blocks[i - 1] || (way.isRing ? blocks[blocks.length - 1] : {})).last;
        var from = last ? last.to : 0, to = next ? next.from : length;
        if (way.isRing && i === 0) to += length;
        var middle = pointAlong(way, (from + to) / 2 % length);
        if (to - from < fit || isWelded(middle)) return;
        var ends = [endOf(last, true, from), endOf(next, false, length - to)];
        if (startsAtEnd(first.side, plate[0]) !== first.runsBack) ends.reverse();
        weldStretch(plate, faces, leg, middleOf((next || last).part.side.edge), ends, way.isRing, function (weld) {
            var body = weld.GetBodies()[0];
            return isOn(body, middle) && isClear(body);
        }, fail);
    });
}

// A weld along one straight side needs no other face of its chain, and ends at the plates that stand in its way.
function keepOrDivide(weld, sides, isWholeChain, way, plate, leg, fail) {
    var length = weld.GetUserAttribute("Segment Length");
    var others = sides.reduce(function (all, side) { return all.concat(inTheWay(side, plate)); }, []);
    var edges = sides.length === 1 && isStraight(sides[0]) ? stretchesOf(weld.GetBodies()[0], sides[0]) : []; // divided where the plate changes
    var whole = {from: Math.min.apply(null, edges.map(function (e) { return e.from; })),
                 to: Math.max.apply(null, edges.map(function (e) { return e.to; }))};
    if (whole.to - whole.from > length - fit && (others.length || !isWholeChain)) {
        QVOpen.Session.UndoToMark("fillet");
        weldBetween(others, whole, sides[0], plate, leg, fail);
    } else if (others.length && way && Math.abs(way.length - length) < fit) {
        QVOpen.Session.UndoToMark("fillet");
        weldAround(way, plate, leg, fail);
    } else {
        keep(weld, plate.concat(sides.map(function (side) { return side.face; })));
    }
}

// Where the plate below ends or is interrupted, a chain gets several welds, and so does the end of a tube on one that is
// as wide.
function weldChain(chain, plate, leg, fail) {
    var faces = [], left = 0, before = welded.length, covered = [], way = wayAlong(chain), isKnown = false, fault;
    chain.forEach(function (side) {
        add(faces, [side.face]);
        left += side.edge.GetLength();
    });
    var places = Array.prototype.concat.apply([], chain.map(function (side) {
        return [0.5].concat(isStraight(side) ? [] : [0, 0.25, 0.75]).map(function (share, i) {
            return {side: side, point: side.edge.GetPointAt(share * side.edge.GetLength()), isFurther: i > 0};
        });
    }));
    places.forEach(function (place) {
        if (left < 1e-3 * place.side.edge.GetLength()) return;
        if (place.isFurther && ((welded.length === before && !isKnown) || isWelded(place.point))) return;
        QVOpen.Session.SetUndoMark(true, "fillet");
        try {
            var weld = makeFillet(plate, faces, leg, place.point), body = weld.GetBodies()[0];
            var sides = chain.filter(function (side) {
                return isStraight(side) ? stretchesOf(body, side).length : isOn(body, middleOf(side.edge));
            });
            covered = covered.concat(sides);
            if (twinOf(body) || (way && isWeldedInStretches(way))) {
                QVOpen.Session.UndoToMark("fillet");
                isKnown = true;
            } else {
                left -= weld.GetUserAttribute("Segment Length");
                keepOrDivide(weld, sides, chain.length === 1, way, plate, leg, fail);
            }
        } catch (e) { fault = e; }
        QVOpen.Session.DeleteUndoMark("fillet");
    });
    if (covered.length && left > 1e-3 * chain[0].edge.GetLength()) {
        var thickness = Math.max.apply(null, chain.map(function (side) { return thicknessOf(side.foot); }));
        chain.forEach(function (side) {
            var isEnd = side.edge.GetLength() < 1.4 * thickness; // of a stiffener, also where its snipes leave little of it
            if (covered.indexOf(side) >= 0 || !isStraight(side) || isEnd || isFilled(side)) return;
            var isSnipe = ![side.foot.GetMiddle().Point, middleOf(side.edge)].some(function (p) { return isAtPlate(p, plate); });
            if (!isSnipe) leaveBare(side, plate);
        });
    }
    var made = welded.length - before;
    if (made || isKnown || !fault) return made;
    if (chain.length > 1) // perhaps only some of the faces stand on the plate at an angle
        return chain.reduce(function (sum, side) { return sum + weldChain([side], plate, leg, fail); }, 0);
    fail(faces.map(id).join("+") + " on " + plate.map(id).join("+"), fault.message, isFlush(chain[0], plate));
    return 0;
}

function add(all, faces) {
    faces.forEach(function (face) { if (all.map(id).indexOf(id(face)) < 0) all.push(face); });
}
function hangTogether(faces, others) { // web and flanges of a rolled profile do not: its roundings lie between them
    function edges(faces) { return faces.reduce(function (all, face) { return all.concat(face.GetEdges().map(id)); }, []); }
    var known = edges(faces);
    return edges(others).some(function (edge) { return known.indexOf(edge) >= 0; });
}

function joinedBodies(type) { // by such welds, each pair in both orders
    return QVOpen.Features.FeatureCollection(part).GetContents().reduce(function (all, weld) {
        if (!type.test(weld.GetUserAttribute("Weld_Type") || "") || weld.GetMembers().length || /JOINT/.test(weld.GetFeatureType())) return all;
        var names = QVOpen.platesOf(weld).map(id);
        names.forEach(function (a) { names.forEach(function (b) { all.push(a + " on " + b); }); });
        return all;
    }, []);
}

// What this script takes where one plate lies on another: the sides of either that have room on the other one, and its face.
function facesOfLap(lap, leg) {
    function beside(edge, face) { return edge.GetFaces().filter(function (other) { return id(other) !== id(face); }); }
    function sidesOn(face, plate) {
        var walls = plate.GetEdges().reduce(function (all, edge) { return all.concat(beside(edge, plate)); }, []);
        function hasRoom(p) {
            return plate.GetDistance(p) < fit && walls.every(function (wall) { return wall.GetDistance(p) > leg; });
        }
        function nearest(edge) { // to the middle of the plate: both ends may lie beyond it
            var ends = endsOf(edge), way = difference(ends[0], ends[1]), point = {};
            var share = dot(difference(ends[0], plate.GetMiddle().Point), way) / dot(way, way) || 0;
            ["X", "Y", "Z"].forEach(function (x, i) { point[x] = ends[0][x] + Math.max(0, Math.min(1, share)) * way[i]; });
            return point;
        }
        var sides = face.GetEdges().filter(function (edge) {
            return endsOf(edge).concat(nearest(edge)).some(hasRoom);
        }).reduce(function (all, edge) { return all.concat(beside(edge, face)); }, []);
        return grouped(sides, function (a, b) { return hangTogether([a], [b]); }).map(function (sides) {
            return sides.map(id).sort().join("+") + " " + id(plate);
        });
    }
    return lap.feet.reduce(function (all, foot) {
        return lap.plate.reduce(function (all, face) { return all.concat(sidesOn(foot, face), sidesOn(face, foot)); }, all);
    }, []);
}

function doubtLeg(leg, thicknesses) { // 47 for 4.7
    if (Number(leg) > 3 * Math.min.apply(null, thicknesses))
        print("legs of " + leg + unit + " are far longer than a plate is thick");
}

function weldAll(leg) {
    var joints = manager.CreateJointBuilder(null);
    joints.GetShipcomponent().Set(solids);
    joints.SetMaximumfacegap(fit);
    joints.ShowJoints();
    var Types = QVOpen.Weld.WeldJointBuilder.WeldTypes;
    var pairs = [], laps = [], edges = []; // plates may meet in several places
    var grooved = joinedBodies(/^GROOVE/); // what is left of their edges looks like a T-joint
    joints.GetNewlyCreatedJoints().newitembuilder.forEach(function (joint) {
        var isButt = joint.GetWeldtype() === Types.Groove;
        var feet = (isButt ? joint.GetPrimaryface() : joint.GetPlacementface()).GetObjects();
        var plate = (isButt ? joint.GetSecondaryface() : joint.GetTargetface()).GetObjects();
        var bodies = id(feet[0].GetBody()) + " on " + id(plate[0].GetBody());
        if (feet.every(QVOpen.isCutByWeld)) return; // the wall of a groove, which touches what stands across it
        if (joint.GetWeldtype() === Types.Lap) return laps.push({bodies: bodies, feet: feet, plate: plate});
        var isTee = joint.GetWeldtype() === Types.Fillet;
        if (!isTee && !feet.every(isBar)) return name(edges, bodies);
        var near = pairs.filter(function (pair) { return pair.bodies === bodies && hangTogether(pair.plate, plate); });
        // a tube that is as wide as the one it stands on reaches two of its edges, and has room for welds along the others
        var mayFail = !isTee || grooved.indexOf(bodies) >= 0;
        var pair = near[0] || {bodies: bodies, feet: [], plate: [], fail: mayFail ? function () { name(edges, bodies); } : fail};
        near.slice(1).concat({feet: feet, plate: plate}).forEach(function (other) {
            add(pair.feet, other.feet);
            add(pair.plate, other.plate);
        });
        pairs = pairs.filter(function (other) { return near.indexOf(other) < 1; }).concat(near.length ? [] : [pair]);
    });
    joints.Destroy();
    var made = pairs.reduce(function (sum, pair) {
        return chainsOf(pair.feet).reduce(function (sum, chain) {
            var plate = pair.plate.concat(capsBelow(chain, pair.plate), roundingsBeside(chain, pair.plate, leg));
            return sum + weldChain(chain, plate, leg, pair.fail);
        }, sum);
    }, 0);
    if (made) doubtLeg(leg, pairs.reduce(function (all, pair) { return all.concat(pair.feet.map(thicknessOf)); }, []));
    var joined = joinedBodies(/./);
    function isOpen(bodies) { return joined.indexOf(bodies) < 0; }
    laps = laps.filter(function (lap) { return isOpen(lap.bodies); }).reduce(function (all, lap) {
        var faces = facesOfLap(lap, Number(leg));
        return all.concat(faces.length ? faces : lap.bodies);
    }, []);
    edges = edges.filter(isOpen);
    if (laps.length) print("laps are not welded, pick their faces for this script: " + laps.join(", "));
    if (edges.length) print("edges are not welded, pick their faces for this script or groove.js: " + edges.join(", "));
    if (bare.length) print("no room for a fillet: " + bare.join(", "));
    for (var cause in failures) print("not welded: " + failures[cause].join(", ") + ": " + cause);
    if (!made && !cause) print("no new welds: there are no T-joints, or all have theirs");
}

if (args.length === 1) {
    weldAll(args[0]);
} else {
    var made = makeFillet(found(args[0]), found(args[1]), args[2], points[0]);
    var twin = twinOf(made.GetBodies()[0]);
    report(made);
    nameCrossed(made, found(args[0]).concat(found(args[1])));
    doubtLeg(args[2], [args[0], args[1]].map(function (names) {
        var body = found(names)[0].GetBody();
        return 2 * body.GetVolume() / body.GetArea(); // a little less than it is thick
    }));
    if (twin) print("it fills the same place as " + twin.name);
}
