// Combines sections, and makes the guides that the user sees before the commit.
#include "weld/kinds/point/command/guides.h"
#include "weld/base/geometry/curve_queries.h"
#include "weld/kinds/point/chains.h"
#include "weld/kinds/point/queries.h"
#include "weld/kinds/point/row.h"

using namespace KYR;
using namespace KYR::Weld::PointCommand;

// A section that loses nothing is copied, and so runs as it did.
static tag_t part_of(tag_t a, tag_t b, bool shared) {
    const tag_list others = WELDPT_ask_sc_tag_entities(b);
    tag_list curves = WELDPT_ask_sc_tag_entities(a);
    // One test serves both uses. With a = {1, 2, 3} and b = {2, 3, 4}, shared drops 1 and leaves
    // {2, 3}, while the opposite drops 2 and 3 and leaves {1}.
    const auto goes = [&](tag_t t) { return (std::ranges::count(others, t) != 0) != shared; };
    return std::erase_if(curves, goes) ? WELDPT_create_section(curves) : WELDPT_copy_section(a);
}
tag_t WELDUI_SPOT_ask_same_section(tag_t a, tag_t b) { return part_of(a, b, true); }
tag_t WELDUI_SPOT_remove_section(tag_t a, tag_t b) { return part_of(a, b, false); }
tag_t WELDUI_SPOT_unite_sections(tag_t a, tag_t b) {
    // A set, so a curve that both sections have goes in once.
    OM::Set curves;
    for (const tag_t section : {a, b})
        for (const tag_t curve : WELDPT_ask_sc_tag_entities(section)) curves.insert(curve);
    return WELDPT_create_section(curves.tags());
}

// The curves last as long as a section holds them.
static tag_t as_guide(Data& d, tag_t section) {
    const tag_list curves = WELDPT_ask_sc_tag_entities(section);
    WELD_put_objs_in_const_layer2(curves);
    // Marked only now that the section has them; they go when the section goes.
    for (const tag_t curve : curves) ES__geom_set_condemned(curve);
    return d.Scaffold(section);
}

tag_t WELDUI_SPOT_create_section_plane_curves(Data& d, Row& row) {
    // Cleared first, so that a plane or a sheet that is gone leaves the row without sections and
    // not with the old ones.
    row.first_section = row.second_section = row.path = 0;
    const tag_list faces = row.LivingFaces();
    if (!OM::find(d.section_plane) || faces.empty()) return 0;
    const auto [origin, normal] = ES_ask_plane_data(d.section_plane);
    // The origin and the tolerance are lengths and are scaled to the kernel. The normal is a
    // direction and is passed as it is.
    const double to_kernel = d.scale.to_kernel, tol = d.distance_tolerance * to_kernel;
    // One living face is enough to find the sheet. Both kernel results are owned here and released
    // at the end, after the curves have been taken from the section.
    const KYR::Weld::Owned sheet = KYR::Weld::SheetWithoutOpenings(faces[0], tol);
    const KYR::Weld::OwnedList section = KYR::Weld::SectionOfBody(sheet.get(), origin * to_kernel, normal, tol, tol);
    tag_list cut = each(section.get(), kfp_bv_edge);
    // The cut serves as picked section and as guide at once, so both fields name the same object.
    return row.first_section = row.path = as_guide(d, WELDPT_create_section(cut));
}

namespace KYR::Weld::PointCommand {
// Writes just the layout fields, and leaves the others in the record as the caller has set them.
void DescribeRow(const Data& d, const Row& row, Record& r) {
    const auto formula = [](const std::string& text) {
        // An empty field becomes an empty formula, without asking for its value.
        return text.empty() ? Formula{} : Formula{nullptr, text, EXP_ask_value_of_exp_str(text)};
    };
    r.location = row.location;
    r.extend_method = row.extend_method;
    r.spacing_method = row.spacing_method;
    r.spacing_calc_method = d.spacing_calc_method;
    r.distance_tolerance = d.distance_tolerance;
    r.first_section = {row.first_section};
    r.second_section = {row.second_section};
    r.offset_distance = formula(row.offset_distance);
    r.start_distance = formula(row.start_distance);
    r.end_distance = formula(row.end_distance);
    (row.spacing_method == Record::Spacing::Distance ? r.spacing_distance : r.number_of_points) =
        formula(row.spacing_or_number);
}

// A section plane makes its own curves. An offset from a single picked edge uses the guide curve
// of the command if there is one, and the rest goes through the calculation for stored points, so
// that the guide shown agrees with theirs.
tag_t MakeGuide(Data& d, Row& row, Record::Location location) {
    if (location == Record::Location::SectionPlane) return WELDUI_SPOT_create_section_plane_curves(d, row);
    if (location == Record::Location::AlongGuideEdge && d.guide_curve &&
        WELDPT_ask_sc_tag_entities(row.first_section).size() == 1)
        return as_guide(d, WELDPT_section_of_offset_curves_in_faces(d.guide_curve));
    Record r;
    DescribeRow(d, row, r);
    // Has to follow DescribeRow, which has just written the location of the row; the caller may
    // ask for a different one.
    r.location = location;
    const auto guide = GuideOfRow(r, row.LivingFaces());
    if (!guide) return 0;
    // Owned until the end of the function, so that the pieces are still there when the section
    // curves are made from their edges.
    const OwnedList pieces(guide->curves(guide->first(), guide->last()));
    tag_list curves = each(pieces.get(), kfp_bv_edge);
    return as_guide(d, WELDPT_create_section(curves));
}

// The first line narrows the kept section and the second relies on the result. With total {1, 2,
// 3, 4} and kept {2, 5}, kept becomes {2} and other gets {1, 3, 4}. The kept curves retain the
// order that they had.
void DivideSection(Data& d, tag_t total, tag_t& kept, tag_t& other) {
    kept = d.Scaffold(WELDUI_SPOT_ask_same_section(kept, total));
    other = d.Scaffold(WELDUI_SPOT_remove_section(total, kept));
}
} // namespace KYR::Weld::PointCommand
