// What a bead stores in its items and modules.
#include "weld/base/feature/carrying.h"
#include "weld/kinds/bead/feature.h"

// Keeps the definition of a bead, and the way found for it, in numbered items. The bead's own rows
// hold its choices and collectors, and two modules hold a child for each path and each size. The
// same functions read and write, and the direction lies in the ItemIO handed to them. Write builds
// new modules from a record and empties the stations; Read gathers a fresh record, from which
// several of the getters answer.
static constexpr char group[] = "KYR::Weld::WeldBead";
OM_REGISTER(KYR::Weld::WeldBeadParms, 1000, KYR::OM::parameters, group, 3)
OM_REGISTER(KYR::Weld::WeldBeadParentPathParms, 2000, KYR::OM::parameters, group, 3)
OM_REGISTER(KYR::Weld::WeldBeadParentSizeParms, 3000, KYR::OM::parameters, group, 3)
OM_REGISTER(KYR::Weld::WeldBeadChildPathParms, 4000, KYR::OM::parameters, group, 3)
OM_REGISTER(KYR::Weld::WeldBeadChildSizeParms, 5000, KYR::OM::parameters, group, 3)

namespace KYR::Weld {
using enum ItemKind;
namespace {
// Positions in the list that Write gives to SetModules; the two have to agree.
constexpr std::size_t paths_module = 0, sizes_module = 1;
// Rows takes items 0 and 1 of the bead, so these begin at 2.
constexpr int points_item = 2, tangents_item = 3, normals_item = 4, path_item = 5;
constexpr int algorithm_version = 7;

// Lengths lie in one item, percentages in the next.
template <class IO> void exchange_places(IO& io, int slot, const std::vector<Bead::Place*>& places) {
    std::vector<EXP_expression*> lengths(places.size()), percentages(places.size());
    // Each place has a position in both lists, null in the one that does not apply: a start of 30
    // mm and an end of 50 percent give {30, null} and {null, 50}.
    for (std::size_t i = 0; i < places.size(); ++i)
        if (EXP_expression* e = places[i]->value) (EXP__ask_unit_type(*e) ? lengths : percentages)[i] = e;
    io.template list<ExpressionLen>(slot, lengths);
    io.template list<Expression>(slot + 1, percentages);
    for (std::size_t i = 0; i < places.size(); ++i) places[i]->value = lengths.at(i) ? lengths[i] : percentages.at(i);
}

template <class Child> std::vector<Child*> children_of(const WeldBeadParms& bead, std::size_t module) {
    std::vector<Child*> children;
    // A bead without this module gives no children. The cast is not checked, so Child must be the
    // type that new_module put at this index.
    if (module < bead.GetModules().size())
        for (const auto& child : bead.GetModules()[module]->GetChildren())
            children.push_back(static_cast<Child*>(child.get()));
    return children;
}
template <class Child, class Entry>
void read_module(const WeldBeadParms& bead, std::size_t module, std::vector<Entry>& entries) {
    for (Child* child : children_of<Child>(bead, module)) {
        ItemIO io(*child, false);
        child->exchange(io, entries.emplace_back());
    }
}
template <class Parent, class Child, class Entry> Parent* new_module(tag_t part, std::vector<Entry>& entries) {
    std::vector<OM::Owned<DIEDES_GEN_CHILD_MOD_PARMS>> children;
    for (Entry& entry : entries) {
        auto* child = OM::create<Child>(part);
        ItemIO io(*child, true);
        child->exchange(io, entry);
        children.emplace_back(child);
    }
    auto* parent = OM::create<Parent>(part);
    parent->SetChildren(children);
    return parent;
}

std::vector<const OM::Object*> inputs_of(const Bead::Record& r) {
    // The collectors and the points are left out, so Write does not log them for deletion. With
    // the nulls gone, it can ask each input for its tag.
    std::vector<const OM::Object*> all;
    for (const Bead::Path& p : r.paths)
        all.insert(all.end(), {p.section, p.start.value, p.end.value, p.in_face, p.along_normal});
    for (const Bead::Size& s : r.sizes) all.insert(all.end(), {s.sketch, s.place.value});
    std::erase(all, nullptr);
    return all;
}
} // namespace

void WeldBeadChildPathParms::exchange(ItemIO& io, Bead::Path& p) {
    // The position in a row is what tells the values apart, so a changed order would misread
    // stored beads.
    io.row<Tag>(0, 0, p.section, p.start.point, p.end.point);
    io.row<Integer>(1, 0, p.end_to_start, p.reverse_offset, p.method);
    io.row<ExpressionLen>(2, 0, p.in_face, p.along_normal);
    exchange_places(io, 3, {&p.start, &p.end});
}
template <class IO> void WeldBeadChildSizeParms::Rows(IO& io, Bead::Size& s, double position) {
    io.template row<Tag>(0, 0, s.sketch, s.place.point);
    io.template row<DoubleLen>(1, 0, s.semi_major, s.semi_minor, s.tube_diameter, out(position), s.rectangle_height,
                               s.rectangle_base, s.triangle_base, s.triangle_height, s.throat);
    // Takes items 2 and 3, so the integers follow in 4.
    exchange_places(io, 2, {&s.place});
    io.template row<Integer>(4, 0, s.triangle_method, s.triangle_type);
}
// The body of the template is in this source file, so other translation units can link only to the
// kinds of IO named here.
template void WeldBeadChildSizeParms::Rows(ItemIO&, Bead::Size&, double);
template void WeldBeadChildSizeParms::Rows(Carrying&, Bead::Size&, double);
template <class IO> void WeldBeadParms::Rows(IO& io, Bead::Record& r) {
    // The leading 0 holds a position, so location is the second value. Angle and tolerance travel
    // apart from the rows, and the scale comes from the part.
    io.template row<Integer>(0, 0, out(0), r.location, r.shape, r.output, r.extend_to_boundary, r.inference,
                             r.sketch_in_own_frame);
    io.template row<Tag>(1, 0, r.primary, r.secondary);
}
template void WeldBeadParms::Rows(ItemIO&, Bead::Record&);
template void WeldBeadParms::Rows(Carrying&, Bead::Record&);

Bead::Record WeldBeadParms::Read() const {
    auto& self = const_cast<WeldBeadParms&>(*this); // reading changes nothing
    Bead::Record r{.tangent_angle = m_tangentAngle,
                   .sketch_in_own_frame = true,
                   .scale = scale_of(ask_part()),
                   .tol = ask_distance_tol()};
    ItemIO io(self, false);
    Rows(io, r);
    read_module<WeldBeadChildPathParms>(*this, paths_module, r.paths);
    read_module<WeldBeadChildSizeParms>(*this, sizes_module, r.sizes);
    return r;
}
void WeldBeadParms::Write(Bead::Record r) {
    // Has to come before SetModules, since Read goes through the old modules. If the inputs were A
    // and B and are now B and C, only A is logged.
    const auto before = inputs_of(Read()), now = inputs_of(r);
    for (const OM::Object* input : before)
        if (!std::ranges::count(now, input)) UPDATE_log_object_to_delete(input->ask_tag());
    const auto old_modules = GetModules();
    SetModules({new_module<WeldBeadParentPathParms, WeldBeadChildPathParms>(ask_part(), r.paths),
                new_module<WeldBeadParentSizeParms, WeldBeadChildSizeParms>(ask_part(), r.sizes)});
    // Destroyed once the new ones are in place, so that the bead does not point at dead modules.
    for (const auto& module : old_modules) OM::destroy(module);

    ItemIO io(*this, true);
    Rows(io, r);
    // Stations found for the former definition no longer hold.
    SetStations({});
    SetTangentAngle(r.tangent_angle);
    set_distance_tol(r.tol);
    set_algorithm_version(algorithm_version);
    if (ChecksumInfo* info = GetChecksumInfo()) info->Reset();
}

std::vector<WeldBeadChildSizeParms*> WeldBeadParms::GetSizeChildrenParms() const {
    // The pointers are not the caller's to delete, and they should not be kept across a Write,
    // which replaces the modules.
    return children_of<WeldBeadChildSizeParms>(*this, sizes_module);
}
WeldBeadParms::Collectors WeldBeadParms::GetCollectors() const {
    const Bead::Record r = Read();
    return {r.primary, r.secondary, r.location};
}
std::vector<SC_section*> WeldBeadParms::GetInputPathCollectors() const {
    // Paths without a section are skipped, so an index here can differ from that of the path.
    // GetOffsetAlongNormalDistances keeps one value for each path.
    std::vector<SC_section*> sections;
    for (const Bead::Path& p : Read().paths)
        if (p.section) sections.push_back(p.section);
    return sections;
}
std::vector<double> WeldBeadParms::GetOffsetAlongNormalDistances() const {
    return each(Read().paths, [](const Bead::Path& p) { return EXP_value_or_0(p.along_normal); });
}
bool WeldBeadParms::AskReverseNormalCrossTangent() const {
    const Bead::Record r = Read();
    return !r.paths.empty() && r.paths.front().reverse_offset;
}

// ---- the way that it has found --------------------------------------------------------------------------------------

tag_t WeldBeadParms::GetPreviewPath() const { return GetSingleDieDesItems<OutputTag>(path_item, 0); }
void WeldBeadParms::SetPreviewPath(tag_t curve) { KeepOutputs(*this, path_item, {curve}); }

static void exchange_stations(ItemIO io, std::vector<PathStation>& stations) {
    std::vector<Point3> points;
    std::vector<Vector3> tangents, normals;
    for (const PathStation& s : stations) {
        points.push_back(s.point);
        tangents.push_back(s.tangent);
        normals.push_back(s.up);
    }
    io.list<DoubleLen>(points_item, points);
    io.list<Double>(tangents_item, tangents);
    io.list<Double>(normals_item, normals);
    // Lists of unequal length give no stations at all, rather than points with the wrong
    // directions.
    if (io.writing || tangents.size() != points.size() || normals.size() != points.size()) return;
    for (std::size_t i = 0; i < points.size(); ++i) stations.push_back({points[i], tangents[i], normals[i]});
}
std::vector<PathStation> WeldBeadParms::GetPointsTangentsNormals() const {
    std::vector<PathStation> stations;
    exchange_stations(ItemIO(const_cast<WeldBeadParms&>(*this), false), stations);
    return stations;
}
void WeldBeadParms::SetStations(std::vector<PathStation> stations) { exchange_stations(ItemIO(*this, true), stations); }
} // namespace KYR::Weld
