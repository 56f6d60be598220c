/*
 * Prepares a builder with its part and leg, and turns leg and faces into a weld on Commit.
 */
#include "toy.h"

namespace toy {
void Builder::InitCreate(tag_t part, Weld* edited) {
    m_part = part;
    m_edited = edited;
    m_firstLeg = OM::create<Leg>();
    set(m_firstLeg, m_firstLeg);
    // needs_defaults is false for an edited weld, so the leg gets its first value here.
    if (edited) m_firstLeg->SetValue(1);
}
// A leg of 2 on six faces gives 2 · 2 / 2 · 6 = 12.
Weld* Builder::Commit() {
    if (m_seedFaces.empty()) ERROR_raise(Fault::seed_face_is_automatic, "Select a face first");
    Weld* w = m_edited ? m_edited.get() : OM::create<Weld>(m_part);
    const double leg = m_firstLeg->GetValue();
    w->SetVolume(leg * leg / 2 * static_cast<double>(m_seedFaces.size()));
    w->SetSeedFace(m_seedFaces.front());
    return w;
}
} // namespace toy
OM_REGISTER(toy::Leg, 0, KYR::OM::builder_part, "toy", 1)
OM_REGISTER(toy::Weld, 0, 0, "toy", 1)
OM_REGISTER(toy::Builder, 0, KYR::OM::builder, "toy", 1)
