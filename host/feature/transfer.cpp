// Gathers what features need, copies it into another part, and lets each feature settle there.
#include "host/feature/commands.h"
#include "host/feature/faults.h"
#include "host/feature/order.h"
#include "host/feature/relations.h"
#include "host/feature/smart.h"
#include "host/om/copy.h"
#include "host/om/update.h"
#include "host/part/in_part.h"
#include "host/part/refset.h"
#include "host/part/xform.h"
#include <algorithm>
#include <set>

using namespace KYR;

namespace {
using Features = std::vector<FEATURE_RECORD*>;

// Copies a closed set of objects, not features alone. Transfer starts from the given features,
// adds what they refer to until nothing new turns up, has that set copied while instead_of
// redirects references that lead out of it, and then loosens the copies from what stayed behind.
// paste and FREC_import_features wrap this in an undo scope, run the hooks of each feature's
// parameters and end with settle, which does the update. The scope is kept only after that, so an
// error raised on the way leaves it unkept.
[[noreturn]] void refuse(const FEATURE_RECORD& f, int code, const std::string& cause) {
    ERROR_raise(code, FREC_ask_displayed_name(f) + ": " + cause);
}
void require(const FEATURE_RECORD& f, int code) {
    if (code) refuse(f, code, ERROR_decode(code));
}
bool lies_in(tag_t object, tag_t part) { return OM::find(object) && OM::find(object)->ask_part() == part; }

// One copy of some features of a part, or of all, with everything that goes along.
class Transfer {
  public:
    // With chosen, other features stay behind and references to them are kept at first; with
    // whole_part, what stands alone goes along and no reference may lead back.
    enum class Scope { chosen, whole_part };
    Transfer(tag_t from, tag_t to, Scope scope) : m_from(from), m_to(to), m_scope(scope) {
        if (PART_ask_units(from) != PART_ask_units(to))
            ERROR_raise(Fault::cannot_be_copied, PART_name_for_display(from) + " and " + PART_name_for_display(to) +
                                                     " have different units; features cannot go from one to the other");
    }

    // Gives the copies of the features, which are listed in their order.
    Features copy(const Features& features, std::span<const tag_t> others = {}) {
        for (const FEATURE_RECORD* f : features) m_going.insert(f->ask_tag());
        m_going.insert(others.begin(), others.end());
        gather();
        // Read before the copying, so that the new features go in behind the one that was current
        // until then.
        FEATURE_RECORD* const current = CM_part_get_current_feature(m_to);
        m_copies =
            OM::copy_to_part(tag_list(m_going.begin(), m_going.end()), m_to, [this](tag_t t) { return instead_of(t); });
        Features out;
        for (const FEATURE_RECORD* f : features) out.push_back(OM::find_as<FEATURE_RECORD>(m_copies.at(f->ask_tag())));
        FeatureOrder::take_in(out, current);
        // Runs over the whole set, since points and bodies that were gathered need it as well as
        // the features.
        for (const tag_t t : m_going) loosen(m_copies.at(t));
        fill_reference_sets();
        return out;
    }

  private:
    void gather() {
        // An object is opened once only, because nothing is pushed unless it is new in m_going; so
        // references that run in a circle come to an end.
        for (tag_list open(m_going.begin(), m_going.end()); !open.empty();) {
            const OM::Object& o = *OM::find(open.back());
            open.pop_back();
            tag_list next = references_of(o);
            if (dynamic_cast<const BREF*>(&o))
                std::ranges::copy(ES_ask_pieces_of_body(o.ask_tag()), back_inserter(next));
            for (const tag_t t : next) {
                const auto* piece = OM::find_as<BODY_PIECE>(t);
                // A piece whose body is not going yet stands for that body. If the body is taken,
                // its pieces are asked for when it is opened in turn; if not, the piece stays
                // behind too.
                const OM::Object* needed =
                    piece && !m_going.contains(ES_solid_ask_body(t)) ? piece->ask_body() : OM::find(t);
                if (needed && goes_along(*needed) && m_going.insert(needed->ask_tag()).second)
                    open.push_back(needed->ask_tag());
            }
        }
    }
    bool goes_along(const OM::Object& o) const {
        // An object inside a lasting owner is not taken by itself; one whose owner is transient
        // counts as standing alone.
        const bool stands_alone = !o.ask_owner() || o.ask_owner()->ask_class().is_transient();
        if (o.ask_part() != m_from || o.ask_tag() == m_from || o.ask_class().is_transient() || !stands_alone)
            return false;
        if (dynamic_cast<const EXP_expression*>(&o)) return false; // is made anew, under a name that is free there
        // A piece needs no further test: gather asks about one only when its body is already
        // going.
        if (m_scope == Scope::whole_part || dynamic_cast<const BODY_PIECE*>(&o)) return true;
        // Otherwise one pasted feature would pull in the whole chain of features it was built on.
        if (dynamic_cast<const FEATURE_RECORD*>(&o) || dynamic_cast<const XFORM*>(&o)) return false;
        // A body goes with its maker only; one that merely serves as input stays. In this scope
        // the features are all in m_going from the start, so the order of gathering does not
        // change the answer.
        if (const auto* body = dynamic_cast<const BREF*>(&o)) return m_going.contains(body->GetMaker().tag);
        const FEATURE_RECORD* maker = maker_of_output(o.ask_tag());
        return !maker || m_going.contains(maker->ask_tag());
    }

