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
// The titles that an object has of a column; of a title that is no column that one, if the object has it.
function titlesOn(object, title) {
    if (object.HasUserAttribute(title)) return [title];
    if (title === "Connected parts") return numbered(object, "Connected Part");
    return (columns[title] || []).filter(function (one) { return object.HasUserAttribute(one); }).slice(0, 1);
}
