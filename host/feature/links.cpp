// Copies linked geometry, and knows which copy belongs to which source.
#include "host/feature/links.h"
#include "host/feature/build.h"
#include "host/feature/found_again.h"
#include "host/feature/relations.h"
#include "host/geometry/make_curve.h"
#include "host/kernel/modify.h"
#include "host/math/unit.h"
#include "host/om/refs.h"
#include "host/part/occurrence.h"
#include "host/part/part.h"
#include "host/part/stand_in.h"
#include "host/part/xform.h"
#include "host/system/defaults.h"
#include <algorithm>

using namespace KYR;

OM_REGISTER(KYR::LinkedGeometryParms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::EXTRACT_surface_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::EXTRACT_face_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::EXTRBDY_feature_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::PROM_feature_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::EXTRACT_curve_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::EXTRACT_point_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::EXTRACT_datum_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::EXTRACTED_face_parms, 0, KYR::OM::parameters, "host", 1)
OM_REGISTER(KYR::EXTRACTED_curve_parms, 0, KYR::OM::parameters, "host", 1)

// ---- sources ------------------------------------------------------------------------------------------------------

void LinkedGeometryParms::SetSources(std::span<const tag_t> sources, tag_t xform) {
    log();
    // Led from promoted faces to those behind them, the copies keep their labels, and so stay what others have picked.
    for (const auto& old : m_sources) {
        const tag_t base = PROM_FEAT_find_base_of_prom(old.tag);
        if (!base || !std::ranges::count(sources, base, DIEDES_UTILS_OCC_ask_prototype_of_tag)) continue;
        const tag_t maker = BREF_ask_bref_of_eidbody(old.tag)->GetMaker().tag;
        const LinkedGeometryParms& promotion = *parms_of<LinkedGeometryParms>(OM::find_as<FEATURE_RECORD>(maker));
        for (std::size_t i = 0; i < m_faceNumbers.size(); ++i)
            if (const auto n = static_cast<std::size_t>(m_faceNumbers[i]) - 1;
                m_faceFeatures[i] == maker && n < promotion.m_faceNumbers.size()) {
                m_faceFeatures[i] = promotion.m_faceFeatures[n];
                m_faceNumbers[i] = promotion.m_faceNumbers[n];
            }
    }
    m_sources.clear();
    for (const tag_t t : sources)
        m_sources.push_back(OM::Ref<OM::Object>::of(DIEDES_UTILS_OCC_ask_prototype_of_tag(t)));
    set(m_xform, OM::Ref<ENTITY>::of(xform));
    const OM::Object* first = m_sources.empty() ? nullptr : m_sources[0].get();
    const auto* theirs = first ? OM::find_as<PART_part>(first->ask_part()) : nullptr;
    const auto* ours = OM::find_as<PART_part>(ask_part());
    m_sourceFile = theirs && ours && theirs != ours
                       ? theirs->ask_file().lexically_relative(ours->ask_file().parent_path()).string()
                       : "";
}
std::vector<tag_t> LinkedGeometryParms::AskSources() const { return OM::tags_of(m_sources); }
std::vector<tag_t> LinkedGeometryParms::AskResults() const { return OM::tags_of(m_results); }
std::filesystem::path LinkedGeometryParms::AskSourceFile() const {
    const auto* ours = OM::find_as<PART_part>(ask_part());
    return m_sourceFile.empty() || !ours ? std::filesystem::path{}
                                         : (ours->ask_file().parent_path() / m_sourceFile).lexically_normal();
}
bool LinkedGeometryParms::IsBroken() const {
    const auto is_lost = [this](const auto& s) { return XFORM_has_lost_source(m_xform.tag, s.tag); };
    return XFORM_is_broken(m_xform.tag) || std::any_of(m_sources.begin(), m_sources.end(), is_lost);
}
bool LinkedGeometryParms::IsLoaded() const {
    return std::all_of(m_sources.begin(), m_sources.end(), [](const auto& s) { return static_cast<bool>(s); });
}
// A link whose source is gone, or is not loaded, stays as it is.
bool LinkedGeometryParms::Follows(BuildMode mode) const {
    return mode == BuildMode::create || (m_associative && IsLoaded());
}

