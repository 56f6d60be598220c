// Angle brackets nested in stacks, 0.2 mm and 3 mm apart in turn, all turned in space.
#pragma once
#include "host/kernel/curve.h"
#include "host/kernel/modify.h"
#include "host/math/math.h"
#include "host/part/body.h"
#include <set>

namespace test {
class Brackets {
  public:
    std::vector<tag_t> bodies;
    // Each pair has the body made earlier first. Sets of pairs are compared as they stand, so a
    // result with the two swapped would not match.
    std::set<std::pair<tag_t, tag_t>> neighbours; // those 0.2 mm apart

    Brackets(tag_t part, int n, int new_shape_every) {
        const Matrix3 f = MTX3_init_z({1, 2, 3});
        const Matrix4 turned = MTX4_csys_to_csys({}, {1, 0, 0}, {0, 1, 0}, {0.1, -2, 5}, f.x, f.y);
        BV_ENTITY_t shape{};
        for (int i = 0; i < n; ++i) {
            const int in_stack = i % stack, row = i / stack;
            double out = 0;
            // With walls 1 mm thick, steps of 1.2 and 4 mm leave gaps of 0.2 and 3 mm. The fourth
            // bracket of a stack stands 1.2 + 4 + 1.2 = 6.4 mm out.
            for (int k = 1; k <= in_stack; ++k) out += k % 2 ? 0.0012 : 0.004;
            if (i % new_shape_every == 0) shape = bracket();
            const BV_ENTITY_t body = BV_ENTITY_copy(shape);
            // The offset goes along y and z alike, since the legs lie along these two and both
            // need the same gap. The last of ten is 22 mm out and ends at 52, clear of the next
            // row at 80.
            const BV_ENTITY_t place = BV_TRANSF_create(concat_matrices(
                turned, get_translation_matrix(row % 20 * 0.12, row / 20 % 20 * 0.08 + out, row / 400 * 0.08 + out)));
            BV_BODY_transform(body, place);
            BV_ENTITY_delete(place);
            bodies.push_back(KYR::BREF::create(part, body).ask_tag());
            // An odd place is at least 1, so the body before it belongs to the same stack.
            if (in_stack % 2) neighbours.insert({bodies[i - 1], bodies[i]});
        }
    }

  private:
    static constexpr int stack = 10;
    // 100 long, legs of 30, 1 thick, three holes in one leg.
    static BV_ENTITY_t bracket() {
        constexpr Vector3 x{1, 0, 0}, z{0, 0, 1};
        const BV_ENTITY_t body = BV_BODY_create_solid_block({0.05, 0.015, 0}, z, x, 0.1, 0.03, 0.001);
        BV_BODY_boolean_2(body, BV_BODY_create_solid_block({0.05, 0.0005, 0}, z, x, 0.1, 0.001, 0.03), {BV_unite});
        BV_list holes;
        for (int i = 1; i <= 3; ++i)
            holes.push_back(BV_BODY_create_solid_cyl({0.025 * i, 0.018, -0.01}, z, x, 0.004, 0.03));
        BV_BODY_boolean_2(body, holes, {BV_subtract});
        return body;
    }
};
} // namespace test
