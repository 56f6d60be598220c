// Reordering with checks, on top of the plain move.
#include "host/feature/commands.h"
#include <algorithm>

using namespace KYR;

// Moves features first and checks the order afterwards, because the check compares time stamps,
// which tell the new order only once the plain move is done. Each moved feature and its dependents
// are checked against their parents in the same part. All of it runs in one undo scope, kept only
// when no check has raised.
static void check_parents(FEATURE_RECORD& f) {
    OM::Set parents;
    if (f.GetParms()) f.GetParms()->GetParents(f, 0, parents);
    for (const tag_t t : parents)
        if (const auto* p = OM::find_as<FEATURE_RECORD>(t);
            p && p->ask_part() == f.ask_part() && p->time_stamp() > f.time_stamp())
            ERROR_raise(Fault::wrong_argument, FREC_ask_displayed_name(f) + " cannot come before " +
                                                   FREC_ask_displayed_name(*p) + ", on which it rests");
}

void FREC_reorder(std::span<FEATURE_RECORD* const> moved, FEATURE_RECORD& target, FREC_place place) {
    if (moved.empty()) return;
    const auto is_moved = [&](const FEATURE_RECORD* f) { return std::ranges::count(moved, f) > 0; };
    for (const FEATURE_RECORD* f : moved)
        if (!f || f == &target || f->ask_part() != target.ask_part() || std::ranges::count(moved, f) > 1)
            ERROR_raise(Fault::wrong_argument, "Features are moved once each, to another feature of their part");

    UNDO_scope undo("reorder");
    FEATURE_RECORD* current = CM_part_get_current_feature(target.ask_part());
    // Asked before the move: if nothing followed the current feature, the last one of the new
    // order becomes current, whichever that is.
    const bool at_the_end = !current || FREC_ask_features_after_frec(*current).empty();
    std::vector<FEATURE_RECORD*> later = those(FREC_ask_features_after_frec(target), std::not_fn(is_moved));
    if (place == FREC_place::after && !later.empty())
        FREC_insert_feature_no_checking(*later.front(), moved);
    else {
        FREC_insert_feature_no_checking(target, moved);
        // Only moved features, or none, follow the target here, so there was nothing to insert
        // before. With A moved behind T in the order A, T, the first call leaves A, T and this one
        // gives T, A.
        if (place == FREC_place::after) FREC_insert_feature_no_checking(*moved.front(), std::array{&target});
    }
    for (FEATURE_RECORD* f : moved) {
        check_parents(*f);
        for (FEATURE_RECORD* user : MODL_ask_feature_dependents(*f, false)) check_parents(*user);
    }
    CM_part_set_current_feature(at_the_end ? *FREC_ask_all_frecs_of_part(target.ask_part()).back() : *current);
    undo.keep();
}
