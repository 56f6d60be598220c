// One location of a jointmark under edit, which the commit makes into one element feature.
//
// The point and the symbol that it shows are its own, and go with it; the feature gets others.
#pragma once
#include "weld/kinds/mark/element.h"
#include "weld/kinds/mark/finishing.h"
#include "weld/kinds/mark/guide_builder.h"
#include "weld/kinds/mark/panels.h"

namespace KYR::WeldJA {
struct OnGuide {
    int index = -1;       // in its row
    double fraction = -1; // of the length
    Weld::PointPosition position{};
    RowSettings row{};
};
struct Location { // in the part of the builder
    Point3 point{};
    Matrix3 axes{}; // before angle and reversal
    std::string angle = "0";
    bool reverse = false;
    std::optional<Matrix3> fixed_axes{}; // the user's
    tag_t reference = 0;                 // the point that it lies at, or the mark that it is an image of
    int face_set = 0;                    // that gives its normal
    tag_t face_below = 0;                // of an existing point
    JointmarkGuideBuilder* guide = nullptr;
    OnGuide on_guide{};
    FEATURE_RECORD* element = nullptr; // that it is the new place of,
    FEATURE_RECORD* mapping = nullptr; // or that it takes from another jointmark,
    FEATURE_RECORD* like = nullptr;    // or has just the characteristics of

    void TurnLike(const Weld::JointmarkElementParms&);
};
Location LocationOf(FEATURE_RECORD& element);
OnGuide OnGuideOf(const Weld::JointmarkElementParms&);

struct Destination { // what a commit has ready for an element, in the work part
    FEATURE_RECORD* master = nullptr;
    const Weld::Panels& panels; // none: the element keeps those that it knows
    Matrix4 way{};              // from the part of the builder
};

class JointmarkPointsBuilder : public JAX_BUILDER {
    OM_BEGIN(JointmarkPointsBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.JointmarkPointsBuilder")
    OM_MEMBER(0, OM::Owned<POINT>, m_point)
    OM_MEMBER(1, OM::Tag, m_givenPoint) // by the user
    OM_ATTRIBUTE(2, OM::Owned<EXP_expression>, Angle, m_angle)
    OM_MEMBER(3, bool, m_flipDirection)
    OM_ATTRIBUTE(4, OM::Owned<SELECT_OBJECT>, MappingFeature, m_mappingFeature)
    OM_ATTRIBUTE(5, OM::Ref<JointmarkGuideBuilder>, GuideBuilder, m_guideBuilder)
    OM_MEMBER(6, OM::Tag, m_parentBuilder)
    OM_ATTRIBUTE(7, OM::Ref<OM::Object>, Reference, m_reference)
    OM_MEMBER(8, Matrix3, m_axes)
    OM_ATTRIBUTE(10, OnGuide, OnGuide, m_onGuide)
    OM_MEMBER(12, Matrix3, m_inputAxes)
    OM_MEMBER(13, OM::Tag, m_symbolDefinition)
    OM_ATTRIBUTE(14, OM::Ref<FEATURE_RECORD>, ElementFrec, m_elementFrec)
    OM_MEMBER(15, OM::Owned<CURVE>, m_symbol)
    OM_MEMBER(17, OM::Owned<POINT>, m_initialPoint)        // carries its characteristics,
    OM_MEMBER(18, OM::Owned<POINT>, m_initialPointMapping) // and this one those of the mapping feature
    OM_MEMBER(19, bool, m_inherits)                        // they are those of another mark, not of the command
    OM_ATTRIBUTE(20, bool, ItemSelected, m_itemSelected)
    OM_ATTRIBUTE(21, bool, AutoId, m_autoId, true)
    OM_ATTRIBUTE(34, bool, ShowMissingProjectionMessage, m_showMissingProjectionMessage)
    OM_ATTRIBUTE(35, int, FaceSetIndexForMatrix, m_faceSetIndexForMatrix)
    OM_ATTRIBUTE(36, OM::Tag, ExistingPointReferenceTag, m_existingPointReferenceTag)
    OM_PUBLIC
    void InitCreate(const JointmarkBuilder&); // it lies nowhere yet
    void Take(const Location&, tag_t symbol);
    int validate_nothrow() override;
    bool IsBuilderValid() const;

    // ---- its place
    tag_t GetPoint() const;
    void SetPoint(tag_t); // near its guide it goes onto that; with 0 it lies nowhere
    void SetPlace(tag_t point, const Matrix3& axes);
    Point3 Place() const { return m_point->GetPosition(); }
    void UpdateLocation(); // follows its guide, point or source

    // ---- its axes
    const Matrix3& Axes() const { return m_axes; }
    bool GetFlipDirection() const { return m_flipDirection; }
    void SetFlipDirection(bool); // the other selected locations are flipped too
    void Flip();
    void UpdateCsys(const Matrix3&);
    void UpdateCsysValuesFromCurrentCsys(); // the fixed ones of the command
    void UpdateSymbolCurve();               // its axes as its place gives them, and the symbol in those
    tag_t GetSymbol() const { return OM_ask_object_tag(m_symbol); }

    // ---- its feature
    FEATURE_RECORD* GetMappingFeatureFrec() const;
    FEATURE_RECORD* Target() const { return GetMappingFeatureFrec() ? GetMappingFeatureFrec() : m_elementFrec.get(); }
    tag_t GetInitialPointCharx() const; // the object that carries its characteristics
    bool TakesCommandCharacteristics() const { return !m_inherits && !GetMappingFeatureFrec(); }
    Weld::SourceMark Source() const; // of an image
    void ProcessMappingFeature(bool joins_master);
    void CreateElement(const Destination&); // builds it

    void Notify(OM::TaggedObject*) override;

  private:
    JointmarkBuilder& Parent() const;
    bool HasFixedAxes() const;
    void MoveTo(const Point3&);
    void SnapToGuide();
    void Turn();
    void ShowSymbol();
    POINT* NewCarrier(tag_t characteristics_of);

    void WriteSettings(Weld::JointmarkElementParms&, const Destination&) const;
    void WriteRow(Weld::JointmarkElementParms&, const Destination&) const;
    void WritePlace(Weld::JointmarkElementParms&, const Destination&) const;
    void WriteOwnInputs(Weld::JointmarkElementParms&, const Destination&) const;
    int SheetsFor(const Weld::JointmarkElementParms&, const Destination&) const;
    void WriteConnections(Weld::JointmarkElementParms&, const Destination&) const;
    tag_t ReferenceFor(const Weld::JointmarkElementParms&, const Destination&) const;
    void NameConnectedParts(FEATURE_RECORD&) const;
};
} // namespace KYR::WeldJA
