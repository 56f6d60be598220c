// What has become of a weld whose plates were exchanged, moved or deleted, as values for scripts.
#pragma once
#include "host/geometry/objects.h"
#include "host/jam/types.h"

JA_NEW_ENUM(KYR::WeldJA, Outcome, "QVOpen.Weld.WeldOutcome.Verdict", Saved, LeftForReview, PlateMissing,
            FollowsItsPlates, Suppressed, ReachesBeyondPart, FileMissing)

namespace KYR::WeldJA {
struct PlateOfWeld {
    tag_list faces; // or edges of the opening that it stands in; none: the plate is missing
};
struct WeldOutcome { // lengths are in the units of the displayed part
    tag_t weld = 0;
    Outcome verdict = Outcome::Saved;
    std::vector<PlateOfWeld> plates{}; // none for what picks no plates anew, such as a joint
    double off = 0;                    // from its plates, of a weld in one place
    double moved = 0;                  // onto them
    tag_t lost_plate = 0;              // that it joined, and that is still there,
    double away = 0;                   // so far from the weld, or from the plate that it has left
    std::vector<std::string> doubts{}; // what speaks against its place
    bool joint_has_changed = false;    // perhaps more of that can be welded now
    bool has_lost_place = false;       // for good: on these plates it has none
    bool awaits_consent = false;       // to be saved on these plates
    double due_depth = 0;              // where its plates want another one than it has
    bool goes_with_its_sheet = false;  // when it is asked to move onto its plates
};
} // namespace KYR::WeldJA

JA_STRUCT(KYR::WeldJA::PlateOfWeld, "QVOpen.Weld.WeldOutcome.Plate", JA_FIELD("Faces", faces))
JA_STRUCT(KYR::WeldJA::WeldOutcome, "QVOpen.Weld.WeldOutcome", JA_FIELD("Weld", weld), JA_FIELD("Verdict", verdict),
          JA_FIELD("Plates", plates), JA_FIELD("Off", off), JA_FIELD("Moved", moved), JA_FIELD("LostPlate", lost_plate),
          JA_FIELD("Away", away), JA_FIELD("Doubts", doubts), JA_FIELD("JointHasChanged", joint_has_changed),
          JA_FIELD("HasLostPlace", has_lost_place), JA_FIELD("AwaitsConsent", awaits_consent),
          JA_FIELD("DueDepth", due_depth), JA_FIELD("GoesWithItsSheet", goes_with_its_sheet))
