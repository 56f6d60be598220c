// "QVOpen.Features.Feature", its kinds and their collection; and the names of faces in journals.
#include "host/feature/bref.h"
#include "host/feature/record.h"
#include "host/jam/describe.h"
#include "host/jam/identifier.h"

static const KYR::JAM::PieceNames names{FREF_ask_name, FREF_ask_fref_of_name};

namespace feature {
#define JA_PREFIX HOST_FEATURE
CLASS(FEATURE_RECORD, "QVOpen.DisplayableObject", 0, object)
static void suppress(B& f, bool on) {
    B* const list[] = {&f};
    SUP_suppress_feature_list(list, on);
}
GET(Suppressed, &B::IsSuppressed, unprinted)
METHOD(GetChildren, ([](B& f) { return MODL_ask_feature_dependents(f, false); }), out("features"))
METHOD(Suppress, [](B& f) { suppress(f, true); })
METHOD(Unsuppress, [](B& f) { suppress(f, false); })
#undef JA_PREFIX
} // namespace feature

namespace body_feature {
#define JA_PREFIX HOST_BODY_FEATURE
NAMED_CLASS(FEATURE_RECORD, "QVOpen.Features.BodyFeature", "QVOpen.Features.Feature", 0, object)
METHOD(GetBodies, FREC_ask_body_eids, out("bodies", "QVOpen.Body"))
#undef JA_PREFIX
} // namespace body_feature
static const KYR::JAM::Class curve_feature{"QVOpen.Features.CurveFeature", "QVOpen.Features.Feature", 0, __FILE__};

namespace features {
#define JA_PREFIX HOST_FEATURE_COLLECTION
NAMED_CLASS(void, "QVOpen.Features.FeatureCollection", "QVOpen.TaggedObjectCollection", 0, tag)
METHOD(GetContents, FREC_ask_all_frecs_of_part, out("features"))
#undef JA_PREFIX
} // namespace features
