// Which welds make a compound weld, and what it answers.
#include "weld/kinds/derived/compound.h"
#include "host/part/occurrence.h"
#include "host/system/text.h"
#include "host/ui/display.h"
#include "weld/base/commit/steps.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/derived/faults.h"
#include "weld/kinds/fillet/feature.h"
#include "weld/kinds/groove/feature.h"
#include <fmt/printf.h>

// Keeps two lists of welds and a staggered flag as one feature, and judges whether the welds fit
// together. Create fills the parameters and makes the feature from them; later ApplyFeature reads
// the lists back, has ValidConfiguration check kinds, counts and shared plates, and compares the
// result with the other compound welds of the part. The rules are static and take plain lists, so
// a builder can ask them before any feature exists. Suppressing or deleting the compound logs its
// welds for update.
OM_REGISTER(KYR::Weld::CompoundWeld, 100, KYR::OM::parameters, "KYR::Weld::CompoundWeld", 2)

namespace KYR::Weld {
using C = CompoundWeld;

const WeldTraits& C::Traits() const {
    static constexpr WeldTraits traits{.className = "KYR::Weld::CompoundWeld",
                                       .journalName = "QVOpen.Weld.CompoundWeld",
                                       .genericName = "Compound Weld",
                                       .namePrefix = "Compound Weld",
                                       .icon = "weld_compound",
                                       .kind = Kind::none,
                                       .flags = no_copy | no_instance | no_body | not_in_sets | compound,
                                       .recordless = "Compound Weld"};
    return traits;
}
// An occurrence is taken to its prototype first, so the rules treat a weld picked in an assembly
// like the weld in its own part.
static FEATURE_RECORD* feature(tag_t t) {
    return OM::find_as<FEATURE_RECORD>(DIEDES_UTILS_OCC_ask_prototype_of_tag(t));
}

C::Sides C::GetSides() const {
    Sides sides;
    for (const int side : {0, 1}) {
        // A side that was never set has no item and comes back empty. Tags whose object is gone
        // are dropped from the answer only; the stored list stays as it is.
        if (const auto* item = Item<DIEDES_GENERIC_frec>(side)) sides[side] = item->Ask();
        std::erase_if(sides[side], [](tag_t t) { return !OM::find(t); });
    }
    return sides;
}
void C::SetSides(const Sides& sides) {
    for (const int side : {0, 1}) NeedItem<DIEDES_GENERIC_frec>(side).Set(sides[side]);
}
FEATURE_RECORD& C::Create(const Sides& sides, bool staggered) {
    // The scope is kept only after the last step. An exception on the way leaves it before keep,
    // so the new feature is not kept half made.
    UNDO_scope undo("create compound weld");
    auto& parms = *OM::create<C>(PartAtWork());
    parms.SetSides(sides);
    parms.SetStaggered(staggered);
    FEATURE_RECORD& made = FREC_create(parms);
    Attr::SetUserAttribute(made.ask_tag(), Title::weld_type, "Compound");
    undo.keep();
    return made;
}

// ---- the rules ----------------------------------------------------------------------------------------------------

// A fillet weld can stand only on a groove weld that has one straight wall and a flat top.
C::Member C::IsFilletOrGrooveWeld(tag_t t) {
    const FEATURE_RECORD* f = feature(t);
    // A fillet weld qualifies whatever its shape; only groove welds are tested for shape and
    // contour below.
    if (FILLWELD_is_a_fillweld_frec(f)) return Member::fillet;
    const auto* groove = parms_of<WeldGrooveBCParms>(f);
    if (!groove) return Member::none;
    const auto shape = GWELD_shape(groove->GetShape());
    const auto contour = Contour(groove->GetContourShape());
    return (shape == GWELD_shape::square_butt || IsOneSided(shape)) &&
                   (contour == Contour::none || contour == Contour::flush)
               ? Member::groove
               : Member::none;
}

// Answers 0 or the first fault met, in this order: a weld of the wrong kind, one that is on both
// sides, a pattern that is not allowed, and no plate in common. The plates come last because the
// loop may first bring the connected parts of its welds up to date.
int C::ValidConfiguration(const Sides& sides, bool allow_empty) {
    std::array<int, 2> fillets{}, grooves{};
    for (const int side : {0, 1})
        for (const tag_t weld : sides[side]) {
            const Member member = IsFilletOrGrooveWeld(weld);
            if (member == Member::none) return side ? Fault::side2_not_eligible : Fault::side1_not_eligible;
            if (std::ranges::count(sides[1 - side], weld)) return Fault::weld_on_both_sides;
            // A weld listed twice on one side counts twice here, and so fails the test for more
            // than one of a kind.
            ++(member == Member::fillet ? fillets : grooves)[side];
            if (FEATURE_RECORD* f = feature(weld); UPDATE_is_object_logged(f->ask_tag()))
                f->GetParms()->PostUpdate(*f); // its connected parts may be others by now
        }
    if (sides[0].empty() && sides[1].empty() && allow_empty) return 0;
    // This must come before the table is read: two fillet welds would give index 2, which is the
    // row of a single groove weld.
    if (std::max({fillets[0], fillets[1], grooves[0], grooves[1]}) > 1) return Fault::no_compound_configuration;
    // clang-format off
    constexpr bool valid[4][4] = {
        //  -      F      G      FG      on side 2
        {false, false, false, true},  // nothing on side 1
        {false, true,  true,  true},  // a fillet weld
        {false, true,  false, false}, // a groove weld
        {true,  true,  false, true}}; // both
    // clang-format on
    if (!valid[fillets[0] + 2 * grooves[0]][fillets[1] + 2 * grooves[1]]) return Fault::no_compound_configuration;
    return GetSharedConnectedParts(sides).empty() ? Fault::no_shared_part : 0;
}

// Welds without numbers count from the first weld on that has some.
std::set<std::string> C::GetSharedConnectedParts(const Sides& sides) {
    std::set<std::string> shared;
    bool started = false;
    for (const tag_list& side : sides) {
        for (const tag_t weld : side) {
            const std::set<std::string> own = AskConnectedPartTitleValues(weld);
            // Numbers {}, {1, 2} and {2, 3} on one side leave {2}, as the first weld is passed
            // over. In the order {1, 2}, {} nothing is left, since a weld without numbers then
            // strikes them all.
            if (started)
                std::erase_if(shared, [&](const std::string& number) { return !own.contains(number); });
            else
                shared = own;
            started = started || !own.empty();
        }
        // Nothing can be shared any more once a side with welds leaves the set empty. This also
        // ends the search if no weld of side 1 has a number, so that side 2 cannot start a set
        // alone.
        if (!side.empty() && shared.empty()) break;
    }
    return shared;
}

// The order within a side does not count. With own sides {A, B} and {C}, another compound of {C}
// and {B, A} is the same one swapped. Own sides {A} and {B} against {A} and {D} share a whole
// side; {A, B} and {C} against {A} and {D} share only a weld. Two empty sides have no weld in
// common and so report nothing.
int C::Compare(const Sides& own, const Sides& other) {
    const auto same = [&](int i, int j) { return std::ranges::is_permutation(own[i], other[j]); };
    if (same(0, 0) && same(1, 1)) return Fault::same_compound;
    if (same(0, 1) && same(1, 0)) return Fault::same_compound_swapped;
    int code = 0;
    for (const int i : {0, 1})
        for (const int j : {0, 1})
            if (std::ranges::find_first_of(own[i], other[j]) != own[i].end())
                code = Gravest(code, same(i, j) ? Fault::compound_shares_side : Fault::compound_shares_welds);
    return code;
}
// The lower number counts as the graver fault, and 0 means none. 3630188 and 3630186 give 3630186;
// with 0 on one side the sum is simply the other code.
int C::Gravest(int code, int other) { return code && other ? std::min(code, other) : code + other; }

int C::IsMatchingExistingFeatures(tag_t part, const FEATURE_RECORD* own, const Sides& sides) {
    int code = 0;
    for (const FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(part))
        if (const auto* other = parms_of<C>(f); other && f != own)
            code = Gravest(code, Compare(sides, other->GetSides()));
    return code;
}

// ---- owners -------------------------------------------------------------------------------------------------------

bool C::IsCompoundWeldFeature(tag_t t) { return parms_of<C>(OM::find_as<FEATURE_RECORD>(t)); }
std::vector<FEATURE_RECORD*> C::FindOwningCompoundWelds(tag_t weld) {
    if (IsFilletOrGrooveWeld(weld) == Member::none) return {};
    return WELD_GetCompoundWeldOwners(std::array{feature(weld)});
}
std::optional<C::SideInfo> C::FindOwningCompoundWeldAndSideInfo(tag_t weld) {
    FEATURE_RECORD* f = feature(weld);
    if (!f) return {};
    // For a weld set the owners of all its members are asked for, so a set answers if just one of
    // its welds belongs to a compound.
    const auto owners =
        WELD_GetCompoundWeldOwners(FSET_frec_is_a_group(f) ? FSET_GetAllMembersOfFeatureSet(*f) : std::vector{f});
    if (owners.empty()) return {};
    // If there are several owners, the first one answers for them.
    const C& owner = *parms_of<C>(owners.front());
    return SideInfo{owners.front(), owner.GetSides(), owner.m_bStaggered};
}

// ---- life ---------------------------------------------------------------------------------------------------------

int C::ApplyFeature(FEATURE_RECORD& f, BuildMode) {
    const Sides sides = GetSides();
    // Broken rules fail the update, whereas a likeness to another compound is only logged as a
    // diagnostic and the feature still succeeds. An empty compound is never accepted here.
    if (const int code = ValidConfiguration(sides, false)) return code;
    if (const int alert = IsMatchingExistingFeatures(f.ask_part(), &f, sides)) FREC_log_diagnostic(f, alert);
    return 0;
}
int C::Checker(FEATURE_RECORD& f) {
    constexpr int without_welds = 3;
    // Since GetSides leaves out welds that are gone, this also catches a compound whose welds have
    // all been deleted.
    return GetSides() == Sides{} ? without_welds : CompoundBase::Checker(f);
}
void C::LogSideWeldsToUpdate() const {
    for (const tag_list& side : GetSides())
        for (const tag_t weld : side) UPDATE_log_object_to_update(weld);
}
int C::suppress(bool on) {
    LogSideWeldsToUpdate();
    return CompoundBase::suppress(on);
}
int C::DeleteParms(FEATURE_RECORD& f) {
    // The welds are logged before the base class deletes the parameters, because their lists are
    // read from the items of this object.
    LogSideWeldsToUpdate();
    return CompoundBase::DeleteParms(f);
}
// Later ones may repeat this one now, or no longer.
void C::ask_more_dependents(unsigned, const std::function<void(FEATURE_RECORD&)>& report) {
    for (FEATURE_RECORD* f : FREC_ask_features_after_frec(*Feature()))
        if (parms_of<C>(f)) report(*f);
}

// ---- what users see -----------------------------------------------------------------------------------------------

void C::AddFacts(Facts& facts) {
    const Sides sides = GetSides();
    facts.Objects("side 1", sides[0]);
    facts.Objects("side 2", sides[1]);
}
std::vector<ParentSelect> C::GetUIParents(FEATURE_RECORD&) {
    std::vector<ParentSelect> parents;
    const Sides sides = GetSides();
    for (const int side : {0, 1})
        for (const tag_t weld : sides[side]) {
            // The rules admit only two kinds of members, so what is no groove weld is named a
            // fillet weld.
            const std::string kind = nat110(GWELD_is_a_GrooveWeld_frec(feature(weld)) ? "##15Groove" : "##46Fillet");
            parents.push_back({fmt::sprintf(nat110("Side %d: %s"), side + 1, kind), weld, 0});
        }
    return parents;
}
int C::Highlight(FEATURE_RECORD&, bool on) {
    std::vector<FEATURE_RECORD*> welds;
    for (const tag_list& side : GetSides())
        for (const tag_t weld : side)
            if (const FEATURE_RECORD* set = FSET_frec_ask_group_of_member(*feature(weld)))
                std::ranges::copy_if(FSET_ask_group_members(*set), std::back_inserter(welds),
                                     [](const auto* f) { return IsFilletOrGrooveWeld(f->ask_tag()) != Member::none; });
    if (const tag_list bodies = BodiesOf(welds); !bodies.empty()) DSS_HILT_highlight_list(bodies, on);
    return 0;
}
} // namespace KYR::Weld
