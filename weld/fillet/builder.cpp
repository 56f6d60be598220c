// How fillet welds are made and edited.
#include "weld/fillet/builder.h"
#include "host/feature/links.h"
#include "weld/annotation/pmi.h"
#include "weld/common/builder_steps.h"
#include "weld/common/lookup.h"
#include "weld/common/skip_welds.h"
#include "weld/fillet/create.h"
#include "weld/fillet/skip.h"
#include "weld/preferences/part_preferences.h"
#include <algorithm>

OM_REGISTER(KYR::WeldJA::FilletBuilder, (1u << 31) + 67, KYR::OM::builder, "KYR::WeldJA::FilletBuilder", 0)

namespace KYR::WeldJA {
using B = FilletBuilder;
using Weld::FilletWeldParms;
using Record = FILLWELD_appl_data_s;

// Without a weld the builder starts a new one. With one, which may be any segment, the whole set
// that holds it is edited.
void B::InitCreate(PART_part* part, FEATURE_RECORD* weld) {
    FEATURE_RECORD* set = weld ? Weld::SetOf(*weld) : nullptr;
    // A weld outside a set, or in a set without fillet welds, is refused here, so later code can
    // take the first and last member without asking.
    if (weld && (!set || Weld::SetMembers<FilletWeldParms>(*set).empty()))
        ERROR_raise(690000, FREC_ask_displayed_name(*weld) + " is no fillet weld");
    init_object(part ? &part->as_cm_part() : nullptr, set);
    WELD_pref_populate_udo_data();
    m_editingFrec = weld;

    m_faceSet1 = NewCollector();
    m_faceSet2 = NewCollector();
    m_edgeSet1 = NewSection();
    m_edgeSet2 = NewSection();
    m_distTolerance = TOLER_ask_distance_tol();
    m_extensionDistance = NewExpression(m_distTolerance, Unit::length);
    m_throatThickToggle = true;
    // Legs of 0 are placeholders that validate_nothrow rejects, so a new weld cannot pass the
    // checks until they are set.
    m_firstLeg = NewExpression(0, Unit::length);
    m_secondLeg = NewExpression(0, Unit::length);
    m_contourHeight = NewExpression(1.875, Unit::length);
    m_startDist = NewOnPathDim("0");
    m_endDist = NewOnPathDim("0", 0, true);
    m_numberOfWelds = NewExpression(3, Unit::none);
    m_segmentLength = NewExpression(3, Unit::length);
    m_spacing = NewExpression(3, Unit::length);
    m_pathIsOld = true;
    // Comes after the defaults, which it overwrites with the values of the stored weld.
    if (set) ConvertFrecToBuilderData(set);
    m_extensionDistance->SetNotify(ask_tag());
    // The last segment supplies the characteristics, as it does the record in
    // ConvertFrecToBuilderData.
    const FEATURE_RECORD* last = set ? Weld::SetMembers<FilletWeldParms>(*set).back() : nullptr;
    m_weldingCharacteristics = Keep(CharacteristicsBuilderFactory::Create(GetOwningPart(), Weld::Kind::fillet, last));
}
void B::ConvertFrecToBuilderData(FEATURE_RECORD* set) {
    const Record r = Weld::ReadFillet(*Weld::SetMembers<FilletWeldParms>(*set).back());
    FromRecord(r);
    for (const int side : {0, 1}) keep_pick(side);
    m_assignWeldPMI = Weld::Utils::HasPmiSymbol(*r.frec);
    // Asked now, since an edit changes the values of the weld itself.
    m_segmentCount = !r.skip_weld     ? 1
                     : r.number_given ? static_cast<int>(r.number.value)
                     : FindPath()     ? 0
                                      : CountSegments(r);
}

// ---- checks -------------------------------------------------------------------------------------------------------

static constexpr int no_number = 690000;

// Returns the code of the first check that fails, or 0.
int B::validate_nothrow() {
    constexpr int limits_overlap = 3630011, no_height = 3630084, no_leg = 3630083, no_length = 3630087,
                  no_spacing = 3630086;
    // The small addition makes a value equal to the tolerance count as too small despite rounding:
    // at a tolerance of 0.01, a leg of exactly 0.01 is refused.
    const auto too_small = [this](const EXP_expression* e) { return e->ask_value() < m_distTolerance + 1e-10; };

    // A limit given by a point always counts, one given by a distance only if it exceeds the
    // tolerance in either direction.
    const auto is_limited = [this](const OnPathDimBuilder* d) {
        return d->AskPoint() || std::abs(d->GetExpression()->ask_value()) > m_distTolerance;
    };
    // The path is sought only when there is a limit and both sides have faces, and it must be
    // found before its length is read. With a length of 100 and a tolerance of 0.01, limits of 60
    // and 40 overlap, since 100 exceeds 99.99, while 60 and 39 pass. A failed search is not
    // reported here.
    if ((is_limited(m_startDist) || is_limited(m_endDist)) && !faces(0).IsEmpty() && !faces(1).IsEmpty() &&
        !FindPath() && m_startDist->AskValue() + m_endDist->AskValue() > m_intersectionLength - m_distTolerance)
        return limits_overlap;
    // CheckInterpart gives no code of its own, so the comma supplies 0 for the case that it
    // returns normally.
    if (const int code = Weld::CommitCode([] { return Weld::CheckInterpart(), 0; })) return code;
    if ((m_contourType == EnumContour::Convex || m_contourType == EnumContour::Concave) && too_small(m_contourHeight))
        return no_height;
    if (too_small(m_firstLeg)) return no_leg;
    // The second leg matters only where the standard has two legs and the throat toggle is off.
    if (Weld::HasTwoLegs(Standard()) && !m_throatThickToggle && too_small(m_secondLeg)) return no_leg;

    if (!m_toggleCreateSkipWelds) return 0;
    // Each method is named after the two values that it uses, and the third is not checked.
    // NumberLength, for example, tests the number and the length but ignores the spacing.
    if (m_enumMethod != EnumSkipWeldMethod::SpacingLength && m_numberOfWelds->ask_value() < 1) return no_number;
    if (m_enumMethod != EnumSkipWeldMethod::NumberSpacing && too_small(m_segmentLength)) return no_length;
    if (m_enumMethod != EnumSkipWeldMethod::NumberLength && too_small(m_spacing)) return no_spacing;
    return 0;
}

std::string B::WhatIsWrong(int code) const {
    // Only the missing number of segments has its text here; other codes give an empty one.
    return code == no_number ? "An intermittent weld needs at least one segment" : "";
}

// ---- commit -------------------------------------------------------------------------------------------------------

int B::commit_feature(FEATURE_RECORD*& set) {
    return Weld::CommitCode([&] {
        // No set means that a weld is to be made. Create fills the reference, so the set exists by
        // the time the symbol is placed, and after an error code no symbol is touched.
        const int code = set ? Edit(*set) : Create(set);
        if (!code) MarkWithSymbol(*set);
        return code;
    });
}

static FEATURE_RECORD& make(Record& r) {
    const FrecResult made = DIEENG_create_frec_for_welds(FilletWeldParms::ThisClass(), r);
    if (made.code) ERROR_raise(made.code);
    return *made.frec;
}
// Of the record of each later segment, which has collectors and sections of its own.
static Record with_own_inputs(Record r, FEATURE_RECORD* f, int segment) {
    r.frec = f;
    r.segment_index = segment;
    // The record is a copy, so the caller's stays as it was for the next segment. Segment 0 keeps
    // the builder's own inputs and each later one gets copies, because two features must not share
    // them.
    if (segment)
        Weld::CopyInputs({&r.face_set1.collector, &r.face_set2.collector, &r.face_set1.section, &r.face_set2.section});
    return r;
}

// The limits and segments of a closed path, and the number of segments of any, follow from its course.
Record B::FinalRecord() {
    extend_edges(); // a longer leg bridges a wider gap
    // Other welds do without the path here. Where it is needed, a failed search raises its code
    // and stops the commit.
    if (m_toggleCreateSkipWelds || m_directToggle) {
        set(m_pathIsOld, true);
        if (const int code = FindPath()) ERROR_raise(code);
    }
    return ToRecord();
}
// Gives 0 for a continuous weld, which callers must read as one feature. An intermittent weld with
// no room for a segment raises instead, so 0 never stands for that.
int B::CountSegments(Record r) const {
    if (!r.skip_weld) return 0;
    const auto n = FILLWELD_compute_skip_weld_trim_locations(r, m_intersectionLength, m_periodicFlag).segments.size();
    if (!n) ERROR_raise(3630018);
    return static_cast<int>(n);
}

int B::Create(FEATURE_RECORD*& set) {
    const Record record = FinalRecord();
    const int n = CountSegments(record);
    Features welds;
    // A count of 0 still makes one weld, and a count of 4 makes four, numbered 0 to 3.
    for (int i = 0; i < std::max(n, 1); ++i) {
        Record own = with_own_inputs(record, nullptr, i);
        welds.push_back(&make(own));
    }
    // The linked faces stand before the welds that use them in the set.
    Features members = Links();
    members.insert(members.end(), welds.begin(), welds.end());
    set = &WELDPT_create_fset(members, Weld::Kind::fillet);
    Finish(welds, welds);
    return 0;
}

int B::Edit(FEATURE_RECORD& set) {
    // The members are read before anything changes, since the plan compares them with what is
    // wanted.
    const Features before = Weld::SetMembers<FilletWeldParms>(set), links = Links();
    Weld::OrderLinks(links, *before.front());
    const Record record = FinalRecord();
    const int n = CountSegments(record);
    // Old members are matched by their segment index. The plan also gets the number of segments
    // from before the edit: if that was 5 and only four members are left, one was deleted, and the
    // toggle says whether it comes back.
    const auto plan = Weld::PlanSegments(before, n, m_segmentCount, m_toggleRecreateDeletedWelds, m_editingFrec,
                                         [](FEATURE_RECORD& f) { return Weld::ReadFillet(f).segment_index; });
    Features welds, fresh;
    for (const auto& step : plan.steps) {
        OM::Set old_inputs;
        // The inputs must be noted before the update, which gives the weld the new ones.
        if (step.member)
            for (const SC_base* s : parms_of<FilletWeldParms>(step.member)->Inputs().All())
                old_inputs.insert(s->ask_tag());
        Record own = with_own_inputs(record, step.member, step.index);
        // A step without a member makes a new weld, and one with a member updates it in place, so
        // that the feature remains the same object.
        if (!step.member)
            fresh.push_back(&make(own));
        else if (const int code = DIEENG_update_frec_for_welds(*step.member, own))
            return code;
        // When the step has no member, the last of the fresh welds is the one just made.
        welds.push_back(step.member ? step.member : fresh.back());
        for (const tag_t t : old_inputs) UPDATE_log_object_to_delete(t); // those that no weld uses any more
    }
    // Members that the plan no longer needs, such as two when five segments become three.
    for (const FEATURE_RECORD* f : plan.surplus) UPDATE_log_object_to_delete(f->ask_tag());
    Features members = links;
    members.insert(members.end(), welds.begin(), welds.end());
    WELDPT_replace_fset_members(set, members);
    Finish(welds, fresh);
    // Runs after the set has its new members, so that links are judged by the final state.
    Weld::DropUnusedLinks(Features(m_dumbLinkList.begin(), m_dumbLinkList.end()), links, &set);
    return 0;
}

// One symbol stands for all segments.
void B::MarkWithSymbol(FEATURE_RECORD& set) {
    const Features welds = Weld::SetMembers<FilletWeldParms>(set);
    // Clears the symbols of all segments but the last, and of that one too when no symbol is
    // wanted. ConvertFrecToBuilderData looks for the symbol on the last segment, so it must not
    // move to another.
    for (FEATURE_RECORD* f : welds)
        if (!m_assignWeldPMI || f != welds.back()) Weld::Utils::DeletePmiSymbolsOfFeature(*f);
    if (m_assignWeldPMI) SetPmi(OM::Ref<OM::Object>::of(Weld::Utils::CreatePmiSymbol(*welds.back())));
}

// ---- what is written on the welds ---------------------------------------------------------------------------------

// Linked faces that the weld uses belong to its set and go with it.
B::Features B::Links() const {
    Features out;
    // Only extracted faces are taken, and a feature linked on both sides is listed once.
    for (const int side : {0, 1})
        for (FEATURE_RECORD* f : Weld::AskLinks(faces(side)))
            if (parms_of<EXTRACT_face_parms>(f) && !std::ranges::count(out, f)) out.push_back(f);
    return out;
}

void B::WriteOn(FEATURE_RECORD& weld, Weld::Identifiers& identifiers) const {
    // Both lists are indexed by the value of the enumeration, so their order must follow it.
    static constexpr const char *contours[] = {"None", "Convex", "Flush", "Concave"},
                                *types[] = {"Fillet T-Joint", "Fillet Lap Joint", "Fillet Corner Joint"};
    const tag_t t = weld.ask_tag();
    WELD_assign_str_attribute(t, "Contour", contours[static_cast<int>(m_contourType)]);
    WELD_assign_str_attribute(t, "Method", m_toggleCreateSkipWelds ? "Skip" : "Continuous");
    Weld::SetLocked(t, "Weld_Type", types[static_cast<int>(m_filletType)]);
    Weld::SetMark(t, "FIELD WELD", m_fieldWeld);
    // An existing ID is kept, so editing does not renumber a weld.
    if (!Weld::HasId(t)) Weld::WriteId(t, identifiers.Next(Weld::Kind::fillet));
    if (IsEditing()) Weld::ForgetConnectedParts(t);
}

void B::Finish(const Features& welds, const Features& fresh) {
    Weld::PlaceLinks(Links());
    Weld::Place(Weld::Kind::fillet, Weld::BodiesOf(welds),
                m_associative ? WELD_ask_pref_assoc_color() : WELD_ask_pref_non_assoc_color());
    // One object hands out the IDs for all welds of this commit, so that each new segment draws
    // the next from the same source.
    Weld::Identifiers identifiers;
    tag_list all, added;
    for (FEATURE_RECORD* f : welds) {
        WriteOn(*f, identifiers);
        (IsEditing() && std::ranges::count(fresh, f) ? added : all).push_back(f->ask_tag());
    }
    // This must come before the flag is set below, or the old segments would also have every
    // attribute written, including those that the user did not change. When a weld is first made,
    // all its segments are in this list.
    m_weldingCharacteristics->ApplyAttributes(all);
    if (!added.empty()) { // a new segment of an old weld gets all that the others have
        m_weldingCharacteristics->SetAllAttributesChanged(true);
        m_weldingCharacteristics->ApplyAttributes(added);
    }
    // The count goes on every segment, old ones included, since an edit may have changed it.
    if (m_toggleCreateSkipWelds)
        for (FEATURE_RECORD* f : welds) Weld::WriteCount(*f, static_cast<int>(welds.size()));
}
} // namespace KYR::WeldJA
