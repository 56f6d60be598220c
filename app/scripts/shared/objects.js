// Objects by their names, picking them, and what scripts do with lists of them.
function id(object) { return object.GetJournalidentifier(); }
function namesOf(objects) { return objects.map(id).join("+"); }
function found(names) { return names.split("+").map(QVOpen.find); }
function pick(collector, faces) { // a rule picks in one component
    var inComponent = {};
    faces.forEach(function (face) {
        var component = id(face).match(/^(C\d+\/)*/)[0];
        inComponent[component] = (inComponent[component] || []).concat([face]);
    });
    collector.ReplaceRules(Object.keys(inComponent).map(function (component) {
        return QVOpen.ScRuleFactory.CreateFaceRule(inComponent[component]);
    }));
}

function round(x) { return Number(x.toPrecision(6)); }
function has(list, what) { return list.indexOf(what) >= 0; }
function gather(list, each) { return Array.prototype.concat.apply([], list.map(each)); }
function sum(list, each) { return list.reduce(function (sum, item) { return sum + each(item); }, 0); }
function once(objects) { // each object once
    var names = objects.map(id);
    return objects.filter(function (object, i) { return names.indexOf(names[i]) === i; });
}
// Each with all that it hangs together with, also by way of others; the last come first.
function grouped(items, hangTogether) {
    return items.reduce(function (groups, item) {
        var touched = groups.filter(function (group) {
            return group.some(function (other) { return hangTogether(item, other); });
        });
        return groups.filter(function (group) { return !has(touched, group); })
                     .concat([Array.prototype.concat.apply([item], touched)]);
    }, []);
}
