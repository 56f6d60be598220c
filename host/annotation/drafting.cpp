// Makes drawings and views, and maps the part onto them.
#include "host/annotation/drafting.h"
#include "host/annotation/objects.h"
#include "host/om/need.h"

using namespace KYR;
using Drawing::Sheet;
using Drawing::View;

// Keeps drawing sheets and their views as objects of a part and answers questions about them by
// tag. A view refers to its sheet, and a broken view lists its members, which are full views of
// the same sheet. Mapping projects a point onto the first two axes of the view, then scales and
// shifts it. Destruction runs down these links: a sheet takes its views along, a view its labels
// and members.
OM_REGISTER(KYR::Drawing::Sheet, 0, 0, "host", 1)
OM_REGISTER(KYR::Drawing::View, 0, 0, "host", 1)

static void destroy_users(const ENTITY& e, const OM::Class& kind) {
    // Collected as tags and looked up again one by one: a member refers to the sheet just as its
    // broken view does, and may be gone by the time its turn comes.
    std::vector<tag_t> users; // one may take another with it
    for (const OM::Object* user : OM::referencing(e.ask_tag(), kind)) users.push_back(user->ask_tag());
    for (const tag_t t : users) OM::destroy(OM::find(t));
}
void Sheet::cascade_destroy() {
    destroy_users(*this, View::ThisClass());
    ENTITY::cascade_destroy();
}
void View::cascade_destroy() {
    destroy_users(*this, Annot::LabelObject::ThisClass());
    for (const auto& member : std::vector(m_members)) OM::destroy(OM::find(member.tag));
    ENTITY::cascade_destroy();
}

static Sheet& sheet_of(tag_t t) { return OM::need<Sheet>(t, "drawing"); }
static View& view_of(tag_t t) { return OM::need<View>(t, "view of a drawing"); }
static Point2 seen_in(const View& view, const Point3& p) {
    return {dot(view.GetAxes().x, p - Point3{}), dot(view.GetAxes().y, p - Point3{})};
}
// Comparing z with the cross product covers its length and also refuses a left-handed set. A NaN
// fails the comparisons too.
static bool are_axes(const Matrix3& m) {
    constexpr double tol = 1e-6;
    return std::abs(length(m.x) - 1) < tol && std::abs(length(m.y) - 1) < tol && std::abs(dot(m.x, m.y)) < tol &&
           length(cross(m.x, m.y) - m.z) < tol;
}

tag_t DRAFT_create_drawing(tag_t part, const std::string& name, int units_code, double part_to_drawing) {
    if (units_code != Drawing::inch_drawing && units_code != Drawing::metric_drawing)
        ERROR_raise(Fault::wrong_argument, "A drawing is in inches (1) or in millimetres (2)");
    Annot::CheckedSize(part_to_drawing, "factor of a drawing");
    auto* sheet = OM::create<Sheet>(part);
    sheet->SetUserName(name);
    sheet->SetUnitsCode(units_code);
    sheet->SetPartToDrawing(part_to_drawing);
    return sheet->ask_tag();
}
tag_t DRAFT_create_view(tag_t drawing, const std::string& name, const Matrix3& axes, double scale, Point2 place) {
    Sheet& sheet = sheet_of(drawing);
    Annot::CheckedSize(scale, "scale of a view");
    if (!are_axes(axes)) ERROR_raise(Fault::wrong_argument, "The rows of the view \"" + name + "\" are no axes");
    // One test for both: an infinite or NaN coordinate leaves the sum without a finite value, even
    // for opposite infinities.
    if (!std::isfinite(place.x + place.y)) ERROR_raise(Fault::wrong_argument, "The view \"" + name + "\" has no place");
    if (VIEW_ask_tag_of_view_name(sheet.ask_part(), name))
        ERROR_raise(Fault::wrong_argument, "The part has a view \"" + name + "\" already");
    auto* view = OM::create<View>(sheet.ask_part());
    view->SetUserName(name);
    view->SetDrawing(&sheet);
    view->SetAxes(axes);
    view->SetScale(scale);
    view->SetPlace({place.x, place.y, 0});
    return view->ask_tag();
}
tag_t DRAFT_add_broken_view_member(tag_t t, const std::string& name, Point2 low, Point2 high, Point2 place) {
    View& broken = view_of(t);
    // Written as a negation so that a NaN bound is refused as well as an empty range.
    if (!(low.x < high.x && low.y < high.y)) ERROR_raise(Fault::wrong_argument, "The view \"" + name + "\" is empty");
    // Goes through the ordinary creation, so the name has to be new in the part; if that raises,
    // the broken view is still unchanged.
    View& member =
        view_of(DRAFT_create_view(broken.GetDrawing().tag, name, broken.GetAxes(), broken.GetScale(), place));
    member.SetLow({low.x, low.y, 0});
    member.SetHigh({high.x, high.y, 0});
    auto members = broken.GetMembers();
    members.emplace_back(&member);
    broken.SetMembers(std::move(members));
    return member.ask_tag();
}

Matrix3 DSS_VIEW_ask_3x3(tag_t view) { return view_of(view).GetAxes(); }
tag_t VIEW_ask_tag_of_view_name(tag_t part, std::string_view name) {
    for (const auto* view : OM::objects_of<View>(part))
        if (view->GetUserName() == name) return view->ask_tag();
    return 0;
}
tag_t DWG_ask_drawing_of_view(tag_t view) { return view_of(view).GetDrawing().tag; }
// With scale 2 and place (100, 50), a point seen at (10, 5) lands at (120, 60). The depth along
// the third axis drops out.
Point2 MAP_model_to_drawing(tag_t t, const Point3& p) {
    const View& view = view_of(t);
    const Point2 seen = seen_in(view, p);
    return {view.GetPlace().x + view.GetScale() * seen.x, view.GetPlace().y + view.GetScale() * seen.y};
}
int DRAW_ask_size_code(tag_t drawing) { return sheet_of(drawing).GetUnitsCode(); }
double DWG_ask_part_to_drawing_factor(tag_t drawing) { return sheet_of(drawing).GetPartToDrawing(); }

bool IsBrokenView(tag_t view) { return !view_of(view).GetMembers().empty(); }
tag_t AskBrokenViewMember(tag_t view, const Point3& p) {
    for (const View* m : view_of(view).GetMembers()) {
        if (!m) continue;
        const Point2 seen = seen_in(*m, p);
        // Low and high are measured along the view axes before scale and place, and the bounds
        // count as inside. Where members overlap, the first in the list wins.
        if (seen.x >= m->GetLow().x && seen.x <= m->GetHigh().x && seen.y >= m->GetLow().y && seen.y <= m->GetHigh().y)
            return m->ask_tag();
    }
    return 0;
}
