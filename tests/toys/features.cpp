// How the toy features are built.
#include "tests/toys/features.h"

// Builds the bodies of small test features from formulas, and cuts or measures them. Data goes
// into parameter items through populate_parms, and the build methods read it back with length()
// and object(). Features with a body of their own return it from appl_create_body; Cut and its
// subclasses change the picked body in place, differing only in the tool they subtract.
OM_REGISTER(toy::Feature, 0, KYR::OM::abstract_class | KYR::OM::parameters, "toy", 1)
OM_REGISTER(toy::Plate, 0, KYR::OM::parameters, "toy", 1)
OM_REGISTER(toy::Comb, 0, KYR::OM::parameters, "toy", 1)
OM_REGISTER(toy::Cut, 0, KYR::OM::parameters, "toy", 1)
OM_REGISTER(toy::Bevel, 0, KYR::OM::parameters, "toy", 1)
OM_REGISTER(toy::Drill, 0, KYR::OM::parameters, "toy", 1)
OM_REGISTER(toy::Bead, 0, KYR::OM::parameters, "toy", 1)

namespace toy {
using KYR::BREF;
// The kernel wants the centre of the base and the sizes: from x = 0 to 200 mm the centre is at 100
// and the size is 200.
static BV_ENTITY_t block(const Point3& lo, const Point3& hi) {
    return BV_BODY_create_solid_block({(lo.x + hi.x) / 2, (lo.y + hi.y) / 2, lo.z}, up, far, hi.x - lo.x, hi.y - lo.y,
                                      hi.z - lo.z);
}

// Formula i becomes element i of item 0, where length(i) finds it. Item 1 is made only if there
// are objects.
int Feature::populate_parms(FEATURE_RECORD*, KYR::ApplData& a, int) {
    const auto& d = dynamic_cast<Data&>(a);
    for (std::size_t i = 0; i < d.formulas.size(); ++i)
        NeedItem<KYR::DIEDES_GENERIC_exp_len>(0).SetText(static_cast<int>(i), d.formulas[i]);
    if (!d.objects.empty()) NeedItem<KYR::DIEDES_GENERIC_tag>(1).Set(d.objects);
    return 0;
}
BREF* Feature::picked_body() { return BREF_ask_bref_of_target(PX_ask_ptag_of_ky_eid(object())); }

KYR::BodyResult Plate::appl_create_body(KYR::ApplData&) {
    const BV_ENTITY_t body = block({}, {length(0), length(1), length(2)});
    // A fourth formula is an angle. length() has scaled it by mm, so dividing by mm gives the
    // plain number of degrees back.
    if (Item<KYR::DIEDES_GENERIC_exp_len>(0)->size() > 3) {
        const double c = std::cos(length(3) / mm * degrees), s = std::sin(length(3) / mm * degrees);
        BV_BODY_transform(body, BV_TRANSF_create({{c, -s, 0, 0, s, c, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}}));
    }
    return {0, body};
}

KYR::BodyResult Comb::appl_create_body(KYR::ApplData&) {
    const BV_ENTITY_t body = block({}, {200 * mm, 50 * mm, 10 * mm});
    BV_list ribs;
    // Three numbers make a rib, and an incomplete group at the end is left out: of seven numbers
    // the last is ignored.
    for (int i = 0; i + 2 < Item<KYR::DIEDES_GENERIC_exp_len>(0)->size(); i += 3)
        ribs.push_back(block({length(i), 0, 10 * mm}, {length(i) + length(i + 1), 50 * mm, 10 * mm + length(i + 2)}));
    BV_BODY_boolean_2(body, ribs, {.function = BV_unite});
    return {0, body};
}

std::vector<BREF*> Cut::ask_modifying_brefs(FEATURE_RECORD&) {
    BREF* b = picked_body();
    return b ? std::vector{b} : std::vector<BREF*>{};
}
int Cut::ApplyFeature(FEATURE_RECORD&, KYR::BuildMode) {
    const BREF* b = picked_body();
    if (!b) return face_missing;
    BV_BODY_boolean_2(b->ask_body(), tool(*b), {.function = BV_subtract});
    return 0;
}
BV_ENTITY_t Cut::tool(const BREF&) {
    return block({length(0), length(1), length(2)}, {length(3), length(4), length(5)});
}
BV_ENTITY_t Bevel::tool(const BREF& body) {
    // Raised before the cut, so the picked body is still whole; exactly 40 mm passes.
    if (length(0) > 40 * mm) ERROR_raise(too_wide, "The bevel is wider than the plate allows");
    const Box3 box = BV_TOPOL_find_box(body.ask_body());
    // Reaches 1 mm past the far end, the sides and the top, so that no tool face coincides with a
    // plate face there. The low y counts from the origin, where toy plates begin.
    return block({box.hi.x - length(0), -mm, box.hi.z - length(1)}, {box.hi.x + mm, box.hi.y + mm, box.hi.z + mm});
}
BV_ENTITY_t Drill::tool(const BREF&) {
    return BV_BODY_create_solid_cyl({length(0), length(1), -mm}, up, far, length(2), 1);
}

int Bead::check_data(KYR::ApplData&) { return picked_body() ? 0 : face_missing; }
KYR::BodyResult Bead::appl_create_body(KYR::ApplData&) {
    FEATURE_RECORD& f = *AskFrec();
    const Box3 box = BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(object()));
    const double leg = length(0);
    const BV_ENTITY_t body = block({box.lo.x, box.lo.y, box.hi.z}, {box.hi.x, box.lo.y + leg, box.hi.z + leg});
    KYR::Attr::SetUserAttribute(f.ask_tag(), "Leg", leg / mm);
    if (leg <= 10 * mm) return {0, body};
    // Half the work is done, and even its plate is on the way out, when it fails.
    EXP_create_sys_exp_with_units_all_errors("1", KYR::Unit::length);
    UPDATE_log_object_to_delete(picked_body()->GetMaker().tag);
    FREC_log_diagnostic(f, retained);
    // The body is handed over together with the error code.
    return {too_high, body};
}
int Bead::appl_post_update(FEATURE_RECORD& f) {
    KYR::Attr::SetUserAttribute(f.ask_tag(), "Volume", volume(f));
    KYR::Attr::SetUserAttribute(f.ask_tag(), "WasLogged", UPDATE_is_object_logged(f.ask_tag()));
    return 0;
}

// The kernel measures in cubic metres: 200 x 50 x 10 mm is 1e-4, which gives 100000.
double volume(const FEATURE_RECORD& f) {
    const BV_ENTITY_t body = PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(f));
    return body == BV_ENTITY_null ? 0 : BV_TOPOL_eval_mass_props(body).amount / (mm * mm * mm);
}
EXP_expression& formula(const FEATURE_RECORD& f, int i) {
    return *KYR::parms_of<Feature>(&f)->GetSingleDieDesItems<KYR::ItemKind::ExpressionLen>(0, i);
}
// The direction must have length 1, as both the angle test and the reach use it unscaled. Of two
// upward faces at 5 and 10 mm, up picks the one at 10.
tag_t face_towards(const FEATURE_RECORD& f, const Vector3& direction) {
    BV_ENTITY_t best = BV_ENTITY_null;
    double reach = -1e9;
    for (const BV_ENTITY_t face : BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(FREC_ask_body_eid(f)))) {
        const auto at = BVP_FACE_GetMidFaceNormal(face);
        const double d = dot(at.point - Point3{}, direction);
        if (dot(at.normal, direction) > 0.999 && d > reach) {
            best = face;
            reach = d;
        }
    }
    return pxlook(best);
}
} // namespace toy
