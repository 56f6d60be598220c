// What the host's annotation asks about welds. Most answers are those of the kinds; joints answer through their curves,
// or through the command that is editing their values.
#include "host/feature/datums.h"
#include "host/system/defaults.h"
#include "host/system/text.h"
#include "host/weld/iweldannutils.h"
#include "host/weld/weldsym.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/search.h"
#include "weld/entry/exports/fillet.h"
#include "weld/entry/startup/attribute_changes.h"
#include "weld/kinds/bead/feature.h"
#include "weld/kinds/datum/feature.h"
#include "weld/kinds/derived/compound.h"
#include "weld/kinds/derived/transform.h"
#include "weld/kinds/derived/user_defined.h"
#include "weld/kinds/edgeprep/values_builder.h"
#include "weld/kinds/fill/feature.h"
#include "weld/kinds/fillet/create.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/feature.h"
#include "weld/kinds/mark/queries.h"
#include "weld/kinds/plugslot/feature.h"
#include "weld/kinds/point/feature.h"
#include "weld/kinds/point/queries.h"
#include "weld/kinds/point/spot_info.h"
#include "weld/kinds/surface/feature.h"

namespace KYR::Ann {
namespace {
namespace Joints = Weld::Joints;
using Weld::DatumParms;
using Weld::JointSplit;
using Weld::Transform;
using WeldJA::JointExitBuilder;

// Answers the questions of annotation by finding the object that knows the values. A displayed
// curve leads over its prototype to its feature, from there to the joint split and then to the one
// joint that owns the curve. A symbol or object of a running command leads to the builder that
// refers to it. Other welds are mostly passed on to the functions of their kind. One object
// without data of its own serves two interfaces and is published when the library is loaded.
tag_t prototype(tag_t t) { return DIEDES_UTILS_OCC_ask_prototype_of_tag(t); }
// Null when the curve shows no feature, or one that is no joint split; the callers take that as
// "no joint".
const JointSplit* split_of(tag_t curve) {
    return parms_of<JointSplit>(MOD_UI_ask_frec_of_disp_entity(prototype(curve)));
}
const Weld::Joint* joint_of(tag_t curve) {
    // A split holds several joints, so the feature alone is not enough: the curve has to be asked
    // for its own.
    const JointSplit* split = split_of(curve);
    return split ? split->GetJointParmsFromCurve(prototype(curve)) : nullptr;
}
// Of the one command that shows the object; null when there is none, or several.
JointExitBuilder* AskJointExitBuilderOfEdgePrepObject(tag_t t) {
    t = prototype(t);
    const auto* symbol = OM::find_as<Annot::Weld>(t);
    // A weld symbol is found through its anchor, as the commands refer to that and not to the
    // symbol. Any other object is looked up itself.
    const auto commands = OM::referencing<WeldJA::EdgePrepValuesBuilder>(symbol ? symbol->Ask().anchor : t);
    // With several commands there is no telling whose values are meant, so they count as none.
    if (commands.size() != 1) return nullptr;
    return commands[0]->GetJointExitBuilder();
}

// 0 is the first side; every other number, negative ones too, is the second.
Joints::Side side_of(int side) { return side ? Joints::Side::Second : Joints::Side::First; }
EdgePrepData data_of(const Joints::Bevel& bevel, FEATURE_RECORD* feature) {
    using enum Joints::Position;
    const auto step = [&](Joints::Position p) { return EdgePrepData::Step{bevel[p].angle, bevel[p].thickness}; };
    // Filled by position. The five steps have the same type, so a changed order would still
    // compile and silently swap angles and thicknesses.
    return {bevel.root_opening, step(Lower),        step(Middle), step(Upper),
            step(LowerChamfer), step(UpperChamfer), feature};
}
FilletSizes sizes_of(const Joints::FilletLengths& mold, const Joints::FilletLengths& opposite) {
    // By position as well: the three lengths of the mold side, then the three of the opposite
    // side.
    return {mold.throat, mold.leg1, mold.leg2, opposite.throat, opposite.leg1, opposite.leg2};
}
bool picks_something(const SC_collector* c) { return c && !c->IsEmpty(); }

FEATURE_RECORD* original_of(FEATURE_RECORD* f) {
    // For a transform, the weld at the top of what it was made from; any other feature, null
    // included, comes back unchanged.
    const auto* transform = parms_of<Transform>(f);
    return transform ? transform->GetTopWeldFrec() : f;
}
} // namespace

// Answers with defaults, such as null, false or an empty structure, where an object is not of the
// kind asked about. Methods that fill an argument differ in this: some leave it untouched, others
// reset it, as noted at each.
class WeldAnnUtilsImpl final : public IWeldAnnUtils, public IJointSigns {
    // ---- kinds
    bool IsWeldPointFeature(Feature f) override { return WELDPT_is_weldpt_type(f); }
    bool IsWeldFeature(Feature f) override { return WELD_IsAWeldFeature(f); }
    bool IsWeldJointSplit(Feature f) override { return JointSplit::IsWeldJointSplit(f); }
    bool IsGrooveWeldFeature(Feature f) override { return GWELD_is_a_GrooveWeld_frec(f); }
    bool IsFilletWeldFeature(Feature f) override { return FILLWELD_is_a_fillweld_frec(f); }
    bool IsWeldBead(Feature f) override { return Weld::WeldBeadParms::IsWeldBead(f); }
    bool IsWeldFill(Feature f) override { return Weld::Fill::IsWeldFill(f); }
    bool IsSurfaceWeld(Feature f) override { return Weld::SurfaceWeld::IsSurfaceWeld(f); }
    bool IsWeldPlugSlot(Feature f) override { return Weld::PlugSlot::IsWeldPlugSlot(f); }
    // Tested first, so that the query is not made for a null feature.
    bool IsUserDefinedWeld(Feature f) override { return f && WELD_is_user_defined(f); }
    bool IsPointMarkPoint(Feature f) override { return Weld::PointMarkPoint::IsPointMarkPoint(f); }
    bool IsPointMarkPoint(const FEATURE_RECORD* f) override { return Weld::PointMarkPoint::IsPointMarkPoint(f); }
    bool IsPointMark(Feature f) override { return Weld::PointMark::IsPointMark(f); }
    bool IsPointMark(const FEATURE_RECORD* f) override { return Weld::PointMark::IsPointMark(f); }
    bool IsExtractPilo(Feature f) override {
        auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(f);
        return parms && parms->IsExtractPilo();
    }
    bool IsExtractDumb(Feature f) override {
        auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(f);
        return parms && parms->is_extract_dumb();
    }

