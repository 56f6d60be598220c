// Sheets that lie apart at spots that still lie on them: {ID: gap}. The limit is the site's, as for advisor.js.
function gapsAt(spots) {
    var check = QVOpen.Weld.WeldAdvisorCheckerType.StackUpGap, gaps = {};
    if (!spots.length) return gaps;
    var advisor = manager.CreateWeldAdvisorBuilder();
    advisor.SetObjects(spots);
    advisor.SetCheckers([check]);
    advisor.Commit();
    var failed = advisor.GetFailedObjects(check);
    failed.weldObjects.forEach(function (spot, i) {
        var gap = /^The computed value (\S+)/.exec(spot.LogMessage); // none where a sheet was not found
        if (gap) gaps[failed.weldId[i]] = Number(gap[1]);
    });
    advisor.Destroy();
    return gaps;
}
