// The table of the checks, and the one procedure that takes each of them over all welds.
#include "weld/tools/advisor/run.h"
#include "host/part/in_part.h"
#include "host/pdm/contents.h"
#include "host/system/text.h"
#include "host/ui/messages.h"
#include "weld/base/feature/attributes.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/gathering.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/datum/feature.h"
#include "weld/tools/advisor/checks.h"
#include <fmt/printf.h>

using namespace KYR;
using namespace KYR::Weld;
using namespace KYR::Weld::Advisor;

// ---- the checks ---------------------------------------------------------------------------------------------------

static bool has_border(int kind) { return Is(kind, Trait::point | Trait::locator); }
// These predicates fill the applies_to column below; run_check gives them the feature_type that
// gather_welds settled.
static bool joins_sheets(int kind) { return Is(kind, Trait::joins_sheets); }
static bool weld_or_datum(int kind) { return IsPointWeld(kind) || IsDatum(kind); }
static bool weld_or_measurement(int kind) { return IsPointWeld(kind) || IsMeasurement(kind); }
static bool resistance_spot(int kind) { return Is(kind, Trait::resistance); }

// clang-format off
constexpr WELD_ADV_CHECKER_INFO_s weld_checks[] = {
    {Check::CoincidentPoint, "Coincident Point", "Generating coincident point",
     IsPointWeld, WELD_ADV_check_sw_point_coincidence},
    {Check::MinimumPointDistance, "Minimum Point Distance", "Minimum point distance violated",
     IsPointWeld, WELD_ADV_check_sw_min_point_dist, too_small, "", "MinimumSpacing"},
    {Check::MinimumEdgeDistance, "Minimum Edge Distance", "Minimum edge distance violated",
     has_border, WELD_ADV_check_sw_min_edge_dist, too_small, "No faces exist.", "MinimumEdgeDistance"},
    {Check::StackUpGap, "Stack Up Gap", "Stack up gap violated",
     IsPointWeld, WELD_ADV_check_sw_max_face_dist, too_large, "Not enough faces exist.", "MaxFaceDistance"},
    {Check::FacePlanarity, "Face Planarity", "Generating faces not planar",
     IsPointWeld, WELD_ADV_check_sw_face_planarity, too_bent, "No faces exist."},
    {Check::FaceParallelism, "Face Parallelism", "Generating faces not parallel",
     IsPointWeld, WELD_ADV_check_sw_face_parallelism, too_bent, "Not enough faces exist."},
    {Check::PointFaceDistance, "Point Face Distance", "Point face distance violated",
     IsPointWeld, WELD_ADV_ckeck_sw_point_face_dist, too_large, "No faces exist."},
    {Check::CsysFaceNormalAngle, "CSYS Face Normal Angle", "CSYS Z-direction face normal violated",
     IsPointWeld, WELD_ADV_ckeck_sw_csys_face_nml_angle, too_steep, "No coordinate system or faces exist."},
    {Check::MetalStackUp, "Metal Stack Up", "Metal Stack Up violated",
     joins_sheets, WELD_ADV_check_sw_metal_stack_up},
    {Check::MetalMinimumPointDatumDistance, "Datum to Weld Distance", "Minimum Point Datum Distance violated",
     weld_or_datum, WELD_ADV_check_sw_min_point_datum_dist},
    {Check::MetalMinimumPointMeasurementDistance, "Measurement to Weld Distance",
     "Minimum Point Measurement Distance violated", weld_or_measurement, WELD_ADV_check_sw_min_point_measurement_dist},
    {Check::SpacingPerPanelCombination, "Spacing per Panel Combination", "Spacing per Panel Combination violated",
     resistance_spot, WELD_ADV_check_sw_spacing_per_panel_combination},
    {Check::WeldFlange, "Weld Flange", "Flange Check violated",
     IsPointWeld, WELD_ADV_check_sw_weld_flange, too_narrow},
};
// run_check looks at the first row only, so a second bead check needs a change there as well.
constexpr WELD_ADV_ADDON1_CHECKER_INFO_s bead_checks[] = {
    {Check::Bead, "Bead Compare", "Bead Compare check violated", WELD_ADV_check_sw_bead_compare},
};
// clang-format on

