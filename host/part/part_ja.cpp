// "QVOpen.Part" and "QVOpen.PartCollection": the parts that are open, and their files.
#include "host/jam/callback_state.h"
#include "host/jam/describe.h"
#include "host/om/update.h"
#include "host/part/context.h"
#include "host/part/entity_type.h"
#include "host/part/occurrence.h"
#include "host/part/script_units.h"
#include "host/system/files.h"

namespace part {
#define JA_PREFIX HOST_PART
CLASS(KYR::PART_part, "QVOpen.DisplayableObject", 0, object)
static std::vector<tag_t> components(tag_t part) {
    return OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(part));
}
static std::vector<tag_t> curves(tag_t part) {
    std::vector<tag_t> out;
    for (const auto* o : KYR::OM::objects_of<KYR::ENTITY>(part))
        if (es0017(o->ask_tag()) == 1 && !RM_ask_sleep_state(o->ask_tag())) out.push_back(o->ask_tag());
    return out;
}
GET(PartUnits, [](B& p) { return static_cast<KYR::PartUnits>(p.ask_units()); })
GET(FullPath, [](B& p) { return p.ask_file().string(); })
GET(IsModified, &B::is_modified)
METHOD(GetBodies, ([](tag_t p) { return ES_cycle_entities_by_type(p, EntityType::body); }),
       out("bodies", "QVOpen.Body"))
METHOD(GetCurves, curves, out("curves", "QVOpen.Curve"))
METHOD(GetPoints, ([](tag_t p) { return ES_cycle_entities_by_type(p, EntityType::point.type); }),
       out("points", "QVOpen.Point"))
METHOD(GetComponents, components, out("components", "QVOpen.Assemblies.Component"))
// A handler may save after its command; while the command waits for the answer, its object is half made.
static void save(tag_t part) {
    if (UPDATE_is_locked()) KYR::JAM::check_outside_handlers("save a part");
    PART_save(part);
}
METHOD(Save, save)
METHOD(SaveWith, ([](tag_t changed, tag_t part) { PART_save_with(part, changed); }), in("part", "QVOpen.Part"))
static void close(tag_t part) {
    KYR::JAM::check_outside_handlers("close a part");
    PART_close(part);
}
METHOD(Close, close)
#undef JA_PREFIX
} // namespace part

namespace collection {
#define JA_PREFIX HOST_PART_COLLECTION
NAMED_CLASS(void, "QVOpen.PartCollection", "QVOpen.TaggedObjectCollection", 0, none)
static tag_t create(std::string file, KYR::PartUnits units) {
    // Else nothing that the script makes could be saved.
    if (const int code = CFI_check_output_filespec(file)) ERROR_raise(code, "No part can be saved as \"" + file + '"');
    return PART_create(file, static_cast<int>(units));
}
// The work part lies in the displayed one; commands find no customer defaults without that.
static void set_work(tag_t part) {
    if (!CONTEXT_ask_root_part()) CONTEXT_set_root_part_quiet(part);
    CONTEXT_set_work_part_quiet(part);
}
METHOD(Create, create, in("file"), in("units"), result("part", "QVOpen.Part"))
METHOD(Open, ([](std::string file) { return PART_load(file); }), in("file"), result("part", "QVOpen.Part"))
METHOD(GetContents, PART_ask_all_loaded, out("parts", "QVOpen.Part"))
PROPERTY(Display, CONTEXT_ask_root_part, CONTEXT_set_root_part_quiet, as("QVOpen.Part"))
PROPERTY(Work, CONTEXT_ask_work_part, set_work, as("QVOpen.Part"))
#undef JA_PREFIX
} // namespace collection
