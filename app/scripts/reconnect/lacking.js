// A joint between members of another size may have room for more than the welds that are there: fillet.js is run on trial,
// and taken back. Nothing may follow, as the functions of that script take the place of those here.
QVOpen.include("../shared/trial.js");
function linesOnTrial(script, words) { // what it prints; a script that cannot run here is no help
    var show = print, lines = [];
    args = words;
    print = function (line) { lines.push(line); };
    try {
        onTrial(function () { QVOpen.include(script); });
    } catch (e) {
        return [];
    } finally {
        print = show;
    }
    return lines;
}
function nameWhatJointsLack(leg) {
    var command = QVOpen.command("fillet.js", leg);
    if (linesOnTrial("../fillet.js", [leg]).some(function (line) { return /^welded |not needed:/.test(line); }))
        print("this welds what joints of exchanged members lack now, and names welds that they no longer need:\n  " + command);
}
