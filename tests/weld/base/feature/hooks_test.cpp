// A weld of another kind is answered for by what it states about itself.
#include "host/part/xform.h"
#include "host/system/defaults.h"
#include "toy_weld.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/sides.h"
#include "weld/base/feature/sources.h"

using namespace test;

namespace test {
// Stands in for weld types that the shared functions know only through their traits, and checks
// that grooves, plugs, compound welds and joints are treated by what those traits state. The
// traits are static and shared by all objects of this class, so a test sets them before it creates
// a weld, and a change also alters welds made earlier. The objects held by a weld are handed out
// through AskExtractXformsCascade, which is how a compound names its members and a joint its
// components.
class AnyKind : public Bar { // each test says what it is
    OM_BEGIN(AnyKind, Bar)
    OM_ATTRIBUTE(1, std::vector<OM::Ref<OM::Object>>, Held, m_held) // other welds, or ways to components
    OM_PUBLIC
    static inline WeldTraits traits{"test::AnyKind", "", "", "Any", "", Kind::none};
    const WeldTraits& Traits() const override { return traits; }
    void AskExtractXformsCascade(std::vector<tag_t>& xforms) override {
        for (const auto& r : m_held) xforms.push_back(r.tag);
    }
};
} // namespace test
OM_REGISTER(test::AnyKind, 100, KYR::OM::parameters, "test", 1)

class OtherKinds : public Welds {
  protected:
    // Kind and name are written before the feature is created. Flags are not touched here, so a
    // test that depends on them sets them itself.
    FEATURE_RECORD& weld(int kind, const char* name, const tag_list& held = {}) {
        AnyKind::traits.kind = kind;
        AnyKind::traits.genericName = name;
        BarRecord d;
        d.first = on(top), d.second = on(side);
        FEATURE_RECORD& f = FREC_create(AnyKind::ThisClass(), d);
        std::vector<OM::Ref<OM::Object>> references;
        for (const tag_t t : held) references.push_back(OM::Ref<OM::Object>::of(t));
        parms_of<AnyKind>(&f)->SetHeld(references);
        return f;
    }
};

TEST_F(OtherKinds, GroovesTellTheirFacesAndPlugsStandForThemselves) {
    FEATURE_RECORD &first = weld(Kind::groove, "WELD_GROOVE"), &second = weld(Kind::groove, "WELD_GROOVE");
    // The first member is the feature of the lower plate, not a weld. It supplies the body in the
    // answer about faces, but is left out of the weld bodies of the set.
    FEATURE_RECORD& set = WELDPT_create_fset(std::vector{WeldOf(lower), &first, &second}, Kind::groove);
    EXPECT_EQ(WELD_new_grv_ask_faces(set).faces, (WELD_sides{{{top}, {side}}}));
    EXPECT_EQ(WELD_new_grv_ask_faces(set).body, lower);
    EXPECT_EQ(WELD_ask_body_id(set.ask_tag()), BodiesOf(std::vector{&first, &second}));
    UPDATE_log_object_to_delete(set.ask_tag());
    UPDATE_do_update();
    // Deleting the set removes both grooves; the two features left are those of the plates.
    EXPECT_EQ(FREC_ask_all_frecs_of_part(part).size(), 2u) << "the plates stay";

    FEATURE_RECORD& plug = weld(Kind::plug_slot, "WELD_PLUGSLOT");
    // A plug outside a set is its own answer, where a segment of a set would give the set.
    EXPECT_EQ(WELD_is_object_weld_or_datum(true, FREC_ask_body_eid(plug)), plug.ask_tag());
    EXPECT_EQ(WELD_ask_solid_body_id(plug.ask_tag()), tag_list{FREC_ask_body_eid(plug)});
}

TEST_F(OtherKinds, ACompoundWeldOwnsItsWeldsUntilItIsSuppressed) {
    AnyKind::traits.flags = compound;
    FEATURE_RECORD &a = bar(), &b = bar(), &both = weld(Kind::none, "COMPOUND", {a.ask_tag(), b.ask_tag()});
    EXPECT_TRUE(IsWeldObject(both.ask_tag()));
    // The first two welds share one owner, which is listed once; the third bar belongs to no
    // compound and adds nothing.
    EXPECT_EQ(WELD_GetCompoundWeldOwners(std::vector{&a, &b, &bar()}), std::vector{&both});
    // Asked together with another member of the same compound, a weld does not count as a member.
    EXPECT_FALSE(WELD_FeatureIsCompoundWeldMember(&a, &b));
    both.SetSuppressed(true);
    EXPECT_FALSE(WELD_FeatureIsCompoundWeldMember(&a));
}

TEST_F(OtherKinds, AJointWritesItsPartsOnItselfAndOnTheWorkPart) {
    const tag_t plate = PART_create(scratch("plate.prt"), 0);
    Attr::SetUserAttribute(plate, "NUMBER", "P1");
    // Names the attribute from which a part's title is taken, so the plate will appear as "P1".
    prefer(Preference::conn_part_num_title, "NUMBER");
    OCC_add_component(part, scratch("plate.prt"), {}, "A");
    const tag_t way = XFORM_assy_context_parms_create(0, OCC_ask_part_occs_in_part(part, plate).at(0));
    // Both references lead to the same component, so the joint gets one title and not two.
    FEATURE_RECORD& joint = weld(Kind::joint, "WELD_JOINT_SPLIT", {way, way});
    const std::string title = PMAN_ask_string("Weld_ConnectedPartTitle");
    // Leaves number 3 free on purpose. Writing "P1" replaces title 1 and clears title 2, but the
    // clearing stops at the gap, so title 4 survives.
    for (const char* number : {" 1", " 2", " 4"}) Attr::SetUserAttribute(joint.ask_tag(), title + number, "old");
    AssignJointConnectedPartAttributes(joint);
    EXPECT_EQ(AskConnectedPartTitles(joint.ask_tag()), (std::vector<std::string>{"P1", "old"})) << "behind the gap";
    // The part receives only the title that was newly assigned, not the old one still on the
    // joint.
    EXPECT_EQ(AskConnectedPartTitleValues(part), std::set<std::string>{"P1"});
}
