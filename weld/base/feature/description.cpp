// What a listing says of every weld, read from what it has made and from what is written on it.
#include "host/part/measure.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/discrete.h"
#include "weld/base/terms/kind_titles.h"

namespace KYR::Weld {
// Gathers the facts about one weld and hands them one by one to a Facts object. Describe sets the
// order: texts and bodies first, then sizes and position, then what AddFacts contributes, and the
// checksum alert last. The helpers read child objects, bodies and attributes of the feature, and
// change nothing on it. The coordinate system is the first one among the children; 0 means there
// is none, and then no axis is told.
tag_t WeldParms::AskCoordinateSystem() const {
    for (const tag_t t : FREC_ask_rm_children(*Feature()))
        if (OM::find_as<CSYS>(t)) return t;
    return 0;
}

static std::string connected_parts(tag_t weld) {
    std::string out;
    // Empty titles are skipped before the separator is chosen, so A, an empty title and B give "A,
    // B".
    for (const std::string& number : AskConnectedPartTitles(weld))
        if (!number.empty()) out += (out.empty() ? "" : ", ") + number;
    return out;
}
static void describe_geometry(WeldParms& weld, Facts& facts) {
    const FEATURE_RECORD& f = *weld.Feature();
    const tag_list bodies = FREC_ask_body_eids(f);
    // The bodies of such welds are symbols, so their volume is left out of the sum, though the
    // bodies themselves are still listed.
    const bool only_marks_its_place = dynamic_cast<DiscreteWeld*>(&weld) || AskFamily(weld.Kind()) == Family::datum;
    double volume = 0;
    if (!only_marks_its_place)
        for (const tag_t body : bodies) volume += ES_ask_volume(body);
    if (volume > 0) facts.Volume(volume);
    facts.Objects("body", bodies);
    tag_list curves = those(FREC_ask_rm_children(f), [](tag_t t) { return OM::find_as<CURVE>(t); });
    facts.Objects("curves", curves);
}

static double length_of(tag_t weld) { // 0: it runs along nothing
    const auto a = Attr::GetUserAttribute(weld, Title::segment_length, Attr::Type::real);
    // The number goes through a conversion to the unit that the attribute itself names. A weld
    // without the attribute gives 0, which Describe takes as no length.
    return a ? Part::Unit::ConvertFromBaseType(PART_ask_part_of_object(weld), a->desc.unit, std::get<double>(a->value))
             : 0;
}

void WeldParms::Describe(Facts& facts) {
    const tag_t weld = Feature()->ask_tag();
    facts.Text("ID", AskText(weld, Title::id));
    facts.Text("connected:", connected_parts(weld));
    describe_geometry(*this, facts);
    facts.Text("type", AskText(weld, AskTypeTitle(Kind())));
    if (const double length = length_of(weld); length > 0) facts.Length("length", length);
    if (const tag_t point = AskPoint()) facts.Place("at", ES_ask_coordinates_of_point(point));
    if (const tag_t csys = AskCoordinateSystem()) facts.Direction("axis", ES_ask_matrix_values_of_entity(csys).z);
    // Both titles are tried, in this order, and each one found as an integer gives an entry.
    for (const char* title : {Title::sheets_welded, Title::sheets})
        if (const auto sheets = Attr::GetUserAttribute(weld, title, Attr::Type::integer))
            facts.Number("sheets", std::get<int>(sheets->value));
    facts.Object("master", OM_ask_object_tag(AskMaster()));
    if (const Family family = AskFamily(Kind()); family == Family::datum || family == Family::measurement)
        facts.Text("icon", Feature()->GetParms()->ask_icon());
    AddFacts(facts);
    // Not every weld class has body parameters, hence the cast at run time. The alert needs all
    // three: such parameters, checksum information, and its flag raised.
    const auto* with_body = dynamic_cast<DIEDES_GENERIC_BODY_PARMS*>(this);
    if (const ChecksumInfo* info = with_body ? with_body->GetChecksumInfo() : nullptr; info && info->GetAlertFlag())
        facts.Text("alert", "changed since it was confirmed");
}
} // namespace KYR::Weld
