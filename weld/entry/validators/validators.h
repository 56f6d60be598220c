// The validators by which the host's journal tests print the welds of the work part in a fixed form.
#pragma once
#include "host/jam/validator.h"
#include "weld/entry/validators/printing.h"

namespace KYR::Weld {
class BaseValidator : public TestUtils::BaseValidator {
    OM_BEGIN(BaseValidator, TestUtils::BaseValidator)
    OM_JOURNAL_CLASS("QVOpen.WeldBaseValidator")
    OM_ATTRIBUTE(0, double, AbsoluteTolerance, m_absoluteTolerance, 0.0254)
    OM_ATTRIBUTE(1, double, RelativeTolerance, m_relativeTolerance, 0.01)
    OM_MEMBER(2, std::vector<OM::Tag>, m_weldObjects)
    OM_ATTRIBUTE(3, bool, IsAbsoluteTolerance, m_isAbsoluteTolerance)
    OM_PUBLIC
    virtual void Initialize(tag_t object, double absolute, double relative, bool is_absolute);
    void PrintTestData() override;
    static IXMLPrinter& GetXMLPrinter();

    // An index equal to the length appends; a larger one raises 201.
    int GetObjectsLength() const { return static_cast<int>(m_weldObjects.size()); }
    void SetObjectsLength(int);
    tag_t GetIthObject(int) const;
    void SetIthObject(int, tag_t);
    std::span<const OM::Tag> GetWeldObjectsRange() const { return m_weldObjects; }
};

class WeldBaseValidator : public BaseValidator { // prints its objects
    OM_BEGIN(WeldBaseValidator, Weld::BaseValidator)
    OM_PUBLIC
    int GetCurrentVersion() const override { return 0; }
    void Initialize(tag_t object, double absolute, double relative, bool is_absolute) override;
    void PrintTestData() override;
};

class WeldCollectionValidator : public BaseValidator { // finds the welds of some kinds
    OM_BEGIN(WeldCollectionValidator, Weld::BaseValidator)
    OM_MEMBER(0, std::vector<OM::Owned<Weld::BaseValidator>>, m_validators)
    OM_ATTRIBUTE(1, int, FeatMask, m_featMask) // of ValidatorKind
    OM_PUBLIC
    int GetCurrentVersion() const override { return 0; }
    void PrintTestData() override;
    bool IsFeatureNeeded(tag_t feature) const { return GetValidatorKindMask(feature) & m_featMask; }
    void PopulateValidators(); // a second time lists each weld twice

    int GetValidatorLength() const { return static_cast<int>(m_validators.size()); }
    void SetValidatorLength(int);
    Weld::BaseValidator* GetIthValidator(int) const;
    void SetIthValidator(int, Weld::BaseValidator*);
    std::span<const OM::Owned<Weld::BaseValidator>> GetValidatorsRange() const { return m_validators; }
};
struct WeldCollectionValidatorFactory {
    static WeldCollectionValidator* FromObject(tag_t);
};

struct WeldJaTestUtils { // published for the host's test framework
    virtual ~WeldJaTestUtils() = default;
    virtual WeldCollectionValidator* CreateCollectionValidator(tag_t) const = 0;
    virtual std::vector<tag_t> GetPopulatedValidators(tag_t collection) const = 0; // empty for anything else
};
} // namespace KYR::Weld
