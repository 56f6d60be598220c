// The command that paints one feature on another.
#include "host/feature/paint.h"
#include "host/om/update.h"
#include "host/part/in_part.h"

using KYR::OM::IPaintableObject;

void FREC_paint(FEATURE_RECORD& source, FEATURE_RECORD& target) {
    auto *from = KYR::parms_of<IPaintableObject>(&source), *to = KYR::parms_of<IPaintableObject>(&target);
    // Asked before the undo scope opens, so a refusal has nothing to take back. The target says
    // whether it can be painted at all, the source whether the two fit.
    if (!from || !to || from == to || !to->CanBePainted() || !from->IsCompatibleForPaint(*to))
        ERROR_raise(Fault::not_paintable, FREC_ask_displayed_name(target) + " cannot take the settings of " +
                                              FREC_ask_displayed_name(source));
    const KYR::InPartOf own(target);
    UNDO_scope undo("paint");
    if (const int code = from->Paint(*to)) ERROR_raise(code);
    // Only a failure of the target itself raises; one of another feature leaves the paint in
    // place.
    for (const auto& [object, code] : UPDATE_do_update().failures)
        if (object == target.ask_tag()) ERROR_raise(code);
    undo.keep();
}
