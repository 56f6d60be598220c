// Makes the geometry library fail at one call after the other of each commit and of an update, and prints what then is
// wrong. args[0] says how many calls of each are tried.
var most = +args[0], told = {};

function hasNote(lines) { return lines.some(function (line) { return / note /.test(line); }); }
// The lines of `now` that are not wanted and have no note. Where there is a note, objects may be missing.
function unexplained(now, wanted) {
    var noted = hasNote(now);
    return lacking(wanted, now).filter(function (line) { return !/ note /.test(line) && !(noted && /^KYR::/.test(line)); });
}
// Calls judge(error, state) after each failure, and takes back what `act` has done.
function everyFailure(what, act, judge) {
    var mark = "before " + what;
    session.SetUndoMark(true, mark);
    Mishap.FailAt(0);
    act();
    var calls = Mishap.GetCalls(), done = (Mishap.Stop(), Mishap.GetState());
    session.UndoToMark(mark);
    for (var n = 1; n <= calls; n += Math.max(1, calls / most)) {
        var error = null;
        Mishap.FailAt(Math.floor(n));
        try { act(); } catch (e) { error = e; }
        var where = Mishap.Stop(), wrong = judge(error, Mishap.GetState(), done);
        if (wrong.length && !told[what + wrong]) print(what + ", call " + Math.floor(n) + " " + where + ": " + wrong.join("\n    "));
        told[what + wrong] = true;
        session.UndoToMark(mark);
    }
    session.DeleteUndoMark(mark);
}

// A commit that is refused leaves all as it was. Else it has found another way to the same result, or a note tells what
// is not as it should be; single marks that could not be made are told by the builder.
function failingCommit(what, b, name) {
    var before = Mishap.GetState();
    function names(error) { return !name || error.message.indexOf(name) >= 0 || /^SPW\d+/.test(error.message); } // of a set
    everyFailure(what, function () { b.Commit(); }, function (error, now, done) {
        if (error) return lacking(now, before).concat(lacking(before, now), names(error) ? [] : [error.message]);
        if (b.GetCreateReferenceDataMessages && b.GetCreateReferenceDataMessages().length) return [];
        return unexplained(now, done);
    });
}
function commit(b) {
    failingCommit(Object.keys(W).filter(function (name) { return W[name].prototype === Object.getPrototypeOf(b); })[0], b);
    return b.Commit();
}

function failingEdits() {
    for (var kind in editors) {
        var b = editor(kind);
        failingCommit("edited " + kind, b, b.GetObject() && b.GetObject().GetDisplayedName());
        b.Destroy();
    }
}
// Each weld is as without the failure, or has a note; what rests on one with a note may be as before, and so may the
// sheet under marks that have one.
function failingUpdate() {
    var before = Mishap.GetState();
    everyFailure("update", function () { QVOpen.Update.Run(); }, function (error, now, done) {
        return unexplained(now, error || hasNote(now) ? done.concat(before) : done);
    });
}
