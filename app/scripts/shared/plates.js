// The bodies of a part and its components: welds, and plates by name with their boxes.
var bodies = part.GetBodies().concat(gather(QVOpen.PDM.CollaborativeDesign.GetComponents(part), function (component) {
    return component.GetBodies();
}));
var solids = bodies.filter(function (body) { return !QVOpen.isWeld(body); }), welds = bodies.filter(QVOpen.isWeld);
var copies = gather(QVOpen.Features.FeatureCollection(part).GetContents(), function (feature) {
    return feature.GetFeatureType() === "EXTRACT_BODY" ? feature.GetBodies().map(id) : [];
});
var plates = solids.filter(function (body) { // no copies, such as those that bevels are cut into, and no sheets of linked faces
    return !body.HasUserAttribute("WELDINGJOINT") && !has(copies, id(body)) && body.GetVolume() > 0;
}).map(function (body) { return {name: id(body), body: body, box: body.GetBox()}; });
function meanThickness(body) { return 2 * body.GetVolume() / body.GetArea(); } // a little less than that of a plate, which has edges, too
