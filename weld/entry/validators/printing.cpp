// A weld is printed with its attributes and looks, then its bodies, its other objects and its parents.
#include "weld/entry/validators/printing.h"
#include "host/feature/fset.h"
#include "host/jam/test_print.h"
#include "host/jam/validator.h"
#include "host/part/display.h"
#include "host/part/entity_form.h"
#include "host/part/unit.h"
#include "weld/entry/manager/appearance.h"
#include "weld/kinds/datum/feature.h"
#include "weld/kinds/joint/joint_split.h"
#include "weld/kinds/mark/point_mark.h"
#include <fmt/format.h>

namespace KYR::Weld {
using JAM::JAM_test_print_method_start, JAM::JAM_test_print_method_end, JAM::JAM_test_print_param,
    JAM::JAM_test_print_param_enum, JAM::JAM_test_print_tag_start, JAM::JAM_test_print_tag_end;

// The first test that holds decides, so the order matters. A point mark also passes the jointmark
// test and is told apart inside it, and datums and pipe joints are caught before the table can
// give them the bit of their general kind. A tag without weld parameters gives 0.
int GetValidatorKindMask(tag_t t) {
    const auto* f = OM::find_as<FEATURE_RECORD>(t);
    const auto* weld = parms_of<WeldParms>(f);
    // Groups and compound welds give 0, so Validate prints nothing for them and
    // WeldCollectionValidator never collects them.
    if (!weld || FSET_frec_is_a_group(f) || weld->Has(compound)) return 0;
    if (IsJointmarkElement(f))
        return PointMarkPoint::IsPointMarkPoint(f) ? ValidatorKind::point_mark : ValidatorKind::jointmark;
    if (DatumParms::IsDatumSurface(f)) return ValidatorKind::datum_surface;
    if (DatumParms::IsDatumPin(f)) return ValidatorKind::datum_pin;
    if (JointSplit::IsPipeJoint(f)) return ValidatorKind::pipe_joint;
    // A kind that has no row here falls through to 0 and stays out of the output. A new kind
    // therefore needs a row here as well as a bit in ValidatorKind.
    constexpr std::pair<int, int> bits[] = {
        {Kind::fillet, ValidatorKind::fillet},       {Kind::groove, ValidatorKind::groove},
        {Kind::plug_slot, ValidatorKind::plug_slot}, {Kind::user_defined, ValidatorKind::user_defined},
        {Kind::bead, ValidatorKind::bead},           {Kind::fill, ValidatorKind::fill},
        {Kind::joint, ValidatorKind::joint},         {Kind::surface, ValidatorKind::surface},
        {Kind::transform, ValidatorKind::transform}};
    for (const auto& [kind, bit] : bits)
        if (kind == weld->Traits().kind) return bit;
    return 0;
}

// ---- the printer --------------------------------------------------------------------------------------------------

constexpr int as_result = 0, as_output = 1;

// The value travels as a result inside a method of the same name. Tolerance 0 and absolute true
// are the defaults for values that are compared exactly; only PrintDouble passes its own.
static void print(const std::string& name, const JAM::Value& v, double tolerance = 0, bool absolute = true) {
    JAM_test_print_method_start(name);
    JAM_test_print_param(name, v, as_result, tolerance, absolute);
    JAM_test_print_method_end(name);
}
void JaXmlPrinter::PrintLogical(const std::string& name, bool v) { print(name, v); }
void JaXmlPrinter::PrintDouble(const std::string& name, double tolerance, bool absolute, double v) {
    print(name, v, tolerance, absolute);
}
void JaXmlPrinter::PrintText(const std::string& name, const std::string& v) { print(name, v); }
void JaXmlPrinter::PrintTag(const std::string& name, tag_t v) { print(name, JAM::Tag{v}); }
void JaXmlPrinter::PrintString(const std::string& name, const std::string& v) { print(name, v); }
void JaXmlPrinter::PrintInt(const std::string& name, int v) { print(name, v); }
// An enumeration member is passed as text such as "ObjectFont.Solid" through a call of its own, so
// it cannot go through print().
void JaXmlPrinter::PrintEnum(const std::string& name, const std::string& member) {
    JAM_test_print_method_start(name);
    JAM_test_print_param_enum(name, member, as_result);
    JAM_test_print_method_end(name);
}

// ---- one weld -----------------------------------------------------------------------------------------------------

namespace {
// A number without a member is still printed, so 7 would give "ObjectFont.7" instead of an error.
// The inner parentheses are needed: they make a std::string first, since the enumeration's name
// and "." are both plain character pointers, which cannot be added.
template <class E> std::string member(const char* enumeration, int value) { // "ObjectFont.Solid"
    for (const auto& [name, number] : JAM::EnumOf<E>::enumeration.members)
        if (number == value) return enumeration + ("." + name);
    return enumeration + ("." + std::to_string(value));
}
// Unlike print_count this opens no method frame, so the array becomes an output of whatever is
// open around it. An empty list is passed on too.
template <class T> void print_array(const char* name, const std::vector<T>& all) {
    JAM_test_print_param(name, JAM::Values(all.begin(), all.end()), as_output);
}
void print_count(const char* method, const char* name, std::size_t count) {
    JAM_test_print_method_start(method);
    JAM_test_print_param(name, static_cast<int>(count), as_output);
    JAM_test_print_method_end(method);
}

// Lives only for one call of Validate, since it refers to the printer and the weld without owning
// them. The kind is a single bit, which is why it can be compared with == to one kind and with &
// to a group such as with_bodies.
struct Printing {
    IXMLPrinter& printer;
    WeldValidate::Tolerances tolerances;
    FEATURE_RECORD& weld;
    int kind;

