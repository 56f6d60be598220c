// A work part for queries that take host objects.
#pragma once
#include "host/part/body.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "tests/shapes/shapes.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <unistd.h>

// Gives each test a fresh work part and the means to bring kernel bodies into it or to place it in
// an assembly. The part is made as a member, so it exists before the constructor's body makes it
// the root part. Files are named after the running test and the process, so that tests running
// side by side do not share one.
class InPart : public testing::Test {
  protected:
    static std::filesystem::path file(const std::string& name) {
        const std::string test = testing::UnitTest::GetInstance()->current_test_info()->name();
        return std::filesystem::temp_directory_path() / (test + name + std::to_string(getpid()) + ".prt");
    }
    static tag_t host(BV_ENTITY_t face_or_body) { // the body goes into the part
        const bool face = BV_ENTITY_ask_class(face_or_body) == BV_CLASS::face;
        const BV_ENTITY_t body = face ? BV_FACE_ask_body(face_or_body) : face_or_body;
        // A body that already has a host object is not added again, so several of its faces can be
        // asked for in turn.
        if (!pxlook(body)) KYR::BREF::create(0, body);
        return pxlook(face_or_body);
    }
    tag_t assemble(const Vector3& place) { // the part becomes the component of a new work part
        const tag_t assembly = PART_create(file("assembly"), 0);
        CONTEXT_set_root_part_quiet(assembly);
        // The component is added by its file name, so the part has to be on disk first.
        PART_save(part);
        OCC_add_component(assembly, file("part"), get_translation_matrix(place.x, place.y, place.z), "PLATE");
        return assembly;
    }
    InPart() { CONTEXT_set_root_part_quiet(part); }
    // Removing a file that was never written is no error, so tests need not save.
    ~InPart() override { std::filesystem::remove(file("part")); }
    const tag_t part = PART_create(file("part"), 0);
};
