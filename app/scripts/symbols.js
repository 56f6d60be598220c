// Gives every weld, or those that are named, a symbol on a drawing, in the view that shows it best:
//
//     build/seam run app/scripts/symbols.js PART.prt [WELD...] -o PART.prt
//
// The symbol takes the place of an older one. A part without views gets a drawing with three. Joints and surface welds get a
// PMI symbol in the model too; a joint that has its weld gets them only by its name. A mirrored row of spots gets one symbol
// for all. Symbols of one view that would lie on each other are moved apart.
QVOpen.include("shared/annotations.js");
var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part), welds = weldsToShow(args);
var drawings = QVOpen.Drawings.DrawingSheetCollection(part);

function boxOfPart() {
    var boxes = QVOpen.Weld.Inventory.GetPlates(part).map(function (body) { return body.GetBox(); });
    function corner(end, choose) {
        return axes.map(function (x) { return choose.apply(null, boxes.map(function (box) { return box[end][x]; }).concat(boxes.length ? [] : 0)); });
    }
    return {low: corner("Min", Math.min), high: corner("Max", Math.max)};
}

function axesOf(right, up, towards) {
    return {Xx: right[0], Xy: right[1], Xz: right[2], Yx: up[0], Yy: up[1], Yz: up[2], Zx: towards[0], Zy: towards[1], Zz: towards[2]};
}
// Front at the lower left, Right beside it and Top above, as large as a usual scale lets them be on a sheet of 840 by 590.
function drawThreeViews() {
    var unit = millimetresIn(part), box = boxOfPart();
    var size = box.high.map(function (x, i) { return (x - box.low[i]) * unit; }), scale = 1;
    for (var i = 0; scale * (size[0] + size[1]) > 750 || scale * (size[2] + size[1]) > 420; ++i)
        scale = [0.5, 0.2, 0.1][i % 3] / Math.pow(10, Math.floor(i / 3));

    var sheet = drawings.CreateDrawing("Welds", isInInches(part) ? 1 : 2, 1);
    function lowest(axis) { return axis[0] * box.low[0] + axis[1] * box.low[1] + axis[2] * box.low[2]; }
    function view(name, right, up, towards, x, y) { // x and y in millimetres, of the lower left corner
        sheet.CreateView(name, axesOf(right, up, towards), scale,
                         {X: x / unit - scale * lowest(right), Y: y / unit - scale * lowest(up), Z: 0});
    }
    view("Front", [1, 0, 0], [0, 0, 1], [0, -1, 0], 20, 100);
    view("Right", [0, 1, 0], [0, 0, 1], [1, 0, 0], 50 + scale * size[0], 100);
    view("Top", [1, 0, 0], [0, 1, 0], [0, 0, 1], 20, 140 + scale * size[2]);
}
if (!drawings.GetViews().length) drawThreeViews();

var pmi = manager.CreateWeldPmiBuilder();
pmi.GetObjects().Set(welds);
pmi.Commit();
pmi.Destroy();

var symbols = manager.CreateAutoWeldSymbolsBuilder();
symbols.GetDraftingviews().Set(drawings.GetViews());
symbols.GetWelds().Set(welds);
if (!symbols.Commit() && !(args.length < 1 && nameOtherFiles("symbols.js"))) print("no weld gets a symbol; label.js suits datums and measurement points, too");
symbols.Destroy();

// To the nearest free place above or beside it, with room for a sign and its sizes. What is taken is kept by cells, as large
// as the first symbol of the view.
function moveOff(view, symbol) {
    var start = symbol.GetOrigin(), place = start, height = 3 * symbol.GetTextheight(), width = 2 * height;
    var cell = view.cell = view.cell || {X: width, Y: height};
    function at(x, y) { // a number for each cell
        return Math.floor(x / cell.X) * 1e5 + Math.floor(y / cell.Y);
    }
    function isTaken() {
        var last = at(place.X + width, place.Y - height), rows = at(0, place.Y + height) - at(0, place.Y - height);
        for (var column = at(place.X - width, place.Y - height); column <= last; column += 1e5)
            for (var key = column; key <= column + rows; ++key)
                for (var others = view[key], i = others ? others.length - 1 : -1; i >= 0; --i)
                    if (Math.abs(others[i].X - place.X) < 0.99 * width && Math.abs(others[i].Y - place.Y) < 0.99 * height) return true;
        return false;
    }
    // Of symbols that would hide each other, each goes on from where the last one came.
    var spot = Math.round(start.X / width) + " " + Math.round(start.Y / height);
    for (var way = view[spot] = view[spot] || {Steps: 0, Aside: 0}; isTaken(); way.Aside++) {
        if (way.Aside > way.Steps) way.Aside = 0, way.Steps++;
        place = {X: start.X + way.Aside * width, Y: start.Y + (way.Steps - way.Aside) * height, Z: start.Z};
    }
    var key = at(place.X, place.Y);
    (view[key] = view[key] || []).push(place);
    if (place === start) return;
    var edit = QVOpen.Annotations.WeldCollection(part).CreateLineWeldBuilder(symbol);
    edit.GetOrigin().SetOriginpoint(place);
    edit.Commit();
    edit.Destroy();
}

var drawn = {}, places = {}; // the new ones of each type in each view, and where all symbols of each view lie
QVOpen.Annotations.AnnotationManager(part).GetContents().filter(function (symbol) {
    return symbol.GetContent && symbol.GetLeaders().length && symbol.GetLeaders()[0].View;
}).forEach(function (symbol) {
    var view = symbol.GetLeaders()[0].View.GetName(), alike = symbol.GetContent().WeldType + "  in " + view;
    moveOff(places[view] = places[view] || {}, symbol);
    if (QVOpen.isNew(symbol)) (drawn[alike] = drawn[alike] || []).push(symbol.GetWeld().GetName());
});
var order = {};
welds.forEach(function (weld, i) { order[weld.GetName()] = i; });
function inOrder(some) { return QVOpen.ranges(some.sort(function (a, b) { return order[a] - order[b]; })); }
for (var alike in drawn) print(inOrder(drawn[alike]) + "  " + alike);
var layers = welds.filter(function (weld) { return weld.GetFeatureType && weld.GetFeatureType() === "WELD_FILL"; }); // joints are curves
if (layers.length)
    print(inOrder(layers.map(function (weld) { return weld.GetName(); })) + "  without a symbol, as layers of adhesive have none: label.js gives them names");
