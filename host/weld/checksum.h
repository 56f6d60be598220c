// Checksums of a weld: what its inputs and its body looked like when somebody last approved it, and what they look like
// now.
//
// Values are kept and compared with a relative tolerance. A hash of rounded numbers would flip at the rounding border.
#pragma once
#include "host/om/object.h"
#include <set>
#include <span>

namespace KYR {
class FEATURE_RECORD;

class ChecksumInfo : public OM::SubObject {
    using Lists = std::vector<std::vector<double>>;
    OM_BEGIN(ChecksumInfo, SubObject)
    // Two sets of each: the cached one follows the geometry, the verified one is what was approved.
    OM_MEMBER(1, Lists, m_cachedInputs)
    OM_MEMBER(2, Lists, m_verifiedInputs)
    OM_MEMBER(3, Lists, m_cachedOutputs)
    OM_MEMBER(4, Lists, m_verifiedOutputs)
    OM_MEMBER(5, Lists, m_cachedSpecific)
    OM_MEMBER(6, Lists, m_verifiedSpecific)
    OM_MEMBER(7, std::vector<std::string>, m_cachedParts)
    OM_MEMBER(8, std::vector<std::string>, m_verifiedParts)
    OM_MEMBER(9, bool, m_isVerified) // until then the first cached set counts as approved
    OM_ATTRIBUTE(10, bool, AlertFlag, m_alertFlag)
    OM_ATTRIBUTE(11, std::vector<int>, Walls, m_walls) // on which of each plate the weld lies; see weld/base/geometry
    OM_PUBLIC
    static ChecksumInfo* CreateObjectForUpdate(tag_t part = 0);

    void CacheCollectorChecksums(FEATURE_RECORD&, std::span<const tag_t> collectors, bool);
    void CacheFeatureOutputChecksums(FEATURE_RECORD&);
    void CacheConnectedPartStrings(tag_t feature);
    void CacheParentConnectedPartStrings(tag_t parent_feature);
    void CacheFeatureSpecificChecksums(Lists);
    struct Difference {
        bool otherShape = false; // not as many lists, or not as many values, as were approved
        std::vector<bool> same;  // one for each list
    };
    Difference CompareFeatureSpecificChecksums() const;
    void UpdateVerifiedChecksums();            // what is cached now is approved
    void Reset() { set(m_isVerified, false); } // what is cached next will be
    // Logs the codes on the feature; the alert flag also says that inputs, body or connected parts are not as approved.
    void ProcessAlertMessages(const std::set<int>& codes, FEATURE_RECORD&);
    std::vector<std::string> GetFeatureChecksums(bool inputs, bool outputs) const;
};
} // namespace KYR
