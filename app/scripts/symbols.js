// Gives every weld, or those that are named, a symbol on a drawing, in the view that shows it best:
//
//     build/seam run app/scripts/symbols.js PART.prt [WELD...] -o PART.prt
//
// That is one in which no other weld lies at the same place, or none before it; welds without such a view are named. The
// symbol takes the place of an older one.
// A part without views gets a drawing with three, and another one that looks aslant where these don't tell all welds apart.
// Joints and surface welds get a PMI symbol in the model too; a joint that has its weld gets them only by its name. A
// mirrored row of spots gets one symbol for all. Symbols of one view that would lie on each other are moved apart.
QVOpen.include("shared/update.js");
QVOpen.include("shared/units.js");
var part = QVOpen.find(""), manager = QVOpen.Weld.WeldManager(part), welds = QVOpen.weldsToShow(part, args);
var drawings = QVOpen.Drawings.DrawingSheetCollection(part);

function bodiesOf(component) {
    return component.GetChildren().reduce(function (all, child) { return all.concat(bodiesOf(child)); },
                                          component.GetBodies());
}
function boxOfPart() {
    var all = part.GetComponents().reduce(function (all, c) { return all.concat(bodiesOf(c)); }, part.GetBodies());
    var boxes = all.map(function (body) { return body.GetBox(); });
    function corner(end, choose) {
        return ["X", "Y", "Z"].map(function (axis) {
            return choose.apply(null, boxes.map(function (box) { return box[end][axis]; }).concat(boxes.length ? [] : 0));
        });
    }
    return {low: corner("Min", Math.min), high: corner("Max", Math.max)};
}
function dot(a, b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }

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
    function view(name, right, up, towards, x, y) { // x and y in millimetres, of the lower left corner
        sheet.CreateView(name, axesOf(right, up, towards), scale,
                         {X: x / unit - scale * dot(box.low, right), Y: y / unit - scale * dot(box.low, up), Z: 0});
    }
    view("Front", [1, 0, 0], [0, 0, 1], [0, -1, 0], 20, 100);
    view("Right", [0, 1, 0], [0, 0, 1], [1, 0, 0], 50 + scale * size[0], 100);
    view("Top", [1, 0, 0], [0, 1, 0], [0, 0, 1], 20, 140 + scale * size[2]);
}
// From the right, in front and above, on a sheet of its own. At these angles little of a frame lies behind its like.
function drawAslant() {
    var box = boxOfPart(), unit = millimetresIn(part), scale = drawings.GetViews()[0].GetScale();
    var turned = 0.6, raised = 0.45, c = Math.cos(turned), s = Math.sin(turned), up = Math.cos(raised), down = Math.sin(raised);
    var axes = [[c, s, 0], [-s * down, c * down, up], [s * up, -c * up, down]];
    var middle = box.high.map(function (x, i) { return (x + box.low[i]) / 2; });
    drawings.CreateDrawing("Welds aslant", isInInches(part) ? 1 : 2, 1)
        .CreateView("Aslant", axesOf(axes[0], axes[1], axes[2]), scale,
                    {X: 420 / unit - scale * dot(middle, axes[0]), Y: 295 / unit - scale * dot(middle, axes[1]), Z: 0});
}
var isOwnDrawing = !drawings.GetViews().length;
if (isOwnDrawing) drawThreeViews();

var pmi = manager.CreateWeldPmiBuilder();
pmi.GetObjects().Set(welds);
pmi.Commit();
pmi.Destroy();

function draw(welds, views) {
    var symbols = manager.CreateAutoWeldSymbolsBuilder();
    symbols.GetDraftingviews().Set(views);
    symbols.GetWelds().Set(welds);
    var last = symbols.Commit();
    symbols.Destroy();
    return last;
}
QVOpen.include("symbols/clear_views.js");
if (!draw(welds, straightOnes(drawings.GetViews()))) print("no weld gets a symbol; label.js suits datums and measurement points, too");

// To the nearest free place above or beside it, with room for a sign and its sizes.
function moveOff(others, symbol) {
    var start = symbol.GetOrigin(), place = start, height = 3 * symbol.GetTextheight(), width = 2 * height;
    function covers(other) {
        return Math.abs(other.X - place.X) < 0.99 * width && Math.abs(other.Y - place.Y) < 0.99 * height;
    }
    for (var steps = 0, aside = 0; others.some(covers); aside++) {
        if (aside > steps) aside = 0, steps++;
        place = {X: start.X + aside * width, Y: start.Y + (steps - aside) * height, Z: start.Z};
    }
    others.push(place);
    if (place === start) return;
    var edit = QVOpen.Annotations.WeldCollection(part).CreateLineWeldBuilder(symbol);
    edit.GetOrigin().SetOriginpoint(place);
    edit.Commit();
    edit.Destroy();
}

deleteOldOnes();
var hidden = moveToClearViews(symbolsInViews(), straightOnes(wholeViews()));
if (hidden.length && isOwnDrawing) drawAslant();
if (hidden.length) hidden = moveToClearViews(symbolsInViews(), wholeViews(), hidden);
var drawn = {}, places = {}; // the new ones of each type in each view, and where all symbols of each view lie
symbolsInViews().forEach(function (symbol) {
    var view = symbol.GetLeaders()[0].View.GetName(), alike = symbol.GetContent().WeldType + "  in " + view;
    moveOff(places[view] = places[view] || [], symbol);
    if (QVOpen.isNew(symbol)) (drawn[alike] = drawn[alike] || []).push(symbol.GetWeld().GetName());
});
var names = welds.map(function (weld) { return weld.GetName(); });
function inOrder(some) { return QVOpen.ranges(some.sort(function (a, b) { return names.indexOf(a) - names.indexOf(b); })); }
for (var alike in drawn) print(inOrder(drawn[alike]) + "  " + alike);
var layers = welds.filter(function (weld) { return weld.GetFeatureType && weld.GetFeatureType() === "WELD_FILL"; }); // joints are curves
if (layers.length)
    print(inOrder(layers.map(function (weld) { return weld.GetName(); })) + "  without a symbol, as layers of adhesive have none: label.js gives them names");
if (hidden.length)
    print("in each view, other welds lie before " + inOrder(hidden) + " or at the same place: label.js gives them names");
