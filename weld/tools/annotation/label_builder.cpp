// Makes a label for each picked weld in the weld's own part, and collects the labels in groups.
#include "weld/tools/annotation/label_builder.h"
#include "host/annotation/preferences.h"
#include "host/annotation/text.h"
#include "host/feature/links.h"
#include "host/om/refs.h"
#include "host/part/body.h"
#include "host/part/group.h"
#include "host/part/in_part.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/split_welds.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/traits.h"
#include "weld/tools/annotation/places.h"
#include <algorithm>
#include <map>

OM_REGISTER_BUILDER(KYR::WeldJA::WeldLabelBuilder, 9)

namespace KYR::WeldJA {
using Weld::Family;
using Weld::LeaderPlace;

// ---- the text -----------------------------------------------------------------------------------------------------

// What stands for "0.2@Title" or "Title". Points and bodies don't repeat all that is written on their weld.
static std::string reference_to(const std::string& bracketed, const LeaderPlace& place) {
    const std::size_t at = bracketed.find('@');
    const std::string format = at == bracketed.npos ? "" : bracketed.substr(0, at);
    const std::string title = at == bracketed.npos ? bracketed : bracketed.substr(at + 1);
    std::array sources{place.shown, OM_ask_object_tag(place.weld)};
    const auto value_on = [&](tag_t t) { return Attr::GetUserAttribute(t, title).value_or(Attr::Attr{}).value; };
    // A weld may get another body, so what its body only repeats is read from the weld itself.
    if (OM::find_as<BREF>(place.shown) && value_on(sources[0]) == value_on(sources[1]))
        std::swap(sources[0], sources[1]);
    const auto bearer = std::ranges::find_if(sources, [&](tag_t t) { return t && Attr::HasUserAttribute(t, title); });
    // One that neither has may come later, as the results of a check do: to the weld, or to its curve of a joint.
    const tag_t source = bearer != sources.end()                 ? *bearer
                         : parms_of<Weld::SplitWeld>(place.weld) ? place.shown
                                                                 : OM_ask_object_tag(place.weld);
    if (!source) return {};
    if (const auto attribute = Attr::GetUserAttribute(source, title);
        attribute && attribute->desc.type == Attr::Type::null)
        return "(NULL)";
    const std::string text = "<X" + format + '@' + Annot::FindAttributeExpression(source, title)->GetLHS() + '>';
    return ANN_TEXT_preprocess_text({&text, 1}) ? text : "";
}
static std::string with_references(std::string line, const LeaderPlace& place) {
    for (std::size_t open = line.find('['); open != line.npos;) {
        const std::size_t close = line.find(']', open);
        if (close == line.npos) break;
        const std::string reference = reference_to(line.substr(open + 1, close - open - 1), place);
        line.replace(open, close + 1 - open, reference);
        open = line.find('[', open + reference.size());
    }
    return line;
}
std::vector<std::string> WeldLabelBuilder::GetLabelTextLines(const LeaderPlace& place) const {
    std::vector<std::string> lines = m_text->GetEditorText();
    if (!ANN_TEXT_preprocess_text(lines)) return {};
    // The text of another label shows that one's weld; its titles fit this one as well.
    const tag_t part = place.weld ? place.weld->ask_part() : ask_part();
    const std::vector<std::string> shown = AskEdited() ? AskEdited()->Ask().text : std::vector<std::string>{};
    for (std::string& line : lines) {
        if (!std::ranges::count(shown, line) && Annot::ShowsLostAttribute(part, line))
            ERROR_raise(Fault::wrong_argument, "The text shows an attribute that is gone: \"" + line +
                                                   "\". Write its title in brackets, such as [First Leg]");
        line = with_references(Annot::TypedText(part, line), place);
    }
    return lines;
}

// ---- names and groups ---------------------------------------------------------------------------------------------

static Family family_of(FEATURE_RECORD& weld) {
    for (const Family family : Weld::families)
        if (weld.GetParms()->ask_category() == WordsOf(family).category) return family;
    return Family::weld;
}

namespace {
class LabelGroups { // each group is looked for and written once, however many labels join it
  public:
    void Add(tag_t label, const LeaderPlace& place) {
        std::string group;
        if (place.weld) {
            OM::UserObjectName::Set(label, AskLabelUserName(family_of(*place.weld)));
            group = WordsOf(family_of(*place.weld)).name + std::string(" Labels");
        }
        m_labels[{PART_ask_part_of_object(label), group}].push_back(label);
    }
    void Join() const {
        for (const auto& [key, labels] : m_labels) {
            const auto& [part, name] = key;
            tag_t group = GROUP_find(part, name);
            if (!group) GROUP_set_unique_membership(group = ES_create_group(part, name), true);
            for (const tag_t label : labels)
                if (const tag_t old = GROUP_ask_owning_group(label); old && old != group)
                    GROUP_remove_member(old, label);
            GROUP_add_members(group, labels);
        }
    }

