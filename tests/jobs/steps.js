// What the scripts of all jobs share: places, what a part holds, and how a command ends. Each folder adds its own.
var part = QVOpen.find(""), session = QVOpen.Session, rules = QVOpen.ScRuleFactory;

function at(x, y, z) { return {X: x, Y: y, Z: z || 0}; }
var O = at(0, 0, 0), X = at(1, 0, 0), Y = at(0, 1, 0), Z = at(0, 0, 1);
function apart(a, b) { return Math.sqrt(Math.pow(a.X - b.X, 2) + Math.pow(a.Y - b.Y, 2) + Math.pow(a.Z - b.Z, 2)); }
function nearest(objects, p) { // by the centroid of a face or body, and the middle between the ends of an edge
    function middle(o) {
        if (!o.GetStartPoint) return o.GetCentroid();
        var a = o.GetStartPoint(), b = o.GetEndPoint();
        return at((a.X + b.X) / 2, (a.Y + b.Y) / 2, (a.Z + b.Z) / 2);
    }
    return objects.reduce(function (a, b) { return apart(middle(b), p) < apart(middle(a), p) ? b : a; });
}
function round(n) { return Math.round(n * 1e4) / 1e4 + 0; }
function two(v) { return typeof v == "number" ? +v.toFixed(2) + 0 : v; }
function xyz(p) { return [p.X, p.Y, p.Z].map(round).join(" "); }
function code(f) { try { f(); return 0; } catch (e) { return e.code || e; } }

function features(p) { return QVOpen.Features.FeatureCollection(p || part); }
function named(name, p) { return features(p).GetContents().filter(function (f) { return f.GetName() === name; })[0]; }
function welds(p) { return features(p).GetContents().filter(function (f) { return f.HasUserAttribute("ID"); }); }
function place(f) { return f.GetPoints()[0].GetCoordinates(); }
function inventory() {
    return [features().GetContents(), part.GetBodies(), part.GetCurves(), part.GetPoints()].map(function (l) { return l.length; }).join();
}

function work() { return QVOpen.PartCollection.GetWork(); }
function point(x, y, z) { return QVOpen.PointCollection(work()).CreatePoint(at(x, y, z)); }
function direction(x, y, z) { return QVOpen.DirectionCollection(work()).CreateDirection(O, at(x, y, z)); }

function finish(b) { // gives what the command names as its result
    var made = b.Commit();
    b.Destroy();
    return made;
}
function finishAll(b) { // gives all that it has made
    b.Commit();
    var made = b.GetCommittedObjects();
    b.Destroy();
    return made;
}
function remove(objects) {
    QVOpen.Update.LogForDeletion([].concat(objects));
    QVOpen.Update.Run();
}
