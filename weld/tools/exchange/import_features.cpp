// What every imported feature gets: the attributes of its row, and a name.
#include "weld/tools/exchange/import_features.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/identifiers.h"
#include "weld/kinds/mark/point_mark.h"
#include "weld/kinds/point/feature.h"
#include "weld/tools/exchange/titles.h"

namespace KYR::Weld::Exchange {
// Puts the data of the rows on finished features. WriteCommonAttributes serves one feature at a
// time and skips blank texts, writing the attributes of the user last. NameImported runs once over
// the whole list, giving a new identifier to features that have none from their row or their
// design feature.
void WriteCommonAttributes(const Entry& e, tag_t t) {
    const auto write = [t](const char* title, const std::string& text) {
        if (!IsBlank(text)) Attr::SetUserAttribute(t, title, text);
    };
    write(Title::id, e.id);
    write(Title::group_id, e.group_id);
    write(Title::tolerance, e.tolerance);
    write(Title::welds_in_group, e.welds_in_group);
    WriteConnectedPartTitles(t, e.connected_parts);
    for (const Attr::Attr& a : e.attributes) Attr::SetUserAttribute(t, a);
}

static tag_list shown_objects(const FEATURE_RECORD& f) {
    const tag_t body = FREC_ask_body_eid(f);
    if (const auto* mark = parms_of<JointmarkElementParms>(&f))
        return {mark->GetSymbol() ? mark->GetSymbol() : mark->GetPoint(), body};
    return {body ? body : WELDPT_get_final_point(WELDPT_get_weldpt_parms(&f))};
}

void NameImported(const ImportedList& all) {
    Identifiers identifiers;
    for (const auto& [entry, f] : all) {
        if (IsBlank(entry->id) && HasId(f->ask_tag())) continue; // its design feature has named it
        // The list comes sorted by entry, so rows without an identifier get their numbers in the
        // order of the file.
        WriteId(f->ask_tag(), IsBlank(entry->id) ? identifiers.Next(entry->kind) : entry->id, shown_objects(*f));
        if (auto* point_mark = parms_of<PointMarkPoint>(f)) point_mark->UpdateNameLocation();
    }
}
} // namespace KYR::Weld::Exchange
