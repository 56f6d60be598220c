// The classes of the module: names and numbers that part files rely on, and the names that scripts do.
#include "host/jam/class.h"
#include "host/jam/manager.h"
#include "host/om/object.h"
#include <algorithm>
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <map>
#include <set>
#include <sstream>

using namespace KYR::OM;

namespace {
// This is 2147483648, the start of the upper half of the 32-bit range. The table gives this bound
// for each class numbered there and not its exact number, so their order among themselves can
// change without touching the rows.
constexpr std::uint32_t run = 1u << 31; // from here on classes are numbered that live in no part file

// One row of the table below, filled by position, so the order of the fields is the order of the
// columns. A row says what the registry must hold for a class, and the first test compares it
// field by field.
struct Expected {
    // The name is the key of the lookup, and parent is the direct superclass: JointExitBuilder
    // names JointBuilder, whose own row names StructureWeldBuilder.
    const char *name, *parent;
    // Below run, numbers repeat across groups but not within one. Fill and DatumParms both have
    // 1000, each in a group of its own, whereas the nine rows of KYR::WELD go from 1000 to 9000
    // without a repeat.
    std::uint32_t number;
    // A set of bits, compared as a whole. 4608 is 4096 + 512, and 4097 and 513 add 1 to 4096 and
    // 512. In the table the rows numbered run have the 4096 bit and the others do not, so number
    // and kind have to change together when a class moves from one sort to the other.
    unsigned kind;
    const char* group; // empty: a group of its own
    // Rows that share a group share its version too: the nine of KYR::WELD all have 5. Whoever
    // raises it for one of them has to look at the other rows of the group.
    int version;
};
// clang-format off
const Expected classes[] = {
    {"KYR::WeldJA::AutoWeldSymbolsBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::BeadPathBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::BeadSizeBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::CharacteristicsBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::CharacteristicsSelectionBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::CharacteristicsValueBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::EdgePrepValuesBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::FillStripBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::ImportBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::InformationBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::JointItemBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::JointmarkFaceSetsBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::JointmarkGuideBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::JointmarkPointsBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::LocatorReferenceBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::WeldPmiBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::Weld::ExportWeldBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::Weld::UserDefinedWeldBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::Weld::WeldAdvisorBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::Weld::WeldPointBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::Weld::WeldPreferenceBuilder", "KYR::JAX_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::BeadBuilder", "KYR::JAX_FEAT_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::CompoundWeldBuilder", "KYR::JAX_FEAT_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::ConnectedFaceFinderBuilder", "KYR::JAX_FEAT_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::DatumCommonBuilder", "KYR::JAX_FEAT_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::EasyPatternBuilder", "KYR::JAX_FEAT_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::EdgePrepBuilder", "KYR::JAX_FEAT_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::FillBuilder", "KYR::JAX_FEAT_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::FilletBuilder", "KYR::JAX_FEAT_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::JointmarkBuilder", "KYR::JAX_FEAT_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::PlugSlotBuilder", "KYR::JAX_FEAT_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::StructureWeldBuilder", "KYR::JAX_FEAT_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::TransformBuilder", "KYR::JAX_FEAT_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::WeldGrooveBuilder", "KYR::JAX_FEAT_BUILDER", run, 4096, "", 0},
    {"KYR::Weld::AutoPointBuilder", "KYR::JAX_FEAT_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::ConnectionFinderBuilder", "KYR::JAX_BASE_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::DatumIconBuilder", "KYR::JAX_BASE_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::WeldObjectBuilder", "KYR::JAX_BASE_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::WeldPointExitBuilder", "KYR::JAX_BASE_BUILDER", run, 4096, "", 0},
    {"KYR::WeldJA::ConnectionFinderNodeObjectEdge", "KYR::WeldJA::ConnectionFinderNodeObject", run, 4096, "", 0},
    {"KYR::WeldJA::ConnectionFinderNodeObjectFace", "KYR::WeldJA::ConnectionFinderNodeObject", run, 4096, "", 0},
    {"KYR::WeldJA::ConnectionFinderNodeObjectFeatureSet", "KYR::WeldJA::ConnectionFinderNodeObject", run, 4096, "", 0},
    {"KYR::WeldJA::ConnectionFinderNodeObjectLimitedEdge", "KYR::WeldJA::ConnectionFinderNodeObject", run, 4096, "", 0},
    {"KYR::WeldJA::ConnectionFinderNodeObjectLimitedFace", "KYR::WeldJA::ConnectionFinderNodeObject", run, 4096, "", 0},
    {"KYR::WeldJA::ConnectionFinderNodeObjectLimitedPoint", "KYR::WeldJA::ConnectionFinderNodeObject", run, 4096, "", 0},
    {"KYR::WeldJA::ConnectionFinderNodeObjectPoint", "KYR::WeldJA::ConnectionFinderNodeObject", run, 4096, "", 0},
    {"KYR::WeldJA::ConnectionFinderNodeObjectFeature", "KYR::WeldJA::ConnectionFinderNodeObjectPoint", run, 4096, "", 0},
    {"KYR::WeldJA::ConnectionFinderNodeObjectLimitedFeature", "KYR::WeldJA::ConnectionFinderNodeObjectLimitedPoint", run, 4096, "", 0},
    {"KYR::WeldJA::DatumPinBuilder", "KYR::WeldJA::DatumCommonBuilder", run, 4096, "", 0},
    {"KYR::WeldJA::DatumSurfaceBuilder", "KYR::WeldJA::DatumCommonBuilder", run, 4096, "", 0},
    {"KYR::WeldJA::ExportWeldJointBuilder", "KYR::Weld::ExportWeldBuilder", run, 4096, "", 0},
    {"KYR::WeldJA::JointBuilder", "KYR::WeldJA::StructureWeldBuilder", run, 4096, "", 0},
    {"KYR::WeldJA::SurfaceWeldBuilder", "KYR::WeldJA::StructureWeldBuilder", run, 4096, "", 0},
    {"KYR::WeldJA::JointExitBuilder", "KYR::WeldJA::JointBuilder", run, 4096, "", 0},
    {"KYR::WeldJA::PointMarkBuilder", "KYR::WeldJA::JointmarkBuilder", run, 4096, "", 0},
    {"KYR::WeldJA::PointMarkPointBuilder", "KYR::WeldJA::JointmarkPointsBuilder", run, 4096, "", 0},
    {"KYR::WeldJA::WeldLabelBuilder", "KYR::Annot::GlueBuilder", run, 4096, "", 0},
    {"KYR::Weld::WeldBaseValidator", "KYR::Weld::BaseValidator", run, 4096, "", 0},
    {"KYR::Weld::WeldCollectionValidator", "KYR::Weld::BaseValidator", run, 4096, "", 0},
    {"KYR::WeldJA::ConnectionFinderNodeObject", "KYR::OM::TaggedObject", run, 4097, "", 0},
    {"KYR::Weld::BaseValidator", "KYR::TestUtils::BaseValidator", run, 4097, "", 0},
    {"KYR::WeldJA::DatumCustomSizes", "KYR::OM::SubObject", run, 4608, "KYR::WeldJA::DatumCommonBuilder", 0},
    {"KYR::WeldJA::MeasurementPatternLocation", "KYR::OM::SubObject", run, 4608, "KYR::WeldJA::EasyPatternBuilder", 0},
    {"KYR::WeldJA::MeasurementPatternPoint", "KYR::OM::SubObject", run, 4608, "KYR::WeldJA::EasyPatternBuilder", 0},
    {"KYR::WeldJA::EdgePrepInfo", "KYR::OM::SubObject", run, 4608, "KYR::WeldJA::JointExitBuilder", 0},
    {"KYR::WeldJA::FilletSizes", "KYR::OM::SubObject", run, 4608, "KYR::WeldJA::JointExitBuilder", 0},
    {"KYR::WeldJA::SymbolInfo", "KYR::OM::SubObject", run, 4608, "KYR::WeldJA::JointExitBuilder", 0},
    {"KYR::WeldJA::JointmarkStatusCode", "KYR::OM::SubObject", run, 4608, "KYR::WeldJA::JointmarkBuilder", 0},
    {"KYR::WeldJA::PointMarkCustomTypes", "KYR::OM::SubObject", run, 4608, "", 0},
    {"KYR::Weld::EasySpotPoint", "KYR::OM::SubObject", run, 4608, "KYR::Weld::AutoPointBuilder", 0},
    {"KYR::Weld::OverlapSheet", "KYR::OM::SubObject", run, 4608, "KYR::Weld::AutoPointBuilder", 0},
    {"KYR::Weld::ClearanceBrowserInterference", "KYR::OM::SubObject", run, 4608, "KYR::Weld::AutoPointBuilder", 0},
    {"KYR::Weld::CompoundWeld", "KYR::DiedesGenericBCNewParms", 100, 512, "", 2},
    {"KYR::Weld::DatumParms", "KYR::DiedesGenericBCNewParms", 1000, 512, "", 2},
    {"KYR::Weld::FilletWeldParms", "KYR::DiedesGenericBCNewParms", 10100, 512, "", 2},
    {"KYR::Weld::Fill", "KYR::DiedesGenericBCNewParms", 1000, 512, "", 1},
    {"KYR::Weld::JointmarkParms", "KYR::DiedesGenericBCNewParms", 1000, 512, "KYR::Weld::Jointmark", 3},
    {"KYR::Weld::JointmarkElementParms", "KYR::DiedesGenericBCNewParms", 6000, 512, "KYR::Weld::Jointmark", 3},
    {"KYR::Weld::PlugSlot", "KYR::DiedesGenericBCNewParms", 1000, 512, "", 3},
    {"KYR::WeldGrooveBCParms", "KYR::DiedesGenericBCNewParms", 7000, 512, "KYR::WELD", 5},
    {"KYR::WeldPtBCParms", "KYR::DiedesGenericBCNewParms", 8000, 512, "KYR::WELD", 5},
    {"KYR::Weld::SheetNewParms", "KYR::DiedesGenericBCNewParms", 1000, 512, "", 1},
    {"KYR::Weld::WeldBeadParms", "KYR::DiedesGenericBCNewParms", 1000, 512, "KYR::Weld::WeldBead", 3},
    {"KYR::Weld::JointSplit", "KYR::DiedesGenericShipWeldParms", 1000, 512, "", 4},
    {"KYR::Weld::Joint", "KYR::DiedesGenericShipWeldParms", 1000, 512, "", 8},
    {"KYR::Weld::SurfaceWeld", "KYR::DiedesGenericShipWeldParms", 200, 512, "", 1},
    {"KYR::Weld::Transform", "KYR::DiedesGenericShipWeldParms", 1000, 512, "", 3},
    {"KYR::Weld::EdgePrep", "KYR::DIEDES_GENERIC_BODY_PARMS", 1000, 512, "", 2},
    {"KYR::WeldSheetParms", "KYR::DIEDES_GENERIC_BODY_PARMS", 5000, 512, "KYR::WELD", 5},
    {"KYR::WeldGrooveParms", "KYR::DIEDES_GENERIC_BODY_PARMS", 6000, 512, "KYR::WELD", 5},
    {"KYR::WeldUDWGroupBodyParms", "KYR::DIEDES_GENERIC_BODY_PARMS", 9000, 512, "KYR::WELD", 5},
    {"KYR::Weld::JointmarkParentGuideParms", "KYR::DIEDES_GEN_PARENT_MOD_PARMS", 2000, 512, "KYR::Weld::Jointmark", 3},
    {"KYR::Weld::WeldBeadParentPathParms", "KYR::DIEDES_GEN_PARENT_MOD_PARMS", 2000, 512, "KYR::Weld::WeldBead", 3},
    {"KYR::Weld::WeldBeadParentSizeParms", "KYR::DIEDES_GEN_PARENT_MOD_PARMS", 3000, 512, "KYR::Weld::WeldBead", 3},
    {"KYR::Weld::JointmarkChildGuideParms", "KYR::DIEDES_GEN_CHILD_MOD_PARMS", 4000, 512, "KYR::Weld::Jointmark", 3},
    {"KYR::Weld::WeldBeadChildPathParms", "KYR::DIEDES_GEN_CHILD_MOD_PARMS", 4000, 512, "KYR::Weld::WeldBead", 3},
    {"KYR::Weld::WeldBeadChildSizeParms", "KYR::DIEDES_GEN_CHILD_MOD_PARMS", 5000, 512, "KYR::Weld::WeldBead", 3},
    {"KYR::Weld::EdgePrepInfo", "KYR::OM::SubObject", 1000, 512, "", 2},
    {"KYR::Weld::FilletSizes", "KYR::OM::SubObject", 1000, 512, "", 1},
    {"KYR::Weld::PointMark", "KYR::Weld::JointmarkParms", 1000, 512, "", 1},
    {"KYR::Weld::PointMarkPoint", "KYR::Weld::JointmarkElementParms", 1000, 512, "", 1},
    {"KYR::WeldPtParms", "KYR::DIEDES_GENERIC_CURVE_PARMS", 1000, 512, "KYR::WELD", 5},
    {"KYR::WeldFsetParms", "KYR::FSET_parms", 2000, 512, "KYR::WELD", 5},
    {"KYR::WeldExtractFaceParms", "KYR::EXTRACT_face_parms", 3000, 512, "KYR::WELD", 5},
    {"KYR::WeldExtractCurveParms", "KYR::EXTRACT_curve_parms", 4000, 512, "KYR::WELD", 5},
    {"KYR::Weld::PdmAdhesiveDollopDesignFeatureImplementation", "KYR::Weld::PdmDiscreteJoinWeldDesignFeatureImplementation", 100, 512, "", 1},
    {"KYR::Weld::PdmArcSpotWeldDesignFeatureImplementation", "KYR::Weld::PdmDiscreteJoinWeldDesignFeatureImplementation", 100, 512, "", 1},
    {"KYR::Weld::PdmMechanicalClinchDesignFeatureImplementation", "KYR::Weld::PdmDiscreteJoinWeldDesignFeatureImplementation", 100, 512, "", 1},
    {"KYR::Weld::PdmResistanceWeldDesignFeatureImplementation", "KYR::Weld::PdmDiscreteJoinWeldDesignFeatureImplementation", 100, 512, "", 1},
    {"KYR::Weld::PdmRivetDesignFeatureImplementation", "KYR::Weld::PdmDiscreteJoinWeldDesignFeatureImplementation", 100, 512, "", 1},
    {"KYR::Weld::PdmWeldNutDesignFeatureImplementation", "KYR::Weld::PdmDiscreteJoinWeldDesignFeatureImplementation", 100, 512, "", 1},
    {"KYR::Weld::PdmWeldStudDesignFeatureImplementation", "KYR::Weld::PdmDiscreteJoinWeldDesignFeatureImplementation", 100, 512, "", 1},
    {"KYR::Weld::PdmAdhesiveBeadDesignFeatureImplementation", "KYR::Weld::PdmContinuousJoinWeldDesignFeatureImplementation", 100, 512, "", 1},
    {"KYR::Weld::PdmArcPlugSlotWeldDesignFeatureImplementation", "KYR::Weld::PdmArcWeldDesignFeatureImplementation", 100, 512, "", 1},
    {"KYR::Weld::PdmArcGrooveWeldDesignFeatureImplementation", "KYR::Weld::PdmArcWeldDesignFeatureImplementation", 400, 512, "KYR::Weld::PdmWeldDesignFeatureImplementations", 4},
    {"KYR::Weld::PdmArcFilletWeldDesignFeatureImplementation", "KYR::Weld::PdmArcWeldDesignFeatureImplementation", 500, 512, "KYR::Weld::PdmWeldDesignFeatureImplementations", 4},
    {"KYR::Weld::PdmAdhesiveFillDesignFeatureImplementation", "KYR::Weld::PdmSurfaceAddDesignFeatureImplementation", 100, 512, "", 1},
    {"KYR::Weld::PdmSurfaceWeldDesignFeatureImplementation", "KYR::Weld::PdmSurfaceAddDesignFeatureImplementation", 700, 512, "KYR::Weld::PdmWeldDesignFeatureImplementations", 4},
    {"KYR::Weld::PdmWeldPinDatumDesignFeatureImplementation", "KYR::Weld::PdmWeldDatumDesignFeatureImplementation", 100, 512, "", 1},
    {"KYR::Weld::PdmWeldSurfaceDatumDesignFeatureImplementation", "KYR::Weld::PdmWeldDatumDesignFeatureImplementation", 100, 512, "", 1},
    {"KYR::Weld::PdmWeldDesignFeatureImplementation", "KYR::Part::PdmDesignFeatureImplementation", 100, 513, "KYR::Weld::PdmWeldDesignFeatureImplementations", 4},
    {"KYR::Weld::PdmArcWeldDesignFeatureImplementation", "KYR::Weld::PdmContinuousJoinWeldDesignFeatureImplementation", 300, 513, "KYR::Weld::PdmWeldDesignFeatureImplementations", 4},
    {"KYR::Weld::PdmDiscreteJoinWeldDesignFeatureImplementation", "KYR::Weld::PdmWeldDesignFeatureImplementation", 100, 513, "", 1},
    {"KYR::Weld::PdmWeldDatumDesignFeatureImplementation", "KYR::Weld::PdmWeldDesignFeatureImplementation", 100, 513, "", 1},
    {"KYR::Weld::PdmContinuousJoinWeldDesignFeatureImplementation", "KYR::Weld::PdmWeldDesignFeatureImplementation", 200, 513, "KYR::Weld::PdmWeldDesignFeatureImplementations", 4},
    {"KYR::Weld::PdmSurfaceAddDesignFeatureImplementation", "KYR::Weld::PdmWeldDesignFeatureImplementation", 600, 513, "KYR::Weld::PdmWeldDesignFeatureImplementations", 4},
};
// Number, member and form of each attribute, and its default where it is not zero. "refs" and "list" hold several values.
const std::map<std::string, std::string> stored_attributes{
    {"KYR::Weld::CompoundWeld",
     "101 m_bStaggered whole"},
    {"KYR::Weld::DatumParms",
     "1001 m_datumType whole, 1002 m_customTypeName text, 1003 m_xform refs, 1004 m_customType whole, "
     "1005 m_userIconName text"},
    {"KYR::Weld::Fill",
     "1001 m_widthAlong whole, 1002 m_width real, 1003 m_extrudeHeight real, 1004 m_center list, "
     "1005 m_length real"},
    {"KYR::Weld::JointmarkParms",
     "1001 m_xforms refs"},
    {"KYR::Weld::JointmarkElementParms",
     "0 m_guideParms ref, 6001 m_fixedMatrix list, 6002 m_xforms refs"},
    {"KYR::Weld::PlugSlot",
     "1001 m_face1 ref, 1002 m_face2 ref, 1003 m_edge ref, 1004 m_contour whole, 1005 m_contourHeight real, "
     "1006 m_depth real, 1007 m_length real, 1008 m_width real, 1009 m_radius real, 1010 m_topFace ref, "
     "1011 m_bottomFace ref, 1013 m_direction ref, 1015 m_arcProcess whole, 1016 m_fieldWeld whole, "
     "1017 m_assignWeldPMI whole, 1018 m_contourHeightExp ref, 1019 m_depthExp ref, "
     "2001 m_algorithmVersion whole, 2050 m_startCapLabels refs, 2051 m_endCapLabels refs, "
     "2052 m_sideLabels refs, 2053 m_lateralLabels refs, 2054 m_maximumIndex whole=120, "
     "2055 m_relabelCaps whole, 2056 m_newCapLabels refs"},
    {"KYR::WeldPtBCParms",
     "8001 weldptparms ref"},
    {"KYR::Weld::WeldBeadParms",
     "1001 m_tangentAngle real=45.0"},
    {"KYR::Weld::JointSplit",
     "1001 m_splitType whole, 1002 m_numberOfSegments whole, 1003 m_angle real, 1004 m_length real, "
     "1005 m_masterJoint ref, 1006 m_joint refs, 1007 m_featureType whole, 1008 m_spacingLength real, "
     "1009 m_weldIdPrefix text, 1010 m_inheritance ref"},
    {"KYR::Weld::Joint",
     "1001 m_weldType whole, 1002 m_rootOpening real, 1003 m_side1Items refs, 1004 m_side2Items refs, "
     "1005 m_color whole, 1006 m_width whole, 1007 m_font whole, 1008 m_ipParentPartnameSet any, "
     "1009 m_brokenLinkData ref, 1010 m_useCallbackValues whole=1, 1011 m_isLongPoint whole, "
     "1012 m_angleBetween real, 1013 m_filletInfo ref, 1014 m_edgesPrepared whole, 1015 m_shapes list, "
     "1016 m_leaveLooseStartValue real, 1017 m_leaveLooseEndValue real"},
    {"KYR::Weld::SurfaceWeld",
     "0 m_volumeType whole, 1 m_length real, 2 m_area real, 3 m_estimatedVolume real, 6 m_projectionDirection list, "
     "201 m_curveTrackLabelTable ref"},
    {"KYR::Weld::Transform",
     "0 m_updateConnectedPartAttribute whole, 1 m_missingReference whole, 2 m_isConverting whole, "
     "1001 m_suffix text, 1002 m_translateCsys ref, 1003 m_xTranslateDistance ref, "
     "1004 m_yTranslateDistance ref, 1005 m_zTranslateDistance ref, 1006 m_saveFeatureName text, "
     "1007 m_connectedPartMethod whole"},
    {"KYR::Weld::EdgePrep",
     "1001 m_targetSide whole, 1002 m_multiBody whole"},
    {"KYR::WeldUDWGroupBodyParms",
     "9001 m_bodies refs, 9002 m_evalEdges refs, 9003 m_connectedObjects ref"},
    {"KYR::Weld::JointmarkChildGuideParms",
     "4001 m_elementFrecs refs"},
    {"KYR::Weld::WeldBeadChildSizeParms",
     "5001 m_sketchOnPathDerivedOrigin list, 5002 m_sketchOnPathDerivedNormal list, "
     "5003 m_sketchOnPathDerivedTangent list"},
    {"KYR::Weld::EdgePrepInfo",
     "1001 m_position whole, 1002 m_thickness real, 1003 m_angle real, 1004 m_radius real"},
    {"KYR::Weld::FilletSizes",
     "1001 m_throatThickness real, 1002 m_legLength1 real, 1003 m_legLength2 real, "
     "1004 m_oppositeThroatThickness real, 1005 m_oppositeLegLength1 real, 1006 m_oppositeLegLength2 real"},
    {"KYR::Weld::PointMark",
     "1001 m_customTypeName text, 1002 m_weldType whole"},
    {"KYR::Weld::PointMarkPoint",
     "1001 m_customTypeName text, 1002 m_weldType whole, 1003 m_showSolids whole"},
    {"KYR::WeldFsetParms",
     "2001 collection_type whole"},
    {"KYR::Weld::PdmWeldDesignFeatureImplementation",
     "0 m_jtFile text, 101 m_weldState whole"},
};
// clang-format on

std::string form_of_value(const Attribute& a, const Value& v) {
    // The index of the variant picks the word, so this order has to match the alternatives of
    // Value: 1 is the integer, 2 the double, 3 the text and 4 the bytes. A new alternative in the
    // middle would rename all forms behind it, and one at the end needs a word here, or the array
    // is read past its end.
    const char* const plain[] = {"", "whole", "real", "text", "list"};
    // A reference is told apart by its type and not by its value, since a single one is packed as
    // an integer as well: index 1 gives ref, anything else refs.
    return !a.type->references ? plain[v.index()] : v.index() == 1 ? "ref" : "refs";
}

// Walks the attributes of one class in step with its text in stored_attributes. Number and name
// are compared for each entry, the form and a given default where an object can be made. It
// returns void because the ASSERT macros of GoogleTest leave by a plain return.
void compare_attributes(const Class& c, const std::string& expected) {
    // A fresh object holds the defaults, which is why the values read from it below can be
    // compared with the table. A class with no create function gives a null pointer, and then only
    // numbers and names are checked. The object is owned here and deleted on return.
    const std::unique_ptr<Object> object = c.create ? c.create() : nullptr;
    // Sorted in a copy, since the class is const and keeps its attributes in the order of
    // registration. The entries in the table are written by rising number, so the first piece of
    // text meets the attribute with the lowest number, whatever order they were registered in.
    std::vector<Attribute> own = c.own;
    std::sort(own.begin(), own.end(), [](const Attribute& a, const Attribute& b) { return a.number < b.number; });
    std::istringstream lines(expected);
    std::size_t i = 0;
    // Splits at commas; std::ws eats the blanks after a comma, and after the last piece the read
    // fails and ends the loop. The walk is by position, so an attribute with a number between two
    // listed ones shifts all that follow, and each of them is reported.
    for (std::string line; std::getline(lines >> std::ws, line, ','); ++i) {
        // Has to come before own[i], which would be out of range. It leaves this function only, so
        // the caller goes on with the next class.
        ASSERT_LT(i, own.size()) << line << " is missing";
        const Attribute& a = own[i];
        std::istringstream words(line);
        std::string number, name, form;
        // The words are split at blanks, so a default must stand directly behind its form: "2054
        // m_maximumIndex whole=120" gives the form whole=120, which is taken apart further down.
        words >> number >> name >> form;
        EXPECT_EQ(std::to_string(a.number) + ' ' + a.name, number + ' ' + name);
        // Number and name are settled by now. The word any leaves the form open, as for
        // m_ipParentPartnameSet, and without an object there is no member to read.
        if (!object || form == "any") continue;
        // Reads through the attribute's type, which turns the raw member into a Value, so one loop
        // serves every kind of member.
        const Value value = a.type->get(a.member(*object));
        const auto equals = form.find('=');
        // Without an equals sign find gives npos, and substr then returns the whole word. With
        // real=45.0 the sign is at 4, so real is compared here and 45.0 goes on to stod.
        EXPECT_EQ(form_of_value(a, value), form.substr(0, equals)) << a.name;
        if (equals == form.npos) continue;
        const double preset = std::stod(form.substr(equals + 1));
        // Whole numbers are converted so that one comparison in double serves both kinds; 120 is
        // exact there. For text or a list std::get would throw, so a default can be written only
        // where the value is an integer or a real.
        EXPECT_EQ(value.index() == 1 ? static_cast<double>(std::get<1>(value)) : std::get<double>(value), preset)
            << a.name;
    }
}
} // namespace

