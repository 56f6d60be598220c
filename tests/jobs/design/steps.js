// The steps that scripts take in a workset, and a weld of each kind on the panels of its fixture.
var design = QVOpen.PDM.CollaborativeDesign, W = QVOpen.Weld, manager = W.WeldManager(part);
var subsets = part.GetComponents().map(function (c) { return c.GetPrototype(); });

function component(name, under) { // the last that shows this panel
    return (under ? under.GetChildren() : part.GetComponents()).reduce(function (found, c) {
        var fits = c.GetBodies().some(function (b) { return b.GetUserAttribute("Panel") == name; });
        return (fits ? c : component(name, c)) || found;
    }, null);
}
function body(name) { return component(name).GetBodies()[0]; }
function face(name, x, y, z) { return nearest(body(name).GetFaces(), at(x, y, z)); }
function pick(collector, f) { collector.ReplaceRules([rules.CreateFaceRule([f])]); }

// ---- what the data management sees

function all() { return design.GetDesignFeatures(part); }
function weldOf(f) { return f.GetTrackedObjects().filter(function (o) { return o.GetFeatureType; })[0]; }
function name(f) { return f.GetUserAttribute("Zrk0DesignFeature:object_name"); }
function property(f, p) { return two(f.GetUserAttribute("Zrk0DesignFeature:zrk0" + p)); }
function change(f, p, value) { f.SetUserAttribute("Zrk0DesignFeature:zrk0" + p, value); }
function told(f) {
    return [f.GetPdmClass(), name(f).replace(/_?\d+$/, "")].concat(f.GetUserAttributes().map(function (a) {
        return a.Title.replace(/^Zrk0DesignFeature:zrk0/, "") + "=" + two(a.Value);
    }).filter(function (text) { return !/^Zrk0|^design_feature_id/.test(text); }).sort()).join(" ");
}

// ---- the welds: each gives a builder that is ready to commit, for a new weld or with a change to the given one

