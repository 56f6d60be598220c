// The weld as the data management sees it, and the attributes that pass between them.
#include "weld/base/design/implementation.h"
#include "host/pdm/jt.h"
#include "host/system/callback.h"
#include "host/system/files.h"
#include "host/system/text.h"
#include "host/ui/display.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/identifiers.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/preferences/preferences.h"
#include "weld/base/terms/titles.h"
#include <algorithm>

// Passes attributes between a weld's tracked objects and its design feature, and gives the data
// management the weld's ways, messages, box and picture. SetDesignFeatureAttributes, SetAttrGroup
// and TakeAttribute lead from the weld to the design feature and its groups;
// SynchronizeWeldFeatureAttributesWithDf leads back, after sending measured values the first way.
// Values on these paths go through CopyAttributeOntoObject, which skips equal ones. Where one
// object must speak for the weld, it is the first displayable one. PrepareForSave leaves the name
// of the picture file in m_jtFile; PostSave deletes that file and clears the name, so it has to
// come second.
OM_REGISTER(KYR::Weld::PdmWeldDesignFeatureImplementation, 100, KYR::OM::parameters | KYR::OM::abstract_class,
            "KYR::Weld::PdmWeldDesignFeatureImplementations", 4)

namespace KYR::Weld {
using I = PdmWeldDesignFeatureImplementation;

I* ImplementationOf(tag_t t) {
    const auto* f = OM::find_as<Part::PdmDesignFeature>(t);
    return f ? dynamic_cast<I*>(f->GetImplementation()) : nullptr;
}
Assy::Core::DesignFeatureRevision* I::Revision() const {
    const Part::PdmDesignFeature* f = GetDesignFeature();
    return f ? f->GetDesignFeatureRevision() : nullptr;
}
std::string I::GetUIImplementationOmClassName() {
    const char* windows = AskNames().windows;
    return windows ? "KYR::WeldUI::" + std::string(windows) + "DesignFeatureOperations" : "";
}
void I::SetIconIdentifier(int state) {
    if (state == m_weldState) return;
    SetWeldState(state);
    if (const tag_t revision = OM_ask_object_tag(Revision()))
        CALLBACK_call_list(OCC_design_feature_state_changed_reason, {{&revision, 1}});
}

// ---- the weld -----------------------------------------------------------------------------------------------------

std::vector<tag_t> I::GetLoadedWeldObjects() {
    return those(GetTrackedObjects(), [](tag_t t) { return OM::find(t); });
}
std::vector<tag_t> I::GetDisplayableObjects() {
    return those(GetTrackedObjects(), [](tag_t t) { return OM::find(t) && !OM::find_as<FEATURE_RECORD>(t); });
}
// The first pass looks for a feature among the tracked objects themselves; only if there is none
// does the second ask an object for its weld. So a tracked feature wins even when a body stands
// before it in the list.
FEATURE_RECORD* I::GetQvWeldFeature() const {
    const std::vector<tag_t> objects = GetTrackedObjects();
    for (const tag_t t : objects)
        if (auto* f = OM::find_as<FEATURE_RECORD>(t)) return f;
    for (const tag_t t : objects)
        if (FEATURE_RECORD* f = OM::find(t) ? WeldOf(t) : nullptr) return f;
    return nullptr;
}
std::vector<tag_t> I::GetXformFromFeature() {
    std::vector<tag_t> out;
    if (auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(GetQvWeldFeature())) parms->AskExtractXformsCascade(out);
    if (const auto* weld = parms_of<WeldParms>(GetQvWeldFeature())) // what an edit picks is not copied by a link
        for (const SC_base* picked : weld->Inputs().All())
            std::ranges::copy(picked->AskAllXforms(), std::back_inserter(out));
    return out;
}
std::vector<std::string> I::GetSyncChecksums() {
    const auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(GetQvWeldFeature());
    const ChecksumInfo* info = parms ? parms->GetChecksumInfo().get() : nullptr;
    return info ? info->GetFeatureChecksums(true, false) : std::vector<std::string>{};
}
int I::GetWeldLayer() { return WELD_ask_pref_weld_object_layer(); }

void I::FixUpDesignFeaturePdmInterpartLink() {
    if (Part::PdmDesignFeature* f = GetDesignFeature()) LeaveSubsetsWithoutPanels(*f);
}
// Several ways may share one assembly context: each way is converted, but the context is reported
// once. Ways of 0 are passed over, and the entries are added to what the list already holds.
void I::GetObjectRelationships(std::vector<Part::PdmDesignFeatureRelationship>& out) {
    constexpr int between_managed_parts = 1, linked = 21;
    OM::Set known;
    for (const tag_t xform : GetXformFromFeature()) {
        if (!xform) continue;
        XFORM_convert_link_usage_type_for_xform(xform, between_managed_parts);
        if (const tag_t way = XFORM_ask_assy_context_of_xform(xform); known.insert(way))
            out.push_back({linked, OM::find_as<Assy::Core::InterPartLinkContext>(way)});
    }
}
void I::Highlight(tag_t context_occ) {
    for (const tag_t t : GetDisplayableObjects()) DSS_HILT_highlight_in_context(t, context_occ);
}
// The aligned box comes as one corner and its lengths, and is turned into two opposite corners in
// part units, using the scale of the first object for the whole box. Corner (10, 0, 0), lengths
// (4, 2, 6) and a to_part of 0.5 give (5, 0, 0) and (7, 1, 3).
Box3 I::GetBoundingBox() {
    const std::vector<tag_t> objects = GetDisplayableObjects();
    if (objects.empty()) return {};
    const AlignedBox box = DIEDES_UTILS_ask_bounding_box_aligned(objects);
    const double to_part = scale_of(objects[0]).to_part;
    return {box.corner * to_part, (box.corner + box.lengths) * to_part};
}

std::vector<std::string> I::AskMessages() const {
    std::vector<std::string> out;
    for (const tag_t t : GetTrackedObjects())
        if (const auto* f = OM::find_as<FEATURE_RECORD>(t))
            for (const FREC_diagnostic& d : f->AskDiagnostics())
                if (!std::ranges::count(out, d.text)) out.push_back(d.text);
    return out;
}
void I::GetAllFailureMessages(const std::string& separator, std::string& text) {
    const std::vector<std::string> messages = AskMessages();
    for (std::size_t i = 0; i < messages.size(); ++i) text = i ? text + separator + messages[i] : messages[i];
}

// ---- attributes ---------------------------------------------------------------------------------------------------

static std::vector<Attr::Attr> attributes_of(tag_t t) { // also those without a value
    std::vector<Attr::Attr> out;
    for (Attr::Iterator i(t, true); auto a = i.GetNext();) out.push_back(std::move(*a));
    return out;
}
// Welds write "Contour" where the data management asks for "CONTOUR".
static std::optional<Attr::Attr> attribute_like(tag_t t, const std::string& title) {
    if (auto exact = Attr::GetUserAttribute(t, title)) return exact;
    for (Attr::Iterator i(t); auto a = i.GetNext();)
        if (STR_compare_i(a->desc.title, title) == 0) return a;
    return {};
}
// These are properties, not titles. A measured one that is missing here would be handed from the
// design feature back to the weld by SynchronizeWeldFeatureAttributesWithDf.
static bool is_measured(const std::string& property) {
    return property == "zrk0length" || property == "zrk0segment_length" || property == "zrk0volume" ||
           property == "zrk0depth" || property == "zrk0height" || property == "zrk0plug_diameter";
}
// Doubles are the same within an absolute 1e-10, so smaller rounding differences cause no write:
// 2.0 and 2.00000000005 are equal, 2.0 and 2.000000001 are not. Values of different types differ.
static bool is_same(const Attr::Value& a, const Attr::Value& b) {
    const double *x = std::get_if<double>(&a), *y = std::get_if<double>(&b);
    return x && y ? std::abs(*x - *y) <= 1e-10 : a == b;
}

void I::CopyAttributeOntoObject(tag_t source, const Attr::Attr& from, const std::string& title, tag_t object) {
    using Attr::Type;
    if (!from.desc.set || from.desc.type == Type::none || from.desc.type == Type::logical) return;
    // A value with a unit goes over as it is, together with that unit; one without is converted to
    // the measure of the target. A null attribute has no value to carry and arrives as the text
    // "Yes".
    const Attr::Value value = from.desc.unit ? from.value : MeasuredIn(MillimetresOf(object), source, from);
    Attr::Attr now(title, from.desc.type == Type::null ? Attr::Value(std::string("Yes")) : value);
    for (const Attr::Attr& old : attributes_of(object)) {
        if (old.desc.title != title || old.desc.type != now.desc.type) continue;
        if (old.desc.set && is_same(old.value, now.value)) return;
        // The old description is taken over with its lock and, where the source names none, its
        // unit. As attributes_of also gives entries without a value, the flag has to be set again.
        now.desc = old.desc;
        now.desc.set = true;
    }
    if (from.desc.unit) now.desc.unit = from.desc.unit;
    now.desc.in_base_unit = from.desc.in_base_unit;
    Attr::SetUserAttribute(object, now);
}

std::optional<Attr::Attr> I::AskWeldAttribute(const std::string& title) {
    const std::vector<tag_t> objects = GetDisplayableObjects();
    return objects.empty() ? std::nullopt : attribute_like(objects[0], title);
}
void I::SetDesignFeatureAttributes() {
    const std::vector<tag_t> objects = GetDisplayableObjects();
    if (objects.empty()) return;
    for (const auto& [title, property] : GetQvPqAttributeNameMap()) {
        const auto value = AskWeldAttribute(title);
        if (!value) continue;
        const std::string name = GetPelmarBaseClassName() + ':' + property;
        // CopyAttributeOntoObject keeps the lock state of the old attribute and returns early on
        // an equal value, so it would not carry a new lock. The old attribute is therefore locked
        // and written back before the copy.
        if (auto old = Attr::GetUserAttribute(ask_tag(), name, value->desc.type);
            old && value->desc.locked && !old->desc.locked) {
            old->SetLockedNow();
            Attr::SetUserAttribute(ask_tag(), *old);
        }
        CopyAttributeOntoObject(objects[0], *value, name, ask_tag());
    }
    Attr::SetUserAttribute(ask_tag(), "Zrk0DesignFeature:qvc0CustomTypeName", GetCustomTypeName());
}

// What stands between the first "[" and the last "]" must be exactly "true", without blanks or
// capitals. In "HasAttributeGroup[true]" they are at 17 and 22, which leaves the 4 characters from
// 18 on. The closing bracket is tested for npos by itself, because npos would pass as larger than
// the opening position.
bool WantsAttributeGroups(const std::string& key) {
    if (key.empty() || !PMAN_is_known_default(key)) return false;
    return std::ranges::any_of(PMAN_ask_string_list(key), [](const std::string& entry) {
        const std::size_t open = entry.find('['), close = entry.rfind(']');
        return entry.find("HasAttributeGroup") != entry.npos && close != entry.npos && open < close &&
               entry.substr(open + 1, close - open - 1) == "true";
    });
}
bool I::IsAttributeGroupEnabled() { return WantsAttributeGroups("Weld_JointCharacteristics"); }
void I::CreateAttrGroup() {
    auto* revision = Revision();
    if (!revision) return;
    const Attr::AttributeGroupService& service = Attr::GetAttributeGroupService();
    for (const Attr::GroupDescription& d : service.AskDescriptions(*revision)) service.CreateGroup(d, *revision);
}
void I::SetAttrGroup(tag_t weld_object) {
    const auto* revision = Revision();
    if (!revision) return;
    // The counter runs on through the groups, so the texts of one revision differ even where an
    // alias returns: an alias Id that belongs to the first and the third required text gives Id_0
    // and Id_2.
    int required = 0;
    for (const Attr::AttributeGroup* group : revision->AskGroups())
        for (const Attr::Attr& a : attributes_of(group->ask_tag())) {
            const auto write = [&](const Attr::Attr& v) {
                CopyAttributeOntoObject(weld_object, v, a.desc.title, group->ask_tag());
            };
            if (a.desc.required && a.desc.type == Attr::Type::string) // the data management wants it to be unique
                write({a.desc.title, a.desc.alias + '_' + std::to_string(required++)});
            else
                for (const Attr::Attr& own : attributes_of(weld_object))
                    if (STR_compare_i(own.desc.title, a.desc.alias) == 0) write(own);
        }
}

void I::TakeAttribute(tag_t weld, const Attr::Attr& own) {
    const AttributeNameMap names = GetQvPqAttributeNameMap();
    const auto name =
        std::ranges::find_if(names, [&](const auto& n) { return STR_compare_i(n.first, own.desc.title) == 0; });
    const std::string property = GetPelmarBaseClassName() + ':' + (name == names.end() ? own.desc.title : name->second);
    const std::vector<Attr::Attr> known = attributes_of(ask_tag());
    const auto old = std::ranges::find(known, property, [](const Attr::Attr& a) { return a.desc.title; });
    // A property that exists is written only if its type fits; one that does not is created only
    // for a title in the name map. An unmapped title without such a property changes nothing here,
    // but may still reach a group below.
    if (old == known.end() ? name != names.end() : old->desc.type == own.desc.type)
        CopyAttributeOntoObject(weld, own, property, ask_tag());
    if (const auto* revision = Revision())
        for (const Attr::AttributeGroup* group : revision->AskGroups())
            for (const Attr::Attr& a : attributes_of(group->ask_tag()))
                if (STR_compare_i(own.desc.title, a.desc.alias) == 0)
                    CopyAttributeOntoObject(weld, own, a.desc.title, group->ask_tag());
}

void I::SetWeldObjectIdWithDFName() {
    const std::string name = Attr::GetText(ask_tag(), design_feature_name).value_or("");
    std::vector<tag_t> objects = GetDisplayableObjects();
    if (!objects.empty() && !name.empty()) objects.push_back(OM_ask_object_tag(WeldOf(objects[0])));
    // Asked of all before any is written: the texts of a weld point reach its feature by themselves.
    std::erase_if(objects, [](tag_t t) { return !t || HasId(t); });
    for (const tag_t t : objects) {
        SetLocked(t, Title::id, name);
        OM::UserObjectName::Set(t, name);
    }
}

bool I::HasAttributeInCharx(const std::string& title) {
    return std::ranges::any_of(GetCharacteristicsStringList(),
                               [&](const std::string& entry) { return entry.find(title) != entry.npos; });
}
// all_of is true for an empty list, hence the separate test. One tracked object that is not loaded
// is enough for a no, so values are not handed to just a part of the weld.
bool I::IsDfAttributesAvailable() const {
    const std::vector<tag_t> objects = GetTrackedObjects();
    return Revision() && !objects.empty() && std::ranges::all_of(objects, [](tag_t t) { return OM::find(t); });
}
void I::SynchronizeWeldFeatureAttributesWithDf() {
    const std::vector<tag_t> objects = GetLoadedWeldObjects();
    // An object that has the title, in whatever case, with the same type is written under its own
    // spelling, so no second attribute arises beside it. Otherwise the value is written only if
    // may_be_new allows it.
    const auto hand_over = [&](const Attr::Attr& value, const std::string& title, bool may_be_new) {
        for (const tag_t t : objects)
            if (const auto own = attribute_like(t, title); own && own->desc.type == value.desc.type)
                CopyAttributeOntoObject(ask_tag(), value, own->desc.title, t);
            else if (may_be_new)
                CopyAttributeOntoObject(ask_tag(), value, title, t);
    };
    const AttributeNameMap names = GetQvPqAttributeNameMap();
    // What is measured comes first, so that the groups have it too before they are read.
    for (const auto& [title, property] : names)
        if (is_measured(property))
            if (const auto measured = AskWeldAttribute(title)) TakeAttribute(GetDisplayableObjects()[0], *measured);
    for (const auto& [title, property] : names)
        if (const auto value = Attr::GetUserAttribute(ask_tag(), GetPelmarBaseClassName() + ':' + property);
            value && !is_measured(property))
            hand_over(*value, title, HasAttributeInCharx(title));
    // Groups refresh only attributes that the objects already have. They come last, so where a
    // group and a property feed the same title, the value of the group stays.
    if (const auto* revision = Revision())
        for (const Attr::AttributeGroup* group : revision->AskGroups())
            for (const Attr::Attr& a : attributes_of(group->ask_tag())) hand_over(a, a.desc.alias, false);
}
void I::OnReferenceResolved(tag_t t) {
    if (OM::find_as<FEATURE_RECORD>(t)) PostSubsetSynchronization();
}
void I::PostSubsetSynchronization() {
    if (IsDfAttributesAvailable()) SynchronizeWeldFeatureAttributesWithDf();
}

// ---- its picture --------------------------------------------------------------------------------------------------

std::string I::WriteJt(std::span<const tag_t> objects, const std::string& directory) const {
    const std::string file = CFI_create_unique_filename(directory, CFI_jt);
    const int failure =
        PVTRANS_KY_translate_refset(objects, ask_part(), "", directory, CFI_get_simple_name(file), true);
    // A failed translation leaves no file behind. An unusable file is raised as an error, which
    // lets PrepareForSave turn to its second folder; other failures give an empty name.
    if (!failure) return file;
    CFI_delete_file(file);
    if (failure == Fault::file_unusable) ERROR_raise(failure, "File " + file + " cannot be written");
    return {}; // nothing to show
}
// The file is only on its way into the part. Where the folder for such files is missing or full, that of the part has
// the room that the part needs in any case.
void I::PrepareForSave(Part::PdmDesignFeature&) {
    const std::filesystem::path part = PART_ask_filename_of_part(ask_part());
    try {
        SetJtFileName(WriteJt(GetWeldJtObjects(), std::filesystem::temp_directory_path()));
    } catch (...) {
        // The first error is cleared before the second attempt. That attempt stands outside the
        // try block, so an error in it goes on to the caller.
        ERROR_acknowledge();
        SetJtFileName(WriteJt(GetWeldJtObjects(), part.parent_path()));
    }
}
void I::PostSave() {
    if (m_jtFile.empty()) return;
    CFI_delete_file(m_jtFile);
    SetJtFileName({});
}
// Unlike PrepareForSave, this does not note the file in m_jtFile, so PostSave does not delete it
// and it stays for the caller.
std::string I::GetJTData() {
    const std::string directory = Assy::Core::ModelElement::GetStagingDirectory();
    return GetDesignFeature() && !directory.empty() ? WriteJt(GetWeldJtObjects(), directory) : "";
}
} // namespace KYR::Weld
