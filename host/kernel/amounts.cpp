// Boxes, lengths, areas and volumes.
#include "host/kernel/measure.h"
#include "host/kernel/measured.h"
#include "host/kernel/shape/sheet.h"
#include "host/kernel/table.h"
#include "host/kernel/volume.h"
#include <BRepBndLib.hxx>
#include <BRepGProp.hxx>
#include <Bnd_OBB.hxx>
#include <GProp_GProps.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>

using namespace KYR::Kernel;

// ---- boxes ------------------------------------------------------------------------------------------------------

Box3 BV_TOPOL_find_box(BV_span entities) {
    return occ_call("BV_TOPOL_find_box", [&] {
        Bnd_Box box;
        for (const BV_ENTITY_t e : entities) {
            const Found f = find_topology("BV_TOPOL_find_box", e);
            box.Add(f.pieces().tight_box_of(f.place));
        }
        return occ_box(box);
    });
}

BV_oriented_box BV_TOPOL_find_nabox(BV_span entities, std::span<const BV_ENTITY_t> transfs) {
    return occ_call("BV_TOPOL_find_nabox", [&] {
        std::vector<TopoDS_Shape> all;
        for (std::size_t i = 0; i < entities.size(); ++i) {
            const TopoDS_Shape s = occ_shape(entities[i]);
            // The list of transforms may be shorter than that of the entities or hold nulls: with
            // three entities and one transform only the first is moved, and the others stay where
            // they are.
            all.push_back(i < transfs.size() && BV_ENTITY_is(transfs[i]) ? s.Moved(occ_transform(transfs[i])) : s);
        }
        Bnd_OBB box;
        // The flags ask for the exact geometry instead of a net, for the tightest box instead of a
        // quick one, and for no widening by the tolerances.
        BRepBndLib::AddOBB(KYR::Shape::compound_of(all), box, false, true, false);
        // The corners are given in the box's own axes, from its centre: a box of 10 by 4 by 2 runs
        // from (-5, -2, -1) to (5, 2, 1).
        const Vector3 half{box.XHSize(), box.YHSize(), box.ZHSize()};
        return BV_oriented_box{
            occ_point(gp_Pnt(box.Center())),
            {occ_vector(box.XDirection()), occ_vector(box.YDirection()), occ_vector(box.ZDirection())},
            Point3{} - half,
            Point3{} + half};
    });
}

// ---- amounts ----------------------------------------------------------------------------------------------------

static BV_list border_of(BV_ENTITY_t face_or_sheet) {
    // All edges of a face bound it, but of a sheet only the laminar ones do. Those between two of
    // its faces are left out.
    if (BV_ENTITY_ask_class(face_or_sheet) == BV_CLASS::face) return BV_FACE_ask_edges(face_or_sheet);
    return in_one(BV_BODY_find_laminar_edges(face_or_sheet));
}

static double length_of(const BV_list& edges) { return total(edges, BVP_EDGE_GetLength); }

// Each weld on a plate asks for those of the plate's face, which may have a thousand holes, and a weld's own are asked
// for when its volume is written and when it is checked for changes: with the usual accuracy they are kept.
constexpr double usual = 1e-6;
// Marks a solid whose volume is kept while the area of its faces was not needed. A real area or
// length is not negative, so it cannot be mistaken for one.
constexpr double not_asked = -1;
// The meaning goes by the kind of entity: volume and area for a solid, area and length of the
// border for a sheet or face, length and 0 for an edge. Solids and sheets call this again for each
// face, so the faces' amounts are kept along the way.
static Pieces::Amounts amounts_of(BV_ENTITY_t e, double accuracy, bool with_faces = true) {
    const Found f = find_topology("BV_TOPOL_eval_mass_props", e);
    // Only amounts of the usual accuracy are read or kept, so a finer question neither gets a
    // coarser answer nor leaves its own behind.
    const auto kept = accuracy == usual ? f.pieces().amounts_of(f.place) : std::nullopt;
    if (kept && (kept->periphery != not_asked || !with_faces)) return *kept;
    const TopoDS_Shape& s = f.shape();
    Pieces::Amounts a{};
    if (TopExp_Explorer(s, TopAbs_SOLID).More()) {
        // A volume kept earlier without its faces is used again, and only the area is added.
        const Volume v = kept ? Volume{kept->amount, kept->moment} : volume_of(s, accuracy);
        a = {v.amount, with_faces ? 0 : not_asked, v.moment};
        for (const BV_ENTITY_t face : with_faces ? BV_BODY_ask_faces(e) : BV_list{})
            a.periphery += amounts_of(face, accuracy).amount;
    } else if (s.ShapeType() < TopAbs_FACE && f.pieces().faces().last) { // an edge has those of its body
        for (const BV_ENTITY_t face : BV_BODY_ask_faces(e)) {
            const Pieces::Amounts own = amounts_of(face, accuracy);
            a.amount += own.amount, a.moment += own.moment;
        }
        // Not the sum over the faces, which would count each edge between two of them twice.
        a.periphery = length_of(border_of(e));
    } else if (const auto plain = s.ShapeType() == TopAbs_FACE ? plain_face_of(TopoDS::Face(s)) : std::nullopt) {
        a = {plain->area, length_of(border_of(e)), plain->moment};
    } else {
        const bool has_area = s.ShapeType() == TopAbs_FACE;
        GProp_GProps p;
        if (!has_area)
            BRepGProp::LinearProperties(s, p);
        else // round things are off by up to 0.2 % when they are measured without a limit to the error
            BRepGProp::SurfaceProperties(s, p, accuracy);
        // The moment is the centre times the amount. Unlike centres, moments can simply be added
        // up.
        a = {p.Mass(), has_area ? length_of(border_of(e)) : 0, p.CentreOfMass().XYZ() * p.Mass()};
    }
    if (accuracy == usual) f.pieces().keep_amounts(f.place, a);
    return a;
}

