// What stays for the user to decide gets a command that welds it, which has been tried.
QVOpen.include("../groove/weld.js");
QVOpen.include("hollows.js");
QVOpen.include("last_look.js");
var offered = {}; // commands by the faces that they join: several sides may lead to one place
var offers = {};  // what they consist of: {script, faces, words, weld}
var smaller = []; // those of them with a smaller leg than the user's

// A weld between faces: {faces: [2], words, make}.
function filletBetween(faces1, faces2, leg, near) { // where they meet in several places, at the one near to a point
    var at = near ? axes.map(function (x) { return Number(near[x].toFixed(2)); }).join() : "";
    return {faces: [faces1, faces2], script: "fillet.js", words: leg + (at && " " + at), at: at, leg: leg, near: near,
            make: function () { return makeFillet(faces1, faces2, leg, near); }};
}
function grooveBetween(faces1, faces2, shape, depth, angle) {
    var size = {faces: [faces1, faces2], type: shapes[shape], depths: [depth], angle: angle};
    return {faces: size.faces, script: "groove.js", words: shape + " " + depth + " " + angle, make: function () {
        refuseInTheAir(size);
        return makeGroove(size);
    }};
}
// Filled until it is as thick as the leg between the rounding and the plate, or as the rounding and the wall of a tube let it be.
function flaresAlong(rounding, faces, leg) {
    var radius = rounding.GetRadius(), thickness = Math.min(leg, radius), deepest = Math.sqrt(thickness * (2 * radius - thickness));
    return [1, 0.9, 0.7, 0.5, 0.3].map(function (share) {
        return grooveBetween([rounding], faces, "flared-bevel", Number((share * deepest).toPrecision(2)), 0);
    });
}
function smallerFillets(faces1, faces2, leg, near) {
    return [0.9, 0.8, 0.7, 0.6, 0.5].map(function (share) {
        var weld = filletBetween(faces1, faces2, Number((share * leg).toPrecision(2)), near);
        weld.isSmaller = true;
        return weld;
    });
}
var roots = []; // of those among them that are grooves between flush faces, with {depth, command, parted}
function rootAt(side, foot, place) { // where its edge lies on the plate
    return {foot: id(foot), middle: place.middle, normal: side.GetMiddle().Normal, length: place.length};
}
function grooveFromOtherSide(root) { // that goes through the plate, and leaves nothing for this one
    return roots.filter(function (other) {
        var apart = way(root.middle, other.middle), through = Math.abs(dot(apart, other.normal));
        var along = Math.sqrt(Math.max(0, dot(apart, apart) - through * through)); // in a mitre the inner edge is shorter
        return dot(root.normal, other.normal) < -0.99 && through < 1.01 * other.depth + fit &&
               (root.foot === other.foot || along < Math.abs(root.length - other.length) / 2 + fit); // or shifted, by a slanting cut
    })[0];
}
// Fillets that run through further plates are none, nor those that nobody gets to. Those that have to be made before the last
// plate closes their hollow come after all others.
function makeInTheOpen(weld) {
    var made = weld.make(), body = made.GetBodies()[0];
    if (weld.root) refuseInHollow(weld.root.middle, weld.faces.map(function (faces) { return faces[0]; }), weld);
    if (weld.script !== "fillet.js") return made;
    if (isScrap(made, weld.leg)) throw {message: "The plates have no room for most of it"};
    refuseToCross(crossedBeside(made, weld.faces[0].concat(weld.faces[1])));
    if (shapeOf(body).along) {
        var root = body.GetCentroid(), faces = weld.faces.map(function (faces) { return nearestFirst(faces, root)[0]; });
        if (!faces.some(isRounding)) refuseInHollow(root, faces, weld);
    }
    return made;
}
function commandOfFirst(attempts, isUnderPlates) { // that can be made, from a side that is at least half free; none: ""
    var open = attempts.map(function (weld) {
        return {weld: weld, share: weld.script === "groove.js" ? coversOf(weld.faces).share : 0};
    }).filter(function (attempt) { return attempt.share <= 0.5 || isUnderPlates; }).sort(function (a, b) { return a.share - b.share; });
    for (var i = 0; i < open.length; ++i) {
        var weld = open[i].weld, isLast = !!weld.lid, place = weld.faces.map(namesOf).sort().concat(weld.at || []).join(" ");
        var through = weld.root && !offered[place] && grooveFromOtherSide(weld.root);
        if (through) return through.command;
        if (!offered[place] && canMake(function () { return makeInTheOpen(weld); }, fillRims)) {
            var faces = weld.faces.map(namesOf).join(" "), command = QVOpen.command(weld.script, faces + " " + weld.words);
            offered[place] = command;
            offers[command] = {script: weld.script, faces: faces, words: String(weld.words), weld: weld};
            if (weld.isSmaller) smaller.push(offered[place]);
            if (weld.root) {
                weld.root.command = command;
                roots.push(weld.root);
            }
        }
        if (offered[place]) return offered[place];
        if (weld.lid && !isLast) open.push(open[i]);
    }
    return "";
}
// A groove through a flange parts the narrow face that it was butted on. Others that are picked there come before it.
function partingLast(commands) {
    function isParted(command) {
        var names = gather(offers[command].weld.faces, function (faces) { return faces.map(id); });
        return commands.some(function (other) {
            var root = offers[other].weld.root;
            return root && other !== command && root.parted.some(function (face) { return has(names, face); });
        });
    }
    var parted = commands.filter(isParted);
    return parted.concat(commands.filter(function (command) { return !has(parted, command); }));
}
// Grooves that cut the plates come last: they take away what a fillet stands on. Bevels at a corner come after the grooves
// that run across it, as they would part the faces of these.
function inTheirOrder(commands) {
    var left = partingLast(commands);
    return gather([/fillet/, /groove.* flared-/, /groove.* v /, /./], function (kind) {
        function isNow(command) { return kind.test(offers[command].script + " " + offers[command].words); }
        var now = left.filter(isNow);
        left = left.filter(function (command) { return !isNow(command); });
        return now;
    });
}
function asPrinted(commands) { // of many, those that differ only in their faces are one
    var kinds = {}, isLong = commands.length > 10;
    inTheirOrder(commands).forEach(function (command) {
        var offer = offers[command], alike = isLong ? offer.script + " " + offer.words : command;
        kinds[alike] = kinds[alike] || {script: offer.script, words: offer.words, faces: []};
        kinds[alike].faces.push(offer.faces);
    });
    return Object.keys(kinds).map(function (alike) {
        return QVOpen.command(kinds[alike].script, kinds[alike].faces.join(" ") + " " + kinds[alike].words);
    });
}

function sorted(faces) { return faces.sort(function (a, b) { return id(a) < id(b) ? -1 : 1; }); }
function isRounding(face) { return face.GetKind() === QVOpen.Face.Kind.Cylinder; }
