// The body and the curves of a transform weld: those of its parent, brought into its part, then mirrored or moved.
#include "host/feature/bref.h"
#include "host/kernel/topology.h"
#include "host/part/in_part.h"
#include "host/part/xform.h"
#include "weld/base/commit/placement.h"
#include "weld/base/feature/design_tracker.h"
#include "weld/base/reconnect/carry.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/derived/faults.h"
#include "weld/kinds/derived/transform.h"

namespace KYR::Weld {
// ---- moves, in metres ---------------------------------------------------------------------------------------------

PointAndFrame FrameInWorkPart(tag_t object) {
    PointAndFrame frame = DIEDES_UTILS__get_pt_and_dir(object);
    if (!OCC_is_occurrence(object)) return frame;
    // Point and axes must both be converted; with the point alone, the normal of a plane in a
    // turned component would still point the way it does in the assembly.
    return {CONTEXT_adjust_point(CONTEXT_ABSOLUTE, frame.point, CONTEXT_WORK_PART),
            CONTEXT_adjust_matrix(CONTEXT_ABSOLUTE, frame.axes, CONTEXT_WORK_PART)};
}
static Matrix4 move_of(const TransformData& d, tag_t part) {
    // Points and offsets are in the units of the part, while the kernel works in metres. Axes are
    // directions and are not scaled.
    const double to_kernel = scale_of(part).to_kernel;
    if (d.plane) {
        const auto [point, axes] = FrameInWorkPart(d.plane);
        return MTX4_mirror(point * to_kernel, axes.z);
    }
    // With neither reference the move is the identity, which would lay the copy on its parent;
    // appl_create_body rules that out before it calls.
    if (!d.csys) return {};
    const auto along = [&](int i) { return d.offsets[i] ? d.offsets[i]->ask_value() * to_kernel : 0; };
    const Matrix3 axes = FrameInWorkPart(d.csys).axes;
    // The system gives only directions, and its origin plays no part. In a millimetre part,
    // offsets of 100, 0 and 50 move the body 0.1 m along x and 0.05 m along z; a missing offset
    // counts as 0.
    const Vector3 way = axes.x * along(0) + axes.y * along(1) + axes.z * along(2);
    return get_translation_matrix(way.x, way.y, way.z);
}
Matrix4 Transform::OwnMove() const {
    // The frame of the plane or system is asked in the work part, so the part of this weld has to
    // be the work part meanwhile.
    const InPartOf working(*this);
    return move_of(Read(), ask_part());
}
Matrix4 Transform::PlaceOfParent() const { return XFORM_ask_place(ParentXform()); }
Matrix4 Transform::PlaceOfRoot() const {
    const auto* parent = parms_of<Transform>(GetWeldFrec());
    // The right-hand matrix acts first: from the root's part to the parent's, then from there to
    // this one. An ordinary parent is the root, and adds the identity.
    return concat_matrices(PlaceOfParent(), parent ? parent->PlaceOfRoot() : Matrix4{});
}
Matrix4 Transform::CreateTrans() const {
    const auto* parent = parms_of<Transform>(GetWeldFrec());
    // For a copy C of a copy B of A, the product is move of C, place of B, move of B, place of A,
    // applied from right to left.
    return concat_matrices(concat_matrices(OwnMove(), PlaceOfParent()), parent ? parent->CreateTrans() : Matrix4{});
}

// ---- bodies -------------------------------------------------------------------------------------------------------

static Owned moved_copy(tag_t body, const Matrix4& move) {
    // The transform changes a body in place, so it is given a copy and the parent keeps its own.
    Owned copy(BV_ENTITY_copy(PX_ask_ptag_of_ky_eid(body)));
    BV_BODY_transform(copy, Owned(BV_TRANSF_create(move)));
    return copy;
}

tag_list Transform::GetBodiesFromFeatures(tag_span welds) {
    OM::Set bodies;
    for (const tag_t picked : welds) {
        const FEATURE_RECORD* f = GetFrec(picked);
        const tag_t body = f ? FREC_ask_body_eid(*f) : 0;
        if (!body) continue;
        // A picked occurrence of a body is taken as it is, since it tells which component was
        // meant. For other picks the body is used directly if it lies in the work part, and
        // otherwise its occurrence.
        if (OCC_is_occurrence(picked) && ES_solid_ask_body(picked))
            bodies.insert(ES_solid_ask_body(picked));
        else
            bodies.insert(IsAtHome(f->ask_tag()) ? body : DIEDES_UTILS_OCC_ask_occ_of_tag(body));
    }
    return {bodies.begin(), bodies.end()};
}
SC_collector* Transform::CreateBodyCollector(tag_span bodies) {
    const std::vector<SC_rule> rules = SC_rule_for_each(SC_rule_type::Body, bodies);
    SC_collector* collector = SC_collectorFactory::from_rules(PartAtWork(), rules);
    // A rule has a link between parts when its body comes from another part.
    collector->SetMultiComponent(std::ranges::any_of(rules, &SC_rule::xform));
    return collector;
}
BV_list Transform::CreateBodyFromData(tag_span bodies, const TransformData& d) {
    const Matrix4 move = move_of(d, PartAtWork()), into_work = inverse(OCC_ask_place(UseAtWork()));
    OwnedList copies;
    for (const tag_t body : bodies) {
        // An occurrence is first placed in the assembly and then brought back into the work part;
        // any other body counts as lying there already. The mirror or translation comes last.
        const Matrix4 place = OCC_is_occurrence(body) ? concat_matrices(into_work, OCC_ask_place(body)) : Matrix4{};
        copies.add(moved_copy(body, concat_matrices(move, place)).release());
    }
    return copies.release();
}

// Each face has the number of the one that it is a copy of, so that it is known again after the next build.
static void take_labels(BV_ENTITY_t body, tag_t feature) {
    // The number stays and only the feature in the label changes. A face without a label stays
    // without one.
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(body))
        if (const auto label = FREF_ask_face_label_of_face(face))
            FREF_set_face_label_of_face(face, {feature, label->number});
}

