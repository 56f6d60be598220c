// Linked copies of faces, curves and points in the work part, and collectors and sections over them.
#include "host/pdm/cpd_utils.h"
#include "host/feature/links.h"
#include "host/feature/smart.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "host/part/entity_type.h"
#include "host/part/unit.h"
#include "host/part/xform.h"
#include "host/pdm/design_context.h"
#include "host/system/library.h"
#include <algorithm>

using namespace KYR;

namespace {
// Brings geometry from other components into the work part. Each object is split into its
// prototype and the component that shows it; then it is used as it is, matched to the copy of an
// earlier link, copied in place, or linked anew. Collectors and sections are rebuilt as rules over
// the results. A new link marks work as pending until DoPendingWork runs the update or the
// outermost End drops the mark. Commands reach all this through the one Utils object registered at
// the end.
struct Source {
    tag_t object;     // the prototype
    tag_t occurrence; // the component that shows it; 0: it lies in the work part
};
Source source_of(tag_t t) {
    const auto outside = IP_is_object_not_in_work_context(t);
    return {DIEDES_UTILS_OCC_ask_prototype_of_tag(t), outside.value_or(0)};
}

enum class Kind { face, curve, point, body, placed, other };
Kind kind_of(tag_t t) {
    const ES_type type = RM_ask_entity_type_and_subtype(t);
    if (type == EntityType::body) return Kind::body;
    if (type == EntityType::face) return Kind::face;
    if (type == EntityType::edge || es0017(t) == 1) return Kind::curve;
    if (type.type == EntityType::point.type) return Kind::point;
    return OM::find_as<POINT_AND_DIRECTION>(t) || OM::find_as<CSYS>(t) ? Kind::placed : Kind::other;
}
// The last case stands for bodies: copies() deals with placed and other objects before it asks for
// a link class.
const OM::Class& link_class(Kind k) {
    return k == Kind::face    ? EXTRACT_face_parms::ThisClass()
           : k == Kind::curve ? EXTRACT_curve_parms::ThisClass()
           : k == Kind::point ? EXTRACT_point_parms::ThisClass()
                              : EXTRBDY_feature_parms::ThisClass();
}

// The copy that a link in the part already has of the object; with an occurrence only of the object seen there.
tag_t known_copy(tag_t source, tag_t part, tag_t occurrence) {
    // A link may refer to the whole body instead of the face or edge, so the links of both are
    // searched. An object without a body gives 0 here, which is passed over.
    for (const tag_t linked : {source, ES_solid_ask_body(source)})
        for (const auto* f : linked ? OM::referencing<FEATURE_RECORD>(linked, part) : std::vector<FEATURE_RECORD*>{}) {
            const tag_t copy = VEXIL_map_source_to_link_geom(*f, source);
            // A panel used twice has one prototype but two occurrences. A face copied from the
            // first use must not serve for the second, as it would lie in the wrong place.
            // Occurrence 0 takes a copy from any use.
            if (copy && (!occurrence || XFORM_assy_context_ask_part_occ(VEXIL_ask_link_xform(*f), 0) == occurrence))
                return copy;
        }
    return 0;
}

// A plane, axis, direction or coordinate system: a copy in its place, which follows nothing.
tag_t copy_placed(const Source& s) {
    const tag_t part = CONTEXT_ask_work_part();
    const tag_t work_occ = CONTEXT_ask_work_occ();
    // Out of the source's component into the root, then back into the work part. With the work
    // part shifted by 10 along x and the source by 25, the copy moves by 15. Without a work
    // occurrence the first step is the identity.
    const Matrix4 to_work = concat_matrices(inverse(work_occ ? OCC_ask_transform_of_occurrence(work_occ) : Matrix4{}),
                                            OCC_ask_transform_of_occurrence(s.occurrence));
    const OM::Object* copy = OM::deep_copy(*OM::find(s.object), &PART_ask(part));
    SO_delete_parms(copy->ask_tag());
    SO_transform(copy->ask_tag(), to_work);
    return copy->ask_tag();
}

class Utils final : public CPD::ICPDUtils {
  public:
    void Begin() override { ++m_depth; }
    void End() override {
        // Begin, Begin, End, End takes the depth from 2 to 1 to 0, and only the last End clears
        // the mark. An End without a Begin changes nothing.
        if (m_depth > 0 && --m_depth == 0) m_pending = false; // the command's own update follows
    }

    tag_t CreateControlElementPart(const std::array<std::string, 5>& texts, tag_t subset) override {
        // The file goes beside that of the subset; if all five texts are empty it is named
        // "Element".
        const auto name = std::find_if(texts.begin(), texts.end(), [](const std::string& t) { return !t.empty(); });
        return PDM_add_control_element(
            subset, PART_free_file(PART_ask(subset).ask_file().parent_path(), name == texts.end() ? "Element" : *name));
    }

    EXP_expression* CopyExpression(const EXP_expression* e) override {
        if (!e) return nullptr;
        const tag_t part = CONTEXT_ask_work_part();
        // A length is a number in the units of its part: 2 in an inch part becomes 50.8 in a
        // millimetre part. Values of other units are taken over unchanged.
        const double value =
            e->ask_unit() == Unit::length ? PART_convert_length(e->ask_value(), e->ask_part(), part) : e->ask_value();
        return EXP_create_sys_exp_with_units_all_errors(EXP_format_value(value), e->ask_unit(), part);
    }

