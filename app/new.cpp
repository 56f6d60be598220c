// Makes a part of a STEP file.
#include "app/commands.h"
#include "app/console.h"
#include "app/interrupt.h"
#include "host/kernel/topology.h"
#include "host/part/body.h"
#include "host/part/context.h"
#include "host/part/import.h"
#include "host/part/occurrence.h"
#include "host/ui/messages.h"
#include <cerrno>
#include <fmt/format.h>

// Of the bodies in all their places.
static std::size_t count_faces(tag_t part, const std::vector<tag_t>& bodies) {
    std::size_t count = 0;
    for (const tag_t body : bodies) {
        const tag_t own = PART_ask_part_of_object(body);
        // A body of the part itself counts once, and one of a component's part once for each
        // occurrence of that part. A body of 6 faces in a part that is placed 4 times adds 24.
        const std::size_t uses = own == part ? 1 : OCC_ask_part_occs_in_part(part, own).size();
        count += uses * BV_BODY_ask_faces(PX_ask_ptag_of_ky_eid(body)).size();
    }
    return count;
}

void make_part(const NewOptions& o) {
    if (!std::filesystem::exists(o.model)) ERROR_raise(Fault::file_unusable, "There is no file " + o.model.string());
    const tag_t part = PART_create(o.part, o.inch ? 1 : 0);
    CONTEXT_set_root_part_quiet(part);
    std::signal(SIGINT, end_soon);
    const std::vector<tag_t> bodies = PART_import_step(part, o.model, mtStatusAreaImmediate, PART_goes_by::file);
    std::signal(SIGINT, end_later); // all files of an assembly, or none
    // An interrupt noted during the import leaves the part unsaved. The flag is read again below,
    // so that one noted only during the save drops just the listing.
    if (!interrupted) PART_save(part);
    std::signal(SIGINT, SIG_DFL);
    if (interrupted) return;
    // The limit itself still fits: 100 faces are listed, and with 101 the bodies come without
    // faces and a hint tells how to see them.
    constexpr std::size_t screenful = 100;
    const std::size_t faces = count_faces(part, bodies);
    ShowOptions options;
    options.faces = faces <= screenful;
    show(part, options);
    if (!options.faces)
        fmt::print("their {0} faces: {1} show {2}, of one alone: {1} show {2} --only NAME\n", faces,
                   shell_word(program_invocation_name), shell_word(o.part.string()));
}
