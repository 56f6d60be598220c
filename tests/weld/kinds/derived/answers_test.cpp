// What transformed and compound welds answer to other libraries, and compound welds of older releases.
#include "host/annotation/objects.h"
#include "host/feature/commands.h"
#include "host/kernel/measure.h"
#include "host/part/udobj.h"
#include "host/ui/display.h"
#include "host/ui/listing.h"
#include "tests/weld/kinds/fillet/commit.h"
#include "weld/base/commit/symbol.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/geometry/owned.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/derived/compound_builder.h"
#include "weld/kinds/derived/conversion.h"
#include "weld/kinds/derived/faults.h"
#include "weld/kinds/derived/transform_builder.h"

using namespace joint;
using namespace KYR;
using Weld::CompoundWeld;
using Weld::Transform;

namespace {
// Puts a web on a base plate and checks fillets along it that are mirrored, chained, converted or
// joined to a compound. A test starts from fillet and hands its feature to mirrored, which also
// takes a copy again and so builds a chain. older_compound writes the kind of object that the
// conversion has to read, with links to weld sets instead of features. Results are read from the
// parameters of the feature that was made. Features are held as plain pointers, so the test that
// reloads its part looks them up anew.
class OnATee : public InPart { // the web stands on y = 0
  protected:
    OnATee() {
        // The title under which the part number is stored is asked from the preferences, so these
        // are populated first.
        WELD_pref_populate_udo_data();
        Attr::SetUserAttribute(part, WELD_ask_pref_conn_part_num_title(), "4711");
    }
    // Members are initialised before the constructor's body runs and in the order of declaration,
    // so both plates stand before the part gets its number.
    const BV_ENTITY_t base = plate(), wall = web();
    FEATURE_RECORD* fillet(const Vector3& side) const {
        return commit({{face_towards(base, Z)}, {face_towards(wall, side)}}).front();
    }
    // The plane is normal to Y, so a mirror at y takes a point at p to 2 * y - p. The builder is
    // destroyed before the feature is looked up from the tag that Commit returned.
    FEATURE_RECORD* mirrored(const FEATURE_RECORD* weld, double y = 0, Weld::ConnectedPartMethods method = {}) const {
        auto* plane = OM::create<PLANE>(part);
        plane->SetOrigin({0, y, 0});
        plane->SetDirection(Y);
        auto* b = WeldJA::TransformBuilderFactory::Create(nullptr, nullptr);
        b->GetFeatures()->Add(weld->ask_tag());
        b->SetMirrorPlane(plane->ask_tag());
        b->SetConnectedPartMethod(method);
        const tag_t made = b->Commit();
        b->Destroy();
        return OM::find_as<FEATURE_RECORD>(made);
    }
    // The links go in by the order of the argument, so {left, right} puts left on side 1 and right
    // on side 2.
    tag_t older_compound(const std::vector<FEATURE_RECORD*>& welds) const { // the first is on side 1
        UDOBJ_data_t data{{1, 0}, {}, {}, {}};
        for (const FEATURE_RECORD* f : welds) data.links.push_back(Weld::SetOf(*f)->ask_tag());
        const tag_t object = UDOBJ_create_udo(part, UDOBJ_create_class("Compound Weld"));
        UDOBJ_edit_data(object, data);
        return object;
    }
    // Logging marks the feature for deletion, and the update carries it out and lets the dependent
    // features react.
    static void remove(const FEATURE_RECORD* f) {
        UPDATE_log_object_to_delete(f->ask_tag());
        UPDATE_do_update();
    }
};
} // namespace

TEST_F(OnATee, AMirrorFindsTheOtherFaceOfTheWebByBothMethods) {
    using enum Weld::ConnectedPartMethods;
    const FEATURE_RECORD* weld = fillet(Y);
    for (const auto method : {TransformBody, ParentFaces}) {
        Transform& copy = *parms_of<Transform>(mirrored(weld, 0, method));
        // The floor maps onto itself in the mirror at y = 0, while the face towards Y becomes the
        // one towards -Y. Both methods have to name the same faces in the same order.
        EXPECT_EQ(copy.AskParentFaces().faces,
                  (std::vector<tag_list>{{pxlook(face_towards(base, Z))}, {pxlook(face_towards(wall, -Y))}}));
        EXPECT_EQ(copy.GetChecksumCode(), 0);
        EXPECT_FALSE(copy.IsBroken());
    }
    EXPECT_EQ(parms_of<Transform>(mirrored(weld, 20))->GetChecksumCode(),
              Fault::copy_without_faces); // no web stands there
}

