// A groove builder is set up for a new weld or from an old one; its members as the record of a weld, and back.
#include "weld/kinds/groove/builder.h"
#include "host/feature/earlier.h"
#include "host/feature/measurement.h"
#include "host/om/update.h"
#include "weld/base/commit/steps.h"
#include "weld/base/commit/symbol.h"
#include "weld/base/feature/dependents.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/measured.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/feature.h"
#include "weld/kinds/groove/links.h"

OM_REGISTER_BUILDER(KYR::WeldJA::WeldGrooveBuilder, 74)

namespace KYR::WeldJA {
using B = WeldGrooveBuilder;
using Weld::Formula;

// Tells whether the weld itself cuts the plates. Only then does the wanted preparation reach
// prepare_edges, and only then is it read back from the cutting segment.
static bool is_cut(const GWELD_section_parms_s& s) {
    return s.groove_type == GWELD_edges::not_prepared && !Weld::IsFlared(s.groove_shape);
}
// Six decimals, as std::to_string gives them: 3 mm become 0.118110 in a part in inches.
static std::string in_units_of(tag_t part, double millimetres) {
    return std::to_string(scale_of(part).mm(millimetres));
}
constexpr double proposed_size = 3; // of most values, in millimetres

// Every value gets its proposal first and an old weld is read over that, because FromRecord()
// leaves some untouched, such as a limit without an expression or the skip values of a continuous
// weld.
void B::set_up(FEATURE_RECORD* weld) {
    const GWELD_set_members members = GWELD_get_WeldFsetParms_children(weld);
    if (weld && members.grooves.empty())
        ERROR_raise(Fault::wrong_parameters, FREC_ask_displayed_name(*weld) + " is no groove weld");
    // The builder holds the set, not a single segment. CuttingWeld() asks this record for its
    // segments, so it must be set before the characteristics are made below.
    set_frec(members.set);
    WELD_pref_populate_udo_data();

    m_distanceTolerance = scale_of(ask_part()).tol();
    m_faceSet1 = NewCollector(true);
    m_faceSet2 = NewCollector(true);
    for (auto* edges : {&m_edgeSet1, &m_edgeSet2}) {
        *edges = NewSection();
        (*edges)->SetMultiComponent(true);
    }
    const auto millimetres = [this](double n) { return NewExpression(in_units_of(ask_part(), n), Unit::length); };
    for (auto* size :
         {&m_rootOpening, &m_rootPenetration, &m_contourHeight, &m_penetrationDepth, &m_segmentLength, &m_spacing})
        *size = millimetres(proposed_size);
    m_grooveRadius = millimetres(1);
    m_grooveAngle = NewExpression("45.0", Unit::angle);
    m_secondPenetrationDepth = NewExpression("0", Unit::length);
    m_startDistance = NewOnPathDim("0");
    m_endDistance = NewOnPathDim("0", 0, true);
    m_startAngle = NewExpression("0", Unit::angle);
    m_endAngle = NewExpression("0", Unit::angle);
    // For an old continuous weld the 3 survives the reading, and is what shows when skip welds are
    // switched on.
    m_numberOfWelds = NewExpression(weld ? "3" : "0", Unit::none);
    if (weld) ConvertFrecToBuilderData(members.set);
    m_characteristics = Keep(CharacteristicsBuilderFactory::Create(GetOwningPart(), Weld::Kind::groove, CuttingWeld()));
}
void B::ConvertFrecToBuilderData(FEATURE_RECORD* set) {
    // The last segment stands for the whole weld here, as it does in CuttingWeld().
    FEATURE_RECORD& last = *GWELD_get_WeldFsetParms_children(set).grooves.back();
    FEATURE_RECORD* const cutting = Weld::CuttingSegment(&last);
    Weld::LoadConnectedParts(parms_of<WeldGrooveBCParms>(&last)->Inputs());
    Record r = Weld::ReadGroove(last);
    // The wanted preparation comes from the cutting segment, which need not be the last one.
    if (is_cut(r.section)) r.wanted_preparation = Weld::ReadGroove(*cutting).prepare_edges;
    {
        // The help points are evaluated on the plates as they were before the cut. The block ends
        // this state before the members are filled.
        const BodiesBefore uncut(cutting);
        GWELD_evaluate_help_points(r);
    }
    FromRecord(r);
    m_assignWeldPMI = Weld::Utils::HasPmiSymbol(*set); // else every edit would take the symbol away
    // Must follow FromRecord(), since it reads m_isRootOpening.
    Remember(r);
}
FEATURE_RECORD* B::CuttingWeld() const {
    // None for a new weld, and none when the segment lies in another part than the builder;
    // callers have to expect null.
    const Features welds = GWELD_get_WeldFsetParms_children(get_frec()).grooves;
    return welds.empty() || welds.back()->ask_part() != ask_part() ? nullptr : welds.back();
}
int B::validate_nothrow() {
    // A bad tolerance is reported first; the interpart check runs only when that one passes.
    const int code = Weld::CheckTolerance(m_distanceTolerance);
    return code ? code : Weld::CheckInterpart();
}

// ---- where the plates were picked ---------------------------------------------------------------------------------

void B::SetSeedPoint(int side, const Point3& p) {
    set(side ? m_seedPoint2 : m_seedPoint1, p);
    // Point and parameters exclude each other and the latest call wins: CreateFaceSetData() passes
    // on the point only while this is set.
    m_pickedByPoint[side] = true;
}
void B::SetSeedParameter(int side, int i, double value) {
    // An index out of range makes at() throw, and then the flag below keeps its old state.
    log();
    (side ? m_seedParameter2 : m_seedParameter1).at(i) = value;
    m_pickedByPoint[side] = false;
}
// A face of a solid has an outside of its own, so reversing the normal matters only if some picked
// face belongs to a sheet body. One such face on either side is enough for both.
bool B::FaceNormalsSensitive() const {
    const auto has_sheet = [](const SC_collector& faces) {
        return std::ranges::any_of(faces.AskEntities(), [](const SC_entity& e) {
            return ES_solid_is_a_face(e.entity) && !ES_solid_is_a_solid_body(ES_solid_ask_body(e.entity));
        });
    };
    return has_sheet(*m_faceSet2.get()) || has_sheet(*m_faceSet1.get());
}

// ---- to the record ------------------------------------------------------------------------------------------------

static Formula formula(EXP_expression* e) { return {e, e->ask_rhs(), e->ask_value()}; }
// Only a commit adds and removes segments, so each feature keeps a count that nothing else can change.
static Formula number(double value) { return {nullptr, EXP_format_value(value), value}; }
// Keeps text and value but not the expression, so the segments do not hang on the builder's own.
static Formula copy_of(const EXP_expression* e) { return {nullptr, e->ask_rhs(), e->ask_value()}; } // for each segment

// Without a pick on one of its faces, the middle of the first counts.
GWELD_data_set_s B::CreateFaceSetData(int side) const {
    GWELD_data_set_s s;
    const SC_section& edges = *(side ? m_edgeSet2 : m_edgeSet1).get();
    s.bottom_edges = edges.IsEmpty() ? 0 : edges.ask_tag();
    // With a single face set the second side still hands over its bottom edges, but no faces.
    if (side && m_singleFaceSet) return s;
    s.faces = (side ? m_faceSet2 : m_faceSet1).tag;
    s.seed_face = DIEDES_UTILS_OCC_ask_prototype_of_tag((side ? m_seedFace2 : m_seedFace1).tag);
    s.help_u = GetSeedParameter(side, 0);
    s.help_v = GetSeedParameter(side, 1);
    // Parameters mean nothing without a face. With 0.2 and 0.7 and no seed face, the first face is
    // filled in; with 0.5 and 0.5 it stays empty.
    if (!s.seed_face && std::pair(s.help_u, s.help_v) != std::pair(0.5, 0.5))
        if (const auto faces = (side ? m_faceSet2 : m_faceSet1)->AskEntities(); !faces.empty()) // else they are gone
            s.seed_face = faces.front().entity;
    if (m_pickedByPoint[side]) GWELD_set_help_point(s, side ? m_seedPoint2 : m_seedPoint1);
    s.normal_reversed = (side ? m_directionVector2 : m_directionVector1) && FaceNormalsSensitive();
    return s;
}

// Of prepared edges an opening that somebody gave counts without the switch. Scripts begin with a rounded one in
// inches.
bool B::HasRootOpening() const {
    const double proposed = scale_of(ask_part()).mm(proposed_size);
    // The margin lets a rounded proposal pass as untouched: in inches 3 mm are 0.11811, a script's
    // 0.118 differs by 0.00011, and 0.00024 is allowed. In an existing weld any value counts as
    // given.
    const bool is_as_proposed = !get_frec() && std::abs(m_rootOpening->ask_value() - proposed) < proposed / 500;
    return m_isRootOpening || (m_edgeType == Edge::Prepared && !is_as_proposed);
}

// One table serves both directions, GiveSettings() to the record and TakeSettings() from it, so a
// pair added here is both saved and loaded. The symmetric switch is paired with the absence of a
// second penetration.
constexpr auto B::Settings() {
    using Section = GWELD_section_parms_s;
    return std::tuple(std::pair(&B::m_edgeType, &Section::groove_type),
                      std::pair(&B::m_contourType, &Section::contour_shape),
                      std::pair(&B::m_isRootPenetration, &Section::has_root_penetration),
                      std::pair(&B::m_weldSymmetric, &Section::no_second_penetration),
                      std::pair(&B::m_chamferAngle, &Section::chamfer_angle),
                      std::pair(&B::m_shareOpening, &Section::shares_opening));
}
void B::CreateSectionData(Record& r) const {
    GWELD_section_parms_s& s = r.section;
    GiveSettings(Settings(), *this, s);
    // A plain cast, so the values of Types and GWELD_shape have to agree. The filled-in shapes
    // have no type of their own and replace the result in the next two lines.
    s.groove_shape = GWELD_shape(m_type);
    if (m_useFillin && m_type == Types::FlaredVGroove) s.groove_shape = GWELD_shape::fill_in_flared_v;
    if (m_useFillin && m_type == Types::FlaredBevelGroove) s.groove_shape = GWELD_shape::fill_in_flared_bevel;
    // The wish is kept even where nothing is cut, so it is not lost while the shape is flared or
    // the edges are prepared. is_cut() needs the type and shape set above.
    r.wanted_preparation = GWELD_preparation(m_prepareEdges);
    r.prepare_edges = is_cut(s) ? r.wanted_preparation : GWELD_preparation::none;

    // A square groove needs an opening: where the plates touch it takes this one, even when none is asked for.
    const bool is_square = m_type == Types::SquareButt;
    // A value that is off keeps its expression but is recorded as 0.
    const auto unless_off = [](EXP_expression* e, bool on) { return on ? formula(e) : Formula{e, "0", 0}; };
    s.root_opening = unless_off(m_rootOpening, HasRootOpening() || is_square);
    s.has_root_opening = s.root_opening.value > 1e-10;
    // An opening that followed the gap goes on following as long as nobody changes it. If 2 was
    // remembered and is still 2, the update stays automatic; 2.5 makes it fixed, unless that is
    // within the distance tolerance. A remembered -1 means that it did not follow.
    const bool follows = !m_isRootOpening || (m_followingOpening >= 0 && s.root_opening.value == m_followingOpening);
    r.root_update = follows || std::abs(s.root_opening.value) <= r.distance_tol ? GWELD_root_update::automatic
                                                                                : GWELD_root_update::none;
    s.root_penetration = unless_off(m_rootPenetration, m_isRootPenetration);
    s.second_penetration_depth = unless_off(m_secondPenetrationDepth, !m_weldSymmetric);
    s.contour_height = formula(m_contourHeight);
    s.groove_angle = formula(m_grooveAngle);
    s.groove_radius = formula(m_grooveRadius);
    s.penetration_depth = formula(m_penetrationDepth);
}

void B::CreateSkipWeldData(Record& r) const {
    if (!m_createSkipWelds) return;
    r.skip_method = GWELD_method::skip;
    // Two of the three values define a skip weld, and each method leaves out the one it does not
    // name. NumberLength, for example, clears only is_spacing.
    r.is_number_of_welds = m_method != SkipWeldMethod::SpacingLength;
    r.is_segment_length = m_method != SkipWeldMethod::NumberSpacing;
    r.is_spacing = m_method != SkipWeldMethod::NumberLength;
    // A fraction is cut off: 3.7 welds count as 3.
    if (r.is_number_of_welds) r.number_of_welds = number(std::trunc(m_numberOfWelds->ask_value()));
    if (r.is_segment_length) r.segment_length = copy_of(m_segmentLength);
    if (r.is_spacing) r.spacing = copy_of(m_spacing);
}

B::Record B::CreateApplicationData() const {
    Record r(scale_of(ask_part()));
    r.frec = CuttingWeld();
    if (r.frec) { // with what only the older builder sets
        // This replaces the whole record, so everything taken from the builder has to be written
        // after it. The skip values are reset, because CreateSkipWeldData() leaves them alone when
        // the weld is continuous.
        r = Weld::ReadGroove(*r.frec);
        r.skip_method = GWELD_method::continuous;
        r.is_spacing = r.is_number_of_welds = r.is_segment_length = false;
        r.spacing = r.segment_length = Formula{};
        r.number_of_welds = number(1);
    }
    if (m_distanceTolerance > 1e-10) r.distance_tol = m_distanceTolerance;
    r.number_of_face_sets = m_singleFaceSet ? 1 : 2;
    const tag_t joint = DIEDES_UTILS_OCC_ask_prototype_of_tag(m_joint);
    const bool is_own = joint && PART_ask_part_of_object(joint) == ask_part(); // else the weld gets a copy of it
    r.joint = is_own ? static_cast<int>(OM::ask_number(joint)) : 0;
    // Lives to the end of the method, so the face sets and help points below are worked out on the
    // uncut plates.
    const BodiesBefore uncut(Weld::CuttingSegment(r.frec));
    r.first_set = CreateFaceSetData(0);
    r.second_set = CreateFaceSetData(1);
    GWELD_evaluate_help_points(r);
    r.start_distance = formula(m_startDistance->GetExpression());
    r.end_distance = formula(m_endDistance->GetExpression());
    r.taper_method = GWELD_taper(m_taperMethod);
    r.taper_start = formula(m_startAngle);
    r.taper_end = formula(m_endAngle);
    // Comes after the distance tolerance is set, which it compares with the root opening.
    CreateSectionData(r);
    CreateSkipWeldData(r);
    return r;
}

// A feature has no switches: what is off is 0 there. The segments of a weld cannot share one measurement.
void B::SettleValues() {
    const auto clear = [](EXP_expression* e) {
        // A value that is already 0 is not edited, so an expression that needs no change is left
        // alone.
        if (std::abs(e->ask_value()) <= 1e-10) return;
        EXP_edit_exp(*e, "0");
        // Else the update at the end of the commit builds a new weld again, and looks at all others for it.
        if (e->may_be_deleted({})) UPDATE_unlog_object(e->ask_tag());
    };
    // The same conditions as in CreateSectionData(); if they differed, record and expressions
    // would disagree about what is off.
    if (!HasRootOpening() && m_type != Types::SquareButt) clear(m_rootOpening);
    if (!m_isRootPenetration) clear(m_rootPenetration);
    if (m_weldSymmetric) clear(m_secondPenetrationDepth);
    if (!m_createSkipWelds) return;
    if (m_method == SkipWeldMethod::NumberSpacing) EXP_edit_exp(*m_segmentLength, "3"); // it does not count
    for (EXP_expression* e : {m_rootOpening.get(), m_rootPenetration.get(), m_contourHeight.get(), m_grooveAngle.get(),
                              m_grooveRadius.get(), m_penetrationDepth.get(), m_secondPenetrationDepth.get(),
                              m_startDistance->GetExpression(), m_endDistance->GetExpression(), m_startAngle.get(),
                              m_endAngle.get(), m_segmentLength.get(), m_spacing.get()})
        if (Weld::Utils::IsMeasureExpression(e)) EXP_release_measurement(*e);
}

// ---- from the record ----------------------------------------------------------------------------------------------

// An opening that follows the gap between the plates is none where they touch, whatever was once given.
static bool has_closed(const GWELD_appl_data_s& r) {
    return r.frec && r.root_update == GWELD_root_update::automatic &&
           r.section.groove_type == GWELD_edges::not_prepared &&
           !Attr::HasUserAttribute(r.frec->ask_tag(), "Root Opening");
}

// The inputs stay the weld's own, and its plates stay cut until the commit.
void B::FromRecord(const Record& r) {
    // Reverses CreateFaceSetData() for both sides.
    for (const int side : {0, 1}) {
        const GWELD_data_set_s& s = side ? r.second_set : r.first_set;
        Borrow(side ? m_faceSet2 : m_faceSet1, OM::find_as<SC_collector>(s.faces));
        Borrow(side ? m_edgeSet2 : m_edgeSet1, OM::find_as<SC_section>(s.bottom_edges));
        (side ? m_faceSet2 : m_faceSet1)->SetMultiComponent(true);
        (side ? m_seedFace2 : m_seedFace1) = OM::Ref<OM::Object>::of(s.seed_face);
        (side ? m_seedPoint2 : m_seedPoint1) = s.help_point;
        (side ? m_seedNormal2 : m_seedNormal1) = s.normal;
        (side ? m_seedParameter2 : m_seedParameter1) = {s.help_u, s.help_v};
        (side ? m_directionVector2 : m_directionVector1) = s.normal_reversed;
    }
    m_singleFaceSet = r.number_of_face_sets == 1;
    m_distanceTolerance = r.distance_tol;
    m_joint = r.joint ? OM::of_number(ask_part(), r.joint) : 0;

    const GWELD_section_parms_s& s = r.section;
    TakeSettings(Settings(), *this, s);
    // Splits a filled-in shape into a plain type and the switch, the reverse of what
    // CreateSectionData() does.
    m_useFillin = Weld::IsFilledIn(s.groove_shape);
    m_type = !m_useFillin                       ? Types(s.groove_shape)
             : Weld::IsOneSided(s.groove_shape) ? Types::FlaredBevelGroove
                                                : Types::FlaredVGroove;
    // Taken from the wish, not from prepare_edges, which is none for a weld that does not cut.
    m_prepareEdges = Prepare(r.wanted_preparation);
    m_isRootOpening = s.has_root_opening && !has_closed(r);
    Borrow(m_rootOpening, s.root_opening.exp);
    Borrow(m_rootPenetration, s.root_penetration.exp);
    Borrow(m_contourHeight, s.contour_height.exp);
    Borrow(m_grooveAngle, s.groove_angle.exp);
    Borrow(m_grooveRadius, s.groove_radius.exp);
    Borrow(m_penetrationDepth, s.penetration_depth.exp);
    Borrow(m_secondPenetrationDepth, s.second_penetration_depth.exp);

    for (const auto& [limit, value] :
         {std::pair{&m_startDistance, r.start_distance.exp}, {&m_endDistance, r.end_distance.exp}}) {
        // Without an expression in the record the limit keeps the 0 from set_up().
        if (!value) continue;
        auto* place = OnPathDimBuilderFactory::New(Borrow(value), 0, limit == &m_endDistance);
        set(*limit, OM::Owned<OnPathDimBuilder>(Keep(place)));
    }
    m_taperMethod = Taper(r.taper_method);
    Borrow(m_startAngle, r.taper_start.exp);
    Borrow(m_endAngle, r.taper_end.exp);

    m_createSkipWelds = r.skip_method == GWELD_method::skip;
    if (!m_createSkipWelds) return;
    // Reads the method off the value that is missing. A record with number and length but no
    // spacing ends up at NumberLength.
    m_method = !r.is_segment_length    ? SkipWeldMethod::NumberSpacing
               : !r.is_number_of_welds ? SkipWeldMethod::SpacingLength
                                       : SkipWeldMethod::NumberLength;
    // These were recorded without expressions, so there is nothing to borrow and their texts go
    // into the builder's own. A segment length that does not count keeps its proposal.
    EXP_edit_exp(*m_numberOfWelds, EXP_format_value(r.number_of_welds.value));
    if (r.is_segment_length) EXP_edit_exp(*m_segmentLength, r.segment_length.text);
    EXP_edit_exp(*m_spacing, r.spacing.text);
}

void B::Remember(const Record& r) {
    for (const int side : {0, 1}) {
        const Features links =
            WELDPT_ask_links_of_collector(OM::find_as<SC_collector>((side ? r.second_set : r.first_set).faces));
        set(side ? m_dumbLinkList2 : m_dumbLinkList1, Links(links.begin(), links.end()));
    }
    // 0 stands for a continuous weld.
    m_segmentCount = r.skip_method == GWELD_method::skip ? static_cast<int>(r.number_of_welds.value) : 0;
    const bool follows = m_isRootOpening && r.root_update == GWELD_root_update::automatic;
    // The baseline for the comparison in CreateSectionData(); -1 cannot match there, as a
    // remembered opening has to be at least 0.
    m_followingOpening = follows ? r.section.root_opening.value : -1;
}
} // namespace KYR::WeldJA
