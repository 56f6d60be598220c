// Names and shows marks.
#include "weld/kinds/mark/finishing.h"
#include "host/ui/display.h"
#include "weld/base/commit/placement.h"
#include "weld/kinds/mark/point_mark.h"
#include "weld/kinds/point/queries.h"

namespace KYR::Weld {
// Gives a finished mark its identifier and its looks. An identifier is drawn once and written for
// the feature together with its symbol or point and its body; if none can be had, the error is
// raised again under the same code with more text. The looks come from the characteristics or the
// usual ones, and are then painted, placed and redrawn. A mark with missing parts shows a retained
// colour, so its new colours are stored for later instead of painted over it.
static std::string next_id(Identifiers& identifiers) {
    try {
        return identifiers.Next(Kind::jointmark);
    } catch (const Error::Exception& e) {
        ERROR_raise(e.askCode(),
                    std::string("Jointmark_assign_attributes: Could not assign ID attribute. ") + e.what());
    }
}
void AssignNameAttributes(FEATURE_RECORD& f, Identifiers& identifiers) {
    // A mark that has an identifier keeps it, and no further one is drawn from the supply.
    if (HasId(f.ask_tag())) return;
    const auto& element = *parms_of<JointmarkElementParms>(&f);
    // The symbol stands for the mark if there is one, otherwise the point. Either entry can be 0,
    // hence the test in the loop.
    const std::array named{element.GetSymbol() ? element.GetSymbol() : element.GetPoint(), FREC_ask_body_eid(f)};
    WriteId(f.ask_tag(), next_id(identifiers), named);
    for (const tag_t t : named)
        if (t) at020(t);
    if (auto* point_mark = parms_of<PointMarkPoint>(&f)) point_mark->UpdateNameLocation();
}

MarkLooks LooksByCharacteristics(const FEATURE_RECORD& f, const Characteristics& definitions, MarkLooks usual) {
    const MarkerAndColour chosen = AskMarkerOfObject(definitions, f.ask_tag());
    // A characteristic replaces marker and point colour; the solid keeps its usual colour.
    return chosen.marker ? MarkLooks{chosen.marker, chosen.colour, usual.solid_colour} : usual;
}

static tag_list existing(tag_list objects) {
    std::erase(objects, 0u);
    return objects;
}
static void paint(JointmarkElementParms& element, tag_t solid, const MarkLooks& looks) {
    const bool retained = element.GetMissingPartsFlag();
    if (IsColour(looks.point_colour)) {
        // The point of a retained mark is passed as 0 and dropped by existing, so its retained
        // colour stays on show.
        for (const tag_t t : existing({retained ? 0 : element.GetPoint(), element.GetSymbol(), element.GetCsys()}))
            ES_write_color(t, looks.point_colour);
        // ShowRetained writes this colour back once the parts are found.
        if (retained) element.SetPreRetainedPointColor(looks.point_colour);
    }
    if (solid && IsColour(looks.solid_colour)) {
        if (retained)
            element.SetPreRetainedSolidColor(looks.solid_colour);
        else
            ES_write_color(solid, looks.solid_colour);
    }
}

void ShowMark(FEATURE_RECORD& f, const MarkLooks& looks, const MarkDisplay& display) {
    auto& element = *parms_of<JointmarkElementParms>(&f);
    const tag_t csys = element.GetCsys(), solid = FREC_ask_body_eid(f);
    const tag_list objects = existing({element.GetPoint(), element.GetSymbol(), csys, solid});
    if (auto* point = OM::find_as<POINT>(element.GetPoint()); point && IsMarker(looks.marker))
        point->SetMarker(looks.marker);
    paint(element, solid, looks);

    // Place handles the coordinate system along with the rest, so its own layer or visibility has
    // to be set afterwards.
    Place(Kind::jointmark, objects);
    if (csys && display.csys)
        ES_write_blank_status(csys, false);
    else if (csys)
        WELD_put_objs_in_const_layer2({&csys, 1});
    if (auto* point_mark = parms_of<PointMarkPoint>(&f)) point_mark->UpdateFeatureDisplay();
    DSS_ATTR_set_show_through(existing({element.GetPoint(), element.GetSymbol()}), display.show_through);
    // Redrawn last, when colours, layers and visibility are settled.
    DSS_REGEN_regen_objs_in_views(objects);
}
} // namespace KYR::Weld
