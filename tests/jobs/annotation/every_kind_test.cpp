// A part with a weld of each kind: their labels and symbols, and what the published interfaces say of them.
#include "host/weld/iweldannutils.h"
#include "host/weld/iweldautomotiveutils.h"
#include "host/weld/weldsym.h"
#include "tests/jobs/every_kind.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/search.h"
#include "weld/base/feature/sources.h"
#include "weld/kinds/edgeprep/values_builder.h"
#include "weld/kinds/fillet/create.h"
#include "weld/kinds/fillet/feature.h"
#include "weld/kinds/fillet/record.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/record.h"
#include "weld/kinds/mark/point_mark.h"
#include "weld/kinds/mark/queries.h"
#include "weld/kinds/plugslot/feature.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/queries.h"
#include "weld/kinds/point/spot_info.h"
#include "weld/kinds/surface/feature.h"
#include <map>

using namespace KYR;

// Checks a part that carries many kinds of weld from several sides: the printed table, deletion,
// labels and symbols, and the answers of the programming interfaces. Each test welds the part
// afresh, so what one changes does not reach another. The tests of annotations work inside the
// script and compare its printed lines, while the last one loads the saved part and calls the
// interfaces directly. For that its script first writes each weld's kind into an attribute, by
// which a helper class finds the features again.
TEST_F(EveryKind, HasItsLineInTheTableOfWelds) {
    welded("");
    const Outcome o = seam("run " + in_tree("app/scripts/information.js") + " out.prt table");
    EXPECT_EQ(o.status, 0) << o.err;
    // Gives the line that starts with this identifier, without its line break. The blank after the
    // identifier keeps SPW1 from matching SPW10. When nothing is found, npos + 1 wraps round to 0,
    // which selects "none".
    const auto line = [&](const std::string& id) {
        const std::size_t at = o.out.find("\n" + id + ' ') + 1;
        return at ? o.out.substr(at, o.out.find('\n', at) - at) : "none";
    };
    // The volume follows from the leg of 5: a triangle of 5 x 5 / 2 = 12.5 mm2 along 100 mm makes
    // 1250 mm3.
    EXPECT_EQ(line("SPW2"), "SPW2    Fillet T-Joint   100 mm  1250 mm3     O2, O3");
    EXPECT_EQ(line("SPW3"),
              "SPW3    Fillet T-Joint   100 mm  1250 mm3     yard, ?"); // a copy that stands beside the web
    // For these only the presence of a line is checked, not its figures.
    for (const char* id : {"yard_0", "yard_1", "DAT1", "SPW4", "SPW10", "SPW17"}) EXPECT_NE(line(id), "none");
}

// Also those that a compound weld holds together.
TEST_F(EveryKind, IsDeletedByItsIdentifierAndGivesThePlatesBack) {
    // The empty script leaves just the welds, in out.prt, which the next step reads.
    welded("");
    const Outcome o =
        seam("run " + in_tree("app/scripts/delete.js") + " out.prt SPW1-SPW17 DAT1 yard_0 yard_1 -o bare.prt");
    EXPECT_EQ(o.status, 0) << o.err;
    const std::string left = listing("bare.prt");
    // The line break in front ties each word to the start of a line, so the same word further
    // along a line does not count.
    for (const char* kind : {"\nweld", "\nset", "\ndatum"}) EXPECT_EQ(left.find(kind), left.npos) << left;
    // The full volume shows that the plate has its material back, also where a weld had been cut
    // into it.
    EXPECT_HOLDS(left, "body O2  solid  600000 mm3"); // 300 x 200 x 10
}

