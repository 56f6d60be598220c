// Bodies that cut each other or become one.
#include "host/kernel/operation.h"
#include "host/kernel/shape/solid_boolean.h"

using namespace KYR::Shape;

static int status_of(Cut outcome) {
    switch (outcome) {
    case Cut::done:
        return BV_boolean_done;
    case Cut::apart:
        return BV_boolean_apart;
    case Cut::undivided:
        return BV_boolean_undivided;
    case Cut::nothing_left:
        return BV_boolean_nothing_left;
    }
    return BV_boolean_undivided;
}

static Side side_of(BV_side s) {
    return s == BV_side::front ? Side::front : s == BV_side::behind ? Side::behind : Side::none;
}

static BV_boolean_r adopted(BV_ENTITY_t target, BV_span tools, const Changed& c, bool separate_lumps) {
    BV_boolean_r r;
    // From here on the target holds the new shape and the tools are deleted, so callers come here
    // only when the cut is done.
    occ_adopt(target, c.shape, tools, occ_images_of(c.history), &r.track);
    const std::vector<TopoDS_Shape> lumps = lumps_of(c.shape);
    // With three lumps the result is the target and two new bodies. The track was written before,
    // and stays usable because occ_divide asks for the old numbers to be kept.
    r.bodies = separate_lumps && lumps.size() > 1 ? occ_divide(target, lumps) : BV_list{target};
    return r;
}

static BV_boolean_r cut_sheets_of(BV_ENTITY_t target, BV_ENTITY_t tool, Side keep_of_target, Side keep_of_tool,
                                  double tolerance, bool separate_lumps) {
    const CutSheets cut = cut_sheets(occ_faces_of(target), keep_of_target, occ_faces_of(tool), keep_of_tool, tolerance);
    // Any other outcome returns before something is stored, so both bodies stay as they were.
    if (cut.outcome != Cut::done) return {status_of(cut.outcome), {}, {}};
    Faces all = cut.target;
    all.insert(all.end(), cut.tool.begin(), cut.tool.end());
    return adopted(target, tool, {body_of(all), cut.history}, separate_lumps);
}

BV_boolean_r BV_FACE_boolean_2(BV_span target_faces, BV_span tool_faces, const BV_face_boolean_o& o) {
    constexpr auto me = "BV_FACE_boolean_2";
    // The faces serve only to find their bodies. The cut takes all faces of both sheets, not just
    // those given.
    const BV_ENTITY_t target = occ_common_body(me, target_faces), tool = occ_common_body(me, tool_faces);
    if (target == tool) occ_raise(me, BV_ERROR_bad_argument, "a sheet cannot cut itself", target);
    // The sides are crossed over: o.tool says on which side of the tool the target is kept,
    // o.target on which side of the target the tool is kept. Only when uniting does any of the
    // tool stay.
    const Side keep_of_tool = o.function == BV_unite ? side_of(o.target) : Side::none;
    return occ_call(me, target, [&] {
        return cut_sheets_of(target, tool, side_of(o.tool), keep_of_tool, o.tolerance, o.separate_lumps);
    });
}

BV_boolean_r BV_BODY_boolean_2(BV_ENTITY_t target, BV_span tools, const BV_boolean_o& o) {
    constexpr auto me = "BV_BODY_boolean_2";
    if (tools.empty()) occ_raise(me, BV_ERROR_bad_argument, "no tools given", target);
    for (const BV_ENTITY_t t : tools)
        if (t == target) occ_raise(me, BV_ERROR_bad_argument, "a body cannot be its own tool", t);
    return occ_call(me, target, [&]() -> BV_boolean_r {
        const bool solid = BV_BODY_ask_type(target) == BV_BODY_TYPE::solid;
        // With a side to keep, one sheet cuts the target and o.function is not looked at. A sheet
        // target goes the way of two sheets, with nothing kept of the tool.
        if (o.keep) {
            if (tools.size() != 1) occ_raise(me, BV_ERROR_bad_argument, "only one sheet can cut at a time", target);
            const Side keep = side_of(*o.keep);
            if (!solid) return cut_sheets_of(target, tools[0], keep, Side::none, o.tolerance, o.separate_lumps);
            const Combined c = cut_solid(occ_shape(target), occ_faces_of(tools[0]), keep, o.tolerance);
            if (c.outcome != Cut::done) return {status_of(c.outcome), {}, {}};
            return adopted(target, tools, c.result, o.separate_lumps);
        }
        std::vector<TopoDS_Shape> shapes;
        for (const BV_ENTITY_t t : tools) {
            shapes.push_back(occ_shape(t));
            // A solid can be used as it is, and so can a sheet that is united with a sheet. Other
            // sheets have to enclose a volume first.
            if (BV_BODY_ask_type(t) == BV_BODY_TYPE::solid || (!solid && o.function == BV_unite)) continue;
            shapes.back() = body_of(occ_faces_of(t)); // a closed sheet counts as a solid
            // If the faces did not close up, body_of gave no solid, and without a side to keep
            // there is no telling which part to remove.
            if (lumps_of(shapes.back()).front().ShapeType() != TopAbs_SOLID)
                occ_raise(me, BV_ERROR_bad_argument, "an open sheet cuts only with a side to keep", t);
        }
        const Operation operation = o.function == BV_unite      ? Operation::unite
                                    : o.function == BV_subtract ? Operation::subtract
                                                                : Operation::intersect;
        const Combined c = combine(occ_shape(target), shapes, operation, o.tolerance);
        // As with sheets, the target and the tools are left alone unless the cut is done.
        if (c.outcome != Cut::done) return {status_of(c.outcome), {}, {}};
        return adopted(target, tools, c.result, o.separate_lumps);
    });
}
