// Labels and symbols of welds that stand in the place of others.
QVOpen.include("library.js");
QVOpen.include("titles.js");

// What a label says without the attributes that none of these welds has, which label.js would refuse. Nothing is left of
// one that tells only of those.
function textThatFits(text, welds) {
    var bearers = gather(welds, bearersOf), asked = text.match(references) || [];
    var known = asked.filter(function (bracketed) {
        return bearers.some(function (bearer) { return titlesOn(bearer, titleIn(bracketed)).length; });
    });
    if (asked.length && !known.length) return "";
    return text.replace(references, function (bracketed) { return known.indexOf(bracketed) >= 0 ? bracketed : ""; });
}
function notesIn(part) { // labels and symbols lie where their welds do: in a workset in the parts of these
    var welds = QVOpen.PDM.CollaborativeDesign.GetFeatures(part);
    var parts = once([part].concat(welds.map(function (weld) { return weld.GetOwningpart(); })));
    return gather(parts, function (part) { return QVOpen.Annotations.AnnotationManager(part).GetContents(); });
}
function typedText(note) { return note.GetContent ? "" : note.GetTypedText().join("|"); } // of a symbol none
// That gives these welds a label with this text, or without one a symbol. Where this run ends with an error: QVOpen.commandInstead.
function commandLike(text, names, command) {
    command = command || QVOpen.command;
    return text ? command("label.js", [text].concat(names)) : command("symbols.js", names);
}
function prefixOf(id) { return id.replace(/\d+$/, ""); }
function newestOf(ids, prefix) { // no number is given twice
    return Math.max.apply(null, ids.map(function (id) { return prefixOf(id) === prefix ? Number(id.slice(prefix.length)) : 0; }));
}
function nextName(ids, prefix) { // with as many digits, where they are filled up with zeros
    var next = String(newestOf(ids, prefix) + 1), padded = ids.filter(function (id) { return prefixOf(id) === prefix && id.charAt(prefix.length) === "0"; })[0];
    while (padded && prefix.length + next.length < padded.length) next = "0" + next;
    return prefix + next;
}

// The welds and joints with these names; without names all welds, and those joints that have none.
function weldsToShow(names) {
    function hasId(feature) { return feature.HasUserAttribute("ID"); }
    function nameOf(weld) { return weld.GetName(); }
    var features = QVOpen.PDM.CollaborativeDesign.GetFeatures(part);
    var joints = gather(features.filter(isJointWeld), function (joint) { return joint.GetCurves(); });
    var welds = features.filter(function (f) { return hasId(f) && !isJointWeld(f) && !f.GetMembers().some(hasId); }); // and no sets
    if (!names.length) return QVOpen.Weld.Inventory.GetJointsWithoutWeld(joints).concat(welds);
    var all = joints.concat(welds), known = all.map(nameOf), numbers = all.map(String);
    names = QVOpen.each(names, known).map(function (name) { return known[numbers.indexOf(name)] || name; });
    names.forEach(function (name) {
        if (!has(known, name) && !/\d-$/.test(name)) throw noWeld(name); // none from there on is no slip
    });
    return all.filter(function (weld) { return has(names, nameOf(weld)); });
}
