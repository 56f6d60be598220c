// Calls the handlers of joints from within the build of a feature.
#include "weld/kinds/joint/site.h"
#include "host/om/update.h"
#include "host/system/library.h"
#include "weld/base/exits/exits.h"
#include "weld/kinds/joint/exit_builder.h"
#include "weld/kinds/joint/faults.h"

namespace KYR::Weld::Joints {
namespace {
// A builder for the handlers. They may commit builders, but no update can run while a feature is half built.
template <class Builder> class Lent {
  public:
    // A constructor that throws gets no call of its destructor, so a builder whose init fails has
    // to be destroyed here.
    template <class Init> explicit Lent(const Init& init) : m_builder(OM::create<Builder>()) {
        try {
            init(*m_builder.get());
        } catch (...) {
            OM::destroy(m_builder);
            throw;
        }
    }
    ~Lent() {
        if (m_builder) m_builder->Destroy();
    }
    explicit operator bool() const { return bool(m_builder); } // a handler may have destroyed it
    Builder* operator->() const { return m_builder; }

  private:
    // Declared before the builder, so that updates are locked before it is created and until after
    // it is destroyed.
    const UPDATE_lock_scope m_lock;
    OM::Ref<Builder> m_builder;
};

struct Running { // a handler that makes joints is not asked about them in turn
    static inline bool now = false;
    Running() { now = true; }
    // The flag is not a counter: a second Running inside the first would clear it too early.
    // AskSiteForValues therefore returns when it is set, before it makes one.
    ~Running() { now = false; }
};
} // namespace

bool IsHandlerRunning() { return Running::now; }
void AskSiteForValues(Joint& joint) {
    // Goes first, because the plug-in may register the very handler that the next line looks for.
    LoadTestPlugIn();
    if (Running::now || !IsExitRegistered(WeldExit::Joint) || !joint.ReadEdgePrepValues().from_exit) return;
    // Declared before the builder, so that the flag is still set while that is destroyed.
    const Running running;
    const Lent<WeldJA::JointExitBuilder> exit([&](WeldJA::JointExitBuilder& b) { b.InitForHandlers(joint); });
    const Error::Cause fault = AskSite(WeldExit::Joint, exit->ask_tag()).fault;
    // Returns before ToParms, so the joint keeps its values after a failure.
    if (fault.code)
        return FREC_log_diagnostic(*joint.AskFrec(), fault.code, "A handler of joints failed: " + fault.text);
    // Nothing below may touch the builder unless it has outlived the handler.
    if (!exit) return;
    const SegmentValues given = exit->GetValues();
    const bool gives_none = !given.HasFillets() && total(given[Side::First], &Step::thickness) <= 0;
    // The handler's message is logged only if it gave no values. This does not end the call: what
    // the builder holds is still validated and stored.
    if (const std::string message = exit->GetCallbackMessage(); gives_none && !message.empty())
        FREC_log_diagnostic(*joint.AskFrec(), Fault::site_gives_no_values,
                            ERROR_decode(Fault::site_gives_no_values) + ": " + message);
    if (const int code = exit->validate_nothrow())
        FREC_log_diagnostic(*joint.AskFrec(), code);
    else
        exit->ToParms(joint);
}

std::vector<double> AskSiteForBevelAngles(JointSplit& split) {
    const std::vector<Joint*> joints = split.GetJoints();
    // The last segment stands for the joint if it has an output curve, else the master joint does.
    // The test for an empty list must come first, since back() needs an element.
    const Joint& last = joints.empty() || !joints.back()->AskOutputCurve() ? *split.GetMasterJoint() : *joints.back();
    const Lent<WeldJA::JointBuilder> builder([&](WeldJA::JointBuilder& b) { b.InitForSegment(last); });
    return builder->AskBevelAngles(*builder->GetSingleJoint(last.AskOutputCurve()));
}

void LoadTestPlugIn() {
    static bool settled = false;
    // A low checking level does not settle the matter, so a call after the level has been raised
    // still tries.
    if (settled || MACH__checking_level < 1) return;
    const std::filesystem::path kit = System::LocateKitDirectory("kyweld");
    const JAM::JournalPauser paused;
    // A handler that is already registered wins, and the plug-in is then not run.
    settled = IsExitRegistered(WeldExit::Joint) ||
              (kit.is_absolute() && RunUserFunction(kit / "samples" / "libseamjointtest.so") == 0);
    // While KYWELD_DIR is not set, later calls try again. If it is set and loading failed, the log
    // gets one message and there are no more attempts.
    if (settled || System::EnvironmentVariable("KYWELD_DIR").empty()) return;
    settled = true;
    ERROR_log("Joints get no values from the sample rules: KYWELD_DIR is not the absolute path of a folder that holds "
              "samples/libseamjointtest.so");
}
} // namespace KYR::Weld::Joints
