// The face sets of a weld with a solid body: the finder searches them, and their parts are held against its titles.
#include "host/feature/links.h"
#include "host/part/in_part.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/feature/sources.h"
#include "weld/base/plates/face_sets.h"
#include "weld/base/plates/ground.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/terms/work_place.h"

namespace KYR::Weld {
using Utils::ConnectionFinderResult;
using Utils::ConnectionFinderSearch;
using Geometry = Utils::ConnectionFinderOptions::Geometry;

// The weld's own faces tell where the plates were, also when those are gone. Those of all its segments count.
static std::vector<tag_list> base_faces(tag_span bodies) {
    std::vector<tag_list> sets;
    for (const tag_t body : bodies) {
        auto* maker = parms_of<DIEDES_GENERIC_BODY_PARMS>(WeldOf(body));
        const auto more = maker ? maker->AskBaseFaces(body) : std::vector<tag_list>{};
        if (sets.empty()) sets.resize(more.size());
        if (more.size() != sets.size()) continue;
        for (std::size_t i = 0; i < sets.size(); ++i) sets[i].insert(sets[i].end(), more[i].begin(), more[i].end());
    }
    return sets;
}

// Faces of other welds touch a weld's own plates in many places, and count only for one that was made on a weld. A
// linked face is one of the plate that it comes from.
static bool was_made_on_weld(const std::vector<tag_list>& plates) {
    return std::ranges::any_of(plates, [](const tag_list& set) {
        return std::ranges::any_of(WELD__resolve_source_faces(set, false), Utils::ConnectionFinderIsWeldOwnedFace);
    });
}
static Utils::ConnectionFinderOptions options_for(int kind, const std::vector<tag_list>& plates) {
    const bool lies_within_plates = Is(kind, Trait::cuts_plates); // its top does, while those are uncut
    return {.nearestFaceOnly = Is(kind, Trait::modelled),
            .includeWeldFaces = !lies_within_plates && was_made_on_weld(plates),
            .searchEmptyFaceSets = Is(kind, Trait::modelled | Trait::copy),
            .weldGeometryKind = Geometry::bodies};
}
static ConnectionFinderSearch from_own_faces(const Utils::ConnectionFinderOptions& options,
                                             std::vector<tag_list> faces) {
    ConnectionFinderSearch search{options, std::move(faces)};
    search.options.searchFacesOnParts = false;
    return search;
}
static ConnectionFinderSearch from_ground(const Utils::ConnectionFinderOptions& options,
                                          const std::vector<OwnedList>& ground, tag_t body) {
    ConnectionFinderSearch search = from_own_faces(options, {});
    search.above_ground = body;
    for (const OwnedList& sheets : ground) search.ground.push_back(sheets.get());
    return search;
}
static bool lacks_plates(const std::vector<tag_list>& sets) { return std::ranges::any_of(sets, &tag_list::empty); }
static ConnectionFinderSearch from_plates(const Utils::ConnectionFinderOptions& options, const FEATURE_RECORD& weld,
                                          DIEDES_GENERIC_BODY_PARMS& parms, bool has_left_a_plate) {
    const int kind = parms_of<WeldParms>(&weld)->Kind();
    ConnectionFinderSearch search{options, parms.AskParentFaces().faces};
    if (search.faceSets.empty() && Is(kind, Trait::modelled)) return from_own_faces(options, parms.AskBaseFaces(0));
    // Copies and modelled welds keep no links that would tell where a lost plate was.
    if (has_left_a_plate || (Is(kind, Trait::copy | Trait::modelled) && lacks_plates(search.faceSets)))
        if (auto own = parms.AskBaseFaces(FREC_ask_body_eid(weld));
            own.size() == search.faceSets.size() || (Is(kind, Trait::modelled) && !own.empty()))
            return from_own_faces(options, std::move(own));
    if (Is(kind, Trait::copy) && parms.AskConnectionFinderBodies().empty()) {
        search.options.weldGeometryKind = Geometry::search_faces;
        return search;
    }
    // Plates are larger than the weld: its body says where to look. Bodies lie in the space of their own part.
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(weld));
    if (body != BV_ENTITY_null && IsAtHome(weld.ask_tag())) search.weldGeometry = {body};
    return search;
}

