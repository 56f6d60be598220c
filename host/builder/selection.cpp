// Picked objects and lists of them.
#include "host/builder/selection.h"
#include "host/om/refs.h"
#include <algorithm>

using namespace KYR;

// Holds what was picked, singly or as a list without duplicates. Deleted objects stay in the
// stored list and are filtered out whenever it is read, so its stored length may exceed Size. Add
// and Set check the class of what they take before they store it.
OM_REGISTER(KYR::SELECT_OBJECT, 0, KYR::OM::builder, "host", 0)
OM_REGISTER(KYR::OBJECT_list, 0, KYR::OM::builder | KYR::OM::abstract_class, "host", 0)
OM_REGISTER(KYR::SELECT_OBJECT_list, 0, KYR::OM::builder, "host", 0)
OM_REGISTER(KYR::UICOMPJA_list, 0, KYR::OM::builder, "host", 0)

void SELECT_OBJECT::Set(tag_t object, tag_t view, const Point3& point) {
    set(m_object, OM::Ref<OM::Object>::of(object));
    m_view = OM::Ref<OM::Object>::of(view);
    m_point = point;
    notify();
}

tag_list OBJECT_list::AskObjects() const { return OM::living_tags(m_objects); }
void OBJECT_list::check(tag_t t) const {
    // A list without an element class takes everything.
    if (m_elementClass.empty() || JAM::is_a(JAM::class_of(t), m_elementClass)) return;
    ERROR_raise(Fault::wrong_argument,
                "A list of the class " + m_listClass + " takes only objects of the class " + m_elementClass);
}
bool OBJECT_list::Add(tag_t t) {
    const tag_list now = AskObjects();
    // A missing or repeated object gives false here, before the check of its class could raise.
    if (!OM::find(t) || std::ranges::find(now, t) != now.end()) return false;
    check(t);
    set_at(m_objects, m_objects.size(), OM::Ref<OM::Object>::of(t));
    notify();
    return true;
}
bool OBJECT_list::Erase(tag_t t) {
    const auto at = std::ranges::find(m_objects, t, &OM::TagHolder::tag);
    if (!t || at == m_objects.end()) return false;
    log();
    m_objects.erase(at);
    notify();
    return true;
}
void OBJECT_list::Set(tag_span objects) {
    OM::Set each;
    for (const tag_t t : objects)
        if (OM::find(t)) each.insert(t);
    // Checked as a whole first, so that one wrong object leaves the old list in place.
    for (const tag_t t : each) check(t);
    set(m_objects, OM::refs_to(each.tags()));
    notify();
}
void OBJECT_list::SetListClass(const std::string& list, const std::string& element) {
    set(m_listClass, list);
    m_elementClass = element;
}
