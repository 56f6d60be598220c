// Operations called with bodies that do not suit them.
#include "tests/shapes/shapes.h"
#include <gtest/gtest.h>

using namespace shapes;

// Every operation meets every kind of body. What it cannot do is an error of the host, never one of the modelling
// library, and leaves the bodies as they were.
TEST(Misuse, RaisesAndChangesNothing) {
    using Two = std::function<void(BV_ENTITY_t, BV_ENTITY_t)>;
    // A body without faces or edges yields the null entity here instead of a read past the end of
    // an empty list, so the operations also meet null arguments.
    const auto first = [](const BV_list& l) { return l.empty() ? BV_ENTITY_null : l[0]; };
    // The query runs inside the operation's own call, so an error it raises for a null or a curve
    // lands in the same catch as an error of the operation itself.
    const auto face = [&](BV_ENTITY_t b) { return first(BV_BODY_ask_faces(b)); };
    const auto edge = [&](BV_ENTITY_t b) { return first(BV_BODY_ask_edges(b)); };
    const std::vector<std::pair<const char*, Two>> operations{
        {"face boolean", [&](auto a, auto b) { BV_FACE_boolean_2(BV_BODY_ask_faces(a), BV_BODY_ask_faces(b), {}); }},
        {"unite", [](auto a, auto b) { BV_BODY_boolean_2(a, b, {BV_unite}); }},
        {"subtract", [](auto a, auto b) { BV_BODY_boolean_2(a, b, {BV_subtract}); }},
        {"cut",
         [](auto a, auto b) {
             BV_BODY_boolean_2(a, b, {BV_subtract, 1e-7, BV_side::front});
         }},
        {"imprint", [](auto a, auto b) { BV_BODY_imprint_body(a, b, {}); }},
        {"imprint a plane", [](auto a, auto b) { BV_BODY_imprint_plane(a, b, {}); }},
        {"imprint curves", [&](auto a, auto b) { BV_BODY_imprint_curves_normal(a, edge(b), {}); }},
        {"imprint along", [&](auto a, auto b) { BV_BODY_imprint_curves_vector(a, edge(b), X, {}); }},
        {"trim", [&](auto a, auto b) { BV_BODY_trim(a, edge(a), face(b)); }},
        {"delete a face", [&](auto a, auto) { BV_FACE_delete_2(face(a)); }},
        {"fill", [&](auto a, auto) { BV_BODY_fill_hole(a, edge(a), 1e-5); }},
        {"sew",
         [](auto a, auto b) {
             BV_BODY_sew_bodies({a, b}, 1e-6);
         }},
        {"extend", [&](auto a, auto) { BV_BODY_extend(edge(a), 0.01); }},
        {"reach", [&](auto a, auto b) { BVP_CalcExtensionDistToTarget_2(edge(a), face(b)); }},
        {"sweep", [](auto a, auto) { BV_BODY_sweep(a, X, false); }},
        {"sweep along", [](auto a, auto b) { BV_BODY_make_swept_body(a, b); }},
        {"loft",
         [](auto a, auto b) {
             BV_BODY_make_lofted_body({a, b});
         }},
        {"thicken", [](auto a, auto) { BV_BODY_thicken(a, 0.001, 0, 1e-6); }},
        {"offset", [&](auto a, auto) { BV_FACE_offset_2(face(a), std::array{-0.5}, 1e-6); }},
        {"taper", [&](auto a, auto) { BV_FACE_taper(face(a), edge(a), X, 0.5, 1e-6); }},
        {"round", [&](auto a, auto) { BV_BODY_fix_blends(edge(a), 0.5); }},
        {"round between", [&](auto a, auto b) { BV_FACE_make_blend(face(a), face(b), 0.5, {}, 1e-6); }},
        {"join faces", [](auto a, auto) { BV_BODY_simplify_geom(a); }},
        {"turn", [](auto a, auto) { BV_BODY_reverse_orientation(a); }},
    };
    // Makers rather than finished bodies, because a run that succeeds may change or use up what it
    // is given. The curve is an entity but no body, and the wire is a body without faces, so
    // face() gives null for it.
    const std::vector<std::pair<const char*, std::function<BV_ENTITY_t()>>> kinds{
        {"nothing", [] { return BV_ENTITY_null; }},
        {"wire",
         [] {
             return wire({at(0, 0, 0), at(100, 0, 0), at(100, 50, 0)});
         }},
        {"sheet", [] { return plate_top(); }},
        {"solid", [] { return plate(); }},
        {"curve", [] { return BVP_BCURVE_create_line_segment(at(0, 0, 0), at(10, 0, 0)); }},
    };
    // Null and the curve count as an empty list, since there is no body to measure. This is called
    // outside the try, so asking the class of null must not raise.
    const auto state = [](BV_ENTITY_t b) {
        return BV_ENTITY_ask_class(b) == BV_CLASS::body ? measured(b) : std::vector<double>{};
    };
    for (const auto& [name, run] : operations)
        for (const auto& [kind_a, make_a] : kinds)
            for (const auto& [kind_b, make_b] : kinds) {
                SCOPED_TRACE(testing::Message() << name << ": " << kind_a << ", " << kind_b);
                const BV_ENTITY_t a = make_a(), b = make_b();
                const std::vector<double> before = state(a), tool_before = state(b);
                // An operation may also succeed, and then nothing is compared. Only the host's
                // exception type is caught: one of another type leaves the test body, fails the
                // test and ends the remaining combinations.
                try {
                    run(a, b);
                } catch (const KYR::Error::Exception&) {
                    // Compared without a tolerance: a failed operation has to leave the very
                    // numbers that were there, not a body rebuilt to nearly the same shape.
                    EXPECT_EQ(state(a), before);
                    EXPECT_EQ(state(b), tool_before);
                }
                // Reached after success and failure alike. The list may hold null, or a body that
                // the operation has already used up, so deletion has to accept both.
                BV_ENTITY_delete({a, b});
            }
}
