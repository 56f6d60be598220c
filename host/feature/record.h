// Feature records: what a part knows of each feature, their one order, and how they are made, edited and suppressed.
#pragma once
#include "host/feature/parms.h"
#include "host/kernel/entity.h"
#include "host/part/body.h"
#include <span>

struct FREC_diagnostic {
    int code;
    std::string text;
    int level; // 0 failure, 1 information, 2 warning
};

namespace KYR {
struct Build;
struct FeatureOrder;
class FEATURE_RECORD : public ENTITY {
    OM_BEGIN(FEATURE_RECORD, ENTITY)
    OM_MEMBER(1, OM::Owned<FEATURE_PARMS>, m_parms)
    OM_MEMBER(2, std::uint64_t, m_place) // its place in the order of the part; grows with gaps
    OM_MEMBER(3, bool, m_current)        // new features come behind this one
    OM_MEMBER(4, std::vector<OM::Ref<BREF>>, m_bodies)
    // Bodies changed in place. `before` is the state that the features before this one left, null while this feature's
    // change is not in the body; `after` is kept instead, to know the faces again.
    OM_MEMBER(5, std::vector<OM::Ref<BREF>>, m_changed)
    OM_MEMBER(6, std::vector<BV_ENTITY_t>, m_before)
    OM_MEMBER(7, std::vector<BV_ENTITY_t>, m_after)
    OM_MEMBER(8, std::vector<int>, m_diagnosticCodes)
    OM_MEMBER(9, std::vector<std::string>, m_diagnosticTexts)
    OM_MEMBER(10, std::vector<int>, m_diagnosticLevels)
    OM_MEMBER(11, int, m_lastError)
    OM_MEMBER(12, bool, m_suppressed)
    OM_MEMBER(13, int, m_algorithmVersion)
    OM_MEMBER(14, int, m_version)
    OM_MEMBER(15, std::vector<OM::Ref<FEATURE_RECORD>>, m_attached)
    OM_MEMBER(16, int, m_nextLabel, 1)
    OM_MEMBER(18, int, m_operations)           // of the kernel, in the last build: the same number tells the same steps
    OM_MEMBER(19, std::vector<double>, m_seen) // the picked faces and edges as the last build saw them
    OM_MEMBER(20, std::vector<double>, m_abroad)     // what it took from other parts, and where that lay
    OM_MEMBER(17, std::vector<BV_ENTITY_t>, m_looks) // what its own bodies were like when it was suppressed
    OM_PUBLIC
    FEATURE_PARMS* GetParms() const { return m_parms; }
    void ReplaceParms(FEATURE_PARMS&); // the old object stays until the caller deletes it
    // An attached feature follows this one: it is deleted and suppressed with it.
    std::vector<FEATURE_RECORD*> AskAttached() const;
    bool HasLostAttached() const; // one was deleted; what is not loaded isn't lost
    void Attach(FEATURE_RECORD&);
    void Detach(FEATURE_RECORD&);
    bool IsAttached() const; // to another feature

    std::vector<FREC_diagnostic> AskDiagnostics() const;
    void SetDiagnostics(const std::vector<FREC_diagnostic>&);
    const std::vector<OM::Ref<BREF>>& AskBodies() const { return m_bodies; }
    void SetBodies(std::vector<OM::Ref<BREF>> b) { set(m_bodies, std::move(b)); }
    bool IsSuppressed() const { return m_suppressed; }
    void SetSuppressed(bool);
    int AskLastError() const { return m_lastError; }               // of the last build; 0: it succeeded
    int AskAlgorithmVersion() const { return m_algorithmVersion; } // of the release that made it, as which it is built
    void SetAlgorithmVersion(int v) { set(m_algorithmVersion, v); }
    void SetVersion(int v) { set(m_version, v); }
    int AskNextLabel() const { return m_nextLabel; }
    void SetNextLabel(int n) { set(m_nextLabel, n); }

    ES_type entity_type() const override { return {205, 0}; }
    bool is_displayable() const override { return false; }
    static constexpr char journalClass[] = "QVOpen.Features.Feature";
    std::string ask_journal_class_name() const override; // that of its parameters, if they have one
    std::uint64_t time_stamp() const override;
    int rebuild() override;
    bool is_up_to_date() override;
    int post_update() override;
    void on_logged_as_dependent(OM::Object& deleted) override;
    void cascade_destroy() override;
    void on_loaded() override;

