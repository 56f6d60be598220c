// Every visible weld with a solid answers its hooks, is searched for and saved.
#include "weld/entry/validators/finder_check.h"
#include "host/feature/links.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/terms/titles.h"
#include "weld/base/terms/work_place.h"
#include "weld/tools/finder/builder.h"

using namespace KYR;
using namespace KYR::Weld;
using Features = std::vector<FEATURE_RECORD*>;

static Features features() { return FREC_ask_all_frecs_of_part(PartAtWork()); }
static void expect(bool holds, const char* condition) {
    if (!holds && MACH__checking_level) ERROR_assertion_failed(condition);
}

void Weld_BlankByWeldId(const std::string& id) {
    for (const FEATURE_RECORD* f : features()) {
        // A feature without an id counts as having an empty one. The first match that has a body
        // is hidden and ends the search; matches without a body are passed over.
        if (Attr::GetText(f->ask_tag(), Title::id).value_or("") != id) continue;
        if (const tag_t body = Utils::ConnectionFinderGetBodyOfWeldSolid(f)) return ES_write_blank_status(body, true);
    }
}

static void make_extracts_dumb() {
    for (const FEATURE_RECORD* f : features())
        if (WELD_IsPotentialDesiredWeldFeature(Wanted::linked_face, f) ||
            WELD_IsPotentialDesiredWeldFeature(Wanted::linked_body, f))
            parms_of<LinkedGeometryParms>(f)->SetAssociative(false);
    // One update after the loop, so that all links are cut before anything is built again.
    UPDATE_do_update();
}

// Most results are dropped: the calls themselves are the test, made on each weld before the finder
// relies on the same hooks.
static void exercise_hooks(FEATURE_RECORD& f) {
    auto* weld = parms_of<DIEDES_GENERIC_BODY_PARMS>(&f);
    if (!weld) return;
    weld->AreLinksBroken();
    weld->AskBaseFaces(0);
    if (const tag_list bodies = weld->AskConnectionFinderBodies(); !bodies.empty()) {
        const auto faces = weld->AskBaseFaces(bodies[0]);
        // Only a plug slot must have base faces on its first body; other kinds may answer with
        // none.
        expect(!faces.empty() || WELD__ask_feat_type_of_set2(f.ask_tag()) != Kind::plug_slot, "!faces.empty()");
    }
    weld->AskParentFaces();
    weld->IsAllowedInConnectedFaceFinder();
    weld->GetConnectionFinderFeatureType(&f);
    weld->GetConnectionFinderCenterLocation();
    weld->GetConnectionFinderWeldMatrix();
    weld->GetConnectionFinderWeldDirection();
    weld->GetConnectionFinderSaveMethodOperation();
    weld->GetConnectionFinderUseFaces();
}

static Features visible_solid_welds() {
    Features welds = features();
    // True drops the feature. A blanked body is among the reasons, which is how Weld_BlankByWeldId
    // keeps a weld out of the run, provided it is called before.
    std::erase_if(welds, [](const FEATURE_RECORD* f) {
        if (parms_of<WeldFsetParms>(f) || !Utils::ConnectionFinderIsSolidBodyWeld(f->ask_tag())) return true;
        const tag_t body = Utils::ConnectionFinderGetBodyOfWeldSolid(f);
        return !body || ES_is_blanked(body);
    });
    return welds;
}

void Weld_CffPerformUnitTest(int nExpectedFailures) {
    make_extracts_dumb();
    // Collected after the links are cut and the part is updated, so the list shows the state that
    // the finder will meet.
    const Features welds = visible_solid_welds();
    for (FEATURE_RECORD* f : welds) exercise_hooks(*f);
    // Without this, a part with no welds would pass with 0 expected failures although nothing was
    // tried.
    expect(!welds.empty(), "!welds.empty()");

    const auto destroy = [](auto* builder) { builder->Destroy(); };
    // The builder is given up through Destroy and not delete, also when an exception ends the run
    // early.
    const std::unique_ptr<WeldJA::ConnectedFaceFinderBuilder, decltype(destroy)> finder(
        OM::Factory<WeldJA::ConnectedFaceFinderBuilder>::Create(nullptr));
    tag_list tags;
    // Tags are kept for the later checks, as saving can change the features; note_failures looks
    // each one up again and copes with one that is gone.
    for (const FEATURE_RECORD* f : welds) {
        tags.push_back(f->ask_tag());
        finder->GetRetainedWelds()->Add(f->ask_tag());
    }
    finder->PerformAnalysis();
    finder->SetListFeatureSet(false); // each weld with its own faces
    // A set, because note_failures runs twice: a weld that fails in the analysis and again in
    // saving counts once.
    OM::Set failed;
    const auto note_failures = [&] {
        for (const tag_t t : tags) {
            const auto* f = OM::find_as<FEATURE_RECORD>(t);
            const auto* node = finder->GetConnectionFinder()->FindNodeByQvTag(t);
            if ((f && f->AskLastError()) || (node && node->GetWeldStatusOfNode() == WeldJA::NodeStatus::failed))
                failed.insert(t);
        }
    };
    // Taken before saving too, so that a failure of the analysis still counts if saving resets the
    // status of its node.
    note_failures();
    // The tree is saved before the builder saves, and both come before the second look at the
    // failures.
    finder->GetConnectionFinder()->SaveAllTree();
    finder->SaveWhatFits();
    note_failures();
    expect(nExpectedFailures == std::ssize(failed), "nExpectedFailures == failures");
}