// ---- copies -------------------------------------------------------------------------------------------------------

// Of bodies, and a sheet for each group of faces that hang together.
static BV_list copies_of(const BV_list& sources) {
    BV_list faces, out;
    for (const BV_ENTITY_t e : sources)
        if (BV_ENTITY_ask_class(e) == BV_CLASS::face)
            faces.push_back(e);
        else if (BV_ENTITY_ask_class(e) == BV_CLASS::body)
            out.push_back(BV_ENTITY_copy(e));
    return faces.empty() ? out : BV_FACE_make_sheet_bodies(faces);
}
// Of a point, datum, curve or edge.
static OM::Object* copy_of(const OM::Object& source, const Matrix4& way, tag_t part) {
    if (const auto* p = dynamic_cast<const POINT*>(&source))
        return OM::find(ES_create_point_in_part(part, Math::apply(way, p->GetPosition())));
    if (const auto* datum = dynamic_cast<const POINT_AND_DIRECTION*>(&source)) {
        auto* copy = static_cast<POINT_AND_DIRECTION*>(OM::create(source.ask_class(), part));
        copy->SetOrigin(Math::apply(way, datum->GetOrigin()));
        copy->SetDirection(unit(Math::apply(way, datum->GetDirection())));
        return copy;
    }
    if (!dynamic_cast<const CURVE*>(&source) && !dynamic_cast<const EREF*>(&source)) return nullptr;
    const BV_ENTITY_t original = pxcutc(source.ask_tag()), place = XFORM_create_kernel_transform(way, part);
    const BV_ENTITY_t copy = BV_GEOM_transform(BV_list{original}, place, true).front();
    OM::Object* curve = OM::find(kfp_bv_edge(copy));
    BV_ENTITY_delete(BV_list{original, place, copy});
    return curve;
}

BodyResult LinkedGeometryParms::CreateBody(FEATURE_RECORD& f, BuildMode mode) {
    if (!Follows(mode)) {
        FREC_set_tool_bodies(f, Build::last_bodies(f));
        return {};
    }
    BV_list sources;
    for (const auto& s : m_sources) {
        const BV_ENTITY_t e = PX_ask_ptag_of_ky_eid(s.tag);
        if (e == BV_ENTITY_null) continue;
        sources.push_back(e);
        if (BREF* host = BREF_ask_bref_of_target(e)) label_faces(*host);
    }
    if (sources.empty()) return {m_results.empty() && m_sources.empty() ? int{Fault::null_object} : 0};
    const BV_list copies = copies_of(sources);
    if (m_xform && !copies.empty()) {
        const BV_ENTITY_t way = XFORM_ask_kernel_transform(m_xform.tag);
        for (const BV_ENTITY_t c : copies) {
            BV_BODY_transform(c, way);
            LINK_set_placement(c, BV_TRANSF_ask(way));
        }
        BV_ENTITY_delete(way);
    }
    for (const BV_ENTITY_t c : copies)
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(c)) LabelCopy(f, face);
    FREC_set_tool_bodies(f, copies);
    return {};
}
int LinkedGeometryParms::NumberOf(const FaceLabel& l) const {
    for (std::size_t i = 0; i < m_faceNumbers.size(); ++i)
        if (m_faceFeatures[i] == l.frec && m_faceNumbers[i] == l.number) return static_cast<int>(i) + 1;
    return 0;
}
void LinkedGeometryParms::LabelCopy(const FEATURE_RECORD& f, BV_ENTITY_t face) {
    const auto source = label_of(face); // came along with the copy
    if (!source) return;
    int number = NumberOf(*source);
    if (!number) {
        log();
        m_faceFeatures.emplace_back(source->frec);
        m_faceNumbers.push_back(source->number);
        number = static_cast<int>(m_faceNumbers.size());
    }
    FREF_set_face_label_of_face(face, {f.ask_tag(), number});
}

