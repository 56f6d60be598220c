// Looks for the panel below the curves of a surface weld, and keeps to one side of it.
#include "weld/tools/finder/own_panel.h"
#include "host/geometry/curve.h"
#include "host/math/unit.h"
#include "host/part/in_part.h"
#include "weld/base/feature/links.h"
#include "weld/base/plates/nearest.h"
#include "weld/base/plates/placed_faces.h"
#include "weld/base/plates/utilities.h"
#include "weld/base/plates/weld_queries.h"
#include "weld/base/reconnect/covers_panel.h"
#include "weld/base/reconnect/take_faces.h"
#include "weld/base/terms/work_place.h"

namespace KYR::WeldJA {
using namespace Weld;

namespace {
struct Panel {
    tag_list faces{}; // none: it has gone
    bool is_near = true;
};
// Places on the side of the panel that is known to be the weld's, and the way out of it there.
class OwnSide {
  public:
    OwnSide(const FEATURE_RECORD& weld, const Matrix4& to_shown) {
        if (const auto way = parms_of<CoversPanel>(&weld)->AskWayOut())
            m_known.push_back({Math::apply(to_shown, (*way)[0]),
                               unit(Math::apply(to_shown, (*way)[1]) - Math::apply(to_shown, (*way)[0]))});
    }
    // Of the plate that is nearest the face on that side, which goes on from the nearest place.
    PlateHit FaceOf(const PlateHit& nearest, const PlateSearch& plates, const Point3& p) {
        if (m_known.empty()) return nearest;
        const Vector3 out = std::ranges::min(m_known, {}, [&](const Place& k) { return distance(k.point, p); }).out;
        std::vector<PlateHit> faces = plates.FacesOf(nearest.component, p);
        std::erase_if(faces, [&](const PlateHit& f) {
            return f.body != nearest.body || dot(f.normal, out) < std::cos(60 * degrees);
        });
        const PlateHit& face = faces.empty() ? nearest : std::ranges::min(faces, {}, &PlateHit::distance);
        m_known.push_back({p, face.normal});
        return face;
    }

  private:
    struct Place {
        Point3 point;
        Vector3 out;
    };
    std::vector<Place> m_known;
};
Panel panel_below(FEATURE_RECORD& weld, const tag_list& own) { // at its curves, in these components
    const auto is_own = [&](tag_t component) { return std::ranges::count(own, component) > 0; };
    const Candidates assembly;
    const PlateSearch plates(assembly, anywhere);
    const Matrix4 to_shown =
        OCC_ask_transform_of_occurrence(OCC_is_occurrence(weld.ask_tag()) ? weld.ask_tag() : UseOf(weld.ask_tag()));
    OwnSide side(weld, to_shown);
    Panel panel;
    for (const tag_t curve : parms_of<WeldParms>(&weld)->AskShownObjects())
        for (const Point3& shown : CurveEvaluator(curve).equal_points(9)) {
            const Point3 p = Math::apply(to_shown, shown);
            const auto nearest = plates.NearestFace(p, is_own);
            if (!nearest) return {};
            const PlateHit below = side.FaceOf(*nearest, plates, p);
            panel.is_near = panel.is_near && IsWithinFindingTolerance(below);
            if (!std::ranges::count(panel.faces, below.face)) panel.faces.push_back(below.face);
        }
    return panel;
}
} // namespace

bool TakeOwnPanelAgain(FEATURE_RECORD& weld, bool accept_doubts) {
    const WeldInputs inputs = parms_of<CoversPanel>(&weld) ? parms_of<WeldParms>(&weld)->Inputs() : WeldInputs{};
    if (inputs.faces.size() != 1 || !HasLostItsPicks(inputs.faces[0])) return true;
    const Panel panel = panel_below(weld, AskPartOccurrences(inputs.faces[0]->AskAllXforms()).occurrences);
    if (panel.faces.empty()) return true;
    if (!panel.is_near && !accept_doubts) return false;
    const InPartOf working(weld);
    Utils::ConnectionFinderUpdateCollectorFromFaces(panel.faces, {}, inputs.faces[0]);
    UPDATE_log_object_to_update(weld.ask_tag());
    UPDATE_do_update();
    return true;
}
} // namespace KYR::WeldJA
