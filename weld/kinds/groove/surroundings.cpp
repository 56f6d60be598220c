// What lies on a groove weld, so that nobody can weld it from its side.
#include "weld/base/plates/surroundings.h"
#include "host/feature/bref.h"
#include "host/jam/identifier.h"
#include "host/kernel/measure.h"
#include "weld/base/plates/inventory.h"
#include "weld/kinds/edgeprep/faults.h"
#include "weld/kinds/edgeprep/feature.h"
#include "weld/kinds/groove/faults.h"
#include "weld/kinds/groove/feature.h"
#include "weld/kinds/groove/profile.h"
#include <fmt/ranges.h>

using namespace KYR;
using namespace KYR::Weld;

static constexpr double touching = 5e-4;

static bool lies_on(const Candidates::Body& plate, const ShownFace& top) {
    const auto& [middle, up] = top.Inside();
    return std::ranges::any_of(plate.FacesNear(top.Box(), touching), [&](const ShownFace* face) {
        const auto above = face->Nearest(middle, above_face, touching); // all round a bar, as a sleeve does
        if (above && dot(above->normal, up) < -0.9) return true;
        const BV_range_r gap = BV_range(top.Entity(), face->Entity(), {touching});
        if (!gap) return false;
        const Vector3 over = gap.b.point - gap.a.point, beside = over - up * dot(over, up);
        return length(beside) < above_face && dot(face->Nearest(gap.b.point)->normal, up) < -0.9;
    });
}

void WeldGrooveBCParms::AddNotes(Surroundings& surroundings, std::vector<FREC_diagnostic>& notes) {
    FEATURE_RECORD& f = *Feature();
    if (EdgePrep::HaveOutgrown(f))
        notes.push_back({Fault::filled_bevel_gone,
                         "The bevels that the weld fills have other sizes now: take it away, and weld them anew", 2});
    const tag_t weld = FREC_ask_body_eid(f);
    const Candidates* assembly = weld && !LinksBroken() ? surroundings.Around(f) : nullptr;
    if (!assembly) return;
    const tag_list own = JoinedPlates(f.ask_tag(), 0); // which may have slanting ends
    std::vector<std::string> covers;
    for (const tag_t face : ES_solid_ask_faces(weld)) {
        if (FREF_ask_face_label_of_fref(face).value_or(FaceLabel{}).number % 100 != int(Groove::Face::top)) continue;
        const ShownFace top(face);
        for (const Candidates::Body* plate : assembly->BodiesNear(top.Box(), touching))
            if (const std::string name = JAM::ask_identifier(plate->tag);
                !plate->of_weld && !std::ranges::count(own, plate->tag) && !std::ranges::count(covers, name) &&
                lies_on(*plate, top))
                covers.push_back(name);
    }
    if (!covers.empty())
        notes.push_back({Fault::groove_covered,
                         fmt::format("On this side the joint is covered by {}: weld it before, or from the other side",
                                     fmt::join(covers, ", ")),
                         2});
}
