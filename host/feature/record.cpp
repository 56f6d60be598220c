// Feature records: making, editing, suppressing, deleting, and the questions about them.
#include "host/feature/record.h"
#include "host/feature/build.h"
#include "host/feature/order.h"
#include "host/feature/populate.h"
#include "host/feature/relations.h"
#include "host/feature/smart.h"
#include "host/om/refs.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/in_part.h"
#include "host/part/occurrence.h"
#include "host/system/cause.h"
#include "host/system/text.h"
#include <algorithm>

using namespace KYR;

// Keeps the record of each feature and what is done to it: creation, editing, suppression,
// deletion and its place in the part's order. A record owns its parameters and leaves the work
// peculiar to a kind of feature to them, while Build makes the bodies and FeatureOrder holds the
// order. A new record is first entered in the order, then its parameters are filled if data was
// given, then it is built, and last it is logged as created. Creating and editing run in an undo
// scope that is kept only when nothing was raised.
OM_REGISTER(KYR::FEATURE_PARMS, 0, KYR::OM::abstract_class | KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::BREP_PARMS, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::FEATURE_RECORD, 0, 0, "host", 1)

// ---- parameters: what the base does -------------------------------------------------------------------------------

FEATURE_RECORD* FEATURE_PARMS::AskFrec() const {
    // Parameters can be nested in other objects, so the search climbs from owner to owner until it
    // meets a record. Null means that they belong to no feature yet.
    for (OM::Object* o = ask_owner(); o; o = o->ask_owner())
        if (auto* f = dynamic_cast<FEATURE_RECORD*>(o)) return f;
    return nullptr;
}
// The feature itself is passed as the user, so that later features that change the same body are
// not taken for parents.
int FEATURE_PARMS::GetParents(FEATURE_RECORD& f, int, OM::Set& parents) {
    for (const tag_t t : ground_of(inputs_of(f), &f).features) parents.insert(t);
    return 0;
}
int FEATURE_PARMS::GetRMChildren(FEATURE_RECORD&, OM::Set& children) {
    for (const OM::Attribute* a : ask_class().references)
        a->type->references(a->member(*this), [&](tag_t& t, OM::Reference k) {
            // A reference to something that was made but no longer exists is left out, so callers
            // get only tags that can be found.
            if (k == OM::Reference::made && OM::find(t)) children.insert(t);
        });
    return 0;
}
int FEATURE_PARMS::DeleteParms(FEATURE_RECORD& f) {
    OM::Set made;
    GetRMChildren(f, made);
    for (const tag_t t : made) UPDATE_log_object_to_delete(t);
    for (const tag_t t : references_of(*this)) // stays while somebody else uses it
        if (const OM::Object* o = OM::find(t); o && o->is_auxiliary()) UPDATE_log_object_to_delete(t);
    return 0;
}
int FEATURE_PARMS::suppress(bool on) {
    if (FEATURE_RECORD* f = AskFrec()) f->SetSuppressed(on);
    return 0;
}

// There is nothing to construct, so the bodies of the last build are handed in again as the result
// of this one. Without that a rebuild would end with no bodies.
BodyResult BREP_PARMS::CreateBody(FEATURE_RECORD& f, BuildMode) {
    FREC_set_tool_bodies(f, Build::last_bodies(f));
    return {};
}

// ---- the record ---------------------------------------------------------------------------------------------------

void FEATURE_RECORD::ReplaceParms(FEATURE_PARMS& p) { set(m_parms, OM::Owned<FEATURE_PARMS>(&p)); }

