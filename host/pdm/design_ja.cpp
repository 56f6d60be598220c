// "QVOpen.PDM.CollaborativeDesign" sets up a workset and stands in for the data management; "QVOpen.PDM.DesignFeature"
// is a weld as that sees it. Its properties, and those of its groups, are user attributes.
#include "host/geometry/given.h"
#include "host/jam/describe.h"
#include "host/om/undo.h"
#include "host/part/script_units.h"
#include "host/pdm/contents.h"
#include "host/pdm/jt.h"
#include "host/pdm/managed.h"

using KYR::Assy::Subset::SubsetInstance;
using KYR::Part::PdmDesignFeature;
using Texts = std::vector<std::string>;

// Offers two classes to scripts. The first has no object behind it: its functions take parts or
// other objects, check the kind where it matters, and set up the design, with the adding steps
// each kept as a whole or not at all. The second wraps a design feature and reaches its
// implementation through behind() and its revision through revision(), which both raise an error
// where there is none. A script makes a workset first, then subsets, then what they hold; setting
// a target also needs the subset to be in the displayed workset.
JA_NEW_ENUM(KYR, GroupAttributeType, "QVOpen.PDM.GroupAttribute.Type", Logical = 2, Integer, Real, String, Time)
namespace {
// What a script says of one attribute, until register_group turns it into an Attr::Desc. A type
// left unset is 0, which is none of the named values, as those start at 2.
struct GroupAttribute {
    std::string title, alias;
    KYR::GroupAttributeType type{};
    bool required = false;
};
// The script's view of a PdmDesignFeatureRelationship, with the context already resolved to a
// component.
struct Relationship {
    int kind = 0;
    tag_t component = 0; // null: it is gone, or not loaded
};
} // namespace
// Scripts know the fields by these quoted names, so the members can be renamed but the texts
// cannot.
JA_STRUCT(GroupAttribute, "QVOpen.PDM.GroupAttribute", JA_FIELD("Title", title), JA_FIELD("Alias", alias),
          JA_FIELD("Type", type), JA_FIELD("Required", required))
JA_STRUCT(Relationship, "QVOpen.PDM.Relationship", JA_FIELD("Kind", kind), JA_FIELD("Component", component))

// ---- worksets and subsets -----------------------------------------------------------------------------------------

static tag_t need(tag_t part, bool (KYR::PART_part::*is)() const, const std::string& what) {
    // Hands the part back if it passes, so that the check can be wrapped around an argument as
    // well as around the result of a call.
    if (!(PART_ask(part).*is)()) ERROR_raise(Fault::wrong_argument, PART_name_for_display(part) + " is no " + what);
    return part;
}
static tag_t need_subset(tag_t part) { return need(part, &KYR::PART_part::IsSubset, "subset"); }
// The target belongs to the component that shows the subset, not to the part of the subset, hence
// the need for a displayed workset.
static SubsetInstance& shown(tag_t subset) {
    SubsetInstance* i = KYR::OCC::GetSubsetInstanceForPart(need_subset(subset));
    if (!i) ERROR_raise(Fault::wrong_argument, PART_name_for_display(subset) + " is not in the displayed workset");
    return *i;
}
// A throw in the step skips keep(), so a design that is only half set up is not kept. Checks on
// the result therefore belong inside the step.
template <class F> static tag_t whole(const F& step) {
    UNDO_scope undo("Set up design");
    const tag_t part = step();
    undo.keep();
    return part;
}

static tag_t create_workset(std::string file, KYR::PartUnits units) {
    return PDM_create_workset(file, static_cast<int>(units));
}
static tag_t add_subset(tag_t workset, std::string file, std::string design) {
    need(workset, &KYR::PART_part::IsWorkset, "workset");
    // A file that exists is loaded and may turn out to be another kind of part. The check on the
    // result runs before keep(), so such a part is refused together with the step that added it.
    return whole([&] { return need_subset(PDM_add_subset(workset, file, design)); });
}
static void set_target(tag_t subset, std::string effectivity, std::string displayed, Texts partitions) {
    // Design features made later in this subset copy these values to their revisions; those
    // already there keep what they have.
    SubsetInstance& i = shown(subset);
    i.SetTargetEffectivity(effectivity);
    i.SetTargetEffectivityDisplayString(displayed);
    i.SetTargetPartitionSet(partitions);
}
static tag_t add_element(tag_t subset, std::string file, Point3 origin, Vector3 x, Vector3 y) {
    // The script gives an origin and two directions, from which the rigid placement of the panel
    // is made.
    return whole([&] { return PDM_add_element(need_subset(subset), file, KYR::Given::placement(origin, x, y)); });
}
static tag_t add_control_element(tag_t subset, std::string file) {
    return whole([&] {
        return need(PDM_add_control_element(need_subset(subset), file), &KYR::PART_part::IsDesignControlElement,
                    "design control element");
    });
}
static void register_group(std::string name, std::vector<GroupAttribute> attributes) {
    KYR::Attr::GroupDescription group{name, {}};
    for (const GroupAttribute& a : attributes) {
        KYR::Attr::Desc& d = group.attributes.emplace_back();
        d.title = a.title;
        d.alias = a.alias;
        // Cast by number, so GroupAttributeType, from Logical = 2 to Time = 6, must keep in step
        // with KYR::Attr::Type.
        d.type = static_cast<KYR::Attr::Type>(a.type);
        d.required = a.required;
    }
    PDM_register_group(group);
}

