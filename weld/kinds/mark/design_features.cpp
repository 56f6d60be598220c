// The design features of welds that join at a point. The table of kinds names their classes.
#include "host/feature/links.h"
#include "host/part/entity_type.h"
#include "host/pdm/jt.h"
#include "host/system/files.h"
#include "weld/base/commit/placement.h"
#include "weld/base/design/design_feature.h"
#include "weld/kinds/mark/point_mark.h"

namespace KYR::Weld {
// Presents a point mark to the data management: its attributes under their names there, the design
// feature it derives from, and a JT file for viewing. Derived classes supply the names through
// AskNames and may extend the attribute map. All access to the weld goes through Mark(), which has
// to be tested first, since the feature need not be a point mark.
class PdmDiscreteJoinWeldDesignFeatureImplementation : public PdmWeldDesignFeatureImplementation {
    OM_BEGIN(PdmDiscreteJoinWeldDesignFeatureImplementation, PdmWeldDesignFeatureImplementation)
    OM_PUBLIC
    static constexpr char windows[] = "SpotWeldPdm";
    // Each pair leads from the title of an attribute on the weld to the name of its property in
    // the data management.
    AttributeNameMap GetQvPqAttributeNameMap() override {
        return {{"Group Id", "zrk0group_id"},
                {Title::sheets_welded, "zrk0num_of_sheets_welded"},
                {"Number of Welds in Group", "zrk0num_of_welds_in_group"},
                {Title::output_type, "zrk0output_type"},
                {"Standard", "zrk0standard"}};
    }
    tag_t GetParentDesignFeature() override; // of the point that this one was linked from
    std::string GetJTData() override;        // a mere point is shown by the site's picture of its marker

  private:
    // Null when the parameters are not those of a point mark. WritePlacedCopy relies on GetJTData
    // having tested this.
    const PointMarkPoint* Mark() const { return parms_of<PointMarkPoint>(GetQvWeldFeature()); }
    std::string WritePlacedCopy(const std::string& picture, const std::string& directory) const;
};
using Discrete = PdmDiscreteJoinWeldDesignFeatureImplementation;

tag_t Discrete::GetParentDesignFeature() {
    // The reference point of the mark leads to the feature that displays it, and the source of
    // that feature's link to the original weld. Without a mark or such a feature the result is 0,
    // for no parent.
    const FEATURE_RECORD* link = Mark() ? MOD_UI_ask_frec_of_disp_entity(Mark()->GetReference()) : nullptr;
    return link ? Weld::GetDesignFeature(VEXIL_ask_link_source(*link)) : 0;
}

// Writes the picture again at the place of the mark and returns the new file. An empty name stands
// for any failure, as well as for a picture without bodies or facets, and tells GetJTData to use a
// plain copy.
std::string Discrete::WritePlacedCopy(const std::string& picture, const std::string& directory) const {
    std::string file;
    try {
        const tag_t part = BASE_open_part_quietly(picture);
        tag_list shapes = ES_cycle_entities_by_type(part, EntityType::body);
        // Pictures may consist of facets alone, so both kinds of entity are collected.
        for (const tag_t facets : ES_cycle_entities_by_type(part, EntityType::facets)) shapes.push_back(facets);
        const auto* csys = OM::find_as<ENTITY>(Mark()->GetCsys());
        // The matrix is a setting of the translator and not an argument of WriteJt, so it must be
        // set before writing. Without a coordinate system or frame none is set.
        PVTRANS_KY_set_external_matrix(csys ? csys->ask_frame() : std::nullopt);
        if (!shapes.empty()) file = WriteJt(shapes, directory);
    } catch (...) { ERROR_acknowledge(); }
    // Standing behind the catch, this is reached after a failure too. Otherwise the matrix of this
    // mark would also move whatever is written next.
    PVTRANS_KY_set_external_matrix({});
    return file;
}
std::string Discrete::GetJTData() {
    if (!Mark()) return {};
    // A mark with solids has geometry of its own to show, which the base class handles; only the
    // others need a picture.
    if (Mark()->GetShowSolids()) return Super::GetJTData();
    const auto* point = OM::find_as<POINT>(Mark()->GetPoint());
    const int marker = point ? point->GetMarker() : 0;
    // The marker selects the picture: a valid marker 5 asks for "weld_5", anything else for plain
    // "weld".
    const std::string name = IsMarker(marker) ? "weld_" + std::to_string(marker) : "weld";
    const std::string directory = Assy::Core::ModelElement::GetStagingDirectory(),
                      picture = KYMGR_efm_ask_eng_feature_vis_data(ask_part(), 0, name);
    // Without a staging directory there is nowhere to write, and without a picture nothing to
    // place.
    if (directory.empty() || picture.empty()) return {};
    if (std::string placed = WritePlacedCopy(picture, directory); !placed.empty()) return placed;
    // This fallback copies the file unchanged, so the picture is not moved to the place of the
    // mark.
    const std::string copy = CFI_merge_filespec(directory, name, CFI_jt); // a picture that only viewers can read
    try {
        CFI_copy_file(picture, copy);
    } catch (...) { ERROR_acknowledge(); }
    // A failed copy has only been acknowledged above, so the file itself is checked before its
    // name is given out.
    return CFI_ask_file_exist(copy) ? copy : "";
}

class PdmResistanceWeldDesignFeatureImplementation : public PdmDiscreteJoinWeldDesignFeatureImplementation {
    OM_BEGIN(PdmResistanceWeldDesignFeatureImplementation, PdmDiscreteJoinWeldDesignFeatureImplementation)
    OM_PUBLIC
    Names AskNames() const override { return {"Zrk0ResistanceWeld", windows}; }
    AttributeNameMap GetQvPqAttributeNameMap() override {
        // The map of the base class comes first, so a resistance weld carries the common
        // attributes as well as its own.
        AttributeNameMap map = Super::GetQvPqAttributeNameMap();
        map.insert({{"Resistance", "zrk0resistance"},
                    {Title::governing_metal, "zrk0gov_mtl_thk"},
                    {Title::metal_combination, "zrk0metal_comb"},
                    {"DIMENSIONAL_CTRL", "zrk0spot_dimensional_ctrl"},
                    {"KPC", "zrk0spot_kpc"},
                    {"KPC_JUSTIFICATION", "zrk0spot_kpc_justification"},
                    {"PROCESS_CTRL", "zrk0spot_process_ctrl"},
                    {"Stackup", "zrk0Stackup"},
                    {"WELD_CLASS", "zrk0weld_class"},
                    {"Weld_Force", "zrk0weld_force"},
                    {"Tol", "zrk0tol"}});
        return map;
    }
};
} // namespace KYR::Weld

