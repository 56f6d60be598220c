// The life of a builder: set up, committed under an undo mark, destroyed.
#include "host/builder/jax_builder.h"
#include "host/feature/fset.h"
#include "host/jam/class.h"
#include "host/om/looking.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/in_part.h"
#include "host/part/xform.h"
#include "host/system/ranges.h"
#include <algorithm>

using namespace KYR;

OM_REGISTER(KYR::JAX_BASE_BUILDER, 0, KYR::OM::builder | KYR::OM::abstract_class, "host", 0)
OM_REGISTER(KYR::JAX_BUILDER, 0, KYR::OM::builder | KYR::OM::abstract_class, "host", 0)

// ---- what a builder makes for itself ----------------------------------------------------------------------------

void JAX_BASE_BUILDER::init_object(CM_part* part) {
    const tag_t t = part ? part->part.ask_tag() : CONTEXT_ask_work_part();
    if (!t) ERROR_raise(Fault::no_part);
    set_part(t);
}
PART_part* JAX_BASE_BUILDER::GetOwningPart() const { return &PART_ask(ask_part()); }

void JAX_BASE_BUILDER::keep(OM::Object* o) {
    if (o) set_at(m_made, m_made.size(), OM::Owned<OM::Object>(o));
}
template <class T> T* JAX_BASE_BUILDER::observe(T* made) {
    made->SetNotify(ask_tag());
    return Keep(made);
}
// What it makes is no change of the part before a feature takes it.
SC_collector* JAX_BASE_BUILDER::NewCollector(bool multi_component) {
    const UNDO_looking_scope until_it_commits;
    SC_collector* c = observe(SC_collectorFactory::object(ask_part()));
    c->SetMultiComponent(multi_component);
    return c;
}
SC_section* JAX_BASE_BUILDER::NewSection() {
    const UNDO_looking_scope until_it_commits;
    return observe(SC_sectionFactory::object(ask_part()));
}
SELECT_OBJECT* JAX_BASE_BUILDER::NewSelection() { return observe(OM::create<SELECT_OBJECT>(ask_part())); }
SELECT_OBJECT_list* JAX_BASE_BUILDER::NewSelectionList() { return observe(OM::create<SELECT_OBJECT_list>(ask_part())); }
UICOMPJA_list* JAX_BASE_BUILDER::NewList() { return observe(OM::create<UICOMPJA_list>(ask_part())); }
EXP_expression* JAX_BASE_BUILDER::NewExpression(const std::string& formula, Unit unit) {
    const UNDO_looking_scope until_it_commits;
    return Keep(EXP_create_sys_exp_with_units_all_errors(formula, unit, ask_part()));
}
EXP_expression* JAX_BASE_BUILDER::NewExpression(double value, Unit unit) {
    return NewExpression(EXP_format_value(value), unit);
}
OnPathDimBuilder* JAX_BASE_BUILDER::NewOnPathDim(const std::string& formula, tag_t path, bool from_end) {
    EXP_expression* value = NewExpression(formula, Unit::length);
    return Keep(OnPathDimBuilderFactory::New(value, path, from_end));
}

// ---- when its pieces are gone -----------------------------------------------------------------------------------

static tag_list inputs_of_builder(const OM::Object& builder) {
    tag_list inputs;
    for (const OM::Attribute* a : builder.ask_class().references) {
        const bool is_input = a->type == &OM::type_of<OM::Owned<SC_collector>> ||
                              a->type == &OM::type_of<OM::Owned<SC_section>> ||
                              a->type == &OM::type_of<OM::Owned<EXP_expression>>;
        const tag_t t = is_input ? static_cast<OM::TagHolder*>(a->member(const_cast<OM::Object&>(builder)))->tag : 0;
        if (t) inputs.push_back(t);
    }
    return inputs;
}
// An input that a feature has taken over goes when another builder gives the feature a new one.
static bool has_lost_input(const OM::Object& builder) {
    return std::ranges::any_of(inputs_of_builder(builder), [](tag_t t) { return !OM::find(t); });
}
void JAX_BASE_BUILDER::check_pieces() const {
    const char* lost = has_lost_feature() ? "feature" : has_lost_input(*this) ? "input" : nullptr;
    if (lost)
        ERROR_raise(Fault::wrong_argument,
                    std::string("The builder's ") + lost + " was deleted: destroy the builder and make a new one");
}
void JAX_BASE_BUILDER::CheckCall(const JAM::Member& m) const {
    const bool lost_feature = has_lost_feature();
    if (!lost_feature && !has_lost_input(*this)) return;
    const std::string name = m.automation_name();
    if (name == "Destroy" || name == "GetObject" || name == "GetFeature" || name == "GetCommittedObjects") return;
    if (lost_feature || !name.starts_with("Get")) check_pieces();
}

