// The commit of a jointmark builder: the master, an element for each location, their names and looks, and the end of
// what they have replaced.
#include "host/feature/module_root.h"
#include "host/feature/notes.h"
#include "host/part/refset.h"
#include "host/ui/messages.h"
#include "host/ui/part_navigator.h"
#include "weld/base/commit/design_creation.h"
#include "weld/base/commit/steps.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/base/terms/kind_titles.h"
#include "weld/kinds/mark/builder.h"
#include "weld/kinds/mark/in_part.h"
#include "weld/kinds/mark/membership.h"

namespace KYR::WeldJA {
using namespace Weld;
using Element = JointmarkElementParms;
using Locations_t = std::vector<JointmarkPointsBuilder*>;

// Carries out one commit of the builder. The constructor keeps the method, the locations and the
// work-to-root transform as they are at the start; Run then brings the sheet up to date, drops
// marks that have no location left, and writes each group's master before its elements, or
// elements alone where no master is wanted. SettleSheet fills m_panels, which the masters, the
// elements and the choice of a design part all read, so it has to come first. Failures of new
// marks gather in m_failure, and Run judges them once every location has been tried.
class JointmarkBuilder::Committing {
  public:
    explicit Committing(JointmarkBuilder& builder)
        : b(builder), m_method(b.m_constructionMethod), m_locations(b.Locations()), m_toRoot(WorkToRoot()) {}

    void Run() {
        TellOfIdleOptions();
        SettleSheet();
        DropSurplus();
        // This comes after the surplus is dropped and before ByMaster and Make, which both read
        // what the locations hold.
        for (JointmarkPointsBuilder* l : m_locations) l->ProcessMappingFeature(HasMaster());
        if (HasMaster())
            for (const Locations_t& group : ByMaster()) Make(group, &WriteMaster(group));
        else if (CpdIsEnableStandaloneDfInWeld())
            for (JointmarkPointsBuilder* l : m_locations) MakeInDesignFeature(*l);
        else
            Make(m_locations, nullptr);
        // A commit in which some locations fail still stands; the last failure is raised only if
        // no location has a target in the end. With no locations at all the code is still 0, so
        // nothing is raised.
        if (m_failure.code && std::ranges::none_of(m_locations, &JointmarkPointsBuilder::Target)) m_failure.raise();
        b.DeleteSheetFrec();
        // Single marks leave the builder without master or sheet. The sheet is deleted before its
        // reference is cleared, since DeleteSheetFrec comes first.
        if (!HasMaster()) {
            b.SetMasterFrec(nullptr);
            b.SetSheetFrec(nullptr);
        }
        ReportUnused();
    }

  private:
    // In a workset each point mark is a design feature, and so stands alone.
    bool HasMaster() const {
        // Only the first location is asked for its design kind, and it answers for the whole
        // commit. An existing master rules this case out, so an edit does not split its marks
        // because of the workset.
        const bool apart =
            CpdIsEnableStandaloneDfInWeld() && !b.Master() && !m_locations.empty() && b.DesignKindOf(*m_locations[0]);
        return !b.m_createSingleFeatures && m_method != MarkMethod::existing_points && !apart;
    }
    // Methods that image a source mark get no sheet, even if the builder still holds one from
    // another method.
    bool UsesSheet() const { return b.Sheet() && !HasSourceMark(m_method); }

    // ---- before

