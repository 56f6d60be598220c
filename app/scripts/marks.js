// Lays point marks along the middle of an overlap:
//
//     build/seam run app/scripts/marks.js PART.prt FACE1 FACE2 TYPE SPACING -o PART.prt
//
// The faces are those that "seam show PART.prt" lists; several of one panel are joined with "+". The marks lie on the
// first. TYPE is ResistanceSpot, ArcSpot, Clinch, Dollop, WeldNut or WeldStud. They are spread evenly, never closer
// than SPACING, and keep as far from the ends as from the sides. The overlap has to be a strip or a ring. It may turn
// corners, and have openings: over those there are no marks. The row starts at the end that is nearer to the start of
// the first edge of FACE1. spots.js suits other forms too.
if (args.length !== 4) throw "marks.js needs a face of each panel, a type and a spacing, such as O2/F.6 O3/F.6 Clinch 50";

var part = QVOpen.find(""), rules = QVOpen.ScRuleFactory;
QVOpen.include("shared/library.js");
var marks = QVOpen.Weld.WeldManager(part).CreatePointMarkBuilder(null);
var types = QVOpen.Weld.PointMarkBuilder.WeldTypes, type = args[2].replace(" ", ""); // welds say "Resistance Spot"
if (!types.hasOwnProperty(type)) throw args[2] + " is no type of point mark; choose of " + Object.keys(types).join(", ");
marks.SetWeldtype(types[type]);
args.slice(0, 2).forEach(function (names) {
    var panel = marks.NewFaceSets();
    panel.GetFaceselect().ReplaceRules([rules.CreateFaceRule(names.split("+").map(QVOpen.find))]);
    marks.GetFacesetslist().Append(panel);
});
marks.UpdateReferenceSheet(true);

// ---- the outline of an overlap

function total(steps) { return steps.reduce(function (sum, s) { return sum + s.length; }, 0); }

// Walks round each border, the longest first: [{edge, from, to, length}].
function bordersOf(edges) {
    var borders = [], rest = edges.slice();
    while (rest.length) {
        var first = rest.shift(), border = [{edge: first, from: first.GetStartPoint(), to: first.GetEndPoint()}];
        for (var next; next = nextStep(border, rest); border.push(next)) rest.splice(rest.indexOf(next.edge), 1);
        border.forEach(function (s) { s.length = s.edge.GetLength(); s.line = lineOf(s); });
        borders.push(border);
    }
    return borders.sort(function (a, b) { return total(b) - total(a); });
}
function nextStep(border, rest) {
    var here = border[border.length - 1].to, best = null, least = distance(here, border[0].from);
    rest.forEach(function (edge) {
        [[edge.GetStartPoint(), edge.GetEndPoint()], [edge.GetEndPoint(), edge.GetStartPoint()]].forEach(function (ends) {
            if (distance(here, ends[0]) >= least) return;
            least = distance(here, ends[0]);
            best = {edge: edge, from: ends[0], to: ends[1]};
        });
    });
    return best;
}
// Points along it, so close that the way turns little between them.
function lineOf(step) {
    if (step.length < 1.000001 * distance(step.from, step.to)) return [step.from, between(step.from, step.to), step.to];
    var points = [1, 2, 3, 4, 5, 6, 7].map(function (i) { return QVOpen.PointCollection(part).CreatePointOnCurve(step.edge, i / 8); });
    var line = points.map(function (p) { return p.GetCoordinates(); });
    QVOpen.Update.LogForDeletion(points);
    if (distance(line[0], step.from) > distance(line[6], step.from)) line.reverse();
    return [step.from].concat(line, step.to);
}

// ---- its sides and ends

