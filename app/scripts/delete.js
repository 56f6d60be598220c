// Takes welds out of a part, and closes what they cut into the plates:  seam run delete.js PART.prt WELD... -o PART.prt
//
// A weld is named by its ID, as "seam show PART.prt" lists it.
if (!args.length) throw "delete.js needs the ID of a weld, such as SPW1";

var features = QVOpen.Features.FeatureCollection(QVOpen.find("")).GetContents();
QVOpen.Update.LogForDeletion(args.map(function (id) {
    var weld = features.filter(function (f) { return f.GetUserAttribute("ID") === id; })[0];
    if (!weld) throw "there is no weld " + id;
    return weld;
}));
QVOpen.Update.Run();
print("deleted " + args.join(", "));
