// What a point mark has in another way than a jointmark: its type, its solid, and rules for its characteristics.
#include "weld/kinds/mark/point_mark_builder.h"
#include "host/feature/categories.h"
#include "weld/base/feature/search.h"
#include "weld/base/plates/face_sets.h"
#include "weld/base/plates/weld_queries.h"
#include "weld/kinds/mark/in_part.h"
#include "weld/kinds/mark/orientation.h"
#include "weld/kinds/mark/queries.h"
#include "weld/kinds/point/orientation.h"

// Settles which weld type a point mark gets and hands it to its master, its element and its
// characteristics. The jointmark builder underneath runs the command and calls the overrides here,
// which mostly ask for a type by location or by feature and fall back on the one the builder
// holds. That one comes from the feature in set_up and is replaced by SetWeldType. A finished mark
// takes the opposite path when its plates change: it opens such a builder on its own feature,
// looks for a new place on the faces, and commits only if it has to move.
OM_REGISTER_BUILDER(KYR::WeldJA::PointMarkBuilder, 3)
OM_REGISTER_BUILDER(KYR::WeldJA::PointMarkPointBuilder, 0)

namespace KYR::Weld {
void PointMarkPoint::MoveOnto(tag_span picked) {
    const std::vector<tag_list> panels =
        picked.empty() ? GetCachedFaces() : std::vector<tag_list>{{picked.begin(), picked.end()}};
    const tag_list faces = in_one(panels);
    // The deleter destroys the builder on every way out, so the early returns below leave the
    // feature as it was.
    const std::unique_ptr<WeldJA::PointMarkBuilder, void (*)(WeldJA::PointMarkBuilder*)> edit(
        WeldJA::PointMarkBuilderFactory::Create(nullptr, Feature()), [](auto* b) { b->Destroy(); });
    WeldJA::JointmarkPointsBuilder& own = *edit->Locations().at(0);
    const auto stands_at = [&](const Point3& hole, const FEATURE_RECORD* f) {
        const auto* other = parms_of<PointMarkPoint>(f);
        return other && other != this && other->Kind() == Kind() &&
               distance(CenterInDisplayedPart(f->ask_tag(), f->ask_tag()), hole) < scale_of(f->ask_part()).mm(1);
    };
    const auto is_free = [&](const Point3& hole) { // for one whose own hole is not below it any more
        // Another mark of the same kind within 1 mm takes the hole. If this mark has no holes
        // below it on record, no hole counts as free.
        return GetHolesBelow() && std::ranges::none_of(GetWeldsInPart(ask_part(), {FeatureCategory::weld}),
                                                       [&](const FEATURE_RECORD* f) { return stands_at(hole, f); });
    };
    Point3 place = own.Place(); // the holes of all panels may have moved, or one of them has not yet
    Seat seat = SeatOn(Kind(), panels, place);
    int wanted = std::max({seat.holes, GetHolesBelow(), 1});
    for (const tag_list& panel : panels) {
        const Point3 over_hole = PlaceOverHole(Kind(), panel, own.Place(), is_free);
        // A candidate needs at least as many holes as the mark has now or had before; after that
        // only a better one wins. With 2 on record, the first panel that offers 2 is taken and
        // wanted becomes 3, so a second panel with 2 changes nothing.
        if (const Seat there = SeatOn(Kind(), panels, over_hole); there.holes >= wanted)
            place = over_hole, seat = there, wanted = there.holes + 1;
    }
    const Point3 on_sheet = seat.place;
    const auto nearest = NearestFace(on_sheet, faces); // far from a nut over its hole
    if (!nearest) return;
    const Vector3 way = nearest->point - on_sheet;
    // On a face the way to the nearest point runs along the normal and the cross product is about
    // 0. A larger one means that the place lies past the edge. Only faces that were picked may
    // then pull the mark over.
    const bool is_beyond_sheet = length(cross(way, nearest->normal)) > ask_distance_tol();
    if ((picked.empty() && is_beyond_sheet) || distance(own.Place(), place + way) <= ask_distance_tol()) return;
    own.SetPlace(Hidden(ES_create_point(place + way)), LeantTo(AskInputAxes(), nearest->normal));
    edit->Commit();
}
} // namespace KYR::Weld

