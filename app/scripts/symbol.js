// Draws a symbol for jointmarks, an arrow along Y:
//
//     build/seam run app/scripts/symbol.js -o arrow.prt
//
// A symbol is a part whose curves hang together and lie about the origin, and whose attribute "CustomSymbol" names it.
if (QVOpen.PartCollection.GetContents().length)
    throw "symbol.js draws a part of its own, so that no other is named: build/seam run app/scripts/symbol.js -o arrow.prt";
var part = QVOpen.PartCollection.Create("new symbol.prt", QVOpen.Part.Units.Millimeters);
QVOpen.PartCollection.SetDisplay(part);
var corners = [[0, 6], [-3, 1], [-1, 1], [-1, -5], [1, -5], [1, 1], [3, 1]].map(function (c) {
    return {X: c[0], Y: c[1], Z: 0};
});
corners.forEach(function (from, i) { QVOpen.CurveCollection(part).CreateLine(from, corners[(i + 1) % corners.length]); });
part.SetUserAttribute("CustomSymbol", "ARROW");