    // ---- any weld
    void RegisterAttributeCallbacks() override { Weld::FollowAttributeChanges(); }
    Feature GetFeatureFromBody(tag_t t) override { return Weld::WeldOf(t); }
    int AskFeatureSetType(tag_t t) override { return WELD__ask_feat_type_of_set2(prototype(t)); }
    std::vector<Feature> LocateWelds(tag_t part, int kind) override { return WELD_locate_welds2(part, kind); }
    std::optional<Attr::Attr> ReadAttribute(tag_t t, const std::string& title) override {
        return WELD__read_attribute(prototype(t), title);
    }
    // For 0 the answer is given without looking for a prototype.
    int GetWeldObjectFormType(tag_t t) override { return t ? Weld::GetWeldObjectFormType(prototype(t)) : no_form; }
    bool IsWeldObject(tag_t t) override { return Weld::IsWeldObject(prototype(t)); }
    // No part file holds a fillet of the older form.
    int ConvertToFilletWeldParms(Feature, bool) override { return 0; }
    void ConvertUdoCompoundWelds(tag_t part) override {
        if (part) Weld::CompoundWeld::ConvertUdoCompoundWelds(part);
    }

    // ---- joints, by their curves
    bool HasBackingFace(tag_t t) override {
        // An object that shows a feature is answered by its stored joint alone, and with false if
        // it has none. Only objects without a feature are looked for in a running command.
        if (MOD_UI_ask_frec_of_disp_entity(prototype(t))) {
            const Weld::Joint* joint = joint_of(t);
            return joint && picks_something(joint->Collector(Joints::backing_face));
        }
        const JointExitBuilder* exit = AskJointExitBuilderOfEdgePrepObject(t);
        if (!exit) return false;
        const auto items = exit->GetItems();
        // While editing, the backing face may be picked for the whole command or on an item. Of
        // the items only the first is looked at, and only when there is one.
        return picks_something(exit->Collector(Joints::backing_face)) ||
               (!items.empty() && picks_something(items[0]->Collector(Joints::backing_face)));
    }
    void AskCurveEdgePrepData(tag_t curve, int side, EdgePrepData& data) override {
        // Without a joint the data stay as the caller passed them, so they need to be initialised
        // beforehand.
        if (const Weld::Joint* joint = joint_of(curve))
            data = data_of(joint->AskEdgePrepData(side_of(side)), joint->Split()->Feature());
    }
    bool IsMasterJointLimited(Feature f) override {
        const auto* split = parms_of<JointSplit>(f);
        return split && split->GetMasterJoint()->IsLimited();
    }
    bool AskCurveFilletLengths(tag_t curve, FilletSizes& sizes) override {
        const Weld::Joint* joint = joint_of(curve);
        if (!joint) return false;
        const auto [mold, opposite] = joint->AskFilletLengths();
        // Written before it is known whether any length is given. False therefore leaves the sizes
        // alone when there is no joint, but overwrites them when the joint has no lengths. Lengths
        // on one side are enough for true.
        sizes = sizes_of(mold, opposite);
        return mold.IsGiven() || opposite.IsGiven();
    }
    Annot::Symbol AskCurveWeldOtherSide(tag_t curve) override {
        const Weld::Joint* joint = joint_of(curve);
        return Annot::Symbol(joint ? joint->GetSymbols().other_side : 0);
    }
    Annot::FinishMethod AskCurveWeldFinish(tag_t curve) override {
        const Weld::Joint* joint = joint_of(curve);
        return Annot::FinishMethod(joint ? joint->GetSymbols().finish : 0);
    }
    SplitSpacing AskSplitSpacing(tag_t curve) override {
        const JointSplit* split = split_of(curve);
        // Only a split that skips has a spacing to show; all other rules give the empty answer,
        // even if they hold a length.
        if (!split || split->GetSplitRule().type != Joints::SplitType::Skip) return {};
        return {static_cast<int>(split->GetNumberJoints()), split->GetSplitRule().length,
                split->GetSplitRule().spacing};
    }
    BevelShape AskBevelShape(tag_t curve) override {
        // Objects of a running command end here with none, although AskArrowSide could find a
        // symbol for them. Past this line it answers from the joint.
        if (!joint_of(curve)) return BevelShape::none;
        // The text on the curve goes before the symbol of the joint. Blanks and case do not
        // matter, so " j " means J. A text other than J or U does not end the search: the symbol
        // then decides.
        const std::string text = Weld::AskText(prototype(curve), "DEMO_BEVEL_SHAPE");
        if (STR_compare_i(STR_trim(text), "J") == 0) return BevelShape::j;
        if (STR_compare_i(STR_trim(text), "U") == 0) return BevelShape::u;
        const Annot::Symbol sign = AskArrowSide(curve);
        return sign == Annot::Symbol::JButt   ? BevelShape::j
               : sign == Annot::Symbol::UButt ? BevelShape::u
                                              : BevelShape::none;
    }
    Annot::Symbol AskArrowSide(tag_t t) override {
        // The stored joint goes first; a command is asked only when the object has no joint.
        if (const Weld::Joint* joint = joint_of(t)) return Annot::Symbol(joint->GetSymbols().type);
        const JointExitBuilder* exit = AskJointExitBuilderOfEdgePrepObject(t);
        return exit ? exit->GetSymbolType() : Annot::Symbol::None;
    }