std::span<const WELD_ADV_CHECKER_INFO_s> WELD_ADV_get_checkers() { return weld_checks; }
std::span<const WELD_ADV_ADDON1_CHECKER_INFO_s> WELD_ADV_get_addon1_checkers() { return bead_checks; }
// The result of the search is dereferenced at once, so the id must have a row in weld_checks.
// Check::Bead has none.
const WELD_ADV_CHECKER_INFO_s& WELD_ADV_get_checker(Check id) {
    return *std::ranges::find(weld_checks, id, &WELD_ADV_CHECKER_INFO_s::id);
}
int WELD_ADV_get_num_checkers() { return std::size(weld_checks); }
int WELD_ADV_get_num_addon1_checkers() { return std::size(bead_checks); }

// ---- what outlasts a call: all builders, and callers without one, see the same ------------------------------------

static struct {
    // Replaced as a whole when a run starts and again when it ends. The Run object itself stays in
    // place, but pointers got from its FindWeld or FindBead do not outlast either step.
    Run last;
    tag_t current = 0;
    // Read once for each run, when Checking is built; setting it later affects the next run.
    bool include_sealer = false;
} store;

Run& WELD_ADV_last_run() { return store.last; }
void WELD_ADV__destroy_checkers() { store.last = {}; }
tag_t WELD_ADV_get_current_check_object() { return store.current; }
bool WELD_ADV_get_include_sealer() { return store.include_sealer; }
void WELD_ADV_set_include_sealer(bool on) { store.include_sealer = on; }

// ---- who is checked -----------------------------------------------------------------------------------------------

// A weld of a part that is used twice joins other faces in each use: those seen from the use that it was picked in.
static WELD_ADV_POINT_s gather_in_its_use(WeldGathering& gathering, tag_t weld, tag_t context) {
    // The guard has to live until Gather has returned, so it is a named local and not a temporary.
    // A context that is no occurrence is passed on as 0.
    const InPartOf use(OCC_is_occurrence(context) ? context : 0);
    return gathering.Gather(weld, context);
}

// Turns the picked tags into records that the checks can work on: places in units of the work
// part, the kind, the limits for that kind, and whether results may be written on the weld.
static std::vector<CheckedWeld> gather_welds(WELD_ADV_welds picked, const WELD_ADV_settings& settings) {
    if (picked.welds.empty()) return {};
    // The contexts are handed over to be sorted along with the welds, because the loop below pairs
    // the two lists by index.
    WELD_ADV__sort_welds_by_feature_order(picked.welds, &picked.contexts);
    const PART_scale work = scale_of(PartAtWork());
    // From units of the displayed part to metres, then to units of the work part. With the first
    // in millimetres and the second in inches this is 0.001 * 39.37 = 0.03937, so 25.4 becomes 1.
    const double to_work = scale_of(CONTEXT_ask_root_part()).to_kernel * work.to_part;
    WeldGathering gathering({.kernel_search = false, .check_run = true});
    const auto features = PDM_ask_features(CONTEXT_ask_root_part());
    // A set, since it is asked once for each weld that has a feature.
    const std::set<const FEATURE_RECORD*> own(features.begin(), features.end());
    std::vector<CheckedWeld> welds;
    for (std::size_t i = 0; i < picked.welds.size(); ++i) {
        CheckedWeld& weld =
            welds.emplace_back(CheckedWeld{gather_in_its_use(gathering, picked.welds[i], picked.contexts[i]), {}});
        // From here on the position and the centre can be compared with limits and with what Scene
        // returns, which are in the same units.
        weld.position = weld.position * to_work;
        weld.centre = weld.centre * to_work;
        weld.scale = work;
        if (auto* datum = parms_of<DatumParms>(WeldOf(weld.object.tag))) // its faces are always sought by its parts
            weld.retained = datum->LinksBroken();
        // A weld without a feature counts as own; one with a feature must be among those of the
        // displayed part.
        weld.is_own = !weld.feature || own.contains(OM::find_as<FEATURE_RECORD>(weld.feature));
        const std::string type = AskText(weld.AttributeHolder(), Title::weld_type);
        if (const int own_kind = weld.feature ? KindOf(weld.feature) : Kind::none; IsPointWeld(own_kind))
            weld.feature_type = own_kind; // else a mark counts as a resistance spot
        // Must come after feature_type is settled, since the limits depend on the kind as well as
        // on the type text.
        weld.limits = LimitsOf(settings, type, weld.feature_type);
        // Goes by the type attribute alone, so it can differ from what feature_type says.
        weld.is_resistance_spot = Is(PointOfTypeText(type), Trait::resistance);
    }
    return welds;
}

