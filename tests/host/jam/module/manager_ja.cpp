/*
 * Lets a script make a fillet builder for a part, with a weld to edit or null for a new one;
 * without a part it raises an error.
 */
#include "host/jam/describe.h"
#include "toy.h"
namespace {
struct Manager {
    static constexpr char journalClass[] = "QVOpen.Toy.WeldManager";
};
toy::Builder* create(tag_t part, toy::Weld* edited) {
    if (!part) ERROR_raise(Fault::no_part);
    return KYR::OM::Factory<toy::Builder>::Create(part, edited);
}
} // namespace
#define JA_PREFIX TOY_MANAGER
CLASS(Manager, "QVOpen.TaggedObjectCollection", 3, tag)
METHOD_AS(create_fillet_builder, CreateFilletBuilder, create, in("feature"), result("builder"))