    // ---- joints whose values are being edited
    bool IsEdgePrepObject(tag_t t) override { return AskJointExitBuilderOfEdgePrepObject(t); }
    EdgePrepData AskSymbolEdgePrepData(tag_t t, int side) override {
        const JointExitBuilder* exit = AskJointExitBuilderOfEdgePrepObject(t);
        // The same layout as for a curve, but with the values now in the command and the command's
        // feature in place of the split's.
        return exit ? data_of(exit->AskEdgePrepData(side_of(side)), exit->get_frec()) : EdgePrepData{};
    }
    bool AskSymbolFilletSizes(tag_t t, FilletSizes& sizes) override {
        const JointExitBuilder* exit = AskJointExitBuilderOfEdgePrepObject(t);
        // A groove has no fillet sizes. Unlike the query for curves, this one resets the sizes
        // when it answers false, and does not check whether any length is given.
        const bool has_sizes = exit && exit->GetWeldType() != Joints::Type::Groove;
        sizes = has_sizes ? sizes_of(exit->GetFilletLengths(), exit->GetOppositeFilletLengths()) : FilletSizes{};
        return has_sizes;
    }
    int AskSymbolWeldFinish(tag_t t) override {
        const JointExitBuilder* exit = AskJointExitBuilderOfEdgePrepObject(t);
        return exit ? static_cast<int>(exit->GetFinishMethod()) : 0;
    }
    int AskSymbolWeldOtherSide(tag_t t) override {
        const JointExitBuilder* exit = AskJointExitBuilderOfEdgePrepObject(t);
        return exit ? static_cast<int>(exit->GetOtherSideSymbol()) : 0;
    }

