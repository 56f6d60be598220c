// A plate that can be resized, drilled and slotted, and a small weld on it with its builder.
#pragma once
#include "host/builder/jax_builder.h"
#include "host/jam/types.h"
#include "host/kernel/modify.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "tests/geometry/fixture.h"

namespace test {
using namespace KYR;

// Declares a plate and a weld as features, the weld's builder, and a fixture that sets up the
// plate for tests. The weld's parms refer to its faces, edges and leg, while the builder owns
// these until a commit passes them on. The fixture creates the plate, updates the part and then
// finds the top face and its border by their middles, from which its filled builder starts.
class PlateParms : public FEATURE_PARMS { // in metres
    OM_BEGIN(PlateParms, FEATURE_PARMS)
    OM_ATTRIBUTE(1, double, Length, m_length, 0.2)
    OM_ATTRIBUTE(2, double, Width, m_width, 0.1)
    OM_ATTRIBUTE(3, bool, Drilled, m_drilled)
    OM_ATTRIBUTE(4, bool, Slotted, m_slotted) // across the top
    OM_ATTRIBUTE(5, bool, Turned, m_turned)   // half round
    OM_END
  public:
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override;
};

enum class Contour { None, Convex };
class SeamParms : public FEATURE_PARMS {
    OM_BEGIN(SeamParms, FEATURE_PARMS)
    OM_ATTRIBUTE(1, OM::Ref<SC_collector>, Faces, m_faces)
    OM_ATTRIBUTE(2, OM::Ref<SC_section>, Edges, m_edges)
    OM_ATTRIBUTE(3, OM::Ref<EXP_expression>, Leg, m_leg)
    OM_END
  public:
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override; // volume = length of the edges · leg² / 2
};

inline constexpr int no_leg = 3630083, failed = 3630022, no_face = 3630056;
class SeamBuilder : public JAX_FEAT_BUILDER {
    OM_BEGIN(SeamBuilder, JAX_FEAT_BUILDER)
    OM_JOURNAL_CLASS("QVOpen.Test.SeamBuilder")
    OM_ATTRIBUTE(1, OM::Owned<SC_collector>, Faces, m_faces)
    OM_ATTRIBUTE(2, OM::Owned<SC_section>, Edges, m_edges)
    OM_ATTRIBUTE(3, OM::Owned<EXP_expression>, Leg, m_leg)
    OM_ATTRIBUTE(4, Contour, ContourType, m_contour) // convex: fails when the feature is there already
    OM_ATTRIBUTE(5, int, PathCode, m_pathCode)
    OM_ATTRIBUTE(6, OM::Ref<OM::Object>, SeedFace, m_seedFace)
    OM_END
  public:
    void InitCreate(CM_part*, FEATURE_RECORD*);
    // The leg of a new builder is 0 and is refused here until it is set; an empty set of faces
    // comes up only later, in SeamParms::CreateBody.
    int validate_nothrow() override { return m_leg->ask_value() > 0 ? 0 : no_leg; }
    int commit_feature(FEATURE_RECORD*&) override;
    void ConvertFrecToBuilderData(FEATURE_RECORD*) override;
    void Notify(OM::TaggedObject* changed) override;

  protected:
    // The code is copied when this is called and written back when the returned function runs, so
    // it outlasts what resets the builder in between. The function holds this, so the builder must
    // still exist by then.
    std::function<void()> KeepResults() override {
        return [this, code = m_pathCode] { SetPathCode(code); };
    }
};

double volume(const FEATURE_RECORD*); // mm³

class Plate : public InPart {
  protected:
    explicit Plate(int units = 0) : InPart(units) {
        auto& parms = *OM::create<PlateParms>(part);
        plate = DIEENG_CreateFrecWithParmsForWelds(parms).frec;
        // The lookups below measure the plate's body, so the update has to come first.
        UPDATE_do_update();
        top = at({0, 0, 0.01});
        // These are the middles of the sides at y -0.05, x 0.1, y 0.05 and x -0.1. The edges are
        // 200, 100, 200 and 100 mm long, so the first two make 300 and all four 600.
        for (const Point3& p : {Point3{0, -0.05, 0.01}, {0.1, 0, 0.01}, {0, 0.05, 0.01}, {-0.1, 0, 0.01}}) border.push_back(at(p));
    }
    PlateParms& parms() const { return *parms_of<PlateParms>(plate); }
    // For use after a change made through parms(): the plate is logged, then updated, and an
    // update that fails also fails the test.
    void rebuild() const {
        UPDATE_log_object_to_update(plate->ask_tag());
        EXPECT_EQ(UPDATE_do_update().code, 0);
    }
    tag_t at(const Point3&) const; // the face or edge with its middle there, in metres; 0: none
    SeamBuilder* builder(FEATURE_RECORD* edited = nullptr) const { return OM::Factory<SeamBuilder>::Create(nullptr, edited); }
    SeamBuilder* filled_builder() const {
        SeamBuilder* b = builder();
        b->GetFaces()->AddRule(SC_face_rule({&top, 1}));
        b->GetEdges()->AddRule(SC_edge_rule(border));
        EXP_edit_exp(*b->GetLeg(), "5");
        return b;
    }
    std::size_t objects() const { return OM::objects_of(part, OM::Object::ThisClass()).size(); }

    FEATURE_RECORD* plate{};
    tag_t top{};     // face
    tag_list border; // its edges, counter-clockwise
};
} // namespace test
// The names stand in the same order as the enumerators.
JA_ENUM(test::Contour, "QVOpen.Test.SeamBuilder.EnumContour", "None, Convex")
