// Lays the curves of a jointmark's guide on its reference sheet.
#include "weld/kinds/mark/guide.h"
#include "weld/base/commit/placement.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/sheet/strip.h"
#include "weld/kinds/mark/element.h"
#include "weld/kinds/mark/mapped_sections.h"

// Keeps a guide's inputs as numbered items and turns them into curves on one body of the sheet.
// CreateGuideCurves takes the sections in use, has empty ones found again with the help of the
// elements, lets a centre line follow the sides of the sheet, and hands the result to
// NewGuideCurves. The new curves become the outputs, and the middles of the edges go to the
// elements for the next search. Both ways to return false come before the outputs are touched, so
// the curves of the last success stay.
OM_REGISTER(KYR::Weld::JointmarkParentGuideParms, 2000, KYR::OM::parameters, "KYR::Weld::Jointmark", 3)
OM_REGISTER(KYR::Weld::JointmarkChildGuideParms, 4000, KYR::OM::parameters, "KYR::Weld::Jointmark", 3)

namespace KYR::Weld {
// Counts from 0 in the list of InitCreate, where OutputTag stands sixth.
constexpr int output_slot = 5;
constexpr int ends_as_lengths = 3, ends_as_numbers = 4; // items with an entry for each end of the row
// Item 0 holds the four sections at 0 to 3, so the reference of the start is entry 4 and that of
// the end is entry 5.
constexpr int references = 0, first_end = 4;            // the points at the ends stand behind the sections

void JointmarkChildGuideParms::InitCreate() {
    using enum ItemKind;
    // The position in this list is the item number that WELD_ITEM and the constants above use, so
    // a kind put in between would shift all that follow.
    CreateDiedesItems(std::array{Tag, Integer, ExpressionLen, ExpressionLen, Expression, OutputTag});
}
JointmarkChildGuideParms::PathData JointmarkChildGuideParms::PathDataAt(int end) const {
    // An end is stored in one of two items, by whether its expression has a unit. At most one of
    // them may be filled, and with neither the expression comes back as null.
    EXP_expression* length = GetSingleDieDesItems<ItemKind::ExpressionLen>(ends_as_lengths, end);
    EXP_expression* number = GetSingleDieDesItems<ItemKind::Expression>(ends_as_numbers, end);
    if (length && number)
        ERROR_raise(Fault::wrong_parameters, "An end of the guide is given both as a length and as a number");
    return {length ? length : number, GetSingleDieDesItems<ItemKind::Tag>(references, first_end + end)};
}
// Writes both items for each end, one of them with null. An end that changes from a length to a
// plain number thus leaves no old length behind, which PathDataAt would raise on.
void JointmarkChildGuideParms::SetPathData(const PathData& start, const PathData& end) {
    for (const auto& [i, place] : {std::pair{0, start}, {1, end}}) {
        const bool is_length = place.exp && place.exp->ask_unit() != Unit::none;
        SetSingleDieDesItems<ItemKind::ExpressionLen>(ends_as_lengths, i, is_length ? place.exp : nullptr);
        SetSingleDieDesItems<ItemKind::Expression>(ends_as_numbers, i, is_length ? nullptr : place.exp);
        SetSingleDieDesItems<ItemKind::Tag>(references, first_end + i, place.reference);
    }
}
// The old sections are logged for deletion before the new ones are stored, so the caller must pass
// other sections than those the guide holds, such as copies.
void JointmarkChildGuideParms::SetSections(GuideLocation location, std::span<SC_section* const> sections) {
    for (const SC_section* old : {GetSection1(), GetSection2(), GetSection3(), GetSection4()})
        UPDATE_log_object_to_delete(OM_ask_object_tag(old));
    // Gives null for a section of another location and for one past the end of the span. With
    // offset_from_edge and one section only Section3 is set; with an empty span all four become
    // null, which Discard relies on.
    const auto if_used = [&](GuideLocation by, std::size_t i) {
        return location == by && i < sections.size() ? sections[i] : nullptr;
    };
    SetGuideCreationOption(location);
    SetSection1(if_used(GuideLocation::centre_line, 0));
    SetSection2(if_used(GuideLocation::centre_line, 1));
    SetSection3(if_used(GuideLocation::offset_from_edge, 0));
    SetSection4(if_used(GuideLocation::existing_curve, 0));
}
// Inputs and curves are read from the items first, since they cannot be asked for once the object
// is destroyed. The caller must not use the guide after this call.
void JointmarkChildGuideParms::Discard() {
    ExpressionList expressions;
    ask_exps("", "", expressions);
    for (const auto& named : expressions) UPDATE_log_object_to_delete(named.first->ask_tag());
    for (const tag_t curve : GetOutputCurves()) UPDATE_log_object_to_delete(curve);
    SetSections({}, {});
    OM::destroy(this);
}
// Leaves out expressions that are not set. With prefix "A" and suffix "(1)" the offset is listed
// as "A:Offset Distance(1)". It raises as PathDataAt does when an end has both a length and a
// number.
void JointmarkChildGuideParms::ask_exps(const std::string& prefix, const std::string& suffix, ExpressionList& list) {
    const std::pair<EXP_expression*, const char*> all[] = {{GetOffsetInFace(), "Offset Distance"},
                                                           {GetSpacingDistance(), "Spacing Distance"},
                                                           {GetStartPathData().exp, "Start Location"},
                                                           {GetEndPathData().exp, "End Location"}};
    for (const auto& [exp, name] : all)
        if (exp) list.emplace_back(exp, prefix + ':' + name + suffix);
}

// ---- its elements -------------------------------------------------------------------------------------------------

std::vector<FEATURE_RECORD*> JointmarkChildGuideParms::GetElementFrecs() const {
    // Null entries are dropped from the copy only; the stored list keeps them.
    std::vector<FEATURE_RECORD*> out(m_elementFrecs.begin(), m_elementFrecs.end());
    std::erase(out, nullptr);
    return out;
}
bool JointmarkChildGuideParms::AddElementFrec(FEATURE_RECORD* f) {
    // Compares by tag, so a feature is listed once however often it is added.
    if (!f || std::ranges::count(m_elementFrecs, f->ask_tag(), &OM::TagHolder::tag)) return false;
    set_at(m_elementFrecs, m_elementFrecs.size(), f);
    return true;
}
void JointmarkChildGuideParms::CleanUpFrec(const FEATURE_RECORD* f) {
    // The list is edited in place here and not through set_at, so log() comes before the change.
    log();
    std::erase(m_elementFrecs, OM::Ref<FEATURE_RECORD>(f));
}

// ---- its curves ---------------------------------------------------------------------------------------------------

tag_list JointmarkChildGuideParms::GetOutputCurves() const { return AskOutputs(); }

// Entries can be null when a section was never set; CreateGuideCurves checks for that before it
// uses them.
std::vector<SC_section*> JointmarkChildGuideParms::SectionsInUse() const {
    switch (GetGuideCreationOption()) {
    case GuideLocation::centre_line:
        return {GetSection1(), GetSection2()};
    case GuideLocation::offset_from_edge:
        return {GetSection3()};
    default:
        return {GetSection4()};
    }
}

// The middle of the section's first loop picks the nearest sheet face, and all faces of that
// face's body are returned. A guide therefore stays on one body even if the sheet has several. The
// section needs at least one loop, as at(0) throws without it.
static tag_list faces_nearest_to(const SC_section& section, const SheetNewParms& sheet) { // of one of its bodies
    const tag_list faces = sheet.GetSheetFaces();
    const CurveEvaluator course = section.AskLoops().all.at(0).AskCourse();
    const auto hit = FaceFinder(faces).nearest(course.at_share(0.5).point);
    return hit ? ES_solid_ask_faces(ES_solid_ask_body(faces[std::size_t(hit->index)])) : tag_list{};
}

tag_list NewGuideCurves(const GuideShape& shape, const SheetNewParms& sheet, double tolerance) {
    using Location = WeldJA::WeldPointLocation;
    // Also keeps a section without curves away from faces_nearest_to, which needs a loop.
    if (shape.sections[0]->AskOutputCurves().empty()) return {};
    // With a single section, first and second are the same one; only a centre line has two
    // different ones.
    const auto path =
        GuideOnFaces({.location = shape.location == GuideLocation::centre_line        ? Location::AlongCenterLine
                                  : shape.location == GuideLocation::offset_from_edge ? Location::AlongGuideEdge
                                                                                      : Location::AlongGuideCurve,
                      .first = shape.sections[0],
                      .second = shape.sections.back(),
                      .offset = shape.offset,
                      .extend = shape.extend,
                      .tolerance = tolerance},
                     faces_nearest_to(*shape.sections[0], sheet));
    if (!path) return {};
    tag_list curves;
    const OwnedList pieces(path->curves(path->first(), path->last()));
    for (const BV_ENTITY_t piece : pieces.get()) curves.push_back(kfp_bv_edge(piece));
    // Both the order and each curve must turn, or the chain would break: A to B, B to C becomes C
    // to B, B to A.
    if (shape.reverse) {
        std::ranges::reverse(curves);
        std::ranges::for_each(curves, CURVE_reverse);
    }
    return curves;
}

// Where a side has got a notch, or lost a corner, it has more edges than were picked.
void JointmarkChildGuideParms::FollowSides(const SheetNewParms& sheet, const Tolerances& tol,
                                           std::span<SC_section* const> sections) {
    const PART_scale scale = scale_of(sheet.ask_part());
    const tag_list faces = faces_nearest_to(*sections[0], sheet);
    // The strip is measured in kernel units, so the tolerance is scaled from those of the part.
    const auto strip = faces.empty() ? std::nullopt
                                     : Strip::SidesOf(PX_ask_ptag_of_ky_eid(ES_solid_ask_body(faces[0])),
                                                      tol.distance * scale.to_kernel);
    if (!strip) return;
    std::array<tag_list, 2> picked, sides;
    for (const std::size_t i : {0, 1}) {
        for (const SC_entity& e : sections[i]->AskEntities()) picked[i].push_back(e.entity);
        for (const BV_ENTITY_t edge : strip->edges[i]) sides[i].push_back(pxlook(edge));
    }
    // True when every picked edge of the section is among the edges of that side.
    const auto lies_on = [&](std::size_t section, std::size_t side) {
        return std::ranges::all_of(picked[section], [&](tag_t e) { return std::ranges::count(sides[side], e) > 0; });
    };
    // The strip may list its sides the other way round than the sections, so they are paired up
    // before they are compared.
    if (lies_on(0, 1)) std::swap(sides[0], sides[1]);
    // Picks that are not on the two sides are left as they are, and the guide no longer counts as
    // running from end to end.
    if (!lies_on(0, 0) || !lies_on(1, 1)) return SetRunsFromEndToEnd(false);
    const bool are_all = picked[0].size() == sides[0].size() && picked[1].size() == sides[1].size();
    if (are_all) return SetRunsFromEndToEnd(true);
    // Here a side has more edges than were picked. If the flag of an earlier run says that the
    // picks were once the whole side, both sections take all edges: 1 picked of now 5 becomes 5.
    // Without the flag the user chose a part, which stays.
    for (const std::size_t i : {0, 1}) {
        if (!GetRunsFromEndToEnd()) break;
        sections[i]->ReplaceRules({SC_edge_rule(sides[i])});
        UPDATE_unlog_object(sections[i]->ask_tag()); // its only user is being built
    }
}

bool JointmarkChildGuideParms::CreateGuideCurves(const SheetNewParms& sheet, const Tolerances& tol) {
    const GuideLocation location = GetGuideCreationOption();
    const auto sections = SectionsInUse();
    const auto is_empty = [](const SC_section* s) { return s->AskEntities().empty(); };
    // A section that is not set is no failure: the guide keeps the curves it has.
    if (std::ranges::count(sections, nullptr)) return true;
    // Existing curves cannot be mapped to a sheet, so they are not looked for.
    if (location != GuideLocation::existing_curve && std::ranges::any_of(sections, is_empty)) // the sheet is a new one
        if (const auto found = CreateMappedSections(tol.distance, sheet, GetElementFrecs(), sections)) {
            for (const SC_section* s : sections) UPDATE_unlog_object(s->ask_tag()); // their only user is being built
            SetReverseDirection(found->reversed);
        }
    if (std::ranges::any_of(sections, is_empty)) return false;

    // Must follow the search above, because it compares edges that the sections already hold.
    if (location == GuideLocation::centre_line) FollowSides(sheet, tol, sections);
    const double offset = EXP_value_or_0(GetOffsetInFace());
    tag_list curves =
        NewGuideCurves({location, sections, offset, GetOffsetExtend(), GetReverseDirection()}, sheet, tol.distance);
    // Leaves before KeepOutputs, so a failed attempt does not cost the guide its old curves.
    if (curves.empty()) return false;
    MoveToLayer(curves, WELD_ask_pref_construction_layer());
    KeepOutputs(*this, output_slot, curves);

    for (std::size_t i = 0; i < sections.size(); ++i) { // where the edges are now is where to look for them next time
        const std::vector<Point3> middles = EdgeMiddles(sections[i]);
        for (const FEATURE_RECORD* f : GetElementFrecs())
            if (auto* element = parms_of<JointmarkElementParms>(f))
                element->SaveGuideMidPts(static_cast<int>(i), middles);
    }
    return true;
}
} // namespace KYR::Weld