    // Marks that are there already keep their places until the user has them laid anew.
    bool HasMovedGuide() const {
        // Compares the row settings stored with each existing mark with those its guide has now.
        // One mark that differs is enough; new marks, and marks without a guide, are passed over.
        for (const JointmarkPointsBuilder* l : m_locations) {
            const JointmarkGuideBuilder* guide = l->GetGuideBuilder();
            if (!guide || !l->GetElementFrec() || !b.Master() || m_method != MarkMethod::guide_curve) continue;
            const Join::Spacing was = l->GetOnGuide().row.spacing, now = guide->Settings().spacing;
            const auto of_guide = [&](const JointmarkPointsBuilder* other) {
                return other->GetGuideBuilder() == guide;
            };
            // With a fixed number of marks the spacing follows from the number, so the number is
            // compared instead. It counts as changed only if it differs from both the stored
            // number and the marks now in the list: stored 10, listed 8, a guide that gives 8 is
            // unchanged, one that gives 12 is not.
            const bool counted = now.option == Join::Number && guide->GetDataBaseItem();
            // The shifts of start and end are added before the test. With a tolerance of 0.01,
            // shifts of 0.006 at each end make 0.012 and count as a change.
            if (was.option != now.option || was.method != now.method ||
                std::abs(was.start - now.start) + std::abs(was.end - now.end) > b.m_distanceTolerance ||
                (!counted && std::abs(was.spacing - now.spacing) > b.m_distanceTolerance) ||
                (counted && guide->GetNumberOfPoints() != guide->GetDataBaseItem()->GetSpacingNumber() &&
                 guide->GetNumberOfPoints() != std::ranges::count_if(m_locations, of_guide)))
                return true;
        }
        return false;
    }
    // These are messages only: each names an option that has no effect in this commit, and the
    // commit goes on whether or not one is shown.
    void TellOfIdleOptions() const {
        if (HasMovedGuide())
            mtStatusAreaImmediate("The marks stay at their places; GetPointlist().Clear() and AppendPoints lay them "
                                  "along the changed guide");
        // The option keeps its value while ProjectionInForce reads none, and that difference is
        // what is reported here.
        if (b.m_projectionDirectionOption != MarkProjection::none && m_method == MarkMethod::points &&
            b.ProjectionInForce() == MarkProjection::none)
            mtStatusAreaImmediate("Marks that follow or watch their points are not projected");
        if (b.m_associativity && m_method == MarkMethod::guide_curve && !m_locations.empty() && !HasMaster())
            mtStatusAreaImmediate("Single marks along a guide are fixed");
        if (b.m_orientationMethod == MarkOrientation::coordinate_system && !b.AllowsFixedAxes())
            mtStatusAreaImmediate("Jointmarks have the axes of their surface, not those of a coordinate system");
    }

    // Faces that were changed after the sheet was made count all the same.
    void SettleSheet() {
        b.RestoreDisplay();
        if (!UsesSheet()) return;
        // The sheet is rebuilt only when the faces asked for differ from its own. An empty request
        // leaves it as it is, rather than making a sheet of nothing.
        if (const SheetRequest asked = b.AskedSheet(); !asked.panels.empty() && !IsMadeOf(*b.Sheet(), asked))
            RebuildSheet(*b.m_sheetFrec, asked);
        // An error cached on the sheet stops the commit here, before any mark is deleted or
        // written.
        if (const int code = b.Sheet()->GetCachedUpdateErrorCode()) ERROR_raise(code);
        // Without a sheet in use the early return above leaves m_panels empty, and later steps
        // take that to mean no faces.
        m_panels = PanelsOf(*b.Sheet());
    }
    void DropSurplus() {
        OM::Set staying;
        // The targets are collected before anything is deleted, so an edited mark survives if any
        // location still points at it.
        for (const JointmarkPointsBuilder* l : m_locations) staying.insert(OM_ask_object_tag(l->Target()));
        if (!b.Master()) return;
        for (FEATURE_RECORD* f : b.EditedMarks())
            if (!staying.contains(f->ask_tag())) {
                b.m_masterFrec->Detach(*f);
                // The deletion is logged for the update. Marks that stay are taken out of the
                // master instead when the result is to be single features.
                UPDATE_log_object_to_delete(f->ask_tag());
            } else if (!HasMaster())
                TakeFromMaster(*f);
        // This test needs the loop above to have run: only when the marks have been detached or
        // taken out can the master turn out empty.
        if (!HasMaster() && b.Master()->AskElements().empty()) UPDATE_log_object_to_delete(b.m_masterFrec.tag);
    }

