// The plate and its weld.
#include "toy.h"
#include "host/feature/bref.h"
#include "host/kernel/measure.h"
#include "host/om/update.h"
#include "host/part/body.h"

// Builds the bodies of a plate and of the weld on it, and runs the builder that makes the weld.
// Both parms classes compute in metres, so the weld first converts its inputs from part units. A
// new builder starts with empty inputs and hands them to fresh parms on commit. When it edits, it
// works on the feature's own objects, so the commit has nothing to create.
OM_REGISTER(test::PlateParms, 0, KYR::OM::parameters, "test", 1)
OM_REGISTER(test::SeamParms, 0, KYR::OM::parameters, "test", 1)
OM_REGISTER(test::SeamBuilder, 0, KYR::OM::builder, "test", 1)

namespace test {
constexpr Vector3 x{1, 0, 0}, z{0, 0, 1};

BodyResult PlateParms::CreateBody(FEATURE_RECORD& f, BuildMode) {
    const BV_ENTITY_t body = BV_BODY_create_solid_block({}, z, x, m_length, m_width, 0.01);
    int number = 0;
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(body)) FREF_set_face_label_of_face(face, {f.ask_tag(), ++number});
    // A block has six faces, labelled 1 to 6, so the next label becomes at least 7; one that is
    // already higher stays, and no label is given twice.
    if (f.AskNextLabel() <= number) f.SetNextLabel(number + 1);
    BV_list tools;
    if (m_drilled) tools.push_back(BV_BODY_create_solid_cyl({0.06, 0, -0.01}, z, x, 0.01, 0.03));
    if (m_slotted) tools.push_back(BV_BODY_create_solid_block({0.01, 0, 0.005}, z, x, 0.02, 1, 0.01));
    if (!tools.empty()) BV_BODY_boolean_2(body, tools, {.function = BV_subtract});
    // The turn comes after the cuts and maps x, y to -x, -y, so a hole drilled at x 0.06 ends up
    // at -0.06.
    if (m_turned) BV_BODY_transform(body, BV_TRANSF_create({{-1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}}));
    return {0, body};
}

BodyResult SeamParms::CreateBody(FEATURE_RECORD& f, BuildMode) {
    if (m_faces->AskEntities().empty()) return {no_face};
    const double to_metres = PART_ask_bv_scale_factors(f.ask_part()).to_kernel;
    double length = 0;
    for (const SC_loop& l : m_edges->AskLoops().all) length += l.AskCourse().length() * to_metres;
    const double leg = m_leg->ask_value() * to_metres;
    // Edges of 0.6 m in all and a leg of 0.005 m give 0.6 · 0.005 · 0.0025 = 7.5e-6 m³, which is
    // 7500 mm³.
    return {0, BV_BODY_create_solid_block({0, 0, 1}, z, x, length, leg, leg / 2)};
}

void SeamBuilder::InitCreate(CM_part* part, FEATURE_RECORD* f) {
    init_object(part, f);
    if (f) return ConvertFrecToBuilderData(f);
    SetFaces(NewCollector());
    SetEdges(NewSection());
    SetLeg(NewExpression(0, Unit::length));
}
void SeamBuilder::ConvertFrecToBuilderData(FEATURE_RECORD* f) {
    const auto* p = parms_of<SeamParms>(f);
    SetFaces(p->GetFaces().get());
    SetEdges(p->GetEdges().get());
    SetLeg(p->GetLeg().get());
    m_faces->SetNotify(ask_tag());
}
void SeamBuilder::Notify(OM::TaggedObject* changed) {
    if (changed != m_faces) return;
    const auto faces = m_faces->AskKyEids();
    SetSeedFace(OM::Ref<OM::Object>::of(faces.empty() ? 0 : faces[0]));
}
int SeamBuilder::commit_feature(FEATURE_RECORD*& f) {
    if (f) return 0; // the feature's own inputs were edited
    auto* p = OM::create<SeamParms>(ask_part());
    p->SetFaces(m_faces.get());
    p->SetEdges(m_edges.get());
    p->SetLeg(m_leg.get());
    const FrecResult r = DIEENG_CreateFrecWithParmsForWelds(*p);
    f = r.frec;
    // Stored before the return, so that the code of a failed creation can be read from the builder
    // too.
    SetPathCode(r.code);
    if (r.code) return r.code;
    UPDATE_log_object_to_delete(OM_ask_object_tag(m_faces)); // the feature has them now, so they stay
    UPDATE_log_object_to_delete(OM_ask_object_tag(m_edges));
    if (m_contour == Contour::None) return 0;
    SetPathCode(7);
    return failed;
}

tag_t Plate::at(const Point3& p) const {
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*plate));
    // Faces are tried before edges, and the first centre within 1e-6 m, a thousandth of a
    // millimetre, wins.
    for (const BV_list& pieces : {BV_BODY_ask_faces(body), BV_BODY_ask_edges(body)})
        for (const BV_ENTITY_t e : pieces)
            if (distance(BV_TOPOL_eval_mass_props(e).centre, p) < 1e-6) return pxlook(e);
    return 0;
}
double volume(const FEATURE_RECORD* f) {
    return BV_TOPOL_eval_mass_props(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*f))).amount * 1e9;
}
} // namespace test
