// Reads each property of every builder, writes it, and reads it again: by its accessors and by its name.
var manager = QVOpen.Weld.WeldManager(part);
function text(v) { return JSON.stringify(v); }
function others(v) { return typeof v === "boolean" ? [!v] : typeof v === "number" ? [+(v + 1).toFixed(6)] : typeof v === "string" ? ["x"] : []; }
function check(builder, what, name) {
    function read() {
        var direct = builder["Get" + name](), named = QVOpen.getProperty(builder, name);
        if (text(direct) !== text(named)) print(what + " reads " + text(direct) + ", and " + text(named) + " by its name");
        return direct;
    }
    function write(value, how) {
        var before = read();
        try { how(value); } catch (e) {
            if (typeof value !== "number" || value === first || e.code !== 670156) print(what + ": " + e.code);
            value = before; // an enumeration ends there
        }
        if (text(read()) !== text(value)) print(what + ": " + text(read()) + ", not " + text(value));
    }
    if (QVOpen.getProperty(builder, name) === undefined) return; // it is superseded, and has no name
    var first = read();
    if (first && first.GetJournalidentifier) return; // an object
    [first].concat(others(first), [first]).forEach(function (value) {
        write(value, function (v) { builder["Set" + name](v); });
        write(value, function (v) { QVOpen.setProperty(builder, name, v); });
    });
}
for (var create in manager) {
    if (!/^Create.*(Builder|Operation)$/.test(create)) continue;
    try { var b = manager[create](null, 0); } catch (e) { continue; } // this one works on an object
    for (var getter in b) if (/^Get/.test(getter) && b["Set" + getter.slice(3)]) check(b, create.slice(6) + "." + getter.slice(3), getter.slice(3));
    if (b.Destroy) b.Destroy();
}
