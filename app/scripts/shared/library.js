// What scripts share: names of objects, picks, lists, files, commands and units.

// ---- objects ------------------------------------------------------------------------------------------------------

function id(object) { return object.GetJournalidentifier(); }
function idOf(thing) { return thing.GetUserAttribute("ID"); }
function isJointWeld(weld) { return /WELD_JOINT/.test(weld.GetFeatureType()); }
function idsOf(weld) { // of a joint in segments each has its own
    return idOf(weld) || !isJointWeld(weld) ? [idOf(weld)] : weld.GetCurves().map(idOf);
}
function namesOf(objects) { return objects.map(id).join("+"); }
function found(names) { // a face with all pieces into which welds have cut it
    return gather(names.split("+"), function (name) {
        var one = QVOpen.find(name);
        return [one].concat(/\/F[\d.]+$/.test(name) ? one.GetBody().GetFaces().filter(function (face) {
            return id(face).indexOf(name + "#") === 0;
        }) : []);
    });
}
function plateForFace(name) { return name + " is a plate: name one of its faces, such as " + name + "/F.1"; } // what to throw
function facesNamed(names) {
    return found(names).map(function (one) {
        if (!one.GetHoleEdges) throw one.GetVolume ? plateForFace(id(one)) : id(one) + " is no face";
        return one;
    });
}
function edgesNamed(names) {
    return found(names).map(function (one) {
        if (!one.GetStartPoint) throw id(one) + ' is no edge: "seam show PART.prt --edges" lists them';
        return one;
    });
}
function pick(collector, faces) { // a rule picks in one component
    var inComponent = byKey(faces, function (face) { return id(face).match(/^(C\d+\/)*/)[0]; });
    collector.ReplaceRules(Object.keys(inComponent).map(function (component) {
        return QVOpen.ScRuleFactory.CreateFaceRule(inComponent[component]);
    }));
}

var axes = ["X", "Y", "Z"];
function round(x) { return Number(x.toPrecision(6)); }
function has(list, what) { return list.indexOf(what) >= 0; }
function inOne(lists) { return Array.prototype.concat.apply([], lists); }
function gather(list, each) { return inOne(list.map(each)); }
function byKey(items, keyOf) { // the items of each key
    return items.reduce(function (groups, item) {
        var key = keyOf(item);
        (groups[key] = groups[key] || []).push(item);
        return groups;
    }, {});
}
function once(objects) { // each object once
    var seen = {};
    return objects.filter(function (object) { return !seen[id(object)] && (seen[id(object)] = true); });
}
// Several pairs of faces for one command, such as O2/F.4 O5/F.1 O2/F.9 O5/F.7.
function countPicked(args, further) { // the words for faces, with as many other ones behind them at least
    for (var count = 2; args.length >= count + 2 + further && /\/F\./.test(args[count]);) count += 2;
    return count;
}
function pairsAmong(words) {
    var pairs = [];
    for (var i = 0; i < words.length; i += 2) pairs.push([facesNamed(words[i]), facesNamed(words[i + 1])]);
    return pairs;
}
function takeBack(mark) { // what was only tried, and for good: no Redo() brings it back
    QVOpen.Session.UndoToMark(mark);
    QVOpen.Session.DeleteUndoMark(mark);
}
// Of several, those with which it cannot be done are named, and keep no other from it.
// Refused is what is said in front of their names. Where a fault names commands, "act" throws a function that gives its text:
// these go on from what the others have become, or from the part as it was when this run ends with an error.
function tryEach(items, refused, act) {
    function told(e, command) { return typeof e === "function" ? e(command) : e; }
    var faults = [];
    items.forEach(function (item) {
        QVOpen.Session.SetUndoMark(true, "one of several");
        try {
            act(item);
        } catch (e) {
            if (items.length === 1 || faults.length === items.length - 1) throw told(e, QVOpen.commandInstead);
            e = told(e, QVOpen.command);
            QVOpen.Session.UndoToMark("one of several");
            faults.push(refused + ": " + (item.map ? item.map(namesOf).join(" ") : item) + ": " + (e.message || e));
        }
        QVOpen.Session.DeleteUndoMark("one of several");
    });
    if (faults.length) print(faults.join("\n"));
}
// Builds what has changed. False: some welds cannot follow their plates; they keep their shape, and have a note that says why.
function update() {
    try {
        QVOpen.Update.Run();
        return true;
    } catch (e) {
        return false;
    }
}