// For each kind the script makes a label and a symbol, then prints what their leaders point at. An
// object is named by the first telling method it has, such as GetVolume for a body. Joint and
// surface welds are picked by their curves, the others by the weld itself. The name of the view is
// asked for only where the pattern matches; pin, fill and jointmark must stay out of it, since
// they have no symbol and so no leader to ask.
TEST_F(EveryKind, GetsItsLabelAndItsSymbol) {
    // After the table, the script draws symbols for the compound weld and its other member. Both
    // must name the fillet as their weld, and the number of annotations must stay the same, so the
    // new symbol replaces the old one. Removing the declared weld must then lower that number by
    // 2, for its label and its symbol.
    EXPECT_EQ(welded(R"(
        function what(o) { return o.GetVolume ? "body" : o.GetArea ? "face" : o.GetCoordinates ? "point" : o.GetBody ? "edge" : "curve"; }
        var sheet = QVOpen.Drawings.DrawingSheetCollection(part).CreateDrawing("A", 2, 1);
        var views = [["Y", X, Z, at(0, -1, 0)], ["X", Y, Z, X], ["Z", X, Y, Z]].map(function (v) {
            return sheet.CreateView(v[0], {Xx: v[1].X, Xy: v[1].Y, Xz: v[1].Z, Yx: v[2].X, Yy: v[2].Y, Yz: v[2].Z,
                                           Zx: v[3].X, Zy: v[3].Y, Zz: v[3].Z}, 1, O);
        });
        function draw(objects) {
            var b = builders().CreateAutoWeldSymbolsBuilder();
            b.GetDraftingviews().Set(views);
            b.GetWelds().Set(objects);
            return finish(b);
        }
        ["fillet", "groove", "plug", "bead", "fill", "transform", "declared", "pin", "joint", "surface", "spot", "mark",
         "jointmark"].forEach(function (kind) {
            var picked = kind == "joint" || kind == "surface" ? made[kind].GetCurves() : [made[kind]];
            var b = builders().CreateWeldLabelBuilder(null);
            b.GetObjects().Set(picked);
            b.GetText().SetEditorText(["[ID]"]);
            var labels = finishAll(b), label = labels[0], symbol = draw(picked), end = symbol && symbol.GetLeaders()[0];
            same(kind + " shows", label.GetDisplayedText(), made[kind].GetUserAttribute("ID"));
            print(kind, labels.length, what(label.GetLeaders()[0].Object), what(label.GetAssociatedObjects()[0]),
                  label.GetName() + " in " + label.GetGroup().GetName() + ";",
                  symbol ? what(end.Object) + " " + symbol.GetContent().ArrowSide : "none",
                  /fillet|groove|plug|joint$|spot|^mark/.test(kind) ? end.View.GetName() : "-");
        });
        var annotations = QVOpen.Annotations.AnnotationManager(part), count = annotations.GetContents().length;
        [made.other, made.compound].forEach(function (weld) { same("compound", draw([weld]).GetWeld() === made.fillet, true); });
        same("replaced", annotations.GetContents().length, count);
        var b = builders().CreateWeldLabelBuilder(null);
        b.GetObjects().Set([made.compound]);
        var label = finishAll(b)[0];
        same("compound's label", [label.GetName(), label.GetLeaders()[0].Object.GetBody() === made.fillet.GetBodies()[0]], "Weld Label,true");
        remove(label);
        remove(made.declared);
        same("gone with the declared weld", annotations.GetContents().length, count - 2);
    )"),
              "fillet 1 face body Weld Label in Weld Labels; edge 13 X\n"
              "groove 1 face body Weld Label in Weld Labels; edge 4 Y\n"
              "plug 1 face body Weld Label in Weld Labels; face 15 Z\n"
              "bead 1 face body Weld Label in Weld Labels; face 0 -\n"
              "fill 1 face body Weld Label in Weld Labels; none -\n"
              "transform 1 face body Weld Label in Weld Labels; face 13 -\n"
              "declared 1 face body Weld Label in Weld Labels; face 0 -\n"
              "pin 1 face body Datum Label in Datum Labels; none -\n"
              "joint 1 curve curve Weld Label in Weld Labels; curve 0 X\n"
              "surface 1 curve curve Weld Label in Weld Labels; curve 30 -\n"
              "spot 1 point point Weld Label in Weld Labels; point 18 Z\n"
              "mark 1 point point Weld Label in Weld Labels; point 18 Z\n"
              "jointmark 1 point curve Weld Label in Weld Labels; none -\n");
}