TEST(Classes, AreRegisteredUnderTheNamesAndNumbersOfThePartFiles) {
    for (const Expected& e : classes) {
        const Class* c = Class::of_name(e.name);
        // Nothing below can be read from a null class, so it is reported and passed over. The loop
        // goes on, and one run lists all classes that are missing.
        if (!c) {
            ADD_FAILURE() << e.name << " is missing";
            continue;
        }
        SCOPED_TRACE(e.name);
        EXPECT_EQ(c->name, e.name);
        EXPECT_EQ(c->parent->name, e.parent);
        // Clips the number at run: 1000 stays 1000 and must match exactly, while 2147483700
        // becomes 2147483648 and equals the bound in the table. Which number a class gets in the
        // upper range is thus left open.
        EXPECT_EQ(std::min(c->number, run), e.number);
        EXPECT_EQ(c->kind, e.kind);
        // Looks at the first character, so an empty text means that the class is its own group.
        // PointMark therefore expects KYR::Weld::PointMark and not KYR::Weld::Jointmark, the group
        // of its parent.
        EXPECT_EQ(c->group, *e.group ? e.group : e.name);
        EXPECT_EQ(c->version, e.version);
        const bool older = c->group == "KYR::WELD";
        // Classes of this group must also have their name without the five characters of KYR:: as
        // their one former name, so KYR::WeldPtParms has WeldPtParms. For all others in the table
        // the list has to be empty, and a former name added to one of them fails here until this
        // rule is widened.
        EXPECT_EQ(c->former_names, older ? std::vector{c->name.substr(5)} : std::vector<std::string>{});
        // A class without an entry has its attributes left uncompared here. The keys must be
        // spelled like the names in classes, since a key that matches no row is not looked up.
        if (const auto a = stored_attributes.find(e.name); a != stored_attributes.end())
            compare_attributes(*c, a->second);
    }
}

