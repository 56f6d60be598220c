// The transform weld: a mirrored or translated copy of another weld's body, which follows that weld and finds the
// plates that it joins by itself. Copies of copies form a chain that ends at an ordinary weld, the root.
#pragma once
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/plates/ground.h"

enum class JA_WELD_TRANSFORM_BUILDER_TransformationTypes { Mirror, Translate };
// Whether the plates are searched round the copy, or wherever the faces of its parent are moved to.
enum class JA_WELD_TRANSFORM_BUILDER_ConnectedPartMethods { TransformBody, ParentFaces };

namespace KYR::Weld {
struct MovedSearch;
using ConnectedPartMethods = JA_WELD_TRANSFORM_BUILDER_ConnectedPartMethods;

struct TransformData : ApplData {
    SC_collector* collector = nullptr;        // picks the body of the parent
    tag_t plane = 0, csys = 0;                // one of them: of a mirror, of a translation
    std::array<EXP_expression*, 3> offsets{}; // along the axes of that system
    EXP_expression* connected_part_tolerance = nullptr;
    ConnectedPartMethods connected_part_method{};
};

PointAndFrame FrameInWorkPart(tag_t plane_or_csys); // one of a component counts where the assembly shows it

using TransformBase = WeldFeature<DiedesGenericShipWeldParms>;
class Transform : public TransformBase, public KnowsItsGround, public CopyOfWeld {
    OM_BEGIN(Transform, TransformBase)
    OM_ATTRIBUTE(1001, std::string, Suffix, m_suffix) // for other libraries
    OM_MEMBER(1003, OM::Ref<EXP_expression>, m_xTranslateDistance)
    OM_MEMBER(1004, OM::Ref<EXP_expression>, m_yTranslateDistance)
    OM_MEMBER(1005, OM::Ref<EXP_expression>, m_zTranslateDistance)
    OM_ATTRIBUTE(1006, std::string, SaveFeatureName, m_saveFeatureName) // of the root, for the day when that is gone
    OM_MEMBER(1002, OM::Ref<OM::Object>, m_translateCsys)
    OM_ATTRIBUTE(1007, ConnectedPartMethods, ConnectedPartMethod, m_connectedPartMethod)
    OM_ATTRIBUTE(0, bool, UpdateConnectedPartAttribute, m_updateConnectedPartAttribute) // search after the next build
    OM_ATTRIBUTE(1, bool, MissingReference, m_missingReference)                         // the last build kept the body
    OM_ATTRIBUTE(2, bool, IsConverting, m_isConverting)
    OM_PUBLIC
    // ---- the chain; all answer null, 0 or false where it ends early
    static bool IsTransform(const FEATURE_RECORD*);
    static bool IsValidFrecForTransform(const FEATURE_RECORD*);
    static FEATURE_RECORD* GetFrec(tag_t); // the weld that can be copied behind a feature or a body
    FEATURE_RECORD* GetWeldFrec() const;   // the parent
    FEATURE_RECORD* GetTopWeldFrec() const;
    static int GetWeldFeatureType(const FEATURE_RECORD*);     // the kind of a transform's root
    static int GetCharacteristicsType(const FEATURE_RECORD*); // the same; of another weld its own kind
    static bool IsBeadTransform(const FEATURE_RECORD*);
    static bool IsFillTransform(const FEATURE_RECORD*);
    static bool IsFilletTransform(const FEATURE_RECORD*);
    static bool IsGrooveTransform(const FEATURE_RECORD*);
    static bool IsPlugSlotTransform(const FEATURE_RECORD*);
    static bool IsUserDefinedTransform(const FEATURE_RECORD*);
    static bool IsGrooveTransformSingleFace(const FEATURE_RECORD*); // its parent is a groove in one bent plate
    static std::optional<std::string> GetDesignFeatureIcon(const FEATURE_RECORD*);
    static DesignMetaData CpdGetObjectInfo(tag_t weld); // of the design features of its copies