// The symbol in the model and the one in the drawing come from different builders, and their
// contents must be equal field by field, so both are compared as JSON text.
TEST_F(EveryKind, HasOneSymbolForTheModelAndTheDrawing) {
    // The editor returns the weld and not its symbol, so the new annotation is found as the one
    // missing from the list taken before. That has to happen before the drawing builder runs,
    // which adds an annotation too. The 5 printed for the fillet is its leg; the other kinds have
    // 0 there.
    EXPECT_EQ(welded(editors() + R"(
        var sheet = QVOpen.Drawings.DrawingSheetCollection(part).CreateDrawing("A", 2, 1);
        var view = sheet.CreateView("Z", {Xx: 1, Xy: 0, Xz: 0, Yx: 0, Yy: 1, Yz: 0, Zx: 0, Zy: 0, Zz: 1}, 1, O);
        var annotations = QVOpen.Annotations.AnnotationManager(part);
        ["fillet", "groove", "plug", "declared"].forEach(function (kind) {
            var before = annotations.GetContents(), b = editor(kind);
            b.SetAssignweldpmi(true);
            finish(b);
            var inModel = annotations.GetContents().filter(function (a) { return before.indexOf(a) < 0; })[0];
            b = builders().CreateAutoWeldSymbolsBuilder();
            b.GetDraftingviews().Set([view]);
            b.GetWelds().Set([made[kind]]);
            var drawn = finish(b);
            same(kind, JSON.stringify(inModel.GetContent()), JSON.stringify(drawn.GetContent()));
            print(kind, inModel.GetContent().ArrowSide, inModel.GetContent().LegLength1);
        });
    )"),
              "fillet 13 5\ngroove 4 0\nplug 15 0\ndeclared 0 0\n");
}

namespace {
// The welds of a part as the published interfaces see them.
class Published {
  public:
    using F = FEATURE_RECORD*;
    // Finds the welds by the attribute "Test", which the script must have written as text: another
    // type of value would make std::get throw. Features without it are passed over, and if two had
    // the same kind, the first would stay.
    explicit Published(tag_t part) : m_part(part) {
        for (const F f : FREC_ask_all_frecs_of_part(part))
            if (const auto a = Attr::GetUserAttribute(f->ask_tag(), "Test"))
                made.emplace(std::get<std::string>(a->value), f);
        ann.RegisterAttributeCallbacks();
    }
    // Sorted by name, which fixes the order of the kinds in the expected texts of the table.
    // Looking up an absent kind with [] would add a null feature, so the test checks the size
    // first.
    std::map<std::string, F> made; // by the kind

    void TellKindsApart();
    void ShowIn(tag_t component) { m_component = component; } // which stands for the part; 0: none
    void KnowPlates();
    void GiveRecords();
    void GivePlaces();
    void GiveForms();
    void FollowABevelThatIsEntered();
    void NameConnectedParts();

  private:
    // Turns a tag of the part into that of its occurrence when a component is set. Tag 0 stays 0
    // and is not looked up.
    tag_t shown(tag_t t) const { return m_component && t ? OCC_find_occurrence(m_component, t) : t; }
    tag_t tag(F f) const { return shown(OM_ask_object_tag(f)); }
    // The null check is needed here because the feature is dereferenced; the table also asks its
    // questions of null.
    tag_t body(F f) const { return f ? shown(FREC_ask_body_eid(*f)) : 0; }
    // Takes the first object of the weld, or 0 if it has none.
    tag_t curve(F f) const { // or its body
        const tag_list objects = Weld::AskWeldObjectsOfFeature(f);
        return objects.empty() ? 0 : shown(objects[0]);
    }

