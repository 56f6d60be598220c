// The bodies of a part and its components: welds, and plates by name with their boxes.
var bodies = part.GetBodies().concat(gather(QVOpen.PDM.CollaborativeDesign.GetComponents(part), function (component) {
    return component.GetBodies();
}));
var solids = bodies.filter(function (body) { return !QVOpen.isWeld(body); }), welds = bodies.filter(QVOpen.isWeld);
var copies = gather(QVOpen.Features.FeatureCollection(part).GetContents(), function (feature) {
    return /^(EXTRACT_BODY|LINKED_FACE)$/.test(feature.GetFeatureType()) ? feature.GetBodies().map(id) : [];
});
var plates = solids.filter(function (body) { // and no copies: bevels are cut into some, others hold faces of components
    return !body.HasUserAttribute("WELDINGJOINT") && !has(copies, id(body));
}).map(function (body) { return {name: id(body), body: body, box: body.GetBox()}; });
