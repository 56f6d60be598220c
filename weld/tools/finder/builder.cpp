// Which welds the finder looks at for what the user picked, and what it says when some of them cannot be saved.
#include "weld/tools/finder/builder.h"
#include "host/part/occurrence.h"
#include "host/pdm/contents.h"
#include "weld/base/design/queries.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/terms/traits.h"
#include "weld/kinds/mark/element.h"

OM_REGISTER_BUILDER(KYR::WeldJA::ConnectedFaceFinderBuilder, 4)

namespace KYR::WeldJA {
using B = ConnectedFaceFinderBuilder;

namespace {
// Of welds. Links and whatever else a set holds are left out, and so are welds of which a subset shows one plate only.
class Selection {
  public:
    void AddAll(const FEATURE_RECORD* f) {
        if (f)
            for (const FEATURE_RECORD* weld : Weld::WeldsOf(*f))
                if (PDM_is_shown_whole(weld->ask_tag())) m_welds.insert(weld->ask_tag());
    }
    // True: it cannot have faces of its own, only its set can.
    bool Add(const FEATURE_RECORD*);
    tag_list Welds() const { return {m_welds.begin(), m_welds.end()}; }

  private:
    OM::Set m_welds, m_sets;
};

bool Selection::Add(const FEATURE_RECORD* f) {
    const auto* weld = FSET_frec_is_a_group(f) ? nullptr : parms_of<Weld::WeldParms>(f);
    const auto* mark = parms_of<Weld::JointmarkElementParms>(f);
    if (mark && mark->GetConstructionMethod() != Weld::MarkMethod::mirror) {
        AddAll(weld->AskMaster() ? weld->AskMaster() : f);
        return true;
    }
    const bool is_segment = weld && Weld::Is(weld->Kind(), Weld::Trait::listed_welds);
    const FEATURE_RECORD* set = is_segment ? Weld::SetOf(*f) : nullptr;
    if (!set || m_sets.insert(set->ask_tag())) AddAll(f); // the first segment stands for all
    return set;
}
} // namespace

void B::InitCreate(PART_part* part, const tag_list& welds) {
    init_object(part, nullptr);
    m_retainedWelds = NewSelectionList();
    m_connectionFinder = Keep(OM::Factory<ConnectionFinderBuilder>::Create(GetOwningPart()));
    m_given = welds;
    AnalyseGiven();
}
void B::AnalyseGiven() {
    Selection selection;
    for (const tag_t t : m_given)
        selection.AddAll(OM::find_as<FEATURE_RECORD>(DIEDES_UTILS_OCC_ask_prototype_of_tag(t)));
    m_connectionFinder->PerformAnalysis(selection.Welds());
}
void B::SetListFeatureSet(bool v) {
    set(m_listFeatureSet, v);
    m_connectionFinder->SetListFeatureSet(v);
}

void B::PerformAnalysis() {
    const tag_list picked = m_retainedWelds->AskObjects();
    Selection selection;
    for (const tag_t t : picked) {
        const tag_t feature = Weld::CpdGetFeatureForProto(DIEDES_UTILS_OCC_ask_prototype_of_tag(t));
        if (selection.Add(OM::find_as<FEATURE_RECORD>(feature)) && !m_listFeatureSet) SetListFeatureSet(true);
    }
    const tag_list welds = selection.Welds();
    if (welds.size() > picked.size()) SetFeaturesAdded(true);
    m_connectionFinder->PerformAnalysis(welds);
}

static std::string told(std::span<const Weld::FinderFailure> failures) { // each cause with its welds
    std::vector<std::pair<std::string, std::string>> causes;
    for (const Weld::FinderFailure& f : failures) {
        const auto alike = std::ranges::find(causes, f.text, &std::pair<std::string, std::string>::first);
        if (alike == causes.end())
            causes.emplace_back(f.text, f.weld);
        else
            alike->second += ", " + f.weld;
    }
    std::string text;
    for (const auto& [cause, welds] : causes) text += welds + ": " + cause + "; ";
    return text;
}
int B::commit_feature(FEATURE_RECORD*&) {
    m_failures = m_connectionFinder->Commit();
    if (!m_failures.empty())
        ERROR_raise(m_failures[0].code, told(m_failures) + "nothing was saved. Commit again to save the other welds");
    return 0;
}
std::function<void()> B::KeepResults() {
    return [this] { m_connectionFinder->NoteFailures(m_failures); };
}
std::vector<Weld::FinderFailure> B::SaveWhatFits() {
    std::vector<Weld::FinderFailure> refused;
    for (;;) try {
            m_failures.clear();
            Commit();
            return refused;
        } catch (const Error::Exception&) {
            const auto is_known = [&](const Weld::FinderFailure& f) {
                return std::ranges::count(refused, f.nodes, &Weld::FinderFailure::nodes);
            };
            if (std::ranges::all_of(m_failures, is_known)) throw; // another cause, or one that has no end
            ERROR_acknowledge();
            refused.insert(refused.end(), m_failures.begin(), m_failures.end());
        }
}
} // namespace KYR::WeldJA
