// Weld sheets: the sheet bodies where the faces of two to four panels lie on each other. Weld points and marks are laid
// out on them; they are no welds themselves.
#pragma once
#include "host/geometry/overlap.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/geometry/owned.h"
#include "weld/base/sheet/face_sets.h"

struct WELDSHEET_settings : KYR::ApplData {
    FEATURE_RECORD* frec = nullptr;
    JA_WELD_point_reference_sheet_type ref_sheet_type = reference_overlap;
    double distance_tol = 0;
    int algorithm = 1;
};
struct WELDSHEET_appl_data_s : WELDSHEET_settings {
    WELDPT_face_set_info_s face_set_info;
};
struct WELDSHEETNEW_appl_data_s : WELDSHEET_settings {
    tag_list collectors;             // one for each face set; they become the feature's
    bool allow_minimal_body = false; // the feature is made also when its faces do not overlap
};

namespace KYR {
namespace Weld {
tag_list FacesOf(const WELDPT_face_set_s&);        // with all that its links have made
OwnedList CopyFacesIntoPlace(const SC_collector&); // a sheet for each face, where the collector's part sees it

// What the two classes have in common. Host is the class that part files name as the parent.
template <class Host, class Record> class SheetFeature : public Host {
  public:
    std::string ask_icon() override { return "linkedcurve"; }
    std::string ask_name_prefix() override { return "Weld Sheet"; }
    std::string appl_generic_name() override { return "WELD_SHEET"; }
    bool CanBeCopied() override { return false; }
    bool IsMultiBodied() override { return true; }
    std::unique_ptr<ApplData> alloc_appl_data(FEATURE_RECORD* f) override {
        auto d = std::make_unique<Record>();
        d->frec = f;
        return d;
    }

  protected:
    void ReadSettings(WELDSHEET_settings& d) const {
        d.distance_tol = this->ask_distance_tol();
        d.algorithm = this->ask_algorithm_version();
    }
    void WriteSettings(const WELDSHEET_settings& d) {
        constexpr int weld_sheet = 21;
        this->set_parm_type(weld_sheet);
        this->set_distance_tol(d.distance_tol);
        this->set_algorithm_version(d.algorithm);
    }
};
} // namespace Weld

// Of weld points: the faces are those of its own part, or linked into it.
using WeldSheetBase = Weld::SheetFeature<DIEDES_GENERIC_BODY_PARMS, WELDSHEET_appl_data_s>;
class WeldSheetParms : public WeldSheetBase {
    OM_BEGIN(WeldSheetParms, WeldSheetBase)
    OM_PUBLIC
    static bool IsWeldSheetFrec(const FEATURE_RECORD* f) { return parms_of<WeldSheetParms>(f); }
    bool IsBrowseable(FEATURE_RECORD&, int) override { return false; }
    int populate_parms(FEATURE_RECORD*, ApplData&, int mode) override;
    int read_parms(bool, ApplData&) override;
    BodyResult appl_create_body(ApplData&) override;
};

namespace Weld {
// Of jointmarks: the face sets are collectors. When its faces no longer overlap it stays without bodies, and keeps the
// code for the marks on it to report.
using SheetNewBase = SheetFeature<DiedesGenericBCNewParms, WELDSHEETNEW_appl_data_s>;
class SheetNewParms : public SheetNewBase {
    OM_BEGIN(SheetNewParms, SheetNewBase)
    OM_PUBLIC
    static bool IsWeldSheetNew(const FEATURE_RECORD* f) { return parms_of<SheetNewParms>(f); }
    WELD_ITEM(1, 0, Integer, JA_WELD_point_reference_sheet_type, ReferenceSheetType)
    WELD_ITEM(1, 1, Integer, int, CachedUpdateErrorCode)
    WELD_ITEM(1, 2, Integer, bool, AllowMinimalBodyOnCreate)

    std::vector<SC_collector*> GetFaceCollectors() const; // null for one that is gone
    void ClearFaceSets();
    WELDPT_face_set_info_s GetFaceSetInfo() const;       // faces of other parts as the assembly shows them
    std::vector<tag_list> GetReferenceSheetInfo() const; // the faces of each of its bodies
    tag_list GetSheetFaces() const;                      // body after body
    tag_list GetSheetEdges() const;                      // its open boundary

    int populate_parms(FEATURE_RECORD*, ApplData&, int mode) override;
    int read_parms(bool, ApplData&) override;
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override;
    BodyResult appl_create_body(ApplData&) override;
    std::vector<ParentSelect> GetUIParents(FEATURE_RECORD&) override;
    bool IsBroken() override;
    bool IsRetained() override { return IsBroken(); }
    bool IsXformPilo() override;
};
} // namespace Weld
} // namespace KYR
