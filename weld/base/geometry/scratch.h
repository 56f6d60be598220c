// A host curve that belongs to whoever holds this, and goes with it: what Owned is for kernel entities.
#pragma once
#include "host/om/object.h"

namespace KYR::Weld {
class ScratchCurve {
  public:
    ScratchCurve() = default;
    explicit ScratchCurve(tag_t t) : m_curve(t) {}
    ScratchCurve(ScratchCurve&& o) noexcept : m_curve(o.release()) {}
    ScratchCurve& operator=(ScratchCurve&& o) noexcept {
        std::swap(m_curve, o.m_curve);
        return *this;
    }
    ~ScratchCurve() { OM::destroy(OM::find(m_curve)); } // one that was rolled back is skipped

    operator tag_t() const { return m_curve; }
    tag_t release() { return std::exchange(m_curve, 0); }

  private:
    tag_t m_curve = 0;
};
using ScratchCurves = std::vector<ScratchCurve>;
inline std::vector<tag_t> TagsOf(const ScratchCurves& curves) { return {curves.begin(), curves.end()}; }
} // namespace KYR::Weld
