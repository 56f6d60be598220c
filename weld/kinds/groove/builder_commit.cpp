// The commit of a groove builder: its welds are made or changed, and grouped in a set with their links.
#include "host/ui/part_navigator.h"
#include "weld/base/commit/skip_welds.h"
#include "weld/base/commit/steps.h"
#include "weld/base/commit/symbol.h"
#include "weld/base/feature/carrying.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/edgeprep/joint_curves.h"
#include "weld/kinds/groove/builder.h"
#include "weld/kinds/groove/commit.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/feature.h"
#include "weld/kinds/groove/open_flare.h"
#include "weld/kinds/groove/terms.h"

namespace KYR::WeldJA {
using B = WeldGrooveBuilder;
using namespace Weld::Groove;

namespace {
using Record = GWELD_appl_data_s;

// Rewrites the record in place, so that its faces and edges are those BringIntoWorkPart leaves
// there. A new weld hands in its creation; an edit hands in null, and then the second edges of a
// single bent plate stay as they are.
void bring_plates(Record& r, const Weld::CpdCreation* creation) {
    // The first plate must go first: with one face set, the second edges are looked up on the
    // faces that this call leaves in the first set.
    BringIntoWorkPart(r.first_set, LinkMethodFor(r), creation);
    if (r.number_of_face_sets == 2)
        BringIntoWorkPart(r.second_set, LinkMethodFor(r), creation);
    else if (creation) // its second edges lie on the one plate, too
        r.second_set.bottom_edges = OM_ask_object_tag(creation->LocalEdges(
            OM::find_as<SC_section>(r.second_set.bottom_edges), *OM::find_as<SC_collector>(r.first_set.faces)));
    // Comes last, so that the points are evaluated on the faces the record has now and not on
    // those that were picked.
    GWELD_evaluate_help_points(r);
}

// The last segment cuts the plates for all, so that the others find them whole.
Record record_of_segment(Record r, FEATURE_RECORD* weld, int segment, std::size_t place, std::size_t count) {
    // A null weld asks for a new feature. The segment is the number in the row, while the place
    // counts the welds handled in this run; the two differ once segments of an edited row are
    // gone.
    r.frec = weld;
    r.sequence_number = segment;
    if (place > 0) CopyPicks(r);
    // Of three welds, places 0 and 1 lose their preparation and place 2 keeps it. A single weld
    // has 0 + 1 < 1 false and so keeps its own.
    if (place + 1 < count) r.prepare_edges = GWELD_preparation::none;
    return r;
}
} // namespace

int B::commit_feature(FEATURE_RECORD*& set) {
    // A weld that went into a part of its own has copies of the inputs: the builder cannot change it any more.
    if (set && set->ask_part() == ask_part())
        Weld::WithModuleCodes([&] { EditFeature(*set); });
    else {
        // The order is settled before the creation object exists, so input that is refused raises
        // its error before any part is entered or plate linked.
        std::optional<Order> order;
        Weld::WithModuleCodes([&] { order = FinalOrder(); });
        Weld::CpdCreation creation(tag_list{m_faceSet1.tag, m_faceSet2.tag});
        // The builder takes the new set as its feature, so from here on it counts as editing:
        // IsSidePicked is true and CreateLinkedFaces answers 0.
        Weld::WithModuleCodes([&] { set_frec(set = &CreateFeature(*order, creation)); });
    }
    PN_refresh_part_navigator_on_update();
    return 0;
}

bool B::IsSidePicked() const { return get_frec() || m_singleFaceSet || m_pickedByPoint[0] || m_pickedByPoint[1]; }
// Applies to flared shapes while nobody has chosen a side. AskDeepest uses the number as the
// depth; FinalOrder drops it and goes on with the record.
std::optional<double> B::PickOpenSide(Record& record) const {
    return IsFlaredShape() && !IsSidePicked() ? PickOpenFlare(record) : std::nullopt;
}
B::Order B::FinalOrder() {
    if (m_faceSet1->IsEmpty() || (!m_singleFaceSet && m_faceSet2->IsEmpty())) ERROR_raise(Fault::plate_without_faces);
    SettleValues();
    // Segments need the path's length, and limits given by a point need the path itself. Any other
    // weld goes without this preview.
    if (m_createSkipWelds || m_startDistance->AskPoint() || m_endDistance->AskPoint())
        if (const int code = ManagePath()) {
            // The check may raise an error of its own about the same input; if it returns, the
            // plain code is raised.
            if (code != Fault::no_groove_preview) GWELD_check_preview(CreateApplicationData());
            ERROR_raise(code);
        }
    // Read after ManagePath, which hangs the limits on the new path and updates them; a record
    // made earlier would hold their old values.
    Order order{CreateApplicationData(), 0};
    PickOpenSide(order.record);
    CheckDepths(order.record);
    CheckBevels(order.record);
    if (!m_createSkipWelds) return order;
    order.segments = static_cast<int>(LayOutSegments(order.record, m_intersectionLength, m_periodicFlag).size());
    // A layout without segments must be refused here, because 0 in an order means a weld that is
    // not intermittent.
    if (!order.segments)
        Weld::RefuseSkipWelds(Fault::no_segments, m_intersectionLength, order.record.start_distance.value,
                              order.record.end_distance.value);
    return order;
}

FEATURE_RECORD& B::CreateFeature(Order order, Weld::CpdCreation& creation) {
    auto& [record, segments] = order;
    tag_t design_feature = 0;
    if (creation) {
        if (segments)
            creation.EnterElement();
        else
            design_feature = creation.EnterDesignFeature(Weld::Kind::groove);
        Weld::Carrying(ask_part()).Values<WeldGrooveBCParms>(record);
    }
    // Kept from before the plates are brought in, since the check further down needs both the
    // picked faces and those that replace them.
    const Record picked = record;
    bring_plates(record, &creation);
    if (m_joint && !record.joint) {
        FEATURE_RECORD* link = &Weld::Bevels::LinkJointCurve(m_joint);
        Weld::PlaceLinks({&link, 1});
        record.joint = static_cast<int>(OM::ask_number(FREC_ask_rm_children(*link).at(0)));
    }
    RefuseWhereAllIsWelded(picked, record);
    Features welds;
    // An order with 0 segments still makes one weld, with number 0.
    const int count = std::max(segments, 1);
    for (int i = 0; i < count; ++i)
        welds.push_back(UpdateFeature(record_of_segment(record, nullptr, i, i, count), design_feature));

    FEATURE_RECORD& set = WELDPT_create_fset(in_one(std::array{LinksOf(record), welds}), Weld::Kind::groove);
    Finish(set, welds, {});
    creation.AddToFurtherSubsets(welds);
    if (creation) Weld::Update(welds); // while theirs is the work part
    Remember(record);
    return set;
}

void B::EditFeature(FEATURE_RECORD& set) {
    const Features before = Weld::SetMembers<WeldGrooveBCParms>(set);
    if (before.empty()) ERROR_raise(Fault::groove_not_read);
    auto [record, segments] = FinalOrder();
    Weld::CheckMayHaveSegments(*before.front(), segments);
    bring_plates(record, nullptr);
    const Features links = LinksOf(record);
    Weld::OrderLinks(links, *before.front());

    // The row is the same when the remembered count equals the one now asked for: 5 and 5 leave it
    // to RecreateDeletedWelds whether deleted segments return, while 5 and 6 set that argument to
    // true regardless. A weld that is not intermittent counts as 0.
    const bool is_same_row = m_segmentCount == (segments ? static_cast<int>(record.number_of_welds.value) : 0);
    const auto plan =
        Weld::PlanSegments(before, segments, m_recreateDeletedWelds || !is_same_row, segments ? nullptr : before.back(),
                           [](FEATURE_RECORD& f) { return Weld::ReadGroove(f).sequence_number; });
    Features welds, added;
    for (const auto& [member, index] : plan.steps) {
        // The place is taken from the welds done so far, not from the index: for steps with
        // indices 0, 2 and 3 the places are 0, 1 and 2, so the last one present still cuts the
        // plates.
        welds.push_back(UpdateFeature(record_of_segment(record, member, index, welds.size(), plan.steps.size())));
        if (!member) added.push_back(welds.back());
    }
    Weld::ReplaceSegments(set, links, welds, plan.surplus);
    Finish(set, welds, added);
    // Segments added to a suppressed set have to be suppressed as well, or they would show up
    // alone.
    if (set.IsSuppressed()) SUP_suppress_feature_list(added, true);

    Features links_before(m_dumbLinkList1.begin(), m_dumbLinkList1.end());
    for (FEATURE_RECORD* link : m_dumbLinkList2)
        if (!std::ranges::count(links_before, link)) links_before.push_back(link);
    // A link that has been deleted since leaves a null in the lists. The old links are dropped
    // after the welds were rebuilt on the new ones.
    std::erase(links_before, nullptr);
    Weld::DropUnusedLinks(links_before, links, &set);
    Remember(record);
}

// `added`: those of the welds that an edit has made.
void B::Finish(FEATURE_RECORD& set, const Features& welds, const Features& added) {
    PlaceAndDescribe(welds);
    // Writes how many welds there are now, which can be fewer than the number asked for when
    // deleted segments stay away.
    if (m_createSkipWelds)
        for (FEATURE_RECORD* f : welds) Weld::WriteCount(*f, static_cast<int>(welds.size()));
    Weld::WriteOnSegments(*m_characteristics, welds, added);
    if (m_assignWeldPMI) // one symbol stands for all segments
        Weld::Utils::CreatePmiSymbol(set);
    else
        Weld::Utils::DeletePmiSymbolsOfFeature(set);
}
} // namespace KYR::WeldJA
