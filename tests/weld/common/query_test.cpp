// Welds found by their kind, and what is written on them reaching what the user sees.
#include "host/feature/links.h"
#include "host/system/library.h"
#include "toy_weld.h"
#include "weld/common/search.h"
#include "weld/features/feature_set.h"

using namespace test;

TEST_F(Welds, ASetStandsForItsMembersWhereWeldsAreSearchedByKind) {
    FEATURE_RECORD &a = bar(), &b = bar(), &single = bar();
    FEATURE_RECORD& set = WELDPT_create_fset(std::vector{&a, &b}, Kind::fillet);
    FEATURE_RECORD& nuts = WELDPT_create_fset({}, Kind::weld_nut);
    EXPECT_EQ(GetWeldsOfKind(part, Kind::fillet), (std::vector{&single, &set}));
    EXPECT_EQ(GetWeldsOfKind(part, Kind::weld_nut), std::vector{&nuts});
    EXPECT_EQ(GetWeldsOfKind(part, Kind::count), (std::vector{&single, &set, &nuts}));
    EXPECT_TRUE(GetWeldsOfKind(part, Kind::groove).empty());
    // Members of a set of another kind are found on their own.
    WELDPT_create_fset(std::vector{&single}, Kind::groove);
    EXPECT_EQ(GetWeldsOfKind(part, Kind::fillet), (std::vector{&single, &set}));
}

TEST_F(Welds, ASetIsFrozenWhenOnlyLooseGeometryIsLeft) {
    const auto copy = [&]() -> FEATURE_RECORD& {
        auto* parms = OM::create<EXTRBDY_feature_parms>(part);
        parms->SetSources({&lower, 1});
        return *DIEENG_CreateFrecWithParmsForWelds(*parms).frec;
    };
    FEATURE_RECORD& frozen = WELDPT_create_fset(std::vector{&copy(), &copy()}, Kind::fillet);
    EXPECT_TRUE(WELD__is_non_assoc_frozen_seam(frozen) && !WELD__is_non_assoc_frozen_spot(frozen));
    EXPECT_FALSE(WELD__is_non_assoc_frozen_seam(WELDPT_create_fset(std::vector{&copy(), &bar()}, Kind::fillet)));
    EXPECT_FALSE(WELD__is_non_assoc_frozen_seam(WELDPT_create_fset({}, Kind::fillet)));
}

TEST_F(Welds, WhatIsWrittenOnAWeldReachesItsBody) {
    System::InitializeLibraries();
    FEATURE_RECORD& f = bar();
    const tag_t weld = f.ask_tag(), body = FREC_ask_body_eid(f);
    const auto text = [](tag_t t, const char* title) {
        const auto a = Attr::GetUserAttribute(t, title, Attr::Type::string);
        return a ? std::get<std::string>(a->value) : "";
    };

    Attr::SetUserAttribute(weld, "ID", "w12");
    EXPECT_EQ(text(body, "ID"), "w12");
    EXPECT_EQ(OM::UserObjectName::Get(weld), "w12");
    EXPECT_FALSE(ES_is_entity_named(body)); // it had no name
    OM::UserObjectName::Set(body, "OLD");
    Attr::SetUserAttribute(weld, "ID", "w13");
    EXPECT_EQ(OM::UserObjectName::Get(body), "W13");
    Attr::SetUserAttribute(weld, "ID", "");
    EXPECT_FALSE(ES_is_entity_named(body));

    Attr::SetUserAttribute(weld, "Reach", 2.0, UNIT_get_default_unit_type(part));
    Attr::SetUserAttribute(weld, "Share", 0.5);
    EXPECT_EQ(Attr::GetUserAttribute(body, "Reach")->value, Attr::GetUserAttribute(weld, "Reach")->value);
    EXPECT_TRUE(Attr::GetUserAttribute(body, "Reach")->desc.locked);
    EXPECT_FALSE(Attr::GetUserAttribute(body, "Share")->desc.locked);
    EXPECT_TRUE(Attr::RemoveUserAttribute(weld, "Share"));
    EXPECT_FALSE(Attr::HasUserAttribute(body, "Share"));

    // What the user writes on the body is the body's own; and other features keep theirs to themselves.
    Attr::SetUserAttribute(body, "Colour", "red");
    EXPECT_FALSE(Attr::HasUserAttribute(weld, "Colour"));
    Attr::SetUserAttribute(WeldOf(lower)->ask_tag(), "Plate", "1");
    EXPECT_FALSE(Attr::HasUserAttribute(lower, "Plate"));
}
