// Takes welds out of a part, and closes what they cut into the plates:
//
//     build/seam run app/scripts/delete.js PART.prt WELD... -o PART.prt
//
// A weld is named by its ID, as "seam show PART.prt" lists it, and several by the first and the last: SPW3-SPW9. Labels and
// symbols are taken away by the names that it lists, such as O138. Those of a deleted weld go with it, and the commands are
// printed that give them to welds made in its place. Plates that are components are saved in their own files.
if (!args.length) throw "delete.js needs the ID of a weld, such as SPW1";
QVOpen.include("shared/annotations.js");

var part = QVOpen.find(""), features = QVOpen.PDM.CollaborativeDesign.GetFeatures(part);
var named = weldsByName(features);
var notes = notesIn(part);
var names = QVOpen.each(args, gather(features, idsOf).filter(Boolean).concat(notes.map(String)));
notes = notes.filter(function (note) { return has(names, String(note)); });
names = names.filter(function (name) { return !has(notes.map(String), name); });
var welds = names.map(function (name) {
    if (!named[name]) throw noWeld(name);
    return theOnly(named[name], name);
});
var ids = names.map(function (name, i) { return has(idsOf(welds[i]), name) ? name : idsOf(welds[i])[0] || name; });
welds = once(welds);
function idsThere() { return gather(QVOpen.PDM.CollaborativeDesign.GetFeatures(part), idsOf).filter(Boolean); }
var compounds = features.filter(function (f) { // which are nothing without the welds that they hold together
    return f.GetFeatureType() === "Compound Weld" && f.GetParents().some(function (weld) { return has(welds, weld); });
});
function annotations() { // that go now, with the first letters of the IDs that new welds get
    var bearers = {}; // by the first letters of their IDs, and by the text
    notesIn(part).forEach(function (note) {
        var weld = note.GetWeld(), id = weld && has(welds, weld) && idsOf(weld)[0];
        if (!id || has(notes, note)) return;
        var alike = bearers[prefixOf(id)] = bearers[prefixOf(id)] || {}, text = typedText(note);
        (alike[text] = alike[text] || []).push(weld);
        alike[text].ids = (alike[text].ids || []).concat(idsOf(weld));
        alike[text].notes = (alike[text].notes || []).concat(String(note));
    });
    return gather(Object.keys(bearers), function (prefix) {
        return gather(Object.keys(bearers[prefix]), function (text) {
            var alike = bearers[prefix][text], own = textThatFits(text, alike);
            var isJoint = /WELD_JOINT|Surface Weld/.test(alike[0].GetFeatureType());
            return own || own === text ? [{Text: own, Prefix: prefix, IsJoint: isJoint, Ids: alike.ids, Notes: alike.notes}] : [];
        });
    });
}
var gone = annotations(), taken = ids.concat(notes.map(String)).filter(function (name, i, all) { return all.indexOf(name) === i; });
var there = idsThere();
QVOpen.Update.LogForDeletion(welds.concat(compounds, notes));
update();
var left = idsThere(), others = there.filter(function (id) { return !has(left, id) && !has(taken, id); });
print("deleted " + QVOpen.ranges(taken) + (others.length ? ", and what hung on them: " + QVOpen.ranges(others) : ""));
var notesLeft = notesIn(part).map(String); // a row keeps its symbol until its last mark goes
var commands = gone.filter(function (note) {
    return note.Notes.some(function (name) { return !has(notesLeft, name); });
}).map(function (note) {
    var old = there.filter(function (id) { return prefixOf(id) === note.Prefix && !has(left, id); });
    var known = note.IsJoint ? left.slice() : there.slice(), next = old.map(function (id) { // laid again in their order
        known.push(note.IsJoint ? nextOfJoints(id, known, there) : nextName(known, note.Prefix));
        return known[known.length - 1];
    });
    var bearers = next.filter(function (id, i) { return has(note.Ids, old[i]); });
    return commandLike(note.Text, bearers.length < old.length ? [bearers] : [next[0] + "-"]);
}).sort();
if (commands.length)
    print("labels and symbols went with them; once new welds are made in their place, this gives them the same:\n  " + commands.join("\n  "));
