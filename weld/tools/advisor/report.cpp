// Prints each weld as one element, with one attribute a line.
#include "weld/tools/advisor/report.h"
#include "host/system/files.h"
#include "host/system/xml.h"
#include "weld/base/feature/lookup.h"
#include "weld/base/plates/faults.h"
#include "weld/tools/advisor/run.h"
#include <fmt/format.h>
#include <fmt/ranges.h>

using namespace KYR::Weld::Advisor;

// Writes chosen welds and beads of the last run to an XML file. WELD_ADV_write_ckrst_to_xml
// matches each given tag to a weld or bead, and a Report gathers the text in memory: Add opens an
// element, Group picks the lines for each verdict, and Line appends one escaped attribute. The
// root element is opened when the Report is made and closed just before the file is written, so
// the text is incomplete until then.
std::string WELD_ADV__escape_xml(std::string_view text) { return XmlEscaped(text, "\"&'<>"); }

namespace {
std::string number(double value, int decimals = 2) { return fmt::format("{:.{}f}", value, decimals); }
const char* pass_or_fail(bool passed) { return passed ? "Pass" : "Fail"; }

struct Report {
    const int decimals; // of lengths: two are too few for inches
    std::string text = "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\n<Welds>\n";

    void Line(std::string_view name, std::string_view value) {
        // The value is escaped but the name is not, so names must already be fit for XML.
        text += fmt::format("{} = \"{}\"\n", name, WELD_ADV__escape_xml(value));
    }
    void Judged(const std::string& name, const char* text, const std::string& value) {
        Line(name, text);
        Line(name + "_Result", value);
    }
    // With nothing measured the result is -1 with two decimals, "-1.00", whatever the digits asked
    // for.
    void Compared(const std::string& name, const Verdict& v, int digits) {
        Judged(v.with_sealer ? name + "_With_Sealer" : name, v.Text(),
               number(v.value.value_or(-1), v.value ? digits : 2));
    }
    // An untrusted ratio fails even within its limit, though its number is still printed.
    void Ratio(const std::string& name, const Measure& m, bool trusted = true) {
        Judged(name, pass_or_fail(trusted && m.Passed()), number(m.value));
    }
    template <class Text>
    void List(const std::string& name, const std::vector<Finding>& findings, const Text& text_of) {
        // std::invoke lets text_of be either a pointer to a member of Finding or a lambda.
        std::vector<std::string> items;
        for (const Finding& f : findings) items.push_back(std::invoke(text_of, f));
        Line(name, fmt::format("{}", fmt::join(items, ":")));
    }
    // The findings are taken by value, so sorting leaves the verdict's own order alone. Each must
    // have a value, as it is dereferenced. Distances that differ by no more than epsilon are not
    // swapped. With 3, 1, 2 the first round gives 1, 3, 2 and the second 1, 2, 3.
    void Neighbours(const std::string& name, std::vector<Finding> near) {
        for (std::size_t i = 1; i < near.size(); ++i) // this way of sorting fixes the order of equal ones
            for (std::size_t j = 0; j < i; ++j)
                if (*near[j].value > *near[i].value + epsilon) std::swap(near[i], near[j]);
        // Both lists come from the same sorted copy, so the nth name belongs to the nth distance.
        List(name + "_Result_By_ID", near, &Finding::other_id);
        List(name + "_Result_By_Distance", near, [this](const Finding& f) { return number(*f.value, decimals); });
    }

    static std::string SealerText(const Sealer& s) {
        if (s.material.empty()) return fmt::format("No {} found", MaterialTitle());
        return s.in_table ? s.material : fmt::format("Material {} not found in table", s.material);
    }
    void Stack(const MetalStack& stack, bool retained) {
        // A retained weld fails here and in the thickness ratio whatever its measures say; the
        // outer ratio and the number of panels still go by their own.
        Judged("Total_Metal_Stack_Up", pass_or_fail(!retained && stack.total.Passed()),
               number(stack.total.value, decimals));
        Ratio("Thickness_ratio", stack.ratio, !retained);
        if (stack.outer_ratio) Ratio("Outer_Panel_Ratio", *stack.outer_ratio);
        Line("Number_Of_Welded_Panels", pass_or_fail(stack.count.Passed()));
        Line("Number_Of_Welded_Panels_Result", std::to_string(stack.panels.size()));
        Line("Governing_Metal", stack.data.governing_metal);
        Line("Resistance", stack.data.resistance);
        Line("Weld_Force", std::to_string(stack.data.weld_force));
        Line("Stackup", stack.data.stackup);
        Line("Metal_Combination", stack.data.metal_combination);
        // The two counters run apart: beads are numbered only where a panel has sealer, so Bead1
        // may lie on Sheet2. The sheet counter moves in the first line of each round, which must
        // therefore stay first.
        int sheet = 0, bead = 0;
        for (const Panel& panel : stack.panels) {
            Line(fmt::format("Sheet{}_Material_Type", ++sheet), panel.material);
            Line(fmt::format("Sheet{}_Symbol", sheet), panel.notation);
            Line(fmt::format("Exception{}", sheet), panel.exception);
            Line(fmt::format("Sheet{}_P_Gauge", sheet), panel.GaugeText());
            if (panel.sealer) Line(fmt::format("Bead{}_Material_Type", ++bead), SealerText(*panel.sealer));
        }
    }

