// Gives imported bodies new geometry.
#include "host/feature/plates.h"
#include "host/feature/build.h"
#include "host/feature/found_again.h"
#include "host/kernel/exchange.h"
#include "host/om/undo.h"
#include "host/om/update.h"
#include "host/part/part.h"
#include <fmt/format.h>

using namespace KYR;

static std::vector<BREF*> imported_bodies(tag_t part) {
    std::vector<BREF*> out;
    for (OM::Object* o : OM::objects_of(part, BREF::ThisClass())) {
        auto* body = static_cast<BREF*>(o);
        const auto* maker = OM::find_as<FEATURE_RECORD>(body->GetMaker().tag);
        if (!parms_of<BREP_PARMS>(maker)) continue;
        if (maker->IsSuppressed())
            ERROR_raise(Fault::wrong_argument,
                        FREC_ask_displayed_name(*maker) + " is suppressed and cannot be replaced");
        out.push_back(body);
    }
    return out;
}
static BV_list bodies_of(const std::filesystem::path& file) {
    const BV_model model = BV_STEP_read(file);
    BV_list out;
    for (const BV_product& p : model.products) {
        if (!p.components.empty())
            ERROR_raise(Fault::wrong_argument,
                        file.string() + " is an assembly: replace the plates of each component by a file of its own");
        out.insert(out.end(), p.bodies.begin(), p.bodies.end());
    }
    return out;
}

void PART_replace_plates(tag_t part, const std::filesystem::path& file) {
    const std::vector<BREF*> plates = imported_bodies(PART_ask(part).ask_tag());
    UNDO_scope undo("Replace plates");
    const BV_list bodies = bodies_of(file);
    if (bodies.size() != plates.size())
        ERROR_raise(Fault::wrong_argument, fmt::format("The number of plates is {} in {}, but {} in {}", bodies.size(),
                                                       file.string(), plates.size(), PART_name_for_display(part)));
    for (std::size_t i = 0; i < plates.size(); ++i) {
        Build::forget_changes(*plates[i]);
        replace_body(*plates[i], bodies[i], BV_ENTITY_null, false);
        UPDATE_log_object_to_update(plates[i]->GetMaker().tag);
    }
    undo.keep();
}