    void Real(tag_t owner, const Attr::Attr& a) {
        const tag_t part = PART_ask_part_of_object(owner);
        // The attribute holds its value in base units. It is printed in the attribute's own unit,
        // as understood by the part that owns the object.
        const double value = Part::Unit::ConvertFromBaseType(part, a.desc.unit, std::get<double>(a.value));
        // A relative tolerance is useless at zero: 0.01 of 0 allows no deviation at all. Values up
        // to 1e-10 in size therefore use the absolute tolerance even when relative comparison was
        // asked for, and the flag passed on tells which of the two was taken.
        const bool absolute = tolerances.is_absolute || std::abs(value) <= 1e-10;
        printer.PrintDouble(a.desc.title, absolute ? tolerances.absolute : tolerances.relative, absolute, value);
        const std::string unit = UNIT_get_default_unit_type(part) == UNIT_inch ? "Inch" : "MilliMeter";
        // A dimension of 0 gets no units line. In an inch part dimension 3 prints "CubicInch" and
        // every other one "Inch".
        if (const int dimension = UNIT_ask_dimension(a.desc.unit))
            printer.PrintString(a.desc.title + " units", dimension == 3 ? "Cubic" + unit : unit);
    }
    void Attributes(tag_t t) {
        std::map<std::string, Attr::Attr> all; // those that were written anew stand behind the others
        // The map sorts by title, so the output does not depend on the order in which attributes
        // were written. Of several attributes with one title, emplace keeps the first that the
        // iterator gives.
        for (Attr::Iterator i(t); const auto a = i.GetNext();) all.emplace(a->desc.title, *a);
        for (const auto& [title, a] : all) {
            // A null attribute is recognised by its declared type, the others by what their
            // variant holds. A variant holds one alternative at a time, so no more than one of the
            // tests below can succeed.
            if (a.desc.type == Attr::Type::null) printer.PrintString(title, "(null)");
            if (const auto* v = std::get_if<bool>(&a.value)) printer.PrintLogical(title, *v);
            if (const auto* v = std::get_if<int>(&a.value)) printer.PrintInt(title, *v);
            if (std::holds_alternative<double>(a.value)) Real(t, a);
            if (const auto* v = std::get_if<std::string>(&a.value)) printer.PrintString(title, *v);
            // The numbers are not padded: five past nine on 7 March 2024 prints as "2024/3/7
            // 9:5:0".
            if (const auto* v = std::get_if<Attr::Time>(&a.value))
                printer.PrintString(
                    title, fmt::format("{}/{}/{} {}:{}:{}", v->year, v->month, v->day, v->hour, v->minute, v->second));
        }
    }
    void Layer(tag_t t) { printer.PrintInt("Layer", GetFeatureLayer(t)); }
    void Colour(tag_t t) {
        const int colour = GetFeatureObjectColor(t);
        // The same name carries a string when the colour has a label and an integer when it has
        // none.
        if (const std::string label = COLOR_ask_color_label(colour); !label.empty())
            printer.PrintString("Color", label);
        else
            printer.PrintInt("Color", colour);
    }
    void ReferenceSets(tag_t t) { print_array("Reference Set", GetFeatureReferenceSetStrings(t)); }

