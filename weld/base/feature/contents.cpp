// What was picked goes by the faces and edges of the kernel, and by their places.
#include "weld/base/feature/contents.h"
#include "host/builder/sc_collector.h"
#include "host/kernel/reading.h"
#include "host/part/body.h"
#include "host/part/xform.h"

namespace KYR::Weld {
void Contents::AddPiece(tag_t face_or_edge) {
    const BV_ENTITY_t piece = PX_ask_ptag_of_ky_eid(face_or_edge);
    Add(piece);
    m_isWhole &= !Kernel::Reading::is_known_here_alone(piece);
    if (piece != BV_ENTITY_null) m_picked.push_back(pxlook(piece));
}
void Contents::AddObject(tag_t t) {
    const auto* picked = OM::find_as<SC_base>(t);
    m_isWhole &= !t || picked;
    for (const auto& [piece, xform] : picked ? picked->AskEntities() : std::vector<SC_entity>{}) {
        AddPiece(piece);
        Add(XFORM_ask_place(xform));
    }
    Add(picked != nullptr);
}
} // namespace KYR::Weld
