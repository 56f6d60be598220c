// Old marks give a command its settings and panels, and are taken over by its locations with all that they carry.
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/dependents.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/terms/design_mode.h"
#include "weld/kinds/mark/builder.h"
#include "weld/kinds/point/queries.h"

namespace KYR::WeldJA {
using namespace Weld;
using B = JointmarkBuilder;

// Hands over to the builder what old marks hold. GetReuseFrecs turns the selection into single
// elements, the list that copying, pairing and checking start from, and the first element sets the
// standard for settings, panel count and likeness. FromReuseFeatures copies settings, panels and
// points and reports which of the builder's inputs it touched, with CanInitializeFromReuseFeatures
// as its gate. MapFeaturesToPoints pairs the elements with the builder's locations, and
// CheckMappingFeatures tells whether they may be taken over. The helper mark dereferences the
// parameters unchecked, so it must be given jointmark elements only.
static JointmarkElementParms& mark(const FEATURE_RECORD* f) { return *parms_of<JointmarkElementParms>(f); }
static bool has_sheet(MarkMethod m) { return m == MarkMethod::guide_curve || m == MarkMethod::points; }
static bool lies_at_point(MarkMethod m) { return m == MarkMethod::points || m == MarkMethod::existing_points; }
static ReferenceSheetTypes sheet_type_of(const JointmarkElementParms& e) {
    return e.GetReferenceSheetType() == reference_top ? ReferenceSheetTypes::top : ReferenceSheetTypes::overlap;
}

// A master stands for its elements.
B::Features B::GetReuseFrecs() const {
    // A set, so that an element selected both by itself and through its master counts once.
    OM::Set all;
    for (const tag_t t : m_reuseFeatures->AskObjects()) {
        const FEATURE_RECORD* f = WeldOf(t);
        if (JointmarkElementParms::IsJointmarkElement(f)) all.insert(f->ask_tag());
        if (const auto* master = parms_of<JointmarkParms>(f))
            for (const FEATURE_RECORD* element : master->AskElements()) all.insert(element->ask_tag());
    }
    return each(all, OM::find_as<FEATURE_RECORD>);
}

// ---- settings -----------------------------------------------------------------------------------------------------

std::optional<B::ReuseDefaults> B::AskReuseMainDefaults() const {
    const Features marks = GetReuseFrecs();
    if (marks.empty() || mark(marks[0]).IsMirrored()) return {};
    const JointmarkElementParms& e = mark(marks[0]);
    // Only two methods come out of this: existing_points turns into points, and whatever does not
    // lie at a point turns into guide_curve.
    return ReuseDefaults{lies_at_point(e.GetConstructionMethod()) ? MarkMethod::points : MarkMethod::guide_curve,
                         e.GetUIAssociativity(), e.GetNotifyIfParentPointMoved(), e.GetConnectOnlyOnePart(),
                         sheet_type_of(e)};
}
bool B::CanInitializeFromReuseFeatures() const {
    // Taking over panels closes this gate for good, and so do faces already in the first face set,
    // which would otherwise be overwritten. Later face sets are not looked at.
    return !m_initializedFromReuseFeatures && has_sheet(m_constructionMethod) &&
           (FaceSets().empty() || FaceSets()[0]->GetFaceSelect()->AskEntities().empty());
}

void B::InheritPanels(const Features& marks, Reused& reused) {
    // The first mark decides the number of panels. A negative count is raised to 0 before the
    // cast, which would turn it into a huge size.
    Panels panels(static_cast<std::size_t>(std::max(mark(marks[0]).GetNumberConnectedParts(), 0)));
    for (const FEATURE_RECORD* f : marks) {
        mark(f).LoadConnectedParts();
        const Panels cached = mark(f).GetCachedFaces();
        // Faces are merged by panel index, and a mark with another number of panels adds nothing.
        // Marks with {a},{b} and {a},{c} give {a},{b, c}.
        for (std::size_t i = 0; cached.size() == panels.size() && i < panels.size(); ++i)
            for (const tag_t face : cached[i])
                if (!std::ranges::count(panels[i], face)) panels[i].push_back(face);
    }
    // Must be worked out before SetPanels, which lengthens the list and would make the size test
    // false.
    reused.face_sets = m_faceSetsList->Size() < panels.size() || !std::ranges::all_of(panels, &tag_list::empty);
    SetPanels(panels);
}

B::Reused B::FromReuseFeatures() {
    const Features marks = GetReuseFrecs();
    Reused reused;
    if (marks.empty() || !CanInitializeFromReuseFeatures()) return reused;
    const JointmarkElementParms& first = mark(marks[0]);
    log();
    m_referenceSheetType = sheet_type_of(first);
    m_connectPartType = first.GetConnectOnlyOnePart();
    m_projectionDirectionOption = first.GetProjectionDirectionOption();
    m_orientationMethod = first.GetOrientationMethod();
    // A new direction is made from the numbers of the old one, so the builder does not hold on to
    // an object of the mark.
    if (OM::find_as<DIRECTION>(first.GetYdir()))
        m_vector = Keep(OM::find(DIRR_create_doubles(ask_part(), {}, DIRR_ask_direction(first.GetYdir()))))->ask_tag();
    if (const MarkSymbol symbol = first.AskSymbol(); symbol.curve && !symbol.name.empty()) {
        SetSymbol(symbol.curve);
        m_symbolName = symbol.name;
    }

    if (const auto guides = Guides(); !guides.empty() && first.GetLocationOption() != GuideLocation::existing_curve) {
        guides[0]->TakeSettings(OnGuideOf(first).row);
        // The row gets as many points as there are old marks: five marks ask for five points,
        // whatever number the old row had.
        guides[0]->SetNumberOfPoints(static_cast<int>(marks.size()));
        reused.guides = true;
    }
    if (m_reuseFeaturesMethod == ReuseMethod::same_connecting_parts) InheritPanels(marks, reused);
    // Without inherited panels the flag stays false, so a later call may copy again.
    m_initializedFromReuseFeatures = reused.face_sets;

    for (const FEATURE_RECORD* f : m_constructionMethod == MarkMethod::points ? marks : Features{}) {
        const tag_t point = lies_at_point(mark(f).GetConstructionMethod()) ? mark(f).GetReference() : 0;
        if (!point) continue;
        reused.points = true;
        m_selectPointsObject->Add(point);
        // A point on the discarded layer is brought to the work layer and noted in m_shown, from
        // which RestoreDisplay puts it back. Points on other layers stay where they are.
        if (ES_ask_entity_layer(point) != LAYER_discarded) continue;
        WELD_move_objs_to_work_layer2({&point, 1});
        set_at(m_shown, m_shown.size(), point);
    }
    return reused;
}

// ---- taking them over ---------------------------------------------------------------------------------------------

void B::MapFeaturesToPoints() {
    auto locations = those(Locations(), [](const JointmarkPointsBuilder* l) { return l->GetPoint(); });
    std::vector<Point3> places = each(locations, &JointmarkPointsBuilder::Place);
    // The result is read by the index of the location, so Matched has to give one entry for each
    // place, in the same order.
    const Features matched = Matched(places, GetReuseFrecs());
    for (std::size_t i = 0; i < locations.size(); ++i)
        locations[i]->GetMappingFeature()->Set(OM_ask_object_tag(matched[i]));
}

static bool is_like(const FEATURE_RECORD* f, const FEATURE_RECORD* first, ReuseMethod method) {
    const std::string own = mark(f).AskSymbol().name, theirs = mark(first).AskSymbol().name;
    // Different symbol names rule a mark out only if both marks have one.
    if (!own.empty() && !theirs.empty() && STR_compare_i(own, theirs)) return false;
    return method == ReuseMethod::any_connecting_parts ||
           (mark(f).GetNumberConnectedParts() == mark(first).GetNumberConnectedParts() &&
            std::ranges::is_permutation(AskConnectedPartTitles(f->ask_tag()),
                                        AskConnectedPartTitles(first->ask_tag())));
}
// An element that is used again moves behind a new master, so no weld may rest on it.
bool B::IsAllowableAsMappingFeature(FEATURE_RECORD* f) const {
    if (!JointmarkElementParms::IsJointmarkElement(f) || !FitsAsMappingFeature(*f)) return false;
    if (f->ask_part() != ask_part() && !CpdIsEnableStandaloneDfInWeld()) return false;
    if (!mark(f).AskDerivedMarks().empty() || !WELD_ask_feature_dependents(*f, nullptr, false).accepted.empty())
        return false;
    // A location that refers to the mark, or to its point, would otherwise take over the very
    // thing it is placed on.
    const auto lies_at_it = [&](const JointmarkPointsBuilder* l) {
        return l->GetReference() &&
               (l->GetReference().tag == f->ask_tag() || l->GetReference().tag == mark(f).GetPoint());
    };
    if (m_constructionMethod != MarkMethod::guide_curve && std::ranges::any_of(Locations(), lies_at_it)) return false;
    const tag_list selected = m_reuseFeatures->AskObjects();
    const FEATURE_RECORD* first = selected.empty() ? nullptr : WeldOf(selected[0]);
    if (const auto* master = parms_of<JointmarkParms>(first)) first = master->AskElements().at(0);
    return !JointmarkElementParms::IsJointmarkElement(first) || is_like(f, first, m_reuseFeaturesMethod);
}
int B::CheckMappingFeatures() const {
    const Features marks = GetReuseFrecs();
    // A single mark has no other to differ from, so the check starts at two.
    if (!has_sheet(m_constructionMethod) || marks.size() < 2) return 0;
    const auto allowed = [this](FEATURE_RECORD* f) { return IsAllowableAsMappingFeature(f); };
    return std::ranges::all_of(marks, allowed) ? 0 : Fault::cannot_be_mapped;
}
} // namespace KYR::WeldJA
