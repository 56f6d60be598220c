// Exports welding joints, and shows beforehand the normals that will be written.
#include "weld/tools/exchange/joint_builder.h"
#include "host/pdm/managed.h"
#include "host/system/files.h"
#include "host/ui/display.h"
#include "host/ui/messages.h"
#include "weld/base/feature/services.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/derived/transform.h"
#include "weld/kinds/joint/joint_split.h"

// Exports the chosen joints in one pass: the selection becomes curves, the attributes and sampled
// points become one document, and that goes to the XML file or into the listing. The preview runs
// the same ComputeRecords, with an empty table, so its arrows show normals that the export would
// write. Both replace the list of curves that could not be projected. The label of the arrows is
// the only state of the preview, and it lives until the next preview or the end of the builder.
OM_REGISTER_BUILDER(KYR::WeldJA::ExportWeldJointBuilder, 7)

namespace KYR::WeldJA {
using namespace Weld;
using namespace Weld::Exchange;

// Managed parts lie in no folder of the user's.
static std::string managed_file_name() {
    // For a subset at work, the root part gives the name and the revision.
    const tag_t work = PartAtWork(), part = PART_ask(work).IsSubset() ? CONTEXT_ask_root_part() : work;
    std::string name = PART_name_for_display(part, 2);
    if (name.empty()) ERROR_raise(Fault::file_unusable, "Failed to create default Output File name.");
    // A slash in the name would be read as a folder when the path is put together: "A/7" with
    // revision "B" gives "A_7_B.xml".
    std::ranges::replace(name, '/', '_');
    const std::string revision = KYMGR_decode_part_filename(PART_ask_filename_of_part(part)).revision;
    return CFI_merge_filespec(WELD_get_export_dir(), name + '_' + revision + ".xml");
}

void ExportWeldJointBuilder::InitCreate(PART_part* part) {
    ExportWeldBuilder::InitCreate(part);
    // Zero passes validate_nothrow, and ComputeRecords takes it as not given.
    m_chordalTolerance = NewExpression(0, Unit::length);
    SetCsvFileName(RTENV_ask_kymanager_active() ? managed_file_name() : NameOfPartWith(".xml"));
    SetTemplateSeparator(PMAN_ask_string("Weld_JointExportTemplateSeparator"));
}
std::string ExportWeldJointBuilder::DefaultTemplate() const {
    return TemplateIn(WELD_ask_export_xml_template_dir(), "weld_joint_xml_template");
}

// A split feature is replaced by its curves; anything else passes as it is. The set keeps a curve
// that was picked both by itself and through its feature from being exported twice. Rows are
// matched to these curves by position, so the order must not change between two calls in one
// export.
tag_list ExportWeldJointBuilder::Objects() const {
    OM::Set objects;
    for (const tag_t t : ExportWeldBuilder::Objects()) {
        const auto* split = parms_of<JointSplit>(OM::find_as<FEATURE_RECORD>(t));
        for (const tag_t each : split ? split->GetSplitCurves() : tag_list{t}) objects.insert(each);
    }
    return {objects.begin(), objects.end()};
}
Source ExportWeldJointBuilder::AttributeSource() const {
    const Source source = ExportWeldBuilder::AttributeSource();
    return source == Source::object && m_includeAttributesFromMAG ? Source::object_and_groups : source;
}

int ExportWeldJointBuilder::validate_nothrow() {
    // Written as a negation so that NaN is refused too; `< 0` would let it pass.
    if (!(m_chordalTolerance->ask_value() >= 0)) return Fault::wrong_argument;
    return GetOutput() == ExportOutput::InformationWindow ? 0 : CFI_check_output_filespec(GetCsvFileName());
}
std::string ExportWeldJointBuilder::WhatIsWrong(int code) const {
    // Any code but wrong_argument is taken for one from the check of the file.
    return code == Fault::wrong_argument ? "The chordal tolerance must not be negative"
                                         : "The file \"" + GetCsvFileName() + "\" cannot be written";
}

std::vector<WeldJointExportData> ExportWeldJointBuilder::ComputeRecords(const Table& table) {
    // Sampling needs a positive chord, so the tolerance of the part stands in for 0.
    const double chord =
        m_chordalTolerance->ask_value() > 0 ? m_chordalTolerance->ask_value() : scale_of(ask_part()).tol();
    JointRecords found = ComputeJointRecords(Objects(), table, {m_outputFaceInfo, m_projectToTarget, chord});
    // Set even when nothing missed, so that the curves of an earlier run do not stay in the list.
    SetCannotProjectOnTarget({found.not_projected.begin(), found.not_projected.end()});
    if (!found.not_projected.empty())
        mtStatusAreaImmediate(System::L10N::Localize("CannotProjectOnTarget",
                                                     "Some opposite points could not be projected on target face.",
                                                     "Modeling:Insert->Girderon->Export Welding Joints"));
    return std::move(found.records);
}
PointAndFrame ExportWeldJointBuilder::OutputSystem() const {
    const tag_t csys = m_workCoordinateSystem ? m_workCoordinateSystem.tag : WCS_ask();
    return csys ? FrameInWorkPart(csys) : PointAndFrame{};
}

tag_t ExportWeldJointBuilder::commit() {
    WELD_pref_populate_udo_data(); // they say by which attribute parts are named
    const Table table = CollectAttributes();
    // The document carries the tolerance as it was entered: a 0 is written as 0, although the
    // sampling used that of the part.
    const JointDocument document{OutputSystem(), m_chordalTolerance->ask_value(), table.titles, ComputeRecords(table)};
    if (GetOutput() == ExportOutput::InformationWindow)
        ListWeldJoints(document);
    else
        WriteTextFile(GetCsvFileName(), JointXml(document));
    return 0;
}

// ---- the preview --------------------------------------------------------------------------------------------------

static void show_normals(const JointPoint& p) {
    // Indexed by the set of the face, 0 to 3, so there must be as many colours as sets.
    constexpr std::array colours{223, 263, 243, 233};
    for (const FaceAtPoint& face : p.faces)
        DSS_TEMP_add(
            {.kind = TempItem::ConeHead,
             .at = p.at,
             .direction = face.normal,
             .colour = WELD_find_closest_color_in_part(CONTEXT_ask_root_part(), colours[face.set]).value_or(0)});
}
void ExportWeldJointBuilder::DisplayPreviewVectors(bool check_only) {
    SetCannotProjectOnTarget({});
    // Without projection no joint can miss the target, so a mere check ends with the cleared list.
    if (check_only && !m_projectToTarget) return;
    const std::vector<WeldJointExportData> records = ComputeRecords({});
    if (check_only) return;
    // The old arrows must go before a new label is taken, since only one label is remembered.
    DeletePreviewVectors();
    m_previewLabel = DSS_TEMP_new_label();
    // Shows the first, middle and last point: of 9 points those at 0, 4 and 8. One or two points
    // are shown once each, and an empty record never reaches `n - 1`.
    for (const WeldJointExportData& record : records)
        for (std::size_t i = 0, n = record.points.size(); i < n; ++i)
            if (i == 0 || i == n / 2 || i == n - 1) show_normals(record.points[i]);
    DSS_TEMP_end_label();
}
void ExportWeldJointBuilder::DeletePreviewVectors() const {
    // The exchange leaves 0 behind, so a second call does nothing.
    if (m_previewLabel) DSS_TEMP_delete_by_label(std::exchange(m_previewLabel, 0));
}
void ExportWeldJointBuilder::cascade_destroy() {
    DeletePreviewVectors();
    DSS_TEMP_erase_temp_display();
    ExportWeldBuilder::cascade_destroy();
}
} // namespace KYR::WeldJA