// Where the outline turns back, between steps that run against each other: {before, after, count, length}.
function turnsOf(border) {
    var n = border.length, turns = [];
    var up = {X: 0, Y: 0, Z: 0};
    border.forEach(function (s) {
        s.line.slice(1).forEach(function (p, i) {
            var c = cross(way(border[0].from, s.line[i]), way(s.line[i], p));
            up = {X: up.X + c.X, Y: up.Y + c.Y, Z: up.Z + c.Z};
        });
    });
    border.forEach(function (before, i) {
        for (var count = 0, length = 0; count < n - 1; length += border[(i + ++count) % n].length) {
            var after = border[(i + count + 1) % n];
            var u = way(before.line[before.line.length - 2], before.to), v = way(after.from, after.line[1]);
            var back = -dot(u, v) / Math.sqrt(dot(u, u) * dot(v, v)); // 1: they are parallel
            if (back > 0.8 && (!count || dot(cross(u, way(before.to, after.from)), up) > 0))
                turns.push({before: i, after: (i + count + 1) % n, count: count, length: length, up: up, back: back});
        }
    });
    return turns.sort(function (a, b) { return a.length - b.length; }).slice(0, 50);
}
function steps(border, first, last) {
    var count = (last - first + border.length) % border.length + 1;
    return border.concat(border).slice(first, first + count);
}
// Two short ends, with sides between them that are about as long as each other, and parallel: an end may be cut at a
// slant, or have cut corners.
function stripOf(border) {
    var best = null, turns = turnsOf(border), width = Math.sqrt(dot(turns[0].up, turns[0].up)) / total(border);
    function wasteOf(turn) {
        var across = distance(border[turn.before].to, border[turn.after].from); // less than the width: a corner tab
        return 3 * across + 5 * Math.max(0, width - across) + 200 * width * (1 - turn.back);
    }
    turns.forEach(function (a, i) {
        turns.slice(i + 1).forEach(function (b) {
            var sides = [steps(border, a.after, b.before), steps(border, b.after, a.before)];
            if (sides[0].length + sides[1].length + a.count + b.count !== border.length) return;
            var waste = Math.abs(total(sides[0]) - total(sides[1])) + wasteOf(a) + wasteOf(b);
            if (!best || waste < best.waste) best = {sides: sides, ends: [a, b], waste: waste};
        });
    });
    if (!best) throw "the overlap is no strip; spots.js suits other forms too";
    best.ends = best.ends.map(function (turn) { return endOf(border, turn); });
    return best;
}
// Where the middle line meets it, and how much of that has to stay free. The end may bulge beyond the sides.
function endOf(border, turn) {
    var n = border.length, a = border[turn.before].to, b = border[turn.after].from, at = between(a, b);
    var middle = border[(turn.before + 1 + (turn.count >> 1)) % n];
    var tip = turn.count % 2 ? middle.line[middle.line.length >> 1] : middle.from, out = cross(way(a, b), turn.up);
    var bulge = turn.count ? Math.max(0, dot(way(at, tip), out) / Math.sqrt(dot(out, out))) : 0;
    return {at: at, free: Math.max(0, distance(a, b) / 2 - bulge)};
}

// ---- the marks

var anchor = QVOpen.find(args[0].split("+")[0]).GetEdges()[0].GetStartPoint();
function layRow(edges) {
    var borders = bordersOf(edges), isRing = borders.length > 1 && 2 * total(borders[1]) > total(borders[0]);
    var strip = isRing ? {sides: borders, ends: []} : stripOf(borders[0]);
    var guide = marks.NewGuide();
    marks.GetGuidecurveslist().Append(guide);
    [guide.GetSection1(), guide.GetSection2()].forEach(function (section, i) {
        section.ReplaceRules([rules.CreateEdgeRule(strip.sides[i].map(function (s) { return s.edge; }))]);
    });
    guide.SetSpacingoption(QVOpen.Weld.JointmarkGuideBuilder.SpaceOption.MinimumDistance);
    guide.GetSpacing().SetFormula(QVOpen.length(args[3], "the spacing"));
    guide.CreateGuideCurves();
    if (isRing) return;

    strip.ends.sort(function (a, b) { return distance(a.at, anchor) - distance(b.at, anchor); });
    var start = guide.GetGuideCurves().guidecurves[0].GetStartPoint();
    if (distance(start, strip.ends[0].at) > distance(start, strip.ends[1].at)) {
        guide.SetReversedirection(true);
        guide.CreateGuideCurves();
    }
    var length = total(guide.GetGuideCurves().guidecurves.map(function (c) { return {length: c.GetLength()}; }));
    var share = Math.min(1, length / (strip.ends[0].free + strip.ends[1].free)); // below 1 there is room for one mark
    guide.GetStartdistance().GetExpression().SetValue(share * strip.ends[0].free);
    guide.GetEnddistance().GetExpression().SetValue(share * strip.ends[1].free);
}
var edges = marks.GetSheetEdges(), bodies = edges.map(function (e) { return e.GetBody(); });
bodies.forEach(function (body, i) {
    if (bodies.indexOf(body) === i) layRow(edges.filter(function (e, k) { return bodies[k] === body; }));
});
marks.AppendPointsOverride(false);
marks.Commit();
var made = marks.GetCommittedObjects().filter(function (mark) { return mark.HasUserAttribute("ID"); });
if (made.length) print("marked " + QVOpen.ranges(made.map(function (mark) { return mark.GetUserAttribute("ID"); })));
marks.Destroy();
