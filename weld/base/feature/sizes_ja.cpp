// "QVOpen.Weld.Sizes" tells scripts what a weld measures and where it stands, in the units and the space of the part at
// work, whichever part the weld lies in. Its attributes count in the units of that part. The class has no instances.
#include "host/jam/describe.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"

static double size(tag_t weld, std::string title) {
    const auto a = WELD__read_attribute(weld, title);
    if (!a) return 0;
    const double millimetres = PART_millimetres_per_unit(KYR::Weld::PartAtWork());
    return KYR::Weld::NumberOf(KYR::Weld::MeasuredIn(millimetres, weld, *a)).value_or(0);
}
static Point3 place(tag_t weld, tag_t component) {
    const auto number = [weld](const char* title) {
        const auto a = WELD__read_attribute(weld, title);
        return a ? KYR::Weld::NumberOf(a->value).value_or(0) : 0;
    };
    return KYR::Math::apply(KYR::Weld::WayToWork(component ? component : weld),
                            Point3{number(Title::x_pos), number(Title::y_pos), number(Title::z_pos)});
}

#define JA_PREFIX WELD_SIZES
NAMED_CLASS(void, "QVOpen.Weld.Sizes", "QVOpen.QVObject", 0, none)
METHOD(GetSize, size, in("weld", "QVOpen.QVObject"), in("title"), result("size"))
METHOD(GetPlace, place, in("weld", "QVOpen.QVObject"), in("component", "QVOpen.Assemblies.Component"), result("place"))
