// Each trial starts from the bodies as they were.
#include "weld/base/geometry/combine.h"
#include "host/kernel/measure.h"
#include "weld/base/geometry/attempt.h"
#include "weld/base/geometry/owned.h"
#include <algorithm>

namespace KYR::Weld {
bool Combine(BV_ENTITY_t body, BV_span tool, BV_FUNCTION function, const std::function<bool()>& is_right) {
    constexpr double hair = 1e-8;
    const struct {
        double tolerance;
        bool moves; // the tool
    } tries[] = {{1e-6, false}, {1e-7, false}, {1e-7, true}, {1e-5, true}, {fine, true}};
    const Owned aside(BV_TRANSF_create_translation({hair, hair, hair}));
    return std::ranges::any_of(tries, [&](const auto& t) {
        UNDO_scope trial;
        const bool is_done = Attempt([&] {
            for (const BV_ENTITY_t moved : t.moves ? tool : BV_span{}) BV_BODY_transform(moved, aside);
            const auto status = BV_BODY_boolean_2(body, tool, {.function = function, .tolerance = t.tolerance}).status;
            return status == BV_boolean_done && is_right();
        });
        if (is_done) trial.keep();
        return is_done;
    });
}

// Told from places all over the box of the body.
static double share_of_places(BV_ENTITY_t body, BV_ENTITY_t other) {
    constexpr int steps = 12;
    const Box3 box = BV_TOPOL_find_box(body);
    const Vector3 size = box.hi - box.lo;
    int all = 0, within = 0;
    for (int i = 0; i < steps * steps * steps; ++i) {
        const auto part = [](int place) { return (place % steps + 0.5) / steps; };
        const Point3 p = box.lo + Vector3{size.x * part(i), size.y * part(i / steps), size.z * part(i / steps / steps)};
        if (!BV_BODY_contains_vector(body, p)) continue;
        ++all;
        within += BV_BODY_contains_vector(other, p);
    }
    return all > 0 ? double(within) / all : 1;
}
double ShareWithin(BV_ENTITY_t body, BV_ENTITY_t other) {
    const auto part = [&](BV_FUNCTION function, double tolerance) {
        const Owned rest(BV_ENTITY_copy(body));
        const int status =
            BV_BODY_boolean_2(rest, BV_list{BV_ENTITY_copy(other)}, {.function = function, .tolerance = tolerance})
                .status;
        return status == BV_boolean_nothing_left ? 0 : BV_TOPOL_eval_mass_props(BV_list{rest}).amount;
    };
    const double all = BV_TOPOL_eval_mass_props(BV_list{body}).amount;
    for (const double tolerance : {1e-7, 1e-6, 1e-5, fine}) { // taken for nothing, the two don't make up the whole
        const double within = Attempt([&] { return part(BV_intersect, tolerance); }, -all),
                     beside = Attempt([&] { return part(BV_subtract, tolerance); }, -all);
        if (std::abs(within + beside - all) < 0.01 * all) return within / all;
    }
    return share_of_places(body, other);
}
} // namespace KYR::Weld