function noWeld(name) { // what to throw; a sub-assembly may show one, which is changed in its own file
    var shown = QVOpen.Weld.Inventory.GetWelds(QVOpen.find("")).filter(function (one) {
        return !one.IsOwn && idOf(one.Weld) === name;
    })[0];
    var other = /^(.*\.prt):(.*)$/i.exec(name); // as notes name what is in another file
    return "there is no weld " + name + (shown ? " here: it lies in the file of " + shown.Component :
                                         other ? " here: run this on " + other[1] + ", with " + other[2] : "");
}
function originalOf(weld) { // the one that a copy follows, and takes its sizes from; null: it is gone
    if (!/^WELD_(MIRROR|TRANSLATE)/.test(weld.GetFeatureType())) return weld;
    return weld.GetParents().filter(function (parent) { return parent.HasUserAttribute("Weld_Type"); }).map(originalOf)[0] || null;
}
// Welds by their IDs, and as "seam show" lists them, such as O18.
function weldsByName(features) {
    var named = byKey(features, String);
    features.forEach(function (feature) {
        idsOf(feature).filter(Boolean).forEach(function (name) {
            if (!has(named[name] = named[name] || [], feature)) named[name].push(feature);
        });
    });
    return named;
}
function theOnly(welds, name) { // those of subsets that were welded alone may share an ID
    if (welds.length > 1) throw "there are several welds " + name + ': give one of "' + welds.join('", "') + '" in its place';
    return welds[0];
}
// Names of welds, and a size for them. They keep their names, labels and all else.
function isSize(word) { return /^[-.\d][^_]*$/.test(word); } // and not the ID of a joint in a part such as 60x40.prt
function areForWelds(words) { return words.length > 1 && !/F\./.test(words[0]) && isSize(words[words.length - 1]); }
function resize(words, kind, called, give) {
    var last = words.length - 1, size = QVOpen.length(words[last], called), part = QVOpen.find("");
    var features = QVOpen.PDM.CollaborativeDesign.GetFeatures(part), named = weldsByName(features), isGiven = {};
    function isOfKind(feature) {
        return feature.HasUserAttribute("Weld_Type") && feature.GetUserAttribute("Weld_Type").toLowerCase().indexOf(kind) === 0;
    }
    var welds = QVOpen.each(words.slice(0, last), features.filter(isOfKind).map(idOf)).map(function (name) { // before any gets another size
        var those = (named[name] || []).filter(isOfKind);
        if (those.length) return theOnly(those, name);
        if (has(QVOpen.Weld.Inventory.GetPlates(part).map(id), name)) throw plateForFace(name);
        throw named[name] ? name + " is no " + kind + " weld" : noWeld(name);
    });
    welds = welds.filter(function (weld) {
        var original = originalOf(weld), isCopy = original !== weld;
        if (isCopy && !original) throw idOf(weld) + " is a copy whose original is gone, and keeps its size";
        if (isCopy && !has(welds, original)) throw idOf(weld) + " is a copy of " + idOf(original) + ", and follows it: give that another size";
        return !isCopy;
    });
    var rows = features.map(function (set) { return set.GetMembers().filter(isOfKind); });
    welds.forEach(function (weld) { // the segments of a row have one size
        var row = rows.filter(function (row) { return has(row, weld); })[0] || [weld];
        if (!isGiven[weld]) give(weld, QVOpen.ranges(row.map(idOf)), size);
        row.forEach(function (one) { isGiven[one] = true; });
    });
}
function jointsShown() { // the curves of all joints that the part shows, by their IDs, and where they lie
    var joints = {};
    QVOpen.Weld.Inventory.GetWelds(QVOpen.find("")).forEach(function (shown) {
        (isJointWeld(shown.Weld) ? shown.Weld.GetCurves() : []).forEach(function (curve) {
            var name = idOf(curve);
            if (!joints[name]) joints[name] = {Curve: curve, Weld: shown.Weld, IsOwn: shown.IsOwn, Component: shown.Component};
        });
    });
    return joints;
}
function jointNamed(name, shown) {
    var joints = shown || jointsShown(), names = Object.keys(joints);
    if (!joints[name]) throw "there is no joint " + name + (names.length ? ", only " + QVOpen.ranges(names) : ": joints.js makes them");
    return joints[name];
}

