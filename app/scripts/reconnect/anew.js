// Which spots give way to better ones, as where a hat has moved, or has become so wide that its bend lies at them. What
// spots.js would make of the flanges without them is tried, and taken back.
function laidAnew(spots, rules) { // {at, axis, sheets, joined, spacing, flaws}
    return onTrial(function () {
        QVOpen.Update.LogForDeletion(spots.map(function (spot) { return spot.feature; }));
        update();
        var made = QVOpen.quietly(function () { return laySpots(part.GetComponents(), rules); });
        var found = spots.some(hasFlaw) ? flawsIn(made, spotsBut(spots)) : [];
        var nearAside = neighboursAmong(spots.filter(function (spot) { return spot.aside; }), spots);
        return made.map(function (spot, i) {
            return {at: placeOfPoint(spot), axis: axisOfSpot(spot), sheets: sheetsOfSpot(spot), joined: bodiesJoined(spot),
                    spacing: rules.spacing, flaws: found[i] || [],
                    aside: nearAside(placeOfPoint(spot)).length ? wayAside(spot, flatsAt(spot), rules.spacing) : 0};
        });
    });
}

function holds(spot, sheets) { return sheets.every(function (sheet) { return has(spot.sheets, sheet); }); }
function isInPlaceOf(spot, other) {
    var apart = distance(spot.at, other.at), up = dot(way(spot.at, other.at), spot.axis);
    return !spot.isAway && !other.isAway && apart < reach && apart * apart - up * up < sameWithin * sameWithin && spot.sheets.join() === other.sheets.join();
}
function without(spots, others) { // those in whose place there is none of the others
    var near = spotsNear(others, reach);
    return spots.filter(function (spot) {
        return !near(spot.at).some(function (other) { return isInPlaceOf(spot, other); });
    });
}
function farthestBetween(spacing) { return 1.1 * spacing + tolerance; }
function areNeighbours(a, b) { // on a flange, or where the row goes on over a further sheet
    return distance(a.at, b.at) < farthestBetween(a.spacing || b.spacing) &&
           a.sheets.filter(function (sheet) { return has(b.sheets, sheet); }).length > 1;
}
function neighboursAmong(spots, all) { // gives a function that finds those of the first that may be neighbours of any of all
    var widest = Math.max.apply(null, all.map(function (spot) { return spot.spacing; }).concat(usualSpacing));
    return spotsNear(spots, farthestBetween(widest));
}
// These, and those of the others that hang together with them, also by way of each other.
function withAllBeside(spots, others, areBeside) {
    var all = spots.slice(), near = neighboursAmong(others, spots.concat(others)), walk = {}; // which marks those that it has met
    all.forEach(function (spot) { spot.metBy = walk; });
    for (var i = 0; i < all.length; ++i)
        near(all[i].at).forEach(function (other) {
            if (other.metBy === walk || !areBeside(all[i], other)) return;
            other.metBy = walk;
            all.push(other);
        });
    return all;
}

// Leaves of what is wrong with a spot what is better with the next one that will hold its sheets.
function keepWhatGetsBetter(spot, others) {
    var next = others.filter(function (other) { return areNeighbours(spot, other) && holds(other, spot.sheets); })
                     .sort(function (a, b) { return distance(a.at, spot.at) - distance(b.at, spot.at); })[0];
    spot.flaws = spot.flaws.map(function (excess, i) { return next && next.flaws[i] < excess / 2 ? excess : 0; });
    if (!next || next.sheets.length <= spot.sheets.length) spot.further = [];
    if (!next) spot.barredBy = [];
    if (spot.aside && !(next && next.aside < spot.aside / 2)) spot.aside = 0;
    if (spot.beside.length && !(next && !hasFlaw(next) && isFartherFromEnds(next, spot))) spot.beside = [];
}
// Where sheets lie on each other now that no spot holds together, those through fewer of them may leave no room for one.
function markThoseInWay(old, fresh, all) {
    var near = neighboursAmong(all, all.concat(fresh));
    fresh.filter(function (spot) {
        return !near(spot.at).some(function (other) { return !other.isAway && areNeighbours(other, spot) && holds(other, spot.sheets); });
    }).forEach(function (spot) {
        old.forEach(function (other) {
            if (distance(other.at, spot.at) < spot.spacing / 2 && other.sheets.length < spot.sheets.length && holds(spot, other.sheets)) other.isInWay = true;
        });
    });
}

function isBySpots(spot) { return spot.isBySpots; }
function rulesFor(spots) { // by which they were laid
    var wrong = spots.filter(isWrong), own = (wrong.length ? wrong : spots).filter(isBySpots);
    var spacing = mostFrequent((own.length ? own : wrong).map(function (spot) { return spot.spacing; }));
    return {spacing: spacing || usualSpacing, thickness: thickestSheet(), fills: true};
}
function wordsFor(rules) {
    var isThick = rules.thickness > usualThickness, words = isThick || rules.spacing !== usualSpacing ? [rules.spacing] : [];
    return words.concat(isThick ? rules.thickness : []).map(function (word) { return +word.toFixed(3); }).concat(rules.fills ? "fill" : []).join(" ");
}

// {spots, words for spots.js, if it makes any}. All that spots.js has laid are laid anew on trial. Where one is wrong or in the
// way, those beside it go, too, as far as their places have changed. The user's own marks only go when they are wrong themselves.
function spotsToLayAnew() {
    var all = spotsLaid(), rules = rulesFor(all), old = [], fresh = [];
    var onTrial = all.filter(function (spot) { return isWrong(spot) || spot.isBySpots && spot.spacing === rules.spacing; });
    for (var areAllMeant = false; onTrial.length && !areAllMeant;) {
        var made = laidAnew(onTrial, rules), others = made.concat(all.filter(function (spot) { return !has(onTrial, spot); }));
        var near = neighboursAmong(others, others.concat(onTrial));
        onTrial.filter(isWrong).forEach(function (spot) { keepWhatGetsBetter(spot, near(spot.at)); });
        old = without(onTrial, made);
        fresh = without(made, onTrial);
        markThoseInWay(old, fresh, all);
        var meant = onTrial.filter(function (spot) { return isWrong(spot) || spot.isBySpots; });
        areAllMeant = meant.length === onTrial.length;
        onTrial = meant;
    }
    var wrong = old.filter(isWrong), changed = withAllBeside(wrong, old.concat(fresh), areNeighbours);
    function isChanged(spot) { return has(changed, spot); }
    var areAnyNew = fresh.some(isChanged);
    rules.fills = !all.some(function (spot) { return !isChanged(spot) && spot.spacing > rules.spacing; });
    if (areAnyNew && !rules.fills) // rows with wider gaps stay as they are when only whole ones are laid anew
        changed = withAllBeside(changed, onTrial, function (a, b) { return areNeighbours(a, b) && a.sheets.join() === b.sheets.join(); });
    return {spots: all.filter(isChanged), words: areAnyNew ? wordsFor(rules) : null};
}
