// Which part is shown, which is worked in, and through which occurrence: the state every command starts from.
#pragma once
#include "host/part/part.h"

tag_t CONTEXT_ask_root_part(); // each may be 0
tag_t CONTEXT_ask_work_part();
tag_t CONTEXT_ask_work_occ(); // 0 when the work part is the root part
inline bool CONTEXT_ask_in_context() { return CONTEXT_ask_work_occ() != 0; }
struct CONTEXT_shown {
    tag_t root, work, occurrence;
    bool operator==(const CONTEXT_shown&) const = default;
};
CONTEXT_shown CONTEXT_ask_shown();
void CONTEXT_show(const CONTEXT_shown&);
void CONTEXT_set_root_part_quiet(tag_t part); // and work part; 0: nothing is shown
// The work occurrence is the one last used for this part under this root, else the part's first one.
void CONTEXT_set_work_part_quiet(tag_t part);
void CONTEXT_set_work_occ_quiet(tag_t occ); // 0: the root part becomes the work part

enum CONTEXT_geom { CONTEXT_ABSOLUTE = 3, CONTEXT_WORK_PART = 4, CONTEXT_WCS = 5 }; // absolute: of the root part
Point3 CONTEXT_adjust_point(int from, const Point3&, int to);
Vector3 CONTEXT_adjust_vector(int from, const Vector3&, int to);    // the length changes with the units
Vector3 CONTEXT_adjust_direction(int from, const Vector3&, int to); // the length stays
Matrix3 CONTEXT_adjust_matrix(int from, const Matrix3&, int to);
tag_t WCS_ask();

namespace KYR::Part::Context {
PART_part* GetActiveRootPart();

class CoreContextStateSaver { // the destructor restores, too
  public:
    CoreContextStateSaver() = default;
    ~CoreContextStateSaver() { RestoreContext(); }
    CoreContextStateSaver(const CoreContextStateSaver&) = delete;
    void RestoreContext();

  private:
    CONTEXT_shown m_before = CONTEXT_ask_shown();
    bool m_restored = false;
};
class CoreContextSetter { // the change stays
  public:
    void SetWorkPart(tag_t part) { CONTEXT_set_work_part_quiet(part); }
};
} // namespace KYR::Part::Context
