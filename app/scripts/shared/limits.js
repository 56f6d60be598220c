// What the site's limits, by which advisor.js checks, say of spots.
function valuesBeyond(advisor, check) { // {ID: [measured, limit]}
    var failed = advisor.GetFailedObjects(check), values = {};
    failed.weldObjects.forEach(function (spot, i) {
        if (/^The computed (value|angle) /.test(spot.LogMessage)) // none where a sheet was not found
            values[failed.weldId[i]] = spot.LogMessage.match(/\d+(\.\d+)?/g).map(Number);
    });
    return values;
}
function beyondLimits(checks, spots) { // for each of these
    if (!spots.length) return checks.map(function () { return {}; });
    var advisor = QVOpen.Weld.WeldManager(part).CreateWeldAdvisorBuilder();
    advisor.SetObjects(spots);
    advisor.SetCheckers(checks);
    advisor.Commit();
    var found = checks.map(function (check) { return valuesBeyond(advisor, check); });
    advisor.Destroy();
    return found;
}
