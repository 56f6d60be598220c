// A part in which joints get their bevels and are cut, and the steps that most tests take.
#pragma once
#include "host/kernel/measure.h"
#include "host/om/update.h"
#include "host/part/occurrence.h"
#include "tests/weld/kinds/joint/yard.h"
#include "weld/kinds/edgeprep/builder.h"
#include "weld/kinds/edgeprep/feature.h"
#include "weld/kinds/edgeprep/values_builder.h"

namespace structure {
using Weld::EdgePrep;
using WeldJA::EdgePrepBuilder;
using WeldJA::EdgePrepValuesBuilder;
using Steps = std::vector<Step>;

// Makes pairs of plates, joins them, stores bevel steps on the joint and cuts the plates to match,
// so that a test can compare the values entered with the volume removed. The usual path is Butt,
// then join, then prepare, which runs enter and cut in turn. Builders made by enter and cut are
// destroyed there, while the one from values_of is left to its caller.
inline const Steps v_bevel{{Position::Upper, 8, 30}, {Position::Middle, 2, 0}};
// Cross-section in mm² that v_bevel takes off one edge: the step 8 deep is a triangle of 8 * 8 / 2
// = 32 times tan 30°, about 18.5, and the square 2 mm step removes nothing.
inline const double v_area = 32 * std::tan(30 * degrees);
// The depths add up to 12, so these steps do not fill the default 10 mm plates of Butt, as v_bevel
// does.
inline const Steps k_bevel{{Position::Upper, 5, 45}, {Position::Middle, 2, 0}, {Position::Lower, 5, 45}};

inline double volume(tag_t body) { return BV_TOPOL_eval_mass_props(PX_ask_ptag_of_ky_eid(body)).amount * 1e9; }
inline double taken_off(tag_t plate) { // mm³; -1: it has no manufacturing body
    const tag_t copy = Joint::FindManufacturingBody(plate);
    if (!copy) return -1;
    EXPECT_TRUE(BV_BODY_check(PX_ask_ptag_of_ky_eid(copy), 1, false).empty());
    return volume(plate) - volume(copy);
}
// Positions missing from steps keep what the builder already holds, and an empty list only
// switches the side.
inline void set_steps(JointExitBuilder& exit, Side side, const Steps& steps) {
    exit.SetSide(side);
    for (const Step& s : steps) exit.SetEdgePrepValues(s.position, s.thickness, s.angle);
}

// The plates meet at x = 100 with their tops at z = 0; y shifts a second pair clear of the first.
struct Butt {
    tag_t left, right;
    explicit Butt(double thickness = 10, double y = 0)
        : left(plate({0, y, -thickness}, {100, y + 200, 0}, Z)),
          right(plate({100, y, -thickness}, {200, y + 200, 0}, Z)) {
        CM_create_brep_frecs(CONTEXT_ask_work_part());
    }
};

struct Shop : Yard {
    static FEATURE_RECORD* join(const tag_list& plates) { return commit(shown(plates)).at(0); }
    static EdgePrepValuesBuilder& values_of(const tag_list& joints, bool managed = false) { // the first is read
        EdgePrepValuesBuilder& b = *WeldJA::EdgePrepValuesBuilderFactory::Create(nullptr);
        b.SetEditingManagedAttributeGroup(managed);
        b.GetJoint()->Set(joints);
        EXPECT_EQ(b.ReadEdgePrepValues(joints[0]), 0);
        b.SetValuesOption(Weld::Bevels::Option::Entered);
        return b;
    }
    static void enter(const FEATURE_RECORD* f, const Steps& first, const Steps& second, double opening = 0,
                      bool managed = false) {
        EdgePrepValuesBuilder& b = values_of({f->ask_tag()}, managed);
        set_steps(*b.GetJointExitBuilder(), Side::First, first);
        set_steps(*b.GetJointExitBuilder(), Side::Second, second);
        b.SetRootOpening(opening);
        b.Commit();
        b.Destroy();
    }
    struct Cut {
        tag_list features;
        int code;
        tag_list reported;
    };
    static Cut cut(const tag_list& joints, FEATURE_RECORD* edited = nullptr) {
        EdgePrepBuilder& b = *WeldJA::EdgePrepBuilderFactory::Create(nullptr, edited);
        if (!joints.empty()) b.GetWeldObjects()->Set(joints);
        b.Commit();
        // Taken before Destroy, after which b can no longer be asked.
        const Cut result{b.GetCommittedObjects(), b.GetFirstError(), b.GetNoResultsInfo()};
        b.Destroy();
        return result;
    }
    static tag_list prepare(const FEATURE_RECORD* f, const Steps& first, const Steps& second, double opening = 0) {
        enter(f, first, second, opening);
        const Cut result = cut({f->ask_tag()});
        EXPECT_EQ(result.code, 0);
        return result.features;
    }
};
} // namespace structure