int LinkedGeometryParms::ApplyFeature(FEATURE_RECORD&, BuildMode mode) {
    if (!Follows(mode)) return 0;
    const Matrix4 way = XFORM_ask_xform(m_xform.tag);
    for (std::size_t i = 0; i < m_sources.size(); ++i) {
        OM::Object* copy = m_sources[i] ? copy_of(*m_sources[i], way, ask_part()) : nullptr;
        if (!copy) continue;
        if (i < m_results.size() && m_results[i])
            RM_replace_object_data(m_results[i].tag, copy->ask_tag()); // keeps its tag
        else {
            log();
            m_results.resize(std::max(m_results.size(), i + 1));
            m_results[i] = copy;
        }
    }
    return 0;
}
std::string EXTRACT_datum_parms::GetName() {
    const std::vector<tag_t> made = AskResults();
    return !made.empty() && OM::find_as<DATUM_AXIS>(made[0]) ? "LINKED_DATUM_AXIS" : "LINKED_DATUM_PLANE";
}

// ---- from source to copy and back ---------------------------------------------------------------------------------

// The face or edge of one of the bodies whose label stands for that of the piece.
template <class Image> static tag_t find_image(tag_t piece, const std::vector<BREF*>& bodies, const Image& image_of) {
    const auto face = FREF_ask_face_label_of_fref(piece);
    const EdgeLabel label = face ? EdgeLabel{*face, {}} : EREF_ask_edge_label_of_eref(piece);
    const EdgeLabel image = edge_label(image_of(label[0]), image_of(label[1]));
    if (!image[0].number) return 0;
    for (BREF* b : bodies) {
        if (!b || !BV_ENTITY_is(b->ask_body())) continue;
        label_faces(*b); // its part may just have been opened
        for (const BV_ENTITY_t e : face ? BV_BODY_ask_faces(b->ask_body()) : BV_BODY_ask_edges(b->ask_body()))
            if (label_of_piece(e) == image) return pxlook(e);
    }
    return 0;
}

tag_t LinkedGeometryParms::MapToResult(const FEATURE_RECORD& f, tag_t source) const {
    source = DIEDES_UTILS_OCC_ask_prototype_of_tag(source);
    const auto bodies = FREC_ask_brefs(f);
    for (std::size_t i = 0; i < m_sources.size(); ++i)
        if (m_sources[i].tag == source) {
            if (i < m_results.size() && m_results[i]) return m_results[i].tag;
            if (OM::find_as<BREF>(source)) return i < bodies.size() ? bodies[i]->ask_tag() : 0;
        }
    return find_image(source, bodies, [&](const FaceLabel& l) {
        const int number = NumberOf(l);
        return FaceLabel{number ? f.ask_tag() : 0, number};
    });
}
tag_t LinkedGeometryParms::MapToSource(tag_t linked) const {
    linked = DIEDES_UTILS_OCC_ask_prototype_of_tag(linked);
    for (std::size_t i = 0; i < m_results.size(); ++i)
        if (m_results[i].tag == linked) return m_sources[i].tag;
    const FEATURE_RECORD* f = AskFrec();
    const auto bodies = f ? FREC_ask_brefs(*f) : std::vector<BREF*>{};
    for (std::size_t i = 0; i < bodies.size() && i < m_sources.size(); ++i)
        if (bodies[i]->ask_tag() == linked) return m_sources[i].tag;
    std::vector<BREF*> originals;
    for (const auto& s : m_sources) originals.push_back(BREF_ask_bref_of_eidbody(s.tag));
    return find_image(linked, originals, [&](const FaceLabel& l) {
        const auto i = static_cast<std::size_t>(l.number) - 1;
        return i < m_faceNumbers.size() ? FaceLabel{m_faceFeatures[i], m_faceNumbers[i]} : FaceLabel{};
    });
}

static int placement() {
    static const int def = BV_ATTDEF_create({"KYR/PLACEMENT", BV_CLASS::body, BV_FIELD::doubles});
    return def;
}
std::optional<Matrix4> LINK_ask_placement(BV_ENTITY_t body) {
    const std::vector<double> values = BV_ATTRIB_ask_doubles(body, placement());
    Matrix4 m;
    if (values.size() != std::size(m.m)) return {};
    std::copy(values.begin(), values.end(), std::begin(m.m));
    return m;
}
void LINK_set_placement(BV_ENTITY_t body, const Matrix4& m) { BV_ATTRIB_set_doubles(body, placement(), m.m); }

