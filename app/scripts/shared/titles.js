// The attributes behind the columns that information.js prints, whose titles differ from one kind of weld to another.
var columns = {
    Type: ["Joint_Type", "Weld_Type", "Datum Type", "Measurement Type"],
    Length: ["Segment Length", "Weld Length", "Length"],
    Volume: ["Weld Volume", "Estimated Volume"]
};
function numbered(object, title) { // "Connected Part 1", "Connected Part 2" and so on
    var all = [];
    while (object.HasUserAttribute(title + " " + (all.length + 1))) all.push(title + " " + (all.length + 1));
    return all;
}
// The titles that an object has of a column; of a title that is no column that one, if the object has it. Capitals
// don't matter.
function titlesOn(object, title) {
    function isMeant(other) { return other.toLowerCase() === title.toLowerCase(); }
    if (object.HasUserAttribute(title)) return [title];
    if (isMeant("Connected parts")) return numbered(object, "Connected Part");
    var titles = object.GetUserAttributes().map(function (attribute) { return attribute.Title; });
    var column = columns[Object.keys(columns).filter(isMeant)[0]] || [];
    return titles.filter(isMeant).concat(column.filter(function (one) { return titles.indexOf(one) >= 0; })).slice(0, 1);
}
// The attributes in the text of a label, such as [0.1@Length].
var references = /\[([^\]@]*@)?([^\]]*)\]/g;
function titleIn(bracketed) { return bracketed.slice(bracketed.indexOf("@") + 1 || 1, -1); }
// Of a weld as QVOpen.Weld.Inventory gives it; each segment of a joint has attributes of its own.
function shownBearers(shown) {
    if (isJointWeld(shown.Weld)) return shown.Objects;
    function hasId(object) { return object.HasUserAttribute("ID"); }
    return (shown.Component ? shown.Objects : []).filter(hasId).concat([shown.Weld].filter(hasId)).slice(0, 1);
}
function bearersOf(weld) { return [weld].concat(weld.GetCurves ? weld.GetCurves() : []); } // of its attributes
