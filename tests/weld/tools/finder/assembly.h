// An assembly whose components are single bodies, each in a file of its own, and fillet welds between them.
#pragma once
#include "host/part/occurrence.h"
#include "tests/shapes/shapes.h"
#include "tests/toys/features.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/plates/gathering.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/fillet/builder.h"

namespace assembly {
using namespace KYR;
using namespace shapes;

// Builds solids from corners in millimetres, stores each in a part file of its own, and places
// them as components so that they appear where they were drawn. The usual path is block, perhaps
// combined, then add, which answers the component. face picks one of its faces by a nearby point,
// fillet welds two such faces, and find tells which faces a weld gathers. All of them work on the
// part of the fixture, and block needs lo below hi in x, y and z.
inline BV_ENTITY_t block(const Point3& lo, const Point3& hi) { // corners in millimetres
    return BV_BODY_create_solid_block(at((lo.x + hi.x) / 2, (lo.y + hi.y) / 2, lo.z), Z, X, (hi.x - lo.x) * mm,
                                      (hi.y - lo.y) * mm, (hi.z - lo.z) * mm);
}
// The result is left in a. Another boolean with the signature of BV_unite may be given in its
// place.
inline BV_ENTITY_t combined(BV_ENTITY_t a, BV_ENTITY_t b, decltype(BV_unite) how = BV_unite) {
    BV_BODY_boolean_2(a, b, {how});
    return a;
}

class Assembly : public toy::PartTest {
  protected:
    void SetUp() override {
        PartTest::SetUp();
        // The title is stored before any component exists, so that the NUMBER which add writes is
        // the one by which parts are told apart.
        Weld::Preferences preferences = Weld::AskPreferencesOf(part);
        preferences[Weld::Preference::conn_part_num_title] = "NUMBER";
        Weld::StorePreferences(part, preferences);
    }

    // The body is given where the assembly shall show it. In its file it lies elsewhere, and turned.
    tag_t add(const std::string& number, BV_ENTITY_t body, int units = 0) {
        // The component is turned by a quarter about z and moved, so x, y, z in the file appears
        // at 30 - y, x - 70, z + 5. A corner wanted at the origin is thus stored at 70, 30, -5.
        const Matrix4 place{{0, -1, 0, 30, 1, 0, 0, -70, 0, 0, 1, 5, 0, 0, 0, 1}};
        Matrix4 back = inverse(place);
        // Entries 3, 7 and 11 are the shift. They are scaled because the body has the modeller's
        // units, while the component is placed in millimetres.
        for (const std::size_t i : {3, 7, 11}) back.m[i] *= mm;
        BV_BODY_transform(body, BV_TRANSF_create(back));
        // Files are named by a counter and not by the number, which may be empty or occur twice.
        const auto file = dir / (std::to_string(++m_files) + ".prt");
        const tag_t own = PART_create(file, units);
        BREF::create(own, body);
        CM_create_brep_frecs(own);
        // An empty number leaves the part without the attribute, which gives a component that
        // names no part number.
        if (!number.empty()) Attr::SetUserAttribute(own, "NUMBER", number);
        UPDATE_do_update();
        // The part has to be complete and saved here, as the component is added by its file.
        PART_save(own);
        OCC_add_component(part, file, place, number);
        return OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(part)).back();
    }
    static void remove(tag_t component) { // with its file
        // The part and its path are asked for first, since the component can no longer tell them
        // once it is removed.
        const tag_t own = OCC_ask_prototype_of_occ(component);
        const auto file = PART_ask(own).ask_file();
        OCC_remove_component(OCC_ask_instance(component));
        UPDATE_do_update();
        PART_close(own);
        std::filesystem::remove(file);
    }
    static tag_t face(tag_t component, const Point3& near) {
        // A component holds a single body, so the first one found is the one meant. Its faces are
        // occurrences, and the point is given in the assembly.
        const tag_list faces = ES_solid_ask_faces(OCC_cycle_ents_in_part_occ(component, 70).at(0));
        return faces.at(static_cast<std::size_t>(FaceFinder(tag_span(faces)).nearest(near)->index));
    }

    using Builder = WeldJA::FilletBuilder;
    static std::vector<FEATURE_RECORD*> fillet(tag_t first, tag_t second,
                                               const std::function<void(Builder&)>& more = {}) {
        Builder* b = WeldJA::FilletBuilderFactory::Create(nullptr, nullptr);
        b->SetThroatThickToggle(false);
        b->SetAssociative(true);
        EXP_edit_exp(*b->GetFirstLeg(), "5");
        b->GetFaceSet1()->ReplaceRules({SC_face_rule({&first, 1})});
        b->GetFaceSet2()->ReplaceRules({SC_face_rule({&second, 1})});
        // The caller's changes come last before the commit, so they can override the settings made
        // above.
        if (more) more(*b);
        b->Commit();
        // One commit may make several welds. They are read from the feature before the builder is
        // destroyed.
        const auto welds = Weld::SetMembers<Weld::FilletWeldParms>(*b->get_frec());
        b->Destroy();
        return welds;
    }

    // Meant to be handed to fillet as its last argument.
    static void intermittent(Builder& b) { // three segments of 10
        b.SetToggleCreateSkipWelds(true);
        b.SetEnumMethod(Builder::EnumSkipWeldMethod::NumberLength);
        EXP_edit_exp(*b.GetSegmentLength(), "10");
    }

    using Found = std::vector<std::pair<tag_t, int>>; // faces with their codes
    static std::vector<Found> find(tag_t weld) {
        std::vector<Found> sets;
        // The gathering is made anew for each call, and the sets keep its order.
        for (const WELD_ADV_face_set& set : Weld::WeldGathering().Gather(weld).face_sets) {
            Found& found = sets.emplace_back();
            for (const WELD_ADV_FACE_s& f : set) found.emplace_back(f.object.tag, f.object.code);
        }
        return sets;
    }

  private:
    int m_files = 0;
};
} // namespace assembly
