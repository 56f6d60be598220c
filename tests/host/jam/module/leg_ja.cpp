/*
 * Lets scripts read and set the value of a leg.
 */
#include "host/jam/describe.h"
#include "toy.h"
#define JA_PREFIX TOY_LEG
CLASS(toy::Leg, "QVOpen.TaggedObject", 1, object)
VALUE(Value)