    // A pasted feature still sees what it has left behind: it is for its kind to find something in its place.
    tag_t instead_of(tag_t t) {
        // goes_along keeps expressions out of the set, so a reference to one ends here in both
        // scopes and gets a copy made at first need.
        if (const auto* e = OM::find_as<EXP_expression>(t); e && e->ask_part() == m_from) return copy_of(*e).ask_tag();
        if (m_scope == Scope::chosen) return t;
        // For a whole part, the old part becomes the new one, anything else left in it becomes 0,
        // and an object of a third part stays as it is.
        return t == m_from ? m_to : PART_ask_part_of_object(t) == m_from ? 0 : t;
    }
    EXP_expression& copy_of(const EXP_expression& e) {
        // Several uses of an expression share one copy. The reference into the map outlives the
        // nested calls below, because inserting into a std::map moves no element.
        EXP_expression*& copy = m_expressions[e.ask_tag()];
        if (copy) return *copy;
        const std::string& name = e.ask_name();
        // Expressions used in the formula are copied first, so that their new names exist when the
        // formula is made.
        const std::string formula =
            EXP_formula_with_names(e, [this](const EXP_expression& used) { return copy_of(used).ask_name(); });
        // A name of p and digits only, such as p12, is not carried over but replaced by a system
        // name, as is a name already taken in the target. p12a is not numbered and is kept if it
        // is free.
        const bool is_numbered = name[0] == 'p' && name.find_first_not_of("0123456789", 1) == name.npos;
        copy = is_numbered || EXP_find_exp(name, m_to)
                   ? EXP_create_sys_exp_with_units_all_errors(formula, e.ask_unit(), m_to)
                   : EXP_create_named_exp(name, formula, e.ask_unit(), m_to);
        return *copy;
    }

    // A point that followed a face, and a body that others cut, stay as they are when those remain behind.
    void loosen(tag_t copy) const {
        // Within one part nothing counts as left behind, so a copy pasted there keeps its parents.
        const auto remained = [this](tag_t t) { return m_from != m_to && lies_in(t, m_from); };
        if (std::ranges::any_of(SO_ask_parents(copy), remained)) SO_delete_parms(copy);
        if (auto* body = OM::find_as<BREF>(copy)) {
            auto changers = body->GetChangers();
            // Only changers that were copied themselves are kept. The body names the copies by
            // now, so the values of m_copies are searched and not its keys.
            std::erase_if(changers, [this](const auto& c) {
                return std::ranges::find(m_copies, c.tag, &OM::TagMap::value_type::second) == m_copies.end();
            });
            body->SetChangers(changers);
        }
    }
    void fill_reference_sets() const {
        // Walks a copy of the list, since the loop changes reference sets and both parts may be
        // the same.
        for (const ReferenceSet* theirs : std::vector(PART_ask(m_from).reference_sets())) {
            tag_list members;
            for (const tag_t t : theirs ? theirs->ask_members() : tag_list{})
                if (m_copies.contains(t)) members.push_back(m_copies.at(t));
            // A set of which nothing was copied is passed over, so that no empty one appears in
            // the target.
            if (members.empty()) continue;
            if (const tag_t ours = OCC_find_ref_set_by_name(m_to, theirs->GetUserName()))
                for (const tag_t t : members) OCC_add_to_reference_set(ours, t);
            else
                OCC_create_reference_set(m_to, theirs->GetUserName(), members);
        }
    }

