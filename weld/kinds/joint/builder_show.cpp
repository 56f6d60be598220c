// The first stage of the joint builder: from what is picked to items with preview curves.
#include "host/feature/bref.h"
#include "host/jam/identifier.h"
#include "host/om/looking.h"
#include "host/part/occurrence.h"
#include "host/pdm/contents.h"
#include "host/system/text.h"
#include "host/ui/messages.h"
#include "host/weld/ship.h"
#include "weld/base/exits/exits.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/terms/traits.h"
#include "weld/kinds/joint/faults.h"
#include "weld/kinds/joint/known_joints.h"
#include "weld/kinds/joint/pipe.h"
#include "weld/kinds/joint/search.h"
#include <fmt/ranges.h>

namespace KYR::WeldJA {
using namespace Joints;

namespace {
// The targets of all joints that rest on one of the same placement faces: together they may carry the whole plate.
Pieces targets_beside(const Picks& picks, const Found& all) {
    // Begins with the joint's own targets. The list of all joints holds this one too, so its
    // targets come up again in the loop, and AddOnce has to leave out what is there already:
    // LapJointPostProcess compares the result with the joint's own targets to see whether a
    // neighbour added any.
    Pieces targets = picks[target_face];
    for (const Picks& other : all)
        if (ShareOne(other[placement_face], picks[placement_face])) AddOnce(targets, other[target_face]);
    return targets;
}
const char* progress_text(Type wanted) {
    return wanted == Type::Fillet   ? "Creating T-joints"
           : wanted == Type::Lap    ? "Creating lap joints"
           : wanted == Type::Corner ? "Creating corner joints"
                                    : "Creating T-joint, lap, and corner joints";
}
} // namespace

// One run of ShowJoints.
class JointBuilder::Showing {
  public:
    // The wanted type is taken once and stays fixed for the run, although code reached from here,
    // such as AskBevelAngles, calls SetWeldType on the builder.
    explicit Showing(JointBuilder& builder) : b(builder), m_wanted(b.m_weldType) {}

    // With joints selected this edits at most one and creates nothing. Otherwise Find makes the
    // items, DropKnownJoints sorts out those that exist already, and the lists for the dialog are
    // filled. The result is 0 or a fault, which ShowJoints stores in the builder.
    int Run() {
        const tag_list selected = b.m_joint->AskObjects();
        // True for one selected joint whatever the create method, and for none selected when
        // joints are made by hand. Two selected joints give false and leave at the second return
        // below.
        const bool picked_by_hand =
            selected.size() == 1 || (selected.empty() && b.m_createMethod == Method::CreateManual);
        // An input that is still empty is no fault while the builder has active joints. Without
        // any, the fault tells which kind of joint is incomplete.
        if (picked_by_hand &&
            std::ranges::any_of(RequiredInputs(m_wanted), [&](Input i) { return b.Collector(i)->IsEmpty(); }))
            return b.HasActiveJoints()        ? 0
                   : StandsOnTarget(m_wanted) ? Fault::fillet_joint_incomplete
                                              : Fault::butt_joint_incomplete;
        // The selected entry may have no item; Change returns at once on null.
        if (selected.size() == 1) Change(b.GetJointFromCurve(selected[0]));
        if (!selected.empty()) return 0;

        // The code is kept for the end: the steps below also run after a fault.
        const int code = Find();
        // What comes back are picks to be joined anew, each with the groove weld before which they
        // are looked at. With the duplicate check off the loop has nothing to do.
        for (auto& [picks, cut_by] :
             b.m_duplicateCheck ? DropKnownJoints(b, m_search.scene) : std::vector<LeftFree>{}) {
            // This and m_cutBy have to be set before the chains are sorted and added: the scope
            // changes which state of the bodies is seen, and Add writes m_cutBy into the items.
            const BodiesBefore uncut(cut_by);
            m_cutBy = OM_ask_object_tag(cut_by);
            // A joint needs one unbroken chain, as PathOf reports edges that form none. So each
            // chain gets a call of its own, with the other picks unchanged.
            for (const Pieces& chain : SortEdgesIntoChains(m_search.scene, picks[master_edge], false)) {
                picks[master_edge] = chain;
                Add(picks);
            }
        }
        m_cutBy = 0;
        // The duplicate check may have dropped some of these since they were made. A dropped item
        // has no curve any more; CombineJoints goes by the same sign.
        std::erase_if(m_picked, [](const Item* item) { return !item->GetJointCurve(); });
        // Only Manual and the fillet branch of Multiple fill this list, so joints found between
        // bodies or at ports are not sorted into the lists here.
        b.CategorizeFilletJoints(m_picked);
        for (const tag_t edge : Shown(m_search.unmarked_edges)) b.AddToList(List::unmarked_edges, edge);
        // A set, so that a body with several unmarked edges is named once and one message covers
        // all of them.
        std::set<std::string> names;
        for (const tag_t body : Shown(BodiesOf(m_search.unmarked_edges))) names.insert(JAM::ask_identifier(body));
        if (!names.empty())
            mtInformationDialog("Weld Joint",
                                {fmt::format("{}: edges of standard parts get joints where they have the attribute {}",
                                             fmt::join(names, ", "), m_search.marks.edge_title)});
        return code;
    }

