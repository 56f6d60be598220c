// Finds the faces on which welds lie now, and saves them on those.
QVOpen.include("../shared/notes.js");
QVOpen.include("../shared/library.js");
var part = QVOpen.find(""), isMetric = !isInInches(part);
var manager = QVOpen.Weld.WeldManager(part), design = QVOpen.PDM.CollaborativeDesign;
function isWhole(feature) { return design.IsShownWhole(feature); } // a subset alone lacks the plates of others
var features = design.GetFeatures(part).filter(isWhole);
var builder = manager.CreateConnectedFaceFinderBuilder(features), tree = builder.GetConnectionfinder();
builder.SetListfeatureset(false); // weld by weld: the spots of one set may lie on different sheets now
var filters = QVOpen.Weld.ConnectionFinderBuilder.FilterTypes, wanted = has(args, "all") ? filters.All : filters.Passed;

function weldsOnPlates() { // {feature, name, picked, plates, opening, nearest, lengthBefore, wasOutOfDate, wasInDoubt}
    return features.map(function (feature) {
        var opening = tree.GetEdgeNodeCollector(feature, 0); // a datum pin has edges in place of its first plate
        var picked = (opening ? [opening] : []).concat(tree.GetFaces(feature)).map(function (picked) { return picked.GetObjects(); });
        return {
            feature: feature, name: feature.GetName(), picked: picked, plates: picked.map(namesOf),
            opening: opening, nearest: opening ? {way: 0} : nearestPlate(feature),
            lengthBefore: feature.GetUserAttribute("Segment Length"), wasOutOfDate: isOutOfDate(feature),
            wasInDoubt: isInDoubt(feature)
        };
    }).filter(function (weld) { return weld.plates.length; });
}

var refusals = []; // why some cannot be built
function tellsOf(text, name) { return has(text.split(/[,:;] |"/), name); }
function nameRefusals() { // unless all of those are made anew
    refusals.filter(function (text) {
        return placed.some(function (weld) { return !has(madeAnew, weld) && tellsOf(text, weld.name); });
    }).forEach(function (text) { print(text); });
}
function cannotBeBuilt(feature) {
    return isOutOfDate(feature) || refusals.some(function (text) { return tellsOf(text, feature.GetName()); });
}
// All but some. Gives those that were saved: a weld that cannot be saved keeps no other from it.
function saveAllBut(some, filter) {
    var refused = [];
    function commit() {
        try {
            builder.Commit();
            return true;
        } catch (e) {
            if (filter === wanted) refusals.push(e.message.replace(/; nothing was saved\. Commit again.*/, "")); // which the next round does
            if (/Commit again/.test(e.message)) return false; // they cannot be built, and are no longer marked
            var weld = placed.filter(function (weld) { // its faces are no plates: their part holds welds, for example
                return !has(refused, weld) && e.message.indexOf('"' + weld.name + '"') >= 0;
            })[0];
            if (!weld) throw e;
            refused.push(weld);
            tree.ClearMarking(weld.feature);
            return false;
        }
    }
    tree.SetFilter(filter);
    tree.SaveAllTree();
    some.forEach(function (weld) { tree.ClearMarking(weld.feature); });
    while (!commit()) {}
    return builder.GetCommittedObjects();
}
// Plates of one part have no names by which a weld could tell another one from its own, that has gone or moved away.
function joinsOthers(weld) {
    var joined = says(weld.feature, [Notes.offPlates]) && QVOpen.platesOf(weld.feature).map(id);
    if (joined && !joined.length && isDatumInPlace(weld)) return false; // as one that was imported, and had no plate yet
    return joined && weld.picked.some(function (faces) {
        return faces.some(function (face) { return face.GetBody && !has(joined, id(face.GetBody())); });
    });
}
var hasChanged = false; // some plate, since its welds were confirmed
function saveThoseWithoutDoubt() { // or, with "all", also those with a warning: {name: true}
    var saved = {}, isOnePart = !design.GetComponents(part).length;
    function saveBut(some) {
        var doubtful = wanted !== filters.All && isOnePart ? placed.filter(joinsOthers) : [];
        saveAllBut(some.concat(doubtful), wanted).forEach(function (weld) { saved[id(weld)] = true; });
    }
    // Welds with a note are written each time, the others only when their plates have changed. Spots go together, with their rows.
    function hasNote(weld) { return (isOnePart || isSeam(weld)) && weld.feature.GetDiagnostics().length > 0; }
    var withNotes = placed.filter(hasNote), withoutNotes = placed.filter(function (weld) { return !has(withNotes, weld); });
    saveBut(withNotes);
    hasChanged = part.GetIsmodified();
    if (withNotes.length) saveBut(withoutNotes);
    return saved;
}
// Saved or not, the part says of some that they do not lie as they did.
function isInDoubt(feature) {
    return says(feature, [Notes.lostPlate, Notes.offPlates, Notes.outlineChanged, Notes.courseDeleted, Notes.deeperThanPlates,
                          Notes.plugStandsOut, Notes.plugTooLow, Notes.notThroughPlates, Notes.onSlope, Notes.flareOpened,
                          Notes.endsElsewhere]);
}
