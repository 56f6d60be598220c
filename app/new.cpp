// Makes a part of a STEP file.
#include "app/commands.h"
#include "host/part/context.h"
#include "host/part/import.h"
#include "host/part/part.h"
#include "host/system/error.h"

void make_part(const NewOptions& o) {
    if (!std::filesystem::exists(o.model)) ERROR_raise(3065080, "There is no file " + o.model.string());
    const tag_t part = PART_create(o.part, o.inch ? 1 : 0);
    CONTEXT_set_root_part_quiet(part);
    PART_import_step(part, o.model);
    try {
        PART_save(part);
    } catch (...) { // components are saved first; every open part is new here
        for (const tag_t made : PART_ask_all_loaded()) {
            std::error_code stays;
            std::filesystem::remove(PART_ask_filename_of_part(made), stays);
        }
        throw;
    }
    show(part);
}
