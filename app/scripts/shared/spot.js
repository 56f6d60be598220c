// What the advisor finds, those with the same cause in one line: "less than 25 mm: SPW1 SPW2 (24.99), SPW5 (17.3)".
QVOpen.include("library.js");
function listFindings(title, findings) {
    var causes = byKey(findings, function (found) { return found.Cause; });
    for (var cause in causes) {
        var byValue = byKey(causes[cause], function (found) { return found.Value < 0 ? "" : " (" + found.Value + ")"; });
        print(title + cause + ": " + Object.keys(byValue).map(function (value) {
            return QVOpen.ranges(byValue[value].map(function (found) { return found.ID; })) + value;
        }).join(", "));
    }
}
function spotsOf(part) {
    return QVOpen.PDM.CollaborativeDesign.GetFeatures(part).filter(function (weld) { return weld.HasUserAttribute("Number of sheets welded"); });
}
// A builder that has laid them. Of all flanges, or of those between some sheets that are nearest to points: [[sheets, point...]...]
function layOnFlanges(part, spacing, thickness, fills, flanges) {
    var builder = QVOpen.Weld.WeldManager(part).CreateAutoPointBuilder(null);
    builder.GetComponentsToJoin().Set(part.GetComponents());
    if (spacing !== undefined) builder.SetMaximumSpacingBetweenPoints(spacing);
    if (thickness !== undefined) builder.SetMaximumSingleThickness(thickness);
    builder.SetMinimumSpacingBetweenPoints(-1); // as the site has it
    function bodiesOf(one) { return one.GetBodies ? one.GetBodies() : [one]; } // a component stands for its sheet
    flanges.forEach(function (words) { builder.ChooseFlanges(gather(found(words[0]), bodiesOf), QVOpen.points(words.slice(1))); });
    if (fills) builder.SetType(QVOpen.Weld.AutoPointBuilder.Types.Move); // and as nothing is to be moved, the old ones stay
    builder.Commit();
    return builder;
}
// Says what the advisor refuses of the spots with these names, and answers those. `welds`: they, and all beside which they
// are checked.
function nameRefused(part, checks, names, welds) {
    var Check = QVOpen.Weld.WeldAdvisorCheckerType, advisor = QVOpen.Weld.WeldManager(part).CreateWeldAdvisorBuilder();
    advisor.SetObjects(welds);
    advisor.SetCheckers(checks.map(function (check) { return Check[check]; }));
    advisor.SetIncludeSealer(true);
    advisor.Commit();
    var refused = gather(checks, function (check) {
        var found = advisor.AskFindings(Check[check]).filter(function (one) { return has(names, one.ID); });
        listFindings("advisor.js refuses: " + check + ", ", found);
        if (found.length && found[0].Setting) print("  the limit is that of " + found[0].Setting + " in the file that --defaults names");
        return found.map(function (one) { return one.ID; });
    });
    advisor.Destroy();
    return refused;
}
// Says what it will refuse of new spots. How far they are from others it tells where those are checked, too.
function nameRefusedNew(part, made, earlier) {
    var names = made.map(idOf);
    nameRefused(part, ["MinimumEdgeDistance", "FacePlanarity", "FaceParallelism"], names, made);
    nameRefused(part, ["MinimumPointDistance", "SpacingPerPanelCombination"], names, made.concat(earlier));
}
