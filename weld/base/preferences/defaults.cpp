// Customer defaults of the kinds of weld objects.
#include "weld/base/preferences/defaults.h"
#include "host/part/context.h"
#include "host/system/files.h"
#include "weld/base/terms/design_mode.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/traits.h"
#include "weld/base/terms/work_place.h"
#include <fmt/format.h>

std::string WELD_name_append_unit(const std::string& key) {
    const tag_t work = KYR::Weld::PartAtWork(), part = work ? work : CONTEXT_ask_root_part();
    if (!part) return {};
    return key + (PART_ask_units(part) == 1 ? "_EU" : "_MU");
}

namespace KYR::Weld {
using namespace std::string_literals;

int DefaultInteger(const std::string& key) { return CONTEXT_ask_root_part() ? PMAN_ask_int(key) : 0; }
bool DefaultLogical(const std::string& key) { return CONTEXT_ask_root_part() && PMAN_ask_logical(key); }
double DefaultReal(const std::string& key) { return CONTEXT_ask_root_part() ? PMAN_ask_real(key) : 0; }
double DefaultLength(const std::string& key) { return DefaultReal(WELD_name_append_unit(key)); }
double FindingTolerance() { return WELD_pref_ask_finding_face_tolerance() * scale_of(PartAtWork()).to_kernel; }
std::string DefaultText(const std::string& key) { return CONTEXT_ask_root_part() ? PMAN_ask_string(key) : ""; }

static std::string stem_of(int kind) { return std::string("Weld_Advisor_") + WordsOf(kind).key; }
std::string NameOfAdvisorLimit(int kind, const char* length) { return WELD_name_append_unit(stem_of(kind) + length); }
AdvisorLimits AskAdvisorLimits(int kind) {
    AdvisorLimits l;
    if (!IsPointWeld(kind)) {
        if (Is(kind, Trait::aid))
            l.minSpacing = DefaultLength("Weld_Advisor_"s + WordsOf(AskFamily(kind)).name + "ToWeldMinimumSpacing");
        return l;
    }
    const std::string stem = stem_of(kind);
    const auto real = [&](const char* check) { return DefaultReal(stem + check); };
    const auto length = [&](const char* check) {
        const double limit = DefaultLength(stem + check);
        if (limit < 0)
            ERROR_raise(Fault::default_without_value,
                        fmt::format("The customer default {} is {:.9g}, which is no length",
                                    NameOfAdvisorLimit(kind, check), limit));
        return limit;
    };
    l.faceParallelismTolerance = real("FaceParallelismTolerance");
    l.facePlanarityTolerance = real("FacePlanarityTolerance");
    l.maxCsysFaceNormalAngle = real("MaxCsysFacenmlAngle");
    l.minClosedAngle = PMAN_ask_real(stem + "MinClosedAngle");
    l.faceRadius = length("FaceRadius");
    l.faceRadiusWithSealer = length("SealerFaceRadius");
    l.flangeHeight = length("FlangeHeight");
    l.flangeRadius = length("FlangeRadius");
    l.maxFaceDistance = length("MaxFaceDistance");
    l.minEdgeDistance = length("MinimumEdgeDistance");
    l.minEdgeDistanceWithSealer = length("MinimumEdgeDistanceWithSealer");
    l.minSpacing = length("MinimumSpacing");
    if (Is(kind, Trait::resistance)) l.maxPointFaceDistance = length("MaxPointFaceDistance");
    if (!Is(kind, Trait::joins_sheets)) return l;
    l.maxLoosePanels = DefaultInteger(stem + "MaxNumOfLoosePanels");
    l.maxTotalMetalThickness = length("MaxTotalMetalThickness");
    l.thicknessOuterRatio = real("ThicknessOuterRatio");
    l.thicknessRatio = real("ThicknessRatio");
    return l;
}

AdvisorAttribute AskAdvisorAttribute(SpotAttribute a) {
    static const struct {
        const char *key, *otherwise;
    } attributes[] = {{"MaterialSymbol", Title::governing_metal},
                      {"MetalCombin", Title::metal_combination},
                      {"ResistanceWelds", "Resistance"},
                      {"WeldForce", "Weld_Force"}};
    const auto& [word, otherwise] = attributes[static_cast<int>(a)];
    const std::string key = std::string("Weld_Advisor_ResSpotAttribTitle") + word, title = PMAN_ask_string(key);
    return {title.empty() ? otherwise : title, PMAN_ask_int(key + "Toggle") == 1};
}

const std::string& AskAdvisorTable(AdvisorTable t) {
    static const auto path = [](const char* key) {
        return cdUIgetDefaultByPlatform(std::string("Weld_Advisor_ResSpotTbl") + key);
    };
    static const std::string paths[] = {
        path("MaterialSymbol"),        path("ResistanceWelds"),        path("SpacingPerPanelCombination"),
        path("WeldScheduleTemplates"), path("FSCSeverityCoating_WIN"), path("WeldcapTemplate_WIN"),
        path("WeldNuggetReq_WIN")};
    return paths[static_cast<int>(t)];
}

DisplaySolid AskDisplaySolid(int kind) {
    DisplaySolid s;
    const Family family = AskFamily(kind);
    const std::string diameter = WordsOf(kind).diameter;
    if (diameter.empty()) return s;
    const std::string stem =
        WordsOf(family).defaults + std::string(WordsOf(kind).key) + (family == Family::weld ? "WeldPoints" : "");
    s.output = DefaultInteger(stem + (family == Family::datum ? "OutputSolid" : "_OutputSolid"));
    s.diameter = DefaultLength(stem + diameter);
    if (Is(kind, Trait::shown_as_cone)) return s;
    s.aboveHeight = DefaultLength(stem + "_CylinderAboveHeight");
    s.totalHeight = DefaultLength(stem + "_CylinderTotalHeight");
    if (family == Family::measurement) {
        s.defaultWidth = DefaultLength(stem + "_DefaultWidth");
        s.defaultHeight = DefaultLength(stem + "_DefaultHeight");
    }
    return s;
}

WeldPointOptions AskWeldPointOptions(int kind) {
    WeldPointOptions o;
    if (!IsPointWeld(kind)) return o;
    if (const char letter = WordsOf(kind).menu)
        o.menuOrder = DefaultInteger(std::string("Weld_CustomWeldPoints_") + letter);
    const std::string stem = std::string("Weld_") + WordsOf(kind).key + "WeldPoints_";
    if (Is(kind, Trait::has_groups)) o.useGroupId = DefaultInteger(stem + "UseGroupId") != 0;
    if (Is(kind, Trait::custom)) {
        o.useTolerance = DefaultInteger(stem + "UseTolerance") != 0;
        o.jointName = DefaultText(stem + "JointName");
    }
    return o;
}

std::string AskCustomName(int kind) {
    const std::string key = WordsOf(kind).key;
    return key.starts_with("Custom") && !IsPointWeld(kind)
               ? DefaultText(WordsOf(AskFamily(kind)).defaults + key + "Name")
               : "";
}
std::string AskControlDirectionTitle(Family f) { return DefaultText(WordsOf(f).defaults + "ControlDirectonTitle"s); }
std::string AskControlName(Family f, int axis, bool negative) {
    return DefaultText(WordsOf(f).defaults + "_Control_"s + "IJK"[axis] + (negative ? "_NEG" : ""));
}

std::string AskLabelUserName(Family f) {
    return PMAN_ask_string("Joinara_Labels_"s + WordsOf(f).name + "LabelUserName");
}
} // namespace KYR::Weld