std::vector<FEATURE_RECORD*> FEATURE_RECORD::AskAttached() const {
    std::vector<FEATURE_RECORD*> out;
    // A copied record can still list the features attached to its original. Parameters that deny
    // belonging to this record sort those out; a feature without parameters counts as attached.
    for (FEATURE_RECORD* f : m_attached)
        if (f && (!f->GetParms() || f->GetParms()->IsOf(*this))) out.push_back(f);
    return out;
}
bool FEATURE_RECORD::HasLostAttached() const {
    return std::ranges::any_of(m_attached, [](const OM::Ref<FEATURE_RECORD>& f) { return !f && !OM::is_stub(f.tag); });
}
void FEATURE_RECORD::Attach(FEATURE_RECORD& f) {
    if (std::find(m_attached.begin(), m_attached.end(), OM::Ref(&f)) != m_attached.end()) return;
    auto attached = m_attached; // it takes the place of those that are lost, or stay with what this is a copy of
    std::erase_if(attached, [this](const OM::Ref<FEATURE_RECORD>& old) {
        return old ? old->GetParms() && !old->GetParms()->IsOf(*this) : !OM::is_stub(old.tag);
    });
    attached.emplace_back(&f);
    set(m_attached, std::move(attached));
}
void FEATURE_RECORD::Detach(FEATURE_RECORD& f) {
    // The list is changed in place and not through set, so the record has to be logged first.
    // SetDiagnostics does the same.
    log();
    std::erase(m_attached, OM::Ref(&f));
}
static std::vector<FEATURE_RECORD*> masters_of(const FEATURE_RECORD& f) {
    std::vector<FEATURE_RECORD*> out;
    // A record may refer to this one for other reasons, or list it only because it is a copy.
    // Therefore each is asked for its attached features, and only those that name this one are
    // masters.
    for (auto* master : OM::referencing<FEATURE_RECORD>(f.ask_tag())) {
        const auto attached = master->AskAttached();
        if (std::find(attached.begin(), attached.end(), &f) != attached.end()) out.push_back(master);
    }
    return out;
}
bool FEATURE_RECORD::IsAttached() const { return !masters_of(*this).empty(); }

std::vector<FREC_diagnostic> FEATURE_RECORD::AskDiagnostics() const {
    std::vector<FREC_diagnostic> out;
    // Code, text and level of one diagnostic share an index in three lists, which SetDiagnostics
    // fills together. They must stay equally long.
    for (std::size_t i = 0; i < m_diagnosticCodes.size(); ++i)
        out.push_back({m_diagnosticCodes[i], m_diagnosticTexts[i], m_diagnosticLevels[i]});
    return out;
}
void FEATURE_RECORD::SetDiagnostics(const std::vector<FREC_diagnostic>& diagnostics) {
    // Clearing what is already empty leaves the record unlogged.
    if (diagnostics.empty() && m_diagnosticCodes.empty()) return;
    log();
    m_diagnosticCodes.clear();
    m_diagnosticTexts.clear();
    m_diagnosticLevels.clear();
    for (const FREC_diagnostic& d : diagnostics) {
        m_diagnosticCodes.push_back(d.code);
        m_diagnosticTexts.push_back(d.text);
        m_diagnosticLevels.push_back(d.level);
    }
}
void FEATURE_RECORD::SetSuppressed(bool on) {
    // This test also ends the recursion. The flag is set before the attached features are visited,
    // so a chain that leads back here finds the state already reached and stops.
    if (m_suppressed == on) return;
    set(m_suppressed, on);
    UPDATE_log_object_to_update(ask_tag());
    for (FEATURE_RECORD* f : AskAttached())
        if (f->GetParms()) f->GetParms()->suppress(on);
    // Masters hear of it only when the feature becomes suppressed, not when it comes back.
    for (FEATURE_RECORD* master : masters_of(*this))
        if (on && master->GetParms()) master->GetParms()->slave_suppressed(*this);
}

