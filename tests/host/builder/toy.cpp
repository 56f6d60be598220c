// How the weld is made.
#include "toy.h"
#include "host/part/body.h"
#include "host/system/cause.h"

// Turns the faces, edges and leg of a weld into a feature with a solid block as its body. A new
// builder makes its own empty inputs, while an editing one borrows those of the feature.
// Committing a new weld hands the inputs to a SeamParms object and creates the feature from it,
// and CreateBody later reads them from there.
OM_REGISTER(test::SeamParms, 0, KYR::OM::parameters, "test", 1)
OM_REGISTER(test::SeamBuilder, 0, KYR::OM::builder, "test", 1)

namespace test {
// The faces only have to be there; the block's size comes from the edges and the leg. For 600 mm
// of edges and a leg of 5 mm it is 0.6 · 0.005 · 0.0025 = 7.5e-6 cubic metres.
BodyResult SeamParms::CreateBody(FEATURE_RECORD& f, BuildMode) {
    if (m_faces->AskEntities().empty()) return {no_face};
    const double to_metres = PART_ask_bv_scale_factors(f.ask_part()).to_kernel;
    double length = 0;
    for (const SC_loop& l : m_edges->AskLoops().all) length += l.AskCourse().length() * to_metres;
    const double leg = m_leg->ask_value() * to_metres;
    return {0, BV_BODY_create_solid_block({0, 0, 1}, toy::up, toy::far, length, leg, leg / 2)};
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
    SetFaces(Borrow(p->GetFaces().get()));
    SetEdges(Borrow(p->GetEdges().get()));
    SetLeg(Borrow(p->GetLeg().get()));
    // Has to follow SetFaces, because it is the collector now held in m_faces that reports its
    // changes to Notify.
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
    // An error thrown on creation becomes a code, and f then stays null because the assignment is
    // not reached.
    const int code = ERROR_as_code([&] { f = &FREC_create(*p); });
    SetPathCode(code);
    if (code) return code;
    UPDATE_log_object_to_delete(OM_ask_object_tag(m_faces)); // the feature has them now, so they stay
    UPDATE_log_object_to_delete(OM_ask_object_tag(m_edges));
    if (m_contour == Contour::None) return 0;
    // By now f already points to the new feature, so the caller gets a failure together with a
    // feature.
    SetPathCode(7);
    return failed;
}

// Takes the first edge of the plate's present body whose middle is within 1e-6 m of p, and gives 0
// if there is none.
tag_t Plate::edge_at(const Point3& p) const {
    for (const BV_ENTITY_t e : BV_BODY_ask_edges(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(*plate))))
        if (distance(BVP_EDGE_get_mid_point(e), p) < 1e-6) return pxlook(e);
    return 0;
}
SeamBuilder* Plate::filled_builder() const {
    SeamBuilder* b = builder();
    b->GetFaces()->AddRule(SC_face_rule({&top, 1}));
    b->GetEdges()->AddRule(SC_edge_rule(border));
    EXP_edit_exp(*b->GetLeg(), "5");
    return b;
}
} // namespace test
