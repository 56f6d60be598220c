// Drawings and their views, as far as symbols need them: which way a view looks, and where it lies on its sheet.
// Nothing is drawn.
#pragma once
#include "host/part/entity.h"

namespace KYR::Drawing {
enum UnitsCode { inch_drawing = 1, metric_drawing = 2 };
inline constexpr ES_type sheet_type{340, 0}, view_type{341, 0};

class Sheet : public ENTITY {
    OM_BEGIN(Sheet, ENTITY)
    OM_JOURNAL_CLASS("QVOpen.Drawings.DrawingSheet")
    OM_ATTRIBUTE(1, int, UnitsCode, m_unitsCode, metric_drawing)
    OM_ATTRIBUTE(2, double, PartToDrawing, m_partToDrawing, 1.0)
    OM_PUBLIC
    void cascade_destroy() override; // with its views
    ES_type entity_type() const override { return sheet_type; }
    bool is_displayable() const override { return false; }
};

// A broken view leaves out stretches of a long part. Each piece that it shows is a view of its own, its member.
class View : public ENTITY {
    OM_BEGIN(View, ENTITY)
    OM_JOURNAL_CLASS("QVOpen.Drawings.DraftingView")
    OM_ATTRIBUTE(1, OM::Ref<Sheet>, Drawing, m_drawing)
    OM_ATTRIBUTE(2, Matrix3, Axes, m_axes) // to the right, up, and towards the reader
    OM_ATTRIBUTE(3, double, Scale, m_scale, 1.0)
    OM_ATTRIBUTE(4, Point3, Place, m_place) // of the part's origin on the sheet
    OM_ATTRIBUTE(5, std::vector<OM::Ref<View>>, Members, m_members)
    OM_ATTRIBUTE(6, Point3, Low, m_low) // of a member: what it shows of the part, along its first two axes
    OM_ATTRIBUTE(7, Point3, High, m_high)
    OM_PUBLIC
    void cascade_destroy() override; // with its members and its symbols
    ES_type entity_type() const override { return view_type; }
    bool is_displayable() const override { return false; }
};
} // namespace KYR::Drawing

// Drawings and views: raise 670156 for numbers that make none, and for a name that another view of the part has.
tag_t DRAFT_create_drawing(tag_t part, const std::string& name, int units_code, double part_to_drawing = 1.0);
tag_t DRAFT_create_view(tag_t drawing, const std::string& name, const Matrix3&, double scale, Point2 place);
tag_t DRAFT_add_broken_view_member(tag_t view, const std::string& name, Point2 low, Point2 high, Point2 place);

Matrix3 DSS_VIEW_ask_3x3(tag_t view);
tag_t VIEW_ask_tag_of_view_name(tag_t part, std::string_view); // 0: none
tag_t DWG_ask_drawing_of_view(tag_t);
Point2 MAP_model_to_drawing(tag_t view, const Point3&);
int DRAW_ask_size_code(tag_t drawing); // its units
double DWG_ask_part_to_drawing_factor(tag_t drawing);
bool IsBrokenView(tag_t);
tag_t AskBrokenViewMember(tag_t view, const Point3&); // 0: the point lies in a stretch that is left out