  private:
    int Find() {
        switch (b.m_createMethod) {
        case Method::CreateManual:
            return Manual();
        case Method::CreateMultiple:
            return Multiple();
        case Method::CreateAttributes:
            // For any other wanted type this method creates nothing and still gives 0.
            if (m_wanted == Type::Any || m_wanted == Type::Fillet)
                Add(FindMarkedJoints(m_search, b.m_shipComponent->AskObjects()),
                    "Validating and creating fillet type welds");
            return 0;
        // Any other create method searches among the picked components, at ports or between
        // bodies.
        default:
            return b.IsPipeJoint() ? Pipes() : Automatic();
        }
    }

    // ---- from a path to an item

    void Count(int more) { b.SetNumJointCreated(std::max(b.m_numJointCreated, 0) + more); }
    void Drop(Item& item) { DropJoint(b, item); }
    // Turns a bare item into one that can be seen and limited. The curve comes first, because the
    // group, the colour and the attributes are put on it.
    Item& Show(Item& item, const Path& path) {
        const tag_t curve = NewCurve(path, b.ask_part());
        item.SetJointCurve(curve);
        // A group of one for now. A later split adds its segments to this same group.
        item.SetSplitGroup(b.CreateGroup({&curve, 1}));
        item.SetLimits(b.NewLimits(path));
        item.SetNewlyCreated(true);
        b.SetJointColorFontWidth(item);
        b.m_weldingCharacteristics->ApplyAttributes({curve});
        // The builder's own limits and limit curve follow the first joint shown; later joints find
        // them filled and leave them alone.
        if (!b.m_limits->AskPath()) b.m_limits->TakePath(NewCurve(path, b.ask_part()));
        if (!b.m_limitCurve) b.ShowLimitCurve(path);
        Count(1);
        return item;
    }
    // A failure gives no path and leaves the fault in the builder, so a run can go on with its
    // other joints. ShowJoints may then return 0 while the error code is set.
    std::optional<Path> PathOf(const Picks& picks) {
        auto path = Guarded([&] { return CreateOverlapCurve(m_search.scene, picks); });
        if (!path) b.SetErrorCode(Fault::joint_edges_not_one_chain);
        return path;
    }
    void Orient(Picks& picks, Path& path) {
        if (picks.type != Type::Groove) return;
        // Asked at the first groove joint and kept for the rest of the run.
        if (!m_axes) m_axes = Ship::CoreUtils::AskShipCoordinateSystemDirection(b.ask_part());
        // When the picks have been turned round, the path must be made again from them. If that
        // fails, the old path stays.
        if (OrientByShipAxes(m_search.scene, picks, path, *m_axes)) // the edge of the other plate leads it now
            path = PathOf(picks).value_or(path);
    }
    Item& Add(const Picks& picks, const Path& path) {
        JointRules rules;
        // Pieces become explicit rules, of edges or of faces depending on the input, so the item
        // does not depend on the builder's collectors.
        for (const Input i : all_inputs)
            rules[i] = RulesOf(picks[i], IsEdges(i) ? SC_rule_type::Edges : SC_rule_type::Faces);
        Item& item = b.AddItem(picks.type, rules);
        // LapJointPostProcess later tells the joints of its own pass from others by this tag.
        item.SetCutBy(m_cutBy);
        return Show(item, path);
    }
    // Over windows in the other plate there is no joint. Those on both sides end half-way, for their features to find
    // the border of the window wherever it lies then.
    Items Add(Picks picks) {
        auto path = PathOf(picks);
        if (!path) return {};
        // Has to come before the stretches are measured, since they are lengths along the path and
        // this may replace it.
        Orient(picks, *path);
        const auto stretches = StandingStretches(m_search.scene, picks, *path);
        Items items;
        for (std::size_t i = 0; i < stretches.size(); ++i) {
            const auto [from, to] = stretches[i];
            Item& item = *items.emplace_back(&Add(picks, *path));
            // A stretch as long as the whole path, within fine, keeps the curve and limits that
            // Add gave it.
            if (to - from > path->length() - fine) continue;
            // Take a path of length 100 with stretches 0 to 40 and 60 to 100. The first item gets
            // 0 to 50, as (40 + 60) / 2 is 50, and the second 50 to 100. The outer ends, without a
            // neighbour, stay where they are.
            const double first = i > 0 ? (stretches[i - 1][1] + from) / 2 : from,
                         last = i + 1 < stretches.size() ? (to + stretches[i + 1][0]) / 2 : to;
            // The curve takes the longer shape just so that the limits can be read from it, then
            // goes back to the stretch itself. In the example the first item has limits for 0 to
            // 50 and a curve from 0 to 40. Swapping these lines would lose the half-way ends.
            Reshape(item.GetJointCurve(), Stretch(*path, first, last));
            item.GetLimits()->ResetFromCurve(item.GetJointCurve());
            Reshape(item.GetJointCurve(), Stretch(*path, from, to));
        }
        return items;
    }
    Items Add(const Found& found, const char* text) {
        ProgressBar progress;
        Items added;
        // Lifts the count from -1 to 0, so that a search without finds reads as 0 joints and not
        // as no search at all.
        Count(0);
        for (std::size_t i = 0; i < found.size(); ++i) {
            progress.Update(text, int(i), int(found.size()));
            std::ranges::copy(Add(found[i]), std::back_inserter(added));
        }
        return added;
    }

