// What all mishaps need: to compare what the part tells before and after, and to try the commits of every_kind.js, for
// which takeOverCommits(commit) runs before that.
var Mishap = QVOpen.Mishap;

function lacking(from, lines) { return lines.filter(function (line) { return from.indexOf(line) < 0; }); }
function compare(what, now, wanted) {
    var wrong = lacking(wanted, now).concat(lacking(now, wanted).map(function (line) { return "instead of " + line; }));
    if (wrong.length) print(what + ": " + wrong.join("\n    "));
}
function takeOverCommits(commit) {
    committed = function (b) {
        var made = commit(b);
        b.Destroy();
        return made;
    };
    all = function (b) {
        commit(b);
        var objects = b.GetCommittedObjects();
        b.Destroy();
        return objects;
    };
}