// ---- design features ----------------------------------------------------------------------------------------------

static PdmDesignFeature* design_feature_of(tag_t object) {
    // Works on the prototype, so an occurrence in the workset leads to the same design feature as
    // the object in its own part. A design feature part answers with the one it holds, a design
    // feature with itself, and anything else with the first design feature that refers to it.
    const tag_t t = DIEDES_UTILS_OCC_ask_prototype_of_tag(object);
    if (!t) return nullptr;
    if (const auto* part = KYR::OM::find_as<KYR::Part::DesignFeaturePart>(t)) return part->GetPdmDesignFeature();
    if (auto* itself = KYR::OM::find_as<PdmDesignFeature>(t)) return itself;
    return first_of(KYR::OM::referencing<PdmDesignFeature>(t));
}
static KYR::Part::PdmDesignFeatureImplementation& behind(const PdmDesignFeature& f) {
    // Turns a missing implementation into an error that a script can read, so callers may use the
    // result unchecked.
    if (!f.GetImplementation()) ERROR_raise(Fault::null_object, "The design feature stands for nothing");
    return *f.GetImplementation();
}
static tag_t subset_of(tag_t object) { // null in an ordinary assembly
    // A part occurrence is used as it is, another occurrence by way of its part occurrence, and
    // anything else counts as 0.
    const SubsetInstance* i = GetOwningSubsetInstance(OCC_is_part_occurrence(object) ? object
                                                      : OCC_is_occurrence(object)    ? OCC_ask_part_occurrence(object)
                                                                                     : 0);
    // The answer is the part of the subset, not the component that shows it.
    return i ? i->ask_child() : 0;
}
static void synchronize(tag_t subset) {
    UNDO_scope undo("Synchronize");
    // A design feature without an implementation raises an error here, which skips keep() for
    // those already done as well.
    for (const PdmDesignFeature* f : PDM_ask_design_features(need_subset(subset)))
        behind(*f).PostSubsetSynchronization();
    undo.keep();
}
static std::string messages(PdmDesignFeature& f) {
    std::string text;
    behind(f).GetAllFailureMessages("\n", text);
    return text;
}
static std::vector<Relationship> relationships(PdmDesignFeature& f) {
    std::vector<KYR::Part::PdmDesignFeatureRelationship> all;
    behind(f).GetObjectRelationships(all);
    std::vector<Relationship> out;
    // Each relationship gives one entry, even if no component is found for it. With two
    // occurrences of the part, of which only the second maps to something, the first leaves the
    // component at 0 and the second fills it; later ones are not asked.
    for (const auto& [kind, context] : all) {
        out.push_back({kind, 0});
        for (const tag_t use : OCC_ask_part_occs_of_occ_part(f.ask_part())) // a way may start in one subset only
            if (const auto* own = KYR::OM::find_as<KYR::PartOccurrence>(use); own && context && !out.back().component)
                out.back().component = OM_ask_object_tag(context->Map(*own));
    }
    return out;
}
static std::tuple<Point3, Point3> box(PdmDesignFeature& f) {
    // An implementation that does not override GetBoundingBox answers with a default Box3, and its
    // corners go out as they are.
    const Box3 b = behind(f).GetBoundingBox();
    return {b.lo, b.hi};
}
static const KYR::Assy::Core::DesignFeatureRevision& revision(const PdmDesignFeature& f) {
    // Raises an error rather than handing out null, as behind() does for the implementation.
    if (!f.GetDesignFeatureRevision()) ERROR_raise(Fault::null_object, "The design feature has no revision");
    return *f.GetDesignFeatureRevision();
}

