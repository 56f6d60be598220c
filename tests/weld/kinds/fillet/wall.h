// A wall on a plate, and fillet builders for the joint between them.
#pragma once
#include "host/annotation/preferences.h"
#include "host/system/library.h"
#include "tests/toys/features.h"
#include "weld/base/feature/feature_set.h"
#include "weld/kinds/fillet/builder.h"

using namespace KYR;
using Weld::FilletWeldParms;
using WeldJA::FilletBuilder;
using Features = std::vector<FEATURE_RECORD*>;

// Gives fillet tests a plate, a wall on it and short steps to weld the two. SetUp makes both
// blocks anew, builder() picks the plate's upward face and the wall's forward one, skip() and
// limit() refine the values, and commit() ends the builder and hands back the feature set. From
// that set welds() and volumes() read the members, while edit() opens a feature again in a new
// builder.
inline constexpr Vector3 forward{1, 0, 0};

class FilletWeld : public toy::PartTest { // a wall of 10 stands on a plate; they meet along 100 mm
  protected:
    void SetUp() override {
        System::InitializeLibraries();
        PartTest::SetUp();
        // The preferences are global, so without this reset a change made by one test would reach
        // the next.
        ANN_GBL_preferences() = {};
        plate = toy::make<toy::Plate>({{"200", "100", "10"}});
        wall = toy::make<toy::Plate>({{"10", "100", "50"}});
        UPDATE_do_update();
    }
    FilletBuilder* builder(const char* leg = "5") const {
        FilletBuilder* b = WeldJA::FilletBuilderFactory::Create(nullptr, nullptr);
        b->SetThroatThickToggle(false);
        b->SetAssociative(true);
        pick(*b->GetFaceSet1(), toy::face_towards(*plate, toy::up));
        pick(*b->GetFaceSet2(), toy::face_towards(*wall, forward));
        EXP_edit_exp(*b->GetFirstLeg(), leg);
        return b;
    }
    static void pick(SC_collector& c, tag_t face) { c.ReplaceRules({SC_face_rule({&face, 1})}); }
    static void limit(OnPathDimBuilder* d, const char* by) { EXP_edit_exp(*d->GetExpression(), by); }
    // All three values are written whichever method is chosen. The same builder comes back, so the
    // call can be handed straight to commit().
    static FilletBuilder* skip(FilletBuilder& b, FilletBuilder::EnumSkipWeldMethod method, const char* number,
                               const char* length, const char* spacing) {
        b.SetToggleCreateSkipWelds(true);
        b.SetEnumMethod(method);
        EXP_edit_exp(*b.GetNumberOfWelds(), number);
        EXP_edit_exp(*b.GetSegmentLength(), length);
        EXP_edit_exp(*b.GetSpacing(), spacing);
        return &b;
    }
    static FEATURE_RECORD& commit(FilletBuilder* b) { // the set
        b->Commit();
        // The record is fetched before Destroy ends the builder; the caller must not use b after
        // this.
        FEATURE_RECORD& set = *b->get_frec();
        b->Destroy();
        return set;
    }
    static FilletBuilder* edit(FEATURE_RECORD& f) { return WeldJA::FilletBuilderFactory::Create(nullptr, &f); }
    static Features welds(FEATURE_RECORD& set) { return Weld::SetMembers<FilletWeldParms>(set); }
    static std::vector<double> volumes(FEATURE_RECORD& set) {
        std::vector<double> out;
        // Rounding to four decimals lets a test compare whole lists with == in spite of numeric
        // noise.
        for (const FEATURE_RECORD* f : welds(set)) out.push_back(std::round(toy::volume(*f) * 1e4) / 1e4);
        return out;
    }
    static std::string text(tag_t t, const char* title) {
        const auto a = Attr::GetUserAttribute(t, title, Attr::Type::string);
        return a ? std::get<std::string>(a->value) : "";
    }
    FEATURE_RECORD *plate{}, *wall{};
};
using Volumes = std::vector<double>;