    // ---- geometry
    static tag_list GetBodiesFromFeatures(tag_span welds); // as the work part sees them, each once
    static SC_collector* CreateBodyCollector(tag_span bodies);
    static BV_list CreateBodyFromData(tag_span bodies, const TransformData&); // previews; they belong to the caller
    Matrix4 CreateTrans() const;                                              // from the root to here, in metres
    static void SetLayerAndReferenceSet(std::span<FEATURE_RECORD* const>);    // of grooves and of their links

    // ---- connected parts
    void StoreConnectedFaces(const Candidates&);
    std::array<tag_t, 2> GetConnectedFacesCollectors() const;
    int GetChecksumCode() const; // 0, 3630255 or 3630256
    void LoadParts() const;

    // The feature becomes a weld of its root's kind; `this` is gone then. Raises 3630268 without a root. The caller
    // takes back what a failure leaves.
    void ConvertParms(const Candidates&);

    // ---- what it answers
    TransformData Read() const;
    std::unique_ptr<ApplData> alloc_appl_data(FEATURE_RECORD*) override;
    int read_parms(bool, ApplData&) override;
    int populate_parms(FEATURE_RECORD*, ApplData&, int mode) override;
    const WeldTraits& Traits() const override;
    int AskKindOfOriginal() const override;
    WeldInputs Inputs() const override;
    std::string appl_generic_name() override;
    std::string ask_name_prefix() override;
    bool is_extraction() override { return true; }
    bool is_extract_dumb() override;
    int GetParentsFMIUniqueData(FEATURE_RECORD&, int flag, OM::Set&) override;
    int DeleteParms(FEATURE_RECORD&) override;
    void AddFacts(Facts&) override;
    DesignMetaData Get9KWFeatureSpecificMetaData() override;
    void AskExtractSourcesCascade(tag_list&) override;
    void AskExtractXformsCascade(tag_list&) override;

    BodyResult appl_create_body(ApplData&) override;
    void AfterBody(FEATURE_RECORD&, int code) override;
    int WriteAttributes(FEATURE_RECORD&) override;
    void Publish(FEATURE_RECORD&) override;
    void PostUpdateChecksums(bool) override;

    bool LinksBroken() override;
    FaceSets AskParentFaces() override;
    std::vector<tag_list> AskBaseFaces(tag_t body) override;
    std::vector<OwnedList> AskGround() const override; // that of its root, mirrored or moved along
    // What lies where the plates of the parent are mirrored or moved to.
    std::vector<Utils::ConnectionFinderResult> FindPlates(const Candidates&, double reach = 0) const override;
    tag_list AskConnectionFinderBodies() override; // none: the finder goes by the faces alone
    Point3 GetConnectionFinderCenterLocation() override;
    WeldFrame GetConnectionFinderWeldMatrix() override;
    tag_list UpdateFromConnectedFaceFinder(const FaceSets&, bool) override;

  private:
    enum Slot { inputs, outputs, tolerance };
    enum Input { parent_body, mirror_plane, first_faces, second_faces };
    SC_collector* Collector(Input) const;
    tag_t ParentXform() const;     // 0: the parent lies in the same part
    Matrix4 OwnMove() const;       // these three in metres: the mirror or translation,
    Matrix4 PlaceOfParent() const; // from the parent's part to this one,
    Matrix4 PlaceOfRoot() const;   // and from the root's
    // The components that show them when `own_use` shows this weld; 0: the displayed part itself.
    tag_t UseOfParent(tag_t own_use) const;
    tag_t UseOfRoot(tag_t own_use) const;
    MovedSearch SearchFor(const Matrix4& move, tag_t use) const; // the use in which the moved faces are shown
    MovedSearch SearchFromRoot() const;                          // for where its faces are moved to
    void WriteConnectedParts(FEATURE_RECORD&);
    bool LiesOffPlates(const FEATURE_RECORD& parent, const std::vector<tag_list>& own_plates) const;
    void NoteWhenOffPlates(FEATURE_RECORD&, const FEATURE_RECORD& parent);
};
} // namespace KYR::Weld
