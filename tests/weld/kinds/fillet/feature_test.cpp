// What a build leaves with the feature: faces that can be found again, and what tells them apart.
#include "host/feature/bref.h"
#include "host/geometry/curve.h"
#include "host/part/attribute.h"
#include "host/weld/generic.h"
#include "joint.h"
#include "weld/base/geometry/display_info.h"
#include "weld/kinds/fillet/feature.h"

using namespace joint;
using Type = FILLWELD_face_type_t;

class FilletFeature : public InPart {
  protected:
    // The record that the builds write their labels and attributes to. Each test gets a fixture of
    // its own, so none of them sees the labels of another. The initializer needs the part, which
    // the base class provides before it runs.
    KYR::FEATURE_RECORD& frec = CM_create_frec(*KYR::OM::create<KYR::DIEDES_GENERIC_BODY_PARMS>(part), part);
};

TEST_F(FilletFeature, FacesStandForThoseThatTheyCameFrom) {
    const Plates plates = tee();
    Record r = weld(plates, 6, 6);
    r.frec = &frec;
    // The joint is 200 long, so 190 is left, which the faces below give in metres as 0.19.
    r.end.value = 10;
    const tag_t first = pxlook(plates.first[0]), second = pxlook(plates.second[0]), self = frec.ask_tag();
    // From what a face refers to, to its type. A face on a plate refers to that plate alone and
    // has no display info; the weld face refers to both. The two ends come from no plate, so they
    // refer to the feature itself, once or twice, to keep them apart.
    const std::map<std::vector<tag_t>, std::optional<Type>> expected = {
        {{first}, {}},
        {{second}, {}},
        {{first, second}, Type::weld},
        {{self}, Type::start_at_path_end},
        {{self, self}, Type::end},
    };
    // The second build has to find the labels of the first again.
    for (int build = 0; build < 2; ++build) {
        const BV_ENTITY_t body = FILLWELD_create_fillet_weld_body(r).body;
        std::map<std::vector<tag_t>, std::optional<Type>> found;
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(body)) {
            const auto info = FILLWELD_ask_display_info(f);
            found.emplace(FREF_label_find_refd_of_face(f, frec), info ? std::optional(info->type) : std::nullopt);
            if (info && info->type == Type::weld) { EXPECT_NEAR(info->length, 0.19, 1e-9); }
        }
        EXPECT_EQ(found, expected);
    }
    // Still five entries after two builds: had the second one made new labels, there would be
    // more.
    EXPECT_EQ(dynamic_cast<KYR::DIEDES_BODY_PARMS&>(*frec.GetParms()).GetLabelTable().size(), expected.size());
}

TEST_F(FilletFeature, CornersAreToldFromTheRestAndKeepTheirLabelsWhenTheWeldGrows) {
    Record r = weld(column(), 6, 6);
    r.frec = &frec;
    // Maps each corner to its label number. The key is the quadrant that the middle of the face
    // looks to, which stays the same however large the weld is, so it can tell which corner is
    // which without using the label.
    const auto corners = [&] { // by the way they look
        std::map<std::pair<bool, bool>, int> labels;
        for (const BV_ENTITY_t f : BV_BODY_ask_faces(FILLWELD_create_fillet_weld_body(r).body)) {
            const auto info = FILLWELD_ask_display_info(f);
            if (!info || info->type != Type::corner) continue;
            EXPECT_EQ(info->flow, FILLWELD_flow_t::v);
            // A corner is a quarter circle about the column's edge with the leg as its radius: 6 *
            // pi / 2 = 9.42, and 14.14 for the leg of 9.
            EXPECT_NEAR(info->length * 1000, r.face_set1.leg.value * std::numbers::pi / 2, 1e-2);
            EXPECT_EQ(FREF_label_find_refd_of_face(f, frec).size(), 3u);
            const Vector3 n = BVP_FACE_GetMidFaceNormal(f).normal;
            labels[{n.x > 0, n.y > 0}] = FREF_ask_face_label_of_face(f)->number;
        }
        return labels;
    };
    const auto before = corners();
    // Needed for the last check as well: two empty maps would be equal.
    EXPECT_EQ(before.size(), 4u);
    // The leg and the flag below are both changed before the second build, and the label numbers
    // may depend on neither.
    r.face_set1.leg.value = 9;
    r.start_vector_flag = false;
    EXPECT_EQ(corners(), before);
}

