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
        return quoted(around.program) + add(['run', around.fileOf(script)].concat(part || [])) + line(words) +
               add(result ? ['-o', result] : []) + QVOpen.settings;
    }
    QVOpen.command = function (script, words, file) {
        return command(script, words, file || around.part, file || around.part);
    };
    QVOpen.command.part = around.part; // the file that the next commands take
    QVOpen.commandInstead = function (script, words) {
        return command(script, words, around.partAsItWas, around.part);
    };
    var read = {length: QVOpen.length, number: QVOpen.number};
    Object.keys(read).forEach(function (kind) {
        QVOpen[kind] = function (text, name, least) {
            var comma = /^([^.,]*\d),(\d+)([^.,]*)$/.exec(text); // 1,500 may be meant either way
            var size = comma ? NaN : read[kind](text);
            if (least === undefined ? size > 0 : size >= least) return size;
            var isThousand = comma && comma[2].length === 3 && comma[1] !== '0';
            throw name + ' has to be a ' + kind + (least === undefined ? ' above 0' : ' from ' + least + ' up') + ', not ' + text +
                  (comma ? '; write ' + comma[1] + '.' + comma[2] + comma[3] + (isThousand ? ' or ' + comma.slice(1).join('') : '')
                         : '; 0.3125, 5/16 and 1-1/4 are ' + kind + 's');
        };
    });
    QVOpen.points = function (texts) {
        var numbers = texts.length ? texts.join(' ').split(/\s*,\s*|\s+/).map(read.length) : [], points = [];
        if (numbers.length % 3 || numbers.some(isNaN))
            throw '"' + texts.join(' ') + '" has to be three numbers for each point, written X,Y,Z';
        for (var i = 0; i < numbers.length; i += 3) points.push({X: numbers[i], Y: numbers[i + 1], Z: numbers[i + 2]});
        return points;
    };
    // These two are for scripts of users; the module answers them.
    QVOpen.platesOf = function (weld, component) { return QVOpen.Weld.Inventory.GetJoinedPlates(weld, component || null); };
    QVOpen.isWeld = function (body) { // or the sign of a datum or measurement
        return ['Weld_Type', 'Datum Type', 'Measurement Type'].some(function (type) { return body.HasUserAttribute(type); });
    };
    QVOpen.each = function (texts, known) {
        texts = texts.reduce(function (all, text) { // lists of names are printed, and typed, with commas
            return all.concat(known.indexOf(text) >= 0 ? text : text.split(/,\s*/).filter(Boolean));
        }, []);
        return texts.reduce(function (all, text) {
            var range = /^(.*?)(\d+)-(?:(?:\1)?(\d+))?$/.exec(text); // "SPW3-SPW9", "SPW3-9", and from there on "SPW3-"
            var those = known.indexOf(text) >= 0 || !range ? [] : known.filter(function (name, i) {
                var number = name.slice(range[1].length);
                return name.indexOf(range[1]) === 0 && /^\d+$/.test(number) && +number >= +range[2] && !(+number > +range[3]) &&
                       known.indexOf(name) === i;
            });
            return all.concat(those.length ? those : text);
        }, []);
    };
})())";
} // namespace KYR::JAM