    // ---- masters

    // Images of different types of weld cannot share one.
    std::vector<Locations_t> ByMaster() const {
        // Each location is compared with the first of the latest group, so groups are runs of
        // neighbours. Types A, A, B, A give three groups, not two; the order of the list therefore
        // decides how many masters are made. An empty list gives no group and so no master.
        std::vector<Locations_t> groups;
        for (JointmarkPointsBuilder* l : m_locations) {
            if (groups.empty() || !b.ShareMaster(*groups.back()[0], *l)) groups.emplace_back();
            groups.back().push_back(l);
        }
        return groups;
    }

    void WriteGuides(JointmarkParms& master) const {
        // For methods other than guide_curve the loop stops at once and KeepGuides gets an empty
        // list. Otherwise it gets the guides in use, including those just added.
        std::vector<JointmarkChildGuideParms*> stored;
        for (JointmarkGuideBuilder* guide : b.Guides()) {
            if (m_method != MarkMethod::guide_curve) break;
            // A guide without stored parameters gets them from this master; one that has them is
            // written in place, which keeps its link to the marks already on it.
            if (!guide->GetDataBaseItem()) guide->SetDataBaseItem(&master.AddGuide());
            guide->ToParms(*guide->GetDataBaseItem());
            stored.push_back(guide->GetDataBaseItem());
        }
        master.KeepGuides(stored);
    }
    // A method other than translate clears the coordinate system but leaves the three translation
    // expressions untouched, as the loop condition fails at i = 0.
    void WriteImage(JointmarkParms& master) const {
        const bool moves = m_method == MarkMethod::translate;
        master.SetTranslateCsys(moves ? b.m_translateCsys.tag : 0);
        for (int i = 0; moves && i < 3; ++i)
            master.Translation().Set(i, ExpressionLike(*b.Translation()[std::size_t(i)], master.Translation().Ask(i)));
        const tag_t used = OCC_ask_ref_set_used(UseAtWork());
        if (m_method == MarkMethod::mirror && used && !OCC_is_empty_reference_set(used))
            OCC_delete_from_ref_set(used, b.m_plane);
    }
    tag_t Direction() const { // one that goes with the builder is of no use to the master
        // A direction that has an owner is rebuilt from its vector as a hidden direction in the
        // builder's part; one without an owner is passed on itself.
        const OM::Object* y = OM::find(b.m_vector);
        return y && y->ask_owner() ? Hidden(DIRR_create_doubles(b.ask_part(), {}, DIRR_ask_direction(b.m_vector)))
                                   : OM_ask_object_tag(y);
    }
    // Writes all settings of a master, new or old, from the builder. The group must not be empty,
    // as its first and last locations are read.
    void ToParms(JointmarkParms& master, const Locations_t& group) const {
        // An associative image takes the surface normal whatever the orientation option says, and
        // so does a mark for which fixed axes are not allowed.
        const bool by_normal = !b.AllowsFixedAxes() || (b.m_associativity && HasSourceMark(m_method));
        master.SetConstructionMethod(m_method);
        master.SetAssociativity(b.m_associativity);
        master.SetConnectPart(b.m_connectPartType);
        master.SetOrientationMethod(by_normal ? MarkOrientation::surface_normal : b.m_orientationMethod);
        // The meaning of the reference depends on the method: the mirror plane, the direction for
        // marks at points, and 0 for the rest, which also clears what an earlier method left.
        master.SetReference(m_method == MarkMethod::mirror   ? b.m_plane.tag
                            : m_method == MarkMethod::points ? Direction()
                                                             : 0);
        master.set_distance_tol(b.m_distanceTolerance);
        master.set_angle_tol(TOLER_ask_angular_tol());
        master.set_algorithm_version(b.m_algorithmVersion);
        // An image takes the symbol of its source mark, not the one set in the builder. The last
        // location stands for the group here.
        const MarkSymbol symbol = HasSourceMark(m_method) ? GetSymbolFromReference(group.back()->GetReference().tag)
                                                          : MarkSymbol{b.GetSymbol(), b.m_symbolName};
        master.ReplaceSymbol(CopyOfSymbol(symbol.curve));
        master.SetSymbolName(symbol.name);
        WriteGuides(master);
        WriteImage(master);
        b.DescribeMaster(master, *group[0]);

        // A sheet that is no longer used, or has been replaced by another, is detached from the
        // master and logged for deletion before the new reference overwrites the only one read
        // here.
        if (FEATURE_RECORD* old = master.GetSheetFrec(); old && (!UsesSheet() || old != b.m_sheetFrec.get())) {
            master.Feature()->Detach(*old);
            UPDATE_log_object_to_delete(old->ask_tag());
        }
        master.SetSheetFrec(UsesSheet() ? b.m_sheetFrec.get() : nullptr);
        // For a broken sheet both writes below are skipped, so the transforms and cached faces of
        // the last good state remain.
        if (UsesSheet() && b.Sheet()->IsBroken()) return; // it goes on knowing what it has lost
        master.SetXforms(XformsOfFaceSets(m_panels));
        CacheFaceSets(master.CachedFaces(), m_panels);
    }