    // ---- grooves, fillets, plugs and slots
    tag_t AskGrooveWeldBody(tag_t feature) override { return GWELD_ask_feat_body(prototype(feature)); }
    int ReadGrooveWeldParms(GWELD_appl_data_s& d) override { return GWELD_read_parms(d); }
    int AskGroovePreviewInfo(GWELD_appl_data_s& d, GWELD_preview_data_s& preview) override {
        return GWELD_ask_preview_info(d, preview);
    }
    WeldGrooveBCParms* AskGrooveParms(Feature f) override {
        // The parameters belong to the feature; changing them through the pointer changes the
        // feature's own.
        if (f) return parms_of<WeldGrooveBCParms>(f);
        const tag_t part = KYR::Weld::PartAtWork();
        // Without a feature, new parameters are created in the work part, with the tolerance taken
        // from that part's scale. Each such call creates another object.
        auto* parms = OM::create<WeldGrooveBCParms>(part);
        parms->set_distance_tol(scale_of(part).tol());
        parms->set_algorithm_version(3);
        return parms;
    }
    FILLWELD_path CreateFilletWeld(FILLWELD_appl_data_s& d) override {
        // Goes through the variant that works under a mark, not directly to the creating steps.
        return FILLWELD_create_fillet_weld_under_mark(d);
    }
    Weld::PathBody CreatePathBody(const Weld::PathBodyInput& input) override {
        return FILLWELD_create_path_body(input);
    }
    void ReadPlugSlotParms(Feature f, PLUGSLOT_appl_data_s& d) override {
        // For a feature that is no plug or slot, the data stay as they were.
        if (auto* plug = parms_of<Weld::PlugSlot>(f)) plug->read_parms(true, d);
    }

    // ---- welds that are made of others
    int ReadGrooveWeldParmsOfTransform(GWELD_appl_data_s& d) override {
        // The caller's record is changed: after the call it names the original weld and no longer
        // the transform. Reading goes by this field, so it has to be set first.
        d.frec = original_of(d.frec);
        return GWELD_read_parms(d);
    }
    int ReadFilletWeldParmsOfTransform(FILLWELD_appl_data_s& d) override {
        d.frec = original_of(d.frec);
        // The reader returns nothing and reports by raising, so the error is turned into the code
        // that this interface promises.
        return ERROR_as_code([&] { FILLWELD_read_appl_data(d); });
    }
    int ReadPlugSlotParmsOfTransform(Feature f, PLUGSLOT_appl_data_s& d) override {
        const auto* transform = parms_of<Transform>(f);
        // Goes by the weld of the transform itself, not by the one at the top as for grooves and
        // fillets. A feature that is no transform of a plug or slot gives 0 and leaves the data
        // alone.
        auto* plug = parms_of<Weld::PlugSlot>(transform ? transform->GetWeldFrec() : nullptr);
        return plug ? plug->read_parms(true, d) : 0;
    }
    // The type is assigned inside the test, so it is written in any case and is 0 when the answer
    // is false.
    bool AskTransformWeldType(Feature f, int& type) override { return (type = Transform::GetWeldFeatureType(f)) != 0; }
    tag_t AskUserDefinedWeldOfBody(tag_t body) override {
        return OM_ask_object_tag(Weld_UserDefined_AskFeatureofBody(body));
    }
    bool IsCompoundWeldFeature(tag_t t) override { return Weld::CompoundWeld::IsCompoundWeldFeature(prototype(t)); }
    CompoundSides FindOwningCompoundWeldAndSideInfo(tag_t t) override {
        const FEATURE_RECORD* weld = Weld::WeldOf(t);
        // Two steps can fail, finding the weld of the object and finding a compound that owns it;
        // both lead to the same empty answer.
        const auto found = weld ? Weld::CompoundWeld::FindOwningCompoundWeldAndSideInfo(weld->ask_tag()) : std::nullopt;
        return found ? CompoundSides{found->owner, found->sides[0], found->sides[1], found->staggered}
                     : CompoundSides{};
    }
    std::vector<Feature> GetCompoundWeldOwners(std::span<const Feature> welds) override {
        return Weld::WELD_GetCompoundWeldOwners(welds);
    }
    bool IsCompoundWeldMember(Feature f, Feature compound) override {
        return Weld::WELD_FeatureIsCompoundWeldMember(f, compound);
    }

