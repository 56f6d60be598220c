// Which way a command throws curves onto faces.
#pragma once
#include "host/jam/types.h"

JA_NEW_ENUM(KYR, ProjectionType, "QVOpen.GeometricUtilities.ProjectionOptions.DirectionType", FaceNormal,
            CurvePlaneNormal, Vector)

namespace KYR {
class PROJDIR_DATA : public OM::TaggedObject {
    OM_BEGIN(PROJDIR_DATA, TaggedObject)
    OM_JOURNAL_CLASS("QVOpen.GeometricUtilities.ProjectionOptions")
    OM_ATTRIBUTE(1, ProjectionType, Type, m_type)
    OM_MEMBER(2, OM::Ref<OM::Object>, m_direction)
    OM_MEMBER(3, OM::Ref<OM::Object>, m_section)
    OM_MEMBER(4, OM::Owned<OM::Object>, m_planeNormal)
    OM_PUBLIC
    tag_t AskDirection() const { return OM_ask_object_tag(m_direction); } // 0: none
    void SetDirection(tag_t t) { set(m_direction, OM::Ref<OM::Object>::of(t)); }
    void SetSection(tag_t t) { set(m_section, OM::Ref<OM::Object>::of(t)); } // the curves that are thrown
    // The direction becomes the normal of the plane of the section's first loop; it stays when that lies in none.
    void TakeDirectionFromSection();
};

namespace PROJDIR_DATAFactory {
PROJDIR_DATA* Create(tag_t part, ProjectionType = ProjectionType::FaceNormal, tag_t direction = 0);
}
} // namespace KYR
