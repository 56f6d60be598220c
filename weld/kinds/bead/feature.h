// The adhesive bead as a feature: it keeps its paths and sizes in two modules, and the way that it has found over its
// faces as a curve and a row of stations. A fixed bead is built from these again; an associative one finds them anew.
#pragma once
#include "weld/base/feature/shown.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/geometry/owned.h"
#include "weld/base/geometry/profile_body.h"
#include "weld/base/plates/ground.h"
#include "weld/base/reconnect/carriable.h"
#include "weld/kinds/bead/record.h"

namespace KYR::Weld {
class WeldBeadParentPathParms : public DIEDES_GEN_PARENT_MOD_PARMS {
    OM_BEGIN(WeldBeadParentPathParms, DIEDES_GEN_PARENT_MOD_PARMS)
    OM_PUBLIC
};
class WeldBeadParentSizeParms : public DIEDES_GEN_PARENT_MOD_PARMS {
    OM_BEGIN(WeldBeadParentSizeParms, DIEDES_GEN_PARENT_MOD_PARMS)
    OM_PUBLIC
};
class WeldBeadChildPathParms : public DIEDES_GEN_CHILD_MOD_PARMS {
    OM_BEGIN(WeldBeadChildPathParms, DIEDES_GEN_CHILD_MOD_PARMS)
    OM_PUBLIC
    void exchange(ItemIO&, Bead::Path&);
};
class WeldBeadChildSizeParms : public DIEDES_GEN_CHILD_MOD_PARMS {
    OM_BEGIN(WeldBeadChildSizeParms, DIEDES_GEN_CHILD_MOD_PARMS)
    OM_ATTRIBUTE(5001, Point3, SketchOnPathDerivedOrigin, m_sketchOnPathDerivedOrigin)
    OM_ATTRIBUTE(5002, Vector3, SketchOnPathDerivedNormal, m_sketchOnPathDerivedNormal)
    OM_ATTRIBUTE(5003, Vector3, SketchOnPathDerivedTangent, m_sketchOnPathDerivedTangent)
    OM_PUBLIC
    template <class IO> static void Rows(IO&, Bead::Size&, double position = 0); // ItemIO, or Carrying
    void exchange(ItemIO& io, Bead::Size& s) { Rows(io, s, GetPosition()); }
    WELD_ITEM(1, 3, DoubleLen, double, Position) // along the path, when the bead was last built
};

enum class ReduceFacesOption { all, touched };

using BeadBase = WeldFeature<DiedesGenericBCNewParms>;
class WeldBeadParms : public BeadBase, public Carriable, public KnowsItsGround, public MayBeFixed {
    OM_BEGIN(WeldBeadParms, BeadBase)
    OM_ATTRIBUTE(1001, double, TangentAngle, m_tangentAngle, 45.0)
    OM_PUBLIC
    static bool IsWeldBead(const FEATURE_RECORD*);
    static Bead::Size GetBeadCustomerDefaults(int index); // 0 to 4, for the work part
    static std::string GetCustomerDefaultTubeName();
    static std::string GetCustomerDefaultTriangleName();
    static std::string GetCustomerDefaultEllipseName();
    static std::string GetCustomerDefaultRectangleName();
    static void AddVolumeSeglenAttributes(FEATURE_RECORD&, tag_t centre_line); // of fills too; 0: it has none

    // ---- what it stores
    Bead::Record Read() const;
    template <class IO> static void Rows(IO&, Bead::Record&); // ItemIO, or Carrying
    void Write(Bead::Record); // forgets the stations, and approves what the next build makes

    struct Collectors {
        SC_collector *top, *bottom;
        Bead::Location location;
    };
    Collectors GetCollectors() const;
    std::vector<SC_section*> GetInputPathCollectors() const;
    std::vector<double> GetOffsetAlongNormalDistances() const; // one for each path
    tag_t GetPreviewPath() const;                              // the curve that the body follows
    std::vector<PathStation> GetPointsTangentsNormals() const; // along it; `up` is the normal of the face below
    bool AskReverseNormalCrossTangent() const;                 // the profile is mirrored

    // ---- what it answers
    const WeldTraits& Traits() const override;
    WeldInputs Inputs() const override;
    bool LinksBroken() override;
    bool FollowsPlates() const override { return Read().output == Bead::Output::Associative; }
    std::vector<ParentSelect> GetUIParents(FEATURE_RECORD&) override;
    bool ExpandSmartContainersDuringEdit() override { return true; }
    void on_logged_as_dependent(OM::Object& deleted) override;
    BodyResult appl_create_body(ApplData&) override;
    void NameWhatInterrupts(const Bead::Record&, BV_ENTITY_t body) const;
    int WriteAttributes(FEATURE_RECORD&) override;

    FaceSets AskParentFaces() override { return AskParentFaces(ReduceFacesOption::all); }
    FaceSets AskParentFaces(ReduceFacesOption); // of a whole body that was picked, the face that the bead touches
    std::vector<std::vector<tag_t>> AskBaseFaces(tag_t body) override;
    int GetConnectionFinderUseFaces() override; // when a plate is gone or has left it, its ground tells where that was
    std::vector<OwnedList> AskGround() const override;
    std::vector<tag_t> AskConnectionFinderBodies() override { return AskBodyIds(); }
    std::vector<tag_t> UpdateFromConnectedFaceFinder(const FaceSets&, bool) override;
    FEATURE_PARMS& Carried(Carry&) override;

  private:
    bool HasLostAPlate() const;
    bool HasSlidIntoABend();
    double WidestGap(); // between it and its plates
    std::vector<WeldBeadChildSizeParms*> GetSizeChildrenParms() const;
    void SetPreviewPath(tag_t);
    void SetStations(std::vector<PathStation>);
    void CreatePreviewPath(const Bead::Record&);
    ScratchCurves ProfileOf(const Bead::Record&, std::size_t size) const; // in the XY plane
    Owned Sweep(const Bead::Record&);
};
} // namespace KYR::Weld
