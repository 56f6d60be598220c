#include "host/feature/open_rims.h"
#include "host/geometry/curve.h"
#include "host/geometry/faces.h"
#include "host/math/unit.h"
#include "host/part/body.h"
#include "host/part/measure.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace {
constexpr int looks = 24; // round a place on an edge
constexpr double step = 360. / looks;
constexpr int nothing = -1;

struct Solid {
    tag_t body;
    tag_list faces;
    FaceFinder finder;
    Box3 box;
    explicit Solid(tag_t body)
        : body(body), faces(ES_solid_ask_faces(body)), finder(tag_span(faces)), box(ES_ask_box(body)) {}

    bool is_near(const Point3& p, double reach) const {
        return p.x > box.lo.x - reach && p.x < box.hi.x + reach && p.y > box.lo.y - reach && p.y < box.hi.y + reach &&
               p.z > box.lo.z - reach && p.z < box.hi.z + reach;
    }
    bool contains(const Point3& p) const { // by a look in a direction that hardly any edge has
        static const Vector3 askew = KYR::Math::unit({0.3127, 0.4759, 0.8219});
        if (!is_near(p, 0)) return false;
        const std::vector<FaceHit> hits = finder.ray(p, askew);
        return !hits.empty() && dot(hits[0].normal, askew) > 0;
    }
    bool touches(const Point3& p, double gap) const { return is_near(p, gap) && finder.nearest(p, gap); }
    tag_t face_at(const Point3& p) const { return faces[finder.nearest(p)->index]; }
};

struct Gap { // between two plates, as seen from a place on an edge of the first
    tag_t side, other;
    double angle;
};
class Rims {
  public:
    Rims(tag_span plates, tag_span welds, double reach, double gap)
        : m_reach(reach), m_gap(gap), m_plates(plates.begin(), plates.end()), m_welds(welds.begin(), welds.end()) {}
    void follow(tag_t edge, double least, std::vector<OpenRim>& rims) const {
        const tag_t body = ES_solid_ask_body(edge);
        const auto own = std::ranges::find(m_plates, body, &Solid::body);
        if (own != m_plates.end()) follow(int(own - m_plates.begin()), edge, least, rims);
    }

  private:
    double m_reach, m_gap;
    std::vector<Solid> m_plates, m_welds;

    void follow(int own, tag_t edge, double least, std::vector<OpenRim>& rims) const {
        const CurveEvaluator curve(edge);
        const double length = curve.length();
        if (length < least) return;
        const int parts = std::max(3, int(std::ceil(3 * length / least)));
        std::optional<OpenRim> rim;
        const auto close = [&] {
            if (rim && rim->to - rim->from > 0.999 * least) rims.push_back(*rim);
            rim.reset();
        };
        for (int i = 0; i < parts; ++i) {
            const double t = curve.parameter_at((i + 0.5) / parts * length);
            const auto open = look_round(own, curve.at(t).point, curve.tangent(t));
            if (!open || !rim || open->side != rim->side || open->other != rim->other) close();
            if (!open) continue;
            if (!rim) rim = OpenRim{edge, i * length / parts, 0, open->side, open->other, open->angle};
            rim->to = (i + 1) * length / parts;
        }
        close();
    }
    std::optional<Gap> look_round(int own, const Point3& p, const Vector3& along) const {
        std::vector<int> near;
        bool is_touched = false;
        for (int i = 0; i < int(m_plates.size()); ++i) {
            if (!m_plates[i].is_near(p, m_reach)) continue;
            near.push_back(i);
            is_touched = is_touched || (i != own && m_plates[i].touches(p, m_gap));
        }
        if (!is_touched || std::ranges::any_of(m_welds, [&](const Solid& weld) { return weld.touches(p, m_gap); }))
            return {};
        const Vector3 x = VEC3_ask_perpendicular(along), y = cross(along, x);
        const auto way = [&](double look) {
            const double angle = (look + 0.37) * step * std::numbers::pi / 180;
            return x * std::cos(angle) + y * std::sin(angle);
        };
        std::array<int, looks> seen;
        for (int i = 0; i < looks; ++i) {
            const Point3 place = p + way(i) * m_reach;
            const auto in = std::ranges::find_if(near, [&](int plate) { return m_plates[plate].contains(place); });
            seen[i] = in == near.end() ? nothing : *in;
        }
        std::optional<Gap> widest;
        for (int i = 0; i < looks; ++i) {
            const int before = seen[(i + looks - 1) % looks];
            if (seen[i] != nothing || before == nothing) continue;
            int count = 1;
            while (seen[(i + count) % looks] == nothing) ++count;
            const int after = seen[(i + count) % looks];
            if (before == after || (before != own && after != own)) continue;
            if (widest && widest->angle >= count * step) continue;
            const tag_t first = m_plates[before].face_at(p + way(i - 0.5) * m_reach);
            const tag_t last = m_plates[after].face_at(p + way(i + count - 0.5) * m_reach);
            widest = Gap{before == own ? first : last, before == own ? last : first, count * step};
        }
        return widest;
    }
};
} // namespace

std::vector<OpenRim> PLATE_ask_open_rims(tag_span edges, tag_span plates, tag_span welds, const RimSizes& sizes) {
    const Rims rims(plates, welds, sizes.reach, sizes.gap);
    std::vector<OpenRim> found;
    for (const tag_t edge : edges) rims.follow(edge, sizes.least, found);
    return found;
}