    // ---- by hand

    // Without a type the edges that were asked for are those of a butt joint.
    Type TypeByHand() const { return StandsOnTarget(m_wanted) ? m_wanted : Type::Groove; }
    // Makes one item along the whole path, without the turning and the stretches that the searches
    // go through.
    int Manual() {
        const auto path = PathOf(b.AskPicks());
        // PathOf has already left the fault in the builder.
        if (!path) return 0;
        JointRules rules;
        // Takes over the rules of the collectors as they were chosen, not the pieces they give at
        // this moment.
        for (const Input i : all_inputs) rules[i] = b.Collector(i)->AskRules();
        m_picked = {&Show(b.AddItem(TypeByHand(), rules), *path)};
        return 0;
    }
    // Brings the picks in the collectors into the selected joint and all segments of its group. An
    // item without a group is treated as its own single segment.
    void Change(Item* selected) {
        if (!selected) return;
        bool differs = false;
        Items segments = b.ItemsOfGroup(selected->GetSplitGroup());
        for (Item* item : segments.empty() ? Items{selected} : segments) {
            // A change of the backing face alone is not taken over, and then nothing is rebuilt.
            for (const Input i : all_inputs)
                if (i != backing_face && !b.Collector(i)->AreChainsSame(*item->Collector(i))) {
                    item->TakeRules(i, *b.Collector(i));
                    differs = true;
                }
            item->SetWeldType(TypeByHand());
        }
        b.m_weldingCharacteristics->ApplyAttributes({selected->GetJointCurve()});
        // Called once for the joint and not per segment, because it splits the whole group again.
        if (differs) b.FollowPicks(*selected);
    }
    int Multiple() {
        const Picks picked = b.AskPicks();
        // Butt joints need just the primary faces. The other branch needs both master edges and
        // targets and creates nothing when one is empty. Only its items go to m_picked.
        if (!StandsOnTarget(m_wanted, Type::Mechanical))
            Add(FindButtJoints(m_search.scene, picked[primary_face]), "Creating butt joints");
        else if (!picked[master_edge].empty() && !picked[target_face].empty())
            m_picked =
                Add(FindFilletJoints(m_search, picked, Gap(), b.m_combineConnectedJoints), progress_text(m_wanted));
        return 0;
    }