BodyResult Transform::appl_create_body(ApplData& data) {
    const auto& d = static_cast<const TransformData&>(data);
    FEATURE_RECORD& f = *Feature();
    const FEATURE_RECORD* parent = GetWeldFrec();
    const bool is_missing = !parent || (!d.plane && !d.csys); // without its plane it would fall on top of the parent
    if (m_missingReference != is_missing) SetMissingReference(is_missing);
    if (is_missing) {
        // Counts as success, with code 0: the weld keeps its last bodies, and m_missingReference
        // records why it no longer follows.
        FREC_set_tool_bodies(f, FREC_ask_last_bodies(f));
        return {};
    }
    const tag_t source = FREC_ask_body_eid(*parent);
    // A parent that is there but has no body is an error, unlike a lost parent.
    if (!source) return {Fault::parent_without_body};

    // Uses the data that is being built, where OwnMove would read the stored record.
    const Matrix4 move = concat_matrices(move_of(d, ask_part()), PlaceOfParent());
    Owned body = moved_copy(source, move);
    take_labels(body, f.ask_tag());
    tag_list curves;
    // Children of the parent that are no curves are left out. The curves get the same matrix as
    // the body, so they stay in place on it.
    for (const tag_t t : FREC_ask_rm_children(*parent))
        if (OM::find_as<CURVE>(t)) curves.push_back(MovedCopy(t, move));
    // Must come before AskOutputs, which is to answer with the new curves.
    KeepOutputs(*this, outputs, curves);
    if (!curves.empty()) AddToReferenceSets(AskOutputs(), Kind::fillet);
    // Ownership of the body passes to the result; on the earlier returns no copy has been made
    // yet.
    return {0, body.release()};
}
// Whether plates are missing is told after the update: a new copy has not searched them yet.
void Transform::AfterBody(FEATURE_RECORD& f, int) { DesignTracker::installed->AlertsChanged(f); }
} // namespace KYR::Weld
