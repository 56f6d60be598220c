// The fillet builder's members as the record of a weld, and back.
#include "host/annotation/preferences.h"
#include "host/part/body.h"
#include "weld/kinds/fillet/builder_plates.h"
#include <algorithm>

using KYR::Weld::Formula;

namespace KYR::WeldJA {
using B = FilletBuilder;
// Pointers to members, so one table serves any builder, and ToRecord, FromRecord and
// AreFaceNormalsFree run the same loop for both plates. The first row has to pair the first
// plate's members with face_set1 and the second row the other's with face_set2. Both rows have the
// same types, so a pointer put in the wrong row would still compile.
const B::Plate B::plates[2] = {{&B::m_faceSet1, &B::m_edgeSet1, &B::m_firstLeg, &B::m_directionVector1, &B::m_seedFace1,
                                &B::m_seedPoint1, &B::m_seedParameter1, &FILLWELD_appl_data_s::face_set1},
                               {&B::m_faceSet2, &B::m_edgeSet2, &B::m_secondLeg, &B::m_directionVector2,
                                &B::m_seedFace2, &B::m_seedPoint2, &B::m_seedParameter2,
                                &FILLWELD_appl_data_s::face_set2}};

// Without an expression the result is an empty Formula; otherwise it keeps the expression itself
// beside its text and value, so that FromRecord can borrow it again.
static Formula formula(EXP_expression* e) { return e ? Formula{e, e->ask_rhs(), e->ask_value()} : Formula{}; }
// How many welds there are follows from these, so each feature keeps a number that nothing else can change.
static Formula number(const EXP_expression* e) { return {nullptr, EXP_format_value(e->ask_value()), e->ask_value()}; }

// An edited weld keeps the one that it was made with.
FILLWELD_standard B::Standard() const {
    if (get_frec()) return m_weldStandard;
    return FILLWELD_standard(ANN_WELD_standard_of_name(ANN_WELD_ask_standard(ask_part())));
}
// A tolerance of 1e-10 or less, zero included, counts as not given and gives way to the one that
// belongs to the part's scale.
double B::UsableTolerance() const { return m_distTolerance > 1e-10 ? m_distTolerance : scale_of(ask_part()).tol(); }
// A plate without a seed face has body 0 and does not count. One plate on a body that is not solid
// is enough to make the answer true for both.
bool B::AreFaceNormalsFree() const {
    return std::ranges::any_of(plates, [this](const Plate& p) {
        const tag_t face = (this->*p.seed_face).tag, body = face ? ES_solid_ask_body(face) : 0;
        return body && !ES_solid_is_a_solid_body(body);
    });
}

// One list for both directions: ToRecord gives these pairs to GiveSettings and FromRecord to
// TakeSettings, so a plain setting added here is both written and read. The return type is
// deduced, so the definition has to stand before its users.
constexpr auto B::Settings() {
    using Record = FILLWELD_appl_data_s;
    return std::tuple(
        std::pair(&B::m_startVector, &Record::start_vector_flag),
        std::pair(&B::m_toggleCreateSkipWelds, &Record::skip_weld),
        std::pair(&B::m_extensionMethod, &Record::extension_method), std::pair(&B::m_fieldWeld, &Record::field_weld),
        std::pair(&B::m_constructionMethod, &Record::construction_method),
        std::pair(&B::m_associative, &Record::associative), std::pair(&B::m_addCosmeticEnd, &Record::add_cosmetic_end),
        std::pair(&B::m_faceFillGapDistance, &Record::face_fill_gap),
        std::pair(&B::m_distTolerance, &Record::distance_tol), std::pair(&B::m_fillFaceHoles, &Record::fill_face_holes),
        std::pair(&B::m_onlyWhereOpen, &Record::only_where_open));
}
FILLWELD_appl_data_s B::ToRecord() const {
    FILLWELD_appl_data_s r(scale_of(ask_part()));
    // Comes first, because later lines build on it: skip_weld decides whether the segment values
    // are written, and distance_tol is replaced by UsableTolerance.
    GiveSettings(Settings(), *this, r);
    r.weld_standard = Standard();
    const bool free_normals = AreFaceNormalsFree();
    for (const Plate& p : plates) {
        FILLWELD_face_set_s& s = r.*p.record;
        s.collector = (this->*p.faces).tag;
        s.section = (this->*p.edges).tag;
        s.seed_face = (this->*p.seed_face).tag;
        s.seed_point = this->*p.seed_point;
        s.seed_parameters = this->*p.seed_parameter;
        s.leg = formula(this->*p.leg);
        // The member may be set and the record still say false: the flag counts only when one of
        // the plates lies on a body that is not solid.
        s.direction_flag = free_normals && this->*p.direction;
    }
    const bool two_legs = Weld::HasTwoLegs(r.weld_standard);
    // The whole formula is copied, expression included, so both legs then share one expression.
    // With a single leg of 5 and a second leg of 8 left in the builder, the record says 5 for
    // both. FromRecord parts them again.
    if (!two_legs || m_throatThickToggle) r.face_set2.leg = r.face_set1.leg;
    r.throat_toggle = m_throatThickToggle && !two_legs;
    r.contour_type = Weld::Contour(m_contourType);
    r.contour = formula(m_contourHeight);

    r.start = formula(m_startDist->GetExpression());
    r.end = formula(m_endDist->GetExpression());
    r.start_path_ref = m_startDist->AskPoint();
    r.end_path_ref = m_endDist->AskPoint();
    // Which way round has a meaning on a periodic path only; elsewhere the member is ignored.
    r.direct_toggle = m_periodicFlag && m_directToggle;

    if (r.skip_weld) {
        // The method names the two values that are given, and each line tests for the one method
        // that leaves its value out. NumberSpacing thus sets number_given and spacing_given but
        // not length_given, and the length is not written.
        r.number_given = m_enumMethod != EnumSkipWeldMethod::SpacingLength;
        r.length_given = m_enumMethod != EnumSkipWeldMethod::NumberSpacing;
        r.spacing_given = m_enumMethod != EnumSkipWeldMethod::NumberLength;
        if (r.number_given) r.number = number(m_numberOfWelds);
        if (r.length_given) r.length = number(m_segmentLength);
        if (r.spacing_given) r.spacing = number(m_spacing);
    }

    // Goes in as a bare number without its expression, which is why FromRecord edits the builder's
    // own expression instead of borrowing one.
    r.extension = number(m_extensionDistance);
    r.fillet_type = m_filletType;
    r.distance_tol = UsableTolerance();
    r.edited = get_frec();
    return r;
}

// What the weld does not say keeps its default. The inputs stay the weld's own.
void B::FromRecord(const FILLWELD_appl_data_s& r) {
    TakeSettings(Settings(), *this, r);
    for (const Plate& p : plates) {
        const FILLWELD_face_set_s& s = r.*p.record;
        // Both members have to hold an object once these two calls are done, since SetNotify is
        // called on them without a test.
        Borrow(this->*p.faces, OM::find_as<SC_collector>(s.collector));
        Borrow(this->*p.edges, OM::find_as<SC_section>(s.section));
        (this->*p.faces)->SetNotify(ask_tag());
        (this->*p.edges)->SetNotify(ask_tag());
        Borrow(this->*p.leg, s.leg.exp);
        this->*p.direction = s.direction_flag;
        this->*p.seed_face = OM::Ref<OM::Object>::of(s.seed_face);
        this->*p.seed_point = s.seed_point;
        this->*p.seed_parameter = s.seed_parameters;
    }
    // A weld of one size has one expression; who edits the second leg must not change the first.
    if (m_secondLeg.tag == m_firstLeg.tag) SetSecondLeg(NewExpression(m_firstLeg->ask_rhs(), Unit::length));
    m_throatThickToggle = r.throat_toggle;
    // A value for which there is no contour name leaves the builder's own choice as it was; the
    // fillet type below is treated alike.
    if (WeldFillet_contour_str(r.contour_type)) m_contourType = EnumContour(r.contour_type);
    Borrow(m_contourHeight, r.contour.exp);

    for (const auto& [member, f, point, from_end] : {std::tuple{&B::m_startDist, &r.start, r.start_path_ref, false},
                                                     {&B::m_endDist, &r.end, r.end_path_ref, true}}) {
        // A limit without an expression leaves the dimension builder that is there. The
        // replacement has to come before SetPoint, or the point would go to the builder that is
        // being replaced.
        if (f->exp)
            set(this->*member,
                OM::Owned<OnPathDimBuilder>(Keep(OnPathDimBuilderFactory::New(Borrow(f->exp), 0, from_end))));
        if (point) (this->*member)->SetPoint(point);
    }
    m_directToggle = r.direct_toggle;

    if (r.skip_weld) {
        // The reverse of the three flags in ToRecord, asking for the missing value: no length
        // means NumberSpacing, no spacing means NumberLength, and with both given it is
        // SpacingLength.
        m_enumMethod = !r.length_given    ? EnumSkipWeldMethod::NumberSpacing
                       : !r.spacing_given ? EnumSkipWeldMethod::NumberLength
                                          : EnumSkipWeldMethod::SpacingLength;
        // Segments are counted in whole numbers, and trunc cuts towards zero: 3.9 becomes 3, not
        // 4. Length and spacing keep their text as it is.
        if (r.number_given) EXP_edit_exp(*m_numberOfWelds, EXP_format_value(std::trunc(r.number.value)));
        if (r.length_given) EXP_edit_exp(*m_segmentLength, r.length.text);
        if (r.spacing_given) EXP_edit_exp(*m_spacing, r.spacing.text);
    }

    EXP_edit_exp(*m_extensionDistance, r.extension.text);
    if (WeldFillet_type_str(r.fillet_type)) m_filletType = r.fillet_type;
    // Has to follow the loop over the plates, which puts the weld's collectors in place. One plate
    // with a broken link is enough.
    m_allowBroken = Faces(0).RefersToBrokenLink() || Faces(1).RefersToBrokenLink();
}
} // namespace KYR::WeldJA
