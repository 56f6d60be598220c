// Finds its way in a plate-preparation design by names, attributes and labels.
#include "weld/kinds/edgeprep/plate_design.h"
#include "host/geometry/make_curve.h"
#include "host/pdm/cpd_utils.h"
#include "host/system/library.h"
#include "host/system/text.h"
#include "host/weld/plate_preparation.h"
#include "weld/base/geometry/curve_queries.h"
#include "weld/kinds/edgeprep/faults.h"

namespace KYR::Weld::Bevels {
using namespace Joints;
using Ship::AskEntityStringAttribute;

// The first match in the order the part lists its features wins, and names must agree exactly. A
// suppressed design counts as none, and so does a null part, so callers have to test for nullptr.
FEATURE_RECORD* FindFeatureByName(tag_t part, const std::string& name) {
    for (FEATURE_RECORD* f : part ? FREC_ask_all_frecs_of_part(part) : std::vector<FEATURE_RECORD*>{})
        if (!f->IsSuppressed() && f->GetUserName() == name) return f;
    return nullptr;
}
static tag_t body_of(const FEATURE_RECORD* f) { return f ? FREC_ask_body_eid(*f) : 0; }
tag_t AskPlatePreparationBody(tag_t part) { return body_of(FindFeatureByName(part, Ship::plate_preparation)); }

tag_t FindCurveCopyInPart(tag_t curve, tag_t part) {
    auto* copies = System::GetInterface<CPD::ICPDUtils>("libcollabutil");
    // Without the library the answer is 0, which callers cannot tell from a curve that has no
    // copy.
    if (!copies) return 0;
    if (const tag_t direct = copies->FindCopy(curve, part)) return direct;
    // The copy may have been made from a link instead of the curve itself. So each feature that
    // refers to the curve is asked for its linked curve, and the copy of that one is sought. This
    // goes one link deep and no further.
    for (auto* user : OM::referencing<FEATURE_RECORD>(curve))
        if (const tag_t between = VEXIL_map_source_to_link_geom(*user, curve))
            if (const tag_t copy = copies->FindCopy(between, part)) return copy;
    return 0;
}
tag_list FindPlatePreparationObjects(tag_t part, tag_t curve) {
    constexpr char weld_name[] = "MK_WELD_NAME";
    const tag_t own = PART_ask_part_of_object(curve) == part ? curve : FindCurveCopyInPart(curve, part);
    const std::string name = own ? TextOf(own, weld_name) : "";
    // A curve without a weld name finds no design, so the list stays empty and nothing is compared
    // with an empty name.
    const FEATURE_RECORD* design = name.empty() ? nullptr : FindFeatureByName(part, Ship::plate_preparation);
    tag_list objects = design ? FREC_ask_rm_children(*design) : tag_list{};
    // The design holds the curves of all its welds. What stays carries the name of this one and is
    // not marked as excluded from the joint.
    std::erase_if(objects, [&](tag_t t) {
        return !HasAttributeValue(t, weld_name, name) || Attr::HasUserAttribute(t, "MK_EXCLUDEFROMWELDJOINT");
    });
    return objects;
}
std::optional<Side> AskJointIndex(tag_t object) {
    const auto a = Attr::GetUserAttribute(object, "MK_JOINT_INDEX", Attr::Type::integer);
    const int* index = a ? std::get_if<int>(&a->value) : nullptr;
    // Index 0 is the first side and any other number the second. A missing index gives nothing,
    // which is not the same as 0.
    return index ? std::optional(*index ? Side::Second : Side::First) : std::nullopt;
}
void WriteWeldParameters(const Joint& joint, const tag_list& objects) {
    // The index of the first object decides for all of them, so they have to belong to the same
    // plate. Without an index nothing is written.
    if (const auto side = objects.empty() ? std::nullopt : AskJointIndex(objects[0]))
        for (const tag_t t : objects)
            Attr::SetUserAttribute(t, "WELD_PARAMETERS", joint.FindWeldParametersAttrValue(*side));
}

// ---- faces and edges ------------------------------------------------------------------------------------------------

void TakeTopology(PlateEdge& edge, SidePicks& picks, tag_t part, tag_t joint_curve) {
    if (!Attr::HasUserAttribute(part, "SA_MASTER_FEATURE_NAME", Attr::Type::string)) return;
    const std::string name = OM::find_as<ENTITY>(joint_curve)->GetUserName();
    const tag_t body = body_of(FindFeatureByName(part, Ship::manufacturing_body));
    if (!body || name.empty()) return;
    const auto is_marked = [&](const Piece& p) {
        return AskEntityStringAttribute(p.entity, Ship::weld_topology) == name;
    };
    const Pieces all = FacesOf({body, 0}), faces = those(all, is_marked), edges = those(EdgesOf(all), is_marked);
    // The body lies in the part itself, so its edges need no placement. The path of the edge stays
    // as it was; its ends and length are taken anew, and the picks are changed along with them.
    if (!edges.empty()) edge.TakeEdges(picks.edges = edges, {});
    // Marked edges without marked faces replace the edges alone; the picked faces stay.
    if (faces.empty()) return;
    // Add only appends, so the old faces have to go first, or depths would be measured from both
    // sets.
    edge.source = {};
    edge.source.Add(picks.source = faces, {});
    // The plate's end is found as what borders on the marked edges beside the marked faces.
    // Without edges it cannot be found, and the picked end stays.
    if (edges.empty()) return;
    edge.opposite = {};
    edge.opposite.Add(picks.opposite = AdjacentFaces(edges, faces), {});
}

BV_list MapFacesByLabel(tag_t body, const Pieces& faces) {
    // The first feature of the body is asked for copied faces further down. A body without
    // features makes at() throw.
    const FEATURE_RECORD& maker = *BREF_ask_all_frecs_of_bref(*BREF_ask_bref_of_eidbody(body)).at(0);
    BV_list mapped;
    for (const Piece& face : faces) {
        const std::string label = AskEntityStringAttribute(face.entity, Ship::face_label);
        tag_list same = label.empty() ? tag_list{} : ES_solid_ask_faces(body);
        // Drops the faces whose label differs, upper and lower case being the same. One given face
        // may keep several, for instance where it was split and both parts bear its label.
        std::erase_if(same,
                      [&](tag_t f) { return STR_compare_i(AskEntityStringAttribute(f, Ship::face_label), label); });
        // With no label, or none that matches, the link decides. It may yield 0, which is skipped
        // below.
        if (same.empty()) same = {VEXIL_map_source_to_link_geom(maker, face.entity)};
        for (const tag_t f : same)
            if (f && !std::ranges::count(mapped, PX_ask_ptag_of_ky_eid(f))) mapped.push_back(PX_ask_ptag_of_ky_eid(f));
    }
    return mapped;
}

// ---- from the joint curve to the curves of the design ---------------------------------------------------------------

namespace {
constexpr char cutting_side[] = "MK_SIDE";

struct Rail { // a curve along the border of cutting faces
    Path path;
    Faces faces;