// ---- questions ----------------------------------------------------------------------------------------------------

tag_t VEXIL_ask_link_source(const FEATURE_RECORD& f) {
    const auto* link = parms_of<LinkedGeometryParms>(&f);
    return link && !link->AskSources().empty() ? link->AskSources()[0] : 0;
}
tag_t VEXIL_ask_link_xform(const FEATURE_RECORD& f) {
    const auto* link = parms_of<LinkedGeometryParms>(&f);
    return link && link->GetXform() ? link->GetXform().tag : 0;
}
Link VEXIL_is_link_broken(tag_t t) {
    const auto* f = OM::find_as<FEATURE_RECORD>(t);
    if (!f) return {Fault::not_a_feature, false};
    const auto* link = parms_of<LinkedGeometryParms>(f);
    return {0, link && link->IsBroken()};
}
tag_t VEXIL_map_source_to_link_geom(const FEATURE_RECORD& f, tag_t source) {
    const auto* link = parms_of<LinkedGeometryParms>(&f);
    return link ? link->MapToResult(f, source) : 0;
}
tag_t VEXIL_map_link_geom_to_source(const FEATURE_RECORD& f, tag_t linked) {
    const auto* link = parms_of<LinkedGeometryParms>(&f);
    return link ? link->MapToSource(linked) : 0;
}
bool VEXIL_lacks_file(FEATURE_RECORD& f) {
    const Ground ground = ground_of(inputs_of(f), &f);
    return std::ranges::any_of(ground.ways, XFORM_lacks_file) || std::ranges::any_of(ground.features, [](tag_t t) {
               return XFORM_lacks_file(VEXIL_ask_link_xform(*OM::find_as<FEATURE_RECORD>(t)));
           });
}
bool VEXIL_refers_to_broken_link(tag_t t) {
    const auto features = ground_of({&t, 1}, nullptr).features;
    return std::any_of(features.begin(), features.end(), [](tag_t f) { return VEXIL_is_link_broken(f).broken; });
}

bool PROM_is_prom_frec(const FEATURE_RECORD& f) { return parms_of<PROM_feature_parms>(&f); }
bool PROM_is_object_a_promotion(tag_t t) {
    const auto* f = FREC_ask_root_frec_of_body(BREF_ask_bref_of_eidbody(t));
    return f && PROM_is_prom_frec(*f);
}
tag_t PROM_FEAT_find_base_of_prom(tag_t t) {
    if (!PROM_is_object_a_promotion(t)) return 0;
    return VEXIL_map_link_geom_to_source(*FREC_ask_root_frec_of_body(BREF_ask_bref_of_eidbody(t)), t);
}
bool PROM_allow_promotions() { return PMAN_ask_logical("Assemblies_AllowPromotions"); }

tag_t PROM_ask_src_occ_part_of_object(tag_t promoted) {
    if (!PROM_is_object_a_promotion(promoted)) return 0;
    const auto& maker = *FREC_ask_root_frec_of_body(BREF_ask_bref_of_eidbody(promoted));
    return XFORM_assy_context_ask_part_occ(VEXIL_ask_link_xform(maker), 0);
}

// The promotion may lie in any assembly above the component.
static bool is_promoted(const PartOccurrence& component, tag_t body) {
    for (const auto* f : OM::referencing<FEATURE_RECORD>(body)) {
        if (!PROM_is_prom_frec(*f) || f->IsSuppressed()) continue;
        for (const PartOccurrence* above = component.ask_parent(); above; above = above->ask_parent())
            if (above->ask_part() == f->ask_part() &&
                XFORM_assy_context_ask_part_occ(VEXIL_ask_link_xform(*f), above->ask_tag()) == component.ask_tag())
                return true;
    }
    return false;
}
[[maybe_unused]] static const bool s_known = (OCC_stand_in_test = is_promoted, true);
