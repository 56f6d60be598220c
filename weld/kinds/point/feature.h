// The weld point: a feature that makes a point with a coordinate system where sheets are joined, held or measured. It
// comes in two classes, without and with a small body that shows it; WELDPT_get_weldpt_parms serves for both.
#pragma once
#include "weld/base/feature/discrete.h"
#include "weld/base/feature/weld_parms.h"
#include "weld/base/reconnect/moves_onto_plates.h"
#include "weld/kinds/point/record.h"
#include <functional>
#include <set>

namespace KYR {
using WeldPtBase = Weld::WeldIdentity<DIEDES_GENERIC_CURVE_PARMS>;
class WeldPtParms : public WeldPtBase, public Weld::DiscreteWeld, public Weld::MovesOntoPlates {
    OM_BEGIN(WeldPtParms, WeldPtBase)
    OM_PUBLIC
    enum class UpdateState { stored, following, frozen, edited }; // a frozen point is never placed again

    WELDPT_appl_data_s AskRecord() const;
    WELD_ITEM(6, 0, Integer, UpdateState, UpdateState)
    WELD_ITEM(6, 9, Integer, WELDPT_appl_data_s::Display, DisplayType)
    WELD_ITEM(6, 15, Integer, WELDPT_appl_data_s::Axis, FirstReference)
    WELD_ITEM(6, 16, Integer, WELDPT_appl_data_s::Axis, SecondReference)
    WELD_ITEM(6, 20, Integer, bool, LaidOnSheets) // when it was put there; a datum or measurement may lie beside them
    WELD_ITEM(7, 0, Tag, tag_t, InputPoint)
    WELD_ITEM(7, 4, Tag, tag_t, Csys)
    std::optional<Matrix3> GetSurroundings() const; // at the last build; an edit and new sheets forget it
    void SetSurroundings(const std::optional<Matrix3>&);
    std::array<EXP_expression*, 4> AskGuideCurveExpressions() const; // offset, start, end, spacing; null: not stored
    std::array<EXP_expression*, 3> AskTranslateExpressions() const;

    // Nobody has chosen its axes. Each stored record takes the flag back.
    bool GetWeldCsysDefault() const;
    void SetWeldCsysDefault(bool);
    bool IsWeldCsysDefault() const; // and they are those of the part, unless it is a nut or a stud

    // The weld points that are images of the point, and theirs.
    static std::set<tag_t> FindChildren(tag_t point);

    const Weld::WeldTraits& Traits() const override;
    int Kind() const override;
    int SetKind() const override { return Weld::Kind::none; }
    tag_t AskPoint() const override; // the final point; 0 before the first build
    tag_t AskCoordinateSystem() const override { return GetCsys(); }
    bool IsMirrored() const override;
    bool IsReservedTitle(std::string_view) const override;
    Weld::ConnectedParts AskConnectedParts() const override;
    Weld::OwnFaces AskOwnFaces(bool check_run) const override;
    WELD_face_sets AskStack() const override;
    std::optional<Weld::WeldMatrix> AskOwnMatrix() const override;
    std::optional<Weld::PlaceInOpening> AskPlaceInOpening(tag_t face, const Point3& shown) const override;
    Point3 AskPlaceOnSheet(tag_t face, const Point3& shown) const override;
    void MoveOnto(tag_span) override; // the faces that it has by then
    bool LinksBroken() override;

    std::string GetName() override { return Traits().genericName; }
    std::string ask_feature_name() { return LinksBroken() ? "RETAINED_WELD_PT" : "WELD_PT"; }
    std::string ask_icon() override;
    std::string ask_name_prefix() override;

    std::unique_ptr<ApplData> alloc_appl_data(FEATURE_RECORD*) override;
    int read_parms(bool, ApplData&) override;
    int populate_parms(FEATURE_RECORD*, ApplData&, int mode) override;
    int apply_feature(ApplData&) override;
    int ask_parents(int flag, OM::Set&) override;
    int TransformGeometry(FEATURE_RECORD&, const Matrix4&) override;
    int Checker(FEATURE_RECORD&) override;
    void on_logged_as_dependent(OM::Object& deleted) override;
    int DeleteParms(FEATURE_RECORD&) override;
};

using WeldPtBCBase = Weld::WeldIdentity<DiedesGenericBCNewParms>;
// Adds the body, and leaves all else to the weld point that it owns.
class WeldPtBCParms : public WeldPtBCBase, public Weld::DiscreteWeld, public Weld::MovesOntoPlates {
    OM_BEGIN(WeldPtBCParms, WeldPtBCBase)
    OM_MEMBER(8001, OM::Owned<WeldPtParms>, weldptparms)
    OM_PUBLIC
    WeldPtParms* ask_weldptparms() const { return weldptparms; }             // null until a record was stored
    template <auto question, class... With> auto Ask(With&&... with) const { // before that nothing is answered
        using Answer = std::invoke_result_t<decltype(question), WeldPtParms&, With...>;
        return weldptparms ? std::invoke(question, *ask_weldptparms(), with...) : Answer();
    }

