// One build of a feature: its inputs as the features before it left them, its bodies under the tags that they had.
#include "host/feature/build.h"
#include "host/feature/earlier.h"
#include "host/feature/found_again.h"
#include "host/feature/optional_answers.h"
#include "host/feature/relations.h"
#include "host/om/update.h"
#include "host/part/in_part.h"
#include <algorithm>

namespace KYR {
// Carries out a build as a transaction: run opens an undo scope around steps, which takes the
// feature's earlier changes out of bodies, lets the parameters make new geometry, finds faces
// again and puts new kernel bodies under the old host bodies. What a feature changes is kept in
// three parallel lists: the body, its state before, and its looks after. A before state that is
// not null means that the change is in the body now. Builds may nest, so the running ones form a
// stack that starts at s_running and also holds their tool bodies.
struct Build::Running {
    // The exchange pushes this build onto the stack and the destructor pops it, also when an
    // exception passes. Instances must therefore end in the reverse order of their start, as
    // locals do.
    explicit Running(FEATURE_RECORD& f) : feature(f), outer(std::exchange(s_running, this)) {}
    ~Running() { s_running = outer; }
    FEATURE_RECORD& feature;
    BV_list tools;
    Running* outer; // a feature may build others
};
Build::Running* Build::s_running = nullptr;

bool Build::is_running(const FEATURE_RECORD& f) {
    for (const Running* r = s_running; r; r = r->outer)
        if (&r->feature == &f) return true;
    return false;
}
BV_list& Build::tools(const FEATURE_RECORD& f) {
    for (Running* r = s_running; r; r = r->outer)
        if (&r->feature == &f) return r->tools;
    ERROR_raise(Fault::wrong_argument, FREC_ask_displayed_name(f) + " is not being built and has no tool bodies");
}
// Inside nested builds the innermost feature decides the version; outside of a build it is the
// current release.
int Build::algorithm_version() { return s_running ? s_running->feature.AskAlgorithmVersion() : FREC_release; }

// ---- bodies changed in place ------------------------------------------------------------------------------------

std::vector<Build::Change> Build::changes_of(const FEATURE_RECORD& f) {
    std::vector<Change> out;
    // Entries whose body is gone are skipped, so positions in the answer need not match those in
    // the three lists.
    for (std::size_t i = 0; i < f.m_changed.size(); ++i)
        if (BREF* b = f.m_changed[i]) out.push_back({b, f.m_before[i], f.m_after[i]});
    return out;
}
void Build::set_changes(FEATURE_RECORD& f, const std::vector<Change>& changes) {
    f.log();
    f.m_changed.clear();
    f.m_before.clear();
    f.m_after.clear();
    for (const Change& c : changes) {
        f.m_changed.emplace_back(c.body);
        f.m_before.push_back(c.before);
        f.m_after.push_back(c.after);
    }
}

// The change of the feature is on its way out of the body. What the body looked like with it is kept, to know the faces
// again. Answers the state before the change.
BV_ENTITY_t Build::drop_change(FEATURE_RECORD& f, const BREF& body) {
    // The body must be among the feature's changes, as it is for features from present_changers;
    // the search result is used without a test.
    auto changes = changes_of(f);
    const auto c = std::find_if(changes.begin(), changes.end(), [&](const Change& c) { return c.body == &body; });
    const BV_ENTITY_t before = std::exchange(c->before, BV_ENTITY_null);
    BV_ENTITY_delete(c->after);
    // take_back rolls the body back only after all drops, so each dropped feature keeps the looks
    // of the body with the later changes in it too.
    c->after = BV_BODY_ask_state(body.ask_body());
    set_changes(f, changes);
    // A feature that is being built makes its change again anyway and needs no further update.
    if (!is_running(f)) UPDATE_log_object_to_update(f.ask_tag());
    return before;
}

// Features whose change is in the body, the earliest first.
std::vector<FEATURE_RECORD*> Build::present_changers(const BREF& body) {
    std::vector<FEATURE_RECORD*> out;
    for (const auto& c : body.GetChangers())
        if (auto* f = OM::find_as<FEATURE_RECORD>(c.tag))
            for (const Change& change : changes_of(*f))
                if (change.body == &body && change.before != BV_ENTITY_null) out.push_back(f);
    FREC_sort_frecs(out);
    return out;
}

// Changes can only be undone from the end, so everything from the time stamp on goes, that stamp
// included. With changers at 3, 5 and 8 and from = 5, the states before 5 and before 8 are
// collected, the one before 5 is restored, and the change of 3 stays.
void Build::take_back(BREF& body, std::uint64_t from) {
    if (!BV_ENTITY_is(body.ask_body())) return;
    BV_list states;
    for (FEATURE_RECORD* f : present_changers(body))
        if (f->time_stamp() >= from) states.push_back(drop_change(*f, body));
    if (states.empty()) return;
    // This comes before the state is set, while the body still has its present faces.
    remember_pieces(body);
    BV_BODY_set_state(body.ask_body(), states.front());
    // drop_change took these states out of the records, so they are owned here and have to be
    // deleted, the restored one included.
    BV_ENTITY_delete(states);
}

// The body is about to be replaced. Everybody who changes it has to do that again.
void Build::forget_changes(BREF& body) {
    take_back(body, 0);
    // This also reaches changers whose change is not in the body at present, which take_back
    // passes over.
    for (const auto& c : body.GetChangers()) UPDATE_log_object_to_update(c.tag);
}

std::vector<BREF*> Build::changed_bodies(const FEATURE_RECORD& f) { return each(changes_of(f), &Change::body); }

std::vector<std::pair<BV_ENTITY_t, BV_ENTITY_t>> Build::states_before(std::uint64_t from,
                                                                      const std::vector<BREF*>& bodies) {
    std::vector<std::pair<BV_ENTITY_t, BV_ENTITY_t>> out;
    for (const BREF* b : bodies) {
        if (b->GetChangers().empty() || !BV_ENTITY_is(b->ask_body())) continue;
        // The changers come earliest first, so the first one that is not before the time stamp
        // holds the wanted state, and the loop ends there. A body without such a changer gets no
        // pair.
        for (const FEATURE_RECORD* changer : present_changers(*b)) {
            if (changer->time_stamp() < from) continue;
            for (const Change& c : changes_of(*changer))
                if (c.body == b) out.emplace_back(b->ask_body(), c.before);
            break;
        }
    }
    return out;
}

void Build::leave(BREF& body, const FEATURE_RECORD& f) {
    auto changers = those(body.GetChangers(), [&](const auto& c) { return c.tag != f.ask_tag(); });
    if (changers.size() != body.GetChangers().size()) body.SetChangers(changers);
}

// Takes back what the feature did to bodies last time, and remembers the state of those that it is going to change.
void Build::begin_changes(FEATURE_RECORD& f, bool suppressed) {
    // take_back rewrites the feature's lists, so the loop walks a copy, and the looks are read
    // afresh further down.
    const auto last = changes_of(f);
    for (const Change& c : last) take_back(*c.body, f.time_stamp());
    const auto bodies = suppressed ? std::vector<BREF*>{} : f.GetParms()->ask_modifying_brefs(f);
    std::vector<Change> now;
    for (BREF* b : bodies) {
        if (!b || !BV_ENTITY_is(b->ask_body())) continue;
        take_back(*b, f.time_stamp()); // later ones, when it did not change this body before
        if (b->GetChangers().empty()) name_pieces(*b);
        remember_pieces(*b);
        // Taken after the roll-back, this state holds the work of earlier features only.
        now.push_back({b, BV_BODY_ask_state(b->ask_body()), BV_ENTITY_null});
        // Leaving first keeps the feature from being listed twice among the changers.
        leave(*b, f);
        auto changers = b->GetChangers();
        changers.emplace_back(&f);
        b->SetChangers(changers);
    }
    // If the feature changed A and B last time and now B and C, B hands its old looks to the new
    // entry, A's looks are deleted and the feature leaves A, and C starts without looks. A
    // suppressed feature keeps its entries with a null before state, so the looks last until it is
    // built again.
    for (const Change& c : changes_of(f)) { // with the looks that take_back kept
        const auto again = std::find_if(now.begin(), now.end(), [&](const Change& n) { return n.body == c.body; });
        if (again != now.end())
            again->after = c.after;
        else if (suppressed)
            now.push_back(c);
        else {
            BV_ENTITY_delete(c.after);
            leave(*c.body, f);
        }
    }
    set_changes(f, now);
}

// The old looks serve to find the faces again and are then deleted; the before state stays, as it
// marks the change as present.
void Build::end_changes(FEATURE_RECORD& f, bool same_steps) {
    auto changes = changes_of(f);
    for (Change& c : changes) {
        find_pieces_again(*c.body, {&f, same_steps}, c.after);
        BV_ENTITY_delete(std::exchange(c.after, BV_ENTITY_null));
    }
    set_changes(f, changes);
}

// ---- bodies of its own --------------------------------------------------------------------------------------------

// A feature may also count bodies as its own that another one made, as a user-defined weld does. Those outlive it.
static bool is_made_by(const BREF* body, const FEATURE_RECORD& f) {
    return body && body->GetMaker().tag == f.ask_tag();
}

void Build::suppress(FEATURE_RECORD& f) {
    f.log();
    // The looks run parallel to m_bodies, so that each body finds its own by index.
    f.m_looks.resize(f.m_bodies.size(), BV_ENTITY_null);
    for (std::size_t i = 0; i < f.m_bodies.size(); ++i) {
        BREF* b = f.m_bodies[i];
        if (!is_made_by(b, f) || !BV_ENTITY_is(b->ask_body())) continue;
        // Later features' changes go first, so the looks show the body as this feature alone made
        // it. The host body stays without a kernel body and keeps its tag.
        forget_changes(*b);
        remember_pieces(*b);
        f.m_looks[i] = BV_BODY_ask_state(b->ask_body());
        BV_ENTITY_delete(b->ask_body());
        b->set_body(BV_ENTITY_null);
    }
}

BV_list Build::last_bodies(const FEATURE_RECORD& f) {
    BV_list out;
    for (std::size_t i = 0; i < f.m_bodies.size(); ++i) {
        const BREF* b = f.m_bodies[i];
        if (b && BV_ENTITY_is(b->ask_body()))
            out.push_back(b->ask_body());
        else if (i < f.m_looks.size() && BV_ENTITY_is(f.m_looks[i]))
            out.push_back(BV_BODY_create_from_state(f.m_looks[i]));
    }
    return out;
}

// The first new body takes the place of the first old one, which keeps its tag, and so on.
void Build::take_bodies(FEATURE_RECORD& f, const BV_list& made, bool same_steps) {
    const auto old = f.m_bodies;
    const BV_list looks = f.m_looks;
    std::vector<OM::Ref<BREF>> now;
    std::vector<bool> used(old.size());
    std::size_t next = 0;
    for (const BV_ENTITY_t body : made) {
        if (!BV_ENTITY_is(body)) continue; // consumed meanwhile
        // A kernel body that already has a host body keeps it, and its old place counts as used,
        // so that it is neither given away nor destroyed below.
        if (BREF* host = BREF_ask_bref_of_target(body)) {
            now.emplace_back(host);
            for (std::size_t i = 0; i < old.size(); ++i) used[i] = used[i] || old[i].get() == host;
            continue;
        }
        while (next < old.size() && (used[next] || !is_made_by(old[next], f))) ++next;
        if (next == old.size()) {
            BREF& host = BREF::create(f.ask_part(), body);
            host.SetMaker(&f);
            find_pieces_again(host, {&f}, BV_ENTITY_null);
            now.emplace_back(&host);
            continue;
        }
        used[next] = true;
        BREF& host = *old[next];
        forget_changes(host);
        replace_body(host, body, next < looks.size() ? looks[next] : BV_ENTITY_null, same_steps);
        now.emplace_back(&host);
    }
    for (std::size_t i = 0; i < old.size(); ++i)
        if (!used[i] && is_made_by(old[i], f)) OM::destroy(old[i]);
    BV_ENTITY_delete(looks);
    f.set(f.m_looks, BV_list{});
    f.set(f.m_bodies, now);
}

void Build::withdraw(FEATURE_RECORD& f) {
    const auto changes = changes_of(f);
    for (const Change& c : changes) take_back(*c.body, f.time_stamp());
    // Read again, because take_back has just stored new looks that must be deleted too.
    for (const Change& c : changes_of(f)) {
        BV_ENTITY_delete(c.after);
        leave(*c.body, f);
    }
    set_changes(f, {});
    BV_ENTITY_delete(f.m_looks);
    for (const auto& b : std::vector(f.m_bodies))
        if (is_made_by(b, f)) OM::destroy(b);
}

// ---- the build ----------------------------------------------------------------------------------------------------

void Build::steps(FEATURE_RECORD& f, BuildMode mode) {
    FEATURE_PARMS& parms = *f.GetParms();
    f.SetDiagnostics({});
    // Must come before the inputs are read, or the feature would see bodies with its own last
    // change in them.
    begin_changes(f, f.m_suppressed);
    if (f.m_suppressed) {
        suppress(f);
        if (auto* acting = dynamic_cast<ActsWhileSuppressed*>(&parms)) acting->UpdateSuppressed(f);
        return;
    }
    const Ground ground = ground_of(inputs_of(f), &f);
    const BodiesSeenBy view(f, ground.bodies);
    warn_of_unclear_faces(f, ground.pieces);
    const BV_birth_scope births(static_cast<int>(OM::ask_number(f.ask_tag())));
    BV_list& tools = s_running->tools;
    const BodyResult result = parms.CreateBody(f, mode);
    if (result.code) ERROR_raise(result.code);
    // CreateBody may fill the tools itself or answer a single body, which then becomes the only
    // tool.
    if (tools.empty() && result.body != BV_ENTITY_null) tools = {result.body};
    // Copied because ApplyFeature may still change the list of tools; bodies that it consumes are
    // skipped in take_bodies.
    const BV_list made = tools;
    if (const int code = parms.ApplyFeature(f, mode)) ERROR_raise(code);
    // An empty list makes sees_the_same answer false, so a feature that depends on whole bodies is
    // never taken as unchanged.
    f.set(f.m_seen, parms.DependsOnWholeBodies(f) ? std::vector<double>{} : look_of(ground.pieces));
    const bool same_steps = births.ask_operations() == f.m_operations;
    end_changes(f, same_steps);
    take_bodies(f, made, same_steps);
    if (!same_steps) f.set(f.m_operations, births.ask_operations());
}

bool Build::sees_the_same(FEATURE_RECORD& f) {
    if (f.m_suppressed || f.m_lastError || f.m_seen.empty() || !f.m_changed.empty()) return false;
    const InPartOf own(f);
    const Ground ground = ground_of(inputs_of(f), &f);
    const BodiesSeenBy view(f, ground.bodies);
    const auto now = look_of(ground.pieces);
    // Lists of different length count as different. Numbers may differ by up to 1e-9: 2 and
    // 2.0000000005 are the same, 2 and 2.00000001 are not.
    return std::equal(now.begin(), now.end(), f.m_seen.begin(), f.m_seen.end(),
                      [](double a, double b) { return std::abs(a - b) <= 1e-9; });
}

void Build::run(FEATURE_RECORD& f, BuildMode mode) {
    if (!f.GetParms()) ERROR_raise(Fault::wrong_parameters);
    const InPartOf own(f);
    const Running running(f);
    Error::Cause failure;
    std::vector<FREC_diagnostic> said;
    {
        // The scope closes before the failure is recorded; otherwise the roll-back would also
        // remove the diagnostics and the error code set below.
        UNDO_scope undo("build");
        try {
            steps(f, mode);
            undo.keep();
        } catch (...) {
            failure = Error::InFlight();
            said = f.AskDiagnostics(); // outlives the roll-back: it says why
        }
    }
    if (failure.code) {
        said.push_back({failure.code, failure.text, 0});
        f.SetDiagnostics(said);
    }
    note_other_parts(f);
    if (f.m_lastError != failure.code) f.set(f.m_lastError, failure.code);
    if (!failure.code) return;
    if (auto* acting = dynamic_cast<ActsOnFailure*>(f.GetParms()); acting && mode == BuildMode::update)
        acting->BuildFailed(f);
    // Raised last, when the failure is on record and the parameters have had their chance to
    // react.
    failure.raise();
}
} // namespace KYR