    // Both references are bound when the object is made, so the test must make sure beforehand
    // that the two interfaces exist.
    Ann::IWeldAnnUtils& ann = *Ann::WeldAnnUtils();
    Automotive::IWeldAutomotiveUtils& car = *Automotive::WeldAutomotiveUtils();
    tag_t m_part, m_component = 0;
};

// Puts each question to each weld and collects the kinds that say yes. The expected text lists
// them in alphabetical order with blanks between, and an empty text means that no weld here may
// say yes. It can run again after ShowIn, and then the tags passed are those of the occurrences.
void Published::TellKindsApart() {
    // The function type turns pointers, tags and counts into yes or no, so a row can return
    // directly what the interface gives.
    const std::pair<const char*, std::function<bool(F)>> questions[] = {
        {"spot", [&](F f) { return ann.IsWeldPointFeature(f); }},
        {"compound", [&](F f) { return ann.IsCompoundWeldFeature(tag(f)); }},
        {"fillet other", [&](F f) { return ann.FindOwningCompoundWeldAndSideInfo(tag(f)).owner == made["compound"]; }},
        {"fillet other", [&](F f) { return ann.IsCompoundWeldMember(f, made["compound"]); }},
        {"jointmark mark", [&](F f) { return ann.AskJointmarkFeature(f); }},
        {"joint", [&](F f) { return ann.IsWeldJointSplit(f); }},
        {"groove", [&](F f) { return ann.AskGrooveWeldBody(tag(f)); }},
        {"declared", [&](F f) { return ann.AskUserDefinedWeldOfBody(body(f)); }},
        {"groove", [&](F f) { return ann.IsGrooveWeldFeature(f); }},
        {"fillet other", [&](F f) { return ann.IsFilletWeldFeature(f); }},
        {"bead", [&](F f) { return ann.IsWeldBead(f); }},
        {"fill", [&](F f) { return ann.IsWeldFill(f); }},
        {"joint",
         [&](F f) {
             // A new record for each question keeps an earlier answer from showing through; only
             // the joint may get a feature into it.
             Ann::EdgePrepData d;
             ann.AskCurveEdgePrepData(curve(f), 0, d);
             return d.feature;
         }},
        {"",
         [&](F f) {
             // Several questions share this row because none of the welds may answer yes to any of
             // them.
             return ann.IsMasterJointLimited(f) || ann.HasBackingFace(curve(f)) || ann.IsEdgePrepObject(curve(f));
         }},
        {"", [&](F f) { return ann.AskSplitSpacing(curve(f)).joints || ann.IsExtractDumb(f); }},
        {"surface", [&](F f) { return ann.IsSurfaceWeld(f); }},
        {"mark", [&](F f) { return ann.IsPointMarkPoint(f); }},
        {"pin", [&](F f) { return ann.AskDatumDefiningCollector(f); }},
        {"pin", [&](F f) { return !ann.AskDatumCustomTypeName(f).empty(); }},
        {"transform",
         [&](F f) {
             // Both the answer and the type have to fit: the transformed weld reports the kind of
             // its source, a fillet.
             int type = 0;
             return ann.AskTransformWeldType(f, type) && type == Weld::Kind::fillet;
         }},
        {"jointmark", [&](F f) { return ann.AskJointmarkMasterFeature(tag(f)); }},
        {"mark",
         [&](F f) {
             Weld::PointType type{};
             return ann.AskPointMarkWeldType(tag(f), type);
         }},
        {"plug", [&](F f) { return ann.IsWeldPlugSlot(f); }},
        {"plug",
         [&](F f) {
             // What the read returns is not used; the radius in the new record decides, so a
             // feature that is no plug must not end up with 6 there.
             PLUGSLOT_appl_data_s d;
             ann.ReadPlugSlotParms(f, d);
             return std::abs(d.radius - 6) < 1e-6;
         }},
        {"declared", [&](F f) { return ann.IsUserDefinedWeld(f); }},
        {"mark", [&](F f) { return ann.IsPointMark(ann.AskJointmarkFeature(f)); }},
        {"mark", [&](const FEATURE_RECORD* f) { return ann.IsPointMarkPoint(f) && !ann.IsPointMark(f); }},
        {"fillet other",
         [&](F f) {
             // The braces make a range of one feature. The compound weld itself is left out, so
             // that the row is about its members.
             return f != made["compound"] && !ann.GetCompoundWeldOwners({&f, 1}).empty();
         }},
        {"spot",
         [&](F f) {
             // Only the spot weld gets as far as its set; the others leave 0 and say no. The check
             // of f guards the dereference. Three different calls must then each find 2 faces.
             const tag_t set = f == made["spot"] && f ? tag(Weld::SetOf(*f)) : 0;
             return set && ann.AskSpotWeldInfo(set).sheets.faces.size() == 2 &&
                    ann.AskSeamWeldInfo(set).sheets.faces.size() == 2 &&
                    ann.GetNewSpotWeldFaces(tag(f)).faces.size() == 2;
         }},
        {"spot", [&](F f) { return !ann.GetAllWeldPointParms(f ? Weld::SetOf(*f) : f).points.empty(); }},
        {"jointmark", [&](F f) { return !ann.AskJointmarkWeldInfo(tag(f)).points.empty() && f != made["mark"]; }},
        {"fillet other", [&](F f) { return ann.AskFeatureSetType(tag(f)) == Weld::Kind::fillet; }},
        {"groove",
         [&](F f) { return std::ranges::count(ann.LocateWelds(m_part, Weld::Kind::groove), f ? Weld::SetOf(*f) : f); }},
        {"", [&](F f) { return ann.IsExtractPilo(f) || !ann.AskDatumTransforms(f).empty(); }},
        {"", [&](F f) { return car.IsWeldFeatureSet(f) || ann.ConvertToFilletWeldParms(f, true); }},
        {"",
         [&](F f) {
             // Also a radius above 0 counts as yes, so a read that fails must not leave one
             // behind.
             PLUGSLOT_appl_data_s d;
             return ann.ReadPlugSlotParmsOfTransform(f, d) || d.radius > 0;
         }},
        {"pin",
         [&](F f) {
             // The text put in beforehand shows whether the call changed the list. The pin may
             // prove itself by either list, while other kinds must leave both as they were.
             std::vector<std::string> texts{"untouched"};
             tag_list shown;
             ann.AskDatumCustomCharacteristics(f, texts);
             ann.AskDatumDisplayEntities(f, shown);
             return texts != std::vector<std::string>{"untouched"} || !shown.empty();
         }},
        {"jointmark mark", [&](F f) { return car.IsJointmarkElement(f); }},
        {"surface",
         [&](F f) {
             // The list starts with one entry, so for other kinds the call has to empty it; if it
             // merely returned, the row would name them too.
             tag_list l{1};
             car.GetSurfaceWeldOutputCurves(parms_of<Weld::SurfaceWeld>(f), l);
             return !l.empty();
         }},
        {"mark",
         [&](F f) {
             // Works as in the row before: the entry put in must be gone for anything but the
             // mark.
             tag_list l{1};
             car.AskPointMarkDisplayObjects(parms_of<Weld::PointMarkPoint>(f), l);
             return !l.empty();
         }},
    };
    for (const auto& question : questions) {
        std::string yes;
        // The map's order makes the collected text comparable, for example "fillet other" and
        // never "other fillet".
        for (const auto& [kind, f] : made)
            if (question.second(f)) yes += (yes.empty() ? "" : " ") + kind;
        // The row is the distance from the start of the array, which holds because the loop takes
        // its elements by reference.
        EXPECT_EQ(yes, question.first) << "row " << &question - questions;
        // Each question must also take a null feature and answer no.
        EXPECT_FALSE(question.second(nullptr)) << "row " << &question - questions;
    }
}

void Published::KnowPlates() {
    // An entity counts as a plate here when no weld's parameters are found for it.
    for (const tag_t t : ES_cycle_entities_by_subtype(m_part, 70, 0))
        if (!parms_of<Weld::WeldParms>(Weld::WeldOf(t))) {
            EXPECT_EQ(WELD_is_object_weld_or_datum(true, t), 0u) << "a plate, also when a groove was cut into it";
        }
}

void Published::GiveRecords() {
    FILLWELD_appl_data_s fillet;
    // The feature goes in as the transformed weld and comes out as the fillet that it was made
    // from, so the record then describes the source.
    fillet.frec = made["transform"];
    EXPECT_EQ(ann.ReadFilletWeldParmsOfTransform(fillet), 0);
    EXPECT_EQ(fillet.frec, made["fillet"]);
    EXPECT_EQ(fillet.face_set1.leg.value, 5);
    EXPECT_EQ(ann.GetFeatureFromBody(body(made["groove"])), made["groove"]);

    EXPECT_TRUE(ann.IsWeldFeature(made["bead"]) && ann.IsWeldObject(body(made["bead"])) && !ann.IsWeldObject(0));
    // Uses the record just read, whose feature is by now the fillet itself.
    EXPECT_EQ(ann.CreateFilletWeld(fillet).code, 0);
    GWELD_appl_data_s groove;
    groove.frec = made["groove"];
    GWELD_preview_data_s preview;
    EXPECT_EQ(ann.ReadGrooveWeldParms(groove) + ann.ReadGrooveWeldParmsOfTransform(groove), 0);
    EXPECT_EQ(ann.AskGroovePreviewInfo(groove, preview), 0);
    // The groove runs along the edge where the two plates meet, from y 0 to 200.
    EXPECT_NEAR(preview.path_length, 200, 1e-6);
    // Unlike the questions in the table, this call gives something for null as well.
    EXPECT_TRUE(ann.AskGrooveParms(made["groove"]) && ann.AskGrooveParms(nullptr));
    WELDPT_appl_data_s spot;
    // The feature must be in the record before it is read, and the record is given back only after
    // its type has been compared.
    spot.frec = made["spot"];
    EXPECT_EQ(ann.ReadWeldPointParms(spot), 0);
    EXPECT_EQ(spot.weld_type, Weld::Kind::resistance_spot);
    ann.FreeWeldPointApplData(spot);
    ann.ConvertUdoCompoundWelds(m_part);
}

void Published::GivePlaces() {
    EXPECT_TRUE(car.IsWeldFeatureSet(Weld::SetOf(*made["fillet"])));
    EXPECT_EQ(car.GetFaceOccurrencesCollector(Weld::ReadFillet(*made["fillet"]).face_set1.collector, m_part).size(),
              1u);
    // The dereference relies on the jointmark being among the welds, as the test has checked by
    // their number.
    const auto& element = *parms_of<Weld::JointmarkElementParms>(made["jointmark"]);
    tag_t piece = 0;
    EXPECT_TRUE(OM::find_as<CURVE>(car.GetJointmarkElementSymbol(element, piece)));
    // The point lies on the lid's upper face at z 14, 10 in from the lid's edges at x 200 and y
    // 100.
    EXPECT_LT(distance(ES_ask_coordinates_of_point(car.GetJointmarkElementPoint(element, piece)), {190, 110, 14}),
              1e-6);
    Point3 centre;
    Matrix3 axes;
    EXPECT_TRUE(car.AskBoundingBox(body(made["fill"]), centre, axes));
    // The centre is at z 11, just above the plate's top at 10. The tolerance is wider here than
    // for the point above.
    EXPECT_LT(distance(centre, {25, 180, 11}), 1e-3);
    std::set<BV_ENTITY_t> pinches;
    // The fill's body has to come out without such vertices, so the answer is no.
    EXPECT_FALSE(car.AskNonManifoldVertices(PX_ask_ptag_of_ky_eid(body(made["fill"])), pinches));
    EXPECT_EQ(car.InitializePreferences() + car.PopulatePreferenceObject(true), 0);
    // The layer asked for must be the one that the weld's body is really on, and likewise for the
    // pin below.
    EXPECT_EQ(car.AskWeldObjectLayer(), ES_ask_entity_layer(body(made["fillet"])));
    EXPECT_EQ(car.AskDatumObjectLayer(), ES_ask_entity_layer(body(made["pin"])));
    // This call and the next two have nothing compared afterwards; they only have to return, here
    // even with null for both arguments.
    car.CopyCharacteristicsInheritance(nullptr, nullptr);
    car.AssignJointConnectedPartAttributes("Strake", tag(made["joint"]));
    car.UpdatePointMarkDisplayInAssembly(false);
}

void Published::GiveForms() {
    const tag_t plug = tag(made["plug"]), joint = curve(made["joint"]);
    // Asked before the attribute is set, since the same plug gives another form once "Weld_Type"
    // says "Bead".
    EXPECT_EQ(ann.GetWeldObjectFormType(plug), Ann::plug_slot_form);
    Attr::SetUserAttribute(plug, "Weld_Type", "Bead");
    EXPECT_EQ(ann.GetWeldObjectFormType(plug), 109);
    // The blanks and the small letter are deliberate: the shape must be recognised in spite of
    // them.
    Attr::SetUserAttribute(joint, "DEMO_BEVEL_SHAPE", " u ");
    EXPECT_EQ(ann.AskBevelShape(joint), Ann::BevelShape::u);
}

void Published::FollowABevelThatIsEntered() {
    // The symbol of the command that edits a joint shows what is being entered.
    const tag_t joint = curve(made["joint"]);
    auto& values = *WeldJA::EdgePrepValuesBuilderFactory::Create(nullptr);
    values.GetJoint()->Add(joint);
    // A failure here leaves only this method, because the rest needs the values that were read.
    ASSERT_EQ(values.ReadEdgePrepValues(joint), 0);
    // The entries go in first, then the curves are made anew, and only then is the symbol created
    // from them. The throat of 4 has to appear as its first fillet size.
    values.GetJointExitBuilder()->SetFilletLengths({.throat = 4});
    values.GetJointExitBuilder()->SetSide(Weld::Joints::Side::First);
    values.GetJointExitBuilder()->SetEdgePrepValues(Weld::Joints::Position::Upper, 3, 45);
    values.RecreateCurves();
    const auto* symbol = OM::find_as<Annot::Weld>(Weld::Utils::CreatePmiSymbol(values));
    ASSERT_TRUE(symbol);
    EXPECT_EQ(symbol->AskContent().filletSizes[0], 4);
    EXPECT_EQ(symbol->AskContent().arrowSide, Annot::Symbol::BevelButt);
    // Goes the other way: from the finished symbol back to the depth of 3 that was entered.
    EXPECT_EQ(ann.AskSymbolEdgePrepData(symbol->ask_tag(), 0).upper.depth, 3);
    // Comes last, since the symbol is created from these values.
    values.Destroy();
}

void Published::NameConnectedParts() {
    // A new point has no attributes of this test yet, so "Plate 3" can only come from the call
    // below.
    const tag_t target = ES_create_point({});
    std::vector<std::string> in_order, distinct;
    // With 12000 the titles come one for each connected plate, and both plates are called "yard";
    // with 11999 a repeated title appears once.
    car.AskConnectedPartTitles(12000, tag(made["fillet"]), in_order);
    car.AskConnectedPartTitles(11999, tag(made["fillet"]), distinct);
    EXPECT_EQ(in_order, (std::vector<std::string>{"yard", "yard"}));
    EXPECT_EQ(distinct, std::vector<std::string>{"yard"});
    // The title and the number 3 are joined with a blank to form the attribute's name.
    car.AssignConnectedPartTitleAttributes(1, "Plate", tag(made["fillet"]), 3, target);
    EXPECT_TRUE(Attr::HasUserAttribute(target, "Plate 3"));
    tag_list datums;
    car.GetWeldsInPart(m_part, {8}, {.features = true, .solids = true}, datums);
    // Only the first two entries are compared: with both options on, the feature comes first and
    // its body follows.
    EXPECT_EQ(tag_list(datums.begin(), datums.begin() + 2), (tag_list{tag(made["pin"]), body(made["pin"])}));
}
} // namespace

