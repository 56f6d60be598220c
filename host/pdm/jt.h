// What other programs see of a part: its objects as JT files, and JT files opened as parts.
#pragma once
#include "host/geometry/faces.h"
#include <filesystem>
#include <optional>
#include <span>

namespace KYR {
class FacetBody : public ENTITY { // triangles without surfaces, in units of the part
    OM_BEGIN(FacetBody, ENTITY)
    OM_ATTRIBUTE(1, std::vector<Point3>, Corners, m_corners) // three for each triangle
    OM_PUBLIC
    ES_type entity_type() const override { return {139, 3}; }
};
} // namespace KYR

// Where one of the objects is a facet body; the other one counts as its triangles, within 0.01 mm. In units of the part
// that the facet body is seen in.
std::optional<MinDist> FACET_measure_distance(tag_t, tag_t);
std::optional<MinDist> FACET_measure_distance(const Point3&, tag_t);

// Writes <directory>/<name>.jt in the units of the part and answers 0. Bodies, faces and curves are shown; what has no
// extent, like a datum plane, is left out. With nothing to show, or on a failure, there is a code and no file.
int PVTRANS_KY_translate_refset(std::span<const tag_t> objects, tag_t part,
                                const std::string& refset, // empty: the objects
                                const std::string& directory, const std::string& name, bool final);
void PVTRANS_KY_set_external_matrix(const std::optional<Matrix4>&); // moves all that is written, until cleared

// The template that shows features of a kind: "<directory>/<name>.jt", empty without such a file.
std::string KYMGR_efm_ask_eng_feature_vis_data(tag_t part, int category, const std::string& name);
void PDM_set_visualisation_directory(const std::filesystem::path&); // empty: there are no templates

// A JT file becomes a part of facet bodies, named after it with "_jt.prt" behind; any other file is a part.
tag_t BASE_open_part_quietly(const std::filesystem::path&);
