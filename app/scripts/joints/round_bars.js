// Names the round bars that touch a plate or another bar along a line. They get no joint, and a flared groove welds them.

function roundBars(body) { // and pipes: [{faces, radius, from, to}]
    return body.GetFaces().reduce(function (bars, face) {
        if (face.GetKind() !== QVOpen.Face.Kind.Cylinder) return bars;
        var ends = face.GetEdges().reduce(function (ends, edge) {
            return ends.concat(edge.GetFaces().filter(function (f) { return f.GetKind() === QVOpen.Face.Kind.Plane && !has(ends, f); }));
        }, []);
        var bar = {faces: [face], radius: face.GetRadius()};
        var same = bars.filter(function (other) { return Math.abs(other.radius - bar.radius) < 1e-6 * bar.radius; })[0];
        if (ends.length !== 2) return bars;
        if (same) {
            same.faces.push(face);
            return bars;
        }
        bar.from = ends[0].GetCentroid();
        bar.to = ends[1].GetCentroid();
        return Math.abs(face.GetDistance(bar.from) - bar.radius) < 1e-6 * bar.radius ? bars.concat(bar) : bars;
    }, []);
}
// Three places in a row are as far from the axis as the bar is thick: bars that cross have two at most.
function liesOn(bar, face) {
    var steps = 40, reach = builder.GetMaximumfacegap(), alike = 0, last = 0;
    for (var i = 0; i <= steps && alike < 3; ++i) {
        var apart = face.GetDistance(moved(bar.from, way(bar.from, bar.to), i / steps)) - bar.radius;
        alike = Math.abs(apart) > reach + 1e-6 * bar.radius ? 0 : alike && Math.abs(apart - last) < 1e-6 * bar.radius ? alike + 1 : 1;
        last = apart;
    }
    return alike === 3;
}
function areNear(a, b) {
    var reach = builder.GetMaximumfacegap();
    a = a.GetBox();
    b = b.GetBox();
    return ["X", "Y", "Z"].every(function (x) { return a.Min[x] <= b.Max[x] + reach && b.Min[x] <= a.Max[x] + reach; });
}
function areJoined(a, b) {
    return QVOpen.Weld.Inventory.GetWelds(part).some(function (shown) {
        var plates = QVOpen.platesOf(shown.Weld, shown.Component);
        return has(plates, a) && has(plates, b);
    });
}
function nameLineContacts() {
    var named = [];
    bodies.forEach(function (body, i, plates) {
        roundBars(body).forEach(function (bar) {
            plates.forEach(function (other) {
                if (other === body || named.indexOf(id(other) + " " + id(body)) >= 0 || !areNear(body, other)) return;
                var face = other.GetFaces().filter(function (face) { return areNear(body, face) && liesOn(bar, face); })[0];
                if (!face || areJoined(body, other)) return;
                named.push(id(body) + " " + id(other));
                print(id(body) + " touches " + id(other) + " along a line and gets no joint; groove.js welds it: " +
                      bar.faces.map(id).join("+") + " " + id(face) +
                      (face.GetKind() === QVOpen.Face.Kind.Plane ? " flared-bevel" : " flared-v") + " DEPTH 0");
            });
        });
    });
}
