// From entities to Open CASCADE and back, and its exceptions as errors of the host.
#include "host/kernel/occ.h"
#include "host/kernel/table.h"
#include <BRep_Tool.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TopoDS.hxx>
#include <gp_Dir.hxx>
#include <malloc.h>

using namespace KYR::Kernel;

// The intersector takes and frees large arrays all the time. Memory that goes back to the system each time comes again
// as new pages, which take twice as long as the intersections.
[[maybe_unused]] static const bool memory_is_kept =
    mallopt(M_MMAP_THRESHOLD, 32 << 20) && mallopt(M_TRIM_THRESHOLD, 64 << 20);

void (*occ_on_call)(const char* function);

void occ_raise(const char* function, int code, std::string cause, BV_ENTITY_t entity, std::source_location where) {
    std::string text = ERROR_decode(code) + ": " + function;
    if (entity != BV_ENTITY_null) text += " (entity " + std::to_string(static_cast<std::uint32_t>(entity)) + ")";
    if (!cause.empty()) text += ", " + cause;
    throw BV_Exception({code, function, entity}, text, where);
}

std::optional<BV_ERROR> BV_ERROR_ask_last() {
    const std::exception_ptr in_flight = std::current_exception();
    if (!in_flight) return {};
    try {
        std::rethrow_exception(in_flight);
    } catch (const BV_Exception& e) { return e.error; } catch (...) {
        return {};
    }
}

TopoDS_Shape occ_shape(BV_ENTITY_t e) { return find_topology("occ_shape", e).shape(); }
TopoDS_Face occ_face(BV_ENTITY_t e) { return TopoDS::Face(find_of_class("occ_face", e, BV_CLASS::face).shape()); }
TopoDS_Edge occ_edge(BV_ENTITY_t e) { return TopoDS::Edge(find_of_class("occ_edge", e, BV_CLASS::edge).shape()); }
Bnd_Box occ_box(BV_ENTITY_t e) {
    const Found f = find_topology("occ_box", e);
    return f.pieces().box_of(f.place);
}
BV_ENTITY_t occ_find(BV_ENTITY_t body, const TopoDS_Shape& piece) {
    const Found f = find_of_class("occ_find", body, BV_CLASS::body);
    const int place = f.pieces().find(piece);
    return place ? f.number(place) : BV_ENTITY_null;
}

BoundedCurve occ_curve(BV_ENTITY_t e) {
    if (const auto* c = std::get_if<BoundedCurve>(&Table::get().at(e))) return *c;
    const BoundedCurve c = occ_edge(e);
    if (c.curve.IsNull()) occ_raise("occ_curve", BV_ERROR_failed, "the edge has no curve in space", e);
    return c;
}
SharedCourse occ_course(BV_ENTITY_t e) {
    const BoundedCurve c = occ_curve(e);
    const Place edge = Table::get().place_of(e);
    return edge.place ? Table::get().state_of(edge.body)->pieces->course_of(edge.place) : course_of(c);
}
Handle(Geom_Surface) occ_surface(BV_ENTITY_t e) {
    if (const Content c = Table::get().geometry_at(e); const auto* s = std::get_if<Surface>(&c)) return s->surface;
    return BRep_Tool::Surface(occ_face(e));
}

BV_ENTITY_t occ_new_curve(const BoundedCurve& c) {
    if (c.curve.IsNull()) occ_raise("occ_new_curve", BV_ERROR_failed, "the edge has no curve in space");
    if (const auto trimmed = Handle(Geom_TrimmedCurve)::DownCast(c.curve))
        return occ_new_curve({trimmed->BasisCurve(), c.first, c.last});
    return Table::get().add(c);
}
BV_ENTITY_t occ_new_surface(const Handle(Geom_Surface) & surface) { return Table::get().add(Surface{surface}); }

gp_Dir occ_direction(const Vector3& v) {
    if (!(length(v) > gp::Resolution()))
        occ_raise("occ_direction", BV_ERROR_bad_argument, "the direction has no length");
    return {v.x, v.y, v.z};
}

Box3 occ_box(const Bnd_Box& box) {
    Box3 b;
    if (!box.IsVoid()) box.Get(b.lo.x, b.lo.y, b.lo.z, b.hi.x, b.hi.y, b.hi.z);
    return b;
}
