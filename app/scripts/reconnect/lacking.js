// A joint between members of another size may have room for more than the welds that are there: fillet.js is run on trial,
// and taken back. Nothing may follow, as the functions of that script take the place of those here.
function nameWhatJointsLack(leg) {
    var command = QVOpen.command("fillet.js", leg), show = print, lines = [];
    args = [leg];
    print = function (line) { lines.push(line); };
    QVOpen.Session.SetUndoMark(true, "lacking");
    try {
        QVOpen.include("../fillet.js");
    } catch (e) {
        lines = []; // a script that cannot run here is no help
    } finally {
        print = show;
        QVOpen.Session.UndoToMark("lacking");
        QVOpen.Session.DeleteUndoMark("lacking");
    }
    if (lines.some(function (line) { return /^welded |not needed:/.test(line); }))
        print("this welds what joints of exchanged members lack now, and names welds that they no longer need:\n  " + command);
}
