// What scripts have of their own beside the classes, in their own language.
#include "host/jam/script_texts.h"

namespace KYR::JAM {
// The interpreter's own sort puts equal items in another order each time; scripts must do the same every time. Its own
// join begins anew after every 4,096 items, and copies all that it has by then.
const char* const list_functions = R"((function () {
    function define(name, value) {
        Object.defineProperty(Array.prototype, name, {value: value, writable: true, configurable: true});
    }
    var joinFew = Array.prototype.join, few = 4096;
    define('join', function (separator) {
        var length = this.length >>> 0, texts = [];
        if (separator !== undefined) separator = String(separator);
        if (length <= few) return joinFew.call(this, separator);
        for (var i = 0; i < length; i += few) {
            var some = Array.prototype.slice.call(this, i, i + few);
            some.length = Math.min(few, length - i); // where the last are missing, it is shorter
            texts.push(joinFew.call(some, separator));
        }
        return texts.join(separator);
    });
    function byText(a, b) { return (a = String(a)) < (b = String(b)) ? -1 : a > b ? 1 : 0; }
    function sort(order) {
        if (order === undefined) order = byText;
        if (typeof order !== 'function') throw new TypeError('sort needs a function that compares two items');
        function merged(items) {
            if (items.length < 2) return items;
            var half = items.length >> 1, all = [], l = 0, r = 0;
            var left = merged(items.slice(0, half)), right = merged(items.slice(half));
            while (l < left.length && r < right.length)
                all.push(order(left[l], right[r]) > 0 ? right[r++] : left[l++]);
            return all.concat(left.slice(l), right.slice(r));
        }
        var list = Object(this), length = list.length >>> 0, items = [], missing = 0;
        for (var i = 0; i < length; i++)
            if (!(i in list)) missing++;
            else if (list[i] !== undefined) items.push(list[i]);
        items = merged(items);
        for (i = 0; i < length - missing; i++) list[i] = items[i];
        for (; i < length; i++) delete list[i];
        return list;
    }
    define('sort', sort);
})())";

