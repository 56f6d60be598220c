// The steps that all conversions share. What a weld of each kind needs at its new place, the root knows itself.
#include "weld/kinds/derived/conversion.h"
#include "host/feature/commands.h"
#include "host/feature/links.h"
#include "host/kernel/measure.h"
#include "host/part/in_part.h"
#include "host/part/measure.h"
#include "host/ui/messages.h"
#include "host/ui/part_navigator.h"
#include "weld/base/commit/steps.h"
#include "weld/base/commit/symbol.h"
#include "weld/base/design/design_feature.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/reconnect/carry.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/kinds/derived/faults.h"
#include "weld/kinds/derived/transform.h"
#include <fmt/format.h>

namespace KYR::Weld {
using Features = std::vector<FEATURE_RECORD*>;

// Turns copies of welds into welds that are built on the plates they lie on. ConvertTransformWelds
// takes the objects one by one, each in its own undo scope, and ConvertParms swaps the parameters
// of the copy for ones carried over from the root weld, while the feature itself stays. The new
// weld is then rebuilt, checked for its place, grouped with its links, and given layers and a
// symbol as its kind needs. A weld that raises an error stays a copy and is reported.
void Transform::SetLayerAndReferenceSet(std::span<FEATURE_RECORD* const> features) {
    for (FEATURE_RECORD* f : features)
        if (const auto* weld = parms_of<WeldParms>(f); weld && weld->Kind() == Kind::groove)
            Place(Kind::groove, FREC_ask_body_eids(*f));
        else if (parms_of<EXTRACT_face_parms>(f))
            PlaceLinks({&f, 1});
        else if (parms_of<EXTRBDY_feature_parms>(f))
            WELD_put_objects_in_layer(WELD_ask_pref_weld_object_layer(), FREC_ask_body_eids(*f));
}

// With its links in a weld set, as its own command would have left it; plug and slot welds have none.
static void group(FEATURE_RECORD& weld) {
    const int kind = parms_of<WeldParms>(&weld)->Kind();
    // Asked before the weld joins a new set below, as the answer could then be that set instead of
    // the user's own.
    FEATURE_RECORD* users_group = FSET_frec_ask_group_of_member(weld);
    // Two lists start from the links: members gains the weld and fills the new set, while made
    // gains that set and goes into the user's group. For links L1 and L2 and weld W, the set holds
    // L1, L2 and W, and the group receives L1, L2 and the set.
    Features made = AskLinks(parms_of<WeldParms>(&weld)->Inputs()), members = made;
    members.push_back(&weld);
    Transform::SetLayerAndReferenceSet(members);
    if (kind != Kind::plug_slot) {
        made.push_back(&WELDPT_create_fset(members, kind));
        FREC_reorder({&made.back(), 1}, weld, FREC_place::after);
    }
    if (users_group) FSET_append_members(*users_group, made);
}

// The copy of one segment no longer belongs to a row.
static void forget_row(tag_t weld) {
    if (AskText(weld, Title::method) != "Skip") return;
    WELD_assign_str_attribute(weld, Title::method, "Continuous");
    for (const char* title : {Title::number_of_welds, "Spacing", Title::pitch}) Attr::RemoveUserAttribute(weld, title);
}

static bool wants_symbol(const FEATURE_RECORD& root) {
    const int kind = parms_of<WeldParms>(&root)->Kind();
    return kind != Kind::bead && kind != Kind::fill && Utils::HasPmiSymbol(root);
}

static std::optional<Box3> box_of(const FEATURE_RECORD& weld) {
    const tag_t body = FREC_ask_body_eid(weld);
    return body ? std::optional(BV_TOPOL_find_box(PX_ask_ptag_of_ky_eid(body))) : std::nullopt;
}
// The weld fits itself to the plates that it finds, so it may differ from the copy; but it must lie where that lay.
static void check_place(const FEATURE_RECORD& weld, const std::optional<Box3>& of_copy) {
    const std::optional<Box3> own = box_of(weld);
    // Without a body on either side there is nothing to compare, and the weld passes.
    if (!own || !of_copy) return;
    const auto& [low, high] = *own;
    // Only the middle of the new weld is tested, as its ends may differ. A box from (0, 0, 0) to
    // (10, 4, 2) gives (5, 2, 1), passed on as a box without size; its distance to the box of the
    // copy may be no more than fine.
    const Point3 middle = low + (high - low) * 0.5;
    if (std::sqrt(squared_gap({middle, middle}, *of_copy)) > fine)
        ERROR_raise(Fault::wrong_argument, "On the plates there it would lie elsewhere than the copy does");
}

void Transform::ConvertParms(const Candidates& candidates) {
    LoadParts();
    if (!Collector(parent_body)) return;
    FEATURE_RECORD &f = *Feature(), *root = GetTopWeldFrec(), *parent = GetWeldFrec();
    if (!root)
        ERROR_raise(Fault::nothing_to_convert_from,
                    FREC_ask_displayed_name(f) + " stays a copy, since the weld that it copies is gone");
    // A copy may be a copy of another copy. The walk goes from parent to parent until one is no
    // transform, and each step must still have its plane or coordinate system, since all of them
    // together lead from the root to here.
    for (const Transform* step = this; step; step = parms_of<Transform>(step->GetWeldFrec()))
        if (const TransformData d = step->Read(); !d.plane && !d.csys)
            ERROR_raise(Fault::wrong_argument, "The plane or the coordinate system that led to it is gone");
    const InPartOf working(f);
    SetIsConverting(true);
    // Remembered here and set again near the end, after the new features have been made.
    FEATURE_RECORD* current = CM_part_get_current_feature(f.ask_part());

    LoadConnectedParts(parms_of<WeldParms>(root)->Inputs());
    // Must be read while the body of the copy still exists; the rebuild puts the new weld in its
    // place.
    const std::optional<Box3> place = box_of(f);
    Carry carry(f, root->ask_part(), CreateTrans(), SearchFromRoot(), candidates);
    FEATURE_PARMS& own = parms_of<Carriable>(root)->Carried(carry);
    DeleteParms(f);
    f.ReplaceParms(own);
    // No member of this object may be touched from here on. What the remaining steps need, such as
    // f, root, parent and place, was put into locals before.
    OM::destroy(this);

    forget_row(f.ask_tag());
    FREC_rebuild(f);
    // An error raised here reaches ConvertTransformWelds before it keeps the undo scope, so the
    // weld counts as not converted.
    check_place(f, place);
    UPDATE_log_object_created(f.ask_tag());
    group(f);
    // If the weld itself was current, its new set takes over, since that now stands after it;
    // otherwise the former current feature is set again.
    CM_part_set_current_feature(current == &f && SetOf(f) ? *SetOf(f) : *current);
    Update(std::array{&f});
    if (wants_symbol(*root)) Utils::CreatePmiSymbol(SetOf(f) ? *SetOf(f) : f);
    if (const tag_t design_feature = GetDesignFeature(parent->ask_tag())) // it may be no parent any more
        if (!parms_of<DIEDES_GENERIC_BODY_PARMS>(parent)->IsParentOfTransform()) {
            ImplementationOf(design_feature)->SetIconIdentifier(0);
            UPDATE_log_object_created(parent->ask_tag());
        }
    PN_refresh_part_navigator_on_update();
}

void ConvertTransformWelds(tag_span objects) {
    const auto volume_of = [](const FEATURE_RECORD& weld) {
        const tag_t body = FREC_ask_body_eid(weld);
        return body ? ES_ask_volume(body) : 0;
    };
    UPDATE_do_update();
    for (const tag_t object : objects) {
        FEATURE_RECORD* f = CpdGetWelds(object).front();
        auto* transform = parms_of<Transform>(f);
        if (!transform) continue;
        try {
            UNDO_scope undo("Convert Transform Weld");
            const double copied = volume_of(*f);
            transform->ConvertParms(Candidates()); // the one before may have cut the plates
            undo.keep();
            // A copy of volume 200 that becomes a weld of 190 has a share of 0.95; that is more
            // than 0.01 away from 1, so the user is told 95 %. This is only a notice, as the
            // conversion is already kept.
            if (const double share = volume_of(*f) / copied; std::abs(share - 1) > 0.01)
                mtErrorDialog("Convert Transform Weld",
                              {fmt::format("{} fits the joint that it lies on now, and has {:.0f} % of the volume that "
                                           "the copy had.",
                                           FREC_ask_displayed_name(*f), 100 * share)});
        } catch (const Error::Exception& e) {
            // A missing root ends the whole run and is left to the caller. Any other error is
            // shown for its weld, and the loop goes on with the next object.
            if (e.askCode() == Fault::nothing_to_convert_from) throw;
            mtErrorDialog(
                "Convert Transform Weld",
                {FREC_ask_displayed_name(*f) + " stays a copy, since it cannot be built on its own.", e.what()});
            ERROR_acknowledge();
        }
    }
    UPDATE_do_update();
}
} // namespace KYR::Weld