    // ---- between bodies

    double Gap() const { return b.m_maximumFaceGap * scale_of(b.ask_part()).to_kernel; }
    int Automatic() {
        tag_list bodies = b.m_shipComponent->AskObjects();
        if (bodies.empty()) return 0;
        PDM_drop_repeated_uses(bodies);
        std::erase_if(bodies, std::not_fn(Weld::IsPlate)); // no filter keeps a script from picking others
        // The cut plates come first, and their pairs are handed to the general search as known.
        std::vector<BodyPair> cut = BetweenCutPlates(bodies);
        std::vector<BodyPair> pairs = PairsOf(bodies, cut);
        // Joints between cut plates count as a find, so the fault needs both lists empty.
        if (pairs.empty() && cut.empty()) return Fault::no_bodies_within_gap;
        Between(pairs);
        return 0;
    }
    std::vector<BodyPair> PairsOf(const tag_list& bodies, const std::vector<BodyPair>& known, const Pieces& with = {}) {
        // A negative gap counts as 0, and hair is added on top, so even with a gap of 0 the search
        // reaches a little beyond contact.
        return FindBodyPairsWithinGap(m_search.scene, bodies, std::max(Gap(), 0.) + hair, with, known);
    }
    // Groove welds of the part itself have cut its plates, and perhaps parted them. These meet each other, and the
    // plates beside them, as they did before.
    std::vector<BodyPair> BetweenCutPlates(const tag_list& bodies) {
        std::vector<BodyPair> done;
        const FEATURE_RECORD* last = nullptr;
        for (FEATURE_RECORD* f : FREC_ask_all_frecs_of_part(b.ask_part())) {
            // Done before any continue, so that before is the record directly ahead of f, whether
            // or not that one was a weld. The first record has none and is passed over.
            const FEATURE_RECORD* const before = std::exchange(last, f);
            const auto* weld = parms_of<Weld::WeldParms>(f);
            if (!before || !weld || !Weld::Is(weld->Kind(), Weld::Trait::cuts_plates)) continue;
            tag_list older;
            std::vector<BREF*> own;
            for (const tag_t t : bodies)
                if (auto* body = OM::find_as<BREF>(t); body && IsOlder(*body, *f)) {
                    // Two lists of the same bodies, as tags for the search and as pointers for
                    // BodiesSeenBy.
                    older.push_back(t);
                    own.push_back(body);
                }
            Pieces plates;
            // Of the plates this weld joins, those count that were picked and are older than it.
            // With fewer than two left, there is no cut to look across.
            for (const tag_t t : Weld::JoinedPlates(f->ask_tag(), 0))
                if (std::ranges::count(older, t)) plates.push_back(PieceOf(t));
            if (plates.size() < 2) continue;
            // Must live until Between is done: finding the pairs and making their joints both have
            // to see the plates as they were before this weld.
            const BodiesSeenBy uncut(*before, own);
            m_cutBy = f->ask_tag();
            std::vector<BodyPair> pairs = PairsOf(older, done, plates);
            Between(pairs);
            std::ranges::copy(pairs, std::back_inserter(done));
        }
        // The pass that follows in Automatic looks at the bodies as they are now, and its joints
        // must carry no weld.
        m_cutBy = 0;
        return done;
    }
    static bool IsOlder(const BREF& body, const FEATURE_RECORD& weld) {
        const auto* maker = FREC_ask_root_frec_of_body(&body);
        // A body without a maker counts as older. An equal time stamp does not, so the weld's own
        // body is left out.
        return !maker || maker->time_stamp() < weld.time_stamp();
    }
    void Between(const std::vector<BodyPair>& pairs) {
        if (m_wanted == Type::Any || StandsOnTarget(m_wanted, Type::Lap)) {
            Count(0);
            ProgressBar progress;
            for (std::size_t i = 0; i < pairs.size(); ++i) {
                progress.Update(progress_text(m_wanted), int(i), int(pairs.size()));
                // Collected per pair, so that CombineJoints joins only what lies between the same
                // two bodies.
                Items added;
                for (const Picks& picks : FindFilletJoints(m_search, pairs[i], m_wanted))
                    std::ranges::copy(Add(picks), std::back_inserter(added));
                CombineJoints(added);
            }
            // Waits until all pairs are done, as it compares joints from different pairs.
            LapJointPostProcess();
        }
        if (m_wanted == Type::Any || m_wanted == Type::Groove) Add(ButtJoints(pairs), "Creating butt joints");
    }
    Found ButtJoints(const std::vector<BodyPair>& pairs) {
        ProgressBar progress;
        Found found;
        for (std::size_t i = 0; i < pairs.size(); ++i) {
            progress.Update("Finding butt joint candidates", int(i), int(pairs.size()));
            std::ranges::copy(m_search.Between(pairs[i]).butts, std::back_inserter(found));
        }
        // Needs the candidates of all pairs, so the joints are created only after this.
        KeepMarkedEdges(m_search, found);
        return found;
    }
    // Joints of one type whose master edges run on from each other become one; they stay when that has no curve.
    void CombineJoints(const Items& items) {
        if (!b.m_combineConnectedJoints || items.size() < 2) return;
        for (const Type type : {Type::Fillet, Type::Lap, Type::Corner}) {
            Pieces edges;
            for (const Item* item : items)
                if (item->GetWeldType() == type) AddOnce(edges, item->AskPicks()[master_edge]);
            // Take a chain of edges a, b and c, with one item on a and b and another on c. Both
            // land in joined, their required picks are merged, and one item replaces them.
            for (const Pieces& chain : m_search.scene.Chains(edges, fine)) {
                Picks all{{}, type};
                Items joined;
                for (const Piece& edge : chain)
                    for (Item* item : items)
                        if (const Picks picks = item->AskPicks(); item->GetJointCurve() && picks.type == type &&
                                                                  Has(picks[master_edge], edge) &&
                                                                  !std::ranges::count(joined, item)) {
                            joined.push_back(item);
                            for (const Input i : RequiredInputs(type)) AddOnce(all[i], picks[i]);
                        }
                // The path is made before anything is dropped, so when it fails the single joints
                // are still there.
                const auto path = joined.size() > 1 ? PathOf(all) : std::nullopt;
                if (!path) continue;
                for (Item* item : joined) Drop(*item);
                Add(all, *path);
            }
        }
    }

