// Inside of host/jam only: survives machine faults (a null pointer in a command, an endless recursion).
#pragma once

namespace KYR::JAM {
// False when a fault ended f. The destructors of what f had on the stack did not run then.
bool survives_faults(void (*f)(void*), void* data);
template <class F> bool survives_faults(F& f) {
    return survives_faults([](void* data) { (*static_cast<F*>(data))(); }, &f);
}
} // namespace KYR::JAM
