// Puts a label on every weld, datum and measurement point, or on those that are named:
//
//     build/seam run app/scripts/label.js PART.prt TEXT [WELD...] -o PART.prt
//
// Several welds are named by the first and the last: SPW3-SPW9. A joint that has its weld gets a label only by its
// name. "[Title]" in the text shows that attribute of the weld and follows it, "[0.1@Title]" with one decimal and
// "[0.3@Title]" with three; "|" starts a new line. A weld that has none of the attributes, or this very label already,
// gets no other; a title that no weld of the part has is refused. The columns of "information.js PART.prt table" are titles, too:
// "[0.1@Length]". delete.js takes labels away.
if (!args.length || !args[0].trim()) throw "label.js needs a text, such as '[ID] L=[0.1@Segment Length]'";
QVOpen.include("shared/annotations.js");
var part = QVOpen.find(""), welds = weldsToShow(args.slice(1)), asked = args[0].match(references) || [];

// One column has other titles on other kinds of weld, and a joint has some on its curves. What a weld lacks may still come.
function titlesOnFirst(bearers, title) {
    return bearers.reduce(function (found, bearer) { return found.length ? found : titlesOn(bearer, title); }, []);
}
var everywhere = {}, bearers = gather(welds, bearersOf), others = QVOpen.PDM.CollaborativeDesign.GetFeatures(part);
asked.map(titleIn).forEach(function (title) {
    everywhere[title] = titlesOnFirst(bearers.concat(others), title);
    if (everywhere[title].length || !welds.length) return;
    var known = {};
    bearers.forEach(function (bearer) {
        bearer.GetUserAttributes().forEach(function (attribute) { known[attribute.Title] = true; });
    });
    var titles = Object.keys(known).sort(), full = titles.filter(function (other) { // "First Leg" for "Leg"
        return (" " + other + " ").toLowerCase().indexOf(" " + title.toLowerCase() + " ") >= 0;
    })[0];
    var text = full ? args[0].replace(title + "]", full + "]") : args[0];
    var rest = textThatFits(text, welds); // such as the label of a fillet, in whose place there is a groove now
    throw "no weld has the attribute " + title + ", only " + titles.join(", ") +
          (rest ? "; this " + (full ? "shows " + full : "leaves it out") + ":\n  " +
                  commandLike(rest, args.slice(1), QVOpen.commandInstead) : "");
});

function textOf(label) { return label.GetDisplayedText().join(" | "); }
function whatItTells(label) { return [label.GetWeld(), label.GetAssociatedObjects()[0], textOf(label)].join(" "); }
var before = {};
QVOpen.PartCollection.GetContents().forEach(function (part) {
    QVOpen.Annotations.AnnotationManager(part).GetContents().forEach(function (label) { before[whatItTells(label)] = true; });
});

QVOpen.Session.SetUndoMark(true, "labels");
var made = [], byText = byKey(welds, function (weld) {
    return args[0].replace(references, function (whole, format, title) {
        var own = titlesOnFirst(bearersOf(weld), title);
        return (own.length ? own : everywhere[title]).map(function (title) { return "[" + (format || "") + title + "]"; }).join(", ");
    });
});
for (var text in byText) {
    var labels = QVOpen.Weld.WeldManager(part).CreateWeldLabelBuilder(null);
    labels.GetObjects().Set(byText[text]);
    labels.GetText().SetEditorText(text.split("|"));
    labels.Commit();
    made = made.concat(labels.GetCommittedObjects());
    labels.Destroy();
}

var bare = args[0].replace(references, "").split("|").join(" | "); // what is left when a weld has none of the attributes
function whyLeft(label) {
    return textOf(label) === bare && asked.length ? "no such attribute" : before[whatItTells(label)] ? "this label already" : "";
}
var superfluous = made.filter(whyLeft), left = byKey(superfluous, whyLeft);
var kept = made.filter(function (label) { return !whyLeft(label); }), texts = byKey(kept, textOf);
for (var reason in left) left[reason] = left[reason].map(function (label) { return label.GetWeld().GetName(); });
if (superfluous.length === made.length) {
    takeBack("labels"); // the part is as it was
} else {
    QVOpen.Update.LogForDeletion(superfluous);
    update();
}
for (var text in texts) print(text + (texts[text].length > 1 ? "  on " + texts[text].length + " welds" : ""));
var unit = unitOf(part) === "in" ? "millimetres" : "inches"; // a subset may be shown in worksets of both
if (asked.some(function (bracketed) { return titleIn(bracketed) !== "ID"; }) &&
    kept.some(function (label) { return unitsInWords(label.GetOwningpart()) === unit; }))
    print("lengths on them are in " + unit + ", as in the parts of their welds");
for (var reason in left) print("left " + QVOpen.ranges(left[reason]) + ": " + reason);
if (!(args.length < 2 && nameOtherFiles("label.js")) && !welds.length) print("no weld to label");
