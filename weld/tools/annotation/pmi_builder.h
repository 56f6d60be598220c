// The command that puts a PMI symbol on each picked joint and surface weld, in place of those that it had.
#pragma once
#include "host/builder/annotation.h"
#include "weld/tools/annotation/plane.h"

namespace KYR::WeldJA {
class WeldPmiBuilder : public JAX_BUILDER {
    using Planes = JA_WELD_PMI_BUILDER_OrientationPlaneType;
    OM_BEGIN(WeldPmiBuilder, JAX_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Weld.WeldPmiBuilder")
    OM_ATTRIBUTE(0, OM::Owned<SELECT_OBJECT_list>, Objects, m_objects)
    OM_ATTRIBUTE(1, Planes, PlaneType, m_planeType, Planes::ModelView)
    OM_MEMBER(2, OM::Ref<ENTITY>, m_userCoordinateSystem)
    OM_ATTRIBUTE(3, OM::Owned<Annot::StyleBuilder>, Style, m_style)
    OM_MEMBER(4, double, m_spaceFactor, 1.0)
    OM_MEMBER(5, std::vector<OM::Ref<ENTITY>>, m_committedObjects)
    OM_PUBLIC
    void InitCreate(PART_part*);
    tag_t GetUserCoordinateSystem() const { return OM_ask_object_tag(m_userCoordinateSystem); }
    void SetUserCoordinateSystem(tag_t csys) { set(m_userCoordinateSystem, OM::Ref<ENTITY>::of(csys)); }
    double GetSpaceFactor() const { return m_spaceFactor; }
    void SetSpaceFactor(double factor) { set(m_spaceFactor, Annot::CheckedSize(factor, "space factor")); }

    tag_list GetCommittedObjects() override; // of all its commits, as far as they were not replaced
    bool CanHaveMultipleCommittedObjects() const override { return true; }

  protected:
    tag_t commit() override;

  private:
    tag_t CreatePmiSymbol(tag_t target) const;
};
using WeldPmiBuilderFactory = OM::Factory<WeldPmiBuilder>;
} // namespace KYR::WeldJA