// The ID of the next joint or surface weld in place of an old one: by the name of its file then, counting on from the last one
// that is left. A workset counts all its welds in one row, with as many digits, and gives no number twice.
function nextOfJoints(old, left, gone) {
    function next(ids, number) { return 1 + Math.max.apply(null, [-1].concat(ids.map(function (id) { return Number((number.exec(id) || [0, -1])[1]); }))); }
    var row = /^(.*_)(0\d+)((?:_0)?)$/.exec(old); // a surface weld is the first one in a file of its own
    return row ? row[1] + (row[2].replace(/./g, "0") + next(left.concat(gone), /_(0\d+)(?:_0)?$/)).slice(-row[2].length) + row[3]
               : QVOpen.command.part.replace(/.*\//, "").replace(/\.prt$/, "") + "_" + next(left, /_(\d+)$/);
}

// ---- files and commands -------------------------------------------------------------------------------------------

function fileOf(part) { return part.GetFullpath().replace(/.*\//, ""); }
function nameOtherFiles(script) { // of sub-assemblies and plates: their welds are changed there
    var files = QVOpen.Weld.Inventory.GetWelds(part).filter(function (shown) { return !shown.IsOwn; })
                      .map(function (shown) { return fileOf(shown.Component.GetPrototype()); })
                      .filter(function (file, i, all) { return all.indexOf(file) === i; });
    if (files.length) print("left the welds of " + files.join(", ") + ": run " + script + " on the file");
    return files.length > 0;
}
function nameScrews(pairs) { // of those that get welds or joints
    var screws = once(pairs.filter(function (pair) { return pair.Screw; }).map(function (pair) { return pair.Screw; }));
    if (screws.length) print(screws.map(id).join(", ") + ": screws get joints and welds like plates, unless their attribute SAW_TYPE_ALIAS is StandardPart");
}
function nameClosedIn(welds) { // where no torch gets once all plates are there
    var part = QVOpen.find(""), plates = QVOpen.Weld.Inventory.GetPlatesAsCut(part);
    var bodies = gather(welds, function (weld) { return weld.GetBodies(); });
    var closed = QVOpen.PlateCollection(part).GetClosedIn(bodies, plates);
    function nameClosed(which, bodies, orElse) {
        var names = QVOpen.ranges(bodies.map(function (body) { return body.GetUserAttribute("ID"); }));
        if (names) print("no torch gets to " + which + names + " once all plates are there: weld them before the last one, or " + orElse);
    }
    nameClosed("", closed.Mostly, "delete them");
    nameClosed("some sides of ", closed.Partly, "leave those sides out");
}
// What groove.js needs for plates in line, or for round bars along the line in which they touch a plate or each other.
function sizeOf(measured) { return Number(measured.toPrecision(5)); } // models are no more exact
function thinnest(sides) {
    return sizeOf(Math.min.apply(null, sides.map(function (side) { return QVOpen.PlateCollection(QVOpen.find("")).MeasureThickness(side[0], null); })));
}
function grooveBetween(sides, type, depth) { // a builder that asks, and is destroyed without a weld
    var groove = QVOpen.Weld.WeldManager(QVOpen.find("")).CreateWeldGroove1Builder(null);
    pick(groove.GetFaceset1(), sides[0]);
    pick(groove.GetFaceset2(), sides[1]);
    groove.SetType(type);
    groove.GetPenetrationdepth().SetValue(depth);
    return groove;
}
function roundedDown(depth) { // to a hundredth of a millimetre, or a thousandth of an inch
    var parts = isInInches(QVOpen.find("")) ? 1000 : 100;
    return Math.floor(depth * parts + 0.01) / parts;
}
function deepestOf(groove) { return roundedDown(groove.AskDeepest()); }
function deepestBevel(sides, depth) { // of a groove at 45 degrees, up to that depth; 0: none fits
    var groove = grooveBetween(sides, QVOpen.Weld.WeldGrooveBuilder.Types.BevelGroove, depth);
    groove.GetGrooveangle().SetValue(45);
    groove.SetIsrootopening(false);
    var deepest = groove.AskDeepest();
    groove.Destroy();
    return deepest === depth ? depth : roundedDown(deepest);
}
function flaresAt(place, depth) { // none where no such groove fits; depth: as deep as wanted, if that is known
    var faces = [place.Side, place.Ground], isV = place.Ground[0].GetKind() !== QVOpen.Face.Kind.Plane; // the side is round
    if (depth) {
        var Types = QVOpen.Weld.WeldGrooveBuilder.Types, groove = grooveBetween(faces, isV ? Types.FlaredVGroove : Types.FlaredBevelGroove, depth);
        depth = deepestOf(groove);
        groove.Destroy();
    }
    return depth === 0 ? [] : [{Faces: faces.map(namesOf), Sizes: [isV ? "flared-v" : "flared-bevel", depth || "DEPTH", 0]}];
}
function groovesAt(place, meeting, deep) { // two where the plates are bevelled from both sides
    var faces = [place.Side, place.Ground], Types = QVOpen.Weld.WeldGrooveBuilder.Types;
    if (meeting === QVOpen.Weld.PlatePairs.Meeting.AlongLine) return flaresAt(place, deep && place.Wall);
    if (meeting === QVOpen.Weld.PlatePairs.Meeting.Mitred) {
        var depth = deepestBevel(faces, sizeOf(place.Wall));
        return depth ? [{Faces: faces.map(namesOf), Sizes: ["bevel", depth, 45]}] : [];
    }
    var wall = sizeOf(place.Wall) || thinnest(faces);
    function grooveOn(sides) { // which fills the bevels that were modelled; Depth: 0 where none fits, as beside a rounded edge
        var groove = grooveBetween(sides, Types.VGroove, wall);
        groove.GetGrooveangle().SetValue(60);
        var bevels = groove.GetModelledBevels(), angle = round(bevels.Angle) || 60;
        var isWall = angle >= 90 && bevels.Type === Types.BevelGroove;
        var depth = bevels.Angle ? !isWall && wall : deepestOf(groove); // less than the wall round a tight bend
        groove.Destroy();
        return {Faces: (bevels.OnFirst ? sides.slice().reverse() : sides).map(namesOf), Depth: depth, IsBevelled: bevels.Angle > 0,
                Sizes: [bevels.Type === Types.BevelGroove ? "bevel" : "v", depth, angle], Behind: [bevels.Behind1, bevels.Behind2]};
    }
    var front = grooveOn(faces);
    if (meeting === QVOpen.Weld.PlatePairs.Meeting.Resting) return front.IsBevelled ? [front] : []; // each bevel by itself
    var back = front.Behind[0].length && front.Behind[1].length ? grooveOn(front.Behind) : {};
    var fitting = [front, back].filter(function (groove) { return groove.Depth; });
    var bevelled = fitting.filter(function (groove) { return groove.IsBevelled; });
    return bevelled.length ? bevelled : fitting.slice(0, 1);
}
function bySizes(grooves) { // members lie off by hundredths, which make no other groove
    var slight = 0.05 / millimetresIn(QVOpen.find("")), least = [];
    grooves.slice().sort(function (a, b) { return a.Sizes[1] - b.Sizes[1]; }).forEach(function (groove) {
        var alike = least.filter(function (sizes) {
            return sizes[0] === groove.Sizes[0] && sizes[2] === groove.Sizes[2] && groove.Sizes[1] - sizes[1] < slight;
        })[0];
        if (alike) groove.Sizes = alike;
        else least.push(groove.Sizes);
    });
    return byKey(grooves, function (groove) { return groove.Sizes.join(" "); });
}
function commandFor(grooves) { // of the same sizes
    return "\n  " + QVOpen.command("groove.js", gather(grooves, function (groove) { return groove.Faces; }).concat(grooves[0].Sizes));
}
function nameGrooves(pairs, how, deep) { // with one command for all that take the same sizes
    var bare = [], found = [];
    QVOpen.forEach(pairs, function (pair) {
        var plates = id(pair.Plate) + " and " + id(pair.Other);
        pair.Grooves.forEach(function (place) {
            var grooves = groovesAt(place, pair.Meeting, deep);
            if (!grooves.length && !has(bare, plates)) bare.push(plates);
            grooves.forEach(function (groove) { groove.Plates = plates; });
            found = found.concat(grooves);
        });
    });
    var alike = bySizes(found);
    for (var sizes in alike)
        print(Object.keys(byKey(alike[sizes], function (groove) { return groove.Plates; })).join(", ") + " " + how + ":" + commandFor(alike[sizes]));
    if (bare.length) print("not welded: " + bare.join(", ") + ": no groove fits between their sides");
}

// ---- units --------------------------------------------------------------------------------------------------------

function isInInches(part) { return part.GetPartunits() === QVOpen.Part.Units.Inches; }
function unitOf(part) { return isInInches(part) ? "in" : "mm"; } // behind a number
function unitsInWords(part) { return isInInches(part) ? "inches" : "millimetres"; }
function millimetresIn(part) { return isInInches(part) ? 25.4 : 1; } // one of its units
