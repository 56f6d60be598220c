#include "host/feature/open_rims.h"
#include "host/feature/plate_faces.h"
#include "host/geometry/curve.h"
#include "host/math/unit.h"
#include <algorithm>
#include <array>
#include <cmath>

namespace {
constexpr int looks = 24; // round a place on an edge
constexpr double step = 360. / looks;
constexpr int nothing = -1;

struct Solid : PlateFaces {
    tag_t body;
    explicit Solid(tag_t body) : PlateFaces(body), body(body) {}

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
    Vector3 along;
    int first, count, before, after; // its looks, and the plates at its ends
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
        std::optional<Gap> open;
        const auto close = [&] {
            if (rim && rim->to - rim->from > 0.999 * least) rims.push_back(*rim);
            rim.reset();
        };
        for (int i = 0; i < parts; ++i) {
            const double t = curve.parameter_at((i + 0.5) / parts * length);
            const Point3 p = curve.at(t).point;
            if (!is_joint(own, p))
                open.reset();
            else if (const Vector3 along = curve.tangent(t); open && goes_on(*open, p, along))
                find_faces(*open, own, p);
            else
                open = look_round(own, p, along);
            if (!open || !rim || open->side != rim->side || open->other != rim->other) close();
            if (!open) continue;
            if (!rim) rim = OpenRim{edge, i * length / parts, 0, open->side, open->other, open->angle};
            rim->to = (i + 1) * length / parts;
        }
        close();
    }
    Vector3 way(const Vector3& along, double look) const {
        const Vector3 x = VEC3_ask_perpendicular(along), y = cross(along, x);
        const double angle = (look + 0.37) * step * degrees;
        return (x * std::cos(angle) + y * std::sin(angle)) * m_reach;
    }
    int plate_at(const Point3& p) const {
        const auto in = std::ranges::find_if(m_plates, [&](const Solid& plate) { return plate.contains(p); });
        return in == m_plates.end() ? nothing : int(in - m_plates.begin());
    }
    bool is_joint(int own, const Point3& p) const { // that no weld fills
        for (int i = 0; i < int(m_plates.size()); ++i)
            if (i != own && m_plates[i].touches(p, m_gap))
                return std::ranges::none_of(m_welds, [&](const Solid& weld) { return weld.touches(p, m_gap); });
        return false;
    }
    // Along a straight edge mostly nothing changes: a few looks tell.
    bool goes_on(const Gap& gap, const Point3& p, const Vector3& along) const {
        const auto seen = [&](int look) { return plate_at(p + way(along, look)); };
        return length(along - gap.along) < 1e-9 && seen(gap.first - 1) == gap.before && seen(gap.first) == nothing &&
               seen(gap.first + gap.count / 2) == nothing && seen(gap.first + gap.count - 1) == nothing &&
               seen(gap.first + gap.count) == gap.after;
    }
    void find_faces(Gap& gap, int own, const Point3& p) const {
        gap.side = m_plates[gap.before].face_at(p + way(gap.along, gap.first - 0.5));
        gap.other = m_plates[gap.after].face_at(p + way(gap.along, gap.first + gap.count - 0.5));
        if (gap.after == own) std::swap(gap.side, gap.other);
    }
    std::optional<Gap> look_round(int own, const Point3& p, const Vector3& along) const {
        std::array<int, looks> seen;
        for (int i = 0; i < looks; ++i) seen[i] = plate_at(p + way(along, i));
        std::optional<Gap> widest;
        for (int i = 0; i < looks; ++i) {
            const int before = seen[(i + looks - 1) % looks];
            if (seen[i] != nothing || before == nothing) continue;
            int count = 1;
            while (seen[(i + count) % looks] == nothing) ++count;
            const int after = seen[(i + count) % looks];
            if (before == after || (before != own && after != own) || (widest && widest->count >= count)) continue;
            widest = Gap{{}, {}, count * step, along, i, count, before, after};
        }
        if (widest) find_faces(*widest, own, p);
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