function tops() { return {plate: face("plate", 150, 50, 10), cover: face("cover", 225, 50, 12)}; }
function legs(b, leg) {
    b.GetFirstleg().SetFormula("" + leg);
    b.GetSecondleg().SetFormula("" + leg);
    return b;
}
function fillet(a, b, leg) {
    var builder = manager.CreateFilletBuilder(null);
    pick(builder.GetFaceset1(), a);
    pick(builder.GetFaceset2(), b);
    return legs(builder, leg);
}
function tee(leg) { return fillet(face("plate", 150, 50, 10), face("web", 50, 50, 35), leg); }
function joint(names, old) {
    var b = manager.CreateJointBuilder(old);
    if (old) {
        b.GetJoint().Add(old.GetCurves()[0]);
        b.GetLimits().GetStartdistance().SetFormula("20");
        b.UpdateJointAfterLimitsChange1(b.GetLimits());
        return b;
    }
    b.SetDestination(W.WeldJointBuilder.DestinationTypes.NewComponent);
    b.GetShipcomponent().Set(names.map(body));
    b.ShowJoints();
    return b;
}
function mark(type, old) {
    var b = old ? manager.EditSinglePointMarkFeature(old) : manager.CreatePointMarkBuilder(null);
    b.SetAssociativity(!old);
    if (old) {
        b.CreateReferenceData();
        return b;
    }
    b.SetWeldtype(W.PointMarkBuilder.WeldTypes[type]);
    b.SetConstructionmethod(W.JointmarkBuilder.Method.Points);
    [tops().cover, tops().plate].forEach(function (f) {
        var set = b.NewFaceSets();
        pick(set.GetFaceselect(), f);
        b.GetFacesetslist().Append(set);
    });
    b.UpdateReferenceSheet(true);
    b.GetSelectpointsobject().Set([point(180, 30, 12)]);
    b.AppendPointsOverride(false);
    return b;
}
function derived(b) {
    b.SetDerived(true);
    return b;
}
var kinds = {
    fillet: function (old) { return old ? legs(manager.CreateFilletBuilder(old), 4) : tee(6); },
    groove: function (old) {
        var b = manager.CreateWeldGroove1Builder(old);
        b.GetPenetrationdepth().SetFormula(old ? "4" : "6");
        if (old) return b;
        pick(b.GetFaceset1(), tops().plate);
        pick(b.GetFaceset2(), face("strake", 150, 150, 10));
        b.SetType(W.WeldGrooveBuilder.Types.VGroove);
        b.GetGrooveangle().SetFormula("90");
        return b;
    },
    butt: function (old) { return joint(["plate", "strake"], old); },
    tjoint: function (old) { return joint(["plate", "web"], old); },
    plug: function (old) {
        var b = manager.CreatePlugSlotBuilder(old);
        b.GetContourdepth().SetFormula(old ? "1" : "2");
        if (old) return b;
        pick(b.GetFace1(), tops().cover);
        pick(b.GetFace2(), tops().plate);
        b.GetEdge1().ReplaceRules([rules.CreateEdgeRule(tops().cover.GetHoleEdges())]);
        return b;
    },
    bead: function (old) {
        if (old) {
            var edit = manager.CreateWeldBeadBuilder(old);
            edit.GetSizelist().GetContents()[0].SetTubediameter(4);
            return edit;
        }
        var top = tops().cover, along = nearest(body("cover").GetEdges(), at(225, 0, 12));
        QVOpen.PartCollection.SetWork(subsets[0]);
        W.WeldManager(subsets[0]).CreateBeadDesignFeature();
        var b = W.WeldManager(QVOpen.PartCollection.GetWork()).CreateWeldBeadBuilder(null);
        b.SetType(W.WeldBeadBuilder.Types.Tube);
        b.SetBeadlocation(W.WeldBeadBuilder.BeadLocationMethod.PrimaryParts);
        pick(b.GetSelecttopparts(), top);
        var path = b.NewPath(), size = b.NewSize();
        path.GetPathsection().ReplaceRules([rules.CreateEdgeRule([along])]);
        b.GetPathlist().Append(path);
        size.SetTubediameter(2);
        b.GetSizelist().Append(size);
        return b;
    },
    fill: function (old) {
        var b = manager.CreateFillBuilder(old);
        b.SetExtrudeheight(old ? 1 : 2);
        if (old) return b;
        pick(b.GetPlacementface(), tops().plate);
        b.SetCorner1(point(10, 10, 10));
        b.SetCorner2(point(70, 40, 10));
        return b;
    },
    surface: function (old) {
        var b = manager.CreateSurfaceWeldBuilder(old);
        b.GetThickness().SetValue(old ? 3 : 2);
        if (old) return b;
        b.SetDestination(W.SurfaceWeldBuilder.DestinationTypes.NewComponent);
        b.GetBoundary().ReplaceRules([
            rules.CreateCurveRule([QVOpen.CurveCollection(part).CreateLine(at(10, 20, 30), at(110, 20, 30))])]);
        pick(b.GetPanel(), tops().plate);
        b.GetWidth().SetValue(10);
        return b;
    },
    declared: function (old) { // the strake passes for a weld
        var b = manager.CreateUserDefinedWeldBuilder(old), solid = old ? old.GetBodies()[0] : body("strake");
        b.GetSelectedge().Add(nearest(solid.GetEdges(), old ? at(0, 150, 10) : at(150, 100, 10)));
        if (old) return b;
        b.GetSelectbody().Add(solid);
        b.SetClass9kw(W.UserDefinedWeldBuilder.WeldTypes.Groove);
        pick(b.GetSelectconnectparts(), tops().plate);
        return b;
    },
    pin: function (old) {
        var b = manager.CreateDatumPinBuilder(old);
        if (old) return derived(b);
        b.SetCustomtypename("pin");
        b.GetBoundarycurve().ReplaceRules([rules.CreateEdgeRule(tops().cover.GetHoleEdges())]);
        b.InitializeAxis();
        return b;
    },
    pad: function (old) {
        var b = manager.CreateDatumSurfaceBuilder(old);
        if (old) return derived(b);
        b.SetCustomtypename("Surface");
        pick(b.GetRestingface(), tops().plate);
        b.InitializeAxis(at(20, 30, 20));
        return b;
    }
};
["ResistanceSpot", "ArcSpot", "Clinch", "Dollop", "WeldNut", "WeldStud", "Custom1"].forEach(function (type) {
    kinds[type] = function (old) { return mark(type, old); };
});
function make(kind) {
    finish(kinds[kind](null));
    QVOpen.PartCollection.SetWork(part);
    return all()[all().length - 1];
}
