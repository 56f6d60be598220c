// What the dialog of a groove builder asks while the user picks and types: the path, the outline, the links.
#include "host/geometry/make_curve.h"
#include "host/ui/ahead.h"
#include "weld/base/feature/contents.h"
#include "weld/kinds/groove/builder.h"
#include "weld/kinds/groove/commit.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/feature.h"
#include "weld/kinds/groove/terms.h"
#include "weld/kinds/joint/joint.h"

namespace KYR::WeldJA {
using B = WeldGrooveBuilder;

// Uses up its pieces: they are destroyed whether or not a curve came of them, so a caller must not
// touch them afterwards. No pieces give 0.
static tag_t one_curve(const tag_list& pieces, JoinKind kind, double tol) {
    const tag_t curve = pieces.empty() ? 0 : GEN_BVTPAD_combine_curves(pieces, kind, tol).curve;
    for (const tag_t t : pieces) OM::destroy(OM::find(t));
    return curve;
}

// Answers 0 or a fault code. The early returns come before the first member is changed, so a
// failing code leaves the results of the last preview in place.
int B::ManagePath() {
    if (m_faceSet1->IsEmpty() || (!m_singleFaceSet && m_faceSet2->IsEmpty())) return Fault::plate_without_faces;
    // A collector can have rules and still yield no faces. This gets another code than an empty
    // one, and FinalOrder then raises it without a further check.
    if (GetFaceSet1Faces().empty() || (!m_singleFaceSet && GetFaceSet2Faces().empty())) return Fault::no_groove_preview;
    Record record = CreateApplicationData();
    GWELD_preview_data_s preview;
    if (const int code = GWELD_ask_preview_info(record, preview)) return code;

    set(m_intersectionLength, preview.path_length);
    m_periodicFlag = preview.closed;
    // The preview call writes the measured gap into the record, not into its own result.
    // CreateSectionShape needs it later, when it has a fresh record.
    m_measuredRootOpening = record.section.measured_root_opening;
    m_planeVector = preview.plane_vector;
    m_l1RefPoint = preview.point[0];
    m_l2RefPoint = preview.point[1];
    m_normalVector = preview.normal[0];
    m_refTanVector = preview.tangent[0];

    const tag_t path = one_curve(preview.curves, join_any, record.distance_tol);
    // Both limits move to the new path before the loop below destroys the old one, which they may
    // still hang on.
    for (OnPathDimBuilder* limit : {m_startDistance.get(), m_endDistance.get()}) {
        limit->SetPath(path);
        limit->Update();
    }
    for (const auto& [member, curve] : {std::pair{&m_path, path},
                                        {&m_l1PreviewCurve, preview.flank_curves[0]},
                                        {&m_l2PreviewCurve, preview.flank_curves[1]}}) {
        // The old curve is held until the member owns the new one, and destroyed last. A flank
        // that the preview did not give is 0 and leaves its member empty.
        OM::Object* const before = *member;
        if (curve) RM_set_sleep_state(curve, true);
        set(*member, OM::Owned<OM::Object>::of(curve));
        OM::destroy(before);
    }
    return 0;
}

// Whatever is thrown in here is acknowledged and becomes no_groove_preview, so a dialog gets a
// code and no exception.
B::Outline B::CreateSectionShape() try {
    // A missing path, or a flared shape with neither flank curve, brings a new preview. Its code
    // is not looked at; the test of the path on the next line decides.
    if (!m_path || (IsFlaredShape() && !m_l1PreviewCurve && !m_l2PreviewCurve)) ManagePath();
    if (!m_path) return {Fault::no_groove_preview};
    Record record = CreateApplicationData();
    GWELD_section_parms_s& s = record.section;
    tag_list pieces;
    if (!IsFlaredShape()) {
        Weld::Groove::TakeGap(record, m_measuredRootOpening);
        pieces = GWELD_create_closed_section_shape(m_l1RefPoint, m_l2RefPoint, m_refTanVector, m_normalVector, s,
                                                   record.scale);
        // This question also changes the builder: for prepared edges, the opening that the record
        // has after TakeGap goes back into the expression.
        if (m_edgeType == Edge::Prepared) EXP_edit_exp(*m_rootOpening, EXP_format_value(s.root_opening.value));
    } else if (m_l1PreviewCurve && m_l2PreviewCurve)
        pieces = GWELD_create_closed_flared_section_shape(m_l1PreviewCurve.tag, m_l2PreviewCurve.tag, m_planeVector,
                                                          m_normalVector, s, record.scale);
    const tag_t outline = one_curve(pieces, join_closed, record.distance_tol);
    return {outline ? 0 : int{Fault::no_groove_preview}, outline};
} catch (...) {
    ERROR_acknowledge();
    return {Fault::no_groove_preview};
}

// The record is filled with section data alone, so this can be asked before a plate is picked.
bool B::AreFacesPerpendicular(double angle) const {
    Record r;
    CreateSectionData(r);
    return GWELD_are_faces_perpendicular(r, angle);
}
bool B::AskEdgesPrepared() const { return GWELD_are_edges_bevelled(CreateApplicationData()); }
// Builds the text under which an answer is filed: what is asked, the scale and the rows of the
// record. An input that changes the answer has to be in it. When Ahead is off the text is empty.
static std::string question_of(std::string_view what, GWELD_appl_data_s& record) {
    if (!Ahead::IsOn()) return {};
    Weld::Contents question;
    question.Add(std::string(what)), question.Add(record.scale.to_kernel);
    WeldGrooveBCParms::Rows(question, record);
    return question.Text();
}
double B::AskDeepest() const try {
    Record record = CreateApplicationData();
    // A picked side is not told by the record's rows alone, so it gets a question of its own;
    // otherwise one answer could be given for both cases.
    return Ahead::Answer(question_of(IsSidePicked() ? "deepest there" : "deepest", record), [&] {
        const auto known = PickOpenSide(record);
        return known ? *known : GWELD_ask_deepest(record);
    });
} catch (const Error::Exception& e) {
    // A flare that is filled already is an answer here, not a failure: it gives depth 0. Other
    // errors go on to the caller.
    if (e.askCode() != Fault::flare_filled) throw;
    ERROR_acknowledge();
    return 0;
}
B::ModelledBevels B::GetModelledBevels() const {
    Record record = CreateApplicationData();
    using Weld::Joints::Guarded;
    const auto bevels =
        Ahead::Answer(question_of("bevels", record), [&] { return Guarded([&] { return GWELD_ask_bevels(record); }); });
    const auto behind = Ahead::Answer(question_of("backs", record), [&] {
        const auto backs = Guarded([&] { return GWELD_ask_backs(record); });
        return std::vector(backs.begin(), backs.end());
    });
    // The shape is cast by number, as in IsFlaredShape, so Types must keep the order of
    // GWELD_shape; a new type in the middle would shift the ones after it.
    return {Types(bevels.shape), bevels.angle, bevels.on_first, behind[0], behind[1]};
}
bool B::IsFlaredShape() const { return Weld::IsFlared(GWELD_shape(m_type)); }
// The seed may be the face itself or its image in the assembly, so both are compared. It gives the
// face as the collector holds it, or 0 when the seed is in neither form.
tag_t B::FaceRefOfSeedFace(bool first_set) const {
    const tag_t seed = (first_set ? m_seedFace1 : m_seedFace2).tag;
    for (const auto& [face, xform] : (first_set ? m_faceSet1 : m_faceSet2)->AskEntities())
        if (seed == face || seed == Weld::ShownThrough(xform, face)) return face;
    return 0;
}

// ---- links --------------------------------------------------------------------------------------------------------

tag_t B::CreateLinkedFaces(int side) {
    if (get_frec()) return 0;
    Record record = CreateApplicationData();
    GWELD_data_set_s& plate = side ? record.second_set : record.first_set;
    const tag_t picked = plate.faces;
    if (!picked || OM::find_as<SC_collector>(picked)->IsEmpty()) return 0;
    Weld::Groove::BringIntoWorkPart(plate, Weld::Groove::LinkMethodFor(record));
    // An unchanged collector means that nothing had to be linked, so there is nothing to keep and
    // no copy to name.
    if (plate.faces == picked) return 0;
    for (const tag_t made : {plate.faces, plate.bottom_edges}) Keep(OM::find(made));
    return plate.seed_face;
}

static tag_list faces_of(const GWELD_data_set_s& set) {
    const auto* collector = OM::find_as<SC_collector>(set.faces);
    return collector ? collector->AskKyEids() : tag_list{};
}

// Faces without a source drop out once one has a source: of three faces with one linked, the
// collector ends up with that one source. It changes the collector that the record points to, so
// others who use it see the change.
bool B::ConvertExtractFace(int side, Record& r) {
    GWELD_data_set_s& set = side ? r.second_set : r.first_set;
    tag_list sources;
    for (const tag_t face : faces_of(set))
        if (const tag_t source = Weld::Groove::SourceOf<EXTRACT_face_parms>(face)) sources.push_back(source);
    if (sources.empty()) return false;
    OM::find_as<SC_collector>(set.faces)->PickEach(sources);
    set.seed_face = DIEDES_UTILS_OCC_ask_prototype_of_tag(sources[0]);
    return true;
}
void B::ReplaceCollectorRules(int side, Record& r) {
    GWELD_data_set_s& set = side ? r.second_set : r.first_set;
    const tag_list faces = faces_of(set);
    if (faces.empty()) return;
    // A seed that is set already stays; the first face stands in only when there is none.
    if (!set.seed_face) set.seed_face = DIEDES_UTILS_OCC_ask_prototype_of_tag(faces[0]);
    OM::find_as<SC_collector>(set.faces)->PickEach(faces);
}
// Looks at the first seed of the first rule of each plate and at no others. A plate without a
// collector, rules or seeds passes, as the unused second one of a single bent plate may.
bool B::AliveFaces(const Record& r) {
    return std::ranges::all_of(std::array{r.first_set.faces, r.second_set.faces}, [](tag_t t) {
        const auto* collector = OM::find_as<SC_collector>(t);
        const std::vector<SC_rule> rules = collector ? collector->AskRules() : std::vector<SC_rule>{};
        return rules.empty() || rules[0].seeds.empty() || PX_ask_ptag_of_ky_eid(rules[0].seeds[0]) != BV_ENTITY_null;
    });
}
} // namespace KYR::WeldJA
