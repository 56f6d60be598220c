// Chooses the view for each weld, and puts its symbol there in place of the one that it had.
#include "weld/tools/annotation/drawing_builder.h"
#include "host/annotation/drafting.h"
#include "host/annotation/preferences.h"
#include "host/math/unit.h"
#include "host/om/update.h"
#include "host/part/occurrence.h"
#include "host/weld/weldsym.h"
#include "weld/tools/annotation/places.h"

OM_REGISTER_BUILDER(KYR::WeldJA::AutoWeldSymbolsBuilder, 2)

namespace KYR::WeldJA {
using Weld::LeaderPlace;

// As the part with the drawing shows it: in the use of the weld's part where it was picked, else in the first one.
// Nothing when it does not show it.
static std::optional<LeaderPlace> seen_from(tag_t root, LeaderPlace place, tag_t picked) {
    if (place.weld->ask_part() == root) return place;
    const tag_list uses = OCC_ask_part_occs_in_part(root, place.weld->ask_part());
    if (uses.empty()) return std::nullopt;
    const tag_t own = OCC_ask_part_occurrence(picked), use = std::ranges::count(uses, own) ? own : uses[0];
    for (tag_t* object : {&place.shown, &place.end})
        if (*object) *object = OCC_establish_occurrence(use, *object);
    place.point = OCC_transform_point(use, place.point);
    if (place.direction) place.direction = OCC_transform_direction(use, *place.direction);
    return place;
}

// The one that looks most nearly along the direction. "SH" in a name marks a view that is to get no symbols; it serves
// only as the first one, until another is any good.
static tag_t choose_view(const tag_list& views, const LeaderPlace& place) {
    constexpr double tol = 1e-10;
    const Vector3 direction = unit(place.direction.value_or(Vector3{}), tol);
    tag_t chosen = 0;
    double best = 0;
    for (const tag_t view : views) {
        const bool is_open = OM::UserObjectName::Get(view).find("SH") == std::string::npos;
        const double score = is_open ? std::abs(dot(DSS_VIEW_ask_3x3(view).z, direction)) : 0;
        if (!chosen || OM::UserObjectName::Get(chosen).empty() || score > best + tol) {
            chosen = view;
            best = score;
        }
    }
    const tag_t member = IsBrokenView(chosen) ? AskBrokenViewMember(chosen, place.point) : 0;
    return member ? member : chosen;
}

static Point3 origin_beside(tag_t view, const Point3& point) {
    constexpr Point2 offset_in_millimetres{25, 40};
    const tag_t drawing = DWG_ask_drawing_of_view(view);
    const double unit = DRAW_ask_size_code(drawing) == Drawing::metric_drawing ? 1.0 : 25.4;
    const double factor = DWG_ask_part_to_drawing_factor(drawing);
    const Point2 at = MAP_model_to_drawing(view, point);
    return {(at.x + offset_in_millimetres.x / unit) / factor, (at.y + offset_in_millimetres.y / unit) / factor, 0};
}

// Also those whose leader ends on another edge or face of the weld: it may have changed since.
static void delete_old_symbols(const LeaderPlace& place, tag_t view) {
    for (const Annot::Weld* symbol : Annot::AskSymbolsOf(std::array{place.shown, place.end})) {
        const auto leaders = symbol->Ask().leaders;
        if (symbol->IsWeldSymbol() && !leaders.empty() && leaders[0].view == view)
            UPDATE_log_object_to_delete(symbol->ask_tag());
    }
}

static tag_t create_symbol(const LeaderPlace& place, tag_t view) {
    const tag_t part = PART_ask_part_of_object(view);
    delete_old_symbols(place, view);
    return Annot::CreateWeldSymbol(part,
                                   {.weld = place.weld->ask_tag(),
                                    .anchor = place.shown,
                                    .spaceFactor = Annot::AskSpaceFactor(part),
                                    .leaders = {{place.end, place.point, ANN_GBL_preferences().arrowheadType, view}},
                                    .associated = {place.end},
                                    .origin = origin_beside(view, place.point),
                                    .plane = Annot::PlaneOf(Annot::PlaneMethod::XY),
                                    .style = Annot::DefaultStyle(part)});
}

void AutoWeldSymbolsBuilder::InitCreate(PART_part* part) {
    init_object(part);
    SetUICompSelectDraftingView(NewSelectionList());
    SetWeldSelection(NewSelectionList());
}

tag_t AutoWeldSymbolsBuilder::commit() {
    const tag_list views = m_draftingViews->AskObjects();
    if (views.empty()) return 0;
    const tag_t root = PART_ask_part_of_object(views[0]);
    for (const tag_t view : views)
        if (PART_ask_part_of_object(view) != root) ERROR_raise(Fault::wrong_argument, "The views lie in several parts");

    tag_t last = 0;
    OM::Set welds;
    for (const tag_t picked : m_welds->AskObjects()) {
        const tag_t weld = Weld::AskSymbolWeld(picked);
        if (!welds.insert(weld)) continue;
        const auto own = Weld::AskDrawingPlace(weld);
        if (const auto place = own ? seen_from(root, *own, picked) : std::nullopt)
            last = create_symbol(*place, choose_view(views, *place));
    }
    SetObject(last);
    return last;
}
} // namespace KYR::WeldJA
