// A workset with two subsets, a panel in each, and a toy weld that implements design features.
#pragma once
#include "host/pdm/contents.h"
#include "host/system/files.h"
#include "tests/host/part/assembly.h"

namespace test {
// Provides the fixture for design feature tests: a workset with two subsets, one panel in each,
// and a small implementation whose calls can be observed. On saving, Weld writes a temporary file,
// names it as the content of a JT file and deletes it afterwards. It also counts link repairs and
// records resolved references.
class Weld : public KYR::Part::PdmDesignFeatureImplementation {
    OM_BEGIN(Weld, PdmDesignFeatureImplementation)
    OM_ATTRIBUTE(1, std::string, File, m_file)
    OM_PUBLIC
    std::vector<tag_t> resolved;
    int repairs = 0;
    void FixUpDesignFeaturePdmInterpartLink() override { ++repairs; }
    void OnReferenceResolved(tag_t t) override { resolved.push_back(t); }
    void PrepareForSave(KYR::Part::PdmDesignFeature& f) override {
        SetFile((std::filesystem::path(PART_ask_filename_of_part(f.ask_part())).parent_path() / "weld.tmp").string());
        WriteTextFile(GetFile(), "facets");
        // Raised after the file is written, so a refused save leaves something to clean up too.
        if (GetTrackedObjects().empty()) ERROR_raise(65, "Nothing to weld");
    }
    std::map<std::string, std::string> GetJTFiles() override { return {{"WELD$.jt", GetFile()}}; }
    void PostSave() override {
        CFI_delete_file(GetFile());
        SetFile("");
    }
};

struct Design : Assembly {
    tag_t workset{}, left{}, right{};
    void SetUp() override {
        // Has to come first: the folder and the panels used below are set up by it.
        Assembly::SetUp();
        workset = PDM_create_workset(dir / "workset.prt", 0);
        left = PDM_add_subset(workset, dir / "left.prt", "DOOR");
        right = PDM_add_subset(workset, dir / "right.prt", "DOOR");
        PDM_add_element(left, dir / "plate.prt", {});
        PDM_add_element(right, dir / "rib.prt", turned(0, {0, 0, 10}));
        CONTEXT_set_root_part_quiet(workset);
    }
    // Makes a feature with a part of its own in the given subset; a tag that is no subset raises
    // Fault::not_a_subset.
    KYR::Part::PdmDesignFeature::Created create(tag_t subset) const {
        auto* content = KYR::Assy::ProductContentBuilderFactory::Create();
        const auto form = KYR::Gateway::FileNewManager::FindDefaultTemplate(4, "Arc Fillet Weld", true);
        return KYR::Part::PdmDesignFeature::CreatePdmDesignFeature(*content, form, {}, Weld::ThisClass(), subset);
    }
};
} // namespace test
