// Making and editing features. Each call builds at once; the post-update follows with the next update. What a
// construction raises reaches the caller as it was raised, with its text and its place, and then everything is as it
// was before.
#pragma once
#include "host/feature/record.h"
#include "host/system/cause.h"

FEATURE_RECORD& FREC_create(const KYR::OM::Class& parms, KYR::ApplData&); // in the work part
FEATURE_RECORD& FREC_create(KYR::FEATURE_PARMS&);
void FREC_edit(FEATURE_RECORD&, KYR::ApplData&);
void FREC_rebuild(FEATURE_RECORD&);     // during its own build: nothing
void FREC_first_build(FEATURE_RECORD&); // of a record that CM_create_frec has made
