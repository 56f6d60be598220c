// Two plates in a part of their own, the upper one with a row of holes 10 wide and 20 apart. In millimetres.
#pragma once
#include "host/feature/record.h"
#include "host/kernel/modify.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "tests/folder.h"
#include "weld/kinds/plugslot/builder.h"

struct Lap {
    static constexpr double mm = 1e-3;
    const TemporaryFolder dir;
    const tag_t part = PART_create(dir / "lap.prt", 0);
    tag_t top = 0, bottom = 0; // the faces at z = 15 and z = 10
    tag_list holes;            // their edges in the top face

    explicit Lap(int count) {
        CONTEXT_set_root_part_quiet(part);
        const auto plate = [&](double z, double height) {
            return BV_BODY_create_solid_block({10 * mm * count, 0, z * mm}, {0, 0, 1}, {1, 0, 0},
                                              (20 * count + 200) * mm, 200 * mm, height * mm);
        };
        const BV_ENTITY_t lower = plate(0, 10), upper = plate(10, 5);
        BV_list drills;
        for (int i = 0; i < count; ++i)
            drills.push_back(BV_BODY_create_solid_cyl({20 * mm * i, 0, 9 * mm}, {0, 0, 1}, {1, 0, 0}, 5 * mm, 7 * mm));
        if (count) BV_BODY_boolean_2(upper, drills, {.function = BV_subtract});
        for (const BV_ENTITY_t body : {lower, upper}) KYR::BREF::create(part, body);
        CM_create_brep_frecs(part);
        bottom = pxlook(BVP_BODY_FindClosestFace(lower, {0, 50 * mm, 20 * mm}));
        const BV_ENTITY_t face = BVP_BODY_FindClosestFace(upper, {0, 50 * mm, 20 * mm});
        top = pxlook(face);
        for (const BV_ENTITY_t edge : BV_FACE_ask_edges(face))
            if (BV_EDGE_ask_type(edge) == BV_EDGE_TYPE::closed) holes.push_back(pxlook(edge));
    }
    ~Lap() { PART_close(part); }

    KYR::WeldJA::PlugSlotBuilder& builder() const {
        auto& b = *KYR::WeldJA::PlugSlotBuilderFactory::Create(&PART_ask(part), nullptr);
        b.GetFace1()->ReplaceRules({SC_face_rule({&top, 1})});
        b.GetFace2()->ReplaceRules({SC_face_rule({&bottom, 1})});
        b.GetEdge1()->ReplaceRules({SC_edge_rule(holes)});
        EXP_edit_exp(*b.GetContourDepth(), "5");
        return b;
    }
};