    FEATURE_RECORD& WriteMaster(const Locations_t& group) {
        // The master is looked for in this order: that of the group's first mark, then, for the
        // first group, the builder's own, and otherwise none, which means a new one.
        const auto* known = parms_of<Element>(group[0]->GetElementFrec());
        FEATURE_RECORD* f = known && known->Master() ? known->GetMasterFrec()
                            : m_masters.empty()      ? b.m_masterFrec.get()
                                                     : nullptr;
        // One master cannot serve two groups. If marks A and B shared a master and now fall into
        // separate groups, the group of A keeps it and that of B gets a new one.
        if (std::ranges::count(m_masters, f)) f = nullptr;
        JointmarkParms& master = f ? *parms_of<JointmarkParms>(f) : *b.NewMasterParms();
        ToParms(master, group);
        // An existing master adopts the sheet before its rebuild. A new one can do so only after
        // FREC_create has given it a feature.
        if (f && UsesSheet()) master.AdoptSheet(*b.m_sheetFrec);
        if (f)
            FREC_rebuild(*f);
        else {
            f = &FREC_create(master);
            if (UsesSheet()) master.AdoptSheet(*b.m_sheetFrec);
        }
        // The first master written becomes the builder's, and that is the feature the commit hands
        // back.
        if (m_masters.empty()) b.SetMasterFrec(f);
        return *m_masters.emplace_back(f);
    }

    // ---- elements

    void MakeInDesignFeature(JointmarkPointsBuilder& l) {
        // A location that has a target gets no kind, so an existing mark is remade in the part it
        // is in and does not enter a new design feature.
        const std::optional<int> kind = l.Target() ? std::nullopt : b.DesignKindOf(l);
        // The input is the first face of the first panel, else the part of the source mark, else
        // the existing point. With none of them the creation gets an empty span.
        const tag_t input = !m_panels.empty() && !m_panels[0].empty() ? m_panels[0][0]
                            : l.Source()                              ? l.Source().element->ask_part()
                                                                      : l.GetExistingPointReferenceTag().tag;
        CpdCreation creation({&input, input ? 1u : 0u}, 0);
        if (kind) creation.EnterDesignFeature(*kind);
        // Where no design feature supplies a part, the work part is set by hand: the mark's own if
        // it exists, the builder's if it is new.
        if (!kind || creation.SubsetParts().empty()) CpdSetWorkPart(l.Target() ? l.Target()->ask_part() : b.ask_part());
        // The work part may differ from one location to the next, so identifiers gathered for the
        // last one are not carried over.
        m_identifiers = {};
        Make({&l}, nullptr);
        if (!l.Target()) m_failure.raise(); // its design feature must not stay empty
    }

