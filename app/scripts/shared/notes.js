// What the part notes of its welds: the codes of these notes, and what their texts tell.
var Notes = {
    otherLines: 3630001, // its plates also meet elsewhere
    leavesRest: 3630006, // of its joint
    noRoomForDepth: 3630029,
    noCurve: 3630131, // for a joint, as its plates have changed
    lostPlate: 3630154,
    jointLostPlate: 3630200,
    otherNumber: 3630222, // than the one by which it names a plate
    offPlates: 3630235, // in a single part also where its plate was exchanged for another one, which nobody puts back
    outlineChanged: 3630269,
    courseDeleted: 3630272,
    deeperThanPlates: 3630273,
    plugStandsOut: 3630274,
    notThroughPlates: 3630275,
    onSlope: 3630276,
    bevelMisfits: 3630280,
    flareOpened: 3630283,
    endsElsewhere: 3630284, // they were set by lengths, and its joint has another length now
    plugTooLow: 3630286 // for its hole
};
function isOfJoint(note) { return note.Code === Notes.otherLines || note.Code === Notes.leavesRest; }
// Reading these looks at all that lies around the weld. A script that needs them often, and changes nothing meanwhile, keeps
// them here.
var notesRead = null;
function notesNow(feature) {
    if (!notesRead) return feature.GetNotes();
    return notesRead[id(feature)] = notesRead[id(feature)] || feature.GetNotes();
}
// What its build has told with one of these codes, but for joints that other welds have filled since then.
function notesOf(feature, codes) {
    function isAsked(note) { return codes.indexOf(note.Code) >= 0; }
    var told = feature.GetDiagnostics().filter(isAsked);
    return !told.some(isOfJoint) ? told : told.filter(function (note) {
        return !isOfJoint(note);
    }).concat(notesNow(feature).filter(function (note) { return isOfJoint(note) && isAsked(note); }));
}
function says(feature, codes) { return notesOf(feature, codes).length > 0; }
// One code may have several notes. Gives what the pattern finds in the first text that has it.
function findInNotes(feature, code, pattern) {
    return notesOf(feature, [code]).reduce(function (match, note) { return match || pattern.exec(note.Text); }, null);
}
function numberInNotes(feature, code, pattern) { // none: NaN
    return Number((findInNotes(feature, code, pattern) || [])[1]);
}
function isOutOfDate(feature) { // it cannot be built, and keeps the shape that it had
    return feature.GetDiagnostics().some(function (note) { return note.Level === 0; });
}