  private:
    std::map<std::pair<tag_t, std::string>, tag_list> m_labels;
};
} // namespace

// ---- the builder --------------------------------------------------------------------------------------------------

static tag_t weld_of_label(const Annot::AnnotationData& label) {
    const tag_t first = label.associated.empty() ? 0 : label.associated[0];
    const FEATURE_RECORD* f = Weld::WeldOf(first);
    if (!parms_of<Weld::WeldParms>(f)) return OM::find(label.weld) ? label.weld : first;
    return Weld::Is(parms_of<Weld::WeldParms>(f)->Kind(), Weld::Trait::seen_as_curve) ? first : f->ask_tag();
}

// A plane that was once given by a coordinate system is the user's, though nobody knows that system any more.
static PlaneType type_of(const Annot::Plane& plane) {
    return plane.method == Annot::PlaneMethod::CoordinateSystem ? PlaneType::UserDefined
                                                                : static_cast<PlaneType>(plane.method);
}

void WeldLabelBuilder::InitCreate(PART_part* part, tag_t label) {
    const auto d = init_object(part, label, Annot::LabelObject::ThisClass());
    SetObjects(NewSelectionList());
    if (label) {
        SetIncludeLeader(!d.leaders.empty());
        SetPlaneType(type_of(d.plane));
        m_objects->Add(weld_of_label(d));
    }
    SetText(OM::Factory<Annot::TextWithEditControlsBuilder>::Create(ask_part(), d));
    SetOrigin(OM::Factory<Annot::OriginBuilder>::Create(ask_part(), d));
    SetLeader(OM::Factory<Annot::LeaderBuilder>::Create(ask_part(), d));
    SetStyle(OM::Factory<Annot::StyleBuilder>::Create(ask_part(), d));
}

tag_list WeldLabelBuilder::GetCommittedObjects() { return OM::living_tags(m_committedObjects); }

void WeldLabelBuilder::FillData(Annot::AnnotationData& d, tag_t part) const {
    d.origin = m_origin->GetOriginPoint();
    d.plane = m_origin->GetPlane()->AskPlane(part);
    d.leaders = m_leader->AskLeaders();
}
// The plane type of an edited label is that of its plane, until somebody chooses another one.
void WeldLabelBuilder::EditPlaces(Annot::AnnotationObject& label) {
    Annot::AnnotationData d = label.Ask();
    if (m_planeType != type_of(d.plane) || GetUserCsys()) {
        d.plane = ChoosePlane(m_planeType, GetUserCsys(), label.ask_part());
        m_origin->GetPlane()->InitCreate(ask_part(), d);
        m_origin->GetPlane()->SetCsysTag(0);
    }
    EditObjectProtected(label);
    SetPlaneType(type_of(label.Ask().plane));
    SetUserCsys(0);
}

// The plane type counts, unless only the plane of the origin was chosen.
Annot::Plane WeldLabelBuilder::AskPlaneOfNewLabel(tag_t part) const {
    const Annot::PlaneBuilder& own = *m_origin->GetPlane();
    const bool needs_system = own.GetPlaneMethod() == Annot::PlaneMethod::CoordinateSystem;
    const bool is_given = needs_system ? own.GetCsysTag() != 0 : own.GetPlaneMethod() != Annot::Plane{}.method;
    if (is_given && (m_planeType == PlaneType::XYPlane || (needs_system && m_planeType == PlaneType::LastUserDefined)))
        return own.AskPlane(part);
    return ChoosePlane(m_planeType, GetUserCsys(), part);
}
// A label stands at the end of its leader until it is moved. The user's own leaders follow that to the weld.
tag_t WeldLabelBuilder::CreateLabel(const LeaderPlace& place, tag_t part) const {
    const Point3 given = m_origin->GetOriginPoint();
    std::vector<Annot::LeaderDefinition> leaders = m_leader->AskLeaders();
    leaders.insert(leaders.begin(), {.arrowhead = ANN_GBL_preferences().arrowheadType});
    return Annot::CreateLabel(part, {.leaders = std::move(leaders),
                                     .origin = distance(given, {}) > 0 ? given : place.point,
                                     .plane = AskPlaneOfNewLabel(part),
                                     .context = Annot::Context::weld});
}

void WeldLabelBuilder::EditLabel(Annot::AnnotationObject& label, const LeaderPlace& place) const {
    if (place.weld && place.weld->ask_part() != label.ask_part())
        ERROR_raise(Fault::wrong_argument, "A label cannot be moved to a weld of another part");
    Annot::AnnotationData d = label.Ask();
    d.weld = OM_ask_object_tag(place.weld);
    d.text = GetLabelTextLines(place);
    d.style = m_style->AskStyle(label.ask_part());
    if (!m_includeLeader) {
        d.leaders.clear();
    } else {
        if (d.leaders.empty()) d.leaders.push_back({.arrowhead = ANN_GBL_preferences().arrowheadType});
        d.leaders[0].object = place.end;
        d.leaders[0].point = place.point;
    }
    d.associated = OM::find_as<BREF>(place.shown) ? ES_solid_ask_faces(place.shown) : tag_list{};
    if (place.shown) d.associated.insert(d.associated.begin(), place.shown);
    label.Edit(d);
}

// The curves of a surface weld have one label; those of a joint, which is split into several welds, have one each.
static bool shows_curves_as_one(const FEATURE_RECORD* f) {
    const auto* weld = parms_of<Weld::WeldParms>(f);
    return weld && Weld::Is(weld->Kind(), Weld::Trait::seen_as_curve) && !parms_of<Weld::SplitWeld>(f);
}

tag_t WeldLabelBuilder::commit() {
    Annot::AnnotationObject* edited = AskEdited();
    if (edited) EditPlaces(*edited);
    auto committed = m_committedObjects;
    LabelGroups groups;
    OM::Set labelled;
    for (const tag_t picked : m_objects->AskObjects()) {
        const OM::Object* object = OM::find(DIEDES_UTILS_OCC_ask_prototype_of_tag(picked));
        if (!object) continue;
        const FEATURE_RECORD* f = Weld::WeldOf(picked);
        if (parms_of<EXTRACT_point_parms>(f)) continue;
        if (shows_curves_as_one(f) && !labelled.insert(f->ask_tag())) continue;

        const InPartOf working(picked); // in the use where it was picked, which tells how a user's plane lies
        const LeaderPlace place = Weld::AskLabelPlace(picked);
        auto* label = edited ? edited : OM::find_as<Annot::AnnotationObject>(CreateLabel(place, object->ask_part()));
        EditLabel(*label, place);
        groups.Add(label->ask_tag(), place);
        committed.emplace_back(label);
    }
    groups.Join();
    set(m_committedObjects, std::move(committed));
    return 0;
}
} // namespace KYR::WeldJA
