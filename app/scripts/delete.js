// Takes welds out of a part, and closes what they cut into the plates:  seam run delete.js PART.prt WELD... -o PART.prt
//
// A weld is named by its ID, as "seam show PART.prt" lists it. Plates that are components are saved in their own files.
if (!args.length) throw "delete.js needs the ID of a weld, such as SPW1";

var part = QVOpen.find(""), features = QVOpen.PDM.CollaborativeDesign.GetFeatures(part);
QVOpen.Update.LogForDeletion(args.map(function (id) {
    var weld = features.filter(function (f) { return f.GetUserAttribute("ID") === id; })[0];
    if (!weld) throw "there is no weld " + id;
    return weld;
}));
QVOpen.Update.Run();
QVOpen.PartCollection.GetContents().forEach(function (changed) {
    if (changed !== part && changed.GetIsmodified()) changed.Save();
});
print("deleted " + args.join(", "));