  private:
    friend struct Build;
    friend struct FeatureOrder;
};
template <class P> P* parms_of(const FEATURE_RECORD* f) { // null for no feature, and for parameters of another class
    return f ? dynamic_cast<P*>(f->GetParms()) : nullptr;
}
} // namespace KYR
using KYR::FEATURE_RECORD;

// ---- making and editing -------------------------------------------------------------------------------------------
// Each builds at once; the post-update follows with the next update. What a construction raises reaches the caller as
// it was raised, with its text and its place, and then everything is as it was before.

FEATURE_RECORD& FREC_create(const KYR::OM::Class& parms, KYR::ApplData&); // in the work part
FEATURE_RECORD& FREC_create(KYR::FEATURE_PARMS&);
void FREC_edit(FEATURE_RECORD&, KYR::ApplData&);
void FREC_rebuild(FEATURE_RECORD&); // during its own build: nothing
// The record alone, behind the current feature, which it becomes; and what builds it then.
FEATURE_RECORD& CM_create_frec(KYR::FEATURE_PARMS&, tag_t part = 0);
void FREC_first_build(FEATURE_RECORD&);
void CM_create_brep_frecs(tag_t part); // for each body without a feature, such as an imported one

// ---- bodies and outputs -------------------------------------------------------------------------------------------

tag_t FREC_ask_body_eid(const FEATURE_RECORD&); // the first body; 0 for none, and while suppressed
std::vector<tag_t> FREC_ask_body_eids(const FEATURE_RECORD&);
std::vector<KYR::BREF*> FREC_ask_brefs(const FEATURE_RECORD&); // also while suppressed
void FREC_replace_brefs(FEATURE_RECORD&, const std::vector<KYR::BREF*>&);
std::vector<KYR::BREF*> FREC__ask_modify_brefs(const FEATURE_RECORD&); // bodies that it changes in place
// Kernel bodies of the build that is running; what is left of them afterwards becomes the bodies of the feature.
void FREC_set_tool_bodies(FEATURE_RECORD&, BV_span);
std::vector<BV_ENTITY_t> FREC_ask_last_bodies(const FEATURE_RECORD&); // for a build that leaves them as they were
std::vector<tag_t> FREC_ask_rm_children(const FEATURE_RECORD&);       // what it makes besides bodies, in order

// The feature that has the object among its bodies, faces, edges or outputs; for a smart object that no feature makes,
// the first one that refers to it. An occurrence counts as its prototype.
FEATURE_RECORD* MOD_UI_ask_frec_of_disp_entity(tag_t);
// Direct or, with `recurse`, all later features that have it as a parent, in feature order.
std::vector<FEATURE_RECORD*> MODL_ask_feature_dependents(FEATURE_RECORD&, bool recurse);

// ---- order --------------------------------------------------------------------------------------------------------

std::vector<FEATURE_RECORD*> FREC_ask_all_frecs_of_part(tag_t part);
tag_t ES_cycle_frecs(tag_t part, tag_t before); // the next one; 0 stands before the first and behind the last
int FREC_ask_time_stamp(const FEATURE_RECORD&); // its position, from 1
void FREC_sort_frecs(std::vector<FEATURE_RECORD*>&);
std::vector<FEATURE_RECORD*> FREC_ask_features_after_frec(const FEATURE_RECORD&);
// Moves features, in the order given, directly before another one. What is built in a new order is out of date.
void FREC_insert_feature_no_checking(FEATURE_RECORD& before, std::span<FEATURE_RECORD* const> moved);
FEATURE_RECORD* CM_part_get_current_feature(tag_t part);
void CM_part_set_current_feature(FEATURE_RECORD&);

// ---- state --------------------------------------------------------------------------------------------------------

void FREC_log_diagnostic(FEATURE_RECORD&, int code, const std::string& text = {},
                         int level = 2); // no text: that of the code
bool SUP_ask_suppress_frec(const FEATURE_RECORD&);
void SUP_suppress_feature_list(std::span<FEATURE_RECORD* const>, bool suppress);
std::string FREC_ask_proper_name(const FEATURE_RECORD&);    // "Fillet Weld(3)"
std::string FREC_ask_displayed_name(const FEATURE_RECORD&); // the name that the user gave it, else that one

inline constexpr int FREC_release = 189900;
int AlgorithmVersionGet(); // of the feature that is being built, else FREC_release