TEST_F(FilletFeature, SizesAreAttributesOfTheFeature) {
    using Standard = FILLWELD_standard;
    Record r = weld(tee(), 6, 4);
    r.frec = &frec;
    r.start.value = 10;
    const auto sizes = [&] {
        // The attributes are on the feature, so the body can go at once.
        BV_ENTITY_delete(FILLWELD_create_fillet_weld_body(r).body);
        std::map<std::string, double> all;
        KYR::Attr::Iterator attributes(frec.ask_tag());
        while (const auto a = attributes.GetNext())
            all[a->desc.title] = std::round(std::get<double>(a->value) * 1e6) * 1e-6;
        return all;
    };
    // Of the 200 the start takes 10, which leaves 190. Both legs are listed, as they differ and
    // the standard has not been changed yet.
    EXPECT_EQ(sizes(), (std::map<std::string, double>{{"First Leg", 6}, {"Second Leg", 4}, {"Segment Length", 190}}));
    // The 6 that was the first leg is now read as the throat, and no leg is listed any more.
    r.throat_toggle = true;
    r.contour_type = KYR::Weld::Contour::convex;
    r.contour.value = 1;
    for (const Standard s : {Standard::gb, Standard::iso}) {
        r.weld_standard = s;
        EXPECT_EQ(sizes(), (std::map<std::string, double>{
                               {"Throat Thickness", 6}, {"Contour Height", 1}, {"Segment Length", 190}}));
    }
    // The standard is still ISO from the loop, so the second leg of 4 is not listed although the
    // record holds it.
    r.throat_toggle = false;
    r.contour_type = KYR::Weld::Contour::none;
    r.start.value = 0;
    r.skip_weld = r.number_given = r.length_given = true;
    // Four segments of 20 leave 200 - 80 = 120 for three gaps: a spacing of 40 and a pitch of 20 +
    // 40 = 60.
    r.number.value = 4, r.length.value = 20;
    EXPECT_EQ(sizes(), (std::map<std::string, double>{
                           {"First Leg", 6}, {"Spacing", 40}, {"Segment Length", 20}, {"PITCH", 60}}));
}

TEST_F(FilletFeature, WeldThatDoesNotFollowItsPlatesKeepsItsBody) {
    auto& parms = dynamic_cast<KYR::DIEDES_GENERIC_BODY_PARMS&>(*frec.GetParms());
    // The item is set to zeros before the build, so the 200 read from place 4 afterwards can only
    // come from the build.
    parms.NeedItem<KYR::DIEDES_GENERIC_double_len>(8).Set({0, 0, 0, 0, 0, 0});
    Record r = weld(tee(), 6, 6);
    r.frec = &frec;
    r.associative = false;
    FILLWELD_create_fillet_weld_body(r);
    r.stored_path_length = parms.Item<KYR::DIEDES_GENERIC_double_len>(8)->Ask(4);
    EXPECT_NEAR(r.stored_path_length, 200, 1e-9);
    // The plate is taken away. A weld that followed its plates would have nothing to build from;
    // this one gives back the body it has, 6 * 6 / 2 * 200 = 3600.
    r.face_set1.collector = 0;
    EXPECT_NEAR(volume(FILLWELD_create_fillet_weld_body(r).body), 3600, 1e-3);
}

TEST_F(FilletFeature, FinishedWeldTellsItsRootAndWhereItsSymbolGoes) {
    Record r = weld(tee(), 6, 6);
    r.end = value(20);
    const FEATURE_RECORD& made = FREC_create(KYR::Weld::FilletWeldParms::ThisClass(), r);
    const auto [code, root] = FILLWELD_ask_intersection_curves_from_feature(made.ask_tag());
    ASSERT_EQ(code, 0);
    EXPECT_NEAR(root.path_length, 180, 1e-6);
    ASSERT_EQ(root.curves.size(), 1u);
    // The root starts at x = 250 and is 200 long on the whole joint, so it runs down to 50. The
    // limit of 20 makes this weld end at 70.
    EXPECT_NEAR(SWEEP_ask_ky_endpoints(root.curves[0]).start.x, 250, 1e-6);
    // A feature that is not a fillet weld has no root, and the answer is an empty list.
    EXPECT_TRUE(FILLWELD_ask_intersection_curves_from_feature(frec.ask_tag()).result.curves.empty());

    // The point asked from lies 10 beyond the end of the weld. The answer is the middle of the
    // slanted edge there: x = 70, and y = 7, z = 3 halfway between (4, 6) and (10, 0).
    const auto symbol = FILLWELD_ask_symbol_edge_of_body(FREC_ask_body_eid(made), {60, 12, 2});
    EXPECT_LT(distance(symbol.point, {70, 7, 3}), 1e-6);
    // The first normal is that of the end face, the second that of the slanted face, which leans
    // at 45 degrees because the legs are equal.
    EXPECT_NEAR(symbol.normal1.x, -1, 1e-9);
    EXPECT_NEAR(symbol.normal2.y, std::sqrt(0.5), 1e-9);
}
