// Edits the weld preferences of a part.
#pragma once
#include "host/builder/jax_builder.h"
#include "weld/base/preferences/preferences.h"

namespace KYR::Weld {
// Holds the weld preferences of one part as attributes that can be edited before they are stored.
// InitCreate fills them, the setters change them, validate_nothrow checks them and commit writes
// them to the part. Most values are declared as attributes; the four lists of selected items are
// members with accessors of their own, so that an empty list can be ignored. The lists of prefixes
// and suffixes on offer are only there to choose from and are not stored.
class WeldPreferenceBuilder : public JAX_BUILDER {
    using Texts = std::vector<std::string>;
    // Attributes and plain members share one run of numbers without gaps: 22 and 23 are offered
    // lists, 24 and 25 the selected ones. The type of each has to fit the preference that
    // each_preference pairs it with.
    OM_BEGIN(WeldPreferenceBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldPreferenceBuilder")
    OM_ATTRIBUTE(0, std::string, WeldPartNumber, m_weldPartNumber)
    OM_ATTRIBUTE(1, std::string, WeldStandard, m_weldStandard)
    OM_ATTRIBUTE(2, int, WeldObjectLayer, m_weldObjectLayer)
    OM_ATTRIBUTE(3, int, WeldConstLayer, m_weldConstLayer)
    OM_ATTRIBUTE(4, int, WeldIdLowerRange, m_weldIdLowerRange)
    OM_ATTRIBUTE(5, int, WeldIdUpperRange, m_weldIdUpperRange)
    OM_ATTRIBUTE(6, std::string, WeldGroupIdLowerRange, m_weldGroupIdLowerRange)
    OM_ATTRIBUTE(7, std::string, WeldGroupIdUpperRange, m_weldGroupIdUpperRange)
    OM_ATTRIBUTE(8, std::string, WeldNamePrefix, m_weldNamePrefix)
    OM_ATTRIBUTE(9, int, WeldAssoColor, m_weldAssoColor)
    OM_ATTRIBUTE(10, int, WeldFixedColor, m_weldFixedColor)
    OM_ATTRIBUTE(11, int, WeldRetainedColor, m_weldRetainedColor)
    OM_ATTRIBUTE(12, int, CurrentGroupIDColorIndex, m_currentGroupIDColorIndex)
    OM_ATTRIBUTE(13, int, WeldSymbolDecimalPlaces, m_weldSymbolDecimalPlaces)
    OM_ATTRIBUTE(14, double, WeldArcGridLineTopDisp, m_weldArcGridLineTopDisp)
    OM_ATTRIBUTE(15, double, WeldArcGridLineEndCapDisp, m_weldArcGridLineEndCapDisp)
    OM_ATTRIBUTE(16, std::string, DatumPartNumber, m_datumPartNumber)
    OM_ATTRIBUTE(17, int, DatumObjectLayer, m_datumObjectLayer)
    OM_ATTRIBUTE(18, int, DatumIdLowerRange, m_datumIdLowerRange)
    OM_ATTRIBUTE(19, int, DatumIdUpperRange, m_datumIdUpperRange)
    OM_ATTRIBUTE(20, std::string, DatumNamePrefix, m_datumNamePrefix)
    OM_ATTRIBUTE(21, int, DatumObjectColor, m_datumObjectColor)
    OM_ATTRIBUTE(22, Texts, DatumPrefixList, m_datumPrefixList) // that a user may choose from
    OM_ATTRIBUTE(23, Texts, DatumSuffixList, m_datumSuffixList)
    OM_MEMBER(24, Texts, m_datumSelectedPrefixItems)
    OM_MEMBER(25, Texts, m_datumSelectedSuffixItems)
    OM_ATTRIBUTE(26, std::string, MeasurementPartNumber, m_measurementPartNumber)
    OM_ATTRIBUTE(27, int, MeasurementObjectLayer, m_measurementObjectLayer)
    OM_ATTRIBUTE(28, int, MeasurementIdLowerRange, m_measurementIdLowerRange)
    OM_ATTRIBUTE(29, int, MeasurementIdUpperRange, m_measurementIdUpperRange)
    OM_ATTRIBUTE(30, std::string, MeasurementNamePrefix, m_measurementNamePrefix)
    OM_ATTRIBUTE(31, int, MeasurementObjectColor, m_measurementObjectColor)
    OM_ATTRIBUTE(32, Texts, MeasurementPrefixList, m_measurementPrefixList)
    OM_ATTRIBUTE(33, Texts, MeasurementSuffixList, m_measurementSuffixList)
    OM_MEMBER(34, Texts, m_measurementSelectedPrefixItems)
    OM_MEMBER(35, Texts, m_measurementSelectedSuffixItems)
    OM_PUBLIC
    void InitCreate(PART_part*);
    // Gives the result of CheckPreferences for the present members, without changing the part or
    // the builder.
    int validate_nothrow() override;
    // The part's preferences and those of the site win over what the automation would set.
    bool needs_defaults() const override { return false; }

    // An empty list changes nothing.
    const Texts& GetDatumSelectedPrefixItems() const { return m_datumSelectedPrefixItems; }
    // Like its siblings this returns a reference to the member, so the contents change with the
    // next setter call; copy the list to keep it.
    const Texts& GetDatumSelectedSuffixItems() const { return m_datumSelectedSuffixItems; }
    const Texts& GetMeasurementSelectedPrefixItems() const { return m_measurementSelectedPrefixItems; }
    const Texts& GetMeasurementSelectedSuffixItems() const { return m_measurementSelectedSuffixItems; }
    // The texts are not compared with the offered list. One that is missing there is kept as a
    // choice, but joins the offer only when InitCreate runs on a part that has it stored.
    void SetDatumSelectedPrefixItems(const Texts& v) { choose(m_datumSelectedPrefixItems, v); }
    void SetDatumSelectedSuffixItems(const Texts& v) { choose(m_datumSelectedSuffixItems, v); }
    void SetMeasurementSelectedPrefixItems(const Texts& v) { choose(m_measurementSelectedPrefixItems, v); }
    void SetMeasurementSelectedSuffixItems(const Texts& v) { choose(m_measurementSelectedSuffixItems, v); }

  protected:
    // Reads the part's preferences again and lays the members over them, so preferences that this
    // builder doesn't edit keep their present values, apart from the current numbers that a new
    // lower limit resets. Returns 0 instead of the tag of an object.
    tag_t commit() override;

  private:
    // A selection can be replaced through the setters but not cleared: after "A", setting an empty
    // list leaves "A".
    void choose(Texts& member, const Texts& v) {
        if (!v.empty()) set(member, v);
    }
    // Defined in the source file, so it can only be used there. The callable is taken by const
    // reference, which rules out a mutable lambda.
    template <class F> void each_preference(const F&);
    // Expects the earlier preferences in its argument, since it compares their lower limits with
    // the members before overwriting them.
    void put_into(Preferences&);
    // Replaces what offered held before, so the chosen list must be a different one and already
    // loaded.
    void offer(Texts& offered, const char* key, const Texts& chosen);
};
using WeldPreferenceBuilderFactory = OM::Factory<WeldPreferenceBuilder>;
} // namespace KYR::Weld
