// The design features of welds that run along a joint. The table of kinds names their classes.
#include "host/feature/links.h"
#include "weld/base/design/joins.h"
#include "weld/base/design/queries.h"
#include "weld/base/feature/split_welds.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/traits.h"

namespace KYR::Weld {
// Fits the design features of arc welds to the data management: which objects stand for a weld,
// which transforms it has and under which managed names its attributes go. The common arc class
// treats welds with SplitWeld parameters, the welding joints, apart from those with a body. The
// groove, fillet and plug or slot classes build on it and replace or extend what differs for them.
// Several overrides take the answer of the base class first and then correct it, so a change there
// shows here too.
class PdmArcWeldDesignFeatureImplementation : public PdmContinuousJoinWeldDesignFeatureImplementation {
    OM_BEGIN(PdmArcWeldDesignFeatureImplementation, PdmContinuousJoinWeldDesignFeatureImplementation)
    OM_PUBLIC
    // Of a weld in several segments the curves stand for it, not the feature that they share.
    std::vector<tag_t> GetLoadedWeldObjects() override {
        // The base class may list the feature itself. With one joint it stays in the list; with
        // three it is taken out, and the other objects remain.
        std::vector<tag_t> objects = Super::GetLoadedWeldObjects();
        std::erase_if(objects, [](tag_t t) {
            const auto* split = parms_of<SplitWeld>(OM::find_as<FEATURE_RECORD>(t));
            return split && split->GetNumberJoints() > 1;
        });
        return objects;
    }
    // Only a joint on a promoted body looks to its connected bodies first. If these give no
    // transforms, the base class answers as for any other weld.
    std::vector<tag_t> GetXformFromFeature() override {
        const auto* split = parms_of<SplitWeld>(GetQvWeldFeature());
        if (split && IsSupportPromotedBody(GetQvWeldFeature()))
            if (auto xforms = split->GetXformsFromConnectedBodiesCollector(); !xforms.empty()) return xforms;
        return Super::GetXformFromFeature();
    }
    // A welding joint is a mere curve, and tells its sizes under other titles than a weld with a body.
    AttributeNameMap GetQvPqAttributeNameMap() override {
        // The pointer is turned into a yes or no: SplitWeld parameters make it a curve here, even
        // with a single segment.
        const bool is_curve = parms_of<SplitWeld>(GetQvWeldFeature());
        return {{"WELD_PROCESS", "zrk0weld_process"},
                {Title::contour, "zrk0contour"},
                {"METHOD", "zrk0method"},
                {is_curve ? "Length" : Title::segment_length, "zrk0length"},
                {is_curve ? Title::estimated_volume : Title::weld_volume, "zrk0volume"}};
    }
    // A part has one design feature: that of a joint which was split later speaks for all segments.
    std::optional<Attr::Attr> AskWeldAttribute(const std::string& title) override {
        auto own = Super::AskWeldAttribute(title);
        const FEATURE_RECORD* weld = GetQvWeldFeature();
        // `sum` points into `own`, so writing through it changes the value that is returned and
        // leaves the rest of the attribute as it was. It is null for a missing attribute or one
        // that is not a real number, such as a text, and these are returned untouched.
        double* sum = own ? std::get_if<double>(&own->value) : nullptr;
        if (!sum || !parms_of<SplitWeld>(weld) || !PART_ask(weld->ask_part()).IsDesignFeature()) return own;
        *sum = 0;
        // The feature's own value has been cleared and does not count. Segments of 40, 40 and 25
        // give 105, and one without the attribute adds nothing.
        for (const tag_t segment : FREC_ask_rm_children(*weld))
            if (const auto part = Attr::GetUserAttribute(segment, title, Attr::Type::real))
                *sum += std::get<double>(part->value);
        return own;
    }
    // A link to a promoted body has no ends at first: they are this design feature and the element with the promotion.
    void FixUpDesignFeaturePdmInterpartLink() override {
        Super::FixUpDesignFeaturePdmInterpartLink();
        auto* revision = GetDesignFeature() ? GetDesignFeature()->GetDesignFeatureRevision() : nullptr;
        const auto* split = revision ? parms_of<SplitWeld>(GetQvWeldFeature()) : nullptr;
        if (!split) return;
        const auto elements = revision->GetAllReferencingDesignControlElements();
        // The near end of the link is what refers to the first control element, or the revision
        // itself if no element refers to it.
        ENTITY* own = elements.empty() ? static_cast<ENTITY*>(revision) : elements[0]->GetReferencingDor();
        for (const tag_t t : split->AskLinkedCollectors())
            if (const auto* collector = OM::find_as<SC_collector>(t))
                for (const SC_rule& rule : collector->AskRules()) CompleteLink(rule, own);
    }

