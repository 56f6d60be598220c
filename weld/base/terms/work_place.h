// Where work is done: in the part of the weld or builder at hand, as the host sees to it, or in the design feature that
// a commit has entered. Nobody else asks for the work part; what belongs to an object is asked of that.
#pragma once
#include "host/part/context.h"

namespace KYR::Weld {
tag_t PartAtWork();              // what is made now lies in it; 0: none is open
tag_t UseAtWork();               // the occurrence through which it is shown; 0: it is displayed itself
bool IsAtHome(tag_t object);     // it lies in that part
tag_t UseOf(tag_t object);       // the same for the part of any object; of several the first one
tag_t WayFrom(tag_t component);  // a new transform from there, for a link
Matrix4 WorkToRoot();            // each in its own units
Matrix4 WayToWork(tag_t object); // from the part of an object, or of what an occurrence shows
} // namespace KYR::Weld
