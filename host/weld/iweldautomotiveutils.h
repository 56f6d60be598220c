// What the host's automotive code asks of the welding module, which publishes this interface. Other libraries rely on
// the order of the operations.
#pragma once
#include "host/feature/record.h"
#include "host/geometry/objects.h"
#include "host/system/library.h"
#include <set>

namespace KYR::Weld {
class CharacteristicsInherit;
class JointmarkElementParms;
class PointMarkPoint;
class SurfaceWeld;
} // namespace KYR::Weld
namespace KYR::WeldJA {
class CharacteristicsBuilder;
}

namespace KYR::Automotive {
struct WantedObjects {
    bool features = false, solids = false, curves = false, points = false;
};

class IWeldAutomotiveUtils {
  public:
    virtual void GetSurfaceWeldOutputCurves(const Weld::SurfaceWeld*, tag_list&) = 0;
    virtual bool IsJointmarkElement(const FEATURE_RECORD*) = 0;
    virtual bool IsWeldFeatureSet(const FEATURE_RECORD*) = 0;
    virtual void AskPointMarkDisplayObjects(const Weld::PointMarkPoint*, tag_list&) = 0;
    virtual tag_list GetFaceOccurrencesCollector(tag_t collector, tag_t part) = 0; // as that part shows them
    // From version 12000 on in the order of their numbers; before it sorted, each once.
    virtual void AskConnectedPartTitles(int version, tag_t, std::vector<std::string>& appended) = 0;
    virtual tag_t GetJointmarkElementSymbol(const Weld::JointmarkElementParms&, tag_t& symbol) = 0;
    virtual tag_t GetJointmarkElementPoint(const Weld::JointmarkElementParms&, tag_t& point) = 0;
    virtual void AssignJointConnectedPartAttributes(const std::string& title, tag_t joint) = 0;
    // Kind 1: by the preferences for welds, 2: for datums, 3: for measurements.
    virtual void AssignConnectedPartTitleAttributes(int kind, const std::string& title, tag_t weld, int minimum,
                                                    tag_t target) = 0;

    virtual void AssignConnectedPartTitleAttributes(int kind, const std::string& title, tag_t weld, int minimum,
                                                    tag_t target, bool sort) = 0;
    virtual int SewBodies(int error_mode, BV_span bodies, double tol, BV_ENTITY_t& sewn) = 0;
    virtual int PatchSheetBodyOpenings(int flags, bool all_loops, double max_width, double tol, BV_ENTITY_t sheet) = 0;
    virtual int FillSheetBodyHoles(double max_size, BV_span edges, double tol, double angle, BV_ENTITY_t sheet) = 0;
    virtual double AskArcWeldGridTopDisplay() = 0;
    virtual double AskArcWeldGridEndCapDisplay() = 0;
    virtual int InitializePreferences() = 0;
    virtual void CopyCharacteristicsInheritance(WeldJA::CharacteristicsBuilder*,
                                                const Weld::CharacteristicsInherit*) = 0;
    virtual void UpdatePointMarkDisplayInAssembly(bool show_solids) = 0;
    virtual bool AskBoundingBox(tag_t, Point3& centre, Matrix3& orientation) = 0;

    virtual bool AskNonManifoldVertices(BV_ENTITY_t body, std::set<BV_ENTITY_t>&) = 0; // true: it has some
    virtual void GetWeldsInPart(tag_t part, const std::set<int>& categories, const WantedObjects&,
                                tag_list& appended) = 0;
    virtual int PopulatePreferenceObject(bool) = 0;
    virtual int AskWeldObjectLayer() = 0;
    virtual int AskDatumObjectLayer() = 0;

  protected:
    ~IWeldAutomotiveUtils() = default;
};

inline IWeldAutomotiveUtils* WeldAutomotiveUtils() { // null: the module is not loaded
    return System::GetInterface<IWeldAutomotiveUtils>("libseam");
}
} // namespace KYR::Automotive
