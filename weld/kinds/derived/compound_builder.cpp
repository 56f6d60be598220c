// A compound weld builder hands its two lists to the rules of the feature.
#include "weld/kinds/derived/compound_builder.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/derived/faults.h"

// Collects the welds of both sides and turns them into a compound weld, or changes one that
// exists. set_up either loads the lists from the given feature or gathers the older objects of the
// work part that wait for conversion. A dialog can ask about each weld before adding it;
// validation then applies the full rules, and commit_feature writes the lists to the feature.
OM_REGISTER_BUILDER(KYR::WeldJA::CompoundWeldBuilder, 5)

namespace KYR::WeldJA {
using B = CompoundWeldBuilder;
using Weld::CompoundWeld;

static CompoundWeld& compound_of(const FEATURE_RECORD* f) {
    auto* parms = parms_of<CompoundWeld>(f);
    if (!parms) ERROR_raise(Fault::wrong_argument, "Feature is not a Compound Weld.");
    return *parms;
}

void B::set_up(FEATURE_RECORD* compound) {
    WELD_pref_populate_udo_data();
    m_side1Welds = NewSelectionList();
    m_side2Welds = NewSelectionList();
    if (compound)
        ConvertFrecToBuilderData(compound);
    else
        for (const tag_t t : CompoundWeld::GetUdoCompoundWelds()) m_userDefinedCompoundWelds.emplace_back(OM::find(t));
}
void B::ConvertFrecToBuilderData(FEATURE_RECORD* f) {
    const CompoundWeld& compound = compound_of(f);
    m_side1Welds->Set(compound.GetSides()[0]);
    m_side2Welds->Set(compound.GetSides()[1]);
    SetStaggered(compound.GetStaggered());
}
void B::SetStandardValid(bool valid) { set(m_standardValid, valid); }

bool B::IsValidWeldToAdd(tag_t weld, int side) const {
    using Member = CompoundWeld::Member;
    if (!OM::find_as<FEATURE_RECORD>(weld) || CompoundWeld::IsFilletOrGrooveWeld(weld) == Member::none) return false;
    // This must precede the indexing below, where side - 1 is the side itself and 2 - side the
    // opposite one: side 1 gives 0 and 1, side 2 gives 1 and 0.
    if (side != 1 && side != 2) return false;
    CompoundWeld::Sides sides = Sides();
    const std::set<std::string> shared = CompoundWeld::GetSharedConnectedParts(sides),
                                own = Weld::AskConnectedPartTitleValues(weld);
    // An empty shared set sets no condition, as when the first weld is added to two empty sides.
    if (!shared.empty() && std::ranges::find_first_of(own, shared) == own.end()) return false;
    if (std::ranges::count(sides[2 - side], weld)) return false;
    sides[side - 1].push_back(weld);
    return std::ranges::all_of(sides, [](const tag_list& welds) {
        const auto fillets = std::ranges::count(welds, Member::fillet, CompoundWeld::IsFilletOrGrooveWeld);
        // Each weld here is a fillet or a groove weld, so those that are no fillet welds are
        // counted as groove welds.
        return fillets <= 1 && std::ssize(welds) - fillets <= 1;
    });
}

int B::validate_nothrow() {
    if (!m_standardValid) return Fault::standard_not_valid;
    // Empty sides pass while older objects wait, so that a commit can serve just to convert them.
    return CompoundWeld::ValidConfiguration(Sides(), !m_userDefinedCompoundWelds.empty());
}

int B::commit_feature(FEATURE_RECORD*& f) {
    const CompoundWeld::Sides sides = Sides();
    if (f) {
        compound_of(f).SetSides(sides);
        compound_of(f).SetStaggered(m_staggered);
        FREC_rebuild(*f);
        return 0;
    }
    // One that breaks the rules stays, and the listing says why. It keeps nobody from making a new one.
    std::vector<int> codes;
    for (const auto& old : m_userDefinedCompoundWelds)
        codes.push_back(CompoundWeld::ConvertUdoCompoundWeld(OM_ask_object_tag(old)));
    set(m_userDefinedCompoundWelds, decltype(m_userDefinedCompoundWelds){});
    // With nothing picked, one success is enough: codes {3630185, 0} give 0, while {3630185,
    // 3630181} give 3630185, the first.
    if (sides == CompoundWeld::Sides{}) return codes.empty() || std::ranges::count(codes, 0) ? 0 : codes.front();
    f = &CompoundWeld::Create(sides, m_staggered);
    return 0;
}
} // namespace KYR::WeldJA
