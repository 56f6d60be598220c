// Small features on real bodies: a plate, cuts that change it in place, and a weld with a body of its own.
#pragma once
#include "host/feature/bref.h"
#include "host/feature/fset.h"
#include "host/kernel/measure.h"
#include "host/kernel/modify.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "host/weld/generic.h"
#include "tests/folder.h"
#include "tests/shapes/shapes.h"
#include <filesystem>
#include <gtest/gtest.h>

namespace toy {
using shapes::mm;
inline constexpr int too_wide = 3630138, too_high = 3630014, face_missing = 670077, retained = 3630154;

struct Data : KYR::ApplData {
    Data(std::vector<std::string> f, std::vector<tag_t> o = {}) : formulas(std::move(f)), objects(std::move(o)) {}
    std::vector<std::string> formulas;
    std::vector<tag_t> objects;
};
// Item 0: lengths; item 1: what it is made on.
class Feature : public KYR::DIEDES_GENERIC_BODY_PARMS {
    OM_BEGIN(Feature, KYR::DIEDES_GENERIC_BODY_PARMS)
    OM_PUBLIC
    int populate_parms(FEATURE_RECORD*, KYR::ApplData&, int mode) override;
    double length(int i) { return GetSingleDieDesItems<KYR::ItemKind::ExpressionLen>(0, i)->ask_value() * mm; }
    tag_t object(int i = 0) { return GetSingleDieDesItems<KYR::ItemKind::Tag>(1, i); }
    KYR::BREF* picked_body(); // null while the picked face does not exist
};

class Plate : public Feature { // x, y, z; from the origin into the positive; then turned about z by so many degrees
    OM_BEGIN(Plate, Feature)
    OM_PUBLIC
    std::string appl_generic_name() override { return "TOY_PLATE"; }
    KYR::BodyResult appl_create_body(KYR::ApplData&) override;
};
class Comb : public Feature { // a plate of 200 x 50 x 10 with ribs: for each its place, thickness and height
    OM_BEGIN(Comb, Feature)
    OM_PUBLIC
    KYR::BodyResult appl_create_body(KYR::ApplData&) override;
};
class Cut : public Feature { // takes a block out of the picked body: x, y, z of its low corner and its high one
    OM_BEGIN(Cut, Feature)
    OM_PUBLIC
    std::vector<KYR::BREF*> ask_modifying_brefs(FEATURE_RECORD&) override;
    int ApplyFeature(FEATURE_RECORD&, KYR::BuildMode) override;

  protected:
    virtual BV_ENTITY_t tool(const KYR::BREF& body);
};
class Bevel : public Cut { // width, depth; along the far end of the plate
    OM_BEGIN(Bevel, Cut)
    OM_PUBLIC
  protected:
    BV_ENTITY_t tool(const KYR::BREF& body) override;
};
class Drill : public Cut { // x, y, radius; through the whole body
    OM_BEGIN(Drill, Cut)
    OM_PUBLIC
  protected:
    BV_ENTITY_t tool(const KYR::BREF& body) override;
};
class Bead : public Feature { // leg; a square bar on the picked face, as long as the face in x
    OM_BEGIN(Bead, Feature)
    OM_PUBLIC
    std::string appl_generic_name() override { return "TOY_BEAD"; }
    bool DependsOnWholeBodies(FEATURE_RECORD&) override { return false; }
    int check_data(KYR::ApplData&) override;
    KYR::BodyResult appl_create_body(KYR::ApplData&) override;
    int appl_post_update(FEATURE_RECORD&) override;
};

template <class T> FEATURE_RECORD* make(Data d) { return &FREC_create(T::ThisClass(), d); }
double volume(const FEATURE_RECORD&); // of its first body, in mm³; 0 without one
EXP_expression& formula(const FEATURE_RECORD&, int i);
tag_t face_towards(const FEATURE_RECORD&, const Vector3& direction); // the outermost flat face of its first body

struct PartTest : testing::Test {
    const TemporaryFolder dir;
    tag_t part = 0;
    ~PartTest() override { // the next test may save all that is open
        for (const tag_t open : PART_ask_all_loaded()) PART_close(open);
    }
    void SetUp() override {
        part = PART_create(dir / "part.prt", 0);
        CONTEXT_set_root_part_quiet(part);
    }
    std::size_t count() const { return KYR::OM::objects_of(part, KYR::OM::Object::ThisClass()).size(); }
};
inline const Vector3 up{0, 0, 1}, far{1, 0, 0};
} // namespace toy