TEST_F(OnATee, AChainLeadsToItsRootAndKeepsItsNameWithoutIt) {
    FEATURE_RECORD *weld = fillet(Y), *once = mirrored(weld), *twice = mirrored(once, 10);
    Transform& outer = *parms_of<Transform>(twice);
    EXPECT_EQ(outer.GetWeldFrec(), once);
    EXPECT_EQ(outer.GetTopWeldFrec(), weld);
    EXPECT_TRUE(Transform::IsFilletTransform(twice) && !Transform::IsGrooveTransform(twice));
    EXPECT_EQ(Transform::GetWeldFeatureType(weld), 0);
    EXPECT_EQ(Transform::GetDesignFeatureIcon(weld), "qv_weldpt_parent");
    // Two mirrors make a shift: y goes to -y at the first plane and to 20 + y at the second, which
    // is 0.02 in metres. Moving back by as much must leave the identity, which shows that
    // CreateTrans covers the chain from its root.
    EXPECT_TRUE(MTX4_is_identity(concat_matrices(get_translation_matrix(0, -0.02, 0), outer.CreateTrans()), 1e-12));

    // The preview is built from the body of the first copy and the data of the second, and has to
    // land where the committed body lies.
    const Weld::OwnedList preview(Transform::CreateBodyFromData(FREC_ask_body_eids(*once), outer.Read()));
    EXPECT_LT(distance(BV_TOPOL_find_box(preview.get()[0]).lo, BV_TOPOL_find_box(body_of(twice)).lo), 1e-9);

    EXPECT_EQ(Weld::KindThere(FREC_ask_body_eid(*twice)), Weld::Kind::fillet);
    remove(weld);
    // With the root gone there is no fillet left to ask, so the kind and the name prefix must come
    // from what the copies keep themselves.
    EXPECT_EQ(Weld::KindThere(FREC_ask_body_eid(*twice)), Weld::Kind::fillet);
    EXPECT_EQ(outer.ask_name_prefix(), "Fillet Mirror");
    EXPECT_EQ(Transform::GetWeldFeatureType(twice), 0);
}

TEST_F(OnATee, AConvertedWeldKeepsItsPlaceInTheOrder) {
    FEATURE_RECORD *weld = fillet(Y), *copy = mirrored(weld), *later = mirrored(copy, 10);
    // Converting gives the copy a weld set of its own, which has to come directly after it and
    // before the mirrors that depend on it, whether they were made earlier or later.
    Weld::ConvertTransformWelds(std::array{copy->ask_tag()});
    FEATURE_RECORD* last = mirrored(copy, 20);
    EXPECT_EQ(FREC_ask_features_after_frec(*copy), (std::vector{Weld::SetOf(*copy), later, last}));
    EXPECT_EQ(weld->GetParms()->ask_icon(), "qv_weldpt_fillet");

    FREC_reorder({&later, 1}, *last, FREC_place::after);
    // Both mirrors are derived from the copy, so it cannot move behind them. The refused call must
    // leave the order as the first reordering made it.
    EXPECT_THROW(FREC_reorder({&copy, 1}, *last, FREC_place::after), Error::Exception);
    EXPECT_EQ(FREC_ask_features_after_frec(*copy), (std::vector{Weld::SetOf(*copy), last, later}));
}

TEST_F(OnATee, AnEmptyCommitConvertsOlderCompoundWelds) {
    FEATURE_RECORD *left = fillet(-Y), *right = fillet(Y);
    older_compound({left, right});
    const CompoundWeld::Sides sides{tag_list{left->ask_tag()}, {right->ask_tag()}};
    // The stored object has left on side 1. Asking with the sides exchanged must be told apart
    // from a plain match.
    EXPECT_EQ(CompoundWeld::IsMatchingExistingUdoObjects({sides[1], sides[0]}), Fault::same_compound_swapped);
    // The part is saved, closed and loaded again so that the conversion works on what was stored.
    // The feature pointers from before are not used after this.
    PART_save(part);
    PART_close(part);
    CONTEXT_set_root_part_quiet(part = PART_load(file()));
    std::filesystem::remove(file());

    auto* b = WeldJA::CompoundWeldBuilderFactory::Create(nullptr, nullptr);
    // No welds were given, so the commit converts what it finds and returns 0 because it makes no
    // compound of its own.
    EXPECT_EQ(b->Commit(), 0u);
    b->Destroy();
    EXPECT_FALSE(CompoundWeld::HasUdoCompoundWelds(part));
    const auto* made = parms_of<CompoundWeld>(FREC_ask_all_frecs_of_part(part).back());
    ASSERT_TRUE(made);
    // A product of 1 means that each side holds exactly one weld.
    EXPECT_EQ(made->GetSide1Welds().size() * made->GetSide2Welds().size(), 1u);
}

