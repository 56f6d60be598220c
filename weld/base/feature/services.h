// Small services around parts and features that commands and other libraries share.
#pragma once
#include "host/builder/sc_collector.h"
#include "host/feature/record.h"

// All or none: 0, or the code of what could not be deleted or no longer be built without them.
int WELD_modl_delete_feature(tag_span features);

bool WELD__has_root_part();
bool Weld_AllowUdoCreation(); // parts may have weld preferences of their own
void WELD_ensure_part_fully_loaded(tag_t occurrence);
Matrix4 WELD__ask_transformation_matrix(tag_t occurrence);
std::optional<int> WELD_find_closest_color_in_part(tag_t part, int colour);
// The folder of the data management, else what KYII_TMP_DIR names, else the current one.
std::string WELD_get_export_dir();

namespace KYR::Weld {
bool IsIn9KWMode(); // a collaborative design is shown, or one of its elements is worked in
enum class InWorkSet { no, yes, undetermined };
InWorkSet IsInWorkSet(tag_t object); // it lies in the displayed workset itself

int ConvertPmiPlanePreferencetoWeld();                             // 0 XY, 1 XZ, 2 YZ, 3 that of the model view
int FindNextWeldId(tag_t part);                                    // of joints and surface welds, which count from 0
void SetCollectorInterPart(SC_base*, tag_t object);                // by whether the object lies outside the work part
void SetBlankStatusInAllOccurrences(tag_t, bool blank, int layer); // those that are shown go to the layer, from 1 on
void AddFeatureChildrenToReferenceSet(const FEATURE_RECORD&, const std::string& name); // if the work part has that one
} // namespace KYR::Weld
