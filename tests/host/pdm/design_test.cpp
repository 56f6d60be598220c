// A workset with two subsets and a panel in each, and design features in them.
#include "design.h"

using namespace test;
using namespace KYR::Assy::Core;
using KYR::Part::PdmDesignFeature;

// Checks how design features sit in a workset: who owns them, how they are saved and loaded, when
// their references resolve and which attributes they carry. A feature is reached from its
// occurrence through the instance and its revision, or directly from its part. Its implementation
// tracks the objects it works on and supplies the files to be stored. Weld is registered here
// once, while its class stands in a header that other tests include as well.
OM_REGISTER(test::Weld, 0, 0, "test", 1)

TEST_F(Design, SubsetsOwnTheirPanelsAndDesignFeatures) {
    EXPECT_TRUE(KYR::Part::Context::GetActiveRootPart()->IsWorkset());
    const tag_t panel = OCC_ask_part_occs_in_part(workset, plate).front();
    EXPECT_EQ(OCC_ask_occurrence_kind(panel), OCC_panel);
    const auto* subset = GetOwningSubsetInstance(panel);
    ASSERT_TRUE(subset);
    EXPECT_EQ(subset->ask_child(), left);
    EXPECT_EQ(subset->GetDesign(), "DOOR");
    // Starts from the part rather than from an occurrence and must reach the right subset in the
    // same way.
    EXPECT_EQ(KYR::OCC::GetSubsetInstanceForPart(rib)->ask_child(), right);
    // The root occurrence lies above the subsets, so it has no owner.
    EXPECT_FALSE(GetOwningSubsetInstance(OCC_ask_root_of_occ_part(workset)));

    const auto [weld, part] = create(left);
    ASSERT_TRUE(weld);
    const tag_t occurrence = OCC_ask_part_occs_in_part(workset, part).front();
    EXPECT_EQ(OCC_ask_occurrence_kind(occurrence), OCC_design_feature);
    // Occurrence, instance, revision and feature have to agree: the revision is reached from both
    // ends, and its first instance is the one behind the occurrence.
    EXPECT_EQ(Utilities::GetModelElementRevision(occurrence), weld->GetDesignFeatureRevision());
    EXPECT_EQ(weld->GetDesignFeatureRevision()->GetAllModelElementInstances().front()->ask_tag(),
              OCC_ask_instance(occurrence));
    EXPECT_EQ(KYR::OM::find_as<KYR::Part::DesignFeaturePart>(part)->GetPdmDesignFeature(), weld);
    EXPECT_EQ(
        std::get<std::string>(
            KYR::Attr::GetUserAttribute(weld->GetImplementation()->ask_tag(), "Zrk0DesignFeature:object_name")->value),
        "000001");
    // A second feature in the same subset gets a part of its own.
    EXPECT_NE(create(left).part, part);
    EXPECT_EQ(code_of([&] { create(workset); }), Fault::not_a_subset);

    weld->GetImplementation()->AddObjects(std::vector{face});
    // The face is added through the implementation, yet a search for what refers to it finds the
    // feature.
    EXPECT_EQ(KYR::OM::referencing(face, PdmDesignFeature::ThisClass()), std::vector<KYR::OM::Object*>{weld});
}

TEST_F(Design, AControlElementHoldsDesignFeaturesWithoutPartsOfTheirOwn) {
    const tag_t part = PDM_add_control_element(left, dir / "element.prt");
    const tag_t occurrence = OCC_ask_part_occs_in_part(workset, part).front();
    auto* revision = dynamic_cast<DesignOccurrenceRevision*>(Utilities::GetModelElementRevision(occurrence));
    ASSERT_TRUE(revision);
    DesignControlElement* element = revision->GetDesignControlElement();
    auto* instance = KYR::OM::find_as<DesignOccurrenceInstance>(OCC_ask_instance(occurrence));
    // Given an element and its instance in place of a subset, the call makes no part, so the part
    // returned is 0 and the feature lies in the element's part.
    const auto made = PdmDesignFeature::CreatePdmDesignFeature(*KYR::Assy::ProductContentBuilderFactory::Create(), {},
                                                               {}, Weld::ThisClass(), *element, *instance);
    EXPECT_EQ(made.part, 0u);
    EXPECT_EQ(made.feature->ask_part(), part);
    EXPECT_EQ(element->GetDesignFeatures(), std::vector{made.feature});
    EXPECT_EQ(made.feature->GetDesignFeatureRevision()->GetAllReferencingDesignControlElements(), std::vector{element});
    EXPECT_EQ(element->GetReferencingDor(), revision);
}