    // Works in passes: every element is built, then attached and given its characteristics, then
    // all are updated together, and last they are finished. A null master means that the marks
    // stand alone.
    void Make(const Locations_t& locations, FEATURE_RECORD* master) {
        // Places are given in the builder's part, but the work part may have changed since the
        // constructor ran. If the builder's part sits at x = 100 in the root and the work part at
        // 30, x = 5 becomes 75; with the same work part the two transforms cancel.
        const Destination to{master, m_panels, concat_matrices(inverse(WorkToRoot()), m_toRoot)};
        Features old, made;
        for (const JointmarkPointsBuilder* l : locations)
            if (l->GetElementFrec()) old.push_back(l->GetElementFrec());
        // A master made just now would otherwise come later than marks that already exist.
        if (master) PutBehindMaster(old, *master);

        std::vector<std::pair<JointmarkPointsBuilder*, bool>> built; // and whether it is new
        for (JointmarkPointsBuilder* l : locations) {
            // This has to be asked before CreateElement, after which a new location has an element
            // too.
            const bool is_new = !l->GetElementFrec();
            const Error::Cause failure = UNDO_attempt("mark", [&] { l->CreateElement(to); });
            // A new mark that fails is noted and left out; an existing one that fails ends the
            // whole commit.
            if (failure.code && !is_new) failure.raise();
            b.StoreStatusCode(failure.code);
            if (failure.code)
                m_failure = failure;
            else
                built.emplace_back(l, is_new);
        }
        for (const auto& [l, is_new] : built) {
            FEATURE_RECORD* f = made.emplace_back(l->GetElementFrec());
            if (master) master->Attach(*f);
            // A mark on a guide is also entered with the guide's stored parameters, which
            // WriteGuides has put into the master beforehand.
            if (JointmarkChildGuideParms* guide = parms_of<Element>(f)->GetGuideParms()) guide->AddElementFrec(f);
            WriteCharacteristics(*l, *f);
        }
        Update(made); // their looks depend on what they write on themselves
        for (const auto& [l, is_new] : built) Finish(*l, *l->GetElementFrec(), is_new);
    }

    void WriteCharacteristics(const JointmarkPointsBuilder& l, const FEATURE_RECORD& f) const {
        const tag_t t = f.ask_tag();
        // The attributes of the initial point go on first, so those of the command, applied after
        // them, prevail.
        CopyAttributes(l.GetInitialPointCharx(), {&t, 1});
        if (l.TakesCommandCharacteristics()) b.m_characteristics->ApplyAttributes({t}); // it may take some away
    }

