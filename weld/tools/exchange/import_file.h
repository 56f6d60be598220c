// A CSV file of weld points, marks, datums or measurements, read and checked as a whole before anything is made of it.
#pragma once
#include "host/system/error.h"
#include "weld/tools/exchange/faults.h"
#include "weld/tools/exchange/point_data.h"
#include "weld/tools/exchange/values.h"

namespace KYR::Weld::Exchange {
class ImportError : public Error::Exception {
  public:
    explicit ImportError(int code, std::string message = {}, const std::string& place = {});
    explicit ImportError(const std::vector<ImportError>&); // tells all of them, with the code of the first
    std::string message;                                   // what exactly is wrong; may be empty
};
using ImportErrors = std::vector<ImportError>; // a planner corrects all rows of a file at once

struct Entry { // one row; lengths in units of the part
    int kind = 0;
    std::string id{}, group_id{}, tolerance{}, welds_in_group{};
    Point3 position{};
    Matrix3 axes{};
    bool gives_direction = false; // else its Z is only that of the part
    Texts connected_parts{};
    double diameter = 0, above = 0, total = 0;
    std::string creation_direction{};
    ImportPointFeatureData options{};
    Attributes attributes{}; // the columns that are the user's own

    std::string Label() const; // for messages: its identifier, else its place
};
using Entries = std::vector<Entry>;

struct SiteNames { // a site's names for columns and types, each beside the standard one; the first that fits counts
    Texts standard, user;
    void AddTemplate(const std::string& path); // one that cannot be read adds nothing
    std::string Standard(const std::string&) const;
};

// The rows that are sound; a file without usable columns is raised.
Entries ReadImportFile(const std::string& path, const SiteNames&, bool confirm_warnings, ImportErrors&);
// Identifiers are new to the file and to the work part; groups lie in the range, and are put into upper case. Rows of
// welds that a component shows at their place are taken out.
void CheckEntries(Entries&, ImportErrors&);
} // namespace KYR::Weld::Exchange