    const tag_t m_from, m_to;
    const Scope m_scope;
    std::set<tag_t> m_going; // in the order of their creation, so that the same steps give the same numbers
    OM::TagMap m_copies;
    std::map<tag_t, EXP_expression*> m_expressions;
};

// Logs the copies first and then runs one update for them together; a failure of it is raised,
// before the callers keep their undo scope.
void settle(const Features& copies) {
    for (FEATURE_RECORD* f : copies) {
        if (ground_of(inputs_of(*f), f).ways.empty())
            UPDATE_log_object_created(f->ask_tag());
        else
            UPDATE_log_object_to_update(f->ask_tag()); // they lead elsewhere now, or nowhere
        f->GetParms()->fixup_on_import();
    }
    UPDATE_do_update().raise();
}

// In feature order, each once, and with the features that are attached to them.
Features chosen(std::span<FEATURE_RECORD* const> features) {
    // Attached features are added to this list, while the loop goes over the given ones alone.
    Features all(features.begin(), features.end());
    for (const FEATURE_RECORD* f : features) {
        // features[0] is read only after the null test, and the first pass tests that very
        // feature, so a null there raises before it is used.
        if (!f || !f->GetParms() || f->ask_part() != features[0]->ask_part())
            ERROR_raise(Fault::wrong_argument, "Only features can be copied, and those of one part at a time");
        if (!f->GetParms()->CanBeCopied())
            refuse(*f, Fault::cannot_be_copied, "it cannot be copied; make it anew there");
        std::ranges::copy(f->AskAttached(), std::back_inserter(all));
    }
    FREC_sort_frecs(all);
    // Drops equal neighbours only, so the sorting must come first: a feature both given and
    // attached stands twice, side by side, until here.
    all.erase(std::unique(all.begin(), all.end()), all.end());
    return all;
}
// Geometry of another part can only be used through a way that starts in the feature's own.
void check_nothing_left_behind(const FEATURE_RECORD& original, FEATURE_RECORD& copy) {
    if (original.ask_part() == copy.ask_part()) return;
    const auto remained = [&](tag_t t) { return lies_in(t, original.ask_part()); };
    const Ground ground = ground_of(references_of(copy), &copy);
    // Features left behind count only when there are no ways, because a copy with ways reaches
    // foreign geometry through them.
    if (std::ranges::any_of(ground.ways, remained) ||
        (ground.ways.empty() && std::ranges::any_of(ground.features, remained)))
        refuse(original, Fault::cannot_be_copied, "it cannot be copied without what it was made from");
}

Features paste(std::span<FEATURE_RECORD* const> features, tag_t part, bool cut) {
    const Features originals = chosen(features);
    // Must come before originals[0] is read; an empty choice also opens no undo scope.
    if (originals.empty()) return {};
    Transfer transfer(originals[0]->ask_part(), part, Transfer::Scope::chosen);
    const InPartOf there(part);
    UNDO_scope undo("paste");
    const Features copies = transfer.copy(originals);
    for (std::size_t i = 0; i < copies.size(); ++i) {
        // CopyFrecs answers 0 for success. It runs before the check below, as it is the feature's
        // chance to replace what was left behind.
        require(*originals[i], originals[i]->GetParms()->CopyFrecs(*originals[i], *copies[i]));
        check_nothing_left_behind(*originals[i], *copies[i]);
        // Only logged here; the originals are still needed for the pairs that follow, and the
        // update in settle deals with them.
        if (cut) UPDATE_log_object_to_delete(originals[i]->ask_tag());
    }
    settle(copies);
    undo.keep();
    return copies;
}
} // namespace

Features FREC_copy_features(std::span<FEATURE_RECORD* const> features, tag_t part) {
    return paste(features, part, false);
}
Features FREC_cut_features(std::span<FEATURE_RECORD* const> features, tag_t part) {
    // Goes through chosen, so attached features are asked too, and before anything is copied.
    for (const FEATURE_RECORD* f : chosen(features))
        if (!f->GetParms()->CanBeCut()) refuse(*f, Fault::cannot_be_cut, "it cannot be cut");
    return paste(features, part, true);
}

Features FREC_import_features(tag_t from, tag_t part) {
    constexpr int annotations = 25;
    if (from == part) ERROR_raise(Fault::wrong_argument, "A part cannot take its own features");
    Transfer transfer(from, part, Transfer::Scope::whole_part);
    Features originals = FREC_ask_all_frecs_of_part(from);
    // The hooks below are called through GetParms, so records without parameters must be gone by
    // then.
    std::erase_if(originals, [](const FEATURE_RECORD* f) { return !f->GetParms(); });
    const InPartOf there(part);
    // Opened before the hooks are run, so that what they change lies within the scope as well.
    UNDO_scope undo("import features");
    OM::Set going(each(originals, &FEATURE_RECORD::ask_tag));
    for (const FEATURE_RECORD* f : originals) f->GetParms()->prepare_for_xfer(going);
    for (const tag_t t : ES_cycle_entities_by_type(from, annotations)) going.insert(t);
    const Features copies = transfer.copy(originals, going.tags());
    // Pairs by index, which relies on Transfer::copy giving the copies in the order of the
    // originals.
    for (std::size_t i = 0; i < copies.size(); ++i)
        copies[i]->GetParms()->fixup_xfered_object(*originals[i]->GetParms());
    settle(copies);
    undo.keep();
    return copies;
}

Features FREC_ask_faulty_features(tag_t part) {
    // A record without parameters counts as faulty, and the test for it keeps Checker from being
    // called through null.
    return those(FREC_ask_all_frecs_of_part(part),
                 [](FEATURE_RECORD* f) { return !f->GetParms() || f->GetParms()->Checker(*f) != 0; });
}
