// Whether joints have the welds that fillet.js lays there: on trial it is run without them, with all that it offers.
QVOpen.include("library.js");
QVOpen.include("trial.js");
QVOpen.include("crossed.js");
QVOpen.include("notes.js");

// Runs other scripts, and gives all names back to those who have them now.
function inOwnWorld(run) {
    var world = (function () { return this; })(), names = Object.getOwnPropertyNames(world);
    var values = names.map(function (name) { return world[name]; });
    try {
        return run();
    } finally {
        Object.getOwnPropertyNames(world).forEach(function (name) {
            var i = names.indexOf(name);
            if (i < 0 || values[i] !== world[name]) world[name] = values[i];
        });
    }
}

function isGroove(weld) { return weld.GetFeatureType() === "WELD_GROOVE"; }
function allSeams() { // copies of others go with these
    return QVOpen.PDM.CollaborativeDesign.GetFeatures(part).filter(function (weld) {
        return (isGroove(weld) || weld.GetFeatureType() === "FILLET_WELD") && weld.HasUserAttribute("ID") &&
               !weld.GetMembers().length && !weld.GetSuppressed() && weld.GetBodies().length > 0;
    });
}
function lengthOfSeam(weld) { return QVOpen.Weld.Sizes.GetSize(weld, "Segment Length"); }
// The leg that most of the fillets have, by their length.
function usualLegOf(welds) {
    var lengths = {};
    welds.forEach(function (weld) {
        var leg = round(legOf(weld));
        if (leg) lengths[leg] = (lengths[leg] || 0) + lengthOfSeam(weld);
    });
    return Object.keys(lengths).sort(function (a, b) { return lengths[b] - lengths[a]; })[0];
}

function depthOf(groove) {
    var edit = QVOpen.Weld.WeldManager(part).CreateWeldGroove1Builder(groove), depth = edit.GetPenetrationdepth().GetValue();
    edit.Destroy();
    return depth;
}
function totalOf(welds) {
    function volumeOf(weld) { return sum(weld.GetBodies(), function (body) { return body.GetVolume(); }); }
    return {welds: welds, length: sum(welds, lengthOfSeam), volume: sum(welds, volumeOf), grooves: welds.filter(isGroove).map(function (weld) {
        return {name: weld.GetName(), at: weld.GetBodies()[0].GetCentroid(), depth: depthOf(weld)};
    })};
}
function byJoint(welds) { // {"C2/O2 C3/O2": {welds, length, volume, grooves: {name, at, depth}}}
    var joints = {};
    welds.forEach(function (weld) {
        var plates = QVOpen.platesOf(weld).map(id).sort().join(" ");
        joints[plates] = (joints[plates] || []).concat(weld);
    });
    for (var plates in joints) joints[plates] = totalOf(joints[plates]);
    return joints;
}

// ---- what fillet.js would lay ---------------------------------------------------------------------------------------

function makeOffers() { // in the order in which it names them
    inTheirOrder(Object.keys(offers)).forEach(function (command) {
        var weld = offers[command].weld;
        try {
            forgetJoints();
            if (weld.script === "fillet.js") makeWholeFillet(weld.faces[0], weld.faces[1], weld.leg, weld.near);
            else weld.make();
        } catch (e) {
            if (!e.code) throw e; // it cannot be built, as an earlier one has taken its place
        }
    });
}
function nearAny(names) { // bodies that lie at one of these, as far as they are still there
    var reach = nearby(part), boxes = null;
    return function (body, i, all) {
        boxes = boxes || all.filter(function (other) { return has(names, id(other)); }).map(function (other) { return other.GetBox(); });
        return boxes.some(function (box) { return overlap(box, body.GetBox()) > -reach; });
    };
}
// Which welds all joints have when these are taken away, and those of the plates are laid anew.
function jointsLaidAnew(welds, plates, leg) {
    return onTrial(function () {
        QVOpen.Update.LogForDeletion(welds);
        update();
        return QVOpen.quietly(function () {
            inOwnWorld(function () {
                args = [leg];
                print = function () {};
                isLookedAt = nearAny(plates);
                QVOpen.include("../fillet.js");
                makeOffers();
            });
            return byJoint(allSeams());
        });
    });
}
function isAsLaid(joint, laid, leg) {
    function differ(a, b, share) { return Math.abs(a - b) > share * Math.max(a, b); }
    var isUsual = joint.welds.every(function (weld) { return !legOf(weld) || round(legOf(weld)) === Number(leg); });
    return !!laid && !differ(joint.length, laid.length, 0.02) && !(isUsual && differ(joint.volume, laid.volume, 0.05));
}
// From the grooves beside roundings, as fillet.js makes them as deep as a leg needs: the least deep tells it best.
function legOfFlares(welds) { // none: 0
    function legFor(radius, depth) { return radius - Math.sqrt(Math.max(0, radius * radius - depth * depth)); }
    var flares = gather(welds.filter(isGroove), function (weld) {
        var round = weld.GetBodies()[0].GetFaces().filter(function (face) { return face.GetKind() === QVOpen.Face.Kind.Cylinder; })[0];
        return round && /FLARED/.test(weld.GetUserAttribute("Weld_Type")) ? {radius: round.GetRadius(), depth: depthOf(weld)} : [];
    }).sort(function (a, b) { return a.depth / a.radius - b.depth / b.radius; });
    if (!flares.length) return 0;
    var legs = [0.99, 1.01].map(function (share) { return legFor(flares[0].radius, share * flares[0].depth); }); // depths have two digits
    return [1, 0.5, 0.1, 0.05, 0.01].map(function (step) { // the roundest number between
        return +(Math.round((legs[0] + legs[1]) / 2 / step) * step).toPrecision(3);
    }).filter(function (leg) { return leg >= legs[0] && leg <= legs[1]; })[0] || legs[0];
}

