// The weld manager offers its members in the order that callers in C rely on, and a builder that is given up leaves
// nothing.
#include "host/builder/jax_builder.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "host/system/library.h"
#include "tests/folder.h"
#include "weld/base/preferences/part_preferences.h"
#include <gtest/gtest.h>

using namespace KYR;

// These three are declared by hand. With C linkage the symbol carries no parameter types, so a
// signature that differs from the definition still links and goes wrong at run time; change both
// together.
extern "C" int XJA_WeldManager_enumerate(tag_t part, tag_t* cursor, void*);
extern "C" int XJA_FEATURE_WELD_create_joint_builder(tag_t part, tag_t joint, tag_t* builder);
extern "C" int XJA_WELD_JOINT_BUILDER_GetNewlyCreatedJoints(void* builder, int* count, tag_t** curves, void*** items);

namespace {
constexpr char manager[] = "QVOpen.Weld.WeldManager";
// Compared element by element with the bindings of the manager's members, so a new, removed or
// moved member fails until this list follows. Two neighbours swapped would fail although no name
// is lost.
const std::vector<std::string> slots{"create_weld_groove_builder",
                                     "create_weld_point_builder",
                                     "create_import_builder",
                                     "create_joint_builder",
                                     "create_joint_exit_builder",
                                     "create_joint_exit_builder_curve",
                                     "create_export_weld_builder",
                                     "create_edge_prep_values_builder",
                                     "create_auto_point_builder",
                                     "create_preference_builder",
                                     "create_user_defined_weld_builder",
                                     "create_characteristics_builder",
                                     "create_characteristics_builder_enum",
                                     "create_weld_advisor_builder",
                                     "create_fill_builder",
                                     "create_weld_bead_builder",
                                     "create_easy_pattern_builder",
                                     "create_plug_slot_builder",
                                     "create_fillet_builder",
                                     "create_edge_prep_builder",
                                     "create_auto_weld_symbols_builder",
                                     "create_weld_object_builder",
                                     "create_export_weld_joint_builder",
                                     "create_datum_surface_builder",
                                     "create_datum_pin_builder",
                                     "create_weld_label_builder",
                                     "create_weld_groove1_builder",
                                     "create_weld_point_exit_builder",
                                     "create_jointmark_builder",
                                     "edit_single_jointmark_feature",
                                     "create_surface_weld_builder",
                                     "create_connected_face_finder_operation",
                                     "create_connected_face_finder_builder",
                                     "create_compound_weld_builder",
                                     "create_information_builder",
                                     "create_weld_pmi_builder",
                                     "create_point_mark_builder",
                                     "edit_single_point_mark_feature",
                                     "create_locator_reference_builder",
                                     "create_bead_design_feature",
                                     "create_transform_builder"};

// The folder is declared before the part, because members are initialised in that order and
// PART_create gets a path inside it. On the way out the destructor body closes the part first, and
// the folder goes after it.
struct Manager : testing::Test {
    const TemporaryFolder dir;
    const tag_t part = PART_create(dir / "a.prt", 0);
    Manager() {
        System::InitializeLibraries();
        CONTEXT_set_root_part_quiet(part);
        // Run before any test body, so that what it adds is already in the first count taken by
        // objects(). Otherwise the first builder made would seem to have left it behind.
        WELD_pref_populate_udo_data(); // which the first builder does, and which stays
    }
    ~Manager() override { PART_close(part); }

    // Counts by class name rather than one total, so that a failed comparison shows which class
    // gained or lost an object. A class without objects has no entry.
    std::map<std::string, int> objects() const {
        std::map<std::string, int> counts;
        for (const OM::Object* o : OM::objects_of(part, OM::Object::ThisClass())) ++counts[o->ask_class().name];
        return counts;
    }
};
// Arguments that fit the types of a member and name no object. Only inputs get a value: an
// integer, an array and a tag, in that order, give 24, an empty list and a null tag, and a result
// adds nothing.
JAM::Values nothing_for(const JAM::Member& m) {
    JAM::Values args;
    for (const JAM::Argument& a : m.args)
        if (a.dir == JAM::Dir::in)
            args.push_back(a.type.array                                                      ? JAM::Value(JAM::Values{})
                           : a.type.kind == JAM::Kind::Int || a.type.kind == JAM::Kind::Enum ? JAM::Value(24)
                                                                                             : JAM::Value(JAM::Tag{}));
    return args;
}
} // namespace

TEST_F(Manager, HasItsMembersInTheirSlots) {
    std::vector<std::string> offered;
    for (const auto& m : JAM::find_class(manager)->members) offered.push_back(m->binding);
    offered.pop_back(); // GetContents, which is the host's name for the enumeration
    EXPECT_EQ(offered, slots);
    tag_t cursor = 0;
    EXPECT_EQ(XJA_WeldManager_enumerate(part, &cursor, nullptr) + static_cast<int>(cursor), 0);
}