    // A plate that sticks out over one target may rest on the next: then it laps over neither.
    void LapJointPostProcess() {
        Items laps = b.ActiveItems();
        // Leaves the new laps of this pass; those made before another groove weld belong to a
        // different state of the plates.
        std::erase_if(laps, [&](const Item* i) {
            return i->GetWeldType() != Type::Lap || !i->GetNewlyCreated() || i->GetCutBy() != m_cutBy;
        });
        // Read before the loop changes or drops items, and at the same places as laps.
        Found all = each(laps, &Item::AskPicks);
        for (std::size_t i = 0; i < laps.size(); ++i) {
            const Pieces targets = targets_beside(all[i], all);
            // When no neighbour added a target, the earlier finding stands. Otherwise the plate is
            // tested against all the targets together.
            const bool laps_still = targets == all[i][target_face] || IsLapJoint(m_search.scene, all[i], targets);
            const auto is_corner = [&] { return FindCorner(m_search.scene, all[i], all[i][master_edge]).has_value(); };
            if (laps_still && (m_wanted == Type::Any || m_wanted == Type::Lap)) continue;
            // A joint that still laps but was not asked for goes, except a lone one that forms a
            // corner when corners are wanted. One that no longer laps goes if laps were wanted,
            // and otherwise becomes a corner or a fillet joint.
            if (laps_still ? !(laps.size() == 1 && m_wanted == Type::Corner && is_corner()) : m_wanted == Type::Lap) {
                Drop(*laps[i]);
                continue;
            }
            laps[i]->SetWeldType(is_corner() ? Type::Corner : Type::Fillet);
            // The look depends on the type, so it is set again after the change.
            b.SetJointColorFontWidth(*laps[i]);
        }
    }

    // ---- at ports

