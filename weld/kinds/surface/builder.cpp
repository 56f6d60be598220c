// The builder of surface welds: set up, checked, previewed and committed.
#include "weld/kinds/surface/builder.h"
#include "host/feature/module_root.h"
#include "host/math/unit.h"
#include "weld/base/commit/clone_collector.h"
#include "weld/base/commit/container.h"
#include "weld/base/commit/design_creation.h"
#include "weld/base/commit/steps.h"
#include "weld/base/feature/carrying.h"
#include "weld/base/feature/services.h"
#include "weld/base/geometry/seeds.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/surface/faults.h"

// Gathers the inputs of a surface weld and turns them into a record, on which preview, creation
// and edit all rest. Set-up first makes the sub-builders with their defaults and then, for an
// existing weld, fills them from its record. A commit edits a weld in its own part, or creates one
// in the work part or in a new component; both creations end in the same step, which makes the
// feature, its id and its attributes. Validation answers with a code, whereas the commit raises
// its errors.
OM_REGISTER_BUILDER(KYR::WeldJA::SurfaceWeldBuilder, 12)

namespace KYR::WeldJA {
using B = SurfaceWeldBuilder;
using Record = Weld::SurfaceWeldRecord;
using Weld::SurfaceWeld;

// Answers with a reference and raises on any other kind of feature, so callers need no check of
// their own.
static SurfaceWeld& parms(FEATURE_RECORD& f) {
    auto* weld = parms_of<SurfaceWeld>(&f);
    if (!weld) ERROR_raise(Fault::wrong_parameters, FREC_ask_displayed_name(f) + " is no surface weld");
    return *weld;
}

// One table serves both directions: TakeSettings fills the builder from a record, GiveSettings a
// record from the builder. Projection, direction and looks are left out because they pass through
// sub-builders and are copied by hand.
constexpr auto B::Settings() {
    return std::tuple(std::pair(&B::m_boundary, &Record::boundary), std::pair(&B::m_panel, &Record::panel),
                      std::pair(&B::m_thickness, &Record::thickness), std::pair(&B::m_width, &Record::width),
                      std::pair(&B::m_destination, &Record::destination),
                      std::pair(&B::m_distanceTolerance, &Record::distance_tol));
}
void B::set_up(FEATURE_RECORD* weld) {
    SetDistanceTolerance(scale_of(ask_part()).tol());
    SetBoundary(NewSection());
    m_boundary->SetMultiComponent(true);
    SetPanel(NewCollector(true));
    SetProjectionDirection(Keep(PROJDIR_DATAFactory::Create(ask_part())));
    SetLineColorFontWidth(Keep(Part::LineColorFontWidthBuilderFactory::Create(ask_part())));
    SetThickness(NewExpression("1.0", Unit::length));
    SetWidth(NewExpression("1.0", Unit::length));
    // All sub-builders used by the conversion must exist by now. What the weld has stored replaces
    // the defaults above; a new weld comes as null and keeps them.
    if (weld) ConvertFrecToBuilderData(weld);
    // Comes after the conversion, so that the tag is that of the boundary as it stands then.
    m_projectionDirection->SetSection(m_boundary.tag);
    SetCharacteristics(Keep(CharacteristicsBuilderFactory::Create(
        GetOwningPart(), Weld::AskKind(Weld::Kind::surface).characteristics, weld)));
}
void B::ConvertFrecToBuilderData(FEATURE_RECORD* weld) {
    const Record r = parms(*weld).Read();
    Weld::LoadConnectedParts(parms(*weld).Inputs());
    TakeSettings(Settings(), *this, r);
    m_projectionDirection->SetType(r.projection);
    m_projectionDirection->SetDirection(r.direction);
    // Edit compares with the looks from this same call, so a look that is not touched in the
    // builder counts as unchanged there.
    const Weld::CurveLooks looks = parms(*weld).GetCurveDisplayData();
    m_lineColorFontWidth->SetColor(looks.colour);
    m_lineColorFontWidth->SetFont(ObjectFont(looks.font));
    m_lineColorFontWidth->SetWidth(ObjectWidth(looks.width));
}

int B::validate_nothrow() {
    // Stands first because thickness and width are measured against this tolerance below. The
    // first fault found is the answer, and 0 means none.
    if (const int code = Weld::CheckTolerance(m_distanceTolerance)) return code;
    if (m_boundary->IsEmpty()) return Fault::no_boundary;
    if (m_panel->IsEmpty()) return Fault::no_panel;
    if (m_thickness->ask_value() <= m_distanceTolerance) return Fault::thickness_too_small;
    // Asked of closed loops as well, though only a band is drawn with the width. A width equal to
    // the tolerance is refused.
    if (m_width->ask_value() <= m_distanceTolerance) return Fault::width_too_small;
    return 0;
}

Record B::ToRecord() const {
    Record r(scale_of(ask_part()));
    GiveSettings(Settings(), *this, r);
    r.projection = m_projectionDirection->GetType();
    // The sub-builder may still hold a direction after a change to face normals. The record gets 0
    // then, which the commit takes as nothing to copy.
    r.direction = r.projection == ProjectionType::FaceNormal ? 0 : m_projectionDirection->AskDirection();
    r.looks = {m_lineColorFontWidth->GetColor(), static_cast<int>(m_lineColorFontWidth->GetFont()),
               static_cast<int>(m_lineColorFontWidth->GetWidth())};
    return r;
}

// ---- for dialogs --------------------------------------------------------------------------------------------------

int B::CreateCurves(tag_list& curves) {
    // Emptied before the check, so that a refused preview leaves no tags of an earlier one.
    curves.clear();
    if (const int code = validate_nothrow()) return code;
    return UNDO_protect("preview", [&] {
        curves = Weld::PreviewSurfaceWeld(ToRecord());
        return 0;
    });
}
void B::ProcessDirOnSectionUpdate() {
    // Read once, so that the first case cannot set off the second. With both a direction and a
    // boundary, or with neither, nothing changes.
    const bool has_direction = m_projectionDirection->AskDirection();
    if (has_direction && m_boundary->IsEmpty()) m_projectionDirection->SetType(ProjectionType::Vector);
    if (!has_direction && !m_boundary->IsEmpty()) m_projectionDirection->TakeDirectionFromSection();
}

// ---- the projection -----------------------------------------------------------------------------------------------

void B::ProjectStraight() {
    constexpr int places = 65;
    constexpr double one_way =
        0.2; // of the sum that the normals would have if all were alike: round a bar there is none
    if (m_panel->IsEmpty()) ERROR_raise(Fault::no_panel);
    const auto below = [this](const Point3& p) { return Weld::NearestSeed(m_panel.tag, p).value(); };
    bool lies_on_panel = true;
    Vector3 normals, along; // from the start of the boundary to its end
    double ends = 0;
    for (const SC_loop& loop : m_boundary->AskLoops().all) {
        if (loop.IsPoint()) continue;
        const CurveEvaluator& course = loop.AskCourse();
        // The first point off the panel settles the matter, and the closest places of the later
        // ones are not sought any more.
        for (const Point3& p : course.equal_points(places))
            lies_on_panel = lies_on_panel && distance(below(p).point, p) <= m_distanceTolerance;
        // The variable ends counts the samples, so it is the length that the sum has when all
        // normals agree.
        for (const CurveSample& s : course.sample({})) normals = normals + below(s.point).normal, ++ends;
        along = unit(course.ends().end - course.ends().start);
    }
    // Round a bar 40 normals nearly cancel, which is below 0.2 * 40 = 8, and face normals are
    // taken; over a flat panel the sum is 40. A boundary without any curve ends here, too, since
    // nothing has shown it to be off the panel.
    if (lies_on_panel || length(normals) < one_way * ends)
        return m_projectionDirection->SetType(ProjectionType::FaceNormal);
    m_projectionDirection->SetType(ProjectionType::Vector);
    // The normals point away from the panel, so the sum is reversed to lead from the boundary
    // towards it.
    m_projectionDirection->SetDirection(
        Keep(OM::find(DIRR_create_doubles(ask_part(), {}, -square_to(along, normals))))->ask_tag());
}

// ---- the commit ---------------------------------------------------------------------------------------------------

// A direction of the work part that goes with the weld which takes it.
static tag_t own_direction(const Vector3& v) {
    // Made in the part at work and not in that of the builder: while a new component is being
    // filled, these are two different parts.
    const tag_t direction = DIRR_create_doubles(Weld::PartAtWork(), {}, v);
    ES__geom_set_condemned(direction);
    return direction;
}

int B::commit_feature(FEATURE_RECORD*& weld) {
    WELD_pref_populate_udo_data();
    // A weld that went into a part of its own has copies of the inputs: the builder cannot change it any more.
    if (weld && weld->ask_part() == ask_part())
        Edit(*weld);
    else
        set_frec(weld = m_destination == DestinationTypes::NewComponent ? &CreateInNewComponent() : &Create());
    // Failures leave as raised errors, so each way that gets here has succeeded.
    return 0;
}

FEATURE_RECORD& B::Create() {
    Record r = ToRecord();
    // The weld gets a direction of its own and does not hang on the one that the builder holds.
    if (r.direction) r.direction = own_direction(DIRR_ask_direction(r.direction));
    FEATURE_RECORD& weld = CreateInWorkPart(r);
    MarkWorkPart(container);
    Weld::RefreshDesignFeature(parms(weld).AskDesignObjects(), SurfaceWeld::DesignOf(m_namePrefix),
                               Weld::WhenNone::create);
    return weld;
}

FEATURE_RECORD& B::CreateInNewComponent() {
    Weld::CpdCreation creation(tag_list{m_panel.tag, m_boundary.tag}, Fault::no_subset_for_weld,
                               Weld::CpdCreation::InEveryDesign{});
    // Refused before the new component is entered, so that nothing has to be taken back.
    if (creation.SubsetParts().size() > 1) ERROR_raise(Fault::several_subsets);
    // Lives to the end of the function, so the former context comes back after an error as well.
    const Part::Context::CoreContextStateSaver context;
    const DesignMetaData design = SurfaceWeld::DesignOf(m_namePrefix);
    // Null tells it to make no design feature of its own. The answer decides further down whether
    // one is set up or has yet to be created.
    const tag_t design_feature =
        EnterNewComponent(creation, container, m_namePrefix, Weld::CpdIsEnableStandaloneDfInWeld() ? &design : nullptr);
    // Repeated, since the work part is another now than at the start of the commit.
    WELD_pref_populate_udo_data();

    Record r = ToRecord();
    Weld::Carrying(ask_part()).Values<SurfaceWeld>(r);
    // From here on the record refers to clones. With the builder's own boundary and panel the weld
    // would depend on objects outside its part.
    r.boundary = Weld::CloneSection(m_boundary);
    r.panel = Weld::CloneCollector(m_panel);
    // Local maps points, so it also shifts them. The difference to the mapped origin takes the
    // shift out: if the origin goes to (5, 0, 0) and the tip to (5, 1, 0), the direction is (0, 1,
    // 0).
    if (r.direction)
        r.direction =
            own_direction(creation.Local(Point3{} + DIRR_ask_direction(r.direction)) - creation.Local(Point3{}));

    FEATURE_RECORD* weld = &CreateInWorkPart(r);
    FinishNewComponent(*weld, container);
    Weld::RefreshDesignFeature(parms(*weld).AskDesignObjects(), design,
                               design_feature ? Weld::WhenNone::setUpOccurrence : Weld::WhenNone::create);
    Weld::Update({&weld, 1}); // while its part is the work part
    return *weld;
}

FEATURE_RECORD& B::CreateInWorkPart(Record& r) {
    const tag_t part = Weld::PartAtWork();
    // The number is asked for before the feature exists, so the new weld cannot count itself. Name
    // A12 and number 4 give A12_4.
    const std::string id = Weld::Utils::DecodePartFileName(part) + '_' + std::to_string(Weld::FindNextWeldId(part));
    FEATURE_RECORD* const made = &FREC_create(SurfaceWeld::ThisClass(), r);
    Weld::SetLocked(made->ask_tag(), Title::id, id);
    ModuleRoot::AddWorkingFeatures({&made, 1}, ModuleRoot::Status::newly_created);
    SetFeatureCharacteristics(*made);
    return *made;
}

void B::Edit(FEATURE_RECORD& weld) {
    SurfaceWeld& now = parms(weld);
    // Must be read before FREC_edit, after which the old looks could no longer be told from the
    // new.
    const Weld::CurveLooks before = now.GetCurveDisplayData();
    Record r = ToRecord();
    // Checked before anything is written, so a refused edit leaves the weld as it was.
    if (r.destination != now.Read().destination)
        ERROR_raise(Fault::wrong_argument, "A weld stays in the part in which it was made");
    // A direction that the weld already has is kept. Without the comparison each edit would make
    // another copy of it.
    if (r.direction && r.direction != now.Read().direction)
        r.direction = own_direction(DIRR_ask_direction(r.direction));
    FREC_edit(weld, r);
    for (const tag_t curve : now.GetOutputCurves()) { // what this edit has left alone stays as the user set it
        if (r.looks.colour != before.colour) ES_write_color(curve, r.looks.colour);
        if (r.looks.font != before.font) ES_write_font(curve, r.looks.font);
        if (r.looks.width != before.width) ES_write_width(curve, r.looks.width);
    }
    ModuleRoot::AddWorkingFeatures(std::array{&weld}, ModuleRoot::Status::modified);
    // Applied again after the edit, because the output curves may be others than before.
    SetFeatureCharacteristics(weld);
}

void B::SetFeatureCharacteristics(FEATURE_RECORD& weld) const {
    m_characteristics->ApplyAttributes({weld.ask_tag()});
    m_characteristics->ApplyAttributes(parms(weld).GetOutputCurves());
}
} // namespace KYR::WeldJA
