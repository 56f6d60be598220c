// Collecting the welds to print, and the frames round them.
#include "weld/entry/validators/validators.h"
#include "host/jam/test_print.h"
#include "host/system/library.h"
#include "weld/base/plates/inventory.h"

OM_REGISTER(KYR::Weld::BaseValidator, (1u << 31) + 4, KYR::OM::builder | KYR::OM::abstract_class,
            "KYR::Weld::BaseValidator", 0)
OM_REGISTER_BUILDER(KYR::Weld::WeldBaseValidator, 0)
OM_REGISTER_BUILDER(KYR::Weld::WeldCollectionValidator, 2)

namespace KYR::Weld {
static std::size_t place(int index) {
    // The test must precede the cast, which would turn -1 into a huge unsigned number.
    if (index < 0) ERROR_raise(Fault::index_out_of_range);
    return static_cast<std::size_t>(index);
}

// Sets no version. WeldBaseValidator adds that in its override, while a collection leaves it to
// its caller.
void BaseValidator::Initialize(tag_t object, double absolute, double relative, bool is_absolute) {
    InitFromObject(object);
    SetAbsoluteTolerance(absolute);
    SetRelativeTolerance(relative);
    SetIsAbsoluteTolerance(is_absolute);
}
void BaseValidator::PrintTestData() {
    Super::PrintTestData();
    // Both derived classes call this through Super before they print, so a missing version is
    // reported before any weld appears.
    if (GetVersion() < 0)
        ERROR_assertion_failed("Attempt to print validator output without first setting the version.");
}
IXMLPrinter& BaseValidator::GetXMLPrinter() {
    // One printer serves all validators. It is made on first use and can be shared because it
    // holds no state.
    static JaXmlPrinter printer;
    return printer;
}
void BaseValidator::SetObjectsLength(int length) {
    log();
    m_weldObjects.resize(place(length));
}
tag_t BaseValidator::GetIthObject(int i) const { return at(m_weldObjects, place(i)).tag; }
void BaseValidator::SetIthObject(int i, tag_t t) { set_at(m_weldObjects, place(i), OM::Tag{t}); }

void WeldBaseValidator::Initialize(tag_t object, double absolute, double relative, bool is_absolute) {
    Super::Initialize(object, absolute, relative, is_absolute);
    // The collection creates this validator itself, and setting the version here lets it pass the
    // check in PrintTestData with no further step.
    SetVersion(GetCurrentVersion());
}
void WeldBaseValidator::PrintTestData() {
    Super::PrintTestData();
    // This frame is printed even when the list is empty.
    JAM::JAM_test_print_method_start("Weld Objects Info");
    for (const OM::Tag& weld : m_weldObjects) {
        // The label is made once and used for both ends of the frame, so the two match.
        const std::string label = OM::UserObjectName::Get(weld.tag) + " Attributes Info";
        JAM::JAM_test_print_method_start(label);
        // A weld that Validate passes over still leaves its labelled frame, with nothing inside.
        WeldValidate(weld.tag, {m_absoluteTolerance, m_relativeTolerance, m_isAbsoluteTolerance})
            .Validate(GetXMLPrinter());
        JAM::JAM_test_print_method_end(label);
    }
    JAM::JAM_test_print_method_end("Weld Objects Info");
}

void WeldCollectionValidator::PrintTestData() {
    Super::PrintTestData();
    // Each validator prints its own objects and checks its own version. Empty places in the list
    // are passed over.
    for (Weld::BaseValidator* each : m_validators)
        if (each) each->PrintTestData();
}
void WeldCollectionValidator::PopulateValidators() {
    WeldBaseValidator* of_welds = nullptr;
    // Looks for a WeldBaseValidator that is already in the list and adds to the first one found.
    // The cast gives null for empty places and for other classes.
    for (Weld::BaseValidator* each : m_validators)
        if (!of_welds) of_welds = dynamic_cast<WeldBaseValidator*>(each);
    for (const tag_t weld : GetWeldsInAssembly({.features = true})) {
        if (!IsFeatureNeeded(weld)) continue;
        // The validator is made when the first wanted weld turns up, so a mask that matches
        // nothing leaves the list as it was. It gets a copy of the tolerances, and later changes
        // to those of the collection do not reach it.
        if (!of_welds) {
            of_welds = OM::create<WeldBaseValidator>();
            of_welds->Initialize(weld, m_absoluteTolerance, m_relativeTolerance, m_isAbsoluteTolerance);
            // The collection owns the validator from here on, and of_welds remains a plain pointer
            // for the rest of the loop.
            SetIthValidator(GetValidatorLength(), of_welds);
        }
        of_welds->SetIthObject(of_welds->GetObjectsLength(), weld);
    }
}
void WeldCollectionValidator::SetValidatorLength(int length) {
    // Validators past the new length are destroyed while the list still holds them: going from 3
    // to 1 destroys numbers 1 and 2. When the list grows the loop does nothing.
    for (std::size_t i = place(length); i < m_validators.size(); ++i) OM::destroy(m_validators[i]);
    log();
    m_validators.resize(place(length));
}
BaseValidator* WeldCollectionValidator::GetIthValidator(int i) const { return at(m_validators, place(i)); }
// The list takes over the validator, so the caller must not destroy it afterwards.
void WeldCollectionValidator::SetIthValidator(int i, Weld::BaseValidator* validator) {
    set_at(m_validators, place(i), OM::Owned<Weld::BaseValidator>(validator));
}
// The caller owns the result and still has to set tolerances, version and mask before printing.
WeldCollectionValidator* WeldCollectionValidatorFactory::FromObject(tag_t t) {
    auto* collection = OM::create<WeldCollectionValidator>();
    collection->InitFromObject(t);
    return collection;
}

namespace {
struct WeldJaTestUtilsImpl : WeldJaTestUtils {
    WeldCollectionValidator* CreateCollectionValidator(tag_t t) const override {
        return WeldCollectionValidatorFactory::FromObject(t);
    }
    std::vector<tag_t> GetPopulatedValidators(tag_t t) const override {
        auto* collection = OM::find_as<WeldCollectionValidator>(t);
        if (!collection) return {};
        // Each call populates again, so asking twice for the same collection adds its welds twice.
        collection->PopulateValidators();
        std::vector<tag_t> tags;
        for (const auto& each : collection->GetValidatorsRange()) tags.push_back(each.tag);
        return tags;
    }
} test_utils;
// Runs when the library's static objects are constructed. The object it publishes is defined above
// it in the same file and so exists by then. The cast publishes it as the interface, not as this
// private type.
const System::LibraryCallbackRegistrant published(static_cast<WeldJaTestUtils*>(&test_utils));
} // namespace
} // namespace KYR::Weld
