// The design features of welds that join at a point. The table of kinds names their classes.
#include "weld/design/implementation.h"

namespace KYR::Weld {
// Tells the data management which class stands for each weld at a point and under which names its
// attributes are kept there. This class holds what they share, the class for the user interface
// and a first map of attributes, and names no class of the data management itself. The resistance
// weld adds its own attributes to that map, while the classes made by the macro at the end change
// nothing but the class name. Each class is registered with the object model below its definition.
class PdmDiscreteJoinWeldDesignFeatureImplementation : public PdmWeldDesignFeatureImplementation {
    OM_BEGIN(PdmDiscreteJoinWeldDesignFeatureImplementation, PdmWeldDesignFeatureImplementation)
    OM_END
  public:
    std::string GetUIImplementationOmClassName() override { return "KYR::WeldUI::SpotWeldPdmDesignFeatureOperations"; }
    // From the title on the weld to the name in the data management. An entry added here reaches
    // the derived classes too, since none of them starts a map of its own.
    AttributeNameMap GetQvPqAttributeNameMap() override {
        return {{"Group Id", "zrk0group_id"},
                {"Number of sheets welded", "zrk0num_of_sheets_welded"},
                {"Number of Welds in Group", "zrk0num_of_welds_in_group"},
                {"Output_type", "zrk0output_type"},
                {"Standard", "zrk0standard"}};
    }
};

class PdmResistanceWeldDesignFeatureImplementation : public PdmDiscreteJoinWeldDesignFeatureImplementation {
    OM_BEGIN(PdmResistanceWeldDesignFeatureImplementation, PdmDiscreteJoinWeldDesignFeatureImplementation)
    OM_END
  public:
    std::string GetPelmarClassName() override { return "Zrk0ResistanceWeld"; }
    AttributeNameMap GetQvPqAttributeNameMap() override {
        // Starts from the shared five entries, so the result has these and the eleven below.
        AttributeNameMap map = Super::GetQvPqAttributeNameMap();
        // An insert keeps an entry that is already there: a title that the base map has too would
        // go on with the name from the base, without any error.
        map.insert({{"Resistance", "zrk0resistance"},
                    {"Governing_Metal", "zrk0gov_mtl_thk"},
                    {"Metal_Combination", "zrk0metal_comb"},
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

// Spells out the namespace both for the class and in the text of its name, so it has to stand
// outside of KYR::Weld; the macro for the plain joins closes the namespace before it uses this
// one.
#define REGISTER(NAME, KIND) OM_REGISTER(KYR::Weld::NAME, 100, KIND, "KYR::Weld::" #NAME, 1)
// Marked abstract because it serves as a base alone; the concrete classes are registered without
// that flag.
REGISTER(PdmDiscreteJoinWeldDesignFeatureImplementation, KYR::OM::parameters | KYR::OM::abstract_class)
REGISTER(PdmResistanceWeldDesignFeatureImplementation, KYR::OM::parameters)

// The others differ in nothing but the class that the data management has for them.
#define PLAIN_JOIN(NAME, PDM_CLASS)                                                                                    \
    namespace KYR::Weld {                                                                                              \
    class NAME : public PdmDiscreteJoinWeldDesignFeatureImplementation {                                               \
        OM_BEGIN(NAME, PdmDiscreteJoinWeldDesignFeatureImplementation)                                                 \
        static constexpr int om_last_line = om_first_line + 1; /* a macro has but one line */                          \
        std::string GetPelmarClassName() override { return PDM_CLASS; }                                                \
    };                                                                                                                 \
    }                                                                                                                  \
    REGISTER(NAME, KYR::OM::parameters)
PLAIN_JOIN(PdmArcSpotWeldDesignFeatureImplementation, "Zrk0ArcSpotWeld")
PLAIN_JOIN(PdmMechanicalClinchDesignFeatureImplementation, "Zrk0MechanicalClinch")
PLAIN_JOIN(PdmRivetDesignFeatureImplementation, "Zrk0Rivet")
PLAIN_JOIN(PdmWeldNutDesignFeatureImplementation, "Zrk0WeldNut")
PLAIN_JOIN(PdmWeldStudDesignFeatureImplementation, "Zrk0WeldStud")
PLAIN_JOIN(PdmAdhesiveDollopDesignFeatureImplementation, "Zrk0AdhesiveDollop")