TEST(Classes, GiveNoAttributeNumberTwice) {
    // Goes over the whole registry instead of the table above, so a class is covered as soon as it
    // is registered, with no line added here.
    for (const Class* c : Class::all()) {
        // The set is new for each class, so a number may occur again in a subclass: PointMark and
        // its parent JointmarkParms both have a 1001. Inside one class a second insert of the same
        // number returns false, and the message names the attribute that came later.
        std::set<int> numbers;
        for (const Attribute& a : c->own) { EXPECT_TRUE(numbers.insert(a.number).second) << c->name << ' ' << a.name; }
    }
}

TEST(Classes, AreKnownToScriptsBelowTheirSuperclassesAndExportEachMember) {
    // On the left stands the superclass in full, on the right the names below it without their
    // common prefix. Adjacent literals are joined just as they stand, so a line that is continued
    // must end in a blank, or two names run into one and the lookup fails.
    const std::pair<const char*, const char*> families[] = {
        {"QVOpen.Builder",
         "AutoPointBuilder AutoWeldSymbolsBuilder CharacteristicsBuilder ConnectedFaceFinderBuilder DatumCommonBuilder "
         "EasyPatternBuilder EdgePrepBuilder EdgePrepValuesBuilder ExportWeldBuilder InformationBuilder "
         "LocatorReferenceBuilder StructureWeldBuilder UserDefinedWeldBuilder WeldAdvisorBuilder WeldBeadBuilder "
         "WeldFillBuilder WeldFillStripBuilder WeldImportBuilder WeldLabelBuilder WeldPmiBuilder WeldPointBuilder "
         "WeldPreferenceBuilder"},
        {"QVOpen.Features.FeatureBuilder", "CompoundWeldBuilder FilletBuilder GrooveBuilder JointmarkBuilder "
                                           "PlugSlotBuilder TransformBuilder WeldGrooveBuilder"},
        {"QVOpen.TaggedObject",
         "ConnectionFinderBuilder DatumIconBuilder JointItemBuilder JointmarkFaceSetsBuilder JointmarkGuideBuilder "
         "JointmarkPointsBuilder WeldBeadPathBuilder WeldBeadSizeBuilder WeldObjectBuilder WeldPointExitBuilder"},
        {"QVOpen.QVObject", "CharacteristicsSelectionBuilder CharacteristicsValueBuilder"},
        {"QVOpen.Features.Feature",
         "AutoPoint CompoundWeld DatumPin DatumSurface Extract Groove JointmarkElement Jointmark PointMark WeldPoint"},
        {"QVOpen.Features.BodyFeature",
         "EdgePrep Fillet Fill PlugSlot PointMarkPoint Transform UserDefinedWeld WeldBead WeldGroove WeldJoint"},
        {"QVOpen.Features.CurveFeature", "SurfaceWeld"},
        {"QVOpen.TaggedObjectCollection", "WeldManager CustomManager"},
        {"QVOpen.TransientObject", "ConnectedPart"},
        {"QVOpen.Weld.DatumCommonBuilder", "DatumPinBuilder DatumSurfaceBuilder"},
        {"QVOpen.Weld.ExportWeldBuilder", "ExportWeldJointBuilder"},
        {"QVOpen.Weld.WeldJointBuilder", "JointExitBuilder"},
        {"QVOpen.Weld.JointmarkBuilder", "PointMarkBuilder"},
        {"QVOpen.Weld.JointmarkPointsBuilder", "PointMarkPointBuilder"},
        {"QVOpen.Weld.StructureWeldBuilder", "SurfaceWeldBuilder WeldJointBuilder"},
        {"QVOpen.IQVObject", "IFeature"},
    };
    for (const auto& [super, names] : families) {
        std::istringstream words(names);
        for (std::string name; words >> name;) {
            // The prefix is added whatever the superclass: Fillet is looked up as
            // QVOpen.Weld.Fillet although its superclass is QVOpen.Features.BodyFeature.
            KYR::JAM::Class* c = KYR::JAM::find_class("QVOpen.Weld." + name);
            // Ends the whole test, as c is read next; the names and families after this one are
            // then not tried.
            ASSERT_TRUE(c) << name << " is missing";
            // The direct superclass is meant. JointExitBuilder stands under WeldJointBuilder, that
            // one under StructureWeldBuilder, and that one under QVOpen.Builder, so a class put in
            // between has to be entered as a family of its own.
            EXPECT_EQ(c->super, super) << name;
            // The symbol of each member must be found by name in what is already loaded.
            // RTLD_DEFAULT uses the default search order, which sees exported symbols only, so a
            // function that is hidden or not defined gives null. EXPECT goes on after a failure,
            // so every absent symbol is listed.
            for (const auto& member : c->members)
                EXPECT_TRUE(dlsym(RTLD_DEFAULT, member->symbol.c_str())) << member->symbol;
        }
    }
}
