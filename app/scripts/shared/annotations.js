// Labels and symbols of welds that stand in the place of others.
function commandLike(note, names) { // that gives these welds what another one has
    var text = note.GetContent ? "" : "'" + note.GetTypedText().join("|").replace(/'/g, "'\\''") + "' ";
    return QVOpen.command(text ? "label.js" : "symbols.js", text + names);
}
function prefixOf(id) { return id.replace(/\d+$/, ""); }
function newestOf(ids, prefix) { // no number is given twice
    return Math.max.apply(null, ids.map(function (id) { return prefixOf(id) === prefix ? Number(id.slice(prefix.length)) : 0; }));
}
// Most of the older welds have a label or symbol, which the new ones lack.
function nameBareWelds(ids) {
    var like = {}; // by the command
    QVOpen.Annotations.AnnotationManager(part).GetContents().forEach(function (note) {
        var weld = note.GetWeld(), command = weld && commandLike(note, "");
        if (weld) (like[command] = like[command] || {note: note, bearers: []}).bearers.push(weld.GetName());
    });
    var bare = {};
    Object.keys(like).sort().forEach(function (command) {
        var bearers = like[command].bearers, prefix = prefixOf(bearers[0]), newest = newestOf(bearers, prefix);
        var alike = ids.filter(function (id) { return prefixOf(id) === prefix; });
        var newer = alike.filter(function (id) { return Number(id.slice(prefix.length)) > newest; });
        var older = alike.length - newer.length, borne = alike.filter(function (id) { return bearers.indexOf(id) >= 0; }).length;
        if (!newer.length || borne < 0.5 * older || !borne) return;
        var names = QVOpen.ranges(newer);
        (bare[names] = bare[names] || []).push(commandLike(like[command].note, names));
    });
    for (var names in bare) print(names + "  without the labels or symbols of older welds; this gives them the same:\n  " + bare[names].join("\n  "));
}
