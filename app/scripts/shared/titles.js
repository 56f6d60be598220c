// Which attributes stand in the columns that information.js prints, and in the texts of labels.
function titlesOn(object, title) { return QVOpen.Weld.Columns.GetTitles(object, title); }
function plateTitlesOn(object) { return titlesOn(object, "Connected parts"); }
// The attributes in the text of a label, such as [0.1@Length].
var references = /\[([^\]@]*@)?([^\]]*)\]/g;
function titleIn(bracketed) { return bracketed.slice(bracketed.indexOf("@") + 1 || 1, -1); }
// Of a weld as QVOpen.Weld.Inventory gives it; each segment of a joint has attributes of its own.
function shownBearers(shown) {
    if (isJointWeld(shown.Weld)) return shown.Objects;
    function hasId(object) { return object.HasUserAttribute("ID"); }
    return (shown.Component ? shown.Objects : []).filter(hasId).concat([shown.Weld].filter(hasId)).slice(0, 1);
}
function bearersOf(weld) { return [weld].concat(weld.GetCurves ? weld.GetCurves() : []); } // of its attributes