// Loads the part that the script saved and goes through the interfaces in a fixed order, since
// later steps change attributes that earlier ones may depend on.
TEST_F(EveryKind, IsToldApartByThePublishedInterfaces) {
    // Writes the kinds that the helper class looks for. The script prints nothing, so any output
    // is a failure, and the test stops there.
    ASSERT_EQ(welded(R"(for (var kind in made) made[kind].SetUserAttribute("Test", kind);)"), "");
    System::InitializeLibraries();
    const tag_t part = PART_load(dir / "out.prt");
    CONTEXT_set_root_part_quiet(part);
    // Has to come before the helper object, which dereferences both.
    ASSERT_TRUE(Ann::WeldAnnUtils() && Automotive::WeldAutomotiveUtils());
    Published welds(part);
    // One for each kind, including the compound weld and its other member; with fewer, the lookups
    // by name would give null features.
    ASSERT_EQ(welds.made.size(), 15u) << testing::PrintToString(welds.made);
    welds.TellKindsApart();
    {
        // Marks failures of the second round, as the same rows are asked twice.
        SCOPED_TRACE("as an assembly shows them");
        const tag_t assembly = PART_create(dir / "assembly.prt", 0);
        OCC_add_component(assembly, dir / "out.prt", {}, "WELDED");
        welds.ShowIn(OCC_ask_part_occs_in_part(assembly, part).at(0));
        welds.TellKindsApart();
        // The remaining steps work on the part itself, so the tags must no longer be turned into
        // occurrences.
        welds.ShowIn(0);
    }
    welds.KnowPlates();
    welds.GiveRecords();
    welds.GivePlaces();
    welds.GiveForms();
    welds.FollowABevelThatIsEntered();
    welds.NameConnectedParts();
    PART_close(part);
}