// The beads must be features with weld parameters, as both are dereferenced without a test. Of
// several groups the first is taken, and 0 stands for none; that group is what run_check announces
// as the current object.
static std::vector<CheckedBead> WELD_ADV_create_beads(WELD_ADV_welds picked) {
    WELD_ADV__sort_welds_by_feature_order(picked.welds, &picked.contexts);
    std::vector<CheckedBead> beads;
    for (std::size_t i = 0; i < picked.welds.size(); ++i) {
        const FEATURE_RECORD* f = WeldOf(picked.welds[i]);
        const auto groups = FSET_frec_ask_groups_of_member(*f);
        beads.push_back({.feature = f->ask_tag(),
                         .context = picked.contexts[i],
                         .body = FREC_ask_body_eid(*f),
                         .group = groups.empty() ? 0 : groups[0]->ask_tag(),
                         .id = AskText(f->ask_tag(), Title::id),
                         .retained = parms_of<WeldParms>(f)->LinksBroken()});
    }
    return beads;
}

// ---- the run ------------------------------------------------------------------------------------------------------

static int run_check(Check id, Run& run, Checking& checking) {
    // Takes one check over all welds, or over all beads if it is the bead check. An id in neither
    // table does nothing and gives 0. Results go straight into the records of the run, so the
    // verdicts reached before a check raised are kept.
    std::string doing;
    ProgressBar progress;
    int done = 0;
    // Called before each check of a weld or bead, even where the check turns out not to apply. The
    // text is kept in `doing`, outside the try block, so that the handler can still say which
    // check was at which weld.
    const auto begin = [&](tag_t object, const char* format, const std::string& check, const std::string& weld) {
        store.current = object;
        progress.Update(doing = fmt::sprintf(nat110(format), check, weld), ++done,
                        static_cast<int>(run.welds.size() + run.beads.size()));
    };
    int code = 0;
    try {
        // Declared inside the try block, so when a check raises, its destructor runs before the
        // handler does. The handler therefore already sees the model as it was before this check.
        UNDO_scope undo;
        if (const auto row = std::ranges::find(weld_checks, id, &WELD_ADV_CHECKER_INFO_s::id);
            row != std::end(weld_checks))
            for (CheckedWeld& weld : run.welds) {
                begin(weld.weld_object, "%s checking Point Id %s", nat110(row->name), weld.id);
                // A check that does not apply, or that answers with nothing, leaves no entry in
                // the map. VerdictOf then gives null and Standard does not count it, which is not
                // the same as a pass.
                if (auto verdict = row->applies_to(weld.feature_type) ? row->check(checking, weld) : std::nullopt)
                    weld.verdicts[id] = std::move(*verdict);
            }
        if (const auto& row = bead_checks[0]; id == row.id)
            for (CheckedBead& bead : run.beads) {
                begin(bead.group, "%s checking Bead Id %s", row.name, bead.id);
                bead.verdict = row.check(checking, bead);
            }
        // Reached when no weld or bead raised; one that raises gives up the model changes of this
        // check for all the welds before it too.
        undo.keep();
    } catch (const std::exception& e) {
        code = ERROR_acknowledge();
        // A later check that raises overwrites this, in step with last_code in the caller.
        run.failure = doing + ": " + e.what();
        checking.scene = {}; // it may know faces by tags that the undo took back
    }
    // Both ways out of the try block come through here, so no stale tag is left after a check that
    // failed.
    store.current = 0;
    return code;
}

// Collects, checks, and stores the run at the end. The old results go first, so if the collecting
// raises, the last run is empty and not that of other objects. While the checks run,
// WELD_ADV_last_run still gives that empty run.
int WELD_ADV__execute_checkers(tag_span objects, std::span<const Check> checks, const WELD_ADV_settings& settings) {
    WELD_ADV__destroy_checkers();
    WELD_pref_populate_udo_data_from_part(PartAtWork(), false);
    tag_list living;
    // Tags whose objects are gone are dropped here, before anything asks what they are.
    std::ranges::copy_if(objects, std::back_inserter(living), [](tag_t t) { return OM::find(t) != nullptr; });
    WELD_ADV_objects picked = WELD_ADV__ask_objects(living);

    Run run;
    run.scale = scale_of(PartAtWork());
    run.welds = gather_welds(std::move(picked.points), settings);
    run.beads = WELD_ADV_create_beads(std::move(picked.beads));
    // Needs both lists complete and in their final order, because it stores positions in them.
    run.Index();
    int last_code = 0;
    Checking checking(run.welds, settings, store.include_sealer);
    for (const Check id : checks)
        if (const int code = run_check(id, run, checking)) last_code = code;
    // The move leaves the index right, since it holds positions and not addresses.
    store.last = std::move(run);
    return last_code;
}
