// What the bases of the weld features do before a weld adds its own.
#include "host/weld/generic.h"
#include "host/feature/fset.h"
#include "host/feature/relations.h"
#include "host/kernel/measure.h"
#include "host/om/refs.h"
#include "host/part/unit.h"
#include "host/part/xform.h"
#include <algorithm>

// Gives the weld features their common course: what counts as their parents and children, how a
// body or a curve feature is built, and how checksums and links are looked after. A build gets its
// data from alloc_appl_data, has read_parms fill it and hands it on from step to step until one
// returns a code other than 0. The body class lets DIEDES_BODY_PARMS find parents and delete first
// and then calls the FMIUniqueData methods for what a weld adds. The curve class goes through
// ask_parents and get_output_tags instead.
OM_REGISTER(KYR::DIEDES_GENERIC_BODY_PARMS, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::DiedesGenericBCNewParms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::DiedesGenericShipWeldParms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::DIEDES_GENERIC_CURVE_PARMS, 0, KYR::OM::parameters, "host", 1)

namespace KYR {
// The objects that a weld adds count as what lies behind them.
static void add_parents(FEATURE_RECORD& f, const OM::Set& objects, OM::Set& parents) {
    // Only the features that ground_of finds are entered, not the bodies or pieces that it finds
    // as well.
    for (const tag_t t : ground_of(objects.tags(), &f).features) parents.insert(t);
}
int DIEDES_GENERIC_BODY_PARMS::GetParents(FEATURE_RECORD& f, int flag, OM::Set& parents) {
    if (const int code = DIEDES_BODY_PARMS::GetParents(f, flag, parents)) return code;
    OM::Set added;
    const int code = GetParentsFMIUniqueData(f, flag, added);
    // Runs before the code is returned: what the weld named before it failed still counts among
    // the parents.
    add_parents(f, added, parents);
    return code;
}
void DIEDES_GENERIC_BODY_PARMS::on_loaded() {
    // One null among the modules is enough to refuse the object when it is loaded.
    if (std::ranges::count(m_modules, nullptr)) OM::raise_damaged_value();
}
int DIEDES_GENERIC_BODY_PARMS::GetRMChildren(FEATURE_RECORD& f, OM::Set& children) {
    for (const tag_t t : AskOutputs()) children.insert(t);
    return GetRMChildrenFMIUniqueData(f, children);
}
int DIEDES_GENERIC_BODY_PARMS::DeleteParms(FEATURE_RECORD& f) {
    // When the base fails, the modules and the weld's own parameters are left as they are.
    if (const int code = DIEDES_BODY_PARMS::DeleteParms(f)) return code;
    for (const auto& m : m_modules)
        if (m) m->delete_feat_parms();
    return DeleteFeatParmsFMIUniqueData(f);
}
// The order matters: the data is checked before anything is made from it, and the curves are
// created before the body. The first code other than 0 ends the build and becomes the result, so
// no later step sees data that an earlier one refused.
BodyResult DIEDES_GENERIC_BODY_PARMS::CreateBody(FEATURE_RECORD& f, BuildMode) {
    const auto data = alloc_appl_data(&f);
    if (!data) return {Fault::wrong_parameters};
    if (const int code = read_parms(true, *data)) return {code};
    if (const int code = check_data(*data)) return {code};
    if (const int code = appl_create_curves(*data)) return {code};
    return appl_create_body(*data);
}

// The build has measured what the weld rests on. Once that is done, the weld may have cut it.
void DIEDES_GENERIC_BODY_PARMS::UpdateChecksums(bool flag) { PostUpdateChecksums(flag); }
void DIEDES_GENERIC_BODY_PARMS::AddRetainedWarningDiagnostic(FEATURE_RECORD& f) {
    if (AreLinksBroken()) FREC_log_diagnostic(f, Fault::connected_parts_missing);
}
Point3 DIEDES_GENERIC_BODY_PARMS::GetFeatureCenterLocation() {
    const FEATURE_RECORD* f = AskFrec();
    const BV_ENTITY_t body = f ? PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*f)) : BV_ENTITY_null;
    if (body == BV_ENTITY_null) return {};
    const Box3 box = BV_TOPOL_find_box(body);
    // The middle of the box, not the centre of mass: corners at 0, 0, 0 and 2, 4, 6 give 1, 2, 3
    // before the scale of the part is applied. A weld without a body gives the default point
    // above.
    return Math::middle(box.lo, box.hi) * scale_of(f->ask_part()).to_part;
}
void DIEDES_GENERIC_BODY_PARMS::ConvertXformsToConnectedToUsageLink() {
    constexpr int between_managed_parts = 1;
    std::vector<tag_t> xforms;
    AskExtractXformsCascade(xforms);
    for (const tag_t t : xforms) XFORM_convert_link_usage_type_for_xform(t, between_managed_parts);
}
void DIEDES_GENERIC_BODY_PARMS::ResetChecksumsOfFset() {
    FEATURE_RECORD* f = AskFrec();
    const FEATURE_RECORD* set = f ? FSET_frec_ask_group_of_member(*f) : nullptr;
    // A weld that is in no set is reset alone. Members with other parameters, or without
    // checksums, are passed over. For those that are reset, the next ProcessAlertMessages takes
    // what is cached by then as approved.
    for (FEATURE_RECORD* member : set ? FSET_ask_group_members(*set) : std::vector{f})
        if (auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(member); parms && parms->GetChecksumInfo())
            parms->GetChecksumInfo()->Reset();
}
bool DIEDES_GENERIC_BODY_PARMS::IsParentOfTransform() {
    // Looked up by its name, so this base needs no header of that class. If no such class is
    // known, the answer is false.
    const OM::Class* transform = OM::Class::of_name("KYR::Weld::Transform");
    const FEATURE_RECORD* f = AskFrec();
    if (!transform || !f) return false;
    for (const BREF* b : FREC_ask_brefs(*f))
        for (const tag_t t : users_of(*b))
            if (const auto* user = OM::find_as<FEATURE_RECORD>(t);
                user && user->GetParms() && user->GetParms()->ask_class().is_a(*transform))
                return true;
    return false;
}

