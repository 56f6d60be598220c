// What the module registers when it is loaded, beside the classes, which register themselves in their own files.
#include "host/system/text.h"

static const KYR::System::L10N::LibraryRegistrant catalogue("libseam");