// A plate that is gone from the part itself has left no link that would tell where it was. The top of a weld that was
// cut into it lies where its top did. Gives the place of its face set, or nothing.
static std::optional<std::size_t> ask_for_lost_plate(ConnectionFinderSearch& search, const FEATURE_RECORD& weld,
                                                     DIEDES_GENERIC_BODY_PARMS& parms) {
    const auto picked = parms_of<WeldParms>(&weld)->Inputs().faces;
    if (picked.size() != 2 || search.faceSets.size() != 1) return {};
    const auto is_lost = [](const SC_collector* c) { return c && !c->IsEmpty() && c->AskKyEids().empty(); };
    const auto lost = std::ranges::find_if(picked, is_lost);
    const std::vector<tag_list> walls_and_top = parms.AskBaseFaces(FREC_ask_body_eid(weld));
    if (lost == picked.end() || walls_and_top.size() != 3) return {};
    search.faceSets.insert(search.faceSets.begin() + (lost - picked.begin()), walls_and_top.back());
    return lost - picked.begin();
}
// It lies beside the other one as well.
static void drop_other_plate(SearchResults& results, std::size_t lost) {
    const tag_list& others = results[1 - lost].faces;
    std::erase_if(results[lost].faces, [&](tag_t face) {
        return std::ranges::count(others, ES_solid_ask_body(face), ES_solid_ask_body) > 0;
    });
}

// A body that somebody modelled has two sides at its root, and may lie with one of them only.
static void drop_sides_without_plates(SearchResults& results, std::size_t plates) {
    for (const auto status : {ConnectionFinderResult::none, ConnectionFinderResult::apart})
        for (std::size_t i = results.size(); i-- > 0 && results.size() > plates;)
            if (results[i].status == status) results.erase(results.begin() + static_cast<std::ptrdiff_t>(i));
}

// None: the weld has no faces to start from.
static std::optional<SearchResults> search(const FEATURE_RECORD& weld, DIEDES_GENERIC_BODY_PARMS& parms,
                                           const Candidates& assembly, ResultsByBodies& known) {
    const int kind = parms_of<WeldParms>(&weld)->Kind();
    const tag_list bodies = parms.GetConnectionFinderUseFaces() == 1 ? parms.AskConnectionFinderBodies() : tag_list{};
    if (const auto of_other_segment = known.find(bodies); of_other_segment != known.end())
        return of_other_segment->second;
    // The body of these is not built from their plates, which would find themselves wherever they are now.
    const std::vector<tag_list> plates =
        Is(kind, Trait::copy | Trait::modelled) ? parms.AskParentFaces().faces : std::vector<tag_list>{};
    const bool is_copy_without_plates = Is(kind, Trait::copy) && lacks_plates(plates);
    const bool has_left_a_plate = Utils::HasLeftAPlate(FREC_ask_body_eid(weld), plates);
    const auto* on_ground = !bodies.empty() || is_copy_without_plates || has_left_a_plate
                                ? dynamic_cast<const KnowsItsGround*>(&parms)
                                : nullptr;
    const Utils::ConnectionFinderOptions options = options_for(kind, parms.AskParentFaces().faces);
    if (const auto ground = on_ground ? on_ground->AskGround() : std::vector<OwnedList>{}; !ground.empty())
        return ConnectionFinderFindConnectedFaces(from_ground(options, ground, FREC_ask_body_eid(weld)), assembly);
    if (const auto faces = base_faces(bodies); !faces.empty()) {
        ConnectionFinderSearch asked = from_own_faces(options, faces);
        if (const ChecksumInfo* known = parms.GetChecksumInfo().get()) asked.walls = known->GetWalls();
        SearchResults found = ConnectionFinderFindConnectedFaces(asked, assembly);
        if (const auto* filling = dynamic_cast<const FillsAnOpening*>(&parms))
            found[0].faces = filling->AskFaceRoundOpening(found[0].faces, faces.back());
        return known[bodies] = std::move(found);
    }
    ConnectionFinderSearch asked = from_plates(options, weld, parms, has_left_a_plate);
    const auto lost = Is(kind, Trait::cuts_plates) ? ask_for_lost_plate(asked, weld, parms) : std::nullopt;
    if (is_copy_without_plates && asked.options.searchFacesOnParts) // its own faces do not tell
        if (SearchResults plates = on_ground->FindPlates(assembly, asked.searchDistance); !plates.empty())
            return plates;
    if (asked.faceSets.empty()) return std::nullopt;
    SearchResults found = ConnectionFinderFindConnectedFaces(asked, assembly);
    if (lost)
        drop_other_plate(found, *lost);
    else if (const std::size_t plates = parms.AskParentFaces().faces.size())
        drop_sides_without_plates(found, plates);
    return found;
}

