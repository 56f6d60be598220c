// Puts a label on every weld, datum and measurement point, or on those that are named:
//
//     seam run label.js PART.prt TEXT [WELD...] -o PART.prt
//
// Several welds are named by the first and the last: SPW3-SPW9.
// "[Title]" in the text shows that attribute of the weld and follows it, "[0.1@Title]" with one decimal; "|" starts a
// new line.
if (args.length < 1) throw "label.js needs a text, such as '[ID] L=[0.1@Segment Length]'";
var part = QVOpen.find("");

var features = QVOpen.PDM.CollaborativeDesign.GetFeatures(part);

function hasId(f) { return f.HasUserAttribute("ID"); }
var welds = [];
features.forEach(function (f) {
    var isWeld = hasId(f) && !f.GetMembers().some(hasId); // no set of welds; a datum has members of its own
    var pieces = /WELD_JOINT/.test(f.GetFeatureType()) ? f.GetCurves() : isWeld ? [f] : []; // of a joint each is a weld
    welds = welds.concat(pieces);
});
function nameOf(weld) { return weld.GetName(); }
var names = QVOpen.each(args.slice(1), welds.map(nameOf));
names.forEach(function (name) { if (welds.map(nameOf).indexOf(name) < 0) throw "there is no weld " + name; });
if (names.length) welds = welds.filter(function (weld) { return names.indexOf(nameOf(weld)) >= 0; });

var labels = QVOpen.Weld.WeldManager(part).CreateWeldLabelBuilder(null);
labels.GetObjects().Set(welds);
labels.GetText().SetEditorText(args[0].split("|"));
labels.Commit();
var texts = {}; // how many labels read so
labels.GetCommittedObjects().forEach(function (label) {
    var text = label.GetDisplayedText().join(" | ") || "an empty label: the weld has no such attribute";
    texts[text] = (texts[text] || 0) + 1;
});
for (var text in texts) print(text + (texts[text] > 1 ? "  on " + texts[text] + " welds" : ""));
labels.Destroy();
if (!welds.length) print("no weld to label");

function titlesOf(weld) { return weld.GetUserAttributes().map(function (a) { return a.Title; }); }
var known = Array.prototype.concat.apply([], welds.map(titlesOf)).filter(function (title, i, all) {
    return all.indexOf(title) === i;
});
(args[0].match(/\[[^\]]*\]/g) || []).forEach(function (bracketed) {
    var title = bracketed.slice(bracketed.indexOf("@") + 1 || 1, -1);
    if (welds.length && known.indexOf(title) < 0)
        print("no weld has the attribute " + title + ", only " + known.sort().join(", "));
});
