// The design features of datums. The table of kinds names their classes.
#include "host/feature/datums.h"
#include "weld/base/design/implementation.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/titles.h"
#include "weld/kinds/datum/feature.h"

namespace KYR::Weld {
// Carries what is known of a datum over to its design feature in the data management. The shared
// base does the work, and the pin and surface classes only supply their names. Its getters go
// through Datum() and fall back to empty results when no datum is there. Attribute changes arrive
// through the overrides, which call TellMarks to write the derived mark and the control flags
// again in the form that the data management takes.
class PdmWeldDatumDesignFeatureImplementation : public PdmWeldDesignFeatureImplementation {
    OM_BEGIN(PdmWeldDatumDesignFeatureImplementation, PdmWeldDesignFeatureImplementation)
    OM_PUBLIC
    tag_t GetConnectedPartOccurrence() override { return Datum() ? Datum()->AskOwnComponent() : 0; }
    std::string GetCustomTypeName() override { return Datum() ? Datum()->GetCustomTypeName() : ""; }
    int GetWeldLayer() override { return WELD_datum_ask_object_layer(); }

    AttributeNameMap GetQvPqAttributeNameMap() override {
        AttributeNameMap map{{"CONTROL_DIRECTION", "zrk0control_direction"},
                             {"SECTION_NAME", "zrk0section_plane_name"},
                             {"PLANE_NORMAL_X", "zrk0plane_normal_x"},
                             {"PLANE_NORMAL_Y", "zrk0plane_normal_y"},
                             {"PLANE_NORMAL_Z", "zrk0plane_normal_z"},
                             {"AXIS_DIRECTION_X", "zrk0axis_direction_x"},
                             {"AXIS_DIRECTION_Y", "zrk0axis_direction_y"},
                             {"AXIS_DIRECTION_Z", "zrk0axis_direction_z"},
                             {derived_title, derived_property}};
        // Taken from the same table that TellMarks walks, so the mapped names and the written ones
        // cannot drift apart.
        map.insert(controls.begin(), controls.end());
        return map;
    }
    void SetDesignFeatureAttributes() override {
        Super::SetDesignFeatureAttributes();
        // Runs after the base class, so that the converted values are the last ones written.
        TellMarks();
    }
    void TakeAttribute(tag_t datum, const Attr::Attr& own) override {
        Super::TakeAttribute(datum, own);
        // One changed mark makes TellMarks write the whole group again; other attributes are left
        // to the base class.
        if (IsMark(own.desc.title)) TellMarks();
    }
    void LoseAttribute(const std::string& title) override {
        // When the derived mark goes, its absence is what turns the property to "false".
        if (IsMark(title)) TellMarks();
    }
    std::vector<std::string> GetCharacteristicsStringList() override {
        const DatumParms* d = Datum();
        if (!d) return {};
        const std::string key = AskCustomKey(d->GetDatumType(), d->GetCustomType(), "_Characteristics");
        // The key is built from the datum type and the custom type, so it need not exist among the
        // defaults. It is tested first, and an unknown one gives an empty list.
        return PMAN_is_known_default(key) ? PMAN_ask_string_list(key) : std::vector<std::string>{};
    }

    tag_list GetXformFromFeature() override {
        // The transforms of the datum come first, then those of the base class; duplicates are not
        // removed.
        tag_list ways = Datum() ? Datum()->AskXforms() : tag_list{};
        std::ranges::copy(Super::GetXformFromFeature(), std::back_inserter(ways));
        return ways;
    }
    tag_list GetWeldJtObjects() override {
        tag_list objects = Super::GetWeldJtObjects();
        // The axis and the plane are features of their own, so their objects are added to those of
        // the base class. A slave whose object tag is 0 is left out.
        if (const FEATURE_RECORD* f = GetQvWeldFeature())
            for (const FEATURE_RECORD* slave : {DatumParms::AskDatumAxisSlave(*f), DatumParms::AskDatumPlaneSlave(*f)})
                if (const tag_t t = DATUM_ask_object(slave)) objects.push_back(t);
        return objects;
    }

  private:
    static constexpr char derived_property[] = "zrk0derived";
    // The order i, j, k matches x, y, z. The first text is the attribute on the datum, the second
    // the property on the design feature.
    static constexpr std::array<std::pair<const char*, const char*>, 3> controls{
        {{Title::control_i, "zrk0controls_in_x_direction"},
         {Title::control_j, "zrk0controls_in_y_direction"},
         {Title::control_k, "zrk0controls_in_z_direction"}}};
    // Null when there is no feature, which is why callers test it before use.
    const DatumParms* Datum() const { return parms_of<DatumParms>(GetQvWeldFeature()); }
    static bool IsMark(const std::string& title) {
        // The title is a std::string, so this compares the characters and not the pointers of the
        // table.
        return title == derived_title || std::ranges::any_of(controls, [&](const auto& c) { return title == c.first; });
    }
    // The data management has a text where the datum has a mark, and flags where it has numbers.
    void TellMarks() {
        const tag_t datum = OM_ask_object_tag(GetQvWeldFeature());
        if (!datum) return;
        // The property name follows the class name and a colon: for a class C the derived mark
        // goes to "C:zrk0derived".
        const std::string stem = GetPelmarBaseClassName() + ':';
        // Presence alone counts; the value of the mark is not read.
        Attr::SetUserAttribute(ask_tag(), stem + derived_property,
                               Attr::HasUserAttribute(datum, derived_title) ? "true" : "false");
        // A control without an integer attribute is passed over. A stored 1 is written as true, a
        // 0 as false.
        for (const auto& [title, property] : controls)
            if (const auto held = Attr::GetUserAttribute(datum, title, Attr::Type::integer))
                Attr::SetUserAttribute(ask_tag(), stem + property, std::get<int>(held->value) != 0);
    }
};

class PdmWeldPinDatumDesignFeatureImplementation : public PdmWeldDatumDesignFeatureImplementation {
    OM_BEGIN(PdmWeldPinDatumDesignFeatureImplementation, PdmWeldDatumDesignFeatureImplementation)
    OM_PUBLIC
    Names AskNames() const override { return {"Zrk0PinDatum", "PdmWeldPinDatum"}; }
};
class PdmWeldSurfaceDatumDesignFeatureImplementation : public PdmWeldDatumDesignFeatureImplementation {
    OM_BEGIN(PdmWeldSurfaceDatumDesignFeatureImplementation, PdmWeldDatumDesignFeatureImplementation)
    OM_PUBLIC
    Names AskNames() const override { return {"Zrk0SurfaceDatum", "PdmWeldSurfaceDatum"}; }
};
} // namespace KYR::Weld

// The abstract value keeps the parameters bit and adds the abstract one, so the shared base is
// registered without being a class to create.
static constexpr unsigned concrete = KYR::OM::parameters, abstract = concrete | KYR::OM::abstract_class;
OM_REGISTER(KYR::Weld::PdmWeldDatumDesignFeatureImplementation, 100, abstract,
            "KYR::Weld::PdmWeldDatumDesignFeatureImplementation", 1)
OM_REGISTER(KYR::Weld::PdmWeldPinDatumDesignFeatureImplementation, 100, concrete,
            "KYR::Weld::PdmWeldPinDatumDesignFeatureImplementation", 1)
OM_REGISTER(KYR::Weld::PdmWeldSurfaceDatumDesignFeatureImplementation, 100, concrete,
            "KYR::Weld::PdmWeldSurfaceDatumDesignFeatureImplementation", 1)