    bool HasFacesOnItsLeft() const {
        const auto [point, tangent] = Middle(path);
        // Seen against the normal, left is a step of a millimetre: with the normal along z and the
        // tangent along x it goes along y. Faces on that side are then nearer to the left point
        // than to the right one.
        const Vector3 left = cross(faces.Nearest(point).normal, tangent) * mm;
        return faces.Nearest(point + left).distance < faces.Nearest(point - left).distance;
    }
    std::string LabelAtStart() const {
        return AskEntityStringAttribute(pxlook(faces.Nearest(path.ends().start).face), Ship::face_label);
    }
    // From the axes of the part to its own at that share of its length; `inwards` tells the side of a corner.
    Matrix4 PlaceAt(double share, double inwards) const {
        const double t = path.parameter_at(share * path.length());
        const Point3 point = path.at(t).point;
        // At a kink the curve has two tangents. The end of a leg takes the one that arrives, its
        // start and the frames between take the one that leaves.
        const Vector3 tangent = inwards < 0 ? path.tangent_before(t) : path.tangent_after(t);
        // At a corner two faces are equally near, so the face is chosen a millimetre inside the
        // leg, but its normal is taken at the point itself.
        Vector3 across = cross(tangent, faces.Nearest(point, point + tangent * (inwards * mm)).normal);
        VEC3_unitize(across);
        // The first axis is the tangent, the second the face normal made square to it.
        return MTX4_csys_to_csys({}, {1, 0, 0}, {0, 1, 0}, point, tangent, cross(across, tangent));
    }
};
Path joined(const tag_list& objects) {
    OwnedList curves;
    for (const tag_t object : objects) {
        const Path piece = PathOfCurve(object);
        curves.add(piece.curves(piece.first(), piece.last()));
    }
    // Shares of the length make sense along one chain only, so curves that fall into several are
    // refused.
    if (DFM_sort_bv_edges(curves, fine).size() != 1) ERROR_raise(Fault::no_curve_to_prepare);
    return Path(curves, fine);
}
} // namespace

void TransferSamples(Course& course, const PlateEdge& edge, const Pieces& edges, const Matrix4& edges_to_here,
                     tag_t body, const tag_list& objects) {
    Pieces own;
    for (const Piece& e : edges)
        AddOnce(own, those(FacesOf(e), [](const Piece& f) {
                    return HasAttributeValue(f.entity, cutting_side, "cuttingSide") ||
                           HasAttributeValue(f.entity, cutting_side, "opposingCuttingSide");
                }));
    // Unless both plates have marked faces the course is left unchanged.
    if (own.empty()) return;
    const std::string side = TextOf(own.back().entity, cutting_side);
    const Pieces other =
        those(FacesOf({body, 0}), [&](const Piece& f) { return HasAttributeValue(f.entity, cutting_side, side); });
    if (other.empty()) return;

    Rail from{edge.path, {}}, to{joined(objects), {}};
    from.faces.Add(own, edges_to_here);
    to.faces.Add(other, {});
    // Shares count from the start, so both rails must run the same way: otherwise a frame at 0.25
    // would land at 0.75. A single curve is judged by the side its faces lie on, a chain by the
    // label of the face at its start.
    if (objects.size() == 1 ? from.HasFacesOnItsLeft() != to.HasFacesOnItsLeft()
                            : STR_compare_i(from.LabelAtStart(), to.LabelAtStart()) != 0)
        to.path = Path(Backwards(OwnedList(to.path.curves(to.path.first(), to.path.last()))), fine);
    for (Leg& leg : course.legs)
        for (Frame& f : leg) {
            // On a closed course the last frame lies where the first does, and its place on the
            // path could be read as 0. It is set to the full length instead.
            const bool at_end = &f == &course.legs.back().back() && course.closed;
            const double share = at_end ? 1 : PlaceOf(from.path, f.on_path) / from.path.length();
            const double inwards = &f == &leg.front() ? 1 : &f == &leg.back() ? -1 : 0;
            // Out of the place on the joint curve and into the one at the same share of the
            // design's curve. A frame 0.5 m along a path of 2 m has the share 0.25, and goes to
            // 0.6 m on a rail of 2.4 m.
            const Matrix4 way = concat_matrices(to.PlaceAt(share, inwards), inverse(from.PlaceAt(share, inwards)));
            f = {Math::apply(way, f.on_path), Math::apply(way, f.origin), Math::apply(way, f.onwards),
                 Math::apply(way, f.x), Math::apply(way, f.y)};
        }
}
} // namespace KYR::Weld::Bevels
