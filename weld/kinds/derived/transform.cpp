// What a transform weld stores, which weld it copies, and what it is called.
#include "weld/kinds/derived/transform.h"
#include "host/feature/populate.h"
#include "host/system/text.h"
#include "host/ui/part_navigator.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/kinds/derived/faults.h"
#include "weld/kinds/groove/feature.h"

// Keeps the record of a weld that copies another, and answers questions about the chain of copies
// by walking it. The picks lie in numbered item slots, while the coordinate system and the offsets
// are members; Read gathers both into a TransformData, and populate_parms writes one back.
// GetWeldFrec goes one step, from the first rule of the collector to the parent, and
// GetTopWeldFrec repeats that until it meets a weld that is no transform. Kind, name and design
// metadata come from that root. Where the root is gone, they fall back on what the copy itself or
// its design feature has stored.
OM_REGISTER(KYR::Weld::Transform, 1000, KYR::OM::parameters, "KYR::Weld::Transform", 3)

namespace KYR::Weld {
const WeldTraits& Transform::Traits() const {
    static constexpr WeldTraits mirror{.className = "KYR::Weld::Transform",
                                       .journalName = "QVOpen.Weld.Transform",
                                       .genericName = "WELD_MIRROR",
                                       .namePrefix = "Weld Mirror",
                                       .icon = "Transform_weld",
                                       .kind = Kind::transform,
                                       .flags = no_copy | no_instance | multi_body | lends_attributes};
    // Starts from the mirror's table, so a flag or icon changed there holds for translations too.
    static constexpr WeldTraits translation = [] {
        WeldTraits t = mirror;
        t.genericName = "WELD_TRANSLATE";
        t.namePrefix = "Weld Translate";
        return t;
    }();
    // The stored coordinate system alone decides; a record without one answers as a mirror.
    return m_translateCsys.tag ? translation : mirror;
}

// ---- the record ---------------------------------------------------------------------------------------------------

SC_collector* Transform::Collector(Input i) const {
    return OM::find_as<SC_collector>(GetSingleDieDesItems<ItemKind::Tag>(inputs, i));
}
WeldInputs Transform::Inputs() const { return {.faces = {Collector(first_faces), Collector(second_faces)}}; }

// The expressions are the record's own objects and not copies, which lets populate_parms compare
// old and new by pointer.
TransformData Transform::Read() const {
    TransformData d;
    d.collector = Collector(parent_body);
    // Goes through OM::find, so that the tag of a deleted plane comes out as 0; appl_create_body
    // takes that as a missing reference.
    d.plane = OM_ask_object_tag(OM::find(GetSingleDieDesItems<ItemKind::Tag>(inputs, mirror_plane)));
    d.csys = OM_ask_object_tag(m_translateCsys);
    d.offsets = {m_xTranslateDistance, m_yTranslateDistance, m_zTranslateDistance};
    d.connected_part_tolerance = GetSingleDieDesItems<ItemKind::ExpressionLen>(tolerance, 0);
    d.connected_part_method = m_connectedPartMethod;
    return d;
}
std::unique_ptr<ApplData> Transform::alloc_appl_data(FEATURE_RECORD*) { return std::make_unique<TransformData>(); }
// Refuses only a record without a collector, and leaves the data as it was then. An empty
// collector passes, and GetWeldFrec answers null for it later.
int Transform::read_parms(bool, ApplData& data) {
    if (!Collector(parent_body)) return Fault::transform_without_weld;
    static_cast<TransformData&>(data) = Read();
    return 0;
}
int Transform::populate_parms(FEATURE_RECORD*, ApplData& data, int mode) {
    const auto& d = static_cast<const TransformData&>(data);
    // Must be read before anything is written: the old collector and the old offsets are needed
    // below.
    const TransformData before = Read();
    SC_collector* collector = before.collector ? before.collector : d.collector; // it keeps its tag
    // On an edit the new rules move into the old collector, and the collector that brought them is
    // logged for deletion. On the first call there is no old one, and the given collector is
    // stored itself.
    if (d.collector && d.collector != collector) {
        collector->ReplaceRules(d.collector->AskRules());
        UPDATE_log_object_to_delete(d.collector->ask_tag());
    }
    // The caller's data does not hold the two face collectors, so they are fetched here and handed
    // back with the rest. The order of the four values must match the enum Input.
    const auto [first, second] = GetConnectedFacesCollectors();
    NeedItem<DIEDES_GENERIC_tag>(inputs).Set({OM_ask_object_tag(collector), d.plane, first, second});
    NeedItem<DiedesGenericOutputTag>(outputs);
    SetSingleDieDesItems<ItemKind::ExpressionLen>(tolerance, 0, d.connected_part_tolerance);
    set(m_translateCsys, OM::Ref<OM::Object>::of(d.csys));
    set(m_xTranslateDistance, OM::Ref(d.offsets[0]));
    set(m_yTranslateDistance, OM::Ref(d.offsets[1]));
    set(m_zTranslateDistance, OM::Ref(d.offsets[2]));
    // Offsets that the new data no longer uses would stay behind without an owner. When a
    // translation becomes a mirror, for example, all three new offsets are null and the three old
    // expressions are logged for deletion.
    for (const EXP_expression* e : before.offsets)
        if (e && !std::ranges::count(d.offsets, e)) UPDATE_log_object_to_delete(e->ask_tag());
    SetConnectedPartMethod(d.connected_part_method);
    if (ChecksumInfo* info = mode == Populate::new_feature ? nullptr : GetChecksumInfo())
        info->Reset(); // an edit approves what it makes
    return 0;
}

// ---- the chain ----------------------------------------------------------------------------------------------------

static int weld_kind(const FEATURE_RECORD* f) { return f ? parms_of<WeldParms>(f)->Kind() : 0; }

bool Transform::IsTransform(const FEATURE_RECORD* f) { return parms_of<Transform>(f); }
bool Transform::IsValidFrecForTransform(const FEATURE_RECORD* f) { return IsTransform(f) || parms_of<Carriable>(f); }
// The tag is looked up first, so one whose object is gone gives null, as does a weld of a kind
// that cannot be copied.
FEATURE_RECORD* Transform::GetFrec(tag_t object) {
    FEATURE_RECORD* f = OM::find(object) ? WeldOf(object) : nullptr;
    return IsValidFrecForTransform(f) ? f : nullptr;
}
tag_t Transform::ParentXform() const {
    const SC_collector* picked = Collector(parent_body);
    // Only the first rule counts; the builder makes each collector from a single weld.
    return picked && !picked->IsEmpty() ? picked->AskRules().front().xform : 0;
}
// By what was picked, not by what is there: a weld that is suppressed is still the parent.
FEATURE_RECORD* Transform::GetWeldFrec() const {
    const SC_collector* picked = Collector(parent_body);
    if (!picked || picked->IsEmpty()) return nullptr;
    const SC_rule rule = picked->AskRules().front();
    // Without a seed, or with a broken link between the parts, the parent counts as lost, and the
    // next build keeps the body that is there.
    return rule.seeds.empty() || (rule.xform && XFORM_is_broken(rule.xform)) ? nullptr : GetFrec(rule.seeds.front());
}
FEATURE_RECORD* Transform::GetTopWeldFrec() const {
    // For a copy C of a copy B of a fillet weld A, f is first B and then A, where the loop stops.
    // If B has lost its parent, f becomes null and the answer is null, not B. The loop ends only
    // because no weld may copy itself, which FindFault checks on an edit.
    FEATURE_RECORD* f = GetWeldFrec();
    while (const auto* copy = parms_of<Transform>(f)) f = copy->GetWeldFrec();
    return f;
}
int Transform::GetWeldFeatureType(const FEATURE_RECORD* f) {
    // An ordinary weld gives 0 too, so the tests below, such as IsFilletTransform, are false for a
    // plain fillet weld.
    return IsTransform(f) ? weld_kind(parms_of<Transform>(f)->GetTopWeldFrec()) : 0;
}
int Transform::AskKindOfOriginal() const { // the copy keeps the type that is written on it
    const FEATURE_RECORD* root = GetTopWeldFrec();
    return root ? weld_kind(root) : KindOfTypeText(AskText(OM_ask_object_tag(Feature()), Title::weld_type));
}
int Transform::GetCharacteristicsType(const FEATURE_RECORD* f) {
    // A result of 0 means no transform or a lost root. An ordinary weld then answers with its own
    // kind, and whatever is left, null included, counts as a fillet.
    if (const int of_root = GetWeldFeatureType(f)) return of_root;
    return parms_of<Carriable>(f) ? weld_kind(f) : Kind::fillet;
}
bool Transform::IsBeadTransform(const FEATURE_RECORD* f) { return GetWeldFeatureType(f) == Kind::bead; }
bool Transform::IsFillTransform(const FEATURE_RECORD* f) { return GetWeldFeatureType(f) == Kind::fill; }
bool Transform::IsFilletTransform(const FEATURE_RECORD* f) { return GetWeldFeatureType(f) == Kind::fillet; }
bool Transform::IsGrooveTransform(const FEATURE_RECORD* f) { return GetWeldFeatureType(f) == Kind::groove; }
bool Transform::IsPlugSlotTransform(const FEATURE_RECORD* f) { return GetWeldFeatureType(f) == Kind::plug_slot; }
bool Transform::IsUserDefinedTransform(const FEATURE_RECORD* f) { return GetWeldFeatureType(f) == Kind::user_defined; }
bool Transform::IsGrooveTransformSingleFace(const FEATURE_RECORD* f) {
    // Asks the direct parent, where the tests above ask the root.
    FEATURE_RECORD* parent = IsTransform(f) ? parms_of<Transform>(f)->GetWeldFrec() : nullptr;
    // The groove test must come first, as ReadGroove is given the dereferenced parent.
    return GWELD_is_a_GrooveWeld_frec(parent) && ReadGroove(*parent).number_of_face_sets == 1;
}

int Transform::GetParentsFMIUniqueData(FEATURE_RECORD&, int, OM::Set& parents) {
    // Names the direct parent only; a parent that is itself a copy names its own.
    if (const FEATURE_RECORD* parent = GetWeldFrec()) parents.insert(parent->ask_tag());
    return 0;
}
int Transform::DeleteParms(FEATURE_RECORD& f) {
    // Has to run before the base class deletes the record, because the parent is found through the
    // collector in it.
    if (const FEATURE_RECORD* parent = GetWeldFrec()) PN_notify_object_updated(parent->ask_tag()); // its icon changes
    return TransformBase::DeleteParms(f);
}
bool Transform::is_extract_dumb() { return ParentXform() && XFORM_is_xform_dumb(ParentXform()); }
void Transform::AskExtractSourcesCascade(tag_list& sources) {
    TransformBase::AskExtractSourcesCascade(sources);
    if (const SC_collector* picked = Collector(parent_body))
        std::ranges::copy(picked->AskExtractSources(), std::back_inserter(sources));
}
void Transform::AskExtractXformsCascade(tag_list& xforms) {
    TransformBase::AskExtractXformsCascade(xforms);
    // The base class may have listed this link already, so it is added only when it is not there.
    if (const tag_t xform = ParentXform(); xform && !std::ranges::count(xforms, xform)) xforms.push_back(xform);
}

// ---- names --------------------------------------------------------------------------------------------------------

std::string Transform::appl_generic_name() { return Traits().genericName; }
std::string Transform::ask_name_prefix() {
    const auto localized = [](const char* key, const char* text) {
        return System::L10N::Localize(key, text, "Modeling:Insert->Joinara->Transform Weld");
    };
    const bool translates = m_translateCsys.tag;
    const FEATURE_RECORD* root = GetTopWeldFrec();
    // Takes the prefix of the root and not that of the parent, so names do not grow along the
    // chain: the mirror of a translated weld with the root prefix "Fillet Weld" becomes "Fillet
    // Weld Mirror", without "Translate".
    const std::string copied = root ? root->GetParms()->ask_name_prefix() : m_saveFeatureName;
    // With neither a root nor a saved name there is nothing to append to, so the whole default
    // name is used.
    if (copied.empty())
        return localized(translates ? "featNameDefaultTranslateString" : "featNameDefaultMirrorString",
                         Traits().namePrefix);
    return copied + (translates ? localized("featNameTranslateString", " Translate")
                                : localized("featNameMirrorString", " Mirror"));
}
void Transform::AddFacts(Facts& facts) {
    facts.Object("parent", OM_ask_object_tag(GetWeldFrec()));
    if (const int code = GetChecksumCode()) facts.Text("alert", ERROR_decode(code));
}

// ---- in a collaborative design ------------------------------------------------------------------------------------

std::optional<std::string> Transform::GetDesignFeatureIcon(const FEATURE_RECORD* f) {
    if (!f || !f->GetParms()) return {};
    const auto* weld = parms_of<WeldParms>(f);
    // A user-defined weld gets an icon here only while a transform copies it; otherwise the empty
    // answer leaves the choice to the caller.
    if (weld && weld->Kind() == Kind::user_defined && !parms_of<DIEDES_GENERIC_BODY_PARMS>(f)->IsParentOfTransform())
        return {};
    return f->GetParms()->ask_icon();
}
// A user-defined weld was published as one of the other kinds, which only its design feature knows.
DesignMetaData Transform::CpdGetObjectInfo(tag_t weld) {
    FEATURE_RECORD* f = GetFrec(weld);
    // A copy that has lost its root stays in f. It then fails the next test and is judged by its
    // design feature, like a user-defined weld.
    if (const auto* copy = parms_of<Transform>(f); copy && copy->GetTopWeldFrec()) f = copy->GetTopWeldFrec();
    if (f && !IsTransform(f) && weld_kind(f) != Kind::user_defined) return AskKind(weld_kind(f)).design;
    // Compares the class of the published feature with the one that each kind would publish; the
    // first match wins.
    if (const auto* published = ImplementationOf(GetDesignFeature(OM_ask_object_tag(f))))
        for (const int kind : {Kind::groove, Kind::fillet, Kind::plug_slot, Kind::fill})
            if (AskKind(kind).design.implementation == published->ask_class().name) return AskKind(kind).design;
    // Reached when there is no design feature, or when its class fits none of the four kinds.
    return AskKind(Kind::bead).design;
}
DesignMetaData Transform::Get9KWFeatureSpecificMetaData() { return CpdGetObjectInfo(OM_ask_object_tag(Feature())); }
} // namespace KYR::Weld