// NAME has to be given without its namespace, since the macro adds it both to the class and to the
// registered string. It must be used outside the namespace, as PLAIN_JOIN does by closing its own
// first.
#define REGISTER(NAME, KIND) OM_REGISTER(KYR::Weld::NAME, 100, KIND, "KYR::Weld::" #NAME, 1)
// The common base is registered as abstract: it leaves the names to its derived classes.
REGISTER(PdmDiscreteJoinWeldDesignFeatureImplementation, KYR::OM::parameters | KYR::OM::abstract_class)
REGISTER(PdmResistanceWeldDesignFeatureImplementation, KYR::OM::parameters)

// The others differ in nothing but the class that the data management has for them.
#define PLAIN_JOIN(NAME, PDM_CLASS)                                                                                    \
    namespace KYR::Weld {                                                                                              \
    class NAME : public PdmDiscreteJoinWeldDesignFeatureImplementation {                                               \
        OM_BEGIN(NAME, PdmDiscreteJoinWeldDesignFeatureImplementation)                                                 \
        static constexpr int om_last_line = om_first_line + 1; /* a macro has but one line */                          \
        Names AskNames() const override { return {PDM_CLASS, windows}; }                                               \
    };                                                                                                                 \
    }                                                                                                                  \
    REGISTER(NAME, KYR::OM::parameters)
PLAIN_JOIN(PdmArcSpotWeldDesignFeatureImplementation, "Zrk0ArcSpotWeld")
PLAIN_JOIN(PdmMechanicalClinchDesignFeatureImplementation, "Zrk0MechanicalClinch")
PLAIN_JOIN(PdmRivetDesignFeatureImplementation, "Zrk0Rivet")
PLAIN_JOIN(PdmWeldNutDesignFeatureImplementation, "Zrk0WeldNut")
PLAIN_JOIN(PdmWeldStudDesignFeatureImplementation, "Zrk0WeldStud")
PLAIN_JOIN(PdmAdhesiveDollopDesignFeatureImplementation, "Zrk0AdhesiveDollop")