    void OwnProperties() {
        if (kind == ValidatorKind::point_mark) {
            // A mark whose point cannot be found prints symbol 1.
            const auto* point = OM::find_as<POINT>(parms_of<WeldParms>(&weld)->AskPoint());
            printer.PrintInt("Symbol", point ? point->GetMarker() : 1);
        }
        // This asks for the parameters, not the kind, so other welds print neither line. The
        // datum's type does come from the kind, where all but a pin count as "Surface".
        if (const auto* datum = parms_of<DatumParms>(&weld)) {
            printer.PrintString("GetDatumType", kind == ValidatorKind::datum_pin ? "Pin" : "Surface");
            printer.PrintEnum("GetSolidType",
                              member<DatumSolidType>("SolidTypes", static_cast<int>(datum->GetSolidType())));
        }
    }
    // Bodies and children share this form, and the label tells them apart. The start and end of
    // the tag must stay paired, or what follows would be nested in this object.
    void Object(tag_t t, const std::string& label) {
        JAM_test_print_tag_start(t, label);
        Attributes(t);
        Layer(t);
        // Colour, font and width are asked only of displayable entities; attributes, layer and
        // reference sets are printed for every object.
        if (const auto* shown = OM::find_as<ENTITY>(t); shown && shown->is_displayable()) {
            Colour(t);
            // Font and width are printed for curves alone, and not while the curve is asleep.
            if (es0017(t) == EntityForm::curve && !shown->is_asleep()) {
                printer.PrintEnum("GetLineFont", member<ObjectFont>("ObjectFont", shown->ask_font()));
                printer.PrintEnum("GetLineWidth", member<ObjectWidth>("ObjectWidth", shown->ask_width()));
            }
        }
        ReferenceSets(t);
        JAM_test_print_tag_end();
    }
    std::string Form() const { // empty for datums, of which only the numbers are printed
        // The two groups share no bit, so the order of these tests does not matter. Callers also
        // use the empty text as the sign to print no children or parents one by one.
        return kind & ValidatorKind::with_bodies ? "Body" : kind & ValidatorKind::with_curves ? "Curve" : "";
    }
    void Geometry() {
        // Kinds outside with_bodies are not asked for bodies and print a count of 0.
        tag_list bodies = kind & ValidatorKind::with_bodies ? FREC_ask_body_eids(weld) : tag_list{};
        // A groove with several bodies is reduced to the one that FREC_ask_body_eid names, before
        // the count is taken. With three bodies it prints a count of 1 and one block.
        if (kind == ValidatorKind::groove && bodies.size() > 1) bodies = {FREC_ask_body_eid(weld)};
        print_count("FREC_ask_body_eids", "NumberOfFeatureEIDs", bodies.size());
        for (const tag_t body : bodies) Object(body, "Feature Attributes");

        const tag_list children = FREC_ask_rm_children(weld);
        print_count("GetRMChildren", "NumberOfRMChildren", children.size());
        if (!Form().empty())
            for (const tag_t child : children) Object(child, Form() + " Child Attributes");
    }
    void Parents() {
        OM::Set found;
        // The parents come back as a set of tags. Those that are no feature records are dropped
        // before the count.
        weld.GetParms()->GetParents(weld, 0, found);
        std::vector<FEATURE_RECORD*> parents;
        for (const tag_t t : found)
            if (auto* f = OM::find_as<FEATURE_RECORD>(t)) parents.push_back(f);
        // Sorting gives the blocks an order that does not depend on how the set is walked.
        FREC_sort_frecs(parents);
        // The count includes parents that are welds, though the loop below skips them. Three
        // parents, one of them a weld, print 3 and then two blocks.
        print_count("WELD_ask_feature_dependents", "NumberOfParents", parents.size());
        for (const FEATURE_RECORD* parent : parents) {
            if (WELD_IsAWeldFeature(parent) || Form().empty()) continue;
            JAM_test_print_tag_start(parent->ask_tag(), Form() + " Parent Attributes");
            Layer(parent->ask_tag());
            ReferenceSets(parent->ask_tag());
            JAM_test_print_tag_end();
        }
    }
};
} // namespace

void WeldValidate::Validate(IXMLPrinter& printer) {
    const int kind = GetValidatorKindMask(m_weld);
    // Leaving before the tag is opened means that an unprinted kind leaves no empty tag behind.
    if (!kind) return;
    // The record can be dereferenced because a mask other than 0 was only given to a tag with a
    // feature record.
    Printing p{printer, m_tolerances, *OM::find_as<FEATURE_RECORD>(m_weld), kind};
    JAM_test_print_tag_start(m_weld, FREC_ask_proper_name(p.weld));
    p.Attributes(m_weld);
    printer.PrintString("Icon", GetFeatureIconName(m_weld));
    p.Layer(m_weld);
    p.Colour(m_weld);
    p.OwnProperties();
    p.ReferenceSets(m_weld);
    print_array("Diagnostic Information", GetFeatureDiagnostics(m_weld));
    p.Geometry();
    p.Parents();
    JAM_test_print_tag_end();
}
} // namespace KYR::Weld
