// Welds found by their kind, and what is written on them reaching what the user sees.
#include "host/jam/class.h"
#include "host/jam/identifier.h"
#include "host/jam/script.h"
#include "host/part/refset.h"
#include "host/system/library.h"
#include "toy_weld.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/feature/search.h"

using namespace test;

// Checks how welds are found by kind, when a set counts as frozen, and how attributes, names and
// display settings of a weld can be reached. Most of it works on small toy welds made by bar,
// which are fillets, and on the plate as an object that is no weld. Attributes go one way, from
// the weld feature to its body. The last test asks a weld through a script and compares what it
// prints.
TEST_F(Welds, ASetStandsForItsMembersWhereWeldsAreSearchedByKind) {
    FEATURE_RECORD &a = bar(), &b = bar(), &single = bar();
    FEATURE_RECORD& set = WELDPT_create_fset(std::vector{&a, &b}, Kind::fillet);
    FEATURE_RECORD& nuts = WELDPT_create_fset({}, Kind::weld_nut);
    // The two members are not listed, as their set stands for them. Loose welds come before sets.
    EXPECT_EQ(WELD_locate_welds2(part, Kind::fillet), (std::vector{&single, &set}));
    EXPECT_EQ(WELD_locate_welds2(part, Kind::weld_nut), std::vector{&nuts});
    // Kind::count is no kind of its own and asks for all of them.
    EXPECT_EQ(WELD_locate_welds2(part, Kind::count), (std::vector{&single, &set, &nuts}));
    EXPECT_TRUE(WELD_locate_welds2(part, Kind::groove).empty());
    // Members of a set of another kind are found on their own.
    WELDPT_create_fset(std::vector{&single}, Kind::groove);
    EXPECT_EQ(WELD_locate_welds2(part, Kind::fillet), (std::vector{&single, &set}));
}

TEST_F(Welds, ASetIsFrozenWhenOnlyLooseGeometryIsLeft) {
    // Each copy is a body taken from the plate, with no weld parameters behind it.
    const auto copy = [&]() -> FEATURE_RECORD& {
        auto* parms = OM::create<EXTRBDY_feature_parms>(part);
        parms->SetSources({&lower, 1});
        return FREC_create(*parms);
    };
    FEATURE_RECORD& frozen = WELDPT_create_fset(std::vector{&copy(), &copy()}, Kind::fillet);
    EXPECT_TRUE(WELD__is_non_assoc_frozen_seam(frozen) && !WELD__is_non_assoc_frozen_spot(frozen));
    // One living weld among the members is enough to keep the set from being frozen, and an empty
    // set is not frozen either.
    EXPECT_FALSE(WELD__is_non_assoc_frozen_seam(WELDPT_create_fset(std::vector{&copy(), &bar()}, Kind::fillet)));
    EXPECT_FALSE(WELD__is_non_assoc_frozen_seam(WELDPT_create_fset({}, Kind::fillet)));
}

