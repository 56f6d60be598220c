// The names by which other libraries know what all welds have.
#include "weld/entry/exports/welds.h"
#include "host/part/occurrence.h"
#include "weld/base/feature/bodies.h"
#include "weld/base/feature/hatching.h"
#include "weld/base/feature/identifiers.h"
#include "weld/base/feature/search.h"
#include "weld/base/terms/traits.h"

using namespace KYR;
using namespace KYR::Weld;

// Forwards questions about identifiers, kinds, members and connected parts of welds to the code
// that all kinds share. What is done here is mostly the turning of a tag into what that code
// expects, and an empty answer where the tag does not lead to it.
int WELD_id_atoi(std::string_view id) { return NumberOfId(id); }
int WELD_id_mgr_read_id(tag_t object) { return object ? AskNumber(object) : 0; }
int WELD_id_mgr_ask_id(int kind) { return Identifiers().NextNumber(kind); }

std::vector<WeldKind> WELDPT_ask_feature_type_table() { return each(AllKinds(), AskKind); }
tag_list WELD_get_objects_from_feat_set_orig(tag_t set, int mode) {
    // Any mode other than 1 counts as false.
    return WELD_get_objects_from_feat_set(set, mode == 1);
}

std::vector<FEATURE_RECORD*> WeldFillet_ask_referencing_frecs(tag_t object) {
    return OM::referencing<FEATURE_RECORD>(object);
}

std::optional<WELD_category_and_name> FILLELD_ask_category_and_name(tag_t object) {
    if (!object) return std::nullopt;
    // The type is read from the prototype, so an occurrence in an assembly answers like the object
    // in its own part.
    const tag_t prototype = DIEDES_UTILS_OCC_ask_prototype_of_tag(object);
    // The first title found decides: an object that bears both a fillet's and a datum's type is
    // reported under the fillet's category.
    for (const int kind : {Kind::fillet, Kind::datum_surface, Kind::measurement_surface})
        if (const auto type = Attr::GetText(prototype, AskTypeTitle(kind)))
            return WELD_category_and_name{WELDPT_get_weld_category(kind), *type};
    return std::nullopt;
}

std::vector<FEATURE_RECORD*> WELD__ask_welds_in_part(tag_t part, QD_WELD_types_e types) {
    return WELD_locate_welds(part, types);
}
std::vector<FEATURE_RECORD*> WELD__ask_welds_in_part2(tag_t part, int kind) { return WELD_locate_welds2(part, kind); }

// The family comes from the caller and is not checked against the set. A tag that is no feature
// gives empty lists.
static ConnectedParts parts_of(tag_t set, int named) {
    auto* f = OM::find_as<FEATURE_RECORD>(set);
    return f ? ConnectedPartsOfNamedSet(*f, named) : ConnectedParts{};
}
ConnectedParts WELD__ask_spot_seam_connected_parts(tag_t set) { return parts_of(set, NamedSet::seam); }
ConnectedParts WELD__ask_groove_edge_connected_parts(tag_t set) { return parts_of(set, NamedSet::groove); }
ConnectedParts WELD__tape_get_connected_parts(tag_t set) { return parts_of(set, NamedSet::tape); }

LegacyWeldSet Utils::WELD_AskWeldFeatureOfObject(tag_t object) { return FindLegacyWeldSetOfObject(object); }
// The size goes to the hatching as it is given, without scaling.
void FILLWELD_refresh_grid_display(tag_t body, double size) { HatchWeld(body, size); }
