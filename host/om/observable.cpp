// Tells the observer.
#include "host/om/observable.h"

OM_REGISTER(KYR::Observable, 0, KYR::OM::abstract_class, "host", 0)

void KYR::Observable::notify() {
    if (auto* o = dynamic_cast<IGenericObserver*>(OM::find(m_observer))) o->Notify(this);
}
