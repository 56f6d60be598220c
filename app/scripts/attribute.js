// Writes an attribute on faces or bodies, or on the part itself:
//
//     build/seam run app/scripts/attribute.js PART.prt OBJECTS TITLE VALUE -o PART.prt
//
// Several objects are joined with "+", and O2-O11 are the bodies from O2 to O11; "part" is the part. Other scripts ask for
// such attributes: joints.js faces for MOLD_FACE, bevel.js bodies for THICKNESS, and advisor.js parts for MATERIAL and
// THICKNESS.
if (args.length !== 3) throw "attribute.js needs objects, a title and a value, such as O2+O3 THICKNESS 10";
QVOpen.include("shared/library.js");
var isLength = args[1] === "THICKNESS";
if (isLength) QVOpen.length(args[2], args[1]); // it may be written as 5/16

var part = QVOpen.find(""), names = QVOpen.each(args[0].split("+"), part.GetBodies().concat(part.GetComponents()).map(id));
var elsewhere = {}; // by the command that marks it
names.forEach(function (name) {
    var shown = /^((?:C\d+\/)*C\d+)(?:\/(.+))?$/.exec(name); // a component, and what is marked in it
    if (!shown) return;
    var file = QVOpen.find(shown[1]).GetPrototype(), isOther = isLength && unitOf(file) !== unitOf(part) && /[\d.]$/.test(args[2]);
    var words = [shown[2] || "part", args[1], args[2] + (isOther ? " " + unitOf(part) : "")];
    elsewhere[QVOpen.command("attribute.js", words, file.GetFullpath())] = name;
});
var commands = Object.keys(elsewhere);
if (commands.length)
    throw commands.map(function (command) { return elsewhere[command]; }).join(", ") +
          (commands.length > 1 ? " belong to components, and are marked in the files of those" : " belongs to a component, and is marked in the file of that") +
          ":\n  " + commands.join("\n  ");
names.forEach(function (name) {
    var bearer = QVOpen.find(name === "part" ? "" : name);
    if (!bearer.SetUserAttribute) throw name + " is no body, face or weld, and takes no attributes";
    bearer.SetUserAttribute(args[1], args[2]);
});
