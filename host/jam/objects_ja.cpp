// The classes on which all others stand.
#include "host/jam/describe.h"
#include "host/jam/identifier.h"
#include "host/part/names.h"
#include "host/part/occurrence.h"
// Registers the tagged object with its readable and writable name, its journal identifier and its
// owning part, then lists root classes that state only a name and a base. An object without an
// identifier answers with empty text; the owning part is that of its prototype.
#define JA_PREFIX HOST_TAGGED_OBJECT
NAMED_CLASS(KYR::OM::TaggedObject, "QVOpen.TaggedObject", "QVOpen.QVObject", 0, object)
PROPERTY(Name, OCC_ask_user_name, OCC_write_user_name)
GET(JournalIdentifier, ([](tag_t t) { return try_identifier(t).value_or(""); }), unprinted) // what QVOpen.find takes
GET(OwningPart, ([](tag_t t) { return PART_ask_part_of_object(DIEDES_UTILS_OCC_ask_prototype_of_tag(t)); }),
    as("QVOpen.Part"), unprinted)

static const Class roots[] = {
    {"QVOpen.QVObject", "", 0, __FILE__},
    {"QVOpen.IQVObject", "", 0, __FILE__},
    {"QVOpen.IPlane", "QVOpen.IQVObject", 0, __FILE__},
    {"QVOpen.TransientObject", "QVOpen.QVObject", 0, __FILE__},
    {"QVOpen.TaggedObjectCollection", "QVOpen.QVObject", 0, __FILE__},
};
