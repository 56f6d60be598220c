/*
 * Gives the tests two small welds and two plates to put them on. The fixture builds the plates and
 * finds their faces, and its bar() turns a record into a feature and updates the part. A bar's
 * record is kept in numbered items, and the code that reads single items relies on the same
 * numbers. From the record comes a block as the body, whose volume and part titles are then
 * written as attributes. The spot has only traits, so a test must supply its point.
 */
#include "toy_weld.h"
#include "host/feature/smart.h"
#include "host/geometry/faces.h"
#include "host/kernel/primitives.h"

using namespace test;

OM_REGISTER(test::Bar, 100, KYR::OM::parameters, "test", 1)
OM_REGISTER(test::Spot, 100, KYR::OM::parameters, "test", 1)

const WeldTraits& Bar::Traits() const {
    // Static, because a reference to it is returned and has to outlive the call.
    static constexpr WeldTraits traits{.className = "test::Bar",
                                       .journalName = "QVOpen.Test.Bar",
                                       .genericName = "BAR",
                                       .namePrefix = "Bar",
                                       .icon = "bar",
                                       .kind = Kind::fillet,
                                       .flags = no_copy | shows_retained | lends_attributes};
    return traits;
}
const WeldTraits& Spot::Traits() const {
    static constexpr WeldTraits traits{.className = "test::Spot",
                                       .journalName = "QVOpen.Test.Spot",
                                       .genericName = "SPOT",
                                       .namePrefix = "Spot",
                                       .icon = "point",
                                       .kind = Kind::clinch,
                                       .flags = point_attributes | point_locks};
    return traits;
}
WeldInputs Bar::Inputs() const {
    // Places 0 and 1 of item 0 are where exchange() keeps first and second; the two have to change
    // together.
    const auto faces = [this](int i) { return OM::find_as<SC_collector>(GetSingleDieDesItems<ItemKind::Tag>(0, i)); };
    return {.faces = {faces(0), faces(1)}};
}
SpecificChecksums Bar::AskSpecificChecksums() {
    BarRecord d;
    read_parms(true, d);
    // Only the gap is watched, so a new width raises no alert of this kind.
    return {.lists = {{gap_alert, {d.gap.value}}}};
}
// The first number names the item, and the order of the values gives their places in it. The gap
// is thus at place 1 of item 2, which a test edits directly.
void Bar::exchange(ItemIO& io, BarRecord& d) {
    io.row<ItemKind::Tag>(0, 0, d.first, d.second);
    io.row<ItemKind::Integer>(1, 2, d.field, d.contour);
    io.row<ItemKind::ExpressionLen>(2, 0, d.width, d.gap);
    io.row<ItemKind::DoubleLen>(3, 3, d.place, d.uv, old(d.old_gap));
    io.owned(4, 0, d.marker);
    io.list<ItemKind::Double>(5, d.stations);
}
BodyResult Bar::appl_create_body(ApplData& data) {
    const auto& d = static_cast<BarRecord&>(data);
    // The record is in millimetres and the kernel in metres: a width of 4 becomes 0.004.
    const double mm = 0.001, w = d.width.value * mm;
    // A width over 50 mm yields a fault and no body, which gives tests a way to make a bar fail.
    if (w > 0.05) return {Fault::toe_cut_failed};
    // The point is the middle of the block's base, so x and y are moved by half the size and z is
    // not. Width 4 at the origin gives (0.05, 0.002, 0).
    const Point3 middle{d.place.x * mm + 0.05, d.place.y * mm + w / 2, d.place.z * mm};
    return {0, BV_BODY_create_solid_block(middle, {0, 0, 1}, {1, 0, 0}, 0.1, w, w)};
}
int Bar::WriteAttributes(FEATURE_RECORD& f) {
    const tag_t body = FREC_ask_body_eid(f);
    SetWeldVolume(f.ask_tag(), body);
    SetConnectedPartTitles(f, Family::weld, 2, false);
    // Copying comes last so that the body also gets the volume and titles just written.
    CopyAttributes(f.ask_tag(), {&body, 1});
    return 0;
}

namespace test {
tag_t block(tag_t part, const Point3& low, double x, double y, double z) {
    const double mm = 0.001;
    // Here too z stays at the base: low (0, -50, -10) with sides of 100, 100 and 10 gives (0.05,
    // 0, -0.01).
    const Point3 middle{(low.x + x / 2) * mm, (low.y + y / 2) * mm, low.z * mm};
    return BREF::create(part, BV_BODY_create_solid_block(middle, {0, 0, 1}, {1, 0, 0}, x * mm, y * mm, z * mm))
        .ask_tag();
}
tag_t face_at(tag_t body, const Point3& p) {
    const tag_list faces = ES_solid_ask_faces(body);
    // The face nearest to the point is taken, so a point a little off still finds one.
    return faces.at(static_cast<std::size_t>(FaceFinder(faces).nearest(p)->index));
}

Welds::Welds() {
    lower = block(part, {0, -50, -10}, 100, 100, 10);
    upper = block(part, {0, -10, 0}, 100, 10, 50);
    // The plates get their features before any weld is made on them.
    CM_create_brep_frecs(part);
    // The point at y = 20 lies clear of the upper plate, which stands on y from -10 to 0.
    top = face_at(lower, {50, 20, 0});
    side = face_at(upper, {50, 0, 20});
}
SC_collector* Welds::on(tag_t face) { return SC_collectorFactory::from_rules(part, {SC_face_rule({&face, 1})}); }
FEATURE_RECORD& Welds::bar(const BarRecord& given) {
    BarRecord d = given;
    // Defaults are filled in only if both are missing, so a test can weld on a single face. They
    // go into the copy, and the caller's record stays as it was.
    if (!d.first && !d.second) d.first = on(top), d.second = on(side);
    FEATURE_RECORD& made = FREC_create(Bar::ThisClass(), d);
    UPDATE_do_update();
    return made;
}
} // namespace test
