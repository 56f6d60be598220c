// An assembly of three files: a plate in millimetres and a rib in inches make a frame, which the top part holds twice.
#pragma once
#include "host/kernel/primitives.h"
#include "host/kernel/topology.h"
#include "host/om/undo.h"
#include "host/part/body.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "host/system/error.h"
#include "tests/code_of.h"
#include "tests/folder.h"
#include "tests/host/axes.h"
#include <filesystem>
#include <functional>
#include <gtest/gtest.h>

namespace test {
inline Matrix4 turned(double degrees_about_z, Vector3 by) {
    const double c = std::cos(degrees_about_z * degrees), s = std::sin(degrees_about_z * degrees);
    return {{c, -s, 0, by.x, s, c, 0, by.y, 0, 0, 1, by.z, 0, 0, 0, 1}};
}
// A block of 100 x 50 x 10 mm, standing on the origin.
inline KYR::BREF& add_block(tag_t part) {
    return KYR::BREF::create(part, BV_BODY_create_solid_block({}, z, x, 0.1, 0.05, 0.01));
}
inline tag_t first_face(const KYR::BREF& body) { return pxlook(BV_BODY_ask_faces(body.ask_body()).front()); }

struct Folder : testing::Test {
    const TemporaryFolder dir;
};

struct Assembly : Folder {
    tag_t top{}, frame{}, plate{}, rib{};
    tag_t frame1{}, frame2{}; // the components
    tag_t face{};             // of the plate

    void SetUp() override {
        Folder::SetUp();
        plate = PART_create(dir / "plate.prt", 0);
        rib = PART_create(dir / "rib.prt", 1);
        face = first_face(add_block(plate));
        add_block(rib);
        frame = PART_create(dir / "frame.prt", 0);
        OCC_add_component(frame, dir / "plate.prt", turned(0, {10, 0, 0}), "PLATE");
        OCC_add_component(frame, dir / "rib.prt", turned(90, {0, 5, 0}), "RIB");
        top = PART_create(dir / "top.prt", 0);
        frame1 = OCC_add_component(top, dir / "frame.prt", {}, "FRAME 1");
        frame2 = OCC_add_component(top, dir / "frame.prt", turned(180, {1000, 0, 0}), "FRAME 2");
        CONTEXT_set_root_part_quiet(top);
    }
};
inline void expect_near(const Point3& a, const Point3& b) {
    EXPECT_LT(distance(a, b), 1e-9) << a.x << ' ' << a.y << ' ' << a.z;
}
} // namespace test