    SC_collector* CopyCollector(const SC_collector* c, int) override {
        if (!c) return nullptr;
        SC_collector* copy = SC_collectorFactory::object(CONTEXT_ask_work_part());
        copy_rules(*c, *copy);
        return copy;
    }
    SC_section* CopySection(const SC_section* s, int) override {
        if (!s) return nullptr;
        SC_section* copy = SC_sectionFactory::object(CONTEXT_ask_work_part(), s->AskChainingTolerance(),
                                                     s->AskDistanceTolerance(), s->AskAngleTolerance());
        copy_rules(*s, *copy);
        return copy;
    }
    // One answer comes back for each object given, so front() is there even when it is 0.
    tag_t CopyObject(tag_t t, int) override { return copies({&t, 1}).front(); }

    tag_t FindCopy(tag_t source, tag_t part) override {
        return known_copy(DIEDES_UTILS_OCC_ask_prototype_of_tag(source), part ? part : CONTEXT_ask_work_part(), 0);
    }
    tag_t MakeBody(tag_t source, const Matrix4& placement) override {
        const tag_t part = CONTEXT_ask_work_part();
        // The kernel body is copied before it is moved, so the source keeps its place. The
        // transform is needed for this one move only and is deleted after it.
        const BV_ENTITY_t body = BV_ENTITY_copy(PX_ask_ptag_of_ky_eid(source)),
                          move = XFORM_create_kernel_transform(placement, part);
        BV_BODY_transform(body, move);
        BV_ENTITY_delete(move);
        return BREF::create(part, body).ask_tag();
    }

    bool HasPendingWork() override { return m_pending; }
    void DoPendingWork() override {
        // Cleared before the update, so that a link made while it runs would count as new work.
        m_pending = false;
        UPDATE_do_update();
    }

  private:
    // For each object its copy, or 0. Those of one kind that lie in one component share a link.
    std::vector<tag_t> copies(std::span<const tag_t> objects) {
        const tag_t part = CONTEXT_ask_work_part();
        std::vector<tag_t> out;
        std::map<std::pair<tag_t, Kind>, std::vector<std::size_t>> to_link;
        std::vector<Source> sources;
        for (const tag_t t : objects) {
            const Source& s = sources.emplace_back(source_of(t));
            const Kind kind = kind_of(s.object);
            // The order matters: what lies in the work part is taken before its kind is looked at,
            // and a link is made only where no earlier copy is found.
            out.push_back(!s.occurrence          ? s.object
                          : kind == Kind::other  ? 0
                          : kind == Kind::placed ? copy_placed(s)
                                                 : known_copy(s.object, part, s.occurrence));
            // Five faces and two edges of one component and a face of another make three links.
            // The index is kept, not the tag, so that each copy lands at the place of its object
            // in the answer.
            if (!out.back() && kind != Kind::other) to_link[{s.occurrence, kind}].push_back(out.size() - 1);
        }
        for (const auto& [from, places] : to_link) {
            std::vector<tag_t> linked;
            for (const std::size_t i : places) linked.push_back(sources[i].object);
            const FEATURE_RECORD& f = link(linked, from.first, link_class(from.second));
            for (const std::size_t i : places) out[i] = VEXIL_map_source_to_link_geom(f, sources[i].object);
        }
        return out;
    }
    const FEATURE_RECORD& link(std::span<const tag_t> sources, tag_t occurrence, const OM::Class& c) {
        auto& parms = static_cast<LinkedGeometryParms&>(*OM::create(c, CONTEXT_ask_work_part()));
        parms.SetSources(sources, XFORM_assy_context_parms_create(CONTEXT_ask_work_occ(), occurrence));
        const FEATURE_RECORD& feature = FREC_create(parms);
        // Set for new links only; copies that were found again or merely placed leave nothing to
        // update.
        m_pending = true;
        return feature;
    }
    template <class C> void copy_rules(const C& from, C& to) {
        std::vector<tag_t> faces, curves;
        // Objects that could not be copied came back as 0 and are left out of the rules.
        for (const tag_t t : copies(from.AskKyEids()))
            if (t) (kind_of(t) == Kind::face ? faces : curves).push_back(t);
        if (!faces.empty()) to.AddRule(SC_face_rule(faces));
        std::vector<tag_t> edges;
        // The predicate sorts as it strikes out: what has the entity type shared by topology moves
        // to the edges, and the rest stays for the curve rule.
        std::erase_if(curves, [&](tag_t t) {
            return RM_ask_entity_type(t) == EntityType::body.type && (edges.push_back(t), true);
        });
        if (!edges.empty()) to.AddRule(SC_edge_rule(edges));
        if (!curves.empty()) to.AddRule(SC_curve_rule(curves));
    }

    int m_depth = 0;
    bool m_pending = false;
};

// Must stand before the registrant: objects in one file are set up in order, so the interface is
// published only once this one exists.
Utils s_utils;
const System::LibraryCallbackRegistrant s_published(static_cast<CPD::ICPDUtils*>(&s_utils), {}, "libcollabutil");
} // namespace
