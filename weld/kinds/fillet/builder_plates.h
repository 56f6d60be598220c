// The members of the fillet builder that there are for each of its two plates.
#pragma once
#include "weld/kinds/fillet/builder.h"

namespace KYR::WeldJA {
struct FilletBuilder::Plate {
    using B = FilletBuilder;
    OM::Owned<SC_collector> B::*faces;
    OM::Owned<SC_section> B::*edges;
    OM::Owned<EXP_expression> B::*leg;
    bool B::*direction;
    OM::Ref<OM::Object> B::*seed_face;
    Point3 B::*seed_point;
    Parameters B::*seed_parameter;
    FILLWELD_face_set_s FILLWELD_appl_data_s::*record;
};
} // namespace KYR::WeldJA
