// Puts welds back on their plates after those were replaced:
//
//     build/seam run app/scripts/reconnect.js ASSEMBLY.prt [all] [project] -o ASSEMBLY.prt
//
// Says for each weld which faces it lies on now, and saves those about which there is no doubt. With "all" it also
// saves those with a warning: a plate has another part number than the weld names, or none, or is not quite near.
// Weld points that lie a little off their sheets, such as a planner's, stay where they are, and so do datums; with
// "project" those that are saved go straight onto the nearest sheet, and datum pins into the holes that are named.
// The welds of a subassembly are in its own file: run it on that.
// Fillets that a plate stands in now, such as a new gusset, are named with the commands that make them anew.
// So are welds at plates that replace.js has exchanged, or whose file was made anew, where fillet.js would weld the new
// ones in another way.
if (args.some(function (word) { return word !== "all" && word !== "project"; }))
    throw 'reconnect.js takes nothing after the part but "all" and "project"';

QVOpen.include("shared/library.js");
function include(name) { QVOpen.include("reconnect/" + name + ".js"); }
QVOpen.include("shared/usual.js");
["finder", "off_place", "seams", "lost_plate", "other_files"].forEach(include);

var placed = weldsOnPlates(), exchange = exchangeKept(), jointsNotSeen = addFilesMadeAnew(exchange);
var saved = saveThoseWithoutDoubt(), keptByAll = savedByAll();
builder.Destroy();
if (has(args, "project")) projectAll();
function isAsBefore(joint) { return areAsBefore(exchange.joints[joint]); }
var unusual = unusualSince(exchange, jointsNotSeen.filter(isAsBefore), cannotBeBuilt);
keepExchange(exchange);

["new_plates", "spacing", "flaws", "anew", "verdicts", "advice"].forEach(include); // they list the plates that are left

notesRead = {};
var gaps = gapsAtSpots();
placed.forEach(judge);
var anew = spotsToLayAnew(), seams = seamsToLayAnew();
var kept = placed.filter(function (weld) { return saved[id(weld.feature)] && !has(weld.plates, ""); });
var madeAnew = withThoseInDoubt(seams, kept);
var others = weldsWithoutFinder(), beyond = weldsOfOtherSubsets();
var renumbered = thoseWithOldNumbers(others);
others.forEach(judgeOther);
nameRefusals();
printVerdicts();

explainReview();
helpWeldsAway();
nameSpotsToLayAnew();
nameSpotsWithoutRoom();
nameSpotsTooClose();
explainMissingPlates();
var areLinesNamed = nameOtherLines();
nameSeamsToLayAnew();
nameDepths();
nameAllInOnePlace(kept.filter(function (weld) { return !has(madeAnew, weld); }), bodiesOf);
nameAllMisfits(others);
helpOthersAnew();
helpWeldsOffPlace();
if (!placed.length && !others.length && !beyond.length) print("the part has no welds that lie on plates");
nameBareWelds(placed);

include("lacking");
nameWhatJointsLack();
