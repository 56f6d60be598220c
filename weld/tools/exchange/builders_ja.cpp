// The report, the exports and the import as scripts see them.
#include "host/jam/describe.h"
#include "weld/tools/exchange/import_builder.h"
#include "weld/tools/exchange/information_builder.h"
#include "weld/tools/exchange/joint_builder.h"

// Describes four builders to the script layer, one namespace for each: information, weld export,
// joint export and weld import. In a namespace JA_PREFIX and CLASS come first, then the entries
// for values, owned objects and methods; JA_PREFIX is undefined at the end so that the next one
// can define its own. There is little logic here besides with_template, which turns a builder's
// answer into an error. The two object lists share the type names below.
static constexpr KYR::JAM::as objects{"QVOpen.SelectQVObjectList", "QVOpen.SelectObjectList", "QVOpen.QVObject"};

namespace information {
#define JA_PREFIX INFORMATION_BUILDER
CLASS(KYR::WeldJA::InformationBuilder, "QVOpen.Builder", 0x6C2C27F2, object)
OWNED(FabricationObjects, objects, unprinted)
VALUE(OutputAttributes)
VALUE(OutputLengthAndVolume)
VALUE(ConnectedToInformation)
METHOD(GetTotalLength, &B::GetTotalLength, result("totallength"))
METHOD(GetTotalVolume, &B::GetTotalVolume, result("totalvolume"))
VALUE(AttributeOrigin)
DEFAULTS({"AttributeOrigin", "Object"}, {"OutputAttributes", "1"}, {"OutputLengthAndVolume", "0"})
#undef JA_PREFIX
} // namespace information

namespace weld_export {
#define JA_PREFIX ExportWeldBuilder
CLASS(KYR::Weld::ExportWeldBuilder, "QVOpen.Builder", 0xD19AD2F1, object)
template <int (B::*act)()> static void with_template(B& b) {
    // Scripts get an error where the builder answers a number: SaveAsDefault without exported
    // titles answers 1, and the script sees that code with the template's file name. The text
    // names two causes because the builder gives the same 1 for both.
    if (const int code = (b.*act)())
        ERROR_raise(code,
                    "The template file \"" + b.GetTemplateFileName() + "\" cannot be used, or there are no attributes");
}
// The mixed-case names of these entries, such as RestoreDefault, are also passed as plain text by
// dialog_calls.cpp, and the compiler does not compare the two; rename them together.
OWNED_AS(weld_points, WeldPoints, objects, unprinted)
VALUE_AS(connected_part_attr_toggle, ConnectedPartAttrToggle)
VALUE(AttributeOrigin)
METHOD_AS(get_exported_attributes, GetExportedAttributes, &B::GetExportedAttributes, result("exportedattributes"),
          named("exportedAttributes"))
METHOD_AS(set_exported_attributes, SetExportedAttributes, &B::SetExportedAttributes, in("exportedattributes"))
METHOD_AS(get_connected_part_attributes, GetConnectedPartAttributes, &B::GetConnectedPartAttributes,
          result("connectedpartattributes"), named("connectedPartAttributes"))
METHOD_AS(set_connected_part_attributes, SetConnectedPartAttributes, &B::SetConnectedPartAttributes,
          in("connectedpartattributes"))
VALUE(Output, named("outputType"))
VALUE_AS(csv_file_name, CsvFileName)
VALUE_AS(template_file_name, TemplateFileName)
METHOD_BY_TAG(read_attributes_from_welds, ReadAttributesFromWelds,
              ([](B& b) { return Code{b.ReadAttributesFromWelds()}; }))
METHOD_BY_TAG(save_as_default, SaveAsDefault, with_template<&B::SaveAsDefault>)
METHOD_BY_TAG(restore_default, RestoreDefault, with_template<&B::RestoreDefault>)
METHOD_BY_TAG(save_to_file, SaveToFile, with_template<&B::SaveToFile>)
METHOD_BY_TAG(open_from_file, OpenFromFile, with_template<&B::OpenFromFile>)
DEFAULTS({"AttributeOrigin", "Object"}, {"Output", "IntermediateFile"})
#undef JA_PREFIX
} // namespace weld_export

namespace joint_export {
#define JA_PREFIX EXPORT_WELD_JOINT_BUILDER
// Names the weld export builder as its base, so the entries here are what joints add;
// AttributeOrigin and Output get defaults below though their own entries stand in weld_export.
CLASS(KYR::WeldJA::ExportWeldJointBuilder, "QVOpen.Weld.ExportWeldBuilder", 0xBB2C4647, object)
VALUE(WorkCoordinateSystem, named("coordSystem"), as("QVOpen.CoordinateSystem"))
OWNED(ChordalTolerance, named("chordalTol"))
VALUE(OutputFilletFaceInfo, named("status"))
VALUE(ProjectToTarget, named("projectStatus"))
VALUE(IncludeAttributesFromMAG, named("status"))
VALUE(OutputFaceInfo, named("outputType"))
DEFAULTS({"AttributeOrigin", "Object"}, {"ChordalTolerance.Value", "2.54", "0.1"}, {"Output", "IntermediateFile"})
#undef JA_PREFIX
} // namespace joint_export

namespace weld_import {
#define JA_PREFIX WELD_IMPORT_BUILDER
CLASS(KYR::WeldJA::ImportBuilder, "QVOpen.Builder", 207532456, object)
VALUE(InputFile, named("filename"))
VALUE(TemplateFile, named("filename"))
VALUE(ConfirmWarningMessages, named("option"))
GET(CreateFeatureGroups, &B::GetCreateFeatureGroups)
SET(CreateFeatureGroups, &B::SetCreateFeatureGroups, named("createFeatureGroupos")) // as journals spell it
INITIALISED
#undef JA_PREFIX
} // namespace weld_import
