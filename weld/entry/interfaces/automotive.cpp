// What the host's automotive code asks of the module. Each answer is that of a function of the floors below.
#include "host/system/text.h"
#include "host/weld/iweldautomotiveutils.h"
#include "weld/base/characteristics/builder.h"
#include "weld/base/feature/feature_set.h"
#include "weld/base/feature/titled_parts.h"
#include "weld/base/geometry/body_queries.h"
#include "weld/base/geometry/selections.h"
#include "weld/base/plates/inventory.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/preferences/defaults.h"
#include "weld/base/preferences/part_preferences.h"
#include "weld/entry/exports/geometry.h"
#include "weld/kinds/mark/point_mark.h"
#include "weld/kinds/surface/feature.h"

namespace KYR::Automotive {
using namespace Weld;

// Adapts weld functions to the interface through which the host's automotive code calls them. The
// overrides hold no state: they turn null pointers into empty lists, unpack results into reference
// parameters and pass the remaining arguments on. A single static instance is published when the
// library's statics are initialised, so calls from the host arrive at that one object. Because
// several overrides share their name with the function they call, those calls are qualified with
// the namespace.
class WeldAutomotiveUtilsImpl final : public IWeldAutomotiveUtils {
    // ---- welds and their objects
    void GetSurfaceWeldOutputCurves(const SurfaceWeld* weld, tag_list& curves) override {
        // The assignment happens in both cases, so a null weld also clears whatever the caller had
        // in the list.
        curves = weld ? weld->GetOutputCurves() : tag_list{};
    }
    bool IsJointmarkElement(const FEATURE_RECORD* f) override { return JointmarkElementParms::IsJointmarkElement(f); }
    bool IsWeldFeatureSet(const FEATURE_RECORD* f) override { return parms_of<WeldFsetParms>(f); }
    void AskPointMarkDisplayObjects(const PointMarkPoint* mark, tag_list& objects) override {
        objects = mark ? mark->AskPointMarkDisplayObjects() : tag_list{};
    }
    tag_t GetJointmarkElementSymbol(const JointmarkElementParms& e, tag_t& symbol) override {
        return symbol = e.GetSymbol();
    }
    tag_t GetJointmarkElementPoint(const JointmarkElementParms& e, tag_t& point) override {
        return point = e.GetPoint();
    }
    void UpdatePointMarkDisplayInAssembly(bool show_solids) override {
        Utils::UpdatePointMarkDisplayInAssembly(show_solids);
    }
    void GetWeldsInPart(tag_t part, const std::set<int>& categories, const WantedObjects& w, tag_list& out) override {
        // Nothing here clears the list first, unlike the overrides that assign their result.
        AppendWeldsInPart(part, categories,
                          {.features = w.features, .solids = w.solids, .curves = w.curves, .points = w.points}, out);
    }
    void CopyCharacteristicsInheritance(WeldJA::CharacteristicsBuilder* builder,
                                        const CharacteristicsInherit* from) override {
        // Without a builder nothing happens. Without a source the builder is given nullptr, which
        // replaces its inheritance; otherwise it gets a clone made for it and not the source
        // itself.
        if (builder) builder->SetOwningFeatureInheritance(from ? from->Clone(*builder) : nullptr);
    }