TEST_F(Welds, WhatIsWrittenOnAWeldReachesItsBody) {
    System::InitializeLibraries();
    FEATURE_RECORD& f = bar();
    const tag_t weld = f.ask_tag(), body = FREC_ask_body_eid(f);
    // A missing attribute reads as empty text, so this cannot tell it from one that is there but
    // empty.
    const auto text = [](tag_t t, const char* title) {
        const auto a = Attr::GetUserAttribute(t, title, Attr::Type::string);
        return a ? std::get<std::string>(a->value) : "";
    };

    Attr::SetUserAttribute(weld, "ID", "w12");
    EXPECT_EQ(text(body, "ID"), "w12");
    // The identifier becomes the name of the weld at once, but a body takes it only if it already
    // had a name.
    EXPECT_EQ(OM::UserObjectName::Get(weld), "w12");
    EXPECT_FALSE(ES_is_entity_named(body)); // it had no name
    OM::UserObjectName::Set(body, "OLD");
    Attr::SetUserAttribute(weld, "ID", "w13");
    // The body's name is put in capitals, while the weld and the attribute keep the lower case.
    EXPECT_EQ(OM::UserObjectName::Get(body), "W13");
    // An empty identifier takes the body's name away.
    Attr::SetUserAttribute(weld, "ID", "");
    EXPECT_FALSE(ES_is_entity_named(body));

    Attr::SetUserAttribute(weld, "Reach", 2.0, UNIT_get_default_unit_type(part));
    Attr::SetUserAttribute(weld, "Share", 0.5);
    EXPECT_EQ(Attr::GetUserAttribute(body, "Reach")->value, Attr::GetUserAttribute(weld, "Reach")->value);
    // The copy with a unit is locked on the body, the plain number is not.
    EXPECT_TRUE(Attr::GetUserAttribute(body, "Reach")->desc.locked);
    EXPECT_FALSE(Attr::GetUserAttribute(body, "Share")->desc.locked);
    EXPECT_TRUE(Attr::RemoveUserAttribute(weld, "Share"));
    EXPECT_FALSE(Attr::HasUserAttribute(body, "Share"));

    // What the user writes on the body is the body's own; and other features keep theirs to themselves.
    Attr::SetUserAttribute(body, "Colour", "red");
    EXPECT_FALSE(Attr::HasUserAttribute(weld, "Colour"));
    // The plate's feature is no weld, so nothing is passed on to the plate.
    Attr::SetUserAttribute(WeldOf(lower)->ask_tag(), "Plate", "1");
    EXPECT_FALSE(Attr::HasUserAttribute(lower, "Plate"));
}

TEST_F(Welds, TitlesOfTheJoinedPartsAreListedOnce) {
    Attr::SetUserAttribute(part, "NUMBER", "P1");
    // This title differs from the one before only in case, so the two count as one and the first
    // spelling is kept.
    Attr::SetUserAttribute(part, "Number", "P2");
    Attr::SetUserAttribute(part, "Mass", 2.5);
    // Two welds of the same part and a body that is no weld: the part's titles must still come
    // once.
    const tag_t welds[] = {bar().ask_tag(), bar().ask_tag(), lower};
    EXPECT_EQ(WELD_populate_detail_conn_parts_attribs(welds), (std::vector<std::string>{"NUMBER", "Mass"}));
    EXPECT_TRUE(WELD_populate_detail_conn_parts_attribs({&lower, 1}).empty());
}

TEST_F(Welds, AScriptAsksAnyWeldHowItIsShown) {
    // A toy weld has no script class of its own. This one gives it the interface whose methods the
    // scripts call, and it has to live as long as they run.
    JAM::Class bar_class("QVOpen.Test.Bar", "QVOpen.Features.BodyFeature", 0, __FILE__);
    bar_class.interfaces = {"QVOpen.Weld.IFeature"};
    // Every script finds its object as f. Printed lines are joined without a separator, so a
    // script should print once.
    const auto run = [](tag_t t, const char* source) {
        std::string out;
        JAM::run_script(std::string("var f = QVOpen.find(args[0]);") + source, "weld.js",
                        {.args = {JAM::ask_identifier(t)}, .print = [&](std::string_view line) { out += line; }});
        return out;
    };
    FEATURE_RECORD& f = bar();
    const tag_t body = FREC_ask_body_eid(f);
    ES_set_layer(body, 7);
    ES_write_color(body, 42);
    // Only the set that holds the weld's body may come back; this one holds the plate.
    OCC_create_reference_set(part, "PLATES", {&lower, 1});
    OCC_create_reference_set(part, "WELDS", {&body, 1});
    // The alert changes the icon to the red mark and shows up in the list of diagnostics.
    FREC_log_diagnostic(f, missing_parts_alert);
    EXPECT_EQ(run(f.ask_tag(), "print(f.GetFeatureIconName(), f.GetFeatureLayer(), f.GetFeatureObjectColor(),"
                               "JSON.stringify(f.GetFeatureDiagnostics()), f.GetFeatureReferenceSets().length,"
                               "JSON.stringify(f.GetFeatureReferenceSetStrings()));"),
              "exclamationred 7 42 [3630154] 1 [\"WELDS\"]");

    FEATURE_RECORD& link = WELDPT_create_linked_face(top, 0);
    run(link.ask_tag(), "f.CompressFace();");
    // Compressing a linked face suppresses its feature.
    EXPECT_TRUE(SUP_ask_suppress_frec(link));
}
