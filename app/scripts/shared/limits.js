// What the site's limits, by which advisor.js checks, say of spots.
function beyondLimit(check, spots) { // {ID: [measured, limit]}
    var values = {};
    if (!spots.length) return values;
    var advisor = QVOpen.Weld.WeldManager(part).CreateWeldAdvisorBuilder();
    advisor.SetObjects(spots);
    advisor.SetCheckers([check]);
    advisor.Commit();
    var failed = advisor.GetFailedObjects(check);
    failed.weldObjects.forEach(function (spot, i) {
        if (/^The computed (value|angle) /.test(spot.LogMessage)) // none where a sheet was not found
            values[failed.weldId[i]] = spot.LogMessage.match(/\d+(\.\d+)?/g).map(Number);
    });
    advisor.Destroy();
    return values;
}