TEST_F(Manager, BuildersHaveTheirNewestMembersLast) {
    // The number is a position counted from one: AskConnectedFaces at 66 has to be members[65].
    // Longer lists pass, so members may be added behind these, but not between or before them.
    const std::tuple<const char*, std::size_t, const char*> last_of_old[] = {
        {"QVOpen.Weld.AutoPointBuilder", 45, "SetShowSolids"},
        {"QVOpen.Weld.ConnectedFaceFinderBuilder", 5, "ConnectionFinder"},
        {"QVOpen.Weld.DatumPinBuilder", 5, "UpdateAxisData"},
        {"QVOpen.Weld.DatumSurfaceBuilder", 20, "UpdateWithReferenceDatum"},
        {"QVOpen.Weld.EdgePrepValuesBuilder", 25, "CreatePathCurvesForLeaveLoose"},
        {"QVOpen.Weld.FilletBuilder", 76, "FaceFillGapDistance"},
        {"QVOpen.Weld.JointmarkBuilder", 66, "AskConnectedFaces"},
        {"QVOpen.Weld.PlugSlotBuilder", 16, "SeedFace2"},
        {"QVOpen.Weld.WeldAdvisorBuilder", 46, "DeleteFeaturesFromResult"},
        {"QVOpen.Weld.WeldFillBuilder", 31, "FillStripList"},
        {"QVOpen.Weld.WeldGrooveBuilder", 65, "Vparameter2"},
        {"QVOpen.Weld.WeldJointBuilder", 91, "BossColorFontWidth"},
        {"QVOpen.Weld.WeldPreferenceBuilder", 62, "SetMeasurementSelectedSuffix"},
    };
    for (const auto& [builder, slot, name] : last_of_old) {
        auto* c = JAM::find_class(builder);
        c->declare();
        ASSERT_GE(c->members.size(), slot) << builder;
        EXPECT_EQ(c->members[slot - 1]->name, name) << builder;
    }
}

TEST_F(Manager, EachBuilderNeedsAPartAndLeavesNothingInIt) {
    JAM::find_class(manager)->declare();

    for (const auto& m : JAM::find_class(manager)->members) {
        // A member whose last argument is no result hands back no builder to destroy and is passed
        // over. The check for an empty list comes first because back() on an empty vector is
        // undefined.
        if (m->args.empty() || m->args.back().dir != JAM::Dir::result) continue;
        SCOPED_TRACE(m->binding);
        const auto before = objects();
        const JAM::Value made = JAM::journalled(manager, JAM::Tag{part}, m->script_name(), nothing_for(*m));
        // The cast to a reference throws if the result is not a builder, so a wrong type fails the
        // test here. Objects are counted after the update, which thus covers what Destroy and the
        // update leave together.
        dynamic_cast<JAX_BASE_BUILDER&>(*JAM::object(made)).Destroy();
        UPDATE_do_update();
        EXPECT_EQ(objects(), before);

        if (m->name == "CreateWeldGrooveBuilder" || m->name == "CreateCharacteristicsBuilder")
            continue; // take the work part
        try {
            JAM::journalled(manager, JAM::Tag{}, m->script_name(), nothing_for(*m));
            ADD_FAILURE() << "made without a part";
        } catch (const Error::Exception& e) { EXPECT_EQ(e.askCode(), Fault::no_part); }
    }
}

TEST_F(Manager, GivesCallersInCTagsAndOneCountForListsOfOneLength) {
    // The member after lies behind builder to catch a write that is too wide: if the function
    // stored more than a tag, the 7 would be overwritten.
    struct {
        tag_t builder = 0, after = 7;
    } made;
    ASSERT_EQ(XJA_FEATURE_WELD_create_joint_builder(part, 0, &made.builder), 0);
    auto* builder = OM::find(made.builder);
    ASSERT_TRUE(builder);
    EXPECT_EQ(builder->ask_journal_class_name(), "QVOpen.Weld.WeldJointBuilder");
    EXPECT_EQ(made.after, 7u);

    // Each output starts with a value that the check below rejects, minus one and two pointers
    // that are not null, so the test passes only if the function writes all three for an empty
    // list too.
    int count = -1;
    tag_t some = 0, *curves = &some;
    void *thing = nullptr, **items = &thing;
    EXPECT_EQ(XJA_WELD_JOINT_BUILDER_GetNewlyCreatedJoints(builder, &count, &curves, &items), 0);
    EXPECT_TRUE(count == 0 && !curves && !items);
    // The part's tag exists but is of the wrong kind, unlike the 0 accepted above. The error has
    // to come back as a return code, as callers in C cannot catch an exception.
    EXPECT_EQ(XJA_FEATURE_WELD_create_joint_builder(part, part, &made.builder), Fault::wrong_argument); // no joint
    dynamic_cast<JAX_BASE_BUILDER&>(*builder).Destroy();
}
