// Several pairs of faces for one command, such as O2/F.4 O5/F.1 O2/F.9 O5/F.7. Include it after objects.js.
function countPicked(args, further) { // the words for faces, with as many other ones behind them at least
    for (var count = 2; args.length >= count + 2 + further && /\/F\./.test(args[count]);) count += 2;
    return count;
}
function pairsAmong(words) {
    var pairs = [];
    for (var i = 0; i < words.length; i += 2) pairs.push([found(words[i]), found(words[i + 1])]);
    return pairs;
}
// Of several, those that cannot be welded are named, and keep no other from it.
function weldEachPair(pairs, weld) {
    var faults = [];
    pairs.forEach(function (pair) {
        QVOpen.Session.SetUndoMark(true, "pair");
        try {
            weld(pair);
        } catch (e) {
            if (pairs.length === 1 || faults.length === pairs.length - 1) throw e;
            QVOpen.Session.UndoToMark("pair");
            faults.push("not welded: " + pair.map(namesOf).join(" ") + ": " + (e.message || e));
        }
        QVOpen.Session.DeleteUndoMark("pair");
    });
    if (faults.length) print(faults.join("\n"));
}
