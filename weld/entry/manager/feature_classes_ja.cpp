// The automation classes of weld features. They have no members of their own: what scripts ask them is in the host's
// feature classes and in the interface of all welds. The shared enumerations become known with this file, too.
#include "host/jam/class.h"

using KYR::JAM::Class;

struct WeldFeatureClass : Class { // carries the interface of all welds
    WeldFeatureClass(const char* name, const char* super) : Class(name, super, 0, __FILE__) {
        interfaces = {"QVOpen.Weld.IFeature"};
    }
};

static const WeldFeatureClass welds[] = {
    {"QVOpen.Weld.Fill", "QVOpen.Features.BodyFeature"},
    {"QVOpen.Weld.Fillet", "QVOpen.Features.BodyFeature"},
    {"QVOpen.Weld.Groove", "QVOpen.Features.Feature"},
    {"QVOpen.Weld.Jointmark", "QVOpen.Features.Feature"},
    {"QVOpen.Weld.JointmarkElement", "QVOpen.Features.Feature"},
    {"QVOpen.Weld.PlugSlot", "QVOpen.Features.BodyFeature"},
    {"QVOpen.Weld.PointMark", "QVOpen.Features.Feature"},
    {"QVOpen.Weld.SurfaceWeld", "QVOpen.Features.CurveFeature"},
    {"QVOpen.Weld.Transform", "QVOpen.Features.BodyFeature"},
    {"QVOpen.Weld.UserDefinedWeld", "QVOpen.Features.BodyFeature"},
    {"QVOpen.Weld.WeldBead", "QVOpen.Features.BodyFeature"},
    {"QVOpen.Weld.WeldJoint", "QVOpen.Features.BodyFeature"},
};
static const Class others[] = {
    {"QVOpen.Weld.AutoPoint", "QVOpen.Features.Feature", 0, __FILE__},
    {"QVOpen.Weld.CompoundWeld", "QVOpen.Features.Feature", 0, __FILE__},
    {"QVOpen.Weld.DatumPin", "QVOpen.Features.Feature", 0, __FILE__},
    {"QVOpen.Weld.DatumSurface", "QVOpen.Features.Feature", 0, __FILE__},
    {"QVOpen.Weld.EdgePrep", "QVOpen.Features.BodyFeature", 0, __FILE__},
    {"QVOpen.Weld.WeldGroove", "QVOpen.Features.BodyFeature", 0, __FILE__},
    {"QVOpen.Weld.WeldPoint", "QVOpen.Features.Feature", 0, __FILE__},
};