TEST_F(Design, SavingTakesTheFilesOfADesignFeatureIntoThePart) {
    const auto [weld, part] = create(left);
    // With no tracked objects PrepareForSave raises 65, and this code must reach the caller of the
    // save.
    EXPECT_EQ(code_of([&] { PART_save(part); }), 65);
    // PrepareForSave had already written the file, so it has to be removed after a failed save as
    // well.
    EXPECT_FALSE(std::filesystem::exists(dir / "weld.tmp"));
    weld->GetImplementation()->AddObjects(std::vector{face});
    for (const tag_t p : {part, plate}) PART_save(p);
    EXPECT_FALSE(std::filesystem::exists(dir / "weld.tmp"));

    // Asked while the part is still open, as the name is needed to load it again.
    const auto file = PART_ask(part).ask_file();
    // The plate is closed too; otherwise the tracked face would be there at once and nothing would
    // be left to resolve.
    for (const tag_t p : {part, plate}) PART_close(p);
    const auto* again = KYR::OM::find_as<KYR::Part::DesignFeaturePart>(PART_load(file))->GetPdmDesignFeature();
    ASSERT_EQ(again->ask_files().size(), 1u);
    EXPECT_EQ(again->ask_files()[0]->GetKey(), "WELD$.jt");
    EXPECT_EQ(std::string(again->ask_files()[0]->GetContent().data(), 6), "facets");

    auto& implementation = dynamic_cast<Weld&>(*again->GetImplementation());
    EXPECT_EQ(implementation.GetFile(), "");
    // The face lies in the plate, which is not loaded yet. Loading it below reports the tracked
    // object as resolved.
    EXPECT_TRUE(implementation.resolved.empty());
    PART_load(dir / "plate.prt");
    EXPECT_EQ(implementation.resolved, implementation.GetTrackedObjects());
}

TEST_F(Design, LinksAreRepairedOnceWhenTheWholeWorksetIsLoaded) {
    const auto [weld, part] = create(left);
    weld->GetImplementation()->AddObjects(std::vector{face});
    // The workset alone is saved by name, and the feature in the part below it must still come
    // back.
    PART_save(workset);
    for (const tag_t p : PART_ask_all_loaded()) PART_close(p);
    const auto all = PDM_ask_design_features(PART_load(dir / "workset.prt"));
    ASSERT_EQ(all.size(), 1u);
    // Loading brings in several parts, but the repair must run once for the feature, not once per
    // part.
    EXPECT_EQ(dynamic_cast<Weld&>(*all[0]->GetImplementation()).repairs, 1);
}

TEST_F(Design, AttributeGroupsHaveEveryAttributeBeforeItHasAValue) {
    using namespace KYR::Attr;
    PDM_register_group({"Process", {{.title = "Zrk0Method", .alias = "METHOD", .category = {}, .type = Type::string}}});
    auto* revision = create(left).feature->GetDesignFeatureRevision();
    const auto& service = GetAttributeGroupService();
    for (const auto& d : service.AskDescriptions(*revision)) service.CreateGroup(d, *revision);
    // Descriptions are offered for groups still to be made, so none remain after the loop.
    EXPECT_TRUE(service.AskDescriptions(*revision).empty());
    ASSERT_EQ(revision->AskGroups().size(), 1u);
    const tag_t group = revision->AskGroups().front()->ask_tag();
    EXPECT_FALSE(HasUserAttribute(group, "Zrk0Method"));
    // With true the iterator also visits attributes without a value, which HasUserAttribute does
    // not count.
    EXPECT_EQ(Iterator(group, true).GetNext()->desc.alias, "METHOD");
    // The alias was registered as METHOD, so the lookup ignores case.
    EXPECT_EQ(GetTitlesFromAlias(group, "method").first, std::vector<std::string>{"Zrk0Method"});
}
