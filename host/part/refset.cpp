// Reference sets of a part and their members.
#include "host/part/refset.h"
#include "host/om/refs.h"
#include "host/part/body.h"
#include "host/part/occurrence.h"
#include "host/system/defaults.h"
#include "host/system/error.h"
#include "host/system/text.h"

using namespace KYR;

// Keeps named selections of a part's objects and answers which of them a component shows. The free
// functions turn tags into objects and check them, then hand over to the class, which holds the
// member list. Faces and edges are swapped for their body on the way in, so asking, adding and
// removing all work on whole bodies.
OM_REGISTER(KYR::ReferenceSet, 0, 0, "host", 1)

static ENTITY* member_of(ENTITY* e) { // a face or edge stands for its body
    const auto* piece = dynamic_cast<BODY_PIECE*>(e);
    return piece ? piece->ask_body() : e;
}
std::vector<tag_t> ReferenceSet::ask_members() const { return OM::living_tags(m_members); }
// A tag that finds no entity gives no member, hence the test before the list is searched.
bool ReferenceSet::contains(tag_t t) const {
    const tag_t member = OM_ask_object_tag(member_of(OM::find_as<ENTITY>(t)));
    return member && OM::refer_to(m_members, member);
}
bool ReferenceSet::add(ENTITY& e) {
    ENTITY* member = member_of(&e);
    if (!member || contains(member->ask_tag())) return false;
    set_at(m_members, m_members.size(), OM::Ref<ENTITY>(member));
    return true;
}
// Given a face, this takes out its whole body, and with it the membership of the body's other
// faces.
bool ReferenceSet::remove(ENTITY& e) {
    if (!contains(e.ask_tag())) return false;
    log();
    std::erase(m_members, OM::Ref<ENTITY>(member_of(&e)));
    return true;
}

tag_t OCC_find_ref_set_by_name(tag_t part, const std::string& name) {
    for (const ReferenceSet* s : PART_ask(part).reference_sets())
        if (s && STR_compare_i(s->GetUserName(), name) == 0) return s->ask_tag();
    return 0;
}
// The name is checked before anything is made, so a clash leaves the part as it was. Two faces of
// one body among the objects give one member and no error.
tag_t OCC_create_reference_set(tag_t part, const std::string& name, std::span<const tag_t> objects) {
    if (OCC_find_ref_set_by_name(part, name))
        ERROR_raise(Fault::reference_set_exists, "The part has a reference set " + name + " already");
    auto* s = OM::create<ReferenceSet>(part);
    s->SetUserName(name);
    PART_ask(part).add_reference_set(*s);
    for (const tag_t t : objects) OCC_add_to_reference_set(s->ask_tag(), t);
    return s->ask_tag();
}
bool OCC_add_to_reference_set_tol(tag_t set, tag_t t) {
    auto* s = OM::find_as<ReferenceSet>(set);
    auto* e = OM::find_as<ENTITY>(t);
    if (!s || !e || e->ask_part() != s->ask_part()) return false;
    // The result of add is not passed on: an object that is in the set already counts as success.
    s->add(*e);
    return true;
}
void OCC_add_to_reference_set(tag_t set, tag_t t) {
    if (!OCC_add_to_reference_set_tol(set, t))
        ERROR_raise(Fault::wrong_argument,
                    "Object " + std::to_string(t) + " cannot be in reference set " + OM::UserObjectName::Get(set));
}
void OCC_delete_from_ref_set(tag_t set, tag_t t) {
    auto* s = OM::find_as<ReferenceSet>(set);
    auto* e = OM::find_as<ENTITY>(t);
    if (s && e) s->remove(*e);
}
bool OCC_ref_set_member(tag_t set, tag_t t) {
    const auto* s = OM::find_as<ReferenceSet>(set);
    return s && s->contains(t);
}
tag_t OCC_ask_ref_set_used(tag_t part_occ) {
    const auto* i = OM::find_as<OCC_instance>(OCC_ask_instance(part_occ));
    // Emptiness is asked first because the empty set is only a reserved tag, with no object behind
    // it.
    return !i ? 0 : i->is_empty() ? REFSET_empty : OM_ask_object_tag(i->ask_reference_set());
}
bool OCC_is_empty_reference_set(tag_t set) { return set == REFSET_empty; }
tag_t REFSET_ask_model(tag_t part) {
    constexpr const char* key = "Assemblies_ModelReferenceSet";
    return PMAN_is_known_default(key) ? OCC_find_ref_set_by_name(part, PMAN_ask_string(key)) : 0;
}
