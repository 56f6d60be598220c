// What has changed round a fillet after it was built: a plate was put into it, such as a gusset, or other welds fill
// the rest of its joint.
#include "weld/base/plates/surroundings.h"
#include "host/jam/identifier.h"
#include "host/part/in_part.h"
#include "host/part/measure.h"
#include "weld/base/feature/connected_parts.h"
#include "weld/kinds/fillet/faults.h"
#include "weld/kinds/fillet/feature.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
// Several subsets may show one plate in the same place.
bool is_in_place_of(const Box3& a, const Box3& b) {
    constexpr double together = 1e-7;
    return distance(a.lo, b.lo) < together && distance(a.hi, b.hi) < together;
}
bool is_joined(const Box3& plate, const ConnectedParts& joined) {
    return std::ranges::any_of(joined, [&](const tag_list& bodies) {
        return std::ranges::any_of(bodies, [&](tag_t body) {
            const auto box = BoxInAssembly(body);
            return box && is_in_place_of(*box, plate);
        });
    });
}

std::string plates_in(FEATURE_RECORD& f, const Candidates& assembly) {
    const tag_t weld = FREC_ask_body_eid(f);
    std::optional<Box3> box = BoxInAssembly(weld);
    if (!box) return {};
    FILLWELD_appl_data_s record(&f);
    parms_of<FilletWeldParms>(&f)->read_parms(true, record);
    const double leg = record.face_set1.leg.value, touching = leg * scale_of(weld).to_kernel / 50;
    box->lo = box->lo + Vector3{touching, touching, touching};
    box->hi = box->hi - Vector3{touching, touching, touching};
    std::string names;
    std::optional<ConnectedParts> joined;
    for (const Candidates::Body* plate : assembly.BodiesNear(*box, 0)) {
        if (plate->sheet || plate->of_weld) continue;
        if (!joined) {
            const InPartOf working(weld); // as one of the subsets shows it, where several do
            joined = AskConnectedParts(f.ask_tag());
        }
        if (!is_joined(*BoxInAssembly(plate->tag), *joined) && ES_is_crossed(weld, plate->tag, leg))
            names += (names.empty() ? "" : ", ") + JAM::ask_identifier(plate->tag);
    }
    return names;
}

// All along what the fillet leaves of its joint. Other welds end a little beside the root, or have cut it away.
bool is_filled(FEATURE_RECORD& f, const std::vector<Point3>& places, double reach, const Candidates& assembly) {
    const tag_t own = FREC_ask_body_eid(f);
    return std::ranges::all_of(places, [&](const Point3& p) {
        return std::ranges::any_of(assembly.BodiesNear({p, p}, reach), [&](const Candidates::Body* other) {
            return other->of_weld && other->tag != own &&
                   std::ranges::any_of(other->FacesNear({p, p}, reach), [&](const ShownFace* face) {
                       return face->Nearest(p, false, reach).has_value();
                   });
        });
    });
}
void drop_settled(FEATURE_RECORD& f, const Candidates& assembly, std::vector<FREC_diagnostic>& notes) {
    const double to_kernel = scale_of(f.ask_part()).to_kernel;
    std::vector<Point3> places = FilletWeldParms::BarePlaces(*parms_of<FilletWeldParms>(&f));
    for (Point3& p : places) p = p * to_kernel;
    const auto tells_of_rest = [](const FREC_diagnostic& note) {
        return note.code == Fault::plate_too_narrow && note.text.find(long_instead_of) != std::string::npos;
    };
    const auto told = std::ranges::find_if(notes, tells_of_rest);
    if (told == notes.end() || places.empty()) return;
    FILLWELD_appl_data_s record(&f);
    parms_of<FilletWeldParms>(&f)->read_parms(true, record);
    if (is_filled(f, places, record.face_set1.leg.value * to_kernel / 4, assembly)) notes.erase(told);
}
} // namespace

void FilletWeldParms::AddNotes(Surroundings& surroundings, std::vector<FREC_diagnostic>& notes) {
    FEATURE_RECORD& f = *Feature();
    if (LinksBroken()) return; // without its own plate it says so
    const Candidates* assembly = surroundings.Around(f);
    if (!assembly) return;
    drop_settled(f, *assembly, notes);
    if (const std::string plates = plates_in(f, *assembly); !plates.empty())
        notes.push_back(
            {Fault::plate_in_weld, "The weld runs through " + plates + "; one that is made anew ends there", 2});
}
} // namespace KYR::Weld
