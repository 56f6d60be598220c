// What copies of the process have worked out of a fillet, while a row of welds is laid.
#pragma once
#include "host/ui/ahead.h"
#include "weld/kinds/fillet/construction.h"

namespace KYR::Weld::Fillet {
struct Asked { // in words that a copy understands, too
    std::string text{};
    tag_list own{}; // what was picked, and the feature
    template <class... T> Asked With(const T&... more) const {
        Asked a = *this;
        if (!text.empty()) (OM::pack(a.text, more), ...);
        return a;
    }
};
Asked about(const Task&, std::string_view what);
Asked about_plates(const Task&, std::string_view what); // wherever they were picked
Asked about_surrounded(const Task&);                    // the weld between those neighbours that it has now
} // namespace KYR::Weld::Fillet
