// Puts a label on every weld, datum and measurement point, or on those that are named:
//
//     seam run label.js PART.prt TEXT [WELD...] -o PART.prt
//
// Several welds are named by the first and the last: SPW3-SPW9. A joint that has its weld gets a label only by its name.
// "[Title]" in the text shows that attribute of the weld and follows it, "[0.1@Title]" with one decimal; "|" starts a
// new line. A weld that has none of the attributes, or this very label already, gets no other. delete.js takes labels away.
if (args.length < 1) throw "label.js needs a text, such as '[ID] L=[0.1@Segment Length]'";
var part = QVOpen.find(""), welds = QVOpen.weldsToShow(part, args.slice(1));

function textOf(label) { return label.GetDisplayedText().join(" | "); }
function whatItTells(label) { return [label.GetWeld(), label.GetAssociatedObjects()[0], textOf(label)].join(" "); }
var before = {};
QVOpen.PartCollection.GetContents().forEach(function (part) {
    QVOpen.Annotations.AnnotationManager(part).GetContents().forEach(function (label) { before[whatItTells(label)] = true; });
});

var labels = QVOpen.Weld.WeldManager(part).CreateWeldLabelBuilder(null);
labels.GetObjects().Set(welds);
labels.GetText().SetEditorText(args[0].split("|"));
labels.Commit();
var bare = args[0].replace(/\[[^\]]*\]/g, "").split("|").join(" | "); // what is left when a weld has none of the attributes
var texts = {}, left = {}, superfluous = [];
labels.GetCommittedObjects().forEach(function (label) {
    var text = textOf(label);
    var reason = text === bare && args[0].indexOf("[") >= 0 ? "no such attribute" : before[whatItTells(label)] ? "this label already" : "";
    if (!reason) return texts[text] = (texts[text] || 0) + 1;
    superfluous.push(label);
    (left[reason] = left[reason] || []).push(label.GetWeld().GetName());
});
labels.Destroy();
QVOpen.Update.LogForDeletion(superfluous);
QVOpen.Update.Run();
for (var text in texts) print(text + (texts[text] > 1 ? "  on " + texts[text] + " welds" : ""));
for (var reason in left) print("left " + QVOpen.ranges(left[reason]) + ": " + reason);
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