    const Weld::WeldTraits& Traits() const override;
    int Kind() const override { return weldptparms ? weldptparms->Kind() : Traits().kind; }
    int SetKind() const override { return Weld::Kind::none; }
    tag_t AskPoint() const override { return Ask<&WeldPtParms::AskPoint>(); }
    tag_t AskCoordinateSystem() const override { return Ask<&WeldPtParms::GetCsys>(); }
    bool IsMirrored() const override { return Ask<&WeldPtParms::IsMirrored>(); }
    bool IsReservedTitle(std::string_view t) const override { return Ask<&WeldPtParms::IsReservedTitle>(t); }
    Weld::ConnectedParts AskConnectedParts() const override { return Ask<&WeldPtParms::AskConnectedParts>(); }
    Weld::OwnFaces AskOwnFaces(bool check_run) const override { return Ask<&WeldPtParms::AskOwnFaces>(check_run); }
    WELD_face_sets AskStack() const override { return Ask<&WeldPtParms::AskStack>(); }
    std::optional<Weld::WeldMatrix> AskOwnMatrix() const override { return Ask<&WeldPtParms::AskOwnMatrix>(); }
    std::optional<Weld::PlaceInOpening> AskPlaceInOpening(tag_t face, const Point3& shown) const override {
        return Ask<&WeldPtParms::AskPlaceInOpening>(face, shown);
    }
    Point3 AskPlaceOnSheet(tag_t face, const Point3& shown) const override {
        return weldptparms ? weldptparms->AskPlaceOnSheet(face, shown) : shown;
    }
    void MoveOnto(tag_span) override; // the faces that it has by then
    bool LinksBroken() override { return Ask<&WeldPtParms::LinksBroken>(); }

    std::string GetName() override { return "WELD_POINTBC"; }
    std::string appl_generic_name() override { return Traits().genericName; }
    std::string ask_icon() override { return weldptparms ? weldptparms->ask_icon() : Icon(); }
    std::string ask_name_prefix() override { return weldptparms ? weldptparms->ask_name_prefix() : NamePrefix(); }

    std::unique_ptr<ApplData> alloc_appl_data(FEATURE_RECORD*) override;
    int read_parms(bool flag, ApplData& d) override { return Ask<&WeldPtParms::read_parms>(flag, d); }
    int populate_parms(FEATURE_RECORD*, ApplData&, int mode) override;
    BodyResult appl_create_body(ApplData&) override;
    int appl_post_update(FEATURE_RECORD&) override;
    int GetParentsFMIUniqueData(FEATURE_RECORD&, int flag, OM::Set& objects) override {
        return Ask<&WeldPtParms::ask_parents>(flag, objects);
    }
    int GetRMChildrenFMIUniqueData(FEATURE_RECORD& f, OM::Set& children) override {
        return Ask<&WeldPtParms::GetRMChildren>(f, children);
    }
    void on_logged_as_dependent(OM::Object& deleted) override { Ask<&WeldPtParms::on_logged_as_dependent>(deleted); }
    int DeleteFeatParmsFMIUniqueData(FEATURE_RECORD& f) override { return Ask<&WeldPtParms::DeleteParms>(f); }
    int Checker(FEATURE_RECORD& f) override { return weldptparms ? weldptparms->Checker(f) : 5; }
};
} // namespace KYR

KYR::WeldPtParms* WELDPT_get_weldpt_parms(const FEATURE_RECORD*); // null: no weld point
bool WELDPT_is_weldpt_type(const FEATURE_RECORD* f);
WELDPT_appl_data_s WELDPT_read_parms(FEATURE_RECORD*); // of anything but a weld point: a new record

// Makes the feature, of the class that its display type asks for, and puts it into the record; or stores the record in
// the feature that it names. After a code other than 0 the part is as it was.
int WELDPT_create_or_update_frec(WELDPT_appl_data_s&);
void WELDPT_build(WELDPT_appl_data_s&);                             // the same, and raises what the construction raised
void WELDPT_create_blanked_csys(WELDPT_appl_data_s&, Matrix3 axes); // for the record, at its point
void WELDPT_write_face_set_to_feature(tag_t object, const WELDPT_face_set_info_s&); // of the weld point behind it

// Null parameters answer 0.
tag_t WELDPT_get_final_point(const KYR::WeldPtParms* p);
tag_t WELDPT_get_csys(const KYR::WeldPtParms* p);
tag_t WELDPT_ask_frec_csys(const FEATURE_RECORD* f);
void WELDPT_set_csys(KYR::WeldPtParms& p, tag_t csys);
int WELDPT_get_fset_type(const KYR::WeldPtParms& p);
void WELDPT_blank_csys(tag_t csys, bool blank);

struct WELDPT_links {
    bool broken = false;      // a sheet is gone: the point is retained where it was
    bool out_of_date = false; // it counts as broken only because a link has yet to follow its source
};
WELDPT_links WELDPT_ask_links(const KYR::WeldPtParms&);
// After it was given more or fewer sheets on purpose: else it would go on missing one.
void WELDPT_renew_number_of_sheets(const KYR::WeldPtParms&);
bool WELDPT_are_links_broken(const KYR::WeldPtParms* p);
