// The direction of a projection.
#include "host/builder/projection_options.h"
#include "host/builder/sc_section.h"
#include "host/om/update.h"

// Holds how curves are projected, and can derive the direction from a section: a normal at the
// centroid of its first loop, which this object then owns.
OM_REGISTER(KYR::PROJDIR_DATA, 0, KYR::OM::builder, "host", 0)

namespace KYR {
PROJDIR_DATA* PROJDIR_DATAFactory::Create(tag_t part, ProjectionType type, tag_t direction) {
    auto* options = OM::create<PROJDIR_DATA>(part);
    options->SetType(type);
    options->SetDirection(direction);
    return options;
}

void PROJDIR_DATA::TakeDirectionFromSection() {
    const auto* section = OM::find_as<SC_section>(m_section.tag);
    const SC_loops loops = section ? section->AskLoops() : SC_loops{};
    if (loops.all.empty() || loops.all[0].IsPoint()) return;
    const CurveEvaluator& course = loops.all[0].AskCourse();
    const auto normal = course.plane_normal(section->AskDistanceTolerance());
    if (!normal) return;
    // A loop that is missing, a point or not plane has returned by now, so the old normal and
    // direction survive it. A normal that something still uses is not destroyed.
    if (m_planeNormal && !UPDATE_is_in_use(*m_planeNormal, {})) OM::destroy(m_planeNormal);
    release_used();
    set(m_planeNormal, OM::Owned<OM::Object>(OM::find(DIRR_create_doubles(ask_part(), course.centroid(), *normal))));
    SetDirection(m_planeNormal.tag);
}
} // namespace KYR
