// A module with one of everything: a stored class, an interface, and initializers of which one fails.
#include "probe.h"
#include "host/om/object.h"
#include "host/system/error.h"
#include "host/system/library.h"

namespace probe {
class Weld : public KYR::OM::TaggedObject {
    OM_BEGIN(Weld, TaggedObject)
    OM_ATTRIBUTE(1, double, Leg, m_leg, 5.0)
    OM_PUBLIC
};
} // namespace probe
OM_REGISTER(probe::Weld, 0, KYR::OM::parameters, "probe", 1)

static int initializations = 0;
static struct : Probe {
    int ask_initializations() override { return initializations; }
    void fail() override { ERROR_raise(3630026, "no face"); }
} implementation;
static const KYR::System::LibraryCallbackRegistrant interface(static_cast<Probe*>(&implementation));
static const KYR::System::LibraryInitializer broken([] { throw std::runtime_error("no preferences"); });
static const KYR::System::LibraryInitializer counting([] { ++initializations; });
