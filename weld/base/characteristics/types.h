// The kinds of characteristics as scripts name them. Those of weld features have the numbers of their weld kinds.
#pragma once
#include "host/jam/types.h"

JA_NEW_ENUM(KYR::WeldJA, CharacteristicsType, "QVOpen.Weld.CharacteristicsBuilder.Type", None, FilletFeature = 24,
            GrooveFeature, ResistanceSpotFeature, ArcSpotFeature, ClinchFeature, DollopFeature, WeldNutFeature,
            WeldStudFeature, Custom1PointFeature, Custom2PointFeature, Custom3PointFeature, Custom4PointFeature,
            Custom5PointFeature, DatumSurfaceFeature, DatumPinFeature, DatumCustom1Feature, DatumCustom2Feature,
            DatumCustom3Feature, MeasurementSurfaceFeature, MeasurementHoleFeature, MeasurementSlotFeature,
            MeasurementStudFeature, MeasurementTrimFeature, MeasurementHemFeature, MeasurementCustom1Feature,
            MeasurementCustom2Feature, MeasurementCustom3Feature, UserDefinedFeature, SealerFillFeature,
            SealerBeadFeature, JointFeature, PlugSlotFeature, ShipHull = 57, ShipDeck, ShipTransverseBulkhead,
            ShipLongitudinalBulkhead, ShipGenericPlate, ShipStiffener, ShipEdgeReinforcement, ShipSeam,
            DatumSurfaceCustom0, DatumSurfaceCustom1, DatumSurfaceCustom2, DatumSurfaceCustom3, DatumSurfaceCustom4,
            DatumSurfaceCustom5, DatumSurfaceCustom6, DatumSurfaceCustom7, DatumPinCustom0, DatumPinCustom1,
            DatumPinCustom2, DatumPinCustom3, DatumPinCustom4, DatumPinCustom5, DatumPinCustom6, DatumPinCustom7,
            SurfaceWeld, ShipProfileCutOut, JointmarkFeature, ShipStandardPart, PointMarkResistanceSpot,
            PointMarkArcSpot, PointMarkDollop, PointMarkClinch, PointMarkWeldNut, PointMarkWeldStud, PointMarkCustom1,
            PointMarkCustom2, PointMarkCustom3, PointMarkCustom4, PointMarkCustom5, ShipBracket, ShipCollarPlate)
JA_NEW_ENUM(KYR::WeldJA, CharacteristicsValueType, "QVOpen.Weld.CharacteristicsValueBuilder.Type", String, Integer,
            Double, Option, None)
