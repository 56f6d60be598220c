var target = args.shift();
(function () {
    var manager = QVOpen.Weld.WeldManager(QVOpen.find("")), proto = Object.getPrototypeOf(manager), seen = {};
    Object.getOwnPropertyNames(proto).filter(function (n) { return /^(Create|Edit)/.test(n); }).forEach(function (name) {
        var make = proto[name];
        proto[name] = function () {
            var b = make.apply(this, arguments);
            if (!b || !b.Commit) return b;
            var base = Object.getPrototypeOf(b), commit = b.Commit;
            b.Commit = function () {
                var r = commit.apply(b, arguments);
                var list = b.GetCommittedObjects().map(function (o) { return (o.GetFeatureType ? o.GetFeatureType() : "?") + " " + o.GetJournalidentifier(); });
                var f = b.GetFeature ? b.GetFeature() : null;
                var text = name + ": committed [" + list.slice(0, 3).join(", ") + (list.length > 3 ? ", ... " + list.slice(-1) : "") + "] (" + list.length + ") GetFeature=" + (f ? f.GetFeatureType() + " " + f.GetJournalidentifier() : f);
                if (!seen[text]) print(text);
                seen[text] = 1;
                return r;
            };
            return b;
        };
    });
})();
QVOpen.include(target);
