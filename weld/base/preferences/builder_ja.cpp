// The preference builder as scripts see it.
#include "host/jam/describe.h"
#include "host/part/display.h"
#include "weld/base/preferences/builder.h"
#include "weld/base/terms/enumerations.h"
#define JA_PREFIX WELD_PREFERENCE_BUILDER
CLASS(KYR::Weld::WeldPreferenceBuilder, "QVOpen.Builder", 0x4F7F5D89, object)

using KYR::Weld::NumberBefore;
using KYR::WeldJA::WeldGroupIdColor;

// A new range starts from its beginning, also for welds that are made before the commit.
static void set_weld_lower(B& b, int first) {
    b.SetWeldIdLowerRange(first);
    WELD_set_pref_current_weld_id(NumberBefore(first));
}
static void set_datum_lower(B& b, int first) {
    b.SetDatumIdLowerRange(first);
    WELD_set_pref_current_datum_id(NumberBefore(first));
}
static void set_measurement_lower(B& b, int first) {
    b.SetMeasurementIdLowerRange(first);
    WELD_set_pref_current_measurement_id(NumberBefore(first));
}
static WeldGroupIdColor get_group_color(B& b) { return WeldGroupIdColor(b.GetCurrentGroupIDColorIndex()); }
static void set_group_color(B& b, WeldGroupIdColor c) { b.SetCurrentGroupIDColorIndex(static_cast<int>(c)); }

// New welds keep the looks that they have anyway where the preference is 0.
template <auto Set> static void set_layer(B& b, int layer) {
    if (layer) NeedLayer(layer);
    (b.*Set)(layer);
}
template <auto Set> static void set_colour(B& b, int colour) {
    if (colour) NeedColour(colour);
    (b.*Set)(colour);
}
#define LAYER(NAME) PROPERTY(NAME, &B::Get##NAME, set_layer<&B::Set##NAME>)
#define COLOUR(NAME) PROPERTY(NAME, &B::Get##NAME, set_colour<&B::Set##NAME>, as("QVOpen.QVColor"))

VALUE(WeldPartNumber)
LAYER(WeldObjectLayer)
LAYER(WeldConstLayer)
PROPERTY(WeldIdLowerRange, &B::GetWeldIdLowerRange, set_weld_lower)
VALUE(WeldIdUpperRange)
VALUE(WeldGroupIdLowerRange)
VALUE(WeldGroupIdUpperRange)
VALUE(WeldNamePrefix)
COLOUR(WeldAssoColor)
COLOUR(WeldFixedColor)
COLOUR(WeldRetainedColor)
PROPERTY(CurrentGroupIDColorIndex, get_group_color, set_group_color)
VALUE(WeldSymbolDecimalPlaces)
VALUE(WeldArcGridLineTopDisp)
VALUE(WeldArcGridLineEndCapDisp)
VALUE(DatumPartNumber)
LAYER(DatumObjectLayer)
PROPERTY(DatumIdLowerRange, &B::GetDatumIdLowerRange, set_datum_lower)
VALUE(DatumIdUpperRange)
VALUE(DatumNamePrefix)
COLOUR(DatumObjectColor)
METHOD_AS(get_datum_selected_prefix, GetDatumSelectedPrefix, &B::GetDatumSelectedPrefixItems,
          result("datumselectedprefix"))
METHOD_AS(set_datum_selected_prefix, SetDatumSelectedPrefix, &B::SetDatumSelectedPrefixItems, in("datumselectedprefix"))
METHOD_AS(get_datum_selected_suffix, GetDatumSelectedSuffix, &B::GetDatumSelectedSuffixItems,
          result("datumselectedsuffix"))
METHOD_AS(set_datum_selected_suffix, SetDatumSelectedSuffix, &B::SetDatumSelectedSuffixItems, in("datumselectedsuffix"))
VALUE(MeasurementPartNumber)
LAYER(MeasurementObjectLayer)
PROPERTY(MeasurementIdLowerRange, &B::GetMeasurementIdLowerRange, set_measurement_lower)
VALUE(MeasurementIdUpperRange)
VALUE(MeasurementNamePrefix)
COLOUR(MeasurementObjectColor)
METHOD_AS(get_measurement_selected_prefix, GetMeasurementSelectedPrefix, &B::GetMeasurementSelectedPrefixItems,
          result("measurementselectedprefix"))
METHOD_AS(set_measurement_selected_prefix, SetMeasurementSelectedPrefix, &B::SetMeasurementSelectedPrefixItems,
          in("measurementselectedprefix"))
METHOD_AS(get_measurement_selected_suffix, GetMeasurementSelectedSuffix, &B::GetMeasurementSelectedSuffixItems,
          result("measurementselectedsuffix"))
METHOD_AS(set_measurement_selected_suffix, SetMeasurementSelectedSuffix, &B::SetMeasurementSelectedSuffixItems,
          in("measurementselectedsuffix"))
VALUE(WeldStandard)
DEFAULTS({"CurrentGroupIDColorIndex", "None"}, {"DatumIdLowerRange", "1"}, {"DatumIdUpperRange", "1000"},
         {"DatumObjectLayer", "255"}, {"MeasurementIdLowerRange", "1"}, {"MeasurementIdUpperRange", "1000"},
         {"MeasurementObjectLayer", "255"}, {"WeldArcGridLineEndCapDisp", "0.1"}, {"WeldArcGridLineTopDisp", "0.66"},
         {"WeldConstLayer", "231"}, {"WeldIdLowerRange", "1"}, {"WeldIdUpperRange", "1000"}, {"WeldObjectLayer", "255"},
         {"WeldSymbolDecimalPlaces", "3"})