    // ---- weld points and marks
    WELDPT_set_members GetAllWeldPointParms(Feature set) override { return WELDPT_get_all_WeldPtParms(set); }
    int ReadWeldPointParms(WELDPT_appl_data_s& d) override {
        // The feature is read from the same structure that is then replaced. If reading raises,
        // the assignment does not take place and the old content stays.
        return ERROR_as_code([&] { d = WELDPT_read_parms(d.frec); });
    }
    // Assigning an empty value also clears the feature, so the structure must be given one again
    // before it is read anew.
    void FreeWeldPointApplData(WELDPT_appl_data_s& d) override { d = {}; }
    WELD_weld_info AskSpotWeldInfo(tag_t weld) override { return WELD_ask_spot_weld_info(prototype(weld)); }
    WELD_weld_info AskSeamWeldInfo(tag_t weld) override { return WELD_ask_seam_weld_info(prototype(weld)); }
    WELD_face_sets GetNewSpotWeldFaces(tag_t point) override { return WELD_get_new_spot_weld_faces(point); }
    Feature AskJointmarkFeature(Feature f) override { return Weld::Utils::AskJointmarkFrec(f); }
    WELD_jointmark_info AskJointmarkWeldInfo(tag_t f) override { return WELD_ask_jointmark_weld_info(prototype(f)); }
    tag_t AskJointmarkMasterFeature(tag_t f) override { return WELD_ask_jointmark_master_feature(prototype(f)); }
    bool AskPointMarkWeldType(tag_t f, Weld::JA_POINTMARK_BUILDER_WeldTypes& type) override {
        const auto found = WELD_ask_pointmark_weld_type(prototype(f));
        // Written only when a type was found; with false the caller's value is unchanged.
        if (found) type = *found;
        return found.has_value();
    }

    // ---- datums
    tag_t AskDatumDefiningCollector(Feature f) override {
        const auto* datum = parms_of<DatumParms>(f);
        return datum ? OM_ask_object_tag(datum->AskReference()) : 0;
    }
    std::string AskDatumCustomTypeName(Feature f) override {
        const auto* datum = parms_of<DatumParms>(f);
        return datum ? datum->GetCustomTypeName() : "";
    }
    void AskDatumDisplayEntities(Feature f, tag_list& objects) override {
        // Leaves before the slaves are asked for, since those functions take the feature by
        // reference and it may be null here.
        if (!parms_of<DatumParms>(f)) return;
        // Axis first, then plane. What they show is appended to the list, which keeps its earlier
        // entries; a slave without an object is left out.
        for (const FEATURE_RECORD* slave : {DatumParms::AskDatumAxisSlave(*f), DatumParms::AskDatumPlaneSlave(*f)})
            if (const tag_t object = DATUM_ask_object(slave)) objects.push_back(object);
    }
    void AskDatumCustomCharacteristics(Feature f, std::vector<std::string>& texts) override {
        // Here the list is replaced, not extended. The key is made from the type, the custom type
        // and a fixed ending; a feature that is no datum leaves the texts as they are.
        if (const auto* datum = parms_of<DatumParms>(f))
            texts = PMAN_ask_string_list(
                Weld::AskCustomKey(datum->GetDatumType(), datum->GetCustomType(), "_Characteristics"));
    }
    tag_list AskDatumTransforms(Feature f) override {
        const auto* datum = parms_of<DatumParms>(f);
        if (!datum) return {};
        tag_list xforms = datum->AskXforms();
        const tag_list own = datum->AskReference() ? datum->AskReference()->AskAllXforms() : tag_list{};
        // Of the reference's transforms only the first is added, behind the datum's own. A datum
        // with two and a reference with three give three in all.
        if (!own.empty()) xforms.push_back(own[0]);
        return xforms;
    }
};

// Has to stand before the two registrants: static objects of one file are constructed in the order
// of their definition and destroyed in reverse, so the pointers are published only once the object
// exists.
static WeldAnnUtilsImpl implementation;
// The casts choose the interface. With two base classes the same object has a different pointer
// for each, so each one is registered by itself.
static const System::LibraryCallbackRegistrant published(static_cast<IWeldAnnUtils*>(&implementation));
static const System::LibraryCallbackRegistrant signs(static_cast<IJointSigns*>(&implementation));
} // namespace KYR::Ann
