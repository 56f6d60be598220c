// What every validator prints first.
#include "host/jam/validator.h"
#include "host/jam/test_print.h"
#include "host/part/part.h"

// Binds a validator to an object and takes over that object's part, so that the part's name can be
// printed later; also turns the colour numbers 1 and 216 into words.
OM_REGISTER(KYR::TestUtils::BaseValidator, 0, KYR::OM::builder | KYR::OM::abstract_class, "host", 0)

void KYR::TestUtils::BaseValidator::InitFromObject(tag_t t) {
    set(m_object, OM::Ref<OM::Object>::of(t));
    if (m_object) set_part(m_object->ask_part());
}
void KYR::TestUtils::BaseValidator::PrintPartName() {
    if (ask_part()) JAM::JAM_test_print_param("Part", PART_name_for_display(ask_part()));
}

std::string COLOR_ask_color_label(int colour) { return colour == 1 ? "White" : colour == 216 ? "Black" : ""; }