// Such as the bevels that a groove weld has cut into a plate, right where a fillet on its end begins.
static bool is_cut_by_weld(tag_t face) {
    const auto is_weld = [](tag_t maker) { return parms_of<WeldParms>(OM::find_as<FEATURE_RECORD>(maker)) != nullptr; };
    return !Utils::ConnectionFinderIsWeldOwnedFace(face) &&
           std::ranges::any_of(FREF_ask_makers(DIEDES_UTILS_OCC_ask_prototype_of_tag(face)), is_weld);
}
// Where plates run into each other, both lie below each side of their weld, and a plate that is flush with another one
// is found with it all along. A side that still has its own plate keeps to that, and to others that the weld lies on
// since its plates have changed: before, its end may have reached over a flush one.
static void drop_plates_of_others(SearchResults& results, std::vector<tag_list> picked, tag_t weld_body,
                                  bool has_changed) {
    if (picked.size() != results.size()) return;
    for (tag_list& faces : picked) faces = DIEDES_UTILS_OCC_convert_tags(faces);
    for (std::size_t side = 0; side < results.size(); ++side) {
        tag_list& found = results[side].faces;
        const auto is_own = [&](tag_t face) { return std::ranges::count(picked[side], face) > 0; };
        const auto own = std::ranges::find_if(found, is_own);
        if (own == found.end()) continue;
        const tag_t plate = ES_solid_ask_body(*own);
        std::erase_if(found, [&](tag_t face) {
            if (is_own(face)) return false;
            const bool is_of_another_side =
                std::ranges::any_of(picked, [&](const tag_list& faces) { return std::ranges::count(faces, face) > 0; });
            return !has_changed || is_of_another_side || is_cut_by_weld(face) ||
                   (ES_solid_ask_body(face) != plate && Utils::HasLeftAPlate(weld_body, {tag_list{face}}));
        });
    }
}

// The weld has a title for each part, not for each face set. Where a set lies on several parts there are titles to
// spare, and any that can belong to this set is right. The likeliest comes first.
static std::vector<std::string> expected_numbers(std::span<const std::optional<std::string>> titles, std::size_t set,
                                                 std::size_t sets) {
    if (set >= titles.size()) return {""};
    const std::size_t spare = titles.size() - std::min(sets, titles.size());
    std::vector<std::string> numbers;
    for (const auto& title : titles.subspan(set, spare + 1)) numbers.push_back(title.value_or(""));
    if (set > 0) std::ranges::reverse(numbers);
    return numbers;
}

