// A construction is known by its record, and by how it goes about it.
#include "weld/kinds/fillet/ahead.h"
#include "host/math/box_tree.h"
#include "weld/base/feature/contents.h"
#include "weld/kinds/fillet/feature.h"

namespace KYR::Weld::Fillet {
static Asked about(const Task& task, FILLWELD_appl_data_s& record, std::string_view what) {
    // An empty text means that there is nothing to ask for; With() then adds nothing to it.
    if (!Ahead::IsOn() || record.stored_path_length) return {};
    Contents all;
    all.Add(std::string(what));
    FilletWeldParms::Rows(all, record);
    all.Add(record.scale.to_kernel), all.Add(record.distance_tol), all.Add(record.algorithm_version);
    all.Add(std::array{task.is_sharpened, task.as_they_lie, task.leaves_tight});
    // The flag tells a missing matrix from one that equals the default.
    all.Add(task.as_meant.has_value()), all.Add(task.as_meant.value_or(Matrix4{}));
    Asked asked{all.Text(), all.Picked()};
    for (const auto& plate : task.faces)
        std::ranges::copy(each(plate, &SC_entity::entity), std::back_inserter(asked.own));
    // Picks and the feature are listed apart from the text, as tags.
    asked.own.push_back(OM_ask_object_tag(task.record.frec));
    return asked;
}

Asked about(const Task& task, std::string_view what) {
    // The seed points are part of the question here, so other picks on the same plates give
    // another text.
    return about(task, task.record, what).With(task.set[0]->seed_point, task.set[1]->seed_point);
}
Asked about_plates(const Task& task, std::string_view what) {
    // A copy, because the seeds are cleared in it: the same plates picked elsewhere then give the
    // same text.
    FILLWELD_appl_data_s record = task.record;
    for (FILLWELD_face_set_s* plate : {&record.face_set1, &record.face_set2})
        plate->seed_face = 0, plate->seed_parameters = {};
    return about(task, record, what);
}

Asked about_surrounded(const Task& task) {
    const Asked weld = about(task, "weld");
    if (weld.text.empty()) return weld;
    // Only bodies near this box count. Their boxes go into the text, so a neighbour that comes,
    // goes or changes its box makes it another question.
    const Box3 near = FACETOPS_increase_box_3d(common_box(box_beside(task, 0), box_beside(task, 1)), task.longer_leg());
    // Welds that are edited don't stand in their own way.
    return weld.With(OM_ask_object_tag(task.record.edited), each(BodiesNear(near), &Neighbour::box));
}

std::vector<Point3> Course::places() const {
    std::vector<Point3> all;
    // Six points for each strand: start and end of the root, then of either toe.
    for (const Strand& s : strands)
        for (const Rail* line : {&s.root, &s.toe[0], &s.toe[1]}) all.insert(all.end(), {line->start(), line->end()});
    return all;
}
} // namespace KYR::Weld::Fillet
