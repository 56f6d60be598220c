// "QVOpen.DisplayableObject" and "QVOpen.Layer.LayerManager": how objects are shown.
#include "host/jam/describe.h"
#include "host/part/display.h"
#include "host/part/entity.h"

namespace entity {
// Gives entities their display properties by name, and layers their state. What is read comes from
// the entity's getters, so it may be inherited from a display parent. Layer and colour are written
// by tag through the ES_ functions; font, width and blanking go straight to the entity's own
// setters.
#define JA_PREFIX HOST_DISPLAYABLE_OBJECT
CLASS(KYR::ENTITY, "QVOpen.TaggedObject", 0, object)
IMPLEMENTS("QVOpen.IAttributeOwner")
PROPERTY(Layer, &B::ask_layer, [](B& e, int layer) {
    // The resolved layer is compared: an entity that inherits layer 5 and is set to 5 skips
    // NeedLayer, yet still reaches ES_set_layer.
    if (layer != e.ask_layer()) NeedLayer(layer); // what is hidden may stay where it is
    ES_set_layer(e.ask_tag(), layer);
})
PROPERTY(Color, &B::ask_colour, [](B& e, int colour) { ES_write_color(e.ask_tag(), colour); })
PROPERTY(LineFont, ([](B& e) { return static_cast<KYR::ObjectFont>(e.ask_font()); }),
         [](B& e, KYR::ObjectFont f) { e.set_font(static_cast<int>(f)); })
PROPERTY(LineWidth, ([](B& e) { return static_cast<KYR::ObjectWidth>(e.ask_width()); }),
         [](B& e, KYR::ObjectWidth w) { e.set_width(static_cast<int>(w)); })
PROPERTY(IsBlanked, &B::is_blanked, &B::set_blanked)
#undef JA_PREFIX
} // namespace entity

namespace layers {
#define JA_PREFIX HOST_LAYER_MANAGER
NAMED_CLASS(void, "QVOpen.Layer.LayerManager", "QVOpen.QVObject", 0, none)
METHOD(SetState, LAYER_set_state, in("layer"), in("state"))
#undef JA_PREFIX
} // namespace layers
