// Makes and edits adhesive fills: faces, an outline and a height.
//
// A commit makes one fill of a rectangle, one for each loop of a boundary, or one for each strip, and groups them in a
// weld feature set. Each fill gets copies of what was picked, so the builder stays as it is and can commit again.
#pragma once
#include "weld/base/characteristics/builder.h"
#include "weld/base/feature/identifiers.h"
#include "weld/base/geometry/seeds.h"
#include "weld/kinds/fill/record.h"

enum class JA_WELD_FILL_BUILDER_BoundaryMethodType { Rectangle, Curve };

namespace KYR::WeldJA {
class FillStripBuilder;

class FillBuilder : public JAX_FEAT_BUILDER {
  public:
    using BoundaryMethod = JA_WELD_FILL_BUILDER_BoundaryMethodType;

  private:
    OM_BEGIN(FillBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldFillBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SC_collector>, PlacementFace, m_placementFace)
    OM_MEMBER(1, OM::Ref<OM::Object>, m_orientation)
    OM_ATTRIBUTE(2, BoundaryMethod, BoundaryMethod, m_boundaryMethod)
    OM_ATTRIBUTE(3, bool, SubdivideRegion, m_subdivideRegion)
    OM_MEMBER(4, OM::Ref<OM::Object>, m_corner1)
    OM_MEMBER(5, OM::Ref<OM::Object>, m_corner2)
    OM_ATTRIBUTE(6, OM::Owned<SC_section>, Boundary, m_boundary)
    OM_ATTRIBUTE(7, OM::Owned<SC_section>, InnerBoundary, m_innerBoundary)
    OM_ATTRIBUTE(8, JA_WELD_FILL_BUILDER_WidthAlongType, WidthAlong, m_widthAlong)
    OM_ATTRIBUTE(9, double, Width, m_width)
    OM_ATTRIBUTE(10, double, ExtrudeHeight, m_extrudeHeight)
    OM_ATTRIBUTE(11, double, ExtendDistance, m_extendDistance) // for dialogs
    OM_ATTRIBUTE(12, OM::Owned<UICOMPJA_list>, FillStripList, m_fillStripList)
    OM_ATTRIBUTE(13, bool, UseSeedFace, m_useSeedFace, true)
    OM_ATTRIBUTE(14, bool, ChangeViewOrientation, m_changeViewOrientation) // for dialogs
    OM_ATTRIBUTE(15, double, DistanceTolerance, m_distanceTolerance)
    OM_ATTRIBUTE(16, OM::Owned<CharacteristicsBuilder>, Characteristics, m_characteristics)
    OM_PUBLIC
    int validate_nothrow() override;
    int commit_feature(FEATURE_RECORD*& fill_or_set) override;
    void ConvertFrecToBuilderData(FEATURE_RECORD* fill_or_set) override;
    bool CanHaveMultipleCommittedObjects() const override { return true; }
    bool IsEditingFset() const;

    tag_t GetOrientation() const { return OM_ask_object_tag(m_orientation); }
    tag_t GetCorner1() const { return OM_ask_object_tag(m_corner1); }
    tag_t GetCorner2() const { return OM_ask_object_tag(m_corner2); }
    void SetOrientation(tag_t t) { set(m_orientation, OM::Ref<OM::Object>::of(t)); }
    void SetCorner1(tag_t t) { set(m_corner1, OM::Ref<OM::Object>::of(t)); }
    void SetCorner2(tag_t t) { set(m_corner2, OM::Ref<OM::Object>::of(t)); }
    Weld::FillFrame GetFrame() const;
    void RiseAlong(const Vector3& direction); // the sides follow the straight edges of the face between the corners
    void RiseFromFace();                      // square to it, halfway between the corners

    FillStripBuilder* NewFillStrip(const Point3& center, double length); // joins the list
    void DeleteFillStrip(FillStripBuilder*);

  private:
    static constexpr auto Settings();                     // which the record has, too
    std::optional<Weld::Seed> SeedBetweenCorners() const; // nothing: a corner is missing, or all faces
    void set_up(FEATURE_RECORD* fill_or_set) override;
    using Features = std::vector<FEATURE_RECORD*>;
    struct Piece { // one fill that the commit is to leave
        SC_section* boundary = nullptr;
        FillStripBuilder* strip = nullptr;
        FEATURE_RECORD* fill = nullptr; // that it takes; null: a new one
    };
    std::vector<FillStripBuilder*> Strips() const;
    Weld_Fill_s ToRecord() const; // without a strip; it names the builder's own collector and sections
    std::vector<Piece> Plan(SC_section* boundary);
    static Features HandOut(Features fills, std::vector<Piece>&);
    FEATURE_RECORD& Create();
    void EditSet(FEATURE_RECORD& set);
    void EditFill(FEATURE_RECORD& fill);
    FEATURE_RECORD& CreateFeature(Weld_Fill_s, Weld::Identifiers&, tag_t design_feature = 0);
    void UpdateFeature(FEATURE_RECORD& fill, Weld_Fill_s, Weld::Identifiers&);
};
using FillBuilderFactory = OM::Factory<FillBuilder>;

// One strip of a subdivided fill: as wide as its builder says, and as long in that one's length direction.
class FillStripBuilder : public JAX_BUILDER {
    OM_BEGIN(FillStripBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldFillStripBuilder")
    OM_ATTRIBUTE(0, Point3, Center, m_center)
    OM_ATTRIBUTE(5, double, Length, m_length)
    OM_ATTRIBUTE(7, OM::Ref<FillBuilder>, ParentBuilder, m_parentBuilder)
    OM_ATTRIBUTE(8, OM::Ref<FEATURE_RECORD>, Frec, m_frec) // null: it has no fill yet
    OM_ATTRIBUTE(9, bool, ToBeDeleted, m_toBeDeleted)
    OM_PUBLIC
    enum class Side { negative = -1, positive = 1 };
    void InitCreate(FillBuilder& parent, const Point3& center, double length);

    // Across the strips both end on the nearest multiple of the width.
    void MoveToPoint(const Point3&);
    void MoveDelta(double along, double across);
    // The other end stays. None of these changes it by more than half its length: it stays as it is then.
    void ChangeLength(double by, Side);
    void Align(const FillStripBuilder& other, Side); // ends level with it
    void Join(const FillStripBuilder& other, Side);  // the same, but never shorter
    FillStripBuilder* Split();                       // answers the positive half

  private:
    double Overhang(const FillStripBuilder& other, Side) const; // how far that one reaches beyond this one
};
} // namespace KYR::WeldJA
