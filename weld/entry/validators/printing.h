// One weld in the test output. Stored outputs hold these names in this order, so none of them may change.
#pragma once
#include "host/system/tag.h"
#include <string>

namespace KYR::Weld {
namespace ValidatorKind {
// Each kind has a bit of its own, so a caller can ask for several at once: 0x3 selects fillets and
// grooves. Scripts pass these numbers as their mask, so existing values must stay. The two datum
// kinds are in neither group below, which leaves them with counts only. A new kind needs an unused
// bit, and a place in one group if its children are to be listed.
enum : int {
    fillet = 0x1,
    groove = 0x2,
    point_mark = 0x4,
    jointmark = 0x8,
    plug_slot = 0x10,
    user_defined = 0x20,
    bead = 0x40,
    fill = 0x80,
    joint = 0x100,
    pipe_joint = 0x200,
    surface = 0x400,
    datum_surface = 0x800,
    datum_pin = 0x1000,
    transform = 0x2000,
    with_bodies = fillet | groove | point_mark | plug_slot | user_defined | bead | fill | transform,
    with_curves = jointmark | joint | pipe_joint | surface
};
}
int GetValidatorKindMask(tag_t feature); // one bit; 0 for what is not printed

struct IXMLPrinter {
    virtual ~IXMLPrinter() = default;
    virtual void PrintLogical(const std::string& name, bool) = 0;
    // The flag says how the tolerance is meant: as a plain deviation when true, as a share of the
    // value when false.
    virtual void PrintDouble(const std::string& name, double tolerance, bool absolute, double) = 0;
    virtual void PrintText(const std::string& name, const std::string&) = 0;
    virtual void PrintTag(const std::string& name, tag_t) = 0;
    virtual void PrintString(const std::string& name, const std::string&) = 0;
    virtual void PrintInt(const std::string& name, int) = 0;
    virtual void PrintEnum(const std::string& name, const std::string& member) = 0;
};
struct JaXmlPrinter : IXMLPrinter { // each value in a method of its own name
    void PrintLogical(const std::string& name, bool) override;
    void PrintDouble(const std::string& name, double tolerance, bool absolute, double) override;
    void PrintText(const std::string& name, const std::string&) override;
    void PrintTag(const std::string& name, tag_t) override;
    void PrintString(const std::string& name, const std::string&) override;
    void PrintInt(const std::string& name, int) override;
    void PrintEnum(const std::string& name, const std::string& member) override;
};

struct IValidate {
    virtual ~IValidate() = default;
    virtual void Validate(IXMLPrinter&) = 0;
};
// Keeps the tag and looks the record up again in each Validate. A tag that GetValidatorKindMask
// answers with 0 is accepted here and prints nothing.
class WeldValidate : public IValidate {
  public:
    // Both numbers are needed even when is_absolute is false, since values near zero fall back to
    // the absolute one.
    struct Tolerances {
        double absolute, relative;
        bool is_absolute;
    };
    WeldValidate(tag_t weld, Tolerances tolerances) : m_weld(weld), m_tolerances(tolerances) {}
    void Validate(IXMLPrinter&) override;

  private:
    tag_t m_weld;
    Tolerances m_tolerances;
};
} // namespace KYR::Weld
