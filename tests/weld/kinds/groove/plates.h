// Plates that lie side by side, and groove welds between them as a user makes them. In millimetres.
#pragma once
#include "host/geometry/faces.h"
#include "tests/weld/tools/finder/assembly.h"
#include "weld/kinds/groove/builder.h"
#include "weld/kinds/groove/feature.h"
#include <fmt/format.h>

namespace groove {
using namespace assembly;
using B = WeldJA::WeldGrooveBuilder;
using Setting = std::function<void(B&)>;
using Features = std::vector<FEATURE_RECORD*>;

inline void edit(EXP_expression* e, double value) { EXP_edit_exp(*e, EXP_format_value(value)); }
inline double volume_of(tag_t body) { return volume(PX_ask_ptag_of_ky_eid(body)); }
inline double volume_of(const FEATURE_RECORD* f) { return volume_of(FREC_ask_body_eid(*f)); }
inline void pick(SC_collector* c, const tag_list& faces) { c->ReplaceRules({SC_face_rule(faces)}); }
template <class T> T attribute(const FEATURE_RECORD* f, const std::string& title) {
    const auto a = Attr::GetUserAttribute(f->ask_tag(), title);
    return a ? std::get<T>(a->value) : T{};
}
#define EXPECT_VOLUME(value, expected) EXPECT_NEAR(value, expected, 0.01 + 5e-4 * (expected))

inline void limits(B& b, double start, double end) {
    edit(b.GetStartDistance()->GetExpression(), start);
    edit(b.GetEndDistance()->GetExpression(), end);
}
inline void opening(B& b, double width) {
    b.SetIsRootOpening(true);
    edit(b.GetRootOpening(), width);
}
inline void shape(B& b, B::Types type, double depth, double angle = 0, double radius = 1) {
    b.SetType(type);
    edit(b.GetPenetrationDepth(), depth);
    edit(b.GetGrooveAngle(), angle);
    edit(b.GetGrooveRadius(), radius);
}
inline void three_segments(B& b) {
    b.SetCreateSkipWelds(true);
    edit(b.GetNumberOfWelds(), 3);
    edit(b.GetSegmentLength(), 20);
    edit(b.GetSpacing(), 20);
}

struct Destroy {
    void operator()(JAX_BASE_BUILDER* b) const { b->Destroy(); }
};
inline std::unique_ptr<B, Destroy> open(FEATURE_RECORD* weld = nullptr) {
    return std::unique_ptr<B, Destroy>(WeldJA::WeldGrooveBuilderFactory::Create(nullptr, weld));
}
inline Features commit(B& b) {
    b.Commit();
    return Weld::SetMembers<WeldGrooveBCParms>(*b.get_frec());
}
inline Features change(FEATURE_RECORD* weld, const Setting& set) {
    const auto b = open(weld);
    set(*b);
    return commit(*b);
}

// Where several cases have their plates in one place, each needs a part of its own: a weld holds no metal of others.
inline void next_part(const TemporaryFolder& dir) {
    CONTEXT_set_root_part_quiet(PART_create(dir / fmt::format("{}.prt", PART_ask_all_loaded().size()), 0));
}
struct Plate {
    tag_t body = 0;
    tag_list top;
    double whole = 0;
    double lost() const { return whole - volume_of(body); }
};
// Of the work part, with the faces that lie nearest to the points.
inline Plate imported(BV_ENTITY_t solid, const std::vector<Point3>& on_top) {
    Plate p{BREF::create(0, solid).ask_tag(), {}, volume(solid)};
    CM_create_brep_frecs(CONTEXT_ask_work_part());
    UPDATE_do_update();
    for (const Point3& near : on_top) p.top.push_back(pxlook(GEN_BVTPAD_find_closest_face(solid, near * mm)));
    return p;
}
// The joint runs along x from 0 to 100; the top is at z = 0.
inline std::array<Plate, 2> butt(double thickness = 10, double gap = 0) {
    return {imported(block({0, 0, -thickness}, {100, 50, 0}), {{50, 25, 0}}),
            imported(block({0, -50, -thickness}, {100, -gap, 0}), {{50, -25, 0}})};
}

// A V of 60 degrees and 10 deep, unless the setting says otherwise.
inline std::unique_ptr<B, Destroy> prepare(const tag_list& first, const tag_list& second, const Setting& set = {}) {
    auto b = open();
    pick(b->GetFaceSet1(), first);
    if (!second.empty()) pick(b->GetFaceSet2(), second);
    shape(*b, B::Types::VGroove, 10, 60);
    if (set) set(*b);
    return b;
}
inline Features weld(const std::array<Plate, 2>& p, const Setting& set = {}) {
    return commit(*prepare(p[0].top, p[1].top, set));
}
inline constexpr double v_area = 57.7350269, v = 100 * v_area; // of that V, and of a weld of 100
} // namespace groove
