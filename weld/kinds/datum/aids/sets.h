// Inside of the process aids: reading their sets, and handing answers out. What is here raises its errors.
#pragma once
#include "host/feature/datums.h"
#include "host/feature/fset.h"
#include "host/feature/links.h"
#include "host/feature/modelling.h"
#include "host/feature/smart.h"
#include "host/system/memory.h"
#include "weld/kinds/datum/aids/process_aid.h"
#include <algorithm>

namespace KYR::Weld::Aids {
using AidKind = QD_PROCESS_AID_types_e;
using Features = std::vector<FEATURE_RECORD*>;

inline constexpr AidKind surfaces = QD_SURFACE_DAT_LOCATION | QD_SURFACE_DAT_LOCATION_NON_ASSOC |
                                    QD_SURFACE_MEASUREMENT_LOCATION | QD_SURFACE_MEA_LOCATION_NON_ASSOC;
inline constexpr AidKind following_surfaces = QD_SURFACE_DAT_LOCATION | QD_SURFACE_MEASUREMENT_LOCATION;
inline constexpr AidKind following_pins = QD_PIN_DAT_LOCATION | QD_PIN_MEASUREMENT_LOCATION;
inline constexpr AidKind following_openings = following_pins | QD_HOLE_DAT_LOCATION | QD_SLOT_DAT_LOCATION |
                                              QD_HOLE_MEASUREMENT_LOCATION | QD_SLOT_MEASUREMENT_LOCATION;
inline constexpr AidKind locations = surfaces | following_openings | QD_HOLE_DAT_LOCATION_NON_ASSOC |
                                     QD_SLOT_DAT_LOCATION_NON_ASSOC | QD_PIN_DAT_LOCATION_NON_ASSOC |
                                     QD_HOLE_MEA_LOCATION_NON_ASSOC | QD_SLOT_MEA_LOCATION_NON_ASSOC |
                                     QD_PIN_MEA_LOCATION_NON_ASSOC;
inline constexpr AidKind points_of_locations = QD_DAT_POINT | QD_MEASUREMENT_POINT;
inline constexpr AidKind certifications = QD_CERTIFICATION_POINT | QD_CERTIFICATION_POINT_NON_ASSOC;
inline constexpr AidKind opening_vectors = QD_HOLE_VECTOR | QD_SLOT_VECTOR | QD_STUD_VECTOR;
inline constexpr AidKind vectors =
    opening_vectors | QD_SURFACE_VECTOR | QD_TRIM_VECTOR | QD_HEM_VECTOR | QD_MEASUREMENT_VECTOR_NON_ASSOC;

// ---- sets
AidKind KindOfSet(tag_t set);                                        // raises 875033
tag_list FindSets(tag_t part, AidKind, QD_PROCESS_AID_WELD_types_e); // whose names contain that of one of the kinds
// Members of the first type, then those of the next; without a type all of them.
Features Members(tag_t set, std::initializer_list<std::string_view> types = {});
template <class P> const P* FirstMember(tag_t set) {
    for (const FEATURE_RECORD* f : Members(set))
        if (const P* parms = parms_of<P>(f)) return parms;
    return nullptr;
}
tag_list PointsAndAxes(tag_t set, AidKind); // each point before its axis; the two axes of a location share one
tag_list SectionPlanes(tag_t set, AidKind); // of a surface location always one entry, which may be 0

// ---- objects
tag_t InWorkOccurrence(tag_t);            // itself when it has no occurrence there
tag_t InComponent(tag_t, tag_t part_occ); // itself when there is no component to ask; 0 when that does not show it
tag_t SourceOf(const FEATURE_RECORD& link, tag_t linked = 0); // as the assembly shows it; 0: that of all of the link
tag_t FaceBehind(tag_t);                                      // that a smart object rests on at last; 0: none
struct Parent {
    tag_t point = 0, axis = 0;
};
Parent ParentOf(tag_t set, bool on_faces, tag_t part_occ); // asks the manager

// ---- the manager
class ManagerScope { // builds it unless the caller has, and then deletes it, too
  public:
    explicit ManagerScope(AidKind);
    ~ManagerScope();
    ManagerScope(const ManagerScope&) = delete;

  private:
    bool m_ours;
};
tag_list RecordedObjects(tag_t set); // of its first record
tag_t RecordedSetOf(tag_t object);

// ---- towards the caller
inline void Check(int code) {
    if (code) ERROR_raise(code);
}
// Empties what the query is to fill; a code when the caller has left out one of them.
template <class... T> int Clear(T*... outputs) {
    if (!(outputs && ...)) return Fault::wrong_argument;
    ((*outputs = {}), ...);
    return 0;
}
template <class T> void HandOut(const std::vector<T>& values, T** array, int* count = nullptr) {
    *array = values.empty() ? nullptr : static_cast<T*>(SM_alloc(values.size() * sizeof(T)));
    std::ranges::copy(values, *array);
    if (count) *count = static_cast<int>(values.size());
}
} // namespace KYR::Weld::Aids