namespace design {
// Defined anew for the second class below, so it has to be undefined at the end of each block.
#define JA_PREFIX HOST_COLLABORATIVE_DESIGN
// Bound to void, as there is no object to call these on: whatever a function works on comes in as
// an argument.
NAMED_CLASS(void, "QVOpen.PDM.CollaborativeDesign", "QVOpen.QVObject", 0, none)
METHOD(CreateWorkset, create_workset, in("file"), in("units"), result("workset", "QVOpen.Part"))
METHOD(AddSubset, add_subset, in("workset", "QVOpen.Part"), in("file"), in("design"), result("subset", "QVOpen.Part"))
METHOD(SetTarget, set_target, in("subset", "QVOpen.Part"), in("effectivity"), in("displayedeffectivity"),
       in("partitions"))
METHOD(AddElement, add_element, in("subset", "QVOpen.Part"), in("file"), in("origin"), in("xdirection"),
       in("ydirection"), result("panel", "QVOpen.Part"))
METHOD(AddControlElement, add_control_element, in("subset", "QVOpen.Part"), in("file"),
       result("element", "QVOpen.Part"))
METHOD(SetIndependentDesignFeatureCreation, KYR::Assy::Core::Utilities::SetIndependentDesignFeatureCreation, in("on"))
METHOD(RegisterGroup, register_group, in("name"), in("attributes"))
METHOD(SetManaged, ([](std::string folder, Texts types) { PDM_set_managed(folder, types); }), in("folder"),
       in("itemtypes"))
METHOD(SetStagingDirectory, ([](std::string folder) { PDM_set_staging_directory(folder); }), in("folder"))
METHOD(SetVisualisationDirectory, ([](std::string folder) { PDM_set_visualisation_directory(folder); }), in("folder"))
METHOD(GetDesignFeature, design_feature_of, in("object"), result("designfeature"))
METHOD(GetDesignFeatures, PDM_ask_design_features, in("part", "QVOpen.Part"), out("designfeatures"))
METHOD(GetFeatures, PDM_ask_features, in("part", "QVOpen.Part"), out("features"))
METHOD(IsShownWhole, PDM_is_shown_whole, in("weld"), result("iswhole"))
METHOD(GetComponents, PDM_ask_components, in("part", "QVOpen.Part"), out("components", "QVOpen.Assemblies.Component"))
METHOD(GetSubset, subset_of, in("object"), result("subset", "QVOpen.Part"))
METHOD(Synchronize, synchronize, in("subset", "QVOpen.Part"))
#undef JA_PREFIX
} // namespace design

namespace design_feature {
#define JA_PREFIX HOST_DESIGN_FEATURE
// Here each function gets the design feature as its first argument. Those that go through behind()
// or revision() raise an error if that is missing, whereas GetControlElement hands on a null
// element for a design feature with a part of its own.
CLASS(PdmDesignFeature, "QVOpen.DisplayableObject", 0, object)
METHOD(GetPdmClass, ([](B& f) { return behind(f).GetPelmarClassName(); }), result("name"))
METHOD(GetEffectivity, ([](B& f) { return revision(f).GetEffectivityFormula(); }), result("formula"))
METHOD(GetPartitions, ([](B& f) { return revision(f).GetPartitionSet(); }), out("partitions"))
METHOD(GetGroups, ([](B& f) { return revision(f).AskGroups(); }), out("groups"))
METHOD(GetTrackedObjects, ([](B& f) { return behind(f).GetTrackedObjects(); }), out("objects"))
METHOD(GetState, ([](B& f) { return behind(f).GetIconIdentifier(); }), result("state"))
METHOD(GetMessages, messages, result("lines"))
METHOD(GetBoundingBox, box, out("low"), out("high"))
METHOD(GetParent, ([](B& f) { return behind(f).GetParentDesignFeature(); }), result("parent", B::journalClass))
METHOD(GetControlElement, ([](B& f) { return OM_ask_object_tag(f.GetDesignControlElement()); }), result("element"))
METHOD(GetConnectedComponent, ([](B& f) { return behind(f).GetConnectedPartOccurrence(); }),
       result("component", "QVOpen.Assemblies.Component"))
METHOD(GetRelationships, relationships, out("relationships"))
METHOD(Stage, ([](B& f) { return behind(f).GetJTData(); }), result("file")) // its picture; empty: it has none
#undef JA_PREFIX
} // namespace design_feature
