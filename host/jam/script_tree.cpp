// Classes as constructors, members as functions of their prototypes, enumerations as constants.
#include "host/jam/script_tree.h"
#include "host/jam/manager.h"
#include "host/jam/members.h"
#include "host/jam/replay.h"
#include "host/jam/script_calls.h"
#include "host/jam/script_values.h"
#include <cstring>

namespace KYR::JAM {
namespace {
struct Function {
    const Member* member;
    std::string name;
};
struct Branch { // a class, and what its prototype gets of its own
    const Class* cls;
    std::vector<Function> functions{};
};
struct Plan {
    std::vector<Branch> branches;
    std::vector<const Enumeration*> enumerations;
    const std::vector<std::string>& arguments;
    const ScriptCommand& command;
    std::vector<const Member*>& members;
};
} // namespace

// Leaves the object "QVOpen.Weld" of "QVOpen.Weld.Fillet" on the stack, making what is missing, and answers "Fillet".
static const char* push_place(duk_context* d, const char* path) {
    duk_push_global_object(d);
    for (const char* dot; (dot = std::strchr(path, '.')); path = dot + 1) {
        const auto size = static_cast<duk_size_t>(dot - path);
        if (!duk_get_prop_lstring(d, -1, path, size)) {
            duk_pop(d);
            duk_push_object(d);
            duk_dup_top(d);
            duk_put_prop_lstring(d, -3, path, size);
        }
        duk_remove(d, -2);
    }
    return path;
}

static void grow_class(duk_context* d, const Branch& b) {
    const char* name = push_place(d, b.cls->name.c_str());
    duk_push_c_function(d, see_as_class, 1);
    duk_push_string(d, "name");
    duk_push_string(d, b.cls->name.c_str());
    duk_def_prop(d, -3, DUK_DEFPROP_HAVE_VALUE | DUK_DEFPROP_FORCE);
    duk_push_object(d);
    duk_dup_top(d);
    keep_prototype(d, b.cls->name.c_str());
    duk_put_prop_string(d, -2, "prototype");
    duk_put_prop_string(d, -2, name);
    duk_pop(d);
}
static void grow_members(duk_context* d, const Branch& b, std::vector<const Member*>& members) {
    const char* name = push_place(d, b.cls->name.c_str());
    duk_get_prop_string(d, -1, name);
    push_prototype(d, b.cls->name.c_str());
    push_prototype(d, b.cls->super.c_str());
    if (duk_is_object(d, -1))
        duk_set_prototype(d, -2);
    else
        duk_pop(d);
    for (const Function& f : b.functions) {
        duk_push_c_function(d, call_member, DUK_VARARGS);
        duk_set_magic(d, -1, static_cast<duk_int_t>(members.size()));
        members.push_back(f.member);
        duk_put_prop_string(d, f.member->receiver == Receiver::none ? -3 : -2, f.name.c_str());
    }
    duk_pop_3(d);
}
static void grow_enumeration(duk_context* d, const Enumeration& e) {
    const char* name = push_place(d, e.name.c_str());
    duk_push_object(d);
    for (const auto& [member, value] : e.members) {
        duk_push_int(d, value);
        duk_put_prop_string(d, -2, member.c_str());
    }
    duk_put_prop_string(d, -2, name);
    duk_pop(d);
}
// The interpreter's own sort puts equal items in another order each time; scripts must do the same every time. Its own
// join begins anew after every 4,096 items, and copies all that it has by then.
constexpr const char* list_functions = R"((function () {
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
constexpr const char* helpers = R"((function () {
    var around = QVOpen.command;
    QVOpen.settings = around.settings;
    QVOpen.command = function (script, words, file) {
        file = file && file.replace(/[ \t"'\\$`&|;<>()[\]{}*?!#~]/g, '\\$&');
        var start = around.program + script + (file ? ' ' + file : around.part.slice(0, -1)) + (words ? ' ' + words : '');
        return start + (file ? ' -o ' + file : around.result) + around.settings;
    };
    QVOpen.commandInstead = function (script, words) {
        return around.program + script + around.partAsItWas + words + around.result + around.settings;
    };
    QVOpen.isWeld = function (body) { // or the sign of a datum or measurement
        return ['Weld_Type', 'Datum Type', 'Measurement Type'].some(function (type) { return body.HasUserAttribute(type); });
    };
    QVOpen.isCutByWeld = function (face) { // such as the walls of a groove, which are named after it
        return /F\d+\.\d+(#\d+)?$/.test(face.GetJournalidentifier());
    };
    QVOpen.points = function (texts) {
        var numbers = texts.length ? texts.join(' ').split(/\s*,\s*|\s+/) : [];
        function isNumber(text) { return text !== '' && isFinite(text); }
        if (numbers.length % 3 || !numbers.every(isNumber))
            throw '"' + texts.join(' ') + '" has to be three numbers for each point, written X,Y,Z';
        return numbers.filter(function (n, i) { return i % 3 === 0; }).map(function (x, i) {
            return {X: Number(x), Y: Number(numbers[3 * i + 1]), Z: Number(numbers[3 * i + 2])};
        });
    };
    QVOpen.platesOf = function (weld) { // those that are still there
        var connected = QVOpen.Weld.CustomManager.AskConnectedParts(weld), bodies = [];
        if (!connected) return bodies; // such as those of an imported spot that lies on no sheet
        for (var i = 0; i < connected.GetNumberSets(); i++) bodies = bodies.concat(connected.GetSetInformation(i));
        connected.Dispose();
        return bodies.filter(Boolean);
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
        var plates = QVOpen.PlateCollection(QVOpen.find(''));
        return exact(face ? plates.GetThicknessBelow(face, edge) : plates.GetThickness(edge));
    };
    QVOpen.thicknessOver = function (foot) { return exact(QVOpen.PlateCollection(QVOpen.find('')).GetThicknessOver(foot)); };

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
        return edge ? QVOpen.thickness(edge) : side ? QVOpen.thickness(joint, side) : foot ? QVOpen.thicknessOver(foot) : 0;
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
            if (known.indexOf(name) < 0 && !/\d-$/.test(name)) throw 'there is no weld ' + name; // none from there on is no slip
        });
        if (names.length) return all.filter(function (weld) { return names.indexOf(nameOf(weld)) >= 0; });
        if (!joints.length) return welds;
        var bodies = gather(welds, function (weld) { return weld.GetBodies(); });
        return withoutWeld(joints, bodies, QVOpen.Weld.WeldManager(part)).concat(welds);
    };
})())";

