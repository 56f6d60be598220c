// The commit of a fill builder: it plans which fills there are to be, and makes, changes or deletes them.
//
// Of several fills each may fail by itself, which one message tells at the end. When all do, the commit fails.
#include "host/system/text.h"
#include "host/ui/display.h"
#include "host/ui/messages.h"
#include "host/ui/part_navigator.h"
#include "weld/base/commit/design_creation.h"
#include "weld/base/commit/make_each.h"
#include "weld/base/commit/steps.h"
#include "weld/base/design/naming.h"
#include "weld/base/feature/carrying.h"
#include "weld/base/geometry/selections.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/fill/builder.h"
#include "weld/kinds/fill/faults.h"
#include "weld/kinds/fill/feature.h"
#include "weld/kinds/fill/outline.h"
#include <fmt/printf.h>

namespace KYR::WeldJA {
using B = FillBuilder;
using Weld::Fill;

namespace {
// The one that the fill has, when that picks the same; else a copy of its own.
template <class Picks> Picks* private_copy(Picks* wanted, Picks* present = nullptr) {
    // Null stays null, so a fill without a boundary gets none. The present one is kept only when
    // its picks are identical, which spares an unchanged fill a new input.
    if (!wanted) return nullptr;
    return present && SC_are_identical(wanted->ask_tag(), present->ask_tag()) ? present
                                                                              : static_cast<Picks*>(wanted->Copy());
}
// Both must still exist. The origins may differ by the tolerance, the axes by next to nothing.
bool is_same_frame(tag_t a, tag_t b, double tol) {
    return OM::find(a) && OM::find(b) && distance(ES_ask_csys_origin(a), ES_ask_csys_origin(b)) <= tol &&
           MTX3_is_equal(ES_ask_matrix_values_of_entity(a), ES_ask_matrix_values_of_entity(b), 1e-10);
}
// The length in the builder may be negative; the record takes its size, so -40 becomes 40.
Weld_Fill_strip_s strip_of(const FillStripBuilder& strip) { return {strip.GetCenter(), std::abs(strip.GetLength())}; }

// The codes stand one for each fill, and 0 is a success. The headline is always in the list, so
// the dialog comes up only if a failure joins it.
void tell_failures(int headline, const std::vector<int>& codes) {
    std::vector<std::string> lines{ERROR_decode(headline)};
    for (const int code : codes)
        if (code) lines.push_back(ERROR_decode(code));
    if (lines.size() > 1) mtErrorDialog("Fill", lines);
}

// In a collaborative design the fills lie in a part of their own.
void copy_inputs(const Weld::CpdCreation& creation, tag_t from_part, const Weld::FillFrame& frame, Weld_Fill_s& d) {
    Weld::Carrying(from_part).Values<Fill>(d);
    d.placement = creation.Local(d.placement);
    d.boundary = creation.Local(d.boundary);
    d.inner_boundary = creation.Local(d.inner_boundary);
    for (tag_t* corner : {&d.corner1, &d.corner2}) *corner = creation.LocalPoint(*corner);

    // Directions are carried over as differences of two points, so that they turn with the place
    // of the new part. The matrix wants Y and Z: when the width runs along X, the length is Y;
    // otherwise the width is.
    const Point3 origin = creation.Local(frame.origin);
    const bool along_x = d.width_along == JA_WELD_FILL_BUILDER_WidthAlongType::Xc;
    const Matrix3 axes = MTX3_init_y_z(creation.Local(frame.origin + (along_x ? frame.length : frame.width)) - origin,
                                       creation.Local(frame.origin + frame.up) - origin);
    d.orientation = Weld::NewOrientation(origin, axes);
}
} // namespace

// A new set is made when there is nothing to edit or when what there is lies in another part;
// otherwise the set or the single fill is changed in place. The new set goes both to the caller
// and into the builder. For an edit, picks and corners are brought home before the record is drawn
// from them.
int B::commit_feature(FEATURE_RECORD*& edited) {
    Weld::RemoveStaleNegatedEntities(*m_placementFace);
    // Fills that went into a part of their own have copies of the inputs: the builder cannot change them any more.
    if (!edited || edited->ask_part() != ask_part())
        set_frec(edited = &Create());
    else {
        Weld::BringPicksHome(*m_placementFace);
        for (SC_section* border : {m_boundary.get(), m_innerBoundary.get()})
            if (border) Weld::BringPicksHome(*border);
        SetCorner1(Weld::BringPointHome(GetCorner1()));
        SetCorner2(Weld::BringPointHome(GetCorner2()));
        if (IsEditingFset())
            EditSet(*edited);
        else
            EditFill(*edited);
    }
    PN_refresh_part_navigator_on_update();
    return 0;
}

// Lists the fills that there should be, without making one. Strips share the whole boundary, a
// rectangle is one piece without a boundary, and a boundary of several curve loops gives a piece
// for each outer loop. One loop, or a boundary that begins with a point, stays in one piece. The
// list is empty when a corner is missing or the boundary has no loops.
std::vector<B::Piece> B::Plan(SC_section* boundary) {
    std::vector<Piece> pieces;
    // A strip is the same as an earlier one when both its centre and its length agree within the
    // tolerance. It is asked only while all pieces have strips.
    const auto is_there_already = [&](const FillStripBuilder& strip) {
        return std::ranges::any_of(pieces, [&](const Piece& p) {
            return distance(p.strip->GetCenter(), strip.GetCenter()) <= m_distanceTolerance &&
                   std::abs(p.strip->GetLength() - strip.GetLength()) <= m_distanceTolerance;
        });
    };
    if (m_subdivideRegion) {
        for (FillStripBuilder* strip : Strips())
            if (!strip->GetToBeDeleted() && !is_there_already(*strip)) pieces.push_back({boundary, strip, nullptr});
    } else if (!boundary) {
        if (GetCorner1() && GetCorner2()) pieces.emplace_back();
    } else if (auto loops = boundary->AskLoops().all; loops.size() > 1 && !loops.front().IsPoint()) {
        // A copy is split, so the builder keeps its section whole for another commit.
        std::vector<SC_section*> each = private_copy(boundary)->SplitByLoop();
        // Goes from the last loop down to the second, as erasing one then moves only loops already
        // looked at. Loops and sections are erased together because they are matched by place.
        for (std::size_t i = loops.size(); --i > 0;)
            if (FILLWELD_is_loop_picked_before(loops, i, m_distanceTolerance)) {
                const auto place = static_cast<std::ptrdiff_t>(i);
                UPDATE_log_object_to_delete(each[i]->ask_tag());
                loops.erase(loops.begin() + place);
                each.erase(each.begin() + place);
            }
        // For each loop this tells the place of the loop around it, or nothing for an outer one.
        // The rules of a hole are added to the section of that outer loop, so that one fill gets
        // both: for an outline with one hole in it, two loops give one piece.
        const auto holes = Weld::Layer::HolesOf(loops, GetFrame().up);
        for (std::size_t i = 0; i < each.size(); ++i) {
            if (!holes[i])
                pieces.push_back({each[i]});
            else
                for (const SC_rule& rule : each[i]->AskRules()) each[*holes[i]]->AddRule(rule);
            // The sections are only logged for deletion, since the pieces still point to them
            // until the fills have their copies.
            UPDATE_log_object_to_delete(each[i]->ask_tag()); // the fill takes a copy
        }
    } else if (!loops.empty())
        pieces.push_back({boundary});
    return pieces;
}

// ---- one fill -----------------------------------------------------------------------------------------------------

static void build(FEATURE_RECORD& fill, Weld_Fill_s& d, BuildMode mode) {
    // The parameters have to be accepted before the feature is built with them; a code other than
    // 0 ends the work here.
    if (const int code = parms_of<Fill>(&fill)->populate_parms(&fill, d, static_cast<int>(mode))) ERROR_raise(code);
    if (mode == BuildMode::create)
        FREC_first_build(fill);
    else
        FREC_rebuild(fill);
}
static void write_on(FEATURE_RECORD& fill, Weld::Identifiers& identifiers) {
    Weld::SetLocked(fill.ask_tag(), Title::weld_type, "Fill");
    Weld::AssignId(fill, identifiers);
}

// The record comes by value, so the copies made here do not reach the caller's, which serves for
// the next fill as well. Attributes and identifier are written after the build. So is the display,
// as the body and the other objects of the feature are there only then.
FEATURE_RECORD& B::CreateFeature(Weld_Fill_s d, Weld::Identifiers& identifiers, tag_t design_feature) {
    d.placement = private_copy(d.placement);
    d.boundary = private_copy(d.boundary);
    d.inner_boundary = private_copy(d.inner_boundary);
    FEATURE_RECORD* const fill = &CM_create_frec(*OM::create<Fill>(Weld::PartAtWork()));
    build(*fill, d, BuildMode::create);
    Weld::CpdUpdateDesignFeatureOfWeldFeature(*fill, design_feature);
    m_characteristics->ApplyAttributes({fill->ask_tag()});
    write_on(*fill, identifiers);

    tag_list shown = FREC_ask_rm_children(*fill);
    shown.insert(shown.begin(), FREC_ask_body_eid(*fill));
    Weld::Place(Weld::Kind::fill, shown, WELD_ask_pref_assoc_color());
    DSS_REGEN_regen_objs_in_views(shown);
    return *fill;
}

// Inputs that pick the same as before are left in place, and an equal frame keeps the old
// coordinate system. What the fill had is therefore read before anything is written.
void B::UpdateFeature(FEATURE_RECORD& fill, Weld_Fill_s d, Weld::Identifiers& identifiers) {
    const Weld_Fill_s before = parms_of<Fill>(&fill)->Read();
    d.frec = &fill;
    d.placement = private_copy(d.placement, before.placement);
    d.boundary = private_copy(d.boundary, before.boundary);
    d.inner_boundary = private_copy(d.inner_boundary, before.inner_boundary);
    if (is_same_frame(d.orientation, before.orientation, m_distanceTolerance)) d.orientation = before.orientation;
    build(fill, d, BuildMode::update);
    m_characteristics->ApplyAttributes({fill.ask_tag()});
    write_on(fill, identifiers);
    // A centre line is new only when the fill had no strip before. One that was there already is
    // not placed again, and so keeps the look that it has.
    if (const tag_t line = parms_of<Fill>(&fill)->GetCentreLine(); line && !before.strip)
        Weld::Place(Weld::Kind::fill, tag_list{line}, WELD_ask_pref_assoc_color());
}

// ---- the three commits --------------------------------------------------------------------------------------------

FEATURE_RECORD& B::Create() {
    // The frame is asked while the builder's part is still the place of work, since the creation
    // may enter another one below. The inputs are then carried over, the pieces are planned from
    // the carried boundary, and the fills made are put together in a set.
    Weld_Fill_s common = ToRecord();
    const Weld::FillFrame frame = GetFrame();
    Weld::CpdCreation creation(tag_list{m_placementFace.tag, m_boundary.tag, m_innerBoundary.tag});
    tag_t design_feature = 0;
    if (creation) {
        // Strips or a boundary may give several fills, while a rectangle gives one, which can
        // belong to one design feature.
        if (m_subdivideRegion || common.boundary)
            creation.EnterElement();
        else
            design_feature = creation.EnterDesignFeature(Weld::Kind::fill);
        copy_inputs(creation, ask_part(), frame, common);
        for (const SC_base* copy :
             std::initializer_list<SC_base*>{common.placement, common.boundary, common.inner_boundary})
            if (copy) UPDATE_log_object_to_delete(copy->ask_tag()); // each fill has its own
    }

    const std::vector<Piece> pieces = Plan(common.boundary);
    Weld::Identifiers identifiers;
    Features fills;
    // Adds one fill to the list. The settings are shared, and just the boundary and the strip
    // differ. A strip is carried over here because its builder still holds it in its own part.
    // Later it remembers its fill, so that an edit finds it.
    const auto make = [&](int i) {
        const Piece& piece = pieces[static_cast<std::size_t>(i)];
        if (piece.strip) mtStatusAreaImmediate(fmt::sprintf(nat110("Creating Fill %d of %d"), i + 1, pieces.size()));
        Weld_Fill_s d = common;
        d.boundary = piece.boundary;
        if (piece.strip)
            d.strip = {creation.Local(piece.strip->GetCenter()), creation.Local(strip_of(*piece.strip).length)};
        fills.push_back(&CreateFeature(d, identifiers, design_feature));
        if (piece.strip) piece.strip->SetFrec(fills.back());
        return 0;
    };
    // A single fill is made directly, so that its own error reaches the caller. Of several, those
    // that succeed stay and the failures are told together. One strip of a subdivided region goes
    // the second way, too.
    if (pieces.size() == 1 && !m_subdivideRegion)
        make(0);
    else
        tell_failures(Fault::some_fills_not_made, WELD_make_each("Fill", static_cast<int>(pieces.size()), false, make));
    // This is reached with nothing planned as well as after every piece has failed.
    if (fills.empty()) ERROR_raise(Fault::no_fill_made);

    FEATURE_RECORD& set = WELDPT_create_fset(fills, Weld::Kind::fill);
    creation.AddToFurtherSubsets(fills);
    if (creation) Weld::Update(fills); // while theirs is the work part
    return set;
}

// Changes this one fill and adds none. The boundary goes in as it is, without being split into
// loops.
void B::EditFill(FEATURE_RECORD& fill) {
    Weld_Fill_s d = ToRecord();
    const Weld_Fill_s before = parms_of<Fill>(&fill)->Read();
    if (Weld::SetMembers<Fill>(fill).size() > 1) d.placement = before.placement; // a set lies on the same faces
    if (const auto strips = Strips(); m_subdivideRegion) {
        // With one strip in the list the fill takes it; with none or several it keeps the strip
        // that it had. When the region is not subdivided, the record has no strip and the fill
        // loses its own.
        d.strip = strips.size() == 1 ? strip_of(*strips.front()) : before.strip;
        if (strips.size() > 1) mtStatusAreaImmediate("A single fill has one strip; others are added to its set");
    }
    Weld::Identifiers identifiers;
    UpdateFeature(fill, d, identifiers);
}

// New fills take their place among the features with those that the set has.
static void make_current_before(const FEATURE_RECORD& set) {
    // If the current feature is older than the set, new fills come before the set anyway. With the
    // set at 12 and the current feature at 20, the one listed just before the set is made current.
    // The set must be in that list and not be its first.
    if (CM_part_get_current_feature(set.ask_part())->time_stamp() < set.time_stamp()) return;
    const auto all = FREC_ask_all_frecs_of_part(set.ask_part());
    CM_part_set_current_feature(**std::prev(std::ranges::find(all, &set)));
}

// Each piece keeps the fill that it was read from; then those that are left over are used again. Gives the rest.
B::Features B::HandOut(Features fills, std::vector<Piece>& pieces) {
    const auto take = [&](Piece& piece, Features::iterator fill) {
        if (fill == fills.end()) return;
        piece.fill = *fill;
        fills.erase(fill);
    };
    // All pieces look for their own fill before leftovers are given away. With fills A and B, and
    // a new piece ahead of the one that A was read from, a single round would give A to the new
    // piece and B to the old one.
    for (Piece& piece : pieces)
        take(piece, std::ranges::find_if(fills, [&](const FEATURE_RECORD* f) {
                 if (piece.strip) return piece.strip->GetFrec() == f;
                 const SC_section* had = parms_of<Fill>(f)->Inputs().sections.front();
                 return piece.boundary && had && piece.boundary->AreChainsSame(*had);
             }));
    // A strip takes the last fill left over, a boundary or rectangle the first. Pieces that still
    // have none get a new fill later.
    for (Piece& piece : pieces)
        if (!piece.fill && !fills.empty()) take(piece, piece.strip ? fills.end() - 1 : fills.begin());
    return fills;
}

// Plans the pieces, hands out the fills of the set, updates or creates one for each piece, and
// only then deletes the spare ones and renews the members.
void B::EditSet(FEATURE_RECORD& set) {
    const Weld_Fill_s common = ToRecord();
    std::vector<Piece> pieces = Plan(common.boundary);
    // An empty plan is right only when there are strips and all are marked for deletion; the set
    // then goes as a whole. Without this test a missing corner would delete it, too.
    const bool gives_up_all = m_subdivideRegion && !Strips().empty();
    if (pieces.empty() && !gives_up_all) ERROR_raise(Fault::no_fill_made);
    const Features spare = HandOut(Weld::SetMembers<Fill>(set), pieces);
    Weld::Identifiers identifiers;
    Features members = FSET_ask_group_members(set);
    std::erase_if(members, [&](const FEATURE_RECORD* f) { return std::ranges::count(spare, f); });
    // Pieces that have a fill go first, so that the old fills are changed before new ones are
    // made. Their order among themselves stays.
    std::ranges::stable_partition(pieces, [](const Piece& p) { return p.fill != nullptr; });
    FEATURE_RECORD* const current = CM_part_get_current_feature(set.ask_part());
    // The current feature has to be noted before this call moves it; it is set back at the end.
    make_current_before(set);
    const auto codes = WELD_make_each("Fill", static_cast<int>(pieces.size()), false, [&](int i) {
        const Piece& piece = pieces[static_cast<std::size_t>(i)];
        Weld_Fill_s d = common;
        d.boundary = piece.boundary;
        if (piece.strip) d.strip = strip_of(*piece.strip);
        if (piece.fill)
            UpdateFeature(*piece.fill, d, identifiers);
        else {
            m_characteristics->SetAllAttributesChanged(true); // a new fill of an old set gets all that the others have
            members.push_back(&CreateFeature(d, identifiers));
        }
        if (piece.strip) piece.strip->SetFrec(piece.fill ? piece.fill : members.back());
        return 0;
    });
    // When not one piece succeeded, the first code ends the commit before the spare fills are
    // marked for deletion. With no pieces there are no codes, and the work goes on to delete the
    // set.
    if (!codes.empty() && !std::ranges::count(codes, 0)) ERROR_raise(codes.front());
    tell_failures(Fault::some_fills_not_changed, codes);

    // The spare fills left the list of members above. A fill whose change failed is not among
    // them, so it stays in the set.
    for (const FEATURE_RECORD* f : spare) UPDATE_log_object_to_delete(f->ask_tag());
    if (pieces.empty())
        UPDATE_log_object_to_delete(set.ask_tag());
    else
        WELDPT_replace_fset_members(set, members);
    CM_part_set_current_feature(*current);
}
} // namespace KYR::WeldJA