  private:
    // Gives the link behind a rule's transform its two ends. Nothing happens if the transform has
    // no such link, if both ends are known already, or if no seed of the rule is a promotion; a
    // link with only one end is completed.
    static void CompleteLink(const SC_rule& rule, ENTITY* own) {
        auto* link = OM::find_as<Assy::Core::PdmInterPartLinkContext>(XFORM_ask_assy_context_of_xform(rule.xform));
        const auto promoted = std::ranges::find_if(rule.seeds, PROM_is_object_a_promotion);
        if (!link || (link->GetLinkRevision() && link->GetSourceRevision()) || promoted == rule.seeds.end()) return;
        // The first use of the part that has a model element ends the search, so a part used
        // several times is linked once.
        for (const tag_t use : OCC_ask_part_occs_of_occ_part(PART_ask_part_of_object(*promoted)))
            if (ENTITY* source = Assy::Core::Utilities::GetModelElementRevision(use)) return link->OnLoad(own, source);
    }
};

class PdmArcGrooveWeldDesignFeatureImplementation : public PdmArcWeldDesignFeatureImplementation {
    OM_BEGIN(PdmArcGrooveWeldDesignFeatureImplementation, PdmArcWeldDesignFeatureImplementation)
    OM_PUBLIC
    Names AskNames() const override { return {"Zrk0ArcGrooveWeld", "PdmArcGrooveWeld"}; }
    AttributeNameMap GetQvPqAttributeNameMap() override {
        const auto* weld = parms_of<WeldParms>(GetQvWeldFeature());
        // Two titles feed the same managed name: kinds with these traits tell their weld type, the
        // others their groove type.
        const bool tells_type = weld && Is(weld->Kind(), Trait::cuts_plates | Trait::copy);
        AttributeNameMap names = Super::GetQvPqAttributeNameMap();
        names.emplace(tells_type ? Title::weld_type : "GROOVE_TYPE", "zrk0groove_type");
        return names;
    }
};

// Apart from its names, a fillet weld takes everything from the common arc class, so changes there
// reach it directly.
class PdmArcFilletWeldDesignFeatureImplementation : public PdmArcWeldDesignFeatureImplementation {
    OM_BEGIN(PdmArcFilletWeldDesignFeatureImplementation, PdmArcWeldDesignFeatureImplementation)
    OM_PUBLIC
    Names AskNames() const override { return {"Zrk0ArcFilletWeld", "PdmArcFilletWeld"}; }
};

class PdmArcPlugSlotWeldDesignFeatureImplementation : public PdmArcWeldDesignFeatureImplementation {
    OM_BEGIN(PdmArcPlugSlotWeldDesignFeatureImplementation, PdmArcWeldDesignFeatureImplementation)
    OM_PUBLIC
    Names AskNames() const override { return {"Zrk0ArcPlugSlotWeld", "PdmArcPlugSlotWeld"}; }
    std::vector<tag_t> GetDisplayableObjects() override {
        return those(GetTrackedObjects(), [](tag_t t) { return RM_is_entity_displayable(t); });
    }
    // This map replaces that of the arc class and does not extend it: method and length are not
    // passed on, and the contour is read under another title but goes to the same managed name.
    AttributeNameMap GetQvPqAttributeNameMap() override {
        return {{"WELD_PROCESS", "zrk0weld_process"},
                {Title::contour_shape, "zrk0contour"},
                {Title::weld_volume, "zrk0volume"},
                {"Depth", "zrk0depth"},
                {"Height", "zrk0height"},
                {"Plug Diameter", "zrk0plug_diameter"}};
    }
};
} // namespace KYR::Weld

static constexpr char group[] = "KYR::Weld::PdmWeldDesignFeatureImplementations";
// `abstract` contains the flag of `concrete`, so the two differ only in abstract_class.
static constexpr unsigned concrete = KYR::OM::parameters, abstract = concrete | KYR::OM::abstract_class;
OM_REGISTER(KYR::Weld::PdmContinuousJoinWeldDesignFeatureImplementation, 200, abstract, group, 4)
OM_REGISTER(KYR::Weld::PdmArcWeldDesignFeatureImplementation, 300, abstract, group, 4)
OM_REGISTER(KYR::Weld::PdmArcGrooveWeldDesignFeatureImplementation, 400, concrete, group, 4)
OM_REGISTER(KYR::Weld::PdmArcFilletWeldDesignFeatureImplementation, 500, concrete, group, 4)
OM_REGISTER(KYR::Weld::PdmSurfaceAddDesignFeatureImplementation, 600, abstract, group, 4)
OM_REGISTER(KYR::Weld::PdmArcPlugSlotWeldDesignFeatureImplementation, 100, concrete,
            "KYR::Weld::PdmArcPlugSlotWeldDesignFeatureImplementation", 1)