    void Refuse(tag_t port, const std::string& why) {
        b.AddToList(List::no_pipe_joint, port);
        b.set_at(b.m_pipeTypeMessageStrings, b.m_pipeTypeMessageStrings.size(), why);
    }
    // Only the site knows what kind of joint a port gets.
    int Pipes() {
        const tag_list ports = b.m_shipComponent->AskObjects();
        const std::string text = System::L10N::Localize("createMessage", "Creating pipe joints.",
                                                        "Modeling:Insert->Girderon->Welding Joint");
        ProgressBar progress;
        std::vector<Point3> taken;
        Count(0);
        for (std::size_t i = 0; i < ports.size(); ++i) {
            const Routing::PortWeldData data = AskPortData(ports[i]);
            const auto path = CreatePipeJointCurve(ports[i]);
            if (!path) {
                // Only a failure with a code has a reason to show. Without one the port goes to
                // the other list.
                if (data.code)
                    Refuse(ports[i], ERROR_decode(data.code));
                else
                    b.AddToList(List::no_fillet_joint, ports[i]);
                continue;
            }
            const double near = scale_of(b.ask_part()).tol();
            // Two ports that meet at one point get one joint. The point is noted before the site
            // is asked, so when the first port is refused, the second is passed over as well.
            if (std::ranges::any_of(taken, [&](const Point3& p) { return distance(p, data.point) <= near; })) continue;
            taken.push_back(data.point);
            progress.Update(text, int(i), int(ports.size()));
            // Goes in without a type, since the handler gets the item's tag and has to set one. An
            // item still without a type afterwards is refused like one with a fault.
            Item& item = b.AddItem(Type::Any, {}, ports[i]);
            const Error::Cause fault = Weld::AskSite(Weld::WeldExit::PipeJoint, item.ask_tag()).fault;
            if (item.GetWeldType() != Type::Any && !fault.code)
                Show(item, *path);
            else {
                Refuse(ports[i], fault.code ? fault.text : item.GetCallbackMessage());
                // Takes away the item added above, so nothing else may be added between the two
                // calls.
                b.RemoveLastJoint();
            }
        }
        return 0;
    }

    JointBuilder& b;
    const Type m_wanted;
    Search m_search;
    Items m_picked; // those that were asked for by their edges
    std::optional<Matrix3> m_axes;
    tag_t m_cutBy = 0; // the groove weld before which is looked
};

int JointBuilder::ShowJoints() {
    const UNDO_looking_scope until_it_commits;
    SetErrorCode(0);
    // The value -1 says that no joints were looked for yet. The first Count takes it as 0, so
    // Count(1) gives 1.
    SetNumJointCreated(-1);
    // With the list empty the old limit curve goes, and the next joint shown draws a new one.
    if (m_joint->Size() == 0) OM::destroy(m_limitCurve);
    const int code = Showing(*this).Run();
    // Written only for a fault, so that a code left by PathOf during the run is not wiped by a 0.
    if (code) SetErrorCode(code);
    return code;
}

void JointBuilder::CategorizeFilletJoints(const Items& items) {
    // The first item speaks for all, so a call must not mix groove joints with others. The lists
    // keep their content when this returns.
    if (items.empty() || items[0]->GetWeldType() == Type::Groove) return;
    for (const List list : {List::t_joints, List::laps, List::corners, List::corners_by_other_edges}) ClearList(list);
    Scene scene;
    Found others;
    tag_list curves;
    for (Item* item : items) {
        if (!item->GetJointCurve() || item->validate_nothrow()) continue;
        const Picks picks = item->AskPicks();
        if (const auto edges = FindCorner(scene, picks, picks[master_edge])) {
            AddToList(List::corners, item->GetJointCurve());
            // Say e1 and e2 are picked and the corner is found along e1 alone: then {e1} differs
            // from {e1, e2}, and the curve goes into both corner lists.
            if (those(picks[master_edge], [&](const Piece& e) { return Has(*edges, e); }) != picks[master_edge])
                AddToList(List::corners_by_other_edges, item->GetJointCurve());
        } else {
            others.push_back(picks);
            curves.push_back(item->GetJointCurve());
        }
    }
    // A second loop, because targets_beside needs all the joints that are not corners to be known.
    for (std::size_t i = 0; i < others.size(); ++i)
        AddToList(IsLapJoint(scene, others[i], targets_beside(others[i], others)) ? List::laps : List::t_joints,
                  curves[i]);
}
} // namespace KYR::WeldJA
