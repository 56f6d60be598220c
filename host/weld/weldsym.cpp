// Puts the content of a weld symbol together from the answers of the welding module.
#include "host/weld/weldsym.h"
#include "host/annotation/preferences.h"
#include "host/feature/record.h"
#include "host/part/occurrence.h"
#include "host/part/unit.h"
#include "host/weld/iweldannutils.h"
#include <algorithm>
#include <span>

// Stores weld symbols and works out what they say. Edit writes the annotation data into the symbol
// and Ask gives them back, while the content is not stored: AskContent goes from the anchor to its
// weld, chooses a branch by the kind of weld, and converts the lengths to the units of the
// symbol's own part at the end. The small readers before it turn a missing attribute into empty
// text or zero, so the branches need no checks for that. Without the welding module the content is
// empty.
OM_REGISTER(KYR::Annot::Weld, 0, 0, "host", 1)

using namespace KYR;
using Ann::IWeldAnnUtils;
using Ann::WeldAnnUtils;
using Annot::Symbol;

// Moves the values of the old members into those of the base class. The exchange empties the old
// ones, so once this has run, m_oldIsPmi is false and a further call returns early.
void Annot::Weld::on_loaded() {
    LabelObject::on_loaded();
    if (m_isPmi || !m_oldIsPmi) return; // the first files held PMI symbols only, and said so in the old place
    set(m_weld, std::exchange(m_oldWeld, {}));
    set(m_isPmi, std::exchange(m_oldIsPmi, false));
    set(m_leaderObjects, std::exchange(m_oldLeaderObjects, {}));
    set(m_leaderPoints, std::exchange(m_oldLeaderPoints, {}));
    set(m_arrowheads, std::exchange(m_oldArrowheads, {}));
    set(m_associated, std::exchange(m_oldAssociated, {}));
    // The old members have no origin, so the first leader point serves as one; without points the
    // origin stays as it is.
    if (!m_leaderPoints.empty()) set(m_origin, m_leaderPoints[0]);
}
// Must give back each field that Edit writes, else a change made to a copy of the data would reset
// the missing one to its default.
Annot::AnnotationData Annot::Weld::Ask() const {
    AnnotationData d = LabelObject::Ask();
    d.anchor = m_anchor.tag;
    d.spaceFactor = m_spaceFactor;
    return d;
}
void Annot::Weld::Edit(const AnnotationData& d) {
    LabelObject::Edit(d);
    set(m_anchor, OM::Ref<ENTITY>::of(d.anchor));
    set(m_spaceFactor, d.spaceFactor);
}

tag_t Annot::CreateWeldSymbol(tag_t part, const AnnotationData& d) {
    auto* symbol = OM::create<Weld>(part);
    symbol->Edit(d);
    return symbol->ask_tag();
}

// ---- what it shows ------------------------------------------------------------------------------------------------

static std::string text_of(IWeldAnnUtils& welds, tag_t object, const char* title) {
    // An attribute that is missing and one that holds another type are treated alike: both give
    // empty text.
    const auto a = welds.ReadAttribute(object, title);
    const auto* text = a ? std::get_if<std::string>(&a->value) : nullptr;
    return text ? *text : "";
}
static double size_of(IWeldAnnUtils& welds, tag_t object, const char* title) { // in the units of the weld's part
    const auto a = welds.ReadAttribute(object, title);
    const auto* size = a ? std::get_if<double>(&a->value) : nullptr;
    // The value is kept in base units, and the attribute itself names the unit to convert to. A
    // result of 0 may also mean that there is no such attribute.
    return size ? Part::Unit::ConvertFromBaseType(PART_ask_part_of_object(object), a->desc.unit, *size) : 0;
}
static double number_of(IWeldAnnUtils& welds, tag_t object, const char* title) { // kept as annotations write it
    // These values are kept as text, so size_of would find no double in them and give 0.
    return ANN_read_number(text_of(welds, object, title)).value_or(0);
}
static bool is_spot(int form) {
    // Spot forms lie in two ranges: one closed, and one that is open upwards.
    return (form >= Ann::first_spot_form && form <= Ann::last_spot_form) || form >= Ann::first_later_spot_form;
}

static Symbol groove_sign(std::string_view type) {
    // Only the ending counts. A name that ends with "FLARED V" does not end with "-V", so the
    // tests cannot take each other's types; a name with none of the endings, even an empty one,
    // counts as a square butt.
    if (type.ends_with("FLARED V")) return Symbol::FlareV;
    if (type.ends_with("FLARED BEVEL")) return Symbol::FlareBevel;
    if (type.ends_with("-V")) return Symbol::VButt;
    if (type.ends_with("-BEVEL")) return Symbol::BevelButt;
    if (type.ends_with("-U")) return Symbol::UButt;
    return type.ends_with("-J") ? Symbol::JButt : Symbol::SquareButt;
}