static duk_ret_t grow(duk_context* d, void* data) {
    auto& plan = *static_cast<Plan*>(data);
    duk_eval_string_noresult(d, list_functions);
    duk_push_global_object(d);
    for (const char* extra : {"Duktape", "CBOR", "performance"}) duk_del_prop_string(d, -1, extra);
    duk_push_c_function(d, print_line, DUK_VARARGS);
    duk_put_prop_string(d, -2, "print");
    duk_push_array(d);
    for (std::size_t i = 0; i < plan.arguments.size(); ++i) {
        push_text(d, plan.arguments[i]);
        duk_put_prop_index(d, -2, static_cast<duk_uarridx_t>(i));
    }
    duk_put_prop_string(d, -2, "args");
    duk_push_object(d);
    duk_push_c_function(d, find_object, 2);
    duk_put_prop_string(d, -2, "find");
    duk_push_c_function(d, ask_is_new, 1);
    duk_put_prop_string(d, -2, "isNew");
    duk_push_c_function(d, join_ranges, 1);
    duk_put_prop_string(d, -2, "ranges");
    duk_push_c_function(d, find_file, 1);
    duk_put_prop_string(d, -2, "exists");
    duk_push_c_function(d, include_file, 1);
    duk_put_prop_string(d, -2, "include");
    duk_push_c_function(d, call_quietly, 1);
    duk_put_prop_string(d, -2, "quietly");
    duk_push_object(d);
    for (const auto& [name, text] : {std::pair{"program", &ScriptCommand::program},
                                     {"part", &ScriptCommand::part},
                                     {"partAsItWas", &ScriptCommand::part_as_it_was},
                                     {"result", &ScriptCommand::result},
                                     {"settings", &ScriptCommand::settings}}) {
        push_text(d, plan.command.*text);
        duk_put_prop_string(d, -2, name);
    }
    duk_put_prop_string(d, -2, "command"); // the helpers make a function of it
    for (const auto& [access, name] : {std::pair{PropertyAccess::get_one, "getProperty"},
                                       {PropertyAccess::set_one, "setProperty"},
                                       {PropertyAccess::get_all, "getProperties"},
                                       {PropertyAccess::set_all, "setProperties"}}) {
        duk_push_c_function(d, access_properties, 3);
        duk_set_magic(d, -1, static_cast<duk_int_t>(access));
        duk_put_prop_string(d, -2, name);
    }
    duk_put_prop_string(d, -2, "QVOpen");
    duk_eval_string_noresult(d, helpers);
    grow_replay(d);

    for (const Branch& b : plan.branches) grow_class(d, b);
    for (const Branch& b : plan.branches) grow_members(d, b, plan.members);
    push_prototype(d, "QVOpen.QVObject");
    duk_push_c_function(d, name_object, 0);
    duk_put_prop_string(d, -2, "toString");
    duk_pop(d);
    for (const Enumeration* e : plan.enumerations) grow_enumeration(d, *e);
    return 0;
}

static std::vector<Branch> plan_branches() {
    for (Class* c : all_classes()) c->declare(); // may add the classes of lists
    std::vector<Branch> out;
    for (const Class* c : all_classes()) {
        Branch& b = out.emplace_back(Branch{c});
        const auto add = [&](const Class& from) {
            for (const auto& m : from.members) b.functions.push_back({m.get(), m->script_name()});
        };
        for (const std::string& i : c->interfaces)
            if (const Class* from = find_class(i)) add(*from);
        add(*c);
    }
    return out;
}

bool grow_tree(Interpreter& script) {
    Plan plan{plan_branches(), Enumeration::all(), script.options().args, script.options().command, script.members};
    script.classes_withdrawn = classes_withdrawn();
    bool grown = false;
    script.run([&] { grown = duk_safe_call(script.context(), grow, &plan, 0, 0) == DUK_EXEC_SUCCESS; });
    return grown;
}
} // namespace KYR::JAM
