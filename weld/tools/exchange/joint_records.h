// A welding joint as a robot planner wants it: points along its curve, and at each the normals of the plates.
#pragma once
#include "host/jam/types.h"
#include "weld/tools/exchange/table.h"

JA_NEW_ENUM(KYR::Weld, OutputFaceInfoTypes, "QVOpen.Weld.ExportWeldJointBuilder.OutputFaceInfoTypes", None,
            ForFilletsOnly, All)

namespace KYR::Weld::Exchange {
struct FaceAtPoint {
    int set; // of the construction faces: 0 and 1, of a butt joint 2 and 3 as well
    Vector3 normal;
    std::string part; // its number; empty for a face that lies in no component
};
struct JointPoint {
    Point3 at;
    std::vector<FaceAtPoint> faces{};
};
struct WeldJointExportData { // in the space of the work part
    std::string name, type;  // "Line", "Open Arc", "Closed Arc" or "Spline"
    Row values;
    std::vector<JointPoint> points;
};

struct JointRequest {
    OutputFaceInfoTypes faces;
    bool project_to_target;
    double chordal_tolerance;
};
struct JointRecords {
    std::vector<WeldJointExportData> records; // a joint may give a second one, for the far side of its plates
    tag_list not_projected;                   // curves whose far side misses the target
};
// The table is empty or has a row for each curve. What is no curve of a joint gives no record.
JointRecords ComputeJointRecords(tag_span curves, const Table&, const JointRequest&);

// ---- writing; both give the points and normals in the coordinate system
struct JointDocument {
    PointAndFrame system;
    double chordal_tolerance;
    Texts titles;
    std::vector<WeldJointExportData> records;
};
std::string JointXml(const JointDocument&);
void ListWeldJoints(const JointDocument&);
} // namespace KYR::Weld::Exchange
