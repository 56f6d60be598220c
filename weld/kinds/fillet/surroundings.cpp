// What has changed round a fillet after it was built: a plate was put into it, such as a gusset, or other welds fill
// the rest of its joint.
#include "weld/base/plates/surroundings.h"
#include "weld/kinds/fillet/create.h"
#include "weld/kinds/fillet/faults.h"
#include "weld/kinds/fillet/feature.h"
#include <algorithm>

namespace KYR::Weld {
namespace {
bool tells_of_other_lines(const FREC_diagnostic& note) { return note.code == Fault::several_root_lines; }

class Changes { // since the fillet was built
  public:
    Changes(FEATURE_RECORD& f, const Candidates& assembly)
        : m_record(&f), m_parms(*parms_of<FilletWeldParms>(&f)), m_assembly(assembly),
          m_to_kernel(scale_of(f.ask_part()).to_kernel) {
        m_parms.read_parms(true, m_record);
    }
    void DropSettled(std::vector<FREC_diagnostic>& notes) const { // what other welds have filled
        const auto tells_of_rest = [](const FREC_diagnostic& note) {
            return note.code == Fault::plate_too_narrow && note.text.find(long_instead_of) != std::string::npos;
        };
        if (const auto rest = std::ranges::find_if(notes, tells_of_rest); rest != notes.end() && IsRestFilled())
            notes.erase(rest);
        const auto other = std::ranges::find_if(notes, tells_of_other_lines);
        if (other == notes.end()) return;
        const std::vector<Fillet::OtherLine> others = FilletWeldParms::OtherLines(m_parms);
        if (others.empty()) return; // older releases keep none
        const std::optional<FREC_diagnostic> left = OtherLinesLeft(others);
        notes.erase(other);
        if (left) notes.push_back(*left);
    }

    double Leg() const { return m_record.face_set1.leg.value; }

  private:
    // Other welds end a little beside the root, or have cut it away.
    bool IsOnWeld(const Point3& place) const {
        const Point3 p = place * m_to_kernel;
        const double reach = m_record.face_set1.leg.value * m_to_kernel / 4;
        const tag_t own = FREC_ask_body_eid(*m_record.frec);
        return std::ranges::any_of(m_assembly.BodiesNear({p, p}, reach), [&](const Candidates::Body* other) {
            return other->of_weld && other->tag != own &&
                   std::ranges::any_of(other->FacesNear({p, p}, reach), [&](const ShownFace* face) {
                       return face->Nearest(p, anywhere, reach).has_value();
                   });
        });
    }
    bool IsRestFilled() const { // all along what the fillet leaves of its joint
        const std::vector<Point3> places = FilletWeldParms::BarePlaces(m_parms);
        return !places.empty() && std::ranges::all_of(places, [&](const Point3& p) { return IsOnWeld(p); });
    }
    // A weld there tells itself what it leaves.
    std::optional<FREC_diagnostic> OtherLinesLeft(const std::vector<Fillet::OtherLine>& others) const {
        std::vector<Fillet::OtherLine> bare = others;
        std::erase_if(bare, [&](const Fillet::OtherLine& line) {
            return std::ranges::any_of(line.places, [&](const Point3& p) { return IsOnWeld(p); });
        });
        return FILLWELD_note_of_other_lines(m_record, m_record.stored_path_length, others, bare);
    }

    FILLWELD_appl_data_s m_record;
    FilletWeldParms& m_parms;
    const Candidates& m_assembly;
    double m_to_kernel;
};
} // namespace

void FilletWeldParms::AddNotes(Surroundings& surroundings, std::vector<FREC_diagnostic>& notes) {
    FEATURE_RECORD& f = *Feature();
    if (LinksBroken()) return; // without its own plate it says so
    const Candidates* assembly = surroundings.Around(f);
    if (!assembly) { // in its own file it tells where its plates are bare: what else is welded there is known there
        std::erase_if(notes, tells_of_other_lines);
        return;
    }
    const Changes changes(f, *assembly);
    changes.DropSettled(notes);
    surroundings.NamePlatesIn(f, changes.Leg(), notes);
}
} // namespace KYR::Weld
