// The bodies of a part and its components: welds, and plates by name with their boxes.
var uses = QVOpen.PDM.CollaborativeDesign.GetComponents(part);
var bodies = part.GetBodies().concat(gather(uses, function (component) { return component.GetBodies(); }));
var isLookedAt; // a function, where only some of them matter
if (isLookedAt) bodies = bodies.filter(isLookedAt);
var welds = bodies.filter(QVOpen.isWeld);
var solids = QVOpen.Weld.Inventory.GetPlates(part).filter(isLookedAt || Boolean);

// A subassembly has welds of its own, and copies of the plates that its grooves cut. The path leads to its bodies from here.
var owners = [{part: part, path: ""}].concat(gather(uses, function (component) {
    return component.GetPrototype() ? {part: component.GetPrototype(), path: id(component) + "/"} : [];
}));
function featuresOf(owner) { return QVOpen.Features.FeatureCollection(owner.part).GetContents(); }
function nameFromHere(owner, object) { // which may tell its file, or a path through another component that shows the same part
    var name = id(object), file = name.indexOf(":"), other = owners.filter(function (other) {
        return other.part === owner.part && name.indexOf(other.path) === 0;
    })[0];
    if (file < 0 && !other) return name; // of a panel, which does not lie in the part of its weld
    return owner.path + name.slice(file < 0 ? other.path.length : file + 1);
}
var plates = solids.map(function (body) { return {name: id(body), body: body, box: body.GetBox()}; });
function meanThickness(body) { return 2 * body.GetVolume() / body.GetArea(); } // a little less than that of a plate, which has edges, too