BV_mass BV_TOPOL_eval_mass_props(BV_span entities, double accuracy) {
    return occ_call("BV_TOPOL_eval_mass_props", [&] {
        BV_mass out{};
        gp_XYZ moment(0, 0, 0);
        for (const BV_ENTITY_t e : entities) {
            // An accuracy of 1e-3 becomes 1e-6 and so finds the kept amounts; one of 1e-12 becomes
            // 1e-9.
            const Pieces::Amounts a = amounts_of(e, std::clamp(accuracy, 1e-9, usual)); // a rough one is hardly faster
            out.amount += a.amount;
            out.periphery += a.periphery;
            moment += a.moment;
        }
        // Areas of 2 at x = 0 and 6 at x = 4 have moments 0 and 24, so the centre is at 24 / 8 =
        // 3. With an amount of 0 there is nothing to divide by, and the centre stays as it was
        // initialised.
        if (out.amount != 0) out.centre = occ_point(gp_Pnt(moment / out.amount));
        return out;
    });
}

double BV_BODY_ask_volume(BV_ENTITY_t solid) {
    return occ_call("BV_BODY_ask_volume", [&] { return amounts_of(solid, usual, false).amount; });
}

// Faces first, the solid last. The two functions below match entries by this order, so it must be
// the same for a body and its copy.
static BV_list solid_and_faces(BV_ENTITY_t solid) {
    BV_list all = BV_BODY_ask_faces(solid);
    all.push_back(solid);
    return all;
}
BV_measured BV_BODY_ask_measured(BV_ENTITY_t solid) {
    return occ_call("BV_BODY_ask_measured", [&] {
        return each(solid_and_faces(solid), [](BV_ENTITY_t e) {
            const auto [amount, periphery, moment] = amounts_of(e, usual);
            return std::array{amount, periphery, moment.X(), moment.Y(), moment.Z()};
        });
    });
}
void BV_BODY_keep_measured(BV_ENTITY_t copy, const BV_measured& measured) {
    const BV_list all = solid_and_faces(copy);
    // If the counts differ, nothing is kept, and the copy is measured when asked.
    for (std::size_t i = 0; i < measured.size() && measured.size() == all.size(); ++i) {
        const auto [amount, periphery, x, y, z] = measured[i];
        const Found f = find_topology("BV_BODY_keep_measured", all[i]);
        f.pieces().keep_amounts(f.place, {amount, periphery, gp_XYZ(x, y, z)});
    }
}
// Answers are kept by place and by the address of find_out, which must therefore depend on nothing
// but the face.
double BV_FACE_ask_once(BV_ENTITY_t face, double (*find_out)(BV_ENTITY_t)) {
    const auto in = [&] { return find_of_class("BV_FACE_ask_once", face, BV_CLASS::face); };
    const Found before = in();
    const auto known = before.state->found_out.find({before.place, find_out});
    if (known != before.state->found_out.end()) return known->second;
    const double answer = find_out(face);
    // Looked up afresh so that the answer goes into the state that holds now, not into the one
    // from before the call.
    const Found now = in(); // the question may have put labels on it
    return now.state->found_out[{now.place, find_out}] = answer;
}