// What many scripts need, and the classes do not give.
const char* const helpers = R"((function () {
    var around = QVOpen.command;
    // Names of welds are free text. A list among the words are such names, in one row.
    function quoted(word) {
        word = String(word);
        return /^[\w.\/:,+@%=-]+$/.test(word) ? word : "'" + word.replace(/'/g, "'\\''") + "'";
    }
    function line(words) {
        if (!Array.isArray(words)) return words ? ' ' + words : '';
        return words.map(function (word) {
            if (!Array.isArray(word)) return ' ' + quoted(word);
            var isPlain = word.every(function (name) { return /^\w+$/.test(name); });
            return ' ' + (isPlain ? QVOpen.ranges(word) : word.map(quoted).join(' '));
        }).join('');
    }
    function add(words) { return words.map(function (word) { return ' ' + quoted(word); }).join(''); }
    QVOpen.settings = add(around.settings);
    function command(script, words, part, result) {
        return quoted(around.program) + add(['run', around.folder + script].concat(part || [])) + line(words) +
               add(result ? ['-o', result] : []) + QVOpen.settings;
    }
    QVOpen.command = function (script, words, file) {
        return command(script, words, file || around.part, file || around.part);
    };
    QVOpen.commandInstead = function (script, words) {
        return command(script, words, around.partAsItWas, around.part);
    };
    QVOpen.isWeld = function (body) { // or the sign of a datum or measurement
        return ['Weld_Type', 'Datum Type', 'Measurement Type'].some(function (type) { return body.HasUserAttribute(type); });
    };
    QVOpen.isCutByWeld = function (face) { // such as the walls of a groove, which are named after it
        return /F\d+\.\d+(#\d+)?$/.test(face.GetJournalidentifier());
    };
    var read = {length: QVOpen.length, number: QVOpen.number};
    Object.keys(read).forEach(function (kind) {
        QVOpen[kind] = function (text, name, least) {
            var size = read[kind](text);
            if (least === undefined ? size > 0 : size >= least) return size;
            throw name + ' has to be a ' + kind + (least === undefined ? ' above 0' : ' from ' + least + ' up') +
                  ', not ' + text + '; 0.3125, 5/16, 1-1/4 and 1,200 are ' + kind + 's';
        };
    });
    QVOpen.points = function (texts) {
        var numbers = texts.length ? texts.join(' ').split(/\s*,\s*|\s+/).map(read.length) : [], points = [];
        if (numbers.length % 3 || numbers.some(isNaN))
            throw '"' + texts.join(' ') + '" has to be three numbers for each point, written X,Y,Z';
        for (var i = 0; i < numbers.length; i += 3) points.push({X: numbers[i], Y: numbers[i + 1], Z: numbers[i + 2]});
        return points;
    };
    QVOpen.platesOf = function (weld, component) { // those that are still there; of a component's weld as that shows them
        return QVOpen.Weld.Inventory.GetJoinedPlates(weld, component || null);
    };
    QVOpen.each = function (texts, known) {
        return texts.reduce(function (all, text) {
            text = text.replace(/,$/, ''); // as lists of names are printed
            var range = /^(.*?)(\d+)-(?:\1(\d+))?$/.exec(text); // "SPW47-": from there on
            var those = known.indexOf(text) >= 0 || !range ? [] : known.filter(function (name, i) {
                var number = name.slice(range[1].length);
                return name.indexOf(range[1]) === 0 && /^\d+$/.test(number) && +number >= +range[2] && !(+number > +range[3]) &&
                       known.indexOf(name) === i;
            });
            return all.concat(those.length ? those : text);
        }, []);
    };
    function exact(thickness) { return Number(thickness.toPrecision(9)); }
    QVOpen.thickness = function (edge, face) {
        return exact(QVOpen.PlateCollection(QVOpen.find('')).MeasureThickness(face || edge, face ? edge : null));
    };

    function way(a, b) { return [b.X - a.X, b.Y - a.Y, b.Z - a.Z]; }
    function dot(a, b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }
    function size(v) { return Math.sqrt(dot(v, v)); }
    function gather(list, each) { return Array.prototype.concat.apply([], list.map(each)); }
    // A weld may lie on the other side of the plate than the curve of its joint.
    function thicknessAt(joint, manager) {
        var values = manager.CreateEdgePrepValuesBuilder();
        values.GetJoint().Add(joint);
        values.ReadEdgePrepValuesFromCurve(joint);
        var exit = values.GetJointexitbuilder();
        var edge = exit.GetMasteredge().GetObjects()[0], side = exit.GetPrimaryface().GetObjects()[0];
        var foot = exit.GetPlacementface().GetObjects()[0];
        values.Destroy();
        return edge ? QVOpen.thickness(edge) : side || foot ? QVOpen.thickness(joint, side || foot) : 0;
    }
    // How far the edge of a weld lies from a joint that it runs along.
    function distance(joint, ends) {
        var ways = ends.map(function (p) { return way(joint.start, p); });
        if (!joint.along) return Math.min.apply(null, ways.map(size)); // it goes round a bar
        var places = ways.map(function (w) { return dot(w, joint.along); });
        var shared = Math.min(Math.max.apply(null, places), joint.length) - Math.max(Math.min.apply(null, places), 0);
        if (shared < 0.5 * Math.min(size(way(ends[0], ends[1])), joint.length)) return Infinity;
        return Math.max.apply(null, ways.map(function (w, i) { return Math.sqrt(Math.max(0, dot(w, w) - places[i] * places[i])); }));
    }
    // Each edge of a weld belongs to the nearest joint: a bar has one on each of its sides.
    function withoutWeld(curves, bodies, manager) {
        var joints = curves.map(function (curve) {
            var start = curve.GetStartPoint(), end = curve.GetEndPoint(), length = curve.GetLength(), along = way(start, end);
            var isStraight = size(along) > 0.999 * length;
            return {curve: curve, start: start, end: end, length: length, reach: 1.01 * thicknessAt(curve, manager),
                    along: isStraight && along.map(function (x) { return x / length; })};
        });
        bodies.forEach(function (body) {
            var box = body.GetBox(), near = joints.filter(function (joint) {
                return ['X', 'Y', 'Z'].every(function (x) {
                    return Math.min(joint.start[x], joint.end[x]) - joint.reach < box.Max[x] &&
                           Math.max(joint.start[x], joint.end[x]) + joint.reach > box.Min[x];
                });
            });
            if (near.length) body.GetEdges().forEach(function (edge) {
                var ends = [edge.GetStartPoint(), edge.GetEndPoint()];
                var ways = near.map(function (joint) { return distance(joint, ends); }), least = Math.min.apply(null, ways);
                near.forEach(function (joint, i) {
                    if (ways[i] <= joint.reach && ways[i] <= least + 1e-3 * joint.reach) joint.isWelded = true;
                });
            });
        });
        return joints.filter(function (joint) { return !joint.isWelded; }).map(function (joint) { return joint.curve; });
    }
    QVOpen.noWeld = function (name) { // what to throw; a sub-assembly may show one, which is changed in its own file
        var shown = QVOpen.Weld.Inventory.GetWelds(QVOpen.find('')).filter(function (one) {
            return !one.IsOwn && one.Weld.GetUserAttribute('ID') === name;
        })[0];
        return 'there is no weld ' + name + (shown ? ' here: it lies in the file of ' + shown.Component : '');
    };
    QVOpen.weldsToShow = function (part, texts) {
        function hasId(f) { return f.HasUserAttribute('ID'); }
        function isJoint(f) { return /WELD_JOINT/.test(f.GetFeatureType()); }
        var features = QVOpen.PDM.CollaborativeDesign.GetFeatures(part);
        var joints = gather(features.filter(isJoint), function (joint) { return joint.GetCurves(); });
        var welds = features.filter(function (f) { // no set of welds; a datum has members of its own
            return hasId(f) && !isJoint(f) && !f.GetMembers().some(hasId);
        });
        function nameOf(weld) { return weld.GetName(); }
        var all = joints.concat(welds), known = all.map(nameOf), numbers = all.map(String);
        var names = QVOpen.each(texts, known).map(function (name) { return known[numbers.indexOf(name)] || name; });
        names.forEach(function (name) {
            if (known.indexOf(name) < 0 && !/\d-$/.test(name)) throw QVOpen.noWeld(name); // none from there on is no slip
        });
        if (names.length) return all.filter(function (weld) { return names.indexOf(nameOf(weld)) >= 0; });
        if (!joints.length) return welds;
        var bodies = gather(welds, function (weld) { return weld.GetBodies(); });
        return withoutWeld(joints, bodies, QVOpen.Weld.WeldManager(part)).concat(welds);
    };
})())";
} // namespace KYR::JAM
