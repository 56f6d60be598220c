// Writes the records of welding joints as XML, or into the listing.
#include "host/system/xml.h"
#include "host/ui/listing.h"
#include "weld/base/terms/work_place.h"
#include "weld/tools/exchange/joint_records.h"

namespace KYR::Weld::Exchange {
namespace {
// Writes one document in two forms: JointXml returns text, ListWeldJoints prints. Both bring
// points and normals into the output system by the same helpers, which also set tiny components to
// 0, and both group the attribute columns by GroupColumns. The values of a record must reach as
// far as the titles, since columns are looked up by place. In the XML each opened element is
// closed by hand, the innermost first.
Vector3 without_noise(const Vector3& v, double limit) {
    const auto clean = [limit](double x) { return std::abs(x) > limit ? x : 0; };
    return {clean(v.x), clean(v.y), clean(v.z)};
}
// The dot products are coordinates because the axes are of unit length and square to each other.
// The default limit is meant for directions; lengths bring their own.
Vector3 along_axes(const JointDocument& d, const Vector3& v, double limit = 1e-10) {
    const Matrix3& m = d.system.axes;
    return without_noise({dot(v, m.x), dot(v, m.y), dot(v, m.z)}, limit);
}
Vector3 ToWorkCoordinates(const JointDocument& d, const Point3& p) {
    // The limit is 0.0254 mm in the units of the work part: 0.0254 in millimetres, 0.001 in
    // inches. A coordinate of 0.02 mm is thus written as 0.
    return along_axes(d, p - d.system.point, 0.0254 / PART_millimetres_per_unit(PartAtWork()));
}
std::array<Vector3, 3> axes_of(const JointDocument& d) {
    const Matrix3& m = d.system.axes;
    return {without_noise(m.x, 1e-10), without_noise(m.y, 1e-10), without_noise(m.z, 1e-10)};
}
const char* units() { return PART_ask_units(PartAtWork()) ? "inches" : "millimeters"; }

// ---- XML ----------------------------------------------------------------------------------------------------------

std::string number(double x) { return fmt::sprintf("%.10g", x); } // six digits would miss a seam on a ship
std::string underscored(std::string text) {
    // Each blank gives its own underscore, so two in a row give two.
    for (char& c : text)
        if (IsBlank({&c, 1})) c = '_';
    return text;
}
// Leaves the element open, so that the caller can add attributes or children, and must close it.
void open_with(XmlWriter& xml, const char* element, const Vector3& v) {
    xml.Open(element);
    xml.Attr("x", number(v.x));
    xml.Attr("y", number(v.y));
    xml.Attr("z", number(v.z));
}

void write_head(XmlWriter& xml, const JointDocument& d) {
    xml.Open("Units");
    xml.Attr("type", units());
    xml.Close();

    xml.Open("CSYS");
    // The origin is given in the space of the work part, for it cannot be told in its own system.
    // Subtracting the zero point only makes a vector of it.
    open_with(xml, "Origin", d.system.point - Point3{});
    xml.Close();
    xml.Open("Matrix");
    // Names the nine attributes by row and column: "ii", "ij", "ik", then "ji" and so on to "kk".
    char row = 'i';
    for (const Vector3& axis : axes_of(d)) {
        char column = 'i';
        for (const double x : {axis.x, axis.y, axis.z}) xml.Attr(std::string{row, column++}, number(x));
        ++row;
    }
    // Closes the matrix, and the next call the CSYS around it.
    xml.Close();
    xml.Close();

    xml.Open("Chordal_Tol");
    xml.Attr("tol", number(d.chordal_tolerance));
    xml.Close();
}

// Collects each prefix once, as "Zrk0DesignFeature" from "Zrk0DesignFeature:object_name". The
// declarations belong to the start tag of the joint, so they must come before write_attributes
// opens the first child.
void declare_prefixes(XmlWriter& xml, const std::vector<ColumnGroup>& groups) {
    std::set<std::string> prefixes;
    for (const ColumnGroup& group : groups)
        for (const auto& column : group.columns)
            if (const std::string name = XmlName(column.first); name.find(':') != name.npos)
                prefixes.insert(name.substr(0, name.find(':')));
    for (const std::string& prefix : prefixes) xml.Declare(prefix);
}
void write_attributes(XmlWriter& xml, const ColumnGroup& group, const Row& values) {
    // Columns without a group stand directly under the joint. The same test at the end decides
    // whether there is a group to close.
    if (!group.name.empty()) {
        xml.Open("AG_MAG");
        xml.Attr("name", underscored(group.name));
    }
    for (const auto& [name, place] : group.columns) {
        const auto [type, text] = Weld_ExportInternal_FormatAttributeValue(values[place]);
        xml.Open(name);
        if (!type.empty()) xml.Attr("type", type);
        xml.Attr("value", text);
        xml.Close();
    }
    if (!group.name.empty()) xml.Close();
}
void write_point(XmlWriter& xml, const JointDocument& d, const JointPoint& p, int index) {
    open_with(xml, "Point", ToWorkCoordinates(d, p.at));
    // The index must be written before the first face opens a child of the point.
    xml.Attr("idx", std::to_string(index));
    for (const FaceAtPoint& face : p.faces) {
        xml.Open("Face_Ref_Part_ID");
        xml.Attr("string", face.part);
        // A normal is only turned to the axes; the origin is not subtracted as it is for a point.
        open_with(xml, "Normal", along_axes(d, face.normal));
        xml.Close();
        xml.Close();
    }
    xml.Close();
}

// ---- the listing --------------------------------------------------------------------------------------------------

void list_vector(char indent, const std::string& label, const Vector3& v) {
    // %g keeps six digits, so 12345.678 is listed as 12345.7, where the XML has ten.
    listUIprintf("%c%-39s( %g, %g, %g )\n", indent, label, v.x, v.y, v.z);
}
void list_head(const JointDocument& d) {
    listUIprintf("%s\t%-39s%s\n", Rule('-'), "Units", units());
    list_vector('\t', "Origin", d.system.point - Point3{});
    const char* label = "Matrix";
    for (const Vector3& axis : axes_of(d))
        listUIprintf("\t%-39s[ %f, %f, %f ]\n", std::exchange(label, ""), axis.x, axis.y, axis.z);
    listUIprintf("\t%-39s%g\n%s", "Chordal_Tol", d.chordal_tolerance, Rule('-'));
}
} // namespace

std::string JointXml(const JointDocument& d) {
    XmlWriter xml("WeldJointExport");
    xml.Pi("xml-stylesheet", "type=\"text/xsl\"");
    write_head(xml, d);
    // Depends on the titles alone, so one grouping serves all records.
    const std::vector<ColumnGroup> groups = GroupColumns(d.titles);
    for (const WeldJointExportData& record : d.records) {
        xml.Open("WeldJoint");
        xml.Attr("name", underscored(record.name));
        xml.Attr("type", record.type);
        declare_prefixes(xml, groups);
        for (const ColumnGroup& group : groups) write_attributes(xml, group, record.values);
        int index = 0;
        for (const JointPoint& p : record.points) write_point(xml, d, p, ++index);
        xml.Close();
    }
    return xml.Finish();
}

void ListWeldJoints(const JointDocument& d) {
    // Without records no listing is opened, whereas the XML still gets its head.
    if (d.records.empty()) return;
    StartListing();
    list_head(d);
    for (const WeldJointExportData& record : d.records) {
        listUIprintf("%s\n%s\n\n %-39s%s\n", Rule('-'), Centred(record.name, 98), "CURVE TYPE", record.type);
        ListAttributeGroups(d.titles, record.values);
        int index = 0;
        for (const JointPoint& p : record.points) {
            list_vector(' ', "Point" + std::to_string(++index), ToWorkCoordinates(d, p.at));
            for (const FaceAtPoint& face : p.faces)
                list_vector(' ', "Face_Ref_Part_ID=" + face.part, along_axes(d, face.normal));
        }
    }
}
} // namespace KYR::Weld::Exchange
