// A bead builder is set up for a new bead or from an old one, shows its path, and commits.
#include "weld/kinds/bead/builder.h"
#include "host/feature/earlier.h"
#include "host/geometry/make_curve.h"
#include "host/ui/display.h"
#include "host/ui/part_navigator.h"
#include "weld/base/commit/design_creation.h"
#include "weld/base/commit/steps.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/bead/faults.h"
#include "weld/kinds/bead/feature.h"
#include "weld/kinds/bead/profile.h"

// Carries a weld bead between its stored record and an editable builder, and builds or rebuilds
// the feature on commit. ConvertFrecToBuilderData fills the builder from a record and ToRecord
// gathers it again, for the preview as well as for the commit. CreatePreviewPath joins the
// separate paths into one curve and hands it to every size, so commit_feature runs it before
// checking the order of the sizes. Only then does Create or Edit write the record and build the
// feature.
OM_REGISTER_BUILDER(KYR::WeldJA::BeadBuilder, 22)

namespace KYR::WeldJA {
using B = BeadBuilder;
using Weld::WeldBeadParms;

void B::InitCreate(PART_part* part, FEATURE_RECORD* bead) {
    // A group stands for its first weld bead. A group without one is kept as it is and has to pass
    // the two checks below like any other feature.
    if (bead && FSET_frec_is_a_group(bead))
        if (const auto members = Weld::SetMembers<WeldBeadParms>(*bead); !members.empty()) bead = members.front();
    if (bead && !bead->GetParms()) ERROR_raise(Fault::wrong_argument, "Feature has no database parameters.");
    if (bead && !WeldBeadParms::IsWeldBead(bead)) ERROR_raise(Fault::wrong_argument, "Feature is not a Weld Bead.");
    // Only a new bead looks for a design feature here. If a tag is set, the part at work replaces
    // the part passed in, and this must happen before the base class receives it.
    if (!bead) FindDesignFeature();
    if (m_designFeatureTag) part = &PART_ask(Weld::PartAtWork());
    JAX_FEAT_BUILDER::InitCreate(part, bead);
}
void B::set_up(FEATURE_RECORD* bead) {
    WELD_pref_populate_udo_data();

    m_pathList = NewList();
    m_sizeList = NewList();
    // The lists and the part's own tolerance must be in place before an old bead is read, because
    // the conversion appends to the lists and falls back on this tolerance. The collectors come
    // afterwards and are made only where the record supplied none.
    m_distanceTolerance = scale_of(ask_part()).tol();
    if (bead) ConvertFrecToBuilderData(bead);
    if (!m_selectTopParts) m_selectTopParts = NewCollector(true);
    if (!m_selectBottomParts) m_selectBottomParts = NewCollector(true);
    m_characteristics = Keep(CharacteristicsBuilderFactory::Create(GetOwningPart(), Weld::Kind::bead, bead));
}

// ---- the record ---------------------------------------------------------------------------------------------------

constexpr auto B::Settings() {
    using Bead::Record;
    // Each pair ties a builder member to its field in the record, and the same table serves both
    // reading and writing, so a simple setting is added here once. Paths and sizes are lists of
    // builders and are converted separately.
    return std::tuple(
        std::pair(&B::m_selectTopParts, &Record::primary), std::pair(&B::m_selectBottomParts, &Record::secondary),
        std::pair(&B::m_beadLocation, &Record::location), std::pair(&B::m_faceInferMethod, &Record::inference),
        std::pair(&B::m_tangentAngle, &Record::tangent_angle),
        std::pair(&B::m_extendToBoundary, &Record::extend_to_boundary), std::pair(&B::m_type, &Record::shape),
        std::pair(&B::m_transformSketchToBeadCenterline, &Record::sketch_in_own_frame),
        std::pair(&B::m_outputType, &Record::output), std::pair(&B::m_distanceTolerance, &Record::tol));
}
void B::ConvertFrecToBuilderData(FEATURE_RECORD* bead) {
    const Bead::Record r = parms_of<WeldBeadParms>(bead)->Read();
    for (SC_collector* faces : {r.primary, r.secondary}) LoadPartsFromCollector(faces);
    // TakeSettings overwrites the tolerance, so the part's value is kept aside. With 0.01 from the
    // part and 0 in the record, 0.01 comes back; a positive stored value stays.
    const double usual = m_distanceTolerance;
    TakeSettings(Settings(), *this, r);
    if (r.tol <= 0) m_distanceTolerance = usual;
    for (const Bead::Path& p : r.paths)
        m_pathList->Add(Keep(OM::Factory<BeadPathBuilder>::Create(*this, p))->ask_tag());
    for (const Bead::Size& s : r.sizes)
        m_sizeList->Add(Keep(OM::Factory<BeadSizeBuilder>::Create(*this, s))->ask_tag());
}
Bead::Record B::ToRecord() const {
    Bead::Record r{.scale = scale_of(ask_part())};
    GiveSettings(Settings(), *this, r);
    for (const auto* path : m_pathList->AskObjectsOf<BeadPathBuilder>()) r.paths.push_back(path->ToRecord());
    for (const auto* size : m_sizeList->AskObjectsOf<BeadSizeBuilder>()) r.sizes.push_back(size->ToRecord());
    return r;
}

BeadPathBuilder* B::NewPath() { return Keep(OM::Factory<BeadPathBuilder>::Create(*this)); }
BeadSizeBuilder* B::NewSize() {
    return Keep(OM::Factory<BeadSizeBuilder>::Create(*this, WeldBeadParms::GetBeadCustomerDefaults(0)));
}
OnPathDimBuilder* B::NewPlace(const Bead::Place& stored, bool from_end) {
    // A place without a stored expression starts from a new one reading "0", and its stored point
    // is not applied.
    if (!stored.value) return NewOnPathDim("0", 0, from_end);
    OnPathDimBuilder* place = Keep(OnPathDimBuilderFactory::ByUnit(Borrow(stored.value), 0, from_end));
    place->SetPoint(stored.point);
    return place;
}

void B::LoadPartsFromCollector(SC_collector* faces) { Weld::LoadConnectedParts({.faces = {faces}}); }

std::vector<FEATURE_RECORD*> B::GetSketchFeatures() const {
    std::vector<FEATURE_RECORD*> sketches;
    // Sizes without a sketch feature are passed over. Two sizes that share a sketch yield it
    // twice, so Edit filters out repeats.
    for (const auto* size : m_sizeList->AskObjectsOf<BeadSizeBuilder>())
        if (FEATURE_RECORD* f = FILLWELD_ask_section_sketch_frec(size->GetCustomSection())) sketches.push_back(f);
    return sketches;
}
bool B::IsEntityInSketches(tag_t entity) const {
    // The sections are compared by prototype, so an entity picked as an occurrence is converted
    // before the search.
    const tag_t prototype = DIEDES_UTILS_OCC_ask_prototype_of_tag(entity);
    return std::ranges::any_of(m_sizeList->AskObjectsOf<BeadSizeBuilder>(), [&](const BeadSizeBuilder* size) {
        return std::ranges::count(size->GetCustomSection()->AskEntities(), prototype, &SC_entity::entity) > 0;
    });
}

// ---- the path -----------------------------------------------------------------------------------------------------

tag_t B::CreatePreviewPath() {
    if (const int code = Weld::CheckTolerance(m_distanceTolerance)) ERROR_raise(code);
    const BodiesSeenBy then(get_frec());
    const Bead::Record r = ToRecord();
    const Weld::BeadData data(r);
    Weld::ScratchCurves laid;
    // Curves are laid in the order of the path list, which lets index i below pair each one with
    // its path builder. They are combined first, since handing them over empties this list.
    for (const Bead::Path& path : r.paths) laid.push_back(data.UpdatePath(path));
    auto [curve, used_up] = data.CombinePreviewPath(TagsOf(laid));

    if (used_up) SetPathReturnCode(Fault::bead_path_used_up);
    const auto paths = m_pathList->AskObjectsOf<BeadPathBuilder>();
    for (std::size_t i = 0; i < paths.size(); ++i) paths[i]->SetSweepPath(std::move(laid[i]));
    if (curve) {
        ARC_SPLINE_convert_to_bcurve(curve);
        OM::UserObjectName::Set(curve, "@sPb");
        RM_set_sleep_state(curve, true);
    }
    // The former preview curve is held until the method returns, by which time the sizes and the
    // preview tag refer to the new one. The sizes must get the curve before release() takes it out
    // of its holder; without a curve they get a null path and the method returns a null tag.
    const Weld::ScratchCurve before(GetPreviewPath());
    for (const auto* size : m_sizeList->AskObjectsOf<BeadSizeBuilder>()) size->GetPathLocation()->SetPath(curve);
    set(m_previewTag, OM::Owned<OM::Object>(OM::find(curve.release())));
    return GetPreviewPath();
}

// Where a point or a percentage puts a size is known only once there is a path; the commit asks again then.
int B::validate_nothrow() {
    if (const int code = Weld::CheckTolerance(m_distanceTolerance)) return code;
    // The very low start lets the first size pass. Each later one must lie at least the tolerance
    // beyond the one before: with 0.01, a size at 5.005 after one at 5 fails, as 5.01 is greater,
    // while 5.02 passes. Skipped sizes leave the last value unchanged.
    double before = -1e300;
    for (const auto* size : m_sizeList->AskObjectsOf<BeadSizeBuilder>()) {
        const OnPathDimBuilder& place = *size->GetPathLocation();
        if (!place.AskPath() && (place.AskPoint() || !EXP__ask_unit_type(*place.GetExpression()))) continue;
        if (before + m_distanceTolerance > place.AskValue()) return Fault::bead_sizes_out_of_order;
        before = place.AskValue();
    }
    return 0;
}

// ---- the commit ---------------------------------------------------------------------------------------------------

int B::commit_feature(FEATURE_RECORD*& bead) {
    if (!CreatePreviewPath()) {
        // With paths in the list, a missing curve raises the fault with the text for used-up
        // paths; an empty list merely returns the code.
        if (m_pathList->Size()) ERROR_raise(Fault::no_bead_path, ERROR_decode(Fault::bead_path_used_up));
        return Fault::no_bead_path;
    }
    if (!m_sizeList->Size()) ERROR_raise(Fault::bad_profile, "The bead has no size");
    if (const int code = validate_nothrow()) return code;
    // Leftover sketch curves are cleared for every other shape before Create or Edit writes the
    // record. The record here is temporary, so the clearing acts through its sketch pointers.
    for (const Bead::Size& size : ToRecord().sizes)
        if (m_type != Bead::Shape::Sketch && !size.sketch->IsEmpty()) size.sketch->Clear();
    if (bead)
        Edit(*bead);
    else
        bead = &Create();
    PN_refresh_part_navigator_on_update();
    return 0;
}
std::function<void()> B::KeepResults() {
    // The code is captured now and put back when the returned function runs. That function holds
    // this builder's address, so it must not outlive the builder.
    return [this, code = m_pathReturnCode] { SetPathReturnCode(code); };
}

FEATURE_RECORD& B::Create() {
    // Read before the creation object exists, so that the use at work beforehand can be restored
    // if that object reports a creation.
    const tag_t use = Weld::UseAtWork();
    const Weld::CpdCreation creation(tag_list{m_selectTopParts.tag, m_selectBottomParts.tag}, 0);
    if (creation) CONTEXT_set_work_occ_quiet(use); // the part was made before the builder

    // The parameters are written before the feature record is made and first built, and only after
    // that build are the body and the path asked for display.
    auto* parms = OM::create<WeldBeadParms>(ask_part());
    parms->Write(ToRecord());
    FEATURE_RECORD* const bead = &CM_create_frec(*parms, ask_part());
    FREC_first_build(*bead);
    Weld::CpdUpdateDesignFeatureOfWeldFeature(*bead, m_designFeatureTag);
    const tag_list shown{FREC_ask_body_eid(*bead), parms->GetPreviewPath()};
    Weld::Place(Weld::Kind::bead, shown,
                m_outputType == Bead::Output::Associative ? WELD_ask_pref_assoc_color()
                                                          : WELD_ask_pref_non_assoc_color());
    DSS_REGEN_regen_objs_in_views(shown);
    AssignBeadAttributes(*bead);
    WELDPT_create_fset(std::array{bead}, Weld::Kind::bead);

    if (creation) {
        Weld::Update(std::array{bead}); // while its part is the work part
        // The subset part the builder already knows is taken out, so the design feature is added
        // only to the others.
        tag_list further(creation.SubsetParts().begin(), creation.SubsetParts().end());
        std::erase(further, m_subsetPartTag);
        if (const tag_t design_feature = Weld::GetDesignFeature(bead->ask_tag()))
            Weld::CpdAddDesignFeatureToSubsets(design_feature, further);
    }
    return *bead;
}

void B::Edit(FEATURE_RECORD& bead) {
    // A sketch in the same part that is younger than the bead has to go before it, or the rebuild
    // would use a section that comes later. With the bead at time stamp 12, a sketch at 15 is
    // moved and one at 9 stays.
    std::vector<FEATURE_RECORD*> later;
    for (FEATURE_RECORD* sketch : GetSketchFeatures())
        if (sketch->ask_part() == ask_part() && sketch->time_stamp() > bead.time_stamp() &&
            !std::ranges::count(later, sketch))
            later.push_back(sketch);
    if (!later.empty()) FREC_insert_feature_no_checking(bead, later); // a sketch rests on nothing

    auto* parms = parms_of<WeldBeadParms>(&bead);
    parms->Write(ToRecord());
    FREC_rebuild(bead);
    AssignBeadAttributes(bead);
}

void B::AssignBeadAttributes(FEATURE_RECORD& bead) {
    Weld::SetLocked(bead.ask_tag(), Title::weld_type, Weld::AskKind(Weld::Kind::bead).typeText);
    // Create and Edit both come through here; an existing id is kept, so editing a bead does not
    // renumber it.
    if (!Weld::HasId(bead.ask_tag())) WELD_attr_assign_id(Weld::Kind::bead, bead);
    m_characteristics->ApplyAttributes({bead.ask_tag()});
}
} // namespace KYR::WeldJA
