// What annotation asks of the welding module, which publishes this interface. Other libraries rely on the order of the
// operations. An occurrence stands for its prototype; what is of another kind gets 0, false or an empty answer.
#pragma once
#include "host/geometry/objects.h"
#include "host/system/library.h"
#include "host/weld/weld_symbols.h"
#include <array>

// The records of the module: who uses an operation that names one includes the module's header.
struct FILLWELD_appl_data_s;
struct FILLWELD_path;
struct GWELD_appl_data_s;
struct GWELD_preview_data_s;
struct PLUGSLOT_appl_data_s;
struct WELD_face_sets;
struct WELD_jointmark_info;
struct WELD_weld_info;
struct WELDPT_appl_data_s;
struct WELDPT_set_members;
namespace KYR {
class FEATURE_RECORD;
class WeldGrooveBCParms;
namespace Weld {
struct PathBody;
struct PathBodyInput;
enum class JA_POINTMARK_BUILDER_WeldTypes;
} // namespace Weld
} // namespace KYR

namespace KYR::Ann {
struct EdgePrepData { // of one plate; angles in DEGREES
    struct Step {
        double angle = 0, depth = 0;
    };
    double root_opening = 0;
    Step lower{}, middle{}, upper{}, lower_chamfer{}, upper_chamfer{};
    FEATURE_RECORD* feature = nullptr;
};
using FilletSizes = std::array<double, 6>; // throat and both legs; then the same of the opposite side
struct SplitSpacing {
    int joints = 0;
    double length = 0, spacing = 0;
};
enum class BevelShape { none, j, u };
struct CompoundSides {
    FEATURE_RECORD* owner = nullptr; // null: the weld is in no compound weld
    tag_list side1{}, side2{};
    bool staggered = false;
};
enum FormType { // what GetWeldObjectFormType answers, as far as symbols tell them apart
    no_form = -1,
    first_spot_form = 94,
    last_spot_form = 104,
    groove_form,
    fillet_form,
    joint_form = 110,
    plug_slot_form = 113,
    surface_form,
    first_later_spot_form = 132 // of all points that have come since
};

class IWeldAnnUtils {
  public:
    using Feature = FEATURE_RECORD*;

    virtual bool IsWeldPointFeature(Feature) = 0;
    virtual bool IsWeldFeature(Feature) = 0;
    virtual WELDPT_set_members GetAllWeldPointParms(Feature set) = 0;
    virtual bool IsEdgePrepObject(tag_t) = 0; // the symbol or a curve of an open edge-preparation command
    virtual void RegisterAttributeCallbacks() = 0;
    virtual bool IsCompoundWeldFeature(tag_t) = 0;
    virtual CompoundSides FindOwningCompoundWeldAndSideInfo(tag_t weld) = 0;
    virtual Feature GetFeatureFromBody(tag_t) = 0;
    virtual Feature AskJointmarkFeature(Feature) = 0;
    virtual bool IsWeldJointSplit(Feature) = 0;

    virtual bool HasBackingFace(tag_t curve_or_edge_prep_object) = 0;
    virtual EdgePrepData AskSymbolEdgePrepData(tag_t edge_prep_object, int side) = 0;
    virtual bool AskSymbolFilletSizes(tag_t edge_prep_object, FilletSizes&) = 0;
    virtual int AskSymbolWeldFinish(tag_t edge_prep_object) = 0;
    virtual int AskSymbolWeldOtherSide(tag_t edge_prep_object) = 0;
    virtual tag_t AskGrooveWeldBody(tag_t feature) = 0;
    virtual tag_t AskUserDefinedWeldOfBody(tag_t) = 0;
    virtual bool IsGrooveWeldFeature(Feature) = 0;
    virtual int ReadGrooveWeldParms(GWELD_appl_data_s&) = 0;
    virtual int AskGroovePreviewInfo(GWELD_appl_data_s&, GWELD_preview_data_s&) = 0;

