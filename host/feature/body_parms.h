// Parameters of features that make bodies: they keep what the labels of their faces stand for.
#pragma once
#include "host/feature/record.h"

namespace KYR {
struct LabelEntry { // what a label number of the feature's faces stands for
    int number;
    std::vector<tag_t> origins;
};

class DIEDES_BODY_PARMS : public FEATURE_PARMS {
    OM_BEGIN(DIEDES_BODY_PARMS, FEATURE_PARMS)
    OM_MEMBER(1, std::vector<int>, m_labelNumbers)
    OM_MEMBER(2, std::vector<std::vector<OM::Tag>>, m_labelOrigins)
    OM_PUBLIC
    std::vector<LabelEntry> GetLabelTable() const;
    void SetLabelTable(const std::vector<LabelEntry>&);
};
} // namespace KYR
