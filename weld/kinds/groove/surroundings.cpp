// What lies on a groove weld, so that nobody can weld it from its side.
#include "weld/base/plates/surroundings.h"
#include "host/jam/identifier.h"
#include "weld/kinds/groove/create.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/feature.h"
#include <fmt/ranges.h>

using namespace KYR;
using namespace KYR::Weld;

static bool lies_on(const Candidates::Body& plate, const ShownFace& top, const Vector3& up) {
    constexpr double touching = 5e-4;
    const std::vector<const ShownFace*> near = plate.FacesNear(top.Box(), touching);
    if (near.empty()) return false;
    std::vector<Point3> places;
    for (const BV_ENTITY_t edge : BV_FACE_ask_edges(top.Entity()))
        std::ranges::copy(CurveEvaluator(edge).equal_points(11), std::back_inserter(places));
    return std::ranges::any_of(near, [&](const ShownFace* face) {
        return std::ranges::any_of(places, [&](const Point3& p) {
            const auto hit = face->Nearest(p, above_face, touching);
            return hit && dot(hit->normal, up) < -0.5;
        });
    });
}

void WeldGrooveBCParms::AddNotes(Surroundings& surroundings, std::vector<FREC_diagnostic>& notes) {
    FEATURE_RECORD& f = *Feature();
    const tag_t weld = FREC_ask_body_eid(f);
    const Candidates* assembly = weld && !LinksBroken() ? surroundings.Around(f) : nullptr;
    if (!assembly) return;
    GWELD_appl_data_s groove = ReadGroove(f);
    GWELD_evaluate_help_points(groove);
    const Vector3& up = groove.first_set.normal;
    if (dot(up, groove.second_set.normal) < 1 - 1e-6) return; // one stands on the other, or they fold
    std::vector<std::string> covers;
    for (const tag_t face : ES_solid_ask_faces(weld)) {
        const ShownFace top(face);
        if (!top.FlatNormal() || dot(*top.FlatNormal(), up) < 0.5) continue;
        for (const Candidates::Body* plate : assembly->BodiesNear(top.Box(), above_face))
            if (const std::string name = JAM::ask_identifier(plate->tag);
                !plate->of_weld && !std::ranges::count(covers, name) && lies_on(*plate, top, up))
                covers.push_back(name);
    }
    if (!covers.empty())
        notes.push_back({Fault::groove_covered,
                         fmt::format("On this side the joint is covered by {}: weld it before, or from the other side",
                                     fmt::join(covers, ", ")),
                         2});
}