std::string FEATURE_RECORD::ask_journal_class_name() const {
    const std::string name = m_parms ? m_parms->ask_journal_class_name() : "";
    return name.empty() ? journalClass : name;
}
std::uint64_t FEATURE_RECORD::time_stamp() const {
    // The rank of the part fills the upper 16 bits and the place in the part the lower 48. Rank 2
    // and place 5 give 2 * 2^48 + 5, which sorts behind every feature of a part of rank 1. A place
    // must therefore stay below 2^48.
    return static_cast<std::uint64_t>(part_rank(ask_part())) << 48 | m_place;
}
int FEATURE_RECORD::rebuild() {
    // The update works with codes, so what the build raises is turned into one here; 0 means
    // success.
    return ERROR_as_code([&] { Build::run(*this, BuildMode::update); });
}
bool FEATURE_RECORD::is_up_to_date() { return Build::sees_the_same(*this); }
int FEATURE_RECORD::post_update() {
    if (m_suppressed || !m_parms) return 0;
    const InPartOf own(*this);
    // The inputs are noted before the parameters run, because PostUpdate may add some. The
    // comparison further down needs the old list.
    const std::vector<tag_t> inputs = inputs_of(*this);
    int code;
    std::string text;
    {
        UNDO_scope undo("post-update"); // what it writes is there whole, or not at all
        try {
            code = m_parms->PostUpdate(*this);
            // Reached whenever PostUpdate returns, even with a code other than 0. Only an
            // exception leaves the scope unkept, and then what was written is undone.
            undo.keep();
        } catch (const Error::Exception& e) {
            text = e.what();
            code = ERROR_acknowledge();
        } catch (...) { code = ERROR_acknowledge(); }
    }
    if (inputs_of(*this) != inputs) Build::note_other_parts(*this); // it has found plates only now
    if (!code) return 0;
    // Level 0 marks a failure. If no exception brought a text, the one that belongs to the code is
    // logged.
    FREC_log_diagnostic(*this, code, text, 0);
    set(m_lastError, code); // so that it is built again as soon as anything near it changes
    return code;
}
void FEATURE_RECORD::on_logged_as_dependent(OM::Object& deleted) {
    const InPartOf own(*this);
    if (m_parms) m_parms->on_logged_as_dependent(deleted);
}
void FEATURE_RECORD::cascade_destroy() {
    const InPartOf own(*this);
    // Masters are told first, while the record still has its parameters, bodies and place. The
    // parameters then log what they made for deletion, and the base class comes last because the
    // steps before it still read the record.
    for (FEATURE_RECORD* master : masters_of(*this))
        if (master->GetParms()) master->GetParms()->slave_deleted(*this);
    if (m_parms) m_parms->DeleteParms(*this);
    Build::withdraw(*this);
    FeatureOrder::leave(*this);
    ENTITY::cascade_destroy();
}
void FEATURE_RECORD::on_loaded() {
    // Each record in an order has a place other than 0, so a 0 from the file means damaged data.
    if (!m_place) OM::raise_damaged_value();
    FeatureOrder::forget(ask_part());
    if (m_parms) m_parms->PostLoad(*this);
}

// ---- making and editing -------------------------------------------------------------------------------------------

FEATURE_RECORD& CM_create_frec(FEATURE_PARMS& parms, tag_t part) {
    // A part that is passed in wins, then the part in which the parameters lie, then the work
    // part. Without any of them the call raises before anything is created.
    if (!part) part = parms.ask_part() ? parms.ask_part() : CONTEXT_ask_work_part();
    if (!part) ERROR_raise(Fault::no_part);
    auto* f = OM::create<FEATURE_RECORD>(part);
    f->ReplaceParms(parms);
    f->SetAlgorithmVersion(FREC_release);
    FeatureOrder::enter(*f);
    return *f;
}
// The feature was built with its formulas and collectors as they are now. That they were edited is no reason to build
// it once more, unless others use them too.
static void log_as_built(FEATURE_RECORD& f) {
    // An input is taken off the log only if it is auxiliary, not a smart object, and used by this
    // feature alone. With a second user it stays logged, since that user has yet to be built with
    // the change.
    for (const tag_t t : inputs_of(f))
        if (const OM::Object* o = OM::find(t); o && o->is_auxiliary() && !SO_is_so(t) && UPDATE_is_object_logged(t) &&
                                               users_of(*o) == std::vector{f.ask_tag()})
            UPDATE_unlog_object(t);
    UPDATE_log_object_created(f.ask_tag());
}
void FREC_first_build(FEATURE_RECORD& f) {
    Build::run(f, BuildMode::create);
    log_as_built(f);
}
void CM_create_brep_frecs(tag_t part) {
    for (auto* b : OM::objects_of<BREF>(part)) {
        // Bodies that have a maker are passed over. FREC_replace_brefs makes the new record the
        // maker, so a second call adds nothing for the same body.
        if (b->GetMaker()) continue;
        FEATURE_RECORD& f = CM_create_frec(*OM::create<BREP_PARMS>(part), part);
        FREC_replace_brefs(f, {b});
    }
}

FEATURE_RECORD& FREC_create(FEATURE_PARMS& parms) {
    UNDO_scope undo("create feature");
    FEATURE_RECORD& f = CM_create_frec(parms);
    FREC_first_build(f);
    // If the build raises, this line is not reached and the scope takes back the record, its place
    // and the parameters' changes.
    undo.keep();
    return f;
}
static void populate(FEATURE_RECORD& f, ApplData& data, int mode) {
    // A record without parameters counts as a failure of its own. Any code other than 0 is raised,
    // so that the caller's undo scope ends unkept.
    if (const int code = f.GetParms() ? f.GetParms()->populate_parms(&f, data, mode) : int{Fault::wrong_parameters})
        ERROR_raise(code);
}
FEATURE_RECORD& FREC_create(const OM::Class& parms, ApplData& data) {
    UNDO_scope undo("create feature");
    auto* p = dynamic_cast<FEATURE_PARMS*>(OM::create(parms, CONTEXT_ask_work_part()));
    // The class may be one that does not derive from FEATURE_PARMS. The object just created from
    // it then goes with the unkept scope.
    if (!p) ERROR_raise(Fault::wrong_parameters);
    FEATURE_RECORD& f = CM_create_frec(*p);
    populate(f, data, Populate::new_feature);
    FREC_first_build(f);
    undo.keep();
    return f;
}
void FREC_edit(FEATURE_RECORD& f, ApplData& data) {
    UNDO_scope undo("edit feature");
    populate(f, data, Populate::edited_feature);
    Build::run(f, BuildMode::update);
    log_as_built(f);
    undo.keep();
}
void FREC_rebuild(FEATURE_RECORD& f) {
    if (Build::is_running(f)) return;
    Build::run(f, BuildMode::update);
    log_as_built(f);
}

