// How far apart spots were laid, so that new ones come as close, and no other flange gets more.
var usualSpots = manager.CreateAutoPointBuilder(null);
var usualSpacing = usualSpots.GetMaximumSpacingBetweenPoints(), tolerance = usualSpots.GetUniformSpacingTolerance();
var usualThickness = usualSpots.GetMaximumSingleThickness(), widestGap = usualSpots.GetFaceGapDistance();
var sameWithin = usualSpots.GetReuseMatchTolerance(); // a spot that is as near to its new place stays where it is
var offEdges = usualSpots.GetOffsetDistanceFromEdge(), leastFlange = usualSpots.GetMinimumFlangeWidth();
usualSpots.Destroy();

// Gives a function that finds those of many spots that lie within this distance of a place, and some more, without a look
// at each. They keep their order.
function spotsNear(spots, within) {
    var cells = {};
    function cellOf(x) { return Math.floor(x / within); }
    spots.forEach(function (spot, i) {
        var key = [cellOf(spot.at.X), cellOf(spot.at.Y), cellOf(spot.at.Z)].join();
        (cells[key] = cells[key] || []).push(i);
    });
    return function (at) {
        for (var near = [], x = -1; x <= 1; ++x)
            for (var y = -1; y <= 1; ++y)
                for (var z = -1; z <= 1; ++z)
                    near = near.concat(cells[[cellOf(at.X) + x, cellOf(at.Y) + y, cellOf(at.Z) + z].join()] || []);
        return near.sort(function (i, j) { return i - j; }).map(function (i) { return spots[i]; });
    };
}
// Spots that do not tell their spacing are as far from the next one through the same sheets; alone: 0.
function findSpacings(spots) {
    var stacks = {}, digits = isMetric ? 10 : 100;
    spots.forEach(function (spot) {
        var key = spot.sheets.join();
        (stacks[key] = stacks[key] || []).push(spot);
        spot.spacing = spacingToldBy(spot.feature);
    });
    for (var key in stacks) {
        var stack = stacks[key], left = stack.filter(function (spot) { return !spot.spacing; });
        for (var within = usualSpacing; left.length; within *= 2) {
            var near = spotsNear(stack, within);
            left = left.filter(function (spot) {
                var others = near(spot.at);
                var next = Math.min.apply(null, others.map(function (other) { return distance(other.at, spot.at) || Infinity; }));
                if (next > within && others.length < stack.length) return true;
                spot.spacing = next < Infinity ? Math.floor(next * digits) / digits : 0; // with more, a row might get one less
                return false;
            });
        }
    }
}
function mostFrequent(numbers) { // of equally frequent ones the first
    var counts = {};
    numbers.forEach(function (n) { counts[n] = (counts[n] || 0) + 1; });
    return numbers.reduce(function (best, n) { return counts[n] > (counts[best] || 0) ? n : best; }, 0);
}
function thickestSheet() { // of those that have spots
    var joined = once(gather(placed.filter(isSpot), bodiesOf)), step = isMetric ? 0.5 : 0.05;
    var most = Math.max.apply(null, joined.map(meanThickness).concat(0));
    return most > usualThickness ? Math.ceil(1.1 * most / step) * step : usualThickness;
}