// A fillet on a groove adds only its sizes to the sign of the groove.
static Symbol sign_of_side(IWeldAnnUtils& welds, const tag_list& side, std::span<double, 3> fillet_sizes,
                           std::span<double, 3> groove_sizes) {
    // An empty side keeps this sign, and its sizes stay 0.
    Symbol sign = Symbol::None;
    for (const tag_t weld : side) {
        if (welds.GetWeldObjectFormType(weld) == Ann::groove_form) {
            // A groove replaces whatever sign was there, while a fillet sets one only where there
            // is none; so the groove wins in either order. With several grooves on a side the last
            // one counts.
            sign = groove_sign(text_of(welds, weld, "Weld_Type"));
            // The order of the titles is the order of grooveSizes: depth, angle, opening.
            std::ranges::transform(std::array{"Penetration Depth", "Groove Angle", "Root Opening"},
                                   groove_sizes.begin(),
                                   [&](const char* title) { return number_of(welds, weld, title); });
            continue;
        }
        // Whatever is not a groove is read as a fillet here.
        if (sign == Symbol::None) sign = Symbol::Fillet;
        // A missing second leg reads as 0 and takes the length of the first: legs 6 and 0 are
        // shown as 6 and 6.
        const double first = size_of(welds, weld, "First Leg"), second = size_of(welds, weld, "Second Leg");
        std::ranges::copy(std::array{size_of(welds, weld, "Throat Thickness"), first, second > 0 ? second : first},
                          fillet_sizes.begin());
    }
    return sign;
}

static void set_sides(IWeldAnnUtils& welds, tag_t weld, Annot::SymbolContent& c) {
    Ann::CompoundSides sides = welds.FindOwningCompoundWeldAndSideInfo(weld);
    // A weld outside a compound weld is put on a side of its own, so that the code below needs no
    // second case.
    if (!sides.owner) sides.side1 = {weld};
    // The side that holds the weld asked about becomes the arrow side: with A on side 1 and B on
    // side 2, asking for B shows B on the arrow side and A opposite.
    if (std::ranges::count(sides.side2, weld)) std::swap(sides.side1, sides.side2);
    // The spans are views, so what sign_of_side writes lands in c: places 0 to 2 for the arrow
    // side, 3 to 5 for the other.
    const std::span fillets(c.filletSizes), grooves(c.grooveSizes);
    c.arrowSide = sign_of_side(welds, sides.side1, fillets.first<3>(), grooves.first<3>());
    c.otherSide = sign_of_side(welds, sides.side2, fillets.last<3>(), grooves.last<3>());
}

// A copy of one segment has the attributes of the whole row.
static void set_segments(IWeldAnnUtils& welds, tag_t weld, Annot::SymbolContent& c) {
    // Only filled because the call wants it; the answer of the call is what counts. Returning
    // early leaves segments at 0, which stands for a weld that runs through.
    int copied = 0;
    if (text_of(welds, weld, "Method") != "Skip" || welds.AskTransformWeldType(welds.GetFeatureFromBody(weld), copied))
        return;
    const auto count = welds.ReadAttribute(weld, "Number of Welds");
    const auto* number = count ? std::get_if<int>(&count->value) : nullptr;
    c.segments = number ? *number : 0;
    c.segmentSpacing = size_of(welds, weld, "Spacing");
    // A pitch of 150 with a spacing of 100 gives segments of 50; the stored length is used only
    // when there is no pitch.
    const double pitch = size_of(welds, weld, "PITCH"); // the last segment may itself be shorter
    c.segmentLength = pitch > 0 ? pitch - c.segmentSpacing : size_of(welds, weld, "Segment Length");
}