// ---- bodies and outputs -------------------------------------------------------------------------------------------

std::vector<tag_t> FREC_ask_body_eids(const FEATURE_RECORD& f) {
    std::vector<tag_t> out;
    // Entries without a living kernel body are left out. While the feature is suppressed, so are
    // bodies that another feature made, since those are not its own result.
    for (const BREF* b : FREC_ask_brefs(f))
        if (BV_ENTITY_is(b->ask_body()) && !(f.IsSuppressed() && b->GetMaker().tag != f.ask_tag()))
            out.push_back(b->ask_tag());
    return out;
}
tag_t FREC_ask_body_eid(const FEATURE_RECORD& f) { return first_of(FREC_ask_body_eids(f)); }
std::vector<BREF*> FREC_ask_brefs(const FEATURE_RECORD& f) { return OM::living(f.AskBodies()); }
void FREC_replace_brefs(FEATURE_RECORD& f, const std::vector<BREF*>& bodies) {
    f.SetBodies({bodies.begin(), bodies.end()});
    // A body keeps the maker it already has; only one without a maker is given to this feature.
    for (BREF* b : bodies)
        if (!b->GetMaker()) b->SetMaker(&f);
}
std::vector<BREF*> FREC__ask_modify_brefs(const FEATURE_RECORD& f) { return Build::changed_bodies(f); }
void FREC_set_tool_bodies(FEATURE_RECORD& f, BV_span bodies) { Build::tools(f).assign(bodies.begin(), bodies.end()); }
std::vector<BV_ENTITY_t> FREC_ask_last_bodies(const FEATURE_RECORD& f) { return Build::last_bodies(f); }
std::vector<tag_t> FREC_ask_rm_children(const FEATURE_RECORD& f) {
    OM::Set made;
    if (f.GetParms()) f.GetParms()->GetRMChildren(const_cast<FEATURE_RECORD&>(f), made);
    return {made.begin(), made.end()};
}

FEATURE_RECORD* MOD_UI_ask_frec_of_disp_entity(tag_t t) {
    // The questions run from the most definite to the least: the record itself, the feature named
    // in a face label, the root feature of a body, the maker of an output. Only a smart object
    // that none of them settles goes on to its users.
    if (OCC_is_occurrence(t)) t = OCC_ask_prototype_of_occ(t);
    OM::Object* o = OM::find(t);
    if (!o) return nullptr;
    if (auto* f = dynamic_cast<FEATURE_RECORD*>(o)) return f;
    if (dynamic_cast<FREF*>(o))
        if (const auto l = FREF_ask_face_label_of_fref(t))
            if (auto* f = OM::find_as<FEATURE_RECORD>(l->frec)) return f;
    if (const BREF* b = BREF_ask_bref_of_eidbody(t)) return FREC_ask_root_frec_of_body(b);
    if (FEATURE_RECORD* f = maker_of_output(t)) return f;
    if (!SO_is_so(t)) return nullptr;
    std::vector<FEATURE_RECORD*> users;
    for (const tag_t u : users_of(*o))
        if (auto* f = OM::find_as<FEATURE_RECORD>(u)) users.push_back(f);
    // Sorted by time stamp, so the answer is the earliest user and does not depend on the order in
    // which references are found.
    FREC_sort_frecs(users);
    return first_of(users);
}

// ---- order --------------------------------------------------------------------------------------------------------

