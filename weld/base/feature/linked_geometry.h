// Faces and curves of other components that welds bring into their part: links that follow their source.
#pragma once
#include "host/feature/links.h"

namespace KYR {
class WeldExtractFaceParms : public EXTRACT_face_parms {
    OM_BEGIN(WeldExtractFaceParms, EXTRACT_face_parms)
    OM_PUBLIC
    std::string ask_journal_class_name() const override { return "QVOpen.Weld.Extract"; }
    std::string ask_icon() override { return "linkedface"; }
    std::string GetName() override { return "WELD_LINKED_FACE"; }
    bool CanBeCopied() override { return false; }
    bool IsBrowseable(FEATURE_RECORD&, int) override { return GetBrowseable(); }
    static void MakeLinkedFaceBrowseable(FEATURE_RECORD*); // nothing for other features
    // Weld feature sets that share the face go with it; a set that has it for itself decides on its own.
    int suppress(bool) override;
    // One that has outlived its set goes with its last user, unless the navigator shows it: nobody could delete it.
    int DeleteLinks(FEATURE_RECORD&, bool unlink, OM::Set& deleting) override;
};
class WeldExtractCurveParms : public EXTRACT_curve_parms {
    OM_BEGIN(WeldExtractCurveParms, EXTRACT_curve_parms)
    OM_PUBLIC
    std::string ask_icon() override { return "linkedcurve"; }
    std::string GetName() override { return "WELD_LINKED_CURVE"; }
    bool CanBeCopied() override { return false; }
    bool IsBrowseable(FEATURE_RECORD&, int) override { return false; }
    void set_curve_and_xform(tag_t curve, tag_t xform, bool associative); // its copy keeps its tag, and changes at once
};
} // namespace KYR

// Into the work part. The transform leads from the work occurrence to that of the source; 0: the same part. Errors of
// the link are raised, and nothing is left of it.
FEATURE_RECORD& WELDPT_create_linked_face(tag_t face, tag_t xform);
FEATURE_RECORD& WELDPT_create_linked_curve(tag_t curve, tag_t xform, bool associative);
// The first face of a linked face; of any other feature its body. 0: neither.
tag_t WELDPT_ask_linked_face(const FEATURE_RECORD*);
