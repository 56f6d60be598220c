// "QVOpen.Weld.Sizes" tells scripts what a weld measures and where it stands, in the units and the space of the part at
// work, whichever part the weld lies in. Its attributes count in the units of that part. A size that the weld does not
// have is no number, and so neither below nor above any other. The class has no instances.
#include "host/annotation/preferences.h"
#include "host/jam/describe.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/has_leg.h"
#include "weld/base/feature/search.h"
#include "weld/base/plates/weld_queries.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/work_place.h"

static void check_title(tag_t part, const std::string& title) {
    const auto welds = KYR::Weld::GetWeldsInPart(part, KYR::Weld::AllWeldCategories());
    const auto has_it = [&](const FEATURE_RECORD* f) { return WELD__read_attribute(f->ask_tag(), title).has_value(); };
    if (std::ranges::none_of(welds, has_it)) ERROR_raise(Fault::wrong_argument, "No weld has a size \"" + title + '"');
}
static double size(tag_t weld, std::string title) { // also in other capitals
    auto a = WELD__read_attribute(weld, title);
    const char* known = KYR::Weld::KnownTitle(title);
    if (!a && known) a = WELD__read_attribute(weld, known);
    if (!a && !known) check_title(PART_ask_part_of_object(weld), title);
    if (!a) return NAN;
    const auto value = KYR::Weld::MeasuredIn(PART_millimetres_per_unit(KYR::Weld::PartAtWork()), weld, *a);
    const auto* text = std::get_if<std::string>(&value);
    return (text ? ANN_read_number(*text) : KYR::Weld::NumberOf(value)).value_or(NAN);
}
static double leg(tag_t weld) {
    const auto* fillet = parms_of<KYR::Weld::HasLeg>(KYR::OM::find_as<FEATURE_RECORD>(weld));
    const auto unit_of = [](tag_t part) { return PART_millimetres_per_unit(part); };
    return fillet ? fillet->AskLeg() * unit_of(PART_ask_part_of_object(weld)) / unit_of(KYR::Weld::PartAtWork())
                  : size(weld, Title::first_leg); // a copy has that of its original, also when it is gone
}
static Point3 place(tag_t weld, tag_t component) {
    return KYR::Math::apply(KYR::Weld::WayToWork(component ? component : weld), KYR::Weld::GetCenterLocation(weld));
}

#define JA_PREFIX WELD_SIZES
NAMED_CLASS(void, "QVOpen.Weld.Sizes", "QVOpen.QVObject", 0, none)
METHOD(GetSize, size, in("weld", "QVOpen.QVObject"), in("title"), result("size"))
METHOD(GetLeg, leg, in("weld", "QVOpen.QVObject"), result("leg"))
METHOD(GetPlace, place, in("weld", "QVOpen.QVObject"), in("component", "QVOpen.Assemblies.Component"), result("place"))
