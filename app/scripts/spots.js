// Spot-welds all flanges of an assembly:
//
//     build/seam run app/scripts/spots.js ASSEMBLY.prt [SPACING [THICKNESS]] [fill [SHEETS X,Y,Z...]...] -o ASSEMBLY.prt
//
// SPACING is the largest distance between neighbours; up to 4 mm more are taken where that saves the last weld of a row.
// Spots keep the distances by which advisor.js checks, from each other, from edges and from bends, also where SPACING is
// smaller: those of the site, which --defaults may name. A flange that is too narrow for them, or whose
// sheets lie too far apart, gets none and is named, and so is each gap that had to become wider than SPACING.
//
// Sheets thicker than THICKNESS, or 2 mm, are named, as their flanges may get no welds. Flanges that have welds already are
// left as they are, and places are named where they have room for more, as after some were deleted or a sheet became longer;
// "fill" puts spots there, between the old ones, or only on the flanges between some sheets, such as C2+C3; with points only
// on those that are nearest to them. Old spots are named where a sheet has come that they do not join. Each
// stack of sheets gets a row of its own, and where another sheet begins, the next row goes on from it. Spots keep off the
// borders of all sheets, and off those of other rows: of two rows side by side, or round a corner, one stands between the
// spots of the other. What has no room for that is named, and so is each flange that stays without spots. Spots deep in a
// closed hollow are laid and named: they are welded before the sheet that closes it is put on; where two sheets close each
// other's spots in, it tells which are lost with either of them last. Each spot tells SPACING as its "Largest Spacing", by
// which reconnect.js lays it anew.
var fills = args.indexOf("fill") >= 0, sizes = fills ? args.slice(0, args.indexOf("fill")) : args;
var flanges = []; // [sheets, points...]
var areTold = args.slice(sizes.length + 1).every(function (word) {
    if (/^[CO]\d/.test(word)) return flanges.push([word]);
    return flanges.length && /^[-.\d]+,/.test(word) && flanges[flanges.length - 1].push(word);
});
if (!areTold || sizes.length > 2 || sizes.some(function (size) { return !/^[.\d]/.test(size); }))
    throw "spots.js takes nothing after the part but a spacing, a thickness and, in the end, the word fill, with sheets and points perhaps";
var part = QVOpen.find("");
if (!part.GetComponents().length)
    throw "spots.js joins the components of an assembly, and this part has none: assemble.js makes one of parts, also of this one alone, and marks.js joins two faces";

QVOpen.include("shared/spot.js");
var spacing = sizes[0] && QVOpen.length(sizes[0], "the spacing"), thickness = sizes[1] && QVOpen.length(sizes[1], "the thickness");
var earlier = spotsOf(part);

var builder = layOnFlanges(part, spacing, thickness, fills, flanges);
var welds = builder.GetCommittedObjects(), laid = builder.AskWeldedPlaces(), room = fills || !earlier.length ? [] : builder.AskFreePlaces();
builder.Destroy();

var own = QVOpen.Weld.Inventory.GetPlates(part).filter(function (body) { return body.GetOwningpart() === part; });
if (own.length) print("left " + QVOpen.ranges(own.map(id)) + ": in the assembly itself, where spots.js joins components; marks.js joins its faces");
function sheets(place) { return place.Sheets; }
function nameOf(place) { return place.Weld.GetName(); }
var flanges = byKey(laid, sheets);
for (var parts in flanges) print(parts + ", " + flanges[parts].length + ": " + QVOpen.ranges(flanges[parts].map(nameOf)));
room = byKey(room, sheets);
for (var parts in room)
    print(parts + " has spots, and room for " + room[parts].length + " more, at " + room[parts].slice(0, 4).map(function (place) {
        return axes.map(function (x) { return +place.Point[x].toFixed(3); }).join(" ");
    }).join(" and ") + (room[parts].length > 4 ? " and so on" : ""));
if (Object.keys(room).length) print("  they get them with:  " + QVOpen.command("spots.js", sizes.concat("fill")));
if (!laid.length && !Object.keys(room).length) print("no new welds");
if (welds.length) nameRefusedNew(part, welds, earlier);