static bool is_bevelled(IWeldAnnUtils& welds, tag_t object, int side) {
    // The symbol's data come first and are handed on to the second call, which may change them.
    // One angle, upper or lower, is enough.
    Ann::EdgePrepData d = welds.AskSymbolEdgePrepData(object, side);
    welds.AskCurveEdgePrepData(object, side, d);
    return d.upper.angle != 0 || d.lower.angle != 0;
}
// The one that was chosen; else it follows from the plates that are bevelled.
static Symbol joint_sign(IWeldAnnUtils& welds, tag_t object, bool has_fillets) {
    if (const auto shape = welds.AskBevelShape(object); shape != Ann::BevelShape::none)
        return shape == Ann::BevelShape::j ? Symbol::JButt : Symbol::UButt;
    // Without the interface, or with no sign chosen, the plates decide below.
    if (auto* signs = System::GetInterface<Ann::IJointSigns>("libseam"))
        if (const Symbol chosen = signs->AskArrowSide(object); chosen != Symbol::None) return chosen;
    // Adds two truth values: both plates bevelled make a V, one makes a bevel, and with none the
    // fillets decide.
    const int bevels = is_bevelled(welds, object, 0) + is_bevelled(welds, object, 1);
    return bevels == 2 ? Symbol::VButt : bevels == 1 ? Symbol::BevelButt : has_fillets ? Symbol::Fillet : Symbol::None;
}

Annot::SymbolContent Annot::Weld::AskContent() const {
    IWeldAnnUtils* welds = WeldAnnUtils();
    if (!welds || !m_anchor) return {};
    // The anchor may be an occurrence in an assembly; the welding module is asked about the object
    // in its own part.
    const tag_t object = DIEDES_UTILS_OCC_ask_prototype_of_tag(m_anchor.tag);
    FEATURE_RECORD* weld = welds->GetFeatureFromBody(object);
    SymbolContent c{text_of(*welds, object, "Weld_Type")};
    c.standard = ANN_WELD_ask_standard(ask_part());
    int form = welds->GetWeldObjectFormType(object);
    if (form == Ann::no_form) form = welds->GetWeldObjectFormType(m_weld.tag); // not every body repeats its type
    // The first branch that fits wins, so a split joint or an edge preparation is taken before the
    // form is looked at. If none fits, only the type and the standard are filled.
    if (welds->IsWeldJointSplit(weld)) {
        const bool has_fillets = welds->AskCurveFilletLengths(object, c.filletSizes);
        c.arrowSide = joint_sign(*welds, object, has_fillets);
        c.otherSide = welds->AskCurveWeldOtherSide(object);
        c.finish = welds->AskCurveWeldFinish(object);
        const Ann::SplitSpacing row = welds->AskSplitSpacing(object);
        c.segments = row.joints, c.segmentLength = row.length, c.segmentSpacing = row.spacing;
    } else if (welds->IsEdgePrepObject(object)) { // values that are being entered
        const bool has_fillets = welds->AskSymbolFilletSizes(object, c.filletSizes);
        c.arrowSide = joint_sign(*welds, object, has_fillets);
        c.otherSide = Symbol(welds->AskSymbolWeldOtherSide(object));
        c.finish = FinishMethod(welds->AskSymbolWeldFinish(object));
    } else if (form == Ann::fillet_form || form == Ann::groove_form) {
        // Not every body repeats its sizes, and the set of a weld, to which its symbol belongs, has none.
        const tag_t own = weld ? weld->ask_tag() : m_weld ? m_weld.tag : object;
        set_sides(*welds, own, c);
        set_segments(*welds, own, c);
    } else if (form == Ann::plug_slot_form || welds->IsWeldPlugSlot(weld)) {
        c.arrowSide = Symbol::PlugSlot;
    } else if (welds->IsSurfaceWeld(weld)) {
        c.arrowSide = Symbol::Surfacing;
    } else if (is_spot(form)) {
        c.arrowSide = Symbol::Spot;
    }
    // Factor from the part of the weld to that of the symbol: from millimetres to inches it is 1 /
    // 25.4, so a leg of 25.4 becomes 1.
    const double to_own_units = PART_convert_length(1, PART_ask_part_of_object(object), ask_part());
    for (double& size : c.filletSizes) size *= to_own_units; // a drawing has the units of its assembly
    // The names refer to the array itself. Both angles are named only to be left out below, as
    // degrees must not be scaled.
    auto& [depth, angle, opening, other_depth, other_angle, other_opening] = c.grooveSizes;
    for (double* size : {&c.segmentLength, &c.segmentSpacing, &depth, &opening, &other_depth, &other_opening})
        *size *= to_own_units;
    return c;
}

// Gives the sides as the module has them, without the swap in set_sides, so side 1 need not be the
// one that holds t.
Annot::Sides WELD_SYM_ask_compound_weld_entites_with_sides(tag_t t) {
    if (!WeldAnnUtils()) return {};
    Ann::CompoundSides found = WeldAnnUtils()->FindOwningCompoundWeldAndSideInfo(t);
    return {std::move(found.side1), std::move(found.side2)};
}
