// The commit of a fillet builder: its welds are made or changed, grouped in a set, and written on.
#include "host/builder/command.h"
#include "host/feature/links.h"
#include "host/feature/measurement.h"
#include "host/geometry/curve.h"
#include "host/om/undo.h"
#include "host/ui/ahead.h"
#include "host/ui/display.h"
#include "host/ui/messages.h"
#include "host/ui/part_navigator.h"
#include "weld/base/commit/design_creation.h"
#include "weld/base/commit/skip_welds.h"
#include "weld/base/commit/steps.h"
#include "weld/base/commit/symbol.h"
#include "weld/base/design/naming.h"
#include "weld/base/feature/carrying.h"
#include "weld/base/geometry/owned.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/faults.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/place_text.h"
#include "weld/kinds/fillet/builder.h"
#include "weld/kinds/fillet/builder_plates.h"
#include "weld/kinds/fillet/create.h"
#include "weld/kinds/fillet/faults.h"
#include "weld/kinds/fillet/skip.h"
#include <algorithm>
#include <fmt/format.h>

namespace KYR::WeldJA {
using B = FilletBuilder;
using Weld::FilletWeldParms;

namespace {
using Record = FILLWELD_appl_data_s;
using Features = std::vector<FEATURE_RECORD*>;

// Linked faces that the weld uses belong to its set and go with it.
Features links_of(const Record& r) {
    Features out;
    for (const tag_t faces : {r.face_set1.collector, r.face_set2.collector})
        if (const auto* collector = OM::find_as<SC_collector>(faces))
            for (FEATURE_RECORD* f : Weld::AskLinks(*collector))
                if (parms_of<EXTRACT_face_parms>(f) && !std::ranges::count(out, f)) out.push_back(f);
    return out;
}

// Writes the value that follows from the other two into the record, so that a weld which keeps its body knows it, too.
int count_segments(Record& r, double path_length, bool closed) {
    const auto no_room = [&](int code) {
        if (closed && r.direct_toggle) // from the point before the closing point to the one behind it
            Weld::RefuseSkipWelds(code, r.start.value + r.end.value, 0, 0);
        Weld::RefuseSkipWelds(code, path_length, r.start.value, r.end.value);
    };
    int n = 0;
    try {
        n = static_cast<int>(FILLWELD_compute_skip_weld_trim_locations(r, path_length, closed).segments.size());
    } catch (const Error::Exception& e) { no_room(e.askCode()); }
    if (r.length.value < r.distance_tol) no_room(Fault::path_too_short);
    if (!n) no_room(Fault::no_segments);
    if (!r.number_given) r.number = {nullptr, EXP_format_value(n), double(n)};
    return n;
}

// Every weld but the first has collectors and sections of its own.
Record record_of_segment(Record r, FEATURE_RECORD* weld, int segment, bool is_first) {
    r.frec = weld;
    r.segment_index = segment;
    if (!is_first)
        Weld::CopyInputs({&r.face_set1.collector, &r.face_set2.collector, &r.face_set1.section, &r.face_set2.section});
    return r;
}
FEATURE_RECORD* make(Record r, tag_t design_feature = 0) { return &Weld::MakeFillet(r, design_feature); }
FEATURE_RECORD* change(Record r) {
    OM::Set inputs_before;
    for (const SC_base* s : parms_of<FilletWeldParms>(r.frec)->Inputs().All()) inputs_before.insert(s->ask_tag());
    FREC_edit(*r.frec, r);
    for (const tag_t t : inputs_before) UPDATE_log_object_to_delete(t); // those that a weld still uses stay
    return r.frec;
}

// ---- in a collaborative design the weld lies in a part of its own

void copy_plate(const Weld::CpdCreation& creation, FILLWELD_face_set_s& plate) {
    const SC_collector& faces = *creation.Local(OM::find_as<SC_collector>(plate.collector));
    plate.collector = faces.ask_tag();
    plate.section = OM_ask_object_tag(creation.LocalEdges(OM::find_as<SC_section>(plate.section), faces));
    const Weld::Seed seed = Weld::NearestSeed(plate.collector, creation.Local(plate.seed_point)).value_or(Weld::Seed{});
    plate.seed_face = seed.face;
    plate.seed_parameters = seed.parameters;
    plate.seed_point = seed.point;
}
void copy_inputs(const Weld::CpdCreation& creation, tag_t from_part, Record& r) {
    Weld::Carrying(from_part).Values<FilletWeldParms>(r);
    copy_plate(creation, r.face_set1);
    copy_plate(creation, r.face_set2);
    for (tag_t* point : {&r.start_path_ref, &r.end_path_ref}) *point = creation.LocalPoint(*point);
}
} // namespace

void B::SetInitializing(bool on) {
    JAX_BUILDER::SetInitializing(on);
    m_secondLegAtFirst = m_secondLeg->ask_value();
}
void B::TellUnusedLeg() const {
    if (Weld::HasTwoLegs(Standard()) && m_throatThickToggle) {
        const double throat = m_firstLeg->ask_value();
        const UNDO_scope only_looking("legs");
        Record r = ToRecord();
        r.throat_toggle = true;
        const bool is_told = !FILLWELD_create_fillet_weld_under_mark(r).code;
        mtStatusAreaImmediate(fmt::format(
            "By {} a fillet weld is sized by its legs, which are {:g} now{}",
            Standard() == FILLWELD_standard::jis ? "JIS" : "ANSI", throat,
            is_told ? fmt::format(": a throat of {:g} takes legs of {:.4g}", throat, r.face_set1.leg.value) : ""));
        return;
    }
    const double second = m_secondLeg->ask_value(), tol = UsableTolerance();
    if (Weld::HasTwoLegs(Standard()) || m_throatThickToggle || std::abs(second - m_secondLegAtFirst) < tol ||
        std::abs(second - m_firstLeg->ask_value()) < tol)
        return;
    mtStatusAreaImmediate(fmt::format("The second leg of {:g} is not used: a fillet weld has two legs by ANSI and JIS "
                                      "only. {}",
                                      second,
                                      get_frec() ? "This one keeps the standard that it was made with"
                                                 : "SetWeldstandard of the part's WeldPreferenceBuilder chooses them"));
}

void B::TryAhead() {
    TakeCaps();
    Record record = FinalOrder().record;
    const Weld::Owned body(FILLWELD_create_fillet_weld_body(record).body);
}
void B::CommitWhereOpen() { Ahead::IsInCopy() ? TryAhead() : void(CommitAsCommand(*this)); }
B::Refusal B::AskMeaning(int code, const std::string& text) {
    if (code == Fault::is_welded_already) return {};
    const bool is_for_room = code == Fault::plate_too_narrow;
    return {text, is_for_room, is_for_room && text == ERROR_decode(code)};
}
int B::commit_feature(FEATURE_RECORD*& set) {
    TellUnusedLeg();
    Weld::WithModuleCodes([&] {
        // A weld that went into a part of its own has copies of the inputs: the builder cannot change it any more.
        if (set && set->ask_part() == ask_part())
            Edit(*set);
        else
            set_frec(set = &Create());
    });
    PN_refresh_part_navigator_on_update();
    return 0;
}

// The limits and segments of a closed path, and the number of segments of any, follow from its course.
B::Order B::FinalOrder() {
    for (const int side : {0, 1}) Weld::RemoveStaleNegatedEntities(Faces(side));
    ExtendEdges(); // a longer leg bridges a wider gap
    if (m_toggleCreateSkipWelds || m_directToggle) {
        set(m_pathIsOld, true); // the plates may have changed
        if (const int code = FindPath()) FILLWELD_refuse_path(ToRecord(), code);
    }
    m_startDist->Update(); // the distances of their points, if they have any
    m_endDist->Update();
    EXP_release_measurement(*m_contourHeight);
    // A measurement that several welds would share, or that lies in another part than the weld, counts with its value.
    FEATURE_RECORD* edited = get_frec();
    if (m_toggleCreateSkipWelds ||
        (edited ? Weld::SetMembers<FilletWeldParms>(*edited).size() > 1 : Weld::IsCollaborativeDesign()))
        for (EXP_expression* e :
             {m_firstLeg.get(), m_secondLeg.get(), m_startDist->GetExpression(), m_endDist->GetExpression()})
            EXP_release_measurement(*e);
    Order order{ToRecord(), 0};
    if (m_toggleCreateSkipWelds) order.segments = count_segments(order.record, m_intersectionLength, m_periodicFlag);
    return order;
}

void B::TellLeftOut(Record record, const std::vector<int>& segments) const {
    if (segments.empty() || !m_startPathCurve) return;
    const auto row = FILLWELD_compute_skip_weld_trim_locations(record, m_intersectionLength, m_periodicFlag).segments;
    for (const int i : segments) {
        const SkipSegment& s = row[static_cast<std::size_t>(i)];
        const double middle = (s.start + m_intersectionLength - s.end) / 2;
        const Point3 place = DIE_ADD_eval_at_arc_length(m_startPathCurve.tag, middle).point;
        mtStatusAreaImmediate(fmt::format("Segment {} of {} is left out: there is no room for it at {}", i + 1,
                                          row.size(), Weld::TextOf(place)));
    }
}

FEATURE_RECORD& B::Create() {
    TakeCaps();
    auto [record, segments] = FinalOrder();
    if (Faces(0).IsEmpty() || Faces(1).IsEmpty()) ERROR_raise(Fault::plate_without_faces);
    Weld::CpdCreation creation(tag_list{record.face_set1.collector, record.face_set2.collector});
    tag_t design_feature = 0;
    if (creation) {
        if (segments)
            creation.EnterElement();
        else
            design_feature = creation.EnterDesignFeature(Weld::Kind::fillet);
        copy_inputs(creation, ask_part(), record);
    }
    Features welds;
    std::vector<int> left_out; // segments without room
    for (int i = 0; i < std::max(segments, 1); ++i) {
        UNDO_scope segment("segment");
        try {
            welds.push_back(make(record_of_segment(record, nullptr, i, welds.empty()), design_feature));
            segment.keep();
        } catch (const Error::Exception& e) {
            const bool has_no_room =
                std::ranges::count(std::array{Fault::path_too_short, Fault::plate_too_narrow, Fault::is_welded_already},
                                   e.askCode()) > 0;
            if (!segments || !has_no_room || (welds.empty() && i == segments - 1)) throw;
            left_out.push_back(i);
        }
    }
    TellLeftOut(record, left_out);

    FEATURE_RECORD& set = WELDPT_create_fset(in_one(std::array{links_of(record), welds}), Weld::Kind::fillet);
    Finish(set, welds, {});
    creation.AddToFurtherSubsets(welds);
    if (creation) Weld::Update(welds); // while theirs is the work part
    Remember(record);
    return set;
}

void B::Edit(FEATURE_RECORD& set) {
    const Features before = Weld::SetMembers<FilletWeldParms>(set);
    if (before.empty()) ERROR_raise(Fault::weld_gone);
    for (const int side : {0, 1}) {
        Weld::BringPicksHome(Faces(side), &Edges(side));
        if (!ShownSeedFace(side)) Pick(side, this->*plates[side].seed_point);
    }
    // Who picks the first plate elsewhere means the line there: the pick on the second one must not stay behind.
    if (distance(m_seedPoint1, Weld::ReadFillet(*before.front()).face_set1.seed_point) > UsableTolerance())
        if (const auto seed = Weld::NearestSeed(Faces(1).ask_tag(), m_seedPoint1)) SetPick(1, *seed);
    const auto [record, segments] = FinalOrder();
    if (record.associative && FILLWELD_has_lost_plate(record)) ERROR_raise(Fault::plate_without_faces);
    Weld::CheckMayHaveSegments(*before.front(), segments);
    if (record.face_set2.leg.exp != m_secondLeg && !m_secondLeg->may_be_deleted({})) { // the weld gives it up
        UPDATE_log_object_to_delete(m_secondLeg.tag);
        SetSecondLeg(NewExpression(m_secondLeg->ask_rhs(), Unit::length));
    }
    const Features links = links_of(record);
    Weld::OrderLinks(links, *before.front());
    const bool is_same_row = m_segmentCount == (record.skip_weld ? static_cast<int>(record.number.value) : 0);
    const auto plan = Weld::PlanSegments(before, segments, m_toggleRecreateDeletedWelds || !is_same_row, m_editingFrec,
                                         [](FEATURE_RECORD& f) { return Weld::ReadFillet(f).segment_index; });
    Features welds, added;
    for (const auto& [member, index] : plan.steps) {
        Record own = record_of_segment(record, member, index, welds.empty());
        welds.push_back(member ? change(own) : make(own));
        if (!member) added.push_back(welds.back());
    }
    Weld::ReplaceSegments(set, links, welds, plan.surplus);
    Finish(set, welds, added);
    if (set.IsSuppressed()) SUP_suppress_feature_list(added, true);

    Features links_before(m_dumbLinkList.begin(), m_dumbLinkList.end());
    std::erase(links_before, nullptr);
    Weld::DropUnusedLinks(links_before, links, &set);
    Remember(record);
}

void B::Remember(const Record& r) {
    const Features links = links_of(r);
    set(m_dumbLinkList, std::vector<OM::Ref<FEATURE_RECORD>>(links.begin(), links.end()));
    set(m_segmentCount, r.skip_weld ? static_cast<int>(r.number.value) : 0);
    set(m_weldStandard, r.weld_standard);
}

// ---- what is written on the welds ---------------------------------------------------------------------------------

void B::WriteOn(FEATURE_RECORD& weld, Weld::Identifiers& identifiers) const {
    const tag_t t = weld.ask_tag();
    WELD_assign_str_attribute(t, Title::contour_shape, WeldFillet_contour_str(Weld::Contour(m_contourType)));
    WELD_assign_str_attribute(t, Title::method, WeldFillet_method_str(m_toggleCreateSkipWelds));
    Weld::SetLocked(t, Title::weld_type, WeldFillet_type_str(m_filletType));
    Weld::SetMark(t, Title::field_weld, m_fieldWeld);
    Weld::AssignId(weld, identifiers);
}

// `added`: those of the welds that an edit has made.
void B::Finish(FEATURE_RECORD& set, const Features& welds, const Features& added) {
    Weld::PlaceLinks(Weld::SetMembers<EXTRACT_face_parms>(set));
    tag_list bodies; // also those of suppressed welds, for the day when they come back
    for (const FEATURE_RECORD* f : welds)
        for (const BREF* body : FREC_ask_brefs(*f)) bodies.push_back(body->ask_tag());
    Weld::Place(Weld::Kind::fillet, bodies,
                m_associative ? WELD_ask_pref_assoc_color() : WELD_ask_pref_non_assoc_color());
    DSS_REGEN_regen_objs_in_views(bodies);

    Weld::Identifiers identifiers;
    for (FEATURE_RECORD* f : welds) WriteOn(*f, identifiers);
    Weld::WriteOnSegments(*m_weldingCharacteristics, welds, added);
    if (m_toggleCreateSkipWelds)
        for (FEATURE_RECORD* f : welds) Weld::WriteCount(*f, static_cast<int>(welds.size()));

    if (m_assignWeldPMI) // one symbol stands for all segments
        SetPmi(OM::Ref<OM::Object>::of(Weld::Utils::CreatePmiSymbol(set)));
    else
        Weld::Utils::DeletePmiSymbolsOfFeature(set);
}
} // namespace KYR::WeldJA
