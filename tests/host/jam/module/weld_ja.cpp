/*
 * Lets scripts read and set a weld's volume, and read its seed face.
 */
#include "host/jam/describe.h"
#include "toy.h"
#define JA_PREFIX TOY_WELD
CLASS(toy::Weld, "QVOpen.TaggedObject", 2, object)
VALUE(Volume)
GET(SeedFace, &B::GetSeedFace)