using namespace KYR::Weld;

int WELD_datum_ask_object_layer() { return DefaultInteger("Weld_DatumObjectLayer"); }
bool WELD_datum_ask_major_control() { return DefaultLogical("Weld_DatumMajorControl"); }
std::string WELD_datum_ask_major_control_direction_title() {
    return DefaultText("Weld_DatumMajorControlDirectonTitle");
}
double WELD_pref_ask_finding_face_tolerance() { return DefaultLength("Weld_FindFaceTolerance"); }
std::string WELD_ask_export_csv_template_dir() { return cdUIgetDefaultByPlatform("PMAN_Joinara_Creation_Export_CSV"); }
std::string WELD_ask_export_xml_template_dir() { return cdUIgetDefaultByPlatform("Weld_JointExportDir"); }
std::pair<int, int> WELD_advisor_ask_sampling_rate(int mode) {
    return mode == 1 ? std::pair{3, 15} : mode == 2 ? std::pair{3, 12} : std::pair{5, 20};
}
int WELD_ask_def_groove_data_link_method() {
    const int method = DefaultInteger("Weld_GrooveDataLinkMethod");
    // Bodies can only be brought into a part that stands alone.
    const bool alone = !IsCollaborativeDesign() && PartAtWork() == CONTEXT_ask_root_part();
    return method == 2 && !alone ? 1 : method;
}
std::string WELD_ask_joint_mark_symbol_dir() {
    return CFI_split_filespec(cdUIgetDefaultByPlatform("Weld_JointmarkCustomSymbolDirectory")).directory;
}
