// Makes a part of a STEP file.
#include "app/commands.h"
#include "host/part/context.h"
#include "host/part/import.h"
#include "host/part/part.h"
#include "host/system/error.h"
#include "host/ui/messages.h"
#include <csignal>

void make_part(const NewOptions& o) {
    if (!std::filesystem::exists(o.model)) ERROR_raise(Fault::file_unusable, "There is no file " + o.model.string());
    const tag_t part = PART_create(o.part, o.inch ? 1 : 0);
    CONTEXT_set_root_part_quiet(part);
    PART_import_step(part, o.model, mtStatusAreaImmediate);
    const auto on_interrupt = std::signal(SIGINT, SIG_IGN); // all files of an assembly, or none
    PART_save(part);
    std::signal(SIGINT, on_interrupt);
    show(part);
}
