/*
 * Describes toy::Builder to scripts: attributes they can get and set, the leg as an object of its
 * own, Commit, and the defaults of a new builder. SeedFace reads as null and refuses to be set.
 */
#include "host/jam/describe.h"
#include "toy.h"
#define JA_PREFIX TOY_BUILDER
CLASS(toy::Builder, "QVOpen.TaggedObject", 0x0FBCA9EF, object)

static void seed(B&, tag_t) {
    // The same fault as a Commit without faces, so scripts see code 671119 for both.
    ERROR_raise(Fault::seed_face_is_automatic, "Seed Face is set automatically during selection.");
}

VALUE(AssignWeldPMI)
VALUE(ContourType, named("contour"))
OWNED(FirstLeg)
VALUE(SeedFaces)
VALUE(Title)
VALUE(SeedPoint, named("seed_point_1"))
VALUE_AS(count, Count)
VALUE(FaceGapDistance)
PROPERTY(SeedFace, ([](B&) { return tag_t{0}; }), seed, as("QVOpen.Face"))
PROPERTY(
    Uparameter, ([](B&) { return 1.5; }), [](B&, double) {}, old)
GET(Initializing, &B::IsInitializing, unprinted)
METHOD_N(22, AreAttributesDefault, AreAttributesDefault, ([](B&, int) { return true; }), in("type"),
         result("isdefault"), old)
METHOD_N(23, AreAttributesDefault_enum, AreAttributesDefault, ([](B&, toy::Contour) { return false; }), in("type"),
         result("isdefault"))
METHOD_AS(commit, Commit, &B::Commit, result("weld"))
DEFAULTS({"AssignWeldPMI", "1"}, {"ContourType", "Flush"}, {"FirstLeg.Value", "6.25", ".25"})