int DiedesGenericShipWeldParms::GetUnitType(tag_t object, Measure measure, const std::string& title) {
    // The unit of the object's own attribute goes before that of the part. A unit of 0 counts as
    // none, and so does a missing attribute.
    if (const auto a = Attr::GetUserAttribute(object, title); a && a->desc.unit) return a->desc.unit;
    return UNIT_get_unit_type_of(PART_ask_part_of_object(object), measure == Measure::length ? 1 : 3);
}

int DIEDES_GENERIC_CURVE_PARMS::ask_parents(int, OM::Set& objects) {
    // Without a feature record there are no inputs to add, and that is no failure: the result is
    // still 0.
    if (FEATURE_RECORD* f = AskFrec())
        for (const tag_t t : inputs_of(*f)) objects.insert(t);
    return 0;
}
int DIEDES_GENERIC_CURVE_PARMS::GetParents(FEATURE_RECORD& f, int flag, OM::Set& parents) {
    OM::Set objects;
    const int code = ask_parents(flag, objects);
    add_parents(f, objects, parents);
    return code;
}
std::vector<tag_t> DIEDES_GENERIC_CURVE_PARMS::get_output_tags() const {
    std::vector<tag_t> out = AskOutputs();
    // Objects that were deleted since set_output_tags are left out, so fewer tags may come back
    // than were set.
    std::ranges::copy(OM::living_tags(m_outputs), std::back_inserter(out));
    return out;
}
void DIEDES_GENERIC_CURVE_PARMS::set_output_tags(std::span<const tag_t> tags) { set(m_outputs, OM::refs_to(tags)); }
int DIEDES_GENERIC_CURVE_PARMS::GetRMChildren(FEATURE_RECORD&, OM::Set& children) {
    for (const tag_t t : get_output_tags()) children.insert(t);
    return 0;
}
// Begins like CreateBody, but has no check and no curves as steps of their own: apply_feature gets
// the data just as read_parms left it.
int DIEDES_GENERIC_CURVE_PARMS::ApplyFeature(FEATURE_RECORD& f, BuildMode) {
    const auto data = alloc_appl_data(&f);
    if (!data) return Fault::wrong_parameters;
    if (const int code = read_parms(true, *data)) return code;
    return apply_feature(*data);
}
} // namespace KYR
