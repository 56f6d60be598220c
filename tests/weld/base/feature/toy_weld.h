// A bar as the smallest weld there is: on faces of two plates, with a record, an identifier and attributes. And a spot
// that makes a point and no body.
#pragma once
#include "tests/code_of.h"
#include "tests/host/geometry/fixture.h"
#include "weld/base/commit/steps.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/geometry/contour.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/kinds/fill/faults.h"

namespace test {
using namespace KYR;
using namespace KYR::Weld;

struct BarRecord : WeldRecord {
    using WeldRecord::WeldRecord;
    int parm_type = 90, algorithm_version = 3;
    SC_collector *first = nullptr, *second = nullptr;
    Formula width{nullptr, "4", 4}, gap;
    bool field = false;
    Contour contour = Contour::none;
    Point3 place; // low corner, in units of the part
    std::array<double, 2> uv{};
    tag_t marker = 0; // an object that the weld owns
    std::vector<double> stations;
    double old_gap = 0; // where earlier releases kept it
};
using BarBase = RecordFeature<DiedesGenericBCNewParms, BarRecord>;
class Bar : public BarBase { // as long as 100, as wide and high as its width
    OM_BEGIN(Bar, BarBase)
    OM_PUBLIC
    const WeldTraits& Traits() const override;
    WeldInputs Inputs() const override;
    SpecificChecksums AskSpecificChecksums() override;
    void exchange(ItemIO&, BarRecord&) override;
    BodyResult appl_create_body(ApplData&) override;
    int WriteAttributes(FEATURE_RECORD&) override;
};
class Spot : public WeldIdentity<DIEDES_GENERIC_CURVE_PARMS> {
    using Base = WeldIdentity<DIEDES_GENERIC_CURVE_PARMS>;
    OM_BEGIN(Spot, Base)
    OM_PUBLIC
    const WeldTraits& Traits() const override;
    int SetKind() const override { return Kind::none; }
};

inline constexpr int gap_alert = Fault::fill_outline_changed;

tag_t block(tag_t part, const Point3& low, double x, double y, double z); // a plate of no weld, in millimetres
tag_t face_at(tag_t body, const Point3& on_face);                         // in millimetres

class Welds : public InPart {
  protected:
    Welds();
    // The lower plate's top and the upper one's side meet at the origin, along x.
    FEATURE_RECORD& bar(const BarRecord& = {}); // without collectors it gets its own on the two plates
    SC_collector* on(tag_t face);
    template <class P, class V> void prefer(P preference, V value) { // in the part
        Preferences all = AskPreferencesOf(part);
        all[preference] = value;
        StorePreferences(part, all);
    }
    tag_t lower, upper, top, side;
};
} // namespace test
