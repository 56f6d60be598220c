// Says why a weld failed and against what, and writes the verdicts on the welds.
#include "weld/tools/advisor/messages.h"
#include "host/system/text.h"
#include "weld/base/feature/attributes.h"
#include "weld/tools/advisor/run.h"
#include <fmt/printf.h>
#include <fmt/ranges.h>

namespace KYR::Weld::Advisor {
// Puts the verdicts of a run into words and onto the welds. FailedObjects and FindingsOf both pick
// the welds and beads whose verdict did not pass, the first with messages for a log, the second
// with a short cause, value and limit for a table. ReferenceObjects goes the other way, from one
// weld or bead to the objects it was measured against. SaveVerdicts writes the verdicts as titled
// texts, and the clearing function at the end empties the same titles, since both hand is_result
// to ReplaceTexts.
constexpr char bead_away[] = "Bead guide curve to body distance equals %f", standard_title[] = "Standard";

// The format goes through nat110 before the values are put in, so whatever nat110 returns must
// keep the same placeholders in the same order.
template <class... A> static std::string say(const char* format, const A&... values) {
    return fmt::sprintf(nat110(format), values...);
}
// A message outlives its object: when the tag is no longer found the entity becomes 0 and the text
// is kept.
static LogInfo about(tag_t object, std::string message) { return {OM::find(object) ? object : 0, std::move(message)}; }

// ---- why it failed ------------------------------------------------------------------------------------------------

static std::string stack_message(const std::string& id, const MetalStack& stack) {
    std::string text = say("Point %s\n", id);
    // The limit is held as a double like other measures, hence the cast to suit %d.
    if (!stack.count.Passed())
        text += fmt::sprintf("Welding %d loose pieces exceeds %d panels\n", stack.panels.size(),
                             static_cast<int>(stack.count.limit));
    if (!stack.total.Passed())
        text += fmt::sprintf("Total Metal Stackup %f exceed %f\n", stack.total.value, stack.total.limit);
    // A panel without a face was never filled from a part, so nothing useful can be said about
    // thicknesses and the message ends here.
    if (std::ranges::count(stack.panels, 0u, &Panel::face)) return text + say("face(s) not found\n");
    // These lines are for sheets that have a thickness text which cannot be used. A sheet with no
    // text at all is covered by the summary line below, which follows in both cases.
    for (const Panel& p : stack.panels)
        if (p.flags & Panel::no_thickness && !p.gauge.empty())
            text += fmt::sprintf("The thickness of %s is no length: \"%s\"\n", p.owner, p.gauge);
    if (std::ranges::any_of(stack.panels, [](const Panel& p) { return p.flags & Panel::no_thickness; }))
        return text + say("lost the thickness of sheet(s)\n");
    // Where a ratio alone failed, the text is still just the point line; the pairs of sheets and
    // their ratios come from ReferenceObjects.
    return text;
}

// The order of the tests matters. A retained weld gets its name and nothing else, whatever the
// check, and the checks with wording of their own must leave before the general row is used. The
// stack branch dereferences weld.stack, so a failed stack verdict has to come with a stack.
static std::string WELD_ADV__weld_point_failure_message(const CheckedWeld& weld, Check check, const Verdict& v) {
    if (weld.retained) return say("Point %s (Retained)\n", weld.id);
    if (check == Check::CoincidentPoint) return say("Point %s\n", weld.id);
    if (check == Check::MetalStackUp) return stack_message(weld.id, *weld.stack);
    if (check == Check::SpacingPerPanelCombination) {
        // Without a value there is either a missing name to report or nothing to say, and then the
        // message is empty.
        if (!v.value) return v.names_missing ? say("Missing connected part information") : "";
        return say("The computed value %f is less than %f, determining thickness is %f", *v.value,
                   weld.RoundedLength(v.limit), weld.RoundedLength(v.determining_thickness));
    }
    // The remaining checks take their wording from their row: one text for when nothing could be
    // measured, another that receives the value and the limit.
    const WELD_ADV_CHECKER_INFO_s& row = WELD_ADV_get_checker(check);
    if (!v.value) return nat110(row.unmeasured);
    const bool lacks_sheet = check == Check::PointFaceDistance && weld.reference_sheet_none;
    return say(row.compares.says, *v.value, v.limit) + (lacks_sheet ? say(" Reference sheet is None.") : "");
}
static std::string WELD_ADV__bead_failure_message(const CheckedBead& bead) {
    if (bead.retained) return say("Bead %s (Retained)\n", bead.id);
    // A changed guide curve is reported ahead of any distance, even if one was measured.
    if (bead.verdict->guide_changed) return say("Changes have been made to the original bodies.");
    return bead.verdict->value ? say(bead_away, *bead.verdict->value) : "";
}

// Both lists grow together, so entry n of ids and entry n of welds mean the same weld. A weld
// without a verdict for this check is passed over, not counted as failed. Beads follow the welds
// and join for the bead check alone.
Failures FailedObjects(const Run& run, Check check) {
    Failures failed;
    for (const CheckedWeld& weld : run.welds)
        if (const Verdict* v = weld.VerdictOf(check); v && !v->passed) {
            failed.ids.push_back(weld.id);
            failed.welds.push_back(about(weld.object.tag, WELD_ADV__weld_point_failure_message(weld, check, *v)));
        }
    for (const CheckedBead& bead : run.beads)
        if (check == Check::Bead && bead.verdict && !bead.verdict->passed) {
            failed.ids.push_back(bead.id);
            failed.welds.push_back(about(bead.feature, WELD_ADV__bead_failure_message(bead)));
        }
    return failed;
}

// ---- the same in plain words, with the value beside them -----------------------------------------------------------

static std::string stack_cause(const MetalStack& stack) {
    std::multiset<std::string> sheets; // in one order: the same stack may be seen from both sides
    // A set, so that two missing sheets are told once, and the faults come out in alphabetical
    // order whatever the order of the panels.
    std::set<std::string> faults;
    for (const Panel& p : stack.panels) {
        // The reference points into the multiset, whose elements stay where they are when later
        // sheets are inserted. Equal sheets are kept twice, as the list should show the full
        // stack.
        const std::string& sheet = *sheets.insert(p.material + ' ' + p.gauge);
        // With material or thickness lacking, the sheet's own description would be incomplete, so
        // the owner's name stands in for it below.
        const bool is_described = !(p.flags & (Panel::no_material | Panel::no_thickness));
        if (!p.face)
            faults.insert("a sheet is missing");
        else if (p.flags)
            faults.insert((is_described ? sheet : p.owner) + ": " +
                          (p.exception.empty() ? p.GaugeText() : p.exception) +
                          (p.flags & Panel::no_material && p.gauge.empty() ? ", and no " + ThicknessTitle() : ""));
    }
    // Must be taken before the comparisons, which add to the same set. It tells whether the faults
    // already name sheets; if they don't, the whole stack is appended in brackets. Four sheets
    // against a limit of three give "number of sheets 4 exceeds 3 (A 1 + A 1 + B 2 + B 2)".
    const bool is_named = !faults.empty();
    const auto compare = [&](const char* what, const Measure& m) {
        if (!m.Passed()) faults.insert(fmt::format("{} {:.4g} exceeds {:.4g}", what, m.value, m.limit));
    };
    compare("number of sheets", stack.count);
    compare("total thickness", stack.total);
    compare("thickness ratio", stack.ratio);
    // Stacks of two sheets have no outer ratio; this relies on a default Measure passing, so that
    // it adds no fault.
    compare("thickness ratio of the outer sheets", stack.outer_ratio.value_or(Measure{}));
    const std::string all = fmt::format("{}", fmt::join(faults, "; "));
    return is_named ? all : fmt::format("{} ({})", all, fmt::join(sheets, " + "));
}
// Beyond this number cause_of blames the tables for a missing spacing, and WithoutWeldingData
// skips the weld.
constexpr std::size_t most_in_tables = 3; // sheets
static std::string cause_of(const CheckedWeld& weld, Check check, const Verdict& v) {
    if (check == Check::CoincidentPoint) return "lies where another one does";
    if (check == Check::MetalStackUp) return stack_cause(*weld.stack);
    // Unlike in the log message, being retained counts here only when there is no value; a
    // retained weld that was measured goes on to the comparison.
    if (!v.value && weld.retained) return "has lost its sheets";
    if (!v.value && check == Check::SpacingPerPanelCombination)
        return v.names_missing                          ? "does not name all its parts"
               : weld.face_sets.size() > most_in_tables ? "the table knows spacings for two and three sheets only"
                                                        : "the table has no spacing for its sheets";
    if (!v.value) return check == Check::CsysFaceNormalAngle ? "has no axes or no sheet" : "a sheet is missing";
    // The length is printed as it is given; the scale merely picks the unit's name. Trailing zeros
    // vanish, so 25.0 becomes "25 mm".
    const auto length = [&](double l) { return fmt::format("{:.6g} {}", l, weld.scale.to_part > 500 ? "mm" : "in"); };
    const bool bends = check == Check::FacePlanarity || check == Check::FaceParallelism;
    // The direction is read off the numbers, not off the check: a value of 20 against a limit of
    // 25 gives "less than 25 mm".
    std::string text = *v.value < v.limit ? "less than " : "greater than ";
    text += WELD_ADV_get_checker(check).compares.is_angle ? fmt::format("{:.6g} degrees", v.limit) : length(v.limit);
    if (bends) text += " within " + length(v.with_sealer ? weld.limits.faceRadiusWithSealer : weld.limits.faceRadius);
    if (v.with_sealer) text += " beside adhesive";
    // Asked last and for these two checks only, because it probes the flange in many directions
    // round the spot.
    if (weld.is_resistance_spot && (check == Check::MinimumEdgeDistance || check == Check::FacePlanarity))
        if (const std::string narrow = TellOfNarrowFlange(weld); !narrow.empty()) text += ", on a flange " + narrow;
    return text;
}
// Reads the verdict unless the bead is retained, so callers must have made sure that there is one.
static std::string cause_of(const CheckedBead& bead) {
    if (bead.retained) return "has lost its sheets";
    return bead.verdict->guide_changed ? "its sheets have changed" : "lies off its sheets";
}

// The spacing check has one setting for every kind of weld and so is answered first. Other names
// depend on the weld's feature type as well as on the row, and a row without a limit yields an
// empty name.
static std::string setting_of(const CheckedWeld& weld, Check check) {
    if (check == Check::SpacingPerPanelCombination) return "Weld_Advisor_ResSpotTblSpacingPerPanelCombination";
    const char* limit = WELD_ADV_get_checker(check).limit;
    return limit ? NameOfAdvisorLimit(weld.feature_type, limit) : "";
}

std::vector<FailedWeld> FindingsOf(const Run& run, Check check) {
    std::vector<FailedWeld> all;
    for (const CheckedWeld& weld : run.welds)
        if (const Verdict* v = weld.VerdictOf(check); v && !v->passed) {
            // Looks for the finding that gave the verdict its value, by exact equality, to name
            // the neighbour concerned. If none matches, the name stays empty.
            const auto worst = std::ranges::find(v->findings, v->value, &Finding::value);
            all.push_back({weld.object.context, weld.id, worst == v->findings.end() ? "" : worst->other_id,
                           v->value ? weld.RoundedLength(*v->value) : -1, v->limit, cause_of(weld, check, *v),
                           setting_of(weld, check)});
        }
    // A bead has no neighbour, limit or setting to show, so its limit is 0 and its setting keeps
    // the empty default.
    for (const CheckedBead& bead : run.beads)
        if (check == Check::Bead && bead.verdict && !bead.verdict->passed)
            all.push_back({bead.context, bead.id, "", bead.verdict->value.value_or(-1), 0, cause_of(bead)});
    return all;
}
std::vector<FailedWeld> WithoutWeldingData(const Run& run) {
    std::vector<FailedWeld> all;
    // The attribute is the outer loop, so the welds without a force are listed first and those
    // without a resistance after them. A weld that lacks both appears twice.
    for (const SpotAttribute which : {SpotAttribute::weld_force, SpotAttribute::resistance_welds})
        for (const CheckedWeld& weld : run.welds) {
            // A stack that failed is already reported by its own check, so it is left out here, as
            // are welds for which the attribute is not written at all.
            const Verdict* stack = weld.VerdictOf(Check::MetalStackUp);
            const AdvisorAttribute asked = AskAdvisorAttribute(which);
            if (!weld.is_own || !weld.is_resistance_spot || !stack || !stack->passed || !asked.written ||
                weld.face_sets.size() > most_in_tables)
                continue;
            const WeldingData& data = weld.stack->data;
            // A force of 0 and an empty resistance text both stand for an entry that was not
            // found.
            if (which == SpotAttribute::weld_force ? data.weld_force == 0 : data.resistance.empty())
                all.push_back({weld.object.context, weld.id, "", -1, 0,
                               fmt::format("no {}, the tables have none for {}", asked.title, data.metal_combination)});
        }
    return all;
}

// ---- against what -------------------------------------------------------------------------------------------------

static std::string reference_message(const CheckedWeld& weld, Check check, const Finding& f) {
    if (check == Check::CoincidentPoint) return fmt::sprintf("point %s", f.other_id);
    // Whichever text is chosen must take two numbers, the value and the limit of the finding. For
    // the stack the row's text is replaced, since its findings are ratios between two sheets.
    const char* says = WELD_ADV_get_checker(check).compares.says;
    if (check == Check::MetalStackUp) says = "Thickness ratio %f exceeds %f";
    if (check == Check::PointFaceDistance)
        says = weld.reference_sheet_none
                   ? "The computed value %f is greater than %f. Note: The Reference sheet option is set to None.\n"
                   : "The computed value %f is greater than %f.\n";
    return say(says, *f.value, f.limit);
}

std::vector<LogInfo> ReferenceObjects(Run& run, tag_t object, Check check) {
    // When no bead has this tag the search goes on among the welds, even for the bead check.
    if (const CheckedBead* bead = check == Check::Bead ? run.FindBead(object) : nullptr) {
        const std::optional<Verdict>& v = bead->verdict;
        if (!v || v->passed) return {};
        if (v->guide_changed) return {about(bead->body, say("Bead guide curve got some Boolean operations"))};
        return {about(bead->body, v->value ? say(bead_away, *v->value) : "")};
    }
    const CheckedWeld* weld = run.FindWeld(object);
    const Verdict* verdict = weld ? weld->VerdictOf(check) : nullptr;
    if (!verdict) return {};
    std::vector<LogInfo> out;
    // Findings without a value are passed over, which is what lets reference_message dereference
    // it. A finding with two faces gives two entries with the same text, so either sheet can be
    // picked out.
    for (const Finding& finding : verdict->findings)
        for (const tag_t t : finding.value ? finding.objects : tag_list{})
            out.push_back(about(t, reference_message(*weld, check, finding)));
    return out;
}

// ---- on the welds -------------------------------------------------------------------------------------------------

static bool is_about_locators(Check c) {
    return c == Check::MetalMinimumPointDatumDistance || c == Check::MetalMinimumPointMeasurementDistance;
}

// All but those of the distances to datums and measurements.
static bool is_result(const std::string& title) {
    // The title is a std::string, so this compares the characters and not the addresses of the
    // names.
    const auto is_of = [&](const auto& row) { return title == row.name; };
    return title == standard_title || std::ranges::any_of(WELD_ADV_get_addon1_checkers(), is_of) ||
           std::ranges::any_of(WELD_ADV_get_checkers(),
                               [&](const auto& row) { return is_of(row) && !is_about_locators(row.id); });
}
void SaveVerdicts(const Run& run) {
    // Texts are gathered per holder first and written once at the end; otherwise a second use of
    // the same part would overwrite the first before the two could be merged.
    std::map<tag_t, TitledTexts> results;
    // A part that is used twice has one weld for both uses: that fails when it does in either.
    const auto write = [](TitledTexts& texts, const char* title, const std::string& value) {
        // A failure sticks: "Pass" followed by "Fail" ends as "Fail", and so does "Fail" followed
        // by "Pass".
        const auto known = std::ranges::find(texts, title, &TitledTexts::value_type::first);
        if (known == texts.end())
            texts.emplace_back(title, value);
        else if (known->second != "No" && known->second != "Fail")
            known->second = value;
    };
    for (const CheckedWeld& weld : run.welds) {
        if (weld.object.removed || !weld.is_own) continue;
        // This makes an entry even if no text follows, so a weld without verdicts still reaches
        // ReplaceTexts with an empty list, just as when results are cleared.
        TitledTexts& texts = results[weld.AttributeHolder()];
        if (!weld.verdicts.empty()) write(texts, standard_title, weld.Standard());
        // Two rounds over the same rows, so that the distances to datums and measurements come
        // after the other results.
        for (const bool locators : {false, true})
            for (const WELD_ADV_CHECKER_INFO_s& row : WELD_ADV_get_checkers())
                if (const Verdict* v = weld.VerdictOf(row.id); v && is_about_locators(row.id) == locators)
                    write(texts, row.name, v->Text());
    }
    for (const CheckedBead& bead : run.beads)
        if (!bead.removed)
            if (TitledTexts& texts = results[bead.feature]; bead.verdict)
                write(texts, WELD_ADV_get_addon1_checkers()[0].name, bead.verdict->Text());
    // Objects may have been deleted since the run, so each tag is looked up again before anything
    // is written.
    for (const auto& [weld, texts] : results)
        if (OM::find(weld)) ReplaceTexts(weld, texts, is_result);
}
} // namespace KYR::Weld::Advisor

// Passing no texts with is_result asks for the old results to be replaced by nothing. The feature
// is preferred over the given tag when there is one, and a tag that is gone is ignored.
void WELD_ADV_clear_result_attributes(tag_t t) {
    if (!KYR::OM::find(t)) return;
    const FEATURE_RECORD* feature = WELD_spot_get_sm_point_feature(t); // holds the texts of its point
    KYR::Weld::ReplaceTexts(feature ? feature->ask_tag() : t, {}, KYR::Weld::Advisor::is_result);
}
