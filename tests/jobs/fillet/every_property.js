// Gives every property of the fillet builder another value than its default, and names those that an edit does not find.
var E = QVOpen.Weld.FilletBuilder, manager = QVOpen.Weld.WeldManager(QVOpen.find(""));
var b = manager.CreateFilletBuilder(null);
var values = {
    Extendedges: E.EnumExtendEdges.Automatic, Constructionmethod: E.EnumConstructionMethod.RollAround,
    Directionvector1: true, Directionvector2: true, Extensionmethod: E.EnumExtensionMethod.ByValue,
    Contourtype: E.EnumContour.Convex, Throatthicktoggle: true, Startvector: true, Endvector: true,
    Directtoggle: true, Togglecreateskipwelds: true, Togglerecreatedeletedwelds: true,
    Enummethod: E.EnumSkipWeldMethod.SpacingLength, Fillettype: E.EnumWeldingType.Corner, Fieldweld: true,
    Associative: false, Allowbroken: true, Fillfaceholes: E.EnumFillFaceHolesType.Both, Addcosmeticend: true,
    Disttolerance: 0.02, Assignweldpmi: true, Facefillgapdistance: 0.5, Pmi: null };
var sizes = { Extensiondistance: 1, Firstleg: 3, Secondleg: 4, Contourheight: 0.5, Numberofwelds: 7, Segmentlength: 20, Spacing: 10 };
b.GetFaceset1().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find("O2/F.6")])]);
b.GetFaceset2().ReplaceRules([QVOpen.ScRuleFactory.CreateFaceRule([QVOpen.find("O3/F.4")])]);
for (var n in values) b["Set" + n](values[n]);
for (n in sizes) b["Get" + n]().SetValue(sizes[n]);
b.GetStartdist().GetExpression().SetValue(5);
b.GetEnddist().GetExpression().SetValue(15);
b.SetSeedpoint1({X: 30, Y: 50, Z: 12});
b.SetSeedpoint2({X: 30, Y: 50, Z: 12});
["Uparameter1", "Vparameter1", "Uparameter2", "Vparameter2"].forEach(function (n) { b["Set" + n](99); });
if (b.GetUparameter1() === 99 || !b.Validate()) throw "the parameters follow from the points";
[1, 2].forEach(function (i) { try { b["SetSeedface" + i](null); } catch (e) { print(e.code); } });
b.GetEdgeset1().ReplaceRules([]); b.GetEdgeset2().ReplaceRules([]); b.GetWeldingcharacteristics();
var set = b.Commit();
print(b.GetPmi() !== null, b.GetCommittedObjects().length);
b.Destroy();

b = manager.CreateFilletBuilder(set);
print(Object.keys(values).filter(function (n) { return b["Get" + n]() !== values[n]; }).join(" "));
print(Object.keys(sizes).filter(function (n) { return b["Get" + n]().GetValue() !== sizes[n]; }).join(" "));
print(b.GetEnddist().GetExpression().GetValue(), b.GetSeedpoint2().Y, b.GetSeedface2().GetJournalidentifier());
b.Destroy();
