// Puts parts together:
//
//     build/seam run app/scripts/assemble.js ASSEMBLY PARTS...
//
// ASSEMBLY is named without ".prt", as the program would look for such a part; PARTS with or without. Each part lies where
// its own coordinates say, as the parts of one design do when they are exported one by one. The assembly has the units of
// the first part.
if (args.length < 2) throw "assemble.js needs the name of the assembly and its parts, such as floor panel hat";

var names = args.map(function (name) { return name.replace(/\.prt$/i, ""); });
if (QVOpen.exists(names[0] + ".prt")) throw "there is a " + names[0] + ".prt already";
var parts = QVOpen.PartCollection;
var assembly = parts.Create(names[0] + ".prt", parts.Open(names[1] + ".prt").GetPartunits());
names.slice(1).forEach(function (name) {
    QVOpen.Assemblies.ComponentAssembly(assembly).AddComponent(
        name + ".prt", name.replace(/.*\//, ""), {X: 0, Y: 0, Z: 0}, {X: 1, Y: 0, Z: 0}, {X: 0, Y: 1, Z: 0});
});
parts.SetDisplay(assembly);
assembly.Save();
print("made " + names[0] + ".prt");
