// "QVOpen.DisplayableObject": how an object is shown.
#include "host/jam/describe.h"
#include "host/part/display.h"
#include "host/part/entity.h"
#define JA_PREFIX HOST_DISPLAYABLE_OBJECT
CLASS(KYR::ENTITY, "QVOpen.TaggedObject", 0, object)
PROPERTY(Layer, &B::ask_layer, &B::set_layer)
PROPERTY(Color, &B::ask_colour, &B::set_colour)
PROPERTY(LineFont, ([](B& e) { return static_cast<KYR::ObjectFont>(e.ask_font()); }),
         [](B& e, KYR::ObjectFont f) { e.set_font(static_cast<int>(f)); })
PROPERTY(LineWidth, ([](B& e) { return static_cast<KYR::ObjectWidth>(e.ask_width()); }),
         [](B& e, KYR::ObjectWidth w) { e.set_width(static_cast<int>(w)); })
PROPERTY(IsBlanked, &B::is_blanked, &B::set_blanked)
