// Points and directions, each with X, Y and Z. Scripts take these functions with QVOpen.include("shared/geometry.js").
var axes = ["X", "Y", "Z"];
function way(from, to) { return {X: to.X - from.X, Y: to.Y - from.Y, Z: to.Z - from.Z}; }
function dot(u, v) { return u.X * v.X + u.Y * v.Y + u.Z * v.Z; }
function cross(u, v) { return {X: u.Y * v.Z - u.Z * v.Y, Y: u.Z * v.X - u.X * v.Z, Z: u.X * v.Y - u.Y * v.X}; }
function scaled(v, by) { return {X: by * v.X, Y: by * v.Y, Z: by * v.Z}; }
function distance(a, b) { return Math.sqrt(dot(way(a, b), way(a, b))); }
function moved(p, by, times) { return {X: p.X + times * by.X, Y: p.Y + times * by.Y, Z: p.Z + times * by.Z}; }
function between(a, b) { return moved(a, way(a, b), 0.5); }
function boxOf(a, b) { // around two points
    var box = {Min: {}, Max: {}};
    axes.forEach(function (x) {
        box.Min[x] = Math.min(a[x], b[x]);
        box.Max[x] = Math.max(a[x], b[x]);
    });
    return box;
}
// How far two boxes reach into each other in the direction where they do so least; below 0 where there is a gap.
function overlap(a, b) {
    return Math.min.apply(null, axes.map(function (x) { return Math.min(a.Max[x], b.Max[x]) - Math.max(a.Min[x], b.Min[x]); }));
}
function mostShared(a, b) { // the volume that two boxes have in common: what lies in them cannot share more
    return axes.reduce(function (volume, x) {
        return volume * Math.max(0, Math.min(a.Max[x], b.Max[x]) - Math.max(a.Min[x], b.Min[x]));
    }, 1);
}
function gapBetween(a, b) { // two boxes
    return Math.sqrt(axes.reduce(function (sum, x) {
        return sum + Math.pow(Math.max(0, a.Min[x] - b.Max[x], b.Min[x] - a.Max[x]), 2);
    }, 0));
}
