// Smart objects: how they follow their definitions, and the calls that change those.
#include "host/feature/smart.h"
#include "host/feature/relations.h"
#include "host/om/undo.h"

using namespace KYR;

// Ties an object to the definition that it owns and evaluates it again from there. The time stamp
// places that evaluation behind everything the definition refers to. Calls that exchange a
// definition detach, attach and destroy in a fixed order, so that no object is left with a
// destroyed one. Plain objects, which have no definition, are accepted too: evaluating them does
// nothing, and a transform changes their own values.
OM_REGISTER(KYR::SO_parms, 0, KYR::OM::abstract_class, "host", 1)

// Where that was deleted which it has followed, the object stays where it was.
int SO_parms::rebuild() {
    auto* object = dynamic_cast<ENTITY*>(ask_owner());
    const int code = object ? UNDO_protect("smart object", [&] { return Evaluate(*object); }) : 0;
    return code == Fault::null_object ? 0 : code;
}
std::uint64_t SO_parms::time_stamp() const {
    const auto parents = references_of(*this);
    std::uint64_t latest = 0;
    for (const tag_t f : ground_of(parents, nullptr).features) latest = std::max(latest, OM::find(f)->time_stamp());
    // Smart parents add their own step, which puts chains in order: with features at 10 and 20 and
    // a smart parent at 21 the result is 22. The recursion ends only while no definition leads
    // back to itself.
    for (const tag_t p : parents)
        if (const SO_parms* d = SO_ask_parms(p)) latest = std::max(latest, d->time_stamp());
    return latest + 1;
}

SO_parms* SO_ask_parms(tag_t t) {
    const auto* object = OM::find_as<ENTITY>(t);
    return object ? dynamic_cast<SO_parms*>(object->ask_definition()) : nullptr;
}
bool SO_is_so(tag_t t) { return SO_ask_parms(t) != nullptr; }
std::vector<tag_t> SO_ask_parents(tag_t t) {
    const SO_parms* d = SO_ask_parms(t);
    return d ? references_of(*d) : std::vector<tag_t>{};
}

// For callers that cannot go on without the object: it raises where SO_ask_parms would give null.
static ENTITY& entity(tag_t t) {
    auto* object = OM::find_as<ENTITY>(t);
    if (!object) ERROR_raise(Fault::null_object);
    return *object;
}
void SO_set_parms(tag_t t, SO_parms& d) {
    ENTITY& object = entity(t);
    OM::SubObject* old = object.ask_definition();
    UNDO_scope undo("definition");
    object.set_definition(&d);
    if (const int code = d.Evaluate(object)) ERROR_raise(code);
    // Destroyed only once the new definition has been evaluated, and not when the same one is set
    // again.
    if (old != &d) OM::destroy(old);
    undo.keep();
}
void SO_delete_parms(tag_t t) {
    SO_parms* d = SO_ask_parms(t);
    if (!d) return;
    entity(t).set_definition(nullptr);
    OM::destroy(d);
}
void SO_replace_parms(tag_t t, tag_t donor) {
    SO_parms* d = SO_ask_parms(donor);
    if (!d || t == donor) return;
    // A definition has one owner, so the donor lets go before the other object takes it.
    entity(donor).set_definition(nullptr);
    SO_set_parms(t, *d);
}
int SO_evaluate(tag_t t) {
    SO_parms* d = SO_ask_parms(t);
    return d ? d->rebuild() : 0;
}
void SO_transform(tag_t t, const Matrix4& m) {
    if (SO_parms* d = SO_ask_parms(t)) {
        // Moves only values that the definition holds itself; an object that merely follows its
        // parents is evaluated back to its place on them.
        d->Transform(m);
        if (const int code = d->rebuild()) ERROR_raise(code);
        return;
    }
    ENTITY& object = entity(t);
    if (auto* p = dynamic_cast<POINT*>(&object)) p->SetPosition(Math::apply(m, p->GetPosition()));
    if (auto* p = dynamic_cast<POINT_AND_DIRECTION*>(&object)) {
        const Vector3 d = Math::apply(m, p->GetDirection());
        p->SetOrigin(Math::apply(m, p->GetOrigin()));
        // A scaling matrix changes the length: doubled, (0,0,1) becomes (0,0,2) and is brought
        // back to (0,0,1).
        p->SetDirection(d / length(d));
    }
    if (auto* c = dynamic_cast<CSYS*>(&object)) {
        Matrix3 axes{Math::apply(m, c->GetAxes().x), Math::apply(m, c->GetAxes().y), Math::apply(m, c->GetAxes().z)};
        MTX3_ortho_normalize(axes);
        c->SetOrigin(Math::apply(m, c->GetOrigin()));
        c->SetAxes(axes);
    }
}