TEST_F(OnATee, AnOlderCompoundWeldThatBreaksTheRulesIsKept) {
    FEATURE_RECORD *left = fillet(-Y), *right = fillet(Y);
    // This one has nothing on side 2 and cannot become a compound weld, so it stays as it is and
    // is listed. The empty one goes away, and the one with both sides is converted.
    const tag_t lone = older_compound({left});
    older_compound({});
    older_compound({left, right});
    CompoundWeld::ConvertUdoCompoundWelds(part);
    EXPECT_EQ(CompoundWeld::GetUdoCompoundWelds(), tag_list{lone});
    EXPECT_EQ(CompoundWeld::FindOwningCompoundWelds(right->ask_tag()).size(), 1u);
    EXPECT_TRUE(LISTUI_ask_text().ends_with("Side 1 Configuration:\n  SPW1\n")) << LISTUI_ask_text();

    auto* b = WeldJA::CompoundWeldBuilderFactory::Create(nullptr, nullptr);
    // The older object that is left cannot be converted and no welds were given, so the commit
    // throws. The builder stays usable, and the welds added next are committed with it.
    EXPECT_THROW(b->Commit(), Error::Exception) << "there is nothing else to do";
    b->GetSide1Welds()->Add(left->ask_tag());
    b->GetSide2Welds()->Add(right->ask_tag());
    EXPECT_NE(b->Commit(), 0u);
    b->Destroy();
    EXPECT_EQ(CompoundWeld::GetUdoCompoundWelds(), tag_list{lone});
}

TEST_F(OnATee, ACompoundWeldOwnsItsWeldsUntilItFails) {
    FEATURE_RECORD *left = fillet(-Y), *right = fillet(Y), *stranger = fillet(Y);
    // The stranger lies where right does and differs in its connected parts, which is enough to
    // keep it out of the compound.
    Weld::WriteConnectedPartTitles(stranger->ask_tag(), std::array<std::string, 1>{"another"});
    auto* b = WeldJA::CompoundWeldBuilderFactory::Create(nullptr, nullptr);
    b->GetSide1Welds()->Add(left->ask_tag());
    // Side 1 already holds left, which lies on the other face of the web than right. A weld that
    // is on one side cannot be added to the other either.
    EXPECT_FALSE(b->IsValidWeldToAdd(right->ask_tag(), 1));
    EXPECT_FALSE(b->IsValidWeldToAdd(left->ask_tag(), 2));
    EXPECT_FALSE(b->IsValidWeldToAdd(stranger->ask_tag(), 2));
    EXPECT_TRUE(b->IsValidWeldToAdd(right->ask_tag(), 2));
    b->GetSide2Welds()->Add(right->ask_tag());
    b->SetStaggered(true);
    b->SetStandardValid(false);
    EXPECT_EQ(b->validate_nothrow(), Fault::standard_not_valid);
    b->SetStandardValid(true);
    FEATURE_RECORD& both = *OM::find_as<FEATURE_RECORD>(b->Commit());
    b->Destroy();

    // The owner is found from the weld set here and from the weld itself further below.
    const auto info = CompoundWeld::FindOwningCompoundWeldAndSideInfo(Weld::SetOf(*right)->ask_tag());
    ASSERT_TRUE(info);
    EXPECT_TRUE(info->owner == &both && info->staggered);
    EXPECT_EQ(both.GetParms()->GetUIParents(both).at(1).label, "Side 2: Fillet");
    parms_of<CompoundWeld>(&both)->Highlight(both, true);
    EXPECT_EQ(DSS_HILT_ask_highlighted(), (tag_list{FREC_ask_body_eid(*left), FREC_ask_body_eid(*right)}));

    // A compound needs both sides. Once left is gone it fails and gives up right, which is then
    // free again.
    remove(left);
    EXPECT_EQ(both.AskLastError(), Fault::no_compound_configuration);
    EXPECT_TRUE(CompoundWeld::FindOwningCompoundWelds(right->ask_tag()).empty());
}

TEST_F(OnATee, LabelsOfWeldsAreToldFromOthers) {
    const tag_t weld = fillet(Y)->ask_tag();
    EXPECT_TRUE(WeldAnnotation_IsWeldLabel(Annot::CreateLabel(part, {.weld = weld, .context = Annot::Context::weld})));
    // A label that merely refers to a weld is not enough, since its context has to be the weld
    // too. The weld itself and a null tag must be answered with false.
    for (const tag_t other : {Annot::CreateLabel(part, {.weld = weld}), weld, tag_t{0}})
        EXPECT_FALSE(WeldAnnotation_IsWeldLabel(other));
}