void JAX_BUILDER::InitCreate(PART_part* part, FEATURE_RECORD* edited) {
    if (edited) part = &PART_ask(edited->ask_part());
    init_object(part);
    SetObject(OM_ask_object_tag(edited));
    const InPartOf own(*this);
    set_up(edited);
}

// ---- the commit -------------------------------------------------------------------------------------------------

static std::string short_name(const OM::Object& builder) {
    const std::string name = builder.ask_journal_class_name();
    return name.substr(name.rfind('.') + 1);
}
static std::vector<std::pair<tag_t, int>> failing(std::span<const tag_t> objects) {
    std::vector<std::pair<tag_t, int>> out;
    for (const tag_t t : objects)
        if (const auto* f = OM::find_as<FEATURE_RECORD>(t); f && f->AskLastError())
            out.emplace_back(t, f->AskLastError());
    return out;
}

// The file of a component that the builder picks in and that is not loaded: what seems to be missing is only away.
static std::string unloaded_component(const OM::Object& builder) {
    for (const tag_t t : inputs_of_builder(builder))
        if (const auto* picks = OM::find_as<SC_base>(t))
            for (const tag_t xform : picks->AskAllXforms()) {
                const auto* way = OM::find_as<Assy::Core::InterPartLinkContext>(XFORM_ask_assy_context_of_xform(xform));
                if (const OCC_instance* away = way ? way->ask_unloaded_component() : nullptr) return away->ask_file();
            }
    return "";
}

// Users know the welds SPW1 to SPW4, and not the set that they lie in.
static std::string name_for_users(const FEATURE_RECORD& f) {
    std::vector<std::string> members;
    if (FSET_frec_is_a_group(&f))
        for (const FEATURE_RECORD* m : FSET_GetAllMembersOfFeatureSet(f))
            if (!m->GetUserName().empty()) members.push_back(m->GetUserName());
    return members.empty() ? FREC_ask_displayed_name(f) : STR_join_ranges(members);
}
tag_t JAX_BUILDER::Commit() {
    const InPartOf own(*this);
    try {
        return commit_or_roll_back();
    } catch (const Error::Exception& e) { // who edits many welds must read which one it was
        const auto* edited = OM::find_as<FEATURE_RECORD>(AskObject());
        if (!edited) throw;
        const std::string name = name_for_users(*edited), text = e.what();
        if (const std::string file = unloaded_component(*this); !file.empty())
            ERROR_raise(e.askCode(), name + ": The component " + file + " is not loaded (" + text + ")", e.where());
        if (text.find(name) != text.npos) throw;
        ERROR_raise(e.askCode(), name + ": " + text, e.where());
    }
}
tag_t JAX_BUILDER::commit_or_roll_back() {
    check_pieces();
    if (validates_at_commit())
        if (const int code = validate_nothrow()) ERROR_raise(code, WhatIsWrong(code));
    std::function<void()> results;
    try {
        UNDO_scope undo(short_name(*this));
        try {
            // What it made has no users yet, and a feature is built from it as it is now: once is enough.
            for (const auto& o : m_made)
                if (o && o->may_be_deleted({})) UPDATE_unlog_object(o.tag);
            const auto before = failing(GetCommittedObjects());
            const tag_t result = commit();
            const UpdateResult update = UPDATE_do_update();
            // Other features of the part may fail for reasons of their own.
            const auto made = GetCommittedObjects();
            for (const auto& [object, code] : update.failures)
                if (std::ranges::find(made, object) != made.end()) UPDATE_raise_failure(object, code);
            // The command may have run an update itself, whose failures only the features still know.
            for (const auto& f : failing(made))
                if (std::ranges::find(before, f) == before.end()) UPDATE_raise_failure(f.first, f.second);
            release_used();
            undo.keep();
            return result;
        } catch (...) {
            results = KeepResults();
            throw;
        }
    } catch (...) {
        if (results) results();
        throw;
    }
}
std::vector<tag_t> JAX_BUILDER::GetCommittedObjects() {
    const tag_t t = AskObject();
    return t ? std::vector{t} : std::vector<tag_t>{};
}
