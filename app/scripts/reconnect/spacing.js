// How far apart spots were laid, so that new ones come as close, and no other flange gets more.
var usualSpots = manager.CreateAutoPointBuilder(null);
var usualSpacing = usualSpots.GetMaximumSpacingBetweenPoints(), tolerance = usualSpots.GetUniformSpacingTolerance();
var usualThickness = usualSpots.GetMaximumSingleThickness(), widestGap = usualSpots.GetFaceGapDistance();
var sameWithin = usualSpots.GetReuseMatchTolerance(); // a spot that is as near to its new place stays where it is
var offEdges = usualSpots.GetOffsetDistanceFromEdge(), leastFlange = usualSpots.GetMinimumFlangeWidth();
usualSpots.Destroy();

function spacingOf(spot, spots) { // those that do not tell it are as far from the next one; alone: 0
    var told = spacingToldBy(spot.feature), digits = isMetric ? 10 : 100;
    var next = told || Math.min.apply(null, spots.map(function (other) {
        return other.sheets.join() === spot.sheets.join() && distance(other.at, spot.at) || Infinity;
    }));
    return told || (next < Infinity ? Math.floor(next * digits) / digits : 0); // with more, a row might get one less
}
function mostFrequent(numbers) {
    function count(n) { return numbers.filter(function (other) { return other === n; }).length; }
    return numbers.reduce(function (best, n) { return count(n) > count(best) ? n : best; }, 0);
}
function thickestSheet() { // of those that have spots
    var joined = once(gather(placed.filter(isSpot), bodiesOf)), step = isMetric ? 0.5 : 0.05;
    var most = Math.max.apply(null, joined.map(meanThickness).concat(0));
    return most > usualThickness ? Math.ceil(1.1 * most / step) * step : usualThickness;
}
