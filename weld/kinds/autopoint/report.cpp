// Puts into sentences what the regions tell. All that is alike shares a line.
#include "weld/kinds/autopoint/report.h"
#include "host/part/measure.h"
#include "host/system/ranges.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/part_titles.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/terms/place_text.h"
#include "weld/kinds/autopoint/access.h"
#include "weld/kinds/autopoint/hollows.h"
#include <fmt/ranges.h>

namespace KYR::Weld {
using Lines = std::vector<std::string>;

// Turns the outcome of a placement into sentences for the user. Many helpers gather their finds in
// a map or set under what these have in common, often the joined part names that are made here,
// and put what shares a key into one line, so doubles vanish and the lines follow the order of the
// keys. TellOfSearch tells of sheets, spacings and failures, TellOfWelds of places that stayed
// without spots. The latter builds the hollows and the list of old welds once and lends them to
// its helpers. Both read Regions after its search and change nothing in it.
std::string NameOf(const Region& region) {
    return fmt::format("{}", fmt::join(each(region.AskBodies(), PartOf), " + "));
}

namespace {
// The set under a code drops names that come twice: if three regions fail alike and two of them
// join the same parts, one line with two names results. Negative codes are told as well, though
// FromTheHighestStacks still lays rows for such regions.
void tell_of_failures(const Regions& regions, Lines& lines) {
    std::map<int, std::set<std::string>> failed;
    for (const Region& region : regions.Items())
        if (region.return_code) failed[region.return_code].insert(NameOf(region));
    for (const auto& [code, flanges] : failed)
        lines.push_back(fmt::format("{} got no welds of their own: {} ({}). {}", fmt::join(flanges, ", "),
                                    ERROR_decode(code), code,
                                    code == Fault::identifiers_used_up
                                        ? "The setting Weld_IdNumUpperRange allows more."
                                        : "Point marks can be laid there by hand, between one face of each sheet."));
}

// Of a sheet its volume over half its area is its thickness, or a little less.
double thickness_of(tag_t shown, const PlacementRules& rules) {
    const tag_t sheet = DIEDES_UTILS_OCC_ask_prototype_of_tag(shown);
    // A plate of 100 by 100 by 2 has a volume of 20000 and, with its rims, an area of 20800, which
    // gives 1.92. The first factor turns the units of the sheet's own part into the kernel's, the
    // second those into the units of the rules; without both, a sheet in inches could not be
    // compared with a limit in millimetres.
    return 2 * ES_ask_volume(sheet) / ES_ask_area(sheet) * scale_of(sheet).to_kernel * rules.scale.to_part;
}
std::set<std::string> thick_sheets(const Regions& regions) {
    std::map<std::string, std::pair<double, tag_t>> largest; // body of each part: others are its studs and nuts
    for (const Region& region : regions.Items())
        for (const tag_t body : region.bodies) {
            if (!body || region.IsFastener()) continue;
            auto& known = largest[PartOf(body)];
            // Pairs compare by area first and by tag second, so the body with the largest surface
            // stays, and of two equal ones the one with the higher tag. A new part starts with
            // area 0 and a null tag.
            known = std::max(known, {ES_ask_area(DIEDES_UTILS_OCC_ask_prototype_of_tag(body)), body});
        }
    std::set<std::string> thick;
    // The margin of a thousandth absorbs rounding in volume and area: at a limit of 3 a sheet
    // counts as thick from above 3.003.
    for (const auto& [part, body] : largest)
        if (thickness_of(body.second, regions.rules) > 1.001 * regions.rules.thickness) thick.insert(part);
    return thick;
}
// RulesOf may widen most_spacing up to WidestGap, and that is not told; only what goes beyond is.
// With 40 asked for and a tolerance of 5, a site spacing of 42 gives 45 and no line, one of 50
// gives 50 and a line.
void tell_of_wider_spacings(const Regions& regions, Lines& lines) {
    std::map<double, std::set<std::string>> wider;
    for (const Region& region : regions.Items())
        if (const double spacing = regions.RulesOf(region).most_spacing;
            spacing > regions.rules.WidestGap() && region.AskNumberInterferencePoints())
            wider[spacing].insert(NameOf(region));
    for (const auto& [spacing, flanges] : wider)
        lines.push_back(
            fmt::format("The site wants {} between the spots of {}, more than the spacing that was asked for.",
                        regions.rules.Told(spacing), fmt::join(flanges, ", ")));
}
// Deeper than their faces are looked for.
void tell_of_clashes(const Regions& regions, Lines& lines) {
    // Smaller overlaps are put up with. With a flange width of 16 and a thickness of 3, two bodies
    // must share more than 768 to be named.
    const double least = regions.rules.flange_width * regions.rules.flange_width * regions.rules.thickness;
    const auto is_solid = [](tag_t body) { return ES_ask_volume(DIEDES_UTILS_OCC_ask_prototype_of_tag(body)) > 0; };
    std::set<std::string> clashing;
    for (const Region& region : regions.Items())
        if (region.bodies[0] && !region.AskNumberFaceSets() && std::ranges::all_of(region.bodies, is_solid) &&
            ES_ask_common_volume(region.bodies[0], region.bodies[1]) > least)
            clashing.insert(NameOf(region));
    if (!clashing.empty())
        lines.push_back(fmt::format("No spots where sheets run into each other: {}.", fmt::join(clashing, ", ")));
}
std::string names_of(const tag_list& covers) { // "S3 and S4"
    std::set<std::string> names;
    // The set sorts and drops doubles, so the same covers give the same text in whatever order
    // they come. No covers give an empty text, which tell_of_wide_gaps uses as a key of its own.
    for (const tag_t face : covers) names.insert(PartOf(face));
    return fmt::format("{}", fmt::join(names, " and "));
}
// But for the narrow faces of sheets that stand on others.
void tell_of_bare_flanges(const Regions& regions, const Hollows& hollows, std::span<const OldWeld> welds, int kind,
                          Lines& lines) {
    std::map<std::array<std::string, 2>, std::vector<std::string>> places; // by the sheets and the reason
    std::set<bool> narrow;                                                 // beside adhesive, and without any
    for (const auto& [region, middle, width, between, is_crowded, covers, has_adhesive] :
         regions.BareFlanges(hollows, welds)) {
        double thickest = 0;
        for (const tag_t body : region->AskBodies()) thickest = std::max(thickest, thickness_of(body, regions.rules));
        // A strip narrower than 1.25 times the thickest sheet is taken for such a narrow face.
        // With sheets of 2, strips below 2.5 are passed over.
        if (width < 1.25 * thickest) continue;
        const bool is_narrow = between && between->free < between->needed - regions.rules.Tolerance();
        if (is_narrow) narrow.insert(has_adhesive);
        // The first reason that fits is told, so their order counts: too little free room, then
        // covers, then the width, then crowding. The factor 0.999 avoids a sentence that calls
        // 15.99 too little for 16, as the limit is then 15.984.
        const std::string why = is_narrow         ? "it is " + between->Told(regions.rules)
                                : !covers.empty() ? names_of(covers) + " lies too near above or below it for a gun"
                                : width < 0.999 * regions.rules.flange_width
                                    ? fmt::format("it is {} wide, and MinimumFlangeWidth {}", regions.rules.Told(width),
                                                  regions.rules.Told(regions.rules.flange_width))
                                : is_crowded ? "the spots beside it are too near"
                                             : "edges, holes and other sheets leave no room";
        places[{NameOf(*region), why}].push_back(TextOf(middle));
    }
    for (const auto& [flange, at] : places)
        lines.push_back(
            fmt::format("A flange of {} got no spots, at {}: {}.", flange[0], fmt::join(at, " and at "), flange[1]));
    const auto& site = regions.rules.site;
    // The set gives false before true, so the sentence without adhesive comes first, each with its
    // own two limits.
    for (const bool sealed : narrow)
        lines.push_back(fmt::format(
            "Narrower ones get spots{} where the site allows less than {} to a bend, in {}, or {} to an edge, in {}.",
            sealed ? " beside adhesive" : "", regions.rules.Told(sealed ? site.to_bend_in_adhesive : site.to_bend),
            NameOfAdvisorLimit(kind, sealed ? "SealerFaceRadius" : "FaceRadius"),
            regions.rules.Told(sealed ? site.to_border_in_adhesive : site.to_border),
            NameOfAdvisorLimit(kind, sealed ? "MinimumEdgeDistanceWithSealer" : "MinimumEdgeDistance")));
}
// The gap is a trace of IsInReach, which notes the widest one for which it turned a weld down, and
// its place. A gap of 0 therefore says that no weld was refused for it, not that the sheets touch.
void tell_of_sheets_apart(const Regions& regions, int kind, Lines& lines) {
    std::map<std::string, Lines> places; // by the sheets
    for (const Region& region : regions.Items())
        for (const OverlapSheet& sheet : region.Sheets())
            if (sheet.gap > 0 && !sheet.is_divided) // else its rests tell
                places[NameOf(region)].push_back(
                    fmt::format("{} ({})", TextOf(sheet.gap_at), regions.rules.Told(sheet.gap)));
    for (const auto& [sheets, at] : places)
        lines.push_back(fmt::format("No spots where {} lie apart or in each other, at {}: {} allows {}.", sheets,
                                    fmt::join(at, " and at "), NameOfAdvisorLimit(kind, "MaxFaceDistance"),
                                    regions.rules.Told(regions.rules.site.gap)));
}
void tell_of_wide_gaps(const Regions& regions, const Hollows& hollows, std::span<const OldWeld> welds, tag_span made,
                       Lines& lines) {
    constexpr std::size_t most_told = 5;
    const auto name = [](tag_t weld) {
        return weld ? FREC_ask_displayed_name(*OM::find_as<FEATURE_RECORD>(weld)) : "the end of the flange";
    };
    struct Gaps {
        Lines pairs, welds;
        double widest = 0;
    };
    std::map<std::string, Gaps> by_cover; // "": none
    for (const auto& [from, to, apart, covers] : regions.WideGaps(hollows, welds, made)) {
        auto& [pairs, welds, widest] = by_cover[names_of(covers)];
        const auto told_from = [&](tag_t one, tag_t other) {
            return fmt::format("{} and {} ({})", name(one), name(other), regions.rules.Told(apart));
        };
        // The same gap can come again with its ends exchanged, so both orders are looked for. The
        // told distance is part of the text: two welds with two different distances stay two
        // entries.
        const bool is_known =
            std::ranges::count(pairs, told_from(from, to)) || std::ranges::count(pairs, told_from(to, from));
        if (!is_known) pairs.push_back(told_from(from, to)); // else it holds several flanges
        widest = std::max(widest, apart);
        for (const tag_t weld : {from, to})
            if (weld && !std::ranges::count(welds, name(weld))) welds.push_back(name(weld));
    }
    for (auto& [cover, gaps] : by_cover) {
        auto& [pairs, welds, widest] = gaps;
        std::ranges::sort(welds, {},
                          [](const std::string& weld) { return std::pair(weld.size(), weld); }); // 9 before 10
        // Up to five pairs are written out. From the sixth on the line names the welds together
        // and, of the distances, just the widest.
        const std::string where = pairs.size() <= most_told ? fmt::format("{}", fmt::join(pairs, ", "))
                                                            : fmt::format("{} (up to {})", STR_join_ranges(welds),
                                                                          regions.rules.Told(widest));
        lines.push_back(cover.empty()
                            ? fmt::format("Edges, holes and other spots leave no room for more between {}.", where)
                            : fmt::format("{} lies too near for a gun between {}.", cover, where));
    }
}
// A sheet may have come there since, or have grown.
void tell_of_unjoined_sheets(const Hollows& hollows, std::span<const OldWeld> welds, Lines& lines) {
    // The key is the whole set of sheets: welds that miss the same ones share a line, and a weld
    // that misses two sheets is told once, with both.
    std::map<std::set<std::string>, Lines> spots;
    for (const OldWeld& weld : welds) {
        if (MayStandOnOneSheet(KindOf(weld.feature))) continue;
        if (const std::set<std::string> sheets = hollows.AskUnjoined(weld); !sheets.empty())
            spots[sheets].push_back(FREC_ask_displayed_name(*OM::find_as<FEATURE_RECORD>(weld.feature)));
    }
    for (const auto& [sheets, names] : spots)
        lines.push_back(fmt::format("{} lies at {}, too, and is not joined there: delete them, and others join all.",
                                    fmt::join(sheets, " and "), STR_join_ranges(names)));
}
// They stay: most are welded before the hollow is closed.
void tell_of_welds_in_hollows(const Hollows& hollows, std::span<const OldWeld> welds, tag_span made, Lines& lines) {
    std::vector<ClosedInSpot> closed_in;
    for (const bool is_new : {true, false}) { // the old ones only count beside new ones
        for (const OldWeld& weld : welds) {
            if ((std::ranges::count(made, weld.feature) != 0) != is_new) continue;
            const std::set<std::string> sheets(weld.parts.begin(), weld.parts.end());
            for (const tag_t wall : hollows.AskWallsOver(weld, sheets))
                closed_in.push_back({FREC_ask_displayed_name(*OM::find_as<FEATURE_RECORD>(weld.feature)), sheets,
                                     wall ? PartOf(wall) : "", is_new});
        }
        // After the round for new welds an empty list ends it, without a word on old ones.
        // Otherwise the second round adds the old ones to the same list.
        if (closed_in.empty()) return;
    }
    std::ranges::copy(AdviceOnOrder(closed_in), std::back_inserter(lines));
}
} // namespace

Lines TellOfSearch(const Regions& regions) {
    Lines lines;
    if (const std::set<std::string> thick = thick_sheets(regions); !thick.empty())
        lines.push_back(fmt::format("Thicker than MaximumSingleThickness: {}. Their flanges may get no welds, or two "
                                    "in one place.",
                                    fmt::join(thick, ", ")));
    tell_of_wider_spacings(regions, lines);
    tell_of_failures(regions, lines);
    // TakeTurns sets this flag at the end of Find, and Clear takes it back, so it tells something
    // once a search has run to its end.
    if (regions.is_any_too_high)
        lines.push_back("More than four sheets lie on each other: each weld joins four of them.");
    return lines;
}
Lines TellOfWelds(const Regions& regions, int kind, tag_span made) {
    Lines lines;
    const bool is_by_site = regions.rules.site.count;
    const Hollows hollows(regions);
    const std::vector<OldWeld> welds = OldPointsOfAssembly(regions.rules.scale.to_kernel).welds;
    if (is_by_site || made.empty()) tell_of_bare_flanges(regions, hollows, welds, kind, lines);
    tell_of_clashes(regions, lines);
    if (is_by_site) tell_of_sheets_apart(regions, kind, lines);
    if (is_by_site) tell_of_wide_gaps(regions, hollows, welds, made, lines);
    if (is_by_site) tell_of_unjoined_sheets(hollows, welds, lines);
    if (is_by_site) tell_of_welds_in_hollows(hollows, welds, made, lines);
    const bool has_failed = std::ranges::any_of(regions.Items(), [](const Region& r) { return r.return_code != 0; });
    // What follows explains a result without new welds for which no other sentence was found. A
    // failure alone also ends it here, with an empty list.
    if (!made.empty() || !lines.empty() || has_failed) return lines; // TellOfSearch has named what failed
    const std::string gap = regions.rules.Told(regions.rules.face_gap - regions.rules.Tolerance());
    std::set<std::string> touching;
    for (const Region& region : regions.Items())
        if (!region.IsFastener()) touching.insert(NameOf(region));
    // The causes are tried in turn: no sheets touch; there are flanges and old welds; sheets touch
    // without common faces. If thick sheets are the cause, nothing is added, since TellOfSearch
    // names them.
    if (touching.empty())
        lines.push_back(fmt::format("No spots: no two sheets lie on each other within {}.", gap));
    else if (!welds.empty() &&
             std::ranges::any_of(regions.Items(), [](const Region& region) { return !region.Sheets().empty(); }))
        lines.push_back("No new spots: all flanges have some already.");
    else if (thick_sheets(regions).empty()) // else that is why
        lines.push_back(fmt::format("No spots: {} touch, and no faces of theirs lie on each other within {}.",
                                    fmt::join(touching, ", "), gap));
    return lines;
}
} // namespace KYR::Weld