    void Group(const CheckedWeld& weld, Check check, const Verdict& v) {
        switch (check) {
        case Check::CoincidentPoint:
            Line("Coincident_Point", v.Text());
            return List("Coincident_Point_Result", v.findings, &Finding::other_id);
        case Check::MinimumPointDistance:
            Line("Minimum_Point_Distance", v.Text());
            return Neighbours("Minimum_Point_Distance", v.findings);
        case Check::CsysFaceNormalAngle:
            return Compared("Csys_Face_Normal_Angle", v, 2);
        case Check::MetalStackUp:
            return weld.stack ? Stack(*weld.stack, weld.retained) : void();
        case Check::SpacingPerPanelCombination:
            Line("Spacing_Per_Panel_Combination", v.Text());
            Line("Missing_Connected_Part_Information", v.names_missing ? "Yes" : "No");
            return Neighbours("Spacing_Per_Panel_Combination", v.findings);
        case Check::WeldFlange:
            Line("Weld_Flange", v.Text());
            return Line("Weld_Flange_Angle", v.value ? number(*v.value) : "no flange found");
        case Check::MetalMinimumPointDatumDistance:
        case Check::MetalMinimumPointMeasurementDistance:
            // These two distances are left out of the report altogether.
            return;
        default:
            const WELD_ADV_CHECKER_INFO_s& row = WELD_ADV_get_checker(check);
            std::string name = row.name;
            // An attribute name may not contain spaces, so they become underscores.
            std::ranges::replace(name, ' ', '_');
            Compared(name, v, row.compares.is_angle ? 2 : decimals);
        }
    }
    void Add(const CheckedWeld& weld) {
        text += fmt::format("<WeldPoint\nWeld_ID = \"{}{}\" \n", WELD_ADV__escape_xml(weld.id),
                            weld.retained ? "-Retained" : "");
        Line("Standard", weld.Standard());
        for (const auto& [check, verdict] : weld.verdicts) Group(weld, check, verdict);
        text += "/>\n";
    }
    void Add(const CheckedBead& bead) {
        text += "<Bead\n";
        // A bead that was not judged still gets its element, but an empty one.
        if (const auto& v = bead.verdict) {
            Line("Bead_Compare", v->Text());
            if (v->guide_changed)
                Line("Guide_Curve", "got some Boolean operations");
            else if (v->value)
                Line("Guide_Curve_to_Body_Distance", number(*v->value, decimals));
        }
        text += "/>\n";
    }
};
} // namespace

void WELD_ADV_write_ckrst_to_xml(const std::string& path, tag_span objects) {
    Run& run = WELD_ADV_last_run();
    // There must have been a run with at least one weld or bead, or there is nothing to report
    // from.
    if (run.welds.empty() && run.beads.empty())
        ERROR_raise(Fault::bad_advisor_input, ERROR_for_log("WELD_ADV_report_ckrst:  Error input parameters."));
    Report report{DecimalsIn(run.scale)};
    for (tag_t t : objects) {
        // A caller may name a weld otherwise than the run did: by its feature, or by what that made.
        for (const bool by_feature : {true, false}) {
            // Stops as soon as the run knows the tag or the object is gone. Otherwise the first
            // round tries the tag of the weld feature and the second the point it made.
            if (run.FindWeld(t) || run.FindBead(t) || !KYR::OM::find(t)) break;
            const FEATURE_RECORD* f = KYR::Weld::WeldOf(t);
            const auto* parms = KYR::parms_of<KYR::Weld::WeldParms>(f);
            if (parms) t = by_feature ? f->ask_tag() : parms->AskPoint();
        }
        // Tags that still match nothing, and welds or beads that were removed, are left out
        // without an error.
        if (const CheckedWeld* weld = run.FindWeld(t); weld && !weld->object.removed)
            report.Add(*weld);
        else if (const CheckedBead* bead = run.FindBead(t); bead && !bead->removed)
            report.Add(*bead);
    }
    // Failures to write are raised again as one fault of this report, with the original reason
    // added to the text.
    try {
        WriteTextFile(path, report.text + "</Welds>\n");
    } catch (const KYR::Error::Exception& e) {
        ERROR_raise(Fault::file_unusable,
                    ERROR_for_log(std::string("WELD_ADV_report_ckrst:  File cannot be opened. ") + e.what()));
    }
}