std::vector<FEATURE_RECORD*> FREC_ask_all_frecs_of_part(tag_t part) {
    std::vector<FEATURE_RECORD*> out;
    for (const tag_t t : FeatureOrder::of(part)) out.push_back(static_cast<FEATURE_RECORD*>(OM::find(t)));
    return out;
}
tag_t ES_cycle_frecs(tag_t part, tag_t before) {
    const auto stamp = [](tag_t t) { return OM::find(t)->time_stamp(); };
    if (before && !OM::find_as<FEATURE_RECORD>(before)) return 0;
    const std::vector<tag_t>& order = FeatureOrder::of(part);
    // The search goes by time stamp and needs the order to be sorted by it. With stamps 10, 20 and
    // 30, the one after 20 is 30, and after 30 the result is 0.
    const auto next = before ? std::ranges::upper_bound(order, stamp(before), {}, stamp) : order.begin();
    return next == order.end() ? 0 : *next;
}
int FREC_ask_time_stamp(const FEATURE_RECORD& f) {
    const auto& order = FeatureOrder::of(f.ask_part());
    // This is the position in the part, not the value of time_stamp(): the third feature has index
    // 2 and gets 3. It shifts when earlier features come, go or move.
    return static_cast<int>(std::find(order.begin(), order.end(), f.ask_tag()) - order.begin()) + 1;
}
void FREC_sort_frecs(std::vector<FEATURE_RECORD*>& l) {
    std::stable_sort(l.begin(), l.end(), [](auto* a, auto* b) { return a->time_stamp() < b->time_stamp(); });
}
std::vector<FEATURE_RECORD*> FREC_ask_features_after_frec(const FEATURE_RECORD& f) {
    auto all = FREC_ask_all_frecs_of_part(f.ask_part());
    // The position counts the feature itself, so it is removed along with those before it. For the
    // second of five, two are erased and three remain.
    all.erase(all.begin(), all.begin() + FREC_ask_time_stamp(f));
    return all;
}
void FREC_insert_feature_no_checking(FEATURE_RECORD& before, std::span<FEATURE_RECORD* const> moved) {
    // A body that several features change is different when they change it in another order, and so is what they see of
    // it.
    for (FEATURE_RECORD* f : moved) {
        auto bodies = ground_of(inputs_of(*f), f).bodies;
        const auto changed = FREC__ask_modify_brefs(*f);
        bodies.insert(bodies.end(), changed.begin(), changed.end());
        for (BREF* b : bodies) {
            // A body that nobody changes in place looks the same in any order and needs no new
            // build.
            if (b->GetChangers().empty()) continue;
            // Changes are taken back from the earlier of the old and the new position. Whether a
            // feature goes from 50 to before 20 or from 20 to before 50, everything from 20 on is
            // affected.
            Build::take_back(*b, std::min(f->time_stamp(), before.time_stamp()));
            UPDATE_log_object_to_update(f->ask_tag());
        }
    }
    // The move comes last because the loop above compares the stamps of the old order.
    FeatureOrder::move(before, moved);
}
FEATURE_RECORD* CM_part_get_current_feature(tag_t part) { return FeatureOrder::current(part); }
void CM_part_set_current_feature(FEATURE_RECORD& f) { FeatureOrder::make_current(f); }

// ---- state --------------------------------------------------------------------------------------------------------

void FREC_log_diagnostic(FEATURE_RECORD& f, int code, const std::string& text, int level) {
    auto all = f.AskDiagnostics();
    const std::string words = text.empty() ? ERROR_decode(code) : text;
    // The comparison uses the final words, after an empty text was replaced by that of the code.
    // Otherwise a repeated failure would add the same entry again.
    if (std::ranges::any_of(all, [&](const auto& d) { return d.code == code && d.text == words && d.level == level; }))
        return;
    all.push_back({code, words, level});
    f.SetDiagnostics(all);
}
bool SUP_ask_suppress_frec(const FEATURE_RECORD& f) { return f.IsSuppressed(); }
void SUP_suppress_feature_list(std::span<FEATURE_RECORD* const> features, bool on) {
    for (FEATURE_RECORD* f : features)
        if (f->GetParms()) f->GetParms()->suppress(on);
}
std::string FREC_ask_displayed_name(const FEATURE_RECORD& f) {
    return f.GetUserName().empty() ? FREC_ask_proper_name(f) : f.GetUserName();
}
std::string FREC_ask_proper_name(const FEATURE_RECORD& f) {
    const std::string prefix = f.GetParms() ? nat110(f.GetParms()->ask_name_prefix()) : "Feature";
    // The number is the current position, so this name changes when the order does and is no
    // lasting key.
    return prefix + "(" + std::to_string(FREC_ask_time_stamp(f)) + ")";
}
int AlgorithmVersionGet() { return Build::algorithm_version(); }
