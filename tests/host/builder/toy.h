// A small weld on the edges of a plate, and its builder.
#pragma once
#include "host/builder/jax_builder.h"
#include "host/jam/types.h"
#include "tests/toys/features.h"

namespace test {
using namespace KYR;

// Declares a weld feature, the builder that makes or edits it, and a fixture with a plate to weld
// on. The feature refers to its inputs, while the builder has them as Owned and gives them over in
// commit_feature. A test takes a builder from Plate, empty or filled, and the plate must exist
// before its top face and border can be looked up.
enum class Contour { None, Convex };
class SeamParms : public FEATURE_PARMS {
    OM_BEGIN(SeamParms, FEATURE_PARMS)
    OM_ATTRIBUTE(1, OM::Ref<SC_collector>, Faces, m_faces)
    OM_ATTRIBUTE(2, OM::Ref<SC_section>, Edges, m_edges)
    OM_ATTRIBUTE(3, OM::Ref<EXP_expression>, Leg, m_leg)
    OM_PUBLIC
    BodyResult CreateBody(FEATURE_RECORD&, BuildMode) override; // volume = length of the edges · leg² / 2
};

// no_leg comes from the builder's validation, failed from its commit and no_face from building the
// body.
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
    OM_PUBLIC
    void InitCreate(CM_part*, FEATURE_RECORD*);
    // A new builder starts with a leg of 0, so it does not pass until a positive leg has been set.
    int validate_nothrow() override { return m_leg->ask_value() > 0 ? 0 : no_leg; }
    int commit_feature(FEATURE_RECORD*&) override;
    void ConvertFrecToBuilderData(FEATURE_RECORD*) override;
    void Notify(OM::TaggedObject* changed) override;

  protected:
    // The code is copied when this is called, and the returned function writes that copy back
    // later. It holds a bare this, so it must not outlive the builder.
    std::function<void()> KeepResults() override {
        return [this, code = m_pathCode] { SetPathCode(code); };
    }
};

struct Plate : toy::PartTest { // 200 x 100 x 10 mm
    void SetUp() override {
        PartTest::SetUp();
        plate = toy::make<toy::Plate>({{"200", "100", "10", "0"}});
        UPDATE_do_update();
        top = toy::face_towards(*plate, toy::up);
        // These are the middles of the four edges at the height of 10 mm: half of 200 mm is 0.1,
        // half of 100 mm is 0.05. Their order makes border run counter-clockwise.
        for (const Point3& p : {Point3{0.1, 0, 0.01}, {0.2, 0.05, 0.01}, {0.1, 0.1, 0.01}, {0, 0.05, 0.01}})
            border.push_back(edge_at(p));
    }
    tag_t edge_at(const Point3& middle) const; // in metres
    SeamBuilder* builder(FEATURE_RECORD* edited = nullptr) const {
        return OM::Factory<SeamBuilder>::Create(nullptr, edited);
    }
    SeamBuilder* filled_builder() const;

    FEATURE_RECORD* plate{};
    tag_t top{};     // face
    tag_list border; // its edges, counter-clockwise
};
} // namespace test
JA_ENUM(test::Contour, "QVOpen.Test.SeamBuilder.EnumContour", "None, Convex")
