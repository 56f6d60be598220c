// A part in which joints are made, and the few steps that most tests take with the builder.
#pragma once
#include "host/geometry/curve.h"
#include "host/system/library.h"
#include "plates.h"
#include "tests/code_of.h"
#include "tests/toys/features.h"
#include "weld/base/exits/handlers.h"
#include "weld/kinds/joint/exit_builder.h"
#include <fmt/format.h>

namespace structure {
using namespace KYR;
using namespace KYR::Weld::Joints;
using Weld::Joint;
using Weld::JointSplit;
using Weld::WeldExit;
using WeldJA::JointBuilder;
using WeldJA::JointExitBuilder;
using List = JointBuilder::List;
using Texts = std::vector<std::string>;
using Numbers = std::vector<double>;

inline double number(tag_t t, const char* title) {
    // std::get throws if the attribute holds anything but a double, so an integer or a text fails
    // the test and is not converted.
    return std::get<double>(Attr::GetUserAttribute(t, title).value().value);
}
// Four decimals, so that measured lengths can be compared exactly: 199.999999 becomes 200.
inline double rounded(double v) { return std::round(v * 1e4) / 1e4; }
inline Numbers lengths(const tag_list& curves) {
    Numbers out;
    for (const tag_t c : curves) out.push_back(rounded(DIE_ADD_ask_arc_length(c)));
    return out;
}
// The list follows the active items of the moment, so it has to be asked for again after a split.
inline tag_list previews(const JointBuilder& b) {
    tag_list out;
    for (const auto* item : b.ActiveItems()) out.push_back(item->GetJointCurve());
    return out;
}
inline void rebuild(const FEATURE_RECORD* f) {
    // The feature is logged first, because the update works on what has been logged. A failed
    // ASSERT leaves only this helper, and the calling test goes on.
    UPDATE_log_object_to_update(f->ask_tag());
    ASSERT_EQ(UPDATE_do_update().code, 0);
}
inline void pick(SC_collector* c, const tag_list& objects) {
    c->Clear();
    // One rule for each object, faces and edges mixed as they come. The reference matters: the
    // span of one points into the caller's list.
    for (const tag_t& t : objects) c->AddRule(ES_solid_is_a_face(t) ? SC_face_rule({&t, 1}) : SC_edge_rule({&t, 1}));
}

// The constructor registers the object itself by its address, and the destructor takes it off
// again, so the scope of the variable decides which commits and rebuilds it hears.
class Handler : public QVOpen::BaseCallback { // registered while it lives
  public:
    Handler(WeldExit exit, std::function<void(tag_span)> f) : m_run(std::move(f)), m_exit(exit) {
        m_id = Weld::AddExitHandler(exit, this);
    }
    // Copies only the function. The id stays -1, so a copy or clone can be invoked, but its end
    // does not take the original off the list.
    Handler(const Handler& other) : m_run(other.m_run) {}
    ~Handler() override {
        if (m_id >= 0) Weld::RemoveExitHandler(m_exit, m_id);
    }
    std::unique_ptr<BaseCallback> clone() const override { return std::make_unique<Handler>(*this); }
    void invoke(tag_span tags) const override { m_run(tags); }

  private:
    std::function<void(tag_span)> m_run;
    WeldExit m_exit{};
    int m_id = -1;
};
inline Handler on_change(std::function<void(JointExitBuilder&)> f) {
    // The returned object is built directly in the caller's variable. A copy made on the way would
    // be unregistered, and the registered one would be gone at once. The first tag is that of the
    // exit builder.
    return {WeldExit::Joint, [f](tag_span tags) { f(*OM::find_as<JointExitBuilder>(tags[0])); }};
}

struct Yard : toy::PartTest {
    Yard() { System::InitializeLibraries(); }
    // Without a feature it starts new joints, with one it edits that feature. The caller has to
    // end it, through commit or Destroy.
    static JointBuilder& builder(FEATURE_RECORD* edited = nullptr) {
        JointBuilder& b = *WeldJA::JointBuilderFactory::Create(nullptr, edited);
        b.SetJointPrefix("J");
        return b;
    }
    // Gap and type are set before ShowJoints, which searches with them.
    static JointBuilder& shown(const tag_list& bodies, Type wanted = Type::Any, double gap = 0) {
        JointBuilder& b = builder();
        b.SetMaximumFaceGap(gap);
        b.SetWeldType(wanted);
        b.GetShipComponent()->Set(bodies);
        EXPECT_EQ(b.ShowJoints(), 0);
        return b;
    }
    static std::vector<FEATURE_RECORD*> commit(JointBuilder& b) {
        b.Commit();
        std::vector<FEATURE_RECORD*> made;
        // The committed objects are read while the builder still exists. After Destroy the
        // reference passed in must not be used any more.
        for (const tag_t t : b.GetCommittedObjects()) made.push_back(OM::find_as<FEATURE_RECORD>(t));
        b.Destroy();
        return made;
    }
    static void split(JointBuilder& b, SplitType type) {
        // Selects all the previews, so every joint is split. The number of segments must be set
        // before, by the caller.
        b.GetJoint()->Set(previews(b));
        b.SetSplitOption(type);
        b.Split();
    }
    static JointSplit& joint(const FEATURE_RECORD* f) { return *parms_of<JointSplit>(f); }
    static tag_list curves(const FEATURE_RECORD* f) { return FREC_ask_rm_children(*f); }
    static Texts told(const std::vector<FEATURE_RECORD*>& features) { // "T-joint J_0 200"
        Texts out;
        for (const FEATURE_RECORD* f : features)
            for (const tag_t c : curves(f))
                out.push_back(
                    fmt::format("{} {} {}", TextOf(c, "Joint_Type"), TextOf(c, "ID"), rounded(number(c, "Length"))));
        return out;
    }
    // A single sum: compared before and after, it tells that something stayed behind, but not
    // what.
    std::size_t leftovers() const { // curves, groups and components
        std::size_t n = 0;
        for (const int type : {3, 5, 9, 15, 63}) n += ES_cycle_entities_by_type(part, type).size();
        return n;
    }
};
} // namespace structure
