// Texts of annotations. "<X0.2@p12>" in a text shows the value of the expression p12 with two decimals, "<X@p12>" as it
// is; the value is read each time that the text is shown.
#pragma once
#include "host/part/entity.h"
#include <span>

namespace KYR::Annot {
// Stands for an attribute of an object, whatever its type. Lengths are in the units of the part.
class AttributeExpression : public OM::TaggedObject {
    OM_BEGIN(AttributeExpression, TaggedObject)
    OM_ATTRIBUTE(1, OM::Ref<ENTITY>, Object, m_object)
    OM_ATTRIBUTE(2, std::string, Title, m_title)
    OM_PUBLIC
    std::string GetLHS() const;                  // its name in texts
    std::optional<Attr::Value> AskValue() const; // an empty text while the object lacks it; nothing: the object is gone
    bool is_condemned() const override { return true; }
};
// Made on the first request, in the part of the object, which may get the attribute later; it goes with the next update
// unless a text names it. Null without an object.
AttributeExpression* FindAttributeExpression(tag_t object, const std::string& title);
std::vector<tag_t> AskAttributeExpressions(tag_t part, std::span<const std::string> text); // that the text names

std::string DisplayedText(tag_t part, const std::string& line); // "?" for what has no value
std::string TypedText(tag_t part, const std::string& line);     // "[0.2@Title]" for what shows an attribute

bool ShowsLostAttribute(tag_t part, const std::string& line); // of an object that is gone, or of another part

// Formulas are known on a floor above this one, which says here how they are read.
using FormulaReader = std::optional<double> (*)(tag_t part, const std::string& name);
void SetFormulaReader(FormulaReader);
} // namespace KYR::Annot

bool ANN_TEXT_preprocess_text(std::span<const std::string> lines); // every reference in them has its end