    virtual int ReadGrooveWeldParmsOfTransform(GWELD_appl_data_s&) = 0; // the record then names the original weld
    virtual int ReadFilletWeldParmsOfTransform(FILLWELD_appl_data_s&) = 0;
    virtual bool IsFilletWeldFeature(Feature) = 0;
    virtual FILLWELD_path CreateFilletWeld(FILLWELD_appl_data_s&) = 0;
    virtual Weld::PathBody CreatePathBody(const Weld::PathBodyInput&) = 0;
    virtual bool IsWeldBead(Feature) = 0;
    virtual bool IsWeldFill(Feature) = 0;
    virtual void AskCurveEdgePrepData(tag_t curve, int side, EdgePrepData&) = 0; // untouched when it is of no joint
    virtual bool IsMasterJointLimited(Feature) = 0;
    virtual bool AskCurveFilletLengths(tag_t curve, FilletSizes&) = 0;

    virtual Annot::Symbol AskCurveWeldOtherSide(tag_t curve) = 0;
    virtual Annot::FinishMethod AskCurveWeldFinish(tag_t curve) = 0;
    virtual SplitSpacing AskSplitSpacing(tag_t curve) = 0; // of a skip joint
    virtual BevelShape AskBevelShape(tag_t curve) = 0;
    virtual bool IsExtractPilo(Feature) = 0;
    virtual bool IsExtractDumb(Feature) = 0;
    virtual WeldGrooveBCParms* AskGrooveParms(Feature) = 0; // null: new ones, which belong to the caller
    virtual bool IsSurfaceWeld(Feature) = 0;
    virtual bool IsPointMarkPoint(Feature) = 0;
    virtual int ReadWeldPointParms(WELDPT_appl_data_s&) = 0;

    virtual void FreeWeldPointApplData(WELDPT_appl_data_s&) = 0;
    virtual tag_t AskDatumDefiningCollector(Feature) = 0;
    virtual std::string AskDatumCustomTypeName(Feature) = 0;
    virtual void AskDatumDisplayEntities(Feature, tag_list& appended) = 0;
    virtual void AskDatumCustomCharacteristics(Feature, std::vector<std::string>&) = 0; // untouched for no datum
    virtual tag_list AskDatumTransforms(Feature) = 0;
    virtual bool AskTransformWeldType(Feature, int& type) = 0;
    virtual int AskFeatureSetType(tag_t) = 0;
    virtual bool IsPointMark(Feature) = 0;
    virtual WELD_weld_info AskSpotWeldInfo(tag_t weld) = 0;

    virtual std::vector<Feature> LocateWelds(tag_t part, int kind) = 0;
    virtual WELD_weld_info AskSeamWeldInfo(tag_t weld) = 0;
    virtual WELD_jointmark_info AskJointmarkWeldInfo(tag_t feature) = 0;
    virtual int ConvertToFilletWeldParms(Feature, bool) = 0;
    virtual void ConvertUdoCompoundWelds(tag_t part) = 0;
    virtual WELD_face_sets GetNewSpotWeldFaces(tag_t weld_point) = 0;
    virtual std::optional<Attr::Attr> ReadAttribute(tag_t, const std::string& title) = 0;
    virtual tag_t AskJointmarkMasterFeature(tag_t) = 0;
    virtual bool AskPointMarkWeldType(tag_t, Weld::JA_POINTMARK_BUILDER_WeldTypes&) = 0;
    virtual bool IsPointMarkPoint(const FEATURE_RECORD*) = 0;

    virtual bool IsPointMark(const FEATURE_RECORD*) = 0;
    virtual int GetWeldObjectFormType(tag_t) = 0;
    virtual std::vector<Feature> GetCompoundWeldOwners(std::span<const Feature>) = 0;
    virtual bool IsCompoundWeldMember(Feature, Feature compound) = 0;
    virtual bool IsWeldObject(tag_t) = 0;
    virtual bool IsWeldPlugSlot(Feature) = 0;
    virtual void ReadPlugSlotParms(Feature, PLUGSLOT_appl_data_s&) = 0;
    virtual int ReadPlugSlotParmsOfTransform(Feature, PLUGSLOT_appl_data_s&) = 0;
    virtual bool IsUserDefinedWeld(Feature) = 0;

  protected:
    ~IWeldAnnUtils() = default;
};

// The sign that was chosen for the arrow side of a joint, of which the operations above tell only U and J.
class IJointSigns {
  public:
    virtual Annot::Symbol AskArrowSide(tag_t curve_or_edge_prep_object) = 0;

  protected:
    ~IJointSigns() = default;
};

inline IWeldAnnUtils* WeldAnnUtils() { return System::GetInterface<IWeldAnnUtils>("libseam"); } // null: not loaded
} // namespace KYR::Ann