static WELD_ADV_face_set judge(const ConnectionFinderResult& found, std::span<const std::string> expected,
                               const FEATURE_RECORD& weld, PartNumbers& numbers) {
    if (found.faces.empty()) return {MissingFace()};
    WELD_ADV_face_set set;
    for (const tag_t face : found.faces) {
        const std::string number = numbers.Of(PartOrComponentOf(face)).value_or("");
        // "Joined" is also the code for a part without number.
        const bool sure = found.status == ConnectionFinderResult::joined && !number.empty();
        const int code = sure ? 0 : found.status;
        const tag_t promoted = PROM_FEAT_find_base_of_prom(face);
        if (promoted && WeldOf(promoted) == &weld)
            set.push_back(MissingFace(WELD_ADV_code::own_promotion));
        else if (code)
            set.push_back({{face, WELD_ADV_status::warning, code}});
        else if (!std::ranges::count(expected, number))
            set.push_back({{.tag = face,
                            .status = WELD_ADV_status::warning,
                            .code = WELD_ADV_code::other_part,
                            .found_title = number,
                            .expected_title = expected[0]}});
        else
            set.push_back({{face}});
    }
    return set;
}

// The first title names the second plate, or the other way round.
static bool are_reversed(std::span<const std::optional<std::string>> titles, const SearchResults& results,
                         PartNumbers& numbers) {
    if (results.size() != 2 || titles.size() != 2) return false;
    const auto fits = [&](std::size_t set, std::size_t title) {
        const tag_list& faces = results[set].faces;
        return !faces.empty() && numbers.Of(PartOrComponentOf(faces[0])) == titles[title];
    };
    return !fits(0, 0) && !fits(1, 1) && (fits(0, 1) || fits(1, 0));
}

// Each face set gets the title of its plate. Those whose plate has another one now share what is left.
static std::vector<std::optional<std::string>> ordered_titles(std::vector<std::optional<std::string>> left,
                                                              const SearchResults& results, PartNumbers& numbers) {
    std::vector<std::optional<std::string>> titles(left.size());
    std::vector<std::size_t> others;
    for (std::size_t k = 0; k < titles.size(); ++k) {
        const auto own = k < results.size() && !results[k].faces.empty()
                             ? std::ranges::find(left, numbers.Of(PartOrComponentOf(results[k].faces[0])))
                             : left.end();
        if (own == left.end()) {
            others.push_back(k);
            continue;
        }
        titles[k] = std::move(*own);
        left.erase(own);
    }
    for (std::size_t i = 0; i < others.size(); ++i) titles[others[i]] = std::move(left[i]);
    return titles;
}

void FindFacesOfSolidWeld(WELD_ADV_POINT_s& point, const Candidates& assembly, PartNumbers& numbers,
                          ResultsByBodies& known) {
    const auto* weld = OM::find_as<FEATURE_RECORD>(point.object.tag);
    auto* parms = parms_of<DIEDES_GENERIC_BODY_PARMS>(weld);
    if (!parms) return;
    const InPartOf working(*weld);
    auto results = search(*weld, *parms, assembly, known);
    if (!results) return point.face_sets.push_back({MissingFace()});

    const ChecksumInfo* approved = parms->GetChecksumInfo().get();
    drop_plates_of_others(*results, parms->AskParentFaces().faces, FREC_ask_body_eid(*weld),
                          !approved || approved->GetAlertFlag());

    auto titles = WELD_read_all_conn_parts_attrib(point.object.tag);
    const int kind = parms_of<WeldParms>(weld)->Kind();
    if (Is(kind, Trait::sorted_titles)) titles = ordered_titles(std::move(titles), *results, numbers);
    // The sides of a body that somebody modelled are in no order.
    if (Is(kind, Trait::modelled) && are_reversed(titles, *results, numbers)) std::swap((*results)[0], (*results)[1]);
    for (std::size_t k = 0; k < results->size(); ++k)
        point.face_sets.push_back(judge((*results)[k], expected_numbers(titles, k, results->size()), *weld, numbers));
}
} // namespace KYR::Weld
