// What a build leaves with the feature: faces that can be found again, and what tells them apart.
#include "host/feature/bref.h"
#include "host/feature/generic.h"
#include "joint.h"
#include "weld/geometry/display_info.h"

using namespace joint;
using Type = FILLWELD_face_type_t;

// Builds the same weld twice for one feature and looks up what each face of the body is labelled
// with. The labels are lists of tags, of the plates' faces or of the feature itself, and the
// display info adds the type of face. The feature record is shared by both builds, so its label
// table shows whether the second one reused the labels.
class FilletFeature : public InPart {
  protected:
    KYR::FEATURE_RECORD& frec = CM_create_frec(*KYR::OM::create<KYR::DIEDES_GENERIC_BODY_PARMS>(part), part);
};

TEST_F(FilletFeature, FacesStandForThoseThatTheyCameFrom) {
    const Plates plates = tee();
    Record r = weld(plates, 6, 6);
    r.frec = &frec;
    r.end.value = 10;
    const tag_t first = pxlook(plates.first[0]), second = pxlook(plates.second[0]), self = frec.ask_tag();
    const std::map<std::vector<tag_t>, std::optional<Type>> expected = {
        {{first}, {}},
        {{second}, {}},
        {{first, second}, Type::weld},
        {{self}, Type::start_at_path_end},
        {{self, self}, Type::end},
    };
    for (int build = 0; build < 2; ++build) {
        const BV_ENTITY_t body = FILLWELD_create_fillet_weld_body(r).body;
        std::map<std::vector<tag_t>, std::optional<Type>> found;
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(body)) {
            const auto info = FILLWELD_ask_display_info(f);
            found.emplace(FREF_label_find_refd_of_face(f, frec), info ? std::optional(info->type) : std::nullopt);
            // The path of 200 loses the 10 kept free at its end.
            if (info && info->type == Type::weld) { EXPECT_NEAR(info->length, 190, 1e-6); }
        }
        EXPECT_EQ(found, expected);
    }
    // Five labels after two builds mean that the second added none.
    EXPECT_EQ(dynamic_cast<KYR::DIEDES_BODY_PARMS&>(*frec.GetParms()).GetLabelTable().size(), expected.size());
}
