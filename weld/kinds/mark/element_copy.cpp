// A jointmark element as a whole: copied into another part, moved, deleted.
#include "host/feature/smart.h"
#include "host/system/text.h"
#include "host/ui/part_navigator.h"
#include "host/weld/weldsym.h"
#include "weld/base/commit/placement.h"
#include "weld/base/feature/identifiers.h"
#include "weld/base/feature/linked_geometry.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/design_mode.h"
#include "weld/base/terms/work_place.h"
#include "weld/kinds/mark/element.h"

namespace KYR::Weld {

// ---- copying ------------------------------------------------------------------------------------------------------

bool JointmarkElementParms::CanBeCopied() { return !CpdIsEnableStandaloneDfInWeld() && !Master(); }

// A formula may name expressions that the new part does not have.
template <class Expressions> static void keep_values(Expressions& item, Unit unit) {
    // Each formula gives way to its present value: one that multiplies another expression, worth
    // 3, by 2 becomes a plain 6. Empty places in the list stay empty.
    for (int i = 0; i < item.size(); ++i)
        if (const EXP_expression* e = item.Ask(i))
            item.Set(i, EXP_create_sys_exp_with_units_all_errors(EXP_format_value(e->ask_value()), unit));
}

// The copy of a mirrored or translated mark follows the same source, through a link.
int JointmarkElementParms::LinkToSource(const JointmarkElementParms& original) {
    // The original is passed as the mark to leave out, so a reference that leads back to it counts
    // as having no source.
    const SourceMark source = SourceMarkOf(original.GetReference(), &original);
    const tag_t object = !source ? 0 : HasSymbolCurve() ? source.element->GetSymbol() : source.element->GetPoint();
    if (!object) return Fault::source_missing;
    if (PART_ask_part_of_object(object) == ask_part()) return Fault::copy_into_own_part;

    // A reference that already lies in this part and leads to another mark is kept, so no second
    // link is made for it.
    if (PART_ask_part_of_object(GetReference()) != ask_part() || !SourceMarkOf(GetReference(), this)) {
        const auto component = IP_is_object_not_in_work_context(object);
        const tag_t xform = component ? WayFrom(*component) : 0;
        tag_t linked = 0;
        if (HasSymbolCurve()) {
            FEATURE_RECORD* link = &WELDPT_create_linked_curve(object, xform, true);
            FREC_insert_feature_no_checking(*Feature(), {&link, 1});
            linked = FREC_ask_rm_children(*link).at(0);
        } else
            ES__geom_set_condemned(linked = POINT_create_extract(ask_part(), object, xform));
        SetReference(linked);
        MoveToLayer({&linked, 1}, WELD_ask_pref_construction_layer());
    }
    // Objects that lie in another part must not be altered from here, hence the test of the part.
    for (const tag_t t : {GetOwnPlane(), GetOwnTranslateCsys()})
        if (PART_ask_part_of_object(t) == ask_part()) SO_delete_parms(t);
    if (GetOwnTranslateCsys()) ES_write_blank_status(GetOwnTranslateCsys(), true);
    return 0;
}

// The target lies in the work part, and has a copy of the source's parameters.
int JointmarkElementParms::CopyFrecs(FEATURE_RECORD& source, FEATURE_RECORD& target) {
    auto *from = parms_of<JointmarkElementParms>(&source), *to = parms_of<JointmarkElementParms>(&target);
    // Wrong parameters raise an error, while the refusals below are returned as codes. Both come
    // before anything in the target is changed.
    if (!from || !to) ERROR_raise(Fault::wrong_parameters);
    if (source.ask_part() == target.ask_part()) return Fault::copy_into_own_part;
    if (IsIdTaken(source, target.ask_part(), &target)) return Fault::pasted_id_exists;
    WELD_pref_populate_udo_data();

    // The work place itself needs no transform, but its 0 keeps its place in the list, so that
    // there is one entry for each occurrence.
    const tag_list xforms = each(from->PartsOfXforms().occurrences,
                                 [](tag_t component) { return component == UseAtWork() ? 0 : WayFrom(component); });
    // SetXforms would pass the present transforms on as the ones to be replaced, so the list is
    // set here with an empty old one.
    to->set(to->m_xforms, ReplacedXforms({}, xforms)); // those that it came with are the source's
    if (from->IsMirrored())
        if (const int code = to->LinkToSource(*from)) return code;
    keep_values(to->OwnTranslation(), Unit::length);
    keep_values(to->AngleItem(), Unit::none);
    to->SetReorganizeFlag(true);

    tag_list collectors; // sheets in the source's own part stay behind
    // The collectors are copied all together or not at all: if the second of three is null, none
    // is copied, as the rest would no longer match the face sets by position.
    if (const auto theirs = from->GetCachedCollectors();
        !from->GetXforms().empty() && !from->IsMissingParts() && !std::ranges::count(theirs, nullptr))
        for (const SC_collector* c : theirs) collectors.push_back(c->Copy(target.ask_part())->ask_tag());
    // This also runs with an empty list, so that the copy does not keep the cached faces that came
    // with the source's parameters.
    UpdateCachedFacesObject(to->OwnCachedFaces(), collectors);
    if (ChecksumInfo* info = to->GetChecksumInfo()) info->Reset();
    return 0;
}
void JointmarkElementParms::fixup_on_import() {
    if (!Feature()) return;
    WELD_pref_populate_udo_data();
    CheckPastedId(*Feature());
    SetReorganizeFlag(true);
    // Logged after the flag is set, so that the update finds the outputs marked as still to be put
    // into their reference sets.
    UPDATE_log_object_to_update(Feature()->ask_tag());
}
void JointmarkElementParms::fixup_xfered_object(FEATURE_PARMS&) {
    SetXforms({});
    UpdateCachedFacesObject(OwnCachedFaces(), {});
}
std::vector<ParentSelect> JointmarkElementParms::GetUIParents(FEATURE_RECORD&) {
    constexpr int faces = 16;
    std::vector<ParentSelect> out;
    const auto collectors = GetCachedCollectors();
    // The number in the title is the place of the face set, not a running count: with the second
    // of three missing, the titles end in 0 and 2.
    for (std::size_t i = 0; i < collectors.size(); ++i)
        if (collectors[i]) out.push_back({nat110("Face Set") + std::to_string(i), collectors[i]->ask_tag(), faces});
    return out;
}

// ---- moving -------------------------------------------------------------------------------------------------------

static bool is_plain_point(tag_t t) { return OM::find_as<POINT>(t) && !SO_is_so(t); }

bool JointmarkElementParms::CanBeMoved() {
    const MarkMethod method = GetConstructionMethod();
    // The notify flag counts for these two methods alone; under another method it does not keep
    // the mark from being moved.
    const bool watches_point =
        (method == MarkMethod::points || method == MarkMethod::existing_points) && GetNotifyIfParentPointMoved();
    return !GetAssociativity() && !GetSheetFrec() && !watches_point && is_plain_point(GetReference());
}
int JointmarkElementParms::TransformGeometry(FEATURE_RECORD&, const Matrix4& m) {
    // A mark that refers to anything but a plain point is left where it is, and this counts as
    // success.
    if (!is_plain_point(GetReference())) return 0;
    for (const tag_t t : {GetReference(), GetPoint(), GetInputCsys()})
        if (t) SO_transform(t, m);
    // The middles are stored as bare coordinates, not as objects, so they have to be moved here by
    // the same matrix. Left behind, they would no longer match the guide when its sections are
    // looked for.
    for (const int section : {0, 1}) {
        std::vector<Point3> middles = GetGuideMidPts(section);
        for (Point3& p : middles) p = Math::apply(m, p);
        SaveGuideMidPts(section, middles);
    }
    if (ChecksumInfo* info = GetChecksumInfo()) info->Reset();
    return 0;
}

// ---- deleting -----------------------------------------------------------------------------------------------------

// A row has one symbol, at its first mark. When that goes, the next one bears it.
static void hand_on_symbols(const JointmarkElementParms& from, const JointmarkElementParms& to) {
    // The order of these four matters: hand_on replaces an object of one mark by the one at the
    // same index of the other, so a point gives way to a point.
    const auto objects = [](const JointmarkElementParms& mark) {
        const FEATURE_RECORD& f = *mark.Feature();
        return std::array{f.ask_tag(), mark.GetPoint(), mark.GetSymbol(), FREC_ask_body_eid(f)};
    };
    const auto own = objects(from), next = objects(to);
    const auto hand_on = [&](tag_t& t) {
        // A mark without a symbol has 0 in its list. Without the test of t, an empty field would
        // match that 0 and be given the other mark's object.
        if (const auto known = std::ranges::find(own, t); t && known != own.end())
            t = next[static_cast<std::size_t>(known - own.begin())];
    };
    for (Annot::Weld* symbol : Annot::AskSymbolsOf(own)) {
        Annot::SymbolData d = symbol->Ask();
        hand_on(d.weld);
        hand_on(d.anchor);
        std::ranges::for_each(d.associated, hand_on);
        for (Annot::LeaderDefinition& leader : d.leaders) {
            hand_on(leader.object);
            // The leader keeps its offset from the mark: if the marks lie at (0,0,0) and (30,0,0),
            // a leader point at (5,5,0) goes to (35,5,0).
            leader.point = leader.point +
                           (ES_ask_coordinates_of_point(to.GetPoint()) - ES_ask_coordinates_of_point(from.GetPoint()));
        }
        symbol->Edit(d);
    }
}
int JointmarkElementParms::DeleteLinks(FEATURE_RECORD& f, bool unlink, OM::Set& deleting) {
    const auto goes = [&deleting](const FEATURE_RECORD* other) { return deleting.contains(other->ask_tag()); };
    // The symbols go to the first mark of the row that stays: if marks 1 and 2 of three are
    // deleted, mark 3 gets them. This comes before the links are deleted, as it still reads the
    // points of both marks. If the whole row goes, nothing is handed on.
    if (goes(&f) && Master()) {
        const auto row = Master()->AskElements();
        const auto next = std::ranges::find_if_not(row, goes);
        if (next != row.end()) hand_on_symbols(*this, *parms_of<JointmarkElementParms>(*next));
    }
    // Past this line the mark itself is being deleted; if it stays, its derived marks and its
    // guide are not touched.
    if (const int code = Super::DeleteLinks(f, unlink, deleting); code || !goes(&f)) return code;
    for (JointmarkElementParms* derived : AskDerivedMarks()) {
        // A mark that merely lies at this one's point, without being mirrored or translated from
        // it, is left as it is.
        if (!derived->IsMirrored()) continue;
        // An associative mark cannot do without its source and joins the caller's set of
        // deletions. Another one stays, and loses its reference when links are to be undone.
        if (derived->GetAssociativity())
            deleting.insert(derived->Feature()->ask_tag());
        else if (unlink)
            derived->SetReference(0);
    }
    // When the master goes as well, the guide is not cleaned up from here for its single marks.
    if (unlink && m_guideParms && !(Master() && goes(GetMasterFrec()))) m_guideParms->CleanUpFrec(&f);
    return 0;
}
int JointmarkElementParms::DeleteFeatParmsFMIUniqueData(FEATURE_RECORD&) {
    if (const SourceMark source = SourceMarkOf(GetReference(), this)) // its icon says whether it is used
        PN_notify_object_updated(source.element->Feature()->ask_tag());
    for (const tag_t t : {GetInputCsys(), GetOwnTranslateCsys(), GetDefinitionSymbol(), GetOwnYdir()})
        UPDATE_log_object_to_delete(t);
    SetXforms({});
    return 0;
}
} // namespace KYR::Weld
