// Tells the observer.
#include "host/om/observable.h"
#include "host/om/unfinished.h"

OM_REGISTER(KYR::Observable, 0, KYR::OM::abstract_class, "host", 0)

void KYR::Observable::notify() {
    if (UPDATE_is_setting_aside()) return;
    // The cast gives null for an observer that is gone or lacks this interface, so nobody is told.
    if (auto* o = dynamic_cast<IGenericObserver*>(OM::find(m_observer))) o->Notify(this);
}
