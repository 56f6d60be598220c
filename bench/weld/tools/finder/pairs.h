// An assembly with as many components as welds.
#pragma once
#include "tests/toys/features.h"
#include "tests/weld/kinds/fillet/joint.h"
#include "tests/weld/kinds/point/spots.h"
#include "weld/kinds/fillet/feature.h"

using namespace KYR;

// Builds an assembly of plate pairs in a temporary folder for the finder benchmarks. The
// constructor makes the two plates, places them in turn under a new top part and notes the
// occurrences; then AddFillets() or AddSpots() puts two welds on each pair and records their tags.
// Even places in m_uses are floors and odd ones the plates upon them, an order on which face() and
// both methods rely. The destructor removes the folder but closes no part.
class Pairs { // in a row: floors of 100 x 50 x 10, each with a second plate on it, and two welds between them
  public:
    tag_list welds;

    Pairs(int components, std::vector<std::string> size) {
        std::filesystem::create_directories(m_dir);
        m_plates = {plate("floor", {"100", "50", "10"}), plate("other", std::move(size))};
        const tag_t top = PART_create(m_dir / "top", 0);
        // Pairs are counted, so an odd number loses one: 101 gives 50 pairs with 100 components.
        for (int i = 0; i < components / 2; ++i) {
            OCC_add_component(top, m_dir / "floor", get_translation_matrix(200.0 * i, 0, 0), "F");
            OCC_add_component(top, m_dir / "other", get_translation_matrix(200.0 * i + 50, 0, 10), "O");
        }
        // Making the plates left the last of them as root part; the welds belong in the assembly.
        CONTEXT_set_root_part_quiet(top);
        WELD_pref_populate_udo_data();
        m_uses = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(top));
    }
    ~Pairs() { std::filesystem::remove_all(m_dir); }

    void AddFillets() {
        const auto picking = [](tag_t f) {
            return SC_collectorFactory::from_rules(CONTEXT_ask_work_part(), {SC_face_rule({&f, 1})})->ask_tag();
        };
        for (std::size_t i = 0; i < m_uses.size(); i += 2)
            for (const Vector3 side : {toy::far, -toy::far}) {
                joint::Record r;
                r.face_set1.collector = picking(face(i, toy::up));
                r.face_set2.collector = picking(face(i + 1, side));
                r.face_set1.leg = r.face_set2.leg = joint::value(5);
                welds.push_back(FREC_create(Weld::FilletWeldParms::ThisClass(), r).ask_tag());
            }
        UPDATE_do_update();
    }
    void AddSpots(bool retained) {
        for (std::size_t i = 0; i < m_uses.size(); i += 2) {
            spots::Record d;
            d.point_method = spots::Record::Method::Single;
            for (const tag_t f : {face(i + 1, toy::up), face(i, toy::up)})
                d.face_set_info.face_sets.push_back(WELDPT_link_faces_to_work_part({&f, 1}));
            std::vector<FEATURE_RECORD*> members;
            for (const double y : {15, 35}) {
                // i goes up by 2 while pairs lie 200 apart, so 100 * i is the start of the pair: i
                // = 4 gives x = 470. Height 12 is the top of a second plate 2 thick on a floor of
                // 10.
                d.point = ES_create_point({100.0 * static_cast<double>(i) + 70, y, 12});
                FEATURE_RECORD* spot = members.emplace_back(&spots::Stack::make(d));
                if (retained) Attr::SetNullUserAttribute(d.point, "Retained Weld");
                welds.push_back(WELDPT_get_point_from_feature(spot->ask_tag()));
            }
            WELDPT_create_fset(members, d.weld_type);
        }
        UPDATE_do_update();
    }

  private:
    FEATURE_RECORD* plate(const std::string& name, std::vector<std::string> size) const {
        const tag_t part = PART_create(m_dir / name, 0);
        CONTEXT_set_root_part_quiet(part);
        Attr::SetUserAttribute(part, Weld::AskPreferencesOf(part)[Weld::Preference::conn_part_num_title], name);
        return toy::make<toy::Plate>(std::move(size));
    }
    tag_t face(std::size_t use, const Vector3& towards) const {
        // The remainder picks the plate that the occurrence shows: 0 the floor, 1 the other.
        return OCC_find_occurrence(m_uses[use], toy::face_towards(*m_plates[use % 2], towards));
    }

    static inline int runs = 0;
    // Process number and running count keep the folders apart: the third object of process 42 gets
    // seam_finder_42_3.
    const std::filesystem::path m_dir = std::filesystem::temp_directory_path() /
                                        ("seam_finder_" + std::to_string(getpid()) + '_' + std::to_string(++runs));
    std::array<FEATURE_RECORD*, 2> m_plates{};
    tag_list m_uses;
};
