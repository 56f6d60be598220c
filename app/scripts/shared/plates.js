// The bodies of a part and its components: welds, and plates by name with their boxes.
var uses = QVOpen.PDM.CollaborativeDesign.GetComponents(part);
var bodies = part.GetBodies().concat(gather(uses, function (component) { return component.GetBodies(); }));
var isLookedAt; // a function, where only some of them matter
if (isLookedAt) bodies = bodies.filter(isLookedAt);
var welds = bodies.filter(QVOpen.isWeld);
var solids = QVOpen.Weld.Inventory.GetPlates(part).filter(isLookedAt || Boolean);
var plates = solids.map(function (body) { return {name: id(body), body: body, box: body.GetBox()}; });
function meanThickness(body) { return 2 * body.GetVolume() / body.GetArea(); } // a little less than that of a plate, which has edges, too