    // ---- connected parts
    tag_list GetFaceOccurrencesCollector(tag_t collector, tag_t part) override {
        tag_list faces;
        for (const tag_t face : FILLWELD_ask_collector_faces(collector).faces) {
            const bool is_own = PART_ask_part_of_object(face) == part;
            // A face of the part itself is taken as it is. For a face of another part, its
            // occurrence is remapped to the given part, and a zero tag from that drops the face
            // from the answer.
            if (const tag_t seen = is_own ? face : OCC_remap_occurrence(DIEDES_UTILS_OCC_ask_occ_of_tag(face), part))
                faces.push_back(seen);
        }
        return faces;
    }
    void AskConnectedPartTitles(int version, tag_t t, std::vector<std::string>& titles) override {
        constexpr int first_in_order = 12000;
        const auto append = [&](const auto& found) { titles.insert(titles.end(), found.begin(), found.end()); };
        // Version 12000 and above takes the first function, 11999 still the second. Both results
        // go behind the titles that the caller already has. The qualifier is needed because the
        // plain name would find this member and hide the function.
        if (version >= first_in_order)
            append(Weld::AskConnectedPartTitles(t));
        else
            append(AskConnectedPartTitleValues(t));
    }
    void AssignJointConnectedPartAttributes(const std::string& title, tag_t joint) override {
        // A lambda and not a stored value, because the preference has to be read again after it
        // has been populated. A title of nothing but blanks counts as empty.
        const auto is_blank = [] { return STR_trim(WELD_ask_pref_conn_part_num_title()).empty(); };
        if (is_blank()) WELD_pref_populate_udo_data();
        auto* f = OM::find_as<FEATURE_RECORD>(joint);
        // If the title is still blank after populating, or the joint has no generic body parms,
        // nothing is assigned.
        if (!is_blank() && parms_of<DIEDES_GENERIC_BODY_PARMS>(f)) Utils::AssignJointConnectedPartAttributes(title, *f);
    }
    void AssignConnectedPartTitleAttributes(int kind, const std::string& title, tag_t weld, int minimum,
                                            tag_t target) override {
        AssignConnectedPartTitleAttributes(kind, title, weld, minimum, target, false);
    }
    void AssignConnectedPartTitleAttributes(int kind, const std::string& title, tag_t weld, int minimum, tag_t target,
                                            bool sort) override {
        // The cast checks nothing, so kind must already be the number of a Family value.
        Utils::AssignConnectedPartTitleAttributes(static_cast<Family>(kind), title, weld, minimum, target, sort);
    }

    // ---- geometry
    int SewBodies(int error_mode, BV_span bodies, double tol, BV_ENTITY_t& sewn) override {
        const Utils::SewnBody result = Utils::SewBodies(error_mode, bodies, tol);
        // The body is handed over whatever the code is, so callers have to look at the code before
        // they use it.
        sewn = result.body;
        return result.code;
    }
    int PatchSheetBodyOpenings(int flags, bool all_loops, double max_width, double tol, BV_ENTITY_t sheet) override {
        return Utils::PatchSheetBodyOpenings(flags, all_loops, max_width, tol, sheet);
    }
    int FillSheetBodyHoles(double max_size, BV_span edges, double tol, double angle, BV_ENTITY_t sheet) override {
        return Utils::FillSheetBodyHoles(max_size, edges, tol, angle, sheet);
    }
    bool AskBoundingBox(tag_t t, Point3& centre, Matrix3& orientation) override {
        const auto box = Utils::AskBoundingBox(t);
        // On false, centre and orientation keep the values that the caller gave them.
        if (!box) return false;
        centre = box->centre;
        orientation = box->orientation;
        return true;
    }
    bool AskNonManifoldVertices(BV_ENTITY_t body, std::set<BV_ENTITY_t>& vertices) override {
        // The old contents of the set are replaced even when the answer is false.
        vertices = Utils::AskNonManifoldVertices(body);
        return !vertices.empty();
    }

    // ---- preferences
    double AskArcWeldGridTopDisplay() override { return WELD_ask_pref_arc_weld_grid_top_disp(); }
    double AskArcWeldGridEndCapDisplay() override { return WELD_ask_pref_arc_weld_grid_endcap_disp(); }
    int InitializePreferences() override { return WELD_prf_initialize(); }
    int PopulatePreferenceObject(bool) override {
        WELD_pref_populate_udo_data();
        return 0;
    }
    int AskWeldObjectLayer() override { return WELD_ask_pref_weld_object_layer(); }
    int AskDatumObjectLayer() override { return WELD_datum_ask_object_layer(); }
};

// Must stay above the registrant: statics of one file are built in order of definition and
// destroyed in reverse, so the object outlives its registration.
static WeldAutomotiveUtilsImpl implementation;
static const System::LibraryCallbackRegistrant published(static_cast<IWeldAutomotiveUtils*>(&implementation));
} // namespace KYR::Automotive
