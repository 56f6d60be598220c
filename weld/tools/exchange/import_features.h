// Makes features of the work part from the entries of an import. Each step takes the entries of its own kinds, and
// raises what goes wrong; the caller rolls back.
#pragma once
#include "host/feature/record.h"
#include "weld/tools/exchange/import_file.h"

namespace KYR::Weld::Exchange {
struct Imported {
    const Entry* entry;
    FEATURE_RECORD* feature;
};
using ImportedList = std::vector<Imported>;

// Imported features get the identifier of their entry, if that has one.
ImportedList ImportWeldPoints(const Entries&); // custom datums and measurements, in sets by type and parts
ImportedList ImportDatums(const Entries&);     // surfaces and pins
ImportedList ImportJointmarks(const Entries&);
ImportedList ImportPointMarks(const Entries&); // all discrete welds

// Once all are there, so that no number is given out which a later row has.
void NameImported(const ImportedList&);

void WriteCommonAttributes(const Entry&, tag_t object); // identifier, group, parts, and the user's own
} // namespace KYR::Weld::Exchange