namespace KYR::WeldJA {
using namespace Weld;

static std::optional<PointType> type_of(const FEATURE_RECORD* f) {
    return WELD_ask_pointmark_weld_type(OM_ask_object_tag(f));
}
static std::optional<PointType> type_of(const SourceMark& s) {
    return s ? type_of(s.element->Feature()) : std::nullopt;
}
static std::optional<PointType> type_behind(tag_t reference) { return type_of(SourceMarkOf(reference)); }

void PointMarkBuilder::set_up(FEATURE_RECORD* feature) {
    // KindOfMarks and CharacteristicsTypeOf answer from this type, so it is set before the base
    // set-up, which may call them.
    m_weldType = type_of(feature).value_or(PointType::ResistanceSpot);
    JointmarkBuilder::set_up(feature);
    set(m_customItems, NewOfferedTypes(ask_part()));
    m_allowExistingPointsMethod = m_yDirectionOptional = true;
    if (const auto locations = Locations(); !locations.empty())
        m_showSolids = parms_of<PointMarkPoint>(locations[0]->GetElementFrec())->GetShowSolids();
}

void PointMarkBuilder::SetWeldType(PointType type) {
    set(m_weldType, type);
    // From here on TypeOf no longer asks the target of a location, so marks being edited take the
    // new type unless a mapped feature has its own.
    m_typeChosen = true;
    m_characteristics->ChangeWeldType(AskCharxType(type));
}
std::vector<std::string> PointMarkBuilder::GetCustomNames() const {
    return each(m_customItems, &PointMarkCustomTypes::GetName);
}
std::optional<PointType> PointMarkBuilder::GetReuseFeatureWeldType() const {
    const Features marks = GetReuseFrecs();
    return marks.empty() ? std::nullopt : type_of(marks[0]);
}
// A source decides first, even after the user has chosen a type. Example: an ArcSpot and a Clinch
// edited together keep their types; after SetWeldType(WeldStud) both become studs if neither has a
// source or a mapped feature.
PointType PointMarkBuilder::TypeOf(const JointmarkPointsBuilder& l) const {
    if (l.Source()) return type_of(l.Source()).value_or(m_weldType);
    return type_of(m_typeChosen ? l.GetMappingFeatureFrec() : l.Target()).value_or(m_weldType);
}

// ---- checks -------------------------------------------------------------------------------------------------------

// A weld is under one kind of control at most, and only a key characteristic is justified.
static int check_controls(tag_t object) {
    const auto has = [object](const char* title) { return Attr::HasUserAttribute(object, title, Attr::Type::null); };
    // The three answers add up as 0 or 1 each: PROCESS_CTRL with KPC gives 2 and is refused. This
    // is tested before the justification, so an object with both faults reports several controls.
    if (has("PROCESS_CTRL") + has("DIMENSIONAL_CTRL") + has("KPC") > 1) return Fault::several_controls;
    const bool justified = Attr::HasUserAttribute(object, "KPC_JUSTIFICATION", Attr::Type::string);
    return justified && !has("KPC") ? Fault::justification_without_kpc : 0;
}
int PointMarkBuilder::validate_nothrow() {
    int code = Super::validate_nothrow();
    // All locations are checked, and the last one at fault decides the code, also over one from
    // the base class.
    for (const JointmarkPointsBuilder* l : Locations())
        if (const int own = check_controls(l->GetInitialPointCharx())) code = own;
    return code;
}
int PointMarkBuilder::CheckMirrorTranslateData() const {
    if (const int code = Super::CheckMirrorTranslateData()) return code;
    std::set<PointType> types;
    for (const tag_t t : Sources()) {
        if (!type_behind(t)) return Fault::source_is_no_point_mark;
        types.insert(*type_behind(t));
    }
    // New images may come from sources of several types, since ShareMaster gives each type its own
    // master. An edit has to keep to one type.
    return IsEditing() && types.size() > 1 ? Fault::sources_of_several_types : 0;
}
bool PointMarkBuilder::IsOwnKind(const FEATURE_RECORD& f) const { return type_of(&f).has_value(); }
bool PointMarkBuilder::FitsAsMappingFeature(const FEATURE_RECORD& f) const {
    return IsOwnKind(f) && (m_createSingleFeatures || type_of(&f) == m_weldType);
}
bool PointMarkBuilder::IsGuideCurveReferenceAllowed() const {
    return m_weldType != PointType::WeldNut ||
           (m_constructionMethod != MarkMethod::points && m_constructionMethod != MarkMethod::existing_points);
}

// ---- features -----------------------------------------------------------------------------------------------------

JointmarkPointsBuilder* PointMarkBuilder::CreatePointBuilderWrapper() {
    return OM::Factory<PointMarkPointBuilder>::Create(*this);
}
// DescribeMaster and DescribeElement cast without a check to the two classes created here; change
// them together.
JointmarkParms* PointMarkBuilder::NewMasterParms() const { return OM::Factory<PointMark>::Create(); }
JointmarkElementParms* PointMarkBuilder::NewElementParms() const { return OM::Factory<PointMarkPoint>::Create(); }

void PointMarkBuilder::SortFeaturesByType(tag_list& sources) const {
    // A source that is no point mark has no type and sorts before all others. Sources of equal
    // type keep their order.
    std::ranges::stable_sort(sources, {}, type_behind);
}
bool PointMarkBuilder::ShareMaster(const JointmarkPointsBuilder& a, const JointmarkPointsBuilder& b) const {
    return !HasSourceMark(m_constructionMethod) || TypeOf(a) == TypeOf(b);
}
void PointMarkBuilder::DescribeMaster(JointmarkParms& parms, const JointmarkPointsBuilder& first) const {
    auto& master = static_cast<PointMark&>(parms);
    // A master with several elements keeps its type while just one of them is edited, for the
    // others still depend on it. Its custom name is looked up again in either case.
    const bool edits_one_of_several =
        JointmarkElementParms::IsJointmarkElement(get_frec()) && master.Feature() && master.AskElements().size() > 1;
    if (!edits_one_of_several) master.SetWeldType(first.Source() ? TypeOf(first) : m_weldType);
    master.SetCustomTypeName(CustomNameOf(m_customItems, master.GetWeldType()));
}
void PointMarkBuilder::DescribeElement(JointmarkElementParms& parms, const JointmarkPointsBuilder& l) const {
    auto& mark = static_cast<PointMarkPoint&>(parms);
    // The type goes in first, because the name and the display below are looked up by the type
    // that the mark then has.
    mark.SetWeldType(TypeOf(l));
    mark.SetCustomTypeName(CustomNameOf(m_customItems, mark.GetWeldType()));
    mark.SetOutputDisplay(OfferedType(m_customItems, mark.GetWeldType()).GetOutputDisplay());
    // The customer default can turn the solid on for a new mark only; in an edit the builder's own
    // setting decides alone.
    mark.SetShowSolids(m_showSolids || (!IsEditing() && mark.GetOutputDisplay() > 0));
}

tag_t PointMarkBuilder::CharacteristicsSource(const Location& l) const {
    const SourceMark source =
        HasSourceMark(m_constructionMethod) && !l.element ? SourceMarkOf(l.reference) : SourceMark{};
    return source ? source.element->Feature()->ask_tag() : Super::CharacteristicsSource(l);
}
int PointMarkBuilder::CharacteristicsTypeOf(const FEATURE_RECORD* f) const {
    return AskCharxType(type_of(f).value_or(m_weldType));
}
std::optional<int> PointMarkBuilder::DesignKindOf(const JointmarkPointsBuilder& l) const {
    return KindOfPointType(TypeOf(l));
}
MarkLooks PointMarkBuilder::UsualLooks(const FEATURE_RECORD& f) const {
    // Needs a feature that is a point mark, as its type is read without a fallback. The looks also
    // depend on how many sheets it welds.
    return OfferedType(m_customItems, *type_of(&f)).LooksFor(SheetsWelded(f.ask_tag()));
}
} // namespace KYR::WeldJA
