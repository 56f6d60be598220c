// A place on a path.
#include "host/builder/on_path_dim.h"

using namespace KYR;

// Turns an expression or a point into a distance along a path, measured from either end. While
// m_point is set, value_on measures the point and ignores the expression, and Update writes the
// result into the expression. An edit of the expression arrives in Notify, which drops the point.
OM_REGISTER(KYR::OnPathDimBuilder, 0, KYR::OM::builder, "host", 0)

void OnPathDimBuilder::InitCreate(EXP_expression& e, tag_t path, bool from_end, bool percent) {
    set_part(e.ask_part());
    m_expression = &e;
    m_path = OM::Ref<OM::Object>::of(path);
    m_fromEnd = from_end;
    m_percent = percent;
    e.SetNotify(ask_tag());
}
OnPathDimBuilder* OnPathDimBuilderFactory::New(EXP_expression* e, tag_t path, bool from_end) {
    return OM::Factory<OnPathDimBuilder>::Create(*e, path, from_end, false);
}
OnPathDimBuilder* OnPathDimBuilderFactory::Parameter(EXP_expression* e, tag_t path, bool from_end) {
    return OM::Factory<OnPathDimBuilder>::Create(*e, path, from_end, true);
}
OnPathDimBuilder* OnPathDimBuilderFactory::ByUnit(EXP_expression* e, tag_t path, bool from_end) {
    // The unit is read from the expression, so e must not be null here.
    return e->ask_unit() == Unit::none ? Parameter(e, path, from_end) : New(e, path, from_end);
}

void OnPathDimBuilder::SetPath(tag_t t) {
    set(m_path, OM::Ref<OM::Object>::of(t));
    notify();
}
void OnPathDimBuilder::SetPoint(tag_t t) {
    set(m_point, OM::Ref<OM::Object>::of(t));
    notify();
}

std::optional<CurveEvaluator> OnPathDimBuilder::course() const {
    if (!m_path) return {};
    const auto* section = OM::find_as<SC_section>(m_path.tag);
    if (!section) return CurveEvaluator(m_path.tag);
    // Of a section, the first loop that is more than a point counts; without one there is no path.
    for (const SC_loop& l : section->AskLoops().all)
        if (!l.IsPoint()) return l.AskCourse();
    return {};
}
double OnPathDimBuilder::value_on(const CurveEvaluator& path) const {
    if (m_point) {
        const double t = path.closest(ES_ask_coordinates_of_point(m_point.tag)).parameter;
        return m_fromEnd ? path.length(t, path.last()) : path.length(path.first(), t);
    }
    const double v = EXP_value_or_0(m_expression);
    // 25 percent of a path 80 long gives 20.
    return m_percent ? v / 100 * path.length() : v;
}

double OnPathDimBuilder::AskValue() const {
    const auto path = course();
    if (path) return value_on(*path);
    // A percentage means no distance while there is no path, so it gives 0.
    return m_expression && !m_percent ? m_expression->ask_value() : 0;
}
std::optional<OnPathDimBuilder::Location> OnPathDimBuilder::AskLocation() const {
    const auto path = course();
    if (!path) return {};
    const double value = value_on(*path);
    // Parameters are looked up from the start: 20 from the end of a path 80 long is 60 from its
    // start.
    const double t = path->parameter_at(m_fromEnd ? path->length() - value : value);
    return Location{path->at(t).point, m_fromEnd ? -path->tangent(t) : path->tangent(t)};
}
bool OnPathDimBuilder::IsValid() const {
    const auto path = course();
    if (!path) return false;
    const double value = value_on(*path), tol = scale_of(ask_part()).tol();
    return value >= 0 && value <= path->length() + tol;
}
void OnPathDimBuilder::Update() {
    const auto path = course();
    if (!m_point || !m_expression || !path) return;
    const double value = value_on(*path);
    // Editing the expression calls Notify, which clears m_point, so the point is remembered here
    // and set again afterwards.
    const tag_t point = AskPoint();
    EXP_edit_exp(*m_expression, EXP_format_value(m_percent ? 100 * value / path->length() : value));
    set(m_point, OM::Ref<OM::Object>::of(point));
}
void OnPathDimBuilder::Notify(OM::TaggedObject*) { // who sets the distance means that, and not the point
    if (m_point) set(m_point, OM::Ref<OM::Object>());
    notify();
}
