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
