// Labels and weld symbols as objects of a part.
#include "host/annotation/objects.h"
#include "host/annotation/following.h"
#include "host/annotation/text.h"
#include "host/geometry/objects.h"
#include "host/om/refs.h"
#include "host/part/context.h"
#include "host/part/occurrence.h"
#include "host/system/error.h"
#include <algorithm>

// Stores annotations in a part and rebuilds their data on request. Edit() takes an AnnotationData
// apart into attributes, and Ask() puts it together again; for a label, Ask() also moves text and
// leaders along with the objects they point to, using the middles that Edit() noted. Settings
// shared within a part, the space factor and the last user plane, sit in a Root object that is
// created when first written.
OM_REGISTER(KYR::Annot::AnnotationObject, 0, KYR::OM::abstract_class, "host", 1)
OM_REGISTER(KYR::Annot::LabelObject, 0, 0, "host", 1)
OM_REGISTER(KYR::Annot::Root, 0, 0, "host", 1)

namespace KYR::Annot {
// An empty reference has tag 0 and does not count as gone, nor does one that is still a stub.
static bool is_gone(const OM::Ref<ENTITY>& r) { return r.tag && !r && !OM::is_stub(r.tag); }

// ---- planes and styles --------------------------------------------------------------------------------------------

Plane PlaneOf(PlaneMethod method) {
    // The third row is the cross product of the first two: x (1, 0, 0) and y (0, 0, 1) give the
    // normal (0, -1, 0).
    if (method == PlaneMethod::XZ) return {method, {}, {{1, 0, 0}, {0, 0, 1}, {0, -1, 0}}};
    if (method == PlaneMethod::YZ) return {method, {}, {{0, 1, 0}, {0, 0, 1}, {1, 0, 0}}};
    return {method};
}
Plane PlaneOf(tag_t csys, tag_t part) {
    const bool is_own = PART_ask_part_of_object(csys) == part;
    const tag_t seen = is_own ? csys : DIEDES_UTILS_OCC_ask_occ_of_tag(csys);
    Plane plane{PlaneMethod::CoordinateSystem, ES_ask_csys_origin(seen), ES_ask_matrix_values_of_entity(seen)};
    const tag_list uses = is_own ? tag_list{} : OCC_ask_part_occs_in_part(CONTEXT_ask_root_part(), part);
    if (uses.empty()) return plane;
    // The same part may be used several times; the occurrence being worked in decides, otherwise
    // the first.
    const tag_t use = std::ranges::count(uses, CONTEXT_ask_work_occ()) ? CONTEXT_ask_work_occ() : uses[0];
    // Brings the plane back into the part's own coordinates: for a part moved by 200 along x, an
    // origin seen at 250 becomes 50. Axes are turned but must not be shifted, hence the other
    // call.
    plane.origin = OCC_untransform_point(use, plane.origin);
    for (Vector3* axis : {&plane.axes.x, &plane.axes.y, &plane.axes.z}) *axis = OCC_untransform_direction(use, *axis);
    return plane;
}
Style DefaultStyle(tag_t part) { return PART_ask_units(part) ? Style{.textHeight = 0.125} : Style{}; }

// ---- annotations --------------------------------------------------------------------------------------------------

AnnotationData AnnotationObject::Ask() const {
    return {.weld = m_weld.tag,
            .isPmi = m_isPmi,
            .associated = OM::tags_of(m_associated),
            .origin = m_origin,
            .plane = {m_planeMethod, m_planeOrigin, m_planeAxes},
            .style = {m_textHeight, ask_colour()},
            .context = m_context};
}
void AnnotationObject::on_loaded() {
    // A stored number may lie outside the enumeration, so both ends are checked; XY has to stay
    // its first value and CoordinateSystem its last.
    if (m_planeMethod < PlaneMethod::XY || m_planeMethod > PlaneMethod::CoordinateSystem)
        ERROR_raise(Fault::damaged_part_file);
}
void AnnotationObject::Edit(const AnnotationData& d) {
    set(m_weld, OM::Ref<ENTITY>::of(d.weld));
    set(m_isPmi, d.isPmi);
    set(m_associated, OM::refs_to(d.associated));
    set(m_origin, d.origin);
    set(m_planeMethod, d.plane.method);
    set(m_planeOrigin, d.plane.origin);
    set(m_planeAxes, d.plane.axes);
    set(m_textHeight, d.style.textHeight);
    set(m_context, d.context);
    set_colour(d.style.colour);
}
bool AnnotationObject::IsAssociatedWith(tag_t t) const { return OM::refer_to(m_associated, t); }
bool AnnotationObject::IsRetained() const { // its weld may have been deleted while this part was closed
    return is_gone(m_weld) || std::ranges::any_of(m_associated, is_gone);
}

AnnotationData LabelObject::Ask() const {
    AnnotationData d = AnnotationObject::Ask();
    d.text = m_text;
    // The lists run in parallel, one entry per leader; only the views may be fewer.
    for (std::size_t i = 0; i < m_leaderObjects.size(); ++i)
        d.leaders.push_back({m_leaderObjects[i].tag, m_leaderPoints[i], m_arrowheads[i],
                             i < m_leaderViews.size() ? m_leaderViews[i].tag : 0}); // the first symbols had no views
    // Changes the copy alone. The stored points stay as last edited, so asking twice does not move
    // the label twice.
    Follow(d, ask_part(), m_middles);
    return d;
}
// Points and middles are stored from the same data, because Follow() takes the movement as the
// difference between these middles and the present ones.
void LabelObject::Edit(const AnnotationData& d) {
    AnnotationObject::Edit(d);
    set(m_text, d.text);
    set(m_expressions, OM::refs_to(AskAttributeExpressions(ask_part(), d.text)));
    tag_list objects, views;
    std::vector<Point3> points;
    std::vector<int> arrowheads;
    for (const LeaderDefinition& l : d.leaders) {
        objects.push_back(l.object);
        points.push_back(l.point);
        arrowheads.push_back(l.arrowhead);
        views.push_back(l.view);
    }
    set(m_leaderObjects, OM::refs_to(objects));
    set(m_leaderPoints, std::move(points));
    set(m_arrowheads, std::move(arrowheads));
    set(m_leaderViews, OM::refs_to(views));
    set(m_middles, AskMiddles(d, ask_part()));
}
bool LabelObject::IsRetained() const {
    return AnnotationObject::IsRetained() || std::ranges::any_of(m_leaderObjects, is_gone);
}
std::vector<std::string> LabelObject::AskDisplayedText() const {
    std::vector<std::string> lines;
    for (const std::string& line : m_text) lines.push_back(DisplayedText(ask_part(), line));
    return lines;
}
std::vector<std::string> LabelObject::AskTypedText() const {
    std::vector<std::string> lines;
    for (const std::string& line : m_text) lines.push_back(TypedText(ask_part(), line));
    return lines;
}

tag_t CreateLabel(tag_t part, const AnnotationData& d) {
    auto* label = OM::create<LabelObject>(part);
    label->Edit(d);
    return label->ask_tag();
}

// ---- what those of a part share -----------------------------------------------------------------------------------

static Root* root_of(tag_t part) { // found by its reference to the part: a search of the part would cost too much
    return first_of(OM::referencing<Root>(PART_ask(part).ask_tag()));
}
static Root& need_root(tag_t part) {
    Root* root = root_of(part);
    // The reference to the part is set at once, as root_of() finds the object by nothing else;
    // without it the next call would create a second one.
    if (!root) (root = OM::create<Root>(part))->SetPart(&PART_ask(part));
    return *root;
}
double CheckedSize(double size, const std::string& what) {
    // The finite test is needed because NaN and infinity would both get past the comparison with
    // zero.
    if (!std::isfinite(size) || size <= 0) ERROR_raise(Fault::wrong_argument, "The " + what + " must be above zero");
    return size;
}
double AskSpaceFactor(tag_t part) {
    const Root* root = root_of(part);
    return root ? root->GetSpaceFactor() : 1.0;
}
void SetSpaceFactor(tag_t part, double factor) {
    // Checked first, so that a refused factor does not leave a new Root behind.
    CheckedSize(factor, "space factor");
    need_root(part).SetSpaceFactor(factor);
}
Plane AskLastUserPlane(tag_t part) {
    const Root* root = root_of(part);
    if (!root) return {PlaneMethod::CoordinateSystem};
    return {PlaneMethod::CoordinateSystem, root->GetUserOrigin(), root->GetUserAxes()};
}
// The method is not stored: an XZ plane comes back as CoordinateSystem with the same origin and
// axes.
void SetLastUserPlane(tag_t part, const Plane& plane) {
    Root& root = need_root(part);
    root.SetUserOrigin(plane.origin);
    root.SetUserAxes(plane.axes);
}
} // namespace KYR::Annot
