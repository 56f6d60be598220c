// A joint between members of another size may have room for more than the welds that are there: fillet.js is run on trial,
// and taken back.
function linesOnTrial(script, words) { // what it prints; a script that cannot run here is no help
    var lines = [];
    try {
        onTrial(function () {
            inOwnWorld(function () {
                args = words;
                print = function (line) { lines.push(line); };
                QVOpen.include(script);
            });
        });
    } catch (e) {
        return [];
    }
    return lines;
}
function nameWhatJointsLack() {
    if (areLinesNamed || madeAnew.length) return; // with a command that does so
    var leg = exchange.leg || mayLackSeams() && usualLeg(placed.filter(isSeam));
    var isLacking = exchange.leg ? unusual.lacks : leg && linesOnTrial("../fillet.js", [leg]).some(function (line) {
        return /^welded |not needed:/.test(line);
    });
    if (isLacking)
        print("this welds what joints of exchanged members lack now, and names welds that they no longer need:\n  " + QVOpen.command("fillet.js", leg));
}