    // The definitions of a type are read once in a commit. The reference returned stays valid
    // while other types are added, as a std::map does not move its entries.
    const Characteristics& DefinitionsFor(const FEATURE_RECORD& f) {
        const int type = b.CharacteristicsTypeOf(&f);
        if (!m_definitions.contains(type)) m_definitions[type] = ReadCharacteristics(type).list;
        return m_definitions[type];
    }
    // Runs after the update, for it reads the element's symbol and looks. Identifiers are shared
    // between calls, so that a name takes account of those given before it.
    void Finish(const JointmarkPointsBuilder& l, FEATURE_RECORD& f, bool is_new) {
        const auto& element = *parms_of<Element>(&f);
        if (l.GetAutoId()) AssignNameAttributes(f, m_identifiers);
        if (const std::string name = element.AskSymbol().name; !name.empty() && !element.IsMirrored())
            WELD_assign_str_attribute(f.ask_tag(), Title::symbol_id, name);

        MarkLooks looks = LooksByCharacteristics(f, DefinitionsFor(f), b.UsualLooks(f));
        // The preference colour fills in only for a new mark whose looks hold no valid colour; an
        // edited mark keeps what it has.
        if (is_new && !IsColour(looks.point_colour))
            looks.point_colour =
                element.GetUIAssociativity() ? WELD_ask_pref_assoc_color() : WELD_ask_pref_non_assoc_color();
        ShowMark(f, looks, {b.m_displayCsys, b.m_showThruState});

        FEATURE_RECORD* const working[] = {&f};
        ModuleRoot::AddWorkingFeatures(working,
                                       is_new ? ModuleRoot::Status::newly_created : ModuleRoot::Status::modified);
        ModuleRoot::AddWorkingFeatureReference(f.ask_tag(), WorkingMethod(l),
                                               l.Source() ? l.Source().element->Feature()->ask_tag() : 0);
    }
    int WorkingMethod(const JointmarkPointsBuilder& l) const { // as the customer exits number the ways to make a point
        // The table is indexed by the value of MarkMethod: value 0 gives 3, value 2 gives 4. It
        // has five entries, so a further method needs one too, and a change in the order of the
        // enum changes the numbers.
        constexpr int of_method[] = {3, 1, 4, 2, 0}, off_the_guide = 5;
        const bool is_off =
            m_method == MarkMethod::guide_curve && l.GetOnGuide().position == PointPosition::moved_off_guide;
        return is_off ? off_the_guide : of_method[static_cast<int>(m_method)];
    }

    // ---- afterwards

    void ReportUnused() const {
        // Runs last, when the targets are final. A feature offered for reuse that no location has
        // taken gets a note at information level and the status not_used.
        OM::Set used;
        for (const JointmarkPointsBuilder* l : m_locations) used.insert(OM_ask_object_tag(l->Target()));
        for (FEATURE_RECORD* f : b.GetReuseFrecs()) {
            if (used.contains(f->ask_tag())) continue;
            FREC_log_diagnostic(*f, Fault::mark_not_reused, {}, FREC_level::information);
            ModuleRoot::AddWorkingFeatures({&f, 1}, ModuleRoot::Status::not_used);
        }
    }

    JointmarkBuilder& b;
    const MarkMethod m_method;
    // A copy of the list, so the steps of the commit all go through the same locations in the same
    // order.
    const Locations_t m_locations;
    const Matrix4 m_toRoot; // from the part of the builder
    Panels m_panels;        // of the sheet
    // Those written so far; while it is empty, the next group may take the builder's master.
    Features m_masters;
    Identifiers m_identifiers;
    std::map<int, Characteristics> m_definitions;
    Error::Cause m_failure; // of a location that gave no element
};

// Prepares, validates, and hands the work to Committing. The feature returned is null when the
// marks are single, because Run then clears the master; GetCommittedObjects gives the marks
// themselves.
int JointmarkBuilder::commit_feature(FEATURE_RECORD*& feature) {
    for (const JointmarkPointsBuilder* l : Locations())
        if (l->TakesCommandCharacteristics()) m_characteristics->ApplyAttributes({l->GetInitialPointCharx()});
    FindMissingSheet();
    // With validation bypassed the code is 0 and the commit goes on. The sheet has been looked for
    // by now, so validation sees the result.
    if (const int code = m_bypassValidate ? 0 : validate_nothrow()) ERROR_raise(code, WhatIsWrong(code));
    Committing(*this).Run();
    feature = m_masterFrec;
    if (!get_frec()) set_frec(nullptr); // a master that was edited into single features is gone
    PN_refresh_part_navigator();
    return 0;
}

std::vector<tag_t> JointmarkBuilder::GetCommittedObjects() {
    // A set, because marks of one group all name the same master, which is to be listed once.
    OM::Set made;
    for (const JointmarkPointsBuilder* l : Locations())
        if (const auto* element = parms_of<Element>(l->GetElementFrec())) {
            made.insert(OM_ask_object_tag(element->GetMasterFrec()));
            made.insert(l->GetElementFrec().tag);
        }
    return {made.begin(), made.end()};
}
} // namespace KYR::WeldJA