// ---- from one exchange of plates to the next ------------------------------------------------------------------------

// What replace.js keeps with the part for reconnect.js: which joints of the plates had the usual welds, and get them in the
// end, while those that somebody has welded in another way, or left bare, stay so.
var exchangeTitle = "Exchanged Plates";
function exchangeKept() { // {leg, plates, joints: {plates: names of welds}, others: plates of joints with no usual welds}
    var kept = part.HasUserAttribute(exchangeTitle) ? JSON.parse(part.GetUserAttribute(exchangeTitle)) : {plates: [], joints: {}, others: []};
    var names = allSeams().map(nameOfSeam), joints = {};
    Object.keys(kept.joints).forEach(function (joint) {
        var left = kept.joints[joint].filter(function (name) { return has(names, name); });
        if (left.length) joints[joint] = left; // else they have been made anew
    });
    return Object.keys(joints).length ? {leg: kept.leg, plates: kept.plates, joints: joints, others: kept.others}
                                      : {leg: kept.leg, plates: [], joints: {}, others: []};
}
function keepExchange(exchange) {
    if (Object.keys(exchange.joints).length) part.SetUserAttribute(exchangeTitle, JSON.stringify(exchange));
    else if (part.HasUserAttribute(exchangeTitle)) part.DeleteUserAttribute(exchangeTitle);
}
function seamsAt(plates) {
    return allSeams().filter(function (weld) {
        return QVOpen.platesOf(weld).some(function (plate) { return has(plates, id(plate)); });
    });
}
function nameOfSeam(weld) { return weld.GetName(); }
function keepUsualJoints(plates) { // before these get another shape
    var all = allSeams(), welds = seamsAt(plates), leg = welds.length && (usualLegOf(all) || legOfFlares(all));
    if (!leg) return;
    var joints = byJoint(welds), laid = jointsLaidAnew(welds, plates, leg), exchange = exchangeKept();
    exchange.leg = leg;
    exchange.plates = exchange.plates.concat(plates);
    Object.keys(laid).concat(Object.keys(joints)).forEach(function (joint) {
        if (exchange.joints[joint]) return; // also when it waits for reconnect.js since an earlier exchange
        if (joints[joint] && isAsLaid(joints[joint], laid[joint], leg)) exchange.joints[joint] = joints[joint].welds.map(nameOfSeam);
        else exchange.others.push(joint);
    });
    keepExchange(exchange);
}
// Where only its grooves would be as deep as the plates are now: {name: depth}. Other joints: null.
function depthsLike(laid, joint) {
    var depths = {}, grooves = joint.grooves;
    if (!laid || Math.abs(laid.length - joint.length) > 0.02 * joint.length || laid.grooves.length !== laid.welds.length ||
        grooves.length !== joint.welds.length || grooves.length !== laid.grooves.length) return null;
    grooves.forEach(function (groove) {
        depths[groove.name] = laid.grooves.reduce(function (a, b) { return distance(b.at, groove.at) < distance(a.at, groove.at) ? b : a; }).depth;
    });
    return depths;
}
// The welds that would be others now, the grooves that would have another depth, and whether joints that have no welds
// would get some: {welds: names, depths: {name: depth}, lacks}.
function unusualSince(exchange, jointsThatStay, cannotBeBuilt) { // those that stay lack what is not there
    var all = allSeams(), joints = {}, found = {welds: [], depths: {}, lacks: false};
    for (var joint in exchange.joints)
        joints[joint] = all.filter(function (weld) { return has(exchange.joints[joint], weld.GetName()); });
    exchange.joints = {};
    if (!Object.keys(joints).length) return found;
    var old = once(seamsAt(exchange.plates).concat(gather(Object.keys(joints), function (joint) { return joints[joint]; })));
    var laid = jointsLaidAnew(old, exchange.plates, exchange.leg), now = byJoint(all);
    for (joint in joints) {
        var isMissed = !laid[joint] && joints[joint].every(cannotBeBuilt); // by a plate that may be put back
        var total = totalOf(joints[joint]), depths = depthsLike(laid[joint], total);
        if (isMissed || isAsLaid(total, laid[joint], exchange.leg)) continue;
        for (var name in depths) found.depths[name] = depths[name];
        if (depths) continue;
        if (has(jointsThatStay, joint) && laid[joint] && laid[joint].length > total.length) {
            found.lacks = true;
            continue;
        }
        exchange.joints[joint] = joints[joint].map(nameOfSeam); // until they are made anew
        found.welds = found.welds.concat(exchange.joints[joint]);
    }
    found.lacks = found.lacks || Object.keys(laid).some(function (joint) { return !now[joint] && !has(exchange.others, joint); });
    return found;
}
