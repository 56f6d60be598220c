// One location of a point mark: a jointmark element that is a discrete weld of some type. In place of a symbol curve
// it has a small solid; the user sees either that or its point.
#pragma once
#include "weld/base/reconnect/moves_onto_plates.h"
#include "weld/kinds/mark/element.h"

namespace KYR::Weld {
class PointMarkPoint : public JointmarkElementParms, public MovesOntoPlates {
    OM_BEGIN(PointMarkPoint, JointmarkElementParms)
    OM_ATTRIBUTE(1001, std::string, CustomTypeName, m_customTypeName)
    OM_ATTRIBUTE(1002, JA_POINTMARK_BUILDER_WeldTypes, WeldType, m_weldType)
    OM_ATTRIBUTE(1003, bool, ShowSolids, m_showSolids)
    OM_PUBLIC
    static bool IsPointMarkPoint(const FEATURE_RECORD* f) { return parms_of<PointMarkPoint>(f); }
    PointMarkDefaults Defaults() const { return ReadWeldPointCustomerDefaults(m_weldType, ask_part()); }
    tag_list AskPointMarkDisplayObjects() const; // its point and its body, those that exist
    void UpdateFeatureDisplay();                 // shows the one of them that is chosen, and puts the other aside
    void MoveOnto(tag_span faces) override;
    void UpdateNameLocation(); // the name of the solid stands clear above it

    const WeldTraits& Traits() const override;
    int Kind() const override { return KindOfPointType(m_weldType); }
    Point3 AskPlaceOnSheet(tag_t face, const Point3& shown) const override;
    bool IsSpot() const override { return true; }
    bool StandsForItself() const override { return true; }
    tag_list AskShownObjects() const override { return AskPointMarkDisplayObjects(); }
    void ShowSolids(bool) override;
    std::string ask_icon() override;
    std::string ask_name_prefix() override;
    tag_t AskOwningBody() override;
    Exps appl_ask_exps(FEATURE_RECORD&) override { return {}; }
    void AskExtractXformsCascade(tag_list&) override;

    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override;
    int ApplyFeature(FEATURE_RECORD&, BuildMode) override { return 0; } // the solid needs the point first
    int WriteAttributes(FEATURE_RECORD&) override;
    void Publish(FEATURE_RECORD&) override;

  protected:
    bool HasSymbolCurve() const override { return false; }
    std::string WeldTypeText() const override { return AskWeldTypeText(m_weldType); }
    AxisTitles TitlesOfAxes() const override;

  private:
    tag_t Body() const { return Feature() ? FREC_ask_body_eid(*Feature()) : 0; }
    int PrismSides() const;
};

namespace Utils {
void UpdatePointMarkDisplayInAssembly(bool show_solids); // of those in visible components that leave it to the user
}
} // namespace KYR::Weld
