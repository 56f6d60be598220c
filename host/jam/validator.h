// Validators print what a script has made into the test output, to be compared with an earlier run.
#pragma once
#include "host/om/object.h"

namespace KYR::TestUtils {
class BaseValidator : public OM::TaggedObject {
    OM_BEGIN(BaseValidator, TaggedObject)
    OM_MEMBER(1, int, m_version, -1) // of the form that it prints; below 0: not set
    OM_MEMBER(2, OM::Ref<OM::Object>, m_object)
    OM_PUBLIC
    void InitFromObject(tag_t);
    int GetVersion() const { return m_version; }
    virtual void SetVersion(int version) { set(m_version, version); }
    virtual int GetCurrentVersion() const { return -1; }
    virtual void PrintTestData() { PrintPartName(); }
    virtual void PrintPartName();
};
} // namespace KYR::TestUtils

std::string COLOR_ask_color_label(int colour); // only the two ends of the palette have one
